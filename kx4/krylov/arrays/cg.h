// Conjugate gradients: for symmetric positive definite systems, and on the normal equations for all others.
#pragma once

#include "kx4/krylov/arrays/protocol.h"

namespace torvenix {

/// Needs w of 5 n. Precondition on both sides, with M_R = M_L^T: on one side it is no conjugate gradient method.
void pcgsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);
/// On A^T A x = A^T b: products with A and with its transpose. Needs w of 5 n. Where A x = b has no solution, x is
/// the least-squares fit, which only a negative test calls converged.
void cgnrsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);

}  // namespace torvenix
