/*
 * Reorders and scales small sparse matrices and compares the outcome with dense or hand-worked
 * results. The permutation tests check the moved rows and columns of rough_matrix() against
 * moved(), which does the same on a dense copy, or against literal arrays. The scaling tests
 * measure the scaled matrices again or compare the factors themselves. Sparse indices and pointers
 * count from 1, those of Dense from 0.
 */
#include "kx4/sparse/toolkit/permutations.h"

#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/toolkit/scalings.h"
#include "tests/sparse/toolkit/matrices.h"

namespace torvenix {
namespace {

using namespace testing;

// p(i) is the new place of old index i, so old row 1 becomes row 2. none is the identity, which
// lets moved() permute one side alone.
const Array<int> p{2, 3, 1, 5, 4}, q{5, 1, 4, 2, 3}, none{1, 2, 3, 4, 5};

/// Entry (i, j) at (rows(i), columns(j)).
Dense moved(const Dense& m, const Array<int>& rows, const Array<int>& columns) {
    Dense result = m;
    for (int i = 1; i <= 5; ++i)
        for (int j = 1; j <= 5; ++j) result[rows(i) - 1][columns(j) - 1] = m[i - 1][j - 1];
    return result;
}

TEST(ToolkitPermutations, MoveOldIndicesToTheirNewPlaces) {
    const Matrix m = rough_matrix();
    const Dense full = dense(m);
    Matrix out = room_for(m);
    rowprm(5, m.a, m.ja, m.ia, out.a, out.ja, out.ia, p, 1);
    EXPECT_EQ(dense(out), moved(full, p, none));
    colprm(5, m.a, m.ja, m.ia, out.a, out.ja, out.ia, p, 1);
    EXPECT_EQ(dense(out), moved(full, none, p));
    // Job 1 ignores q and moves the columns by p too; job 3 moves them by q.
    rcperm(5, m.a, m.ja, m.ia, out.a, out.ja, out.ia, p, q, 1);
    EXPECT_EQ(dense(out), moved(full, p, p));
    rcperm(5, m.a, m.ja, m.ia, out.a, out.ja, out.ia, p, q, 3);
    EXPECT_EQ(dense(out), moved(full, p, q));

    const Matrix with_values = out;
    // These jobs move the pattern alone: no values are passed and the -5 has to stay. The pointers
    // match those of job 3 because they depend on the row permutation only, which is p each time.
    for (const int job : {4, -1}) {
        out.a.fill(-5);
        rcperm(5, {}, m.ja, m.ia, {}, out.ja, out.ia, p, job == 4 ? q : p, job);
        EXPECT_EQ(out.ia, with_values.ia);
        EXPECT_EQ(out.a(1), -5);
    }
}

TEST(ToolkitPermutations, MoveTheDiagonalOfModifiedRowsInAnyCase) {
    const Matrix m = rough_matrix();
    const std::int64_t size = m.ja.size() + 6;
    Matrix modified = room(5, size), out = room(5, size), back = room(5, size);
    cnr2msr(5, m.a, m.ja, m.ia, modified.a, modified.ja);
    msrprm(5, modified.a, modified.ja, out.a, out.ja, p, 1);
    msr2cnr(5, out.a, out.ja, back.a, back.ja, back.ia);
    EXPECT_EQ(dense(back), moved(dense(m), p, p));
    out.a.fill(-5);
    msrprm(5, modified.a, modified.ja, out.a, out.ja, p, 2);
    // The diagonal is stored by position, so it moves even when job 2 leaves the other values out:
    // 11 goes to place p(1) = 2. Place 7, n + 2, is the first one off the diagonal.
    EXPECT_EQ(out.a(p(1)), 11);
    EXPECT_EQ(out.a(7), -5);
}

TEST(ToolkitPermutations, TakeRowsInTheirNewOrder) {
    const Matrix m = rough_matrix();
    Matrix out = room(5, 20);
    out.ia.fill(-5);
    // The list picks the old row for each new one, while p renames the columns. New rows 2 to 4
    // are old rows 5, 3 and 2 with 3, 0 and 3 entries, so the pointers run 11, 14, 14, 17. Columns
    // 5, 1, 4 of old row 5 become 4, 2, 5.
    prmrows2(2, 4, m.a, m.ja, m.ia, out.a, out.ja, out.ia, p, Array<int>{1, 5, 3, 2}, 2, 11, 1);
    EXPECT_EQ(out.ia, (Array<int>{-5, 11, 14, 14, 17, -5}));
    EXPECT_EQ(Array<int>(out.ja.part(11, 6)), (Array<int>{4, 2, 5, 1, 4, 3}));
    EXPECT_EQ(Array<double>(out.a.part(11, 6)), (Array<double>{55, 51, 54, 23, 25, 22}));
    rowsel(2, 3, m.a, m.ja, m.ia, out.a, out.ja, out.ia, Array<int>{1, 5, 4}, 1);
    EXPECT_EQ(Array<int>(out.ia.part(1, 3)), (Array<int>{1, 4, 5}));
    EXPECT_EQ(Array<double>(out.a.part(1, 4)), (Array<double>{55, 51, 54, 42}));
}

TEST(ToolkitScalings, GiveRowsAndColumnsOfNormOne) {
    const Matrix m = random_matrix(30, 3, 31);
    for (const int norm : {0, 1, 2}) {
        Matrix rows = room_for(m), columns = m;
        Array<double> factor(30), norms(30);
        int error = 7;
        rownsc(30, 1, norm, m.a, m.ja, m.ia, factor, rows.a, rows.ja, rows.ia, error);
        EXPECT_EQ(error, 0);
        EXPECT_EQ(rows.ja, m.ja);
        rownrm(30, norm, rows.a, rows.ja, rows.ia, norms);
        for (const double one : norms) EXPECT_NEAR(one, 1, 1e-14);
        colnsc(30, 0, norm, columns.a, columns.ja, columns.ia, factor, columns.a, {}, {}, error);  // in place
        EXPECT_EQ(error, 0);
        colnrm(30, norm, columns.a, columns.ja, columns.ia, norms);
        for (const double one : norms) EXPECT_NEAR(one, 1, 1e-14);
    }
}

TEST(ToolkitScalings, TakeMoreColumnsThanRowsAndFewer) {
    // The same three values serve as one row with entries in columns 1, 3 and 4, and as four rows
    // of one column with row 2 empty.
    const Array<int> pointers{1, 4}, columns{1, 3, 4}, by_rows{1, 2, 2, 3, 4}, ones{1, 1, 1};
    const Array<double> a{3, -4, 2};
    Array<double> norms(4, 7.0), narrow(1, 7.0), b(3);
    colnrm(1, 2, a, columns, pointers, norms);
    EXPECT_EQ(norms, (Array<double>{3, 0, 4, 2}));
    colnrm(4, 1, a, ones, by_rows, narrow);
    EXPECT_EQ(narrow(1), 9);

    int error;
    // Column 2 has no entry, so its norm is 0 and error names it. In the next call the entries
    // reach only column 3, and the spare fourth place in norms causes no error.
    colnsc(1, 0, 1, a, columns, pointers, norms, b, {}, {}, error);
    EXPECT_EQ(error, 2);
    colnsc(1, 0, 1, a, Array<int>{3, 2, 1}, pointers, norms, b, {}, {}, error);
    EXPECT_EQ(error, 0);
    EXPECT_EQ(b, (Array<double>{1, -1, 1}));
    colnsc(4, 0, 0, a, ones, by_rows, narrow, b, {}, {}, error);
    EXPECT_EQ(error, 0);
    EXPECT_EQ(b, (Array<double>{0.75, -1, 0.5}));
}

TEST(ToolkitScalings, StopAtANullRow) {
    const Matrix m{3, {1, 3, 3, 4}, {1, 2, 3}, {3, -4, 2}};
    Array<double> factor(3), b(3, -5.0);
    int error;
    rownsc(3, 0, 3, m.a, m.ja, m.ia, factor, b, {}, {}, error);
    EXPECT_EQ(error, 2);
    // Norm 3 is a sum of squares without the root. All norms are formed before any is inverted:
    // row 1 gives 1 / 25 = 0.04, row 2 stops the work with 0, and row 3 still holds its plain 4.
    EXPECT_EQ(factor, (Array<double>{0.04, 0, 4}));
    EXPECT_EQ(b(1), -5);

    // Row 1 has no diagonal entry, row 2 nothing at all: neither takes the diagonal of another.
    const Matrix holes{3, {1, 2, 2, 4}, {2, 1, 3}, {7, -6, 2}};
    rmxdg(3, holes.a, holes.ja, holes.ia, factor);
    // Row 3 gives its largest magnitude times that of its diagonal entry: 6 * 2 = 12.
    EXPECT_EQ(factor, (Array<double>{0, 0, 12}));
    Array<double> a = holes.a;
    // The factors become reciprocals, with 1 in place of a zero, so only row 3 changes: -6 / 12
    // and 2 / 12.
    dgscl(3, a, holes.ja, holes.ia, factor, 1);
    EXPECT_EQ(factor, (Array<double>{1, 1, 1.0 / 12}));
    EXPECT_EQ(a, (Array<double>{7, -0.5, 2.0 / 12}));
}

}  // namespace
}  // namespace torvenix
