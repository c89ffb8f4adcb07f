/*
 * Checks nested dissection, one-way dissection and the envelope of the diagonal blocks that a
 * partition leaves. Small graphs have their separators and counts worked out by hand. Larger ones
 * are judged by fill, or by the rule that separate pieces meet only through the dissectors.
 */
#include "kx4/ordering/dissection.h"

#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(NestedDissection, NumbersSeparatorsLast) {
    const TestGraph g = path(7);
    Array<int> perm(7);
    ndgen(7, g.xadj, g.adjncy, perm);
    EXPECT_EQ(perm(7), 4);
    EXPECT_TRUE(is_permutation(7, perm));

    const TestGraph clique = complete(4);
    ndgen(4, clique.xadj, clique.adjncy, perm);
    EXPECT_EQ(Array<int>(perm.part(1, 4)), (Array<int>{4, 3, 1, 2}));
}

TEST(NestedDissection, FillsLessThanTheNaturalOrderOfAGrid) {
    const TestGraph g = grid(30);
    Array<int> perm(g.n), natural(g.n);
    for (int v = 1; v <= g.n; ++v) natural(v) = v;
    ndgen(g.n, g.xadj, g.adjncy, perm);
    // Both counts come from eliminating the graph node by node, so the bound measures real fill:
    // less than two thirds of what the row-by-row numbering gives.
    EXPECT_LT(entries_of_factor(g, perm), entries_of_factor(g, natural) * 2 / 3);
}

TEST(OneWayDissection, TakesLevelsOfAGridAtEvenDistances) {
    const TestGraph g = grid(10);
    Array<int> mask(g.n, 1), sep(g.n), xls(g.n + 1), ls(g.n);
    int size, levels;
    owdsep(1, g.xadj, g.adjncy, mask, size, sep, levels, xls, ls);
    EXPECT_EQ(levels, 19);
    // From corner 1 the levels are the 2 * 10 - 1 = 19 diagonals; diagonal 14 is past the middle
    // and holds 20 - 14 = 6 nodes.
    EXPECT_EQ(size, 5 + 10 + 6);  // diagonals 5, 10 and 14
}

TEST(OneWayDissection, PiecesTouchOnlyDissectors) {
    for (const TestGraph& g : {grid(12), path(60), random_graph(90, 90, 4), graph(3, {})}) {
        Array<int> perm(g.n), xblk(g.n + 1), block(g.n);
        int blocks;
        owdgen(g.n, g.xadj, g.adjncy, blocks, xblk, perm);
        ASSERT_TRUE(is_permutation(g.n, perm));
        EXPECT_EQ(xblk(1), 1);
        EXPECT_EQ(xblk(blocks + 1), g.n + 1);
        for (int b = 1; b <= blocks; ++b)
            for (int i = xblk(b); i < xblk(b + 1); ++i) block(perm(i)) = b;
        // two pieces never touch, so a block has neighbours in earlier blocks only when it holds dissectors
        std::set<int> dissectors;
        for (int v = 1; v <= g.n; ++v)
            for (int k = g.xadj(v); k < g.xadj(v + 1); ++k)
                if (block(v) > block(g.adjncy(k))) dissectors.insert(block(v));
        EXPECT_LE(dissectors.size(), 1u);
    }
}

TEST(BlockEnvelope, CountsFromTheFirstNodeThatReaches) {
    // blocks {1, 2}, {3, 4, 5}: 3 and 5 meet through block one
    const TestGraph g = graph(5, {{1, 2}, {1, 3}, {2, 5}, {4, 5}});
    const Array<int> perm{1, 2, 3, 4, 5}, xblk{1, 3, 6};
    Array<std::int64_t> xenv(6);
    std::int64_t size;
    // The identity is its own inverse, so perm serves for both arguments. Row 2 reaches back to 1,
    // one entry; row 5 reaches 3 over 2 and 1, two entries, where its edge to 4 alone would give
    // one. That makes 3.
    blkenv(g.xadj, g.adjncy, perm, perm, 2, xblk, xenv, size);
    EXPECT_EQ(xenv, (Array<std::int64_t>{1, 1, 2, 2, 2, 4}));
    EXPECT_EQ(size, 3);
}

}  // namespace
}  // namespace torvenix
