// The inverses with 1 x 1 pivots and the robust factorizations: exact without dropping, and with it the same as
// their method on full arrays.
#include <cmath>
#include <numeric>

#include "kx4/ainv/left/symmetric.h"
#include "kx4/ainv/right/fixed_storage.h"
#include "tests/ainv/right/builders.h"

namespace torvenix::testing {
namespace {

/// The differences along the edges of a k x k grid and to its boundary: A^T A is poisson_2d(k).
Dense gradient(int k) {
    // Each line of k points in either direction gives k + 1 rows: one for the edge to the near
    // boundary, k - 1 between neighbours and one to the far boundary. A point meets two edges in
    // each direction, which makes the 4 on the diagonal of the product, and the 1 and -1 of an
    // inner edge make its -1.
    Dense a;
    for (const int step : {1, k})
        for (int i = 0; i < k * k; ++i) {
            // The position on the line in the current direction: the remainder of i by k for step
            // 1, the quotient for step k.
            const int along = i / step % k;
            a.emplace_back(k * k)[i] = 1;
            // Without a predecessor the row keeps its single 1, which is the edge to the near
            // boundary.
            if (along > 0) a.back()[i - step] = -1;
            // The last point of a line needs a further row, since the loop otherwise adds only the
            // edge before each point.
            if (along == k - 1) a.emplace_back(k * k)[i] = -1;
        }
    return a;
}

Matrix normal_matrix(const Dense& a) { return sparse_rows(product(transposed(a), a)); }

/// Each of them preconditions A^T A.
const struct {
    const char* name;
    // The diagonal statuses to run this builder with.
    std::vector<int> statuses;
    // Receives A and not the product, because normal and robust_normal work from A itself while
    // the others form A^T A first. The Build comes by value, so no run sees the results of
    // another.
    Operator (*build)(Build, const Dense&);
} builders[] = {
    {"ainvsr1", {0, 1, 2}, [](Build b, const Dense& a) { return b.plain(normal_matrix(a)).inverse(); }},
    {"ainvsr2", {0, 1}, [](Build b, const Dense& a) { return b.stabilized(normal_matrix(a)).inverse(); }},
    {"ainrq1", {0, 1, 2}, [](Build b, const Dense& a) { return b.normal(a).inverse(); }},
    {"ainvsrp2", {1, 2}, [](Build b, const Dense& a) { return b.windowed(normal_matrix(a)).inverse(); }},
    {"ainvsr3", {0}, [](Build b, const Dense& a) { return b.indefinite(normal_matrix(a)).inverse(); }},
    {"rifsr", {0, 1}, [](Build b, const Dense& a) { return b.robust(normal_matrix(a)).solve(); }},
    {"rifsrnr", {0, 1}, [](Build b, const Dense& a) { return b.robust_normal(a).solve(); }},
};

// Without a drop tolerance the operator must invert A^T A to rounding; with one it must still
// speed up conjugate gradients.
TEST(RightLooking, ExactWithoutDroppingAndAPreconditionerWithIt) {
    const Matrix poisson = poisson_2d(14);
    // The builders start from the gradient but the iterations solve with the Poisson matrix, so
    // the two must agree. The entries are small whole numbers, for which exact comparison is
    // right.
    ASSERT_EQ(dense(normal_matrix(gradient(14))), dense(poisson));
    const int alone = cg_iterations(poisson);
    for (const auto& builder : builders)
        for (const int status : builder.statuses) {
            SCOPED_TRACE(::testing::Message() << builder.name << " status " << status);
            // A grid, a random matrix and the smallest case of one unknown, where A^T A is 9.
            for (const Dense& a : {gradient(6), dense(random_matrix(30, 2, 5)), Dense{{3}}})
                EXPECT_LT(defect(builder.build({.status = status}, a), dense(normal_matrix(a))), 1e-11);
            const Build dropping{.drop = 0.1, .status = status, .factor_drop = 0.05};
            // At least three tenths of the iterations must be saved: if 40 were needed alone, 27
            // would pass and 28 would not.
            EXPECT_LT(cg_iterations(poisson, builder.build(dropping, gradient(14))), 0.7 * alone);
        }
}

/// The method on full arrays, with unit columns.
struct Model {
    Dense z, l;  ///< by columns; l has the reciprocal pivots and the multipliers
    // The largest number of entries in the columns still waiting for elimination, and the step,
    // counted from 1, that first reached it.
    int most = 0, step = 0;

