/*
 * Runs spgminv from the identity and measures the Frobenius norm of A X - I. X is stored in blocks
 * of lfil places per column, of which the first cnt(j) are in use. Solver holds the settings as
 * well as the result: error calls run, which resets cnt, ind and val, and then reads X from them,
 * so they describe the latest run.
 */
#include "kx4/inverse/sparse_iterations.h"

#include "tests/inverse/inverses.h"

namespace torvenix::testing {
namespace {

struct Solver {
    int variant = spg_minimal_residuals, lfil = 5, sweeps = 1, steps = 3, own = 0;
    double drop = 0;
    Array<int> cnt = {}, ind = {};
    Array<double> val = {};

    /// Approximate inverse of m from the identity on.
    int run(const Matrix& m) {
        const Matrix a = other_way(m);
        const int n = m.n;
        cnt = Array<int>(n, 1);
        ind = Array<int>(n * lfil, 0);
        val = Array<double>(n * lfil, 0.0);
        Array<int> ptr(n + 1), row(n);
        const Array<double> one(n, 1.0);
        for (int j = 1; j <= n; ++j) {
            // The block of column j starts at (j - 1) * lfil + 1, so with lfil = 5 column 3 starts
            // at 11. ptr, row and one hold the identity a second time, in compressed columns of
            // one entry each, which is why ptr(j) is j.
            ptr(j) = row(j) = ind((j - 1) * lfil + 1) = j;
            val((j - 1) * lfil + 1) = 1;
        }
        ptr(n + 1) = n + 1;
        return spgminv(n, n, a.ia, a.ja, a.a, cnt, ind, val, ptr, row, one, lfil, drop, sweeps, steps, variant,
                       own);
    }
    /// Norm of A X - I.
    double error(const Matrix& m) {
        EXPECT_EQ(run(m), 0);
        Dense x(m.n, std::vector<double>(m.n));
        for (int j = 1; j <= m.n; ++j)
            for (int k = 1; k <= cnt(j); ++k) x[ind((j - 1) * lfil + k) - 1][j - 1] = val((j - 1) * lfil + k);
        const Dense r = defect(dense(m), x);
        double square = 0;
        for (int j = 0; j < m.n; ++j) square += column_norm(r, j) * column_norm(r, j);
        return std::sqrt(square);
    }
};

TEST(SparseIterations, WithoutLimitsTheyFindTheInverse) {
    // The matrix has 16 rows, so lfil = 16 leaves room for full columns and only the number of
    // steps limits the result.
    const Matrix m = convection_2d(4);
    EXPECT_LT((Solver{.variant = spg_gmres, .lfil = 16, .steps = 16}.error(m)), 1e-5);
    EXPECT_LT((Solver{.variant = spg_gmres, .lfil = 16, .sweeps = 2, .steps = 16}.error(m)), 1e-10);
    EXPECT_LT((Solver{.variant = spg_minimal_residuals, .lfil = 16, .sweeps = 10, .steps = 10}.error(m)), 1e-8);
    EXPECT_LT((Solver{.variant = spg_growing_pattern, .lfil = 16, .sweeps = 20, .steps = 20}.error(m)), 1e-8);
    // X as its own preconditioner converges quadratically.
    EXPECT_LT((Solver{.variant = spg_minimal_residuals, .lfil = 16, .sweeps = 6, .steps = 2, .own = 1}.error(m)),
              1e-8);
}

TEST(SparseIterations, KeepToTheLengthOfAColumn) {
    const Matrix m = convection_2d(5);
    // Without steps X stays the identity, so this is the error that the variants have to improve
    // on.
    const double start = Solver{.steps = 0}.error(m);
    for (const int variant : {spg_gmres, spg_minimal_residuals, spg_growing_pattern})
        for (const int own : {0, 1})
            for (const int lfil : {1, 4}) {
                SCOPED_TRACE(::testing::Message() << "variant " << variant << " own " << own << " lfil " << lfil);
                Solver solver{.variant = variant, .lfil = lfil, .sweeps = 3, .own = own};
                // This has to come before the check of the counts, because error runs the solver
                // that fills cnt.
                EXPECT_LT(solver.error(m), 0.6 * start);
                for (const int count : solver.cnt) EXPECT_LE(count, lfil);
            }
    Solver growing{.variant = spg_growing_pattern, .steps = 2};
    growing.run(m);
    for (const int count : growing.cnt) EXPECT_EQ(count, 3);  // the identity, and one place a step
    // A drop of 1.1 empties each column, even of the entry it started with.
    Solver dropping{.steps = 1, .drop = 1.1};
    dropping.run(m);
    EXPECT_EQ(dropping.cnt, Array<int>(m.n, 0));
}

TEST(SparseIterations, Limits) {
    const Matrix m = convection_2d(3);
    Solver none{.variant = 3};
    EXPECT_EQ(none.run(m), -2);
    for (const int variant : {spg_gmres, spg_minimal_residuals, spg_growing_pattern}) {
        Solver idle{.variant = variant, .steps = 0};
        EXPECT_EQ(idle.run(m), 0);
        EXPECT_EQ(idle.val(1), 1);
        Solver exact{.variant = variant};  // nothing to improve
        EXPECT_EQ(exact.error(matrix({{1, 0}, {0, 1}})), 0);
        Solver hopeless{.variant = variant};
        // In the first matrix column 1 is 0, so A r vanishes for it and a step would divide by 0.
        // In the second A r is near 1e266, and its square overflows a double. The status is left
        // open, but no infinity or NaN may reach X.
        for (const Matrix& bad : {matrix({{0, 1}, {0, 0}}), matrix({{1e133, 0}, {1e133, 1}})}) {
            hopeless.run(bad);
            for (const double value : hopeless.val) EXPECT_TRUE(std::isfinite(value)) << variant;
        }
    }
    // 50 steps are the most that spg_gmres accepts, and they must do no harm where the matrix has
    // only 9 rows.
    Solver most{.variant = spg_gmres, .steps = 50};
    EXPECT_EQ(most.run(m), 0);
    for (const int steps : {51, 50000}) {
        Solver more{.variant = spg_gmres, .steps = steps};
        EXPECT_EQ(fatal_report([&] { more.run(m); }), " spgmres: im .gt. 50, im = " + std::to_string(steps) + "\n");
    }
}

}  // namespace
}  // namespace torvenix::testing
