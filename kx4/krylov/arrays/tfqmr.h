// The transpose-free quasi-minimal residual method.
#pragma once

#include "kx4/krylov/arrays/protocol.h"

namespace torvenix {

/// Two products an iteration; by itself it stops by the norm of the right-hand side. Needs w of 11 n.
/// What it compares is an estimate: at `rc_converged` the residual itself may be a few times the bound, and far
/// above it where A is ill-conditioned.
void tfqmsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);

}  // namespace torvenix
