/*
 * Compares matrix-vector products in several storage forms with a reference product or with
 * results worked out by hand. Random matrices start in compressed rows and are rewritten here as
 * coordinates, as a dense array or, by Jagged, as jagged diagonals. Results of the jagged forms
 * come in permuted row order and are compared through perm.
 */
#include "kx4/sparse/products.h"

#include "kx4/sparse/rows.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

Array<double> vector(int n) {
    Array<double> x(n);
    for (int i = 1; i <= n; ++i) x(i) = 1.0 / i - 0.3;
    return x;
}

void expect_near(creals y, creals expected) {
    ASSERT_EQ(y.size(), expected.size());
    for (int i = 1; i <= y.size(); ++i) EXPECT_NEAR(y(i), expected(i), 1e-12) << i;
}

TEST(Product, OfAMatrixInRowsColumnsAndCoordinates) {
    const Matrix m = random_matrix(50, 4, 1);
    const Array<double> x = vector(m.n);
    const Array<double> expected = times(m, x);
    // The 77 must vanish, since the product replaces y and does not add to it.
    Array<double> y(m.n, 77.0);
    csrmvy(m.n, m.ia, m.ja, m.a, x, y);
    EXPECT_EQ(y, expected);

    Array<int> rows(m.ja.size());
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k) rows(k) = i;
    coomv(m.n, static_cast<int>(m.ja.size()), rows, m.ja, m.a, x, y);
    expect_near(y, expected);

    // The dense array goes column by column: entry (i, j) lies at (j - 1) * 50 + i.
    Array<double> full(50 * 50, 0.0);
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k) full((m.ja(k) - 1) * 50 + i) = m.a(k);
    denmv(m.n, m.n, full, x, y);
    expect_near(y, expected);
}

TEST(Product, OfTheTransposeOfARectangularMatrix) {
    // [1 2 0; 0 3 4]
    const Array<int> ia{1, 3, 5}, ja{1, 2, 2, 3};
    const Array<double> a{1, 2, 3, 4}, x{1, 10}, expected{1, 32, 40};
    Array<double> y{9, 9, 9}, y2 = y;
    csrtmv(2, 3, ia, ja, a, x, y);
    csrtmv2(3, 2, ia, ja, a, x, y2);
    EXPECT_EQ(y, expected);
    EXPECT_EQ(y2, expected);
}

TEST(Product, OfTheColumnsBeyondTheOrder) {
    const Array<int> ia{1, 3, 5}, ja{1, 3, 2, 4};
    Array<double> y(2);
    csrbmv(2, ia, ja, Array<double>{5, 6, 7, 8}, Array<double>{1, 1, 10, 100}, y);
    // Only columns 3 and 4 lie beyond the order 2 and give 6 * 10 and 8 * 100; the 5 and the 7 are
    // left out.
    EXPECT_EQ(y, (Array<double>{60, 800}));
}

TEST(Product, OfOneTriangleHonoursItsMarks) {
    const Array<int> ia{1, 4, 5, 7}, ja{1, 2, -3, 0, 1, 1};
    // Row 1: 2 on the diagonal, 1 beside it, a marked entry; row 2 is marked; row 3 has its diagonal under
    // column 1.
    const Array<double> a{2, 1, 50, 60, 3, 4}, x{1, 10, 100};
    Array<double> y(3);
    csymv1(3, a, ia, ja, x, y);
    // The first entry of a row counts as its diagonal, whatever its column says. The 4 is used
    // twice, as 4 * 100 in row 1 and as 4 * 1 in row 3; row 2 gets only 1 * 1 from row 1.
    EXPECT_EQ(y, (Array<double>{2 + 10 + 400, 1, 300 + 4}));
}

/// Rows by decreasing length within blocks of `block` rows, cut into jagged diagonals; with `apart`, the diagonal
/// of the matrix, first in its rows, is kept without its columns.
struct Jagged {
    // The pointers blkrow, blkjd and jdptr each end with one extra place that closes the last
    // block or diagonal.
    Array<int> perm, blkrow, blkjd, jdptr, ja;
    Array<double> a;

