// Corrections: a second matrix M to build a preconditioner from, and the update that leads from M back towards A.
#pragma once

#include "kx4/ordering/parameters.h"
#include "kx4/platform/array.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// An update matrix in compressed rows. The low-rank form has `selected` entries, and its diagonal apart.
struct updrec {
    int selected = 0;
    Array<int> ptr, ind;
    Array<double> val, diagonal;
};
/// Which update belongs to M: a `smwkind`, or none.
inline constexpr int no_update = 0;
struct updsel {
    int code = no_update;
};

/// What M is. Besides, the types 330 to 355 are A with a changed entry or line (transformations.h); for 346 and
/// 347, M + update = A.
enum cortype : int {
    cor_none = 0,                ///< A itself
    cor_compensated = 1,         ///< the positive off-diagonal entries are moved to the diagonal
    cor_manteuffel_shift = 2,    ///< alpha is added to the diagonal
    cor_diagonal_block = 3,      ///< see lbdiag
    cor_last_coupling = 7,       ///< sigma is added at (n - 1, n)
    cor_absolute_dropping = 10,  ///< the upper triangle without its small entries
    cor_relative_dropping = 11,
    cor_skeleton = 12,    ///< ends the run
    cor_sparsified = 20,  ///< the large entries, rebuilt from one product for each group of their columns

    // The large entries, the diagonal, or nothing; then `order.extra_colours` times the entries of one more group
    // of orthogonal columns, for which the last prefers those with most large entries.
    cor_large_and_colours = 21,
    cor_diagonal_and_colours = 22,
    cor_colours_by_weight = 23,

    cor_three_diagonals = 30,  ///< the entries of A on them
    cor_five_diagonals = 31,
    cor_compensated_as_stored = 40,
    cor_large_entries = 50,

    // The large entries. A small one is added to the diagonal, which must be stored, when both columns share a
    // group or when `mfconstr3` lumps it, in one row for each group; the others are dropped. M need not be definite
    // where A is.
    cor_error_to_diagonal = 80,

    // As `cor_sparsified`, on the pattern of the large entries of a matrix B; the products are those
    cor_pattern_of_b = 120,         ///< of A
    cor_values_of_b = 130,          ///< of B
    cor_values_of_ordered_b = 140,  ///< of B in minimum degree order

    // No M: `second` := the large entries of B. The last two make an update of A minus these.
    cor_b_alone = 230,
    cor_b_and_low_rank = 244,
    cor_b_and_triangle = 247,

    cor_difference_of_shifts = 345,  ///< adds sigma2 - sigma where its line is the diagonal
};

/// M := the correction `order.cortype` of A, whose rows are sorted; nothing for an unknown type.
/// Types up to 140 set `storage`; beyond them M has that of `record`. Types 1-3 expand one triangle of A, 10-12 cut
/// A to one, both with its code in `record`; 50 completes its diagonal. B is read into `second` from the file
/// `order.auxiliary_name`, in the layout of `record`, and takes the storage of A. Error 46 when their orders
/// differ, 2001 for an unknown grouping method.
void mptsf(int n, Array<int>& ia, Array<int>& ja, Array<double>& a, Array<int>& im, Array<int>& jm,
           Array<double>& m, int& storage, matrec& record, ordpar& order, matrec& second, updrec& update,
           updsel& selection);

/// U := what takes back `trsddg` on the pattern (ia, ja). Each row begins with its diagonal entry, which is 0 where
/// the pattern has none; the entry of the line follows where the pattern has one.
void dlupdm(int n, cints ia, cints ja, Array<int>& iu, Array<int>& ju, Array<double>& u, int i, int j,
            double line_value, double diagonal_value);

/// A copy whose leading block of order k is diagonal. The diagonal, and all entries of the rows after k, become 1.
void lbdiag(int n, int k, cints ia, cints ja, creals a, ints iao, ints jao, reals ao);

}  // namespace torvenix
