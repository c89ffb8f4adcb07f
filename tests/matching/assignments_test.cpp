/*
 * Checks the linear and quadratic assignment routines against answers found by slower, simpler
 * means. For the linear ones least_of_all runs through all permutations, and the values u and v
 * serve as a proof of optimality. For the quadratic ones Plant prices a placement, and plain forms
 * of the local searches and of the insertion must end at the same placement as the routines. The
 * cutting search is held against its own weaker settings and against fixed results. Indices count
 * from 1 and matrices are stored row by row.
 */
#include <algorithm>
#include <random>

#include "kx4/common/vectors.h"
#include "kx4/matching/linear_assignment.h"
#include "kx4/matching/quadratic_assignment.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

using Sum = std::int64_t;

// Both ends are included. The arithmetic is 64 bits wide because the span may exceed an int: from
// -2'000'000'000 to 2'000'000'000 there are 4'000'000'001 values.
Array<int> random_square(int n, Sum low, Sum high, std::mt19937& random) {
    Array<int> entries(n * n);
    for (int& entry : entries) entry = static_cast<int>(low + random() % (high - low + 1));
    return entries;
}
Array<int> in_order(int n) {
    Array<int> perm(n);
    iident(n, perm);
    return perm;
}
// Needs the sorted permutation as its start, because next_permutation stops after the last one; n
// = 7 gives 5040 calls of cost.
template <class Cost>
Sum least_of_all(int n, Cost cost) {
    Array<int> perm = in_order(n);
    Sum least = cost(perm);
    while (std::ranges::next_permutation(perm).found) least = std::min(least, cost(perm));
    return least;
}

