#include "kx4/driver/refinement.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "kx4/common/vectors.h"
#include "kx4/driver/true_residual.h"
#include "kx4/krylov/stopping_test.h"
#include "kx4/platform/blas.h"

namespace torvenix {

namespace {

/// Against a norm that has overflowed everything would be small.
double bounded(double norm) { return std::min(norm, std::numeric_limits<double>::max()); }

double small_beside(double norm) { return std::sqrt(std::numeric_limits<double>::epsilon()) * bounded(norm); }

}  // namespace

Solution::Solution(int n, const matrec& matrix, const krypar& krylov, creals b, creals guess, reals x)
    : n_(n), matrix_(matrix), b_(b), guess_(guess), x_(x), negligible_(small_beside(dmaxab(n, b))) {
    start();
    const auto bound = residual_bound(krylov.icrit, krylov.rtol, krylov.atol);
    target_ = bound ? bound->absolute + bound->relative * bounded(norm_) : krylov.atol;
    negligible_ = std::max(negligible_, small_beside(norm_));
}

void Solution::start() {
    if (!guess_.empty()) {
        dcopy(n_, guess_, x_);
        norm_ = residual(x_);
        if (std::isfinite(norm_)) return;
        guess_ = {};
    }
    dfill1(n_, 0, x_);
    norm_ = dmaxab(n_, b_);
}

double Solution::residual(creals x) {
    r_.resize(n_);
    return true_residual(n_, matrix_, b_, x, negligible_, r_, target_);
}

bool Solution::advance(const Correction& solve) {
    const bool go_on = solve(guess_.empty() ? b_ : creals(r_), x_);
    if (!guess_.empty()) daxpy(n_, 1.0, guess_, x_);
    norm_ = residual(x_);
    if (std::isfinite(norm_)) return go_on;
    start();
    return false;
}

void Solution::refine(const Correction& correct) {
    Array<double> corrected;
    for (bool go_on = true; go_on && !met();) {
        corrected.resize(n_);
        go_on = correct(r_, corrected);
        daxpy(n_, 1.0, x_, corrected);
        const double left = residual(corrected);
        if (!(left < norm_)) return;
        go_on = go_on && left <= 0.5 * norm_;
        dcopy(n_, corrected, x_);
        norm_ = left;
    }
}

void Solution::take(creals x) {
    dcopy(n_, x, x_);
    norm_ = residual(x_);
}

bool Solution::met() const {
    if (!std::isfinite(norm_)) return false;
    if (norm_ <= target_) return true;
    if (norm_ > negligible_) return false;  // a huge x makes any residual look like rounding
    const double allowance = residual_rounding(n_, matrix_, b_, x_);
    return std::isfinite(allowance) && norm_ <= allowance;
}

}  // namespace torvenix
