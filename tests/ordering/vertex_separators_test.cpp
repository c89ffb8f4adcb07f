/*
 * Checks that vtxsep turns a partition of a graph into domains with a vertex separator between
 * them, marked 0 in part. Small graphs pin down exact results, and random patterns test the
 * separation itself and the agreement with ndbisec2. One test goes through the steps for two
 * domains: cut out the bipartite graph, match it, cover it.
 */
#include "kx4/ordering/vertex_separators.h"

#include <algorithm>
#include <random>

#include "kx4/sparse/formats.h"
#include "tests/ordering/graphs.h"

namespace torvenix::testing {
namespace {

// part is taken by value, so the caller's list stays as it was. With k = 0 the domains come in
// numbered from 0 and leave numbered from 1: {0, 0, 1, 1} becomes {1, 0, 2, 2}.
Array<int> separated(const TestGraph& g, int nd, Array<int> part, int k = 1, int format = by_rows) {
    vtxsep(g.n, nd, "", part, g.xadj, g.adjncy, format, 1, k, "");
    return part;
}

TEST(VertexSeparators, WorkedExamples) {
    const TestGraph four = path(4);
    EXPECT_EQ(separated(four, 2, {1, 1, 2, 2}), (Array<int>{1, 0, 2, 2}));
    EXPECT_EQ(separated(four, 2, {0, 0, 1, 1}, 0), (Array<int>{1, 0, 2, 2}));
    EXPECT_EQ(separated(four, 2, {1, 2, 2, 2}), (Array<int>{1, 0, 2, 2}));  // from the larger side
    EXPECT_EQ(separated(four, 2, {1, 1, 1, 2}), (Array<int>{1, 1, 0, 2}));
    EXPECT_EQ(separated(four, 2, {1, 1, 2, 2}, 30), (Array<int>{1, 1, 2, 2}));
    EXPECT_EQ(separated(four, 1, {0, 0, 0, 0}, 0), (Array<int>{1, 1, 1, 1}));
    // No edge joins the two domains here, and still node 1 is expected in the separator.
    EXPECT_EQ(separated(graph(4, {{1, 2}, {3, 4}}), 2, {1, 1, 2, 2}), (Array<int>{0, 1, 2, 2}));
    // Two stars with their centres on different sides: neither side of the cut is a least cover.
    EXPECT_EQ(separated(graph(6, {{1, 4}, {1, 5}, {6, 2}, {6, 3}}), 2, {1, 1, 1, 2, 2, 2}),
              (Array<int>{0, 1, 1, 2, 2, 0}));
}

TEST(VertexSeparators, SeparateAnyNumberOfDomainsInAnyPattern) {
    std::mt19937 random(1);
    for (unsigned seed = 1; seed <= 60; ++seed) {
        Matrix m = random_matrix(40, 1 + seed % 3, seed, seed % 2 == 0);
        // With shuffled rows the result can't rest on sorted column indices.
        for (int i = 1; i <= m.n; ++i) std::ranges::shuffle(m.ja.part(m.ia(i), m.ia(i + 1) - m.ia(i)), random);
        const int nd = 2 + seed % 11;
        Array<int> before(m.n);
        for (int& domain : before) domain = 1 + static_cast<int>(random() % nd);
        Array<int> part = before, twin = before;
        vtxsep(m.n, nd, "", part, m.ia, m.ja, by_rows, seed % 3 == 0 ? 0 : 1, 1, "");
        ndbisec2(m.n, nd, m.ia, m.ja, twin);
        EXPECT_TRUE(is_separated(m.n, m.ia, m.ja, part)) << seed;
        EXPECT_EQ(twin, part) << seed;
        for (int v = 1; v <= m.n; ++v) EXPECT_TRUE(part(v) == 0 || part(v) == before(v));
    }
}

TEST(VertexSeparators, ACoverIsAsLargeAsItsMatching) {
    for (unsigned seed = 1; seed <= 30; ++seed) {
        const TestGraph g = network(50, seed);
        Array<int> part(g.n), ptr(g.n + 1), adj(g.adjncy.size()), map(g.n), tr(g.n), mate(g.n), cover(g.n);
        for (int v = 1; v <= g.n; ++v) part(v) = v <= 20 ? 1 : 2;
        int na, m, balance, matched, count;
        cutbipc(g.n, Array<int>{1, -1}, -1, 1, na, m, g.xadj, g.adjncy, ptr, adj, map, part, balance);
        // The domains have 20 and 30 nodes.
        EXPECT_EQ(balance, 10);
        mxtrans2w(m, adj, 0, ptr, tr, matched);
        bipmate(na, m, tr, ptr, adj, mate);
        bipsep(na, m, mate, ptr, adj, balance, count, cover);
        // The matching counts each edge from both its ends, and in a bipartite graph a least cover
        // has as many nodes as a largest matching has edges.
        EXPECT_EQ(2 * count, matched);
        // cover numbers the nodes of the cut graph, and map leads back to those of g.
        for (const int k : cover.part(1, count)) part(map(k)) = 0;
        EXPECT_TRUE(is_separated(g.n, g.xadj, g.adjncy, part));
    }
}

TEST(VertexSeparators, RefuseWrongInput) {
    EXPECT_NE(fatal_report([] { separated(path(2), 2, {1, 2}, 1, one_triangle); }).find("1031"), std::string::npos);
    // Domains must lie in 0..1 for k = 0 and in 1..2 for k = 1, so the 2 here and the 0 below are
    // refused.
    EXPECT_NE(fatal_report([] { separated(path(2), 2, {1, 2}, 0); }).find("1203"), std::string::npos);
    EXPECT_NE(fatal_report([] { separated(path(2), 2, {0, 1}, 1); }).find("1203"), std::string::npos);
}

}  // namespace
}  // namespace torvenix::testing
