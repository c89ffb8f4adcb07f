/*
 * Drives ten iterative solvers that are never given the matrix: each returns with a request in
 * ipar, the caller computes the product or the preconditioner solve inside the work array w, and
 * calls again. Caller::run is that loop; it first asks for the length of w and then serves
 * positive requests until another code ends the run. The tests use it for convergence, limits,
 * exact and singular systems. Where a run is nested, ended from outside or given its room at once,
 * they drive the loop themselves.
 */
#include <cmath>
#include <numeric>

#include "kx4/krylov/arrays/bicgstab.h"
#include "kx4/krylov/arrays/cg.h"
#include "kx4/krylov/arrays/flexible_gmres.h"
#include "kx4/krylov/arrays/gmres.h"
#include "kx4/krylov/arrays/lanczos_bcg.h"
#include "kx4/krylov/arrays/tfqmr.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::matrix;
using testing::Matrix;
using Solver = void(int, creals, reals, rcipar&, rcfpar&, reals);

// symmetric_only keeps pcgsk away from general matrices and from scalings that would spoil the
// symmetry.
const struct {
    const char* name;
    Solver* solve;
    bool symmetric_only = false;
} solvers[] = {{"pcgsk", pcgsk, true}, {"cgnrsk", cgnrsk}, {"bcgsk", bcgsk},     {"bcgssk", bcgssk},
               {"tfqmsk", tfqmsk},     {"fgmrsk", fgmrsk}, {"gmressk", gmressk}, {"fomsk", fomsk},
               {"dqgmsk", dqgmsk},     {"bcgpsk", bcgpsk}};

/// Serves a solver's requests. Both halves of the preconditioner are diagonal.
struct Caller {
    // Held by reference, so the matrix has to outlive the Caller.
    const Matrix& m;
    Array<double> b, x, left, right, w;
    rcipar ipar;
    rcfpar fpar;
    int requests = 0;

    explicit Caller(const Matrix& matrix)
        : m(matrix), b(matrix.n, 0.0), x(matrix.n, 0.0), left(matrix.n, 1.0), right(matrix.n, 1.0) {
        // Indices count from 1. For i = 4 this gives b = 5, left = 1/2 and right = 1/2.
        for (int i = 1; i <= m.n; ++i) {
            b(i) = 1 + i % 7;
            left(i) = 1.0 / (1 + i % 3);
            right(i) = 1.0 / (2 + i % 2);
        }
        fpar.rtol = 1e-10;
        ipar.limit = 20 * m.n;
    }

    void serve() {
        // source and target are the places in w where a vector of length n begins, so the answer
        // is written straight to where the solver will look for it.
        const creals source = w.from(ipar.source);
        const reals target = w.from(ipar.target);
        const auto scale = [&](creals d) {
            for (int i = 1; i <= m.n; ++i) target(i) = d(i) * source(i);
        };
        switch (ipar.request) {
            case rc_product: {
                const Array<double> y = testing::times(m, source);
                std::copy_n(y.data(), m.n, target.data());
                break;
            }
            case rc_transposed_product:
                // Row i adds to the places of its columns, so a target place is complete only
                // after the last row and has to start from 0.
                std::fill_n(target.data(), m.n, 0.0);
                for (int i = 1; i <= m.n; ++i)
                    for (int k = m.ia(i); k < m.ia(i + 1); ++k) target(m.ja(k)) += m.a(k) * source(i);
                break;
            case rc_left_solve:
            // A diagonal is its own transpose, so both requests take the same scaling.
            case rc_transposed_left_solve: scale(left); break;
            case rc_right_solve:
            case rc_transposed_right_solve: scale(right); break;
            case rc_decide: {
                // The solver's own estimate will do; the solution is not complete at this point.
                ipar.verdict = fpar.residual <= 1e-10 * fpar.reference;
                break;
            }
        }
    }

    /// Asks for the length first, then solves.
    int run(Solver* solver) {
        // A request of 0 starts a run. With a length of 0 the solver only answers rc_short and
        // leaves the length it needs in ipar.length.
        ipar.request = 0;
        ipar.length = 0;
        solver(m.n, b, x, ipar, fpar, w);
        EXPECT_EQ(ipar.request, rc_short);
        // NAN spreads through arithmetic, so a solver that reads a place before writing it spoils
        // its own result and the test fails.
        w = Array<double>(ipar.length, NAN);
        ipar.request = 0;
        do {
            solver(m.n, b, x, ipar, fpar, w);
            if (ipar.request > 0) serve();
            // Turns a solver that would go on asking forever into a failed test.
            if (++requests > 1'000'000) throw std::runtime_error("no end");
        } while (ipar.request > 0);
        return ipar.request;
    }
    // Relative to the residual of x = 0, which is b itself. An untouched solution therefore gives
    // exactly 1, and b must not be 0.
    double residual() const {
        return testing::residual(m, x, b) / testing::residual(m, Array<double>(m.n, 0.0), b);
    }
};

