/*
 * Checks small kernels on indexed vectors, patterns, rows and lists, mostly with results that can
 * be worked out by hand. Several tests send the same arrays through successive calls, so an
 * expected value often rests on what the call before left, and the order of calls matters. The
 * dynamic lists have a start and a length each, so one can shrink while the next stays in place.
 */
#include "kx4/sparse/row_kernels.h"

#include <cmath>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(IndexedVector, ActsOnItsPlacesOnly) {
    const Array<int> ind{3, 1};
    const Array<double> x{10, 20};
    Array<double> y{1, 2, 3}, taken(2);
    ixaxpy(2, 2, x, ind, y);
    EXPECT_EQ(y, (Array<double>{41, 2, 23}));
    EXPECT_EQ(ixdot(2, x, ind, y), 230 + 820);
    ixgat(2, y, taken, ind);
    EXPECT_EQ(taken, (Array<double>{23, 41}));
    ixgatz(2, y, taken, ind);
    EXPECT_EQ(y, (Array<double>{0, 2, 0}));
    ixsct(2, x, ind, y);
    EXPECT_EQ(y, (Array<double>{20, 2, 10}));
    // With c = 0 and s = 1 the rotation swaps the two vectors and negates what goes into y.
    ixrot(2, taken, ind, y, 0, 1);
    EXPECT_EQ(taken, (Array<double>{10, 20}));
    EXPECT_EQ(y, (Array<double>{-41, 2, -23}));
}

TEST(Patterns, LoseTheirUpperPartOrTheirDiagonal) {
    const Array<int> ia{1, 3, 5}, ja{2, 1, 1, 3};
    Array<int> lower_ia = ia, lower_ja = ja, copy_ia(3), copy_ja(4);
    patlow1(2, lower_ia, lower_ja);
    EXPECT_EQ(lower_ia, (Array<int>{1, 2, 3}));
    EXPECT_EQ(Array<int>(lower_ja.part(1, 2)), (Array<int>{1, 1}));
    patlow2(2, ia, ja, copy_ia, copy_ja);  // the copy stops at the first column beyond the diagonal
    // Row 1 lists column 2 before 1 and so comes out empty; patlow1 above does not need the
    // columns in order.
    EXPECT_EQ(copy_ia, (Array<int>{1, 1, 2}));

    Array<int> graph_ia{1, 4, 5, 5}, graph_ja{1, 2, 1, 2};  // a diagonal entry twice, and a row without one
    rmdiag1(3, graph_ia, graph_ja);
    EXPECT_EQ(graph_ia, (Array<int>{1, 2, 2, 2}));
    EXPECT_EQ(graph_ja(1), 2);

    const Matrix m = matrix({{1, 2}, {3, 4}});
    Array<double> a(2);
    rmdiag2(2, m.ia, m.ja, m.a, copy_ia, copy_ja, a);
    EXPECT_EQ(dense(2, 2, copy_ia, copy_ja, a), (Dense{{0, 2}, {3, 0}}));
}

TEST(Patterns, CarryMarksAsSigns) {
    const Matrix m = matrix({{1, -2, 3}, {0, 5, 6}, {-7, 0, 9}});
    Array<int> ja = m.ja;
    negmark(3, m.ia, ja, m.a);
    // The diagonal and the negative entries are marked; the 3 and the 6 beside the diagonal are
    // not.
    EXPECT_EQ(ja, (Array<int>{-1, -2, 3, -2, 3, -1, -3}));
    negunmk(3, m.ia, ja);
    EXPECT_EQ(ja, m.ja);
}

TEST(Rows, AreCombinedAndScaled) {
    Matrix m = matrix({{2, 3, 0}, {0, 4, 5}, {1, 0, 8}});
    Array<double> y{100, 0, 0};
    atxlist(m.ia, m.ja, m.a, 2, Array<int>{3, 1}, Array<double>{10, 1}, y);
    // The rows are added to what y held: y(1) = 100 + 10 * 1 + 1 * 2.
    EXPECT_EQ(y, (Array<double>{112, 3, 80}));
    // The diagonal entries stand at places 1, 3 and 6. They multiply what follows them in their
    // rows, so 3 becomes 2 * 3 and 5 becomes 4 * 5; the 1 before the diagonal of row 3 stays.
    udmul(3, Array<int>{1, 3, 6}, m.ia, m.a);
    EXPECT_EQ(dense(m), (Dense{{2, 6, 0}, {0, 4, 20}, {1, 0, 8}}));
    // Each column is divided by its own number. A row ends where the next one starts, hence
    // ia.from(2) for the ends.
    cdivd(3, m.ia, m.ia.from(2), m.ja, m.a, Array<double>{1, 2, 4});
    EXPECT_EQ(dense(m), (Dense{{2, 3, 0}, {0, 2, 5}, {1, 0, 2}}));
}

TEST(DiagonalCompensation, MovesPositiveEntriesToTheDiagonal) {
    const Array<int> ia{1, 5}, ja{1, 2, 3, 4};
    Array<int> iao(2), jao(4);
    Array<double> ao(4);
    int count;
    double norm;
    csdcr(1, ia, ja, Array<double>{4, 1, -2, 0}, iao, jao, ao, count, norm);
    EXPECT_EQ(dense(1, 4, iao, jao, ao), (Dense{{5, 0, -2, 0}}));
    EXPECT_EQ(count, 1);
    EXPECT_EQ(norm, 1);
    const std::string report = fatal_report([&] {
        csdcr(1, Array<int>{1, 2}, Array<int>{2}, Array<double>{1}, iao, jao, ao, count, norm);
    });
    EXPECT_NE(report.find(" diagonal elements assumed"), std::string::npos) << report;
}

