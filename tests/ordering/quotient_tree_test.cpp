/*
 * Checks that qtgen cuts a graph into blocks whose links form a tree or forest, and that qtrcm
 * then reorders nodes only inside their blocks. xblk gives the first place of each block in perm,
 * with one more entry behind the last block.
 */
#include "kx4/ordering/quotient_tree.h"

#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(QuotientTree, OfAPathFollowsIt) {
    const TestGraph g = path(5);
    Array<int> perm(5), xblk(6);
    int blocks;
    qtgen(5, g.xadj, g.adjncy, blocks, xblk, perm);
    EXPECT_EQ(blocks, 5);
    EXPECT_EQ(perm, (Array<int>{5, 4, 3, 2, 1}));
}

TEST(QuotientTree, BlocksFormATree) {
    for (unsigned seed = 1; seed <= 40; ++seed) {
        const TestGraph g = seed == 1 ? grid(9) : random_graph(70, 40 + static_cast<int>(seed), seed);
        Array<int> perm(g.n), xblk(g.n + 1), block(g.n);
        int blocks;
        qtgen(g.n, g.xadj, g.adjncy, blocks, xblk, perm);
        ASSERT_TRUE(is_permutation(g.n, perm));
        ASSERT_EQ(xblk(blocks + 1), g.n + 1);
        for (int b = 1; b <= blocks; ++b)
            for (int i = xblk(b); i < xblk(b + 1); ++i) block(perm(i)) = b;
        std::vector<std::set<int>> parents(blocks + 1);  // a tree numbered upwards: one later neighbour at most
        // An edge is listed at both ends, so a link between blocks is seen from the earlier one;
        // links inside a block are passed over.
        for (int v = 1; v <= g.n; ++v)
            for (int k = g.xadj(v); k < g.xadj(v + 1); ++k)
                if (block(g.adjncy(k)) > block(v)) parents[block(v)].insert(block(g.adjncy(k)));
        for (const auto& later : parents) EXPECT_LE(later.size(), 1u) << seed;

        Array<int> refined = perm;
        qtrcm(g.xadj, g.adjncy, refined, blocks, xblk);
        ASSERT_TRUE(is_permutation(g.n, refined));
        // Place i may hold another node now, but one of the same block.
        for (int i = 1; i <= g.n; ++i) EXPECT_EQ(block(refined(i)), block(perm(i)));
    }
}

TEST(QuotientTree, ManyBranchesOnOneNode) {
    const int n = 300000;
    const TestGraph g = star(n, 1);
    Array<int> perm(n), xblk(n + 1);
    int blocks;
    qtgen(n, g.xadj, g.adjncy, blocks, xblk, perm);
    EXPECT_EQ(blocks, n);
}

}  // namespace
}  // namespace torvenix
