/*
 * Inverts sparse triangular factors with three routines that differ in how they limit the pattern,
 * and solves with incomplete factors level by level. The helper inverse hides the differences
 * between the routines: it prepares the diagonal, passes the limit in both forms and trims the
 * result. The tests compare with dense products, with rows worked out by hand and with the plain
 * sweeps of iluapp.
 */
#include "kx4/ainv/inverse_triangles.h"

#include "kx4/incomplete/ilu0.h"
#include "kx4/preconditioner/application.h"
#include "kx4/sparse/products.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

/// The inverse of an upper triangular matrix, by routine 1, 2 or 3; the limit is a tolerance or a level.
Matrix inverse(int routine, Matrix u, double limit, int space = 1000) {
    // The routines expect the reciprocal of the diagonal, and the diagonal must be the first entry
    // of its row. The matrix is passed by value, so the caller keeps the original.
    for (int i = 1; i <= u.n; ++i) u.a(u.ia(i)) = 1 / u.a(u.ia(i));
    Array<int> ipar(300, 0);
    Array<double> rpar(50, 0.0);
    ipar(102) = -1;
    ipar(251) = space;
    // The same limit is stored twice, here cut to an integer as a level and below as a tolerance,
    // so the caller need not know which one a routine reads.
    ipar(255) = static_cast<int>(limit);
    rpar(34) = limit;
    Matrix x{u.n, Array<int>(u.n + 1), Array<int>(space), Array<double>(space)};
    if (routine == 3) invltr3(u.n, u.ia, u.ja, u.a, x.ia, x.ja, x.a, ipar);
    else (routine == 1 ? invltr1 : invltr2)(u.n, u.ia, u.ja, u.a, x.ia, x.ja, x.a, ipar, rpar);
    EXPECT_EQ(ipar(138), x.ia(u.n + 1) - 1);
    // Cuts off the unused places, so the indices end with the last row.
    x.ja.resize(ipar(138));
    return x;
}

TEST(InverseTriangles, AreExactAndSortedWithoutDropping) {
    ScriptedConsole console;
    Matrix u = upper_triangle(random_matrix(30, 5, 2));
    for (int i = 1; i <= u.n; ++i) {
        // Starts one place behind the diagonal, which has to remain first. The other entries then
        // descend, so the sorted rows checked below cannot simply be inherited from the input.
        std::reverse(u.ja.begin() + u.ia(i), u.ja.begin() + u.ia(i + 1) - 1);
        std::reverse(u.a.begin() + u.ia(i), u.a.begin() + u.ia(i + 1) - 1);
    }
    for (const int routine : {1, 2, 3}) {
        // A level as large as the order restricts nothing, just as a tolerance of 0 does for the
        // other two.
        const Matrix x = inverse(routine, u, routine == 3 ? u.n : 0);
        EXPECT_LT(largest_difference(product(dense(u), dense(x)), identity(u.n)), 1e-14);
        for (int i = 1; i <= u.n; ++i)
            EXPECT_TRUE(std::ranges::is_sorted(x.ja.part(x.ia(i), x.ia(i + 1) - x.ia(i))));
    }
}

TEST(InverseTriangles, OfBothFactorsApplyTheInverse) {
    ScriptedConsole console;
    // L = (1, 0; 2, 1) is given by its columns, so its inverse is applied with the transposed
    // product, and before that of U. The product L U is (2, 1; 4, 6), the matrix in the check.
    const Matrix l_by_columns = matrix({{1, 2}, {0, 1}}), u = matrix({{2, 1}, {0, 4}});
    const Matrix first = inverse(1, l_by_columns, 0), second = inverse(1, u, 0);
    const Dense m = dense(2, [&](creals r, reals z) {
        Array<double> t(2);
        csrtmvq(2, first.ia, first.ja, first.a, r, t);
        csrmvy(2, second.ia, second.ja, second.a, t, z);
    });
    EXPECT_EQ(product(m, {{2, 1}, {4, 6}}), identity(2));
}

