/*
 * Checks matchings of the vertices of a sparse matrix, weighted by the magnitude of its entries.
 * Path growing is compared with hand-worked cases and with the result of wmatchf. The doubled
 * graph gives each vertex a copy, numbered n higher, so that a vertex without a strong partner can
 * be paired with its own copy. Its edges and integer costs are then checked one by one.
 */
#include "kx4/ordering/matching_orderings.h"

#include <algorithm>
#include <cmath>

#include "kx4/sparse/diagonal.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

double weight(const Matrix& m, const Array<int>& mate) {
    const Dense a = dense(m);
    double sum = 0;
    for (int i = 1; i <= m.n; ++i)
        if (mate(i) > i) sum += std::abs(a[i - 1][mate(i) - 1]);
    return sum;
}

TEST(PathGrowing, TakesTheHeavierOfItsTwoMatchings) {
    const struct {
        double w12, w23;
        Array<int> mate;
    } cases[] = {{3, 2, {2, 1, 0}}, {2, 2, {2, 1, 0}}, {2, 3, {0, 3, 2}}, {0, 0, {2, 1, 0}}};
    // The diagonal of 9 outweighs every edge, so a method that did not skip it would fail here.
    // Equal weights keep the first matching, and edges of weight 0 are still used.
    for (const auto& c : cases) {
        const Matrix m{3, {1, 3, 6, 8}, {1, 2, 1, 2, 3, 2, 3}, {9, c.w12, c.w12, 9, c.w23, c.w23, 9}};
        Array<int> mate(3);
        wmatcha(3, m.ia, m.ja, m.a, mate);
        EXPECT_EQ(mate, c.mate);
    }
}

TEST(PathGrowing, IsAMatchingForEveryPatternAndHalfTheBestOne) {
    for (unsigned seed = 1; seed <= 50; ++seed) {
        const bool symmetric = seed % 2;
        const Matrix m = random_matrix(40, 5, seed, symmetric);
        Array<int> mate(m.n), best(m.n);
        wmatcha(m.n, m.ia, m.ja, m.a, mate);
        for (int i = 1; i <= m.n; ++i)
            if (mate(i) != 0) ASSERT_EQ(mate(mate(i)), i) << "seed " << seed;
        wmatchf(m.n, m.ia, m.ja, m.a, best);
        if (symmetric) EXPECT_GE(weight(m, mate), 0.5 * weight(m, best)) << "seed " << seed;
    }
}

TEST(PathGrowing, PassesVerticesWithoutANeighbourOnce) {
    // The last k vertices are joined to the first ones in reverse, so that every path leads back over k lonely
    // ones.
    const int k = 100000, n = 3 * k;
    Matrix m{n, {1}, {}, {}};
    for (int v = 1; v <= n; ++v) {
        const int partner = v == 1 ? k + 1 : v == k + 1 ? 1 : v > k && v <= 2 * k ? v : n + 2 - v;
        // Smaller column first keeps each row sorted, and the test against the last column stops a
        // lonely vertex from storing its diagonal twice.
        for (const int j : {std::min(v, partner), std::max(v, partner)})
            if (m.ja.size() < m.ia(v) || m.ja(m.ja.size()) != j) m.ja.append(j);
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    m.a = Array<double>(m.ja.size(), 1.0);
    Array<int> mate(n);
    // Scanning the k lonely vertices again for each of about k paths would take some 10^10 steps.
    wmatcha(n, m.ia, m.ja, m.a, mate);
    EXPECT_EQ(n - std::count(mate.begin(), mate.end(), 0),
              k);  // the other half of the pairs is in the other matching
}

TEST(DoubledGraph, PairsStrongNeighboursAndLeavesTheRestWithTheirCopies) {
    // 1 and 3 are coupled more strongly than their diagonal holds them; 2 is not.
    Matrix m = matrix({{0.1, 0.2, 5}, {0.2, 4, 0.2}, {5, 0.2, 0.1}});
    getup1(m.n, m.ia, m.ja, m.a);
    Array<int> mate(6);
    pmatchf(3, m.ia, m.ja, m.a, mate);
    // 1 and 3 are paired, and so are their copies 4 and 6; 2 is paired with its own copy 5.
    EXPECT_EQ(mate, (Array<int>{3, 5, 1, 6, 2, 4}));
}

TEST(DoubledGraph, KeepsEveryVertexAloneWhenThereIsNoPerfectMatching) {
    const Matrix m{3, {1, 3, 3, 3}, {2, 3}, {1, 1}};  // no diagonal
    Array<int> mate(6);
    ::testing::internal::CaptureStderr();
    pmatchf(3, m.ia, m.ja, m.a, mate);
    EXPECT_EQ(::testing::internal::GetCapturedStderr(), "perfect_match failed\n");
    // Without a diagonal no edge joins a vertex to its copy, which leaves two separate groups of
    // three. An odd group has no perfect matching, so each vertex falls back to its copy.
    EXPECT_EQ(mate, (Array<int>{4, 5, 6, 1, 2, 3}));
}

TEST(DoubledGraph, CostsFallWithTheMagnitude) {
    const Array<int> ia{1, 3, 4}, ja{1, 2, 2};
    const Array<double> a{-4, 1, 0};
    Array<int> ends(12), costs(6);
    int vertices;
    std::int64_t edges;
    bedgbld(2, ia, ja, a, vertices, edges, ends, costs);
    EXPECT_EQ(vertices, 4);
    ASSERT_EQ(edges, 4);
    ends.resize(8);
    costs.resize(4);
    // A diagonal entry becomes one edge from vertex to copy, while an off-diagonal one appears
    // twice, between the vertices and between the copies.
    EXPECT_EQ(ends, (Array<int>{1, 3, 1, 2, 3, 4, 2, 4}));
    // The cost is 10^7 * (1 - |a| / 4) + 1, with 4 as the largest magnitude, so the entry 1 costs
    // 7500001.
    EXPECT_EQ(costs, (Array<int>{1, 7500001, 7500001, 10000001}));
    bedglog(2, ia, ja, a, vertices, edges, ends, costs, 4);
    // The logarithmic cost of the entry 1 is 10^6 * ln(4 / 1), cut to 1386294, and the largest
    // entry costs 0.
    EXPECT_EQ(costs, (Array<int>{0, 1386294, 1386294, 1000000}));

    bedgbld(2, ia, ja, Array<double>{0, 0, 0}, vertices, edges, ends, costs);
    // With nothing but zeros there is no largest magnitude to divide by, and each edge gets the
    // highest cost.
    EXPECT_EQ(costs, (Array<int>{10000001, 10000001, 10000001, 10000001}));
}

}  // namespace
}  // namespace torvenix
