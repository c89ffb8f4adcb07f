// Lists in a pool, and eliminations on them.
#include <map>

#include "kx4/common/session.h"
#include "kx4/sparse/dynamic_lists.h"
#include "kx4/sparse/dynamic_update.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::dense;
using testing::Dense;
using testing::largest_difference;
using testing::matrix;
using testing::Matrix;

/// A pool with the given places; the last one is closed.
dspool pool(Array<int> start, Array<int> len, Array<int> ind, int hwm) {
    dspool p;
    p.start = start;
    p.len = len;
    p.ind = ind;
    p.val = Array<double>(ind.size());
    // Each value is ten times its index, so a test can tell whether the two have moved together.
    for (int k = 1; k <= ind.size(); ++k) p.val(k) = 10 * ind(k);
    p.size = static_cast<int>(ind.size());
    p.hwm = hwm;
    return p;
}

dsfactor load(const Matrix& m, int gap = 5) {
    dsfactor f;
    cs2ds2(m.n, m.ia, m.ja, m.a, f, gap);
    return f;
}

/// The column lists as a full matrix.
Dense picture(int n, const dspool& columns) {
    // The size of the pool, gaps included, bounds the number of entries. ds2csr2 writes each
    // column list as a row, hence the transposition at the end.
    const int nnz = static_cast<int>(columns.ind.size());
    Array<int> ia(n + 1), ja(nnz);
    Array<double> a(nnz);
    ds2csr2(n, columns.start, columns.len, columns.ind, columns.val, ia, ja, a);
    return testing::transposed(dense(n, n, ia, ja, a));
}

TEST(DynamicLists, AnEntryFindsItsPlace) {
    //                                     1  2  3  4  5  6  7  8  9
    dspool p = pool({2, 5, 1}, {2, 1, 0}, {0, 7, 8, 0, 4, 0, 0, 0, 1}, 5);
    // A zero in ind marks a free place. List 1 stands at 2 and 3, so the entry goes to place 1 and
    // the list now begins there; the next prepend finds no place before it.
    EXPECT_TRUE(p.prepend(1, 6, 60));  // before the list
    EXPECT_FALSE(p.prepend(1, 5, 50));
    EXPECT_TRUE(p.append(1, 5, 50));  // behind it
    EXPECT_EQ(p.ind, (Array<int>{6, 7, 8, 5, 4, 0, 0, 0, 1}));
    EXPECT_TRUE(p.append(2, 3, 30));
    EXPECT_EQ(p.hwm, 6);
    EXPECT_TRUE(p.append(3, 2, 20));  // an empty list whose place is taken begins above all others
    EXPECT_EQ(p.ind, (Array<int>{6, 7, 8, 5, 4, 3, 2, 0, 1}));
    // List 1 fills places 1 to 4, and place 5 belongs to list 2. Moving it with one more entry
    // takes 5 places above hwm = 7, but only place 8 is left before the closed one.
    EXPECT_FALSE(p.append(1, 9, 90));  // no room left to move to
    // The last entry of the list fills the hole, so the order within a list is not kept: 6 7 8 5
    // becomes 6 5 8.
    p.remove(1, 7);
    EXPECT_EQ(p.ind, (Array<int>{6, 5, 8, 0, 4, 3, 2, 0, 1}));
    EXPECT_EQ(p.val(2), 50);
    p.remove(1, 7);  // no longer there
    EXPECT_EQ(p.len, (Array<int>{3, 2, 1}));
    EXPECT_EQ(p.fault(3), nullptr);
}

