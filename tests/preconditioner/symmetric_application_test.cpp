/*
 * Checks the routines that apply a factored symmetric preconditioner or approximate inverse to a
 * vector, using small matrices whose dense products can be formed directly. For routines that
 * solve, the dense product of the factors is multiplied by the computed y and must give back the
 * right side; for routines that multiply, y itself is compared with the dense result. Dense
 * matrices count from 0 while Arrays and sparse indices count from 1, so the helpers shift by one.
 * The example matrices are shared constants, and the tests allocate their own outputs and work
 * vectors.
 */
#include "kx4/preconditioner/symmetric_application.h"

#include "kx4/platform/blas.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

constexpr int n = 5;
const Array<double> right_side{3, -1, 2, 5, -4};

Array<double> times(const Dense& m, creals x) {
    Array<double> y(n, 0.0);
    for (int i = 1; i <= n; ++i)
        for (int j = 1; j <= n; ++j) y(i) += m[i - 1][j - 1] * x(j);
    return y;
}
void expect_near(creals got, creals wanted, const std::string& what) {
    for (int i = 1; i <= n; ++i) EXPECT_NEAR(got(i), wanted(i), 1e-12) << what << ", element " << i;
}

/// One triangle whose diagonal slots hold reciprocal pivots; L is its transpose.
const Matrix upper = matrix({{0.5, 1, 0, 2, 0},  //
                             {0, -0.25, 3, 0, 1},
                             {0, 0, 1, -1, 0},
                             {0, 0, 0, 2, 4},
                             {0, 0, 0, 0, -0.5}});
const Matrix lower = matrix({{0.5, 0, 0, 0, 0},  //
                             {1, -0.25, 0, 0, 0},
                             {0, 3, 1, 0, 0},
                             {2, 0, -1, 2, 0},
                             {0, 1, 0, 4, -0.5}});

// Takes the matrix by value, so the caller's copy keeps its reciprocals. The diagonal 0.5, -0.25,
// 1, 2, -0.5 becomes 2, -4, 1, 0.5, -2; a zero slot would divide by zero.
Dense with_pivots(Dense m) {
    for (int i = 0; i < n; ++i) m[i][i] = 1 / m[i][i];
    return m;
}
template <class Element>
Dense diagonal(Element element) {
    Dense d(n, std::vector<double>(n));
    for (int i = 0; i < n; ++i) d[i][i] = element(i);
    return d;
}

TEST(SymmetricFactors, AreUndoneByTheirProduct) {
    // Since lower is the transpose of upper, the u and ut built here also describe the two cases
    // that read lower.
    const Dense u = with_pivots(dense(upper)), ut = transposed(u);
    const Dense inverse_pivots = diagonal([](int i) { return dense(upper)[i][i]; });
    // The middle matrix for icsappsg carries signs alone: 1, -1, 1, 1, -1, from the negative slots
    // in rows 2 and 5.
    const Dense signs = diagonal([](int i) { return dense(upper)[i][i] < 0 ? -1.0 : 1.0; });
    const struct {
        const char* name;
        // One pointer type serves the whole table, so a routine listed here must have exactly the
        // signature of icsapp.
        decltype(&icsapp) apply;
        const Matrix& factor;
        Dense product;  // takes y back to x
    } cases[] = {
        {"icsapp", icsapp, upper, product(ut, product(inverse_pivots, u))},
        {"icsapp2", icsapp2, upper, product(ut, product(inverse_pivots, u))},
        {"icuuapp", icuuapp, upper, product(ut, u)},
        {"icsappsg", icsappsg, upper, product(ut, product(signs, u))},
        {"icllapp", icllapp, lower, product(ut, u)},
        {"icldlapp", icldlapp, lower, product(ut, product(inverse_pivots, u))},
    };
    for (const auto& c : cases) {
        Array<double> y(n), between(n), result(n);
        c.apply(n, c.factor.ia, c.factor.ja, c.factor.a, right_side, y, both_halves);
        expect_near(times(c.product, y), right_side, c.name);
        // The output of the first half is the input of the second, so the two calls must run in
        // this order.
        c.apply(n, c.factor.ia, c.factor.ja, c.factor.a, right_side, between, first_half);
        c.apply(n, c.factor.ia, c.factor.ja, c.factor.a, between, result, second_half);
        // Compared without a tolerance: splitting the application must not change even the
        // rounding.
        EXPECT_EQ(result, y) << c.name;
    }

    Array<double> y(n);
    icsbwd(n, upper.ia, upper.ja, upper.a, right_side, y);
    Dense operation = dense(upper);
    // Running j down to the diagonal keeps operation[i][i] as the reciprocal pivot until the rest
    // of its row is scaled; it becomes 1 last. Row 1, 0.5 1 0 2 0, turns into 1 -0.5 0 -1 0, so
    // y(1) = 3 + 0.5 - 5 = -1.5.
    for (int i = 0; i < n; ++i)
        for (int j = n - 1; j >= i; --j) operation[i][j] = i == j ? 1 : -operation[i][i] * operation[i][j];
    expect_near(y, times(operation, right_side), "icsbwd");
}

