/*
 * Checks kernels that add multiples of chosen sparse rows, and products with sparse vectors, whose
 * results are packed: nw values in w with their indices in jw. The work array pos is indexed by
 * column. Some kernels leave it as zeros, others leave the place of each column in the result, and
 * the tests hold them to that.
 */
#include "kx4/sparse/row_combinations.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::matrix;
using testing::Matrix;

// Every kernel combines the rows 3, 1, 2 of one matrix in its own way.
TEST(RowCombinations, KeepTheOrderOfFirstAppearance) {
    const Matrix m = matrix({{1, 2, 0, 0}, {0, 1, 0, 5}, {0, 3, 4, 0}, {9, 9, 9, 9}});
    const Array<int> list{3, 1, 2}, len{2, 2, 2, 4};
    const Array<double> coef{1, 10, 100};
    const Array<int> columns{2, 3, 1, 4};
    // Column 2 gets 3 from row 3, 2 * 10 from row 1 and 1 * 100 from row 2. Row 3 brings in the
    // columns 2 and 3, then row 1 brings column 1 and row 2 column 4.
    const Array<double> sums{3 + 20 + 100, 4, 10, 500};
    const Array<int> clean(4, 0), places{3, 1, 2, 4};

    Array<int> jw(4), pos(4, 0);
    Array<double> w(4);
    int nw;
    const auto expect = [&](const char* name, const Array<int>& map) {
        EXPECT_EQ(nw, 4) << name;
        EXPECT_EQ(jw, columns) << name;
        EXPECT_EQ(w, sums) << name;
        EXPECT_EQ(pos, map) << name;
        w.fill(-1);
    };
    // rowcmb1 is given a pos of zeros and has to hand it back that way.
    rowcmb1(m.ia, m.ja, m.a, 3, list, coef, nw, jw, w, pos);
    expect("rowcmb1", clean);
    pos.fill(7);  // the others clear what they need
    rowcmb3(m.ia, m.ja, m.a, coef, list, 3, w, jw, nw, pos);
    expect("rowcmb3", places);
    rowcmb5(m.ia, len, m.ja, m.a, coef, list, 3, w, jw, nw, pos);
    expect("rowcmb5", places);
    // Rows 1 and 2 are empty here, so the kernel has to take them from m; row 3 is alike in both
    // matrices.
    const Matrix other = matrix({{0}, {0}, {0, 3, 4, 0}, {0}});
    rowcmb4(2, m.ia, m.ja, m.a, other.ia, other.ja, other.a, coef, list, 3, w, jw, nw, pos);
    expect("rowcmb4", places);
    rowcmb3(m.ia, m.ja, m.a, coef, list, 0, w, jw, nw, pos);
    EXPECT_EQ(nw, 0);
}

TEST(RowCombinations, StopAtABound) {
    const Matrix m = testing::random_matrix(8, 4, 1);
    Array<int> jw(8), pos(8, 0);
    Array<double> w(8);
    int nw;
    rowcmb2(m.ia, m.ja, m.a, 3, Array<int>{2, 7, 3}, Array<double>{1, 1, 1}, nw, jw, w, pos, 5);
    const auto row = testing::dense(m)[1];  // row 7 ends the walk
    // Row 7 exceeds the bound 5, so row 3 after it is not added, and of row 2 only the columns up
    // to 5 count.
    EXPECT_EQ(nw, 5 - std::count(row.begin(), row.begin() + 5, 0.0));
    for (int k = 1; k <= nw; ++k) EXPECT_EQ(w(k), row[jw(k) - 1]);
}

TEST(RowCombinations, MultiplyByOneStoredTriangle) {
    const Matrix upper = matrix({{1, 2, 0, 3}, {0, 4, 5, 0}, {0, 0, 6, 7}, {0, 0, 0, 8}});
    Array<int> jw(4), pos(4, 9);
    Array<double> w(4);
    int nw;
    // x = (1, 10, 0), in the leading block of order 3; row 4 is listed, but lies outside
    cssrcmb(3, upper.ia, upper.ja, upper.a, Array<double>{1000, 10, 1}, Array<int>{4, 2, 1}, 3, w, jw, nw, pos);
    EXPECT_EQ(nw, 3);
    EXPECT_EQ(Array<int>(jw.part(1, 3)), (Array<int>{2, 1, 3}));
    // The mirrored entries count too: row 1 gives 1 + 2 * 10 = 21, row 2 gives 2 + 4 * 10 = 42 and
    // row 3 gives 5 * 10 = 50.
    EXPECT_EQ(Array<double>(w.part(1, 3)), (Array<double>{42, 21, 50}));
}

TEST(PackedVectors, AreAsLongAsTheMatrixIsWide) {
    const Array<double> v{10};
    Array<int> jw(3), wide(6, 9), narrow(1, 9);
    Array<double> w(3);
    int nw;
    csrspv(2, Array<int>{1, 3, 4}, Array<int>{1, 5, 5}, Array<double>{1, 2, 3}, v, Array<int>{5}, 1, w, jw, nw,
           wide);
    EXPECT_EQ(nw, 2);
    EXPECT_EQ(Array<double>(w.part(1, 2)), (Array<double>{20, 30}));
    EXPECT_EQ(wide, Array<int>(6, 0));  // behind the last entry, too
    // This matrix has three rows but one column, so clearing a place per row would run past the
    // end of narrow.
    csrspv(3, Array<int>{1, 2, 2, 3}, Array<int>{1, 1}, Array<double>{2, 3}, v, Array<int>{1}, 1, w, jw, nw,
           narrow);
    EXPECT_EQ(Array<int>(jw.part(1, 2)), (Array<int>{1, 3}));
    EXPECT_EQ(narrow(1), 0);
}

TEST(PackedVectors, AreMultiplied) {
    const Matrix m = matrix({{1, 2, 0}, {0, 3, 0}, {4, 5, -6}});
    Array<int> jw(3), pos(3, 9);
    Array<double> w(3);
    int nw;
    // In row 3 the terms are 4 * 3 and -6 * 2.
    csrspv(3, m.ia, m.ja, m.a, Array<double>{2, 3}, Array<int>{3, 1}, 2, w, jw, nw, pos);
    EXPECT_EQ(nw, 1);  // row 2 has nothing to add, row 3 cancels
    EXPECT_EQ(w(1), 3);
    EXPECT_EQ(pos, Array<int>(3, 0));
    spgmul(Array<double>{1, 10, 100}, Array<double>{2, 3}, Array<int>{3, 1}, 2, w, jw, nw);
    EXPECT_EQ(nw, 2);
    EXPECT_EQ(Array<double>(w.part(1, 2)), (Array<double>{200, 3}));
}

}  // namespace
}  // namespace torvenix
