/*
 * Checks sums, differences, unions and products of sparse matrices in compressed rows against
 * dense arithmetic or small patterns worked out by hand. The fixture holds two random matrices and
 * the size of their united pattern; its tests size the shared output arrays, call a routine and
 * turn the result back into a dense matrix. Products are first counted and then filled, since the
 * count decides how long the column array must be.
 */
#include "kx4/sparse/algebra.h"

#include "kx4/common/messages.h"
#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

struct Pair : ::testing::Test {
    const Matrix a = random_matrix(80, 4, 11), b = random_matrix(80, 3, 12);
    // Members are initialized in the order of their declaration: n needs a, both needs the two
    // matrices, and ic needs n.
    const int n = a.n;
    const Dense da = dense(a), db = dense(b);
    const int both = unicnt(n, n, a.ia, a.ja, b.ia, b.ja);
    Array<int> ic{Array<int>(n + 1)}, jc;
    Array<double> c;

    void room(int entries) {
        jc = Array<int>(entries, 0);
        c = Array<double>(entries, 0.0);
    }
    /// a + factor b
    Dense combined(double factor) const {
        Dense sum = da;
        for (int i = 0; i < n; ++i)
            for (int j = 0; j < n; ++j) sum[i][j] += factor * db[i][j];
        return sum;
    }
    // Starts at the second entry of a row and demands strict growth, so a repeated column fails as
    // well as a misplaced one. Rows with fewer than two entries pass.
    bool sorted() const {
        for (int i = 1; i <= n; ++i)
            for (int k = ic(i) + 1; k < ic(i + 1); ++k)
                if (jc(k - 1) >= jc(k)) return false;
        return true;
    }
};

TEST_F(Pair, AddUpInSortedRows) {
    room(both);
    csradd2(n, n, a.ia, a.ja, a.a, b.ia, b.ja, b.a, ic, jc, c);
    EXPECT_EQ(ic(n + 1) - 1, both);
    EXPECT_TRUE(sorted());
    EXPECT_EQ(dense(n, n, ic, jc, c), combined(1));
    // Reuses the arrays of the sum: the difference has the same union as its pattern, and an entry
    // that cancels would still keep its place.
    csrsub2(n, n, a.ia, a.ja, a.a, b.ia, b.ja, b.a, ic, jc, c);
    EXPECT_EQ(dense(n, n, ic, jc, c), combined(-1));

    const Array<int> pointers = ic, columns = jc;
    patuni(n, n, a.ia, a.ja, b.ia, b.ja, ic, jc);
    EXPECT_EQ(jc, columns);
    int entries;
    // The operands are swapped on purpose; the union and its sorted columns must not depend on
    // their order.
    patunt(n, b.ia, b.ja, a.ia, a.ja, ic, jc, entries);
    EXPECT_EQ(ic, pointers);
    EXPECT_EQ(jc, columns);
    EXPECT_EQ(entries, both);
}

TEST_F(Pair, AddUpWithinTheGivenRoom) {
    room(both);
    // Both start with wrong values, so the checks fail unless csradd sets them.
    int entries = 0, error = 7;
    csradd(n, n, a.ia, a.ja, a.a, b.ia, b.ja, b.a, entries, ic, jc, c, both, error);
    EXPECT_EQ(error, 0);
    EXPECT_EQ(entries, both);
    EXPECT_EQ(dense(n, n, ic, jc, c), combined(1));
    // The array really has this last place, but the call is told it has one fewer. A write beyond
    // the stated room would therefore replace the -5.
    jc(both) = -5;
    csradd(n, n, a.ia, a.ja, a.a, b.ia, b.ja, b.a, entries, ic, jc, c, both - 1, error);
    EXPECT_EQ(error, 1);
    EXPECT_EQ(jc(both), -5);
}

TEST_F(Pair, FillTheirUnionWithTheValuesOfTheFirst) {
    // The outputs enter as a copy of b and are lengthened to the size of the union. Afterwards,
    // places that only b had must hold zero, since the result equals a.
    ic = b.ia, jc = b.ja, c = b.a;
    jc.resize(both);
    c.resize(both);
    unifill(n, n, a.ia, a.ja, a.a, ic, jc, c, both);
    EXPECT_EQ(ic(1), 1);
    EXPECT_EQ(ic(n + 1) - 1, both);
    EXPECT_TRUE(sorted());
    EXPECT_EQ(dense(n, n, ic, jc, c), da);
}

TEST_F(Pair, DifferAsRecords) {
    matrec first, second, difference;
    // The column count is set in the first record alone.
    first.mncol = n;
    first.mrowp = a.ia, first.mcoli = a.ja, first.mvals = a.a;
    second.mrowp = b.ia, second.mcoli = b.ja, second.mvals = b.a;
    matdif(first, second, difference);
    EXPECT_EQ(dense(n, n, difference.mrowp, difference.mcoli, difference.mvals), combined(-1));
}

