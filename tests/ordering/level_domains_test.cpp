/*
 * Checks the partitions of a graph into domains by stripes of levels, by repeated halving and by
 * growth from centres. The helpers call a method and turn its list and pointers into one vector
 * per domain, so that whole partitions can be compared, order included. Random graphs then test
 * that each vertex appears once and no domain is empty, and the last tests take the building
 * blocks one by one.
 */
#include "kx4/ordering/level_domains.h"

#include "tests/ordering/graphs.h"

namespace torvenix::testing {
namespace {

using Domains = std::vector<std::vector<int>>;

Domains listed(int ndom, cints riord, cints dptr) {
    Domains domains;
    // Domain d takes the positions dptr(d) to dptr(d + 1) - 1 of riord, so the pointers need one
    // more entry than there are domains.
    for (int d = 1; d <= ndom; ++d)
        domains.emplace_back(riord.from(dptr(d)).begin(), riord.from(dptr(d + 1)).begin());
    return domains;
}
Domains striped(decltype(dblstripe) method, const TestGraph& g, int p1, int p2, const Array<int>& first = {1}) {
    Array<int> riord(g.n), dptr(g.n + 1);
    int ndom;
    method(g.n, g.adjncy, g.xadj, p1, p2, static_cast<int>(first.size()), first, ndom, riord, dptr);
    return listed(ndom, riord, dptr);
}
Domains halved(decltype(rdissect) method, const TestGraph& g, int ndom) {
    Array<int> riord(g.n), dptr(g.n + 1);
    method(g.n, g.adjncy, g.xadj, ndom, riord, dptr);
    return listed(ndom, riord, dptr);
}

TEST(LevelDomains, WorkedExamples) {
    // The levels from vertex 1 are first cut into 1 to 4 and 5 to 8, then each stripe is cut again
    // from its far end.
    EXPECT_EQ(striped(dblstripe, path(8), 2, 2), (Domains{{4, 3}, {2, 1}, {8, 7}, {6, 5}}));
    EXPECT_EQ(striped(dblstripe, path(10), 3, 1), (Domains{{1, 2, 3, 4}, {5, 6, 7}, {8, 9, 10}}));
    // The two starting vertices come first, then their neighbours 5 and 1, and last 2 and 3, which
    // no edge reaches.
    EXPECT_EQ(striped(dblstripe, graph(6, {{4, 1}, {5, 6}}), 1, 1, {6, 4}), (Domains{{6, 4, 5, 1, 2, 3}}));
    EXPECT_EQ(halved(rdissect, path(8), 2), (Domains{{5, 6, 7, 8}, {1, 2, 3, 4}}));
    EXPECT_EQ(halved(rdissect, path(8), 3), (Domains{{5, 6}, {1, 2, 3, 4}, {7, 8}}));
    // Grown from the centres 7 and 3.
    EXPECT_EQ(halved(ddrdis, path(8), 2), (Domains{{5, 8, 6, 7}, {1, 4, 2, 3}}));
    // One pass more or less gives other lists.
    EXPECT_EQ(halved(ddrdis, grid(4), 3), (Domains{{16, 14, 15, 12, 10, 7, 11}, {13, 9, 1, 5, 2, 6}, {8, 4, 3}}));
}

TEST(LevelDomains, HoldEveryVertexOnceAndNoneIsEmpty) {
    for (unsigned seed = 1; seed <= 56; ++seed) {
        const TestGraph g = network(1 + static_cast<int>(seed * 7 % 45), seed);
        const int p1 = 1 + seed % 6, p2 = 1 + seed % 5;
        const Domains by_halves[] = {halved(rdissect, g, p1 * p2), halved(ddrdis, g, p1 * p2)};
        for (const Domains& domains :
             {by_halves[0], by_halves[1], striped(dblstripe, g, p1, p2), striped(ddstripe, g, p1, p2)}) {
            // A graph with fewer vertices than p1 * p2 gets one domain per vertex, since none may
            // be empty.
            EXPECT_EQ(static_cast<int>(domains.size()), std::min(p1 * p2, g.n)) << seed;
            Array<int> all;
            for (const auto& domain : domains) {
                EXPECT_FALSE(domain.empty()) << seed;
                for (const int v : domain) all.append(v);
            }
            EXPECT_TRUE(all.size() == g.n && is_permutation(g.n, all)) << seed;
        }
    }
}

TEST(LevelDomains, CentresAndGrowthFromThem) {
    const TestGraph square = grid(5);
    Array<int> mask(25, 1), members;
    for (int v = 1; v <= 25; ++v) members.append(v);
    EXPECT_EQ(domctr(25, square.adjncy, square.xadj, 1, 1, members, mask), 13);
    // The search for the centre may use the mask but has to restore it.
    EXPECT_EQ(mask, Array<int>(25, 1));
    EXPECT_NE(striped(ddstripe, square, 2, 2), striped(dblstripe, square, 2, 2));

    // The smaller domain grows first, and takes the component without a centre.
    const TestGraph g = graph(10, {{1, 2}, {2, 3}, {3, 4}, {4, 5}, {5, 6}, {7, 8}, {8, 9}});
    Array<int> riord(10), dptr(3);
    lst2ptr(ctrmap(10, g.adjncy, g.xadj, 2, Array<int>{2, 6}), riord, dptr);
    // Both domains grow to three vertices and are stuck. The first then takes 7, 8 and 9 on the
    // tie, and the second, at 3 against 6, takes the lone 10.
    EXPECT_EQ(listed(2, riord, dptr), (Domains{{9, 8, 7, 3, 1, 2}, {10, 4, 5, 6}}));
}

TEST(LevelDomains, StripesOfWholeLevelsAndTheSmallestActiveDomain) {
    const Array<int> levels{1, 2, 4, 7, 11, 12};
    Array<int> pointers(6, 0);
    int count;
    stripesz(5, levels, 3, pointers, count);
    // The result points to levels, not vertices: levels 1 to 3 with 1 + 2 + 3 = 6 vertices form
    // one stripe, levels 4 and 5 with 4 + 1 the other.
    EXPECT_EQ(Array<int>(pointers.part(1, count + 1)), (Array<int>{1, 4, 6}));
    stripesz(5, levels, 99, pointers, count);
    EXPECT_EQ(Array<int>(pointers.part(1, count + 1)), (Array<int>{1, 6}));
    // Active domains carry their size as a negative number. The smallest active size is 2, and the
    // first of the two wins; the 1 does not compete.
    EXPECT_EQ(domsel(5, Array<int>{1, -5, -2, -2, 3}), 3);
}

}  // namespace
}  // namespace torvenix::testing