TEST(DynamicLists, CompactionKeepsListsAndSharesTheRoom) {
    // The call takes spare as a request and returns share in it. 0 and 2 are used as given; a
    // negative value has the room worked out from what is free: for -1 with three growing lists 12
    // / (2 * 3 + 2) = 1, with none 12 / 2 = 6. hwm includes the room behind the last list, so list
    // 1 at place 4 with a share of 1 gives 5.
    struct Case {
        int spare, growing;
        Array<int> ind, start;
        int share, hwm;
    };
    // Lists {3}, {} and {1, 2} in the order 3, 1 of the pool; 3 entries in 16 places, 12 to share.
    const Case cases[] = {
        {0, 3, {1, 2, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}, {3, 1, 1}, 0, 3},
        {-5, 3, {1, 2, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}, {3, 1, 1}, 0, 3},
        {-1, 3, {1, 2, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}, {4, 1, 1}, 1, 5},
        {-1, 0, {1, 2, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}, {6, 1, 1}, 6, 12},
        {2, 0, {1, 2, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}, {5, 1, 1}, 2, 7},
    };
    for (const Case& c : cases) {
        dspool p = pool({12, 9, 4}, {1, 0, 2}, {0, 0, 0, 1, 2, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0, 1}, 12);
        int spare = c.spare;
        dspcmp(3, p, 3 - c.growing, spare);
        EXPECT_EQ(p.ind, c.ind) << c.spare << ' ' << c.growing;
        EXPECT_EQ(p.start, c.start);
        EXPECT_EQ(spare, c.share);
        EXPECT_EQ(p.hwm, c.hwm);
        EXPECT_EQ(p.val(p.start(1)), 30);
        EXPECT_EQ(p.fault(3), nullptr);
    }
}

TEST(DynamicLists, OfIndicesOnlyShareTheRoomAmongAllLists) {
    dspool p = pool({12, 9, 4}, {1, 0, 2}, {0, 0, 0, 1, 2, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0, 1}, 12);
    p.val = {};
    int spare = -1;
    dspcmpi(3, p, spare);
    EXPECT_EQ(spare, (16 - 3 - 1) / (2 * 3 + 2));
    EXPECT_EQ(p.start, (Array<int>{4, 1, 1}));
    EXPECT_EQ(p.ind, (Array<int>{1, 2, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1}));
}

TEST(DynamicLists, LoadAMatrixByRowsAndColumns) {
    const Matrix m = matrix({{1, 2, 0}, {3, 4, 5}, {0, 6, 7}});
    dsfactor f = load(m);
    EXPECT_EQ(f.rows.size, 23);
    // Rows of 2, 3 and 2 entries have 4 free places behind them, so row 2 begins at 1 + 2 + 4 = 7.
    // Columns of the same lengths have 5, so column 2 begins at 8. hwm is one less than start(4).
    EXPECT_EQ(f.rows.start, (Array<int>{1, 7, 14, 20}));
    EXPECT_EQ(f.rows.hwm, 19);
    EXPECT_EQ(f.columns.start, (Array<int>{1, 8, 16, 23}));
    EXPECT_EQ(f.columns.hwm, 22);
    EXPECT_EQ(picture(3, f.columns), dense(m));
    EXPECT_EQ(f.columns.fault(3), nullptr);
    EXPECT_EQ(f.rows.fault(3), nullptr);

    const Matrix one_sided = matrix({{1, 2, 3}, {0, 4, 0}, {0, 0, 5}});  // lengths count the columns, not the rows
    f = load(one_sided);
    EXPECT_EQ(f.columns.len, (Array<int>{1, 2, 2}));
    EXPECT_EQ(picture(3, f.columns), dense(one_sided));

    // cs2ds2s takes each row as a column list, so the lists hold the transposed matrix: an upper
    // triangle given by rows becomes a lower one by columns.
    cs2ds2s(3, one_sided.ia, one_sided.ja, one_sided.a, f, 5);
    EXPECT_EQ(f.columns.start, (Array<int>{1, 8, 13, 18}));
    EXPECT_EQ(f.columns.len, (Array<int>{3, 1, 1}));
    EXPECT_EQ(picture(3, f.columns), testing::transposed(dense(one_sided)));

    for (const int gap : {0, -3}) {  // nothing between the lists
        f = load(m, gap);
        EXPECT_EQ(f.rows.start, (Array<int>{1, 3, 6, 8}));
        EXPECT_EQ(picture(3, f.columns), dense(m));
        EXPECT_EQ(f.rows.fault(3), nullptr);
        cs2ds2s(3, one_sided.ia, one_sided.ja, one_sided.a, f, gap);
        EXPECT_EQ(picture(3, f.columns), testing::transposed(dense(one_sided)));
        EXPECT_EQ(f.columns.fault(3), nullptr);
    }
}

