/*
 * Checks elimination trees and what is derived from them: child lists, depths, heights,
 * postorders, row and column counts, and the structure of the factor. Small graphs have their
 * results written out, while random ones are compared with an explicit elimination. The steps
 * build on each other: parents give child lists, which give depths and postorders, and CHFILL may
 * change the permutation that the symbolic step then uses.
 */
#include "kx4/ordering/elimination_tree.h"

#include "kx4/ordering/inverse_fill.h"
#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

Array<int> natural(int n) {
    Array<int> p(n);
    for (int v = 1; v <= n; ++v) p(v) = v;
    return p;
}

TEST(EliminationTree, OfSimpleStructures) {
    struct Case {
        const char* name;
        TestGraph graph;
        Array<int> parent, height, colcnt;
        double depths;
    };
    // Parent 0 marks a root, and depths adds up the node depths with a root at 1, so the path
    // gives 4 + 3 + 2 + 1 = 10. Eliminating the centre of a star first joins all its leaves, which
    // turns the tree into a chain.
    const Case cases[] = {
        {"no edges", graph(3, {}), {0, 0, 0}, {0, 0, 0}, {1, 1, 1}, 3},
        {"path", path(4), {2, 3, 4, 0}, {0, 1, 2, 3}, {2, 2, 2, 1}, 10},
        {"star, centre last", star(4, 4), {4, 4, 4, 0}, {0, 0, 0, 1}, {2, 2, 2, 1}, 7},
        {"star, centre first", star(4, 1), {2, 3, 4, 0}, {0, 1, 2, 3}, {4, 3, 2, 1}, 10},
        {"two paths", graph(4, {{1, 2}, {3, 4}}), {2, 0, 4, 0}, {0, 1, 0, 1}, {2, 1, 2, 1}, 6},
    };
    for (const Case& c : cases) {
        const int n = c.graph.n;
        Array<int> parent(n), childstart(n + 1), childlist(n), depth(n), height(n), perm(n), rowcnt(n), colcnt(n);
        eltree0(n, c.graph.xadj, c.graph.adjncy, parent);
        EXPECT_EQ(parent, c.parent) << c.name;
        elchild(n, parent, childlist, childstart);
        double total;
        eldepth(n, childstart, childlist, depth, total);
        EXPECT_EQ(total, c.depths) << c.name;
        // Each node contributes one entry of the inverse factor for itself and one for each
        // ancestor, so the count equals the sum of the depths.
        EXPECT_EQ(invfill(n, c.graph.xadj, c.graph.adjncy, 11, {}), c.depths) << c.name;
        elheight(n, parent, height);
        EXPECT_EQ(height, c.height) << c.name;
        CHFILL(n, c.graph.xadj, c.graph.adjncy, 11, perm, 0, rowcnt, colcnt, total);
        EXPECT_EQ(colcnt, c.colcnt) << c.name;
        EXPECT_EQ(perm, natural(n)) << c.name;
    }
}

TEST(EliminationTree, PostorderVisitsChildrenInOrder) {
    const Array<int> parent{5, 4, 5, 6, 6, 0, 0};
    Array<int> childlist(7), childstart(8), post(7);
    elchild(7, parent, childlist, childstart);
    EXPECT_EQ(childstart, (Array<int>{1, 1, 1, 1, 2, 4, 6, 6}));
    elpost(7, parent, childlist, childstart, post);
    // post gives the position of each node, not the list of nodes: the visit runs 2, 4, 1, 3, 5,
    // 6, 7, so node 1 is third and node 2 first.
    EXPECT_EQ(post, (Array<int>{3, 1, 4, 2, 5, 6, 7}));
}

TEST(EliminationTree, CountsAndStructureAgreeWithTheElimination) {
    for (unsigned seed = 1; seed <= 30; ++seed) {
        const TestGraph g = random_graph(40, 60, seed);
        Array<int> perm(g.n), invp(g.n), rowcnt(g.n), colcnt(g.n);
        for (int v = 1; v <= g.n; ++v) perm(v) = (v * 10) % 41;  // 41 is prime
        const int entries = entries_of_factor(g, perm);
        double total;
        // CHFILL replaces perm by a postordered one. That must not change the fill, so its total
        // still has to match the entries counted for the old order.
        CHFILL(g.n, g.xadj, g.adjncy, 11, perm, 1, rowcnt, colcnt, total);
        EXPECT_EQ(total, entries) << seed;
        ASSERT_TRUE(is_permutation(g.n, perm));

        const Array<int> postordered = perm, columns = colcnt;
        // An order that is already postordered has to come back unchanged, with the same counts.
        CHFILL(g.n, g.xadj, g.adjncy, 11, perm, 1, rowcnt, colcnt, total);
        EXPECT_EQ(perm, postordered) << seed;
        EXPECT_EQ(colcnt, columns) << seed;

        // The inverse can only be built now that perm has its final order.
        for (int v = 1; v <= g.n; ++v) invp(perm(v)) = v;
        Array<int> xlnz(g.n + 1), nzsub(entries), rows(g.n, 0);
        ASSERT_EQ(lsymb(g.n, g.xadj, g.adjncy, perm, invp, xlnz, nzsub), 0);
        for (int v = 1; v <= g.n; ++v) {
            EXPECT_EQ(xlnz(v + 1) - xlnz(v), colcnt(v));
            EXPECT_EQ(nzsub(xlnz(v)), v);
            for (int k = xlnz(v); k < xlnz(v + 1); ++k) ++rows(nzsub(k));
        }
        EXPECT_EQ(rows, rowcnt) << seed;

        // With one place too few, the entry that no longer fits is the diagonal of the last
        // column, and the number of that column is returned.
        EXPECT_EQ(lsymb(g.n, g.xadj, g.adjncy, perm, invp, xlnz, nzsub.part(1, entries - 1)), g.n);
    }
}

TEST(EliminationTree, ProductTreeNeedsNoProduct) {
    const Matrix m = random_matrix(40, 1, 7);
    Edges edges;  // rows that share a column
    for (int i = 1; i <= m.n; ++i)
        for (int j = 1; j < i; ++j)
            for (int k = m.ia(i); k < m.ia(i + 1); ++k)
                for (int l = m.ia(j); l < m.ia(j + 1); ++l)
                    if (m.ja(k) == m.ja(l)) edges.push_back({i, j});
    const TestGraph product = graph(m.n, edges);
    Array<int> parent(m.n), expected(m.n);
    product_tree(m.n, m.ia, m.ja, parent);
    eltree0(m.n, product.xadj, product.adjncy, expected);
    EXPECT_EQ(parent, expected);
}

TEST(EliminationTree, ChainsOfAMillionNodes) {
    const int n = 1000000;
    const TestGraph g = path(n);
    Array<int> perm(n), rowcnt(n), colcnt(n);
    double total;
    CHFILL(n, g.xadj, g.adjncy, 11, perm, 0, rowcnt, colcnt, total);
    EXPECT_EQ(total, 2.0 * n - 1);
    // The tree is one chain a million levels deep, so a walk that recursed once per level would
    // nest just as deep. The count, about 5e11, is beyond a 32-bit integer.
    EXPECT_EQ(invfill(n, g.xadj, g.adjncy, 11, {}), 0.5 * n * (n + 1.0));
}

}  // namespace
}  // namespace torvenix
