// The inverse of an indefinite matrix: its strategies and its kernels.
#include <cmath>

#include "kx4/ainv/factor_storage.h"
#include "tests/ainv/right/builders.h"

namespace torvenix::testing {
namespace {

/// Symmetric, with a small diagonal of both signs.
Matrix indefinite_matrix() {
    Matrix m = random_matrix(24, 3, 7, true);
    // Odd rows get 0.2 + 0.004 i and even rows -0.3 + 0.004 i, for example 0.204 in row 1 and
    // -0.292 in row 2.
    for (int i = 1; i <= m.n; ++i)
        for (int p = m.ia(i); p < m.ia(i + 1); ++p)
            if (m.ja(p) == i) m.a(p) = (i % 2 ? 0.2 : -0.3) + 0.004 * i;
    return m;
}

TEST(IndefiniteInverse, ExactWithEveryStrategy) {
    const Matrix m = indefinite_matrix();
    const ScriptedConsole compactions;
    for (int strategy = largest_diagonal; strategy <= consecutive_pairs; ++strategy) {
        SCOPED_TRACE(strategy);
        const Build b = Build{.strategy = strategy}.indefinite(m);
        EXPECT_LT(defect(b.inverse(), dense(m)), 1e-8);
        EXPECT_EQ(b.strategy, strategy);
        // Strategies below bunch_kaufman take single pivots, and this matrix never forces them to
        // switch.
        EXPECT_EQ(b.pairs > 0, strategy >= bunch_kaufman);
        // A negative entry of piv marks the first row of a pair; the second row follows with a
        // positive sign. So pairs are counted by sign, and rows are compared with order by
        // absolute value.
        EXPECT_EQ(b.pairs, std::ranges::count_if(b.piv, [](int row) { return row < 0; }));
        EXPECT_EQ(b.singles + 2 * b.pairs, m.n);
        EXPECT_EQ(b.fill.size, b.ptr(m.n + 1) - 1);
        for (int k = 1; k <= m.n; ++k) EXPECT_EQ(std::abs(b.piv(k)), b.order(k));
    }
}

TEST(IndefiniteInverse, EachStrategyHasItsPivots) {
    // Stores its zero diagonal explicitly. No single pivot exists, so strategies 1 and 2 must
    // switch to 3, which takes both rows as a pair.
    const Matrix exchange{2, {1, 3, 5}, {1, 2, 1, 2}, {0, 1, 1, 0}};
    // Pivot 9 leaves 6 - 3 * 3 / 9 = 5 in column 2 beside -2 in column 3. At threshold 0.3 the bar
    // is 1.5 and -2 passes; at 0.5 it is 2.5 and column 2 is taken.
    const Matrix coupled = matrix({{9, 3, 0}, {3, 6, 0}, {0, 0, -2}});
    // Rows 1 and 3 are coupled by 1 over a diagonal of 0.1. Strategy 3 pairs them across row 2,
    // while strategy 5 pairs neighbours only and finds no coupling between 1 and 2. The unknown
    // strategy 77 acts as 3.
    const Matrix far = matrix({{0.1, 0, 1}, {0, 1, 0}, {1, 0, 0.1}});
    // Bunch-Kaufman accepts a diagonal a when |a| * sigma reaches about 0.64 * lambda^2, with
    // lambda the largest coupling of the column and sigma that of its partner. For 0.5 and lambda
    // 1, sigma 2 gives 1 and row 1 is kept; sigma 1 gives 0.5 and row 2, with 9, goes first.
    const struct {
        Matrix m;
        int strategy;
        double threshold;
        Array<int> piv;
        int strategy_after;
    } cases[] = {
        {matrix({{1, 0, 0}, {0, -3, 0}, {0, 0, 3}}), 1, 0, {2, 3, 1}, 1},
        {coupled, 1, 0.3, {1, 2, 3}, 1},
        {coupled, 2, 0.3, {1, 3, 2}, 2},  // column 3 is shorter, and large enough
        {coupled, 2, 0.5, {1, 2, 3}, 2},
        {matrix({{1e-12, 1}, {1, 9}}), 2, 0, {2, 1}, 2},  // 1 is no pivot, whatever the threshold
        {exchange, 1, 0, {-1, 2}, 3},
        {exchange, 2, 0, {-1, 2}, 3},
        {exchange, 5, 0, {-1, 2}, 5},
        {matrix({{1, 1}, {1, 9}}), 3, 0, {1, 2}, 3},
        {matrix({{0.5, 1, 0}, {1, 9, 2}, {0, 2, 9}}), 3, 0, {1, 2, 3}, 3},  // by sigma
        {matrix({{0.5, 1}, {1, 9}}), 3, 0, {2, 1}, 3},
        {far, 3, 0, {-1, 3, 2}, 3},
        {far, 77, 0, {-1, 3, 2}, 3},
        {far, 5, 0, {1, 2, 3}, 5},
        {coupled, 5, 0, {-1, 2, 3}, 5},
        {matrix({{NAN, 0}, {0, 1}}), 3, 0, {1, 2}, 3},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Build b = Build{.strategy = c.strategy, .threshold = c.threshold}.indefinite(c.m);
        EXPECT_EQ(b.piv, c.piv);
        EXPECT_EQ(b.strategy, c.strategy_after);
    }
    // d has two places per column, and a pair fills its four with the inverse of its block. This
    // block is its own inverse.
    EXPECT_EQ(Build{}.indefinite(exchange).d, (Array<double>{0, 1, 1, 0}));
}

// After two steps the diagonal is 0 but for rounding.
TEST(IndefiniteInverse, APairTakesTheStepWhereTheDiagonalHasCancelled) {
    // With the largest diagonal first, pivot 3 leaves -4/3 in row 1, 2 beside it and -3 in row 2.
    // Pivot -3 then gives -4/3 + 4/3 = 0, so rows 1 and 4 are left with a zero diagonal and the
    // coupling -2.
    const Matrix m = matrix({{-1, 1, 1, -2}, {1, 0, -3, 0}, {1, -3, 3, 0}, {-2, 0, 0, 0}});
    for (const int strategy : {largest_diagonal, sparsest_large_diagonal}) {
        const Build b = Build{.strategy = strategy}.indefinite(m);
        EXPECT_LT(defect(b.inverse(), dense(m)), 1e-14);
        EXPECT_EQ(b.strategy, bunch_kaufman);
    }
}

TEST(IndefiniteInverse, ThreeOrdersOpenWithFixedPivots) {
    const std::pair<int, Array<int>> cases[] = {{43333, {-3, 4, -1, 2}}, {4333, {2, 3, 4, 1}}, {33333, {3, 2, 1}}};
    for (const auto& [n, opening] : cases) {
        // Written as sparse arrays, because a dense matrix of order 43333 would have almost two
        // billion entries. No column of a unit matrix changes another, so any order of pivots will
        // do.
        Matrix unit{n, Array<int>(n + 1), Array<int>(n), Array<double>(n, 1.0)};
        for (int i = 1; i <= n + 1; ++i) unit.ia(i) = i;
        for (int i = 1; i <= n; ++i) unit.ja(i) = i;
        const Build b = Build{.strategy = random_pivots}.indefinite(unit);
        EXPECT_EQ(Array<int>(b.piv.part(1, opening.size())), opening);
        EXPECT_EQ(b.singles + 2 * b.pairs, n);
    }
}

TEST(IndefiniteInverse, SmallPivotsAreReplaced) {
    const Build tiny = Build{}.indefinite(matrix({{-1e-9}}));
    // The pivot is replaced by 0.001, positive whatever its sign was, and d holds the reciprocal.
    // The replacement of this single pivot is not counted, unlike that of the pair below.
    EXPECT_EQ(tiny.d(1), 1000);
    EXPECT_EQ(tiny.fill.modifications, 0);
    EXPECT_EQ(tiny.status, 1);
    EXPECT_EQ(Build{}.indefinite(matrix({{4}}), 1).d(1), 1);

    const Build singular = Build{.strategy = consecutive_pairs}.indefinite(matrix({{1, 1}, {1, 1}}));
    EXPECT_LT(largest_difference({{singular.d(1), singular.d(2)}, {singular.d(3), singular.d(4)}},
                                 {{1000, 0}, {0, 1000}}),
              1e-9);
    EXPECT_EQ(singular.fill.modifications, 1);
}

TEST(IndefiniteInverse, APairChangesTheColumnsThatEitherHalfMeetsStrongly) {
    const auto changed = [](double first, double second) {
        // Size 3 is one entry per column, so more means fill in column 3. The limit lies between
        // 0.009 and 0.011 and applies to the couplings as they stand: solved with the block, two
        // couplings of 0.009 would give multipliers of about 0.82, far above 0.1.
        const Matrix m = matrix({{1e-3, 1e-2, first}, {1e-2, 1e-3, second}, {first, second, 1}});
        return Build{.drop = 0.1, .strategy = consecutive_pairs}.indefinite(m).fill.size > 3;
    };
    EXPECT_FALSE(changed(0.009, 0.009));
    EXPECT_TRUE(changed(0.011, 0.009));
    EXPECT_TRUE(changed(0.009, 0.011));
}

TEST(IndefiniteInverse, BothColumnsOfAPairLeaveTheActiveFill) {
    const Build b = Build{}.indefinite(matrix({{0.1, 2, 1}, {2, 0.1, 1}, {1, 1, 9}}));
    ASSERT_EQ(b.piv, (Array<int>{-1, 2, 3}));
    // After the pair only column 3 is active, with its own entry and two of fill, hence 3 at step
    // 1. The total of 5 adds the single entries of the two finished columns.
    EXPECT_EQ(std::tuple(b.fill.size, b.fill.most, b.fill.step), std::tuple(5, 3, 1));
}

dsfactor permuted(const Matrix& m, const Array<int>& perm) {
    dsfactor z;
    ainvini3(m.n, m.ia, m.ja, z, room_by_pattern, room_by_pattern, 5, perm);
    return z;
}

TEST(IndefiniteKernels, StorageStartsAsThePermutation) {
    const dsfactor z = permuted(matrix({{1, 1, 1}, {1, 1, 1}, {1, 1, 1}}), {2, 3, 1});
    const auto heads = [](const dspool& p) {
        return Array<int>{p.ind(p.start(1)), p.ind(p.start(2)), p.ind(p.start(3))};
    };
    EXPECT_EQ(heads(z.columns), (Array<int>{2, 3, 1}));
    // The rows show the inverse permutation: row 1 is met in column 3, because perm(3) = 1.
    EXPECT_EQ(heads(z.rows), (Array<int>{3, 1, 2}));
    EXPECT_EQ(z.columns.size, 33);
    EXPECT_EQ(z.columns.fault(3), nullptr);
    EXPECT_EQ(permuted(Matrix{}, {}).columns.size, 0);
}

TEST(IndefiniteKernels, ProductsWithRowsAndPivotsWithATolerance) {
    const Matrix m = matrix({{1, 2, 3}, {2, -4, 5}, {3, 5, 6}});
    const dsfactor z = permuted(m, {2, 3, 1});
    aistep step(3);
    int modifications = 0;

    ASSERT_TRUE(sr3adot1(m.ia, m.ja, m.a, z, 2, 1, step));
    EXPECT_EQ(step.pivot, -4);
    // Tolerance 8 turns -4 into -8, here with its sign kept, and the pivot becomes -1/8. Column 3
    // stands for row 1 and column 2 for row 3, so the multipliers are 2 * -0.125 and 5 * -0.125.
    sr3fin1(z.columns, 1, step, 8, modifications);
    EXPECT_EQ(step.pivot, -0.125);
    EXPECT_EQ(Array<int>(step.jlist.part(1, step.nj)), (Array<int>{3, 2}));
    EXPECT_EQ(Array<double>(step.mult.part(1, 2)), (Array<double>{-0.25, -0.625}));

    sr3adot2(m.ia, m.ja, m.a, z, 2, 3, 1, step);  // the pair stands last among the candidates
    EXPECT_EQ(step.block, (std::array<double, 4>{-4, 5, 5, 6}));
    EXPECT_EQ(Array<int>(step.jlist.part(1, step.nj)), Array<int>{3});
    // The block does not pass the tolerance and is replaced by 8 times the unit matrix, so the
    // couplings 2 and 3 of row 1 become 2/8 and 3/8. The count goes on from the single pivot above
    // to 2.
    sr3fin2(z.columns, 1, step, 8, modifications);
    EXPECT_EQ(Array<double>(step.mult.part(1, 2)), (Array<double>{0.25, 0.375}));
    EXPECT_EQ(Array<double>(step.pval.part(1, 2 * step.pn)), (Array<double>{1, 0, 0, 1}));
    EXPECT_EQ(modifications, 2);
}

}  // namespace
}  // namespace torvenix::testing
