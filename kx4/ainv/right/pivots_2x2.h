// Right-looking approximate inverse of a symmetric indefinite matrix, A^-1 ~ Z D^-1 Z^T with 1 x 1 and 2 x 2 blocks
// in D. The columns of Z change places as they become pivots: the one at position j began as the unit vector of row
// perm(j).
#pragma once

#include "kx4/ainv/right/fill.h"
#include "kx4/ainv/right/kernels.h"

namespace torvenix {

/// How ainvsr3 chooses a pivot; other values mean bunch_kaufman, the one to take. The first two look at all columns
/// in every step, and give way to bunch_kaufman for good when every diagonal is below 1e-8. The last two are for
/// definite matrices: on others they may take a zero pivot, and then the inverse is wrong, often without a count.
/// Random pivots cost linear work, but each step begins in memory that no cache holds: on a large grid they take
/// five times as long as the last strategy or bunch_kaufman.
enum sr3strategy : int {
    largest_diagonal = 1,
    sparsest_large_diagonal = 2,  ///< the shortest column among those within `threshold` of the largest diagonal
    bunch_kaufman = 3,
    random_pivots = 4,      ///< whatever their size, from a shuffled start
    consecutive_pairs = 5,  ///< the next column, alone or with its neighbour
};

/// Builds Z by columns, in stored order, for zdz2app with d and piv. piv(k) is the row of the pivot at position k,
/// negative for the first of a pair; d holds the inverse pivots one after another, four entries for a pair. A
/// `diagonal_flag` of pivots_in_columns discards the 1 x 1 pivots, leaving ones in their place; it always comes
/// back as that.
///
/// A 1 x 1 pivot below 1e-8 becomes 0.001 and is not counted, a singular pair is replaced and counted. From
/// `pivot_level` 3 on every pivot has a line on `pivot_unit`. `strategy` comes back as the one used last. The
/// update by a pair announces its compactions at any level. The other arguments are those of ainvsr1 (symmetric.h).
/// Bring the entries near 1 first: around 1e-9 the inverse is wrong, and products below a tenth of `drop` are left
/// out whatever `dropping` says.
/// With dropping it can break down or overflow on a definite matrix; `ainvsr2` (symmetric.h) is the safe choice.
void ainvsr3(int level, int unit, int pivot_level, int pivot_unit, int n, cints ia, cints ja, creals a,
             Array<int>& zptr, Array<int>& zind, Array<double>& zval, Array<int>& perm, Array<double>& d,
             Array<int>& piv, int& column_pool, int& row_pool, double& tolerance, double& drop, double threshold,
             int& diagonal_flag, int dropping, int& strategy, ainvfill& fill, int& singles, int& pairs, int& info);

/// What the choice of a pivot looks at: the matrix, and Z with the row that belongs to each position.
struct sr3view {
    int n;
    cints ia, ja;
    creals a;
    const dsfactor& z;
    cints perm;
    aistep& step;  ///< scratch
};

/// Magnitudes of the products of one row of A with the unfinished columns.
struct sr3row {
    double diagonal = 0;  ///< with its own column
    double next = 0;      ///< with the one after it: sr3pair alone sets that apart
    double largest = 0;   ///< with the others, and the first position that has it: 0 when all are 0
    int position = 0;
};

/// Writes piv(k), and piv(k + 1) for a pair.
void sr3piv(const sr3view& view, int k, int& strategy, double threshold, ints piv);
/// The row of position k, and the row of the position where that has its largest product.
void sr3bk(const sr3view& view, int k, sr3row& own, sr3row& partner);
/// The row of position k, for a pair with k + 1.
sr3row sr3pair(const sr3view& view, int k);
/// Brings the unfinished column that belongs to `row` to position k; the one there takes its place.
void sr3swp(dsfactor& z, ints perm, ints iperm, int k, int row, aistep& step);

}  // namespace torvenix
