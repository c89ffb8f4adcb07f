/*
 * Checks how the columns of a sparse matrix are divided into groups whose members share no row,
 * and how the matrix is rebuilt from sums over such groups. Small helpers run the groupings on a
 * Pattern, which holds the structure by rows and by columns. The results are compared with
 * hand-made cases, with a replay of the greedy choice and with the three colourings from which the
 * best is taken. A negative index marks an entry; some tests show when marks relax a conflict or
 * redirect a value.
 */
#include "kx4/matching/column_groups.h"

#include <algorithm>

#include "kx4/matching/column_orders.h"
#include "kx4/matching/grouped_products.h"
#include "kx4/sparse/transpose.h"
#include "tests/matching/patterns.h"

namespace torvenix {
namespace {

using namespace testing;

struct Grouping {
    Array<int> group;
    int count = -1;
};

Grouping coloured(const Pattern& p, const Array<int>& order) {
    Grouping g{Array<int>(p.n)};
    clrcol(p.n, p.ia, p.ja, p.iat, p.jat, order, g.group, g.count);
    return g;
}

Grouping best(Pattern& p, int option = 0) {
    Grouping g{Array<int>(p.n)};
    // Starts at 1, so the 0 expected below must have come from mfcount.
    int zero = 1;
    mfcount(p.n, p.ia, p.ja, p.a, p.iat, p.jat, g.count, g.group, zero, option);
    EXPECT_EQ(zero, 0);
    return g;
}

Grouping from_the_left(const Pattern& p) {
    Grouping g{Array<int>(p.n)};
    cpr(p.n, p.ia, p.ja, p.iat, p.jat, g.count, g.group);
    return g;
}

// Its ten entries are numbered row by row as 1-2, 3-5, 6-8 and 9-10; tests below mark entries by
// these numbers.
Matrix tridiagonal() { return matrix({{2, -1, 0, 0}, {-1, 3, -2, 0}, {0, -2, 4, -3}, {0, 0, -3, 5}}); }

TEST(ColumnColours, DifferWhereColumnsShareARow) {
    const Matrix diagonal = matrix({{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}),
                 full = matrix({{1, 1, 1}, {1, 1, 1}, {1, 1, 1}});
    const Matrix arrow = matrix({{1, 1, 1}, {0, 1, 0}, {0, 0, 1}}),
                 path = matrix({{1, 1, 0}, {0, 1, 1}, {0, 0, 1}});
    const struct {
        const Matrix& m;
        Array<int> colours, neighbours;
    } cases[] = {
        {diagonal, {1, 1, 1}, {0, 0, 0}},
        {full, {2, 1, 3}, {2, 2, 2}},
        {arrow, {2, 1, 3}, {2, 2, 2}},
        {path, {2, 1, 2}, {1, 2, 1}},
    };
    for (const auto& c : cases) {
        Array<int> iat(4), jat(c.m.ja.size()), colour(3), degree(3);
        trnrecp(3, 3, c.m.ia, c.m.ja, iat, jat);
        int colours;
        for (const auto method : {clrcol0, clrcol1}) {
            // Column 2 is coloured first. In path, columns 1 and 3 each share a row with it but
            // not with each other, so both get colour 2.
            method(3, c.m.ia, c.m.ja, iat, jat, Array<int>{2, 1, 3}, colour, colours);
            EXPECT_EQ(colour, c.colours);
            EXPECT_EQ(colours, *std::max_element(colour.begin(), colour.end()));
        }
        colideg(3, c.m.ia, c.m.ja, iat, jat, degree);
        EXPECT_EQ(degree, c.neighbours);
    }
}

TEST(Groups, AreOrthogonalAndRebuildTheMatrix) {
    for (const Matrix& m : {Matrix{0, {1}, {}, {}}, matrix({{1, 0}, {0, 2}}), tridiagonal(), convection_2d(7),
                            random_matrix(80, 4, 3, true)}) {
        Pattern p(m);
        for (const Grouping& g : {best(p), from_the_left(p)}) {
            EXPECT_EQ(std::ssize(std::set<int>(g.group.begin(), g.group.end())), g.count);
            for (int j = 1; j <= p.n; ++j)
                for (const int i : p.neighbours[j]) ASSERT_NE(g.group(i), g.group(j));
            Matrix b{p.n, Array<int>(p.n + 1), Array<int>(p.ja.size()), Array<double>(p.a.size())};
            // Within a group a row has at most one entry, so its sum over the group is that entry
            // itself.
            mf1_s(p.n, p.ia, p.ja, p.a, b.ia, b.ja, b.a, g.count, g.group);
            EXPECT_EQ(dense(b), dense(m));
        }
    }
}

TEST(Groups, CprFillsOneGroupAfterAnother) {
    const Pattern p(random_matrix(50, 3, 5));
    const Grouping g = from_the_left(p);
    Array<int> left(p.n, 1), state(p.n), list(p.n);
    for (int number = 1, count; number <= g.count; ++number) {
        // left is 1 for columns without a group. Each round may list only columns of its own
        // group, and none may remain at the end, so the two groupings agree entirely.
        indset(p.n, p.ia, p.ja, p.iat, p.jat, state, count, list, left);
        for (const int j : list.part(1, count)) {
            EXPECT_EQ(g.group(j), number);
            left(j) = 0;
        }
    }
    EXPECT_EQ(left, Array<int>(p.n, 0));
}

TEST(Groups, TheFirstOfTheBestColouringsIsKept) {
    std::set<std::ptrdiff_t> winners;
    for (unsigned seed = 1; seed <= 200; ++seed) {
        Pattern p(random_matrix(30, 3, seed));
        Array<int> smallest_last(p.n), incidence(p.n), largest(p.n);
        int clique;
        slord(p.n, p.jat, p.iat, p.ja, p.ia, p.degree, smallest_last, clique);
        idord(p.n, p.n, p.jat, p.iat, p.ja, p.ia, p.degree, incidence, clique);
        largest_first(p.n, p.degree, largest);
        const Grouping all[] = {coloured(p, smallest_last), coloured(p, incidence), coloured(p, largest)};
        // min_element returns the first minimum, so on a tie the smallest-last order goes before
        // incidence, and incidence before largest-first.
        const Grouping* winner = std::ranges::min_element(all, {}, &Grouping::count);
        EXPECT_EQ(best(p).group, winner->group) << seed;
        winners.insert(winner - all);
    }
    // Each order must win for some seed, or the test would say little about the choice.
    EXPECT_EQ(winners.size(), 3u);
}

TEST(Groups, ACliqueRaisesTheBoundAboveTheLongestRow) {
    Array<int> ia{1, 3, 5, 7}, ja{1, 2, 2, 3, 1, 3}, iat{1, 3, 5, 7, 7}, jat{1, 3, 1, 2, 2, 3}, group(4);  // 3 x 4
    int count, bound, zero;
    // Columns 1, 2 and 3 share a row pair by pair, so they need three groups although no row holds
    // more than two entries.
    cg4_s(3, 4, ia, ja, {}, iat, jat, group, count, bound, zero, 0);
    EXPECT_EQ(bound, 3);
    EXPECT_EQ(count, 3);
}

TEST(Groups, MarksRelaxConflicts) {
    const struct {
        Array<int> ja, jat, order;
        int groups;
    } cases[] = {
        {{1, 1, 2}, {1, 2, 2}, {1, 2}, 2},     // rows {1} and {1, 2}
        {{-1, -1, -2}, {1, 2, 2}, {1, 2}, 1},  // a marked entry in the column's own row
        {{-1, -1, -2}, {1, 2, 2}, {2, 1}, 2},  // in another row
        {{1, -1, 2}, {1, 2, -2}, {1, 2}, 1},   // both entries marked
        {{1, 1, 2}, {1, -2, 2}, {2, 1}, 1},    // a diagonal entry seen from a marked one
        {{1, 1, 2}, {1, 2, -2}, {1, 2}, 2},    // any other entry
    };
    for (const auto& c : cases) {
        Pattern p(matrix({{1, 0}, {1, 1}}));
        p.ja = c.ja;
        p.jat = c.jat;
        EXPECT_EQ(coloured(p, c.order).count, c.groups) << &c - cases;
    }
}

TEST(Groups, TheRelaxedOptionSavesGroupsAndLeavesNoMark) {
    Pattern p(matrix({{1, 0}, {-1, 1}}));
    EXPECT_EQ(best(p).count, 2);
    EXPECT_EQ(best(p, relaxed_grouping).count, 1);
    EXPECT_EQ(p.ja, (Array<int>{1, 1, 2}));
    // Only the sign of entry (2, 1) changes, and the relaxed option no longer saves a group.
    p.a(2) = 1;
    EXPECT_EQ(best(p, relaxed_grouping).count, 2);
}

TEST(Groups, OneGroupInAGivenOrderIgnoresMarkedEntries) {
    Pattern p(tridiagonal());
    const Array<int> order{2, 4, 3, 1};
    Array<int> state(4), list(4, 0);
    int count;
    indsetp(4, p.ia, p.ja, p.iat, p.jat, state, count, list, order);
    // Column 2 shares a row with each of the others, so it is chosen (1) and they are ruled out
    // (-1). Once (3, 4) is marked, columns 2 and 4 no longer meet.
    EXPECT_EQ(state, (Array<int>{-1, 1, -1, -1}));
    p.ja(8) = -4;  // (3, 4)
    indsetp(4, p.ia, p.ja, p.iat, p.jat, state, count, list, order);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(list, (Array<int>{2, 4, 0, 0}));
}

TEST(Construction, AnotherPatternGetsTheSumsOverTheGroup) {
    const Matrix m = tridiagonal();
    const Array<int> ib{1, 3, 4, 5, 6}, jb{2, 4, 4, 1, 3}, group{1, 2, 1, 2};
    Array<double> b(5);
    mf1p_s(4, m.ia, m.ja, m.a, ib, jb, b, 2, group);
    // List i names the rows j that supply their sum over group(i). List 1 names 2 and 4, which
    // give -1 - 2 = -3 and 0 - 3 = -3; list 2 names 4 and gets 0 + 5. As m is symmetric, sums down
    // the columns would be the same.
    EXPECT_EQ(b, (Array<double>{-3, -3, 5, 2, -5}));
}

TEST(Construction, TheFirstMarkedEntryOfAGroupGoesToTheDiagonalOfItsColumn) {
    Matrix m = tridiagonal();
    m.ja = {1, -2, 1, 2, -3, 2, 3, 4, -3, 4};
    const Array<int> group{1, 2, 3, 1};
    Array<double> b(10, 99.0);
    mfconstr3(4, m.ia, m.ja, m.a, m.ia, m.ja, b, 3, group);
    // The 99 stays where an entry is marked. The -1 marked in column 2 goes into 3 - 1; of the -2
    // and -3 marked in column 3 only the first is added, giving 4 - 2.
    EXPECT_EQ(b, (Array<double>{2, 99, -1, 3 - 1, 99, -2, 4 - 2, -3, 99, 5}));

    // Entry 4 is the diagonal (2, 2); a mark there must end the run.
    m.ja(4) = -2;
    const std::string report = fatal_report([&] { mfconstr3(4, m.ia, m.ja, m.a, m.ia, m.ja, b, 3, group); });
    EXPECT_NE(report.find("1032"), std::string::npos);
}

}  // namespace
}  // namespace torvenix
