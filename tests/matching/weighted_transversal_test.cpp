/*
 * Checks the routines that permute entries onto the diagonal: WT64AD with its five jobs, the
 * kernels beneath it, and mxtrans, which only counts entries. Small matrices are compared with all
 * permutations; larger ones are checked by setting two methods against each other or by scaling,
 * since factors that bring matched entries to 1 and leave none above it prove the largest product.
 * Most tests go through match, which runs one job, and value, which measures the permutation.
 * WT64AD reads the arrays as columns, so the rows of a matrix stored by rows are its columns.
 */
#include "kx4/matching/weighted_transversal.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>

#include "kx4/matching/scaling_factors.h"
#include "kx4/matching/transversal.h"
#include "kx4/matching/transversal_kernels.h"
#include "kx4/sparse/rows.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

/// Magnitude of entry (i, j) for a matrix by columns, -1 where there is none.
double magnitude(const Matrix& m, int i, int j) {
    // Takes the first entry with this row index. A stored zero gives 0 and so differs from a
    // missing entry.
    for (int k = m.ia(j); k < m.ia(j + 1); ++k)
        if (m.ja(k) == i) return std::abs(m.a(k));
    return -1;
}

// What the jobs optimise, over the pairs that fall on stored entries. With none, smallest stays
// infinite.
struct Value {
    int matched = 0;
    double smallest = INFINITY, sum = 0, product = 1;
};
// cperm(i) is the column matched to row i. Pairs without an entry are passed over, so a
// permutation filled up for a singular matrix can be measured too.
Value value(const Matrix& m, cints cperm) {
    Value v;
    for (int i = 1; i <= m.n; ++i) {
        const double a = magnitude(m, i, cperm(i));
        if (a < 0) continue;
        ++v.matched;
        v.smallest = std::min(v.smallest, a);
        v.sum += a;
        v.product *= a;
    }
    return v;
}

// dw holds the n row values first and the n column values after them.
struct Outcome {
    int matched;
    Array<int> cperm, info = Array<int>(10);
    Array<double> dw;
};
Outcome match(int job, const Matrix& m) {
    Outcome o{0, Array<int>(m.n), Array<int>(10), Array<double>(2 * m.n)};
    Array<int> icntl(10);
    // The defaults must be set first, as the next lines replace some of them.
    wt64dflt(icntl);
    icntl(1) = icntl(2) = -1;
    icntl(4) = 1;
    WT64AD(job, m.n, m.ia(m.n + 1) - 1, m.ia, m.ja, m.a, o.matched, o.cperm, o.dw, icntl, o.info);
    return o;
}

// True if p holds each of 1 to its size exactly once.
bool is_permutation(const Array<int>& p) {
    Array<int> sorted = p, identity(p.size());
    std::sort(sorted.begin(), sorted.end());
    std::iota(identity.begin(), identity.end(), 1);
    return sorted == identity;
}

/// Few distinct values, so that ties are common.
Matrix sparse_matrix(int n, unsigned seed, int density, int values) {
    std::mt19937 next(seed);
    Matrix m;
    m.n = n;
    m.ia.append(1);
    for (int j = 1; j <= n; ++j) {
        for (int i = 1; i <= n; ++i)
            if (static_cast<int>(next() % 100) < density) {
                m.ja.append(i);
                // Multiples of 1/8 are exact in binary, so equal magnitudes tie exactly. The signs
                // check that only magnitudes matter.
                m.a.append((next() % 2 ? 1.0 : -1.0) * (1 + next() % values) / 8);
            }
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

TEST(WeightedTransversal, EveryJobReachesTheOptimumOfAllPermutations) {
    int complete = 0;
    for (unsigned seed = 1; seed <= 400; ++seed) {
        // Orders run from 1 to 7, hence at most 5040 permutations. Every third seed has just three
        // magnitudes.
        const Matrix m = sparse_matrix(1 + seed % 7, seed, 30 + seed % 60, seed % 3 ? 1000 : 3);
        if (m.ja.empty()) continue;
        // Zeros replace the infinite start of smallest, which no maximum could pass.
        Value best{0, 0, 0, 0};
        Array<int> p(m.n);
        std::iota(p.begin(), p.end(), 1);
        do {
            const Value v = value(m, p);
            best.matched = std::max(best.matched, v.matched);
            // Only complete matchings compete for the value, as a partial sum or product is not
            // comparable.
            if (v.matched < m.n) continue;
            best.smallest = std::max(best.smallest, v.smallest);
            best.sum = std::max(best.sum, v.sum);
            best.product = std::max(best.product, v.product);
        } while (std::next_permutation(p.begin(), p.end()));

        for (int job = 1; job <= 5; ++job) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", job " + std::to_string(job));
            const Outcome o = match(job, m);
            const Value v = value(m, o.cperm);
            EXPECT_EQ(o.matched, best.matched);
            // The permutation is filled up even when the matching is incomplete, and it must still
            // cover as many entries.
            EXPECT_GE(v.matched, best.matched);
            EXPECT_TRUE(is_permutation(o.cperm));
            // Status 1 reports a singular structure and 0 success.
            EXPECT_EQ(o.info(1), best.matched < m.n);
            if (best.matched < m.n) continue;
            ++complete;
            // Job 1 is judged by its count alone; jobs 2 and 3 are two methods for the same aim
            // and are compared exactly, as no arithmetic alters an entry.
            if (job == 2 || job == 3) EXPECT_EQ(v.smallest, best.smallest);
            if (job == 4) EXPECT_NEAR(v.sum, best.sum, 1e-12 * best.sum);
            if (job == 5) EXPECT_NEAR(v.product, best.product, 1e-12 * best.product);
        }
    }
    // Makes sure that the value checks above were reached often enough to mean something.
    EXPECT_GT(complete, 500);
}