TEST(DynamicLists, StartFromTheUnitMatrixOnAPattern) {
    const Matrix m = matrix({{1, 0, 1}, {0, 1, 0}, {1, 0, 1}});
    Array<int> cstart(4), cind(9), rstart(4), rind(2);
    Array<double> cval(9);
    int csize = 9, rsize = 2;
    // Only the upper triangle of the pattern is kept: column 3 holds row 3 with value 1, then row
    // 1 with value 0. rind begins with 2 places and has to grow for 4 entries; both sizes come
    // back as 6.
    csr2dsc3(3, m.ia, m.ja, cstart, cind, cval, csize, rstart, rind, rsize);
    EXPECT_EQ(Array<int>(rstart.part(1, 3)), (Array<int>{1, 3, 4}));
    EXPECT_EQ(Array<int>(rind.part(1, 4)), (Array<int>{1, 3, 2, 3}));
    EXPECT_EQ(cstart, (Array<int>{1, 2, 3, 5}));
    EXPECT_EQ(Array<int>(cind.part(1, 4)), (Array<int>{1, 2, 3, 1}));
    EXPECT_EQ(Array<double>(cval.part(1, 4)), (Array<double>{1, 1, 1, 0}));
    EXPECT_EQ(csize, 6);
    EXPECT_EQ(rsize, 6);
}

TEST(DynamicLists, BecomeCompressedRows) {
    const Array<int> start{5, 1}, len{2, 3};
    Array<int> ind{2, 1, 3, 0, 4, 1, 0, 1}, ia(3), ja(5);
    const Array<double> val{20, 10, 30, 0, 40, 11, 0, 0}, pivots{-1, -2};
    Array<double> a(5);
    // The last argument names, for each row, the column whose value gives way to the pivot: in row
    // 1 column 4 turns from 40 to -1. The lists are unsorted, the rows come out sorted.
    ds2csr3(2, start, pivots, ind, len, val, ia, ja, a, 0, Array<int>{4, 7});
    EXPECT_EQ(ia, (Array<int>{1, 3, 6}));
    EXPECT_EQ(ja, (Array<int>{1, 4, 1, 2, 3}));
    EXPECT_EQ(a, (Array<double>{11, -1, 10, 20, 30}));  // column 7 is not there
    // With 0 the pivot replaces the value in the last column of each sorted row; with 1 the values
    // come out in list order and without pivots.
    ainvfc(2, start, pivots, ind, len, val, ia, ja, a, 0);
    EXPECT_EQ(a, (Array<double>{11, -1, 10, 20, -2}));
    ainvfc(2, start, pivots, ind, len, val, ia, ja, a, 1);
    EXPECT_EQ(a, (Array<double>{40, 11, 20, 10, 30}));
    // List 1 is skipped, index 1 is left out of list 2, and the remaining indices 2 and 3 are
    // renumbered to 1 and 2.
    dsschur(2, 1, start, len, ind, val, ia, ja, a);
    EXPECT_EQ(ia(2), 3);
    EXPECT_EQ(Array<int>(ja.part(1, 2)), (Array<int>{1, 2}));
    ds2csr1(2, start, len, ind, val, ia, ja, a);
    // ds2csr1 uses up the lists: their places in ind are zero afterwards, and only the closed last
    // place keeps its 1.
    EXPECT_EQ(ind, (Array<int>{0, 0, 0, 0, 0, 0, 0, 1}));
}

