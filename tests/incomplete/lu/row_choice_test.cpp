/*
 * Runs ilutr, an incomplete LU factorization with a threshold that may put another row in place of
 * a proposed one when a pivot is too small. The helper choose() builds the column-wise pattern
 * that the routine takes beside the rows, calls it and returns the factor with the rows finally
 * used. The tests compare this with ilut1, with the dense inverse of the chosen rows, and with
 * small matrices whose first pivot can be worked out by hand.
 */
#include "kx4/incomplete/ilut.h"
#include "kx4/incomplete/ilut_row_choice.h"
#include "kx4/preconditioner/application.h"
#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

struct Factor {
    Array<int> ptr, dpos, ind, rows;
    Array<double> val;
    int data_size = 0, modifications = -1, size = 0, size_l = 0, size_u = 0, info = -1;
};

/// The rows of `m` may be more than the columns, of which there are as many as rows are proposed.
Factor choose(const Matrix& m, const Array<int>& proposed, double tolerance = 1e-3, double drop = 0, int lsize = 99,
              int dropping = 0) {
    const int n = static_cast<int>(proposed.size());
    Array<int> cptr(n + 1), cind(m.ja.size());
    trnrecp(m.n, n, m.ia, m.ja, cptr, cind);
    Factor f;
    // ilutr overwrites the list with the rows it settled on, so it gets a copy and `proposed`
    // stays as it was.
    f.rows = proposed;
    ilutr(m.n, n, m.ia, m.ja, m.a, cptr, cind, f.ptr, f.dpos, f.ind, f.val, f.data_size, f.rows, tolerance,
          f.modifications, drop, lsize, dropping, f.size, f.size_l, f.size_u, f.info);
    return f;
}
Array<int> first_rows(int n) {
    Array<int> rows;
    for (int i = 1; i <= n; ++i) rows.append(i);
    return rows;
}

TEST(IlutRowChoice, WithGoodPivotsItIsIlut) {
    const Matrix m = convection_2d(6);
    Factor plain;
    int lsize = 2;
    ilut1(m.n, m.ia, m.ja, m.a, plain.ptr, plain.dpos, plain.ind, plain.val, plain.data_size, 1e-3,
          plain.modifications, 0.01, lsize, 0, plain.size, plain.size_l, plain.size_u, plain.info);
    const Factor f = choose(m, first_rows(m.n), 1e-3, 0.01, 2);
    EXPECT_EQ(f.rows, first_rows(m.n));
    EXPECT_EQ(dense(m.n, m.n, f.ptr, f.ind, f.val), dense(m.n, m.n, plain.ptr, plain.ind, plain.val));
    // Factor starts modifications and info at -1, so the zeros show that the routine has set them.
    EXPECT_EQ(std::tuple(f.data_size, f.size, f.size_l, f.size_u, f.modifications, f.info),
              std::tuple(plain.data_size, plain.size, plain.size_l, plain.size_u, 0, 0));
}

// Both scales keep the pivots above the size at which a row is rejected.
TEST(IlutRowChoice, RelativeDroppingDoesNotDependOnTheScale) {
    const Matrix small = convection_2d(6);
    Matrix m = small;
    // Scaling by a power of two is exact, so both runs round alike and the patterns can be
    // compared for equality.
    for (double& value : m.a) value *= 0x1p20;
    const Factor f = choose(m, first_rows(m.n), 1e-3, 0.05, 99, 1),
                 g = choose(small, first_rows(m.n), 1e-3, 0.05, 99, 1);
    EXPECT_EQ(std::tie(f.ptr, f.ind), std::tie(g.ptr, g.ind));
}

TEST(IlutRowChoice, TheCompleteFactorInvertsTheChosenRows) {
    const Matrix m = random_matrix(40, 4, 1);
    Array<int> backwards = first_rows(m.n);
    std::ranges::reverse(backwards);
    const Factor f = choose(m, backwards);
    EXPECT_NE(f.rows, backwards);
    EXPECT_TRUE(std::ranges::is_permutation(f.rows, backwards));
    Dense chosen;
    for (const int row : f.rows) chosen.push_back(dense(m)[row - 1]);
    const Dense inverse =
        dense(m.n, [&](creals x, reals y) { iluapp(m.n, f.ptr, f.ind, f.val, f.dpos, x, y, with_lu); });
    EXPECT_LT(largest_difference(product(inverse, chosen), identity(m.n)), 1e-9);
}

TEST(IlutRowChoice, TheOrderOfTheCandidatesAndTheForcedRow) {
    // The first case keeps a pivot of 0.1, while the second gives up 0.05 for the 2 in row 3. In
    // the fourth, -0.05 beats 0.01 by magnitude. The last three have no better row to offer: the
    // pivot is changed, as in 1e-5 + 1e-4, and counted as one modification.
    const struct {
        Matrix m;
        Array<int> rows;
        double first_pivot;
        int modifications = 0;
        double tolerance = 1e-3;
    } cases[] = {
        {matrix({{0.1, 0}, {1, 1}, {2, 0}}), {1, 2}, 0.1},
        {matrix({{0.05, 0}, {1, 1}, {2, 0}}), {3, 2}, 2},  // a row outside the list goes first
        {matrix({{0.05, 1}, {1, 1}, {0.01, 0}}), {2, 1}, 1},
        {matrix({{0.01, 0}, {0, 1}, {-0.05, 0}}), {3, 2}, -0.05},
        {matrix({{1e-5, 0}, {0, 1}}), {1, 2}, 1e-5 + 1e-4, 1},
        {matrix({{-1e-4, 0}, {0, 1}}), {1, 2}, 1e-4, 1},
        {matrix({{0, 1}, {0, 1}}), {1, 2}, 1e-4, 1, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Factor f = choose(c.m, {1, 2}, c.tolerance);
        EXPECT_EQ(f.rows, c.rows);
        // The factor holds inverted pivots, and row 1 has nothing left of its diagonal, so val(1)
        // belongs to the first pivot.
        EXPECT_EQ(f.val(1), 1 / c.first_pivot);
        EXPECT_EQ(f.modifications, c.modifications);
    }
}

TEST(IlutRowChoice, RefusesTooFewRowsAndRowsThatAreNotThere) {
    const Matrix m = matrix({{1, 0}, {0, 1}});
    // The matrix has two rows: the lists ask for a third, for a row 0, and for three rows at once.
    for (const Array<int>& rows : {Array<int>{1, 3}, Array<int>{0, 1}, Array<int>{1, 2, 2}})
        EXPECT_NE(fatal_report([&] { choose(m, rows); }).find("2001"), std::string::npos);
}

}  // namespace
}  // namespace torvenix::testing
