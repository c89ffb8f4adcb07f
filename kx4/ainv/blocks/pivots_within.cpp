/*
 * Supplies the steps of the column loop for builders that store a Cholesky factor R_j where Z has
 * its identity block. The plain form multiplies block rows of A by the working column. The
 * stabilized form first makes the needed blocks of z_i^T A and then multiplies them by a finished
 * column or by the working column itself. In both, keep_pivot puts the factor in the working
 * column, and solve later finds it as the first block of the stored column. Code that reads a
 * diagonal block must therefore know whether it still holds the identity or already the factor.
 */
#include "kx4/ainv/blocks/pivots_within.h"

#include "kx4/common/vectors.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/sparse/dense_blocks.h"

namespace torvenix {

namespace {

void add_block(double sign, creals x, reals y) {
    for (std::int64_t k = 1; k <= y.size(); ++k) y(k) += sign * x(k);
}

}  // namespace

PivotsWithin::PivotsWithin(const BlockedMatrix& a, std::string_view routine, const Options& options,
                           const BlockArrays& arrays, double& flops, Products products)
    : BlockConjugation(a, {routine, dmaxa, products}, options, arrays),
      flops_(flops),
      stabilized_(products == Products::stabilized) {
    announce_conjugation(options.level);
}

// The own block of the working column is still the identity here, since keep_pivot replaces it
// only after the last product. The block of A can thus be added as it is.
void PivotsWithin::multiply(int j, reals g) {
    for (int p = a.ia(j); p < a.ia(j + 1); ++p) {
        const int c = a.ja(p);
        if (c == column.own_index()) {  // times the identity
            add_block(1, a.block(j, p), g);
            count(a.bsize(j), 3);
        } else if (column.holds(c)) {
            bkmnna(a.bsize(j), column.width(), a.bsize(c), a.block(j, p), column.block(c), g, 1, 1, 1);
            count(a.area(j, c), 4);
        }
    }
}

// R_j^T R_j is solved in two halves so that half_solved can see g in between. For an order of 2
// and a width of 3 the charge is 2 * (4 + 2) * 3 + 3 = 39.
void PivotsWithin::solve(int j, reals g) {
    solve_columns(z.block(j, 1), a.bsize(j), g, first_half);
    half_solved(j, g);
    solve_columns(z.block(j, 1), a.bsize(j), g, second_half);
    count(a.area(j, j) + a.bsize(j), 3);
}

void PivotsWithin::subtract(int k, int j, creals z_kj, creals g, bool fill) {
    // z_kj holds the factor in this case and must not be multiplied; the product with the identity
    // is g itself.
    if (k == j) {  // R_j stands for the identity
        add_block(-1, g, column.block(k));
        count(a.bsize(j), 3);
    } else {
        bkmnns(a.bsize(k), column.width(), a.bsize(j), z_kj, g, column.block(k), 1, 1, 1);
        count(a.area(k, j), fill && stabilized_ ? 5 : 4);
    }
}

// The limit on the entries is the reciprocal of the smallest pivot, squared in the stabilized
// form. The factor overwrites the identity in the working column even when the block was replaced,
// and the false result then has the column cut back to it.
bool PivotsWithin::keep_pivot(int i, reals pivot) {
    const double largest_entry = 1 / (stabilized_ ? smallest_pivot * smallest_pivot : smallest_pivot);
    const int order = a.bsize(i);
    int replaced;
    dpofas(pivot, order, order, replace_block, replaced, largest_entry, smallest_pivot, 1);
    // The division is one of integers: order 2 gives 16 / 3 = 5, plus 5.
    flops_ += static_cast<double>(2 * pivot.size() * order / 3 + 5);
    modifications += replaced;
    std::ranges::copy(pivot, column.block(i).begin());
    return !replaced;
}

StabilizedBlocks::StabilizedBlocks(const BlockedMatrix& a, std::string_view routine, const Options& options,
                                   const BlockArrays& arrays, double& flops)
    : PivotsWithin(a, routine, options, arrays, flops, Products::stabilized), blocks_(a.nb, RowBlock{}) {}

void StabilizedBlocks::multiply(int j, reals g) {
    if (j == column.own_index()) form_pivot(g);
    else form_coefficient(j, g);
}

// Sums Z(k,j)^T times the transposed block k of z_i^T A. The first block of column j is left out
// of the loop because it holds R_j; its identity turns the product into a plain transpose. Blocks
// not reached are zero and add nothing, and g arrives as zero.
void StabilizedBlocks::form_coefficient(int j, reals g) {
    const cints rows = z.indices(j);
    form_row(rows, 5);
    if (reached(j)) dtrnsp(column.width(), a.bsize(j), row_block(j), g);
    for (int m = 2; m <= rows.size(); ++m) {
        const int k = rows(m);
        if (!reached(k)) continue;
        bkmtta(a.bsize(j), column.width(), a.bsize(k), z.block(j, m), row_block(k), g, 1, 1, 1);
        count(a.area(j, k) + a.bsize(j), 5);
    }
}

// The own block takes part like the others, as it is still the identity at this point.
void StabilizedBlocks::form_pivot(reals pivot) {
    form_row(column.indices(), 4);
    for (const int k : column.indices()) {
        if (!reached(k)) continue;
        bkmnna(column.width(), column.width(), a.bsize(k), row_block(k), column.block(k), pivot, 1, 1, 1);
        count(a.area(column.own_index(), k), 4);
    }
}

/// Forms the wanted blocks of z_i^T A. The others would never be read; their operations are counted all the same.
void StabilizedBlocks::form_row(cints wanted, int overhead) {
    // The row number serves as a stamp: marks of earlier rows become stale without being cleared.
    // It starts from 1, so the initial zeros in blocks_ match no row.
    ++rows_;
    std::int64_t length = 0;
    for (const int c : wanted) {
        blocks_(c).wanted = rows_;
        blocks_(c).start = length + 1;
        length += a.area(column.own_index(), c);
    }
    // Old values may remain in row_. The first product for a block therefore takes another routine
    // than those that add to it.
    row_.resize(length);
    for (const int k : column.indices())
        for (int p = a.ia(k); p < a.ia(k + 1); ++p) {
            const int c = a.ja(p);
            // Unwanted blocks are marked as reached too, which keeps the operation count right,
            // but they have no place in row_. Only a block wanted in this row may be passed to
            // row_block.
            const bool first = std::exchange(blocks_(c).reached, rows_) != rows_;
            if (first) count(a.area(k, c), overhead);
            else count(a.area(k, c) + a.bsize(c), overhead + 1);
            if (blocks_(c).wanted != rows_) continue;
            const auto product = first ? bkmtn0 : bkmtna;
            product(column.width(), a.bsize(c), a.bsize(k), column.block(k), a.block(k, p), row_block(c), 1, 1, 1);
        }
}

}  // namespace torvenix