TEST(DynamicLists, RowOperationsRunBackwards) {
    Array<double> x{1, 10, 100};
    // The second operation goes first: x(2) = 10 + 100 = 110, then x(1) = 1 + 110 = 111. In
    // forward order x(1) would be 11.
    elmrev(2, Array<int>{1, 2}, Array<int>{2, 3}, Array<double>{1, 1}, x);
    EXPECT_EQ(x, (Array<double>{111, 110, 100}));
}

/// One step of Gaussian elimination without pivoting: the pivot vector is column k below the diagonal, divided by
/// the pivot, the multipliers are row k.
struct Step {
    Array<int> pind, jlist;
    Array<double> pval, mult, w;
    dsstep step;

    // w is work space that has to start as zeros, and the elimination test checks that an update
    // leaves it so. With two steps zeros are not skipped, and pval and mult hold two numbers for
    // each index.
    Step(const Dense& a, int k, int steps = 1) : w(static_cast<std::int64_t>(a.size()), 0.0) {
        const int n = static_cast<int>(a.size());
        for (int i = k + steps; i <= n; ++i) {
            if (steps == 1 && a[i - 1][k - 1] != 0) {
                pind.append(i);
                pval.append(a[i - 1][k - 1] / a[k - 1][k - 1]);
            }
            if (steps == 1 && a[k - 1][i - 1] != 0) {
                jlist.append(i);
                mult.append(a[k - 1][i - 1]);
            }
            if (steps == 2) {  // columns k, k + 1 times the inverse of the pivot block, rows k, k + 1
                // The row (x, y) times the inverse of the block (p q; r s) is ((x s - y r) / det,
                // (y p - x q) / det), so det must not be zero.
                const double p = a[k - 1][k - 1], q = a[k - 1][k], r = a[k][k - 1], s = a[k][k],
                             det = p * s - q * r;
                const double x = a[i - 1][k - 1], y = a[i - 1][k];
                pind.append(i);
                pval.append((x * s - y * r) / det);
                pval.append((y * p - x * q) / det);
                jlist.append(i);
                mult.append(a[k - 1][i - 1]);
                mult.append(a[k][i - 1]);
            }
        }
        step = {.n = n,
                .m = k + steps - 1,
                .k = k,
                .pind = pind,
                .pval = pval,
                .pn = static_cast<int>(pind.size()),
                .jlist = jlist,
                .mult = mult,
                .nj = static_cast<int>(jlist.size()),
                .w = w};
    }
};

Dense eliminated(Dense a, int k) {
    const size_t n = a.size();
    // Counting from 0, row and column k are the first behind the pivot; the pivot row and column
    // themselves keep their values.
    for (size_t i = k; i < n; ++i)
        for (size_t j = k; j < n; ++j) a[i][j] -= a[i][k - 1] / a[k - 1][k - 1] * a[k - 1][j];
    return a;
}

