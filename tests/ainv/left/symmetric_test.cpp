/*
 * Tests the left-looking routines that build a sparse Z for a symmetric A, with Z^T A Z near the
 * unit matrix once Z is scaled. A table of builders gives them one call form, and trait bits tell
 * where their arithmetic differs, so that general tests can run through the table and compare with
 * a dense version that follows the same traits. Later tests fix what is particular to single
 * routines, such as growth, limits, look-ahead pairs and messages. Some routines remember a mode
 * from call to call, which makes the order of calls count.
 */
#include <cmath>

#include "kx4/ainv/left/product_patterns.h"
#include "tests/ainv/left/builders.h"

namespace torvenix::testing {
namespace {

// Bits that steer plain_factor: updates or pivots from full quadratic forms instead of one row of
// the matrix, an own index that may be dropped, and columns that start with an extra one below the
// diagonal. stabilized joins the first two.
enum Trait { stabilized_updates = 1, stabilized_pivots = 2, stabilized = 3, loses_own = 4, bidiagonal = 8 };
struct Builder {
    const char* name;
    Built (*build)(const Matrix&, const Choice&);
    int traits;
};
const Builder builders[] = {
    {"AINVSLT1", limited<AINVSLT1>, 0},
    {"AINVSLT2", limited<AINVSLT2>, 0},
    {"ainvsl1", rescaled, loses_own},
    {"AINVSL2", fixed_room, stabilized | loses_own},
    {"AINVSL3", growing<AINVSL3>, stabilized},
    {"AINVSL4, pivots", growing<AINVSL4, stabilize_pivots>, stabilized_pivots},
    {"AINVSL4, nothing", growing<AINVSL4, stabilize_nothing>, 0},
    {"AINVSL4, all", growing<AINVSL4, stabilize_all>, stabilized},
    {"AINVSLI1", growing<AINVSLI1, bidiagonal_start>, stabilized | loses_own | bidiagonal},
    {"AINVSLI1, no pattern", growing<AINVSLI1, 0>, stabilized | loses_own},
    {"AINVSLI2", growing<AINVSLI2>, stabilized},
    {"AINVSLA1", look_ahead, loses_own},
    {"AINVSLP1", pivoting, loses_own},
};

double dot(const std::vector<double>& x, const std::vector<double>& y) {
    double sum = 0;
    for (size_t k = 0; k < x.size(); ++k) sum += x[k] * y[k];
    return sum;
}

/// The scaled factor from dense vectors, for pivots that need no safeguard.
Dense plain_factor(const Matrix& m, int traits, double drop, bool relative) {
    const Dense a = dense(m);
    Dense z = identity(m.n);  // by columns
    std::vector<double> d(m.n);
    const auto form = [&](const auto& x, const auto& y) { return dot(product({x}, a)[0], y); };
    // Asks whether x and the row share a position, not whether their product is nonzero: a sum
    // that cancels still counts as a meeting.
    const auto meets = [&](const auto& x, int row) {
        for (int k = 0; row < m.n && k < m.n; ++k)
            if (x[k] != 0 && a[row][k] != 0) return true;
        return false;
    };
    for (int i = 0; i < m.n; ++i) {
        auto& x = z[i];
        if (traits & bidiagonal && i + 1 < m.n) x[i + 1] = 1;
        for (int j = 0; j < i; ++j) {
            // Leaving an update out is not the same as a multiple of zero, because an update also
            // drops entries.
            if (!meets(x, j) && !(traits & bidiagonal && meets(x, j + 1))) continue;
            double sum = 0, count = 0;
            // The mean is taken over the nonzeros before the update, so that one threshold holds
            // for the whole column.
            for (const double value : x) sum += std::abs(value), count += value != 0;
            // z[j] is scaled already and brings one factor d[j] into the update. The form contains
            // the second one through z[j]; the row product has to be given it.
            const double multiple = traits & stabilized_updates ? form(x, z[j]) : d[j] * dot(a[j], x);
            for (int k = 0; k < m.n; ++k) {
                x[k] -= multiple * z[j][k];
                if (std::abs(x[k]) < drop * (relative ? sum / count : 1) && (k != i || traits & loses_own))
                    x[k] = 0;
            }
        }
        d[i] = 1 / std::sqrt(traits & stabilized_pivots ? form(x, x) : dot(a[i], x));
        for (double& value : x) value *= d[i];
    }
    return transposed(z);
}

TEST(SymmetricLeft, WithoutDroppingItIsTheInverse) {
    for (const Builder& b : builders)
        for (const Matrix& m : {matrix({{4}}), poisson_2d(4), random_matrix(30, 3, 5, true)})
            for (const int status : {0, 1}) {
                const Built f = b.build(m, {.status = status});
                EXPECT_LT(inverse_error(m, f.inverse()), 1e-9) << b.name << ' ' << status;
                EXPECT_EQ(f.entries, f.ptr(m.n + 1) - 1) << b.name;
                EXPECT_GE(f.size, f.entries) << b.name;
                EXPECT_EQ(f.modifications, 0) << b.name;
                EXPECT_EQ(f.info, 0) << b.name;
            }
}

TEST(SymmetricLeft, WithDroppingItPreconditions) {
    const Matrix m = poisson_2d(20);
    const int alone = cg_iterations(m);
    for (const Builder& b : builders)
        for (const int status : {0, 1}) {
            const Built f = b.build(m, {.drop = b.traits & bidiagonal ? 0.01 : 0.07, .status = status});
            EXPECT_LT(cg_iterations(m, f.inverse()), alone * 3 / 4) << b.name << ' ' << status;
            EXPECT_LT(f.entries, m.n * m.n / 6) << b.name;
        }
}

TEST(SymmetricLeft, DropsAsThePlainFormDoesAndRemembersItsOwnMode) {
    const Matrix m = random_matrix(40, 3, 11, true);
    const double drop = 0.013;
    for (const Builder& b : builders)
        for (const auto& [dropping, relative] : {std::pair{1, true}, {5, true}, {0, false}, {5, false}}) {
            // Another routine first runs in the opposite mode. If the memory were shared, the 5,
            // which keeps the last mode, would pick that one up. The index is 1 for the first
            // builder and 0 for the others.
            const Builder& other = builders[b.build == builders[0].build];
            other.build(m, {.dropping = !relative});
            const Built f = b.build(m, {.drop = drop, .dropping = dropping});
            EXPECT_LT(largest_difference(f.z(), plain_factor(m, b.traits, drop, relative)), 1e-9)
                << b.name << ' ' << dropping;
        }
}

TEST(SymmetricLeft, SomeLoseTheirOwnIndex) {
    const Matrix m = matrix({{1, -3}, {-3, 20}});  // z_2 = (3, 1)
    for (const Builder& b : builders) {
        if (b.traits & bidiagonal) continue;
        // At 2 the own entry 1 is below the tolerance while the 3 stays; at 1 it is not below, and
        // both stay.
        EXPECT_EQ(b.build(m, {.drop = 2}).column(2).size(), b.traits & loses_own ? 1 : 2) << b.name;
        EXPECT_EQ(b.build(m, {.drop = 1}).column(2).size(), 2) << b.name;
    }
}

TEST(SymmetricLeft, NoPivotMakesTheFactorInfinite) {
    // Elimination meets a zero or negative pivot in each of these, at once or later, as in {{1,
    // 1}, {1, 1}} where the second is 1 - 1 = 0.
    const Matrix cases[] = {matrix({{0}}),
                            matrix({{1, 1}, {1, 1}}),
                            matrix({{0, 0}, {0, 0}}),
                            matrix({{0, 1}, {1, 0}}),
                            matrix({{0, 0, 0}, {0, 4, 0}, {0, 0, 0}}),
                            matrix({{-4, 0}, {0, -1}}),
                            matrix({{-4, 0}, {0, -0.5}}),
                            matrix({{-4, 0}, {0, 0}})};
    for (const Builder& b : builders)
        for (const Matrix& m : cases)
            for (const double tolerance : {1e-8, 0.0, -1.0})
                for (const int status : {0, 1}) {
                    if (b.traits & bidiagonal && m.ja.size() == 2) continue;  // its first pivot is a sum
                    const Built f = b.build(m, {.tolerance = tolerance, .status = status});
                    for (const double value : f.val.part(1, f.entries)) EXPECT_TRUE(std::isfinite(value)) << b.name;
                    for (const double value : f.dinv) EXPECT_TRUE(std::isfinite(value)) << b.name;
                    EXPECT_GE(f.modifications, 1) << b.name << ' ' << &m - cases << ' ' << tolerance;
                }
}

TEST(SymmetricLeft, SafeguardComparesWithSign) {
    const Built f =
        growing<AINVSL3>(matrix({{-4, 0, 0}, {0, -1e-20, 0}, {0, 0, 0.5}}), {.tolerance = 0.5, .status = 0});
    // -4 and -1e-20 are both below the tolerance and are counted. The first keeps its magnitude 4,
    // the tiny one gives way to 0.5, and the last pivot equals the tolerance and passes.
    EXPECT_EQ(f.dinv, (Array<double>{0.25, 2, 2}));
    EXPECT_EQ(f.modifications, 2);
}

TEST(SymmetricLeft, OrderZeroIsEmpty) {
    for (const Builder& b : builders) {
        const Built f = b.build(Matrix{0, {1}, {}, {}}, {});
        EXPECT_EQ(f.ptr, Array<int>{1}) << b.name;
        EXPECT_EQ(f.entries, 0) << b.name;
    }
}

const Matrix full = matrix({{9, 1, 2, 3}, {1, 9, 1, 1}, {2, 1, 9, 2}, {3, 1, 2, 9}});  // 1, 3, 6, 10 entries

TEST(SymmetricLeft, EachGrowsByItsOwnRule) {
    EXPECT_EQ(limited<AINVSLT1>(full, {.size = 3}).size, 12);  // 3, 6, 12
    EXPECT_EQ(limited<AINVSLT1>(full, {.size = 10}).size, 15);
    const Built trimmed = rescaled(full, {.size = 3});
    EXPECT_EQ(trimmed.size, 12);
    // The arrays are cut to the ten entries, while size still tells the room that was reached.
    EXPECT_EQ(trimmed.val.size(), 10);
    const Built by_need = growing<AINVSL3>(full, {.size = 3});  // 3, 6, 11
    EXPECT_EQ(by_need.size, 11);
    EXPECT_EQ(by_need.val.size(), 11);
    for (const auto build : {growing<AINVSL4, stabilize_all>, growing<AINVSLI1, 0>, growing<AINVSLI2>})
        EXPECT_EQ(build(full, {.size = 10}).size, 12);
    EXPECT_EQ(pivoting(full, {.size = 10}).size, 12);
    EXPECT_EQ((growing<AINVSLI1, 1>(matrix({{2, 0}, {0, 3}}), {.drop = 5}).size), 4);

    // Ten entries fit a size of 9, as fixed_room allocates one place more than it states; 8 is too
    // little.
    EXPECT_EQ(fixed_room(full, {.size = 9}).entries, 10);
    EXPECT_EQ(look_ahead(full, {.size = 10}).size, 10);
    for (const auto& [report, name] : {std::pair{fatal_report([] { fixed_room(full, {.size = 8}); }), "AINVSL2"},
                                       {fatal_report([] { look_ahead(full, {.size = 9}); }), "AINVSLA1"}})
        for (const char* text : {"1603", " Missing space to store the preconditioner", "TORVENIX", name})
            EXPECT_NE(report.find(text), std::string::npos) << report;
}

TEST(SymmetricLeft, LimitKeepsTheLargestAndPutsTheDiagonalLast) {
    EXPECT_EQ(limited<AINVSLT1>(full, {.special = 2}).column(4), (Array<int>{1, 4}));
    // This routine keeps one entry fewer than its limit: 3 gives two, 2 the diagonal alone, and 1
    // sets no limit.
    EXPECT_EQ(limited<AINVSLT2>(full, {.special = 3}).column(4), (Array<int>{1, 4}));
    EXPECT_EQ(limited<AINVSLT2>(full, {.special = 2}).entries, 4);
    EXPECT_EQ(limited<AINVSLT2>(full, {.special = 1}).entries, 10);
}

TEST(SymmetricLeft, RescalingGivesUnitNorms) {
    const Matrix m = poisson_2d(4);
    for (const int rescale : {0, 1}) {
        const Dense z = rescaled(m, {.drop = 0.1, .special = rescale}).z();
        // The last diagonal entry of Z^T A Z, which is the squared length of the last column in
        // the norm of A. Dropping moves it away from 1 unless the column is rescaled.
        const double norm = product(transposed(z), product(dense(m), z)).back().back();
        EXPECT_EQ(std::abs(norm - 1) < 1e-12, rescale == 1);
    }
}

TEST(SymmetricLeft, SecondAttemptStabilizesForGood) {
    // Positive definite, but dropping makes the third plain pivot vanish.
    const Matrix m = matrix({{2, 0.4, 0.1}, {0.4, 1.08, 2}, {0.1, 2, 3.96}});
    const Choice choice{.drop = 0.06, .tolerance = 1e-8};
    EXPECT_EQ(rescaled(m, choice).modifications, 1);
    // Instead of replacing the pivot, this routine goes over to stabilized arithmetic, so it
    // counts no modification and agrees with AINVSL3.
    const Built f = growing<AINVSL4, stabilize_nothing>(m, choice);
    EXPECT_EQ(f.modifications, 0);
    EXPECT_LT(largest_difference(f.z(), growing<AINVSL3>(m, choice).z()), 1e-12);

    const Matrix grid = poisson_2d(4);
    // The unknown type 9 keeps the mode in force, which is still the one the second attempt
    // switched to. The call with stabilize_nothing below ends that, so these lines depend on their
    // order.
    EXPECT_EQ((growing<AINVSL4, 9>(grid, {.drop = 0.1}).z()), growing<AINVSL3>(grid, {.drop = 0.1}).z());
    const Dense plain = growing<AINVSL4, stabilize_nothing>(grid, {.drop = 0.1}).z();
    EXPECT_EQ((growing<AINVSL4, 9>(grid, {.drop = 0.1}).z()), plain);
    EXPECT_NE(plain, growing<AINVSL3>(grid, {.drop = 0.1}).z());
}

TEST(SymmetricLeft, SmallPivotGetsTheFirstUntouchedIndex) {
    // Column 2 is (-1, 1) with the pivot 1 - 1 = 0. Row 3 meets it and row 4 does not, so index 4
    // joins the column and its diagonal entry 4 becomes the pivot.
    const Matrix m = matrix({{1, 1, 1, 0}, {1, 1, 0, 0}, {1, 0, 5, 0}, {0, 0, 0, 4}});
    const Built f = growing<AINVSLI2>(m, {.status = 0});
    EXPECT_EQ(f.column(2), (Array<int>{2, 1, 4}));
    EXPECT_EQ(f.dinv(2), 0.25);
    EXPECT_EQ(f.modifications, 0);
    // Here the third pivot comes to -0.75, and its column already reaches index 4, so there is no
    // untouched index to take.
    const Matrix twice = matrix({{1, 1, 1, 0}, {1, 1, 0, 0}, {1, 0, 0.5, 0}, {0, 0, 0, 4}});
    EXPECT_EQ(fatal_report([&] { growing<AINVSLI2>(twice, {}); }), "  Internal error in AINVSLI2\n");
}

TEST(LookAhead, PairsKeepTheInverseExact) {
    Matrix m = poisson_2d(4);  // rows 2, 7 and 15 get small pivots
    const auto weight = [](int i) { return i == 2 || i == 7 || i == 15 ? 0.15 : 1; };
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k) m.a(k) *= weight(i) * weight(m.ja(k));
    for (const int status : {0, 1}) {
        const Built f = look_ahead(m, {.tolerance = 0.1, .status = status});
        // Three small pivots make three pairs, with one modification for each. In the pair 7 and
        // 8, the columns begin with each other's index.
        EXPECT_EQ(f.modifications, 3);
        EXPECT_EQ(f.column(7)(1), 8);
        EXPECT_EQ(f.column(8)(1), 7);
        EXPECT_LT(inverse_error(m, f.inverse()), 1e-9) << status;
    }
}

TEST(LookAhead, TwoSmallPivotsAreScaledAndAPairGrows) {
    const Built f = look_ahead(matrix({{0, 1}, {1, 0}}), {.drop = 0.1, .tolerance = 0.25, .size = 1});
    EXPECT_EQ(f.z(), (Dense{{0, 0.25}, {0.25, 0}}));
    EXPECT_EQ(f.dinv, (Array<double>{2, 2}));
    EXPECT_EQ(f.size, 4);
    EXPECT_EQ(f.modifications, 1);
}

TEST(LookAhead, SmallRootsOfAPairAreReplaced) {
    const Matrix m = matrix({{2.25, 0}, {0, 9}});  // the roots 3 and 1.5 are below the threshold
    // Scaled, the root 3 gives way to the threshold 4, hence 1/4. Unscaled, the pivot 9 itself is
    // above 4 and stays as 1/9.
    const Built scaled = look_ahead(m, {.tolerance = 4}), unscaled = look_ahead(m, {.tolerance = 4, .status = 0});
    EXPECT_EQ(scaled.dinv, (Array<double>{0.25, 1}));
    EXPECT_EQ(scaled.modifications, 2);
    EXPECT_EQ(unscaled.dinv, (Array<double>{1.0 / 9, 1}));
    EXPECT_EQ(unscaled.modifications, 1);
}

TEST(LookAhead, NegligibleMultipleIsSkipped) {
    EXPECT_EQ(look_ahead(matrix({{1, 9e-11}, {9e-11, 1}}), {}).entries, 2);
    EXPECT_EQ(look_ahead(matrix({{1, 1e-10}, {1e-10, 1}}), {}).entries, 3);
}

TEST(DynamicPivoting, ZeroPivotIsPutOff) {
    Matrix m = poisson_2d(3);
    m.a(1) = 0;
    const Built f = pivoting(m, {.status = 0});
    Dense form = product(transposed(f.z()), product(dense(m), f.z()));
    for (int i = 1; i <= m.n; ++i) {
        // Index 1 moves to the end, so the columns begin with 2, 3, up to 9, and then 1.
        EXPECT_EQ(f.column(i)(1), i % m.n + 1);
        // The magnitude is taken because a pivot may be negative, while dinv holds a positive
        // inverse.
        form[i - 1][i - 1] = std::abs(form[i - 1][i - 1]) * f.dinv(i);
    }
    EXPECT_LT(largest_difference(form, identity(m.n)), 1e-12);
    EXPECT_EQ(f.modifications, 1);
    // The lists of rows 1 and 2 come back in the new order, with index 1 last in both.
    EXPECT_EQ(Array<int>(f.lists.part(1, 7)), (Array<int>{2, 4, 1, 2, 3, 5, 1}));
}

TEST(SymmetricLeft, TellsItsProgress) {
    const auto screen = [](auto build, const Choice& choice) {
        ScriptedConsole console;
        build(matrix({{-1, 0}, {0, 1}}), choice);
        return console.transcript();
    };
    const std::string first = "  nit = 1  fill =  1\n", second = "  nit = 2  fill =  2\n";
    const std::string banner = "    symmetric left looking inverse biconjugation\n";
    const std::string long_banner = "  Symmetric left looking approximate inverse biconjugation\n";
    EXPECT_EQ(screen(growing<AINVSL3>, {.level = 1}), "");
    EXPECT_EQ(screen(growing<AINVSL3>, {.level = 3}), long_banner + first + second);
    EXPECT_EQ(screen(growing<AINVSL3>, {.level = 3, .unit = -1}), long_banner);
    EXPECT_EQ(screen(fixed_room, {.level = 3}), long_banner + first + first + second + second);
    EXPECT_EQ(screen(rescaled, {.level = 2}), "  symmetric left looking approximate inverse biconjugation\n");
    EXPECT_EQ(screen(limited<AINVSLT2>, {.size = 9, .level = 3}), "  Nonsymmetric left looking AINV algorithm\n");
    EXPECT_EQ(screen(growing<AINVSLI2>, {.tolerance = -2, .level = 1}), banner);
    EXPECT_EQ(screen(look_ahead, {.level = 3}), banner + " 1  Look-ahead step\n  nit = 1  fill =  2\n");
    EXPECT_EQ(screen(pivoting, {.level = 2}), banner + " 1  Pivot change\n 2  Pivot change\n");
    EXPECT_EQ(screen(limited<AINVSLT1>, {.size = 2, .screen_level = 3}),
              first + "  Reallocating Z to 3\n" + second);
}

TEST(ProductPatterns, ComeByColumnsWithEachEntryOnce) {
    // Row 1 of the second pattern names column 3 twice, and its row 2 is empty. The product has a
    // full row 1, an empty row 2 and column 2 in row 3, which makes 4 entries.
    const Array<int> ia{1, 3, 4, 6}, ja{3, 1, 2, 3, 2}, ib{1, 4, 4, 5}, jb{3, 1, 3, 2};
    // The 9s show that prdcntc sets the counts afresh. prdpatc then gets those counts, and ri has
    // just 4 places, so the test stops if the number of entries is another.
    Array<int> counts(3, 9), cp(4), ri(4);
    int entries = 0;
    prdcntc(3, ia, ja, ib, jb, entries, counts);
    ASSERT_EQ(entries, 4);
    EXPECT_EQ(counts, (Array<int>{1, 2, 1}));
    prdpatc(3, ia, ja, ib, jb, cp, ri, counts);
    EXPECT_EQ(cp, (Array<int>{1, 2, 4, 5}));
    EXPECT_EQ(ri, (Array<int>{1, 1, 3, 1}));
}

}  // namespace
}  // namespace torvenix::testing
