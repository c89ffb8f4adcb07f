/*
 * Solves A x = b for a general matrix without products with A^T, as a coroutine that suspends when
 * it needs something from the caller; `tfqmrrc` resumes it. An iteration makes two half steps that
 * share one alpha, the first along y1 and the second along y2, and both move x and shrink tau. rho
 * and beta then lead to the next y1. The vectors lie in w, the scalars of the recurrences in the
 * coroutine.
 */
#include "kx4/krylov/tfqmr.h"

#include "kx4/common/vectors.h"
#include "kx4/krylov/requests.h"

namespace torvenix {

namespace {

/// The steps go along M^-1 y, so that x is the iterate itself, also when M^-1 is an iteration that varies.
Run tfqmr(int n, creals b, reals w, kryist& ist, kryrst& rst) {
    const reals x = slot(w, n, 0), r = slot(w, n, 1), shadow = slot(w, n, 2), room = slot(w, n, 8);
    const reals quasi = slot(w, n, 5), v = slot(w, n, 6), d = slot(w, n, 7);
    // An iteration has two half steps, each along a y whose product with A M^-1 is kept.
    const reals y1 = slot(w, n, 3), y2 = slot(w, n, 4), ay1 = slot(w, n, 9), ay2 = slot(w, n, 10);

    co_await iterate();
    if (ist.iguess == 0) {
        dfill1(n, 0, x);
    } else {
        const creals start = co_await solve(x, room);  // a guess is one of M x
        dcopy1(n, start, x);
    }
    co_await product(x, r);
    each(n, [=](int i) { shadow(i) = quasi(i) = y1(i) = r(i) = b(i) - r(i); });
    for (const reals zero : {v, d, ay2}) dfill1(n, 0, zero);

    double tau = co_await norm(r), theta = 0, eta = 0, beta = 0, rho = 0;
    rst.rnormp = rst.rnorm;
    rst.rnorm = rst.rnormt = rst.rnorm0 = tau;
    co_await stopping_test();
    if (ist.istinfo == 0) rho = co_await dot(shadow, r);

    std::int64_t half_steps = 0;
    while (ist.istinfo == 0) {
        if (!may_multiply(ist)) break;
        if (ist.iiter > ist.imaxit) {
            ist.istinfo = stop_iterations;
            break;
        }
        ++ist.iiter;
        creals direction = co_await solve(y1, room);
        co_await product(direction, ay1);
        // `ay2` still holds the product of the previous iteration and is replaced only in the
        // second half step. In the first iteration beta is 0.
        each(n, [=](int i) { v(i) = ay1(i) + beta * (ay2(i) + beta * v(i)); });
        const double sigma = co_await dot(shadow, v);
        if (useless(sigma)) {
            ist.istinfo = tfqmr_sigma_vanished;
            break;
        }
        const double alpha = rho / sigma;
        each(n, [=](int i) { y2(i) = y1(i) - alpha * v(i); });

        for (int half = 1; half <= 2; ++half) {
            const reals ay = half == 1 ? ay1 : ay2;
            if (half == 2) {
                if (!may_multiply(ist)) break;
                direction = co_await solve(y2, room);
                co_await product(direction, ay2);
            }
            each(n, [=](int i) { quasi(i) = quasi(i) - alpha * ay(i); });
            if (useless(tau) || useless(alpha)) {
                ist.istinfo = useless(tau) ? tfqmr_tau_vanished : tfqmr_alpha_vanished;
                break;
            }
            // Needs theta and eta of the half step before, so it comes before their update. If the
            // new theta is 0.75, the lines below give cosine = 0.8, tau times 0.6 and eta = 0.64
            // alpha.
            const double kept = theta * theta * eta / alpha;
            theta = co_await norm(quasi) / tau;
            const double cosine = 1 / std::sqrt(1 + theta * theta);
            tau = tau * theta * cosine;
            eta = cosine * cosine * alpha;
            each(n, [=](int i) {
                d(i) = direction(i) + kept * d(i);
                x(i) = x(i) + eta * d(i);
            });
            ++half_steps;
            // The factor is sqrt(2) after the first half step, sqrt(3) after the second, and goes
            // on growing across iterations.
            rst.rnorm = std::sqrt(static_cast<double>(half_steps + 1)) * tau;
            co_await stopping_test();
            if (ist.istinfo != 0) break;
        }
        // A refused product in the second half step leaves only the inner loop, so `may_multiply`
        // must have set `istinfo` for the run to end here.
        if (ist.istinfo != 0) break;

        if (ist.itrures == 1) {
            if (!may_multiply(ist)) break;
            // r is free after the start, because the recurrences use `quasi` and `shadow`.
            co_await product(x, r);
            each(n, [=](int i) { r(i) = b(i) - r(i); });
            rst.rnormt = co_await norm(r);
        }
        co_await report();

        const double rho_old = rho;
        rho = co_await dot(shadow, quasi);
        if (useless(rho_old)) {
            ist.istinfo = tfqmr_rho_vanished;
            break;
        }
        beta = rho / rho_old;
        each(n, [=](int i) { y1(i) = quasi(i) + beta * y2(i); });
    }
}

}  // namespace

void tfqmrrc(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep&) {
    Run::resume(ist.iresum, ist.ireq, tfqmr, n, b, w, ist, rst);
}

}  // namespace torvenix
