/*
 * Runs the small sparse kernels on matrices of a few rows and compares the results with numbers
 * worked out by hand or through dense arithmetic. Matrices are held by rows with indices from 1:
 * row i occupies places ia(i) to ia(i + 1) - 1 of ja and a. Some kernels take a start and a length
 * per row instead, or rows a fixed stride apart, and the tests build those layouts first. Spare
 * places are filled with values such as 99 or -1, so that reading or writing too far shows in the
 * result.
 */
#include "kx4/sparse/small_operators.h"

#include <cmath>

#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::Dense;
using testing::dense;
using testing::matrix;
using testing::Matrix;

TEST(BlockTriangular, FindsTheComponents) {
    struct Case {
        Array<int> ip, icn, order, blocks;
    };
    // An arc leads to a block that comes earlier: with 1 -> 2, node 2 is placed first. An empty
    // order means that the order is not compared, as within the last component several are
    // possible.
    const Case cases[] = {
        {{1, 2, 3, 4}, {2, 3, 1}, {3, 2, 1}, {1}},       // a cycle
        {{1, 1, 1, 1}, {}, {1, 2, 3}, {1, 2, 3}},        // no arcs
        {{1, 2, 2}, {2}, {2, 1}, {1, 2}},                // 1 -> 2
        {{1, 3, 4, 5, 7}, {2, 3, 1, 4, 3, 1}, {}, {1}},  // two cycles that meet
    };
    for (const Case& c : cases) {
        const int n = static_cast<int>(c.ip.size()) - 1;
        Array<int> length(n), order(n), blocks(n);
        for (int i = 1; i <= n; ++i) length(i) = c.ip(i + 1) - c.ip(i);
        int count;
        ixwork3(n, c.icn, c.ip, length, order, blocks, count);
        // blocks holds the first position of each component, so only its first count entries have
        // a meaning.
        EXPECT_EQ(Array<int>(blocks.part(1, count)), c.blocks);
        if (!c.order.empty()) EXPECT_EQ(order, c.order);
    }
}

// A long chain would end a recursion.
TEST(BlockTriangular, PutsBlocksBelowTheDiagonal) {
    const int n = 300000;  // pairs of nodes, each pair leads to the next
    Array<int> ip(n), length(n), icn, order(n), blocks(n), place(n);
    for (int i = 1; i <= n; ++i) {
        // The start is noted before the row is appended. There is no closing pointer, so length
        // alone marks the end of the last row.
        ip(i) = static_cast<int>(icn.size()) + 1;
        icn.append(i % 2 ? i + 1 : i - 1);
        if (i % 2 == 0 && i < n) icn.append(i + 1);
        length(i) = static_cast<int>(icn.size()) + 1 - ip(i);
    }
    int count;
    blktri(n, icn, ip, length, order, blocks, count);
    EXPECT_EQ(count, n / 2);
    for (int k = 1; k <= n; ++k) place(order(k)) = k;
    // Blocks have two nodes, so positions 1 and 2 belong to block 1, 3 and 4 to block 2. The arc 2
    // -> 3 therefore demands that the pair 3, 4 is placed before the pair 1, 2.
    for (int i = 1; i <= n; ++i)
        for (int p = ip(i); p < ip(i) + length(i); ++p) ASSERT_LE((place(icn(p)) + 1) / 2, (place(i) + 1) / 2);
}

TEST(SmallOperators, RowsOfFixedStride) {
    const Matrix m = matrix({{1, 2, 0}, {0, 0, 3}, {4, 5, 6}});
    const int stride = 3;
    // length has a fourth entry because fstcsr later turns it into the row pointers.
    Array<int> ja(9, 1), length(4);
    Array<double> a(9, 99.0), x{1, 10, 100}, y(3);
    for (int i = 1; i <= 3; ++i) {
        length(i) = m.ia(i + 1) - m.ia(i);
        for (int k = 0; k < length(i); ++k) {
            ja((i - 1) * stride + k + 1) = m.ja(m.ia(i) + k);
            a((i - 1) * stride + k + 1) = m.a(m.ia(i) + k);
        }
    }
    fstmv(stride, 3, x, y, a, ja, length);
    EXPECT_EQ(y, (Array<double>{21, 300, 654}));
    fstmtv(stride, 3, x, y, a, ja, length);
    EXPECT_EQ(y, (Array<double>{401, 502, 630}));
    // This product is the transpose of A A, which has the same Frobenius distance from the
    // identity as A A itself.
    const Dense columns = testing::transposed(dense(m)), product = testing::product(columns, columns);
    double squares = 0;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) squares += std::pow((i == j) - product[i][j], 2);
    EXPECT_DOUBLE_EQ(frbres(3, stride, a, ja, length, m.a, m.ja, m.ia), std::sqrt(squares));
    // Packs the rows in place and destroys the strided layout, so it has to come after the
    // products.
    fstcsr(3, stride, length, ja, a);
    EXPECT_EQ(length, m.ia);
    EXPECT_EQ(dense(3, 3, length, ja, a), dense(m));
}

