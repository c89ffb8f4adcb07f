// Block approximate inverses A^-1 ~ Z P^-1 Z^T of a symmetric positive definite matrix of dense blocks with the
// orders `bsize`. Z is block upper triangular with identity blocks on its diagonal, P is block diagonal. No kernel
// of the package applies these layouts; the prints are in prints.h. All this holds for stabilized.h too.
//
// A has `nb` block rows (ia, ja), sorted, with both triangles; block p begins at a(bpos(p)). Z comes back by block
// columns, the diagonal block first, the others unsorted: block q lies in block row zind(q) and begins at
// zval(zpos(q)). Every block is stored by columns. The arrays of Z are made here and grow: `nzint` is the length of
// zind and zpos, `nzreal` that of zval; a length beyond the integers is error 1603. `nzblk` blocks are used.
//
// A block is dropped when its norm is below `droptol`. `idrop` is a `droprule`: absolute, or relative to the mean
// norm in the block's column; any other value drops as the routine's call before. Level 2 writes a line on `iunit`
// for every 100th block column, level 3 for each.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Conjugation against the block rows of A, dropping by Frobenius norms. The identity blocks are stored. d gets the
/// upper Cholesky factors of the pivot blocks P_i one after another, or with `dformat` 1 the P_i themselves. In a
/// factor, 1e-3 replaces a pivot that does not exceed 2.2e-16; `diagtol` is set to that number, and `ndmod` grows
/// by one for each P_i with a smaller norm and for each block column whose values or P_i are not finite. `info`
/// is always 0.
/// With dropping it can break down or overflow on a definite matrix; `AINVSV3S` (stabilized.h) is the safe choice.
///
/// The blocks of A must follow one another without gaps, bpos ending with the place behind the last: a block row
/// that gives a coefficient and has a gap ends the run with "PRUSER".
void AINVVCE(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
             Array<int>& zpos, Array<double>& zval, reals d, double& diagtol, double droptol, int& nzint,
             int& nzreal, int iprint, int iunit, int& ndmod, int dformat, int idrop, int& nzblk, int& info);

/// The same, dropping by largest entries. In the place of each identity block stands R_i, P_i = R_i^T R_i, in the
/// upper triangle. Where a pivot does not exceed 2.2e-16, R_i becomes a multiple of the identity and the only block
/// of its column; `ndmod` counts these and the columns that are not finite, and `diagtol` is not read. `nzsofar`
/// equals nzblk, `nzent` values are used, the arrays grew `nrealloc` times, and the operations are added to
/// `nflop`. With dropping it can break down or overflow on a definite matrix; `AINVSV3S` (stabilized.h) is the safe
/// choice.
void AINVVCL(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
             Array<int>& zpos, Array<double>& zval, int iprint, int iunit, double diagtol, double droptol,
             int& nzint, int& nzreal, int& ndmod, int idrop, int& nzsofar, int& nzblk, int& nzent, double& nflop,
             int& nrealloc);
/// AINVVCL, its risk included, with its own name in reports and its own memory of the dropping mode.
void AINVVCM(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
             Array<int>& zpos, Array<double>& zval, int iprint, int iunit, double diagtol, double droptol,
             int& nzint, int& nzreal, int& ndmod, int idrop, int& nzsofar, int& nzblk, int& nzent, double& nflop,
             int& nrealloc);

}  // namespace torvenix
