/*
 * Checks the application of factored preconditioners on 6 by 6 examples with dense arithmetic. The
 * factors stand both in the sparse arrays that the routines take and in dense matrices derived
 * from them, so the two can't drift apart. For an LU the result is multiplied by the dense factors
 * and must give the right side back; for an inverse pair it is compared with the dense product.
 * The jagged and block forms are then held against results of the plain ones or of the same dense
 * products.
 */
#include "kx4/preconditioner/application.h"

#include "kx4/driver/format_change.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

constexpr int n = 6;
const Array<double> right_side{1, -2, 3, 0.5, 4, -1};

Array<double> times(const Dense& m, creals x) {
    Array<double> y(static_cast<int>(m.size()), 0.0);
    for (int i = 1; i <= y.size(); ++i)
        for (int j = 1; j <= x.size(); ++j) y(i) += m[i - 1][j - 1] * x(j);
    return y;
}

void expect_near(creals got, creals wanted, const std::string& what) {
    // On a length mismatch ASSERT_EQ leaves only this helper, and the calling test goes on. The
    // tolerance below is absolute, which suits the small numbers used here.
    ASSERT_EQ(got.size(), wanted.size());
    for (int i = 1; i <= got.size(); ++i) EXPECT_NEAR(got(i), wanted(i), 1e-11) << what << ", element " << i;
}

/// The columns of an upper triangular matrix, each ending with its diagonal entry.
struct Columns {
    // stored has to be declared before full, which is computed from it. Its rows hold the columns
    // of the factor, so the dense form must be transposed to become upper triangular.
    Matrix stored;
    Dense full = transposed(dense(stored));
};
// The fourth row, for instance, is column 4 of the factor: 4 in row 1, -1 in row 3 and 2 on the
// diagonal.
const Columns z_factor{matrix({{2, 0, 0, 0, 0, 0},
                               {1, 3, 0, 0, 0, 0},
                               {0, 0, 1, 0, 0, 0},
                               {4, 0, -1, 2, 0, 0},
                               {0, 1, 0, 0, 5, 0},
                               {1, 1, 1, -2, 1, 1}})};
const Columns w_factor{matrix({{1, 0, 0, 0, 0, 0},
                               {-1, 2, 0, 0, 0, 0},
                               {0, 3, 4, 0, 0, 0},
                               {0, 0, 0, 1, 0, 0},
                               {2, 0, 1, 0, 1, 0},
                               {0, 0, 0, 0, 3, 2}})};

/// An incomplete LU: L and U in one matrix, the diagonal slots holding 1/u_ii.
struct Lu {
    Matrix factors;
    Array<int> diagonal;
    // All three start as copies of the stored numbers and get their final values in the
    // constructor. factors must be declared before them.
    Dense lower = dense(factors), unit_upper = lower, pivots = lower;

    explicit Lu(const Matrix& stored = matrix({{0.5, 1, 0, 0, 2, 0},
                                               {3, 0.25, 1, 0, 0, 0},
                                               {0, 0, 2, 0, 0, 1},
                                               {1, 0, 5, 0.2, 0, 0},
                                               {0, 2, 0, 0, 1, 3},
                                               {0, 0, 1, 4, 0, 0.1}}))
        : factors(stored) {
        // diagonal gets one position per row, in row order; a row without a stored diagonal entry
        // would shift all that follow.
        for (int i = 1; i <= n; ++i)
            for (int k = factors.ia(i); k < factors.ia(i + 1); ++k)
                if (factors.ja(k) == i) diagonal.append(k);
        for (int i = 0; i < n; ++i)
            for (int j = 0; j < n; ++j) {
                // Stored upper entries carry the pivot of their row, so the unit factor is got by
                // dividing it out. In row 1 the slot 0.5 means a pivot of 2, and the stored 2 in
                // column 5 becomes 2 * 0.5 = 1.
                const double value = lower[i][j], inverse_pivot = lower[i][i];
                pivots[i][j] = i == j ? 1 / value : 0;
                unit_upper[i][j] = i == j ? 1 : i < j ? value * inverse_pivot : 0;
            }
        // The upper part of lower can go only now, since the loop above reads the stored values
        // from it.
        for (int i = 0; i < n; ++i)
            for (int j = i; j < n; ++j) lower[i][j] = i == j;
    }
    Dense whole() const { return product(lower, product(pivots, unit_upper)); }

    prcobj preconditioner() const {
        prcobj p;
        p.pcptr = factors.ia;
        p.pcind = factors.ja;
        p.pcval = factors.a;
        p.pcdpos = diagonal;
        return p;
    }
};

