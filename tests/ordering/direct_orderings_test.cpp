/*
 * Runs colouring, breadth-first and other direct orderings on graphs small enough to work out by
 * hand, then on random ones. The worked examples fix the exact output, ties included. The random
 * graphs check only what holds for every input: a valid permutation, and different colours at the
 * two ends of an edge.
 */
#include "kx4/ordering/direct_orderings.h"

#include "tests/ordering/graphs.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(DirectOrderings, WorkedExamples) {
    Array<int> perm(3), colour(3), pointers(4);
    int colours;
    const TestGraph three = path(3), nothing = graph(3, {});
    mclord(3, three.xadj, three.adjncy, colours, colour, perm, pointers);
    EXPECT_EQ(colour, (Array<int>{1, 2, 1}));
    EXPECT_EQ(perm, (Array<int>{1, 3, 2}));
    // pointers holds the first position of each colour and then one past the end: colour 1 takes
    // positions 1 and 2, colour 2 takes position 3.
    EXPECT_EQ(Array<int>(pointers.part(1, colours + 1)), (Array<int>{1, 3, 4}));
    mclord(3, nothing.xadj, nothing.adjncy, colours, colour, perm, pointers);
    EXPECT_EQ(colours, 1);
    EXPECT_EQ(perm, (Array<int>{1, 2, 3}));

    const TestGraph pair = graph(3, {{1, 3}});
    const Array<int> degree{1, 0, 1};
    Array<int> place(3);
    cmbfs(3, pair.adjncy, pair.xadj, degree, perm, place);
    EXPECT_EQ(perm, (Array<int>{1, 3, 2}));
    // place is the inverse of perm: node 3 stands at position 2, and node 2, which has no edge,
    // comes last.
    EXPECT_EQ(place, (Array<int>{1, 3, 2}));

    const TestGraph five = path(5);
    Array<int> perm5(5), invp5(5);
    aldiord(5, five.xadj, five.adjncy, perm5, invp5);
    EXPECT_EQ(perm5, (Array<int>{1, 3, 5, 4, 2}));
    spiord(5, five.xadj, five.adjncy, perm5, invp5);
    EXPECT_EQ(perm5, (Array<int>{1, 2, 3, 4, 5}));
}

TEST(DirectOrderings, SpiralPrefersTheNeighbourWithFewestLeft) {
    const TestGraph g = grid(3);
    Array<int> perm(9), invp(9);
    spiord(9, g.xadj, g.adjncy, perm, invp);
    // From 2 the walk goes to 3, which has one unnumbered neighbour left, and not to 5, which has
    // three. At 8 the nodes 5 and 7 tie with one each, and 5 is taken.
    EXPECT_EQ(perm, (Array<int>{1, 2, 3, 6, 9, 8, 5, 4, 7}));
}

TEST(DirectOrderings, SplitByTheDiagonalEntry) {
    const Array<int> ia{1, 2, 3, 4, 5}, ja{1, 2, 3, 4};
    const Array<double> a{2.0, -3.0, 0.5, 1.0};
    Array<int> perm(4);
    int first;
    dgsplt1(4, ia, ja, a, first, perm);
    EXPECT_EQ(first, 2);
    EXPECT_EQ(perm, (Array<int>{1, 4, 2, 3}));
    dgsplt2(4, ia, ja, a, first, perm);
    // first counts the rows of the leading group. That group now holds 2.0 and -3.0 and leaves 1.0
    // behind, so magnitude decides here, where dgsplt1 went by the signed value.
    EXPECT_EQ(first, 2);
    EXPECT_EQ(perm, (Array<int>{1, 2, 3, 4}));

    // Rows 1 and 4 have no diagonal entry, the last one nothing at all: both count as 0.
    for (const auto split : {dgsplt1, dgsplt2}) {
        split(4, Array<int>{1, 2, 4, 5, 5}, Array<int>{2, 1, 2, 3}, Array<double>{9, 8, 5, 0.5}, first, perm);
        EXPECT_EQ(first, 1);
        EXPECT_EQ(perm, (Array<int>{2, 1, 3, 4}));
    }
}

TEST(DirectOrderings, GivePermutationsOfAnyGraph) {
    for (unsigned seed = 1; seed <= 30; ++seed) {
        const TestGraph g = random_graph(60, static_cast<int>(seed) * 4, seed);
        const int n = g.n;
        Array<int> perm(n), other(n), degree(n), pointers(n + 1);
        int colours;
        mclord(n, g.xadj, g.adjncy, colours, other, perm, pointers);
        EXPECT_TRUE(is_permutation(n, perm));
        for (int v = 1; v <= n; ++v)
            for (int k = g.xadj(v); k < g.xadj(v + 1); ++k) EXPECT_NE(other(v), other(g.adjncy(k)));
        spiord(n, g.xadj, g.adjncy, perm, other);
        EXPECT_TRUE(is_permutation(n, perm));
        aldiord(n, g.xadj, g.adjncy, perm, other);
        EXPECT_TRUE(is_permutation(n, perm));
        for (int v = 1; v <= n; ++v) degree(v) = g.xadj(v + 1) - g.xadj(v);
        cmbfs(n, g.adjncy, g.xadj, degree, perm, other);
        EXPECT_TRUE(is_permutation(n, perm));
    }
}

TEST(DirectOrderings, AreReversedInPlace) {
    Array<int> perm{3, 1, 4, 2, 5};
    // The fifth entry lies beyond the given length and has to stay where it is.
    irevrs(4, perm);
    EXPECT_EQ(perm, (Array<int>{2, 4, 1, 3, 5}));
}

}  // namespace
}  // namespace torvenix
