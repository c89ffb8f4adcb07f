/*
 * Checks approximate inverses that are fitted column by column in least squares. Each test hands a
 * matrix by columns to lsai_of, which calls lsai and returns M by columns with the sizes and the
 * status. The results are then held against the condition for a least residual, a full pattern, or
 * entries worked out by hand.
 */
#include "kx4/inverse/least_squares.h"

#include "tests/inverse/inverses.h"

namespace torvenix::testing {
namespace {

struct Inverse {
    Matrix by_columns;
    // info starts at 7, so the 0 expected after the call must have been written by lsai.
    int data_size = 0, dense_size = 0, info = 7;
};
/// A is given by columns; without a pattern its own is taken.
Inverse lsai_of(const Matrix& a, double drop_tolerance = 0, Array<int> patptr = {}, Array<int> patind = {}) {
    Inverse m;
    m.by_columns.n = a.n;
    const int selector = patptr.empty() ? 0 : 1;
    // For a given pattern lsaiws measures dense_size, so it has to run before lsai, which leaves
    // patptr and patind empty.
    if (selector != 0) m.dense_size = lsaiws(a.n, a.ia, a.ja, patptr, patind);
    lsai(a.n, a.ia, a.ja, a.a, patptr, patind, m.by_columns.ia, m.by_columns.ja, m.by_columns.a, m.data_size,
         m.dense_size, selector, drop_tolerance, m.info);
    EXPECT_EQ(m.info, 0);
    EXPECT_TRUE(patptr.empty() && patind.empty());
    return m;
}
Array<int> full_pattern(int n) {
    Array<int> ind(n * n);
    for (int k = 1; k <= n * n; ++k) ind(k) = (k - 1) % n + 1;
    return ind;
}

TEST(LeastSquaresInverse, IsTheBestOnThePatternOfTheMatrix) {
    for (const Matrix& m : {convection_2d(6), random_matrix(40, 3, 5)}) {
        const Matrix inverse = lsai_of(other_way(m)).by_columns;
        EXPECT_EQ(inverse.ia, other_way(m).ia);
        expect_best_on_pattern(dense(m), inverse);
    }
}

TEST(LeastSquaresInverse, WithAFullPatternItIsTheInverse) {
    const Matrix m = random_matrix(4, 2, 2);
    const Inverse inverse = lsai_of(other_way(m), 0, {1, 5, 9, 13, 17}, full_pattern(4));
    const Dense r = defect(dense(m), transposed(dense(inverse.by_columns)));
    for (int j = 0; j < 4; ++j) EXPECT_LT(column_norm(r, j), 1e-14);
    EXPECT_EQ(inverse.dense_size, 16);
}

TEST(LeastSquaresInverse, SmallEntriesOffTheDiagonalAreDropped) {
    // Read by columns, so A has its 1 in row 3 of column 2, and the inverse has -1 / (4 * 8) =
    // -1/32 there. A tolerance of 0.2 drops that entry, while the diagonal 1/8 stays although it
    // is below 0.2 too.
    const Matrix by_columns = matrix({{2, 0, 0}, {0, 4, 1}, {0, 0, 8}});
    const Inverse all = lsai_of(by_columns), some = lsai_of(by_columns, 0.2);
    EXPECT_EQ(all.by_columns.ia, (Array<int>{1, 2, 4, 5}));
    EXPECT_NEAR(all.by_columns.a(3), -1.0 / 32, 1e-16);
    EXPECT_EQ(all.data_size, 10000000);
    EXPECT_EQ(some.by_columns.ia, (Array<int>{1, 2, 3, 4}));
    EXPECT_NEAR(some.by_columns.a(3), 0.125, 1e-16);
}

// Columns without their own row, without entries, and equal ones: zeros, never infinities.
TEST(LeastSquaresInverse, DegenerateColumns) {
    Matrix a;
    a.n = 4;
    a.ia = {1, 2, 2, 4, 6};
    a.ja = {2, 3, 4, 3, 4};
    a.a = {1, 1, 1, 1, 1};
    // Column 1 may use only column 2 of A, which is empty, so its value is 0. At a tolerance of -1
    // it still keeps its place, and ia is unchanged.
    const Matrix own = lsai_of(a, -1).by_columns;
    EXPECT_EQ(own.ia, a.ia);
    EXPECT_EQ(own.a(1), 0);
    const Matrix wide = lsai_of(a, -1, {1, 5, 9, 13, 17}, full_pattern(4)).by_columns;
    EXPECT_EQ(wide.ia(5), 17);
    for (const Matrix& m : {own, wide})
        for (int k = 1; k < m.ia(5); ++k) EXPECT_TRUE(std::isfinite(m.a(k)));

    const Matrix nearly = matrix({{0.1, 0.7, 0.3}, {0.3, 2.1, 0.9}, {0.2, 0, 1}});  // equal ones but for rounding
    // Columns 1 and 2 differ by a factor of 3, so dividing by what rounding leaves between them
    // would give values far above 100.
    const Matrix small = lsai_of(nearly).by_columns;
    for (int k = 1; k < small.ia(4); ++k) EXPECT_LT(std::abs(small.a(k)), 100);

    lsai_of(Matrix{.n = 0, .ia = {1}, .ja = {}, .a = {}});
}

}  // namespace
}  // namespace torvenix::testing
