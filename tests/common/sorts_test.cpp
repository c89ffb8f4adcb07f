/*
 * Checks the sorting, partial splitting and merging routines. A sort moves companion arrays along
 * with its keys, so the main test numbers the items first and looks the keys up through them
 * afterwards, which shows both that the order is right and that nothing was lost or doubled. The
 * splits bring the largest elements to the front without sorting them. Random data comes from
 * fixed seeds, so a failure can be repeated.
 */
#include "kx4/common/sorts.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>

#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(Sorts, CarryTheirCompanions) {
    std::mt19937 next(1);
    for (const int n : {0, 1, 2, 5, 14, 1000}) {
        Array<int> key(n), item(n);
        Array<double> x(n);
        for (int i = 1; i <= n; ++i) {
            key(i) = static_cast<int>(next() % 50);
            // Alternating signs make the magnitude equal to the key, so sorts by absolute value
            // can be judged by the same integer keys.
            x(i) = i % 2 ? key(i) : -key(i);
            item(i) = i;
        }
        const Array<int> keys = key;
        const Array<double> values = x;
        // Ties may stand in either order; the count in seen catches an item lost or repeated.
        const auto expect_order = [&](const Array<int>& item, auto in_order) {
            Array<int> seen(n, 0);
            for (int i = 1; i <= n; ++i) {
                ++seen(item(i));
                if (i > 1) ASSERT_TRUE(in_order(keys(item(i - 1)), keys(item(i)))) << "n = " << n << ", i = " << i;
            }
            EXPECT_EQ(seen, Array<int>(n, 1));
        };
        const auto ascending = std::less_equal<int>();
        const auto descending = std::greater_equal<int>();
        // Hands the sort fresh copies, since it works in place, and returns the first companion,
        // through which the order is checked.
        const auto sorted = [&](auto sort) {
            Array<int> k = keys, i1 = item, i2 = item;
            Array<double> v = values;
            sort(k, v, i1, i2);
            return i1;
        };
        expect_order(sorted([&](ints k, reals, ints i, ints) { isrtlg2(n, k, i); }), ascending);
        expect_order(sorted([&](ints k, reals v, ints i, ints) { isrtlg3(n, k, i, v); }), ascending);
        expect_order(sorted([&](ints k, reals, ints i, ints) { isrtdsc(n, k, i); }), descending);
        expect_order(sorted([&](ints, reals v, ints i, ints) { dsrtabs(n, v, i); }), ascending);
        expect_order(sorted([&](ints, reals v, ints i, ints j) { isrtabl(n, v, i, j); }), ascending);
        expect_order(sorted([&](ints, reals v, ints i, ints) { dsrtlga(n, v, i); }), descending);
        expect_order(sorted([&](ints, reals v, ints i, ints j) { dsrtlgd(n, v, i, j); }), descending);
        Array<double> y = values;
        expect_order(sorted([&](ints, reals v, ints i, ints) { dsrtlgr(n, v, y, i); }), descending);

        Array<int> plain = keys;
        ishsrt(n, plain);
        isrtrc(n, key, x);
        EXPECT_EQ(key, plain);
        for (int i = 1; i <= n; ++i) EXPECT_EQ(std::abs(x(i)), key(i));
    }
}

