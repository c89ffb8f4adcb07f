// Solvers whose state is two records of the caller. Each call works until it needs a product, a preconditioner
// solve or a decision, and returns with a request; the caller serves it and calls again with the same arguments:
//
//     ipar.request = 0;
//     do {
//         gmressk(n, rhs, sol, ipar, fpar, w);
//         ... ipar.request, from w(ipar.source..) to w(ipar.target..)
//     } while (ipar.request > 0);
//
// A solver is a coroutine; what several of them do in the same way is a coroutine too, which they await.
#pragma once

#include <coroutine>
#include <cstdint>
#include <limits>
#include <utility>

#include "kx4/platform/array.h"

namespace torvenix {

/// What a solver asks for: target := operation of source. The preconditioner is M_L M_R.
enum rcrequest {
    rc_product = 1,
    rc_transposed_product = 2,
    rc_left_solve = 3,
    rc_transposed_left_solve = 4,
    rc_right_solve = 5,
    rc_transposed_right_solve = 6,
    rc_decide = 10,  ///< the caller sets `verdict`: 1 converged, 0 go on
};

/// The value of `rcipar::test` with which the caller decides when to stop.
inline constexpr int rc_by_caller = 999;

/// How a run ended.
enum rcend_code {
    rc_converged = 0,    ///< by the residual as the solver updates it; compute b - A x when A may be singular. With
                         ///< no value of a grid prescribed, b = 1 has no solution, but `pcgsk`, `bcgsk`, `bcgpsk`
                         ///< and at times `bcgssk` call it solved
    rc_limit = -1,       ///< too many products
    rc_short = -2,       ///< w is too short: `length` says what it takes
    rc_breakdown = -3,   ///< a zero divisor, or no new direction; the solution may be exact
    rc_tolerances = -4,  ///< rtol outside [0, 1), atol negative, or both 0
    rc_not_normal = -9,  ///< a divisor that is infinite or not a number
    rc_other = -10,
};

struct rcipar;

/// A coroutine that belongs to whoever awaits it, or to the record of its run.
class SolverStep {
public:
    struct promise_type {
        std::coroutine_handle<> caller = std::noop_coroutine();

        SolverStep get_return_object() {
            return SolverStep(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() noexcept { return {}; }
        auto final_suspend() noexcept {
            struct BackToCaller : std::suspend_always {
                std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> ended) noexcept {
                    return ended.promise().caller;
                }
            };
            return BackToCaller{};
        }
        void return_void() {}
        void unhandled_exception() { throw; }
    };

    SolverStep() = default;
    SolverStep(SolverStep&& other) noexcept : step_(std::exchange(other.step_, nullptr)) {}
    SolverStep& operator=(SolverStep other) noexcept {
        std::swap(step_, other.step_);
        return *this;
    }
    ~SolverStep() {
        if (step_) step_.destroy();
    }

    bool await_ready() const noexcept { return false; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<> caller) noexcept {
        step_.promise().caller = caller;
        return step_;
    }
    void await_resume() const noexcept {}

    std::coroutine_handle<> handle() const { return step_; }
    bool ended() const { return !step_ || step_.done(); }

private:
    explicit SolverStep(std::coroutine_handle<promise_type> step) : step_(step) {}
    std::coroutine_handle<promise_type> step_;
};

struct ArraySolver;

/// Integers of a run. Positions count from 1 in the work array.
struct rcipar {
    int request = 0;  ///< in: 0 or less begins a run; out: the request, or the end code
    int sides = 0;    ///< preconditioner: 0 none, 1 left, 2 right, 3 both
    int test = 0;     ///< 1 from the first residual, 2 from the right-hand side, negative from the size of the
                      ///< corrections, which is small at a standstill too; 0 the solver's own choice; rc_by_caller
    std::int64_t length = 0;  ///< of the work array
    int restart = 0;          ///< basis vectors of the solvers that keep a basis; 15 for 1 or less
    std::int64_t limit = 0;   ///< of products; none for 0 or less. With rc_by_caller it binds `fgmrsk`, `gmressk`
                              ///< and `fomsk` only, which ask once a cycle; the others ask at every step
    std::int64_t products = 0;
    std::int64_t source = 0;
    std::int64_t target = 0;
    int verdict = 0;
    int error = 0;      ///< code of the orthogonalization, or -4 for a triangle without pivots
    int residuals = 0;  ///< products spent on residuals from scratch

