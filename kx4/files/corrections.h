// Corrections: a second matrix M to build a preconditioner from, and the update that leads from M back towards A.
#pragma once

#include "kx4/ordering/parameters.h"
#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// An update matrix in compressed rows. The low-rank form has `selected` entries, and its diagonal apart.
struct updrec {
    int selected = 0;
    Array<int> ptr, ind;
    Array<double> val, diagonal;
};
/// Which update belongs to M; 0 for none.
struct updsel {
    int code = 0;
};

/// M := the correction `order.cortype` of A, whose rows are sorted; nothing for an unknown type.
///   0, 2, 7     A, with alpha on its diagonal, with sigma at (n - 1, n)
///   1, 40       its positive off-diagonal entries moved to the diagonal
///   3           see lbdiag
///   10, 11      its upper triangle without the small entries; 12 ends the run
///   20          its large entries, rebuilt from one product for each group of their columns
///   21-23       its large entries, its diagonal, or nothing; then `order.extra_colours` times the entries of one
///               more group of orthogonal columns, for which 23 prefers those with most large entries
///   80          its large entries. A small one is added to the diagonal, which must be stored, when both columns
///               share a group or when `mfconstr3` lumps it, in one row for each group; the others are dropped.
///               M need not be definite where A is
///   30, 31, 50  its values on three or five diagonals, or its large entries
///   120-140     the same products on the large entries of a matrix B: of A, of B, of B in minimum degree order
///   230-247     no M: `second` := the large entries of B; 244 and 247 make an update of A minus these
///   330-355     A with a changed entry or line (transformations.h); for 346 and 347, M + update = A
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