TEST(ArraySolvers, SolveWithEveryPreconditioningAndEveryTest) {
    const Matrix symmetric = testing::poisson_2d(12), general = testing::convection_2d(12);
    for (const auto& solver : solvers)
        for (const Matrix* m : {&symmetric, &general})
            for (const int sides : {0, 1, 2, 3})
                for (const int test : {0, 1, 2, -1, 999}) {
                    // Different scalings from left and right leave no symmetric system for conjugate gradients.
                    if (solver.symmetric_only && (m == &general || sides != 0)) continue;
                    SCOPED_TRACE(solver.name + std::string(m == &general ? " general" : " symmetric") + ", sides " +
                                 std::to_string(sides) + ", test " + std::to_string(test));
                    Caller caller(*m);
                    caller.ipar.sides = sides;
                    // Test 999 leaves the decision to the caller through rc_decide. Test -1 judges
                    // the last correction instead of the residual, hence the looser bound below.
                    caller.ipar.test = test;
                    caller.ipar.restart = 40;
                    EXPECT_EQ(caller.run(solver.solve), rc_converged);
                    EXPECT_LT(caller.residual(), test == -1 ? 1e-6 : 1e-8);
                    EXPECT_GT(caller.fpar.rate, 0);
                }
}

// A caller who is asked at every step decides about the limit too.
TEST(ArraySolvers, StopAtTheLimitOfProducts) {
    const Matrix m = testing::poisson_2d(20);
    for (const auto& solver : solvers)
        for (const int test : {0, 999}) {
            SCOPED_TRACE(solver.name + std::string(", test ") + std::to_string(test));
            Caller caller(m);
            caller.ipar.test = test;
            caller.ipar.limit = 9;
            // Under test 999 these three still end at the limit, while the others run on until
            // serve accepts the residual.
            const bool restarts = solver.solve == fgmrsk || solver.solve == gmressk || solver.solve == fomsk;
            const bool limited = test == 0 || restarts;
            EXPECT_EQ(caller.run(solver.solve), limited ? rc_limit : rc_converged);
            // This compares two truth values: a limited run may go one product past the 9, and a
            // run without limit must take more than 10.
            EXPECT_EQ(caller.ipar.products <= 10, limited);
            EXPECT_NE(caller.residual(), 1);  // what was found is in the solution
        }
}

// Where nothing is left to divide by, a run ends, and what it has found must be in the solution.
TEST(ArraySolvers, KeepAnExactSolution) {
    const Matrix one = matrix({{2}}), scaled = matrix({{3, 0, 0}, {0, 3, 0}, {0, 0, 3}}),
                 full = matrix({{2, 1}, {1, 3}});
    // The matrices are symmetric and positive definite, so pcgsk can take part. The last system
    // starts from its own solution, so its residual is 0 before the first step.
    const struct {
        const Matrix& m;
        Array<double> b, guess, x;
    } systems[] = {{one, {6}, {0}, {3}},
                   {scaled, {3, -6, 9}, {0, 0, 0}, {1, -2, 3}},
                   {full, {4, 7}, {0, 0}, {1, 2}},
                   {full, {4, 7}, {1, 2}, {1, 2}}};
    for (const auto& solver : solvers)
        for (const int test : {0, 2, -1, 999})
            for (const auto& [m, b, guess, x] : systems) {
                SCOPED_TRACE(::testing::Message()
                             << solver.name << ", test " << test << ", b(1) " << b(1) << ", guess(1) " << guess(1));
                Caller caller(m);
                caller.b = b;
                caller.x = guess;
                const int end = caller.run(solver.solve);
                // With a residual of 0 a breakdown is as good an end as convergence, as long as x
                // is right.
                EXPECT_TRUE(end == rc_breakdown || end == rc_converged) << end;
                for (int i = 1; i <= m.n; ++i) EXPECT_NEAR(caller.x(i), x(i), 1e-13);
            }
}

