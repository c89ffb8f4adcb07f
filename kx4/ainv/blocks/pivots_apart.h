// The block builders that return their pivot blocks in an array of their own. Z stores its identity blocks, all
// products are those of the BLAS, and blocks are dropped by their Frobenius norm.
#pragma once

#include "kx4/ainv/blocks/conjugation.h"

namespace torvenix {

class PivotsApart : public BlockConjugation {
public:
    /// What becomes of the pivot blocks.
    struct Pivots {
        reals d;
        int format;        ///< 1 returns them as computed
        bool inverted;     ///< otherwise their inverses, or else their Cholesky factors
        double tolerance;  ///< a block with a smaller norm counts as a modification, and is used all the same
    };

    PivotsApart(const BlockedMatrix& a, std::string_view routine, const Options& options, const BlockArrays& arrays,
                const Pivots& pivots);

private:
    void multiply(int j, reals g) override;
    void solve(int j, reals g) override;
    void subtract(int k, int j, creals z_kj, creals g, bool fill) override;
    bool keep_pivot(int i, reals pivot) override;

    void require_consecutive_blocks(int row) const;
    /// y += sign B X, for a block B in block row r and block column c and an X as wide as the working column.
    void add_product(double sign, int r, int c, creals b, creals x, reals y) const;
    reals pivot_in(reals pool, int j) const { return pool.part(start_(j), a.area(j, j)); }

    Pivots pivots_;
    bool as_computed_, inverted_;
    Array<std::int64_t> start_;  // of each pivot block
    Array<double> own_factors_;  // when the caller gets none
    reals solvers_;              // the factors or the inverses
    Array<double> right_side_;
};

}  // namespace torvenix
