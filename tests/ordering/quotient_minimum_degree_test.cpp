#include "kx4/ordering/quotient_minimum_degree.h"

#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

Array<int> minimum_degree(TestGraph g) {
    Array<int> perm(g.n), invp(g.n);
    std::int64_t nofsub;
    qmdgen(g.n, g.xadj, g.adjncy, perm, invp, nofsub);
    EXPECT_TRUE(is_permutation(g.n, perm));
    return perm;
}

TEST(QuotientMinimumDegree, BreaksTiesByPlace) {
    EXPECT_EQ(minimum_degree(graph(4, {})), (Array<int>{1, 2, 3, 4}));
    EXPECT_EQ(minimum_degree(path(5))(1), 1);
    EXPECT_EQ(minimum_degree(star(5, 1)), (Array<int>{2, 3, 4, 1, 5}));
}

// Every node taken has the smallest degree at that time, whatever shortcuts the degrees take.
TEST(QuotientMinimumDegree, AlwaysTakesASmallestDegree) {
    for (unsigned seed = 1; seed <= 60; ++seed) {
        const TestGraph g = seed == 1 ? grid(12) : random_graph(50, static_cast<int>(seed) * 3, seed);
        const Array<int> perm = minimum_degree(g);
        std::vector<std::set<int>> lists(g.n + 1);
        for (int v = 1; v <= g.n; ++v)
            for (int k = g.xadj(v); k < g.xadj(v + 1); ++k) lists[v].insert(g.adjncy(k));
        std::set<int> live;
        for (int v = 1; v <= g.n; ++v) live.insert(v);
        for (const int v : perm) {
            size_t smallest = lists[v].size();
            for (const int u : live) smallest = std::min(smallest, lists[u].size());
            ASSERT_EQ(lists[v].size(), smallest) << "node " << v << ", seed " << seed;
            for (const int i : lists[v]) {
                lists[i].erase(v);
                for (const int j : lists[v])
                    if (i != j) lists[i].insert(j);
            }
            live.erase(v);
        }
    }
}

TEST(QuotientMinimumDegree, TakesHubsInItsStride) {
    const int n = 200000;
    EXPECT_EQ(minimum_degree(star(n, 1))(n - 1), 1);
}

}  // namespace
}  // namespace torvenix
