/*
 * Builds a lower triangular G with fsais1 so that G A G^T comes close to the identity, and checks
 * it as a preconditioner for conjugate gradients. Built owns the matrix and the factor: the
 * constructor runs fsais1 on them, and the call operator applies the finished factor through
 * zdzapp, which lets cg_iterations use the object directly. The remaining tests cover input given
 * as a triangle, a pattern supplied by the caller, fatal errors and the printed summaries.
 */
#include "kx4/inverse/factorized_symmetric.h"

#include <cmath>

#include "kx4/preconditioner/symmetric_application.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

struct Built {
    Matrix a, g;
    int size = -1, ldw = -1, entries = -1;

    // The matrix is taken by value because fsais1 rewrites it: an upper triangle comes back as the
    // full matrix, and code 111 becomes 11. The start matrix matters for pattern -1, which reads
    // the places from it.
    Built(Matrix given, int code, int pattern, double filter = 0, Matrix start = {})
        : a(std::move(given)), g(std::move(start)) {
        // A nonzero start, so that the check for 0 proves that fsais1 has set it.
        int info = 7;
        g.n = a.n;
        fsais1(a.n, a.ia, a.ja, a.a, code, g.ia, g.ja, g.a, size, ldw, pattern, filter, entries, info);
        EXPECT_EQ(code, 11);
        EXPECT_EQ(info, 0);
    }
    void operator()(creals r, reals z) const {
        Array<double> t(a.n);
        // The ones stand for a diagonal scaling; G needs none, as G A G^T already has a unit
        // diagonal.
        zdzapp(a.n, z, g.ia, g.ja, g.a, t, r, Array<double>(a.n, 1.0));
    }
};

TEST(SymmetricFactorizedInverse, HasAUnitDiagonalAndPreconditionsOnEveryPattern) {
    Matrix m = poisson_2d(12);  // weaker between the grid lines
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            m.a(k) = m.ja(k) == i ? 3 : std::abs(m.ja(k) - i) == 1 ? -1 : -0.5;
    // A row of the lower triangle has the diagonal and two neighbours, so 3 entries; in the square
    // of the matrix it has 7. The filter of 0.5 shortens pattern 2 from 7 to 3 but leaves the
    // longest row of pattern 1 at 7.
    const struct {
        int pattern;
        double filter;
        int longest;
    } cases[] = {{0, 0.5, 3}, {1, 0.5, 7}, {2, 0, 7}, {2, 0.5, 3}};
    for (const auto& c : cases) {
        const Built full(m, 11, c.pattern, c.filter), half(upper_triangle(m), 111, c.pattern, c.filter);
        EXPECT_EQ(dense(half.g), dense(full.g));
        EXPECT_EQ(dense(half.a), dense(m));
        EXPECT_EQ(full.ldw, c.longest);
        EXPECT_EQ(full.size, full.g.ia(m.n + 1) - 1);
        const Dense ga = product(dense(full.g), dense(m)), gag = product(ga, transposed(dense(full.g)));
        for (int i = 1; i <= m.n; ++i) {
            EXPECT_NEAR(gag[i - 1][i - 1], 1, 1e-14);
            // The loop stops before the last entry of the row, which is the diagonal. At the other
            // places of the pattern G A must vanish; elsewhere it may not.
            for (int k = full.g.ia(i); k < full.g.ia(i + 1) - 1; ++k)
                EXPECT_NEAR(ga[i - 1][full.g.ja(k) - 1], 0, 1e-14);
        }
        EXPECT_LT(cg_iterations(m, full), cg_iterations(m));
    }
    EXPECT_EQ(Built({0, {1}, {}, {}}, 11, 1).g.ia, Array<int>{1});
}

