// Restarted GMRES whose right preconditioner may change from step to step.
#pragma once

#include "kx4/krylov/arrays/protocol.h"

namespace torvenix {

/// Keeps the preconditioned basis beside the basis. With m = ipar.restart it needs w of n (2m + 2) + m (m + 1)/2 +
/// 3m + 2.
void fgmrsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);

}  // namespace torvenix
