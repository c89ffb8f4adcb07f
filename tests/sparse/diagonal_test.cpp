/*
 * Runs the routines that find, complete, extract and repair diagonals on matrices small enough to
 * work out by hand. The matrices are held by rows, with ia, ja and a counted from 1 and the last
 * element of ia one behind the last entry. Much turns on what counts as a diagonal entry when it
 * is missing, stored as zero, tiny, negative or NaN, and the routines differ in this. Where a run
 * has to end, fatal_report catches its text.
 */
#include "kx4/sparse/diagonal.h"

#include <cmath>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

// Rows 2 and 3 lack a diagonal entry, so zeros are inserted and ja grows from 7 to 9 places. The
// two entries at (4, 4) are sorted but not merged; the 3 in the full matrix is their sum.
TEST(Diagonal, IsCompletedAndRowsAreSorted) {
    Array<int> ia{1, 3, 3, 5, 8}, ja{3, 1, 4, 1, 4, 2, 4};
    Array<double> a{13, 11, 34, 31, 1, 42, 2};
    int missing = 0;
    adgsrt(4, ia, ja, a, missing);
    EXPECT_EQ(missing, 2);
    EXPECT_EQ(ia, (Array<int>{1, 3, 4, 7, 10}));
    EXPECT_EQ(ja, (Array<int>{1, 3, 2, 1, 3, 4, 2, 4, 4}));
    EXPECT_EQ(dense(4, 4, ia, ja, a), (Dense{{11, 0, 13, 0}, {0, 0, 0, 0}, {31, 0, 0, 34}, {0, 42, 0, 3}}));

    adgsrt(4, ia, ja, a, missing);
    EXPECT_EQ(missing, 0);
    EXPECT_EQ(ia(5), 10);
}

TEST(Diagonal, IsAppendedToTheRowsOfACopy) {
    const Matrix m = matrix({{0, 12, 13}, {21, 22, 0}, {0, 0, 0}});
    Array<int> ia(4), ja(6);
    Array<double> a(6, 9.0);
    adddiag(3, m.ia, m.ja, m.a, ia, ja, a);
    EXPECT_EQ(ia, (Array<int>{1, 4, 6, 7}));
    EXPECT_EQ(ja, (Array<int>{2, 3, 1, 1, 2, 3}));
    EXPECT_EQ(a, (Array<double>{12, 13, 0, 21, 22, 0}));
}

TEST(Diagonal, MissingEntriesAreReportedWithTheirCount) {
    ScriptedConsole console;
    prmisd(1, 0, 0);
    EXPECT_NE(console.transcript().find(" ********  missing diagonal entries  ********\n"), std::string::npos);
    EXPECT_NE(console.transcript().find(" number of missing entries:      0"), std::string::npos);
    const std::string before = console.transcript();
    prmisd(0, 0, 3);
    prmisd(1, -1, 3);
    EXPECT_EQ(console.transcript(), before);
}

TEST(DiagonalPositions, AreFoundInOrderedRows) {
    Array<int> idiag(3);
    getdgps(3, Array<int>{1, 3, 6, 7}, Array<int>{1, 3, 1, 2, 3, 3}, idiag);
    EXPECT_EQ(idiag, (Array<int>{1, 4, 6}));
}

TEST(DiagonalPositions, EndTheRunOnRowsThatCannotBeFactored) {
    // An entry right of the diagonal that comes before it counts as disorder, so {4} alone gives
    // 1033 and not 1032, and so does a second diagonal entry. 1032 is for rows that end before
    // reaching the diagonal, the empty one included.
    const struct {
        Array<int> row;  ///< the third of three
        const char *message, *number;
    } cases[] = {
        {{5, 2}, " matrix is not ordered", "1033"},    {{3, 2}, " matrix is not ordered", "1033"},
        {{3, 3}, " matrix is not ordered", "1033"},    {{4}, " matrix is not ordered", "1033"},
        {{1, 2}, " diagnal elements assumed", "1032"}, {{}, " diagnal elements assumed", "1032"},
    };
    for (const auto& c : cases) {
        Array<int> ia{1, 2, 3, 3 + static_cast<int>(c.row.size())}, ja{1, 2}, idiag(3);
        for (const int column : c.row) ja.append(column);
        const std::string report = fatal_report([&] { getdgps(3, ia, ja, idiag); });
        EXPECT_NE(report.find(c.message), std::string::npos) << report;
        EXPECT_NE(report.find(c.number), std::string::npos) << report;
    }
}

