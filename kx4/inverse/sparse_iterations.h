// Solves A X = B for a sparse X, column by column with sparse vectors.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// Improves X in `sweeps` sweeps of `steps` steps a column; A and B are by columns. Column j of X has cnt(j)
/// entries from position (j - 1) lfil + 1 on, at most lfil. `variant`: 0 GMRES, 1 minimal residuals, 2 the same
/// with a pattern that grows by one entry a step. `own` 1 lets X precondition its own directions. Status -2: no
/// such variant.
int spgminv(int n, int nc, cints ic, cints jc, creals ac, ints cnt, ints xi, reals xv, cints bp, cints bi,
            creals bv, int lfil, double drop, int sweeps, int steps, int variant, int own);

}  // namespace torvenix
