/*
 * Tests the steps behind a support-tree preconditioner, then the whole of vaidya. A forest of the
 * lightest entries is found, walked for subtree sizes and cut into parts, and the largest entry
 * between each pair of parts is looked up; most expected results can be followed by hand. The
 * Vaidya struct runs the complete factorization in its constructor and rebuilds the support matrix
 * in the order of A for comparison.
 */
#include "kx4/incomplete/support_tree.h"

#include <cmath>
#include <numeric>

#include "kx4/common/vectors.h"
#include "kx4/incomplete/tree_partition.h"
#include "tests/incomplete/cholesky/factor.h"

namespace torvenix::testing {
namespace {

/// The pattern of a forest from the parent of each vertex, 0 for a root.
Matrix forest(const std::vector<int>& parents) {
    const int n = static_cast<int>(parents.size());
    std::vector<std::vector<int>> rows(n + 1);
    for (int v = 1; v <= n; ++v) {
        rows[v].push_back(v);
        if (parents[v - 1] != 0) rows[v].push_back(parents[v - 1]);
        // A root files itself under rows[0], which is not copied below. Parents numbered below
        // their children keep the diagonal first in each row.
        rows[parents[v - 1]].push_back(v);
    }
    Matrix m{n, {1}, {}, {}};
    for (int v = 1; v <= n; ++v) {
        for (const int neighbour : rows[v]) m.ja.append(neighbour);
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

TEST(TreePartition, ForestOfTheLightestEntries) {
    const Matrix full = matrix({{9, -3, 2, 0}, {-3, 9, -1, 0}, {2, -1, 9, 0}, {0, 0, 0, 9}});
    for (int format : {11, 12, 111}) {
        Matrix m = format == 111 ? upper_triangle(full) : full,
               f{4, Array<int>(5), Array<int>(8), Array<double>(8)};
        int edges = 0;
        // The entries of size 1 and 2 join vertices 1, 2 and 3, and the -3 would close a cycle;
        // vertex 4 stays alone. Edges keep their signs, with 1 on the diagonal.
        mstkrus(m.n, format, m.ia, m.ja, m.a, f.ia, f.ja, f.a, edges);
        EXPECT_EQ(edges, 2);
        EXPECT_EQ(f.ja, (Array<int>{1, 3, 2, 3, 1, 2, 3, 4}));
        EXPECT_EQ(f.a, (Array<double>{1, 2, 1, -1, 2, -1, 1, 1}));
        // For format 111 m began as an upper triangle, so equality with full shows that it is
        // expanded in place, and format changes with it.
        EXPECT_EQ(dense(m), dense(full));
        EXPECT_NE(format, 111);
        format = 15;
        EXPECT_TRUE(
            contains(fatal_report([&] { mstkrus(4, format, m.ia, m.ja, m.a, f.ia, f.ja, f.a, edges); }), "1051"));
    }
}

TEST(TreePartition, SubtreeSizesFromAnyRoot) {
    const Matrix f = forest({0, 1, 0, 3, 4, 4});
    Array<int> order(6), size(6);
    dfssub(6, f.ia, f.ja, 5, order, size);
    // Children precede their parents: from 5 the walk yields 3, 6, 4, 5, then the other tree
    // starts at 1. Vertex 4 counts 3, 6 and itself, so its size is 3.
    EXPECT_EQ(order, (Array<int>{3, 6, 4, 5, 2, 1}));
    EXPECT_EQ(size, (Array<int>{2, 1, 1, 3, 4, 1}));
}

TEST(TreePartition, Parts) {
    // On the path of four with k = 2, trpart0 numbers from the leaf end: vertices 4 and 3 are part
    // 1, then 2 and 1 are part 2.
    const struct {
        std::vector<int> parents;
        int k;
        Array<int> parts, simple_parts;
    } cases[] = {
        {{0, 1, 2, 3}, 2, {1, 1, 2, 2}, {2, 2, 1, 1}},
        {{0, 1, 2, 3}, 1, {1, 1, 1, 1}, {1, 1, 1, 1}},
        {{0, 1, 2, 3}, 9, {4, 3, 2, 1}, {4, 3, 2, 1}},
        {{0, 1, 2, 0, 4, 5}, 2, {1, 2, 2, 1, 2, 2}, {1, 1, 1, 1, 1, 1}},
        {{0, 1, 2, 3, 4, 5, 6, 7, 8}, 3, {2, 2, 2, 1, 1, 1, 3, 3, 3}, {3, 3, 3, 2, 2, 2, 1, 1, 1}},
        {{0, 1, 2, 1, 4}, 2, {1, 2, 2, 3, 3}, {2, 1, 1, 2, 2}},  // k + 1 parts
        {{0, 1, 2, 2, 2, 1, 6, 6, 6}, 3, {2, 1, 1, 1, 1, 2, 2, 2, 2}, {2, 1, 1, 1, 1, 2, 2, 2, 2}},
        {{0, 1, 2, 2, 2, 2, 1, 7, 7, 7}, 2, {1, 2, 2, 2, 2, 2, 1, 1, 1, 1}, {2, 1, 1, 1, 1, 1, 2, 2, 2, 2}},
    };
    for (const auto& c : cases) {
        const Matrix f = forest(c.parents);
        Array<int> order(f.n), same_order(f.n), size(f.n), part(f.n);
        dfssub(f.n, f.ia, f.ja, 1, order, size);
        // trpart needs the sizes from dfssub, whereas trpart0 makes its own walk, whose order must
        // be the same.
        trpart(f.n, f.ia, f.ja, 1, c.k, size, part);
        EXPECT_EQ(part, c.parts);
        trpart0(f.n, f.ia, f.ja, 1, c.k, same_order, size, part);
        EXPECT_EQ(part, c.simple_parts);
        EXPECT_EQ(same_order, order);
    }
}

TEST(TreePartition, WalksALongPath) {
    std::vector<int> parents(1'000'000);
    // Vertex v gets parent v - 1, so the tree is a million levels deep, which a recursive walk
    // could hardly survive on an ordinary stack.
    std::iota(parents.begin(), parents.end(), 0);
    const Matrix f = forest(parents);
    Array<int> order(f.n), size(f.n);
    dfssub(f.n, f.ia, f.ja, 1, order, size);
    EXPECT_EQ(size(1), f.n);
}

TEST(TreePartition, FirstLargestEntryBetweenParts) {
    const Matrix m =
        matrix({{9, 8, 1, -2, 0}, {8, 9, 2, 0, 0}, {1, 2, 9, 0, 5}, {-2, 0, 0, 9, 0}, {0, 0, 5, 0, 9}});
    Array<int> smaller(9, -1), larger(9, -1);
    Array<double> value(9, 7);
    prtmaxe(5, m.ia, m.ja, m.a, Array<int>{2, 2, 1, 1, 3}, 3, smaller, larger, value);
    // Zero-based position (p - 1) * 3 + q - 1 belongs to parts p > q. Between parts 2 and 1 the -2
    // at (1, 4) comes before the 2 at (2, 3) and wins the tie; the 8 lies inside part 2. Pairs
    // without an entry get 0, but their vertices stay as they were.
    EXPECT_EQ(value, (Array<double>{0, 0, 0, -2, 0, 0, 5, 0, 0}));
    EXPECT_EQ(smaller, (Array<int>{-1, -1, -1, 1, -1, -1, 3, -1, -1}));
    EXPECT_EQ(larger, (Array<int>{-1, -1, -1, 4, -1, -1, 5, -1, -1}));
}

struct Vaidya : Factor {
    Array<int> perm;
    int parts, reordered = 7;

    // Takes a copy of the matrix because format 111 is expanded in place; format must come back as
    // 11, and the 9 in modifications as 0.
    Vaidya(Matrix m, int k, int reordering, double drop = 0, int format = 11, int start_size = 0) : parts(k) {
        data_size = start_size;
        modifications = 9;
        vaidya(m.n, m.ia, m.ja, m.a, ptr, ind, val, data_size, parts, perm, format, reordered, drop, reordering, 0,
               modifications, size, info);
        EXPECT_EQ(std::tuple(format, modifications, size, info), std::tuple(11, 0, ptr(m.n + 1) - 1, 0));
    }
    /// The support matrix in the order of A.
    Dense support() const {
        const Dense permuted = product();
        Dense b = permuted;
        // perm(i) is the vertex of A in row i of the factor. b starts as a copy only for its size,
        // as each entry is overwritten.
        for (int i = 1; i <= order(); ++i)
            for (int j = 1; j <= order(); ++j) b[perm(i) - 1][perm(j) - 1] = permuted[i - 1][j - 1];
        return b;
    }
    int iterations(const Matrix& m) const {
        Array<double> permuted(m.n), solved(m.n);
        return cg_iterations(m, [&](creals r, reals z) {
            dgath(m.n, perm, r, permuted);
            inverse()(permuted, solved);
            dscat(m.n, perm, solved, z);
        });
    }
};

/// With all entries beside the diagonal negative, every support matrix is positive definite.
Matrix random_network(int n, int per_row) {
    Matrix m = random_matrix(n, per_row, 1, true);
    for (int i = 1; i <= n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) != i) m.a(k) = -std::abs(m.a(k));
    return m;
}

TEST(Vaidya, SupportHasEntriesAndRowSumsOfTheMatrix) {
    for (const Matrix& m : {poisson_2d(7), random_network(40, 3), matrix({{2}}), Matrix{0, {1}, {}, {}}})
        for (int k = 0; k <= 12; ++k) {
            const Dense a = dense(m), b = Vaidya(m, k, basis_as_given).support();
            for (int i = 0; i < m.n; ++i) {
                EXPECT_NEAR(std::reduce(b[i].begin(), b[i].end()), std::reduce(a[i].begin(), a[i].end()), 1e-12);
                // Each entry beside the diagonal is either 0 or that of A. With equal row sums the
                // diagonal absorbs what is left out: 4, -1, -1 without one -1 becomes 3, -1.
                for (int j = 0; j < i; ++j)
                    EXPECT_LT(std::min(std::abs(b[i][j]), std::abs(b[i][j] - a[i][j])), 1e-12);
            }
            for (const int reordering : {1, 2, 3})
                EXPECT_LT(largest_difference(Vaidya(m, k, reordering).support(), b), 1e-12)
                    << k << ' ' << reordering;
            EXPECT_LT(largest_difference(Vaidya(upper_triangle(m), k, 0, 0, 111).support(), b), 1e-12);
        }
}

TEST(Vaidya, WalksTheLargerSubtreeFirst) {
    // So the parts are {3, 4, 5} and {1, 2}, joined by the one entry that the tree lacks. In the stored order
    // vertex 2 would share the part of vertex 4.
    const Matrix m =
        matrix({{9, -1, -1, 0, 0}, {-1, 9, 0, -2, 0}, {-1, 0, 9, -1, -1}, {0, -2, -1, 9, 0}, {0, 0, -1, 0, 9}});
    // The -2 between 2 and 4 is the heaviest entry of the cycle 1, 2, 4, 3, so the tree omits it;
    // it returns only as the largest one between two parts.
    EXPECT_LT(largest_difference(Vaidya(m, 2, basis_as_given).support(), dense(m)), 1e-13);
}

TEST(Vaidya, MorePartsTakeFewerIterations) {
    const Matrix m = poisson_2d(30);
    const int one = Vaidya(m, 1, 1).iterations(m), some = Vaidya(m, 90, 1).iterations(m);
    EXPECT_LT(some, one);
    EXPECT_LT(some, cg_iterations(m));
    EXPECT_LT(Vaidya(m, 300, 1).iterations(m), some);
}

TEST(Vaidya, UnitsDoNotMatter) {
    for (const int k : {1, 4}) expect_the_same_in_all_units([=](const Matrix& m) { return Vaidya(m, k, 1); });
}

TEST(Vaidya, ChoiceOfOrderAndFactorization) {
    const Matrix m = poisson_2d(6);
    const Vaidya tree(m, -3, basis_by_minimum_degree, 100);  // IC(0) knows no drop tolerance
    // The -3 parts become 1, and the tree on 36 vertices gives 36 + 35 = 71 entries in spite of
    // the tolerance.
    EXPECT_EQ(std::tuple(tree.parts, tree.reordered, tree.size, tree.data_size), std::tuple(1, 1, 71, 71));
    const Vaidya dropped(m, 1, basis_by_cuthill_mckee, 100);
    // Here the tolerance of 100 leaves only the 36 diagonal entries. A starting length of 0 turns
    // into 6 for each row, while the 110 given below is kept.
    EXPECT_EQ(std::tuple(dropped.reordered, dropped.size, dropped.data_size), std::tuple(1, 36, 6 * 36));
    EXPECT_NE(dropped.perm, tree.perm);
    EXPECT_EQ(Vaidya(m, 1, basis_as_given, 100, 11, 110).data_size, 110);
    EXPECT_EQ(Vaidya(m, 1, basis_as_given).reordered, 0);
    EXPECT_EQ(Vaidya(m, 1, 3).reordered, 7);

    int entries = 0;  // in many parts a crowded matrix has a support of more than 6 n
    for (const auto& row : Vaidya(random_network(100, 50), 100, 0).support())
        entries += static_cast<int>(std::ranges::count_if(row, [](double b) { return std::abs(b) > 1e-9; }));
    // Both triangles are counted, so half the total above 600 means that the upper triangle alone
    // outgrows a starting length of 6 * 100.
    EXPECT_GT(entries / 2, 6 * 100);
}

}  // namespace
}  // namespace torvenix::testing
