/*
 * Checks the orders in which columns are taken for grouping: a bucket sort by key, smallest-last
 * and incidence-degree orders, and a form of the first that works on a sorted array. Small
 * patterns have fixed lists, while a random one is tested against the rule behind each order.
 */
#include "kx4/matching/column_orders.h"

#include "tests/matching/patterns.h"

namespace torvenix {
namespace {

using namespace testing;

/// Columns 1, 2, 3 share a row; 4 hangs on 3 and 5 on 4.
Pattern kite() {
    return Pattern(matrix({{1, 1, 1, 0, 0}, {0, 1, 0, 0, 0}, {0, 0, 1, 1, 0}, {0, 0, 0, 1, 1}, {0, 0, 0, 0, 1}}));
}

TEST(ColumnOrders, BucketSortListsEqualKeysBackwards) {
    const Array<int> key{2, 0, 2, 1};
    Array<int> index(4, 0), last(3), next(4);
    bktsrt(4, 2, key, 0, index, last, next);
    EXPECT_EQ(index, Array<int>(4, 0));
    // last(k + 1) is the last column with key k, and next links back to an earlier one. Key 2
    // leads to 3 and then to 1, so 3 precedes 1 whichever way the keys run.
    EXPECT_EQ(last, (Array<int>{2, 4, 3}));
    EXPECT_EQ(next, (Array<int>{0, 0, 1, 0}));
    bktsrt(4, 2, key, -1, index, last, next);
    EXPECT_EQ(index, (Array<int>{3, 1, 4, 2}));
    bktsrt(4, 2, key, 1, index, last, next);
    EXPECT_EQ(index, (Array<int>{2, 4, 3, 1}));
}

TEST(ColumnOrders, TiesAndCliquesOfAWorkedExample) {
    Pattern p = kite();
    p.ja(2) = -p.ja(2);
    p.jat(1) = -p.jat(1);
    Array<int> list(5);
    int clique;
    slorda(5, p.jat, p.iat, p.ja, p.ia, p.degree, list, clique);
    EXPECT_EQ(list, (Array<int>{1, 2, 3, 4, 5}));
    EXPECT_EQ(clique, 2);  // a bound, not the largest clique
    idorda(5, 5, p.jat, p.iat, p.ja, p.ia, p.degree, list, clique);
    EXPECT_EQ(list, (Array<int>{3, 4, 2, 1, 5}));
    EXPECT_EQ(clique, 2);
}

TEST(ColumnOrders, EveryPlaceGoesToAColumnThatDeservesIt) {
    const Pattern p(random_matrix(60, 2, 7));
    Array<int> list(p.n);
    int clique;
    slord(p.n, p.jat, p.iat, p.ja, p.ia, p.degree, list, clique);
    // Smallest-last is a rule from the back: list(k) must have the fewest neighbours among
    // list(1..k).
    for (int k = 1; k <= p.n; ++k)
        for (const cints left = list.part(1, k); const int j : left)
            ASSERT_LE(p.neighbours_among(list(k), left), p.neighbours_among(j, left));
    // With clique - 1 neighbours each, these first columns all share rows with one another.
    for (const int j : list.part(1, clique)) EXPECT_EQ(p.neighbours_among(j, list.part(1, clique)), clique - 1);

    idord(p.n, p.n, p.jat, p.iat, p.ja, p.ia, p.degree, list, clique);
    EXPECT_EQ(std::set<int>(list.begin(), list.end()).size(), 60u);
    // Here the next place goes to a column with the most neighbours among those already placed.
    for (int k = 1; k <= p.n; ++k)
        for (const cints placed = list.part(1, k - 1); const int j : list.from(k))
            ASSERT_GE(p.neighbours_among(list(k), placed), p.neighbours_among(j, placed));
}

TEST(ColumnOrders, IncidenceDegreeOrdersAPatternThatIsNearlyEmpty) {
    const Pattern p(matrix({{0, 0, 0}, {0, 1, 0}, {0, 0, 0}}));
    Array<int> list(3);
    int clique;
    idord(3, 3, p.jat, p.iat, p.ja, p.ia, p.degree, list, clique);
    EXPECT_EQ(list, (Array<int>{3, 2, 1}));
    EXPECT_EQ(clique, 1);
}

TEST(ColumnOrders, OnASortedArrayNoColumnOvertakesTheNextOne) {
    Pattern p = kite();  // sorted: 5, then 1, 2, 4 with two neighbours each, then 3
    Array<int> list(5);
    // The list fills from the back. After 5, column 4 has one neighbour left and column 1 has two,
    // yet 1 is taken because it stands earlier in the array.
    slordv(5, p.ia, p.ja, p.iat, p.jat, p.degree, list);
    EXPECT_EQ(list, (Array<int>{3, 2, 4, 1, 5}));  // with 5 gone, 4 passes 2 but not 1
}

}  // namespace
}  // namespace torvenix
