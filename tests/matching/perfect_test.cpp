/*
 * Checks dpmatch, which pairs vertices at the least total cost. Costs come as a packed triangle,
 * which cost unpacks for cheapest, the exhaustive reference. One test uses fixed cases, one
 * compares random totals with the reference, and one gives vertices whose costs are NaN or beyond
 * the limit passed to dpmatch.
 */
#include "kx4/matching/perfect.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

// Row i of the triangle holds the costs to vertices 1 to i - 1, so (2,1), (3,1), (3,2) and (4,1)
// are elements 1 to 4. The two vertices must differ.
double cost(const Array<double>& tri, int i, int j) {
    return tri((std::max(i, j) - 1) * (std::max(i, j) - 2) / 2 + std::min(i, j));
}

/// By trying everything.
double cheapest(const Array<double>& tri, int n, unsigned used = 0) {
    // Bits 1 to n are in use, to match vertices that count from 1.
    int i = 1;
    while (i <= n && used >> i & 1) ++i;
    if (i > n) return 0;
    // Infinity remains if the vertex finds no partner, which an even n rules out.
    double best = std::numeric_limits<double>::infinity();
    for (int j = i + 1; j <= n; ++j)
        if (!(used >> j & 1)) best = std::min(best, cost(tri, i, j) + cheapest(tri, n, used | 1u << i | 1u << j));
    return best;
}

TEST(DensePerfectMatching, TakesItsStepsInOrder) {
    // The costs are multiples of 1/8, so their sums are exact and can be compared without a
    // tolerance. In the augmentation case the pairs 1-5, 2-4 and 3-6 cost 1.25 + 0.125 + 5.125 =
    // 6.5.
    const struct {
        const char* what;
        Array<double> tri;
        Array<int> mate;
        double total;
    } cases[] = {
        {"two vertices", {7}, {2, 1}, 7},
        {"greedy start", {9, 1, 9, 9, 1, 9}, {3, 4, 1, 2}, 2},
        {"one augmentation",
         {2.875, 0.5, 0.875, 6.875, 0.125, 5.625, 1.25, 2.125, 3.125, 2.375, 7.375, 7.5, 5.125, 7.25, 8},
         {5, 4, 6, 2, 1, 3},
         6.5},
        {"through a blossom of two blossoms",
         {1.75,  2.75,  0.25,  6.625, 7.75,  0.5,   7.25, 3.125, 7,   7.375, 2, 1.875, 2.625, 3.25,
          6.125, 4.125, 6.625, 5.375, 1.875, 5.875, 8,    3.625, 4.5, 4.875, 1, 6,     8,     1},
         {6, 5, 4, 3, 2, 1, 8, 7},
         6.625},
    };
    for (const auto& c : cases) {
        const ScriptedConsole console;
        const int n = static_cast<int>(c.mate.size());
        Array<int> mate(n);
        double total;
        dpmatch(n, total, mate, c.tri, 1e40, 0);
        EXPECT_EQ(mate, c.mate) << c.what;
        EXPECT_EQ(total, c.total) << c.what;
    }
}

TEST(DensePerfectMatching, IsTheCheapest) {
    for (unsigned seed = 1; seed <= 1500; ++seed) {
        std::mt19937 next(seed);
        // Orders are even and run from 2 to 12.
        const int n = 2 * (1 + seed % 6);
        Array<double> tri(n * (n - 1) / 2);
        // Odd seeds draw from 0 to 4, which gives many ties; even seeds draw from 0 to 999. Whole
        // numbers keep the totals exact.
        for (double& c : tri) c = next() % (seed % 2 ? 5 : 1000);
        ::testing::internal::CaptureStdout();
        Array<int> mate(n);
        double total;
        dpmatch(n, total, mate, tri, 1e40, 1e-9);
        EXPECT_EQ(::testing::internal::GetCapturedStdout(), "");
        // Ties allow several cheapest pairings, so the total is compared and the mates need only
        // point at each other.
        ASSERT_EQ(total, cheapest(tri, n)) << "seed " << seed;
        for (int i = 1; i <= n; ++i) ASSERT_EQ(mate(mate(i)), i) << "seed " << seed;
    }
}

TEST(DensePerfectMatching, LeavesVerticesWithoutAFiniteCostAlone) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // In the second case the costs of vertex 2 all exceed 1e40, so it drops out. Of the three
    // others, 1 and 3 pair for 5, and 4 stays single although its cost of 5e39 to vertex 3 is
    // below the limit.
    const struct {
        Array<double> tri;
        Array<int> mate;
        double total;
    } cases[] = {
        {{1, nan, nan, nan, nan, nan}, {2, 1, 0, 0}, 1},
        {{6e45, 5, 3e45, 6e45, 3e45, 5e39}, {3, 0, 1, 0}, 5},
    };
    for (const auto& c : cases) {
        Array<int> mate(4);
        double total;
        dpmatch(4, total, mate, c.tri, 1e40, 0);
        EXPECT_EQ(mate, c.mate);
        EXPECT_EQ(total, c.total);
    }
}

}  // namespace
}  // namespace torvenix
