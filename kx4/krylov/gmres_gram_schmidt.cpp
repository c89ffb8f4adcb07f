/*
 * Runs the shared GMRES coroutine with Gram-Schmidt orthogonalization, resumed through the
 * caller's own records.
 */
#include "kx4/krylov/gmres_gram_schmidt.h"

#include "kx4/krylov/gmres.h"

namespace torvenix {

void gmresgs(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep&) {
    Run::resume(ist.iresum, ist.ireq, gmres<Orthogonalization::gram_schmidt>, n, b, w, ist, rst);
}

}  // namespace torvenix