TEST(JacobiRotation, DiagonalizesABlock) {
    for (const auto& [a11, a12, a22] : {std::array{1., 1., 1.}, {1., 2., -3.}, {-5., 0.1, 2.}, {3., 0., 2.}}) {
        double d1, d2, c, s;
        jacrot2(a11, a12, a22, d1, d2, c, s);
        // The block is rebuilt from its rotation, so the test fixes neither the order of d1 and d2
        // nor the signs of c and s.
        EXPECT_NEAR(c * c * d1 + s * s * d2, a11, 1e-14);
        EXPECT_NEAR(c * s * (d1 - d2), a12, 1e-14);
        EXPECT_NEAR(s * s * d1 + c * c * d2, a22, 1e-14);
    }
}

TEST(DiagonalDominance, IsCountedByColumnsAndRows) {
    const Matrix m = matrix({{2, 1}, {1, 1}});
    int ncd, nce, nrd, nre;
    double rcd, rcn, rrd, rrn;
    ddomst(2, m.ia, m.ja, m.a, ncd, nce, rcd, rcn, nrd, nre, rrd, rrn);
    EXPECT_EQ((Array<int>{ncd, nce, nrd, nre}), (Array<int>{1, 1, 1, 1}));
    EXPECT_EQ((Array<double>{rcd, rcn, rrd, rrn}), (Array<double>{2, 1, 2, 1}));
}

TEST(DynamicList, DropsItsSmallEntries) {
    // List 2 stands in slots 3..6, its diagonal in slot 4; list 1 has its diagonal in slot 1.
    const Array<int> start{1, 3};
    const Array<int> indices{1, 0, 3, 2, 1, 4};
    const Array<double> values{3, 0, 0.5, 0.01, 4, 0.02};
    Array<int> len{1, 4}, ind = indices;
    Array<double> val = values, w(4, 0.0);
    dsdrop(4, 2, start, len, ind, val, 0);
    EXPECT_EQ(len(2), 4);
    dsdrop(4, 2, start, len, ind, val, 9);  // only the diagonal stays
    // The diagonal 0.01 stays although it is the smallest entry, and moves up to the first slot of
    // its list.
    EXPECT_EQ(std::tuple(len(2), ind(3), val(3)), std::tuple(1, 2, 0.01));

    len = {1, 4}, ind = indices, val = values;
    dsdrops(4, 2, start, len, ind, val, 1, w);
    EXPECT_EQ(len(2), 2);
    EXPECT_EQ(ind, (Array<int>{1, 0, 2, 1, 0, 0}));
    // The squares of the dropped 0.5 and 0.02 go to w under their indices 3 and 4, and the freed
    // slots of ind become 0.
    EXPECT_EQ(w, (Array<double>{0, 0, 0.25, 0.02 * 0.02}));

    len = {1, 4}, ind = indices, val = values;
    val(5) = -0.25;
    dsdropn(4, 2, start, len, ind, val, 0.3, Array<int>{1, 4, 1, 1});
    EXPECT_EQ(len(2), 2);
    // Dropped are -0.25 with index 1 and 0.02 with index 4. The last argument names slot 1 for
    // both, and their squares join that of the 3 there.
    EXPECT_NEAR(val(1), std::sqrt(9 + 0.25 * 0.25 + 0.02 * 0.02), 1e-15);

    // The rows of a second structure forget that they had entry 2.
    len = {1, 4}, ind = indices, val = values;
    const Array<int> row_start{1, 1, 1, 4};
    Array<int> row_len{0, 0, 3, 1}, row_ind{2, 5, 6, 7};
    // The entries 3 and 4 are dropped from list 2. Row 3 fills the place of its 2 with its last
    // index, 6, and shrinks to two; row 4 holds no 2 and stays.
    dsdropc(4, 2, start, len, ind, val, row_start, row_len, row_ind, 1);
    EXPECT_EQ(row_len, (Array<int>{0, 0, 2, 1}));
    EXPECT_EQ(row_ind, (Array<int>{6, 5, 6, 7}));
}

TEST(Groups, CountTheColumnsThatTheirRowsReach) {
    const Array<int> ia{1, 3, 5, 6}, ja{1, -2, 2, 3, 3};
    Array<int> count(1);
    grpnbcnt(3, 1, Array<int>{1, 3}, Array<int>{1, -2}, ia, ja, count);
    EXPECT_EQ(count(1), 2);
}

TEST(EdgeList, BecomesAdjacencyWithTheVertexLast) {
    Array<int> start(4), neighbours(5);
    edgadj(1, Array<int>{1}, Array<int>{1, 2}, 3, start, neighbours);
    // The edge takes a place at each of its ends and each vertex one for itself, even vertex 3
    // without neighbours: 2 + 3 = 5.
    EXPECT_EQ(start, (Array<int>{1, 3, 5, 6}));
    EXPECT_EQ(neighbours, (Array<int>{2, 1, 1, 2, 3}));
}

}  // namespace
}  // namespace torvenix
