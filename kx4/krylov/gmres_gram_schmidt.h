// Restarted GMRES with Gram-Schmidt orthogonalization: method 21 modified, 22 classical, 23 classical twice.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Asks its caller as told in state.h; w has n(2m + 8) entries, m the restart length brought into 1 .. n.
/// `ist.imeth` chooses the variant. A run that a limit stops within a cycle returns the iterate from the start of
/// that cycle. A singular system that cannot be solved ends with breakdown 10.
void gmresgs(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep);

}  // namespace torvenix
