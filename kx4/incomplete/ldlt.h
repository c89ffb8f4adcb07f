// Incomplete factorization P A P^T ~ L D L^T of a symmetric indefinite matrix, with 1 x 1 and 2 x 2 blocks in D.
#pragma once

#include "kx4/incomplete/ldlt_pivots.h"

namespace torvenix {

/// Factors a matrix in storage 11 or 111 (`format`) whose diagonal entries are all stored. `ldl2app` applies the
/// result, with `d` and `pivots`, to vectors in the new order: perm(position) is the row of A, and pivots(position)
/// the same, negative for the first row of a pair. (lptr, lind, lval) is the unit lower triangular L by columns,
/// the 1 first, with positions for indices. `d` holds a 1 x 1 pivot itself and of a pair the inverse, by rows.
///
/// The column of a 1 x 1 pivot and the updates drop by the drop tolerance. `dropping` is a `droprule`: absolute, or
/// relative to the size of the column; any other code keeps that of the previous call. The columns of a pair lose
/// their entries below 1e-3, whatever the tolerance. A pivot below `tolerance`, which comes back as 1.1e-16, is
/// counted and replaced: by 0.001, a pair by the tolerance. A singular pair gives way to its first row. With
/// `modify` 1, `d2x2pd` is applied to every block, which makes the preconditioner positive definite. The
/// elimination goes on with the changed block, though, so the product is far from an indefinite A: for SYMMLQ take
/// 0 and put the finished `d` through `d2x2pd`.
///
/// Only ldlt_bunch_kaufman, ldlt_rook and ldlt_first_stable avoid a pivot that is nothing but rounding. The other
/// strategies may take one, and then the factor is wrong without a count.
///
/// `strategy` is one of ldltstrategy (otherwise error 2001), and `parameter`, the second drop tolerance, the length
/// of the first pass and `window` are its own; `strategy` and the drop tolerance come back as used last. `singles`
/// counts the 1 x 1 pivots, `restart` comes back as 0. Two counts of the first pass go to `unit`, and from `level`
/// 4 on every pivot goes to the run report.
void icbkvr(int level, int unit, int n, cints ia, cints ja, creals a, int format, Array<int>& lptr,
            Array<int>& lind, Array<double>& lval, Array<double>& d, ints perm, Array<int>& pivots, icspace& space,
            double& tolerance, double& drop_tolerance, double second_drop_tolerance, int dropping, icfill& fill,
            int& strategy, double parameter, int& singles, int& first_pass_length, int window, int modify,
            int& restart);

/// The number of entries that are marked as removed, by a minus sign on their column.
int negcnt(int n, cints ia, cints ja);

/// Marks the entries left of the diagonal of the pattern B that lie in the pattern of the product A C; with a
/// `mode` other than 0 it marks nothing. mark1(j) is left with the last row of A that has column j, mark2(j) with
/// that of the product: negative in mode 1 when the last entry of C that led there exceeds the threshold.
void pat2mrk(int n, cints ia, cints ja, cints ib, ints jb, cints ic, cints jc, creals c, ints mark1, ints mark2,
             double threshold, int mode);

}  // namespace torvenix