TEST(UpperTriangle, IsKeptInPlace) {
    Matrix m = matrix({{1, 2, 3}, {4, 5, 6}, {7, 8, 9}});
    // The pattern is copied first because getup1 overwrites it.
    Array<int> ia = m.ia, ja = m.ja;
    getup1(3, m.ia, m.ja, m.a);
    EXPECT_EQ(dense(m), (Dense{{1, 2, 3}, {0, 5, 6}, {0, 0, 9}}));
    dgpos(3, ia, ja);
    EXPECT_EQ(ia, m.ia);
    EXPECT_EQ(Array<int>(ja.part(1, 6)), Array<int>(m.ja.part(1, 6)));

    Matrix gap = matrix({{1, 2}, {3, 0}});
    EXPECT_NE(fatal_report([&] { getup1(2, gap.ia, gap.ja, gap.a); }).find("1032"), std::string::npos);
}

TEST(DiagonalValues, AreOneWhereThereIsNone) {
    const Matrix m = matrix({{-2, 1}, {1, 0}});
    Array<double> d(2);
    getdia(2, m.ia, m.ja, m.a, d);
    EXPECT_EQ(d, (Array<double>{-2, 1}));
    getdiaa(2, m.ia, m.ja, m.a, d);
    EXPECT_EQ(d, (Array<double>{2, 1}));
}

TEST(DiagonalValues, NonzeroOnesAreLocated) {
    int flag = 0;
    Array<int> idiag(2);
    // A stored zero is treated like a missing entry and gives 0, while NaN counts as nonzero.
    dgchk(2, Array<int>{1, 2, 4}, Array<int>{1, 2, 1}, Array<double>{0, NAN, 1}, idiag, flag);
    EXPECT_EQ(idiag, (Array<int>{0, 2}));
    EXPECT_EQ(flag, 1);
}

TEST(InverseDiagonal, ReplacesSmallPivots) {
    // diagonal: none, a small negative one, none, one at the tolerance
    const Array<int> ia{1, 1, 2, 2, 3}, ja{2, 4};
    Array<double> d(4);
    int small = 10;
    // With tolerance 0.25 a missing or smaller pivot becomes 1 / 0.25 = 4 even if it was negative;
    // -0.25 is at the tolerance and is inverted. With tolerance 0 the replacement is 1. small is
    // added to, not reset, and missing pivots do not count in it.
    dinvtl(4, ia, ja, Array<double>{-1e-12, -0.25}, d, 0.25, small);
    EXPECT_EQ(d, (Array<double>{4, 4, 4, -4}));
    EXPECT_EQ(small, 11);
    dinvtl(4, ia, ja, Array<double>{0, 2}, d, 0, small);
    EXPECT_EQ(d, (Array<double>{1, 1, 1, 0.5}));
    EXPECT_EQ(small, 12);
}

TEST(BlockDiagonal, BecomesPositiveDefinite) {
    Array<double> d{1, 2, 2, 1, -1e-20, -2, 1, 1, -2, -3};
    int replaced, negative, flipped;
    // A -1 opens a pair unless it stands last, so d splits into 4 + 1 + 4 + 1 numbers. {1, 2, 2,
    // 1} has the eigenvalues 3 and -1; with 3 and 1 it becomes (3 + 1) / 2 = 2 on and (3 - 1) / 2
    // = 1 off the diagonal. The single -1e-20 counts as replaced and as negative; flipped counts
    // eigenvalues within pairs.
    d2x2pd(6, d, Array<int>{-1, 0, 0, -1, 0, -1}, 1e-10, replaced, negative, flipped);
    const Array<double> expected{2, 1, 1, 2, 1, 2, -1, -1, 2, 3};
    for (int k = 1; k <= d.size(); ++k) EXPECT_NEAR(d(k), expected(k), 1e-15) << k;
    EXPECT_EQ(replaced, 1);
    EXPECT_EQ(negative, 2);
    EXPECT_EQ(flipped, 3);
}

TEST(BlockDiagonal, APairGetsTheMagnitudesOfItsEigenvalues) {
    const struct {
        Array<double> pair, expected;
        int flipped;
    } cases[] = {
        {{-5, -2, -2, -1}, {5, 2, 2, 1}, 2}, {{-3, 0, 0, -3}, {3, 0, 0, 3}, 2},  // no rotation is defined for it
        {{-1, 2, 2, -1}, {2, -1, -1, 2}, 1}, {{0, 0, 0, -4}, {0, 0, 0, 4}, 1},  {{5, -2, -2, 1}, {5, -2, -2, 1}, 0},
    };
    // The case is copied because the routine works in place.
    for (auto [pair, expected, count] : cases) {
        SCOPED_TRACE(pair(1));
        int replaced, negative, flipped;
        d2x2pd(2, pair, Array<int>{-1, 2}, 1e-10, replaced, negative, flipped);
        for (int k = 1; k <= 4; ++k) EXPECT_NEAR(pair(k), expected(k), 1e-15) << k;
        EXPECT_EQ(std::tuple(replaced, negative, flipped), std::tuple(0, 0, count));
    }
}

}  // namespace
}  // namespace torvenix
