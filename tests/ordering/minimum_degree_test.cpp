/*
 * Checks the multiple minimum degree ordering against small graphs with known orders, against the
 * fill of the natural order and against Plain, a slow model that must agree node for node, ties
 * included. ordered() runs mdkern on a graph and confirms that its two arrays are inverse to each
 * other. Plain eliminates a set of low-degree nodes per round, then recounts the degrees of the
 * nodes that they touched; its list orders and reversals decide ties and so belong to the expected
 * result. The last test drives mmd on matrix storage.
 */
#include "kx4/ordering/minimum_degree.h"

#include <algorithm>
#include <limits>

#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

// invp(perm(k)) = k for every k also proves that perm names no node twice. The graph is a copy, so
// nothing that mdkern writes into it reaches the caller.
Array<int> ordered(TestGraph g, int delta = 0, int maxint = std::numeric_limits<int>::max()) {
    Array<int> perm(g.n), invp(g.n);
    mdkern(g.n, g.xadj, g.adjncy, invp, perm, delta, maxint);
    for (int k = 1; k <= g.n; ++k) EXPECT_EQ(invp(perm(k)), k);
    return perm;
}

/// The same method step by step: every list is rewritten and every degree counted at once.
class Plain {
    using List = std::vector<int>;
    const int n;
    std::vector<List> lists{List(0)};      // neighbours of a live node, members of an element
    std::vector<List> by_degree{List(0)};  // the last one is taken first
    std::vector<int> size, follows;        // nodes of a supernode; the node that took a node in
    std::vector<char> live, touched;
    List eliminated;
    int placed = 0;

    static bool has(const List& list, int v) { return std::find(list.begin(), list.end(), v) != list.end(); }
    // The node gets no elimination of its own any more: its weight moves to the representative,
    // and order() places it behind that one by walking follows, where 0 ends the chain.
    void absorb(int node, int representative) {
        size[representative] += size[node];
        follows[node] = representative;
        live[node] = touched[node] = false;
    }
    List reached(int node) const {
        List all;
        for (const int entry : lists[node])
            for (const int other : live[entry] ? List{entry} : lists[entry])
                if (live[other] && other != node && !has(all, other)) all.push_back(other);
        return all;
    }
    // The degree is the weight of the nodes in reach, without the node's own supernode. The node
    // goes to the end of its list, where order() takes the next one, so among equals the last
    // inserted wins.
    void insert(int node) {
        int degree = 0;
        for (const int other : reached(node)) degree += size[other];
        by_degree[degree].push_back(node);
        touched[node] = false;
    }
    // Turns the node into an element whose members are the live nodes in its reach: direct
    // neighbours first, then those behind older elements, with the list walked backwards.
    void eliminate(int node) {
        List members, old = lists[node];
        std::reverse(old.begin(), old.end());
        for (const int entry : lists[node])
            if (live[entry]) members.push_back(entry);
        for (const int entry : old)
            if (!live[entry])
                for (const int other : lists[entry])
                    if (live[other] && other != node && !has(members, other)) members.push_back(other);
        live[node] = false;
        eliminated.push_back(node);
        lists[node] = members;
        for (const int member : members) {
            // Members leave the degree lists until update() recounts them, so no neighbour of an
            // eliminated node can be taken in the same round.
            for (List& list : by_degree) std::erase(list, member);
            // The new element stands in for the links between its members and for the older
            // elements that it swallows. A member left with no other link can be numbered together
            // with the node: in complete(4), node 4 goes first and absorbs 1, 2 and 3, which gives
            // 4, 1, 2, 3.
            std::erase_if(lists[member],
                          [&](int entry) { return entry == node || has(members, entry) || has(old, entry); });
            touched[member] = true;
            if (lists[member].empty()) absorb(member, node);
            else lists[member].push_back(node);
        }
        // Has to follow the loop, as size[node] has grown by the absorbed members.
        placed += size[node];
    }
    void update(int element) {
        List two_entries, others;
        for (const int member : lists[element])
            if (touched[member]) (lists[member].size() == 2 ? two_entries : others).push_back(member);
        std::reverse(two_entries.begin(), two_entries.end());
        std::reverse(others.begin(), others.end());
        for (const int node : two_entries) {
            if (!touched[node]) continue;
            // Picks the entry that is not the element itself: with element 4, {7, 4} yields index
            // 0 and thus 7, {4, 9} yields index 1 and thus 9.
            const int other = lists[node][lists[node][0] == element];
            if (!live[other])
                for (const int member : lists[other]) {
                    if (member == node || !touched[member] || !has(lists[element], member)) continue;
                    // Members with the same two entries have the same reach and merge. One with
                    // further entries stays out of the degree lists until a later elimination
                    // touches it again.
                    if (lists[member].size() == 2) absorb(member, node);
                    else touched[member] = false;  // comes after the node anyway
                }
            insert(node);
        }
        for (const int node : others)
            if (touched[node]) insert(node);
    }

public:
    explicit Plain(const TestGraph& g)
        : n(g.n),
          lists(n + 1),
          by_degree(n + 1),
          size(n + 1, 1),
          follows(n + 1),
          live(n + 1, true),
          touched(n + 1) {
        for (int v = 1; v <= n; ++v) {
            lists[v] = {&g.adjncy.data()[g.xadj(v) - 1], &g.adjncy.data()[g.xadj(v + 1) - 1]};
            by_degree[lists[v].size()].push_back(v);
        }
    }
    Array<int> order(int delta) {
        while (placed < n) {
            int degree = 0;
            while (by_degree[degree].empty()) ++degree;
            // Nodes without neighbours all go in the first round, even when a negative delta
            // otherwise allows only one elimination per round.
            const bool isolated = placed == 0 && degree == 0;
            const int limit = isolated ? 0 : std::min(degree + std::max(delta, 0), n - 1);
            List round;
            while (degree <= limit) {
                if (by_degree[degree].empty()) {
                    ++degree;
                    continue;
                }
                round.push_back(by_degree[degree].back());
                by_degree[degree].pop_back();
                eliminate(round.back());
                if (delta < 0 && !isolated) break;
            }
            // The order of updates decides later ties. In path(5) the round 5, 1 is updated as 1,
            // 5, so node 4 is inserted after node 2 and taken before it, which gives 5, 1, 4, 2,
            // 3.
            std::reverse(round.begin(), round.end());
            for (const int element : round) update(element);
        }
        std::vector<List> supernodes(n + 1);
        for (int v = 1; v <= n; ++v) {
            int representative = v;
            while (follows[representative] != 0) representative = follows[representative];
            if (representative != v) supernodes[representative].push_back(v);
        }
        Array<int> perm;
        for (const int node : eliminated) {
            perm.append(node);
            for (const int follower : supernodes[node]) perm.append(follower);
        }
        return perm;
    }
};