// Without dropping, every update leaves the Schur complement, through moves, compactions and growth of the pools.
TEST(DynamicUpdate, EliminatesAMatrix) {
    const int n = 40;
    const Matrix m = testing::random_matrix(n, 2, 7, true);
    const Array<int> all(n, 1);
    // The wrappers give the updates one signature: dsupd2 gets flags that are all one, so it holds
    // back no fill, and dsupd6 the number of its second pivot column.
    const std::pair<const char*, std::function<void(dsfactor&, const dsstep&)>> updates[] = {
        {"dsupd1", dsupd1},
        {"dsupd2", [&](dsfactor& f, const dsstep& s) { dsupd2(f, s, all); }},
        {"dsupd4", dsupd4},
        {"dsupd5", dsupd5},
        {"dsupd6", [](dsfactor& f, const dsstep& s) { dsupd6(f, s, s.k + 1); }},
        {"dsupd7", dsupd7},
    };
    for (const auto& [name, update] : updates) {
        SCOPED_TRACE(name);
        const ScriptedConsole console;
        const int stride = name == std::string("dsupd6") ? 2 : 1;
        // A gap of 1 leaves the lists hardly any room, so fill forces the moves and compactions
        // that the counts below demand.
        dsfactor f = load(m, 1);
        Dense rest = dense(m);
        for (int k = 1; k + stride <= n; k += stride) {
            // The step is built before rest changes, because it needs the pivot rows and columns
            // as they stand before the update. Two single eliminations then match one with a 2 by
            // 2 pivot block.
            const Step step(rest, k, stride);
            for (int s = 0; s < stride; ++s) rest = eliminated(rest, k + s);
            update(f, step.step);
            ASSERT_EQ(f.columns.fault(n), nullptr);
            ASSERT_EQ(f.rows.fault(n), nullptr);
            for (const double w : step.w) ASSERT_EQ(w, 0);

            const int done = k + stride - 1;
            Array<int> ia(n - done + 1), ja(n * n);
            Array<double> a(n * n);
            // The column lists come out as rows numbered from done + 1, so the result is
            // transposed before it is compared with the trailing part of rest.
            dsschur(n, done, f.columns.start, f.columns.len, f.columns.ind, f.columns.val, ia, ja, a);
            const Dense schur = testing::transposed(dense(n - done, n - done, ia, ja, a));
            for (int i = done; i < n; ++i)
                for (int j = done; j < n; ++j) ASSERT_NEAR(schur[i - done][j - done], rest[i][j], 1e-12);
        }
        EXPECT_GT(f.columns.compactions, 0);
        EXPECT_GT(f.rows.compactions, 0);
        EXPECT_GT(f.columns.reallocations, 0);
        EXPECT_NE(console.transcript().find(" column garbage collection no. 1\n"), std::string::npos);
        EXPECT_NE(console.transcript().find(" row garbage collection no. 1\n"), std::string::npos);
    }
}

// With dropping, the lists hold what a full matrix with zeros for missing entries would, and the row lists follow.
TEST(DynamicUpdate, DropsAndFillsThroughAWholeElimination) {
    const int n = 60;
    const Matrix m = testing::random_matrix(n, 3, 11, true);
    for (const auto& [mode, tol] : {std::pair(0, 1e-3), {0, 0.03}, {1, 0.2}}) {
        dsfactor f = load(m, 1);
        Dense plain = dense(m);
        for (int k = 1; k < n; ++k) {
            // plain has zeros for whatever was dropped, so the pivot vector and the multipliers
            // leave those entries out.
            Step step(plain, k);
            step.step.prt = 0;
            step.step.mode = mode;
            step.step.tol = tol;
            dsupd7(f, step.step);
            for (int t = 1; t <= step.step.nj; ++t) {
                const int j = step.jlist(t);
                double sum = 0, count = 0;
                // The mean is over the nonzero entries of the whole column, rows above the pivot
                // included. It has to be taken before the loop below changes the column.
                for (const auto& row : plain) {
                    sum += std::abs(row[j - 1]);
                    count += row[j - 1] != 0;
                }
                const double threshold = mode == 0 ? tol : tol * sum / count;
                for (int e = 1; e <= step.step.pn; ++e) {
                    double& entry = plain[step.pind(e) - 1][j - 1];
                    // At exactly the threshold an entry that was there stays, while fill goes.
                    // Below it both go, except in row j of column j.
                    const bool there = entry != 0;
                    entry -= step.mult(t) * step.pval(e);
                    if (std::abs(entry) < threshold && step.pind(e) != j || !there && std::abs(entry) == threshold)
                        entry = 0;
                }
            }
            ASSERT_LT(largest_difference(picture(n, f.columns), plain), 1e-13) << "step " << k << ", " << tol;
        }
        ASSERT_EQ(f.columns.fault(n), nullptr);
        ASSERT_EQ(f.rows.fault(n), nullptr);
        int entries = 0;
        for (const int length : f.columns.len) entries += length;
        EXPECT_EQ(f.entries, entries);
        EXPECT_EQ(f.rows.len(n), 1);  // the last column is the only one left in the row lists
    }
}

