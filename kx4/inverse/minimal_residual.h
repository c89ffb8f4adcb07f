// Approximate inverse by columns, each the result of a few minimal-residual steps on sparse vectors.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// What a column of M begins as.
enum mraistart : int { scaled_identity = 1, plain_identity = 2 };
/// What it keeps after a step; with any other value, everything. The score of an entry is how much the squared norm
/// of the residual grows without it.
enum mraidropping : int {
    keep_large = 1,               ///< the diagonal and the entries from `drop` on
    keep_large_or_important = 2,  ///< also those whose score reaches `drop2`
    keep_most_important = 3,      ///< the `longest` entries with the best scores
};

/// M by columns for A by columns, which holds its diagonal in sorted columns; error 1603 when M has more than
/// `lsize` entries. A column takes `steps` steps, fewer when its residual norm gets below `tolerance`. From level 2
/// on the unit gets a line for every column.
void mrai1(int n, cints ic, cints jc, creals ac, Array<int>& mp, Array<int>& mi, Array<double>& mv, int lsize,
           int start, int steps, int dropping, int longest, double tolerance, double drop, double drop2, int level,
           int unit);
/// The defaults of `start` and `dropping`: scaled_identity and keep_large.
void mraidef(int& start, int& dropping);

/// The same in sweeps over all columns, where M of the sweep before preconditions the steps. The summary gives the
/// parameters, and returns the number of sweeps, which is made even, and the size of M. Every column has a line on
/// the screen in each sweep, whatever the summary says about prints.
void mraisp1(int n, cints ic, cints jc, creals ac, Array<int>& mp, Array<int>& mi, Array<double>& mv,
             precsum& summary, const prcreal& reals);

/// Report on the build of a minimal-residual inverse.
void prcbmr(const precsum& summary, const prcreal& reals);

}  // namespace torvenix
