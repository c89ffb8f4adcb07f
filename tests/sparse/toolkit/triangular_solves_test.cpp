/*
 * Checks the triangular solves by multiplying a known solution with a triangle and asking each
 * solve to recover it. Triangle prepares one half of a matrix in the layouts the solves read, and
 * a table pairs each solve with its half, its kind of diagonal and a call that picks the right
 * layout. One loop then runs the whole table, first into a separate result and then in place. A
 * last test passes systems of size 0.
 */
#include "kx4/sparse/toolkit/triangular_solves.h"

#include <cmath>
#include <functional>

#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/toolkit/statistics.h"
#include "kx4/sparse/toolkit/triangular_formats.h"
#include "tests/sparse/toolkit/matrices.h"

namespace torvenix {
namespace {

using namespace testing;

/// One triangle of a matrix in all the ways in which the solves read it.
struct Triangle {
    int n;
    Matrix rows, columns;                         // without the diagonal
    Matrix with_diagonal, columns_with_diagonal;  // modified rows and columns, diagonal inverted
    Matrix unit, full;                            // what the factors stand for

    // The order matters: full comes first, the modified forms are made from it and its transpose,
    // and rows and columns are then cut from those. Until then rows and columns hold only room.
    Triangle(const Matrix& m, bool lower) : n(m.n) {
        full = rows = columns = room_for(m);
        (lower ? lopart : uppart)(n, m.a, m.ja, m.ia, full.a, full.ja, full.ia);
        // Solves for a unit diagonal are given no diagonal and take it as 1, so their right-hand
        // side has to come from a matrix with ones there.
        unit = full;
        for (int i = 1; i <= n; ++i)
            for (int k = unit.ia(i); k < unit.ia(i + 1); ++k)
                if (unit.ja(k) == i) unit.a(k) = 1;

        with_diagonal = modified(full);
        // The rows of the transpose are the columns of full, which is the form the column solves
        // read.
        Matrix t = room_for(m);
        csrtcs(n, 1, 1, full.a, full.ja, full.ia, t.a, t.ja, t.ia);
        columns_with_diagonal = modified(t);
        rows = apart(with_diagonal);
        columns = apart(columns_with_diagonal);
    }
    Matrix modified(const Matrix& m) const {
        Matrix out = room(n, m.ja.size() + n + 1);
        cnr2msr(n, m.a, m.ja, m.ia, out.a, out.ja);
        // The first n places hold the diagonal. The solves expect its inverse, so each diagonal
        // entry must be present and nonzero.
        for (int i = 1; i <= n; ++i) out.a(i) = 1 / out.a(i);
        return out;
    }
    Matrix apart(const Matrix& m) const {  // the pointers of modified rows are pointers into the same arrays
        // The first n + 1 places of ja are the row pointers, and they lead past the diagonal to
        // the other entries. Sharing ja and a therefore yields ordinary rows in which the diagonal
        // is never reached.
        return {n, Array<int>(m.ja.part(1, n + 1)), m.ja, m.a};
    }
};

TEST(TriangularSolves, AllSolveTheirSystem) {
    struct Solve {
        const char* name;
        bool lower, unit;
        std::function<void(const Triangle& t, reals x, creals y)> run;
    };
    const Solve solves[] = {
        {"trlur", true, true, [](auto& t, reals x, creals y) { trlur(t.n, x, y, t.rows.a, t.rows.ja, t.rows.ia); }},
        {"trluc", true, true,
         [](auto& t, reals x, creals y) { trluc(t.n, x, y, t.columns.a, t.columns.ja, t.columns.ia); }},
        {"trldr", true, false,
         [](auto& t, reals x, creals y) { trldr(t.n, x, y, t.with_diagonal.a, t.with_diagonal.ja); }},
        {"trldc", true, false,
         [](auto& t, reals x, creals y) {
             trldc(t.n, x, y, t.columns_with_diagonal.a, t.columns_with_diagonal.ja);
         }},
        {"trldv", true, false,
         [](auto& t, reals x, creals y) {
             // A row depends only on rows of earlier levels. list holds the rows level by level
             // and first the start of each level, with one place more for the end; there can be up
             // to n levels.
             Array<int> list(t.n), first(t.n + 1), level(t.n);
             int levels;
             lvlsch(t.n, t.rows.ja, t.rows.ia, levels, list, first, level);
             // With n levels each would hold a single row, and the schedule would be no different
             // from plain forward order.
             EXPECT_LT(levels, t.n);
             trldv(t.n, x, y, t.with_diagonal.a, t.with_diagonal.ja, levels, list, first);
         }},
        {"truur", false, true,
         [](auto& t, reals x, creals y) { truur(t.n, x, y, t.rows.a, t.rows.ja, t.rows.ia); }},
        {"truuc", false, true,
         [](auto& t, reals x, creals y) { truuc(t.n, x, y, t.columns.a, t.columns.ja, t.columns.ia); }},
        {"trudr", false, false,
         [](auto& t, reals x, creals y) { trudr(t.n, x, y, t.with_diagonal.a, t.with_diagonal.ja); }},
        {"trudc", false, false,
         [](auto& t, reals x, creals y) {
             trudc(t.n, x, y, t.columns_with_diagonal.a, t.columns_with_diagonal.ja);
         }},
    };
    const Matrix m = poisson_2d(6);
    const Triangle lower(m, true), upper(m, false);
    Array<double> solution(m.n), x(m.n);
    // The values run through 2, 3, 4, 5, 1 and are never 0, so the relative tolerance below is
    // never 0 either.
    for (int i = 1; i <= m.n; ++i) solution(i) = 1 + i % 5;
    for (const Solve& solve : solves) {
        SCOPED_TRACE(solve.name);
        const Triangle& t = solve.lower ? lower : upper;
        // The right-hand side must use the diagonal that the solve assumes: ones, or the real one.
        const Array<double> y = times(solve.unit ? t.unit : t.full, solution);
        solve.run(t, x, y);
        for (int i = 1; i <= m.n; ++i) EXPECT_NEAR(x(i), solution(i), 1e-12 * std::abs(solution(i)));
        // Result and right-hand side are now the same array, so a solve must read y(i) before it
        // writes x(i). The arithmetic is the same, hence the exact comparison.
        Array<double> in_place = y;
        solve.run(t, in_place, in_place);
        EXPECT_EQ(in_place, x);
    }
}

TEST(TriangularSolves, LeaveAnEmptySystemAlone) {
    // An empty system still has its one closing pointer. For trldr and trudr it stands in the
    // index array, where modified rows keep their pointers.
    const Array<int> pointers{1};
    trlur(0, {}, {}, {}, {}, pointers);
    truur(0, {}, {}, {}, {}, pointers);
    trldr(0, {}, {}, {}, pointers);
    trudr(0, {}, {}, {}, pointers);
}

}  // namespace
}  // namespace torvenix
