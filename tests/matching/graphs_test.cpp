/*
 * Checks the matching and graph routines on small inputs whose answers are worked out by hand or
 * by a slower search written here. Random matrices go to csr_wmatch and are compared with
 * heaviest, and random graphs go to mstprim and are compared with a plain scan; the other tests
 * compare with fixed arrays. Vertices count from 1 and a 0 stands for no partner or no parent,
 * save for pm_driver, whose vertices count from 0 and whose failure leaves -1.
 */
#include <algorithm>
#include <cmath>
#include <random>

#include "kx4/matching/general_graphs.h"
#include "kx4/matching/graph_helpers.h"
#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

/// Heaviest matching of the vertices not in `used`, by trying everything.
double heaviest(const Dense& weight, unsigned used = 0) {
    // The mask has one bit for each vertex, so the order may not exceed the bits of an unsigned;
    // running time limits it far sooner.
    const unsigned n = weight.size();
    unsigned i = 0;
    while (i < n && used >> i & 1) ++i;
    if (i == n) return 0;
    // The lowest free vertex either stays single, as here, or pairs with a later one below. Fixing
    // that vertex first means that each matching is tried once.
    double best = heaviest(weight, used | 1u << i);
    // Starting beyond i reads only entries above the diagonal, which is what makes this the
    // reference for the upper triangle.
    for (unsigned j = i + 1; j < n; ++j)
        if (!(used >> j & 1) && weight[i][j] != 0)
            best = std::max(best, std::abs(weight[i][j]) + heaviest(weight, used | 1u << i | 1u << j));
    return best;
}

TEST(GeneralMatching, IsTheHeaviestOfTheUpperTriangle) {
    // Orders run from 3 to 10, small enough for the exhaustive search.
    for (unsigned seed = 1; seed <= 60; ++seed) {
        const Matrix m = random_matrix(3 + seed % 8, 2 + seed % 4, seed);
        const Dense a = dense(m);
        Array<int> mate(m.n);
        csr_wmatch(m.n, m.ia, m.ja, m.a, mate);
        double weight = 0;
        for (int i = 1; i <= m.n; ++i) {
            if (mate(i) == 0) continue;
            EXPECT_EQ(mate(mate(i)), i);
            // Each pair is counted once, at its lower vertex, where the entry lies above the
            // diagonal.
            if (mate(i) > i) weight += std::abs(a[i - 1][mate(i) - 1]);
        }
        // The tolerance is relative, so a matching of weight 0 has to agree exactly.
        EXPECT_NEAR(weight, heaviest(a), 1e-12 * weight) << "seed " << seed;
    }
}

TEST(GeneralMatching, LeavesVerticesWithoutEdgesAlone) {
    const Matrix lower = matrix({{1, 0}, {5, 1}});  // an entry below the diagonal is no edge
    Array<int> mate(2);
    csr_wmatch(2, lower.ia, lower.ja, lower.a, mate);
    EXPECT_EQ(mate, (Array<int>{0, 0}));
}

TEST(PerfectMatching, IsTheCheapestOne) {
    // A path of four, whose cheap middle edge would leave its ends alone; then a triangle.
    Array<int> mate(4);
    // The edges 0-1, 1-2 and 2-3 cost 9, 1 and 9. Taking 1-2 would strand 0 and 3, so the one
    // perfect matching costs 18.
    pm_driver(4, 3, Array<int>{0, 1, 1, 2, 2, 3}, Array<int>{9, 1, 9}, mate);
    EXPECT_EQ(mate, (Array<int>{1, 0, 3, 2}));
    ::testing::internal::CaptureStderr();
    pm_driver(3, 3, Array<int>{0, 1, 1, 2, 2, 0}, Array<int>{1, 1, 1}, mate);
    EXPECT_EQ(::testing::internal::GetCapturedStderr(), "perfect_match failed\n");
    // Three vertices cannot all be paired, so their entries become -1; the fourth lies beyond them
    // and keeps the 2 of the first call.
    EXPECT_EQ(mate, (Array<int>{-1, -1, -1, 2}));
}

