// BiCGStab, method 35.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Asks its caller as told in state.h; w has 8n + 5 entries. Preconditioned directions enter x directly, so x is
/// the iterate at all times. Breakdowns: 10 rho omega = 0; 11 the shadow residual is orthogonal to A p, or A s = 0
/// (then x is the exact half step). `rep.krstop` follows `ist.istinfo`.
void bicgsrc(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep);

}  // namespace torvenix
