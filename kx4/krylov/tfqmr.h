// Transpose-free quasi-minimal residuals, method 45.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Its breakdowns, in `ist.istinfo`.
enum tfqmrend : int {
    tfqmr_sigma_vanished = stop_breakdown,  ///< the shadow residual is orthogonal to A y
    tfqmr_tau_vanished = stop_second_breakdown,
    tfqmr_alpha_vanished = 12,
    tfqmr_rho_vanished = 13,
};

/// Asks its caller as told in state.h; w has 11n + 12 entries. The stopping test sees an upper bound of the
/// residual norm, twice in each iteration.
void tfqmrrc(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep);

}  // namespace torvenix
