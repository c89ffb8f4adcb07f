/*
 * Checks matchings of graphs and what is built from them. Matchings with many pairs or with the
 * least sum are compared with fixed answers, with a weighted matching and with a search over all
 * pairings. Later tests turn a mate array into a permutation and block sizes, group vertices with
 * similar neighbours and look up the values of matched entries. In a mate array 0 stands for a
 * vertex left alone, and two matched vertices point at each other. In the least sum a pair without
 * an entry costs 10000.
 */
#include "kx4/matching/couples.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <random>

#include "kx4/common/session.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/cardinality.h"
#include "kx4/matching/general_graphs.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/rows.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(CardinalityMatching, TakesItsStepsInOrder) {
    // Whole mate arrays are compared, so the steps of the search matter and not just the number of
    // pairs. The second graph has room for four, 1-7, 3-6, 4-9 and 5-8, but three are expected.
    const struct {
        const char* what;
        Array<int> ia, ja, mate;
        int pairs;
    } cases[] = {
        {"a path, matched greedily", {1, 2, 4, 6, 7}, {2, 1, 3, 2, 4, 3}, {2, 1, 4, 3}, 2},
        {"a search that ends too early",
         {1, 4, 4, 6, 7, 11, 13, 16, 17, 21, 21},
         {5, 7, 9, 7, 6, 9, 9, 1, 8, 6, 3, 5, 3, 9, 1, 5, 5, 1, 4, 7},
         {0, 0, 7, 9, 8, 0, 3, 5, 4, 0},
         3},
        {"a blossom whose base is found from the other side",
         {1, 3, 3, 5, 7, 8, 9, 11},
         {3, 4, 1, 4, 1, 3, 7, 7, 6, 5},
         {3, 0, 1, 0, 0, 7, 6},
         2},
        {"vertices without edges", {1, 2, 2, 2}, {1}, {0, 0, 0}, 0},
    };
    for (const auto& c : cases) {
        const int n = static_cast<int>(c.mate.size());
        Array<int> mate(n);
        int pairs;
        mcmatch(n, c.ja, c.ia, mate, pairs);
        EXPECT_EQ(mate, c.mate) << c.what;
        EXPECT_EQ(pairs, c.pairs) << c.what;
    }
}

TEST(CardinalityMatching, FindsAPathThroughABlossom) {
    // Each list also names its own vertex, which cannot be its mate. All eight can be paired, for
    // example as 1-4, 7-8, 2-3 and 5-6.
    const Array<int> ia{1, 5, 10, 13, 17, 20, 23, 27, 33};
    const Array<int> ja{1, 4, 7, 8, 2, 3, 5, 6, 8, 2, 3, 8, 1, 4, 7, 8,
                        2, 5, 6, 2, 5, 6, 1, 4, 7, 8, 1, 2, 3, 4, 7, 8};
    Array<int> mate(8);
    int pairs;
    mcmatch(8, ja, ia, mate, pairs);
    EXPECT_EQ(pairs, 4);
}

TEST(CardinalityMatching, IsAMatchingAndNearlyTheLargest) {
    int found = 0, possible = 0, improved = 0;
    for (unsigned seed = 1; seed <= 300; ++seed) {
        Matrix m = random_matrix(5 + seed % 60, 1 + seed % 3, seed, true);
        // With equal weights the heaviest matching is one with the most pairs, so csr_wmatch can
        // supply the number to compare with.
        m.a.fill(1);
        Array<int> mate(m.n), best(m.n);
        int pairs;
        mcmatch(m.n, m.ja, m.ia, mate, pairs);
        int matched = 0;
        const Dense a = dense(m);
        for (int i = 1; i <= m.n; ++i) {
            if (mate(i) == 0) continue;
            ++matched;
            ASSERT_EQ(mate(mate(i)), i) << "seed " << seed;
            ASSERT_NE(a[i - 1][mate(i) - 1], 0) << "seed " << seed;
        }
        EXPECT_EQ(matched, 2 * pairs);
        found += pairs;
        csr_wmatch(m.n, m.ia, m.ja, m.a, best);
        const int most = static_cast<int>(m.n - std::count(best.begin(), best.end(), 0)) / 2;
        possible += most;
        int impatient;
        // With 0 as the last argument the result must be either the largest number or the one
        // found before; improved makes sure that it is sometimes a gain.
        mcmatch(m.n, m.ja, m.ia, mate, impatient, 0);
        EXPECT_TRUE(impatient == most || impatient == pairs) << "seed " << seed;  // no first path, no handing over
        improved += impatient > pairs;
    }
    EXPECT_GT(improved, 0);
    EXPECT_LE(found, possible);
    // The limit applies to the sum over all 300 graphs, so a single one may fall further behind.
    EXPECT_GE(found, 0.98 * possible);
}

