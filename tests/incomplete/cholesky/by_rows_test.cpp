/*
 * Checks five row-wise incomplete Cholesky routines and two without fill against exact products, a
 * dense model, hand-worked pivots and conjugate gradient counts. factor() passes the upper
 * triangle with 1-based indices and returns a Factor, from which the tests rebuild the product or
 * apply the inverse. plain_factor repeats the elimination on a dense matrix, so that stored
 * entries and the number of errors can be compared. Three routines remember a dropping mode
 * between calls, so factor() states the mode each time.
 */
#include <cmath>

#include "kx4/incomplete/ic0.h"
#include "kx4/incomplete/ic_by_value.h"
#include "kx4/incomplete/ic_compensated.h"
#include "kx4/incomplete/ic_two_level.h"
#include "kx4/platform/blas.h"
#include "tests/incomplete/cholesky/factor.h"

namespace torvenix::testing {
namespace {

enum Routine { by_value, by_value_too, two_levels, two_levels_compensated, compensated };
constexpr Routine routines[] = {by_value, by_value_too, two_levels, two_levels_compensated, compensated};

struct Request {
    double drop = 0;
    double second = 0;  ///< the auxiliary tolerance, or that of the rejection on two levels
    int dropping = 0;
    double tolerance = 1e-16;
    int gill_murray = 0;
    int spare = 1;  ///< room beyond the entries of the matrix
    int modifications = 0;
};

// Takes the request by value, since a routine may write a tolerance back, as ICTIL does with the
// second one.
Factor factor(Routine routine, const Matrix& m, Request r) {
    const Matrix u = upper_triangle(m);
    Factor f;
    f.data_size = u.ia(u.n + 1) - 1 + r.spare;
    f.modifications = r.modifications;
    if (routine == by_value || routine == by_value_too)
        (routine == by_value ? icvl : ICVLNR)(u.n, u.ia, u.ja, u.a, f.ptr, f.ind, f.val, f.data_size, r.tolerance,
                                              r.gill_murray, f.modifications, r.drop, r.dropping, f.size,
                                              f.reallocations, f.info);
    if (routine == two_levels)
        ICTIL(u.n, u.ia, u.ja, u.a, f.ptr, f.ind, f.val, f.data_size, f.error_space, r.tolerance, f.modifications,
              r.drop, r.second, r.dropping, f.size, f.error_size, f.reallocations, f.error_reallocations, f.info);
    if (routine == two_levels_compensated)
        ICTKL(u.n, u.ia, u.ja, u.a, f.ptr, f.ind, f.val, f.data_size, f.error_space, r.tolerance, f.modifications,
              r.drop, r.second, f.size, f.error_size, f.reallocations, f.error_reallocations, f.info);
    if (routine == compensated)
        ICAJ(u.n, u.ia, u.ja, u.a, f.ptr, f.ind, f.val, f.data_size, r.tolerance, f.modifications, r.drop, f.size,
             f.reallocations, f.info);
    EXPECT_EQ(f.info, 0);
    EXPECT_EQ(f.size, f.ptr(u.n + 1) - 1);
    EXPECT_GE(f.data_size, f.size);
    for (int i = 1; i <= u.n; ++i)
        EXPECT_TRUE(std::ranges::is_sorted(f.ind.part(f.ptr(i), f.ptr(i + 1) - f.ptr(i))));
    return f;
}

/// The same on a dense matrix, with absolute tolerances.
struct PlainRule {
    // These defaults switch each feature off: no magnitude is below 0, and none of the entries
    // reaches an infinite least_error.
    double drop = 0, least_error = INFINITY, rejection = 0, enlargement = 1;
    bool drop_follows_pivot = false;
};
// Row i of u keeps its entries unscaled and the inverse of the pivot on the diagonal: for {{4, 1},
// {1, 4}} that is 0.25 and 1, then 1 / (4 - 1 * 1 * 0.25) = 1 / 3.75. r holds the errors, entries
// too small to store that still correct later rows.
std::pair<Dense, int> plain_factor(Dense a, const PlainRule& rule) {
    const int n = static_cast<int>(a.size());
    Dense u = zeros(n), r = zeros(n);
    int errors = 0;
    for (int i = 0; i < n; ++i) a[i][i] *= rule.enlargement;
    for (int i = 0; i < n; ++i) {
        std::vector<double>& w = a[i];
        // The product of two errors, r[k][i] * r[k][j], is left out of the update.
        for (int k = 0; k < i; ++k)
            for (int j = i; j < n; ++j) w[j] -= (u[k][i] * (u[k][j] + r[k][j]) + r[k][i] * u[k][j]) * u[k][k];
        // Every rejection in the row is measured against this pivot, although w[i] grows
        // meanwhile. a[j][j] may hold compensations but no elimination yet, because row j is
        // updated only in its own turn.
        const double before = w[i];
        for (int j = i + 1; j < n; ++j)
            if (std::abs(w[j]) < rule.rejection * std::sqrt(before * a[j][j])) {
                // The two additions multiply to the square of the rejected entry, which keeps the
                // change semidefinite: with diagonals 4 and 1 and an entry of 0.1 the ratio is 2,
                // and 0.2 and 0.05 are added.
                const double ratio = std::sqrt(before / a[j][j]), rejected = std::abs(std::exchange(w[j], 0));
                w[i] += rejected * ratio;
                a[j][j] += rejected / ratio;
            }
        u[i][i] = 1 / w[i];
        // This must follow the rejection loop, since a tolerance that follows the pivot uses w[i]
        // with its compensation.
        for (int j = i + 1; j < n; ++j)
            if (std::abs(w[j]) >= rule.drop * (rule.drop_follows_pivot ? w[i] : 1)) u[i][j] = w[j];
            else if (std::abs(w[j]) >= rule.least_error) r[i][j] = w[j], ++errors;
    }
    return {u, errors};
}

TEST(CholeskyByRows, WithoutDroppingIsExact) {
    for (const Routine routine : routines)
        for (const Matrix& m :
             {poisson_2d(6), random_matrix(50, 3, 1, true), matrix({{2}}), Matrix{0, {1}, {}, {}}}) {
            const Factor f = factor(routine, m, {});
            EXPECT_LT(largest_difference(f.product(), dense(m)), 1e-12) << routine;
            EXPECT_EQ(f.modifications, 0);
            EXPECT_TRUE(m.n < 2 || f.reallocations > 0);
        }
}

TEST(CholeskyByRows, Preconditions) {
    for (const Routine routine : routines)
        for (const Matrix& m : {poisson_2d(20), random_matrix(200, 3, 2, true)}) {
            const Factor f = factor(routine, m, {.drop = 0.02, .second = 0.002});
            EXPECT_LT(f.size, factor(routine, m, {}).size / 2) << routine;
            EXPECT_LT(cg_iterations(m, f.inverse()), cg_iterations(m) / 2) << routine;
        }
}

TEST(CholeskyByRows, AgreesWithThePlainForm) {
    const Matrix m = random_matrix(60, 4, 3, true);
    // Each rule spells out what the request comes to. ICTIL replaces a second tolerance equal to
    // the first by a tenth of it, 0.02001 for 0.2001. For ICTKL, 0.2 above 0.1 gives a rejection
    // of 0.01 and keeps every nonzero error, hence 1e-300. The drop of compensated acts as a
    // rejection tolerance.
    const struct {
        Routine routine;
        Request request;
        PlainRule rule;
    } cases[] = {
        {by_value, {.drop = 0.0501}, {.drop = 0.0501}},
        {by_value_too, {.drop = 0.0501}, {.drop = 0.0501}},
        {two_levels, {.drop = 0.2001, .second = 0.0301}, {.drop = 0.2001, .least_error = 0.0301}},
        {two_levels, {.drop = 0.2001, .second = 0.2001}, {.drop = 0.2001, .least_error = 0.02001}},
        {compensated, {.drop = 0.02}, {.rejection = 0.02}},
        {two_levels_compensated, {.drop = 0.1, .second = 0.02}, {0.1, 0.02, 0.02, 1.02, true}},
        {two_levels_compensated, {.drop = 0.1, .second = 0.2}, {0.1, 1e-300, 0.01, 1.02, true}},
    };
    for (const auto& c : cases) {
        const Factor f = factor(c.routine, m, c.request);
        const auto [expected, errors] = plain_factor(dense(m), c.rule);
        EXPECT_LT(largest_difference(f.stored(), expected), 1e-13) << c.routine;
        if (c.rule.least_error == INFINITY) continue;
        EXPECT_EQ(f.error_size, errors);
        // More than 50 errors keep the comparison from passing on next to nothing.
        EXPECT_GT(errors, 50);
        EXPECT_GE(f.error_space, errors);
    }
}

TEST(CholeskyByRows, TolerancesAreWrittenBack) {
    const Matrix u = upper_triangle(matrix({{4, 1, 0.5, 0.25}, {1, 4, 0, 0}, {0.5, 0, 4, 0}, {0.25, 0, 0, 4}}));
    Factor f;
    f.data_size = 100;
    for (const auto& [given, used] : {std::pair{1.0, 0.1}, {0.5, 0.5}}) {
        double second = given;
        ICTIL(u.n, u.ia, u.ja, u.a, f.ptr, f.ind, f.val, f.data_size, f.error_space, 0, f.modifications, 1, second,
              0, f.size, f.error_size, f.reallocations, f.error_reallocations, f.info);
        EXPECT_EQ(second, used);
    }
    // In the last run 1 reaches the drop tolerance of 1 and is stored beside four diagonal
    // entries, 0.5 reaches the second and becomes the error, and 0.25 is lost.
    EXPECT_EQ(std::pair(f.size, f.error_size), std::pair(5, 1));  // an entry at a tolerance reaches it
    // ICTKL accepts a second tolerance equal to the first but turns a larger one into 0.
    for (const auto& [given, used] : {std::pair{0.5, 0.5}, {0.6, 0.0}}) {
        double second = given;
        ICTKL(u.n, u.ia, u.ja, u.a, f.ptr, f.ind, f.val, f.data_size, f.error_space, 0, f.modifications, 0.5,
              second, f.size, f.error_size, f.reallocations, f.error_reallocations, f.info);
        EXPECT_EQ(second, used);
    }
}

TEST(CholeskyByRows, CompensationKeepsPivotsPositive) {
    const Matrix m = matrix({{3, -2, 0, 1.9}, {-2, 3, -2, 0}, {0, -2, 3, -2}, {1.9, 0, -2, 3}});
    const auto excess = [&](const Factor& f) {  // M - A
        Dense e = f.product();
        for (int i = 0; i < m.n; ++i)
            for (int j = 0; j < m.n; ++j) e[i][j] -= dense(m)[i][j];
        return e;
    };
    // Dropping 1.27 in row 2 leaves the pivots 3, 5/3, 0.6 and 3 - 1.9^2 / 3 - 4 / 0.6 = -4.87.
    // Used as 4.87, the last one puts the product 9.74 above A there.
    EXPECT_GT(excess(factor(by_value, m, {.drop = 1.5}))[3][3], 1);  // a negative pivot has changed its sign
    for (const double drop : {0.3, 0.5, 0.6, 0.8, 100.0}) {
        EXPECT_EQ(factor(two_levels_compensated, m, {.drop = drop, .tolerance = 0.01}).modifications, 0);
        const Factor f = factor(compensated, m, {.drop = drop, .tolerance = 0.01});
        EXPECT_EQ(f.modifications, 0);
        // Adding 1e-12 on the diagonal, at positions 0, 5, 10 and 15, lets dpotrf accept a
        // semidefinite M - A, so its 0 shows that compensation took nothing away from A beyond
        // that shift.
        Array<double> shifted;
        for (const auto& row : excess(f))
            for (const double entry : row) shifted.append(entry + (shifted.size() % (m.n + 1) == 0 ? 1e-12 : 0));
        EXPECT_EQ(dpotrf('U', m.n, shifted, m.n), 0) << drop;
    }
    // Two negative diagonal entries: only ICAJ rejects what couples them.
    const Matrix negative = matrix({{-4, 1}, {1, -4}});
    // The test 1 < 0.5 * sqrt(-4 * -4) = 2 rejects the entry, each diagonal becomes -4 + 1 = -3,
    // and the changed sign gives 1 / 3.
    EXPECT_EQ(factor(compensated, negative, {.drop = 0.5}).val, (Array<double>{1.0 / 3, 1.0 / 3}));
    EXPECT_EQ(factor(two_levels_compensated, negative, {.drop = 0.5, .second = 0.5}).val(1), 1.0 / 6);
}

TEST(CholeskyByRows, Pivots) {
    const Matrix m = matrix({{1, 1, 0, 0}, {1, 1, 0, 0}, {0, 0, -2, 0}, {0, 0, 0, 0.25}});
    for (const Routine routine : routines) {
        const Factor f = factor(routine, m, {.tolerance = 0.25, .modifications = 5});
        // The second pivot is 1 - 1 = 0 and is raised to 0.25, giving 4. The -2 only changes its
        // sign and the last 0.25 already reaches the tolerance, so just one modification joins the
        // 5 passed in.
        EXPECT_EQ(f.val, (Array<double>{1, 1, 4, 0.5, 4})) << routine;
        EXPECT_EQ(f.modifications, 6);
        EXPECT_EQ(factor(routine, m, {.tolerance = 0}).val(3), 1 / 1.1e-16) << routine;
        expect_the_same_in_all_units([=](const Matrix& a) { return factor(routine, a, {.tolerance = 0}); });
    }
    // With this switch the smallest pivot allowed here is 0.5, so both 0 and 0.25 are raised to it
    // and give 2.
    for (const Routine routine : {by_value, by_value_too})
        EXPECT_EQ(factor(routine, m, {.tolerance = 0.25, .gill_murray = 1}).val, (Array<double>{1, 1, 2, 0.5, 2}));
}

TEST(CholeskyByRows, EachRemembersItsDroppingMode) {
    const Matrix m = matrix({{7, 1}, {1, 7}});  // relative: twice the tolerance
    const Routine remembering[] = {by_value, by_value_too, two_levels};
    for (const Routine relative : remembering) {
        // All modes are set before any is used, so a mode shared between routines would show. The
        // last pass leaves two_levels relative, and later calls depend on passing 0 to undo that.
        for (const Routine r : remembering) factor(r, m, {.dropping = r == relative ? 1 : 0});
        for (const Routine r : remembering) {
            // A 9 leaves the remembered mode alone. When relative, 0.51 becomes 1.02 and drops the
            // entry 1, but 0.5 becomes 1, which the entry reaches.
            EXPECT_EQ(factor(r, m, {.drop = 0.51, .dropping = 9}).size, r == relative ? 2 : 3);
            EXPECT_EQ(factor(r, m, {.drop = 0.5, .dropping = 9}).size, 3);
        }
    }
}

TEST(CholeskyByRows, ReportedLengths) {
    // An arrow of order 8 that fills: 15 entries, and its rows ask for more than 9, 16, 22, 27, 31, 34, 36, 37.
    Matrix arrow{8, {1, 9}, {1, 2, 3, 4, 5, 6, 7, 8}, {9, 1, 1, 1, 1, 1, 1, 1}};
    for (int i = 2; i <= 8; ++i) {
        arrow.ja.append(i);
        arrow.a.append(9);
        arrow.ia.append(arrow.ia(i) + 1);
    }
    const auto lengths = [&](Routine routine) {
        const Factor f = factor(routine, arrow, {});
        return std::pair(f.data_size, f.reallocations);
    };
    // The sum is the first length, 15 entries and 1 spare, followed by each increase; the length
    // of 32 is outgrown by the request for more than 34.
    EXPECT_EQ(lengths(by_value), std::pair(16 + 16 + 24, 2));
    EXPECT_EQ(lengths(two_levels), std::pair(16 + 16 + 24, 2));
    EXPECT_EQ(lengths(by_value_too), std::pair(34 + 17, 2));
    EXPECT_EQ(lengths(compensated), std::pair(25 + 25, 1));
    const Factor f = factor(two_levels_compensated, arrow, {});
    EXPECT_EQ(std::pair(f.error_space, f.error_reallocations), std::pair(8, 4));  // from 0: 1, 2, 4, 8

    EXPECT_TRUE(contains(fatal_report([&] { factor(by_value, arrow, {.spare = 0}); }), " missing space to store"));
    for (const Routine routine : {by_value_too, two_levels, two_levels_compensated})
        EXPECT_TRUE(
            contains(fatal_report([&] { factor(routine, arrow, {.spare = 0}); }), " Missing space to store"));
}

Factor without_fill(const Matrix& m, double tolerance = 0, int gill_murray = 0) {
    Matrix u = upper_triangle(m);
    Factor f;
    f.modifications = 9;
    // ic0r must run first, because ic0ra overwrites u with the same factor. Both counters start at
    // 9 and yet come back as 0 or 2 in the tests below, so these routines do not add to the count
    // passed in.
    ic0r(u.n, u.ia, u.ja, u.a, f.ptr, f.ind, f.val, f.data_size, tolerance, gill_murray, f.modifications, f.size,
         f.info);
    int modifications = 9, size = -1, info = -1;
    ic0ra(u.n, u.ia, u.ja, u.a, tolerance, gill_murray, modifications, size, info);
    EXPECT_EQ(std::tie(f.ptr, f.ind, f.val, f.modifications), std::tie(u.ia, u.ja, u.a, modifications));
    EXPECT_EQ(std::tuple(f.size, f.data_size, size, f.info, info), std::tuple(u.a.size(), size, size, 0, 0));
    return f;
}

TEST(Ic0, EqualsTheMatrixOnItsPattern) {
    for (const Matrix& m : {poisson_2d(12), random_matrix(80, 6, 4, true)}) {
        const Factor f = without_fill(m);
        const Dense product = f.product();
        // Agreement is asked only where A has entries; the fill that was left out may show
        // elsewhere in the product.
        for (int i = 1; i <= m.n; ++i)
            for (int k = m.ia(i); k < m.ia(i + 1); ++k) EXPECT_NEAR(product[i - 1][m.ja(k) - 1], m.a(k), 1e-12);
        EXPECT_LT(cg_iterations(m, f.inverse()), cg_iterations(m) / 2);
    }
    EXPECT_EQ(without_fill({0, {1}, {}, {}}, 0, 1).size, 0);
}

TEST(Ic0, Pivots) {
    const Factor negative = without_fill(kershaw());
    // The pivots run 3, 5/3, 0.6 and 3 - 4 / 3 - 4 / 0.6 = -5, and the change of sign is not
    // counted as a modification.
    EXPECT_NEAR(negative.val(8), 1.0 / 5, 1e-14);
    EXPECT_EQ(negative.modifications, 0);
    EXPECT_EQ(without_fill(matrix({{1, 1}, {1, 1}}), -1).val(3), 1 / 1.1e-16);
    for (const int gill_murray : {0, 1})
        expect_the_same_in_all_units([=](const Matrix& a) { return without_fill(a, 0, gill_murray); });

    // The scale is 12 / 3: the first pivot must reach 12^2 / 4, the last one 4 times the tolerance.
    const Matrix m = matrix({{1, 12, 0}, {12, 2, 0}, {0, 0, 0.25}});
    const Factor f = without_fill(m, 0.125, 1);
    // The first pivot rises from 1 to 36, the second is 2 - 144 / 36 = -2 and is used as 2, and
    // the last rises from 0.25 to 0.5. Only the two rises are counted.
    EXPECT_EQ(f.val, (Array<double>{1.0 / 36, 12, 0.5, 2}));
    EXPECT_EQ(f.modifications, 2);
    // Mode 2 leaves the pivots 1 and 0.25 as they are, so the second is 2 - 144 = -142.
    EXPECT_EQ(without_fill(m, 0.125, 2).val, (Array<double>{1, 12, 1.0 / 142, 4}));
}

}  // namespace
}  // namespace torvenix::testing
