// Transpose-free quasi-minimal residuals, method 45.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Asks its caller as told in state.h; w has 11n + 12 entries. The stopping test sees an upper bound of the
/// residual norm, twice in each iteration. Breakdowns: 10 the shadow residual is orthogonal to A y, 11 tau = 0, 12
/// alpha = 0, 13 rho = 0.
void tfqmrrc(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep);

}  // namespace torvenix