TEST(Sorts, LeaveEqualKeysInTheOrderOfTheirPasses) {
    // With 14 items the gaps 7, 3 and 1 run; equal keys change places in them.
    Array<int> key{2, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    Array<int> item{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14};
    // Item 1 has the one larger key. Gap 7 swaps it with item 8, then gap 3 moves it from place 8
    // to 11 and on to 14, bringing items 11 and 14 forward.
    isrtlg2(14, key, item);
    EXPECT_EQ(item, (Array<int>{8, 2, 3, 4, 5, 6, 7, 11, 9, 10, 14, 12, 13, 1}));
}

TEST(PartialSplit, BringsTheLargestToTheFront) {
    std::mt19937 next(2);
    const std::function<double(int)> shapes[] = {
        [](int i) { return i; },         [](int i) { return -i; },
        [](int) { return 4; },           [&](int) { return next() % 1000; },
        [&](int) { return next() % 3; }, [](int i) { return std::min(i, 3001 - i); },
    };
    for (const auto& shape : shapes)
        for (const int n : {1, 7, 3000})
            for (const int ncut : {1, (n + 1) / 2, n}) {
                Array<double> x(n), before(n);
                Array<int> ix(n);
                for (int i = 1; i <= n; ++i) {
                    before(i) = x(i) = shape(i);
                    ix(i) = i;
                }
                dqsplt(n, x, ix, ncut);
                for (int i = 1; i <= n; ++i) {
                    ASSERT_EQ(x(i), before(ix(i)));
                    // The element at ncut is the smallest of the front part and no smaller than
                    // anything behind it.
                    ASSERT_TRUE(i <= ncut ? x(i) >= x(ncut) : x(i) <= x(ncut));
                }
            }
    Array<double> x{1, 2};
    Array<int> ix{1, 2};
    // A cut outside 1 to n leaves the arrays as they are.
    dqsplt(2, x, ix, 0);
    dqsplt(2, x, ix, 3);
    EXPECT_EQ(x, (Array<double>{1, 2}));
}

TEST(PartialSplit, ALongRunThatRisesAndFallsDoesNotTakeMinutes) {
    const int n = 1000000;
    Array<double> x(n);
    Array<int> ix(n, 0);
    // The values rise to 500000 and fall again, so the five largest are 500000 twice, 499999 twice
    // and one 499998. No time is measured: a split that took quadratic time would show as a run
    // that hardly ends.
    for (int i = 1; i <= n; ++i) x(i) = std::min(i, n + 1 - i);
    dqsplt(n, x, ix, 5);
    std::sort(x.begin(), x.begin() + 5);
    EXPECT_EQ(Array<double>(x.part(1, 5)), (Array<double>{499998, 499999, 499999, 500000, 500000}));
}

TEST(PartialSplit, ByMagnitudeKeepsItsOrder) {
    Array<double> a{1, -5, 3, 4};
    Array<int> ind{1, 2, 3, 4};
    absplit(a, ind, 4, 2);
    EXPECT_EQ(a, (Array<double>{-5, 4, 3, 1}));
    EXPECT_EQ(ind, (Array<int>{2, 4, 3, 1}));
    // Equal magnitudes are not exchanged, whatever their signs.
    Array<double> equal{2, -2, 2};
    absplit(equal, ind, 3, 2);
    EXPECT_EQ(equal, (Array<double>{2, -2, 2}));
}

TEST(Union, OfAscendingLists) {
    // Where both lists have items, a value in both appears once and the leading 0 is dropped;
    // where one is empty, the other is copied unchanged, its 0 or its repeated 4 included.
    const struct {
        Array<int> a, b, both;
    } cases[] = {
        {{1, 3, 5}, {2, 3, 6}, {1, 2, 3, 5, 6}},
        {{0, 2}, {2}, {2}},
        {{}, {4, 4}, {4, 4}},
        {{0, 1}, {}, {0, 1}},
        {{}, {}, {}},
    };
    for (const auto& c : cases) {
        Array<int> out(c.a.size() + c.b.size());
        int nout;
        imergu(static_cast<int>(c.a.size()), c.a, static_cast<int>(c.b.size()), c.b, nout, out);
        out.resize(nout);
        EXPECT_EQ(out, c.both);
    }
}

TEST(Logarithm, IsRoundedUp) {
    const int expected[] = {0, 0, 1, 2, 2, 3};
    for (int n = 0; n <= 5; ++n) EXPECT_EQ(ilog2up(n), expected[n]);
    // 2 to the 31st does not fit an int, so the search for the power must not overflow.
    EXPECT_EQ(ilog2up(2147483647), 31);
}

}  // namespace
}  // namespace torvenix
