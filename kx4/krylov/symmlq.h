// SYMMLQ for symmetric systems, definite or not; and the products of a least-squares method.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Asks its caller through `rep` as told in state.h; w has 6n entries. A preconditioner must be positive definite.
/// Reports its progress in the run report. `rep.krstop` returns 0 for x = 0, 1 and 2 for a solution, 3 for an
/// eigenvector, 4 ill-conditioned, 5 the iteration limit, 6 an unfit preconditioner.
void symmlq(int n, creals b, reals w, kryrep& rep);

/// The stopping test that symmlq asks for.
void symstop(kryrep& rep);

/// Iteration lines, on the screen and on `unit` where the print level is above 1.
void symline(int scrlev, int filelev, int unit, const kryrep& rep);
void symline2(int scrlev, int filelev, int unit, const kryrep& rep);

/// A has m rows and n columns. Mode 1: y := A x; mode 2: y := A^T x.
void lsqmv(int mode, int m, int n, creals x, reals y, cints ia, cints ja, creals a);
/// Mode 1: y := y + A x; mode 2: x := x + A^T y.
void lsqmvacc(int mode, int m, int n, reals x, reals y, cints ia, cints ja, creals a);

}  // namespace torvenix
