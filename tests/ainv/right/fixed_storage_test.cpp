// Two factors in pools that never grow, and what happens when they are full.
#include "kx4/ainv/right/fixed_storage.h"

#include "kx4/ainv/factor_storage.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/sparse/dynamic_update.h"
#include "tests/ainv/right/builders.h"

namespace torvenix::testing {
namespace {

struct Factors {
    int capacity = 100000;
    prcreal tolerances = {};
    // Takes both limits from capacity, so capacity must stay declared above it: members are
    // initialized in order, and {.capacity = 400} then reaches srowcap and scolcap.
    precsum summary = {.sunit = -1, .sdiagst = pivots_in_columns, .srowcap = capacity, .scolcap = capacity};
    int level = 0;
    Matrix z = {}, w = {};
    Array<double> pivots = {};

    Factors& build(const Matrix& m) { return build(m, sparse_rows(transposed(dense(m)))); }
    Factors& build(const Matrix& a, const Matrix& b) {
        // w goes in as the second matrix, by rows, and comes out as the second factor. The
        // overload with one argument passes the transpose here.
        w = b;
        z.n = a.n;
        // The 7 marks pivots that the builder did not compute; the tests look for it in the
        // results.
        pivots = Array<double>(a.n, 7.0);
        SMSS7(a.n, a.ia, a.ja, a.a, pivots, z.ia, z.ja, z.a, w.ia, w.ja, w.a, summary, tolerances, level);
        return *this;
    }
    Operator inverse(int code = apply_wz) const {
        return [*this, code](creals r, reals y) {
            Array<double> t(z.n);
            wzapp(z.n, z.ia, z.ja, z.a, w.ia, w.ja, w.a, r, y, t, code);
        };
    }
};

TEST(FixedStorage, ExactInEveryFormAndAPreconditionerWithDropping) {
    const Matrix m = convection_2d(5), poisson = poisson_2d(14);
    const ScriptedConsole console;
    for (const auto& [status, kept, code] :
         {std::tuple{1, 0, apply_wz}, {0, 0, apply_wz_diagonal}, {0, 1, apply_wz_diagonal_in_w}}) {
        Factors f{.capacity = 400};
        f.summary.sdiagst = status;
        f.summary.sdiagus = kept;
        EXPECT_LT(defect(f.build(m).inverse(code), dense(m)), 1e-12);
        // The factor whose pivots are not kept has its n diagonal entries left out of the count,
        // although they are stored. The sums below then count one diagonal in total.
        EXPECT_EQ(f.summary.sfill, f.z.ja.size() - (kept ? m.n : 0));
        EXPECT_EQ(f.summary.sfillt, f.w.ja.size() - (kept ? 0 : m.n));
        EXPECT_EQ(f.summary.ssztot, f.summary.sfill + f.summary.sfillt);
        EXPECT_GT(f.summary.sncgc, 0);
        EXPECT_EQ(f.z.a(1), kept ? 7 : 0.25);
    }
    EXPECT_TRUE(has(console.transcript(), " Column garbage collection no."));
    // The missing first letter lets the search find both "Row" and "row". A capacity of 400 forces
    // compactions of the columns only.
    EXPECT_FALSE(has(console.transcript(), "ow garbage"));

    // Equal tolerances treat both factors of the symmetric matrix alike; conjugate gradients need
    // a symmetric preconditioner.
    Factors f{.tolerances = {.rdrop = 0.1, .rdrop2 = 0.1}};
    EXPECT_LT(cg_iterations(poisson, f.build(poisson).inverse()), 0.7 * cg_iterations(poisson));
}

TEST(FixedStorage, EachFactorHasItsToleranceAndStoresFillThatEqualsIt) {
    const Matrix m = matrix({{4, 1}, {1, 4}});
    // The only fill is -1/4 in each factor. Z keeps it, since 0.25 is not below 0.25, and has 3
    // entries; W drops it at 0.26 and has 2. The plain builder drops a value equal to its
    // tolerance.
    Factors f{.tolerances = {.rdrop = 0.25, .rdrop2 = 0.26}};
    f.build(m);
    EXPECT_EQ(f.z.ja.size(), 3);
    EXPECT_EQ(f.w.ja.size(), 2);
    EXPECT_EQ(Build{.drop = 0.25}.plain(m).fill.size, 2);
}

TEST(FixedStorage, SmallPivotsAddToTheCounts) {
    const Matrix a = matrix({{-0.1, 0}, {0, 2}}), singular = matrix({{1, 1}, {1, 1}});
    Factors f{.tolerances = {.rdiagtol = 0.5}};
    f.summary.sdmod = 10;
    // The pivot -0.1 is replaced by 0.5, without its sign, and stored as 2. W is built from the
    // unit matrix, whose pivots 1 pass the tolerance, so its count stays 0.
    EXPECT_EQ(f.build(a, matrix({{1, 0}, {0, 1}})).pivots, (Array<double>{2, 0.5}));
    EXPECT_EQ(std::pair(f.summary.sdmod, f.summary.sdmodw), std::pair(11, 0));
    // With no tolerance given, the pivot 1 - 1 = 0 is replaced by 2.2e-16.
    EXPECT_EQ(Factors{}.build(singular).pivots(2), 1 / 2.2e-16);
}

TEST(FixedStorage, SkippedColumnsChangeButAreNoPivots) {
    const Matrix m = matrix({{2, 1, 0}, {1, 4, 0}, {0, 0, 8}});
    const auto factors = [&](int skip) {
        Factors f;
        f.summary.sskip = skip;
        f.summary.sdiagst = pivots_on_diagonal;
        f.build(m);
        EXPECT_EQ(dense(f.z), dense(f.w));
        return dense(f.z);
    };
    // Row j is column j of the factor. Column 1 is skipped as a pivot, so its diagonal stays 7,
    // but pivot 4 of column 2 still changes it by -1/4. Column 2 gets nothing from column 1, so
    // its pivot is 4 and not 3.5.
    EXPECT_EQ(factors(1), (Dense{{7, -0.25, 0}, {0, 0.25, 0}, {0, 0, 0.125}}));
    EXPECT_EQ(factors(9), (Dense{{7, 0, 0}, {0, 7, 0}, {0, 0, 7}}));
    EXPECT_EQ(factors(-2), factors(0));
    EXPECT_EQ(Factors{}.build(Matrix{}, Matrix{}).w.ia, Array<int>{1});
}

TEST(FixedStorage, ReportsOfMissingRoom) {
    const Matrix m = poisson_2d(6);
    const int entries = m.ia(m.n + 1) - 1;
    const Dense unit = identity(m.n);
    const auto report = [](int capacity, int space, const Matrix& a, const Matrix& b) {
        Factors f{.capacity = capacity};
        f.summary.sspace = space;
        return fatal_report([&] { f.build(a, b); });
    };
    EXPECT_TRUE(has(report(entries + 1, 0, m, m), "1102"));
    // One entry more than in the case before lets the setup pass, so the failure moves into the
    // updates, and sspace decides how it is reported.
    EXPECT_TRUE(has(report(entries + 2, 1, m, m), "No space for basis columns"));
    const std::string interrupted = report(entries + 2, 0, m, m);
    EXPECT_TRUE(has(interrupted, "Interrupted basis update") && has(interrupted, "No space for dynamic data"));
    // A capacity of n + 2 holds the unit matrix but not m, so the first factor succeeds and the
    // second cannot start.
    EXPECT_TRUE(has(report(m.n + 2, 0, sparse_rows(unit), m), "internal ERROR"));
    EXPECT_TRUE(has(report(100, 0, matrix({{0, 0}, {0, 1}}), m), "structurally singular"));

    const ScriptedConsole console;  // in the second factor an interruption is survived
    // Tolerance 9 keeps fill out of Z, so the first factor passes in the tight pool and the
    // interruption falls in W, which has no tolerance.
    Factors f{.capacity = entries + 2, .tolerances = {.rdrop = 9}};
    EXPECT_EQ(f.build(m).summary.sinfo, 201);
    EXPECT_EQ(f.summary.sfillt + m.n, f.w.ja.size());
}

TEST(FixedStorage, AnInterruptedUpdateLeavesTheListsInOrder) {
    const Matrix m = poisson_2d(4);
    const ScriptedConsole console;
    for (const auto& [columns, rows, expected] :
         {std::tuple{30, 999, column_pool_full}, {999, 22, row_pool_full}}) {
        dsfactor z;
        z.columns.size = columns;
        z.rows.size = rows;
        z.entries = m.n;
        // Room by pattern must fail first, with the code of the pool that is too small; the
        // smaller request then fits, and the pool runs full during the updates.
        ASSERT_EQ(aidyset(m.n, m.ia, m.ja, z, room_by_pattern, room_by_pattern, 0), expected);
        ASSERT_EQ(aidyset(m.n, m.ia, m.ja, z, room_for_one, room_for_one, 0), room_found);
        aistep step(m.n);
        int modifications = 0, failures = 0;
        for (int k = 1; k < m.n; ++k) {
            ASSERT_TRUE(aidyrow(m.ia, m.ja, m.a, z, k, step));
            aipvrow(z.columns, k, step, 0, modifications, false);
            failures += expected == aidyupd(z, {0, m.n, k, k, step.pind, step.pval, step.pn, step.jlist, step.mult,
                                                step.nj, 0, 0, step.w});
            ASSERT_EQ(z.columns.fault(m.n), nullptr);
            ASSERT_EQ(z.rows.fault(m.n), nullptr);
            // The work vector must be zero again even after an interrupted update, or the next
            // step would add to leftovers.
            EXPECT_EQ(step.w, Array<double>(m.n, 0.0));
            int unlisted = 0;  // entries of unfinished columns, less those of the rows
            // Rows list just the entries of columns after k, each once, so the two totals must
            // agree. An entry stored in only one of the lists would make the difference nonzero.
            for (int j = 1; j <= m.n; ++j) unlisted += (j > k ? z.columns.len(j) : 0) - z.rows.len(j);
            EXPECT_EQ(unlisted, 0);
        }
        // Without a single interruption the checks above would prove nothing.
        EXPECT_GT(failures, 0);
    }
}

}  // namespace
}  // namespace torvenix::testing
