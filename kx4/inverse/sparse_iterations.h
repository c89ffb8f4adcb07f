// Solves A X = B for a sparse X, column by column with sparse vectors. With B the identity X is an approximate
// inverse.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// How a column is improved.
enum spgvariant : int {
    spg_gmres = 0,              ///< one cycle of GMRES with at most 50 steps
    spg_minimal_residuals = 1,  ///< after each step entries below `drop` times the norm of the column go
    spg_growing_pattern = 2,    ///< minimal residuals; the pattern of a column grows by at most one entry a step
};

/// Improves X in `sweeps` sweeps of `steps` steps a column; A and B are by columns. Column j of X has cnt(j)
/// entries from position (j - 1) lfil + 1 on, at most lfil. Each column sees what the others have become.
/// `own` 1 lets X, which must be square then, precondition its own directions. That pays when columns may become
/// nearly full; with short ones take 0. Status -2: no such variant.
int spgminv(int n, int nc, cints ic, cints jc, creals ac, ints cnt, ints xi, reals xv, cints bp, cints bi,
            creals bv, int lfil, double drop, int sweeps, int steps, int variant, int own);

}  // namespace torvenix