/// A step that sends 1 * (2: 4.5, 3: 1.5, 4: 0.5) from column 1 to the columns 2 and 4 of a matrix of order 4.
struct Small : ::testing::Test {
    //                          column 2 becomes (0.5, 0.5), column 4 (6, -4.5, -1.5)
    dsfactor f = load(matrix({{1, 1, 0, 1}, {1, 5, 0, 0}, {1, 2, 1, 0}, {1, 0, 0, 6.5}}));
    // Column 2 turns into 5 - 4.5 = 0.5 and 2 - 1.5 = 0.5, with fill of -0.5 in row 4. Column 4
    // keeps 6.5 - 0.5 = 6 and gets fill in rows 2 and 3.
    const Array<int> pind{2, 3, 4}, jlist{2, 4};
    const Array<double> pval{4.5, 1.5, 0.5}, mult{1, 1};
    Array<double> w = Array<double>(4, 0.0);
    dsstep step{
        .n = 4, .m = 1, .k = 1, .pind = pind, .pval = pval, .pn = 3, .jlist = jlist, .mult = mult, .nj = 2, .w = w};

    // The rows are sorted because the order within a list is not fixed.
    std::vector<int> column(int j) const {
        const int* first = f.columns.ind.data() + f.columns.start(j) - 1;
        std::vector<int> rows(first, first + f.columns.len(j));
        std::sort(rows.begin(), rows.end());
        return rows;
    }
};
using Rows = std::vector<int>;

TEST_F(Small, WhatIsDroppedAndWhatIsStored) {
    // dsupd2 stores new entries where the row or the column has a flag, so (4, 2) is allowed and
    // (3, 4) is not.
    const auto flags = Array<int>{1, 1, 0, 0};
    // Two numbers for each row, with the sums 4.5, 1.5 and 0.5 that pval holds.
    const Array<double> pairs{4, 0.5, 1, 0.5, 0.25, 0.25}, ones(4, 1.0);  // the same from two pivot columns
    const std::map<int, std::function<void()>> update = {
        {1, [&] { dsupd1(f, step); }},
        {2, [&] { dsupd2(f, step, flags); }},
        {4, [&] { dsupd4(f, step); }},
        {5, [&] { dsupd5(f, step); }},
        {6,
         [&] {
             dsstep two = step;
             two.pval = pairs;
             two.mult = ones;
             dsupd6(f, two, 3);
         }},
        {7, [&] { dsupd7(f, step); }},
    };
    struct Case {
        int routine, mode;
        double tol;
        int m;
        Rows column2, column4;
        int k = 1;
    };
    // The order of the cases matters: f is restored for each, but the modes kept in the session
    // are not, and mode 2 takes up what the same routine had last. For dsupd7 that is mode 1, so
    // column 2 has the threshold 0.2 * 8 / 3 = 0.53 and loses its 0.5. For dsupd1 it is mode 0, so
    // the threshold is 0.2 and the 0.5 stays.
    const Case cases[] = {
        {7, 0, 0.5, 1, {1, 2, 3}, {1, 2, 3, 4}},  // at the threshold an entry stays, fill is not stored
        {7, 0, 0.6, 1, {1, 2}, {1, 2, 3, 4}},     // the own index stays
        {7, 0, 1.5, 1, {1, 2}, {1, 2, 4}},
        {1, 0, 0.6, 1, {1}, {1, 2, 3, 4}},
        {4, 0, 0.6, 1, {1}, {1, 2, 3, 4}},
        {7, 1, 0.2, 1, {1, 2}, {1, 2, 3, 4}},        // relative: 0.2 * 8/3 and 0.2 * 7.5/2
        {7, 2, 0.2, 1, {1, 2}, {1, 2, 3, 4}},        // the mode is remembered
        {1, 2, 0.2, 1, {1, 2, 3, 4}, {1, 2, 3, 4}},  // by each routine for itself
        {5, 0, 0.1, 3, {1, 2, 4}, {1, 2, 4}},        // row 3 is the pivot row
        {2, 0, 0.1, 1, {1, 2, 3, 4}, {1, 2, 4}},     // 3 and 4 do not meet
        {2, 0, 0.6, 1, {1}, {1, 2, 4}},
        {5, 0, 0.6, 1, {1, 2}, {1, 2, 3, 4}},
        {6, 0, 0.6, 1, {1, 2}, {1, 2, 3, 4}},
        {1, 0, 0.6, 1, {1, 2}, {1, 3, 4}, 3},  // nothing above row k
        {2, 0, 0.6, 1, {1, 2}, {1, 4}, 3},
    };
    // The session outlives a test, so a mode left for dsupd1 by an earlier one is cleared.
    session().mode("dsupd1") = {};
    const dsfactor before = f;
    for (const Case& c : cases) {
        f = before;
        step.mode = c.mode;
        step.tol = c.tol;
        step.m = c.m;
        step.k = c.k;
        update.at(c.routine)();
        EXPECT_EQ(column(2), c.column2) << "dsupd" << c.routine << " with mode " << c.mode << ", " << c.tol;
        EXPECT_EQ(column(4), c.column4) << "dsupd" << c.routine << " with mode " << c.mode << ", " << c.tol;
        EXPECT_EQ(f.rows.fault(4), nullptr);
    }
}

