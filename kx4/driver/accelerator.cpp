#include "kx4/driver/accelerator.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "kx4/common/messages.h"
#include "kx4/common/run_report.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/driver/format_change.h"
#include "kx4/driver/preconditioner_solve.h"
#include "kx4/driver/refinement.h"
#include "kx4/driver/stopwatch.h"
#include "kx4/krylov/arrays/flexible_gmres.h"
#include "kx4/krylov/bicgstab.h"
#include "kx4/krylov/gmres_gram_schmidt.h"
#include "kx4/krylov/gmres_householder.h"
#include "kx4/krylov/iteration_reports.h"
#include "kx4/krylov/stopping_test.h"
#include "kx4/krylov/tfqmr.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

constexpr int flexible_gmres = 26;

/// A Krylov method and how many vectors of the system's length it works with.
struct Method {
    int code;
    void (*advance)(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep& rep);
    int vectors;
    bool restarted;  ///< two more for each step of a cycle: a basis vector, and room of that size beside it
};
constexpr Method methods[] = {
    {20, gmreshh, 14, true},
    {21, gmresgs, 14, true},
    {22, gmresgs, 14, true},
    {23, gmresgs, 14, true},
    {35, bicgsrc, 8, false},
    {45, tfqmrrc, 11, false},
    {flexible_gmres, nullptr, 2, true},  // keeps its state in records of its own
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
        ist_.ivary = code != flexible_gmres && solve.varies();
        ist_.irestrt = std::clamp(krylov.nrest, 1, n);
        if (code == flexible_gmres && ist_.irestrt < 2) ist_.irestrt = 15;
        ist_.imaxit = krylov.maxit;
        ist_.imaxmv = 2 * std::int64_t{krylov.maxit};
        ist_.itrures = krylov.truers;
        ist_.istcrit = krylov.icrit;

        const std::int64_t steps = method_->restarted ? ist_.irestrt : 0;
        const std::int64_t scalars = steps * steps + 12;
        w_ = Array<double>((method_->vectors + (2 + ist_.ivary) * steps) * n + scalars);
    }

    /// Solves A x = b in the order of the iteration.
    void solve(creals b, reals x) {
        ist_.iguess = krylov_.iapp;
        rst_.rrtol = krylov_.rtol;
        rst_.ratol = krylov_.atol;
        ist_.istinfo = ist_.iiter = ist_.istep = ist_.icount = 0;
        ist_.inmv = 0;
        run(b, x);
        judge(b, x);
    }

    /// Why the last run stopped, 0 when the criterion is met.
    int status() const { return ist_.istinfo == stop_converged ? 0 : ist_.istinfo; }
    int iterations() const { return ist_.iiter; }
    double residual_norm() const { return rst_.rnorm; }

private:
    void run(creals b, reals x);
    void run_flexible(creals b, reals x);
    void judge(creals b, reals x);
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
    kryist ist_;
    kryrst rst_;
    kryrep rep_;
    Array<double> w_;
};