    Jagged(const Matrix& m, int block, bool apart) : perm(m.n) {
        for (int first = 1; first <= m.n; first += block) {
            const int rows = std::min(block, m.n - first + 1);
            Array<int> length(rows);
            for (int i = 1; i <= rows; ++i) length(i) = m.ia(first + i) - m.ia(first + i - 1);
            icntsd(rows, length, perm.from(first), 0, m.n);
            blkrow.append(first);
            blkjd.append(static_cast<int>(jdptr.size()) + 1);
            // icntsd numbers the rows of a block from 1. This turns them into rows of the matrix,
            // so length must be read at perm(i) - first + 1 from here on.
            for (int i = first; i < first + rows; ++i) perm(i) += first - 1;
            for (int j = 0; j < length(perm(first) - first + 1); ++j) {
                jdptr.append(static_cast<int>(a.size()) + 1);
                // Lengths decrease within the block, so the first row that is too short ends the
                // diagonal.
                for (int i = first; i < first + rows && length(perm(i) - first + 1) > j; ++i) {
                    ja.append(apart && j == 0 ? -1 : m.ja(m.ia(perm(i)) + j));
                    a.append(m.a(m.ia(perm(i)) + j));
                }
            }
        }
        blkrow.append(m.n + 1);
        blkjd.append(static_cast<int>(jdptr.size()) + 1);
        jdptr.append(static_cast<int>(a.size()) + 1);
    }
    int diagonals() const { return static_cast<int>(jdptr.size()) - 1; }
};

TEST(Product, OfJaggedDiagonalsGivesTheBitsOfTheRows) {
    Matrix m = random_matrix(700, 9, 5);
    // The diagonal entry moves forward one place per step while the others keep their order. Rows
    // and jagged diagonals then add the same terms in the same order, which the comparison without
    // a tolerance needs.
    for (int i = 1; i <= m.n; ++i)  // the diagonal first
        for (int k = m.ia(i + 1) - 1; k > m.ia(i); --k)
            if (m.ja(k) == i) {
                std::swap(m.ja(k), m.ja(k - 1));
                std::swap(m.a(k), m.a(k - 1));
            }
    const Array<double> x = vector(m.n);
    Array<double> expected(m.n), y(m.n);
    csrmvy(m.n, m.ia, m.ja, m.a, x, expected);
    const auto check = [&](const char* format, const Jagged& j) {
        for (int i = 1; i <= m.n; ++i) ASSERT_EQ(y(i), expected(j.perm(i))) << format << ", row " << i;
    };
    const Jagged plain(m, m.n, false), apart(m, m.n, true), blocks(m, 150, true);
    jadmv(m.n, plain.diagonals(), plain.jdptr, plain.ja, plain.a, x, y);
    check("jad", plain);
    mjamv(m.n, apart.diagonals(), apart.jdptr, apart.ja, apart.a, x, y, apart.perm);
    check("mja", apart);
    pmjmv(static_cast<int>(blocks.blkjd.size()) - 1, blocks.blkjd, blocks.blkrow, blocks.jdptr, blocks.ja, blocks.a,
          x, y, blocks.perm);
    check("pmj", blocks);

    // Even without a single diagonal, y must be cleared of the product before.
    jadmv(m.n, 0, Array<int>{1}, {}, {}, x, y);
    EXPECT_EQ(y, Array<double>(m.n, 0.0));
}

TEST(Product, OfAFactoredSymmetricMatrix) {
    // D = diag(2, 4), U = [0 3; 0 0]: F = [0.5 3; 0 0.25], F^T D F = [0.5 3; 3 18.25]
    Array<double> y(2);
    // F x is (31, 2.5), D makes it (62, 10), and F^T gives 0.5 * 62 = 31 and 3 * 62 + 0.25 * 10 =
    // 188.5.
    fdfmv(2, Array<int>{1, 3, 4}, Array<int>{1, 2, 2}, Array<double>{2, 3, 4}, Array<double>{2, 10}, y);
    EXPECT_EQ(y, (Array<double>{31, 188.5}));
}

}  // namespace
}  // namespace torvenix
