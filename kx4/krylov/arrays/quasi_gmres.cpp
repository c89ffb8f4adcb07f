// GMRES with a sliding basis: each new vector is made orthogonal to the last ones only.
#include <algorithm>
#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/krylov/arrays/gmres.h"
#include "kx4/platform/blas.h"

namespace torvenix {

namespace {

// Keeps the last basis vectors and their directions in two rings. Each step makes one vector,
// turns its column of coefficients by the old rotations and adds to `sol` at once, so no triangle
// is solved at the end. Because older vectors are forgotten, |g| estimates the residual norm and
// need not equal it.
SolverStep quasi_gmres(ArraySolver s) {
    const std::int64_t n = s.n;
    const int slots = s.ipar.restart > 1 ? s.ipar.restart + 1 : 16;
    // One column of room, two rings of `slots` columns and four rows of scalars: n = 100 with 16
    // slots takes 3300 + 64.
    if (!s.begin(n * (2 * slots + 1) + 4 * slots, 0)) co_return;
    const reals room = s.column(1), vectors = s.w.part(n + 1, n * slots);
    const auto vector = [&](int j) { return s.column(j + 1); };
    const auto direction = [&](int j) { return s.column(slots + 1 + j); };
    const reals scalars = s.w.part(n * (2 * slots + 1) + 1, 4 * slots);
    const reals cosines = scalars.part(1, slots), sines = scalars.part(slots + 1, slots),
                h = scalars.part(2 * slots + 1, slots), pivots = scalars.part(3 * slots + 1, slots);
    const auto after = [slots](int j) { return j == slots ? 1 : j + 1; };
    rcipar& ipar = s.ipar;
    rcfpar& fpar = s.fpar;

    const reals v1 = vector(1);
    co_await s.residual(s.left ? v1 : room, s.left ? room : v1, s.left ? room : v1, v1);
    const double start = std::sqrt(s.dot(v1, v1));
    double g = start;
    s.set_bound(g);
    // Also catches a zero residual, by which the scaling below would divide.
    if (g <= fpar.bound) {
        fpar.tested = g;
        ipar.request = rc_converged;
        co_return;
    }
    dscal(s.n, 1 / g, v1);

    bool full = false;
    double scale = 0;  // largest entry of all columns so far
    double unit = 0;   // longest basis vector, as the right preconditioner returns it
    for (int at = 1;; at = after(at)) {
        // With 4 slots, step 4 writes slot 1 again: next = 1, the ring is full, and the oldest
        // vector left is in slot 2.
        const int next = after(at);
        full = full || next < at;
        const int oldest = full ? after(next) : 1;

        if (s.right) co_await s.ask(rc_right_solve, vector(at), direction(at));
        else s.copy(vector(at), direction(at));
        co_await s.ask(rc_product, direction(at), s.left ? room : vector(next));
        if (s.left) co_await s.ask(rc_left_solve, room, vector(next));
        ipar.error = orthmgs(full, s.n, slots, next, fpar.operations, vectors, h);
        if (ipar.error == -1 || ipar.error == -2) {
            ipar.request = rc_breakdown;
            break;
        }

        // The column of this step, turned by the rotations that are still remembered.
        const double largest = dmaxa(full ? slots : next, h);
        scale = std::max(scale, largest);
        double below = h(next);
        if (full) {
            // The vector once in slot `next` is gone, but its rotation still acts on this column:
            // its row starts at 0 and receives the sine times the oldest entry. That entry must be
            // read before it is scaled, and h(next) is free because `below` has saved it.
            h(next) = h(oldest) * sines(next);
            h(oldest) *= cosines(next);
        }
        for (int j = oldest; j != at; j = after(j)) {
            const double a = h(j), b = h(after(j));
            h(j) = cosines(j) * a + sines(j) * b;
            h(after(j)) = cosines(j) * b - sines(j) * a;
        }
        grotmk(h(at), below, cosines(at), sines(at));
        pivots(at) = 1 / h(at);

        const reals d = direction(at);
        unit = std::max(unit, std::sqrt(s.dot(d, d)));
        // Directions are stored without division by their diagonal entry, hence the factor
        // `pivots(j)`. In a full ring, slot `next` still holds the direction of the dropped
        // vector, which takes part too.
        if (full)
            for (int j = at + 1; j <= slots; ++j) s.add(-h(j) * pivots(j), direction(j), d);
        for (int j = 1; j < at; ++j) s.add(-h(j) * pivots(j), direction(j), d);
        // With h(at) = 5, cosine 0.6, sine 0.8 and g = 10, the step is 1.2 and g becomes -8 below.
        const double step = g * cosines(at) / h(at);
        const double length = std::abs(step) * std::sqrt(s.dot(d, d));
        // Tested before `sol` changes, so a rejected step leaves the last solution in place. The
        // negated comparisons reject NaN as well.
        if (!(std::abs(h(at)) > 1e-13 * largest) || !(largest > 1e-14 * scale) ||
            !(length < s.longest_step(start, scale) * unit)) {
            // A is singular, or the last step was the one to the solution.
            const bool solved = ipar.test < 0 && std::abs(g) <= 1e-14 * start;
            ipar.request = solved ? rc_converged : rc_breakdown;
            break;
        }
        g *= -sines(at);
        s.add(step, d, s.sol);
        fpar.residual = std::abs(g);
        ++ipar.products;

        if (ipar.error != 0) {  // nothing is left to go on with: the solution is as good as it gets
            fpar.tested = fpar.residual;
            ipar.request = rc_breakdown;
            break;
        }
        if (ipar.test == rc_by_caller) {
            co_await s.ask(rc_decide, room, room);
            if (ipar.verdict == 0) continue;
            ipar.request = rc_converged;
            break;
        }
        fpar.tested = fpar.residual;
        if (ipar.test < 0) {
            fpar.tested = length;
            // One product went into the residual and one into the first step, whose length becomes
            // the reference.
            if (ipar.test == -1 && ipar.products == 2) {
                fpar.reference = fpar.tested;
                fpar.bound = fpar.rtol * fpar.reference + fpar.atol;
            }
        }
        const bool converged = fpar.tested <= fpar.bound;
        // A NaN is never within the bound, so without its own test the loop would go on.
        if (!converged && !s.too_many_products() && !std::isnan(fpar.tested)) continue;
        ipar.request = converged ? rc_converged : s.too_many_products() ? rc_limit : rc_other;
        break;
    }
    s.set_rate();
}

}  // namespace

void dqgmsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(quasi_gmres);
}

}  // namespace torvenix
