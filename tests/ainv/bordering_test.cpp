/*
 * Runs the inverse factorization by bordering and checks it against dense products, iteration
 * counts and small examples worked by hand. The constructor of Bordered does all the work: it
 * transposes the matrix, cuts out the borders, fills the parameter arrays and calls invilu1. After
 * that the tests read the factors, the pivots and the counters left in ipar, or hand the object
 * itself to the iterative solver as a preconditioner.
 */
#include "kx4/ainv/bordering.h"

#include "kx4/preconditioner/application.h"
#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

struct Options {
    int lfil = 100;
    double drop = 0;
    int dropping = 0;
    int scaled = 0;
    double pivot_tolerance = 0;
    int extra_space = 1;
};

struct Bordered {
    Matrix lower, upper;  ///< upper: the transpose of U^-1
    Array<double> d;
    Array<int> ipar = Array<int>(300, 0);

    Bordered(const Matrix& m, Options o) : d(m.n) {
        // Both factors get this many places. Exactly 2 * n * lfil is one too few: the test that
        // sets extra_space to 0 expects a fatal report.
        const int n = m.n, space = 2 * n * o.lfil + o.extra_space;
        Matrix t = m;
        trnrec(n, n, m.ia, m.ja, m.a, t.ia, t.ja, t.a);
        Array<int> ind;
        Array<double> val, rpar(50, 0.0);
        // Copies each row up to and including the diagonal, and stops at the first column beyond
        // it, so the columns within a row must ascend. Both calls append to the same ind and val;
        // each pointer array therefore starts at the current end and not at 1.
        const auto borders = [&](const Matrix& of) {
            Array<int> ptr{static_cast<int>(ind.size()) + 1};
            for (int i = 1; i <= n; ++i) {
                for (int k = of.ia(i); k < of.ia(i + 1) && of.ja(k) <= i; ++k) {
                    ind.append(of.ja(k));
                    val.append(of.a(k));
                }
                ptr.append(static_cast<int>(ind.size()) + 1);
            }
            return ptr;
        };
        // The rows of the transpose up to the diagonal are the columns of the upper triangle.
        const Array<int> above = borders(t), left = borders(m);
        ipar(102) = -1;
        ipar(124) = o.dropping;
        ipar(158) = o.scaled;
        ipar(162) = o.lfil;
        ipar(252) = ipar(253) = space;
        rpar(13) = o.pivot_tolerance;
        rpar(31) = o.drop;
        lower = upper = {n, Array<int>(n + 1), Array<int>(space), Array<double>(space)};
        invilu1(n, above, t.ia, t.ja, t.a, left, ind, val, lower.ia, lower.ja, lower.a, upper.ia, upper.ja, upper.a,
                d, ipar, rpar);
    }

    void operator()(creals r, reals z) const {
        Array<double> t(lower.n);
        wzapp(lower.n, upper.ia, upper.ja, upper.a, lower.ia, lower.ja, lower.a, r, z, t, 221);
    }
};

TEST(Bordering, GivesTheInverseAndWithDroppingAPreconditioner) {
    ScriptedConsole console;
    const Matrix m = random_matrix(25, 4, 3), grid = poisson_2d(15);
    EXPECT_LT(largest_difference(product(dense(m), dense(m.n, Bordered(m, {.scaled = 1}))), identity(m.n)), 1e-13);
    EXPECT_LT(cg_iterations(grid, Bordered(grid, {.lfil = 8, .drop = 0.05, .scaled = 1})),
              cg_iterations(grid) * 2 / 3);
}

TEST(Bordering, WorkedExample) {
    ScriptedConsole console;
    // The second pivot is 2 - (-4) * 1 / 2 = 4, and d keeps its reciprocal 0.25. The last column
    // of U^-1 is 0.5 * 0.25 = 0.125, then -0.25 and 1.
    const Bordered b(matrix({{2, 1, 0}, {-4, 2, 1}, {0, 0, 1}}), {});
    EXPECT_EQ(dense(b.lower), (Dense{{1, 0, 0}, {2, 1, 0}, {0, 0, 1}}));
    EXPECT_EQ(dense(b.upper), (Dense{{1, 0, 0}, {-0.5, 1, 0}, {0.125, -0.25, 1}}));
    EXPECT_EQ(b.d, (Array<double>{0.5, 0.25, 1}));
    // The counts are 4 and 6 entries, 10 together, and no replaced pivot. The sizes in the
    // transcript are one higher, 5 and 7, as they give the next free place.
    EXPECT_EQ((Array<int>{b.ipar(139), b.ipar(140), b.ipar(135), b.ipar(43)}), (Array<int>{4, 6, 10, 0}));
    EXPECT_EQ(console.transcript(),
              " 2  Size of L^{-1}:  4  Size of U^{-1}:  4\n 3  Size of L^{-1}:  5  Size of U^{-1}:  7\n");
}

