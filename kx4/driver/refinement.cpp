#include "kx4/driver/refinement.h"

#include <cmath>
#include <limits>

#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/products.h"

namespace torvenix {

namespace {

constexpr double epsilon = std::numeric_limits<double>::epsilon();

void product(int n, const matrec& m, creals values, creals x, reals y) {
    switch (m.mstfmt) {
        case by_rows: return csrmvy(n, m.mrowp, m.mcoli, values, x, y);
        case by_columns: return csrtmv(n, n, m.mrowp, m.mcoli, values, x, y);
        case jagged_rows: return jagged_product(n, m.mnjd, m.mrowp, m.mcoli, values, m.mjperm, x, y);
        case modified_jagged: return modified_jagged_product(n, m.mnjd, m.mrowp, m.mcoli, values, m.mjperm, x, y);
        case partitioned_jagged:
            return partitioned_jagged_product(m.mnrb, m.mjrbp, m.mjrbr, m.mrowp, m.mcoli, values, m.mjperm, x, y);
    }
}

/// r := b - A x; returns its norm.
double residual(int n, const matrec& matrix, creals b, creals x, reals r) {
    matrix_product(n, matrix, x, r);
    for (int i = 1; i <= n; ++i) r(i) = b(i) - r(i);
    return dmaxab(n, r);
}

Array<double> magnitudes(creals values) {
    Array<double> absolute(values);
    for (double& value : absolute) value = std::abs(value);
    return absolute;
}

/// The norm that b - A x can have by rounding alone: some units in the last place of |b| + |A| |x|.
double rounding(int n, const matrec& matrix, creals b, creals x) {
    Array<double> bound(n);
    product(n, matrix, magnitudes(matrix.mvals), magnitudes(x), bound);
    for (int i = 1; i <= n; ++i) bound(i) += std::abs(b(i));
    return 8 * epsilon * dmaxab(n, bound);
}

}  // namespace

void matrix_product(int n, const matrec& matrix, creals x, reals y) { product(n, matrix, matrix.mvals, x, y); }

Refined refine(int n, const matrec& matrix, creals b, reals x, const Criterion& criterion,
               const Correction& correct) {
    Array<double> r(n), corrected;
    double norm = residual(n, matrix, b, x, r);
    if (!std::isfinite(norm)) {
        dfill1(n, 0, x);
        norm = residual(n, matrix, b, x, r);
    }
    // A huge x makes any residual look like rounding, hence the bound by the reference.
    const auto met = [&] {
        return norm <= criterion.target ||
               norm <= std::sqrt(epsilon) * criterion.reference && norm <= rounding(n, matrix, b, x);
    };
    bool go_on = correct != nullptr;
    while (!met()) {
        if (!go_on) return {norm, false};
        corrected.resize(n);
        go_on = correct(r, corrected);
        daxpy(n, 1.0, x, corrected);
        const double left = residual(n, matrix, b, corrected, r);
        if (!(left < norm)) return {norm, false};
        go_on = go_on && left <= 0.5 * norm;
        dcopy(n, corrected, x);
        norm = left;
    }
    return {norm, true};
}

}  // namespace torvenix
