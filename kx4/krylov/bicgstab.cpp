/*
 * Solves a general linear system by a coroutine that awaits products, preconditioner solves, dot
 * products and norms. Each iteration takes a step alpha along p and then a step omega along the
 * half-way residual, with one product for each. The loop runs while ist.istinfo is 0, and
 * breakdowns and the iteration limit end it by writing their reason there. x, r, p and v carry
 * over from one iteration to the next, together with rho, omega and alpha.
 */
#include "kx4/krylov/bicgstab.h"

#include <algorithm>

#include "kx4/common/vectors.h"
#include "kx4/krylov/requests.h"

namespace torvenix {

namespace {

/// A residual that falls from a peak to less than this share of it may be a wrong one.
constexpr double doubtful = 1e-8;

Run bicgstab(int n, creals b, reals w, kryist& ist, kryrst& rst) {
    const reals x = slot(w, n, 0), r = slot(w, n, 1), shadow = slot(w, n, 2), p = slot(w, n, 3);
    const reals v = slot(w, n, 4), t = slot(w, n, 5);
    double rho = 1, omega = 1, alpha = 0, peak = 0;

    co_await iterate();
    if (ist.iguess == 0) {
        dfill1(n, 0, x);
        dcopy1(n, b, r);
    } else {
        if (!may_multiply(ist)) co_return;
        co_await product(x, r);
        each(n, [=](int i) { r(i) = b(i) - r(i); });
    }
    dcopy1(n, r, shadow);
    for (const reals zero : {p, v}) dfill1(n, 0, zero);
    rst.rnormp = rst.rnorm;
    rst.rnorm = rst.rnormt = rst.rnorm0 = co_await norm(r);
    co_await stopping_test();

    while (ist.istinfo == 0) {
        ++ist.iiter;
        const double rho_old = rho;
        rho = co_await dot(shadow, r);
        if (useless(omega * rho_old)) {
            ist.istinfo = bicgs_rho_omega_vanished;
            break;
        }
        // In the first iteration alpha = 0 makes beta 0, so p starts as r.
        const double beta = rho * alpha / (omega * rho_old);
        each(n, [=](int i) { p(i) = r(i) + beta * (p(i) - omega * v(i)); });

        // The two solves get different slots, because p_hat is still needed for x after s_hat has
        // been made.
        const creals p_hat = co_await solve(p, slot(w, n, 6));
        if (!may_multiply(ist)) break;
        co_await product(p_hat, v);
        const double projection = co_await dot(shadow, v);
        if (useless(projection)) {
            ist.istinfo = bicgs_divisor_vanished;
            break;
        }
        alpha = rho / projection;
        // Since s and r share storage, r no longer holds the old residual from here on, and the
        // update below must start from s.
        const reals s = r;  // the residual after half a step takes the place of r
        each(n, [=](int i) { s(i) = r(i) - alpha * v(i); });

        const creals s_hat = co_await solve(s, slot(w, n, 7));
        if (!may_multiply(ist)) break;
        co_await product(s_hat, t);
        const double tt = co_await dot(t, t);
        if (useless(tt)) {
            // Without a usable omega only the alpha half of the step enters x, and s is the
            // residual that belongs to it.
            each(n, [=](int i) { x(i) = x(i) + alpha * p_hat(i); });
            rst.rnorm = dmaxab(n, s);
            ist.istinfo = bicgs_divisor_vanished;
            break;
        }
        omega = co_await dot(t, s) / tt;
        each(n, [=](int i) {
            x(i) = x(i) + alpha * p_hat(i) + omega * s_hat(i);
            r(i) = s(i) - omega * t(i);
        });
        rst.rnorm = co_await norm(r);
        if (ist.itrures == 1) {
            co_await product(x, r);
            each(n, [=](int i) { r(i) = b(i) - r(i); });
            rst.rnormt = co_await norm(r);
        }
        co_await report();
        // The report still sees both norms. From here the recomputed one replaces the recurrence
        // value, so the stopping test judges b - A x itself.
        if (ist.itrures == 1) rst.rnorm = rst.rnormt;
        co_await stopping_test();
        peak = std::max(peak, rst.rnorm);
        if (ist.istinfo == stop_converged && doubtful * peak > rst.rnorm0) {
            // Look at b - A x, and begin again from there if need be.
            co_await product(x, r);
            each(n, [=](int i) { r(i) = b(i) - r(i); });
            rst.rnorm = rst.rnormt = peak = co_await norm(r);
            co_await stopping_test();
            dcopy1(n, r, shadow);
            // With alpha = 0 the next beta is 0, so the old p and v drop out and the iteration
            // starts afresh from the new r and shadow.
            rho = omega = 1;
            alpha = 0;
        }
        if (ist.istinfo == 0 && ist.iiter > ist.imaxit) ist.istinfo = stop_iterations;
    }
}

}  // namespace

void bicgsrc(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep) {
    Run::resume(ist.iresum, ist.ireq, bicgstab, n, b, w, ist, rst);
    rep.krstop = ist.istinfo;
}

}  // namespace torvenix
