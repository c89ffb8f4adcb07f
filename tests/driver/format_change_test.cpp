/*
 * Converts compressed-row matrices to the three jagged diagonal forms and checks both the stored
 * arrays and the products computed from them. The builders are first tested directly on a small
 * matrix, then through mfchng and pfchng, which replace the arrays inside a record and change its
 * format code. Forms whose rows are summed in the original order must match to the bit, the others
 * within a tolerance.
 */
#include "kx4/driver/format_change.h"

#include "kx4/common/session.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/products.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

matrec record(const Matrix& m) {
    matrec r;
    r.mstfmt = 11;
    r.mrowp = m.ia;
    r.mcoli = m.ja;
    r.mvals = m.a;
    return r;
}

/// The run report goes to the screen while it lives.
struct ReportOnScreen {
    // A run report would be missing without this, and the destructor turns it off again for the
    // tests that share the session.
    ReportOnScreen() { session().levels.outunit = 0; }
    ~ReportOnScreen() { session().levels.outunit = -1; }
    ScriptedConsole console;
};

const Matrix small = matrix({{1, 2, 0, 3}, {0, 4, 0, 0}, {5, 6, 7, 0}, {0, 8, 0, 9}});

TEST(JaggedForms, StoreTheRowsByDecreasingLength) {
    int diagonals;
    Array<int> ptr(5), ind(9), order(4);
    Array<double> val(9);
    jadbld(4, small.ia, small.ja, small.a, diagonals, ptr, ind, val, order);
    EXPECT_EQ(diagonals, 3);
    EXPECT_EQ(order, (Array<int>{1, 3, 4, 2}));
    // The rows have lengths 3, 1, 3, 2, so the order is 1, 3, 4, 2. The first jagged diagonal
    // takes one entry from each of the four rows, the second from three, the third from two:
    // starts 1, 5, 8 and the end 10. Only these four pointers are compared, as the array is longer
    // than needed.
    EXPECT_EQ(Array<int>(cints(ptr).part(1, 4)), (Array<int>{1, 5, 8, 10}));
    EXPECT_EQ(ind, (Array<int>{1, 1, 2, 2, 2, 2, 4, 4, 3}));
    EXPECT_EQ(val, (Array<double>{1, 5, 8, 4, 2, 6, 9, 3, 7}));

    mjabld(4, small.ia, small.ja, small.a, diagonals, ptr, ind, val, order);
    EXPECT_EQ(val, (Array<double>{1, 7, 9, 4, 2, 5, 8, 3, 6})) << "the diagonal first";
    // The column of a diagonal entry is known from its row, which frees the first four places for
    // the row lengths 3, 3, 2, 1.
    EXPECT_EQ(ind, (Array<int>{3, 3, 2, 1, 2, 1, 2, 4, 2})) << "row lengths beside it";
}

TEST(JaggedForms, SplitIntoRowBlocksOfEqualWeight) {
    const Matrix m = poisson_2d(4);
    matrec r = record(m);
    mfchng(m.n, 17, r);
    // Rows are counted in order of decreasing length: 4 rows of 5 entries, 8 of 4 and 4 of 3. The
    // first 7 hold 20 + 12 = 32. Block one has 5 jagged diagonals and block two 4, hence the
    // pointers 1, 6, 10.
    EXPECT_EQ(r.mnrb, 2);
    // the first 7 rows hold half of the 64 entries
    EXPECT_EQ(Array<int>(cints(r.mjrbr).part(1, 3)), (Array<int>{1, 8, 17}));
    EXPECT_EQ(Array<int>(cints(r.mjrbp).part(1, 3)), (Array<int>{1, 6, 10}));
}

TEST(JaggedForms, RefuseTooFewPointers) {
    int diagonals, blocks = 2;
    Array<int> ptr(5), ind(9), order(4), bp(5), rb(5), ijp(9), ja(9);
    Array<double> val(9), a(9);
    mjabld(4, small.ia, small.ja, small.a, diagonals, ptr, ind, val, order);
    const std::string report = fatal_report(
        [&] { mja2pmj(4, diagonals, ptr, ind, val, blocks, bp, rb, ijp, ja, a, /*capacity*/ 5, 1, 4); });
    EXPECT_NE(report.find("1101"), std::string::npos) << report;
    EXPECT_NE(report.find(" missing space:"), std::string::npos) << report;
}