TEST(IncompleteLu, EachJobInvertsItsFactor) {
    const Lu lu;
    const struct {
        decltype(&iluapp) apply;
        int job;
        Dense factor;
    } cases[] = {
        {iluapp, with_lu, lu.whole()},
        {iluapp, with_l, lu.lower},
        {iluapp, with_pivots, lu.pivots},
        {iluapp, with_unit_u, lu.unit_upper},
        {iluappt, with_lu, transposed(lu.whole())},
        {iluappt, with_l, transposed(lu.lower)},
        {iluappt, with_pivots, lu.pivots},
        {iluappt, with_unit_u, transposed(lu.unit_upper)},
    };
    for (const auto& c : cases) {
        Array<double> y(n);
        c.apply(n, lu.factors.ia, lu.factors.ja, lu.factors.a, lu.diagonal, right_side, y, c.job);
        // y solves factor * y = right_side, so multiplying back must return the right side. For
        // iluappt the factors are transposed, which changes nothing for the diagonal pivots.
        expect_near(times(c.factor, y), right_side,
                    (c.apply == iluapp ? "iluapp job " : "iluappt job ") + std::to_string(c.job));
    }

    Array<double> y = right_side;  // in place, x is not read
    iluappt(n, lu.factors.ia, lu.factors.ja, lu.factors.a, lu.diagonal, {}, y, with_unit_u_in_place);
    expect_near(times(transposed(lu.unit_upper), y), right_side, "iluappt in place");
}

TEST(IncompleteLu, CorrectedForARankOneChange) {
    const Lu lu;
    const Array<double> u{1, 0, 2, 0, 0, -1}, v{0, 1, 0, 0, 3, 0};
    Dense changed = lu.whole();
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) changed[i][j] += u(i + 1) * v(j + 1);

    prcobj p = lu.preconditioner();
    p.pcsmwa.uval = p.pcsmwa.vval = Array<double>(n);  // u and v moved between the factors
    // With uval = L^-1 u and vval = U^-T v, the product L (D + uval vval^T) U equals the LU plus u
    // v^T. Both variants therefore have to solve with the same changed matrix.
    iluapp(n, p.pcptr, p.pcind, p.pcval, p.pcdpos, u, p.pcsmwa.uval, with_l);
    iluappt(n, p.pcptr, p.pcind, p.pcval, p.pcdpos, v, p.pcsmwa.vval, with_unit_u);
    for (const int variant : {smw_rank_one, smw_rank_one_between_factors}) {
        p.pcsmwv = variant;
        Array<double> z(n), t(n);
        smwapp(n, p, u, v, right_side, z, t);
        expect_near(times(changed, z), right_side, "variant " + std::to_string(variant));
    }
}

TEST(IncompleteLu, CorrectedBetweenTheFactors) {
    const Lu lu;
    Array<double> z(n), t(n);
    prcobj p = lu.preconditioner();
    // The lambda holds p by reference, so the corrections put into p between the calls take
    // effect.
    const auto expect_solved = [&](const Dense& middle, int variant) {
        p.pcsmwv = variant;
        smwapp(n, p, {}, {}, right_side, z, t);
        expect_near(times(product(lu.lower, product(middle, lu.unit_upper)), z), right_side,
                    "variant " + std::to_string(variant));
    };
    // One entry lies above the diagonal and one below. The pivots are 0 at both places, so 0.75 is
    // the change as well as the new value.
    for (const auto& [row, column] : {std::pair(2, 5), std::pair(5, 2)}) {
        Dense middle = lu.pivots;
        middle[row - 1][column - 1] = 0.75;
        p.pcsmwa.uind = {row};
        p.pcsmwa.vind = {column};
        p.pcsmwa.uval = {0.75};
        p.pcsmwa.vval = {1};  // the length of the list
        for (const int variant : {smw_other_entry, smw_entries}) expect_solved(middle, variant);
    }
    Dense shifted = lu.pivots;
    p.pcsmwa.vval = Array<double>(n);
    // The shift is added before the division, so shifted and vval change together: pivot 2 becomes
    // 2.5 and vval gets 0.4.
    for (int i = 1; i <= n; ++i) p.pcsmwa.vval(i) = 1 / (shifted[i - 1][i - 1] += 0.5);
    expect_solved(shifted, smw_shift);
    // This variant has to solve with the plain pivots, although pcsmwa still holds the values of
    // the shift.
    expect_solved(lu.pivots, smw_diagonal_entry);
}