TEST(SelectedEdges, MakeASymmetricGraphWithAUnitDiagonal) {
    Array<int> ia(4), ja(7);
    Array<double> a(7);
    // The selection {3, 1} picks edges 2-3 with value 7 and 1-2 with value 5. Each is stored in
    // both rows behind the diagonal 1, which takes 3 + 2 * 2 = 7 places; row 2 lists column 3
    // before 1 because edge 3 was selected first.
    edg2csr(3, 2, Array<int>{3, 1}, Array<int>{1, 1, 2}, Array<int>{2, 3, 3}, Array<double>{5, 6, 7}, ia, ja, a);
    EXPECT_EQ(ia, (Array<int>{1, 3, 6, 8}));
    EXPECT_EQ(ja, (Array<int>{1, 2, 2, 3, 1, 3, 2}));
    EXPECT_EQ(a, (Array<double>{1, 5, 1, 7, 5, 1, 7}));
}

TEST(DiagonalWeights, AreSharedOutAmongTheEdges) {
    Matrix m = matrix({{6, 1, 1}, {1, 4, 0}, {1, 0, 2}});
    dgwgt(m.n, m.ia, m.ja, m.a);
    // Each diagonal is divided by the number of its row's edges: 6 / 2 + 4 / 1 = 7 for edge 1-2
    // and 6 / 2 + 2 / 1 = 5 for edge 1-3.
    EXPECT_EQ(dense(m), (Dense{{0, 7, 5}, {7, 0, 0}, {5, 0, 0}}));
    Matrix single = matrix({{5}});
    dgwgt(1, single.ia, single.ja, single.a);
    // A vertex without edges has nowhere to put its weight; the diagonal still becomes 0.
    EXPECT_EQ(single.a, Array<double>{0});
}

TEST(SplitGraph, GivesEveryVertexATwin) {
    Matrix m = matrix({{5, 2, 0}, {3, 6, 4}, {0, 1, 7}});
    // The result is written over the input, so the arrays must have their final size before the
    // call: 2 * 3 + 1 pointers, and 2 * 7 + 2 * 3 = 20 entries for two copies and the links
    // between twins.
    m.ia.resize(7);
    m.ja.resize(20);
    m.a.resize(20);
    splitvx(3, m.ia, m.ja, m.a);
    EXPECT_EQ(dense(6, 6, m.ia, m.ja, m.a), (Dense{{5, 2, 0, 5, 0, 0},
                                                   {3, 6, 4, 0, 6, 0},
                                                   {0, 1, 7, 0, 0, 7},
                                                   {5, 0, 0, 5, 2, 0},
                                                   {0, 6, 0, 3, 6, 4},
                                                   {0, 0, 7, 0, 1, 7}}));
    // The dense picture cannot show the order within a row: the link to the twin comes last, also
    // in rows 4 to 6, where its column is the lowest.
    EXPECT_EQ(m.ja, (Array<int>{1, 2, 4, 1, 2, 3, 5, 2, 3, 6, 4, 5, 1, 4, 5, 6, 2, 5, 6, 3}));
}

TEST(SpanningTree, HasTheWeightOfAPlainSearch) {
    const Matrix path = matrix({{0, 1, 0}, {1, 0, 2}, {0, 2, 0}});
    Array<int> parent(3);
    mstprim(3, path.ia, path.ja, path.a, 1, parent);
    EXPECT_EQ(parent, (Array<int>{0, 1, 2}));

    // Against a plain scan of all candidates, with many equal weights.
    for (unsigned seed = 1; seed <= 20; ++seed) {
        Matrix m = random_matrix(40, 5, seed, true);
        // The weight depends on i + j alone, so both directions of an edge agree, and just four
        // values make ties frequent.
        for (int i = 1; i <= m.n; ++i)
            for (int k = m.ia(i); k < m.ia(i + 1); ++k) m.a(k) = (i + m.ja(k)) % 4;
        // Vertices start with the root as parent, and those next to it keep it unless a cheaper
        // edge turns up.
        Array<int> expected(m.n, 1), cand(m.n - 1);
        Array<double> key(m.n, 1e100);
        Array<bool> outside(m.n, true);
        expected(1) = 0;
        outside(1) = false;
        for (int v = 2; v <= m.n; ++v) cand(v - 1) = v;
        for (int k = m.ia(1); k < m.ia(2); ++k) key(m.ja(k)) = m.a(k);
        // The scan can stop with one candidate left, since its parent is settled once the vertex
        // before it has updated the keys.
        for (int left = m.n - 1; left >= 2; --left) {
            int best = 1;
            for (int p = 2; p <= left; ++p)
                if (key(cand(p)) < key(cand(best))) best = p;
            const int v = cand(best);
            // The last candidate fills the gap. This changes the order of the candidates and so
            // decides later ties, on which the exact comparison of parents depends.
            cand(best) = cand(left);
            outside(v) = false;
            // Only a strictly smaller weight replaces a parent, so of equal edges the first one
            // found stays.
            for (int k = m.ia(v); k < m.ia(v + 1); ++k)
                if (outside(m.ja(k)) && key(m.ja(k)) > m.a(k)) {
                    key(m.ja(k)) = m.a(k);
                    expected(m.ja(k)) = v;
                }
        }
        Array<int> tree(m.n);
        mstprim(m.n, m.ia, m.ja, m.a, 1, tree);
        EXPECT_EQ(tree, expected) << "seed " << seed;
    }
}