    // Step i makes the later columns of Z conjugate to column i by subtracting a multiple of it.
    // The plain form takes the products with row i of A, the stabilized one with z_i^T A. A
    // relative tolerance is scaled by the mean magnitude in the column being changed, an absolute
    // one is used as given.
    Model(const Dense& a, bool stabilized, double drop, bool relative)
        : z(identity(static_cast<int>(a.size()))), l(z) {
        const auto dot = [](const auto& x, const auto& y) {
            return std::inner_product(x.begin(), x.end(), y.begin(), 0.);
        };
        for (size_t i = 0; i < a.size(); ++i) {
            // The column is passed as a matrix of one row, so row 0 of the product is z_i^T A.
            const auto v = stabilized ? product({z[i]}, a)[0] : a[i];
            // There is no guard against a zero pivot; the model is meant for the positive definite
            // matrices used here.
            l[i][i] = 1 / dot(v, z[i]);
            int active = 0;
            for (size_t j = i + 1; j < a.size(); ++j) {
                // Only the stabilized form skips small products, and a skipped multiplier stays 0
                // from the identity that l starts as. The mean is taken before the column changes,
                // because arguments are evaluated before the call.
                if (const double p = dot(v, z[j]); !stabilized || std::abs(p) >= 0.1 * drop)
                    subtract(l[i][j] = p * l[i][i], z[i], z[j], relative ? drop * mean(z[j]) : drop);
                // Counted for skipped columns too, since their entries still occupy room.
                active += entries(z[j]);
            }
            // The strict comparison keeps the earliest step when a later one reaches the same
            // total.
            if (active > most) most = active, step = static_cast<int>(i) + 1;
        }
    }

