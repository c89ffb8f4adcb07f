// Methods that build an orthogonal basis and find the best or the Galerkin solution in it.
#pragma once

#include "kx4/krylov/arrays/protocol.h"

namespace torvenix {

/// Restarted GMRES. With m = ipar.restart it needs w of n (m + 2) + m (m + 1)/2 + 3m + 2.
void gmressk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);
/// The restarted full orthogonalization method, in the same room.
void fomsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);
/// Never restarts: it keeps the last m + 1 vectors, 16 for m <= 1, and moves the solution at every step. With l
/// vectors it needs w of n (2l + 1) + 4l.
void dqgmsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);

}  // namespace torvenix