TEST(CardinalityMatching, EndsSoonWhereManyVerticesStayAlone) {
    Matrix m = poisson_2d(100);
    Array<int> perm(m.n), inverse(m.n);
    iident(m.n, perm);
    std::shuffle(perm.begin(), perm.end(), std::mt19937(1));
    invprm(m.n, perm, inverse);
    csrsperm(m.n, m.ia, m.ja, m.a, perm, inverse);
    const int alone = 200000;
    // Repeating the end of the last list gives vertices without edges. m.n stays as it was, so the
    // same value is appended each time.
    for (int v = 1; v <= alone; ++v) m.ia.append(m.ia(m.n + 1));
    Array<int> mate(m.n + alone);
    int pairs;
    mcmatch(m.n + alone, m.ja, m.ia, mate, pairs);
    EXPECT_EQ(pairs, 5000);
    for (int v = 1; v <= m.n; ++v) ASSERT_EQ(mate(mate(v)), v);
}

TEST(KeySort, LeavesEqualKeysInItsOwnOrder) {
    Array<int> key{5, 3, 8, 1, 3}, companion{1, 2, 3, 4, 5};
    isrtic(key, companion, 5);
    EXPECT_EQ(key, (Array<int>{1, 3, 3, 5, 8}));
    EXPECT_EQ(companion, (Array<int>{4, 2, 5, 1, 3}));
}

TEST(MatrixMatching, PairsAllVerticesWithTheSmallestSum) {
    // Both ways to search, on the same entries: the second matrix has more rows, which are better joined without
    // one.
    for (const int n : {6, 600}) {
        Matrix m = matrix({{9, 1, 5, 0, 0, 0},
                           {1, 9, 2, 0, 0, 0},
                           {5, 2, 9, 3, 0, 0},
                           {0, 0, 3, 9, 20000, 0},
                           {0, 0, 0, 20000, 9, 0},
                           {0, 0, 0, 0, 0, 9}});
        for (int i = 7; i <= n; ++i) {
            m.ja.append(1 + i % 6);  // these entries cost more than none
            m.a.append(30000);
            m.ia.append(m.ia(i) + 1);
        }
        int pairs;
        double cost;
        Array<int> mate(n);
        matchg(match_cheapest, n, 11, m.ia, m.ja, m.a, pairs, cost, mate);
        // Pairs 1-2 and 3-4 cost 1 and 3. The other n / 2 - 2 pairs do without an entry, since
        // 20000 and 30000 are dearer than 10000; for n = 6 the sum is 10004.
        EXPECT_EQ(cost, 1 + 3 + 10000.0 * (n / 2 - 2));
        for (int i = 1; i <= n; ++i) ASSERT_EQ(mate(mate(i)), i);
        EXPECT_EQ(mate(1), 2);
        EXPECT_EQ(mate(3), 4);
    }
}

/// The least sum over all ways to pair the vertices in `left`, one bit for each.
double least_sum(const Dense& a, unsigned left) {
    // left must hold an even number of vertices, as a single one left over finds no partner and
    // yields INFINITY.
    if (left == 0) return 0;
    // The highest vertex needs a partner in any case, so trying only its choices meets each
    // pairing once: 3 for four vertices, 945 for ten.
    const int i = std::bit_width(left) - 1;
    double least = INFINITY;
    for (int j = 0; j < i; ++j)
        if (left >> j & 1)
            least = std::min(least, (a[i][j] != 0 ? a[i][j] : 10000) + least_sum(a, left ^ 1 << i ^ 1 << j));
    return least;
}

