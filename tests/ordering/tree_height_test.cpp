/*
 * Checks methods that reorder a sparse symmetric matrix to make its elimination tree lower. A test
 * hands a method and a starting order to apply, which runs the method, verifies the permutation
 * and its inverse, and then measures tree height and factor entries from the resulting order
 * alone. The last test compares jkincr with a plain round-by-round search on the filled graph.
 */
#include "kx4/ordering/tree_height.h"

#include <functional>

#include "kx4/ordering/elimination_tree.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/dropping.h"
#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

struct Ordered {
    Array<int> perm;
    int height = 0, entries = 0;
    std::string report;
};

using Method = std::function<void(int, cints, cints, ints, ints, int, int)>;

// Height counts edges, so the path of 9 nodes in natural order, a single chain, gives 8.
int height_of(const TestGraph& g, cints perm) {
    Array<int> invp(g.n), parent(g.n), height(g.n);
    for (int v = 1; v <= g.n; ++v) invp(perm(v)) = v;
    eltreep(g.n, g.xadj, g.adjncy, parent, perm, invp);
    elheight(g.n, parent, height);
    return *std::max_element(height.begin(), height.end());
}

Ordered apply(const Method& method, const TestGraph& g, const Array<int>& start, int level = 1) {
    // The method changes perm and invp in place, so result.perm starts as a copy of start and invp
    // has to be its inverse beforehand.
    Ordered result{start, 0, 0, {}};
    Array<int> invp(g.n);
    for (int v = 1; v <= g.n; ++v) invp(start(v)) = v;
    const ScriptedConsole console;
    method(g.n, g.xadj, g.adjncy, result.perm, invp, 0, level);
    EXPECT_TRUE(is_permutation(g.n, result.perm));
    for (int v = 1; v <= g.n; ++v) EXPECT_EQ(invp(result.perm(v)), v);
    result.height = height_of(g, result.perm);
    result.entries = entries_of_factor(g, result.perm);
    result.report = console.transcript();
    return result;
}

Array<int> natural(int n) {
    Array<int> p(n);
    for (int v = 1; v <= n; ++v) p(v) = v;
    return p;
}

TEST(TreeHeight, OfAPathIsHalved) {
    const TestGraph g = path(9);
    EXPECT_EQ(height_of(g, natural(9)), 8);
    const Ordered rotated = apply(elrot, g, natural(9)), chained = apply(elchain, g, natural(9)),
                  rounds = apply(JESSKEES, g, natural(9));
    // A root in the middle over two chains of four nodes gives height 4. The 17 entries are 9
    // diagonal ones and 8 edges, which means no fill.
    EXPECT_EQ(rotated.height, 4);
    EXPECT_EQ(rotated.entries, 17);
    EXPECT_EQ(rounds.height, 4);
    EXPECT_EQ(rounds.perm, (Array<int>{1, 9, 2, 8, 3, 7, 4, 6, 5}));
    EXPECT_LT(chained.height, 8);
}

TEST(TreeHeight, WhatIsLowStaysAsItIs) {
    const TestGraph arrow = star(5, 5), clique = complete(4);
    for (const Method& method : {Method(elrot), Method(elchain), Method(JESSKEES)}) {
        EXPECT_EQ(apply(method, arrow, natural(5)).perm, natural(5));
        // Every order of a clique gives one chain, here of height 3, so only the height is
        // compared.
        EXPECT_EQ(apply(method, clique, natural(4)).height, 3);
    }
}

TEST(TreeHeight, RotationsAndRoundsKeepTheFill) {
    for (unsigned seed = 1; seed <= 40; ++seed) {
        const TestGraph g = random_graph(50, 45 + static_cast<int>(seed), seed);  // a forest, as a rule
        const int before = entries_of_factor(g, natural(g.n)), height = height_of(g, natural(g.n));
        const Ordered rotated = apply(elrot, g, natural(g.n)), rounds = apply(JESSKEES, g, natural(g.n));
        EXPECT_LE(rotated.height, height) << seed;
        EXPECT_LE(rotated.entries, before) << seed;
        EXPECT_LE(rounds.height, height) << seed;
        EXPECT_LE(rounds.entries, before) << seed;
        // elchain is held to no bound on height or fill; only the permutation checks inside apply
        // count.
        apply(elchain, g, natural(g.n));
    }
}

TEST(TreeHeight, ReportsLinesAtLevelOneAndVectorsAtTwo) {
    const std::string brief = apply(elrot, path(5), natural(5)).report,
                      full = apply(elrot, path(5), natural(5), 2).report;
    for (const char* line : {" Size of triangular factor inverse after MMD", " Elimination tree height",
                             " Final height of the elimination tree"}) {
        EXPECT_NE(brief.find(line), std::string::npos) << line;
        EXPECT_NE(full.find(line), std::string::npos) << line;
    }
    EXPECT_EQ(brief.find("Vector"), std::string::npos);
    EXPECT_NE(full.find(" Vector: column counts"), std::string::npos);
}

// The incremental rounds find the sets that a search of the whole remaining graph finds.
TEST(NodesWithoutDeficiency, RoundByRound) {
    for (unsigned seed = 1; seed <= 30; ++seed) {
        const TestGraph g = random_graph(40, 60, seed);
        Array<int> xlnz(g.n + 1), nzsub(g.n * g.n), order(g.n), rounds, list(g.n);
        ASSERT_EQ(lsymb(g.n, g.xadj, g.adjncy, natural(g.n), natural(g.n), xlnz, nzsub), 0);
        css2csrp(g.n, xlnz, nzsub);
        // jkincr needs the whole filled graph, so it runs before the loop, where rmrc1 takes the
        // nodes of each round out of the same arrays.
        jkincr(g.n, xlnz, nzsub, order);
        while (rounds.size() < g.n) {
            int count;
            nodefic(g.n, xlnz, nzsub, count, list);
            // A filled graph is chordal and stays so as nodes are removed, so some node without
            // deficiency is left in each round. An empty round would make the loop endless.
            ASSERT_GT(count, 0);
            for (int i = 1; i <= count; ++i) rounds.append(list(i));
            rmrc1(g.n, xlnz, nzsub, count, list);
        }
        EXPECT_EQ(order, rounds) << seed;
    }
}

}  // namespace
}  // namespace torvenix
