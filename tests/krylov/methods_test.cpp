// What every method promises, whatever its arithmetic.
#include <algorithm>

#include "kx4/krylov/bicgstab.h"
#include "kx4/krylov/gmres_gram_schmidt.h"
#include "kx4/krylov/gmres_householder.h"
#include "kx4/krylov/tfqmr.h"
#include "tests/support/accelerator.h"

namespace torvenix {
namespace {

using namespace testing;

constexpr double nan = std::numeric_limits<double>::quiet_NaN();

// One row ties a reverse-communication routine to the code that selects it in ist.imeth and to the
// length of work vector it needs. gmresgs stands under three codes, so the code and not the
// function tells its variants apart.
struct Case {
    const char* name;
    int code;
    Method method;
    std::int64_t (*work_length)(std::int64_t n, std::int64_t m);
};

// A basis can't outgrow the space, so m counts only up to n. With n = 200, a restart of 5 needs
// 200 * 19 = 3800 entries, and one of 1000 is cut to 200 and needs 200 * 409 = 81800.
std::int64_t gmres_length(std::int64_t n, std::int64_t m) { return n * (2 * std::min(m, n) + 9); }

// The last two methods have no restart and ignore m. Their formulas give the literal lengths used
// further down: 8 * 1 + 5 = 13 and 8 * 3 + 5 = 29.
const Case cases[] = {
    {"gmres/householder", 20, gmreshh, gmres_length},
    {"gmres/mgs", 21, gmresgs, gmres_length},
    {"gmres/cgs", 22, gmresgs, gmres_length},
    {"gmres/cgsr", 23, gmresgs, gmres_length},
    {"bicgstab", 35, bicgsrc, [](std::int64_t n, std::int64_t) { return 8 * n + 5; }},
    {"tfqmr", 45, tfqmrrc, [](std::int64_t n, std::int64_t) { return 11 * n + 12; }},
};

class EveryMethod : public ::testing::TestWithParam<Case> {
protected:
    // Each step is one call of the method and the answer to its request; the loop ends when step
    // returns false.
    void run(Accelerator& accelerator) {
        begin(accelerator);
        while (accelerator.step(GetParam().method)) {}
    }
    // Kept apart from run so that a test can step by hand, give up halfway or interleave two
    // solvers.
    void begin(Accelerator& accelerator) {
        accelerator.ist.imeth = GetParam().code;
        // A restart of 0 is sized like one of 1, which leaves GMRES 11 * n entries. irestrt must
        // therefore be set before begin.
        accelerator.begin(GetParam().work_length(accelerator.a.n, std::max(accelerator.ist.irestrt, 1)));
    }
};

INSTANTIATE_TEST_SUITE_P(, EveryMethod, ::testing::ValuesIn(cases), [](const auto& info) {
    std::string name = info.param.name;
    // GoogleTest allows only letters, digits and underscores in the name of a parameter, so
    // "gmres/mgs" becomes "gmres_mgs".
    std::replace(name.begin(), name.end(), '/', '_');
    return name;
});

Array<double> some_vector(int n) {
    Array<double> v(n);
    // Indices start at 1. The shift by 0.3 keeps the mean away from zero, which the test of the
    // singular Laplacian relies on.
    for (int i = 1; i <= n; ++i) v(i) = std::sin(i) + 0.3;
    return v;
}

/// In large pages, an entry here and there would make all of the work vector resident.
TEST(Gmres, TouchesLittleBehindItsBasis) {
    const Matrix a = convection_2d(20);
    constexpr int m = 10;
    Accelerator solver(a, some_vector(a.n));
    solver.ist.imeth = method_gmres_mgs;
    solver.ist.irestrt = m;
    solver.run(gmresgs, gmres_length(a.n, m));
    // More steps than m prove that at least one restart took place, so the check below covers the
    // start of a second cycle too.
    EXPECT_GT(solver.ist.iiter, m);
    // The vector is 29 * n long for m = 10, and what lies from 16 * n on must still hold the NaN
    // it was filled with. One stray write there would replace a trap by a number.
    EXPECT_TRUE(std::ranges::all_of(solver.w.from((m + 6) * a.n), [](double trap) { return std::isnan(trap); }));
}

TEST_P(EveryMethod, SolvesAndReportsTheTrueResidual) {
    for (const Matrix& a : {poisson_2d(12), convection_2d(12), random_matrix(200, 6, 1)})
        for (const bool jacobi : {false, true})
            for (const int guess : {0, 1})
                for (const int restart : {0, 5, 1000}) {
                    Accelerator solver(a, some_vector(a.n));
                    solver.jacobi = jacobi;
                    solver.ist.iguess = guess;
                    solver.ist.irestrt = restart;
                    if (guess) solver.x = some_vector(a.n);
                    run(solver);
                    SCOPED_TRACE(::testing::Message() << "n " << a.n << " jacobi " << jacobi << " guess " << guess
                                                      << " restart " << restart);
                    EXPECT_EQ(solver.ist.istinfo, stop_converged);
                    EXPECT_LE(solver.rst.rnorm, 1e-10 * solver.rst.rnorm0);
                    // The norm a method reports may come from a recurrence and drift from b - A x.
                    // One percent is allowed for that, and 1e-13 for rounding once the residual is
                    // tiny.
                    EXPECT_LE(solver.true_residual(), 1.01 * solver.rst.rnorm + 1e-13);
                    EXPECT_GE(solver.reports, solver.ist.iiter - 1);
                }
}

// A breakdown may be what ends them, but the answer must be there.
TEST_P(EveryMethod, SolvesTrivialSystems) {
    const struct {
        Matrix a;
        Array<double> b;
    } systems[] = {
        {matrix({{4}}), {3}},
        {matrix({{2, 0, 0}, {0, 2, 0}, {0, 0, 2}}), {1, -1, 3}},
        {matrix({{2, 0}, {0, 3}}), {1, 0}},
        {poisson_2d(5), Array<double>(25, 0.0)},
    };
    for (const auto& [a, b] : systems) {
        Accelerator solver(a, b);
        run(solver);
        // The bound scales with b(1), so for the zero right-hand side it is 0 and x has to come
        // out exactly.
        EXPECT_LE(solver.true_residual(), 1e-10 * std::abs(b(1))) << "n " << a.n << " stop " << solver.ist.istinfo;
        if (b(1) == 0) {
            EXPECT_EQ(solver.ist.istinfo, stop_converged);
            EXPECT_EQ(solver.ist.iiter, 0);
        }
    }
}

TEST_P(EveryMethod, KeepsAnExactGuess) {
    // 2 * 1 + 1 * 2 = 4 and 4 * 2 = 8 hold without rounding, so the first residual is exactly
    // zero. A method that divided by its norm would spoil x, and the comparison below is exact.
    const Matrix a = matrix({{2, 1}, {0, 4}});
    Accelerator solver(a, {4, 8});
    solver.x = {1, 2};
    solver.ist.iguess = 1;
    run(solver);
    EXPECT_EQ(solver.ist.istinfo, stop_converged);
    EXPECT_EQ(solver.x, (Array<double>{1, 2}));
}

// No x solves these. The answer must say so, and be no worse than x = 0.
TEST_P(EveryMethod, NeverCallsASingularSystemSolved) {
    // In the first two the last row reads 0 = 1, and in the third every row asks for the
    // impossible. In the fourth the rows of A add up to zero, but the entries of b to 6.
    const struct {
        Matrix a;
        Array<double> b;
    } systems[] = {
        {matrix({{1, 0}, {0, 0}}), {1, 1}},
        {matrix({{0, 1}, {0, 0}}), {1, 1}},
        {matrix({{0, 0}, {0, 0}}), {1, 2}},
        {matrix({{1, -1, 0}, {-1, 2, -1}, {0, -1, 1}}), {1, 2, 3}},
    };
    for (const auto& [a, b] : systems) {
        Accelerator solver(a, b);
        // Keeps the run short for a method that neither converges nor breaks down here.
        solver.ist.imaxit = 50;
        run(solver);
        SCOPED_TRACE(::testing::Message() << dense(a).size() << " unknowns, b(1) " << b(1));
        EXPECT_GT(solver.ist.istinfo, stop_converged);
        // Without a guess rnorm0 belongs to x = 0; the factor only forgives rounding in the last
        // digits.
        EXPECT_LE(solver.true_residual(), solver.rst.rnorm0 * (1 + 1e-14));
    }
}

TEST_P(EveryMethod, StopsAtOnceOnWhatIsNoNumber) {
    // The NaN enters either through the first product with A or through b itself. Every ordered
    // comparison with NaN is false, so a method that only asks whether the norm is small enough
    // would run on to its limit.
    for (const bool in_matrix : {false, true}) {
        Matrix a = poisson_2d(8);
        Array<double> b = some_vector(a.n);
        (in_matrix ? a.a(7) : b(7)) = nan;
        Accelerator solver(a, b);
        run(solver);
        EXPECT_GE(solver.ist.istinfo, stop_breakdown);
        EXPECT_LE(solver.ist.iiter, 1);
    }
}

TEST_P(EveryMethod, StopsAtItsLimits) {
    const Matrix a = convection_2d(20);
    Accelerator solver(a, some_vector(a.n));
    // The limit on products is set far out of reach so that only the one on iterations can act,
    // and the second half swaps the two roles.
    solver.ist.imaxit = 6;
    solver.ist.imaxmv = 1000;
    run(solver);
    EXPECT_EQ(solver.ist.istinfo, stop_iterations);
    // The counter stops one past the limit: with 6 allowed it reads 7, and below, with 9 products
    // allowed, it reads 10.
    EXPECT_EQ(solver.ist.iiter, 7);

    solver.ist.imaxit = 1000;
    solver.ist.imaxmv = 9;
    // The same object runs again, so begin has to reset the counters and the stop reason of the
    // first run.
    run(solver);
    EXPECT_EQ(solver.ist.istinfo, stop_products);
    EXPECT_EQ(solver.ist.inmv, 10);
}

TEST_P(EveryMethod, MeasuresTheTrueResidualOnDemand) {
    const Matrix a = convection_2d(9);
    Accelerator solver(a, some_vector(a.n));
    solver.jacobi = true;
    solver.ist.itrures = 1;
    // A short cycle, so that GMRES has to measure across restarts as well.
    solver.ist.irestrt = 7;
    run(solver);
    EXPECT_EQ(solver.ist.istinfo, stop_converged);
    if (GetParam().code != 45) {  // TFQMR stops between two measurements
        EXPECT_NEAR(solver.rst.rnormt, solver.true_residual(), 1e-13);
    }
}

// Requests lie in the work vector, and a run begins with the iterate. That it ends by handing x back, the other
// tests see.
TEST_P(EveryMethod, RunsNestAndCanBeAbandoned) {
    const Matrix a = convection_2d(6), other = random_matrix(30, 4, 3);
    // The undisturbed run supplies the reference: same matrix, same right-hand side, nothing in
    // between.
    Accelerator undisturbed(a, some_vector(a.n)), outer(a, some_vector(a.n));
    run(undisturbed);

    begin(outer);
    // Nine calls leave the method in the middle of its work. Nothing tells it that the run is
    // given up.
    for (int call = 1; call <= 9; ++call) {
        outer.step(GetParam().method);
        if (call == 1) { EXPECT_EQ(outer.ist.ireq, ask_iterate); }
    }
    begin(outer);  // and start again
    Accelerator inner(other, some_vector(other.n));
    begin(inner);
    bool outer_runs = true, inner_runs = true;
    // The two take turns, with different sizes and at different stages, until both are done; a
    // solver that has finished is not called again.
    while (outer_runs || inner_runs) {
        if (outer_runs) outer_runs = outer.step(GetParam().method);
        if (inner_runs) inner_runs = inner.step(GetParam().method);
    }
    // Exact equality, not closeness: state kept outside the arguments, by the abandoned run or by
    // the inner solver, would change at least the last digits.
    EXPECT_EQ(outer.x, undisturbed.x);
    EXPECT_LE(inner.true_residual(), 1.01 * inner.rst.rnorm);
}

TEST(Gmres, FindsSolutionsThatOnlyTheWholeSpaceHolds) {
    // A sends e1 to e2, e2 to e3 and e3 to e1. For b = e1 the solution is e3, which enters the
    // Krylov space only with the third vector, so the residual stays at 1 for two steps and drops
    // to zero in the third.
    const Matrix a = matrix({{0, 0, 1}, {1, 0, 0}, {0, 1, 0}});
    for (const Method method : {gmresgs, gmreshh}) {
        Accelerator solver(a, {1, 0, 0});
        solver.run(method, gmres_length(3, 3));
        EXPECT_EQ(solver.ist.istinfo, stop_converged);
        EXPECT_EQ(solver.ist.iiter, 3);
        EXPECT_LE(solver.true_residual(), 1e-15);
    }
}

// Classical Gram-Schmidt leaves a basis that is not orthogonal here: n steps do not hold the solution.
TEST(Gmres, MeasuresWhatStepNLeaves) {
    constexpr int n = 8;
    Matrix a{n, Array<int>(n + 1), Array<int>(n * n), Array<double>(n * n)};
    // The loop runs one row too far to close the row pointers: ia(9) = 65 for 64 entries. The test
    // i <= n in the inner loop keeps that extra row empty.
    for (int i = 1, k = 1; i <= n + 1; ++i) {
        a.ia(i) = k;
        for (int j = 1; j <= n && i <= n; ++j, ++k) {
            a.ja(k) = j;
            // Column j is scaled by 10^-j, so the columns shrink from about 0.1 to 1e-8 and the
            // matrix is badly conditioned.
            a.a(k) = std::pow(10, -j) * std::sin(i * j + i * i);
        }
    }
    for (const int code : {21, 22, 23}) {
        Accelerator solver(a, some_vector(n));
        solver.ist.imeth = code;
        solver.run(gmresgs, gmres_length(n, n));
        EXPECT_EQ(solver.ist.istinfo, stop_converged);
        EXPECT_LE(solver.true_residual(), 1e-7) << "method " << code;
    }
}

// The Laplacian with a free boundary: only a right-hand side without a mean has a solution.
TEST(Gmres, LeavesTheLeastSquaresSolutionOfASingularSymmetricSystem) {
    for (const int side : {2, 8, 20}) {
        Matrix a = poisson_2d(side);
        for (int i = 1; i <= a.n; ++i) {
            // The diagonal becomes minus the sum of the other entries, so that each row adds up to
            // zero and constant vectors span the null space. A row with two neighbours of -1 gets
            // 2.
            double sum = 0;
            int diagonal = 0;
            for (int k = a.ia(i); k < a.ia(i + 1); ++k) {
                if (a.ja(k) == i) diagonal = k;
                else sum -= a.a(k);
            }
            a.a(diagonal) = sum;
        }
        Array<double> b = some_vector(a.n);
        // A symmetric A reaches only vectors without a mean, so the best x leaves the constant
        // part of b. For n = 4 the mean is about 0.584 and the least residual 0.584 * 2 = 1.168.
        double mean = 0;
        for (const double value : b) mean += value / a.n;
        for (const int code : {20, 21, 22, 23}) {
            Accelerator solver(a, b);
            solver.ist.imeth = code;
            solver.ist.irestrt = 60;
            solver.run(code == 20 ? gmreshh : gmresgs, gmres_length(a.n, 60));
            SCOPED_TRACE(::testing::Message() << "n " << a.n << " method " << code);
            EXPECT_GT(solver.ist.istinfo, stop_converged);
            EXPECT_NEAR(solver.true_residual(), mean * std::sqrt(a.n), 1e-3 * mean * std::sqrt(a.n));
            // The method has to report the residual it is left with, not a smaller one from a
            // recurrence that has lost touch.
            EXPECT_NEAR(solver.rst.rnorm, solver.true_residual(), 1e-2 * solver.true_residual());
        }
    }
}

// The last column holds nothing but rounding, and so does what is below it.
TEST(Gmres, EndsAtTheLeastResidualOfASmallSingularSystem) {
    const Matrix a = matrix({{-1, 0}, {-2, 0}});
    for (const int code : {20, 21, 22, 23}) {
        Accelerator solver(a, {-3, 3});
        solver.ist.imeth = code;
        solver.run(code == 20 ? gmreshh : gmresgs, gmres_length(2, 2));
        EXPECT_EQ(solver.ist.istinfo, stop_breakdown) << "method " << code;
        // A x can only move along (1, 2). The best multiple has x(1) = -0.6 and leaves (-3.6,
        // 1.8), whose norm is sqrt(16.2) = 9 / sqrt(5).
        EXPECT_NEAR(solver.true_residual(), 9 / std::sqrt(5), 1e-12);
    }
}

// Within a cycle Gram-Schmidt has no iterate yet, while Householder returns its last one.
TEST(Gmres, ReturnsWhatALimitLeaves) {
    const Matrix a = poisson_2d(10);
    Accelerator solver(a, some_vector(a.n));
    solver.ist.imaxit = 4;
    solver.run(gmresgs, gmres_length(a.n, 30));
    EXPECT_EQ(solver.x, Array<double>(a.n, 0.0));
    // The same solver goes on to Householder under the same limit of 4, well inside a cycle.
    solver.run(gmreshh, gmres_length(a.n, 30));
    EXPECT_NEAR(solver.true_residual(), solver.rst.rnorm, 1e-12);
    EXPECT_LT(solver.rst.rnorm, solver.rst.rnorm0 / 2);
}

TEST(Gmres, GivesUpAfterTenThousandStepsAndRestarts) {
    const Matrix a = matrix({{0, 1}, {1, 0}});  // one step at a time gets nowhere
    for (const Method method : {gmresgs, gmreshh}) {
        Accelerator solver(a, {1, 0});
        solver.ist.irestrt = 1;
        // Both limits lie far out, so the only thing left to end the run is the count of steps and
        // restarts.
        solver.ist.imaxit = solver.ist.imaxmv = 100000;
        solver.run(method, gmres_length(2, 1));
        EXPECT_EQ(solver.ist.istinfo, stop_cycles);
        // A r is orthogonal to r here, so a cycle of one step changes nothing. Steps and restarts
        // grow together and use up ten thousand after 5000 of each.
        EXPECT_EQ(solver.ist.iiter, 5001);
    }
}

TEST(Gmres, ReflectorsClearWhatIsBehindTheirElement) {
    // Elements 2 to 4 are (-4, 0, 3) with norm 5. The reflector gathers them in element 2 as +5,
    // clears the two behind it and leaves element 1 alone; u needs 4 - 2 + 1 = 3 entries.
    const Array<double> x{3, -4, 0, 3};
    Array<double> u(3), y(4);
    hhgen(4, 2, x, u);
    hhapp(4, 2, u, x, y);
    EXPECT_EQ(y(1), 3);
    EXPECT_NEAR(y(2), 5, 1e-15);
    EXPECT_NEAR(std::abs(y(3)) + std::abs(y(4)), 0, 1e-15);
    // Input and output are the same array, so hhapp must also work in place.
    hhapp(4, 2, u, y, y);  // a reflector is its own inverse
    EXPECT_NEAR(y(4), 3, 1e-15);

    const Array<double> nothing{1, 0, 0};
    // The elements from 2 on are all zero and have no direction to reflect. The NaN shows that
    // hhgen itself writes the 0 into u(1), without dividing by the zero norm.
    u = {nan, nan};
    hhgen(3, 2, nothing, u);
    EXPECT_EQ(u(1), 0);
}

// A divisor is rounding here: the residual climbs to 1e15 and falls again, and x has lost its digits.
TEST(BiCGStab, TrustsNoResidualBehindAPeak) {
    // The solution is (1, 1, 0). Taken with b as the shadow vector, the second direction is (-1,
    // -2, 12) / 13 and A times it (12, 26, 12) / 13, which is orthogonal to b: the divisor would
    // be 0 in exact arithmetic.
    const Matrix a = matrix({{2, -1, 1}, {2, -2, 2}, {-2, 1, 1}});
    Accelerator solver(a, {1, 0, -1});
    solver.run(bicgsrc, 29);
    EXPECT_EQ(solver.ist.istinfo, stop_converged);
    EXPECT_LE(solver.true_residual(), 1e-9);
}

TEST(BiCGStab, KeepsItsStopReasonInTheCombinedRecord) {
    const Matrix a = matrix({{4}});
    Accelerator solver(a, {3});
    solver.run(bicgsrc, 13);
    // The first half step has length 9 / 36 = 1/4, giving x = 0.75 and a residual of 3 - 12 / 4 =
    // 0. All of it is exact in binary, hence the comparisons without tolerance.
    EXPECT_EQ(solver.rep.krstop, 11);  // the exact half step
    EXPECT_EQ(solver.rst.rnorm, 0);
    EXPECT_EQ(solver.x, (Array<double>{0.75}));
}

}  // namespace
}  // namespace torvenix