TEST(IncompleteLu, SolvesWithASecondUpperStructure) {
    const Lu lu;
    const Matrix second = matrix({{2, 0, 0, 7, 0, 0},  // reciprocal pivots, then more of U
                                  {0, 1, 0, 0, 0, 3},
                                  {0, 0, 4, 0, 0, 0},
                                  {0, 0, 0, 0.5, 2, 0},
                                  {0, 0, 0, 0, 1, 0},
                                  {0, 0, 0, 0, 0, 0.25}});
    Dense upper = dense(second), first = dense(lu.factors);
    // The second structure gives the reciprocal pivots, and its other entries join the upper ones
    // of the first as they are stored. Row 1 becomes 0.5, 1, 0, 7, 2, 0.
    for (int i = 0; i < n; ++i) {
        upper[i][i] = 1 / upper[i][i];
        for (int j = i + 1; j < n; ++j) upper[i][j] += first[i][j];
    }
    prcobj p = lu.preconditioner();
    p.pcsmwv = smw_second_triangle;
    p.pcsmwa.upper_ptr = second.ia;
    p.pcsmwa.upper_ind = second.ja;
    p.pcsmwa.upper_val = second.a;
    Array<double> z(n), t(n);
    smwapp(n, p, {}, {}, right_side, z, t);
    expect_near(times(product(lu.lower, upper), z), right_side, "second triangle");
}

Array<double> apply_wz(const Columns& z, const Columns& w, int code) {
    // The sevens show whether y was written at all: for code 255 wzapp must leave them in place.
    Array<double> y(n, 7.0), t(n);
    wzapp(n, z.stored.ia, z.stored.ja, z.stored.a, w.stored.ia, w.stored.ja, w.stored.a, right_side, y, t, code);
    return y;
}

TEST(InversePair, IsZTimesWTransposed) {
    expect_near(apply_wz(z_factor, w_factor, 221),
                times(product(z_factor.full, transposed(w_factor.full)), right_side), "221");
    EXPECT_EQ(apply_wz(z_factor, w_factor, 255), Array<double>(n, 7.0)) << "another code";
}

TEST(InversePair, WithUnitFactorsAndTheirMultipliers) {
    Dense z = z_factor.full, w = w_factor.full, multipliers_z = z, multipliers_w = w;
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) {
            // The stored diagonals become multipliers between two unit factors. Code 225 takes
            // those of z and 226 those of w, and the other diagonal stays out of the product.
            if (i != j) multipliers_z[i][j] = multipliers_w[i][j] = 0;
            else z[i][j] = w[i][j] = 1;
        }
    expect_near(apply_wz(z_factor, w_factor, 225),
                times(product(z, product(multipliers_z, transposed(w))), right_side), "225");
    expect_near(apply_wz(z_factor, w_factor, 226),
                times(product(z, product(multipliers_w, transposed(w))), right_side), "226");
}

TEST(InversePair, IsUndoneByTwoTriangularSolves) {
    // Variant 0 undoes the products with unit factors, taking the multipliers from w if
    // diagonal_in_w is 1 and from z if it is 0. Variant 1 undoes the plain product, where the
    // diagonals belong to the factors.
    const struct { int code, variant, diagonal_in_w; } cases[] = {{225, 0, 0}, {226, 0, 1}, {221, 1, 0}};
    for (const auto& c : cases) {
        const Matrix &z = z_factor.stored, &w = w_factor.stored;
        Array<double> back(n);
        trisolv2(n, z.ia, z.ja, z.a, w.ia, w.ja, w.a, apply_wz(z_factor, w_factor, c.code), back, c.variant,
                 c.diagonal_in_w);
        expect_near(back, right_side, "code " + std::to_string(c.code));
    }
}

prcobj pair(const Columns& z, const Columns& w, int code) {
    prcobj p;
    p.precapp = code;
    p.pcptr = z.stored.ia;
    p.pcind = z.stored.ja;
    p.pcval = z.stored.a;
    p.pcptrw = w.stored.ia;
    p.pcindw = w.stored.ja;
    p.pcvalw = w.stored.a;
    return p;
}

