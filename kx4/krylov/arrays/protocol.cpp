/*
 * Runs a solver through its caller: `resume` starts or continues a coroutine, and a request parks
 * it in `ipar` until the next call. A run passes from `begin` through the first residual and
 * `set_bound` to its steps, and `rcend` or the solver sets the end code. `residual` and `chain`
 * keep the product counters on which the limit and the rate depend, so a solver that asks for
 * products directly must count them itself.
 */
#include "kx4/krylov/arrays/protocol.h"

#include <algorithm>
#include <cmath>

#include "kx4/platform/blas.h"

namespace torvenix {

void rcpinit(rcipar& ipar, rcfpar& fpar, std::int64_t wksize, int default_test, bool& left, bool& right,
             reals cleared) {
    if (ipar.length < wksize) {
        ipar.request = rc_short;
        ipar.length = wksize;
        return;
    }
    left = ipar.sides == 1 || ipar.sides >= 3;
    right = ipar.sides >= 2;
    if (ipar.test == 0) ipar.test = default_test;
    ipar.products = ipar.source = ipar.target = 0;
    ipar.verdict = ipar.error = ipar.residuals = 0;

    // Comparisons with NaN are false, so a NaN tolerance counts as unusable. With request 0 the
    // run ends here; with a negative one it goes on with the defaults 1e-6 and 1e-16.
    const bool usable = fpar.rtol >= 0 && fpar.rtol < 1 && fpar.atol >= 0 && fpar.rtol + fpar.atol > 0;
    if (!usable && ipar.request == 0) {
        ipar.request = rc_tolerances;
        return;
    }
    if (!usable) {
        fpar.rtol = 1e-6;
        fpar.atol = 1e-16;
    }
    fpar.reference = fpar.bound = fpar.residual = fpar.tested = fpar.rate = 0;
    if (!(fpar.operations >= 0)) fpar.operations = 0;
    ipar.request = rc_product;
    std::fill(cleared.begin(), cleared.end(), 0.0);
}

bool rcstop(int n, rcipar& ipar, int mvpi, rcfpar& fpar, creals r, creals delx, double sx) {
    const bool limit = ipar.limit > 0 && ipar.products >= ipar.limit;
    if (limit) ipar.request = rc_limit;
    if (limit || ipar.verdict == 1) return true;

    fpar.residual = std::sqrt(rcdot(n, r, 1, r, 1));
    fpar.operations += 2.0 * n;
    fpar.tested = fpar.residual;
    if (ipar.test < 0) {
        fpar.tested = std::abs(sx) * std::sqrt(rcdot(n, delx, 1, delx, 1));
        fpar.operations += 2.0 * n;
        // One product went into the first residual, so with mvpi = 2 the first iteration ends at 3
        // products and the second at 5. Of these only 3 is below 5 and sets the reference.
        if (ipar.products < 2 * mvpi + 1) {
            fpar.reference = fpar.tested;
            if (ipar.test == -1) fpar.bound = fpar.rtol * fpar.reference + fpar.atol;
        }
    }
    ipar.verdict = fpar.tested > fpar.bound ? 0 : 1;  // what is not a number stops the run
    return ipar.verdict == 1;
}

bool rcbrk(double alpha, rcipar& ipar) {
    if (alpha == 0) {
        ipar.request = rc_breakdown;
        return true;
    }
    if (std::isfinite(alpha) && 1 / alpha != 0) return false;
    ipar.request = rc_not_normal;
    return true;
}

static double convergence_rate(const rcipar& ipar, const rcfpar& fpar) {
    const bool defined = ipar.products > ipar.residuals && fpar.reference > 0 && fpar.tested > 0;
    // From 1 to 1e-6 in 13 products, one of them for a fresh residual, gives 6 / 12 = 0.5.
    return defined ? std::log10(fpar.reference / fpar.tested) / (ipar.products - ipar.residuals) : 0;
}

void rcend(int n, rcipar& ipar, rcfpar& fpar, reals sol, creals delx) {
    // A stored error outranks the request. A positive request is merely the last question to the
    // caller, so the code is worked out here; a NaN in `tested` fails the comparison with the
    // bound.
    if (ipar.error != 0) {
        ipar.request = ipar.error;
    } else if (ipar.request > 0) {
        const bool decided = ipar.test == rc_by_caller && ipar.verdict == 1;
        if (fpar.tested <= fpar.bound || decided) ipar.request = rc_converged;
        else if (ipar.limit > 0 && ipar.products >= ipar.limit) ipar.request = rc_limit;
        else ipar.request = rc_other;
    }
    fpar.rate = convergence_rate(ipar, fpar);
    daxpy(n, 1, delx, sol);
}

void grotmk(double& x, double& y, double& c, double& s) {
    if (std::isnan(x) || std::isnan(y)) {
        x = y = 0;
        c = 1;
        s = 0;
    } else if (x == 0 && y == 0) {
        c = 1;
        s = 0;
    } else if (std::abs(y) > std::abs(x)) {
        // Dividing by the larger value keeps t within 1, so its square can't overflow. For x = 3
        // and y = 4: t = 0.75, length = 1.25, s = 0.8, c = 0.6 and r = 5. The signs go into c and
        // s.
        const double t = x / y, length = std::sqrt(1 + t * t);
        s = std::copysign(1 / length, y);
        c = t * s;
        x = std::abs(length * y);
    } else {
        const double t = y / x, length = std::sqrt(1 + t * t);
        c = std::copysign(1 / length, x);
        s = t * c;
        x = std::abs(x * length);
    }
}

int orthmgs(bool full, int n, int m, int ind, double& ops, reals vec, reals hh) {
    constexpr double parallel = 0.98;  // a projection that takes more than this is done twice
    const auto vector = [&](int j) { return vec.part((j - std::int64_t{1}) * n + 1, n); };
    const reals v = vector(ind);
    double rest = rcdot(n, v, 1, v, 1);
    ops += 2.0 * n;
    if (rest <= 0) return -1;
    if (!std::isfinite(rest)) return -2;

    double threshold = parallel * rest;
    // Takes one basis vector out of v at once, so the next coefficient is computed from what
    // remains. `rest` follows the squared length by subtraction: if it is 1 and the factor 0.995,
    // then 0.990 exceeds 0.98 and a second pass removes what cancellation left behind.
    const auto project = [&](int i) {
        const creals basis = vector(i);
        double factor = rcdot(n, v, 1, basis, 1);
        hh(i) = factor;
        daxpy(n, -factor, basis, v);
        ops += 4.0 * n + 2;
        if (factor * factor > threshold) {
            factor = rcdot(n, v, 1, basis, 1);
            hh(i) += factor;
            daxpy(n, -factor, basis, v);
            ops += 4.0 * n + 1;
        }
        rest = std::max(0.0, rest - hh(i) * hh(i));
        threshold = parallel * rest;
    };
    // In a ring of slots those behind `ind` are the older ones, so they go first.
    if (full)
        for (int i = ind + 1; i <= m; ++i) project(i);
    for (int i = 1; i < ind; ++i) project(i);

    const double length = std::sqrt(rcdot(n, v, 1, v, 1));
    ops += 2.0 * n;
    hh(ind) = length;
    // hh is complete by now, so after -3 a solver can still use the column; -1 and -2 return
    // before hh is written.
    if (length <= 0) return -3;
    dscal(n, 1 / length, v);
    ops += n + 1;
    return 0;
}

double rcdot(int n, creals x, int incx, creals y, int incy) { return ddot_(&n, x.data(), &incx, y.data(), &incy); }

// Does the built-in test on the spot, and the solver goes on without suspending. For the caller's
// decision it returns false, which leads to a request and leaves `tested` alone; `finish` and
// `set_rate` fill that in.
bool ArraySolver::Stop::await_ready() {
    if (solver.ipar.test == rc_by_caller) {  // the caller decides, and may look at the residual
        solver.fpar.residual = std::sqrt(solver.dot(r, r));
        return false;
    }
    stops = rcstop(solver.n, solver.ipar, mvpi, solver.fpar, r, delx, sx);
    return true;
}
void ArraySolver::Stop::await_suspend(std::coroutine_handle<> point) const noexcept {
    solver.ask(rc_decide, correction, room).await_suspend(point);
}
bool ArraySolver::Stop::await_resume() const {
    return solver.ipar.test == rc_by_caller ? solver.ipar.verdict == 1 : stops;
}

void ArraySolver::copy(creals x, reals y) const { dcopy(n, x, y); }

void ArraySolver::add(double alpha, creals x, reals y) {
    daxpy(n, alpha, x, y);
    fpar.operations += 2.0 * n;
}

void ArraySolver::renew(creals x, double beta, reals y) {
    for (int i = 1; i <= n; ++i) y(i) = x(i) + beta * y(i);
    fpar.operations += 2.0 * n;
}

bool ArraySolver::begin(std::int64_t length, std::int64_t cleared, int default_test) {
    rcpinit(ipar, fpar, length, default_test, left, right, w.part(1, ipar.length < length ? 0 : cleared));
    return ipar.request >= 0;
}

void ArraySolver::set_bound(double residual) {
    fpar.reference = fpar.residual = residual;
    if (std::abs(ipar.test) == 2) fpar.bound = fpar.rtol * std::sqrt(dot(rhs, rhs)) + fpar.atol;
    else if (ipar.test != rc_by_caller) fpar.bound = fpar.rtol * residual + fpar.atol;
}

void ArraySolver::set_rate() {
    if (ipar.test == rc_by_caller) fpar.tested = fpar.residual;
    fpar.rate = convergence_rate(ipar, fpar);
}

SolverStep ArraySolver::residual(reals copy_of_sol, reals product, reals difference, reals solved) {
    // Requests name positions in w, so the caller is handed a copy of `sol` there.
    copy(sol, copy_of_sol);
    co_await ask(rc_product, copy_of_sol, product);
    ++ipar.products;
    ++ipar.residuals;
    for (int i = 1; i <= n; ++i) difference(i) = rhs(i) - product(i);
    fpar.operations += n;
    if (left) co_await ask(rc_left_solve, difference, solved);
}

// Alternates between y and `room` so that the result lands in y and x stays unchanged: with both
// halves the path is x, y, room, y; with the first alone it is x, room, y. However many requests
// this takes, one product is counted.
SolverStep ArraySolver::chain(creals x, reals y, reals room, Half first, int request, Half last) {
    if (first.present) {
        const reals solved = last.present ? y : room;
        co_await ask(first.request, x, solved);
        x = solved;
    }
    co_await ask(request, x, last.present ? room : y);
    if (last.present) co_await ask(last.request, room, y);
    ++ipar.products;
}

SolverStep ArraySolver::multiply(creals x, reals y, reals room) {
    return chain(x, y, room, {right, rc_right_solve}, rc_product, {left, rc_left_solve});
}

SolverStep ArraySolver::multiply_transposed(creals x, reals y, reals room) {
    return chain(x, y, room, {left, rc_transposed_left_solve}, rc_transposed_product,
                 {right, rc_transposed_right_solve});
}

SolverStep ArraySolver::finish(reals correction, reals room) {
    if (right) {
        // The next request overwrites `ipar.request`, so a negative end code is kept in `error`,
        // from which `rcend` restores it.
        if (ipar.request < 0) ipar.error = ipar.request;
        co_await ask(rc_right_solve, correction, room);
        correction = room;
    }
    if (ipar.test == rc_by_caller) fpar.tested = fpar.residual;
    rcend(n, ipar, fpar, sol, correction);
}

void ArraySolver::resume(SolverStep (*solver)(ArraySolver)) {
    // Starting copies the arguments into the coroutine, which does nothing until the `resume`
    // below. Later `point` is the innermost suspended step, perhaps one inside `chain`, which
    // hands control back to its awaiter when it ends.
    if (ipar.request <= 0 || ipar.solver != solver) {
        ipar.run = solver(*this);
        ipar.point = ipar.run.handle();
        ipar.solver = solver;
    }
    ipar.point.resume();
    if (ipar.run.ended()) {
        ipar.run = {};
        ipar.solver = nullptr;
    }
}

}  // namespace torvenix
