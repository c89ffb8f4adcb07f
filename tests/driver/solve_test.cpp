/*
 * Runs complete solves through expsolv, mostly by way of a Host, which holds the parameters of a
 * run and takes back x, status, iter and resnorm. Host::solve returns the size of b - A x relative
 * to b, so the reported status can be held against what x really achieves. The tests lead from
 * model grids, orderings and preconditioner types to systems without a solution, overflow, bad
 * input, the report in kx4.out and threads. In them a status of 0 means solved, 3 a limit reached,
 * and 10 or more a run that could not succeed.
 */
#include <cfenv>
#include <cmath>
#include <limits>
#include <thread>

#include "kx4/common/session.h"
#include "tests/driver/host.h"

namespace torvenix::testing {

// GoogleTest makes a new fixture for each test, so each has a temporary folder of its own.
class Solve : public ::testing::Test {
protected:
    TemporaryFolder folder_;
};

TEST_F(Solve, EveryMethodMeetsTheCriterion) {
    for (const int method : {20, 21, 22, 23, 26, 35, 45, 100})
        for (const int type : {0, 30})
            for (const double wind : {0.0, 0.9}) {
                SCOPED_TRACE(::testing::Message() << "method " << method << " type " << type << " wind " << wind);
                Host host{.method = method, .type = type};
                EXPECT_LE(host.solve(convection_2d(15, wind)), 1e-8);
                EXPECT_EQ(host.status, 0);
                EXPECT_GT(host.iter, 0);
            }
}

// The types by what they are good for: on these systems each needs fewer iterations than none at all.
TEST_F(Solve, EveryPreconditionerEarnsItsPlace) {
    const Matrix symmetric = poisson_2d(25), nonsymmetric = convection_2d(25, 0.8);
    Host none;
    none.solve(symmetric);
    // The next solve overwrites iter, so the count is saved before the host is used again.
    const int plain_symmetric = none.iter;
    none.solve(nonsymmetric);
    const int plain_nonsymmetric = none.iter;

    for (const int type : {10, 12, 20, 22, 23, 25,  26,  30,  31,  36,  40,  41,  50,  62, 75,
                           80, 81, 82, 85, 93, 111, 220, 380, 711, 712, 713, 721, 740, 820}) {
        SCOPED_TRACE(::testing::Message() << "type " << type);
        Host host{.type = type};
        if (type == 85) host.rpar = 1e-2, host.ipar = 100;  // short rows of an inverse do harm
        EXPECT_LE(host.solve(symmetric), 1e-8);
        EXPECT_EQ(host.status, 0);
        // At least a fifth of the steps must be saved: where the plain method takes 100, no more
        // than 79 are allowed.
        EXPECT_LT(host.iter, 0.8 * plain_symmetric);
        if (type >= 711 && type <= 740 && type != 721) continue;  // conjugate gradients want a symmetric matrix
        EXPECT_LE(host.solve(nonsymmetric), 1e-8);
        EXPECT_EQ(host.status, 0);
        EXPECT_LT(host.iter, 0.8 * plain_nonsymmetric);
    }
}

// Such a preconditioner is not linear: what it makes of a sum is not the sum of what it makes of the parts.
TEST_F(Solve, PreconditionersThatIterate) {
    for (const Matrix& m : {matrix({{1, 0}, {0, 3}}), poisson_2d(40)})
        for (const int method : {20, 21, 22, 23, 26, 35})
            for (const int type : {711, 712, 713, 721, 740}) {
                SCOPED_TRACE(::testing::Message() << "n " << m.n << " method " << method << " type " << type);
                Host host{.method = method, .restart = 10, .type = type};
                EXPECT_LE(host.solve(m, Array<double>(m.n, 1.0)), 1e-8);
                EXPECT_EQ(host.status, 0);
                // The residual alone would not tell enough: a method that loses its directions to
                // a changing preconditioner may still arrive, only much later.
                EXPECT_LT(host.iter, 60);
            }
}

TEST_F(Solve, OrderingsLeaveTheSolutionInTheCallersOrder) {
    const Matrix m = random_matrix(200, 4, 1);
    for (const int ordering : {-1, 0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15, 16, 17,
                               18, 19, 20, 31, 32, 33, 60, 61, 70, 71, 72, 73, 74, 75, 76, 81, 82, 100})
        for (const int type : {0, 30, 31, 36, 41, 380}) {
            SCOPED_TRACE(::testing::Message() << "ordering " << ordering << " type " << type);
            Host host{.sordcod = ordering, .type = type};
            // The matrix is random, so an x left in the order of the solver's own unknowns would
            // miss this bound.
            EXPECT_LE(host.solve(m), 1e-8);
            EXPECT_EQ(host.status, 0);
        }
}

// A block [[A, B], [B^T, 0]]: half of its diagonal is zero, as in circuits and constrained problems.
TEST_F(Solve, AZeroDiagonalNeedsANonsymmetricOrdering) {
    const Matrix a = convection_2d(6);
    const int n = a.n;
    Dense rows = dense(a);
    // The old rows are widened first; the resize below then adds zero rows that already have the
    // full width.
    for (auto& row : rows) row.resize(n + n / 2);
    rows.resize(n + n / 2, std::vector<double>(n + n / 2));
    // Each k ties two unknowns of its own: k = 0 puts 1 at column 0 and 3 at column 1, k = 1 takes
    // columns 2 and 3. No two constraints share an unknown, so they are independent.
    for (int k = 0; k < n / 2; ++k)
        for (const int column : {2 * k, 2 * k + 1}) rows[column][n + k] = rows[n + k][column] = column % 2 ? 3 : 1;
    Matrix m;
    m.n = static_cast<int>(rows.size());
    m.ia.append(1);
    for (const auto& row : rows) {
        for (int j = 0; j < m.n; ++j)
            if (row[j] != 0) {
                m.ja.append(j + 1);
                m.a.append(row[j]);
            }
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    for (const int ordering : {1, 2, 31, 32, 33, 34, 35})
        for (const int symmetric : {0, 1})
            for (const int type : {40, 380}) {
                SCOPED_TRACE(::testing::Message()
                             << "ordering " << ordering << ", " << symmetric << " type " << type);
                Host host{.method = 21, .restart = 54, .sordcod = symmetric, .nordcod = ordering, .type = type};
                EXPECT_LE(host.solve(m), 1e-8);
                EXPECT_EQ(host.status, 0);
                // The solver writes the ordering it has used back into nordcod. A request for 2
                // comes back as 1, the others unchanged.
                EXPECT_EQ(host.nordcod, ordering == 2 ? 1 : ordering);
            }
    for (const int type : {0,  10, 12, 20, 22, 23, 25, 26,  30,  31,  36,  40,  41,  50,  60,
                           62, 75, 80, 81, 82, 85, 93, 111, 220, 380, 711, 712, 713, 721, 820}) {
        SCOPED_TRACE(::testing::Message() << "type " << type);
        Host host{.method = 21, .restart = 54, .nordcod = 35, .type = type};
        EXPECT_LE(host.solve(m), 1e-8);
        EXPECT_EQ(host.status, 0);
    }
}

TEST_F(Solve, TheScreenIsSilentAtLevelZero) {
    const Matrix m = convection_2d(12);
    const ScriptedConsole console;
    for (const int type : {0,  10, 12, 20, 22, 23, 25, 26,  30,  31,  36,  40,  41,  50,  60,
                           62, 75, 80, 81, 82, 85, 93, 111, 220, 380, 711, 712, 713, 721, 740}) {
        Host host{.type = type};
        host.solve(m);
        // The transcript gathers the output of all runs so far. A plain expectation would fail
        // again for every later type, so the test stops at the first one that prints.
        ASSERT_EQ(console.transcript(), "") << "type " << type;
    }
    for (const int ordering : {1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15, 16, 18,
                               19, 20, 31, 32, 33, 60, 61, 70, 71, 72, 73, 74, 75, 76, 81, 82}) {
        Host host{.sordcod = ordering, .nordcod = 35};
        host.solve(m);
        ASSERT_EQ(console.transcript(), "") << "ordering " << ordering;
    }
}

TEST_F(Solve, MissingDiagonalsRepeatedColumnsAndUnsortedRows) {
    Matrix m;  // [[2, 1, 0], [1, 0, 1], [0, 1, 3]] with 2 = 0.5 + 1.5
    m.n = 3;
    m.ia = {1, 4, 6, 8};
    m.ja = {2, 1, 1, 3, 1, 3, 2};
    m.a = {1, 0.5, 1.5, 1, 1, 3, 1};
    for (const int type : {0, 380}) {
        Host host{.method = 21, .type = type};
        // The right side holds the row sums 2 + 1, 1 + 1 and 1 + 3, so x is 1 everywhere. Row 1
        // has column 1 twice, and row 2 stores no diagonal.
        EXPECT_LE(host.solve(m, {3, 2, 4}), 1e-8);
        EXPECT_EQ(host.status, 0);
        for (int i = 1; i <= 3; ++i) EXPECT_NEAR(host.x(i), 1, 1e-7);
    }
}

TEST_F(Solve, TheStatusIsNeverBetterThanTheTruth) {
    const Matrix poisson = poisson_2d(20);
    Host few{.method = 21, .maxit = 5};
    few.solve(poisson);
    EXPECT_EQ(few.status, 3);

    // None of these has a solution for (1, -1). The first asks for 0 = -1, the second needs a
    // right side whose second entry is twice the first, and the third wants one unknown to be both
    // 1 and -1.
    for (const Matrix& singular : {matrix({{1, 0}, {0, 0}}), matrix({{1, 2}, {2, 4}}), matrix({{0, 1}, {0, 1}})})
        for (const int method : {20, 21, 22, 23, 26, 35, 45})
            for (const int ordering : {0, 35})
                for (const int type : {0, 30, 31, 40, 41, 60, 62, 75, 80, 81, 82, 85, 111, 380}) {
                    SCOPED_TRACE(::testing::Message()
                                 << "method " << method << " ordering " << ordering << " type " << type);
                    Host host{.method = method, .nordcod = ordering, .type = type};
                    host.solve(singular, {1, -1});
                    EXPECT_NE(host.status, 0);
                }

    Host exact{.rtol = 0};  // no iteration can do better than rounding
    EXPECT_LE(exact.solve(poisson), 1e-14);
}

/// A beam on two supports, the square of the string -1 2 -1.
Matrix beam(int n) {
    Matrix m{n, {1}, {}, {}};
    for (int i = 1; i <= n; ++i) {
        for (int j = std::max(i - 2, 1); j <= std::min(i + 2, n); ++j) {
            m.ja.append(j);
            // A row of the square reads 1 -4 6 -4 1. The diagonal is 2 * 2 plus 1 for each
            // neighbour, so the end rows, with one neighbour, have 5.
            m.a.append(std::abs(i - j) == 2 ? 1 : i != j ? -4 : i == 1 || i == n ? 5 : 6);
        }
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

// Applies the known inverse of the string matrix, whose entry is min(i, j) * (n + 1 - max(i, j)) /
// (n + 1). For n = 2 this gives 2/3 on the diagonal and 1/3 beside it. Every term is positive for
// a positive load, so nothing cancels. Two applications solve the beam.
Array<double> solve_string(const Array<double>& load) {
    const int n = static_cast<int>(load.size());
    Array<double> x(n, 0.0);
    for (int i = 1; i <= n; ++i)
        for (int j = 1; j <= n; ++j) x(i) += std::min(i, j) * (n + 1.0 - std::max(i, j)) / (n + 1) * load(j);
    return x;
}

// A long beam bends so much, and a row can be so much larger than the others, that rounding in x alone leaves a
// residual far above the tolerance.
TEST_F(Solve, TheBestXThereIsCountsAsSolved) {
    Array<double> weight(600), load(900), even_load(900);
    // The weights run from 1 to 7. They must be positive for the reference solution to be free of
    // cancellation.
    for (int i = 1; i <= 600; ++i) weight(i) = 1 + i % 7;
    const Matrix even = poisson_2d(30);
    Matrix uneven = even;
    for (int i = 1; i <= even.n; ++i) {
        // The product is taken before the remainder, so the exponents lie between 0 and 33; i = 1
        // gives 128. Powers of two scale a row without any rounding.
        const double factor = std::ldexp(1.0, 7 * i % 34);
        load(i) = i * 7919 % 1000 / 500.0 - 1;
        // Row i of the uneven matrix and its load are both factor times those of the even system,
        // so the two share one solution. The even one can be solved accurately and serves as the
        // reference.
        even_load(i) = load(i) / factor;
        for (int p = uneven.ia(i); p < uneven.ia(i + 1); ++p) uneven.a(p) *= factor;
    }
    Host of_even{.type = 380, .rtol = 1e-14};
    of_even.solve(even, even_load);

    const struct {
        Matrix m;
        Array<double> b, x;
    } cases[] = {{beam(600), weight, solve_string(solve_string(weight))}, {uneven, load, of_even.x}};
    for (const auto& c : cases)
        for (const int method : {20, 21, 26, 35, 45})
            for (const int type : {40, 380}) {
                SCOPED_TRACE(::testing::Message() << "n " << c.m.n << " method " << method << " type " << type);
                Host host{.method = method, .type = type, .rpar = 1e-6, .ipar = 200, .rtol = 1e-12};
                // The residual must stay far above the rtol of 1e-12 and the status must still be
                // 0. The comparison with the reference x below shows that this status is earned.
                EXPECT_GT(host.solve(c.m, c.b), 2e-8);
                EXPECT_EQ(host.status, 0);
                double largest = 0, error = 0;
                for (int i = 1; i <= c.m.n; ++i) {
                    largest = std::max(largest, std::abs(c.x(i)));
                    error = std::max(error, std::abs(host.x(i) - c.x(i)));
                }
                EXPECT_LE(error, 1e-9 * largest);
            }
}

// The shadow residual has one entry then, so a product with it can become exactly 0 on the way.
TEST_F(Solve, APointSourceIsSolvedAfterABreakdown) {
    // The grids have odd sides, so this is the middle point: for k = 5 it is 25 / 2 + 1 = 13.
    const auto source = [](int k) {
        Array<double> b(k * k, 0.0);
        b(k * k / 2 + 1) = 1;
        return b;
    };
    for (const int k : {5, 11, 15, 31})
        for (const int method : {35, 45}) {
            SCOPED_TRACE(::testing::Message() << "grid " << k << " method " << method);
            Host host{.method = method, .sordcod = 1, .nordcod = 35, .type = 30, .rtol = 1e-12};
            EXPECT_LE(host.solve(poisson_2d(k), source(k)), 1e-12);
            EXPECT_EQ(host.status, 0);
        }
    // A new run after a breakdown must not start its count from zero. With maxit at 10, the total
    // may pass the limit by one step at most.
    Host few{.method = 35, .maxit = 10, .sordcod = 1, .nordcod = 35, .type = 30, .rtol = 1e-12};
    few.solve(poisson_2d(31), source(31));
    EXPECT_EQ(few.status, 3);  // the limits hold for all runs together
    EXPECT_LE(few.iter, 11);
}

// x grows until b - A x cancels in working precision. The norm can be no less than the distance of b from the
// range.
TEST_F(Solve, ASystemWithoutASolutionIsNotSolved) {
    // Scales the coupling between neighbouring numbers by along and then makes each diagonal the
    // negated sum of the rest of its row. The scaling has to come before the sum, or the rows
    // would no longer add up to 0. A constant x is then mapped to 0, and a right side is in the
    // range only if its entries add up to 0.
    const auto free_grid = [](double along) {  // nothing holds it: its rows add up to 0, but for rounding
        Matrix m = poisson_2d(20);
        for (int i = 1; i <= m.n; ++i) {
            double sum = 0;
            int diagonal = 0;
            for (int p = m.ia(i); p < m.ia(i + 1); ++p) {
                if (std::abs(m.ja(p) - i) == 1) m.a(p) *= along;
                if (m.ja(p) == i) diagonal = p;
                else sum -= m.a(p);
            }
            m.a(diagonal) = sum;
        }
        return m;
    };
    // The 1 and the -1 cancel, and the other 398 entries add up to 0.00199. Divided by the root of
    // 400 that is a distance of 0.0000995 from the range, just above the 0.99e-4 expected below.
    Array<double> nearly_balanced(400, 5e-6);
    nearly_balanced(150) = 1, nearly_balanced(290) = -1;

    const struct {
        Matrix m;
        Array<double> b;
        double distance;
    } cases[] = {
        {matrix({{1, 3}, {3, 9}}), {0, 1}, 0.316},
        {matrix({{1e12, 3e12}, {3e12, 9e12}}), {0, 1}, 0.316},
        {matrix({{-1, 2, 3}, {2, -2, 2}, {-3, 4, 1}}), {2, 1, 2}, 0.577},
        {matrix({{-40, -10, -10}, {0.02, 0, 0.2}, {-0.01, 0, -0.1}}), {3e6, 1000, -1000}, 447},
        {matrix({{0, 0.01, -50}, {0, -0.02, 100}, {1, 0, 30}}), {200, -399.999, -1}, 4.4e-4},
        {matrix({{-0.003, -0.003, -1}, {0.1, 0, 0}, {0, 0, 0}}), {-50, 30, 1e-4}, 0.99e-4},
        {free_grid(1), nearly_balanced, 0.99e-4},
        {free_grid(1e-3), nearly_balanced, 0},  // rounding gives it a solution, of the size 1e12
    };
    for (const auto& c : cases)
        for (const int method : {20, 21, 26, 35, 45})
            for (const int type : {30, 40, 75, 380}) {
                SCOPED_TRACE(::testing::Message() << "n " << c.m.n << " method " << method << " type " << type);
                Host host{.method = method, .type = type, .rpar = 1e-6, .ipar = 200};
                host.solve(c.m, c.b);
                EXPECT_NE(host.status, 0);
                // resnorm is an absolute norm, so it can be compared with the distance directly. A
                // smaller value would be one that no x can have.
                EXPECT_GE(host.resnorm, c.distance);
            }
}

// Corrections follow a run that has broken down or believes it is there, and each could go on up to the limit.
TEST_F(Solve, ASystemWithoutASolutionEndsLongBeforeTheLimit) {
    // Each point has 4 on the diagonal and -1 for its four neighbours, with the grid closed to a
    // ring both ways. The step k - 1 goes one back modulo k: from j = 0 with k = 10 it leads to 9.
    // All rows add up to 0, so a point source has no solution.
    const auto periodic_grid = [](int k) {
        Matrix m{k * k, {1}, {}, {}};
        for (int i = 0; i < k; ++i)
            for (int j = 0; j < k; ++j) {
                m.ja.append(i * k + j + 1), m.a.append(4);
                for (const int step : {1, k - 1}) {
                    m.ja.append(i * k + (j + step) % k + 1), m.a.append(-1);
                    m.ja.append((i + step) % k * k + j + 1), m.a.append(-1);
                }
                m.ia.append(static_cast<int>(m.ja.size()) + 1);
            }
        return m;
    };
    Matrix empty_column = poisson_2d(6);
    // The entries become zero but stay in the structure. No row then depends on unknown 15, which
    // makes the matrix singular.
    for (int p = 1; p <= empty_column.a.size(); ++p)
        if (empty_column.ja(p) == 15) empty_column.a(p) = 0;

    const struct {
        Matrix m;
        int method, type;
    } cases[] = {{periodic_grid(10), 35, 0}, {periodic_grid(15), 26, 0}, {empty_column, 45, 30}};
    for (const auto& c : cases) {
        SCOPED_TRACE(::testing::Message() << "n " << c.m.n << " method " << c.method);
        Array<double> source(c.m.n, 0.0);
        source(c.m.n / 2 + 1) = 1;
        Host host{.method = c.method, .maxit = 1000000, .type = c.type};
        host.solve(c.m, source);
        EXPECT_GE(host.status, 10);
        // The limit of a million steps must not be what ends the run; it has to notice by itself
        // that it makes no progress.
        EXPECT_LT(host.iter, 1000);
    }
}

// The hub of a circuit, with a leak to the ground. Its row rounds far more than a short one would.
TEST_F(Solve, ALongRowHidesNoResidual) {
    constexpr int n = 10000;
    for (const auto& [leak, rtol] : {std::pair{1e-3, 1e-8}, {1.0, 1e-11}}) {
        Matrix m{n, {1}, {}, {}};
        // Every short row ties one unknown to the hub n and holds two entries, so row i + 1 starts
        // at 2 * i + 1. The hub row adds n more, which makes 3 * n - 2 entries in all, the last
        // being its diagonal.
        for (int i = 1; i < n; ++i) {
            m.ja.append(i), m.a.append(0.1);
            m.ja.append(n), m.a.append(-0.1);
            m.ia.append(2 * i + 1);
        }
        for (int j = 1; j <= n; ++j) m.ja.append(j), m.a.append(j < n ? -0.1 : 0.1 * (n - 1) + leak);
        m.ia.append(3 * n - 1);
        Array<double> b(n, 0.0);
        b(n) = 1;
        for (const int type : {30, 380}) {
            SCOPED_TRACE(::testing::Message() << "leak " << leak << " type " << type);
            Host host{.method = 21, .type = type, .rtol = rtol};
            host.solve(m, b);
            // The residual of the hub row, rearranged so that its large terms cancel before they
            // are multiplied. With a leak of 1e-3 all unknowns are near 1000 and the diagonal is
            // near 1000 too, so the plain sum would subtract numbers near 1e6 and drown the
            // tolerance in rounding. What remains is the leak times x(n) and the small differences
            // to the hub.
            long double left = 1 - (m.a(3 * n - 2) - (n - 1) * static_cast<long double>(0.1)) * host.x(n);
            for (int j = 1; j < n; ++j) left += 0.1 * (host.x(j) - host.x(n));
            EXPECT_EQ(host.status, 0);
            EXPECT_LE(std::abs(left), rtol);
        }
    }
}

TEST_F(Solve, AnAllowanceThatOverflowsAllowsNothing) {
    // The square of 1e300 is far beyond the largest double, about 1.8e308. A tolerance that had
    // become infinite would accept whatever x came first, while five steps with a restart of 1
    // cannot reach 1e-14.
    for (const Array<double>& b : {Array<double>{1e300, 9e299}, Array<double>{1e308, 9e307}}) {
        Host host{.method = 21, .restart = 1, .maxit = 5, .rtol = 1e-14};
        host.solve(matrix({{4, 3}, {3, 4}}), b);
        EXPECT_EQ(host.status, 3) << b(1);
    }
}

TEST_F(Solve, ANormThatOverflowsMeetsNothing) {
    for (const int method : {20, 21, 26, 35, 45})
        for (const int type : {0, 380}) {
            Host host{.method = method, .type = type};
            // The norm of this b is about 2.1e308 and does not fit into a double, even if it is
            // computed without squaring the entries. The two equal rows also ask for different
            // sums, so there is no solution to find.
            host.solve(matrix({{1, 1}, {1, 1}}), {1.5e308, -1.5e308});
            EXPECT_EQ(host.status, 10) << "method " << method << " type " << type;
        }
}

TEST_F(Solve, BAndXMayOverlap) {
    const Matrix m = matrix({{4, 1}, {1, 3}});
    for (const int shift : {-1, 0, 1}) {
        // The solver writes over this array, so it is made anew for each shift. With a shift of
        // -1, x(2) lies on b(1); with 1, x(1) lies on b(2). b must therefore have been read in
        // full before x is written.
        double both[] = {0, 6, 7, 0}, *const b = both + 1, *const x = b + shift, norm;
        int nordcod = 0, iter, status;
        expsolv(2, m.ia.data(), m.ja.data(), m.a.data(), b, x, 21, 5, 10, 0, nordcod, 0, 0, 0, 1e-12, 0, 0, 0, iter,
                norm, status);
        EXPECT_EQ(status, 0);
        EXPECT_NEAR(x[0], 1, 1e-10) << shift;
        EXPECT_NEAR(x[1], 2, 1e-10) << shift;
    }
}

TEST_F(Solve, AHostMayTrapFloatingPointExceptions) {
    constexpr int traps = FE_INVALID | FE_DIVBYZERO | FE_OVERFLOW;
    for (const auto& [m, type] : {std::pair{matrix({{1, 0}, {0, 1}}), 81}, {matrix({{1, 1}, {1, 1}}), 0}}) {
        double b[] = {1, 2}, x[2], norm;
        int nordcod = 0, iter, status;
        // Old flags are cleared before the traps are set, so that what is read after the call
        // comes from the solver.
        std::feclearexcept(FE_ALL_EXCEPT);
        feenableexcept(traps);
        expsolv(2, m.ia.data(), m.ja.data(), m.a.data(), b, x, 21, 5, 10, 0, nordcod, type, 1e-3, 5, 1e-8, 0, 0, 0,
                iter, norm, status);
        // The flags are read before anything else can raise one. They must all be down, even the
        // one for inexact results, so the solver has to give back the floating-point state it
        // found.
        const int raised = std::fetestexcept(FE_ALL_EXCEPT);
        // fedisableexcept returns the traps that were enabled, which shows that the solver left
        // the host's traps in place.
        EXPECT_EQ(fedisableexcept(traps), traps);
        EXPECT_EQ(raised, 0);
        EXPECT_EQ(status == 0, type == 81);
    }
}

TEST_F(Solve, TheInnerIterationHasTimeToUseItsFactor) {
    Host host{.method = 21, .type = 740};
    // Steps are counted here and not seconds, so the result does not depend on the speed of the
    // machine.
    host.solve(poisson_2d(100));
    EXPECT_LT(host.iter, 31);  // 36 with the ten steps of the other inner iterations
}

// Whatever ends a run: a limit, a breakdown, a singular matrix, zeros where a preconditioner divides.
TEST_F(Solve, TheNormIsThatOfX) {
    // weak gets a diagonal a hundred times smaller, and gap gets a zero as its first stored value,
    // so that factors and scalings run into small or zero divisors.
    Matrix weak = random_matrix(60, 4, 2), gap = poisson_2d(6);
    for (int i = 1; i <= weak.n; ++i)
        for (int k = weak.ia(i); k < weak.ia(i + 1); ++k)
            if (weak.ja(k) == i) weak.a(k) *= 0.01;
    gap.a(1) = 0;
    for (const Matrix& m : {poisson_2d(20), weak, gap, matrix({{1, 1}, {1, 1}})})
        for (const int method : {20, 21, 22, 23, 26, 35, 45, 100})
            for (const int type : {0, 12, 40, 380, 711})
                for (const double rtol : {0.0, 1e-8}) {
                    SCOPED_TRACE(::testing::Message()
                                 << "n " << m.n << " method " << method << " type " << type << " rtol " << rtol);
                    Host host{.method = method, .maxit = 7, .sordcod = 1, .type = type, .rtol = rtol};
                    Array<double> b(m.n, 1.0);
                    b(1) = 2;
                    // With x = 0 the residual is the norm of b, which turns the relative size
                    // returned by solve into an absolute one that can be compared with resnorm.
                    const double size = host.solve(m, b) * residual(m, Array<double>(m.n, 0.0), b);
                    EXPECT_NEAR(host.resnorm, size, 1e-6 * size + 1e-12);
                    // b has n - 1 ones and a 2, so its norm is the root of n - 1 + 4 = n + 3. A
                    // norm within the tolerance must be reported as solved, even if the run ended
                    // for another reason.
                    if (host.resnorm <= rtol * std::sqrt(m.n + 3)) { EXPECT_EQ(host.status, 0); }
                }
}

TEST_F(Solve, NothingOnTheRightNeedsNoFactors) {
    const Matrix singular = matrix({{1, 1}, {1, 1}});
    for (const int method : {20, 21, 26, 35, 45})
        for (const int type : {0, 12, 380}) {
            Host host{.method = method, .type = type};
            // x = 0 solves this exactly, though the matrix is singular and its factors would break
            // down. The zeros are expected to be exact.
            host.solve(singular, {0, 0});
            EXPECT_EQ(host.x, (Array<double>{0, 0}));
            EXPECT_EQ(host.status, 0) << "method " << method << " type " << type;
        }
}

TEST_F(Solve, ValuesThatAreNotFinite) {
    for (const double value : {std::numeric_limits<double>::quiet_NaN(), std::numeric_limits<double>::infinity()})
        for (const int type : {0, 30, 380}) {
            Matrix m = poisson_2d(4);
            Host host{.type = type};
            Array<double> b(m.n, 1.0);
            b(3) = value;
            host.solve(m, b);
            EXPECT_EQ(host.status, 10);
            m.a(5) = value;
            // b is made of ones again, so the value in the matrix is now the only one that is not
            // finite.
            host.solve(m, Array<double>(m.n, 1.0));
            EXPECT_EQ(host.status, 10);
        }
}

TEST_F(Solve, SmallSystems) {
    const Matrix one = matrix({{4}});
    for (const int method : {20, 21, 26, 35, 45})
        for (const int type : {0,  10, 20, 22, 23, 25, 26,  30,  36,  40,  41,  50, 60,
                               62, 75, 80, 81, 82, 85, 111, 220, 380, 711, 721, 740}) {
            SCOPED_TRACE(::testing::Message() << "method " << method << " type " << type);
            // A restart of 0 and an ipar of 0 leave no room for any step or entry if taken
            // literally, yet 4 x = 8 has to be solved. The same host is then used again with a
            // zero right side.
            Host host{.method = method, .restart = 0, .type = type, .ipar = 0};
            host.solve(one, {8});
            EXPECT_DOUBLE_EQ(host.x(1), 2);
            EXPECT_EQ(host.status, 0);  // BiCGStab is there after half a step
            host.solve(one, {0});
            EXPECT_EQ(host.x(1), 0);
            EXPECT_EQ(host.status, 0);
        }
    Host nothing;
    nothing.solve(Matrix{});
    EXPECT_EQ(nothing.status, 0);
    EXPECT_EQ(nothing.iter, 0);
}

TEST_F(Solve, ParametersOutOfRangeAreBroughtIn) {
    const Matrix m = random_matrix(30, 3, 5);
    for (const int type : {20, 36, 40, 41, 721, 740})
        for (const int ipar : {-5, 2000000000}) {
            SCOPED_TRACE(::testing::Message() << "type " << type << " ipar " << ipar);
            // The system has 30 unknowns, so the restart and the larger ipar go far beyond its
            // size, while -5 and an rpar of -1 lie below any count or threshold. The solve must
            // reach its tolerance all the same.
            Host host{.method = 21, .restart = 1000000, .type = type, .rpar = -1, .ipar = ipar};
            EXPECT_LE(host.solve(m), 1e-8);
            host.restart = -3;
            host.method = 26;
            EXPECT_LE(host.solve(m), 1e-8);
        }
}

TEST_F(Solve, RefusesWhatIsNotAMatrix) {
    struct {
        const char* expected;
        int n;
        Array<int> ia, ja;
    } const cases[] = {
        {"1001", 2, {1, 2, 3}, {1, 3}}, {"1001", 2, {1, 2, 3}, {0, 1}}, {"2001", 2, {0, 1, 2}, {1, 2}},
        {"2001", 2, {1, 3, 2}, {1, 2}}, {"2001", -1, {1}, {1}},
    };
    const Array<double> a{1, 1};
    for (const auto& c : cases) {
        Array<double> b{5, 5}, x{6, 6};
        int nordcod = 0, iter, status;
        double norm;
        const std::string report = fatal_report([&] {
            expsolv(c.n, c.ia.data(), c.ja.data(), a.data(), b.data(), x.data(), 35, 0, 10, 0, nordcod, 0, 0, 0,
                    1e-8, 0, 0, 0, iter, norm, status);
        });
        EXPECT_NE(report.find(c.expected), std::string::npos) << report;
        EXPECT_NE(file_text("kx4.out").find(c.expected), std::string::npos);
        // The input is refused before anything is written, so both arrays of the caller keep their
        // values.
        EXPECT_EQ(b, (Array<double>{5, 5}));
        EXPECT_EQ(x, (Array<double>{6, 6}));
    }
}

TEST_F(Solve, UnknownChoicesEndTheRun) {
    const Matrix m = poisson_2d(3);
    Host type{.type = 61}, method{.method = 55};
    EXPECT_NE(fatal_report([&] { type.solve(m); }).find("unknown preconditioner type"), std::string::npos);
    EXPECT_NE(fatal_report([&] { method.solve(m); }).find("arguments missing or invalid"), std::string::npos);
    Host after;  // a session that ended so can be used again
    EXPECT_LE(after.solve(m), 1e-8);
}

TEST_F(Solve, NoIterationLeavesXAlone) {
    Host host{.method = 0};
    host.solve(poisson_2d(3), Array<double>(9, 2.0));
    // The -7 is what stood in x before the call. The norm is still that for x = 0: nine entries of
    // 2 give sqrt(36) = 6.
    EXPECT_EQ(host.x, Array<double>(9, -7.0));
    EXPECT_EQ(host.iter, 0);
    EXPECT_EQ(host.status, 3);
    EXPECT_EQ(host.resnorm, 6);
}

TEST_F(Solve, TheReportTellsWhatHappened) {
    Host host{.sordcod = 1, .type = 30, .filelev = 1};
    ScriptedConsole console;
    host.solve(poisson_2d(4));
    const std::string report = file_text("kx4.out");
    size_t from = 0;
    for (const char* line :
         {" number of missing entries:      0", "  nonsymmetric ordering time: ", " input symmetric ordering:  mmd",
          " **********  Preconditioning **********", " ilu(0) preconditioner", " matrix format transformation",
          "  ************ residual norms ************", " bicgstab", " reseni",
          " accelerator's time:", " **** iterative method stopping info ****"}) {
        // Each search starts where the last line was found, so the order of the lines is checked
        // too. A missing line leaves the start where it is, and the ones after it can still be
        // found.
        const size_t found = report.find(line, from);
        EXPECT_NE(found, std::string::npos) << line << "\n" << report;
        if (found != std::string::npos) from = found;
    }

    Host silent{.type = 30};
    silent.solve(poisson_2d(4));
    // No timings may appear now. The first run did write some, so this holds only if every run
    // starts the file anew.
    const std::string rest = file_text("kx4.out");
    EXPECT_EQ(rest.find("time"), std::string::npos) << rest;
    EXPECT_NE(rest.find("reseni"), std::string::npos);

    // A direct factorisation has to name the singular matrix in the report and must not say so of
    // the regular one.
    for (const auto& [m, singular] : {std::pair{poisson_2d(4), false}, {matrix({{1, 1}, {1, 1}}), true}}) {
        Host direct{.type = 380};
        direct.solve(m);
        EXPECT_EQ(file_text("kx4.out").find("the matrix is singular") != std::string::npos, singular);
    }
}

TEST_F(Solve, HostsWithThreadsTakeTurns) {
    const Matrix m = poisson_2d(12);
    std::vector<double> left(4);
    {
        // The threads are joined at the end of this block, before the results are read below. Each
        // one writes to its own element of left, and the vector is not resized meanwhile.
        std::vector<std::jthread> threads;
        for (double& mine : left)
            threads.emplace_back([&m, &mine] {
                Host host{.type = 30};
                for (int k = 0; k < 5; ++k) mine = std::max(mine, host.solve(m));
            });
    }
    for (const double mine : left) EXPECT_LE(mine, 1e-8);
}

}  // namespace torvenix::testing
