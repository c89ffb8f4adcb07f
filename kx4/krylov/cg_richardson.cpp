/*
 * Holds two iterations for linear systems, written as coroutines that await their products, solves
 * and norms. Conjugate gradients updates x and r along directions p, and gets by with one product
 * an iteration unless the true residual is wanted too. Richardson adds the preconditioned residual
 * to x and watches how far x moves. Both work in four vectors of w and loop until ist.istinfo is
 * set, so several vectors serve two purposes in turn.
 */
#include "kx4/krylov/cg_richardson.h"

#include "kx4/common/vectors.h"
#include "kx4/krylov/requests.h"

namespace torvenix {

namespace {

Run conjugate_gradients(int n, creals b, reals w, kryist& ist, kryrst& rst) {
    const reals x = slot(w, n, 0), q = slot(w, n, 1), r = slot(w, n, 2), p = slot(w, n, 3);
    const bool preconditioned = ist.iside == 3;
    double rho = 1;

    co_await iterate();
    ist.iiter = 1;
    if (ist.iguess == 1) {
        co_await product(x, q);
        each(n, [=](int i) { r(i) = b(i) - q(i); });
    } else {
        dfill1(n, 0, x);
        dcopy1(n, b, r);
    }
    dfill1(n, 0, p);
    rst.rnormp = rst.rnorm;
    rst.rnorm = rst.rnormt = rst.rnorm0 = co_await norm(r);
    co_await stopping_test();

    while (ist.istinfo == 0) {
        const double rho_old = rho;
        // Without a preconditioner z is r itself, and rho is then r'r. Otherwise z borrows q,
        // which is free until the product with p.
        const reals z = preconditioned ? q : r;
        if (preconditioned) co_await symmetric_solve(r, z);
        rho = co_await dot(r, z);
        const double beta = rho / rho_old;
        // p was cleared before the loop, so the first direction is z, whatever beta comes out
        // against the initial rho of 1.
        each(n, [=](int i) { p(i) = z(i) + beta * p(i); });

        co_await product(p, q);
        const double curvature = co_await dot(p, q);
        if (useless(curvature)) {
            ist.istinfo = stop_breakdown;
            break;
        }
        const double alpha = rho / curvature;
        each(n, [=](int i) { x(i) = x(i) + alpha * p(i); });
        each(n, [=](int i) { r(i) = r(i) - alpha * q(i); });

        if (ist.itrures == 1) {
            // q may be overwritten here because r has already taken its share of A p.
            co_await product(x, q);
            each(n, [=](int i) { q(i) = b(i) - q(i); });
            rst.rnormt = co_await norm(q);
        }
        rst.rnormp = rst.rnorm;
        rst.rnorm = co_await norm(r);
        co_await report();
        co_await stopping_test();
        // The count starts at 1: with imaxit = 5 it reaches 5 after the fourth iteration, and the
        // run ends there.
        if (ist.istinfo == 0 && ++ist.iiter >= ist.imaxit) ist.istinfo = stop_iterations;
    }
}

Run richardson(int n, creals b, reals w, kryist& ist, kryrst& rst) {
    const reals x = slot(w, n, 0), ax = slot(w, n, 1), image = slot(w, n, 2), target = slot(w, n, 3);
    const bool preconditioned = ist.iside == 1;

    co_await iterate();
    if (ist.iguess == 0) dfill1(n, 0, x);
    ist.iiter = 1;
    // The right-hand side is preconditioned once, ahead of the loop, with ax as the input vector.
    // Each pass then has to solve for A x alone.
    dcopy1(n, b, preconditioned ? ax : target);
    if (preconditioned) co_await symmetric_solve(ax, target);

    do {
        co_await product(x, ax);
        const reals step = preconditioned ? image : ax;
        if (preconditioned) co_await symmetric_solve(ax, step);
        // For x = 2, step = 3 and target = 4, x becomes 3 and ax becomes -1.
        each(n, [=](int i) {  // the change of x takes the place of A x
            const double before = x(i);
            x(i) = before - step(i) + target(i);
            ax(i) = before - x(i);
        });
        rst.rnorm25 = co_await norm(x);
        rst.rnorm22 = co_await norm(ax);
        co_await report();
        co_await stopping_test();
        if (++ist.iiter >= ist.imaxit) ist.istinfo = stop_products;
    } while (ist.istinfo == 0);
}

}  // namespace

void cgrc(int n, creals b, kryist& ist, kryrst& rst, reals w) {
    Run::resume(ist.iresum, ist.ireq, conjugate_gradients, n, b, w, ist, rst);
}

void richrc(int n, creals b, kryist& ist, kryrst& rst, reals w) {
    Run::resume(ist.iresum, ist.ireq, richardson, n, b, w, ist, rst);
}

}  // namespace torvenix
