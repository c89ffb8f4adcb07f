/*
 * Builds an orthonormal basis one product at a time and corrects x by the best combination of its
 * vectors, restarting from the new residual after at most m steps. GmresSubspace keeps the basis
 * and the small least-squares problem, while this coroutine makes the products and the
 * orthogonalization. In the inner loop extend yields the residual norm without forming x. x itself
 * changes through correct, once at most for each cycle, either when the cycle is complete or after
 * the inner loop. ist.istinfo ends both loops.
 */
#include "kx4/krylov/gmres.h"

#include "kx4/common/vectors.h"
#include "kx4/krylov/gmres_subspace.h"
#include "kx4/krylov/reflectors.h"

namespace torvenix {

/// With a preconditioner the iterate is u, the solution of A M^-1 u = b, until the run ends. One that varies has no
/// such u: then the iterate is x itself.
template <Orthogonalization way>
Run gmres(int n, creals b, reals w, kryist& ist, kryrst& rst) {
    constexpr bool householder = way == Orthogonalization::householder;
    const bool modified = ist.imeth == method_gmres_mgs;
    const int passes = ist.imeth == method_gmres_cgsr ? 2 : 1;

    const reals x = slot(w, n, 0), r = slot(w, n, 1), candidate = slot(w, n, 2), room = slot(w, n, 3);
    const bool varying = ist.iside == 2 && ist.ivary == 1;
    // Slots 0 to 2 belong to this method. The space works in those behind them, so x, r and
    // candidate survive its calls.
    GmresSubspace space(n, ist.irestrt, w, varying, householder);
    const int m = space.length();
    Reflectors reflectors(n, householder ? m + 1 : 0, space);

    ist.istinfo = ist.istep = 0;
    co_await iterate();
    if (ist.iguess == 0) dfill1(n, 0, x);

    while (ist.istinfo == 0) {
        const reals first = space.basis(1);
        // The flag is false for a varying preconditioner, because x is then the iterate itself and
        // not u.
        const creals start = co_await solve(x, room, !varying);
        co_await product(start, first);
        each(n, [=](int i) { first(i) = b(i) - first(i); });
        const double beta = co_await norm(first);
        rst.rnormp = rst.rnorm;
        rst.rnorm = rst.rnormt = beta;
        // icount is still 0 only before the first inner step, so later cycles keep the norm of the
        // very first residual as reference.
        if (ist.icount == 0) rst.rnorm0 = beta;
        if (useless(beta)) {
            ist.istinfo = beta == 0 ? stop_converged : stop_breakdown;
            break;
        }
        if constexpr (householder) {
            reflectors.clear();
            // The reflector's coefficient stands for the residual in the new basis, and
            // last_vector then overwrites first with the basis vector. The residual must be
            // appended before that.
            space.begin(reflectors.append(first));
            reflectors.last_vector(first);
        } else {
            space.begin(beta);
            each(n, [=](int i) { first(i) = first(i) / beta; });
        }

        int j = 0;
        bool complete = false;
        while (true) {
            ++ist.iiter;
            ++ist.icount;
            j = ++ist.istep;
            // A varying preconditioner needs each solved vector kept, since x is combined of them
            // later. A fixed one can reuse room at every step.
            const reals solved = varying ? space.solved(j) : room;
            const creals direction = co_await solve(space.basis(j), solved);
            const reals next = space.basis(j + 1), h = space.column(j);
            co_await product(direction, next);

            // Make it orthogonal to the basis; its coordinates there are a column of H.
            double below;
            if constexpr (householder) {
                reflectors.apply(next);
                below = reflectors.append(next);
                for (int i = 1; i <= j; ++i) h(i) = next(i);
            } else {
                for (int i = 1; i <= j; ++i) h(i) = 0;
                for (int pass = 1; pass <= passes; ++pass) {
                    // r serves as scratch for the coefficients here; a true residual, if wanted,
                    // is formed in it only after they are used up.
                    const reals along = r;
                    for (int i = 1; i <= j; ++i) {
                        ist.iorth = i;
                        const reals v = space.basis(i);
                        const double projection = co_await dot(next, v);
                        // The modified variant subtracts at once, so the next projection sees the
                        // reduced vector. The classical ones take all projections from the same
                        // vector and subtract them together after the loop.
                        if (modified) each(n, [=](int k) { next(k) = next(k) - projection * v(k); });
                        along(i) = projection;
                    }
                    if (!modified) space.combine(j, along, -1, next);
                    // A second pass adds its small remainders: 3 from the first and 0.001 from the
                    // second make 3.001.
                    for (int i = 1; i <= j; ++i) h(i) += along(i);
                }
                below = co_await norm(next);
            }
            rst.rnorm = space.extend(j, below);
            complete = j == m || space.exhausted();
            if (complete) rst.rnorm = space.correct(j, x);

            if (!may_multiply(ist)) break;
            // The true residual in mid-cycle needs a trial solution, made in candidate so that x
            // stays at the start of the cycle. After a complete cycle x already has its
            // correction, and a second one would count it twice.
            if (ist.itrures == 1) {
                dcopy1(n, x, candidate);
                if (!complete) space.correct(j, candidate);
                const creals solution = co_await solve(candidate, room, !varying);
                co_await product(solution, r);
                each(n, [=](int i) { r(i) = b(i) - r(i); });
                rst.rnormt = co_await norm(r);
            }
            co_await report();
            co_await stopping_test();
            if (ist.istinfo == 0 && ist.iiter > ist.imaxit) ist.istinfo = stop_iterations;
            if (ist.istinfo != 0 || complete) break;

            if constexpr (householder) reflectors.last_vector(next);
            else each(n, [=](int i) { next(i) = next(i) / below; });
        }

        // Gram-Schmidt leaves x where the cycle began when a limit strikes within it.
        const bool limited = ist.istinfo == stop_products || ist.istinfo == stop_iterations;
        if (!complete && (householder || !limited)) {
            const double left = space.correct(j, x);
            if (left > rst.rnorm && !limited) ist.istinfo = stop_none;  // the criterion was met on paper only
            rst.rnorm = left;
        }
        if (ist.istinfo != 0) break;
        ist.istep = 0;
        if (++ist.icount > 10000) ist.istinfo = stop_cycles;
        if (space.stuck()) ist.istinfo = stop_breakdown;
    }

    // With a fixed preconditioner x has held u up to here and is now turned into the solution,
    // whatever ended the loop.
    if (ist.iside == 2 && !varying) {
        const creals solution = co_await solve(x, room);
        dcopy1(n, solution, x);
    }
}

// The template's body is in this source file, so both variants are instantiated here for callers
// that include just the declaration.
template Run gmres<Orthogonalization::gram_schmidt>(int, creals, reals, kryist&, kryrst&);
template Run gmres<Orthogonalization::householder>(int, creals, reals, kryist&, kryrst&);

}  // namespace torvenix
