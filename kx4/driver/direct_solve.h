// Solves with a complete factorization, without a Krylov method.
#pragma once

#include "kx4/driver/accelerator.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Applies the sparse LU factorization of the object to each right-hand side and brings the solutions back to the
/// caller's ordering and scaling. `info` is that of the factorization: without a complete factor x stays at its
/// start, zero or the guess, and the status says so.
void solve_directly(int n, const matrec& matrix, int nrhs, creals b, reals x, const UnknownScaling& scaling,
                    int info, krypar& krylov, prcobj& preconditioner);

}  // namespace torvenix
