// Biconjugate gradients by the two-sided Lanczos process, whose tridiagonal matrix is factored with partial
// pivoting.
#pragma once

#include <array>

#include "kx4/krylov/arrays/protocol.h"

namespace torvenix {

/// Products with A and with its transpose. Needs w of 11 n.
void bcgpsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);

/// Elimination factors and row exchanges of the last columns.
struct LanczosPivots {
    std::array<double, 3> factor{};
    std::array<bool, 3> exchanged{};
};
/// Factors the next column u of the tridiagonal matrix; `beta` stands below its diagonal. Returns the diagonal
/// entry before the exchange. `full`: the window of three columns moves on.
double lupvt(int np, double beta, LanczosPivots& pivots, reals u, bool full);
/// Turns y into the next search direction by those of the window p, and keeps it there at `indp`.
void dirupd(int n, reals p, int np, int lbp, int& indp, reals y, creals u, reals usav, double& flops);

}  // namespace torvenix
