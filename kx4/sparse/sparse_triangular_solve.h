// Triangular solve whose right-hand side and solution are sparse.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Solves L x = b (uplo 'L') or L^T x = b ('U'); L is by rows, the pivot last in each row. b holds nb entries with
/// increasing indices ib; x returns nx entries, increasing for 'L', in the order of discovery for 'U', with room
/// for n. pos and mark (n each) must be zero and are zero again on return. Another uplo does nothing.
void trsvsps(char uplo, int n, cints ia, cints ja, creals a, int nb, cints ib, creals vb, int& nx, ints ix,
             reals vx, ints pos, ints mark);

}  // namespace torvenix
