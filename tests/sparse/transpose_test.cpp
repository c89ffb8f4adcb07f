/*
 * Checks transposition, changes of storage code, strided copies and list positions on matrices
 * small enough to work out by hand. Pointers and columns count from 1, so row i lies at ia(i) up
 * to ia(i + 1) - 1. Where the order of the entries matters, the arrays themselves are compared;
 * elsewhere the dense pictures are, in which that order does not show.
 */
#include "kx4/sparse/transpose.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(Transpose, SortsTheListsOfARectangularMatrix) {
    const Array<int> ia{1, 2, 4, 5}, ja{2, 2, 1, 2};
    // Row 2 stores column 2 before column 1, yet row 2 of the transpose must come out with rising
    // columns: 12, 22, 32.
    const Array<double> a{12, 22, 21, 32};
    Array<int> iat(3), jat(4), pattern_ia(3), pattern_ja(4);
    Array<double> at(4);
    trnrec(3, 2, ia, ja, a, iat, jat, at);
    EXPECT_EQ(iat, (Array<int>{1, 2, 5}));
    EXPECT_EQ(jat, (Array<int>{2, 1, 2, 3}));
    EXPECT_EQ(at, (Array<double>{21, 12, 22, 32}));
    trnrecp(3, 2, ia, ja, pattern_ia, pattern_ja);
    EXPECT_EQ(pattern_ia, iat);
    EXPECT_EQ(pattern_ja, jat);
}

TEST(Transpose, MakesTheFullMatrixOfOneTriangle) {
    const Array<int> ia{1, 3, 4, 5}, ja{1, 3, 2, 3};
    const Array<double> a{11, 13, 22, 33};
    Array<int> iao(4), jao(5);
    Array<double> ao(5);
    trnsym(3, ia, ja, a, iao, jao, ao, with_mirrors);
    EXPECT_EQ(iao, (Array<int>{1, 3, 4, 6}));
    EXPECT_EQ(jao, (Array<int>{1, 3, 2, 1, 3}));
    EXPECT_EQ(ao, (Array<double>{11, 13, 22, 13, 33}));
    // Four of the five places are in use now; the dense picture stops at iao(4) - 1 and so ignores
    // the leftover in the fifth.
    trnsym(3, ia, ja, a, iao, jao, ao, without_mirrors);
    EXPECT_EQ(dense(3, 3, iao, jao, ao), transposed(dense(3, 3, ia, ja, a)));
}

TEST(StorageCode, ChangesWithTheMatrix) {
    const Matrix m = random_matrix(40, 3, 1);
    Matrix t = m;
    int code = 11;
    trancs2(t.n, t.ia, t.ja, t.a, code);
    EXPECT_EQ(code, 12);
    EXPECT_EQ(dense(t), transposed(dense(m)));
    trancs2(t.n, t.ia, t.ja, t.a, code);
    EXPECT_EQ(code, 11);
    // The arrays can be compared directly because random_matrix sorts its rows and transposing
    // twice gives sorted rows again.
    EXPECT_EQ(t.ja, m.ja);
    EXPECT_EQ(t.a, m.a);
    trancs2(t.n, t.ia, t.ja, t.a, code = 41);
    EXPECT_EQ(code, 41);
    EXPECT_EQ(t.a, m.a);

    Matrix triangle{3, {1, 3, 4, 5}, {1, 3, 2, 3}, {11, 13, 22, 33}};
    trancs2(3, triangle.ia, triangle.ja, triangle.a, code = 111);
    EXPECT_EQ(code, 11);
    EXPECT_EQ(dense(triangle), (Dense{{11, 0, 13}, {0, 22, 0}, {13, 0, 33}}));
}

TEST(StorageCode, PatternIsTransposedWithoutItsDiagonal) {
    Array<int> ia{1, 3, 4, 6}, ja{1, 2, 3, 1, 3};
    // Without (1, 1) and (3, 3) the entries (1, 2), (2, 3), (3, 1) remain, which turn into (2, 1),
    // (3, 2), (1, 3).
    trancs6(3, ia, ja, 12);
    EXPECT_EQ(ia, (Array<int>{1, 2, 3, 4}));
    EXPECT_EQ(Array<int>(ja.part(1, 3)), (Array<int>{3, 1, 2}));
}

TEST(Copies, ReadAndWriteWithTheirStrides) {
    const Array<int> ia{1, 0, 2, 0, 4}, ja{2, 0, 1, 0, 2};
    const Array<double> a{12, 0, 21, 0, 22};
    Array<int> iao(3), jao(3);
    Array<double> ao(3);
    cscopy(2, ia, ja, a, 2, iao, jao, ao, 1);
    EXPECT_EQ(dense(2, 2, iao, jao, ao), (Dense{{0, 12}, {21, 22}}));
    iao(1) = 5;
    cscopy(0, ia, ja, a, 1, iao, jao, ao, 1);
    EXPECT_EQ(iao(1), 5);
}

TEST(Copies, ListPositions) {
    Array<int> pos(3);
    lenpos(3, Array<int>{2, 0, 5}, pos);
    EXPECT_EQ(pos, (Array<int>{1, 3, 3}));
    iseqst(3, 4, pos);
    EXPECT_EQ(pos, (Array<int>{1, 5, 9}));
}

}  // namespace
}  // namespace torvenix
