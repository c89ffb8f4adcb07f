/*
 * Factors the dense diagonal blocks of a matrix and solves with them, alone or inside a symmetric
 * Gauss-Seidel sweep, and cuts sparse factors down in place. A Block is a cursor over the packed
 * blocks: for_each_block moves it forward, and the backward sweep starts from the end block that
 * this returns. blkfac must run before either solve, and blksgs needs the unfactored blocks
 * besides.
 */
#include "kx4/incomplete/diagonal_blocks.h"

#include <cstdlib>

#include "kx4/common/errors.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/products.h"
#include "kx4/sparse/row_filter.h"

namespace torvenix {

namespace {

/// A diagonal block: its first row, its order, and where its values begin.
struct Block {
    // An order of 0 makes the first step land on row 1 and position 1. Orders 2 and 3 give blocks
    // at rows 1 and 3, positions 1 and 5, and an end block at row 6, position 14.
    int row = 1, order = 0;
    std::int64_t position = 1;

    Block next(int next_order) const { return {row + order, next_order, position + std::int64_t{order} * order}; }
    Block previous(int its_order) const {
        return {row - its_order, its_order, position - std::int64_t{its_order} * its_order};
    }
    /// Its part of x := D^-1 x.
    void solve(creals factored, cints pivots, reals x) const {
        // The 'U' must match the triangle that blkfac has factored.
        dsytrs('U', order, 1, factored.from(position), order, pivots.from(row), x.from(row), order);
    }
};

/// Visits the blocks in their order; returns the empty block behind the last.
template <class Visit>
Block for_each_block(int nb, cints sizes, Visit visit) {
    Block block;
    for (int k = 1; k <= nb; ++k) visit(block = block.next(sizes(k)));
    return block.next(0);
}

}  // namespace

void blkfac(int, int nb, cints sizes, ints pivots, reals blocks) try {
    for_each_block(nb, sizes, [&](const Block& block) {
        dsytrf('U', block.order, blocks.from(block.position), block.order, pivots.from(block.row));
    });
} catch (const std::bad_alloc&) { fail_to_allocate("blkfac"); }

void blkjsl(int n, int nb, creals factored, cints sizes, cints pivots, creals b, reals x) {
    dcopy(n, b, x);
    for_each_block(nb, sizes, [&](const Block& block) { block.solve(factored, pivots, x); });
}

void blksgs(int n, int nb, creals blocks, cints iu, cints ju, creals u, creals factored, cints sizes, cints pivots,
            creals b, reals x) {
    // One buffer of the largest order serves all blocks; a product written straight into x would
    // destroy components that it still has to read.
    Array<double> product = allocated<double>("blksgs", imaxv(nb, sizes));
    dcopy(n, b, x);
    Block block = for_each_block(nb, sizes, [&](const Block& solved) {  // x := D (D + U^T)^-1 x
        solved.solve(factored, pivots, x);
        // Row i of U acts here as a column of U^T and updates the later blocks. It needs the
        // solved x, so the multiplication by D has to follow.
        for (int i = solved.row; i < solved.row + solved.order; ++i)
            for (int k = iu(i); k < iu(i + 1); ++k) x(ju(k)) -= x(i) * u(k);
        denmv(solved.order, solved.order, blocks.from(solved.position), x.from(solved.row), product);
        dcopy(solved.order, product, x.from(solved.row));
    });
    for (int j = nb; j >= 1; --j) {  // x := (D + U)^-1 x
        block = block.previous(sizes(j));
        for (int i = block.row; i < block.row + block.order; ++i) {
            // The columns lie in later blocks, whose x is already final in this backward sweep.
            double sum = 0;
            for (int k = iu(i); k < iu(i + 1); ++k) sum += u(k) * x(ju(k));
            x(i) -= sum;
        }
        block.solve(factored, pivots, x);
    }
}

void spl11u(int n, int m, ints ia, ints ja, reals a, reals r, ints s) {
    filter_columns(m, ia, ja, a, ia, ja, a, [=](int i, int j) { return j == i || (m < j && j <= n); });
    // Each of these rows takes one position, starting where the kept part of row m ends: if ia(m +
    // 1) is 6, the next rows begin at 6, 7 and so on.
    for (int i = m + 1; i <= n; ++i) {
        ja(ia(i)) = i;
        a(ia(i)) = r(i) = 1;
        s(i) = std::abs(s(i));
        ia(i + 1) = ia(i) + 1;
    }
}

void spl1c(int n, int m, ints ia, ints ja, reals a, reals r, ints s) {
    filter_columns(n, ia, ja, a, ia, ja, a, [=](int i, int j) { return j == i || j >= m; });
    for (int i = 1; i <= n; ++i) {
        s(i) = std::abs(s(i));
        if (i <= m) r(i) = 1;
    }
}

}  // namespace torvenix
