/*
 * Checks incomplete Cholesky factors made of dense blocks, and the solves with diagonal blocks.
 * Blocks cuts a scalar matrix into the block storage that the routines read, small wrappers call
 * one routine each and collect its output in a BlockFactor, and triangle() turns the factor back
 * into a dense matrix. The tests multiply that out and compare it with the matrix, or compare
 * single values with hand calculations. Block numbers and pointers count from 1, dense rows and
 * columns from 0.
 */
#include <cmath>

#include "kx4/incomplete/block_ic0.h"
#include "kx4/incomplete/block_ict.h"
#include "kx4/incomplete/diagonal_blocks.h"
#include "tests/incomplete/cholesky/factor.h"

namespace torvenix::testing {
namespace {

/// The blocks of the upper triangle that are not zero; the sizes repeat, the last one is cut.
struct Blocks {
    int n, nb = 0;
    Array<int> ia{1}, ja, bpos, bs, first;  // first: the row, from 0, at which a block row begins
    Array<double> a;

    Blocks(const Matrix& m, std::vector<int> sizes) : n(m.n) {
        // The body appends the size of the new block, then the step counts it and moves on by that
        // size. For 20 rows and sizes 3, 1, 6, 2 the blocks are 3, 1, 6, 2, 3, 1 and a last one
        // cut from 6 to 4. An empty matrix gets no blocks.
        for (int row = 0; row < n; row += bs(++nb)) {
            first.append(row);
            bs.append(std::min(sizes[nb % sizes.size()], n - row));
        }
        const Dense full = dense(m);
        for (int i = 1; i <= nb; ++i) {
            for (int j = i; j <= nb; ++j) {
                std::vector<double> block;
                each(i, j, [&](int r, int c) { block.push_back(full[r][c]); });
                // A diagonal block stays even if it is zero, so each block row begins with its
                // diagonal block. triangle() relies on that.
                if (j > i && std::ranges::count(block, 0) == std::ssize(block)) continue;
                ja.append(j);
                // The position is taken before the values are appended, so it points at the first
                // of them.
                bpos.append(static_cast<int>(a.size()) + 1);
                for (const double entry : block) a.append(entry);
            }
            ia.append(static_cast<int>(ja.size()) + 1);
        }
    }
    /// The rows and columns of block (i, j), by columns.
    void each(int i, int j, const std::function<void(int, int)>& visit) const {
        // Rows run fastest. The constructor writes blocks in this order and triangle() reads them
        // in it, so both change together.
        for (int c = first(j); c < first(j) + bs(j); ++c)
            for (int r = first(i); r < first(i) + bs(i); ++r) visit(r, c);
    }
};

struct BlockFactor : Factor {
    Array<int> pos;
    // The -1 is no possible count, which exposes an output that was never set.
    int blocks = -1, values = -1;
    double operations = 0, shift = 0;