void Iteration::run(creals b, reals x) {
    if (ist_.imeth == flexible_gmres) return run_flexible(b, x);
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
    ipar.limit = 10000;  // products, whatever the iteration limit is
    rcfpar fpar;
    // It refuses what the other methods take: no tolerance at all, and one that any x meets.
    fpar.rtol = ist_.istcrit == 1 ? 0 : std::clamp(rst_.rrtol, 0.0, 0.999);
    fpar.atol = std::max(rst_.ratol, std::numeric_limits<double>::min());
    if (ist_.iguess == 0) dfill1(n_, 0, x);

    const int before = ist_.iiter;
    do {
        fgmrsk(n_, b, x, ipar, fpar, w_);
        if (before + ipar.products != ist_.iiter) {
            ist_.iiter = static_cast<int>(before + ipar.products);
            ist_.istep = static_cast<int>(ipar.products % ist_.irestrt);
            rst_.rnorm0 = fpar.reference;
            rst_.rnorm = fpar.residual;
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

/// The norm and the status become those of x itself. A method trusts the residual of its recurrence, and that one
/// drifts away from b - A x, at once when the preconditioner is itself an iteration. What a run that believes to
/// have met the criterion still lacks, the method solves for as a correction.
void Iteration::judge(creals b, reals x) {
    const bool by_residual = ist_.istcrit == 1 || ist_.istcrit == 11;
    const bool converged = ist_.istinfo == stop_converged;
    const bool exact_half_step = ist_.imeth == 35 && ist_.istinfo == 11;  // BiCGStab has a code for that
    const double reference = std::isfinite(rst_.rnorm0) ? rst_.rnorm0 : dmaxab(n_, b);
    const double target = rst_.ratol + (ist_.istcrit == 11 ? rst_.rrtol * reference : 0);
    const auto correct = [&](creals r, reals d) {
        ist_.iguess = 0;
        rst_.rrtol = 0;
        rst_.ratol = target;
        run(r, d);
        return ist_.istinfo == stop_converged;
    };
    const Refined solution =
        refine(n_, matrix_, b, x, {target, reference}, by_residual && converged ? Correction(correct) : nullptr);
    rst_.rnorm = solution.norm;
    if (!by_residual || exact_half_step) return;
    if (solution.met) ist_.istinfo = stop_converged;
    else if (ist_.istinfo == stop_converged) ist_.istinfo = stop_breakdown;
}

/// The solution goes to the run report whatever the print levels are.
void list_solution(int unit, creals x) {
    write_line(unit);
    write_line(unit, "reseni");
    write_column(unit, x);
}

void report_end(double seconds, int status) {
    const struct iolev& levels = session().levels;
    if (levels.scrlev >= 1) write_line(0, " accelerator's time:", seconds);
    if (levels.filelev >= 1) {
        write_line(levels.outunit, " accelerator's time:", seconds);
        itstopi(levels.outunit, status);
    }
}

}  // namespace

void acceldrv(int n, matrec& matrix, int nrhs, creals b, reals x, int mtarget, int ptarget,
              const UnknownScaling& scaling, int& method, krypar& krylov, const precpar& parameters,
              prcobj& preconditioner) {
    const struct iolev& levels = session().levels;
    krylov.kstatus = krylov.niter = 0;
    krylov.resfin = 0;

    if (method > 0) {
        const int type = parameters.ptype;
        if (is_inner_cg(type)) preconditioner.precapp = type;
        PreconditionerSolve solve(n, matrix, parameters, preconditioner);
        mfchng(n, mtarget, matrix);
        pfchng(n, ptarget, preconditioner);

        logline(levels.outunit, " ");
        logline(levels.outunit, "  ************ residual norms ************");
        const Array<int> list = method == 100 ? Array<int>{35, 21, 45} : Array<int>{method};
        for (const int code : list) {
            method = code;
            Iteration iteration(n, code, krylov, matrix, parameters, solve);
            Stopwatch watch;
            const int heading = krylov.truers == 1 ? 3 : 2;
            if (levels.filelev >= 1) {
                itmhead(levels.outunit, code, parameters.ptype, nrhs);
                reshead(levels.outunit, heading);
            }
            if (levels.scrlev >= 1) reshead(0, heading);

            krylov.kstatus = 0;
            for (int k = 0; k < nrhs; ++k) {
                const reals solution = x.part(std::int64_t{k} * n + 1, n);
                iteration.solve(b.part(std::int64_t{k} * n + 1, n), solution);
                to_caller(n, matrix, preconditioner, scaling, solution);
                list_solution(levels.outunit, solution);
                if (iteration.status() != 0) krylov.kstatus = iteration.status();
            }
            krylov.niter = iteration.iterations();
            krylov.resfin = iteration.residual_norm();
            report_end(watch.seconds(), krylov.kstatus == 0 ? stop_converged : krylov.kstatus);
        }
    } else {
        report_end(0, 0);
    }
    if (levels.scrlev >= 1) write_line(0, " done.");
}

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

}  // namespace torvenix