TEST(WeightedTransversal, BothBottleneckMethodsAgreeOnLargerMatrices) {
    for (unsigned seed = 1; seed <= 60; ++seed) {
        const Matrix m = sparse_matrix(80, seed, 3 + seed % 30, 5000);
        // Optimal permutations may differ, so only the smallest matched entry is compared.
        const Outcome paths = match(2, m), thresholds = match(3, m);
        ASSERT_EQ(paths.matched, thresholds.matched);
        if (paths.matched == m.n)
            EXPECT_EQ(value(m, paths.cperm).smallest, value(m, thresholds.cperm).smallest) << seed;
    }
}

TEST(WeightedTransversal, TheOptimumDoesNotDependOnWhenASearchHandsOver) {
    for (unsigned seed = 1; seed <= 60; ++seed) {
        Matrix m = sparse_matrix(50, seed, 4 + seed % 15, seed % 2 ? 5000 : 4);
        // The kernels are called without WT64AD around them, so the signs are removed here.
        for (double& entry : m.a) entry = std::abs(entry);
        const int n = m.n;
        Array<int> lengths(n), p(n);
        for (int j = 1; j <= n; ++j) lengths(j) = m.ia(j + 1) - m.ia(j);
        // Runs each kernel with one setting of patience and collects the counts and optimum
        // values. An incomplete matching contributes 0 for its value, because which entries it
        // holds may vary.
        const auto optimum = [&](std::int64_t patience) {
            Array<double> u(n), v(n);
            int matched;
            std::vector<double> reached{1.0 * largest_transversal(n, m.ja, m.ia, lengths, p, patience)};
            const auto note = [&](double Value::*measure) {
                reached.insert(reached.end(), {1.0 * matched, matched == n ? value(m, p).*measure : 0});
            };
            wt64btl(n, m.ia, m.ja, m.a, p, matched, patience);
            note(&Value::smallest);
            match_by_thresholds(n, m.ia, m.ja, m.a, p, matched, patience);
            note(&Value::smallest);
            wt64spa(n, m.ia, m.ja, m.a, p, matched, u, v, patience);
            note(&Value::sum);
            return reached;
        };
        // Patience may change the route but not the result, so even 0 must give what the usual
        // setting gives.
        for (const int patience : {0, 1, 30}) EXPECT_EQ(optimum(patience), optimum(usual_patience)) << seed;
    }
}

TEST(WeightedTransversal, ScalingFactorsBringMatchedEntriesToOneAndNoneAboveIt) {
    for (unsigned seed = 1; seed <= 20; ++seed) {
        Matrix m = sparse_matrix(60, seed, 15, 1000);
        // Factors from 1e-6 to 1e8 spread the magnitudes, so the scaling has real work to do.
        for (int j = 1; j <= m.n; ++j)
            for (int k = m.ia(j); k < m.ia(j + 1); ++k) m.a(k) *= std::pow(10.0, j % 9 - m.ja(k) % 7);
        const Outcome o = match(5, m);
        ASSERT_EQ(o.matched, m.n);
        // Our rows are the columns of the matching: their factors are the second half.
        mcexpsc(m.n, m.ia, m.ja, m.a, o.dw.from(m.n + 1), o.dw, scale_both);
        // With every entry at most 1, no permutation can have a product above 1, and the matched
        // entries reach it.
        for (int k = 1; k < m.ia(m.n + 1); ++k) EXPECT_LE(std::abs(m.a(k)), 1 + 1e-10);
        for (int i = 1; i <= m.n; ++i) EXPECT_NEAR(magnitude(m, i, o.cperm(i)), 1, 1e-10);
    }
}

