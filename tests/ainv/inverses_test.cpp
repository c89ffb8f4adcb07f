/*
 * Checks approximate inverses of sparse matrices, held as triangular factors Z and W, against
 * dense arithmetic and against small results worked out by hand. Many tests send a matrix through
 * a table of builders that share one call form, and compare the matrix times the assembled inverse
 * with the identity. Others fix the order of entries in a column, the treatment of pivots, the
 * room needed and the console messages. The dropping mode outlives a call, so the order of calls
 * within a test can matter.
 */
#include "tests/ainv/inverses.h"

#include <algorithm>
#include <cmath>

#include "kx4/platform/console.h"

namespace torvenix::testing {
namespace {

TEST(ApproximateInverse, WithoutDroppingItIsTheInverse) {
    for (const Matrix& m : {Matrix{0, {1}, {}, {}}, matrix({{4}}), matrix({{-2, 0}, {0, 5}}),
                            matrix({{0.1, 2}, {3, -4}}), convection_2d(5, 0.9), random_matrix(40, 4, 1)})
        for (const Builder& b : builders) {
            SCOPED_TRACE(::testing::Message() << b.name << ", order " << m.n);
            const Inverse f = b.build(m, {});
            EXPECT_LE(largest_difference(product(dense(m), f.whole()), identity(m.n)), 1e-10);
            EXPECT_EQ(f.modifications_z + f.modifications_w, 0);
            for (int j = 1; j <= m.n; ++j) {
                // Column j of either factor may hold row indices up to j alone, so both are upper
                // triangular. Pointers and indices count from 1.
                for (int p = f.zptr(j); p < f.zptr(j + 1); ++p) EXPECT_LE(f.zind(p), j);
                for (int p = f.wptr(j); p < f.wptr(j + 1); ++p) EXPECT_LE(f.wind(p), j);
            }
        }
}

// Two ways through the same arithmetic, on pools that are compacted and grow.
TEST(ApproximateInverse, RightAndLeftLookingDropTheSameEntries) {
    for (const double drop : {0.3, 0.1, 0.02, 0.001}) {
        SCOPED_TRACE(drop);
        const Matrix m = random_matrix(200, 4, 3);
        ScriptedConsole silence;
        const Inverse r = right(m, {.drop = drop, .room = 1}), l = left(m, {.drop = drop, .room = 1});
        EXPECT_EQ(r.zptr, l.zptr);
        EXPECT_EQ(r.wptr, l.wptr);
        // The pointers must agree exactly, but two orders of the same sums may round differently,
        // so the values get a margin.
        EXPECT_LE(largest_difference(r.z(), l.z()), 1e-12);
        EXPECT_LE(largest_difference(r.w(), l.w()), 1e-12);
        EXPECT_LT(l.zptr(m.n + 1), 5000);  // of 20100
    }
}

TEST(ApproximateInverse, ASmallDropToleranceGivesABetterInverse) {
    const Matrix m = convection_2d(8);
    for (const Builder& b : builders) {
        if (b.build == on_pattern) continue;
        for (const int dropping : {drop_absolute, drop_relative}) {
            // Starting from 1, the first error must be below 0.5, and later ones below half of the
            // one before.
            double before = 1;
            for (const double drop : {0.3, 0.03, 0.003}) {
                const Inverse f = b.build(m, {.drop = drop, .dropping = dropping});
                const double error = largest_difference(product(dense(m), f.whole()), identity(m.n));
                EXPECT_LT(error, before / 2) << b.name << ' ' << dropping << ' ' << drop;
                before = error;
            }
        }
    }
}

TEST(ApproximateInverse, DroppingRelativeToTheColumn) {
    // Column 3 of Z: 0.5 from the first update, mean (1 + 0.5) / 2 before the second, whose fill is 0.2.
    const Matrix m = matrix({{1, 0, -0.5}, {0, 1, -0.2}, {0, 0, 1}});
    for (const Builder& b : builders) {
        if (b.build == on_pattern) continue;
        SCOPED_TRACE(b.name);
        // The bound 0.25 * 0.75 = 0.1875 is below the fill of 0.2, which stays: 1 + 1 + 3 entries
        // put the end pointer at 6. With 0.3 the bound is 0.225 and the fill goes.
        EXPECT_EQ(b.build(m, {.drop = 0.25, .dropping = drop_relative}).zptr(4), 6);
        EXPECT_EQ(b.build(m, {.drop = 0.3, .dropping = drop_relative}).zptr(4), 5);
        // An unknown mode such as 7 keeps the one set last, so these calls must stay in this
        // order: relative still holds here, absolute at the end.
        EXPECT_EQ(b.build(m, {.drop = 0.25, .dropping = 7}).zptr(4), 6);  // as in the call before
        EXPECT_EQ(b.build(m, {.drop = 0.25, .dropping = drop_absolute}).zptr(4), 5);
        EXPECT_EQ(b.build(m, {.drop = 0.25, .dropping = 7}).zptr(4), 5);
    }
}

TEST(ApproximateInverse, TheDiagonalIsTheLastEntryOfAColumn) {
    // The column is built as 4, 1, 2, 3 and then exchanges its ends.
    const Matrix m = matrix({{1, 0, 0, 1}, {0, 1, 0, 2}, {0, 0, 1, 3}, {0, 0, 0, 2}});
    for (const Builder& b : {builders[1], builders[2], builders[3]}) {
        // Column 4 is (-1, -2, -3, 1) before the division by its pivot 2. The values change places
        // together with their indices.
        const Inverse f = b.build(m, {});
        EXPECT_EQ(Array<int>(f.zind.from(f.zptr(4))), (Array<int>{3, 1, 2, 4})) << b.name;
        EXPECT_EQ(Array<double>(f.zval.from(f.zptr(4))), (Array<double>{-1.5, -0.5, -1, 0.5}));
    }
}

TEST(ApproximateInverse, PivotsApartFromTheFactors) {
    const Matrix m = matrix({{2, 1}, {0, 4}});
    for (const auto build : {right, on_pattern}) {
        const Inverse f = build(m, {.diagonal_storage = pivots_on_diagonal});
        // The fill -1/2 stays unscaled, and the diagonal places hold the reciprocals of the pivots
        // 2 and 4. In a scaled column the fill would be -0.125.
        EXPECT_EQ(f.zind, (Array<int>{1, 1, 2}));
        EXPECT_EQ(f.zval, (Array<double>{0.5, -0.5, 0.25}));
        EXPECT_EQ(f.wval(f.wptr(2) - 1), 0.5);
        EXPECT_EQ(f.wval(f.wptr(3) - 1), 0.25);
    }
    // Either pass finds the same pivots when nothing is dropped.
    const Matrix other = random_matrix(20, 3, 5);
    const Inverse z = right(other, {.diagonal_storage = pivots_on_diagonal}),
                  w = right(other, {.diagonal_storage = pivots_on_diagonal, .diagonal_source = pivots_of_w});
    EXPECT_LE(largest_difference(z.z(), w.z()), 1e-13);
    EXPECT_LE(largest_difference(z.w(), w.w()), 1e-13);
}

TEST(ApproximateInverse, ZeroPivotsAreReplacedAndCounted) {
    // Given as row starts, column indices and values, with the zeros of the diagonal stored. The
    // first pivot 0 becomes 2.2e-16; the update then makes the second one huge, so it needs no
    // replacement and each pass counts one.
    const Matrix m{2, {1, 3, 5}, {1, 2, 1, 2}, {0, 1, 1, 0}};
    for (const Builder& b : builders) {
        SCOPED_TRACE(b.name);
        const Inverse f = b.build(m, {});
        EXPECT_EQ(f.modifications_z, 1);
        EXPECT_EQ(f.modifications_w, 1);
        EXPECT_EQ(f.z()[0][0], 1 / 2.2e-16);
    }
}

TEST(ApproximateInverse, TheLimitKeepsTheLargestEntriesOfAColumn) {
    const Matrix m = matrix({{1, 0, 0, 0, 1}, {0, 1, 0, 0, 3}, {0, 0, 1, 0, 2}, {0, 0, 0, 1, 4}, {0, 0, 0, 0, 1}});
    const struct {
        int limit;
        // The fifth column in full is (-1, -3, -2, -4, 1). The limit counts the diagonal, which
        // stays although it is smaller, so 3 leaves room for -4 and -3. Zero or less means no
        // limit.
        std::vector<double> column;
    } cases[] = {{1, {0, 0, 0, 0, 1}},
                 {3, {0, -3, 0, -4, 1}},
                 {5, {-1, -3, -2, -4, 1}},
                 {0, {-1, -3, -2, -4, 1}},
                 {-2, {-1, -3, -2, -4, 1}}};
    for (const auto& c : cases)
        EXPECT_EQ(transposed(left_limited(m, {.limit = c.limit}).z())[4], c.column) << c.limit;
}

TEST(ApproximateInverse, RoomThatIsFixed) {
    const Matrix m = matrix({{1, 1}, {0, 1}});
    EXPECT_EQ(stabilized(m, {.room = 3}).zptr(3), 4);
    EXPECT_NE(fatal_report([&] { stabilized(m, {.room = 2}); }).find("1603"), std::string::npos);
    EXPECT_EQ(on_pattern(m, {.room = 4}).zptr(3), 4);
    EXPECT_NE(fatal_report([&] { on_pattern(m, {.room = 3}); }).find("1603"), std::string::npos);
}

TEST(ApproximateInverse, AFactorGrowsAndSaysSo) {
    const Matrix m = random_matrix(12, 12, 1);  // 78 entries in a factor
    ScriptedConsole console;
    const Inverse f = left(m, {.level = 1, .room = 60});
    EXPECT_EQ(f.zptr(13), 79);
    EXPECT_EQ(console.transcript(), "  reallocating z to 104\n  reallocating w to 104\n");
}

TEST(ApproximateInverse, PatternsThatAreFixedBeforehand) {
    const Matrix m = convection_2d(4);
    const Inverse own = on_pattern(m, {.pattern = own_pattern}), band = on_pattern(m, {.pattern = band_pattern});
    EXPECT_EQ(own.zptr(17), 16 + 24 + 1);
    EXPECT_EQ(band.zptr(17), 16 + 15 + 14 + 1);
    // What the pattern has no room for is left out: in a chain, all but the neighbour.
    const Matrix chain = matrix({{2, -1, 0}, {-1, 2, -1}, {0, -1, 2}});
    // The full third column would be (1/3, 2/3, 1). Its first entry has no place in the pattern of
    // the matrix and is left out; 1.5 is the second pivot, 2 - 0.5.
    EXPECT_EQ(on_pattern(chain, {.pattern = own_pattern, .diagonal_storage = 2}).z(),
              (Dense{{1, 0.5, 0}, {0, 1, 1 / 1.5}, {0, 0, 1}}));
}

TEST(ApproximateInverse, CountsOfARightLookingBuild) {
    ainvfill z, w;
    right(matrix({{1, 0, 0}, {0, 2, 0}, {0, 0, 3}}), {}, z, w);
    EXPECT_EQ(z.size, 3);
    EXPECT_EQ(z.most, 2);
    EXPECT_EQ(z.step, 1);
    EXPECT_EQ(w.size, 0);
    EXPECT_EQ(w.most, 0);

    ScriptedConsole console;
    right(random_matrix(250, 2, 1), {.drop = 0.1, .level = 2, .room = 10000}, z, w);
    int lines = 0;
    // A match leaves the position at its start, and the increment moves past it, so that no line
    // is counted twice. The loop ends before npos could be incremented.
    for (size_t at = 0; (at = console.transcript().find(" nit =", at)) != std::string::npos; ++at) ++lines;
    EXPECT_EQ(lines, 4);
}

TEST(ApproximateInverse, ARowThatMeetsNoColumnIsStructurallySingular) {
    // Both rows have their one entry in column 2. Column 1 is empty, which makes the matrix
    // singular whatever its values are.
    const Matrix m{2, {1, 2, 3}, {2, 2}, {1, 1}};
    for (const auto build : {right, on_pattern})
        EXPECT_NE(fatal_report([&] { build(m, {}); }).find("1041"), std::string::npos);
}

}  // namespace
}  // namespace torvenix::testing
