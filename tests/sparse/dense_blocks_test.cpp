/*
 * Checks the dense block routines against plain loops and hand-made results, mostly on small
 * integers so that equality can be exact. The product test hands one pool to a kernel as all three
 * operands and then compares the whole pool, so a write outside the result shows up as well. The
 * Cholesky tests go from factor, solve, determinant and inverse to failing pivots and the
 * safeguards that replace them. An Array holds a matrix by columns, counted from 1, while Dense is
 * indexed by row and column from 0.
 */
#include "kx4/sparse/dense_blocks.h"

#include <cmath>
#include <limits>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::Dense;

constexpr double nan = std::numeric_limits<double>::quiet_NaN();

/// A run of columns as a full matrix, and the matrix that stands at a position of a pool.
Dense picture(int rows, int columns, creals pool, int start) {
    // Position start holds the entry in the first row and column: with rows = 3 and start = 60,
    // m[1][2] is pool(67).
    Dense m(rows, std::vector<double>(columns));
    for (int j = 0; j < columns; ++j)
        for (int i = 0; i < rows; ++i) m[i][j] = pool(start + j * rows + i);
    return m;
}

// All in one pool, for sizes with and without a path of their own. The numbers are small integers: no rounding.
TEST(DenseBlocks, Products) {
    struct Case {
        const char* name;
        decltype(&bkmtn0) kernel;
        bool transposed, transposed_run;
        int before, sign;  // Y := before Y + sign op(B) op(X)
    };
    const Case cases[] = {
        {"bkmtn0", bkmtn0, true, false, 0, 1},   {"bkmtna", bkmtna, true, false, 1, 1},
        {"bkmtns", bkmtns, true, false, 1, -1},  {"bkmtta", bkmtta, true, true, 1, 1},
        {"bkmnns", bkmnns, false, false, 1, -1}, {"bkmnnz", bkmnnz, false, false, 0, -1},
        {"bkmnna", bkmnna, false, false, 1, 1},
    };
    // The operands must not overlap: B takes at most 36 places from 3, X and Y at most 24 each
    // from 60 and 120.
    const int jb = 3, ix = 60, iy = 120, n = 4;
    for (const Case& c : cases)
        for (const auto& [m1, m3] : {std::pair(6, 6), {5, 3}, {1, 1}, {2, 0}, {0, 2}}) {
            Array<double> pool(200);
            for (int p = 1; p <= 200; ++p) pool(p) = p * 37 % 11 - 5;
            Dense b = picture(c.transposed ? m3 : m1, c.transposed ? m1 : m3, pool, jb);
            Dense x = c.transposed_run ? picture(n, m3, pool, ix) : picture(m3, n, pool, ix);
            Dense y = picture(m1, n, pool, iy);
            Array<double> expected = pool;
            for (int s = 0; s < n; ++s)
                for (int i = 0; i < m1; ++i) {
                    // With m3 = 0 the inner loop adds nothing, so a kernel with before = 0 still
                    // has to write zeros over Y, and the others must leave it as it is.
                    double sum = c.before * y[i][s];
                    for (int k = 0; k < m3; ++k)
                        sum += c.sign * (c.transposed ? b[k][i] : b[i][k]) * (c.transposed_run ? x[s][k] : x[k][s]);
                    expected(iy + s * m1 + i) = sum;
                }
            c.kernel(m1, n, m3, pool, pool, pool, jb, ix, iy);
            EXPECT_EQ(pool, expected) << c.name << ' ' << m1 << ' ' << m3;
        }
}

TEST(DenseBlocks, DiagonalsAndTransposes) {
    Array<double> a{1, 2, 3, 4, 5, 6};
    dgdset(3, 2, 9, a);
    EXPECT_EQ(a, (Array<double>{9, 2, 3, 4, 9, 6}));
    dgdadd(3, 2, 1, a);
    EXPECT_EQ(a, (Array<double>{10, 2, 3, 4, 10, 6}));
    Array<double> t(6);
    dtrnsp(3, 2, a, t);
    EXPECT_EQ(t, (Array<double>{10, 4, 2, 10, 3, 6}));
    // Order 2 within columns of length 3: positions 3 and 6, the third row, are not touched.
    dgdid(2, 7, a, 3);
    EXPECT_EQ(a, (Array<double>{7, 0, 3, 0, 7, 6}));
}

