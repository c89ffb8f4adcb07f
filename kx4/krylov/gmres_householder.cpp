/*
 * Runs the shared GMRES coroutine with Householder orthogonalization, and offers single reflectors
 * as separate routines.
 */
#include "kx4/krylov/gmres_householder.h"

#include "kx4/common/vectors.h"
#include "kx4/krylov/gmres.h"
#include "kx4/krylov/reflectors.h"
#include "kx4/platform/blas.h"

namespace torvenix {

void gmreshh(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep&) {
    Run::resume(ist.iresum, ist.ireq, gmres<Orthogonalization::householder>, n, b, w, ist, rst);
}

void hhgen(int n, int k, creals x, reals u) {
    double beta;
    if (k < n) make_reflector(n, k, x, u, beta);
}

void hhapp(int n, int k, creals u, creals x, reals y) {
    // The 1 is the vector's implied leading element: u = (1) gives the factor 2 / (1 + 1) = 1.
    if (k < n) apply_reflector(n, k, 2 / (1 + ddot(n - k, u, u)), u, x, y);
    else dcopy1(n, x, y);
}

}  // namespace torvenix
