/*
 * Builds and applies the Householder reflectors of a GMRES cycle. A new column goes through apply
 * first and then append, which adds the reflector that clears its tail; last_vector turns the
 * newest reflector into a basis vector. Reflector n would have an empty tail, so loops stop at n -
 * 1.
 */
#include "kx4/krylov/reflectors.h"

#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/krylov/requests.h"
#include "kx4/platform/blas.h"

namespace torvenix {

double make_reflector(int n, int k, creals x, reals u, double& beta) {
    const int tail = n - k;
    // sigma takes the sign of x(k), so scale cannot cancel. For x = (3, 4), k = 1: sigma 5, scale
    // 8, u = 0.5, beta = 1.6, result -5.
    const double size = dmaxab(tail + 1, x.from(k));
    const double sigma = std::copysign(size, x(k));
    const double scale = x(k) + sigma;
    const creals below = x.from(k + 1);
    if (size == 0) dfill1(tail, 0, u);
    else each(tail, [=](int i) { u(i) = below(i) / scale; });
    beta = size == 0 ? 2 : scale / sigma;
    return -sigma;
}

void apply_reflector(int n, int k, double beta, creals u, creals x, reals y) {
    const int tail = n - k;
    const creals from = x.from(k + 1);
    const reals to = y.from(k + 1);
    const double t = -beta * (x(k) + ddot(tail, u, from));
    if (y.data() != x.data()) dcopy1(k - 1, x, y);
    y(k) = x(k) + t;
    each(tail, [=](int i) { to(i) = from(i) + t * u(i); });
}

void Reflectors::apply(reals x) const {
    for (int k = 1; k <= std::min(count_, n_ - 1); ++k) apply_reflector(n_, k, beta_(k), tail(k), x, x);
}

double Reflectors::append(creals x) {
    const int k = ++count_;
    if (k > n_) return 0;
    if (k == n_) return x(n_);  // nothing to clear: the reflector is the identity
    return make_reflector(n_, k, x, tail(k), beta_(k));
}

void Reflectors::last_vector(reals v) const {
    dfill1(n_, 0, v);
    v(count_) = 1;
    for (int k = std::min(count_, n_ - 1); k >= 1; --k) apply_reflector(n_, k, beta_(k), tail(k), v, v);
}

}  // namespace torvenix