TEST(WeightedTransversal, IsOptimalWhereSearchesHaveToGoFar) {
    // A grid with rows in random order and few different magnitudes; then with empty columns.
    for (const int missing : {0, 900}) {
        Matrix m = poisson_2d(150);
        std::mt19937 next(1);
        for (double& value : m.a) value = next() % 100 == 0 ? 2 : 1;
        // For 900, the multiples of 25 up to 22500 are marked with 0 and dropped below; for 0 no
        // index qualifies.
        for (int k = 1; k <= m.ja.size(); ++k)
            if (m.ja(k) % 25 == 0 && m.ja(k) / 25 <= missing) m.ja(k) = 0;
        Array<int> shuffled(m.n);
        std::iota(shuffled.begin(), shuffled.end(), 1);
        std::shuffle(shuffled.begin(), shuffled.end(), next);
        Matrix rows{m.n, {1}, {}, {}};
        // Rows are copied in random order and the marked entries left out, so the pointers are
        // built anew.
        for (const int i : shuffled) {
            for (int k = m.ia(i); k < m.ia(i + 1); ++k) {
                if (m.ja(k) == 0) continue;
                rows.ja.append(m.ja(k));
                rows.a.append(m.a(k));
            }
            rows.ia.append(static_cast<int>(rows.ja.size()) + 1);
        }
        for (int job = 1; job <= 5; ++job) {
            const Outcome o = match(job, rows);
            // Each index that lost its entries costs exactly one match.
            EXPECT_EQ(o.matched, m.n - missing) << "job " << job;
            EXPECT_TRUE(is_permutation(o.cperm));
            const Value v = value(rows, o.cperm);
            EXPECT_GE(v.matched, o.matched);
            EXPECT_GE(v.smallest, 1);
            // The factors prove optimality only for a complete matching by product.
            if (job != 5 || missing > 0) continue;
            // The scaling overwrites the values, which is harmless here because job 5 is the last
            // of the loop.
            mcexpsc(m.n, rows.ia, rows.ja, rows.a, o.dw.from(m.n + 1), o.dw, scale_both);
            EXPECT_LE(*std::max_element(rows.a.begin(), rows.a.end()), 1 + 1e-10);
            EXPECT_GE(value(rows, o.cperm).smallest, 1 - 1e-10);
        }
    }
}

TEST(WeightedTransversal, SingleEntryGetsTheFactorsThatMakeItOne) {
    const Matrix m = matrix({{-4}});
    const Outcome o = match(5, m);
    // The row value is 0 and the column value carries it all: 4 * exp(-log 4) = 1.
    EXPECT_EQ(o.dw, (Array<double>{0, -std::log(4.0)}));

    Matrix zero = m;
    zero.a(1) = 0;
    // A stored zero counts as an entry, so the matching is complete, but its logarithm is infinite
    // and status 2 tells of it.
    EXPECT_EQ(match(5, zero).info(1), 2);
    EXPECT_EQ(match(5, zero).matched, 1);
}

TEST(WeightedTransversal, TellsWhatIsWrongWithItsInput) {
    // Each case has one thing wrong. The detail is the rejected job for -1 and the column at fault
    // for -6 and -7; the last case is only a warning, for a matrix whose second column is empty.
    const struct {
        int job, n, ne;
        Array<int> ip, irn;
        int status, detail;
        const char* message;
    } cases[] = {
        {6, 1, 1, {1, 2}, {1}, -1, 6, " ****** Error in WT64A/AD. INFO(1) = -1 because JOB =          6\n"},
        {1, 0, 1, {1}, {1}, -2, 0, " ****** Error in WT64A/AD. INFO(1) = -2 because N =          0\n"},
        {1, 1, 0, {1, 1}, {}, -3, 0, " ****** Error in WT64A/AD. INFO(1) = -3 because NE =          0\n"},
        {1,
         2,
         2,
         {1, 2, 3},
         {1, 3},
         -6,
         2,
         " ****** Error in WT64A/AD. INFO(1) = -6\n"
         "        Column        2 contains an entry with invalid row index        3\n"},
        {1,
         2,
         3,
         {1, 3, 4},
         {2, 2, 1},
         -7,
         1,
         " ****** Error in WT64A/AD. INFO(1) = -7\n"
         "        Column        1 contains two or more entries with row index        2\n"},
        {1,
         2,
         2,
         {1, 3, 3},
         {1, 2},
         1,
         0,
         " ****** Warning from WT64A/AD. INFO(1) =  1\n        The matrix is structurally singular.\n"},
    };
    for (const auto& c : cases) {
        ScriptedConsole console;
        Array<int> icntl(10), info(10), cperm(2);
        wt64dflt(icntl);
        int matched;
        // No space for dw is passed, since the jobs in this table do not reach a point where it is
        // filled.
        WT64AD(c.job, c.n, c.ne, c.ip, c.irn, Array<double>(c.ne, 1.0), matched, cperm, {}, icntl, info);
        EXPECT_EQ(info(1), c.status);
        EXPECT_EQ(info(2), c.detail);
        EXPECT_EQ(console.transcript(), c.message);
    }
}

