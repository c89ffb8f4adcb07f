/*
 * Solves a system by the two-sided Lanczos process, factoring its tridiagonal matrix column by
 * column with row exchanges. A pass of the loop extends both vector sequences, `lupvt` eliminates
 * in the new column, and `dirupd` turns the current Lanczos vector into a direction for the
 * solution. Only the last two vector pairs and three directions are kept. The coroutine can pause
 * for the caller's products, so `w` must survive between calls.
 */
#include "kx4/krylov/arrays/lanczos_bcg.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"

namespace torvenix {

// Brings the new column `u` up to date with the earlier eliminations, then chooses between its
// diagonal and the entry `beta` below it, which must not be negative. With diagonal 2 and beta 4
// the rows are exchanged, the factor is 0.5 and u(np) becomes 4, but 2 is returned: the caller
// needs the unexchanged value for the residual and for a last step.
double lupvt(int np, double beta, LanczosPivots& pivots, reals u, bool full) {
    auto& [factor, exchanged] = pivots;
    for (int i = 1; i < np; ++i) {
        if (exchanged[i - 1]) std::swap(u(i), u(i + 1));
        u(i + 1) -= factor[i - 1] * u(i);
    }
    const double diagonal = u(np);
    exchanged[np - 1] = std::abs(diagonal) < beta;
    factor[np - 1] = exchanged[np - 1] ? diagonal / beta : beta / diagonal;
    if (exchanged[np - 1]) u(np) = beta;
    if (full)
        for (int i = 1; i < np; ++i) {
            factor[i - 1] = factor[i];
            exchanged[i - 1] = exchanged[i];
        }
    return diagonal;
}

// Subtracts the earlier directions from y and stores the result in a ring of `lbp` places.
// Directions are not divided by their pivots, hence the quotient with `usav`. With lbp = 3, indp =
// 1 and np = 3, it reads places 1 and 3 and then overwrites place 2, the oldest.
void dirupd(int n, reals p, int np, int lbp, int& indp, reals y, creals u, reals usav, double& flops) {
    const auto direction = [&](int j) { return p.part((j - std::int64_t{1}) * n + 1, n); };
    int at = indp;
    for (int j = np - 1; j >= 1; --j) {
        if (at == 0) at = lbp;
        if (const double t = u(j) / usav(at); t != 0) {
            daxpy(n, -t, direction(at), y);
            flops += 2.0 * n;
        }
        --at;
    }
    indp = indp == lbp ? 1 : indp + 1;
    usav(indp) = u(np);
    dcopy(n, y, direction(indp));
}

namespace {

SolverStep lanczos(ArraySolver s) {
    const std::int64_t n = s.n;
    if (!s.begin(11 * n, 11 * n)) co_return;
    const reals y = s.column(1), y_shadow = s.column(2), directions = s.w.part(6 * n + 1, 3 * n),
                correction = s.column(10), room = s.column(11);
    const auto v = [&](int slot) { return s.column(slot + 2); };
    const auto v_shadow = [&](int slot) { return s.column(slot + 4); };
    rcipar& ipar = s.ipar;
    rcfpar& fpar = s.fpar;

    co_await s.residual(y, y_shadow, s.left ? y : v(1), v(1));
    const double start = std::sqrt(s.dot(v(1), v(1)));
    double zeta = start;
    s.set_bound(zeta);
    fpar.tested = fpar.residual;
    // Leaves before the division by zeta when the start is exact or good enough.
    if (zeta == 0 || (ipar.test >= 0 && ipar.test != rc_by_caller && zeta <= fpar.bound)) {
        co_await s.finish(correction, room);
        co_return;
    }
    dscal(s.n, 1 / zeta, v(1));
    s.copy(v(1), v_shadow(1));

    LanczosPivots pivots;
    std::array<double, 3> window{}, pivot_of_direction{};
    // These are views of the local arrays, so clearing `window` also clears `u`.
    const reals u(window.data(), 3), usav(pivot_of_direction.data(), 3);
    double delta = 0, beta = 0, diagonal = 0;
    double scale = 0;  // largest entry of all columns so far
    bool pending = false;
    int slot = 1, last_direction = 0;
    for (int k = 1;; ++k) {
        const int np = std::min(k, 3), other = 3 - slot;
        const bool full = k >= 3;
        co_await s.multiply(v(slot), y, room);
        co_await s.multiply_transposed(v_shadow(slot), y_shadow, room);

        // Biorthogonal to the last two pairs; what is taken away makes the column of the tridiagonal matrix.
        window = {};
        if (k > 1) {
            s.add(-beta, v(other), y);
            s.add(-delta, v_shadow(other), y_shadow);
            u(np - 1) = beta;
        }
        const double alpha = s.dot(y, v_shadow(slot));
        s.add(-alpha, v(slot), y);
        s.add(-alpha, v_shadow(slot), y_shadow);
        u(np) = alpha;

        const double t = s.dot(y_shadow, y);
        const bool last = t == 0;  // there is no next pair
        const double rest = last ? std::sqrt(s.dot(y, y)) : 0;
        // delta times beta equals t, which gives the next pair the product 1. For t = -4, delta is
        // 2 and beta is -2.
        delta = std::sqrt(std::abs(t));
        beta = last ? 0 : t / delta;
        // The new pair replaces the older one; `now` still finds the vector of this step.
        const int now = std::exchange(slot, other);
        for (int i = 1; i <= s.n && !last; ++i) {
            v(slot)(i) = y(i) / delta;
            v_shadow(slot)(i) = y_shadow(i) / beta;
        }

        scale = std::max({scale, dmaxa(3, u), delta});
        diagonal = lupvt(np, delta, pivots, u, full);
        // y may be overwritten only now, after `rest` and the next pair have been taken from it.
        s.copy(v(now), y);
        dirupd(s.n, directions, np, 3, last_direction, y, u, usav, fpar.operations);
        // The window has moved on when it is full: the previous column and this one stand one place further down.
        const int here = full ? np - 1 : np;
        // After an exchange the right-hand side entry moves down unchanged; otherwise the
        // elimination multiplies it by the negative factor.
        if (k > 1 && !pivots.exchanged[here - 2]) zeta *= -pivots.factor[here - 2];
        pending = pivots.exchanged[here - 1];
        const double step = zeta / u(np), length = std::abs(step) * std::sqrt(s.dot(y, y));
        if (!(length < s.longest_step(start, scale))) {  // A is singular, and the step would be rounding
            pending = false;
            ipar.request = rc_breakdown;
            break;
        }
        // An exchanged row has nothing on its right-hand side yet, so its direction adds nothing
        // until a later pass.
        if (!pending) s.add(step, y, correction);

        if (last) {  // the solution may be exact
            fpar.residual = std::abs(zeta / diagonal) * rest;
            ipar.request = rc_breakdown;
            break;
        }
        // Uses the unexchanged diagonal, because the solution meant here includes the pending step
        // added after the loop.
        fpar.residual = std::abs(delta * zeta / diagonal) * std::sqrt(s.dot(v(slot), v(slot)));
        if (ipar.test == rc_by_caller) {
            co_await s.ask(rc_decide, correction, room);
            if (ipar.verdict == 0) continue;
            break;
        }
        fpar.tested = fpar.residual;
        if (ipar.test < 0) {
            fpar.tested = length;
            // With two products a pass, only the first pass can end with 3 or fewer, so the
            // reference is the length of the first step.
            if (ipar.products <= 3) {
                fpar.reference = fpar.tested;
                if (ipar.test == -1) fpar.bound = fpar.rtol * fpar.reference + fpar.atol;
            }
            if (fpar.residual <= 1e-14 * start) fpar.tested = 0;  // nothing is left to correct
        }
        // Written as a negation so that a NaN also ends the loop.
        if (!(fpar.tested > fpar.bound) || s.too_many_products()) break;
    }
    if (pending && diagonal != 0) s.add(zeta / diagonal, y, correction);
    co_await s.finish(correction, room);
}

}  // namespace

void bcgpsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(lanczos);
}

}  // namespace torvenix