// Entries far cheaper than none, around that cost, dearer, and of all these sizes together.
TEST(MatrixMatching, BothWaysGiveTheLeastSum) {
    const std::vector<double> sizes[] = {{1e-13}, {1e-40, 1}, {1e3, 2e4}, {1e5}, {1e-13, 1e3, 1e5, 1e40, 1e300}};
    std::mt19937 next(1);
    for (int trial = 0; trial < 1000; ++trial) {
        const int n = 2 + 2 * (next() % 5);
        const std::vector<double>& size = sizes[trial % 5];
        Matrix m = random_matrix(n, 1 + next() % (2 * n), trial, true);
        for (double& value : m.a) value = size[next() % size.size()] * (1 + next() % 9);
        Array<int> mate(n);
        const double least = least_sum(dense(m), (1 << n) - 1);
        // The limits 0 and n are meant to lead the same matrix through both ways to search.
        for (const int dense_limit : {0, n}) {
            const double sum = cheapest_pairs(n, 11, m.ia, m.ja, m.a, mate, dense_limit);
            // The tolerance is relative, since a sum can be as small as an entry near 1e-40 or as
            // large as 10000 for each pair.
            ASSERT_NEAR(sum, least, 1e-14 * least) << trial << ' ' << dense_limit;
            for (int v = 1; v <= n; ++v) ASSERT_TRUE(mate(v) != v && mate(mate(v)) == v) << trial;
        }
    }
}

TEST(MatrixMatching, AvoidsTheOneDearPairOfALargeMatrix) {
    Matrix m{502, {1}, {251}, {5e5}};
    // The starts stay at 1 up to the last row, so the single entry is (502, 251).
    for (int i = 1; i <= m.n; ++i) m.ia.append(i < m.n ? 1 : 2);
    int pairs;
    double cost;
    Array<int> mate(m.n);
    matchg(match_cheapest, m.n, 11, m.ia, m.ja, m.a, pairs, cost, mate);
    EXPECT_EQ(cost, 251 * 10000.0);
}

TEST(MatrixMatching, TakesOneTriangleForTheWholeMatrix) {
    const Matrix full = random_matrix(30, 3, 4, true);
    Matrix triangle = full;
    getup1(full.n, triangle.ia, triangle.ja, triangle.a);
    for (const int mode : {1, 2}) {
        // Below, 111 in place of 11 announces that one triangle is stored. The outputs start at 0,
        // so one that a mode does not set still compares equal.
        int pairs = 0, pairs_of_triangle = 0;
        double cost = 0, cost_of_triangle = 0;
        Array<int> mate(full.n), mate_of_triangle(full.n);
        matchg(mode, full.n, 11, full.ia, full.ja, full.a, pairs, cost, mate);
        matchg(mode, full.n, 111, triangle.ia, triangle.ja, triangle.a, pairs_of_triangle, cost_of_triangle,
               mate_of_triangle);
        EXPECT_EQ(mate_of_triangle, mate);
        EXPECT_EQ(pairs_of_triangle, pairs);
        EXPECT_EQ(cost_of_triangle, cost);
    }
}

TEST(MatrixMatching, RefusesWhatItCannotMatch) {
    const Matrix m = matrix({{1, 1, 0}, {1, 1, 1}, {0, 1, 1}});
    int pairs;
    double cost;
    Array<int> mate(3);
    // Three vertices cannot all be paired. The second refusal is about the 12 given in place of
    // 11.
    EXPECT_EQ(fatal_report([&] { matchg(match_cheapest, 3, 11, m.ia, m.ja, m.a, pairs, cost, mate); }),
              "  not yet done\n");
    const std::string report = fatal_report([&] { matchg(match_many, 3, 12, m.ia, m.ja, m.a, pairs, cost, mate); });
    EXPECT_NE(report.find("1051"), std::string::npos);
}

TEST(Couples, StandNextToEachOther) {
    const struct {
        Array<int> mate, perm, sizes;
    } cases[] = {
        {{2, 1, 0, 0}, {2, 1, 3, 4}, {2, 1, 1}},
        {{4, 3, 2}, {1, 3, 2}, {1, 2}},  // vertex 1 is matched beyond the graph
        {{0, 4, 0, 2}, {4, 2, 1, 3}, {2, 1, 1}},
        {{2, 3, 2}, {3, 2, 1}, {2, 1}},  // 1 points to a vertex that is matched to another one
    };
    for (const auto& c : cases) {
        const int n = static_cast<int>(c.mate.size());
        Array<int> perm(n), sizes(n);
        int blocks;
        cpl2prm(n, c.mate, perm);
        EXPECT_EQ(perm, c.perm);
        // Takes the order made by cpl2prm, so it must come second, and has to leave it unchanged.
        // The larger vertex of a couple stands first, and sizes run along perm: {4, 2, 1, 3} with
        // the couple 2-4 gives 2, 1, 1.
        cpl2blk(n, blocks, c.mate, perm, sizes);
        sizes.resize(blocks);
        EXPECT_EQ(perm, c.perm);
        EXPECT_EQ(sizes, c.sizes);
    }
}