// The shadow residual is orthogonal to A p, but for rounding.
TEST(ArraySolvers, StabilizedGradientsDivideByNoRounding) {
    // Worked out with the first residual (0, 1, -1) as shadow, the second direction is (2.8, 5.6,
    // -8.4) and A p is (-5.6, -25.2, -25.2), whose product with the shadow is 0. Factors such as
    // 0.2 are not exact in binary, so a tiny remainder may be left, and dividing by it would give
    // a huge step.
    const Matrix m = matrix({{-1, 1, 1}, {1, -2, 2}, {-1, -1, 2}});
    Caller caller(m);
    caller.b = {0, 1, -1};
    EXPECT_EQ(caller.run(bcgssk), rc_breakdown);
}

// The line through (1, 2), (2, -2), (3, y): a column of zeros makes the matrix square.
TEST(ArraySolvers, NormalEquationsFitALine) {
    const Matrix m = matrix({{1, 1, 0}, {1, 2, 0}, {1, 3, 0}});
    for (const int test : {0, -1, 999})
        for (const double y : {-3, 0, 1}) {
            Caller caller(m);
            caller.ipar.test = test;
            caller.ipar.limit = 1000;
            caller.b = {2, -2, y};
            // The three points lie on no common line, so the residual cannot vanish. Only test -1,
            // which looks at the correction, can report convergence.
            EXPECT_EQ(caller.run(cgnrsk), test == -1 ? rc_converged : rc_breakdown);
            // The best line has the slope (y - 2) / 2 and passes through the mean point (2, y /
            // 3). For y = 0 that is a slope of -1 and an intercept of 2.
            const double slope = (y - 2) / 2;
            EXPECT_NEAR(caller.x(2), slope, 1e-12);
            EXPECT_NEAR(caller.x(1), y / 3 - 2 * slope, 1e-12);
        }
}

TEST(ArraySolvers, RefuseTolerancesThatCannotBeMet) {
    const Matrix m = testing::poisson_2d(2);
    // NAN compares false with everything, so a check that only asks whether rtol is too small or
    // too large would let it pass. The length is still answered first, as run expects rc_short
    // before anything else.
    for (const double rtol : {0.0, 1.0, -0.1, double{NAN}}) {
        Caller caller(m);
        caller.fpar.rtol = rtol;
        EXPECT_EQ(caller.run(gmressk), rc_tolerances);
    }
}

// The basis is exact after two steps: the last step holds the solution and must not be lost.
TEST(ArraySolvers, AnExhaustedBasisHoldsTheSolution) {
    // The matrix swaps the two places. A b = (0, 1) is orthogonal to b, so the first step gains
    // nothing; the second leads back to b, which ends the basis with x = (0, 1).
    const Matrix m = matrix({{0, 1}, {1, 0}});
    for (Solver* solver : {fgmrsk, gmressk, fomsk, dqgmsk}) {
        Caller caller(m);
        caller.b = {1, 0};
        const int end = caller.run(solver);
        EXPECT_TRUE(end == rc_breakdown || end == rc_converged) << end;
        EXPECT_LE(caller.fpar.residual, caller.fpar.bound);
        EXPECT_NEAR(caller.x(1), 0, 1e-15);
        EXPECT_NEAR(caller.x(2), 1, 1e-15);
    }
}

// The last correction is not small, but there is none after it.
TEST(ArraySolvers, AnExactSolutionNeedsNoSmallCorrection) {
    // b = (1, 1) is an eigenvector of the singular matrix with the value 6, so one step reaches
    // the solution (1/6, 1/6) although the matrix has no inverse.
    const Matrix full = matrix({{2, 1}, {1, 3}}), singular = matrix({{3, 3}, {3, 3}});
    for (const Matrix* m : {&full, &singular})
        for (Solver* solver : {dqgmsk, bcgpsk}) {
            Caller caller(*m);
            caller.b = {1, 1};
            caller.ipar.test = -1;
            EXPECT_EQ(caller.run(solver), rc_converged);
            EXPECT_LT(caller.residual(), 1e-14);
        }
}

