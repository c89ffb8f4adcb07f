// The block builders that keep the Cholesky factor of each pivot block in the place of the identity block of Z.
// They drop blocks by their largest entry, cut back a column whose pivot block breaks down, and count operations.
#pragma once

#include "kx4/ainv/blocks/conjugation.h"

namespace torvenix {

/// The plain form, with products by the block rows of A.
class PivotsWithin : public BlockConjugation {
public:
    /// The operations are added to `flops`.
    PivotsWithin(const BlockedMatrix& a, std::string_view routine, const Options& options,
                 const BlockArrays& arrays, double& flops, Products products = Products::by_row);

protected:
    void multiply(int j, reals g) override;
    void solve(int j, reals g) override;
    void subtract(int k, int j, creals z_kj, creals g, bool fill) override;
    bool keep_pivot(int i, reals pivot) override;
    /// Between the two halves of a solve, g is R_j^-T times the product.
    virtual void half_solved(int /*j*/, creals /*g*/) {}

    /// So many multiplications and additions for each column of z_i, and what the call itself is charged.
    void count(std::int64_t pairs, int overhead) {
        flops_ += static_cast<double>(2 * pairs * column.width() + overhead);
    }

private:
    double& flops_;
    bool stabilized_;
};

/// The stabilized form, with the products z_j^T A z_i.
class StabilizedBlocks : public PivotsWithin {
public:
    StabilizedBlocks(const BlockedMatrix& a, std::string_view routine, const Options& options,
                     const BlockArrays& arrays, double& flops);

private:
    void multiply(int j, reals g) override;
    void form_coefficient(int j, reals g);
    void form_pivot(reals pivot);
    void form_row(cints wanted, int overhead);

    /// Block c of z_i^T A, in the latest row.
    struct RowBlock {
        std::int64_t wanted, reached;  // the last row in which it was
        std::int64_t start;
    };
    bool reached(int c) const { return blocks_(c).reached == rows_; }
    reals row_block(int c) { return row_.part(blocks_(c).start, a.area(column.own_index(), c)); }

    std::int64_t rows_ = 0;  // formed so far
    Array<RowBlock> blocks_;
    Array<double> row_;
};

}  // namespace torvenix
