/*
 * Runs ORDERGND in its three modes: dissection to the end, dissection into a given number of
 * domains, and mode 2, which here leaves all nodes in domain 1. Results are compared with
 * hand-worked orders on small graphs and with separation and ordering rules on a grid. Bad numbers
 * of domains must end in a fatal report.
 */
#include "kx4/ordering/generalized_dissection.h"

#include <algorithm>

#include "tests/ordering/graphs.h"

namespace torvenix::testing {
namespace {

struct Dissected {
    Array<int> perm, mask, roots;

    Dissected(const TestGraph& g, int mode, int domains = 0) : perm(g.n), mask(g.n), roots(domains) {
        ORDERGND(g.n, g.xadj, g.adjncy, perm, mask, domains, mode, roots);
    }
};

TEST(GeneralizedDissection, ToTheEnd) {
    // The middle node 4 comes last; before it stand the halves 7, 5, 6 and 3, 1, 2, each again
    // with its own middle at the end.
    EXPECT_EQ(Dissected(path(7), 0).perm, (Array<int>{7, 5, 6, 3, 1, 2, 4}));
    EXPECT_EQ(Dissected(star(4, 1), 0).perm, (Array<int>{4, 3, 2, 1}));
    for (unsigned seed = 1; seed <= 10; ++seed)
        EXPECT_TRUE(is_permutation(60, Dissected(network(60, seed), 0).perm));
    EXPECT_EQ(Dissected(path(3), 2).mask, (Array<int>{1, 1, 1}));
}

TEST(GeneralizedDissection, WorkedDomains) {
    const Dissected two(path(9), 1, 2);
    EXPECT_EQ(two.perm, (Array<int>{4, 3, 2, 1, 6, 7, 8, 9, 5}));
    EXPECT_EQ(two.mask, (Array<int>{1, 1, 1, 1, 0, 2, 2, 2, 2}));
    // Each root is the node with which its domain begins in perm, next to the separator 5.
    EXPECT_EQ(two.roots, (Array<int>{4, 6}));

    // The pieces {4, 5}, {6, 7, 8} and {9} each go to the front of the domain that is smallest then.
    const Dissected pieces(graph(9, {{1, 2}, {2, 3}, {4, 5}, {6, 7}, {7, 8}}), 1, 2);
    // Removing 2 leaves 1 and 3 as the two domains. {4, 5} joins the first on a tie, {6, 7, 8} the
    // second at 1 against 3, and {9} the first at 3 against 4.
    EXPECT_EQ(pieces.perm, (Array<int>{9, 4, 5, 1, 6, 7, 8, 3, 2}));
    EXPECT_EQ(pieces.mask, (Array<int>{1, 0, 2, 1, 1, 2, 2, 2, 1}));

    EXPECT_EQ(Dissected(path(5), 1, 1).perm, (Array<int>{4, 5, 1, 2, 3}));
    EXPECT_EQ(Dissected(star(4, 1), 1, 1).mask, (Array<int>{0, 1, 1, 1}));
}

TEST(GeneralizedDissection, DomainsOfAGridAreSeparatedAndFollowOneAnother) {
    const TestGraph g = grid(20);
    Dissected d(g, 1, 8);
    ASSERT_TRUE(is_permutation(g.n, d.perm));
    EXPECT_TRUE(is_separated(g.n, g.xadj, g.adjncy, d.mask));
    // The separator, marked 0, is ranked as 9 so that it sorts behind the eight domains.
    EXPECT_TRUE(std::ranges::is_sorted(d.perm, {}, [&](int v) { return d.mask(v) == 0 ? 9 : d.mask(v); }));
    Array<int> marked = d.mask, list(g.n);
    // All domain numbers are flattened to 1, so dommark has to recover them from the roots alone.
    for (int& domain : marked) domain = std::min(domain, 1);
    dommark(g.n, g.xadj, g.adjncy, list, marked, 8, d.roots);
    EXPECT_EQ(marked, d.mask);
}

TEST(GeneralizedDissection, StopsAtImpossibleNumbersOfDomains) {
    for (const int domains : {0, 3})
        EXPECT_EQ(fatal_report([&] { Dissected(path(9), 1, domains); }),
                  "  Bad NDOMAINS input for this GND mode\n");
    EXPECT_EQ(fatal_report([] { Dissected(path(5), 1, 8); }), "  Insufficient graph size for this GND mode\n");
    int levels;
    EXPECT_FALSE(ndlevs(12, levels));
    EXPECT_EQ(levels, 3);
}

}  // namespace
}  // namespace torvenix::testing
