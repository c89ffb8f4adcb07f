/*
 * Solves systems with a stored sparse matrix from start to end within one call, by conjugate
 * gradients or restarted GMRES, and prints the progress lines. Products are made here directly
 * instead of being asked of a caller. Both solvers keep their norms in an InnerRun, whose stop
 * applies the relative residual criterion. The GMRES solver leaves the least-squares problem to
 * GmresSubspace and does the orthogonalization itself. Their results are z, the stop reason and
 * the counts, while the work vectors last for the call.
 */
#include "kx4/krylov/inner_iterations.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/krylov/gmres_subspace.h"
#include "kx4/krylov/iteration_reports.h"
#include "kx4/krylov/requests.h"
#include "kx4/krylov/stopping_test.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/products.h"

namespace torvenix {

namespace {

constexpr std::string_view indent = "      ";

/// The records of an inner run, and its stopping test.
struct InnerRun {
    kryist ist;
    kryrst rst;
    // The criterion is fixed here, so the two tolerances are all that a solver chooses.
    InnerRun(double atol, double rtol) {
        ist.istcrit = relative_residual;
        rst.ratol = atol;
        rst.rrtol = rtol;
    }
    int stop() {
        itstop(ist, rst);
        return ist.istinfo;
    }
};

void print_cg_line(std::string_view lead, int unit, int trueflag, double& rnormt, double rnorm, double rnorm22,
                   int crit, double& rnorm0, int iter) {
    double shown = rnorm;
    if (crit == relative_residual || crit == relative_norm23) {
        // A zero rnorm0 means that no reference is set yet. The current norm becomes it, and stays
        // in the caller's variable for later lines: after a first norm of 4, a norm of 2 is shown
        // as 0.5.
        if (rnorm0 == 0) rnorm0 = rnorm;
        if (rnorm0 == 0 && crit == relative_norm23) rnorm0 = rnormt;
        shown = rnorm / rnorm0;
        // This rescales the caller's own rnormt, not a copy.
        if (crit == relative_norm23) rnormt = rnormt / rnorm0;
    }
    if (crit == relative_change) shown = rnorm22;
    // Another flag prints nothing, but the reference and rnormt may have been changed by then.
    if (trueflag != 0 && trueflag != 1) return;
    // A negative unit becomes 0.
    Record line(std::max(unit, 0));
    if (!lead.empty()) line.text(lead);
    line.number(std::int64_t{iter});
    line.number(shown);
    if (trueflag == 1) line.number(rnormt);
}

}  // namespace

void pcgprec(int scrlev, int filelev, int unit, int n, reals z, creals r, cints ia, cints ja, creals a, int iguess,
             int, int& status, int& stopinfo, int itrures, int maxit, double atol, double rtol, int& iters,
             int fmt) {
    // The work space is filled with zeros because the first direction adds beta times p, and p
    // must contribute nothing then.
    Array<double> work = allocated<double>("pcgprec", std::int64_t{3} * n, 0.0);
    const reals rest = slot(work, n, 0), p = slot(work, n, 1), q = slot(work, n, 2);
    const auto multiply = [&](creals x, reals y) {
        if (fmt == by_rows) csrmvy(n, ia, ja, a, x, y);
        if (fmt == factored_symmetric) fdfmv(n, ia, ja, a, x, y);
    };
    const auto residual = [&](reals y) {
        multiply(z, y);
        each(n, [=](int i) { y(i) = r(i) - y(i); });
    };
    InnerRun run(atol, rtol);
    kryrst& norms = run.rst;

    if (iguess == 1) {
        residual(rest);
    } else {
        dfill1(n, 0, z);
        dcopy1(n, r, rest);
    }
    norms.rnorm = norms.rnorm0 = norms.rnormt = dmaxab(n, rest);
    stopinfo = run.stop();
    status = 0;
    iters = 1;
    double rho = 1;
    while (stopinfo == 0) {
        const double rho_old = rho;
        // rho is taken from the norm already at hand, which saves a dot product.
        rho = norms.rnorm * norms.rnorm;
        const double beta = rho / rho_old;
        each(n, [=](int i) { p(i) = rest(i) + beta * p(i); });
        multiply(p, q);
        const double alpha = rho / ddot(n, p, q);
        // A vanishing p'q makes alpha infinite or NaN. Leaving before the updates keeps that out
        // of z; stopinfo stays 0.
        if (!std::isfinite(alpha)) break;  // z is as good as it gets
        each(n, [=](int i) { z(i) = z(i) + alpha * p(i); });
        each(n, [=](int i) { rest(i) = rest(i) - alpha * q(i); });
        norms.rnorm = dmaxab(n, rest);
        if (itrures == 1) {
            // q has done its work for this iteration and can take the true residual.
            residual(q);
            norms.rnormt = dmaxab(n, q);
        }

        const auto print = [&](int level, int channel) {
            // Level 1 prints iterations 1, 10, 20 and so on, and from level 2 each one is printed.
            const bool round = iters == 1 || iters % 10 == 0;
            if (level >= 2 || (level == 1 && round))
                cgline(channel, itrures, norms.rnormt, norms.rnorm, norms.rnorm22, relative_residual, norms.rnorm0,
                       iters);
        };
        print(filelev, unit);
        print(scrlev, screen);
        stopinfo = run.stop();
        // With maxit = 5 the count reaches 5 after the fourth iteration and the loop ends with
        // stopinfo still 0. When the test stops the run, iters stays at the iteration that met it.
        if (stopinfo == 0 && ++iters >= maxit) break;
    }
}

void pgmprec(int scrlev, int filelev, int unit, int n, reals z, creals r, cints ia, cints ja, creals a, int iguess,
             int, int variant, int m, int maxcyc, int& stopinfo, int itrures, int maxit, double atol, double rtol,
             int& iters, int& ncyc) {
    // m must be brought into range before the allocation, whose size depends on it. Since m is at
    // most n, a vector of n entries also has room for the projections in along.
    m = std::max(std::min(m, n), 1);
    Array<double> work = allocated<double>("pgmprec", n * (2 * std::int64_t{m} + 8));
    const reals candidate = slot(work, n, 2), along = slot(work, n, 1);
    GmresSubspace space(n, m, work);
    const auto residual = [&](creals x, reals y) {
        csrmvy(n, ia, ja, a, x, y);
        each(n, [=](int i) { y(i) = r(i) - y(i); });
    };
    /// Makes v orthogonal to the first j vectors, and h its coordinates there.
    const auto orthogonalize = [&](int j, reals v, reals h) {
        for (int i = 1; i <= j; ++i) h(i) = 0;
        for (int pass = 1; pass <= (variant == method_gmres_cgsr ? 2 : 1); ++pass) {
            for (int i = 1; i <= j; ++i) {
                along(i) = ddot(n, v, space.basis(i));
                // The modified variant takes each projection out of v before the next is computed.
                // The others collect them all and remove them in one combine.
                if (variant == method_gmres_mgs) daxpz(n, -along(i), space.basis(i), v, v);
            }
            if (variant != method_gmres_mgs) space.combine(j, along, -1, v);
            // The coordinates add up over the passes, so h still describes the vector as it was
            // before the first.
            for (int i = 1; i <= j; ++i) h(i) += along(i);
        }
    };
    InnerRun run(atol, rtol);
    kryrst& norms = run.rst;

    if (iguess == 0) dfill1(n, 0, z);
    stopinfo = iters = ncyc = 0;
    while (stopinfo == 0) {
        const reals first = space.basis(1);
        // With a zero start the first residual is the right-hand side, which saves a product.
        if (iters == 0 && iguess == 0) dcopy1(n, r, first);
        else residual(z, first);
        const double beta = dmaxab(n, first);
        norms.rnorm = norms.rnormt = beta;
        // The reference norm and the test of the starting vector belong to the first cycle alone;
        // later cycles were tested step by step.
        if (iters == 0) {
            norms.rnorm0 = beta;
            stopinfo = run.stop();
        }
        // A zero residual means z is already the solution. Any other useless norm cannot be
        // divided by and ends the run as a breakdown.
        if (stopinfo == 0 && useless(beta)) stopinfo = beta == 0 ? stop_converged : stop_breakdown;
        if (stopinfo != 0) break;
        each(n, [=](int i) { first(i) = first(i) / beta; });
        space.begin(beta);

        int j = 0;
        while (stopinfo == 0 && j < m) {
            ++iters;
            ++j;
            const reals next = space.basis(j + 1);
            csrmvy(n, ia, ja, a, space.basis(j), next);
            orthogonalize(j, next, space.column(j));
            const double below = dmaxab(n, next);
            norms.rnorm = space.extend(j, below);
            if (itrures == 1) {
                dcopy1(n, z, candidate);
                // Correcting a copy leaves z at the start of the cycle, where the correction after
                // the loop expects it.
                space.correct(j, candidate);
                // orthogonalize has finished with along, so it can hold the true residual until
                // the next step.
                residual(candidate, along);
                norms.rnormt = dmaxab(n, along);
            }
            itline(run.ist, norms, scrlev, filelev, unit, method_gmres_mgs, iters, j, itrures, relative_residual);
            stopinfo = run.stop();
            if (stopinfo == 0 && iters > maxit) stopinfo = stop_iterations;
            // This must come before the division, since below can be 0 when the space is
            // exhausted.
            if (space.exhausted()) break;
            each(n, [=](int i) { next(i) = next(i) / below; });
        }
        // The correction is made for the j steps done, also when a test or limit cut the cycle
        // short.
        space.correct(j, z);
        // Only cycles that end without a stop reason are counted. With maxcyc = 2 the third of
        // them sets stop_cycles.
        if (stopinfo == 0 && ++ncyc > maxcyc) stopinfo = stop_cycles;
        if (space.stuck()) stopinfo = stop_breakdown;
    }
}

void cgline(int unit, int trueflag, double& rnormt, double rnorm, double rnorm22, int crit, double& rnorm0,
            int iter) {
    print_cg_line(indent, unit, trueflag, rnormt, rnorm, rnorm22, crit, rnorm0, iter);
}

void cgline0(int unit, int trueflag, double& rnormt, double rnorm, double rnorm22, int crit, double& rnorm0,
             int iter) {
    print_cg_line("", unit, trueflag, rnormt, rnorm, rnorm22, crit, rnorm0, iter);
}

void itline(const kryist&, const kryrst& rst, int scrlev, int filelev, int unit, int method, int iters, int j,
            int trueflag, int crit) {
    // The first parameter is not used; the line gets the same indent as those of cgline.
    iteration_line(indent, rst, scrlev, filelev, unit, method, iters, j, trueflag, crit);
}

}  // namespace torvenix