// None of the three systems has a solution for a right side of ones; the first demands 0 = 1 in
// its second row. The run must end in a breakdown with a residual above the bound, and x must stay
// small, which it would not after a division by rounding.
TEST(ArraySolvers, ASingularSystemIsNotCalledSolved) {
    // In the second, a whole column of the small problem is rounding; in the third, the steps grow until they are.
    for (const Matrix& m : {matrix({{1, 0}, {0, 0}}), matrix({{0.3, 0.3}, {0.09, 0.09}}),
                            matrix({{1, 1, 2}, {-1, 1, -2}, {-1, -2, -2}})})
        for (Solver* solver : {fgmrsk, gmressk, fomsk, dqgmsk, bcgpsk}) {
            Caller caller(m);
            caller.b = Array<double>(m.n, 1.0);
            EXPECT_EQ(caller.run(solver), rc_breakdown);
            EXPECT_GT(caller.fpar.residual, caller.fpar.bound);
            EXPECT_LT(std::abs(caller.x(2)), 10);
        }
}

// Nothing leaves a closed grid, so a source has no steady state.
TEST(ArraySolvers, ASourceInAClosedGridIsNotCalledSolved) {
    Matrix m = testing::poisson_2d(7);
    // A times ones gives the row sums. Taking them off the diagonal makes each row sum to 0: a
    // corner with 4, -1, -1 is left with 2. By symmetry the columns sum to 0 as well, so no x can
    // produce a right side whose sum is 1.
    const Array<double> loss = testing::times(m, Array<double>(m.n, 1.0));
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) == i) m.a(k) -= loss(i);
    Caller caller(m);
    caller.b = Array<double>(m.n, 0.0);
    caller.b(1) = 1;
    EXPECT_EQ(caller.run(dqgmsk), rc_breakdown);
}

// One equation in small units, one in large ones: a pivot may be small beside its column.
TEST(ArraySolvers, RowsFarApartAreNotSingular) {
    const Matrix m = matrix({{2e11, 4e11}, {3, 1}});
    for (Solver* solver : {dqgmsk, bcgpsk}) {
        Caller caller(m);
        // The solution is (2, -1), as 4e11 - 4e11 = 0 and 6 - 1 = 5. The bounds on x are loose
        // because an error that is tiny beside the first row can be large beside the second.
        caller.b = {0, 5};
        EXPECT_EQ(caller.run(solver), rc_converged);
        EXPECT_NEAR(caller.x(1), 2, 1e-4);
        EXPECT_NEAR(caller.x(2), -1, 1e-4);
    }
}

// Neither a singular system nor one whose first step waits for the second has a solution to add yet.
TEST(ArraySolvers, LanczosGradientsAddNoInfiniteStep) {
    // For the singular matrix A b is 0. For the indefinite one A b = (1, -1) is orthogonal to b,
    // so the first pivot is 0 and its step has to wait for the next; the limit of 3 comes before
    // that. In both cases x must stay exactly 0.
    const Matrix singular = matrix({{2, -2}, {2, -2}}), indefinite = matrix({{1, 0}, {0, -1}});
    for (const Matrix* m : {&singular, &indefinite}) {
        Caller caller(*m);
        caller.b = {1, 1};
        caller.ipar.limit = 3;
        EXPECT_EQ(caller.run(bcgpsk), m == &singular ? rc_breakdown : rc_limit);
        EXPECT_EQ(caller.x, (Array<double>{0, 0}));
    }
}

// An empty row in a large system: rounding hides that the basis leads nowhere.
TEST(ArraySolvers, ALargeSingularSystemEndsNearItsLeastResidual) {
    Matrix m = testing::random_matrix(400, 4, 1);
    // The places stay stored with the value 0, so the first equation reads 0 = 1 and the solver
    // has no empty row to notice in the structure.
    for (int k = m.ia(1); k < m.ia(2); ++k) m.a(k) = 0;
    for (Solver* solver : {fgmrsk, gmressk}) {
        Caller caller(m);
        caller.b = Array<double>(m.n, 1.0);
        caller.ipar.restart = 60;
        EXPECT_EQ(caller.run(solver), rc_breakdown);
        EXPECT_LT(testing::residual(m, caller.x, caller.b), 1.2);  // that of the empty row is 1
    }
}

TEST(ArraySolvers, TheFlexibleMethodTakesAChangingPreconditioner) {
    const Matrix m = testing::convection_2d(12);
    Caller caller(m);
    caller.ipar.sides = 2;
    caller.ipar.restart = 20;
    // The room is given at once, so the loop needs no first call that asks for the length.
    caller.ipar.length = 1 << 20;
    caller.w = Array<double>(caller.ipar.length, NAN);
    do {
        fgmrsk(m.n, caller.b, caller.x, caller.ipar, caller.fpar, caller.w);
        for (int i = 1; i <= m.n; ++i) caller.right(i) = 1.0 / (1 + (i + ++caller.requests) % 3);
        if (caller.ipar.request > 0) caller.serve();
    } while (caller.ipar.request > 0);
    EXPECT_EQ(caller.ipar.request, rc_converged);
    EXPECT_LT(caller.residual(), 1e-9);
}