TEST_F(Pair, HaveAProduct) {
    const Dense expected = product(da, db);
    const int entries = prdcnt(n, n, a.ia, a.ja, b.ia, b.ja);
    room(entries);
    prdnum(n, n, a.ia, a.ja, a.a, b.ia, b.ja, b.a, ic, jc, c);
    EXPECT_EQ(ic(n + 1) - 1, entries);
    // Entries of a product are sums whose terms may be added in another order than in the dense
    // loop, hence the tolerance.
    EXPECT_LT(largest_difference(dense(n, n, ic, jc, c), expected), 1e-12);
    Array<int> pointers(n + 1), columns(entries);
    prdpat(n, n, a.ia, a.ja, b.ia, b.ja, pointers, columns);
    EXPECT_EQ(pointers, ic);
    EXPECT_EQ(columns, jc);

    Array<double> diagonal(n);
    prddiag(n, n, a.ia, a.ja, a.a, b.ia, b.ja, b.a, diagonal);
    for (int i = 1; i <= n; ++i) EXPECT_NEAR(diagonal(i), expected[i - 1][i - 1], 1e-12);
}

TEST(Product, TooLargeForRowPointersIsAnError) {
    // Row pointers count from 1, so the last one is the entry count plus 1: 2147483646 entries end
    // at 2147483647, the largest int. The 64-bit type lets most + 1 be formed without overflow.
    constexpr std::int64_t most = std::numeric_limits<int>::max() - 1;
    EXPECT_EQ(entry_count("prdcnt", most), most);
    const std::string report = fatal_report([&] { entry_count("prdcnt", most + 1); });
    EXPECT_NE(report.find("1101"), std::string::npos) << report;
}

TEST(Product, KeepsTheOrderInWhichColumnsAppear) {
    const Array<int> ia{1, 3, 3}, ja{2, 1}, ib{1, 3, 5}, jb{1, 2, 3, 2};
    Array<int> ic(3), jc(3);
    // Row 1 of the first matrix names column 2 before 1, so row 2 of the second comes first with
    // 3, 2. Row 1 then offers 1, 2, and the repeated 2 is dropped, leaving 3, 2, 1.
    prdpat(2, 3, ia, ja, ib, jb, ic, jc);
    EXPECT_EQ(ic, (Array<int>{1, 4, 4}));
    EXPECT_EQ(jc, (Array<int>{3, 2, 1}));
}

TEST(Product, LeavesOutItsDiagonalOrPutsItFirst) {
    // The product has the rows {1, 2}, {} and {3, 1}.
    const Array<int> ia{1, 3, 3, 5}, ja{1, 2, 3, 1}, ib{1, 2, 3, 4}, jb{1, 2, 3};
    const struct {
        int idg;
        Array<int> ic, jc;
    } cases[] = {{diagonal_in_front, {1, 3, 4, 6}, {1, 2, 2, 3, 1}}, {without_diagonal, {1, 2, 2, 3}, {2, 1}}};
    for (const auto& c : cases) {
        Array<int> ic(4);
        int entries;
        // With the diagonal in front, the empty row 2 still gets its entry 2, so the pointers are
        // 1, 3, 4, 6. Without it, rows 1 and 3 keep one entry each.
        prdcnt2(3, 3, entries, ia, ja, ib, jb, ic, c.idg);
        EXPECT_EQ(ic, c.ic);
        Array<int> jc(entries);
        prdpat2(3, 3, ia, ja, ib, jb, ic, jc, c.idg);
        EXPECT_EQ(jc, c.jc);
    }
}

TEST(Product, HasMoreColumnsThanRows) {
    // [0 1; 1 1] [7 0 0 0; 0 0 0 8] without its diagonal
    const Array<int> ia{1, 2, 4}, ja{2, 1, 2}, ib{1, 2, 3}, jb{1, 4};
    Array<int> ic(3);
    int entries;
    // The column count 4 comes before the row count 2 here, whereas prdpat takes rows first.
    // Column 4 lies beyond the number of rows, and no product entry falls on the diagonal, so none
    // is left out.
    prdcnt2(4, 2, entries, ia, ja, ib, jb, ic, without_diagonal);
    Array<int> jc(entries);
    prdpat2(4, 2, ia, ja, ib, jb, ic, jc, without_diagonal);
    EXPECT_EQ(ic, (Array<int>{1, 2, 4}));
    EXPECT_EQ(jc, (Array<int>{4, 1, 4}));
}

TEST(Product, UpperTriangleOfTheNormalEquations) {
    // M = [1 2 0; 0 3 4], M^T M = [1 2 0; 2 13 12; 0 12 16]
    const Array<int> ia{1, 3, 5}, ja{1, 2, 2, 3};
    const Array<double> a{1, 2, 3, 4};
    Array<int> iat(4), jat(4), ic(4), jc(5);
    Array<double> at(4), c(5);
    // The transpose has 3 rows, hence 4 pointers. The upper triangle has 5 entries, among them 2*2
    // + 3*3 = 13 at (2, 2).
    trnrec(2, 3, ia, ja, a, iat, jat, at);
    prdupn(3, 3, iat, jat, at, ia, ja, a, ic, jc, c);
    EXPECT_EQ(dense(3, 3, ic, jc, c), (Dense{{1, 2, 0}, {0, 13, 12}, {0, 0, 16}}));
}

}  // namespace
}  // namespace torvenix