/// A unit upper factor and a pivot matrix with a 2x2 block in rows 2 and 3.
Dense unit_upper() {
    Dense u = dense(upper);
    for (int i = 0; i < n; ++i) u[i][i] = 1;
    return u;
}
const Dense pivots{{2, 0, 0, 0, 0}, {0, 1, 3, 0, 0}, {0, 3, 4, 0, 0}, {0, 0, 0, -5, 0}, {0, 0, 0, 0, 8}};
// A 1 marks a row with a pivot of its own, two neighbouring -1 the rows that share a 2x2 block.
const Array<int> pivot_kinds{1, -1, -1, 1, 1};

TEST(IndefiniteFactors, AreUndoneByTheirProduct) {
    const Dense u = unit_upper();
    Array<double> y(n);
    // The 2x2 block is passed inverted: [1 3; 3 4] has determinant -5, which gives -0.8, 0.6, 0.6,
    // -0.2. The single pivots 2, -5 and 8 are passed as they are.
    ldl2app(n, upper.ia, upper.ja, upper.a, Array<double>{2, -0.8, 0.6, 0.6, -0.2, -5, 8}, pivot_kinds, right_side,
            y, both_halves);
    expect_near(times(product(transposed(u), product(pivots, u)), y), right_side, "ldl2app");

    Array<double> below{1, 3, -1, 2}, middle{4, 1, 5, -2, 3}, above{1, 3, -1, 2}, second(n - 2);
    // The dense copy has to be built before dgttrf, which overwrites its three diagonals with the
    // factors. Below and above start out equal, so one of them fills both sides.
    Dense tridiagonal = diagonal([&](int i) { return middle(i + 1); });
    for (int i = 1; i < n; ++i) tridiagonal[i - 1][i] = tridiagonal[i][i - 1] = below(i);
    Array<int> interchanges(n);
    ASSERT_EQ(dgttrf(n, below, middle, above, second, interchanges), 0);
    ltdlapp(n, upper.ia, upper.ja, upper.a, below, middle, above, second, interchanges, right_side, y);
    expect_near(times(product(transposed(u), product(tridiagonal, u)), y), right_side, "ltdlapp");
}

TEST(OneInverseFactor, IsAppliedFromBothSides) {
    const Dense z = transposed(dense(lower));  // the rows of `lower` are the columns of Z
    const Array<double> d{1, 2, -1, 0.5, 3};
    Array<double> y(n), t(n);
    // Here y is a product, not a solution, so the diagonal of Z enters as stored and is not
    // inverted.
    zdzapp(n, y, lower.ia, lower.ja, lower.a, t, right_side, d);
    const Dense scaling = diagonal([&](int i) { return d(i + 1); });
    expect_near(y, times(product(z, product(scaling, transposed(z))), right_side), "zdzapp");

    // In contrast to ldl2app, the block is given as 1, 3, 3, 4 and not as its inverse, because
    // zdz2app multiplies by the pivots.
    zdz2app(n, lower.ia, lower.ja, lower.a, Array<double>{2, 1, 3, 3, 4, -5, 8}, pivot_kinds, right_side, y, t,
            both_halves);
    expect_near(y, times(product(z, product(pivots, transposed(z))), right_side), "zdz2app");
}

