/*
 * Solves a symmetric system A x = b by the Lanczos process with an LQ factorization, as a
 * coroutine that hands its products, preconditioner solves, stopping tests and reports to the
 * caller. `symmlq` resumes it and prints the result when the run has ended. Between calls the
 * state lies in the coroutine, the six vectors of w and `rep`; `symstop` reads the estimates that
 * the loop puts into `rep` and answers through `rep.krstop`. The remaining functions stand apart:
 * iteration lines, and matrix products for a least-squares method.
 */
#include "kx4/krylov/symmlq.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/krylov/requests.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/products.h"

namespace torvenix {

namespace {

constexpr double eps = 2.2e-16;

// The values of `krstop`. They index `messages` in print_result, so both must keep the same order.
enum : int {
    zero_solution = 0,
    accurate = 1,
    reasonable = 2,
    eigenvector = 3,
    ill_conditioned = 4,
    iteration_limit = 5,
    indefinite_preconditioner = 6
};

Field shown(double value) { return scientific(value, 11, 2); }

void print_heading(int n, const kryrep& rep) {
    write_line(run_report);
    write_text(run_report, " symmlq.            solution of symmetric  ax=b");
    write_line(run_report, " n    =", fixed(n, 7), "   nout =", fixed(run_report, 7),
               "   itnlim =", fixed(rep.itnlim, 6));
    write_line(run_report, " eps   =", shown(eps), "   rtol =", shown(rep.rtol));
}

void print_start(double beta1, double alpha1, double before, double after) {
    write_line(run_report, " beta1  =", shown(beta1), " alpha1 =", shown(alpha1));
    write_line(run_report, " (v1,v2) before and after ", shown(before));
    write_line(run_report, " local reorthogonalization", shown(after));
}

void print_iteration(int n, const kryrep& rep, double x1, double bstep) {
    // With n = 1000 and itnlim = 500 that is iterations 1 to 10, then each tenth, and each one
    // from 490 on, besides those close to an end.
    const bool due = rep.itn < 11 || n < 41 || rep.itn >= rep.itnlim - 10 || rep.itn % 10 == 0 ||
                     rep.qrnorm <= 10 * rep.epsx || rep.qrnorm <= 10 * rep.epsr || rep.acond >= 0.01 / eps ||
                     rep.krstop != 0;
    if (!due) return;
    if (rep.itn == 1) write_text(run_report, "    itn     x1(cg)    norm(r)      bstep    norm(a)    cond(a)");
    write_line(run_report, fixed(rep.itn, 7), shown(x1), shown(rep.qrnorm), shown(bstep), shown(rep.anorm),
               shown(rep.acond));
    if (rep.itn % 10 == 0) write_line(run_report);
}

void print_result(const kryrep& rep) {
    constexpr const char* messages[] = {
        "the exact solution is  x=0.",
        "requested accuracy achieved, as determined by  rtol.",
        "reasonable accuracy achieved, given  eps.",
        "x  has converged to an eigenvector.",
        "acond  has exceeded  0.1/eps.",
        "the iteration limit was reached.",
        " msolve  does not define a positive definite preconditioner.",
    };
    write_line(run_report);
    write_line(run_report, " exit symmlq.", "   istop =", fixed(rep.krstop, 3), "   itn =", fixed(rep.itn, 7));
    write_line(run_report, " exit symmlq.", "   anorm =", shown(rep.anorm), "   acond =", shown(rep.acond));
    write_line(run_report, " exit symmlq.", "   rnorm =", shown(rep.rnorm), "   xnorm =", shown(rep.ynorm));
    if (rep.krstop >= 0 && rep.krstop <= indefinite_preconditioner) write_text(run_report, messages[rep.krstop]);
}

/// The Lanczos process turns A into a tridiagonal T, and reflections turn T = L Q into a triangle, both column by
/// column. The LQ point x is the part of the solution that later steps leave alone. The conjugate-gradient point is
/// one step ahead of it, along w, and may be better or worse. The component of both along the first Lanczos vector
/// is kept apart.
Run lanczos_lq(int n, creals b, reals work, kryrep& rep) {
    const reals x = slot(work, n, 0), v = slot(work, n, 2), w = slot(work, n, 3), y = slot(work, n, 4);
    reals r1 = slot(work, n, 5), r2 = slot(work, n, 1);  // the last two Lanczos vectors, before their scaling
    const bool preconditioned = rep.preconditioned == 3;

    co_await iterate();
    print_heading(n, rep);
    rep.krstop = zero_solution;
    rep.itn = 0;
    rep.anorm = rep.acond = rep.rnorm = rep.ynorm = 0;
    for (const reals zero : {x, w, r1}) dfill1(n, 0, zero);
    dcopy1(n, b, r2);
    dcopy1(n, b, y);
    if (preconditioned) co_await symmetric_solve(r2, y);
    const double square = ddot(n, r2, y);
    // Written so that a product that is not a number counts as indefinite too.
    if (!(square >= 0)) rep.krstop = indefinite_preconditioner;
    // A product of 0 ends the run here with x = 0 and `krstop` still 0, before anything is divided
    // by beta.
    if (!(square > 0)) co_return;

    double beta = std::sqrt(square), beta_old = 1;
    rep.beta1 = rep.reference = rep.qrnorm = beta;
    const double v1_first = y(1) / beta;             // for the iteration lines
    double gamma_bar = 0, delta_bar = 0, sines = 1;  // the newest corner of L, the product of all sines
    double rhs1 = beta, rhs2 = 0;                    // what L z = beta1 e1 still has to meet
    double along_v1 = 0, size2 = 0, squares = 0;     // ||x||^2, and the sum of the squares of T
    double largest = 0, smallest = 1 / eps;          // diagonal entries of L
    double lq_residual = beta, cg_residual = INFINITY;

    for (int k = 1;; ++k) {
        each(n, [=](int i) { v(i) = y(i) / beta; });
        co_await product(v, y);
        // `r1` and `r2` are not scaled: their lengths, in the norm of M^-1, are `beta_old` and
        // `beta`. The divisions here and in `overlap` supply the missing scaling. In the first
        // step `r1` is zero, so the 1 in `beta_old` has no effect.
        const double coupling = beta / beta_old;
        each(n, [=](int i) { y(i) = y(i) - coupling * r1(i); });
        const double alpha = ddot(n, v, y);
        const double overlap = alpha / beta;
        each(n, [=](int i) { y(i) = y(i) - overlap * r2(i); });
        if (k == 1) {
            const double before = ddot(n, v, y), correction = before / ddot(n, v, v);
            each(n, [=](int i) { y(i) = y(i) - correction * v(i); });
            print_start(beta, alpha, before, ddot(n, v, y));
        }
        // Exchanges the two views, not their entries; the older vector is then overwritten by the
        // new one.
        std::swap(r1, r2);
        dcopy1(n, y, r2);
        if (preconditioned) co_await symmetric_solve(r2, y);
        const double next = ddot(n, r2, y);
        // Leaves before `gamma_bar`, `rhs1` and w change, so the last full step is still
        // consistent for the work after the loop.
        if (!(next >= 0)) {
            rep.krstop = indefinite_preconditioner;
            break;
        }
        beta_old = beta;
        beta = std::sqrt(next);

        if (k == 1) {
            gamma_bar = alpha;
            delta_bar = beta;
        } else {
            // `beta_old` is positive here, because the loop ends as soon as beta is 0, so gamma
            // cannot be 0. For example `gamma_bar` = 3 and `beta_old` = 4 give gamma = 5, cosine =
            // 0.6 and sine = 0.8.
            const double gamma = std::hypot(gamma_bar, beta_old);
            const double cosine = gamma_bar / gamma, sine = beta_old / gamma;
            const double delta = cosine * delta_bar + sine * alpha;
            gamma_bar = sine * delta_bar - cosine * alpha;
            delta_bar = -cosine * beta;

            const double z = rhs1 / gamma;
            // x must take the old w: the reflection splits the plane of w and v into a direction
            // that is now final, which goes into x, and the new w.
            each(n, [=](int i) {
                x(i) = x(i) + z * (cosine * w(i) + sine * v(i));
                w(i) = sine * w(i) - cosine * v(i);
            });
            // The component of w along the first Lanczos vector is `sines`. It is 1 at the start,
            // although w is filled with zeros. x gains from it before the new sine is multiplied
            // in, just as x is updated before w above.
            along_v1 += sines * cosine * z;
            sines *= sine;
            // `rhs1` goes first, because it uses the `rhs2` of the step before.
            rhs1 = rhs2 - delta * z;
            rhs2 = -sine * beta * z;
            size2 += z * z;
            squares += beta_old * beta_old;
            largest = std::max(largest, gamma);
            smallest = std::min(smallest, gamma);
        }
        squares += alpha * alpha + beta * beta;

        lq_residual = std::hypot(rhs1, rhs2);
        cg_residual = gamma_bar == 0 ? INFINITY : rep.beta1 * sines * beta / std::abs(gamma_bar);
        rep.qrnorm = std::min(lq_residual, cg_residual);
        rep.anorm = std::sqrt(squares);
        rep.ynorm = std::sqrt(size2);
        rep.epsx = rep.anorm * rep.ynorm * eps;
        rep.epsr = rep.anorm * rep.ynorm * rep.rtol;
        rep.acond = largest / smallest;
        // The first step only sets the corner of L, so `itn` is k - 1: with itnlim = 10 the loop
        // ends at k = 11 at the latest.
        if (k > 1) {
            ++rep.itn;
            co_await stopping_test();
            if (rep.krstop == 0 && rep.itn >= rep.itnlim) rep.krstop = iteration_limit;
            const double ahead = rhs1 / gamma_bar;
            print_iteration(n, rep, x(1) + ahead * w(1) + (along_v1 + sines * ahead) * v1_first, along_v1);
            co_await report();
        }
        // Without a new Lanczos vector the conjugate-gradient point is exact, if there is one.
        if (rep.krstop == 0 && beta == 0) rep.krstop = gamma_bar == 0 ? ill_conditioned : accurate;
        if (rep.krstop != 0) break;
    }

    // When `gamma_bar` is 0 there is no conjugate-gradient point; its residual was set to
    // infinity, so a finite `lq_residual` keeps the division from being reached.
    if (cg_residual <= lq_residual) {
        const double ahead = rhs1 / gamma_bar;
        each(n, [=](int i) { x(i) = x(i) + ahead * w(i); });
        along_v1 += sines * ahead;
    }
    // The first Lanczos vector is M^-1 b / beta1 and has been overwritten. It is computed again,
    // to add the component that was kept apart.
    dcopy1(n, b, r1);
    dcopy1(n, b, y);
    if (preconditioned) co_await symmetric_solve(r1, y);
    const double factor = along_v1 / rep.beta1;
    each(n, [=](int i) { x(i) = x(i) + factor * y(i); });
    // Costs one more product, but `rnorm` and `ynorm` then come from the finished x and not from
    // the recurrences.
    co_await product(x, y);
    each(n, [=](int i) { y(i) = b(i) - y(i); });
    rep.rnorm = dmaxab(n, y);
    rep.ynorm = dmaxab(n, x);
}

}  // namespace

void symmlq(int n, creals b, reals w, kryrep& rep) {
    Run::resume(rep.krresum, rep.krreq, lanczos_lq, n, b, w, rep);
    if (rep.krreq == ask_end) print_result(rep);
}

void symstop(kryrep& rep) {
    // `reference` is beta1, so with beta1 = 2, rtol = 1e-6 and atol = 0 the run stops at 2e-6.
    // When no test holds, `krstop` stays as it was and the method's own iteration limit still ends
    // the run.
    if (rep.criterion == relative_residual && rep.qrnorm <= rep.rtol * rep.reference + rep.atol)
        rep.krstop = accurate;
    if (rep.criterion != symmlq_estimates) return;
    // The last one that holds wins.
    if (rep.itn >= rep.itnlim) rep.krstop = iteration_limit;
    if (rep.acond >= 0.1 / eps) rep.krstop = ill_conditioned;
    if (rep.beta1 <= rep.epsx) rep.krstop = eigenvector;
    if (rep.qrnorm <= rep.epsx) rep.krstop = reasonable;
    if (rep.qrnorm <= rep.epsr) rep.krstop = accurate;
}

namespace {

void print_line(int scrlev, int filelev, int unit, const kryrep& rep, bool with_number) {
    if (rep.line_mode != 1 && rep.line_mode != 2) return;
    const double scale = rep.reference > 0 ? rep.reference : 1;
    for (const int channel : {scrlev > 1 ? screen : silence, filelev > 1 ? unit : silence}) {
        Record line(channel);
        line.number(std::int64_t{rep.itn});
        if (with_number && rep.line_mode == 2) line.number(std::int64_t{rep.line_number});
        line.number(rep.qrnorm / scale);
        if (rep.line_second == 1) line.number(rep.second / scale);
    }
}

}  // namespace

void symline(int scrlev, int filelev, int unit, const kryrep& rep) {
    print_line(scrlev, filelev, unit, rep, false);
}
void symline2(int scrlev, int filelev, int unit, const kryrep& rep) {
    print_line(scrlev, filelev, unit, rep, true);
}

void lsqmv(int mode, int m, int n, creals x, reals y, cints ia, cints ja, creals a) {
    if (mode == 1) csrmvy(m, ia, ja, a, x, y);
    if (mode == 2) csrtmv(m, n, ia, ja, a, x, y);
}

void lsqmvacc(int mode, int m, int n, reals x, reals y, cints ia, cints ja, creals a) {
    if (mode != 1 && mode != 2) return;
    const int count = mode == 1 ? m : n;
    const reals sum = mode == 1 ? y : x;
    // The product overwrites its target, so the old contents are kept aside and added afterwards.
    const Array<double> before(creals(sum.part(1, count)));
    lsqmv(mode, m, n, mode == 1 ? x : y, sum, ia, ja, a);
    daxpz(count, 1, before, sum, sum);
}

}  // namespace torvenix