// A negative tolerance, or one that a broken column has made NaN, lets every fill through: each of them once.
TEST_F(Small, NoEntryIsStoredTwice) {
    const dsfactor before = f;
    for (const double tol : {-1.0, std::numeric_limits<double>::quiet_NaN()}) {
        f = before;
        step.tol = tol;
        dsupd7(f, step);
        // column() keeps repeated rows, so an entry stored twice would make the vector longer.
        EXPECT_EQ(column(2), (Rows{1, 2, 3, 4})) << tol;
        EXPECT_EQ(column(4), (Rows{1, 2, 3, 4})) << tol;
    }
}

TEST_F(Small, WhatBecomesOfThePivotColumn) {
    const dsfactor before = f;
    // With no column to update, only the clearing away of the pivot column remains. dsupd7 takes
    // it out of the row lists but keeps its own list; dsupd2 and dsupd4 empty that list, and of
    // these two only dsupd4 lowers the count of entries by its 4.
    step.nj = 0;
    dsupd7(f, step);
    EXPECT_EQ(column(1), (Rows{1, 2, 3, 4}));
    EXPECT_EQ(f.rows.len, (Array<int>{2, 1, 2, 1}));  // no row holds column 1 any more
    f = before;
    dsupd6(f, step, 3);
    EXPECT_EQ(f.rows.len, (Array<int>{2, 1, 1, 1}));  // nor column 3
    f = before;
    dsupd2(f, step, pind);
    EXPECT_EQ(column(1), Rows{});
    EXPECT_EQ(f.entries, before.entries);
    f = before;
    dsupd4(f, step);
    EXPECT_EQ(column(1), Rows{});
    EXPECT_EQ(f.entries, before.entries - 4);
}

/// Column 3 of a matrix of order 3, with or without an entry 1 in row 2, receives a multiple of a pivot vector.
struct Compensation : ::testing::Test {
    dsfactor f;
    Array<int> mark1{0, 0, 0}, mark2{0, 0, 0};
    Array<double> d;

