#include "kx4/driver/accelerator.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <new>

#include "kx4/common/messages.h"
#include "kx4/common/run_report.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/driver/format_change.h"
#include "kx4/driver/preconditioner_solve.h"
#include "kx4/driver/refinement.h"
#include "kx4/driver/stopwatch.h"
#include "kx4/driver/true_residual.h"
#include "kx4/krylov/arrays/flexible_gmres.h"
#include "kx4/krylov/bicgstab.h"
#include "kx4/krylov/gmres_gram_schmidt.h"
#include "kx4/krylov/gmres_householder.h"
#include "kx4/krylov/iteration_reports.h"
#include "kx4/krylov/stopping_test.h"
#include "kx4/krylov/tfqmr.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/memory.h"

namespace torvenix {

namespace {

/// A Krylov method and how many vectors of the system's length it works with.
struct Method {
    int code;
    void (*advance)(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep);
    int vectors;
    bool restarted;  ///< two more for each step of a cycle: a basis vector, and room of that size beside it
};
constexpr Method methods[] = {
    {method_gmres_householder, gmreshh, 14, true}, {method_gmres_mgs, gmresgs, 14, true},
    {method_gmres_cgs, gmresgs, 14, true},         {method_gmres_cgsr, gmresgs, 14, true},
    {method_bicgstab, bicgsrc, 8, false},          {method_tfqmr, tfqmrrc, 11, false},
    {method_flexible_gmres, nullptr, 2, true},  // keeps its state in records of its own
};

/// One method at work on one right-hand side after another.
class Iteration {
public:
    Iteration(int n, int code, const krypar& krylov, const matrec& matrix, const precpar& parameters,
              PreconditionerSolve& solve)
        : n_(n), krylov_(krylov), matrix_(matrix), precondition_(solve) {
        const auto known = std::find_if(std::begin(methods), std::end(methods),
                                        [code](const Method& method) { return method.code == code; });
        if (known == std::end(methods)) fail_traced("pgm", 2001);
        method_ = known;

        ist_.imeth = code;
        ist_.iside = parameters.ptype != 0 ? 2 : 0;
        ist_.ivary = code != method_flexible_gmres && solve.varies();
        ist_.irestrt = std::clamp(krylov.nrest, 1, n);
        if (code == method_flexible_gmres && ist_.irestrt < 2) ist_.irestrt = 15;
        limit_ = code == method_flexible_gmres ? 10000 : krylov.maxit;
        ist_.imaxmv = 2 * std::int64_t{krylov.maxit};
        ist_.itrures = krylov.truers;
        ist_.istcrit = krylov.icrit;

        const std::int64_t steps = method_->restarted ? ist_.irestrt : 0;
        const std::int64_t scalars = steps * steps + 12;
        w_ = Array<double>((method_->vectors + (2 + ist_.ivary) * steps) * n + scalars);
    }

    /// Solves A x = b in the order of the iteration, from a guess unless that is empty.
    void solve(creals b, creals guess, reals x);

    /// Why the last run stopped, 0 when the criterion is met.
    int status() const { return ist_.istinfo == stop_converged ? 0 : ist_.istinfo; }
    int iterations() const { return ist_.iiter; }
    double residual_norm() const { return rst_.rnorm; }

private:
    /// Runs until all runs together have done `most` iterations, which is a breakdown when more are left.
    int run_to(double rtol, double atol, std::int64_t most, creals b, reals x);
    void run(creals b, reals x);
    void run_flexible(creals b, reals x);
    reals at(std::int64_t position) { return w_.part(position + 1, n_); }
    void report() const {
        const struct iolev& levels = session().levels;
        if (levels.mprlev >= 1) resprt(ist_, rst_, levels.scrlev, levels.filelev, levels.outunit);
    }

