// An incomplete LU factorization made to serve a matrix that differs a little from the factored one: the record of
// the difference, and the set-up of the corrected application `smwapp`.
#pragma once

#include "kx4/ordering/parameters.h"
#include "kx4/preconditioner/preconditioner.h"

namespace torvenix {

/// A small change of a matrix.
struct smwrec {
    int kind = 0;           ///< an `smwkind`
    int m = 0;              ///< terms
    int m2 = 0;             ///< columns of the form with two factors
    Array<int> ptr1, ptr2;  ///< pointers of those factors, for smw_sparse_rank_one
    Array<int> rows, cols;
    Array<double> val1, val2;
};

/// Fills the record, by its kind, for a change of -sigma at (i, j) of the parameters; t is -sigma2. A list of
/// entries runs along the diagonal through (i, j): from there down for i > j, otherwise from (n - j + 1, n) up to
/// (1, j). What a kind does not use is 0; an unknown kind leaves the record alone. smw_shift and the second
/// triangles need no position; for the others i or j outside 1..n is error 2001.
void smwset(int n, const ordpar& parameters, smwrec& change);

/// Prepares an object that holds a factor of order n in the form of ilu0.h for `smwapp`; smw_diagonal_entry and the
/// lists with a shift change its pivots. A second triangle (and its diagonal `upper_val2`) is worked on where the
/// caller has put it, in `pcsmwa`, each row beginning with its diagonal slot. A record or a triangle that does not
/// fit n is error 2001; smw_diagonal_entry off the diagonal and smw_other_entry on it end the process.
///
/// `smwapp` takes the vectors of smw_rank_one from its caller, not those stored here, and does not apply
/// smw_sparse_rank_one.
void smwprep(int n, const smwrec& change, prcobj& preconditioner);

}  // namespace torvenix
