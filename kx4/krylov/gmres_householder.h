// Restarted GMRES with Householder orthogonalization, method 20.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Asks its caller as told in state.h; w has n(2m + 9) entries, m the restart length brought into 1 .. n. The
/// iterate is up to date at the end of each cycle and of the run, also when a limit stops it within a cycle. A
/// singular system that cannot be solved ends with breakdown 10.
void gmreshh(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep);

/// The reflector that clears x(k+1) .. x(n): its vector is 0 before element k, 1 there, and u behind it.
void hhgen(int n, int k, creals x, reals u);
/// y := the reflector of hhgen applied to x; y may be x.
void hhapp(int n, int k, creals u, creals x, reals y);

}  // namespace torvenix