TEST(InverseTriangles, EachLimitsThePatternInItsOwnWay) {
    ScriptedConsole console;
    // The exact first row is (1, 0.25, 2, 2). Routine 1 lets the 0.25 pass on 0.25 * 8 = 2 before
    // it is dropped, routine 2 drops it first and loses all that follows. By levels, 0 keeps the
    // pattern of U and 1 adds the third entry.
    const Matrix chain = matrix({{1, -0.25, 0, 0}, {0, 1, -8, 0}, {0, 0, 1, -1}, {0, 0, 0, 1}});
    // The last entry builds up as 1 - 0.75 + 2 = 2.25. Routine 2 drops the intermediate 0.25 and
    // ends with 2.
    const Matrix cancelling = matrix({{1, -1, -1, -1}, {0, 1, 0, 0.75}, {0, 0, 1, -2}, {0, 0, 0, 1}});
    // Row 5 is updated from row 3, of level 1, before row 4, of level 0, brings it in.
    const Matrix late =
        matrix({{1, -1, 0, -1, 0}, {0, 1, -1, 0, 0}, {0, 0, 1, 0, -2}, {0, 0, 0, 1, -1}, {0, 0, 0, 0, 1}});
    const struct {
        int routine;
        const Matrix& u;
        double limit;
        std::vector<double> first_row;
    } cases[] = {{1, chain, 0.25, {1, 0, 2, 2}},      {2, chain, 0.25, {1, 0, 0, 0}},
                 {1, chain, 9, {1, 0, 0, 0}},         {3, chain, 0, {1, 0.25, 0, 0}},
                 {3, chain, 1, {1, 0.25, 2, 0}},      {1, cancelling, 0.25, {1, 1, 1, 2.25}},
                 {2, cancelling, 0.25, {1, 1, 1, 2}}, {3, late, 1, {1, 1, 1, 1, 3}}};
    for (const auto& c : cases) EXPECT_EQ(dense(inverse(c.routine, c.u, c.limit))[0], c.first_row) << &c - cases;
}

TEST(InverseTriangles, ReportEveryColumnAndNeedMoreSpaceThanTheyShow) {
    // The inverse has 3 entries, yet 5 places are needed and 4 lead to the fatal report. The
    // printed numbers are one above the count of entries so far.
    const Matrix u = matrix({{2, 1}, {0, 4}});
    for (const int routine : {1, 2, 3}) {
        ScriptedConsole console;
        EXPECT_EQ(dense(inverse(routine, u, 0, 5)), (Dense{{0.5, -0.125}, {0, 0.25}}));
        EXPECT_EQ(console.transcript(), " 1    size of L^{-1} fill  3\n 2    size of L^{-1} fill  4\n");
        EXPECT_NE(fatal_report([&] { inverse(routine, u, 0, 4); }).find("Info:  51"), std::string::npos);
    }
    const Matrix chain = matrix({{1, 1, 0}, {0, 1, 1}, {0, 0, 1}});
    // With room for 3 the routine has to stop within the first row, before it reports any
    // progress.
    EXPECT_EQ(fatal_report([&] { inverse(3, chain, 1, 3); }).find("size of L"), std::string::npos);
}

TEST(LevelSweeps, FollowTheWavefrontsAndEqualThePlainSweeps) {
    for (const Matrix& m : {convection_2d(3), random_matrix(40, 3, 9)}) {
        const int n = m.n;
        Array<int> ia, idiag, ja, frows(n), fptr(n + 1), brows(n), bptr(n + 1);
        Array<double> a, x(n), y(n), plain(n);
        int modifications = 0, size, size_l, nforward, nbackward;
        ilu0(n, m.ia, m.ja, m.a, ia, idiag, ja, a, 0, modifications, size, size_l);
        lulevs(n, ia, idiag, ja, nforward, frows, fptr, nbackward, brows, bptr);
        if (n == 9) {
            // On the 3 by 3 grid an unknown waits for its left and lower neighbours, so the levels
            // are the diagonals 1 | 2 4 | 3 5 7 | 6 8 | 9, and the pointers mark their first
            // places.
            EXPECT_EQ(frows, (Array<int>{1, 2, 4, 3, 5, 7, 6, 8, 9}));
            EXPECT_EQ(Array<int>(fptr.part(1, nforward + 1)), (Array<int>{1, 2, 4, 7, 9, 10}));
            EXPECT_EQ(brows, frows);
        }
        for (int i = 1; i <= n; ++i) x(i) = i % 3 - 0.5;
        for (const int job : {0, 1, -1}) {
            lusollv(n, ia, ja, a, idiag, nforward, frows, fptr, nbackward, brows, bptr, x, y, job);
            iluapp(n, ia, ja, a, idiag, x, plain, job);
            // For job 1 the plain routine needs a second call, with job 2, that works in place on
            // the first result.
            if (job == 1) iluapp(n, ia, ja, a, idiag, plain, plain, 2);
            for (int i = 1; i <= n; ++i) EXPECT_NEAR(y(i), plain(i), 1e-14) << "job " << job;
        }
    }
}

}  // namespace
}  // namespace torvenix::testing
