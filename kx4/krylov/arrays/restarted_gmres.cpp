// GMRES, flexible GMRES and full orthogonalization: one loop, which keeps the preconditioned basis or not, and
// minimizes the residual or makes it orthogonal to the basis.
#include <algorithm>
#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/krylov/arrays/flexible_gmres.h"
#include "kx4/krylov/arrays/gmres.h"
#include "kx4/platform/blas.h"

namespace torvenix {

namespace {

// A flexible basis stores each vector as the right preconditioner returns it, so that
// preconditioner may change between steps. A plain one applies it once to the summed correction of
// a cycle, which relies on its staying the same.
enum class Basis { plain, flexible };
enum class Solution { minimal_residual, galerkin };

/// The least-squares problem of a cycle: column k of the triangle has k + 1 entries, and its last one, below the
/// diagonal, gives way to the first of the next column.
struct Triangle {
    // `entries` is declared first because the other members are placed by its size.
    reals entries, cosines, sines, g;

    Triangle(reals room, std::int64_t m)
        : entries(room.part(1, m * (m + 1) / 2 + 1)),
          cosines(room.part(entries.size() + 1, m)),
          sines(room.part(entries.size() + m + 1, m)),
          g(room.part(entries.size() + 2 * m + 1, m + 1)) {}

    // For m = 3 the columns lie at 1 to 2, 2 to 4 and 4 to 7, with pivots at 1, 3 and 6. Filling
    // column k overwrites the last entry of column k - 1, so that column must have been rotated
    // before.
    reals column(std::int64_t k) const { return entries.part(k * (k - 1) / 2 + 1, k + 1); }
    double& pivot(std::int64_t k) const { return entries(k * (k + 1) / 2); }

