/*
 * Covers the routines that drop entries, remove rows and columns, select entries and scale
 * matrices held by rows. Results are compared as full matrices, with zeros where nothing is
 * stored. The routines differ in what they do with an entry right at the tolerance, so the cases
 * include one. Calls within a test often build on each other, because they change the same matrix
 * in place.
 */
#include "kx4/sparse/dropping.h"

#include <cmath>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::Dense;
using testing::dense;
using testing::matrix;
using testing::Matrix;

TEST(Dropping, KeepsTheDiagonalInPlace) {
    Matrix m = matrix({{0.1, 2, -3}, {1, 0.5, 0}, {2, 1.5, 4}});
    int nnz;
    // Both entries of size 2 go at tolerance 2, where upxdrop keeps one; the diagonal entries 0.1
    // and 0.5 stay although they are smaller.
    dropab(3, m.ia, m.ja, m.a, nnz, 2);
    EXPECT_EQ(nnz, 4);
    EXPECT_EQ(dense(m), (Dense{{0.1, 0, -3}, {0, 0.5, 0}, {0, 0, 4}}));
}

TEST(Dropping, RemovesListedRowsAndColumns) {
    Array<int> ia{1, 4, 6, 9}, ja{3, 2, 1, 1, 2, 1, 2, 3};
    rmrc1(3, ia, ja, 1, Array<int>{2});
    EXPECT_EQ(ia, (Array<int>{1, 3, 3, 5}));
    EXPECT_EQ(Array<int>(ja.part(1, 4)), (Array<int>{3, 1, 1, 3}));

    Array<int> start{1, 4, 7, 7}, gaps{1, 2, 0, 1, 2, 0, 1, 3}, end{2, 5, 8};
    // end holds the last place of each row, so there may be gaps between rows. The call closes
    // them, and the emptied row 3 ends at 4, one before its start.
    rmrc2(3, start, gaps, end, 1, Array<int>{3});
    EXPECT_EQ(start, (Array<int>{1, 3, 5, 5}));
    EXPECT_EQ(end, (Array<int>{2, 4, 4}));
}

TEST(Dropping, CopiesTheUpperTriangle) {
    const Matrix m = matrix({{0.1, 2, -3}, {1, 0.5, 1}, {2, 1.5, 4}});
    Matrix u;
    const struct {
        int mode;
        double tol;
        Dense upper;
    } cases[] = {
        {1, 0, {{0.1, 2, -3}, {0, 0.5, 1}, {0, 0, 4}}},
        {1, 2, {{0.1, 2, -3}, {0, 0.5, 0}, {0, 0, 4}}},  // at the tolerance it stays
        {7, 0, {{0, 0, 0}, {0, 0, 0}, {0, 0, 0}}},
    };
    for (const auto& c : cases) {
        upxdrop(3, m.ia, m.ja, m.a, u.ia, u.ja, u.a, c.mode, c.tol);
        EXPECT_EQ(dense(3, 3, u.ia, u.ja, u.a), c.upper) << c.tol;
    }
}

TEST(Dropping, SelectsOneLargeEntryOfEachRow) {
    const Matrix m = matrix({{1, 5, -7, 2}, {9, 0, 3, 0}, {0, 0, 3, 0.5}, {0, 0, 0, 4}});
    Matrix u;
    Array<double> d;
    int count;
    // Only entries right of the diagonal compete, by magnitude: -7 wins row 1, and the 9 in row 2
    // is passed over. The 0.5 in row 3 is not taken when the last argument is 0.5.
    upsel(4, m.ia, m.ja, m.a, count, u.ia, u.ja, u.a, d, 1, 0.5);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(dense(4, 4, u.ia, u.ja, u.a), (Dense{{0, 0, -7, 0}, {0, 0, 3, 0}, {0, 0, 0, 0}, {0, 0, 0, 0}}));
    EXPECT_EQ(d, (Array<double>{1, 0, 3, 4}));  // row 2 has no diagonal entry
}

