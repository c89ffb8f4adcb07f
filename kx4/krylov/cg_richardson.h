// Conjugate gradients, method 10, and the Richardson iteration, method 1.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// For symmetric positive definite systems. Asks its caller as told in state.h; w has 4n + 2 entries. `ist.iside` =
/// 3 preconditions through `ask_symmetric_solve`. Makes at most `imaxit` - 1 iterations, but one at least.
void cgrc(int n, creals b, kryist& ist, kryrst& rst, reals w);

/// x := x + M^-1 (b - A x) until the change is small (relative_change); w has 4n entries. `ist.iside` = 1
/// preconditions through `ask_symmetric_solve`. At the iteration limit the run ends with stop_products.
void richrc(int n, creals b, kryist& ist, kryrst& rst, reals w);

}  // namespace torvenix
