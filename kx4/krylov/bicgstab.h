// BiCGStab, method 35.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Its breakdowns, in `ist.istinfo`.
enum bicgsend : int {
    bicgs_rho_omega_vanished = stop_breakdown,
    /// The shadow residual is orthogonal to A p, or A s = 0: then x is the exact half step.
    bicgs_divisor_vanished = stop_second_breakdown,
};

/// Asks its caller as told in state.h; w has 8n + 5 entries. Preconditioned directions enter x directly, so x is
/// the iterate at all times. `rep.krstop` follows `ist.istinfo`.
void bicgsrc(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep);

}  // namespace torvenix
