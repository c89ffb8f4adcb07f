/*
 * Orders graphs by breadth-first levels and checks the level lists, the choice of a starting node
 * and the resulting permutation. The lower routines lvlbld and lvlroot are tested directly, cmall
 * through the helper ordered, and rcm2 against cmall on the same graph. Small graphs pin exact
 * orders, a shuffled grid checks the bandwidth, and graphs of a million nodes check that size does
 * no harm.
 */
#include "kx4/ordering/cuthill_mckee.h"

#include <cstdlib>

#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

Array<int> ordered(const TestGraph& g, int variant = 0) {
    Array<int> perm(g.n);
    cmall(g.n, g.xadj, g.adjncy, perm, variant);
    return perm;
}

TEST(LevelStructure, ListsTheComponentLevelByLevel) {
    const TestGraph g = graph(7, {{1, 4}, {1, 3}, {3, 6}, {4, 6}, {6, 2}, {5, 7}});
    Array<int> mask(g.n, 1), xls(g.n + 1), ls(g.n);
    int levels;
    lvlbld(1, g.xadj, g.adjncy, mask, levels, xls, ls);
    EXPECT_EQ(levels, 4);
    // Level k fills ls from xls(k) to xls(k + 1) - 1, so level 2 is places 2 and 3, nodes 3 and 4.
    // Nodes 5 and 7 are not connected to node 1 and stay out.
    EXPECT_EQ(Array<int>(xls.part(1, 5)), (Array<int>{1, 2, 4, 5, 6}));
    EXPECT_EQ(Array<int>(ls.part(1, 5)), (Array<int>{1, 3, 4, 6, 2}));
    EXPECT_EQ(mask, Array<int>(g.n, 1));
}

TEST(LevelStructure, FindsTheEndOfAPath) {
    // From node 3 both ends are equally far, and node 1 is taken.
    for (const auto& [start, end] : {std::pair{2, 5}, {3, 1}, {4, 1}}) {
        const TestGraph g = path(5);
        Array<int> mask(g.n, 1), xls(g.n + 1), ls(g.n);
        int root = start, levels;
        lvlroot(root, g.xadj, g.adjncy, mask, levels, xls, ls);
        EXPECT_EQ(root, end) << start;
        EXPECT_EQ(levels, 5);
    }
}

TEST(CuthillMcKee, OrdersByDegreeAndKeepsTheOrderOfEquals) {
    // from node 1: 4 has degree 1, 2 and 3 have degree 2
    const TestGraph g = graph(6, {{1, 2}, {1, 3}, {1, 4}, {2, 6}, {3, 5}});
    // Read from the back, this is 1, then 4 for its lower degree, then 2 and 3, and last their
    // neighbours 6 and 5.
    EXPECT_EQ(ordered(g, 1), (Array<int>{5, 6, 3, 2, 4, 1}));
}

TEST(CuthillMcKee, TakesComponentsByTheirLowestNode) {
    const TestGraph g = graph(6, {{1, 4}, {1, 6}, {2, 5}, {5, 3}});
    // Each component is reversed in its own place. The first starts from node 4, at the far side
    // of node 1, and gives 4, 1, 6 before the reversal.
    EXPECT_EQ(ordered(g), (Array<int>{6, 1, 4, 3, 5, 2}));
    EXPECT_EQ(ordered(g, 1), (Array<int>{6, 4, 1, 3, 5, 2}));  // from node 1, where it stands
}

TEST(CuthillMcKee, NarrowsTheBandOfAShuffledGrid) {
    const int k = 20;
    const TestGraph g = grid(k);
    const auto shuffled = [&](int v) { return (v * 177) % 401; };  // 401 is prime: a permutation of 1..400
    Edges edges;
    for (int v = 1; v <= g.n; ++v)
        for (int e = g.xadj(v); e < g.xadj(v + 1); ++e) edges.push_back({shuffled(v), shuffled(g.adjncy(e))});
    const TestGraph s = graph(g.n, edges);
    const Array<int> perm = ordered(s);
    ASSERT_TRUE(is_permutation(s.n, perm));
    Array<int> place(s.n);
    for (int i = 1; i <= s.n; ++i) place(perm(i)) = i;
    int band = 0;
    for (int v = 1; v <= s.n; ++v)
        for (int e = s.xadj(v); e < s.xadj(v + 1); ++e)
            band = std::max(band, std::abs(place(v) - place(s.adjncy(e))));
    EXPECT_LE(band, k + 1);
}

TEST(CuthillMcKee, TakesChainsAndHubsOfAnySize) {
    const int n = 1000000;
    // One nested call per node would go a million deep on the path, and reading the hub's list
    // once per leaf would take about 1e12 steps on the star.
    EXPECT_EQ(ordered(path(n))(1), n);
    EXPECT_EQ(ordered(star(n, 1))(n - 1), 1);  // after one leaf, before the others
}

TEST(CuthillMcKee, MatrixFormReversesTheWholeOrder) {
    Matrix m = random_matrix(25, 1, 3, true);
    TestGraph g{m.n, {1}, {}};
    for (int i = 1; i <= m.n; ++i) {
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) != i) g.adjncy.append(m.ja(k));
        g.xadj.append(static_cast<int>(g.adjncy.size()) + 1);
    }
    Array<int> expected = ordered(g), perm(m.n);
    // The flip covers all components at once: 6, 1, 4, 3, 5, 2 would become 2, 5, 3, 4, 1, 6.
    ivflip(m.n, expected);
    const Dense before = dense(m);
    rcm2(m.n, m.ia, m.ja, m.a, 11, perm, 1);
    EXPECT_EQ(perm, expected);
    const Dense after = dense(m);
    for (int i = 1; i <= m.n; ++i)
        for (int j = 1; j <= m.n; ++j) EXPECT_EQ(after[i - 1][j - 1], before[perm(i) - 1][perm(j) - 1]);
}

}  // namespace
}  // namespace torvenix