    using Column = std::vector<double>;
    static int entries(const Column& x) { return static_cast<int>(x.size() - std::ranges::count(x, 0.)); }
    // The mean is over the nonzeros only: {1, 0, -3} gives 4 / 2 = 2. The division is sound for
    // the columns of Z, as the 1 in a column's own row is never changed by the columns before it.
    static double mean(const Column& x) {
        return std::accumulate(x.begin(), x.end(), 0., [](double s, double e) { return s + std::abs(e); }) /
               entries(x);
    }
    // Only rows where the subtracted column has an entry are changed and tested. With factor 0.5,
    // x = {1, 0}, y = {0.49, 0.01} and small = 0.03, the first entry becomes -0.01 and is dropped,
    // while the 0.01 stays although it is below the limit.
    static void subtract(double factor, const Column& x, Column& y, double small) {
        for (size_t r = 0; r < x.size(); ++r)
            if (factor * x[r] != 0 && std::abs(y[r] -= factor * x[r]) < small) y[r] = 0;
    }
};

TEST(RightLooking, DropsAsTheMethodOnFullArraysDoes) {
    const Dense a = dense(random_matrix(40, 2, 3));
    const Matrix m = normal_matrix(a);
    // 0 drops by the absolute tolerance, 1 by the relative one; the number also serves as the last
    // flag of the model.
    for (const int dropping : {0, 1}) {
        SCOPED_TRACE(dropping);
        const Model plain(dense(m), false, 0.03, dropping), stabilized(dense(m), true, 0.03, dropping);
        // If both forms gave nearly the same Z, a builder that used the wrong one could pass the
        // comparisons below.
        ASSERT_GT(largest_difference(plain.z, stabilized.z), 1e-3);
        const Build options{.drop = 0.03, .status = 2, .dropping = dropping, .initial_order = 0, .width = 0};
        const auto same = [](const Build& b, const Model& model) {
            EXPECT_LT(largest_difference(b.columns(), model.z), 1e-12);
            // The pointers count from 1, so the one after the last column is the number of entries
            // plus 1.
            EXPECT_EQ(b.fill.size, b.ptr(b.n + 1) - 1);
            // A builder reports its maximum either in fill or in the summary. The sum reads
            // whichever is set, which relies on the other staying 0.
            EXPECT_EQ(b.fill.most + b.summary.smxfil, model.most);
            EXPECT_EQ(b.fill.step + b.summary.smxstp, model.step);
            EXPECT_EQ(b.info, 0);
        };
        same(Build(options).plain(m), plain);
        same(Build(options).windowed(m), plain);
        same(Build(options).stabilized(m), stabilized);
        // Receives A, not m, and must still arrive at the columns that the stabilized form finds
        // from A^T A.
        same(Build(options).normal(a), stabilized);
        same(Build(options).indefinite(m), stabilized);  // every diagonal is large enough to be the next pivot

        // SMSS7 is called directly, so the caller provides the array of pivots and the capacities.
        // A Build holds the results only so that the same checks apply.
        Build fixed{.n = m.n, .d = Array<double>(m.n), .summary = {.sdrops = dropping, .sdiagst = 2}};
        fixed.summary.scolcap = fixed.summary.srowcap = 9999;
        // The matrix is passed twice, and the second time as a copy, because m is constant and is
        // needed again below.
        Matrix w = m;
        SMSS7(m.n, m.ia, m.ja, m.a, fixed.d, fixed.ptr, fixed.ind, fixed.val, w.ia, w.ja, w.a, fixed.summary,
              {.rdrop = 0.03, .rdrop2 = 0.03}, 0);
        // The routine reports through its summary; the count and the status are copied to where
        // the checks look for them.
        fixed.fill.size = fixed.summary.sfill;
        fixed.info = fixed.summary.sinfo;
        same(fixed, plain);
        // The total in smxfilt is lower than that of the model by the order of the matrix, though
        // it is reached in the same step.
        EXPECT_EQ(std::pair(fixed.summary.smxfilt + m.n, fixed.summary.smxstpt), std::pair(plain.most, plain.step));

        // A multiplier that is not stored has corrected Z all the same.
        Build robust = options;
        robust.factor_drop = 0.02;
        // The small multipliers are removed from a finished model, so they have already had their
        // effect on Z. Only those right of the diagonal are tested, which leaves the reciprocal
        // pivots alone.
        Dense kept = stabilized.l;
        for (size_t i = 0; i < kept.size(); ++i)
            for (size_t j = i + 1; j < kept.size(); ++j)
                if (std::abs(kept[i][j]) < robust.factor_drop) kept[i][j] = 0;
        // Makes sure that the tolerance removes something; otherwise the comparison would say
        // nothing about it.
        ASSERT_NE(kept, stabilized.l);
        EXPECT_LT(largest_difference(Build(robust).robust(m).columns(), kept), 1e-12);
        EXPECT_LT(largest_difference(Build(robust).robust_normal(a).columns(), kept), 1e-12);
    }
}

TEST(RightLooking, ProductsBelowATenthOfTheToleranceChangeNothing) {
    // With drop 0.625 the limit is 0.0625. A product of 0.0625 passes, and its multiplier 0.0625 /
    // 0.01 = 6.25 becomes a third entry. At 0.0624 the column is skipped, although 6.24 would be
    // far above the tolerance.
    const auto entries = [](double product) {
        return Build{.drop = 0.625}.stabilized(matrix({{0.01, product}, {product, 1}})).fill.size;
    };
    EXPECT_EQ(entries(0.0625), 3);
    EXPECT_EQ(entries(0.0624), 2);
}

TEST(RightLooking, PoolsAreRaisedCompactedAndGrown) {
    const Matrix m = poisson_2d(12);
    // Three times the number of stored entries, the size to which smaller pools are raised.
    const int least = 3 * (m.ia(m.n + 1) - 1);
    const ScriptedConsole console;
    const Build tight = Build{.level = 1}.plain(m),
                roomy = Build{.column_pool = 1000000, .row_pool = 900000}.plain(m);
    EXPECT_GT(tight.column_pool, least);
    // Shows that the tight build really had to compact, without which the agreement with the roomy
    // one would prove little.
    EXPECT_GT(tight.fill.column_compactions, 0);
    EXPECT_TRUE(has(console.transcript(), "column garbage collection no."));
    EXPECT_LT(largest_difference(tight.columns(), roomy.columns()), 1e-13);
    EXPECT_EQ(roomy.row_pool, 900000);
    EXPECT_EQ(roomy.fill.column_compactions, 0);
    // The builder writes to its options: where no tolerance was asked for, 1e-60 comes back.
    EXPECT_EQ(roomy.drop, 1e-60);
    EXPECT_EQ(roomy.tolerance, 0);
    // Every multiplier is far below 10, so nothing but the diagonal is kept and the pool stays at
    // its least size.
    EXPECT_EQ(Build{.drop = 10}.plain(m).row_pool, least);
}

TEST(RightLooking, KeepsTheEntriesThatTheLeftLookingFormKeeps) {
    const Matrix m = poisson_2d(14);
    const Build right = Build{.drop = 0.003}.plain(m);
    // The comparison is meant to cover a run that compacted and enlarged its pool, so both are
    // required first.
    EXPECT_GT(right.fill.column_compactions, 0);
    EXPECT_GT(right.column_pool, 3 * m.ja.size());

    Build left{.n = m.n};
    // Uses right.drop, the tolerance that the other builder finished with, so that both drop
    // alike.
    ainvsl1(0, 0, m.n, m.ia, m.ja, m.a, left.ptr, left.ind, left.val, left.room, 0, right.drop,
            left.fill.modifications, 1, left.status, 0, left.fill.size, 0, left.info);
    EXPECT_EQ(right.ptr, left.ptr);
    EXPECT_LT(largest_difference(right.columns(), left.columns()), 1e-13);
}

TEST(RightLooking, PivotsThatCannotBeInvertedAreReplacedAndCounted) {
    // The first step gives column 2 the entries -1 and 1, so its pivot is -1 + 1 = 0 and is
    // replaced by 2.2e-16. The third pivot, -4, is replaced by its magnitude. These are the two
    // modifications, and d holds the reciprocals.
    const Matrix m = matrix({{1, 1, 0}, {1, 1, 0}, {0, 0, -4}});
    const Build plain = Build{.status = 2}.plain(m), robust = Build{.status = 0}.robust(m);
    EXPECT_EQ(plain.d, (Array<double>{1, 1 / 2.2e-16, 0.25}));
    EXPECT_EQ(plain.fill.modifications, 2);
    // The first column holds its reciprocal pivot and the multiplier 1. With status 0 the pivot 4
    // gives 0.25, not its root 0.5.
    EXPECT_EQ(robust.val, (Array<double>{1, 1, 1 / 2.2e-16, 0.25}));
    EXPECT_EQ(robust.fill.modifications, 2);
    EXPECT_EQ(robust.tolerance, 2.2e-16);

    const Build windowed = Build{.status = 2}.windowed(matrix({{1e-20, 0}, {0, -4}}));
    // The larger pivot is taken first, so the 0.25 of unknown 2 stands in front. The replacement
    // here is 1.1e-16.
    EXPECT_EQ(windowed.d, (Array<double>{0.25, 1 / 1.1e-16}));
    EXPECT_EQ(windowed.summary.sdmod, 2);

    // A^T A has 4 in all places, so the second pivot vanishes and is the one modification. Here d
    // holds the pivot 4 itself, not its reciprocal.
    const Build wide = Build{.status = 2}.normal({{2, 2}});  // fewer rows than columns
    EXPECT_EQ(wide.fill.modifications, 1);
    EXPECT_EQ(wide.d(1), 4);
    EXPECT_EQ(wide.val.size(), 2 * wide.fill.size);
}

TEST(RightLooking, AColumnThatMissesItsOwnRowEndsTheRun) {
    const Matrix m = matrix({{0, 1}, {1, 0}});
    // The second column of A is zero, hence so is the second diagonal entry of A^T A.
    const Dense empty_column = {{1, 0}, {1, 0}};
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"ainvsr1", [&] { Build{}.plain(m); }},
        {"ainvsr2_s", [&] { Build{}.stabilized(m); }},
        {"ainrq1", [&] { Build{}.normal(empty_column); }},
        {"ainvsr3",
         [&] {
             // The matrix m would not do here, because its two unknowns can form a 2 x 2 pivot. An
             // empty row leaves no such partner.
             Build{}.indefinite(matrix({{0, 0}, {0, 1}}));
         }},
        {"rifsr", [&] { Build{}.robust(m); }},
        {"rifsrnr", [&] { Build{}.robust_normal(empty_column); }},
    };
    for (const auto& [routine, build] : cases) {
        const std::string report = fatal_report(build);
        // The line break ends the name, so that rifsrnr is not accepted where rifsr is expected.
        EXPECT_TRUE(has(report, "1041") && has(report, routine + std::string("\n"))) << report;
    }
    // Declared outside the call, so that its summary can still be read after the run has ended.
    Build windowed;
    EXPECT_TRUE(has(fatal_report([&] { windowed.windowed(m); }), "Matrix is structurally singular"));
    EXPECT_EQ(windowed.summary.sinfo, 24);
}