    void apply_old_rotations(int k) const {
        const reals r = column(k);
        for (int i = 1; i < k; ++i) {
            const double a = r(i), b = r(i + 1);
            r(i) = cosines(i) * a + sines(i) * b;
            r(i + 1) = cosines(i) * b - sines(i) * a;
        }
    }
    void rotate(int k) const {
        const reals r = column(k);
        grotmk(r(k), r(k + 1), cosines(k), sines(k));
        // Must read g(k) before the next line scales it. |g(k + 1)| is then the least residual
        // norm that the first k vectors allow.
        g(k + 1) = -sines(k) * g(k);
        g(k) *= cosines(k);
    }
    /// The coefficients y of the first k basis vectors, or of fewer while their size is not below `bound`. Returns
    /// how many.
    int solve(int k, double bound, reals y) const {
        // Each round solves anew from g with one column less. With pivots 2 and 4, a 6 above the
        // second and g = (10, 8): y(2) = 2, then y(1) = (10 - 12) / 2 = -1.
        for (; k > 0; --k) {
            std::copy_n(g.data(), k, y.data());
            for (int i = k; i >= 1; --i) {
                y(i) /= pivot(i);
                daxpy(i - 1, -y(i), column(i), y);
            }
            if (dmaxab(k, y) < bound) break;
        }
        return k;
    }
};

template <Basis basis, Solution solution>
SolverStep restarted(ArraySolver s) {
    const std::int64_t n = s.n, m = s.ipar.restart > 1 ? s.ipar.restart : 15;
    // Columns 1 to m + 1 hold the basis and m + 2 is room; the flexible kind adds m preconditioned
    // vectors behind it. For n = 100 and m = 15, w takes 1867, or 3367 when flexible.
    const std::int64_t vectors = basis == Basis::flexible ? 2 * m + 2 : m + 2;
    const std::int64_t length = n * vectors + m * (m + 1) / 2 + 3 * m + 2;
    if (!s.begin(length, 0)) co_return;
    const Triangle r(s.w.part(n * vectors + 1, length - n * vectors), m);
    Array<double> y(m);
    double scale = 0;  // largest entry of the triangle so far
    const reals room = s.column(m + 2);
    rcipar& ipar = s.ipar;
    rcfpar& fpar = s.fpar;

    for (bool again = true; again;) {
        const reals first = s.column(1), copy_of_sol = s.column(2);
        // The copy is no longer needed once the product is there, so with a left preconditioner
        // its column takes the difference.
        co_await s.residual(copy_of_sol, first, s.left ? copy_of_sol : first, first);
        const double size = std::sqrt(s.dot(first, first));
        // Later cycles are measured against the bound of the first one.
        if (ipar.products == 1) s.set_bound(size);
        fpar.residual = size;
        if (ipar.test >= 0 && ipar.test != rc_by_caller && size <= fpar.bound) {
            fpar.tested = size;
            ipar.request = rc_converged;
            break;
        }
        dscal(s.n, 1 / size, first);
        r.g(1) = size;

        int k = 0;
        for (bool goes_on = true; goes_on;) {
            ++k;
            const reals v = s.column(k), next = s.column(k + 1);
            if constexpr (basis == Basis::flexible) {
                const reals z = s.column(m + 2 + k);
                if (s.right) co_await s.ask(rc_right_solve, v, z);
                else s.copy(v, z);
                co_await s.ask(rc_product, z, s.left ? room : next);
                if (s.left) co_await s.ask(rc_left_solve, room, next);
                ++ipar.products;
            } else {
                co_await s.multiply(v, next, room);
            }
            ipar.error = orthmgs(false, s.n, m + 1, k + 1, fpar.operations, s.w.part(1, n * (m + 1)), r.column(k));
            if (ipar.error == -1 || ipar.error == -2) {  // there is no such column
                --k;
                break;
            }
            for (const double entry : r.column(k)) scale = std::max(scale, std::abs(entry));
            r.apply_old_rotations(k);
            fpar.operations += 6.0 * k;
            const auto done = [&](double residual) {
                fpar.residual = residual;
                return ipar.error != 0 || k >= m || (ipar.test >= 0 && residual <= fpar.bound) ||
                       s.too_many_products();
            };
            if constexpr (solution == Solution::galerkin) {
                // The residual comes from the column before its own rotation: a pivot of 4, a 2
                // below it and g(k) = 3 give 2 * 3 / 4 = 1.5. When the cycle ends here, the last
                // column stays unrotated for `solve`. A zero pivot admits no such solution, so the
                // former value is kept.
                const double pivot = r.pivot(k);
                if (done(pivot != 0 ? std::abs(r.column(k)(k + 1) * r.g(k) / pivot) : fpar.residual)) break;
                r.rotate(k);
                goes_on = r.pivot(k) != 0;
            } else {
                r.rotate(k);
                goes_on = !done(std::abs(r.g(k + 1)));
            }
        }

        // Where A is singular, the coefficients grow until rounding outweighs the residual. Those are left out, and
        // when the others bring next to nothing, no way leads on.
        const int found = k;
        k = r.solve(k, s.longest_step(size, scale), y);
        if (k < found) {
            // Each dropped row leaves its g in the residual: a minimal residual of 3 and a dropped
            // 4 give 5. The Galerkin value is no separate row of g, so that sum starts at 0.
            double left = solution == Solution::galerkin ? 0 : fpar.residual;
            for (int i = k + 1; i <= found; ++i) left = std::hypot(left, r.g(i));
            fpar.residual = left;
        }
        // If the shortened step still wins one percent, another cycle may follow; otherwise the
        // run ends after the remaining terms are added.
        if (ipar.error == 0 && k < found && !(fpar.residual < 0.99 * size)) ipar.error = k == 0 ? -4 : -3;
        if (k == 0) {
            ipar.request = rc_breakdown;
            break;
        }
        fpar.operations += k * (k + 1.0);
        if constexpr (basis == Basis::flexible) {
            for (int i = 1; i <= k; ++i) s.add(y(i), s.column(m + 2 + i), s.sol);
        } else {
            const reals step = s.column(1);
            // Column 1 is itself the first basis vector, so it is scaled before the others are
            // added; the next cycle rebuilds it.
            dscal(s.n, y(1), step);
            for (int i = 2; i <= k; ++i) s.add(y(i), s.column(i), step);
            if (s.right) co_await s.ask(rc_right_solve, step, room);
            s.add(1, s.right ? room : step, s.sol);
        }

        if (ipar.test == rc_by_caller) {
            co_await s.ask(rc_decide, room, room);
            again = ipar.verdict == 0;
        } else {
            fpar.tested = fpar.residual;
            if (ipar.test < 0) {
                // Basis vectors have length 1, so the last coefficient measures the last
                // correction. The first cycle takes at most m + 1 products, one of them for the
                // residual.
                fpar.tested = std::abs(y(k));
                if (ipar.products <= m + 1) {
                    fpar.reference = std::abs(y(1));
                    if (ipar.test == -1) fpar.bound = fpar.rtol * fpar.reference + fpar.atol;
                }
            }
            again = fpar.tested > fpar.bound;
        }
        // Comes after the update, so `sol` already has what this cycle found.
        if (ipar.error != 0) {
            ipar.request = rc_breakdown;
            break;
        }
        if (again && !s.too_many_products()) continue;
        // A NaN makes `again` false without being within the bound, so it isn't taken for
        // convergence.
        const bool converged = ipar.test == rc_by_caller ? ipar.verdict == 1 : fpar.tested <= fpar.bound;
        ipar.request = converged ? rc_converged : s.too_many_products() ? rc_limit : rc_other;
        break;
    }
    s.set_rate();
}

}  // namespace

// `resume` tells solvers apart by the address of the instantiation, so calling another of these
// three with the same record begins a new run.
void fgmrsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(restarted<Basis::flexible, Solution::minimal_residual>);
}

void gmressk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(restarted<Basis::plain, Solution::minimal_residual>);
}

void fomsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w) {
    ArraySolver{n, rhs, sol, ipar, fpar, w}.resume(restarted<Basis::plain, Solution::galerkin>);
}

}  // namespace torvenix
