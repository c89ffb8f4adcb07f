/*
 * Cuts pieces out of small sparse matrices, or puts new entries in, and compares them with results
 * written out by hand. Matrices are stored by rows with indices from 1, and the dense pieces are
 * expected row by row. Where a routine uses a work array or is called twice, the test also checks
 * that nothing is left behind.
 */
#include "kx4/sparse/submatrices.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::Dense;
using testing::dense;
using testing::matrix;
using testing::Matrix;

TEST(Submatrices, DenseForAnIndexSet) {
    const Matrix m = matrix({{1, 2, 3}, {4, 0, 6}, {7, 8, 9}});
    Array<double> g(4);
    Array<int> pos(3, 0);
    // With the list 3, 2 the piece is m(3,3), m(3,2), m(2,3), m(2,2) = 9, 8, 6, 0; an entry that
    // is not stored gives zero. Four places are needed, so the call with three must fail.
    symex1(m.ia, m.ja, m.a, g, 4, Array<int>{3, 2}, 2, pos);
    EXPECT_EQ(g, (Array<double>{9, 8, 6, 0}));
    EXPECT_EQ(pos, Array<int>(3, 0));
    const std::string report = testing::fatal_report([&] {
        symex1(m.ia, m.ja, m.a, g, 3, Array<int>{3, 2}, 2, pos);
    });
    EXPECT_NE(report.find("missing space:"), std::string::npos);
}

TEST(Submatrices, ValuesOnAnotherPattern) {
    const Matrix m = matrix({{1, 2, 0, 3}, {0, 0, 0, 0}, {0, 5, 0, 0}});
    const Array<int> ib{1, 4, 5, 8}, jb{1, 3, 4, 2, 1, 2, 4};  // without the entry in column 2 of row 1
    Array<double> b(7);
    // Places of the pattern that m lacks become zero, and the 2 of row 1 is dropped because the
    // pattern has no place for it.
    patfill(3, m.ia, m.ja, m.a, ib, jb, b);
    EXPECT_EQ(b, (Array<double>{1, 0, 3, 0, 0, 5, 0}));
}

TEST(Submatrices, NewCouplings) {
    Matrix m = matrix({{1, 0, 2}, {0, 3, 0}, {0, 0, 4}});
    // three parts: 1-2 joined by nodes 3 and 2, 1-3 not at all, 2-3 by 1 and 2
    const Array<int> t1{0, 0, 0, 3, 0, 0, 0, 1, 0}, t2{0, 0, 0, 2, 0, 0, 5, 2, 0};
    // The tables are stored by columns, so place 7 is the pair 1-3. Its t1 is zero, and the 9 must
    // not turn up in the matrix.
    const Array<double> v{0, 0, 0, 7, 0, 0, 9, 8, 0};
    maddco(3, 3, m.ia, m.ja, m.a, t1, t2, v);
    EXPECT_EQ(dense(m), (Dense{{1, 8, 2}, {0, 3, 7}, {0, 0, 4}}));

    // The same couplings again must find their entries and not add second ones: the rows keep 3, 2
    // and 1 entries.
    maddco(3, 3, m.ia, m.ja, m.a, t1, t2, v);  // entries that are there already
    EXPECT_EQ(m.ia, (Array<int>{1, 4, 6, 7}));
}

TEST(Submatrices, IndexListsInANewOrder) {
    Array<int> ia{1, 2, 3, 4}, ja(5);
    etreorg(3, ia, ja, Array<int>{1, 2, 3}, Array<int>{1, 2, 3}, Array<int>{1, 4, 5, 6});  // lists may overlap
    EXPECT_EQ(ia, (Array<int>{1, 4, 5, 6}));
    EXPECT_EQ(ja, (Array<int>{1, 2, 3, 2, 3}));
}

TEST(Submatrices, DiagonalBlocksAndWhatIsRightOfThem) {
    const Matrix m = matrix({{1, 2, 3}, {4, 5, 6}, {7, 8, 9}});
    const Array<int> sizes{2, 1};
    for (int call = 1; call <= 2; ++call) {
        Array<double> blocks(5, 0.0);
        int outside;
        dblkext(3, 2, sizes, outside, m.ia, m.ja, m.a, blocks);
        EXPECT_EQ(blocks, (Array<double>{1, 2, 4, 5, 9}));
        // 3 and 6 on the right, 7 and 8 on the left of the blocks.
        EXPECT_EQ(outside, 4);
    }
    Array<int> ic(4), jc(2);
    Array<double> c(2);
    blkupr(2, sizes, m.ia, m.ja, m.a, ic, jc, c);
    EXPECT_EQ(dense(3, 3, ic, jc, c), (Dense{{0, 0, 3}, {0, 0, 6}, {0, 0, 0}}));
}

}  // namespace
}  // namespace torvenix
