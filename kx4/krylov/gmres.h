// Restarted GMRES, the core of methods 20 to 23: they differ in how they make the basis orthogonal.
#pragma once

#include "kx4/krylov/requests.h"
#include "kx4/platform/array.h"

namespace torvenix {

enum class Orthogonalization { gram_schmidt, householder };

template <Orthogonalization>
Run gmres(int n, creals b, reals w, kryist& ist, kryrst& rst);

}  // namespace torvenix