TEST(RightLooking, NoUnknownsGiveAnEmptyFactor) {
    const Matrix none;
    for (const Build& b : {Build{}.plain(none), Build{}.stabilized(none), Build{}.windowed(none),
                           Build{}.indefinite(none), Build{}.robust(none)}) {
        // Pointers count from 1, so a factor without columns still has the single pointer 1.
        EXPECT_EQ(b.ptr, Array<int>{1});
        EXPECT_EQ(b.fill.size, 0);
    }
}

TEST(ThresholdPivoting, TheWindowRotatesUntilItReachesTheEnd) {
    // On a diagonal matrix elimination leaves the pivots 1, 1, 5, 4 and 3 as they are, so the
    // order shows the choice of the window alone.
    const Matrix diagonal{5, {1, 2, 3, 4, 5, 6}, {1, 2, 3, 4, 5}, {1, 1, 5, 4, 3}};
    const Matrix arrow = matrix({{4, 1, 1}, {1, 4, 0}, {1, 0, 4}});
    const auto order = [](const Matrix& m, int initial_order, int width) {
        return Build{.initial_order = initial_order, .width = width}.windowed(m).order;
    };
    EXPECT_EQ(order(diagonal, 0, 3), (Array<int>{3, 4, 5, 2, 1}));  // 3 1 2 4 5, 3 4 1 2 5, then an exchange
    // The tie between 1 and 2 leaves 1 in front. Then 3, 4 and 5 in turn overtake unknown 2.
    EXPECT_EQ(order(diagonal, 0, 2), (Array<int>{1, 3, 4, 5, 2}));
    // A window wider than the matrix covers what is left, so each step is an exchange: 3 2 1 4 5,
    // 3 4 1 2 5, 3 4 5 2 1.
    EXPECT_EQ(order(diagonal, 0, 99), (Array<int>{3, 4, 5, 2, 1}));
    EXPECT_EQ(order(arrow, 0, 1), (Array<int>{1, 2, 3}));
    // With an initial order, unknown 1, which is coupled to both others, goes last.
    EXPECT_EQ(order(arrow, 1, 1)(3), 1);
    const Matrix ties{4, {1, 2, 3, 4, 5}, {1, 2, 3, 4}, {1, 1, 5, 1}};
    // Both widths choose unknown 3 first. Width 3 stops short of the end and rotates, giving 3 1 2
    // 4; width 4 reaches it and exchanges 3 with 1. The equal pivots left over do not move.
    EXPECT_EQ(order(ties, 0, 3), (Array<int>{3, 1, 2, 4}));
    EXPECT_EQ(order(ties, 0, 4), (Array<int>{3, 2, 1, 4}));
}