TEST(Bordering, DropsByThresholdByCountAndForFullLists) {
    ScriptedConsole console;
    // Without dropping, the last column of U^-1 is (-1, -5, -3, 1). A tolerance of 3 also removes
    // the -3, so an entry has to exceed it to stay. The limits by count keep the largest entries
    // and do not count the unit diagonal.
    const Matrix arrow = matrix({{1, 0, 0, 1}, {0, 1, 0, 5}, {0, 0, 1, 3}, {0, 0, 0, 1}});
    const std::pair<Options, std::vector<double>> cases[] = {
        {{.drop = 3}, {0, -5, 0, 1}},
        {{.drop = 0.5}, {-1, -5, -3, 1}},
        {{.drop = 4, .dropping = 1}, {0, -5, 0, 1}},  // 4 * 9 / 3^2
        {{.lfil = 2}, {0, -5, -3, 1}},
        {{.lfil = 1}, {0, -5, 0, 1}},
    };
    for (const auto& [options, last] : cases) EXPECT_EQ(dense(Bordered(arrow, options).upper)[3], last);

    const Matrix pair = matrix({{1, 0, 1}, {0, 1, 1}, {0, 0, 1}});  // the relative threshold is half the tolerance
    for (const int dropping : {1, 7}) EXPECT_EQ(Bordered(pair, {.drop = 1.5, .dropping = dropping}).ipar(140), 5);
    for (const int dropping : {0, 7}) EXPECT_EQ(Bordered(pair, {.drop = 1.5, .dropping = dropping}).ipar(140), 3);

    // No column has more than one entry above the diagonal, so the loss of the last -1 comes from
    // row 1, which already holds its two entries when column 4 arrives.
    const Matrix full_row = matrix({{1, 1, 1, 1}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}});
    EXPECT_EQ(transposed(dense(Bordered(full_row, {.lfil = 2}).upper))[0], (std::vector<double>{1, -1, -1, 0}));
}

// z_2 loses its -0.25, w_2 keeps its -2: the pivot is w_2^T A z_2, where the row product would give 4.
TEST(Bordering, ThePivotComesFromBothVectors) {
    ScriptedConsole console;
    // With w_2 = (-2, 1) and z_2 = (0, 1) the pivot is -2 * 0.25 + 1 * 4 = 3.5.
    EXPECT_EQ(Bordered(matrix({{1, 0.25}, {2, 4}}), {.lfil = 1, .drop = 0.5}).d(2), 1 / 3.5);
}

TEST(Bordering, ReplacesSmallPivotsEvenWithoutATolerance) {
    ScriptedConsole console;
    // The pivots are -0.125, 1 and 1 - 1 = 0. With the tolerance 0.5 the first and the last are
    // replaced by 0.25, stored as 4, and the first loses its sign. Without a tolerance the -0.125
    // stays and only the zero is replaced, by 2.2e-16.
    const Matrix m = matrix({{-0.125, 0, 0}, {0, 1, 1}, {0, 1, 1}});
    const Bordered floored(m, {.pivot_tolerance = 0.5}), bare(m, {});
    EXPECT_EQ(floored.d, (Array<double>{4, 1, 4}));
    EXPECT_EQ(floored.ipar(43), 2);
    EXPECT_EQ(bare.d, (Array<double>{-8, 1, 1 / 2.2e-16}));
    EXPECT_EQ(bare.ipar(43), 1);
}

TEST(Bordering, RefusesTooLittleRoomAndAnEmptyMatrix) {
    const auto report = [](const Matrix& m, Options options) {
        return fatal_report([&] { Bordered(m, options); });
    };
    EXPECT_NE(report(poisson_2d(2), {.extra_space = 0}).find("Info:  57"), std::string::npos);
    EXPECT_NE(report(poisson_2d(2), {.lfil = 0}).find("Info:  57"), std::string::npos);
    EXPECT_NE(report({0, {1}, {}, {}}, {}).find("Info:  61"), std::string::npos);
}

}  // namespace
}  // namespace torvenix::testing