TEST(MultipleMinimumDegree, BreaksTiesInOrder) {
    EXPECT_EQ(ordered(graph(4, {})), (Array<int>{4, 3, 2, 1}));
    EXPECT_EQ(ordered(path(5)), (Array<int>{5, 1, 4, 2, 3}));
    EXPECT_EQ(ordered(star(5, 3)), (Array<int>{5, 4, 2, 1, 3}));
    EXPECT_EQ(ordered(complete(4)), (Array<int>{4, 1, 2, 3}));
}

TEST(MultipleMinimumDegree, FillsLessThanTheNaturalOrderOfAGrid) {
    const TestGraph g = grid(30);
    Array<int> natural(g.n);
    for (int v = 1; v <= g.n; ++v) natural(v) = v;
    EXPECT_LT(entries_of_factor(g, ordered(g)), entries_of_factor(g, natural) / 2);
}

TEST(MultipleMinimumDegree, AgreesWithItsPlainForm) {
    for (unsigned seed = 1; seed <= 3000; ++seed) {
        const int n = seed % 30 == 0 ? 300 : 2 + static_cast<int>(seed % 59);
        const TestGraph g = network(n, seed);
        // Seeds divisible by 10 run through delta -1 to 2: seed 40 gives 4 % 4 - 1 = -1, seed 30
        // gives 3 - 1 = 2.
        const int delta = seed % 10 == 0 ? static_cast<int>(seed / 10 % 4) - 1 : 0;
        const int maxint = seed % 2 == 0 ? 3 * n + 10 : std::numeric_limits<int>::max();  // stamps soon start again
        ASSERT_EQ(ordered(g, delta, maxint), Plain(g).order(delta)) << seed;
    }
}

// A hub that touches everything lengthens all elements by one, so the others keep their order but for the last few.
TEST(MultipleMinimumDegree, TakesHubsInItsStride) {
    for (const TestGraph& g : {path(200000), star(200000, 7), grid(60)}) {
        Edges edges;
        for (int v = 1; v <= g.n; ++v) {
            edges.push_back({v, g.n + 1});
            for (int k = g.xadj(v); k < g.xadj(v + 1); ++k) edges.push_back({v, g.adjncy(k)});
        }
        const Array<int> alone = ordered(g), with_hub = ordered(graph(g.n + 1, edges));
        int same = 0;
        while (same < g.n && alone(same + 1) == with_hub(same + 1)) ++same;
        EXPECT_GE(same, g.n * 9 / 10);
    }
}

TEST(MultipleMinimumDegree, PermutesAMatrixInItsStorage) {
    const Matrix full = random_matrix(30, 2, 5, true);
    const Matrix triangle = upper_triangle(full);
    Matrix untouched = full, permuted = full, permuted_triangle = triangle;
    Array<int> perm(full.n), same(full.n);
    mmd(full.n, untouched.ia, untouched.ja, untouched.a, 11, perm, 0);
    EXPECT_EQ(untouched.ja, full.ja);
    mmd(full.n, permuted.ia, permuted.ja, permuted.a, 11, same, 1);
    EXPECT_EQ(same, perm);
    mmd(full.n, permuted_triangle.ia, permuted_triangle.ja, permuted_triangle.a, 111, same, 1);
    EXPECT_EQ(same, perm);

    const Dense before = dense(full), after = dense(permuted), upper = dense(permuted_triangle);
    for (int i = 1; i <= full.n; ++i)
        for (int j = 1; j <= full.n; ++j) {
            // perm(i) is the old number of the row and column that now stand at i. The triangle
            // must match the upper half of the same result and hold nothing below the diagonal.
            EXPECT_EQ(after[i - 1][j - 1], before[perm(i) - 1][perm(j) - 1]);
            EXPECT_EQ(upper[i - 1][j - 1], j >= i ? after[i - 1][j - 1] : 0);
        }
    EXPECT_NE(fatal_report([&] {
                  mmd(full.n, permuted.ia, permuted.ja, permuted.a, 12, perm, 0);
              }).find(" matrix format error"),
              std::string::npos);
}

}  // namespace
}  // namespace torvenix
