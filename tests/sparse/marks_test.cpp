/*
 * Checks kernels that mark matrix entries by a negative column index, and those that count, split
 * off or transpose marked entries. Without its sign the index still names the column.
 */
#include "kx4/sparse/marks.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

Matrix example() { return matrix({{4, 1, -2}, {3, 0, 6}, {0.5, 0, 0.25}}); }

TEST(Marks, DiagonalStaysMarkedAndAMissingOneIsCountedAllTheSame) {
    Matrix m = example();
    m.ja(1) = -1;
    Array<int> count(3);
    mkdiag(3, m.ia, m.ja, count);
    EXPECT_EQ(m.ja, (Array<int>{-1, 2, 3, 1, 3, 1, -3}));
    // Rows of 3, 2 and 2 entries give 2, 1 and 1: one is taken off even in row 2, which has no
    // diagonal entry.
    EXPECT_EQ(count, (Array<int>{2, 1, 1}));
}

TEST(Marks, AnEntryAtTheThresholdIsSmall) {
    Matrix big = example(), small = example();
    Array<int> left{3, 1, 3};
    double rowmax = -1;
    // The threshold is half the largest off-diagonal magnitude of a row: it is 1 in row 1, so the
    // entry 1 stays unmarked and -2 is marked.
    mkbig(3, big.ia, big.ja, big.a, 0.5, left, rowmax);
    EXPECT_EQ(big.ja, (Array<int>{-1, 2, -3, 1, -3, -1, -3}));  // nothing is small in the last row
    // left goes by columns: they hold 3, 1 and 3 entries, of which 2, 0 and 3 get marked.
    EXPECT_EQ(left, (Array<int>{1, 1, 0}));
    EXPECT_EQ(rowmax, 0);

    int kept;
    mksmall(3, small.ia, small.ja, small.a, 0.5, rowmax, kept);
    EXPECT_EQ(small.ja, (Array<int>{1, -2, 3, -1, 3, 1, 3}));
    EXPECT_EQ(kept, 5);
}

TEST(Marks, MarkedEntriesAreSplitOff) {
    Matrix m = example();
    m.ja = {1, -2, -3, 1, 3, -1, 3};
    ASSERT_EQ(cntmk(3, m.ia, m.ja), 3);
    Matrix b{3, Array<int>(4), Array<int>(3), Array<double>(3)};
    splmk(3, m.ia, m.ja, m.a, b.ia, b.ja, b.a);
    EXPECT_EQ(dense(b), (Dense{{0, 1, -2}, {0, 0, 0}, {0.5, 0, 0}}));
    EXPECT_EQ(m.ja, example().ja);
}

TEST(Marks, TransposesKeepThemOrLeaveTheirEntriesOut) {
    const Array<int> ia{1, 3, 5}, ja{3, -1, -3, 1};  // 2 x 3
    const Array<double> a{1, 2, 3, 4};
    Array<int> iat(4), jat(4);
    Array<double> at(4);
    trnmk(2, 3, ia, ja, a, iat, jat, at);
    EXPECT_EQ(iat, (Array<int>{1, 3, 3, 5}));
    EXPECT_EQ(jat, (Array<int>{-1, 2, 1, -2}));
    EXPECT_EQ(at, (Array<double>{2, 4, 1, 3}));

    jat.resize(2);
    at.resize(2);
    trnunm(2, 3, ia, ja, a, iat, jat, at);
    EXPECT_EQ(dense(3, 2, iat, jat, at), (Dense{{0, 4}, {0, 0}, {1, 0}}));
}

}  // namespace
}  // namespace torvenix
