/*
 * Two iterations for systems without symmetry, written as coroutines that can pause at a co_await
 * until the caller has done a product or taken a decision. The entry points wrap the caller's
 * arrays in an ArraySolver and resume the run. The vectors are columns of `w`, so `w` must stay
 * untouched between calls. Both methods gather a correction and leave it to `finish` to bring it
 * into the solution.
 */
#include "kx4/krylov/arrays/bicgstab.h"

#include <cmath>

namespace torvenix {

namespace {

SolverStep biconjugate_gradients(ArraySolver s) {
    const std::int64_t n = s.n;
    if (!s.begin(7 * n, 7 * n)) co_return;
    const reals r = s.column(1), shadow = s.column(2), p = s.column(3), p_shadow = s.column(4), q = s.column(5),
                room = s.column(6), correction = s.column(7);

    co_await s.residual(p_shadow, q, r, shadow);
    // With left preconditioning the residual arrives in `shadow`. All four vectors start equal, so
    // the first rho is r^T r.
    if (s.left) s.copy(shadow, r);
    for (const reals start : {shadow, p, p_shadow}) s.copy(r, start);
    double rho = s.dot(r, r);
    s.set_bound(std::sqrt(rho));
    s.fpar.tested = s.fpar.residual;
    // A start that already meets the bound skips the loop, unless the test is negative or left to
    // the caller. The negated comparison lets a NaN in.
    while (s.ipar.test < 0 || s.ipar.test == rc_by_caller || !(s.fpar.tested <= s.fpar.bound)) {
        co_await s.multiply(p, q, room);
        const double curvature = s.dot(p_shadow, q);
        if (rcbrk(curvature, s.ipar)) break;
        const double alpha = rho / curvature;
        s.add(alpha, p, correction);
        s.add(-alpha, q, r);
        if (co_await ArraySolver::Stop{s, 1, r, p, alpha, correction, room}) break;

        // q can be reused for the transposed product because r has already taken what it needed
        // from A p.
        co_await s.multiply_transposed(p_shadow, q, room);
        s.add(-alpha, q, shadow);
        const double rho_old = std::exchange(rho, s.dot(r, shadow));
        if (rcbrk(rho, s.ipar)) break;
        s.renew(r, rho / rho_old, p);
        s.renew(shadow, rho / rho_old, p_shadow);
    }
    co_await s.finish(correction, room);
}

SolverStep stabilized(ArraySolver s) {
    const std::int64_t n = s.n;
    if (!s.begin(8 * n, 8 * n)) co_return;
    const reals shadow = s.column(1), r = s.column(2), half = s.column(3), t = s.column(4), v = s.column(5),
                p = s.column(6), room = s.column(7), correction = s.column(8);

    co_await s.residual(shadow, r, shadow, r);
    // `shadow` stays at this first residual for the whole run; only r moves on.
    s.left ? s.copy(r, shadow) : s.copy(shadow, r);
    s.copy(r, p);
    double rho = s.dot(r, r);
    s.set_bound(std::sqrt(rho));
    s.fpar.tested = s.fpar.residual;
    while (s.ipar.test < 0 || s.ipar.test == rc_by_caller || !(s.fpar.tested <= s.fpar.bound)) {
        co_await s.multiply(p, v, room);
        const double along = s.dot(shadow, v);
        if (rcbrk(along, s.ipar)) break;
        const double alpha = rho / along;
        s.copy(r, half);
        s.add(-alpha, v, half);
        const double rest = std::sqrt(s.dot(half, half));
        if (rest > 1e12 * s.fpar.residual) {  // rounding would take the place of the residual
            s.ipar.request = rc_breakdown;
            break;
        }

        co_await s.multiply(half, t, room);
        const double size = s.dot(t, t);
        if (rcbrk(size, s.ipar)) {  // nothing is left to do, or nothing can be done
            // The half step is still worth taking: after it the residual is `half`, whose norm is
            // `rest`.
            s.add(alpha, p, correction);
            s.fpar.residual = rest;
            break;
        }
        const double omega = s.dot(t, half) / size;
        if (rcbrk(omega, s.ipar)) break;

        // `room` is free between products, so it can hold the step that the stopping test looks
        // at.
        const reals step = room;
        for (int i = 1; i <= s.n; ++i) {
            step(i) = alpha * p(i) + omega * half(i);
            correction(i) += step(i);
            r(i) = half(i) - omega * t(i);
        }
        s.fpar.operations += 6.0 * n;
        if (co_await ArraySolver::Stop{s, 2, r, step, 1, correction, room}) break;

        const double rho_old = std::exchange(rho, s.dot(r, shadow));
        const double beta = rho * alpha / (omega * rho_old);
        // p becomes r + beta (p - omega v), so v has to be taken out before p is scaled.
        s.add(-omega, v, p);
        s.renew(r, beta, p);
        if (rcbrk(rho, s.ipar)) break;
    }
    co_await s.finish(correction, room);
}

SolverStep end_of_stabilized(ArraySolver s) {
    // This run does not pass through `begin`, so it sets the side itself. Columns 8 and 7 must
    // match `correction` and `room` in `stabilized`.
    s.right = s.ipar.sides >= 2;
    co_await s.finish(s.column(8), s.column(7));
}

}  // namespace

void bcgsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(biconjugate_gradients);
}

void bcgssk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    // The second condition keeps an ending under way on its path when later calls come with a
    // request that is not negative.
    const bool ending = ipar.request < 0 || ipar.solver == end_of_stabilized;
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(ending ? end_of_stabilized : stabilized);
}

}  // namespace torvenix
