/*
 * Checks a bucket sort of items by integer key, a test that a separator splits a graph, and the
 * marking of list members. The sort takes two calls: bktcnt finds the key range and fills the
 * counts that bktplc uses to place the items.
 */
#include "kx4/sparse/buckets.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(Buckets, SortItemsByKeyAndTheSmallestLast) {
    const struct {
        Array<int> keys;
        int kmin, range;
        Array<int> order;
    } cases[] = {
        {{2, 0, 1, 2, 0}, 0, 3, {3, 1, 4, 2, 5}},
        {{1, 1, 1}, 1, 1, {1, 2, 3}},
        {{0, 1, 0}, 2, 1, {}},  // no key reaches kmin: nothing to place
    };
    for (const auto& c : cases) {
        const int n = static_cast<int>(c.keys.size());
        Array<int> count(5), order(n);
        int range;
        bktcnt(n, range, c.keys, c.kmin, count, 4);
        EXPECT_EQ(range, c.range);
        if (c.order.empty()) continue;
        // For keys 2, 0, 1, 2, 0 the order is item 3 (key 1), items 1 and 4 (key 2), then 2 and 5
        // (key 0). Equal keys keep their order.
        bktplc(n, c.kmin, range, count, c.keys, order);
        EXPECT_EQ(order, c.order);
    }
}

TEST(Buckets, ASeparatorKeepsThePartsApart) {
    const Array<int> ia{1, 2, 4, 5}, ja{2, 1, 3, 2};  // the path 1 - 2 - 3
    PARTTEST(3, ia, ja, Array<int>{1, 0, 2}, 0);
    // Now the neighbours 1 and 2 lie in different parts.
    const std::string report = testing::fatal_report([&] { PARTTEST(3, ia, ja, Array<int>{1, 2, 0}, 0); });
    EXPECT_NE(report.find("Vertex partitioner is incorrect"), std::string::npos);
}

TEST(Buckets, ListMembersAreMarked) {
    Array<int> flags(5, 1), pos(5);
    lstmrk(5, 3, Array<int>{4, 2, 4}, flags, pos);
    // Item 4 is listed twice and keeps its later position, 3.
    EXPECT_EQ(pos, (Array<int>{0, 2, 0, 3, 0}));
    EXPECT_EQ(flags, (Array<int>{1, 0, 1, 0, 1}));
}

}  // namespace
}  // namespace torvenix