/// Block rows of the given orders; block b also meets every block before it.
struct Blocks {
    // Orders 2, 1, 3 give first = 1, 3, 4, ptr = 1, 2, 4, 7 and ind = 1, 1 2, 1 2 3, with total
    // order 6.
    explicit Blocks(const Array<int>& orders) : size(orders) {
        for (int b = 1; b <= size.size(); ++b) {
            first.append(order + 1);
            order += size(b);
            for (int j = 1; j <= b; ++j) ind.append(j);
            ptr.append(static_cast<int>(ind.size()) + 1);
        }
        // The square of the order is enough room for the stored blocks: orders 2, 1, 3 use 4 + 3 +
        // 18 = 25 of 36 values. Eighths are exact in binary.
        for (int k = 0; k < order * order; ++k) pool.append((k * 7 % 11 - 5) / 8.0);
    }
    /// The block column b as a matrix with its diagonal block on or behind the first place of the segment.
    Dense factor(bool diagonal_first) const {
        // Reads the pool strictly in sequence, each block column by column, so diagonal_first
        // decides which values land in the diagonal block.
        Dense z(order, std::vector<double>(order));
        int at = 1;
        const auto put = [&](int j, int b) {
            for (int column = 0; column < size(b); ++column)
                for (int row = 0; row < size(j); ++row) z[first(j) + row - 1][first(b) + column - 1] = pool(at++);
        };
        for (int b = 1; b <= size.size(); ++b) {
            if (diagonal_first) put(b, b);
            for (int j = 1; j < b; ++j) put(j, b);
            if (!diagonal_first) put(b, b);
        }
        return z;
    }
    int order = 0;
    Array<int> size, ptr{1}, ind, first;
    Array<double> pool;
};

TEST(DenseBlocks, GiveTheProductOfTheWholeFactor) {
    // Both lists need exactly three orders, because the calls below pass 3 as the number of
    // blocks.
    for (const Array<int>& orders : {Array<int>{2, 1, 3}, Array<int>{6, 2, 6}}) {
        const Blocks blocks(orders);
        Array<double> x, y(blocks.order), t(blocks.order);
        Dense column(blocks.order, std::vector<double>(1));
        for (int i = 1; i <= blocks.order; ++i) x.append(column[i - 1][0] = i % 4 - 1.5);
        // Captures y by reference, so each use shows the result of the latest call.
        const auto as_column = [&] {
            Dense c = column;
            for (int i = 1; i <= blocks.order; ++i) c[i - 1][0] = y(i);
            return c;
        };
        blkzzapp(3, blocks.ptr, blocks.ind, blocks.first, blocks.size, blocks.pool, t, x, y);
        const Dense z = blocks.factor(false);
        EXPECT_LT(largest_difference(as_column(), product(z, product(transposed(z), column))), 1e-12);

        // (I + B) D^T (I + B)^T with the diagonal blocks D and the others B; B reaches earlier blocks only
        blkfbapp(3, blocks.ptr, blocks.ind, blocks.first, blocks.size, blocks.pool, t, x, y);
        // Both start as the whole factor; the loop then puts the identity into the diagonal blocks
        // of off and clears d outside them.
        Dense off = blocks.factor(true), d = off;
        for (int b = 1; b <= 3; ++b)
            for (int i = 0; i < blocks.order; ++i)
                for (int j = blocks.first(b) - 1; j < blocks.first(b) - 1 + blocks.size(b); ++j) {
                    const bool inside = i >= blocks.first(b) - 1 && i < blocks.first(b) - 1 + blocks.size(b);
                    if (inside) off[i][j] = i == j;
                    else d[i][j] = 0;
                }
        EXPECT_LT(
            largest_difference(as_column(), product(off, product(transposed(d), product(transposed(off), column)))),
            1e-12);
    }
}

}  // namespace
}  // namespace torvenix
