// The last word on a solution: b - A x itself, not what a recurrence or a factorization believes of it.
#pragma once

#include <functional>

#include "kx4/krylov/parameters.h"
#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Solves A d = r from zero as well as it can, and returns why it stopped: a `stopinfo`.
using Correction = std::function<int(creals r, reals d)>;

/// The x of one right-hand side on its way to the criterion, whose reference is the residual at the start.
/// A criterion that sets the residual no bound (see `residual_bound`) is taken as ||r|| <= atol.
class Solution {
public:
    /// x := guess; zero when that is empty or has no finite residual.
    Solution(int n, const matrec& matrix, const krypar& krylov, creals b, creals guess, reals x);

    /// Solves for the residual of the start and adds that to x, better or not, unless the result is not finite.
    /// Returns whether `refine` can take it on from there: `solve` has converged, or broken down on a good way.
    bool advance(const Correction& solve);
    /// Adds corrections to x while it misses the criterion. Ends when one brings little, or reaches a limit.
    void refine(const Correction& correct);
    /// x := one that was found elsewhere, to be judged here.
    void take(creals x);

    /// The norm meets the target, or is small and as near to it as rounding lets it come. With an x that is large
    /// beside b, as that of a long beam, it need not be so small when the last correction has left x as it was.
    bool met() const;
    double norm() const { return norm_; }      ///< of b - A x
    double target() const { return target_; }  ///< the largest norm that the criterion admits

private:
    void start();
    double residual(creals x);
    /// x and the correction would meet the criterion if their sum had more places, and the correction is small.
    bool lacks_places_only(creals correction) const;
    /// Changes of A and b as small as rounding hardly move x. They do where A is singular but for rounding.
    bool withstands_rounding(const Correction& solve) const;
    /// The norm meets the target, or is at most `share` of the reference and as near as rounding lets it come.
    bool meets(double share) const;

    int n_;
    const matrec& matrix_;
    creals b_, guess_;
    reals x_;
    Array<double> r_;
    double norm_, target_ = 0;
    double reference_;      ///< the norm of b or of the residual at the start, whichever is larger
    bool settled_ = false;  ///< x is as good as its places allow, though the norm is not small
};

}  // namespace torvenix
