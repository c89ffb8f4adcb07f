// The iteration of a solve: it runs a Krylov method and does what the method asks for.
#pragma once

#include "kx4/krylov/parameters.h"
#include "kx4/platform/array.h"
#include "kx4/preconditioner/preconditioner.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Scalings of the unknowns on the way to the iteration, each empty when it was not asked for.
struct UnknownScaling {
    creals logarithms;  ///< x(i) = exp(logarithms(i)) y(i), from the nonsymmetric ordering
    creals factors;     ///< x(i) = factors(i) y(i), from the diagonal
};

/// Runs `method` (a `krymeth`; 0 or less is none) on each right-hand side and returns the solutions in the caller's
/// ordering and scaling. The matrix and a factored inverse are first brought into the forms `mtarget` and
/// `ptarget`. Outcome in `krylov`: the status is 0 exactly when b - A x itself meets the criterion; one that sets
/// it no bound gives no 0 to a norm above `atol`. With `krylov.iapp` not 0, x arrives as a guess in the caller's
/// terms. Without a method x stays as it is, with status 3 and the norm of b. The preconditioner serves this one
/// call: its factor may be used up.
void acceldrv(int n, matrec& matrix, int nrhs, creals b, reals x, int mtarget, int ptarget,
              const UnknownScaling& scaling, int& method, krypar& krylov, const precpar& parameters,
              prcobj& preconditioner);

/// Brings one solution back: undoes the orders that the build gave the system, the symmetric ordering and the
/// scalings.
void to_caller(int n, const matrec& matrix, const prcobj& preconditioner, const UnknownScaling& scaling, reals x);

/// The caller's guesses in the order and the scaling of the iteration: the way of `to_caller` backwards.
class Guesses {
public:
    Guesses(int n, int nrhs, const matrec& matrix, const prcobj& preconditioner, const UnknownScaling& scaling,
            const krypar& krylov, creals x);
    /// The one that began at x(first); empty when the solve starts from zero.
    creals at(std::int64_t first) const { return all_.empty() ? creals() : all_.part(first, n_); }

private:
    int n_;
    Array<double> all_;
};

}  // namespace torvenix