TEST(WeightedTransversal, PrintsInputAndOutputOnRequest) {
    ScriptedConsole console;
    const Matrix m = matrix({{2, 0}, {0, 0.5}});
    Array<int> icntl(10), info(10), cperm(2);
    Array<double> dw(4);
    wt64dflt(icntl);
    // With the defaults alone, the test before this one gets messages only; setting this channel
    // to 0 adds the listings.
    icntl(3) = 0;
    int matched;
    // The diagonal entries 2 and 0.5 give the column values -log 2 and log 2 at the end of the
    // listing.
    WT64AD(job_largest_product, 2, 2, m.ia, m.ja, m.a, matched, cperm, dw, icntl, info);
    EXPECT_EQ(console.transcript(),
              " ****** Input parameters for WT64A/AD:\n"
              " JOB =        5\n"
              " N   =        2\n"
              " NE  =        2\n"
              " IP(1:N+1)  =        1       2       3\n"
              " IRN(1:NE)  =        1       2\n"
              " A(1:NE)    =     2.0000E+00    5.0000E-01\n"
              " ****** Output parameters for WT64A/AD:\n"
              " INFO(1:2)  =        0       0\n"
              " NUM        =        2\n"
              " CPERM(1:N) =        1       2\n"
              " DW(1:N)    =     0.0000E+00    0.0000E+00\n"
              " DW(N+1:2N) =    -6.9315E-01    6.9315E-01\n");
}

TEST(WeightedTransversal, SortedColumnsKeepRowsWithTheirValues) {
    const int n = 200;
    Array<int> ip{1, n + 1}, rows(n);
    Array<double> values(n), unsorted(n);
    std::mt19937 next(3);
    for (int k = 1; k <= n; ++k) {
        rows(k) = k;
        // Only 40 different values for 200 places, so the sort meets many ties.
        values(k) = unsorted(k) = next() % 40;
    }
    wt64csort(1, ip, rows, values);
    EXPECT_TRUE(std::is_sorted(values.begin(), values.end(), std::greater<>()));
    // Row k began with unsorted(k), so the row number leads back to the value that must have moved
    // with it.
    for (int k = 1; k <= n; ++k) EXPECT_EQ(values(k), unsorted(rows(k)));
    EXPECT_TRUE(is_permutation(rows));

    Array<double> equal(15, 1.0);
    Array<int> fifteen(15), in_order(15);
    std::iota(fifteen.begin(), fifteen.end(), 1);
    std::iota(in_order.begin(), in_order.end(), 1);
    // Equal values must keep their order, here in a column of fifteen.
    wt64csort(1, Array<int>{1, 16}, fifteen, equal);
    EXPECT_EQ(fifteen, in_order);
}

TEST(Transversal, MovesEarlierLinesToOtherIndices) {
    int matched;
    Array<int> lines(2);
    mxtrans(2, Array<int>{1, 3, 4}, Array<int>{1, 2, 1}, lines, matched);
    EXPECT_EQ(lines, (Array<int>{2, 1}));
    EXPECT_EQ(matched, 2);

    // A chain on which the last line moves all others.
    const int n = 100000;
    Array<int> ia(n + 1), ja(2 * n - 1), chain(n);
    for (int i = 1; i < n; ++i) {
        ia(i) = 2 * i - 1;
        ja(2 * i - 1) = i;
        ja(2 * i) = i + 1;
    }
    ia(n) = 2 * n - 1;
    ja(2 * n - 1) = 1;
    ia(n + 1) = 2 * n;
    mxtrans(n, ia, ja, chain, matched);
    EXPECT_EQ(matched, n);
    EXPECT_EQ(chain(1), n);
    EXPECT_EQ(chain(n), n - 1);
}