TEST(SmallOperators, RowsWithStartAndLength) {
    const Matrix m = matrix({{2, 3, 0}, {0, 4, 5}, {0, 0, 8}});
    const Array<int> length{2, 2, 1};
    // x equals the diagonal, so dividing it by the diagonal gives ones. That makes the first
    // inverse-diagonal row 2/2 + 3*4 = 13, and the scaled transposed column 2 becomes 3*1 + 1 = 4.
    // A mode that a routine does not handle leaves y at -1.
    const Array<double> x{2, 4, 8};
    const struct {
        int mode;
        Array<double> forward, transposed;
    } cases[] = {
        {plain_product, {16, 56, 64, 0}, {4, 22, 84, -1}},
        {inverse_diagonal_product, {1 + 12, 1 + 40, 1, 0}, {-1, -1, -1, -1}},
        {scaled_product, {-1, -1, -1, -1}, {1, 4, 6, -1}},
    };
    for (const auto& c : cases) {
        Array<double> y(4, -1.0);
        dsmv(3, 4, m.ia, length, m.ja, m.a, x, y, c.mode);
        EXPECT_EQ(y, c.forward) << c.mode;
        y.fill(-1);
        dsmtv(3, m.ia, length, m.ja, m.a, x, y, c.mode);
        EXPECT_EQ(y, c.transposed) << c.mode;
    }
}

TEST(SmallOperators, FactorsInProductForm) {
    const Matrix m = matrix({{2, 3}, {5, 4}});
    Array<double> x(2), z(3);
    // The upper rows give 2/2 + 3*4 = 13 and 4/4 = 1, then the lower row with a unit diagonal
    // gives 1 + 5*13 = 66.
    lduapp(2, m.ia, Array<int>{1, 4}, m.ja, m.a, Array<double>{2, 4}, x);
    EXPECT_EQ(x, (Array<double>{13, 66}));
    dvmulz(3, 2, x, x, z);
    EXPECT_EQ(z, (Array<double>{169, 4356, 0}));
}

TEST(SmallOperators, LevelsOfATriangle) {
    // Entry (i, j) makes j wait for i: 3 waits for 1 and 4 waits for 3, hence three levels.
    const Matrix m = matrix({{1, 0, 1, 0}, {0, 1, 0, 0}, {0, 0, 1, 1}, {0, 0, 0, 1}});
    Array<int> order(4), start(5), level(4);
    int levels;
    lvlcss(4, m.ia, m.ja, levels, order, start, level);
    EXPECT_EQ(levels, 3);
    EXPECT_EQ(order, (Array<int>{1, 2, 3, 4}));
    EXPECT_EQ(Array<int>(start.part(1, 4)), (Array<int>{1, 3, 4, 5}));
    EXPECT_EQ(level, (Array<int>{1, 1, 2, 3}));
}

TEST(SmallOperators, TransposeOrExpand) {
    const Matrix upper = matrix({{1, 2}, {0, 3}});
    const struct {
        int sym, code;
        Dense result;
    } cases[] = {{0, 11, {{1, 0}, {2, 3}}}, {1, 11, {{1, 2}, {2, 3}}}, {1, 31, {{1, 2}, {0, 3}}}};
    // Code 11 transposes when sym is 0 and fills in the mirrored half when it is 1, while code 31
    // copies. The result is a general matrix, so sym comes back as 0.
    for (const auto& c : cases) {
        Matrix m{2, Array<int>(3), Array<int>(4), Array<double>(4)};
        int sym = c.sym;
        trnexp(2, upper.ia, upper.ja, upper.a, m.ia, m.ja, m.a, sym, c.code);
        EXPECT_EQ(dense(m), c.result);
        EXPECT_EQ(sym, 0);
    }
}

TEST(SmallOperators, ScaledIdentity) {
    const Matrix m = matrix({{2, 1}, {0, 3}});
    // The factor that brings alpha A closest to the identity is trace over squared norm: (2 + 3) /
    // (4 + 1 + 9).
    EXPECT_DOUBLE_EQ(alpha_ident(2, m.ia, m.ja, m.a), 5. / 14);
    EXPECT_DOUBLE_EQ(alpha_aat(2, 2, m.ia, m.ja, m.a), 14. / (25 + 9 + 9 + 81));  // A A^T = [5 3; 3 9]
    const Array<double> zeros(3, 0.0);
    EXPECT_EQ(alpha_aat(2, 2, m.ia, m.ja, zeros), 0);
    const std::string report = testing::fatal_report([&] { alpha_ident(2, m.ia, m.ja, zeros); });
    EXPECT_NE(report.find("alpha_ident: zero matrix"), std::string::npos);

    Array<double> weights(3);
    diagwt(2, m.ia, m.ja, weights);
    EXPECT_EQ(weights, (Array<double>{10, 1, 10}));
}

}  // namespace
}  // namespace torvenix