TEST(ThresholdPivoting, StatusZeroPutsEachPivotOnTheDiagonalOfItsOwnColumn) {
    const Matrix m = random_matrix(12, 3, 2, true);
    const Build unit = Build{.status = 2}.windowed(m), sorted = Build{.status = 0}.windowed(m);
    // If the pivots were taken in natural order, sorting the columns would change nothing and the
    // test would be empty.
    ASSERT_FALSE(std::ranges::is_sorted(unit.order));
    Dense expected = unit.columns();
    // The unit diagonal is replaced by the reciprocal pivot of the same column; the dense columns
    // count from 0 and the pivots from 1.
    for (int j = 1; j <= m.n; ++j) expected[j - 1][j - 1] = unit.inverse_pivots(j);
    EXPECT_EQ(sorted.columns(), expected);
    EXPECT_EQ(sorted.summary.spivcol, sorted.order(m.n));
    EXPECT_EQ(sorted.summary.sszz, sorted.fill.size);
}

TEST(RobustFactorization, ReportsItsLargestTotalAndTheRoomOfTheFactor) {
    // The factor holds reciprocal roots, 1 / 2, 1 / 4 and 1. After step 1 it has one entry and the
    // inverse two, together 3. Step 2 gives 2 + 1 = 3 again, so the first step is reported.
    const Build diagonal = Build{}.robust(matrix({{4, 0, 0}, {0, 16, 0}, {0, 0, 1}}));
    EXPECT_EQ(diagonal.val, (Array<double>{0.5, 0.25, 1}));
    EXPECT_EQ(std::tuple(diagonal.fill.most, diagonal.fill.step, diagonal.fill.inverse_size), std::tuple(3, 1, 2));

    // Columns of 3, 2 and 1 entries; the room grows by itself, but by 5, 4 and 2 at most.
    const Matrix full = matrix({{4, 1, 1}, {1, 4, 1}, {1, 1, 4}});
    // With room 3 the second column needs 5 places and gets 3 + 3 = 6, enough for the rest. With 5
    // the third column needs 6 and gets 5 + 2 = 7. With 6 nothing grows.
    for (const auto& [before, after] : {std::pair{0, 8}, {3, 6}, {5, 7}, {6, 6}}) {
        const Build b = Build{.room = before}.robust(full);
        EXPECT_EQ(b.room, after) << before;
        EXPECT_EQ(b.fill.size, 6);
    }
    // Two places cannot hold the three candidates of the first column, and 2 + 2 = 4 can.
    EXPECT_EQ((Build{.factor_drop = 9, .room = 2}.robust(full).room), 4);  // for candidates that are not kept, too
}

}  // namespace
}  // namespace torvenix::testing
