// The last word on a solution: b - A x itself, not what a recurrence or a factorization believes of it.
#pragma once

#include <functional>

#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// y := A x for a matrix in the storage format 11, 12, 15, 16 or 17.
void matrix_product(int n, const matrec& matrix, creals x, reals y);

/// What a solution is measured by.
struct Criterion {
    double target;     ///< largest norm of b - A x
    double reference;  ///< norm at the start of the solve
};

struct Refined {
    double norm;  ///< of b - A x
    bool met;     ///< it meets the target, or is small and as near to it as rounding lets it come
};

/// Solves A d = r about as well as x was solved for, and returns whether it may be called again.
using Correction = std::function<bool(creals r, reals d)>;

/// Computes b - A x and, while it misses the criterion, adds corrections to x, if there is a way to find them. Ends
/// when one brings little. An x that is not finite becomes 0.
Refined refine(int n, const matrec& matrix, creals b, reals x, const Criterion& criterion,
               const Correction& correct);

}  // namespace torvenix
