/*
 * Checks the symmetric scaling of ss30scal and of SS30AD beneath it, which return logarithms s so
 * that entry (i, j) times exp(s(i) + s(j)) comes near 1 in magnitude. The first test scales a
 * badly scaled matrix in two storage formats; the others call SS30AD with coordinates and look at
 * the factors, the status and the printed text.
 */
#include "kx4/matching/symmetric_scaling.h"

#include <cmath>

#include "kx4/sparse/formats.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

// The measure of bad scaling: 0 when all magnitudes are 1. Stored entries must not be zero, or the
// logarithm is infinite.
double squared_logarithms(const Matrix& m) {
    double sum = 0;
    for (int k = 1; k < m.ia(m.n + 1); ++k) sum += std::pow(std::log(std::abs(m.a(k))), 2);
    return sum;
}

TEST(SymmetricScaling, UndoesABadScalingInBothStorages) {
    Matrix full = poisson_2d(8);
    // Row and column get factors by the same rule, so the matrix stays symmetric while the factors
    // reach 10 to the 12th.
    for (int i = 1; i <= full.n; ++i)
        for (int k = full.ia(i); k < full.ia(i + 1); ++k) full.a(k) *= std::pow(10.0, i % 7 + full.ja(k) % 7);
    const Matrix before = upper_triangle(full);
    for (int format : {by_rows, one_triangle}) {
        Matrix m = format == by_rows ? full : before;
        Array<double> s(m.n);
        ss30scal(m.n, format, m.ia, m.ja, m.a, s);
        // Full storage comes back as one triangle, and format is changed to say so; the loop
        // variable is a copy and may be written.
        EXPECT_EQ(format, one_triangle);
        ASSERT_EQ(m.ia, before.ia);
        EXPECT_LT(squared_logarithms(m), 0.01 * squared_logarithms(before));
        // The second entry is (1, 2), so it shows that s holds logarithms and that both factors
        // were applied.
        EXPECT_DOUBLE_EQ(m.a(2), before.a(2) * std::exp(s(1) + s(2)));
    }
}

TEST(SymmetricScaling, FitsEntriesOffTheDiagonalAndPassesOverWrongOnes) {
    Array<double> s(3);
    int ifail;
    // Only (1,2) and (3,3) count: the third value is zero, and row 4 and column 0 lie outside the
    // matrix. Entry (1,2) fixes just the sum s(1) + s(2), while the diagonal gives s(3) twice.
    SS30AD(3, 5, Array<double>{1e4, -1e-6, 0, 5, 5}, Array<int>{1, 3, 1, 4, 1}, Array<int>{2, 3, 3, 1, 0}, s, 0,
           ifail);
    EXPECT_EQ(ifail, 0);
    EXPECT_NEAR(s(1) + s(2), -std::log(1e4), 1e-12);
    EXPECT_NEAR(2 * s(3), std::log(1e6), 1e-12);

    SS30AD(3, 1, Array<double>{1.3}, Array<int>{1}, Array<int>{1}, s, 0, ifail);  // near enough as it is
    EXPECT_EQ(s, Array<double>(3, 0.0));
}

TEST(SymmetricScaling, TellsOfEmptyInputAndOfTooFewSteps) {
    const auto run = [](int n, int ne, int expected) {
        // Starting from 7 shows whether the factors were written.
        Array<double> a(ne, 1.0), s(n, 7.0);
        Array<int> rows, columns;
        for (int k = 1; k <= ne; ++k) rows.append(k), columns.append(k + 1);
        if (ne > 0) a(1) = 1e300;  // on a path a step reaches one vertex further
        const ScriptedConsole console;
        int ifail;
        SS30AD(n, ne, a, rows, columns, s, 6, ifail);
        EXPECT_EQ(ifail, expected);
        // Without entries the factors become 0; otherwise the huge first entry must move them.
        EXPECT_EQ(s == Array<double>(n, 0.0), ne == 0);
        return console.transcript();
    };
    const std::string heading = "\n **** Error return from SS30AD ****\n IFAIL =";
    EXPECT_EQ(run(0, 0, -1), heading + " -1\n");
    EXPECT_EQ(run(2, 0, -2), heading + " -2\n");
    // The long path is reported although ifail is 0, so callers cannot tell this case by the
    // status; the path of five below finishes silently.
    EXPECT_EQ(run(41, 40, 0), heading + "  0\n");
    EXPECT_EQ(run(5, 4, 0), "");
}

}  // namespace
}  // namespace torvenix::testing
