/*
 * Checks kruslp, which picks a forest of the lightest edges by magnitude, and, on their own, a
 * heap of edges and a union-find structure.
 */
#include "kx4/ordering/spanning_forest.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(SpanningForest, KeepsTheLightestEdges) {
    struct Case {
        const char* name;
        int n;
        Array<int> u, v;
        Array<double> w;
        Array<int> chosen;
    };
    // Edges are named by position. In the third case edge 3 is the lightest but a loop, and edge 2
    // repeats the link of the lighter edge 4, so 4 and 1 remain.
    const Case cases[] = {
        {"triangle", 3, {1, 2, 3}, {2, 3, 1}, {3, -2, 1}, {3, 2}},
        {"only the magnitude counts", 2, {1, 1}, {2, 2}, {-3, 2}, {2}},
        {"two components and a loop", 5, {1, 4, 2, 5}, {2, 5, 2, 4}, {5, 4, 0, 3}, {4, 1}},
        {"no edges", 3, {}, {}, {}, {}},
        {"one node", 1, {1}, {1}, {1}, {}},
    };
    for (const Case& c : cases) {
        Array<int> chosen(c.n);
        int count;
        kruslp(c.n, static_cast<int>(c.u.size()), c.u, c.v, c.w, count, chosen);
        EXPECT_EQ(Array<int>(chosen.part(1, count)), c.chosen) << c.name;
    }
}

TEST(SpanningForest, EqualWeightsLeaveTheHeapAsItStands) {
    const Array<double> w{1, 1, 1, 1, 1};
    Array<int> heap(5);
    int size = 5;
    hpbuild(size, heap, w);
    // hppop ends the loop below by returning 0, which is no edge number. Among equal weights the
    // last edge moves to the top and stays there, hence 1, 5, 4, 3, 2.
    Array<int> order;
    while (const int edge = hppop(size, heap, w)) order.append(edge);
    EXPECT_EQ(order, (Array<int>{1, 5, 4, 3, 2}));
}

TEST(SpanningForest, TreesJoinBelowTheLargerRoot) {
    Array<int> parent(4, 0), size(4, 1);
    int root;
    uunion(1, 2, root, size, parent);
    EXPECT_EQ(root, 2);  // equal sizes: the second
    uunion(2, 3, root, size, parent);
    EXPECT_EQ(root, 2);
    uunion(4, 2, root, size, parent);
    EXPECT_EQ(root, 2);
    EXPECT_EQ(size(2), 4);
    EXPECT_EQ(ufind(1, parent), 2);
}

}  // namespace
}  // namespace torvenix
