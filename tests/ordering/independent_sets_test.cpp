/*
 * Checks five ways of choosing an independent set, a greedy colouring and the keyed heap. A found
 * set is the first size entries of riord, with iord as the inverse that gives each vertex its
 * position. Random patterns test that no edge lies inside a set and that outside vertices have a
 * neighbour in it, while small graphs pin down the choices of each method.
 */
#include "kx4/ordering/independent_sets.h"

#include <algorithm>

#include "kx4/common/vectors.h"
#include "kx4/ordering/keyed_heap.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/transpose.h"
#include "tests/ordering/graphs.h"

namespace torvenix::testing {
namespace {

struct Found {
    int size = -1;
    Array<int> iord, riord;

    Found(decltype(isgreedy) method, int n, cints ia, cints ja, int job = 1) : iord(n), riord(n) {
        method(n, ja, ia, size, iord, riord, job, n + 2);
    }
    Found(decltype(isgreedy) method, const TestGraph& g) : Found(method, g.n, g.xadj, g.adjncy) {}
    std::set<int> set() const { return {riord.begin(), riord.begin() + size}; }
};

TEST(IndependentSets, HaveNoEdgeInside) {
    for (unsigned seed = 1; seed <= 24; ++seed) {
        const int job = seed % 2;
        Matrix m = random_matrix(50, seed % 4, seed, job == 1);
        if (seed % 3 == 0) rmdiag1(m.n, m.ia, m.ja);
        const int entries = m.ia(m.n + 1) - 1;
        Array<int> ia = m.ia, ja = m.ja;
        // Room for two structures in one pair of arrays: the given one, then the one from pattrn.
        ia.resize(2 * m.n + 2), ja.resize(2 * entries);
        pattrn(m.n, m.n, m.ia, m.ja, ia.from(m.n + 2), ja.from(entries + 1));
        // The second set of pointers was built counting from 1, but its columns start behind the
        // first entries of ja, so each pointer is shifted by that number.
        iaddc(m.n + 1, entries, ia.from(m.n + 2));
        for (const auto method : {isgreedy, isdeg, isrand, ismindeg, ismaxdeg}) {
            const Found found(method, m.n, ia, ja, job);
            std::set<int> reached = found.set();
            for (int i = 1; i <= m.n; ++i) {
                ASSERT_EQ(found.riord(found.iord(i)), i);
                for (const int j : m.ja.part(m.ia(i), m.ia(i + 1) - m.ia(i))) {
                    // A vertex is in the set when its position is at most size, so the sum counts
                    // how many ends of the edge are inside. Diagonal entries may give 2 and are
                    // excused below.
                    const int inside = (found.iord(i) <= found.size) + (found.iord(j) <= found.size);
                    EXPECT_TRUE(i == j || inside < 2) << seed;
                    if (inside == 1) reached.insert({i, j});
                }
            }
            EXPECT_GE(reached.size(), method == ismaxdeg ? 40u : 50u) << seed;  // the others cannot be enlarged
        }
    }
}

TEST(IndependentSets, EachOrderFindsItsOwn) {
    EXPECT_EQ(Found(isgreedy, path(3)).iord, (Array<int>{1, 3, 2}));
    EXPECT_EQ(Found(isgreedy, star(4, 1)).size, 1);
    EXPECT_EQ(Found(isdeg, star(4, 1)).riord, (Array<int>{2, 3, 4, 1}));
    // Vertex 1 removes 2, which leaves 3 with the least degree.
    const TestGraph g =
        graph(8, {{1, 2}, {2, 3}, {3, 4}, {4, 5}, {5, 6}, {5, 7}, {5, 8}, {6, 7}, {6, 8}, {7, 8}, {2, 6}});
    // After 1 is taken and 2 removed, 3 has only 4 left as a neighbour and is chosen next, which
    // removes 4.
    const Found least(ismindeg, g);
    EXPECT_EQ(Array<int>(least.riord.part(1, 2)), (Array<int>{1, 3}));
    EXPECT_EQ(Array<int>(least.riord.part(least.size + 1, 2)), (Array<int>{2, 4}));
    const Found most(ismaxdeg, graph(7, {{1, 2}, {1, 3}, {1, 4}, {1, 5}, {5, 6}, {5, 7}}));
    // Here the vertex of largest degree is dropped to the back: first 1 with four neighbours to
    // position 7, then 5, which still has 6 and 7, to position 6.
    EXPECT_EQ(std::tuple(most.size, most.riord(6), most.riord(7)), std::tuple(5, 5, 1));
    EXPECT_EQ(Found(ismindeg, graph(4, {})).riord, (Array<int>{1, 4, 3, 2}));
}

TEST(IndependentSets, TheRandomOrderIsTraced) {
    const TemporaryFolder folder;
    open_to_write(8, "trace");
    const Found found(isrand, complete(30));
    close_channel(8);
    Array<int> offered(30);
    open_to_read(8, "trace");
    ASSERT_TRUE(try_read_line(8, ints(offered)));
    close_channel(8);
    EXPECT_TRUE(is_permutation(30, offered) && !std::ranges::is_sorted(offered));
    // In a complete graph any two vertices are joined, so only the first one offered can be taken.
    EXPECT_EQ(found.set(), std::set{offered(1)});
}

TEST(IndependentSets, Colours) {
    const Matrix m = matrix({{1, 1, 0, 0}, {1, 1, 1, 0}, {0, 1, 1, 1}, {0, 0, 1, 1}});
    Array<int> colour(4), order{1, 4, 2, 3};
    int count, error;
    mcolor(4, m.ja, m.ia, count, colour, order, 2, error);
    EXPECT_EQ(error, 1);
    mcolor(4, m.ja, m.ia, count, colour, order, 3, error);
    // order goes in as the list of vertices to visit and comes out as the position of each vertex.
    // 1 and 4 get colour 1, 2 gets 2, and 3, between 2 and 4, needs a third colour.
    EXPECT_EQ(std::tie(error, count, colour, order),
              std::tuple(0, 3, Array<int>{1, 2, 3, 1}, Array<int>{1, 3, 4, 2}));
}

TEST(KeyedHeap, SortsDownwardsAndRisesToTheLargest) {
    Array<int> keys{3, 1, 2}, items{1, 2, 3}, places = items;
    kqsort({keys, items, places}, 3);
    EXPECT_EQ(std::pair(keys, items), std::pair(Array<int>{3, 2, 1}, Array<int>{1, 3, 2}));
    // The 3 is a position, not an item: item 2 stands there with key 1, gets key 9 and changes
    // places with the root. places has to follow both moves.
    kqupx({keys, items, places}, 3, 9);
    EXPECT_EQ(std::pair(keys, places), std::pair(Array<int>{9, 2, 3}, Array<int>{3, 1, 2}));
}

}  // namespace
}  // namespace torvenix::testing
