/*
 * Conjugate gradients in two forms, one on A itself and one on A^T A, which is applied as two
 * separate products and never formed. Both are coroutines that can pause at a co_await for the
 * caller's products, with their vectors in `w`, which must survive between calls. They gather a
 * correction that `finish` applies once the loop ends.
 */
#include "kx4/krylov/arrays/cg.h"

#include <algorithm>
#include <cmath>

namespace torvenix {

namespace {

SolverStep conjugate_gradients(ArraySolver s) {
    const std::int64_t n = s.n;
    if (!s.begin(5 * n, 5 * n)) co_return;
    const reals r = s.column(1), p = s.column(2), q = s.column(3), room = s.column(4), correction = s.column(5);

    co_await s.residual(p, q, p, r);
    s.left ? s.copy(r, p) : s.copy(p, r);
    double rho = s.dot(r, r);
    s.set_bound(std::sqrt(rho));
    // There is no test before the first product; the loop ends on a failed curvature or on the
    // stopping test.
    for (;;) {
        co_await s.multiply(p, q, room);
        const double curvature = s.dot(p, q);
        if (rcbrk(curvature, s.ipar)) break;
        const double alpha = rho / curvature;
        s.add(alpha, p, correction);
        s.add(-alpha, q, r);
        if (co_await ArraySolver::Stop{s, 1, r, p, alpha, correction, room}) break;

        const double rho_old = std::exchange(rho, s.dot(r, r));
        s.fpar.residual = std::sqrt(rho);
        s.renew(r, rho / rho_old, p);
    }
    co_await s.finish(correction, room);
}

SolverStep conjugate_gradients_on_normal_equations(ArraySolver s) {
    const std::int64_t n = s.n;
    if (!s.begin(5 * n, 5 * n)) co_return;
    const reals r = s.column(1), p = s.column(2), q = s.column(3), room = s.column(4), correction = s.column(5);

    co_await s.residual(r, p, r, p);
    if (s.left) s.copy(p, r);
    double rho = s.dot(r, r);
    s.set_bound(std::sqrt(rho));
    double steepest = 0;  // largest ||A^T r|| / ||r||
    for (bool first = true;; first = false) {
        // z and q are the same column: A^T r is used up in the new p before A p overwrites it.
        const reals z = q;
        co_await s.multiply_transposed(r, z, room);
        const double rho_new = s.dot(z, z);
        if (rcbrk(rho_new, s.ipar)) break;
        const double slope = std::sqrt(rho_new) / s.fpar.residual;
        steepest = std::max(steepest, slope);
        // When r is as short as it gets, what is left of A^T r is rounding, and no correction comes of it.
        if (slope <= 1e-14 * steepest) {
            // Only a negative test counts this as converged. With `steepest` at 100, it happens
            // once the slope is 1e-12 or less.
            if (s.ipar.test < 0) s.fpar.tested = 0;
            else s.ipar.request = rc_breakdown;
            break;
        }
        // In the first pass `rho` still holds r^T r and not a value of z^T z, so the factor 0
        // makes p equal to z.
        s.renew(z, first ? 0 : rho_new / rho, p);
        rho = rho_new;

        co_await s.multiply(p, q, room);
        const double size = s.dot(q, q);
        if (rcbrk(size, s.ipar)) break;
        const double alpha = rho / size;
        s.add(alpha, p, correction);
        s.add(-alpha, q, r);
        if (co_await ArraySolver::Stop{s, 2, r, p, alpha, correction, room}) break;
    }
    co_await s.finish(correction, room);
}

}  // namespace

void pcgsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(conjugate_gradients);
}

void cgnrsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(conjugate_gradients_on_normal_equations);
}

}  // namespace torvenix