// A run inside the preconditioner of another, both of one method.
TEST(ArraySolvers, RunsNest) {
    const Matrix m = testing::convection_2d(10);
    Caller outer(m);
    outer.ipar.sides = 2;
    outer.ipar.length = 1 << 20;
    outer.w = Array<double>(outer.ipar.length, 0.0);
    do {
        fgmrsk(m.n, outer.b, outer.x, outer.ipar, outer.fpar, outer.w);
        if (outer.ipar.request == rc_right_solve) {
            // Each solve gets a fresh Caller with its own ipar, fpar and w, and runs to its end
            // between two calls of the outer run. fgmrsk may therefore keep nothing from call to
            // call except in its arguments, or the inner run would overwrite the state of the
            // outer one.
            Caller inner(m);
            inner.fpar.rtol = 1e-3;
            inner.b = Array<double>(creals(outer.w.part(outer.ipar.source, m.n)));
            inner.run(fgmrsk);
            std::copy_n(inner.x.data(), m.n, outer.w.from(outer.ipar.target).data());
        } else if (outer.ipar.request > 0) {
            outer.serve();
        }
    } while (outer.ipar.request > 0);
    EXPECT_EQ(outer.ipar.request, rc_converged);
    // Solving to 1e-3 inside makes the preconditioner nearly an inverse, so a few outer products
    // have to suffice.
    EXPECT_LE(outer.ipar.products, 7);
    EXPECT_LT(outer.residual(), 1e-9);
}

TEST(ArraySolvers, StabilizedGradientsCanBeEndedFromOutside) {
    const Matrix m = testing::convection_2d(12);
    Caller caller(m);
    caller.ipar.length = 8 * m.n;
    caller.w = Array<double>(caller.ipar.length, 0.0);
    while (caller.ipar.products < 41) {
        bcgssk(m.n, caller.b, caller.x, caller.ipar, caller.fpar, caller.w);
        caller.serve();
    }
    // The progress so far is held in w, and x is still 0. Setting rc_limit and calling once more
    // makes bcgssk bring it into x; without that last call it would be lost.
    EXPECT_EQ(caller.residual(), 1);
    caller.ipar.request = rc_limit;
    bcgssk(m.n, caller.b, caller.x, caller.ipar, caller.fpar, caller.w);
    EXPECT_EQ(caller.ipar.request, rc_limit);
    EXPECT_LT(caller.residual(), 0.1);
}

TEST(ArraySolvers, TheEndOfARunComputesItsRate) {
    rcipar ipar;
    ipar.products = 4;
    ipar.residuals = 1;
    rcfpar fpar;
    fpar.reference = 100;
    fpar.tested = 1e-4;
    Array<double> sol{1};
    // rcend adds the last vector to sol, 1 + 2 = 3, and computes the digits gained per product:
    // log10(100 / 1e-4) / (4 - 1) = 6 / 3 = 2.
    rcend(1, ipar, fpar, sol, Array<double>{2});
    EXPECT_DOUBLE_EQ(fpar.rate, 2);
    EXPECT_EQ(sol(1), 3);
}

TEST(ArraySolvers, Rotations) {
    const struct {
        double x, y, c, s, length;
    } cases[] = {{3, 4, 0.6, 0.8, 5}, {-3, 0, -1, 0, 3}, {0, 0, 1, 0, 0}, {4, -3, 0.8, -0.6, 5}, {0, -2, 0, -1, 2}};
    // Taken by copy because grotmk overwrites x with the length of (x, y). The length is not
    // negative, so (-3, 0) gives a cosine of -1 and a length of 3, and (0, 0) has to give cosine 1
    // and sine 0 instead of 0 / 0.
    for (auto c : cases) {
        double cosine, sine;
        grotmk(c.x, c.y, cosine, sine);
        EXPECT_DOUBLE_EQ(cosine, c.c);
        EXPECT_DOUBLE_EQ(sine, c.s);
        EXPECT_DOUBLE_EQ(c.x, c.length);
    }
}

}  // namespace
}  // namespace torvenix
