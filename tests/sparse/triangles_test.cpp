/*
 * Checks the routines that cut triangles and bands out of a matrix, double it, or split a combined
 * factor into L and U and join them again. The fixture builds the expected L and U densely from
 * the same matrix that the routines receive, so each result is compared with a picture made
 * independently of them. The splitting tests share this setup, and each gets a fresh copy, since
 * the routines overwrite their arguments.
 */
#include "kx4/sparse/triangles.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::Dense;
using testing::dense;
using testing::matrix;
using testing::Matrix;

TEST(Triangles, HoldTheDiagonal) {
    Matrix m = matrix({{1, 2, 3}, {4, 5, 6}, {7, 8, 9}});
    const int count = lowcnt(3, m.ia, m.ja);
    EXPECT_EQ(count, 6);
    Matrix lower{3, Array<int>(4), Array<int>(count), Array<double>(count)};
    getlow(3, m.ia, m.ja, m.a, lower.ia, lower.ja, lower.a);
    EXPECT_EQ(dense(lower), (Dense{{1, 0, 0}, {4, 5, 0}, {7, 8, 9}}));
    // Works in place and loses the lower part, so it has to follow getlow, which reads the same
    // matrix.
    getupi(3, m.ia, m.ja, m.a);
    EXPECT_EQ(dense(m), (Dense{{1, 2, 3}, {0, 5, 6}, {0, 0, 9}}));
}

TEST(Triangles, TridiagonalBandOfAPermutedMatrix) {
    const Matrix m = matrix({{1, 2, 3}, {4, 5, 6}, {7, 8, 9}});
    const Array<int> len{3, 3, 3};
    Array<double> sub(2), dg(3), sup(2);
    trisdsr(3, m.ia, m.ja, len, m.a, sub, dg, sup);
    EXPECT_EQ(sub, (Array<double>{4, 8}));
    EXPECT_EQ(dg, (Array<double>{1, 5, 9}));
    EXPECT_EQ(sup, (Array<double>{2, 6}));
    // Entry (i, j) of the permuted matrix is the old (p(i), p(j)) with p = 2, 3, 1. So sub(1) is
    // the old (3, 2), which is 8, and sup(2) the old (3, 1), which is 7.
    gettrid(3, m.ia, m.ja, len, m.a, Array<int>{2, 3, 1}, Array<int>{3, 1, 2}, sub, dg, sup);
    EXPECT_EQ(sub, (Array<double>{8, 3}));
    EXPECT_EQ(dg, (Array<double>{5, 9, 1}));
    EXPECT_EQ(sup, (Array<double>{6, 7}));
}

TEST(Triangles, DoubledMatrix) {
    Matrix m = matrix({{5, 1}, {2, 0}});
    m.ia.resize(5);
    m.ja.resize(10);
    m.a.resize(10);
    // Room for twice the 3 entries plus 4 for the coupling diagonals. The missing diagonal of row
    // 2 still takes a place, with value 0, hence 2 entries in that row and pointers 4, 6.
    csraug(2, m.ia, m.ja, m.a);
    EXPECT_EQ(m.ia, (Array<int>{1, 4, 6, 9, 11}));
    EXPECT_EQ(dense(4, 4, m.ia, m.ja, m.a), (Dense{{5, 1, 5, 0}, {2, 0, 0, 0}, {5, 0, 5, 1}, {0, 0, 2, 0}}));
}

// A matrix as a split factor: L without its unit diagonal, U from iu on.
struct SplitFactor : ::testing::Test {
    Matrix m = testing::random_matrix(12, 3, 9);
    const int n = m.n, nnz = m.ia(m.n + 1) - 1, room = nnz + m.n + 1;
    Array<int> iu = Array<int>(13), il = Array<int>(13), jl = Array<int>(room), iuu = Array<int>(13),
               juu = Array<int>(room);
    Array<double> al = Array<double>(room), auu = Array<double>(room);
    Dense lower = Dense(12, std::vector<double>(12, 0.0)), upper = lower;
    errword error;

    SplitFactor() {
        const Dense full = dense(m);
        for (int i = 1; i <= n; ++i) {
            // Walking backwards leaves iu(i) at the first entry with column >= i. This needs
            // sorted rows and a stored diagonal, both of which random_matrix provides.
            for (int p = m.ia(i + 1) - 1; p >= m.ia(i); --p)
                if (m.ja(p) >= i) iu(i) = p;
            for (int j = 1; j <= n; ++j) (j < i ? lower : upper)[i - 1][j - 1] = full[i - 1][j - 1];
            lower[i - 1][i - 1] = 1;
        }
    }
    Dense picture(cints ia, cints ja, creals a) const { return dense(n, n, ia, ja, a); }
};

TEST_F(SplitFactor, ByRowsAndColumns) {
    lusplit(n, room, m.ia, m.ja, m.a, iu, il, jl, al, iuu, juu, auu, error);
    EXPECT_EQ(picture(il, jl, al), lower);
    // U comes out twice: by rows in iuu, juu, auu, and by columns behind iu, in the same jl and al
    // that hold L.
    EXPECT_EQ(picture(iuu, juu, auu), upper);
    EXPECT_EQ(testing::transposed(picture(iu, jl, al)), upper);

    // back together: row i of L without the diagonal, column i of U
    Array<int> ic(n + 1), jc(room), iut(n + 1);
    Array<double> c(room);
    lucomb(n, il, jl, al, iuu, juu, auu, ic, jc, c, iut, room + n, error);
    const Dense both = picture(ic, jc, c);
    // Row i of L and column i of U may name the same column. Both entries are kept, so the count
    // is still nnz, and the dense picture adds them up.
    EXPECT_EQ(ic(n + 1), nnz + 1);
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) EXPECT_EQ(both[i][j], (j < i ? lower[i][j] : 0) + upper[j][i]);
}

TEST_F(SplitFactor, InPlace) {
    // L gains a unit diagonal that m does not store, so the arrays are lengthened before the split
    // in place.
    m.ja.resize(room);
    m.a.resize(room);
    lusplt2(n, room, m.ia, m.ja, m.a, iu, iuu, juu, auu, error);
    EXPECT_EQ(dense(m), lower);
    EXPECT_EQ(testing::transposed(picture(iu, juu, auu)), lower);
    EXPECT_EQ(picture(iuu, juu, auu), upper);
}

TEST_F(SplitFactor, NeedsOneMorePlaceThanItFills) {
    const std::string report =
        testing::fatal_report([&] { lusplit(n, room - 1, m.ia, m.ja, m.a, iu, il, jl, al, iuu, juu, auu, error); });
    EXPECT_NE(report.find("Dimension MMAX too small"), std::string::npos);
    // The split fills nnz + n places, the n being the ones of the unit diagonal. That is exactly
    // room - 1, so one place is missing.
    EXPECT_EQ(error.needed, 1);
}

}  // namespace
}  // namespace torvenix
