/*
 * Computes sparse approximate inverses whose pattern grows column by column, and checks both the
 * values and the places chosen. spai_of prepares the matrix by columns as well as by rows, calls
 * spai and keeps the count of unsatisfied columns next to the result. The result arrives by rows,
 * so tests that look at single columns turn it round with by_columns first. Small matrices with
 * known scores pin down which place is added, and further tests cover step limits, singular input,
 * the partial sort psortas and the printed text.
 */
#include "kx4/inverse/adaptive_pattern.h"

#include "tests/inverse/inverses.h"

namespace torvenix::testing {
namespace {

struct Inverse {
    Matrix by_rows;
    int unsatisfied = -1;
    Matrix by_columns() const { return other_way(by_rows); }
};
Inverse spai_of(const Matrix& m, double eps, int maxinc, int maxstep, int level = 0) {
    const Matrix columns = other_way(m);
    Inverse result;
    Matrix& rows = result.by_rows;
    rows.n = m.n;
    // spai takes the values by columns and, from the row form, just the pattern.
    result.unsatisfied = spai(level, m.n, columns.ia, columns.ja, columns.a, m.ia, m.ja, rows.ia, rows.ja, rows.a,
                              eps, maxinc, maxstep);
    return result;
}

TEST(AdaptivePattern, ColumnsReachTheirToleranceOrAreCounted) {
    for (const Matrix& m : {poisson_2d(7), convection_2d(7), random_matrix(60, 3, 1)})
        for (const double eps : {0.4, 0.1, 0.01})
            for (const int maxstep : {1, 3, 8}) {
                SCOPED_TRACE(::testing::Message() << "order " << m.n << " eps " << eps << " steps " << maxstep);
                const Inverse inverse = spai_of(m, eps, 3, maxstep);
                const Matrix columns = inverse.by_columns();
                expect_best_on_pattern(dense(m), columns);
                const Dense r = defect(dense(m), dense(inverse.by_rows));
                int above = 0;
                for (int j = 1; j <= m.n; ++j) {
                    // A column counts when its residual norm is above eps; equality satisfies it.
                    // The norm is recomputed here from the dense product, independently of what
                    // spai saw.
                    above += column_norm(r, j - 1) > eps;
                    // The first step has the diagonal place alone, and each later one adds at most
                    // maxinc = 3: 1 entry for one step, 7 for three, 22 for eight.
                    EXPECT_LE(columns.ia(j + 1) - columns.ia(j), 1 + 3 * (maxstep - 1));
                }
                EXPECT_EQ(inverse.unsatisfied, above);
            }
}

TEST(AdaptivePattern, GrowsToTheInverse) {
    const Matrix m = random_matrix(15, 3, 4);
    const Inverse inverse = spai_of(m, 1e-13, 4, 100);
    EXPECT_EQ(inverse.unsatisfied, 0);
    const Dense r = defect(dense(m), dense(inverse.by_rows));
    // The bound is twice the tolerance, since this product rounds differently from the residual
    // inside spai.
    for (int j = 0; j < m.n; ++j) EXPECT_LT(column_norm(r, j), 2e-13);
}

// The second column alone would gain less than rounding shows; with the first it gives the inverse.
TEST(AdaptivePattern, GrowsWhereNoSinglePlaceSeemsToHelp) {
    // For column 1 of the inverse, the diagonal place leaves a residual of about (1, -2e-9). Its
    // product with column 2 of A is 1 - 4 = -3, so the squared norm would fall by 9 / 4e18, far
    // below the rounding of 1. Both columns together solve the system.
    const Matrix m = matrix({{2, 1}, {1e9, 2e9}});
    const Dense r = defect(dense(m), dense(spai_of(m, 1e-3, 1, 5).by_rows));
    for (int j = 0; j < m.n; ++j) EXPECT_LT(column_norm(r, j), 1e-3);
}

TEST(AdaptivePattern, TakesTheMostUsefulPlaceFirst) {
    // Column 1 leaves a residual in rows 2 and 3; column 3 of A removes more of it than column 2.
    const Matrix m = matrix({{4, 0, 0}, {1, 9, 0}, {2, 0, 9}});
    // The first fit is 4/21 and leaves (5, -4, -8)/21. Column 3 of A takes 64/441 off the squared
    // norm, column 2 takes 16/441. Two steps of one place each give two entries, hence ia(2) = 3.
    const Matrix columns = spai_of(m, 0, 1, 2).by_columns();
    EXPECT_EQ(columns.ja.part(columns.ia(1), columns.ia(2) - columns.ia(1))(2), 3);
    EXPECT_EQ(columns.ia(2), 3);
    // The residual of column 1 means nothing to column 2. It would speak for column 3 of A.
    const Matrix second =
        spai_of(matrix({{1, 0, -9, 0}, {0, 4, 0, 0}, {0, 1, 9, 0}, {1, 2, 0, 9}}), 0, 1, 2).by_columns();
    // Here the residual is (0, 5, -4, -8)/21, and column 4 of A gains 64/441 against 32/441 for
    // column 1 and 8/441 for column 3. A first component of 0.5 left over from column 1 would
    // raise column 3 to about 0.24 and make it win.
    EXPECT_EQ(second.ja(second.ia(2) + 1), 4);
    // Equal scores: all stay, though their mean may be rounded below them.
    Dense star(12, std::vector<double>(12));
    for (int i = 0; i < 12; ++i) {
        star[i][i] = 3;
        // This comes after the diagonal assignment, so the corner ends up as 0.1 and column 1 is
        // constant.
        star[i][0] = 0.1;
    }
    Matrix s{12, {1}, {}, {}};
    for (const auto& row : star) {
        for (int j = 0; j < 12; ++j)
            if (row[j] != 0) {
                s.ja.append(j + 1);
                s.a.append(row[j]);
            }
        s.ia.append(static_cast<int>(s.ja.size()) + 1);
    }
    // Column 1 of the inverse needs 11 more places, and the second step is the last one. Losing
    // any of them to a rounded mean would leave the column unsatisfied.
    EXPECT_EQ(spai_of(s, 1e-12, 20, 2).unsatisfied, 0);
}

TEST(AdaptivePattern, Limits) {
    const Matrix diagonal = matrix({{2, 0}, {0, 4}});
    const Inverse exact = spai_of(diagonal, 0, 5, 5);
    EXPECT_EQ(dense(exact.by_rows), (Dense{{0.5, 0}, {0, 0.25}}));
    EXPECT_EQ(exact.unsatisfied, 0);

    const Inverse none = spai_of(poisson_2d(3), 0, 0, 0);
    EXPECT_EQ(none.by_rows.ia(10), 1);
    // Without a single step the inverse is empty, yet no column is counted. With steps but no
    // increment, as below, the diagonal stays and all 9 columns are counted.
    EXPECT_EQ(none.unsatisfied, 0);
    const Inverse no_growth = spai_of(poisson_2d(3), 0, 0, 4);
    EXPECT_EQ(no_growth.by_rows.ia(10), 10);
    EXPECT_EQ(no_growth.unsatisfied, 9);

    const Inverse swap = spai_of(matrix({{0, 1}, {2, 0}}), 0.1, 1, 1);  // nothing to be had in place k
    EXPECT_EQ(dense(swap.by_rows), (Dense{{0, 0}, {0, 0}}));
    // Both diagonal places are stored although their value is 0.
    EXPECT_EQ(swap.by_rows.ia(3), 3);
    EXPECT_EQ(dense(spai_of(matrix({{0, 1}, {2, 0}}), 0.1, 1, 2).by_rows), (Dense{{0, 0.5}, {1, 0}}));
}

// A place whose column of A depends on those in use is left out; the others are as good as ever.
TEST(AdaptivePattern, SingularMatrices) {
    struct {
        Matrix m;
        int size;
    } const cases[] = {
        {matrix({{1, 1}, {1, 1}}), 2},  // the other column is no help
        {matrix({{1, 0, 0}, {1, 1, 1}, {0, 0, 0}}), 5},
        {matrix({{1, 1, 1, 0}, {2, 3, 3, 0}, {0, 4, 4, 1}, {5, 1, 1, 1}}), 12},
        {Matrix{.n = 1, .ia = {1, 2}, .ja = {1}, .a = {0}}, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(::testing::Message() << "order " << c.m.n);
        const Inverse inverse = spai_of(c.m, 1e-12, 5, 5);
        const Matrix columns = inverse.by_columns();
        // In the matrix of ones, column 1 stops at the value 0.5 with residual (0.5, -0.5). The
        // other column is orthogonal to that, so a norm of 0.71 remains, far above the tolerance,
        // and the column is still not counted below.
        expect_best_on_pattern(dense(c.m), columns);
        EXPECT_EQ(inverse.unsatisfied, 0);  // no column reaches the last step
        EXPECT_EQ(columns.ia(c.m.n + 1) - 1, c.size);
    }
}

TEST(AdaptivePattern, SelectsTheExtremesInOrder) {
    struct {
        int m;
        const char* code;
        Array<int> companion;
    } const cases[] = {{2, "AS", {2, 4, 3, 1, 5}},
                       {3, "DS", {3, 5, 1, 4, 2}},
                       {0, "AS", {1, 2, 3, 4, 5}},
                       {6, "AS", {1, 2, 3, 4, 5}},
                       {2, "as", {1, 2, 3, 4, 5}}};
    for (const auto& c : cases) {
        Array<double> values{3, 1, 7, 1, 7};
        Array<int> companion{1, 2, 3, 4, 5};
        // Chosen values are swapped to the front, so the rest loses its order. For two ascending,
        // 3 1 7 1 7 swaps places 1 and 2, then 2 and 4, giving 2 4 3 1 5. A count of 0 or above 5,
        // or a code in lower case, changes nothing.
        psortas(5, values, companion, c.m, c.code);
        EXPECT_EQ(companion, c.companion) << c.m << c.code;
    }
}

TEST(AdaptivePattern, Prints) {
    ScriptedConsole console;
    pspaiin(0, 0, 12, 10, 0.5, 3, 4);
    // Either a first argument of 0 or a second of -1 is enough to silence the output.
    pspaiin(1, -1, 12, 10, 0.5, 3, 4);
    EXPECT_EQ(console.transcript(), "");
    pspaiin(1, 0, 12, 10, 0.5, 3, 4);
    pspaiout(1, 0, 11, 2, 100, 10, 7);
    EXPECT_EQ(console.transcript(),
              "\n  ** SPAI preconditioner a la Grote-Huckle **\n  Input matrix format: 12\n"
              "  Initial size of preconditioner data structures: 10\n  Maximum increment size:  3\n"
              "  Maximum number of inner steps:  4\n  Tolerance to be satisfied by columns:  0.5\n"
              "\n  ** SPAI preconditioner a la Grote-Huckle output **\n  Preconditioner format: 11\n"
              "  Preconditioner class: 2\n  Output size of preconditioner data structures: 10\n"
              "  Number of columns with unsatisfied condition:  7\n  Preconditioner size: 100\n");
}

}  // namespace
}  // namespace torvenix::testing