TEST(SymmetricFactorizedInverse, ThePatternOfTheMatrixRebuildsItFromItsUpperTriangle) {
    const Built b(matrix({{4, 2, 0}, {9, 2, 1}, {9, 0, 3}}), 11, 0);
    // The 9s below the diagonal are ignored. The 2 and the 1 above it are mirrored, which gives 3
    // + 2 * 2 = 7 entries.
    EXPECT_EQ(dense(b.a), (Dense{{4, 2, 0}, {2, 2, 1}, {0, 1, 3}}));
    EXPECT_EQ(b.entries, 7);
    EXPECT_EQ(b.g.ja, (Array<int>{1, 1, 2, 2, 3}));
}

TEST(SymmetricFactorizedInverse, AGivenPatternMayComeInAnyOrder) {
    // Row 1 names column 2, which lies above the diagonal and is left out, and row 2 is unsorted.
    // The 9s are overwritten: row 1 becomes 1 / sqrt(4), and row 2 solves A y = (0, 1), giving
    // (-0.5, 1).
    const Built b(matrix({{4, 2}, {2, 2}}), 11, -1, 0, {2, {1, 3, 5}, {2, 1, 2, 1}, {9, 9, 9, 9}});
    EXPECT_LT(largest_difference(dense(b.g), {{0.5, 0}, {-0.5, 1}}), 1e-15);
}

TEST(SymmetricFactorizedInverse, Errors) {
    const Matrix m = matrix({{1, 2}, {2, 1}});
    // The determinant is 1 - 4 = -3, so the matrix is not positive definite and its second row has
    // no real scaling.
    EXPECT_NE(fatal_report([&] { Built(m, 11, 0); }).find("8101"), std::string::npos);
    EXPECT_NE(fatal_report([&] { Built(matrix({{4, NAN}, {NAN, 4}}), 11, 0); }).find("8101"), std::string::npos);
    EXPECT_NE(fatal_report([&] { Built(m, 11, 3); }).find("1511"), std::string::npos);
    // Row 2 of the given pattern lacks its diagonal place.
    EXPECT_NE(fatal_report([&] { Built(m, 11, -1, 0, matrix({{1, 0}, {1, 0}})); }).find("1032"), std::string::npos);
}

TEST(SymmetricFactorizedInverse, Prints) {
    ScriptedConsole console;
    Array<int> ipar(320, 0);
    Array<double> rpar(50, 0.0);
    ipar(11) = 500;
    ipar(316) = 2;
    rpar(49) = 0.25;
    int size, pattern, format, pclass;
    double tolerance, filter;
    precsum summary;
    pinfsai(1, 0, 111, size, tolerance, 0.125, pattern, filter, ipar, rpar);
    // The workspace is printed as 100000 squared, which does not fit in 32 bits.
    poutfsai(1, 0, format, pclass, 60, 100000, 3, 50, 0, summary);
    prfsais(0, 110, pattern, filter, 50);
    EXPECT_EQ(std::pair(tolerance, filter), std::pair(0.125, 0.25));
    EXPECT_EQ((Array<int>{summary.soutfmt, summary.sclass, summary.slim2, summary.sdmod, summary.sszz}),
              (Array<int>{321, 2, 60, 3, 50}));
    EXPECT_EQ(console.transcript(), R"(
  ** fsai preconditioner with dense subproblems **
  input matrix format: 111
  initial size of preconditioner data structures: 500
  pattern of the fsai preconditioner:  2

  ** fsais1 output parameters **
  preconditioner format on output: 321
  preconditioner class on output: 2
  number of diagonal modifications: 3
  final size of preconditioner data structures: 60
  size of the dense workspace 10000000000
  size of the preconditioner: 50
  info status of the preconditioner computation: 0
  ******  preconditioner computation ******
  preconditioner class                fsai-sym
  preconditioner type                  110
  pattern of the fsai preconditioner:  2
  preconditioner size                  50
)");
    // The text for pattern 2 has no line on filtration; pattern 3 brings one.
    prfsais(0, 110, 3, filter, 50);
    EXPECT_NE(console.transcript().find("pattern filtration"), std::string::npos);
}

}  // namespace
}  // namespace torvenix::testing
