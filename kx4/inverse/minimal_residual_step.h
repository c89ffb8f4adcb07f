// The step that the minimal-residual inverses repeat, on packed sparse vectors.
#pragma once

#include <cmath>

#include "kx4/inverse/packed_vectors.h"
#include "kx4/platform/blas.h"

namespace torvenix {

/// Improves solutions x of A x = b, for A by columns.
class MinimalResidual {
public:
    packedvec r;  ///< the residual
    Array<int> marker;

    MinimalResidual(int n, cints ic, cints jc, creals ac)
        : r(n), marker(n, 0), ic_(ic), jc_(jc), ac_(ac), product_(n) {}

    /// y := A x
    void multiply(const packedvec& x, packedvec& y) { spcomb(ic_, jc_, ac_, x, y, marker); }
    /// r := b - A x
    void residual(const packedvec& b, const packedvec& x) {
        multiply(x, r);
        r.scale(-1);
        spsaxpy(r, b, 1, marker);
    }
    /// Moves x along z as far as that shortens the residual, which stays as it was. False, without a move, when z
    /// cannot change it, or the squares overflow.
    bool improve(packedvec& x, const packedvec& z) {
        multiply(z, product_);
        step_ = spsdot(r, product_, marker) / ddot(product_.count, product_.value, product_.value);
        if (!std::isfinite(step_)) return false;
        spsaxpy(x, z, step_, marker);
        return true;
    }
    /// The residual after improve(), unless x was changed otherwise.
    void follow() { spsaxpy(r, product_, -step_, marker); }
    /// For every entry of x how much the squared norm of the residual grows without it.
    void influence(const packedvec& x, reals growth) {
        for (int k = 1; k <= r.count; ++k) marker(r.index(k)) = k;
        for (int k = 1; k <= x.count; ++k) {
            double square = 0, product = 0;
            for (int p = ic_(x.index(k)); p < ic_(x.index(k) + 1); ++p) {
                square += ac_(p) * ac_(p);
                if (const int place = marker(jc_(p))) product += ac_(p) * r.value(place);
            }
            growth(k) = x.value(k) * (x.value(k) * square + 2 * product);
        }
        for (int k = 1; k <= r.count; ++k) marker(r.index(k)) = 0;
    }

private:
    cints ic_, jc_;
    creals ac_;
    packedvec product_;
    double step_ = 0;
};

}  // namespace torvenix
