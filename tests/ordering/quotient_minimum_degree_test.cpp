/*
 * Checks the quotient minimum degree ordering on graphs with known orders and against Plain, a
 * slow model that must give the same permutation. Plain keeps eliminated nodes as elements whose
 * member lists stand for the links between their neighbours, and merges nodes that can be numbered
 * together. It takes the next node by its place in perm, not by its number, so the swaps in perm
 * are part of the expected result.
 */
#include "kx4/ordering/quotient_minimum_degree.h"

#include <algorithm>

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
    // The leaves 2, 3 and 4 each push the hub 1 one place back. When only leaf 5 remains, the hub
    // has degree 1 too and is taken before it.
    EXPECT_EQ(minimum_degree(star(5, 1)), (Array<int>{2, 3, 4, 1, 5}));
}

/// The same method step by step, with all degrees counted whenever they are looked at.
class Plain {
    const int n;
    std::vector<std::vector<int>> lists{{}};  // live nodes and elements; of an element its members
    std::vector<std::vector<int>> chain{{}};  // the nodes of a supernode; empty for one that is merged away
    std::vector<char> gone;
    // Places 1 to placed are final. Slot 0 holds 0, which is no node, so a search from the start
    // cannot stop there.
    std::vector<int> perm{0};

    static bool has(const std::vector<int>& list, int v) {
        return std::find(list.begin(), list.end(), v) != list.end();
    }
    // A node drops out either by elimination, which sets gone, or by merging, which empties its
    // chain.
    bool live(int v) const { return !gone[v] && !chain[v].empty(); }
    std::vector<int> reached(int v) const {
        std::vector<int> all;
        for (const int entry : lists[v])
            for (const int other : gone[entry] ? lists[entry] : std::vector<int>{entry})
                if (live(other) && other != v && !has(all, other)) all.push_back(other);
        return all;
    }
    int degree(int v) const {
        // The other nodes of its own supernode count too: a chain of 3 that reaches one single
        // node has degree 2 + 1 = 3.
        int sum = static_cast<int>(chain[v].size()) - 1;
        for (const int other : reached(v)) sum += static_cast<int>(chain[other].size());
        return sum;
    }
    /// Nodes in reach of the new element that have only one other element around them become one supernode.
    void merge(int node, const std::vector<int>& reach) {
        std::vector<int> elements, done;
        for (const int v : reach)
            for (const int entry : lists[v])
                if (gone[entry] && entry != node && !has(elements, entry)) elements.push_back(entry);
        for (const int element : elements) {
            std::vector<int> merged;
            for (const int v : lists[element]) {
                const auto inside = [&](int entry) {
                    return entry == node || entry == element || !live(entry) && !gone[entry] || has(reach, entry) ||
                           has(lists[element], entry);
                };
                if (live(v) && has(reach, v) && !has(done, v) &&
                    std::all_of(lists[v].begin(), lists[v].end(), inside))
                    merged.push_back(v);
            }
            std::vector<int> all;
            for (const int v : merged) {
                // Each chain goes in front of those before it, and the last node represents the
                // group: single nodes 4 and 7 become chain[7] = {7, 4}, with chain[4] empty.
                all.insert(all.begin(), chain[v].begin(), chain[v].end());
                chain[v].clear();
            }
            if (!merged.empty()) chain[merged.back()] = all;
            if (!merged.empty()) done.push_back(merged.back());
        }
    }

public:
    explicit Plain(const TestGraph& g) : n(g.n), gone(n + 1) {
        for (int v = 1; v <= n; ++v) {
            lists.push_back({&g.adjncy.data()[g.xadj(v) - 1], &g.adjncy.data()[g.xadj(v + 1) - 1]});
            chain.push_back({v});
            perm.push_back(v);
        }
    }
    Array<int> order() {
        int threshold = -1, search = 1;
        for (int placed = 0; placed < n;) {
            search = std::max(search, placed + 1);
            while (search <= n && !(live(perm[search]) && degree(perm[search]) <= threshold)) ++search;
            if (search > n) {
                threshold = n;
                for (int v = 1; v <= n; ++v)
                    if (live(v)) threshold = std::min(threshold, degree(v));
                search = 1;
                continue;
            }
            const int node = perm[search];
            const std::vector<int> reach = reached(node), own = lists[node];
            gone[node] = true;
            // The node that stood at the next free place moves to the vacated one, so later ties
            // depend on these swaps.
            for (const int member : chain[node])
                std::swap(perm[++placed], *std::find(perm.begin(), perm.end(), member));
            for (const int v : reach) {  // the new element stands where the first of those that it replaces stood
                bool named = false;
                // With node 5 eliminated and element 3 in its old list, {3, 5, 9} becomes {5, 9}:
                // the first match is renamed, the next one dropped.
                std::erase_if(lists[v], [&](int& entry) {
                    if (entry != node && !(gone[entry] && has(own, entry))) return false;
                    entry = node;
                    return std::exchange(named, true);
                });
            }
            lists[node] = reach;
            merge(node, reach);
            // A node whose degree is now at or below the threshold pulls the search to its place,
            // even backwards. Among the lightest, the last one in reach wins. This follows the
            // merging, which changes the degrees.
            for (const int v : reach)
                if (live(v) && degree(v) <= threshold) {
                    threshold = degree(v);
                    search = static_cast<int>(std::find(perm.begin(), perm.end(), v) - perm.begin());
                }
        }
        Array<int> result(n);
        std::copy(perm.begin() + 1, perm.end(), result.begin());
        return result;
    }
};

TEST(QuotientMinimumDegree, AgreesWithItsPlainForm) {
    for (unsigned seed = 1; seed <= 1000; ++seed) {
        const TestGraph g = seed == 1 ? grid(12) : network(2 + static_cast<int>(seed % 40), seed);
        ASSERT_EQ(minimum_degree(g), Plain(g).order()) << seed;
    }
}

TEST(QuotientMinimumDegree, TakesHubsInItsStride) {
    const int n = 200000;
    EXPECT_EQ(minimum_degree(star(n, 1))(n - 1), 1);
}

}  // namespace
}  // namespace torvenix
