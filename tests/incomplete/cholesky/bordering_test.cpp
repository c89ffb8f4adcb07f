/*
 * Checks incomplete factors built row by row through bordering, in which each new row comes from a
 * sparse solve with the rows before it. factor() runs one variant of the library code, and
 * plain_factor() repeats the same steps with dense vectors, so the two can be compared entry by
 * entry. Further tests look at exactness without dropping, at the iterations saved, and at small
 * matrices whose pivots can be followed by hand.
 */
#include <cmath>
#include <numeric>

#include "kx4/incomplete/ic_bordering.h"
#include "tests/incomplete/cholesky/factor.h"

namespace torvenix::testing {
namespace {

// ICBL receives these values as its stabilization number, so their order matters. second_pass
// selects SICBL instead, and the last one is expected to act like plain.
enum Variant { plain, stabilized, second_pass, unknown_stabilization };

Factor factor(Variant variant, const Matrix& m, double drop, int dropping = 0, double tolerance = 0) {
    Factor f;
    if (variant == second_pass)
        SICBL(m.n, m.ia, m.ja, m.a, f.ptr, f.ind, f.val, f.data_size, tolerance, f.modifications, drop, dropping,
              f.size, f.reallocations, f.info);
    else
        ICBL(m.n, m.ia, m.ja, m.a, f.ptr, f.ind, f.val, f.data_size, tolerance, f.modifications, drop, dropping,
             f.size, variant, f.reallocations, f.info);
    EXPECT_EQ(std::pair(f.info, f.size), std::pair(0, f.ptr(m.n + 1) - 1));
    EXPECT_GE(f.data_size, f.size);
    return f;
}

Operator inverse(const Factor& f) {
    // The factor is captured by reference, so it must be a named object that outlives the
    // operator.
    return [&](creals r, reals z) { icldlapp(f.order(), f.ptr, f.ind, f.val, r, z, both_halves); };
}

// The same with dense vectors of the length i; l is the unit factor.

using Vector = std::vector<double>;

// The first argument sets the length; the second may be longer. The solves depend on this, as l[i]
// has only i entries.
double dot(const Vector& x, const Vector& y) { return std::inner_product(x.begin(), x.end(), y.begin(), 0.0); }
Vector cut(Vector x, double threshold) {
    for (double& entry : x) entry = std::abs(entry) < threshold ? 0 : entry;
    return x;
}
Vector forward(const Dense& l, Vector x) {
    // Row i uses only elements that are already solved, so the loop has to run upward. backward()
    // runs downward for the same reason.
    for (size_t i = 0; i < x.size(); ++i) x[i] -= dot(l[i], x);
    return x;
}
Vector backward(const Dense& l, Vector x) {
    for (size_t i = x.size(); i-- > 0;)
        for (size_t j = 0; j < i; ++j) x[j] -= l[i][j] * x[i];
    return x;
}
Vector times(const Dense& a, const Vector& x) {
    // Only the leading part of the matrix, as long as x, takes part.
    Vector y = x;
    for (size_t i = 0; i < x.size(); ++i) y[i] = dot(x, a[i]);
    return y;
}
Vector scaled(Vector x, const Vector& pivots, double power) {
    for (size_t j = 0; j < x.size(); ++j) x[j] *= std::pow(pivots[j], power);
    return x;
}

Dense plain_factor(Variant variant, const Dense& a, double drop, bool relative) {
    const int n = static_cast<int>(a.size());
    // Intermediate vectors are cut at a tenth of the drop tolerance, except in the second pass,
    // which uses the tolerance itself.
    const double small = variant == second_pass ? drop : 0.1 * drop;
    Dense l(n), stored = zeros(n);
    Vector p(n);
    for (int i = 0; i < n; ++i) {
        Vector y = cut(forward(l, {a[i].begin(), a[i].begin() + i}), small);
        if (variant == second_pass)
            y = scaled(forward(l, cut(times(a, cut(backward(l, scaled(y, p, -0.5)), small)), small)), p, -0.5);
        const Vector row = scaled(y, p, -1);
        double sum = 0, count = 0;
        for (const double entry : row) sum += std::abs(entry), count += entry != 0;
        // For a row without entries the relative bound is 0/0. No comparison with NaN holds, so
        // nothing is cut.
        l[i] = cut(row, relative ? drop * sum / (count * count) : drop);
        const Vector x = cut(backward(l, l[i]), small);
        const bool by_form = variant == stabilized || variant == second_pass;
        // The plain pivot is a_ii - row*y. The stabilized one is the quadratic form of A with the
        // vector (-x, 1), which cannot be negative for a positive definite matrix. The absolute
        // value lets a negative pivot through with its sign changed.
        p[i] = std::abs(a[i][i] - dot(row, y) + (by_form ? dot(x, times(a, x)) - dot(row, y) : 0));
        // The stored row is the unit factor times the pivots, and the diagonal holds the
        // reciprocal of the pivot.
        std::ranges::copy(scaled(l[i], p, 1), stored[i].begin());
        stored[i][i] = 1 / p[i];
    }
    return stored;
}

TEST(Bordering, WithoutDroppingIsExact) {
    for (const Variant variant : {plain, stabilized, second_pass})
        for (const Matrix& m :
             {poisson_2d(12), random_matrix(50, 3, 1, true), matrix({{2}}), Matrix{0, {1}, {}, {}}}) {
            const Factor f = factor(variant, m, 0);
            EXPECT_LT(largest_difference(product(dense(m.n, inverse(f)), dense(m)), identity(m.n)), 1e-12)
                << variant;
        }
}

TEST(Bordering, Preconditions) {
    for (const Variant variant : {plain, stabilized, second_pass})
        for (const Matrix& m : {poisson_2d(16), random_matrix(150, 3, 2, true)}) {
            const Factor f = factor(variant, m, 0.05);
            EXPECT_LT(cg_iterations(m, inverse(f)), cg_iterations(m) * 2 / 3) << variant;
        }
}

TEST(Bordering, AgreesWithThePlainForm) {
    const Matrix m = random_matrix(60, 3, 5, true);
    constexpr double drop = 0.03123;
    for (const Variant variant : {plain, stabilized, second_pass, unknown_stabilization})
        for (const int dropping : {0, 1, 7})  // the last keeps the one before
            EXPECT_LT(largest_difference(factor(variant, m, drop, dropping).stored(),
                                         plain_factor(variant, dense(m), drop, dropping != 0)),
                      1e-13)
                << variant << ' ' << dropping;
}

TEST(Bordering, SecondPassBeginsWhenAPivotHasChanged) {
    const Matrix m = matrix({{-4, 2}, {2, 7}});  // the first pivot enters as 4
    // The second pass multiplies by the matrix itself, where the entry is still -4: 2 / 2 * -4 / 2
    // gives -2. The stabilized variant keeps the 2. Both second pivots are 4.
    EXPECT_EQ(factor(second_pass, m, 0).val, (Array<double>{0.25, -2, 0.25}));
    EXPECT_EQ(factor(stabilized, m, 0).val, (Array<double>{0.25, 2, 0.25}));
}

TEST(Bordering, PivotsAndReportedLengths) {
    const Matrix m = matrix({{1, 1, 0}, {1, 1, 0}, {0, 0, -2}});  // its rows ask for more than 1, 3 and 4
    for (const Variant variant : {plain, stabilized, second_pass}) {
        const Factor f = factor(variant, m, 0, 0, 0.25);
        // The second pivot is 1 - 1 = 0 and is raised to the tolerance 0.25, stored as 4. The -2
        // enters as 2 and is not counted as a modification.
        EXPECT_EQ(f.val, (Array<double>{1, 1, 4, 0.5}));
        EXPECT_EQ(f.modifications, 1);
        EXPECT_EQ(std::pair(f.data_size, f.reallocations),
                  variant == second_pass ? std::pair(6, 2) : std::pair(8, 4));
        // With a tolerance of zero the pivot is raised to 1.1e-16 instead, so the reciprocal stays
        // finite.
        EXPECT_EQ(factor(variant, m, 0).val(3), 1 / 1.1e-16);
        expect_the_same_in_all_units([=](const Matrix& a) { return factor(variant, a, 0); });
    }
}

}  // namespace
}  // namespace torvenix::testing
