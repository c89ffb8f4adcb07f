/*
 * Groups the vertices of a sparse matrix into dense blocks with tpablc and tpablf, which share one
 * signature and run through the same helper. partition returns the block sizes and the vertex
 * order, in which each block takes the next run of sizes(k) entries. The tests move from planted
 * cliques and the join thresholds to random input, size bounds, a vertex joined to all others and
 * repeated entries.
 */
#include "kx4/ordering/block_orderings.h"

#include <algorithm>
#include <numeric>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

struct Blocks {
    Array<int> sizes, perm;
};
using Partition = decltype(tpablc);
Blocks partition(Partition* method, const Matrix& m, double alpha, double beta, double gamma, int minb, int maxb) {
    // There can be as many blocks as vertices, so both arrays get n places; sizes is cut to the
    // count the method reports.
    Blocks b{Array<int>(m.n), Array<int>(m.n)};
    int count;
    method(m.n, count, alpha, beta, gamma, minb, maxb, m.ia, m.ja, m.a, b.sizes, b.perm);
    b.sizes.resize(count);
    return b;
}

/// Cliques of the given sizes, dealt out over the vertices and joined by weak entries.
Matrix hidden_cliques(int cliques, int size) {
    const int n = cliques * size;
    Matrix m{n, {1}, {}, {}};
    for (int i = 1; i <= n; ++i) {
        for (int j = 1; j <= n; ++j) {
            const bool together = i % cliques == j % cliques, weak = (i + j) % n == 1;
            if (!together && !weak) continue;
            m.ja.append(j);
            // An entry that is both inside a clique and weak gets the clique value, so the cliques
            // stay complete.
            m.a.append(together ? 1 + (i == j) : 0.01);
        }
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

TEST(BlockOrdering, FindsHiddenCliques) {
    const Matrix m = hidden_cliques(5, 7);
    for (Partition* method : {&tpablc, &tpablf}) {
        // The gamma of 0.1 lies between the weak entries of 0.01 and the clique entries of 1.
        const Blocks b = partition(method, m, 0.9, 0.9, 0.1, 2, 20);
        EXPECT_EQ(b.sizes, Array<int>(5, 7));
        // Members of a clique agree modulo 5, so each vertex is compared with the first of its
        // block. Position 10, for example, is checked against position 8, where the second block
        // starts.
        for (int k = 1; k <= m.n; ++k) EXPECT_EQ(b.perm(k) % 5, b.perm((k - 1) / 7 * 7 + 1) % 5);
    }
}

// Two triangles and an edge between them. Its far end would leave a triangle 2/3 of its density, and has a third
// of its neighbours there.
TEST(BlockOrdering, AVertexJoinsByDensityOrByItsNeighbours) {
    const Matrix m = matrix({{1, 1, 1, 0, 0, 0},
                             {1, 1, 1, 0, 0, 0},
                             {1, 1, 1, 1, 0, 0},
                             {0, 0, 1, 1, 1, 1},
                             {0, 0, 0, 1, 1, 1},
                             {0, 0, 0, 1, 1, 1}});
    // A triangle fills its 6 off-diagonal places; with vertex 4 there are 8 entries in 12 places,
    // or 2/3. That fails an alpha of 0.7 and passes 0.6. One of the three neighbours of vertex 4
    // is in the first triangle, which fails a beta of 0.4 and passes 0.3. Passing either test is
    // enough.
    const struct {
        double alpha, beta;
        Array<int> sizes;
    } cases[] = {{0.7, 0.4, {3, 3}}, {0.6, 0.4, {6}}, {0.7, 0.3, {6}}};
    for (Partition* method : {&tpablc, &tpablf})
        for (const auto& c : cases)
            EXPECT_EQ(partition(method, m, c.alpha, c.beta, 0, 2, 9).sizes, c.sizes) << c.alpha << ' ' << c.beta;
}

TEST(BlockOrdering, CoversEveryVertexOnceWhateverTheParameters) {
    for (unsigned seed = 1; seed <= 40; ++seed) {
        const Matrix m = random_matrix(50, seed % 5, seed, seed % 3 == 0);
        for (Partition* method : {&tpablc, &tpablf})
            for (const int minb : {0, 1, 3, 50})
                for (const int maxb : {0, 2, 10})
                    for (const double gamma : {0.0, 0.5, 1e9}) {
                        Blocks b = partition(method, m, 0.8, 0.5, gamma, minb, maxb);
                        EXPECT_GE(*std::min_element(b.sizes.begin(), b.sizes.end()), 1);
                        EXPECT_EQ(std::accumulate(b.sizes.begin(), b.sizes.end(), 0), m.n);
                        // Once sorted, the order must read 1 to n, which exposes a vertex that is
                        // missing or listed twice.
                        std::sort(b.perm.begin(), b.perm.end());
                        for (int i = 1; i <= m.n; ++i) ASSERT_EQ(b.perm(i), i);
                    }
    }
}

TEST(BlockOrdering, SizesFollowTheirBounds) {
    const Matrix diagonal = matrix({{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}});
    const Matrix triangular = matrix({{1, 0, 0, 0}, {1, 1, 0, 0}, {0, 1, 1, 0}, {0, 0, 1, 1}});
    const Matrix grid = poisson_2d(4);
    const struct {
        const char* what;
        Partition* method;
        const Matrix& m;
        double gamma;
        int minb, maxb;
        Array<int> sizes;
    } cases[] = {
        {"vertices without neighbours fill one block", tpablc, diagonal, 0, 2, 9, {4}},
        {"each is its own seed", tpablf, diagonal, 0, 2, 9, {1, 1, 1, 1}},
        {"no strong components", tpablc, triangular, 0, 2, 9, {4}},
        {"blocks of one", tpablc, grid, 0, 1, 9, Array<int>(16, 1)},
        {"one block", tpablc, grid, 0, 16, 9, {16}},
        {"nothing is strong enough", tpablf, grid, 99, 1, 9, Array<int>(16, 1)},
        {"nothing is strong enough, pieces of one", tpablc, grid, 99, 2, 9, Array<int>(8, 2)},
        {"at most two", tpablf, grid, 0, 16, 2, Array<int>(8, 2)},
    };
    for (const auto& c : cases)
        EXPECT_EQ(partition(c.method, c.m, 0.1, 0.1, c.gamma, c.minb, c.maxb).sizes, c.sizes) << c.what;
}

TEST(BlockOrdering, PassesHubsWithoutLookingAtThemAgainAndAgain) {
    // Pairs, all of them joined to the last vertex; blocks are closed as soon as they can be.
    const int n = 300001;
    Matrix m{n, {1}, {}, {}};
    for (int i = 1; i < n; ++i) {
        // Rows 3 and 4 both get columns 3, 4 and n. Scanning the last row anew for each of the
        // 150000 pairs would take some 45 billion steps.
        for (const int j : {i - 1 + i % 2, i + i % 2, n}) m.ja.append(j);
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    for (int j = 1; j <= n; ++j) m.ja.append(j);
    m.ia.append(static_cast<int>(m.ja.size()) + 1);
    m.a = Array<double>(m.ja.size(), 1.0);
    for (Partition* method : {&tpablc, &tpablf}) {
        const Blocks b = partition(method, m, 0, 0, 0, 0, 0);
        EXPECT_EQ(std::accumulate(b.sizes.begin(), b.sizes.end(), 0), n);
        EXPECT_LE(*std::max_element(b.sizes.begin(), b.sizes.end()), 2);
    }
}

TEST(BlockPartitioner, ReportsRepeatedEntriesAndGoesOn) {
    // Row 1 names column 2 twice. The message gives the row, and the three vertices still end up
    // in one block.
    const Matrix m{3, {1, 4, 5, 6}, {2, 2, 3, 1, 1}, {1, 1, 1, 1, 1}};
    ::testing::internal::CaptureStderr();
    EXPECT_EQ(partition(tpablc, m, 0, 0, 0, 2, 9).sizes, Array<int>{3});
    EXPECT_EQ(::testing::internal::GetCapturedStderr(), "   1: duplicate entry specified\n");
}

}  // namespace
}  // namespace torvenix