TEST(LinearAssignment, EqualsTheBestOfAllPermutations) {
    std::mt19937 random(1);
    for (int trial = 0; trial < 450; ++trial) {
        // The periods 7 and 3 have no common factor, so each size meets each range within 21
        // trials. Range 2 gives many ties, the largest one sums that no int holds.
        const int n = 1 + trial % 7, range = std::array{2, 50, 2'000'000'000}[trial % 3];
        const Array<int> cost = random_square(n, -range, range, random);
        const auto joined = [&](auto join) {
            return [&, join](cints column) {
                // Starts from the entry of row 1 rather than from 0, which would be wrong for the
                // maximum of negative entries.
                Sum all = cost(column(1));
                for (int r = 2; r <= n; ++r) all = join(all, Sum{cost((r - 1) * n + column(r))});
                return all;
            };
        };
        const auto sum = joined(std::plus<>());
        const auto largest = joined(std::ranges::max);
        Array<int> row_of(n), column_of(n);
        const auto is_assignment = [&] {
            // Going to the column and back must return to the same row, so the two arrays have to
            // be inverse permutations.
            return std::ranges::all_of(in_order(n), [&](int r) { return row_of(column_of(r)) == r; });
        };

        int z;
        lbapi(n, 1, cost, z, row_of, column_of);
        ASSERT_EQ(z, least_of_all(n, largest)) << trial;
        ASSERT_TRUE(is_assignment() && largest(column_of) == z) << trial;

        Array<Sum> u(n), v(n);
        Sum total;
        lsapi(n, 1, cost, total, row_of, column_of, u, v);
        ASSERT_EQ(total, least_of_all(n, sum)) << trial;
        ASSERT_TRUE(is_assignment() && sum(column_of) == total) << trial;
        for (int r = 1; r <= n; ++r)
            for (int k = 1; k <= n; ++k) {
                // No reduced cost is negative and the chosen ones are 0, so total equals the sum
                // of all u and v and no other assignment can cost less.
                const Sum reduced = cost((r - 1) * n + k) - u(r) - v(k);
                ASSERT_TRUE(k == column_of(r) ? reduced == 0 : reduced >= 0) << trial;
            }

        // A float holds every whole number only up to 2^24, so the largest range would not survive
        // the conversion.
        if (range > 50) continue;
        Array<float> single, single_u(n), single_v(n);
        for (const int entry : cost) single.append(static_cast<float>(entry));
        Array<int> same(n);
        float single_total;
        lsapr(n, 1, single, single_total, row_of, same, single_u, single_v, 0);
        // Compares the columns as well as the total, so lsapr has to settle ties as lsapi does.
        ASSERT_EQ(std::pair(static_cast<Sum>(single_total), same), std::pair(total, column_of)) << trial;
    }
}

TEST(LinearAssignment, Ties) {
    Array<int> row_of(3), column_of(3);
    Array<float> u(3), v(3);
    float total;
    lsapr(3, 0, Array<float>(9, 2), total, row_of, column_of, u, v, 0);
    EXPECT_EQ(column_of, (Array<int>{1, 2, 3}));
    lsapr(2, 0, Array<float>{1, 1.25, 1, 1}, total, row_of, column_of, u, v, 0.5);  // within eps the last one wins
    // Row 1 takes the 1.25 in column 2, which is within 0.5 of the 1 beside it, so the total is
    // 1.25 + 1 and not the least sum 2.
    EXPECT_EQ(std::pair(column_of(1), total), std::pair(2, 2.25f));
    int z;
    lbapi(3, 0, Array<int>{18, 15, 11, 10, 0, 8, 15, 6, 13}, z, row_of, column_of);
    EXPECT_EQ(std::pair(z, column_of), std::pair(11, Array<int>{3, 1, 2}));
}

struct Plant {
    int n;
    Array<int> a, b;

    Plant(int order, int largest, std::mt19937& random)
        : n(order), a(random_square(n, 0, largest, random)), b(random_square(n, 0, largest, random)) {}
    /// Of the facilities that have a place.
    Sum operator()(const Array<int>& place) const {
        // Place 0 means not placed yet, which lets plain_construction compare partial placements.
        // The products are 64-bit, since two entries of 1'000'000 give 10^12.
        Sum sum = 0;
        for (int i = 1; i <= n; ++i)
            for (int j = 1; j <= n; ++j)
                if (place(i) && place(j)) sum += Sum{a((i - 1) * n + j)} * b((place(i) - 1) * n + place(j));
        return sum;
    }
};

TEST(QuadraticAssignment, RandomPermutations) {
    double seed = 29;
    Array<int> perm(5);
    for (const Array<int>& expected : {Array<int>{1, 5, 4, 2, 3}, {2, 3, 5, 4, 1}, {1, 2, 3, 4, 5}}) {
        rndperm(5, perm, seed);
        EXPECT_EQ(perm, expected);
    }
    constexpr double before_largest = 739806647;
    float u;
    rnduni(seed = before_largest, u);
    EXPECT_EQ(std::pair(seed, u), std::pair(2147483646.0, 1.0f));
    // A draw of exactly 1 must still give a value within 1..5, here the largest.
    rndperm(5, perm, seed = before_largest);
    EXPECT_EQ(perm(1), 5);
}

TEST(QuadraticAssignment, LocalSearchesMakeTheMovesOfTheirPlainForms) {
    std::mt19937 random(2);
    for (int trial = 0; trial < 40; ++trial) {
        const Plant cost(1 + trial % 8, trial % 3 ? 3 : 1'000'000, random);
        const int n = cost.n;
        Array<int> order = in_order(n);
        std::ranges::reverse(order);
        for (const bool triples : {false, true}) {
            Array<int> plain = in_order(n), place = plain;
            // Tries both rotations of three places. With plain = {1, 2, 3} and i, j, k = 3, 2, 1
            // forward is {3, 1, 2} and backward {2, 3, 1}. Both are formed before either is
            // accepted, and only a strictly cheaper one replaces plain.
            const auto consider = [&](int i, int j, int k) {  // k = j exchanges two
                Array<int> forward = plain, backward = plain;
                std::swap(forward(i), forward(j)), std::swap(forward(j), forward(k));
                std::swap(backward(j), backward(k)), std::swap(backward(i), backward(j));
                for (const Array<int>& moved : {forward, backward})
                    if (cost(moved) < cost(plain)) plain = moved;
            };
            // Repeats the round until it changes nothing; before is empty at first, so one round
            // is certain. For pairs the innermost loop runs once, with k = j.
            for (Array<int> before; std::exchange(before, plain) != plain;)
                for (int i = n; i >= 1; --i)
                    for (int j = i - 1; j >= 1; --j)
                        for (int k = j - triples; k >= (triples ? 1 : j); --k) consider(i, j, k);
            Sum z = cost(place);
            (triples ? qapx3 : qapx2)(n, cost.a, cost.b, z, place, order);
            EXPECT_EQ(std::pair(z, place), std::pair(cost(plain), plain)) << trial << ' ' << triples;
        }
    }
}

TEST(QuadraticAssignment, RanksByTheAgreementOfFlowsAndDistances) {
    const Array<int> a{0, 1, 2, 0, 0, 3, 0, 0, 0}, b{0, 0, 0, 5, 0, 0, 9, 1, 0};
    Array<int> order(3);
    Array<Sum> score(3);
    qaprank(3, a, b, Array<int>{1, 3, 2}, order, score);  // the least flow of each leads to its farthest location
    EXPECT_EQ(score, (Array<Sum>{1, 1, 1}));
    // Facility 1 has flow 1 over distance 5 and flow 2 over distance 1, so its least flow goes
    // farthest and it scores 1. Facility 2 has flows 1 and 3 over 5 and 9, facility 3 flows 2 and
    // 3 over 1 and 9, so both score 0. Low scores come first, and score(k) belongs to order(k).
    qaprank(3, a, b, Array<int>{2, 1, 3}, order, score);
    EXPECT_EQ(std::pair(order, score), std::pair(Array<int>{2, 3, 1}, Array<Sum>{0, 0, 1}));
}

// Adds the facilities in the given order, the first at location 1. Each next one tries the free
// locations, either for itself or, with pushed > 0, for an earlier facility whose location it
// takes over. From {1, 0, 0} with order {1, 2, 3}, location 3 gives {1, 3, 0} or {3, 1, 0}.
Array<int> plain_construction(const Plant& cost, cints order) {
    Array<int> place(cost.n, 0);
    place(order(1)) = 1;
    for (int count = 2; count <= cost.n; ++count) {
        Array<int> best;
        for (int pushed = 0; pushed < count; ++pushed)
            for (int location = 1; location <= cost.n; ++location) {
                if (ifindv(place, cost.n, location) != 0) continue;
                Array<int> moved = place;
                moved(order(count)) = location;
                if (pushed > 0) std::swap(moved(order(count)), moved(order(pushed)));
                // Among equal costs the last candidate wins, so the order of the two loops is part
                // of the expected result.
                if (best.empty() || cost(moved) <= cost(best)) best = moved;
            }
        place = best;
    }
    return place;
}

TEST(QuadraticAssignment, InsertionKeepsTheBestOfItsPlainConstructions) {
    std::mt19937 random(3);
    for (int trial = 0; trial < 35; ++trial) {
        const Plant cost(1 + trial % 7, trial % 2 ? 2 : 1'000'000, random);
        const int starts = trial % 5;
        Array<int> order(cost.n), place(cost.n), expected;
        double seed = 29;
        // With starts = 0 there is still one construction. seed runs on between starts, so they
        // use successive permutations.
        for (int start = 1; start <= std::max(starts, 1); ++start) {
            rndperm(cost.n, order, seed);
            const Array<int> built = plain_construction(cost, order);
            if (expected.empty() || cost(built) <= cost(expected)) expected = built;
        }
        Sum z;
        qapins(cost.n, cost.a, cost.b, 0, starts, place, z);
        EXPECT_EQ(std::pair(z, place), std::pair(cost(expected), expected)) << trial;
    }
}

TEST(QuadraticAssignment, CutsAndCyclesEachImproveOnOneLocalSearch) {
    std::mt19937 random(4);
    int by_cuts = 0, by_cycles = 0;
    for (const int n : {1, 2, 6, 10, 10, 11, 11, 12, 12}) {
        const Plant cost(n, 100'000, random);
        Array<int> place(n);
        const auto search = [&](int m, int cycles, int flag) {
            Sum z;
            qapcut(n, cost.a, cost.b, m, cycles, 0, 1e-4f, place, flag, z);
            EXPECT_TRUE(std::ranges::is_permutation(place, in_order(n)));
            EXPECT_EQ(z, cost(place));
            return z;
        };
        // with_cycles has to be computed last, because the search with flag 1 below goes on from
        // what it leaves in place.
        const Sum once = search(1, 0, 0), with_cuts = search(6, 1, 0), with_cycles = search(1, 5, 0);
        EXPECT_LE(std::max(with_cuts, with_cycles), once);
        EXPECT_LE(search(1, 1, 1), with_cycles);  // from where that one ended
        by_cuts += with_cuts < once;
        by_cycles += with_cycles < once;
        if (n <= 6) { EXPECT_EQ(search(6, 5, 0), least_of_all(n, cost)); }
    }
    // The comparisons above also hold if cuts or cycles change nothing, so each must bring a
    // strict gain on at least two plants.
    EXPECT_GE(std::min(by_cuts, by_cycles), 2);
}

/// The results come from a separate, plain program. A change to any one step of the search alters one of them.
TEST(QuadraticAssignment, CutsLeadToKnownPermutations) {
    const struct {
        unsigned seed;
        int low, high;
        Sum z;
        Array<int> place;
    } cases[] = {{23, 0, 2, 45, {7, 3, 4, 5, 8, 6, 1, 2}},
                 {1, 0, 9, 1427, {7, 5, 8, 3, 1, 4, 2, 9, 6}},
                 {9, -3, 0, 88, {1, 6, 4, 3, 2, 5}}};  // here the bound ends a cycle before it is done
    for (const auto& c : cases) {
        std::mt19937 random(c.seed);
        const int n = static_cast<int>(c.place.size());
        // a is drawn before b from the same generator; the recorded results belong to exactly
        // these matrices.
        const Array<int> a = random_square(n, c.low, c.high, random), b = random_square(n, c.low, c.high, random);
        Array<int> place(n);
        Sum z;
        qapcut(n, a, b, 5, 2, 0, 1e-4f, place, 0, z);
        EXPECT_EQ(std::pair(z, place), std::pair(c.z, c.place)) << c.seed;
    }
}

}  // namespace
}  // namespace torvenix::testing