TEST(ChangeOfMatrix, GivesTheBitsOfCompressedRows) {
    for (const Matrix& m : {random_matrix(500, 9, 1), convection_2d(23), matrix({{3}}), small}) {
        Array<double> x(m.n), wanted(m.n), y(m.n);
        for (int i = 1; i <= m.n; ++i) x(i) = 1.0 / (i + 2);
        csrmvy(m.n, m.ia, m.ja, m.a, x, wanted);
        matrec r = record(m);
        // The return value is the format before the change; the new one is in the record.
        EXPECT_EQ(mfchng(m.n, 15, r), 11);
        EXPECT_EQ(r.mstfmt, 15);
        jagged_product(m.n, r.mnjd, r.mrowp, r.mcoli, r.mvals, r.mjperm, x, y);
        // The plain form adds the entries of a row in their stored order, as compressed rows do,
        // so rounding is the same and equality can be exact.
        EXPECT_EQ(y, wanted);
    }
}

TEST(ChangeOfMatrix, ModifiedFormsGiveTheSameProduct) {
    // The last matrix has no rows, only the closing pointer, and must pass through both forms.
    for (const Matrix& m : {random_matrix(300, 6, 2), convection_2d(9), matrix({{3}}), Matrix{0, {1}, {}, {}}})
        for (const int form : {16, 17}) {
            const Array<double> x(m.n, 0.5), wanted = times(m, x);
            matrec r = record(m);
            mfchng(m.n, form, r);
            ASSERT_EQ(r.mstfmt, form);
            Array<double> y(m.n);
            if (form == 16) modified_jagged_product(m.n, r.mnjd, r.mrowp, r.mcoli, r.mvals, r.mjperm, x, y);
            else partitioned_jagged_product(r.mnrb, r.mjrbp, r.mjrbr, r.mrowp, r.mcoli, r.mvals, r.mjperm, x, y);
            // These forms put the diagonal entry first, so a sum may round differently, and a
            // tolerance replaces equality.
            for (int i = 1; i <= m.n; ++i) ASSERT_NEAR(y(i), wanted(i), 1e-12) << "form " << form << " row " << i;
        }
}

TEST(ChangeOfMatrix, LeavesColumnsAloneAndRowsWithoutDiagonalInThePlainForm) {
    matrec columns = record(small);
    columns.mstfmt = 12;
    EXPECT_EQ(mfchng(4, 15, columns), 12);
    EXPECT_EQ(columns.mstfmt, 12);
    EXPECT_EQ(columns.mcoli, small.ja);

    // Row 1 stores no diagonal entry, which the modified form would have to put first, so the
    // plain jagged form is used instead.
    matrec hollow = record(matrix({{0, 1}, {1, 1}}));
    mfchng(2, 16, hollow);
    EXPECT_EQ(hollow.mstfmt, 15);
}

TEST(ChangeOfFormat, IsReported) {
    ReportOnScreen report;
    matrec r = record(small);
    mfchng(4, 15, r);
    EXPECT_EQ(report.console.transcript(),
              "\n"
              "  ******* matrix format transformation *******\n"
              "  matrix input format    cnr - compressed sparse by rows\n"
              "  matrix input format identifier    11\n"
              "  matrix output format   jad - jagged diagonal\n"
              "  matrix output format identifier    15\n"
              "  number of jagged diagonals:    3\n");
}

TEST(ChangeOfPreconditioner, TouchesOnlyInversesAppliedByProducts) {
    const Matrix inverse = random_matrix(40, 4, 3);
    const Array<double> x(40, 1.5);
    prcobj p;
    p.precapp = apply_ilu;
    p.pcptr = inverse.ia;
    p.pcind = inverse.ja;
    p.pcval = inverse.a;
    // Factors are applied by triangular solves, not by a product, so the request must leave their
    // arrays as they are.
    EXPECT_EQ(pfchng(40, 255, p), apply_ilu);
    EXPECT_EQ(p.precapp, apply_ilu);
    EXPECT_EQ(p.pcptr, inverse.ia);

    p.precapp = apply_rows;
    pfchng(40, 255, p);
    EXPECT_EQ(p.precapp, apply_rows);
    pfchng(40, 15, p);
    ASSERT_EQ(p.precapp, 15);
    Array<double> y(40);
    jagged_product(40, p.pcnjdz, p.pcptr, p.pcind, p.pcval, p.pcpermz, x, y);
    EXPECT_EQ(y, times(inverse, x));
}

}  // namespace
}  // namespace torvenix