    SolverStep run;  ///< the run itself, and where in it the next call goes on
    std::coroutine_handle<> point;
    SolverStep (*solver)(ArraySolver) = nullptr;
};

/// Reals of a run.
struct rcfpar {
    double rtol = 0;
    double atol = 0;
    double reference = 0;  ///< first residual norm, or first correction
    double bound = 0;      ///< rtol * reference + atol
    double residual = 0;   ///< residual norm now
    double tested = 0;     ///< what is compared with the bound
    double rate = 0;       ///< decimal digits won with each product
    double operations = 0;
};

/// Begins a run: checks the length and the tolerances, clears counters and `cleared`. When `ipar.request` is
/// negative afterwards, the run is over.
void rcpinit(rcipar& ipar, rcfpar& fpar, std::int64_t wksize, int default_test, bool& left, bool& right,
             reals cleared);
/// The stopping test: the norm of r, or of the correction sx * delx for negative tests; `mvpi` products make an
/// iteration.
bool rcstop(int n, rcipar& ipar, int mvpi, rcfpar& fpar, creals r, creals delx, double sx);
/// Whether alpha can't be divided by.
bool rcbrk(double alpha, rcipar& ipar);
/// Ends a run: its code, its rate, and the correction added to the solution.
void rcend(int n, rcipar& ipar, rcfpar& fpar, reals sol, creals delx);
/// A plane rotation with c x + s y = r and c y - s x = 0; x becomes r.
void grotmk(double& x, double& y, double& c, double& s);
/// Orthogonalizes vector `ind` of `vec` against those before it, with `full` also against those behind it, and
/// gives it length 1. hh receives the coefficients and, at `ind`, the length. Returns 0; -1 for a zero vector, -2
/// for one that is not finite, -3 when nothing of it is left.
int orthmgs(bool full, int n, int m, int ind, double& ops, reals vec, reals hh);
double rcdot(int n, creals x, int incx, creals y, int incy);

/// The arguments of a solver, and the steps that all of them share.
struct ArraySolver {
    int n;
    creals rhs;
    reals sol;
    rcipar& ipar;
    rcfpar& fpar;
    reals w;
    bool left = false;
    bool right = false;

    /// A request to the caller.
    struct Ask : std::suspend_always {
        rcipar& ipar;
        int request;
        std::int64_t source, target;

        Ask(rcipar& record, int code, std::int64_t from, std::int64_t to)
            : ipar(record), request(code), source(from), target(to) {}
        void await_suspend(std::coroutine_handle<> point) const noexcept {
            ipar.request = request;
            ipar.source = source;
            ipar.target = target;
            ipar.point = point;
        }
    };
    /// The stopping test, or the caller's decision.
    struct Stop {
        ArraySolver& solver;
        int mvpi;
        creals r, delx;
        double sx;
        reals correction, room;
        bool stops = false;

        bool await_ready();
        void await_suspend(std::coroutine_handle<> point) const noexcept;
        bool await_resume() const;
    };

    reals column(std::int64_t j) const { return w.part((j - 1) * n + 1, n); }
    std::int64_t position(creals x) const { return x.data() - w.data() + 1; }
    double dot(creals x, creals y) {
        fpar.operations += 2.0 * n;
        return rcdot(n, x, 1, y, 1);
    }
    void copy(creals x, reals y) const;
    /// y := y + alpha x
    void add(double alpha, creals x, reals y);
    /// y := x + beta y
    void renew(creals x, double beta, reals y);

    /// False when the run is over before it began.
    bool begin(std::int64_t length, std::int64_t cleared, int default_test = 1);
    /// The bound for a first residual norm.
    void set_bound(double residual);
    bool too_many_products() const { return ipar.limit > 0 && ipar.products >= ipar.limit; }
    /// The length of a step whose rounding alone leaves a thousandth of `residual`, for a matrix of size `scale`.
    /// Longer ones come up where A is singular, and lead nowhere.
    static double longest_step(double residual, double scale) {
        return 1e-3 * residual / (std::numeric_limits<double>::epsilon() * scale);
    }
    /// Decimal digits won with each product since the first residual.
    void set_rate();

    Ask ask(int request, creals x, reals y) const { return {ipar, request, position(x), position(y)}; }
    /// The residual of `sol`, solved from the left: in `solved` with a left preconditioner, otherwise in
    /// `difference`.
    SolverStep residual(reals copy_of_sol, reals product, reals difference, reals solved);
    /// y := M_L^-1 A M_R^-1 x
    SolverStep multiply(creals x, reals y, reals room);
    /// y := M_R^-T A^T M_L^-T x
    SolverStep multiply_transposed(creals x, reals y, reals room);
    /// Ends a run whose correction was collected on the inner side of the right preconditioner.
    SolverStep finish(reals correction, reals room);

    /// Continues the run of `solver`, or begins one.
    void resume(SolverStep (*solver)(ArraySolver));

private:
    /// One half of the preconditioner, if there is one.
    struct Half {
        bool present;
        int request;
    };
    SolverStep chain(creals x, reals y, reals room, Half first, int request, Half last);
};

}  // namespace torvenix