TEST(Couples, OfAGraphWithTwinsOrderItsBase) {
    // The second half of the vertices are twins of the first, so 1 matched with 3 keeps its own
    // place. In {2, 1, 4, 3} vertices 1 and 2 change places, and the message appears only with
    // screen = 1. Five vertices do not split into halves.
    const struct {
        Array<int> mate, perm;
        const char* told;
        int screen = 0;
    } cases[] = {
        {{3, 4, 1, 2}, {1, 2}, ""},
        {{2, 1, 4, 3}, {2, 1}, "  strange\n", 1},
        {{2, 1, 4, 3}, {2, 1}, ""},
        {{3, 0, 1, 0, 0}, {1, 2}, " error in use of matx2prm\n"},
    };
    for (const auto& c : cases) {
        const ScriptedConsole console;
        Array<int> perm(2);
        // The level is shared by the whole session, so it is set again for each case.
        session().levels.scrlev = c.screen;
        matx2prm(static_cast<int>(c.mate.size()), c.mate, perm);
        EXPECT_EQ(perm, c.perm);
        EXPECT_EQ(console.transcript(), c.told);
    }
}

TEST(AdjacencyGroups, HoldVerticesWithTheSameNeighbours) {
    const Matrix m = matrix({{1, 1, 1, 0, 0}, {1, 1, 1, 0, 0}, {1, 1, 1, 0, 1}, {0, 0, 0, 1, 0}, {0, 0, 1, 0, 1}});
    Array<int> group(5);
    int groups;
    eqadj(5, m.ia, m.ja, groups, group);
    // Vertex 3 also has 5 as a neighbour, so it does not join 1 and 2.
    EXPECT_EQ(group, (Array<int>{1, 1, 2, 3, 4}));
    EXPECT_EQ(groups, 4);
    eqadj2(5, m.ia, m.ja, groups, group, 0, 10);
    EXPECT_EQ(group, (Array<int>{1, 1, 2, 3, 4}));

    // A cycle of four with its diagonal: neighbours share two of four columns.
    const Matrix cycle = matrix({{1, 1, 0, 1}, {1, 1, 1, 0}, {0, 1, 1, 1}, {1, 0, 1, 1}});
    Array<int> four(4);
    // Two vertices differ in two of four columns, a share of 0.5, which the limit 0.5 admits and
    // 0.49 does not. With 1 as the last argument a group ends at two vertices.
    eqadj2(4, cycle.ia, cycle.ja, groups, four, 0.5, 10);
    EXPECT_EQ(four, (Array<int>{1, 1, 1, 1}));
    eqadj2(4, cycle.ia, cycle.ja, groups, four, 0.5, 1);
    EXPECT_EQ(four, (Array<int>{1, 1, 2, 2}));
    eqadj2(4, cycle.ia, cycle.ja, groups, four, 0.49, 10);
    EXPECT_EQ(groups, 4);
}

TEST(MatchedValues, AreLookedUpUntilTheFirstOfTheTwoColumns) {
    const Matrix m = matrix({{-2, 3, 0, 0}, {4, -5, 0, 0}, {0, 0, 6, 0}, {0, 7, 0, 0}});
    Array<double> matched(4, -1.0), diagonal(4, -1.0);
    mtchval(4, m.ia, m.ja, m.a, Array<int>{2, 1, 3, 1}, matched, diagonal);
    // The preset -1 shows what is left alone. Row 1 meets its diagonal before column 2 and stores
    // just its absolute value 2; row 2 meets its mate first and stores 4; row 3 is its own mate.
    // Row 4 has neither column, so matched becomes 0.
    EXPECT_EQ(matched, (Array<double>{-1, 4, 6, 0}));
    EXPECT_EQ(diagonal, (Array<double>{2, -1, -1, -1}));
}

}  // namespace
}  // namespace torvenix
