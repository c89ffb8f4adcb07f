/*
 * Checks permutations, sorts and dropping for matrices in compressed rows, and a counting sort.
 * The permutations work in place, so they are compared with a dense copy made before. The counting
 * kernels must agree with the dropping ones, whose last pointer less 1 is the number of entries
 * kept.
 */
#include "kx4/sparse/rows.h"

#include <cmath>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(Permutation, MovesRowsAndColumns) {
    Matrix m = random_matrix(60, 5, 2);
    const Dense before = dense(m);
    Array<int> perm(m.n), inverse(m.n);
    for (int i = 1; i <= m.n; ++i) {
        // 61 is prime, so i * 7 % 61 takes each value from 1 to 60 exactly once.
        perm(i) = i * 7 % 61;
        inverse(perm(i)) = i;
    }
    Matrix rows_only = m;
    csrsperm(m.n, m.ia, m.ja, m.a, perm, inverse);
    csrrperm(m.n, rows_only.ia, rows_only.ja, rows_only.a, perm);
    const Dense both = dense(m), rows = dense(rows_only);
    for (int i = 1; i <= m.n; ++i)
        for (int j = 1; j <= m.n; ++j) {
            EXPECT_EQ(both[i - 1][j - 1], before[perm(i) - 1][perm(j) - 1]);
            EXPECT_EQ(rows[i - 1][j - 1], before[perm(i) - 1][j - 1]);
        }
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i) + 1; k < m.ia(i + 1); ++k) EXPECT_LT(m.ja(k - 1), m.ja(k));
}

TEST(RowSorts, KeepColumnsAndValuesTogether) {
    const Array<int> ia{1, 4, 4, 5};
    Array<int> ja{3, 1, 2, 1};
    Array<double> a{-3, 2, -1, 7};
    srtcsm(3, ia, ja, a);
    // The first row is ordered by increasing magnitude, signs kept, while row 2 is empty.
    EXPECT_EQ(ja, (Array<int>{2, 1, 3, 1}));
    EXPECT_EQ(a, (Array<double>{-1, 2, -3, 7}));
    srtcsr(3, ia, ja, a);
    EXPECT_EQ(ja, (Array<int>{1, 2, 3, 1}));
    EXPECT_EQ(a, (Array<double>{2, -1, -3, 7}));
    Array<int> pattern{3, 1, 2, 1};
    srtcsp(3, ia, pattern);
    EXPECT_EQ(pattern, ja);
}

TEST(Dropping, KeepsTheDiagonalAndWhatIsLarge) {
    const Matrix m = matrix({{0.1, 4, -1}, {2, 0, 0}, {1, 0, 0.5}});
    const struct {
        const char* what;
        double tol;
        bool relative;
        Dense kept;
    } cases[] = {
        {"a tolerance that an entry just reaches", 2, false, {{0.1, 4, 0}, {2, 0, 0}, {0, 0, 0.5}}},
        {"above everything", 5, false, {{0.1, 0, 0}, {0, 0, 0}, {0, 0, 0.5}}},
        {"relative to the row", 0.5, true, {{0.1, 4, 0}, {2, 0, 0}, {1, 0, 0.5}}},
    };
    // The diagonal 0.1 outlives every tolerance. An entry of magnitude 1 is dropped beside the 4
    // of row 1 but kept in row 3, since the relative tolerance follows the size of the row.
    for (const auto& c : cases) {
        Array<int> ia(4), ja(6);
        Array<double> a(6);
        (c.relative ? dropcpr : dropcp)(3, c.tol, m.ia, m.ja, m.a, ia, ja, a);
        EXPECT_EQ(dense(3, 3, ia, ja, a), c.kept) << c.what;
        EXPECT_EQ((c.relative ? cntdrr : cntdra)(3, c.tol, m.ia, m.ja, m.a), ia(4) - 1) << c.what;
    }
    // Comparisons with NaN are false, so an entry must be dropped for being below the tolerance,
    // not kept for reaching it.
    const Array<double> broken{NAN, 1};
    EXPECT_EQ(cntdra(1, 10, Array<int>{1, 3}, Array<int>{2, 3}, broken), 1) << "a NaN must not vanish";
}

TEST(CountingSort, OrdersByDecreasingKeyAndKeepsTies) {
    Array<int> perm(4);
    icntsd(4, Array<int>{2, 5, 2, 7}, perm, 2, 7);
    EXPECT_EQ(perm, (Array<int>{4, 2, 1, 3}));
    // A single item is already in order, so its key may lie outside the range from 0 to 0.
    icntsd(1, Array<int>{99}, perm, 0, 0);
    EXPECT_EQ(perm(1), 1);
}

}  // namespace
}  // namespace torvenix