TEST(DepthFirstSearch, NumbersVerticesBeforeOrAfterWhatHangsBelowOrByLevels) {
    // Edges 2-4, 4-1, 2-5 and the pair 3-6.
    const Matrix m = matrix({{1, 0, 0, 1, 0, 0},
                             {0, 1, 0, 1, 1, 0},
                             {0, 0, 1, 0, 0, 1},
                             {1, 1, 0, 1, 0, 0},
                             {0, 1, 0, 0, 1, 0},
                             {0, 0, 1, 0, 0, 1}});
    Array<int> order(6), number(6);
    // The search starts at 2 and begins again at 3, the lowest vertex not yet reached. The second
    // array is the inverse of the first: vertex 4 comes second, so number(4) is 2.
    dfspre(6, m.ia, m.ja, 2, order, number);
    EXPECT_EQ(order, (Array<int>{2, 4, 1, 5, 3, 6}));
    EXPECT_EQ(number, (Array<int>{3, 1, 5, 2, 4, 6}));
    dfspost(6, m.ia, m.ja, 2, order, number);
    EXPECT_EQ(order, (Array<int>{1, 4, 5, 2, 6, 3}));
    EXPECT_EQ(number, (Array<int>{1, 4, 6, 2, 3, 5}));
    Array<int> level(6);
    dfslvl(6, m.ia, m.ja, 2, order, number, level);
    // Levels count from 1 at each starting vertex. Vertices 2 and 3 are on level 1, then 4, 5 and
    // 6, and 1 is last; within a level they ascend.
    EXPECT_EQ(order, (Array<int>{2, 3, 4, 5, 6, 1}));
    EXPECT_EQ(number, (Array<int>{2, 4, 1, 5, 3, 6}));  // as they were visited
    EXPECT_EQ(level, (Array<int>{3, 1, 1, 2, 2, 2}));
}

TEST(GraphInput, ReadsOrderPointersAndColumns) {
    ScriptedConsole console;
    const TemporaryFolder folder;
    open_to_write(50, "graph");
    // Commas, blanks and line ends all separate numbers. The last pointer, 4, says that three
    // columns follow.
    write_text(50, "2\n1 2,\n4\n2 1\n2");
    close_channel(50);
    open_to_read(50, "graph");
    int n = 7;
    Array<int> ia, ja;
    // Channel 0 reads nothing, so n keeps its 7.
    rdgraph(0, n, ia, ja);
    EXPECT_EQ(n, 7);
    rdgraph(50, n, ia, ja);
    close_channel(50);
    EXPECT_EQ(n, 2);
    EXPECT_EQ(ia, (Array<int>{1, 2, 4}));
    EXPECT_EQ(ja, (Array<int>{2, 1, 2}));

    // In turn: a negative order, pointers that decrease, a first pointer other than 1, and column
    // 3 in a graph of order 2.
    for (const char* damaged : {"-1\n1\n", "2\n1 3 2\n1\n", "2\n0 1 2\n1\n", "2\n1 2 3\n1 3\n"}) {
        open_to_write(50, "graph");
        write_text(50, damaged);
        close_channel(50);
        open_to_read(50, "graph");
        EXPECT_NE(fatal_report([&] { rdgraph(50, n, ia, ja); }).find("rdgraph"), std::string::npos) << damaged;
        close_channel(50);
    }
}

}  // namespace
}  // namespace torvenix