    int n_;
    const krypar& krylov_;
    const matrec& matrix_;
    PreconditionerSolve& precondition_;
    const Method* method_;
    int limit_;  ///< of the iterations of all runs; flexible GMRES counts products, and has one of its own
    kryist ist_;
    kryrst rst_;
    kryrep rep_;
    Array<double> w_;
};

int Iteration::run_to(double rtol, double atol, std::int64_t most, creals b, reals x) {
    rst_.rrtol = rtol;
    rst_.ratol = atol;
    ist_.imaxit = static_cast<int>(std::min<std::int64_t>(most, limit_));
    run(b, x);
    const bool cut_short = ist_.imaxit <= ist_.iiter && ist_.iiter < limit_;
    if (cut_short && ist_.istinfo != stop_converged) ist_.istinfo = stop_breakdown;
    return ist_.istinfo;
}

void Iteration::run(creals b, reals x) {
    if (ist_.imeth == method_flexible_gmres) return run_flexible(b, x);
    ist_.iresum = nullptr;
    do {
        method_->advance(n_, b, w_, ist_, rst_, rep_);
        switch (ist_.ireq) {
            case ask_product: matrix_product(n_, matrix_, at(ist_.isrc), at(ist_.itgt)); break;
            case ask_solve: precondition_(at(ist_.isrc), at(ist_.itgt)); break;
            case ask_stopping_test: itstop(ist_, rst_); break;
            case ask_iterate: dcopy(n_, x, at(0)); break;
            case ask_end: dcopy(n_, at(0), x); break;
            case ask_dot: rst_.rresult = ddot(n_, at(ist_.isrc), at(ist_.itgt)); break;
            case ask_norm: rst_.rresult = dmaxab(n_, at(ist_.isrc)); break;
            case ask_report: report(); break;
            case ask_copy: dcopy(n_, at(ist_.isrc), at(ist_.itgt)); break;
        }
    } while (ist_.ireq != ask_end);
}

void Iteration::run_flexible(creals b, reals x) {
    rcipar ipar;
    ipar.sides = ist_.iside;
    ipar.test = 1;
    ipar.length = w_.size();
    ipar.restart = ist_.irestrt;
    const int before = ist_.iiter;
    ipar.limit = std::max(ist_.imaxit - before, 1);
    rcfpar fpar;
    // It knows one criterion, and refuses what the other methods take: no tolerance at all, and one that any x
    // meets.
    const ResidualBound bound = residual_bound(ist_.istcrit, rst_.rrtol, rst_.ratol).value_or(ResidualBound{});
    fpar.rtol = std::clamp(bound.relative, 0.0, 0.999);
    fpar.atol = std::max(bound.absolute, std::numeric_limits<double>::min());
    dfill1(n_, 0, x);

    do {
        fgmrsk(n_, b, x, ipar, fpar, w_);
        if (before + ipar.products != ist_.iiter) {
            ist_.iiter = static_cast<int>(before + ipar.products);
            ist_.istep = static_cast<int>(ipar.products % ist_.irestrt);
            rst_.rnorm0 = fpar.reference;
            rst_.rnorm = rst_.rnormt = fpar.residual;  // it knows no other than its estimate
            report();
        }
        if (ipar.request == rc_product) matrix_product(n_, matrix_, at(ipar.source - 1), at(ipar.target - 1));
        if (ipar.request == rc_right_solve) precondition_(at(ipar.source - 1), at(ipar.target - 1));
    } while (ipar.request > 0);

    const bool exact = ipar.request == rc_breakdown && fpar.tested <= fpar.bound;
    ist_.istinfo = ipar.request == rc_converged || exact ? stop_converged
                   : ipar.request == rc_limit            ? stop_products
                                                         : stop_breakdown;
}

/// Every run starts from zero: a guess only leaves it a smaller right-hand side. The norm and the status become
/// those of x itself. A method trusts the residual of its recurrence, and that one drifts away from b - A x, at
/// once when the preconditioner is itself an iteration; or it breaks down on the way, as BiCGStab does when b has a
/// single entry. What such a run still lacks, the method solves for as a correction. Without a solution that could
/// go on for ever, so a correction may take three times as many iterations as all runs before it, and 150 more.
void Iteration::solve(creals b, creals guess, reals x) {
    ist_.istinfo = ist_.iiter = ist_.istep = ist_.icount = 0;
    ist_.inmv = 0;
    const bool by_residual = residual_bound(krylov_.icrit, krylov_.rtol, krylov_.atol).has_value();

    Solution solution(n_, matrix_, krylov_, b, guess, x);
    const auto begin = [&](creals r, reals d) { return run_to(krylov_.rtol, krylov_.atol, limit_, r, d); };
    const auto correct = [&](creals r, reals d) {
        return run_to(0, solution.target(), 4 * std::int64_t{ist_.iiter} + 150, r, d);
    };
    const bool guessed = by_residual && !guess.empty() && solution.met();
    if (!guessed && solution.advance(begin) && by_residual) solution.refine(correct);

    rst_.rnorm = solution.norm();
    if (!std::isfinite(rst_.rnorm)) ist_.istinfo = stop_breakdown;
    const bool met = solution.met();
    if (met && by_residual) ist_.istinfo = stop_converged;
    if (!met && ist_.istinfo == stop_converged) ist_.istinfo = stop_breakdown;
}

/// The solution goes to the run report whatever the print levels are.
void list_solution(int unit, creals x) {
    write_line(unit);
    write_line(unit, "reseni");
    write_column(unit, x);
}

void report_end(double seconds, int status) {
    const struct iolev& levels = session().levels;
    if (levels.scrlev >= 1) write_line(screen, " accelerator's time:", seconds);
    if (levels.filelev >= 1) {
        write_line(levels.outunit, " accelerator's time:", seconds);
        itstopi(levels.outunit, status);
    }
}

}  // namespace

void acceldrv(int n, matrec& matrix, int nrhs, creals b, reals x, int mtarget, int ptarget,
              const UnknownScaling& scaling, int& method, krypar& krylov, const precpar& parameters,
              prcobj& preconditioner) try {
    const struct iolev& levels = session().levels;
    if (method > 0) {
        const int type = parameters.ptype;
        if (is_inner_cg(type)) preconditioner.precapp = type;
        PreconditionerSolve solve(n, matrix, parameters, preconditioner);
        trim_reserve();  // the builder's work space
        mfchng(n, mtarget, matrix);
        pfchng(n, ptarget, preconditioner);
        trim_reserve();  // the old forms
        const Guesses guesses(n, nrhs, matrix, preconditioner, scaling, krylov, x);

        logline(levels.outunit, " ");
        logline(levels.outunit, "  ************ residual norms ************");
        const Array<int> cycle{method_bicgstab, method_gmres_mgs, method_tfqmr};
        const Array<int> list = method == method_cycle ? cycle : Array<int>{method};
        for (const int code : list) {
            method = code;
            Iteration iteration(n, code, krylov, matrix, parameters, solve);
            Stopwatch watch;
            const int heading = krylov.truers == 1 ? 3 : 2;
            if (levels.filelev >= 1) {
                itmhead(levels.outunit, code, parameters.ptype, nrhs);
                reshead(levels.outunit, heading);
            }
            if (levels.scrlev >= 1) reshead(screen, heading);

            krylov.kstatus = 0;
            for (int k = 0; k < nrhs; ++k) {
                const std::int64_t first = std::int64_t{k} * n + 1;
                const reals solution = x.part(first, n);
                iteration.solve(b.part(first, n), guesses.at(first), solution);
                to_caller(n, matrix, preconditioner, scaling, solution);
                list_solution(levels.outunit, solution);
                if (iteration.status() != 0) krylov.kstatus = iteration.status();
            }
            krylov.niter = iteration.iterations();
            krylov.resfin = iteration.residual_norm();
            report_end(watch.seconds(), krylov.kstatus == 0 ? stop_converged : krylov.kstatus);
        }
    } else {
        krylov.kstatus = stop_iterations;
        krylov.niter = 0;
        krylov.resfin = dmaxab(n, b.from(std::int64_t{nrhs - 1} * n + 1));
        report_end(0, 0);
    }
    if (levels.scrlev >= 1) write_line(screen, " done.");
} catch (const std::bad_alloc&) { fail_traced("pgm", 8); }

void to_caller(int n, const matrec& matrix, const prcobj& preconditioner, const UnknownScaling& scaling, reals x) {
    const auto undo = [&](cints order) {
        if (!order.empty()) dscatr(n, order, x);
    };
    undo(preconditioner.pcolperm);
    undo(preconditioner.psymperm);
    if (matrix.mpcode >= 1) undo(matrix.mperm);
    if (!scaling.logarithms.empty()) dscexp(n, x, scaling.logarithms);
    if (!scaling.factors.empty()) dvmul(n, x, scaling.factors, x);
}

Guesses::Guesses(int n, int nrhs, const matrec& matrix, const prcobj& preconditioner, const UnknownScaling& scaling,
                 const krypar& krylov, creals x)
    : n_(n) {
    if (krylov.iapp == 0) return;
    all_ = Array<double>(x.part(1, std::int64_t{nrhs} * n));
    for (int k = 0; k < nrhs; ++k) {
        const reals y = all_.part(std::int64_t{k} * n + 1, n);
        const auto apply = [&](cints order) {
            if (!order.empty()) dperm1(n, order, y);
        };
        for (int i = 1; i <= scaling.factors.size(); ++i) y(i) /= scaling.factors(i);
        for (int i = 1; i <= scaling.logarithms.size(); ++i) y(i) /= std::exp(scaling.logarithms(i));
        if (matrix.mpcode >= 1) apply(matrix.mperm);
        apply(preconditioner.psymperm);
        apply(preconditioner.pcolperm);
    }
}

}  // namespace torvenix