    void update(double entry, const Array<int>& pind, const Array<double>& pval, double factor, double tol) {
        // A zero is not stored, so with entry = 0 column 3 starts empty. pn is fixed at 2 below,
        // so pind and pval need two entries.
        f = load(matrix({{1, 0, 0}, {0, 1, entry}, {0, 0, 0}}));
        const Array<int> jlist{3};
        const Array<double> mult{factor};
        Array<double> w(3, 0.0);
        dsupd3(f,
               {.n = 3,
                .m = 1,
                .k = 1,
                .pind = pind,
                .pval = pval,
                .pn = 2,
                .jlist = jlist,
                .mult = mult,
                .nj = 1,
                .tol = tol,
                .w = w},
               d, mark1, mark2);
    }
};

TEST_F(Compensation, WhatIsSmallAgainstTheDiagonalsGoesThere) {
    struct Case {
        double tol, factor;
        Array<double> d;
        double entry;  // (2, 3), 1 before
        int length;    // of column 3
    };
    // With factor 1 the update takes 1 from (2, 3) and 2 from (3, 3). Against the diagonals that
    // is 1 / sqrt(9 * 16) = 0.083 and 2 / 16 = 0.125, both above 0.05 and below 0.5. When
    // rejected, the 1 adds sqrt(9 / 16) = 0.75 to d(2) and 1 / 0.75 to d(3), and the 2 goes to
    // d(3) twice. With factor 20, 20 * 0.75 = 15 is more than 0.95 * 9 and is cut to that.
    const Case cases[] = {
        {0.05, 1, {4, 9, 16}, 0, 2},                        // applied, and stored at (3, 3)
        {0.50, 1, {4, 9.75, 16 + 1 / 0.75 + 2 + 2}, 1, 1},  // rejected, both of them
        {0.50, -1, {4, 10, 16 + 1 + 2}, 1, 1},              // a diagonal that would grow does
        {9, 20, {4, 9 * 1.95, 16 * 1.95 * 2.9}, 1, 1},      // never more than 0.95 of the diagonals
    };
    for (const Case& c : cases) {
        d = {4, 9, 16};
        // Marks left by the case before would change how the diagonals are treated.
        mark1.fill(0);
        update(1, {3, 2}, {2, 1}, c.factor, c.tol);
        for (int i = 1; i <= 3; ++i) EXPECT_DOUBLE_EQ(d(i), c.d(i)) << c.tol << ' ' << c.factor;
        EXPECT_EQ(picture(3, f.columns)[1][2], c.entry);
        EXPECT_EQ(f.columns.len(3), c.length);
        EXPECT_EQ(mark1, (Array<int>{0, 1, 1}));
    }
}

// Taken first, the smaller entry would raise d(3) so far that the larger one is refused as well.
TEST_F(Compensation, TheLargestEntryComesFirst) {
    d = {1, 1, 1};
    // Taken first, 0.5 / sqrt(1 * 1) = 0.5 exceeds 0.46 and is stored; then 0.25 is refused and
    // added to d(1) and d(3). The other way round d(3) would be 1.25 already, and 0.5 / sqrt(1.25)
    // = 0.447 would be too small.
    update(0, {1, 2}, {-0.25, -0.5}, 1, 0.46);
    EXPECT_EQ(picture(3, f.columns)[1][2], 0.5);
    EXPECT_EQ(d, (Array<double>{1.25, 1, 1.25}));
}

TEST_F(Compensation, AMarkedDiagonalIsSparedUntilTwoTouchedRowsMeet) {
    for (const int touched : {0, 1}) {
        d = {4, 9, 16};
        mark1 = {1, touched, 1};
        mark2 = {1, 1, 1};
        update(1, {3, 2}, {2, 1}, 1, 0.05);
        EXPECT_EQ(f.columns.len(3), 1);  // nothing at (3, 3)
        EXPECT_EQ(d, (Array<double>{4, 9, 16}));
        // With touched = 1, entry (2, 3) joins two rows marked in mark1, and mark2 is cleared for
        // both. This call still leaves their diagonals as they are.
        EXPECT_EQ(mark2, (Array<int>{1, 1 - touched, 1 - touched}));
    }
}

}  // namespace
}  // namespace torvenix