    /// The upper triangle that is stored, or a selection of its blocks.
    Dense triangle(const Blocks& b, bool diagonal = true, bool others = true) const {
        Dense s = zeros(b.n);
        for (int i = 1; i <= b.nb; ++i)
            for (int k = ptr(i); k < ptr(i + 1); ++k) {
                int at = pos(k);
                const bool wanted = k == ptr(i) ? diagonal : others;
                // The position advances for entries that are not wanted too, otherwise the
                // following ones would be read from the wrong place. The part of a diagonal block
                // below its diagonal is ignored.
                b.each(i, ind(k), [&](int r, int c) { s[r][c] = wanted && r <= c ? val(at) : 0, ++at; });
            }
        return s;
    }
};

Dense gram(const Dense& s) { return product(transposed(s), s); }

BlockFactor ic0(const Blocks& b) {
    BlockFactor f;
    // The routine starts its own count, so this 9 has to come back as 0. ICTVC and ICAJVC add to
    // the value they receive, and their 100 has to survive.
    f.modifications = 9;
    IC0RVC(b.nb, b.ia, b.ja, b.bpos, b.bs, b.a, f.ptr, f.ind, f.val, 1e-16, f.modifications, f.blocks, f.values,
           f.operations);
    // No positions are returned: the factor keeps the pattern of the matrix, and therefore its
    // block positions.
    f.pos = b.bpos;
    return f;
}
BlockFactor shifted_ic0(const Blocks& b, int strategy, double shift, int most) {
    BlockFactor f;
    f.shift = shift;
    IC0RVC2(b.nb, b.ia, b.ja, b.bpos, b.bs, b.a, f.ptr, f.ind, f.val, 1e-16, f.modifications, f.blocks, f.values,
            strategy, f.shift, most, f.operations);
    f.pos = b.bpos;
    return f;
}
BlockFactor ict(const Blocks& b, double drop, int lsize, int dropping = 0, int selection = 0) {
    BlockFactor f;
    f.modifications = 100;
    // The routine takes the selection before the dropping rule, the reverse of this wrapper's
    // order.
    ICTVC(b.nb, b.ia, b.ja, b.bpos, b.bs, b.a, f.ptr, f.ind, f.pos, f.val, 1e-16, f.modifications, drop, lsize,
          selection, dropping, f.blocks, f.values);
    return f;
}
BlockFactor icaj(const Blocks& b, double drop, int indices = 1 << 30, int values = 1 << 30, int selection = 0) {
    BlockFactor f;
    f.modifications = 100;
    ICAJVC(b.nb, b.ia, b.ja, b.bpos, b.bs, b.a, f.ptr, f.ind, f.pos, f.val, 1e-16, f.modifications, drop, indices,
           values, selection, f.blocks, f.values);
    return f;
}

TEST(BlockIc0, EqualsTheShiftedMatrixOnItsPattern) {
    for (const Matrix& m : {poisson_2d(8), random_matrix(60, 1, 1, true), Matrix{0, {1}, {}, {}}}) {
        const Blocks b(m, {2, 1, 6, 3});
        for (const BlockFactor& f : {ic0(b), shifted_ic0(b, 0, 0.5, 0)}) {
            EXPECT_EQ(std::tie(f.ptr, f.ind), std::tie(b.ia, b.ja));
            EXPECT_EQ(std::tuple(f.modifications, f.blocks, f.values), std::tuple(0, b.ja.size(), b.a.size()));
            // The blocks off the diagonal are stored already divided by their pivot block. They
            // form a unit factor U, and the matrix to compare is the gram of D*U, with D from the
            // diagonal blocks.
            Dense unit = f.triangle(b, false, true);
            for (int i = 0; i < m.n; ++i) unit[i][i] = 1;
            const Dense full = dense(m), multiplied = gram(product(f.triangle(b, true, false), unit));
            // Only blocks of the pattern are compared, since fill outside it is discarded and the
            // product differs there.
            for (int i = 1; i <= b.nb; ++i)
                for (int k = b.ia(i); k < b.ia(i + 1); ++k)
                    b.each(i, b.ja(k), [&](int r, int c) {
                        EXPECT_NEAR(multiplied[r][c], full[r][c] + (r == c ? f.shift : 0), 1e-12);
                    });
        }
    }
}

TEST(BlockIc0, CountsOperations) {
    const Blocks b(matrix({{4, 1, 1}, {1, 4, 1}, {1, 1, 4}}), {2, 1});
    EXPECT_EQ(ic0(b).operations, 11 + 15 + 12 + 6);  // pivot, division, update, pivot
    // The shifted routine counts three operations more, even when the shift is zero.
    EXPECT_EQ(shifted_ic0(b, 0, 0, 0).operations, 44 + 3);
}

TEST(BlockIc0, RestartsWhileItCanHelp) {
    const Blocks b(matrix({{-1.2, 0, 0}, {0, 1, 0}, {0, 0, -0.2}}), {1});
    const struct {
        int strategy;
        double shift;
        int most;
        double last_shift;
        int modifications, restarts;
    } cases[] = {
        {1, 0.5, 0, 1.5, 0, 2}, {1, 0.5, -4, 1.5, 0, 2}, {1, -0.5, 1, 0.5, 1, 2},
        {2, 0.5, 0, 0.5, 1, 0}, {1, 0, 0, 0, 2, 0},
    };
    for (const auto& c : cases) {
        ScriptedConsole console;
        const BlockFactor f = shifted_ic0(b, c.strategy, c.shift, c.most);
        EXPECT_EQ(std::pair(f.shift, f.modifications), std::pair(c.last_shift, c.modifications));
        EXPECT_EQ(std::ranges::count(console.transcript(), '\n'), c.restarts);
        EXPECT_EQ(contains(console.transcript(), " New shift is"), c.restarts > 0);
        EXPECT_DOUBLE_EQ(f.val(2), std::sqrt(1 + c.last_shift));
    }
    // No shift turns a NaN pivot into a number, so the first shift must stay and the restarts must
    // end.
    EXPECT_EQ(shifted_ic0(Blocks(matrix({{NAN}}), {1}), 1, 0.5, 0).shift, 0.5);
}

TEST(BlockIct, WithoutDroppingIsExact) {
    for (const Matrix& m : {poisson_2d(8), random_matrix(60, 1, 1, true), Matrix{0, {1}, {}, {}}}) {
        const Blocks b(m, {2, 1, 6, 3});
        for (const BlockFactor& f : {ict(b, 0, b.nb), icaj(b, 0)}) {
            EXPECT_LT(largest_difference(gram(f.triangle(b)), dense(m)), 1e-12);
            // The positions have one element more than the block indices: the last points behind
            // the final value and gives the number of values.
            EXPECT_EQ(std::tuple(f.modifications, f.blocks, f.values),
                      std::tuple(100, f.ptr(b.nb + 1) - 1, f.pos(f.ptr(b.nb + 1)) - 1));
        }
    }
}

TEST(BlockIct, DroppingAndLimits) {
    // Row 1 leaves the candidates -1, -0.5 and -0.25 in columns 3 to 5 of row 2, which has one entry of its own.
    const Blocks b(
        matrix({{4, 2, 2, 1, 1}, {2, 8, 0, 0, 0.25}, {2, 0, 8, 0, 0}, {1, 0, 0, 8, 0}, {1, 0.25, 0, 0, 8}}), {1});
    const struct {
        double drop;
        int lsize, dropping;
        Array<int> columns;
    } cases[] = {
        {0.25, 2, 0, {2, 3, 4, 5}}, {0, 1, 0, {2, 3, 4}}, {0, -2, 0, {2, 3}},
        {0.3, 9, 0, {2, 3, 4}},     {0.3, 9, 1, {2, 3}},  // relative to 8.25 / 4
        {0.3, 9, 5, {2, 3}},
    };
    for (const auto& c : cases) {
        const BlockFactor f = ict(b, c.drop, c.lsize, c.dropping);
        EXPECT_EQ(Array<int>(f.ind.part(f.ptr(2), f.ptr(3) - f.ptr(2))), c.columns) << c.drop << ' ' << c.lsize;
    }
    // What was dropped in one block row is not found again in the next: M equals A on the blocks that stay.
    const Matrix m = random_matrix(60, 2, 2, true);
    const Blocks mixed(m, {2, 1, 3});
    const BlockFactor f = ict(mixed, 0.05, 1);
    const Dense full = dense(m), multiplied = gram(f.triangle(mixed));
    for (int i = 1; i <= mixed.nb; ++i)
        for (int k = f.ptr(i); k < f.ptr(i + 1); ++k)
            mixed.each(i, f.ind(k), [&](int r, int c) { EXPECT_NEAR(multiplied[r][c], full[r][c], 1e-12); });
}

TEST(BlockIct, Compensation) {
    // The block (0.5, 0.25) goes with the ratio sqrt(16 / 4), then (1, 0) with sqrt(17 / 17).
    const Blocks b(matrix({{16, 1, 0.5, 1}, {1, 9, 0.25, 0}, {0.5, 0.25, 4, 0}, {1, 0, 0, 17}}), {2, 1, 1});
    // The first dropped block adds 0.5 * 2 to both diagonal entries of block 1 and 0.5 / 2 to the
    // 4. The second adds 1 to both again and 1 to the 17. So 16 becomes 18, 9 becomes 11, 4
    // becomes 4.25 and 17 becomes 18.
    const Dense expected = {{18, 1, 0, 0}, {1, 11, 0, 0}, {0, 0, 4.25, 0}, {0, 0, 0, 18}};
    EXPECT_LT(largest_difference(gram(icaj(b, 0.26).triangle(b)), expected), 1e-13);
    EXPECT_NEAR(gram(icaj(b, 0.25).triangle(b))[0][3], 1, 1e-14);  // the bound is that before any compensation

    const BlockFactor beside_zero = icaj(Blocks(matrix({{3, 1}, {1, 0}}), {1}), 1);
    // A ratio with the zero diagonal entry is impossible, so the dropped 1 is added to both: 3 + 1
    // and 0 + 1 have the roots 2 and 1.
    EXPECT_EQ(beside_zero.val, (Array<double>{2, 1}));
    const BlockFactor cancelled = icaj(Blocks(matrix({{-1, 1, 1}, {1, 1, 0}, {1, 0, 3}}), {1}), 2);
    // First -1 + 1 gives 0 and 1 + 1 gives 2. The next dropped 1 then meets a zero and goes to
    // both sides, which leaves 1 and 4.
    EXPECT_EQ(cancelled.val, (Array<double>{1, std::sqrt(2), 2}));  // the first compensation leaves a zero pivot

    const Blocks hard(kershaw(), {1});
    // Dropping without compensation forces one pivot to be changed on this matrix; with
    // compensation none is.
    EXPECT_EQ(ict(hard, 1.5, 9).modifications, 101);
    EXPECT_EQ(icaj(hard, 1.1).modifications, 100);
}

TEST(BlockIct, Refusals) {
    const Blocks b(matrix({{4, 1, 1}, {1, 4, 1}, {1, 1, 4}}), {2, 1});
    // The factor has 4 + 2 + 1 = 7 values, yet the smallest limits accepted here are 7 indices and
    // 10 values.
    EXPECT_EQ(icaj(b, 0, 7, 10).values, 7);
    for (const auto& [indices, values] : {std::pair{6, 10}, {7, 9}})
        EXPECT_TRUE(contains(fatal_report([&] { icaj(b, 0, indices, values); }), "space is not sufficient"));
    EXPECT_TRUE(contains(fatal_report([&] { icaj(b, 0, 7, 10, 1); }), "2001"));
    EXPECT_TRUE(contains(fatal_report([&] { ict(b, 0, 0, 0, 1); }), "2001"));
}

TEST(DiagonalBlocks, SolvesEqualTheirFormulas) {
    Matrix m = random_matrix(20, 4, 3, true);
    for (int i = 1; i <= m.n; i += 3)  // indefinite, and in need of interchanges
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) == i) m.a(k) = -0.1;
    const Blocks b(m, {3, 1, 6, 2});
    const Dense full = dense(m);
    Dense d = zeros(m.n), d_and_u = full;
    Array<double> blocks;
    Matrix u{m.n, {1}, {}, {}};
    for (int i = 1; i <= b.nb; ++i) {
        b.each(i, i, [&](int r, int c) { blocks.append(d[r][c] = full[r][c]); });
        for (int r = b.first(i); r < b.first(i) + b.bs(i); ++r) {
            // Clears everything left of the diagonal block, so that d_and_u is D + U.
            std::fill_n(d_and_u[r].begin(), b.first(i), 0);
            // u holds only what lies right of the diagonal blocks, with columns counted from 1.
            for (int c = b.first(i) + b.bs(i); c < m.n; ++c) u.ja.append(c + 1), u.a.append(full[r][c]);
            u.ia.append(static_cast<int>(u.ja.size()) + 1);
        }
    }
    // blkfac overwrites its blocks, and blksgs needs the original ones beside the factored ones,
    // so the factorization works on a copy.
    Array<double> factored = blocks;
    Array<int> pivots(m.n);
    blkfac(m.n, b.nb, b.bs, pivots, factored);
    const auto jacobi = [&](int nb) {
        return dense(m.n, [&](creals r, reals z) { blkjsl(m.n, nb, factored, b.bs, pivots, r, z); });
    };
    const auto gauss_seidel = [&](int nb) {
        return dense(m.n, [&](creals r, reals z) {
            blksgs(m.n, nb, blocks, u.ia, u.ja, u.a, factored, b.bs, pivots, r, z);
        });
    };
    EXPECT_LT(largest_difference(product(jacobi(b.nb), d), identity(m.n)), 1e-12);
    // The preconditioner is (D + U)^T * D^-1 * (D + U), with the Jacobi solve supplying D^-1.
    const Dense formula = product(transposed(d_and_u), product(jacobi(b.nb), d_and_u));
    EXPECT_LT(largest_difference(product(gauss_seidel(b.nb), formula), identity(m.n)), 1e-9);
    // Without blocks both solves have to hand the vector through unchanged.
    EXPECT_EQ(jacobi(0), identity(m.n));
    EXPECT_EQ(gauss_seidel(0), identity(m.n));
}

TEST(DiagonalBlocks, Cuts) {
    const struct {
        decltype(spl11u)* cut;
        int m;
        Dense rows;
        Array<double> r;
        Array<int> s;
    } cases[] = {
        {spl11u, 2, {{1, 0, 3}, {0, 5, 6}, {0, 0, 1}}, {7, 7, 1}, {-1, -2, 3}},
        {spl11u, 0, identity(3), {1, 1, 1}, {1, 2, 3}},
        {spl1c, 2, {{1, 2, 3}, {0, 5, 6}, {0, 8, 9}}, {1, 1, 7}, {1, 2, 3}},
    };
    for (const auto& c : cases) {
        Matrix m = matrix({{1, 2, 3}, {4, 5, 6}, {7, 8, 9}});
        Array<double> r(3, 7);
        Array<int> s{-1, -2, -3};
        c.cut(3, c.m, m.ia, m.ja, m.a, r, s);
        EXPECT_EQ(dense(m), c.rows);
        EXPECT_EQ(std::tie(r, s), std::tie(c.r, c.s));
    }
}

}  // namespace
}  // namespace torvenix::testing
