// The storage in which right-looking inverses change, and the first half of their steps.
#include "kx4/ainv/right/kernels.h"
#include "kx4/ainv/factor_storage.h"
#include "kx4/sparse/dynamic_update.h"
#include "tests/ainv/inverses.h"

namespace torvenix::testing {
namespace {

dsfactor pools(int size) {
    dsfactor f;
    f.columns.size = f.rows.size = size;
    return f;
}

TEST(FactorStorage, RoomForTheListsOfTheUnitMatrix) {
    const Matrix full = matrix({{1, 1, 1}, {1, 1, 1}, {1, 1, 1}});
    const Matrix no_diagonal{3, {1, 3, 4, 5}, {2, 3, 2, 3}, {1, 1, 1, 1}};
    // Pools of 26 places just suffice for the full matrix and keep their size, while 25 become 33.
    // In shares, the spacing follows the pool: 3 places for a list with 30, one with 8.
    const struct {
        const Matrix& m;
        int size;
        listroom room;
        Array<int> columns, rows;
        int size_after;
    } cases[] = {
        {full, 100, room_by_pattern, {1, 7, 14}, {1, 9, 16}, 100},
        {full, 26, room_by_pattern, {1, 7, 14}, {1, 9, 16}, 26},
        {full, 25, room_by_pattern, {1, 7, 14}, {1, 9, 16}, 33},
        {no_diagonal, 100, room_by_pattern, {1, 8, 14}, {1, 8, 14}, 100},
        {full, 5, room_for_one, {1, 2, 3}, {1, 2, 3}, 5},
        {full, 30, room_in_shares, {1, 4, 7}, {1, 4, 7}, 30},
        {full, 8, room_in_shares, {1, 2, 3}, {1, 2, 3}, 8},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(::testing::Message() << c.size << ' ' << c.room);
        dsfactor f = pools(c.size);
        ainvini1(3, c.m.ia, c.m.ja, f, c.room, c.room, 5);
        EXPECT_EQ(f.columns.start, c.columns);
        EXPECT_EQ(f.rows.start, c.rows);
        // The lists hold one entry each at this point, so the last place in use is where the third
        // list starts.
        EXPECT_EQ(f.columns.hwm, c.columns(3));
        EXPECT_EQ(f.rows.hwm, c.rows(3));
        EXPECT_EQ(f.columns.size, c.size_after);
        EXPECT_EQ(f.columns.val(c.columns(2)), 1);
        EXPECT_EQ(f.columns.ind(c.columns(2)), 2);
        EXPECT_EQ(f.columns.fault(3), nullptr);
        EXPECT_EQ(f.rows.fault(3), nullptr);
    }
    // With 0 as the last argument, pools of 4 places, one less than room_for_one was content with
    // above, end in a fatal report.
    dsfactor f = pools(4);
    EXPECT_NE(fatal_report([&] {
                  ainvini1(3, full.ia, full.ja, f, room_for_one, room_for_one, 0);
              }).find("internal error"),
              std::string::npos);
}

/// Z after some steps of a symmetric elimination, whose columns are neither empty nor trivial.
dsfactor partly_built(const Matrix& m, int steps, aistep& step) {
    dsfactor f = pools(1000);
    ainvini1(m.n, m.ia, m.ja, f, room_by_pattern, room_by_pattern, 5);
    int modifications = 0;
    for (int i = 1; i <= steps; ++i) {
        // Gives the pivot and the products of row i with the later columns. aipvrow then turns the
        // products into multiples by the inverse pivot and packs column i, and dsupd7 needs both,
        // so the order is fixed.
        EXPECT_TRUE(ainvdots(m.ia, m.ja, m.a, f, i, step));
        aipvrow(f.columns, i, step, 1e-16, modifications, false);
        dsupd7(f, {.prt = 0,
                   .n = m.n,
                   .m = i,
                   .k = i,
                   .pind = step.pind,
                   .pval = step.pval,
                   .pn = step.pn,
                   .jlist = step.jlist,
                   .mult = step.mult,
                   .nj = step.nj,
                   .w = step.w});
    }
    return f;
}

// The lists may lie apart in the pool and are first packed together. They are columns where dense
// expects rows, hence the transposition; arrays as long as the pool have room for whatever it
// holds.
Dense columns_of(int n, const dspool& columns) {
    Array<int> ptr(n + 1), ind(columns.size);
    Array<double> val(columns.size);
    ds2csr2(n, columns.start, columns.len, columns.ind, columns.val, ptr, ind, val);
    return transposed(dense(n, n, ptr, ind, val));
}

TEST(BiconjugationStep, ProductsWithTheUnfinishedColumns) {
    const Matrix m = random_matrix(12, 3, 4), t = transposed(m);
    aistep step(m.n);
    const int i = 5;
    const dsfactor f = partly_built(m, i - 1, step);
    // ainvdots must reproduce row i of A Z, and aiaxcol row i of (A Z)^T A Z. Both are formed here
    // from dense matrices.
    const Dense az = product(dense(m), columns_of(m.n, f.columns)), squared = product(transposed(az), az);

    const auto expect = [&](const std::vector<double>& products, double least) {
        std::vector<double> found(m.n);
        EXPECT_NEAR(step.pivot, products[i - 1], 1e-12);
        for (int k = 1; k <= step.nj; ++k) {
            const int c = step.jlist(k);
            EXPECT_GT(c, i);
            found[c - 1] = 1;
            EXPECT_NEAR(step.mult(k), products[c - 1], 1e-12);
            EXPECT_GE(std::abs(step.mult(k)), least);
        }
        // Products up to 1e-12 may be rounding noise and may be absent from the list. Larger ones
        // must be in it, unless they are within the bound given.
        for (int c = i + 1; c <= m.n; ++c)
            if (std::abs(products[c - 1]) > std::max(least, 1e-12)) EXPECT_EQ(found[c - 1], 1) << c;
        // The work arrays must be zero again, because the next call gets the same step.
        EXPECT_EQ(step.marker, Array<int>(m.n, 0));
        EXPECT_EQ(step.w, Array<double>(m.n, 0.0));
    };
    EXPECT_TRUE(ainvdots(m.ia, m.ja, m.a, f, i, step));
    expect(az[i - 1], 0);
    EXPECT_TRUE(aiaxcol(m.ia, m.ja, t.ia, t.ja, t.a, f, i, step, 0));
    expect(squared[i - 1], 0);
    EXPECT_TRUE(aiaxcol(m.ia, m.ja, t.ia, t.ja, t.a, f, i, step, 5));
    expect(squared[i - 1], 0.5);
}

TEST(BiconjugationStep, Pivots) {
    // aipvrow accepts -4 by its magnitude and puts the tolerance in place of -1e-20, so the
    // inverse is 1 / 0.5 = 2. aipvsym counts a negative pivot as a modification and, when scaling,
    // takes the root: -4 gives 1/2 for the multiple and for the packed column, whose product is
    // 1/4 again.
    const struct {
        void (*take)(dspool&, int, aistep&, double, int&, bool);
        double pivot, tolerance;
        bool scale;
        int modifications;
        double inverse, stored, packed;
    } cases[] = {
        {aipvrow, 4, 1e-10, false, 0, 0.25, 1, 1},    {aipvrow, -4, 1e-10, true, 0, -0.25, -0.25, 1},
        {aipvrow, -1e-20, 0.5, true, 1, 2, 2, 1},     {aipvsym, 4, 1e-10, false, 0, 0.25, 1, 1},
        {aipvsym, -4, 1e-10, true, 1, 0.5, 0.5, 0.5}, {aipvsym, 1e-20, 0.25, true, 1, 2, 2, 2},
        {aipvsym, -1e-20, 0.25, false, 1, 4, 1, 1},
    };
    // With ones everywhere the product with column 2 is 1, so mult(1) ends up equal to the factor
    // applied to it.
    const Matrix m = matrix({{1, 1}, {1, 1}});
    for (const auto& c : cases) {
        SCOPED_TRACE(::testing::Message() << c.pivot << ' ' << c.scale);
        dsfactor f = pools(100);
        ainvini1(2, m.ia, m.ja, f, room_by_pattern, room_by_pattern, 5);
        aistep step(2);
        ASSERT_TRUE(ainvdots(m.ia, m.ja, m.a, f, 1, step));
        EXPECT_EQ(step.nj, 1);
        // Set by hand once the products are known, to try pivots that this matrix does not have.
        step.pivot = c.pivot;
        int modifications = 0;
        c.take(f.columns, 1, step, c.tolerance, modifications, c.scale);
        EXPECT_EQ(modifications, c.modifications);
        EXPECT_EQ(step.pivot, c.inverse);
        EXPECT_EQ(step.mult(1), c.inverse);
        EXPECT_EQ(f.columns.val(f.columns.start(1)), c.stored);
        EXPECT_EQ(step.pval(1), c.packed);
        EXPECT_EQ(step.pind(1), 1);
    }
}

TEST(BiconjugationStep, DiagonalOfAFinishedFactor) {
    const Matrix m = random_matrix(15, 3, 2, true);
    // Dropping leaves Z inexact, so the diagonal of Z^T A Z is not simply known beforehand.
    const Inverse f = right(m, {.drop = 0.05});
    const Dense z = f.z(), all = product(transposed(z), product(dense(m), z));
    Array<double> d(m.n);
    aidiagz(m.n, m.ia, m.ja, m.a, f.zptr, f.zind, f.zval, d);
    for (int j = 1; j <= m.n; ++j) EXPECT_NEAR(d(j), all[j - 1][j - 1], 1e-14);
}

}  // namespace
}  // namespace torvenix::testing