TEST(Scaling, ByRowsOnBothSidesAndByTheLargestEntry) {
    Matrix m = matrix({{1, -4}, {2, 0}});
    rowscl(2, m.ia, m.a, Array<double>{1, 10});
    EXPECT_EQ(dense(m), (Dense{{1, -4}, {20, 0}}));
    symscl(2, m.ia, m.ja, m.a, Array<double>{1, 0.1});
    EXPECT_EQ(dense(m), (Dense{{1, -0.4}, {2, 0}}));
    double s;
    scalcs1(2, m.ia, m.a, s);
    EXPECT_EQ(s, 0.5);
    EXPECT_EQ(dense(m), (Dense{{0.5, -0.2}, {1, 0}}));

    Array<double> zeros(3, 0.0);
    const std::string report = testing::fatal_report([&] { scalcs1(2, m.ia, zeros, s); });
    EXPECT_NE(report.find("null matrix"), std::string::npos);
}

// Five unknowns in blocks of two (the last block is short), one in the second group for each block, one in the
// third and one in the fourth.
TEST(Scaling, OfFourGroups) {
    const int n = 10;
    Dense full(n, std::vector<double>(n, 0.0));
    Matrix m;
    m.n = n;
    m.ia.append(1);
    const auto add = [&](int i, int j, double value) {
        full[i - 1][j - 1] = value;
        m.ja.append(j);
        m.a.append(value);
    };
    for (int i = 1; i <= 5; ++i) {
        add(i, i, i == 2 ? 0.5 : 4);
        add(i, 6 + (i - 1) / 2, 2);
        add(i, 9, 6);
        if (i == 1) add(i, 10, 8);
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    for (int i = 6; i <= n; ++i) {
        if (i == 6) add(i, 1, 3);
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    Array<double> d(n);
    int small = 3;
    // The first group gets 1 / sqrt(diagonal), or 1 where the diagonal is below the tolerance,
    // which raises small. The next groups use their columns as scaled so far: d(6) sees 2 * 0.5
    // and 2 * 1, squares 1 + 4 = 5, and d(9) sees 4 * 3^2 + 6^2 = 72. The last value, 1 / 16, is 1
    // / (8 * 0.5)^2 without a root. Entry (6, 1) is scaled but has no part in d(6).
    mhscal(5, 3, 1, 1, 2, m.ia, m.ja, m.a, d, 1, small);
    EXPECT_EQ(small, 4);
    const double expected[] = {0.5,    1, 0.5, 0.5, 0.5, 1 / std::sqrt(5), 1 / std::sqrt(2), 1, 1 / std::sqrt(72),
                               1 / 16.};
    for (int i = 1; i <= n; ++i) EXPECT_DOUBLE_EQ(d(i), expected[i - 1]) << i;
    const Dense scaled = dense(m);
    for (int i = 1; i <= n; ++i)
        for (int j = 1; j <= n; ++j) EXPECT_DOUBLE_EQ(scaled[i - 1][j - 1], d(i) * full[i - 1][j - 1] * d(j));
}

TEST(Scaling, AsksForItsType) {
    ScriptedConsole console("1\n");
    int type = 0;
    iscltyp(0, type);
    EXPECT_EQ(console.transcript(), "");
    iscltyp(1, type);
    EXPECT_EQ(type, 1);
    EXPECT_NE(console.transcript().find("  =    1: global scaling\n"), std::string::npos);
}

TEST(Weights, LogarithmsAndBrokenTies) {
    Matrix m = matrix({{1, 1, 1}, {1, 1, 1}, {1, 1, 1}});
    // The expected values add the smaller index to each entry off the diagonal, 1 + 2 = 3 at (2,
    // 3), so the matrix stays symmetric.
    tiewgt(3, m.ia, m.ja, m.a, 1);
    EXPECT_EQ(dense(m), (Dense{{1, 2, 2}, {2, 1, 3}, {2, 3, 1}}));
    Array<double> a{-std::exp(1), 0};
    // The logarithm is taken of the magnitude, and a zero stays zero.
    csrlog(1, Array<int>{1, 3}, a);
    EXPECT_EQ(a, (Array<double>{1, 0}));
}

}  // namespace
}  // namespace torvenix
