/*
 * Supplies the steps of the column loop for builders that keep pivot blocks outside Z. A product
 * with A or Z goes through add_product, and keep_pivot turns a finished pivot block into the
 * factor or inverse that solve reads for later columns. That storage is the caller's d, or an
 * array of the builder's own when d has to return the blocks as computed.
 */
#include "kx4/ainv/blocks/pivots_apart.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/dense_blocks.h"

namespace torvenix {

namespace {

constexpr int pivots_as_computed = 1;
/// The values of a block follow one another, so its Frobenius norm is that of a vector.
constexpr auto frobenius = dmaxab;

}  // namespace

// Pivot blocks lie one after another. Orders 2 and 3 give the starts 1, 5 and 14, hence 13 values
// in all. solvers_ is set last, once own_factors_ has its final length. Blocks returned as
// computed rule out inverses, so solve then works with Cholesky factors.
PivotsApart::PivotsApart(const BlockedMatrix& a, std::string_view routine, const Options& options,
                         const BlockArrays& arrays, const Pivots& pivots)
    : BlockConjugation(a, {routine, frobenius, Products::by_row}, options, arrays),
      pivots_(pivots),
      as_computed_(pivots.format == pivots_as_computed),
      inverted_(pivots.inverted && !as_computed_),
      start_{1} {
    for (int j = 1; j <= a.nb; ++j) start_.append(start_(j) + a.area(j, j));
    if (as_computed_) own_factors_.resize(start_(a.nb + 1) - 1);
    solvers_ = as_computed_ ? reals(own_factors_) : pivots.d;
}

void PivotsApart::multiply(int j, reals g) {
    if (j != column.own_index()) require_consecutive_blocks(j);
    for (int p = a.ia(j); p < a.ia(j + 1); ++p)
        if (const int c = a.ja(p); column.holds(c)) add_product(1, j, c, a.block(j, p), column.block(c), g);
}

void PivotsApart::solve(int j, reals g) {
    if (!inverted_) return solve_columns(pivot_in(solvers_, j), a.bsize(j), g);
    right_side_.resize(g.size());
    std::ranges::copy(g, right_side_.begin());
    // add_product adds to its target, so g is cleared after its values have been saved as the
    // right side.
    std::ranges::fill(g, 0.0);
    add_product(1, j, j, pivot_in(solvers_, j), right_side_, g);
}

void PivotsApart::subtract(int k, int j, creals z_kj, creals g, bool) {
    add_product(-1, k, j, z_kj, g, column.block(k));
}

// The norm and the copy for the caller are taken first, because the factorization or inversion
// overwrites the pivot. The result is true even for a small norm, so this family does not cut a
// column back here.
bool PivotsApart::keep_pivot(int i, reals pivot) {
    if (frobenius(static_cast<int>(pivot.size()), pivot) < pivots_.tolerance) ++modifications;
    if (as_computed_) std::ranges::copy(pivot, pivot_in(pivots_.d, i).begin());
    if (inverted_) TORVSI2(a.bsize(i), pivot);
    else dpofad(a.bsize(i), pivot);
    std::ranges::copy(pivot, pivot_in(solvers_, i).begin());
    return true;
}

// A gap or overlap in the row stops the run. A block of 2 rows and 3 columns must be followed 6
// places later by the next, and bpos needs an entry behind the last block.
void PivotsApart::require_consecutive_blocks(int row) const {
    for (int p = a.ia(row); p < a.ia(row + 1); ++p)
        if (a.bpos(p + 1) != a.bpos(p) + a.area(row, a.ja(p))) stop_run("PRUSER");
}

// The leading dimensions are the row counts themselves, so B, X and y must be stored by columns
// without gaps.
void PivotsApart::add_product(double sign, int r, int c, creals b, creals x, reals y) const {
    const int rows = a.bsize(r), inner = a.bsize(c);
    dgemm('N', 'N', rows, column.width(), inner, sign, b, rows, x, inner, 1, y, rows);
}

}  // namespace torvenix