TEST(InversePair, GivesTheSameInEveryJaggedForm) {
    const Array<double> wanted = apply_wz(z_factor, w_factor, 221);
    for (const int code : {255, 256, 257}) {
        // pfchng converts p in place, so each code starts from a fresh pair in form 221.
        prcobj p = pair(z_factor, w_factor, 221);
        pfchng(n, code, p);
        ASSERT_EQ(p.precapp, code);
        Array<double> z(n), t(n);
        const auto apply = code == 256 ? wzmapp : wzjapp;
        if (code == 257)
            wzpapp(n, p.pcnrbz, p.pcrbpz, p.pcrbrz, p.pcptr, p.pcind, p.pcval, p.pcpermz, p.pcnrbw, p.pcrbpw,
                   p.pcrbrw, p.pcptrw, p.pcindw, p.pcvalw, p.pcpermw, right_side, z, t, code);
        else
            apply(n, p.pcnjdz, p.pcptr, p.pcind, p.pcval, p.pcpermz, p.pcnjdw, p.pcptrw, p.pcindw, p.pcvalw,
                  p.pcpermw, right_side, z, t, code);
        expect_near(z, wanted, "code " + std::to_string(code));
    }
}

/// Diagonal blocks 1..2, 3..5 and 6 of a matrix, and what stands left of them.
const Array<int> first_rows{1, 3, 6, 7};
const Matrix left = matrix({{0, 0, 0, 0, 0, 0},
                            {0, 0, 0, 0, 0, 0},
                            {1, 0, 0, 0, 0, 0},
                            {0, 2, 0, 0, 0, 0},
                            {0, 0, 0, 0, 0, 0},
                            {3, 0, 0, 1, 0, 0}});

Matrix diagonal_blocks(const Matrix& m) {
    // These block numbers repeat the bounds in first_rows and have to change with them.
    const Array<int> block{1, 1, 2, 2, 2, 3};
    Matrix kept{m.n, {1}, {}, {}};
    for (int i = 1; i <= m.n; ++i) {
        // An entry stays if its row and column lie in the same block: the fourth row of z_factor
        // loses the 4 in column 1 and keeps -1 and 2. Diagonal entries always stay, as Lu and
        // Columns need.
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (block(i) == block(m.ja(k))) {
                kept.ja.append(m.ja(k));
                kept.a.append(m.a(k));
            }
        kept.ia.append(static_cast<int>(kept.ja.size()) + 1);
    }
    return kept;
}

TEST(BlockForms, SolveEachBlockBesideTheOffBlockPart) {
    const Lu lu(diagonal_blocks(Lu().factors));
    Array<double> reduced = right_side, wanted(n), z(n);
    // The off-block part multiplies the right side itself, not the elements of z found for earlier
    // blocks. It changes rows 3, 4 and 6: 3 - 1 = 2, 0.5 + 4 = 4.5 and -1 - 3.5 = -4.5.
    const Array<double> off_block = testing::times(left, right_side);
    for (int i = 1; i <= n; ++i) reduced(i) -= off_block(i);
    iluapp(n, lu.factors.ia, lu.factors.ja, lu.factors.a, lu.diagonal, reduced, wanted, with_lu);
    biluapp(lu.factors.ia, lu.factors.ja, lu.factors.a, lu.diagonal, right_side, z, 3, first_rows, left.ia, left.ja,
            left.a);
    expect_near(z, wanted, "biluapp");
}

TEST(BlockForms, GiveTheSamePairByColumnsAndInJaggedForm) {
    const Columns z_blocks{diagonal_blocks(z_factor.stored)}, w_blocks{diagonal_blocks(w_factor.stored)};
    prcobj p = pair(z_blocks, w_blocks, 291);
    p.pcndblk = 3;
    p.pcdblkb = first_rows;

    // The off-block product is subtracted between the two factors, after the transposed w and
    // before z.
    Array<double> wanted = times(transposed(w_blocks.full), right_side), z(n), t(n);
    const Array<double> off_block = testing::times(left, right_side);
    for (int i = 1; i <= n; ++i) wanted(i) -= off_block(i);
    wanted = times(z_blocks.full, wanted);

    bwzapp(n, p.pcptr, p.pcind, p.pcval, p.pcptrw, p.pcindw, p.pcvalw, right_side, z, 3, first_rows, left.ia,
           left.ja, left.a, t, p.precapp);
    expect_near(z, wanted, "by columns");

    // pfchng is given only n, the code and p, so the block bounds must already stand in p. The
    // call by columns comes first because the conversion changes p.
    pfchng(n, 296, p);
    ASSERT_EQ(p.precapp, 296);
    bwzmapp(n, p.pcptr, p.pcind, p.pcval, p.pcrbpz, p.pcpermz, p.pcptrw, p.pcindw, p.pcvalw, p.pcrbpw, p.pcpermw,
            right_side, z, 3, first_rows, left.ia, left.ja, left.a, t, p.precapp);
    expect_near(z, wanted, "jagged");
}

}  // namespace
}  // namespace torvenix
