/*
 * Solves a linear system in a coroutine that suspends where it needs a product with the matrix.
 * Each iteration forms two directions, even and odd, from the running residual w and puts each
 * through half_step. The two half steps share tau, eta, theta2_eta and d, so they must run in this
 * order, each after its own update of w. The solution's change gathers in correction, which finish
 * receives however the loop was left.
 */
#include "kx4/krylov/arrays/tfqmr.h"

#include <cmath>

namespace torvenix {

namespace {

SolverStep quasi_minimal_residual(ArraySolver s) {
    const std::int64_t n = s.n;
    if (!s.begin(11 * n, 11 * n, 2)) co_return;
    const reals r0 = s.column(1), shadow = s.column(2), w = s.column(3), even = s.column(4), odd = s.column(5),
                even_product = s.column(6), odd_product = s.column(7), v = s.column(8), d = s.column(9),
                room = s.column(10), correction = s.column(11);

    co_await s.residual(r0, odd_product, r0, shadow);
    s.left ? s.copy(shadow, r0) : s.copy(r0, shadow);
    s.copy(r0, w);
    double tau = std::sqrt(s.dot(w, w)), rho = 0, theta2_eta = 0, eta = 0;
    s.set_bound(tau);

    // One half of an iteration: the direction along u, as far as the quasi-residual falls. False when it can't go
    // on; a quasi-residual of 0 still takes its step, which is the one to the solution.
    const auto half_step = [&](double alpha, creals u) {
        // theta2 compares the squared norm of w with tau squared. With w'w = 4 and tau = 2, theta2
        // = 1 and c2 = 0.5, so tau becomes 2 * sqrt(0.5) = 1.414.
        const double theta2 = s.dot(w, w) / (tau * tau), c2 = 1 / (1 + theta2);
        tau *= std::sqrt(c2 * theta2);
        const bool broken = rcbrk(tau, s.ipar);
        if (broken && tau != 0) return false;
        eta = c2 * alpha;
        s.renew(u, theta2_eta / alpha, d);
        s.add(eta, d, correction);
        theta2_eta = theta2 * eta;
        s.fpar.residual = tau;
        return !broken;
    };

    for (bool first = true;; first = false) {
        const double rho_old = std::exchange(rho, s.dot(shadow, w));
        if (rcbrk(rho, s.ipar)) break;
        const double beta = first ? 0 : rho / rho_old;
        for (int i = 1; i <= s.n; ++i) even(i) = w(i) + beta * odd(i);
        co_await s.multiply(even, even_product, room);

        // v belongs to a direction that is never stored. Building it from the two products already
        // at hand saves a third one per iteration.
        if (first) s.copy(even_product, v);
        else
            for (int i = 1; i <= s.n; ++i) v(i) = even_product(i) + beta * (odd_product(i) + beta * v(i));
        const double sigma = s.dot(shadow, v);
        if (rcbrk(sigma, s.ipar)) break;
        const double alpha = rho / sigma;
        for (int i = 1; i <= s.n; ++i) odd(i) = even(i) - alpha * v(i);
        s.fpar.operations += 8.0 * n;
        co_await s.multiply(odd, odd_product, room);

        s.add(-alpha, even_product, w);
        if (!half_step(alpha, even)) break;
        s.add(-alpha, odd_product, w);
        if (!half_step(alpha, odd)) break;

        if (s.ipar.test == rc_by_caller) {
            co_await s.ask(rc_decide, correction, room);
            if (s.ipar.verdict != 0) break;
            continue;
        }
        // A negative test measures the length of the last step, |eta| times the norm of d, in
        // place of the quasi-residual.
        s.fpar.tested = s.ipar.test < 0 ? std::abs(eta) * std::sqrt(s.dot(d, d)) : tau;
        if (s.fpar.tested <= s.fpar.bound || s.too_many_products()) break;
    }
    co_await s.finish(correction, room);
}

}  // namespace

void tfqmsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(quasi_minimal_residual);
}

}  // namespace torvenix
