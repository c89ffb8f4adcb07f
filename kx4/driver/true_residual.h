// b - A x for the matrix of a solve, in the storage format 11, 12, 15, 16 or 17.
#pragma once

#include <limits>

#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// y := A x.
void matrix_product(int n, const matrec& matrix, creals x, reals y);

/// What b - A x can be by rounding alone: some units in the last place of |b| + |A| |x|. Returns the norm.
double residual_rounding(int n, const matrec& matrix, creals b, creals x, reals bound);
double residual_rounding(int n, const matrec& matrix, creals b, creals x);

/// r := b - A x; returns its norm, which rounding has changed by no more than `negligible`, or in its last places.
/// That takes one product, unless x is so large, or a row so long, that its terms cancel: then they are summed
/// exactly.
/// The exact sums count too where long rows have lost more than `residual_rounding`, and that could decide whether
/// the norm meets `target`.
double true_residual(int n, const matrec& matrix, creals b, creals x, double negligible, reals r,
                     double target = std::numeric_limits<double>::infinity());

}  // namespace torvenix