TEST(Cholesky, FactorsSolveAndInvert) {
    const int n = 5;
    // The matrix has to be symmetric, because only its upper triangle is handed over while b is
    // built from full rows.
    const Dense full = testing::dense(testing::random_matrix(n, 3, 1, true));
    Array<double> a(n * n);
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < n; ++i) a(j * n + i + 1) = i <= j ? full[i][j] : -99;  // the lower triangle is not read
    Array<double> r = a, b(n), det(2);
    int info;
    DPOFA(r, n, n, info);
    EXPECT_EQ(info, 0);
    for (int i = 1; i <= n; ++i) {
        b(i) = 0;
        for (int j = 1; j <= n; ++j) b(i) += full[i - 1][j - 1] * j;
    }
    Array<double> halves = b;
    dposl(r, n, n, b);
    for (int i = 1; i <= n; ++i) EXPECT_NEAR(b(i), i, 1e-13);
    dposlj(r, n, n, halves, first_half);
    dposlj(r, n, n, halves, second_half);
    EXPECT_EQ(halves, b);

    // Job 11 asks for determinant and inverse and overwrites the factor in r, hence the second
    // factorization below. The determinant is the product of the squared diagonal entries of the
    // factor, split into det(1) * 10^det(2).
    DPODI(r, n, n, det, 11);
    double expected = 1;
    Array<double> factor = a;
    DPOFA(factor, n, n, info);
    for (int i = 1; i <= n; ++i) expected *= factor((i - 1) * n + i) * factor((i - 1) * n + i);
    EXPECT_NEAR(det(1) * std::pow(10, det(2)) / expected, 1, 1e-13);
    EXPECT_GE(det(1), 1);
    EXPECT_LT(det(1), 10);

    TORVSI2(n, a);
    // The whole square is read here, so the inverse has to replace the -99 in the lower triangle
    // too.
    const Dense product = testing::product(full, picture(n, n, a, 1));
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) EXPECT_NEAR(product[i][j], i == j, 1e-13);
}

TEST(Cholesky, TellsTheFailingMinor) {
    // For {1, 0, 2, 3} the second pivot is 3 - 2 * 2 = -1, so info is 2. A NaN must fail as well,
    // which a plain test for "at most zero" would miss.
    const struct {
        Array<double> a;
        int n, info;
    } cases[] = {{{-1}, 1, 1}, {{1, 0, 2, 3}, 2, 2}, {{nan}, 1, 1}};
    for (const auto& c : cases) {
        Array<double> a = c.a;
        int info;
        DPOFA(a, c.n, c.n, info);
        EXPECT_EQ(info, c.info);
        const std::string report = testing::fatal_report([&] { TORVSI2(c.n, a = c.a); });
        EXPECT_NE(report.find("LINPACK DPOFA error"), std::string::npos);
    }
}

TEST(Cholesky, WithSafeguardsNeverFails) {
    const double small = std::sqrt(1e-3);
    // Take {4, 0, 6, 2} with cap 1. The first root is 2 and the entry above the diagonal 6 / 2 =
    // 3. With replace_pivot the 3 stays and the second diagonal loses 1 instead of 9; with
    // replace_block the entry itself is cut to 1. Neither cut counts in info, and mode 2 leaves
    // the matrix alone.
    const struct {
        int mode;
        double cap;
        Array<double> a, factor;
        int info;
    } cases[] = {
        {replace_pivot, 1e20, {4}, {2}, 0},
        {replace_pivot, 1e20, {-1}, {small}, 1},
        {replace_pivot, 1e20, {nan}, {small}, 1},
        {replace_pivot, 1, {4, 0, 6, 2}, {2, 0, 3, 1}, 0},      // a diagonal loses no more than the cap
        {replace_block, 1e20, {1, -7, 2, 3}, {7, 0, 0, 7}, 1},  // the largest stored entry
        {replace_block, 1e20, {0, 0, 0, 0}, {1, 0, 0, 1}, 1},   // not a zero block
        {replace_block, 1e20, {1, 0, nan, 3}, {1, 0, 0, 1}, 1},
        {replace_block, 1, {4, 0, 6, 2}, {2, 0, 1, 1}, 0},  // no entry exceeds the cap
        {2, 1, {4, 0, 6, 2}, {4, 0, 6, 2}, 0},
    };
    for (const auto& c : cases) {
        Array<double> a = c.a;
        int info;
        dpofas(a, a.size() == 1 ? 1 : 2, a.size() == 1 ? 1 : 2, c.mode, info, c.cap, 2.2e-16, 1e-3);
        EXPECT_EQ(a, c.factor);
        EXPECT_EQ(info, c.info);
    }
    Array<double> a{-1};
    dpofad(1, a);
    EXPECT_EQ(a(1), small);
}

TEST(Cholesky, WithoutRootsGivesTheMatrixBack) {
    using testing::product, testing::transposed;
    // The matrix is indefinite, with pivots 4, -3 - 0.5 * 2 = -4 and 5, so a factorization with
    // roots would stop at the second.
    const Dense a{{4, 2, -2}, {2, -3, 1}, {-2, 1, 5}};
    Array<double> f;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) f.append(a[i][j]);
    mhldlt(3, f);
    const Dense l{{1, 0, 0}, {f(2), 1, 0}, {f(3), f(6), 1}}, d{{f(1), 0, 0}, {0, f(5), 0}, {0, 0, f(9)}};
    EXPECT_LT(testing::largest_difference(product(l, product(d, transposed(l))), a), 1e-15);
}

}  // namespace
}  // namespace torvenix
