/*
 * Checks the random numbers, the permutations drawn from them, and the routines that reorder
 * blocks, trees and cycles by a given permutation. The subtractive generator keeps its state
 * between calls, and a negative seed restarts it. That is what makes its sequence and the random
 * permutations repeatable.
 */
#include "kx4/common/random.h"

#include "kx4/common/permutations.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(SubtractiveGenerator, HasItsFixedSequence) {
    // The second round must repeat the first, as the negative seed restarts the sequence and is
    // then set to 1. Two draws plus 997 in the loop make the last check the 1000th number.
    for (int round = 1; round <= 2; ++round) {
        int seed = -17;
        EXPECT_EQ(rsubtr(seed), 0.5270833010930658);
        EXPECT_EQ(seed, 1);
        EXPECT_EQ(rsubtr(seed), 0.988884980032422);
        seed = 17;  // goes on
        for (int i = 3; i < 1000; ++i) rsubtr(seed);
        EXPECT_EQ(rsubtr(seed), 0.17876478294418652);
        EXPECT_EQ(seed, 17);
    }
}

TEST(MinimalGenerator, KeepsItsStateInRange) {
    double s = 1;
    // The new state 16807 is divided by 2 to the 31st, one more than the modulus 2147483647.
    EXPECT_DOUBLE_EQ(rpmin(s), 16807 / 2147483648.0);
    for (int i = 1; i < 10000; ++i) rpmin(s);
    EXPECT_EQ(s, 1043618065);  // the published state after 10,000 steps
}

TEST(RandomIndex, StaysInItsRange) {
    Array<int> seen(3, 0);
    for (int i = 1; i <= 1000; ++i) ++seen(irandn(3));
    for (const int count : seen) EXPECT_GT(count, 200);
}

TEST(RandomPermutation, HoldsEveryIndexOnce) {
    for (const int n : {0, 1, 2, 100}) {
        Array<int> perm(n), seen(n, 0);
        PRMRAN1(n, perm, -17);
        for (const int k : perm) ++seen(k);
        EXPECT_EQ(seen, Array<int>(n, 1));
        Array<int> again(n);
        PRMRAN1(n, again, -17);
        EXPECT_EQ(again, perm);
    }
}

TEST(Blocks, AreExpandedInTheirOrder) {
    // Block 1 is items 1 and 2, block 2 is empty, block 3 is items 3 to 5.
    const Array<int> size{2, 0, 3}, order{3, 2, 1};
    Array<int> out(5);
    blkexpp(3, size, order, out);
    EXPECT_EQ(out, (Array<int>{3, 4, 5, 1, 2}));
    blkperm(3, size, order, out, Array<int>{10, 20, 30, 40, 50});
    EXPECT_EQ(out, (Array<int>{30, 40, 50, 10, 20}));
}

TEST(Renumbering, CarriesTheTreeAndKeepsItsRoots) {
    Array<int> perm{1, 2, 3}, parent{3, 1, 4}, val{10, 20, 30};
    const Array<int> map{2, 3, 1};
    // Node 1 becomes 2, so its value 10 moves to place 2 and its parent 3 becomes 1. Node 3 has
    // parent 4, one past the last node, which marks a root and is not renumbered.
    prntprm2(3, perm, map, parent, val);
    EXPECT_EQ(perm, (Array<int>{2, 3, 1}));
    EXPECT_EQ(parent, (Array<int>{4, 1, 2}));
    EXPECT_EQ(val, (Array<int>{30, 10, 20}));
}

TEST(Cycles, AreCutIntoPairsAndSingles) {
    const struct {
        Array<int> perm;
        Array<double> w, wsing;
        Array<int> order, sizes;
    } cases[] = {
        {{1, 2}, {1, 1}, {1, 1}, {1, 2}, {1, 1}},
        {{2, 1}, {1, 1}, {1, 1}, {2, 1}, {2}},
        {{2, 3, 4, 1},
         {9, 1, 9, 1},
         {1, 1, 1, 1},
         {3, 2, 1, 4},
         {2, 2}},                                                 // odd ones heavier: begin with the second
        {{2, 3, 1}, {1, 1, 1}, {-3, -1, -2}, {1, 3, 2}, {2, 1}},  // the heaviest single stays alone
    };
    for (const auto& c : cases) {
        const int n = static_cast<int>(c.perm.size());
        Array<int> order(n), sizes(n);
        int nblk;
        cycblk(n, nblk, c.perm, order, sizes, c.w, c.wsing);
        // Places after the first nblk hold no block size and must not be compared.
        sizes.resize(nblk);
        EXPECT_EQ(order, c.order);
        EXPECT_EQ(sizes, c.sizes);
    }
}

}  // namespace
}  // namespace torvenix