TEST(Transversal, IsMaximumForRowsInRandomOrder) {
    for (const int empty_columns : {0, 40}) {
        Matrix m = poisson_2d(60);
        Array<int> shuffled(m.n);
        std::iota(shuffled.begin(), shuffled.end(), 1);
        std::shuffle(shuffled.begin(), shuffled.end(), std::mt19937(1));
        csrrperm(m.n, m.ia, m.ja, m.a, shuffled);
        for (int& column : m.ja)  // columns 3000 + 7 k move to their neighbour, which rows may then hold twice
            if (column > 3000 && column <= 3000 + 7 * empty_columns && column % 7 == 0) ++column;
        // The weighted matching supplies the expected count by another method. It reads the rows
        // as columns, which does not change the size of the largest matching.
        const int expected = match(4, m).matched;
        EXPECT_EQ(expected == m.n, empty_columns == 0);

        int matched;
        Array<int> rows(m.n);
        mxtrans(m.n, m.ia, m.ja, rows, matched);
        EXPECT_EQ(matched, expected);
        EXPECT_TRUE(is_permutation(rows));
        int on_entries = 0;
        // rows(j) is the row given to column j, so the arguments are swapped for a matrix stored
        // by rows.
        for (int j = 1; j <= m.n; ++j) on_entries += magnitude(m, j, rows(j)) >= 0;
        EXPECT_GE(on_entries, expected);

        // All lines at a time, as for large matrices, and a half of them after the others.
        Array<int> lengths(m.n), at_once(m.n, 0);
        for (int i = 1; i <= m.n; ++i) lengths(i) = m.ia(i + 1) - m.ia(i);
        EXPECT_EQ(enlarge_transversal(m.n, m.ja, m.ia, lengths, at_once), expected);
        on_entries = 0;
        // Unmatched columns keep 0, which has to be tested first, as magnitude would otherwise
        // read the pointer of row 0.
        for (int j = 1; j <= m.n; ++j) on_entries += at_once(j) != 0 && magnitude(m, j, at_once(j)) >= 0;
        EXPECT_EQ(on_entries, expected);
    }
}

TEST(Transversal, GivesFreeColumnsTheFreeRowsInOrder) {
    // Rows 1 and 4 are empty, columns 2 and 4 as well.
    int matched;
    Array<int> rows(4);
    // Row 3 has only column 1, so row 2 takes column 3. Free rows 1 and 4 then go to free columns
    // 2 and 4.
    mxtrans(4, Array<int>{1, 1, 3, 4, 4}, Array<int>{1, 3, 1}, rows, matched);
    EXPECT_EQ(matched, 2);
    EXPECT_EQ(rows, (Array<int>{3, 1, 2, 4}));
}

TEST(ScalingFactors, ActOnRowsColumnsBothOrSymmetrically) {
    const double two = std::log(2.0), three = std::log(3.0);
    // The factors are passed as logarithms: rows get 2 and 1, columns 1 and 3.
    const Array<double> r{two, 0}, c{0, three};
    // Mode 4 leaves the matrix as it is. Mode 5 gives row and column i the factor exp((r(i) +
    // c(i)) / 2), here the roots of 2 and 3, so the result stays symmetric.
    const struct {
        int mode;
        Dense scaled;
    } cases[] = {
        {1, {{2, 2}, {1, 1}}},
        {2, {{1, 3}, {1, 3}}},
        {3, {{2, 6}, {1, 3}}},
        {4, {{1, 1}, {1, 1}}},
        {5, {{2, std::sqrt(6)}, {std::sqrt(6), 3}}},
    };
    for (const auto& k : cases) {
        Matrix m = matrix({{1, 1}, {1, 1}});
        mcexpsc(2, m.ia, m.ja, m.a, r, c, k.mode);
        EXPECT_LT(largest_difference(dense(m), k.scaled), 1e-14) << "mode " << k.mode;
    }
}

TEST(WeightedTransversal, KnowsFiveMachineConstants) {
    const Array<double> constants{2.2204460492504e-16, 1.1102230246253e-16, 4.9406564584126e-308,
                                  2.2250738585073e-308, 1.7976931348622e+308};
    // Quotients are compared because the constants span some 600 powers of ten, where no absolute
    // tolerance would fit.
    for (int i = 1; i <= 5; ++i) EXPECT_NEAR(FP05AD(i) / constants(i), 1, 1e-12) << i;
    EXPECT_EQ(testing::fatal_report([] { FP05AD(6); }),
              " INUM =  6 OUT OF RANGE IN FP05AD_mo. EXECUTION TERMINATED.\n");
}

}  // namespace
}  // namespace torvenix
