#include "kx4/ordering/minimum_degree.h"

#include <limits>

#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

Array<int> ordered(TestGraph g, int maxint = std::numeric_limits<int>::max()) {
    Array<int> perm(g.n), invp(g.n);
    std::int64_t nofsub;
    mdkern(g.n, g.xadj, g.adjncy, invp, perm, 0, maxint, nofsub);
    for (int k = 1; k <= g.n; ++k) EXPECT_EQ(invp(perm(k)), k);
    return perm;
}

TEST(MultipleMinimumDegree, BreaksTiesAsDocumented) {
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

TEST(MultipleMinimumDegree, StampsThatStartAgainChangeNothing) {
    for (unsigned seed = 1; seed <= 20; ++seed) {
        const TestGraph g = random_graph(80, 150, seed);
        EXPECT_EQ(ordered(g, 200), ordered(g)) << seed;
    }
    EXPECT_EQ(ordered(grid(20), 900), ordered(grid(20)));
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
    Matrix triangle{full.n, {1}, {}, {}};
    for (int i = 1; i <= full.n; ++i) {
        for (int k = full.ia(i); k < full.ia(i + 1); ++k)
            if (full.ja(k) >= i) {
                triangle.ja.append(full.ja(k));
                triangle.a.append(full.a(k));
            }
        triangle.ia.append(static_cast<int>(triangle.ja.size()) + 1);
    }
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
