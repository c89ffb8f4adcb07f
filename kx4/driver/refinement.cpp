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

/// Shares of the reference up to which a norm may pass for rounding: a huge x makes any residual look like it.
const double negligible = std::sqrt(std::numeric_limits<double>::epsilon());
constexpr double negligible_when_settled = 1e-3;

/// A run that has reached a limit leaves nothing for another one.
bool at_limit(int end) { return end != stop_converged && end < stop_breakdown; }

}  // namespace

Solution::Solution(int n, const matrec& matrix, const krypar& krylov, creals b, creals guess, reals x)
    : n_(n), matrix_(matrix), b_(b), guess_(guess), x_(x), reference_(bounded(dmaxab(n, b))) {
    start();
    const auto bound = residual_bound(krylov.icrit, krylov.rtol, krylov.atol);
    target_ = bound ? bound->absolute + bound->relative * bounded(norm_) : krylov.atol;
    reference_ = std::max(reference_, bounded(norm_));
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
    return true_residual(n_, matrix_, b_, x, negligible * reference_, r_, target_);
}

bool Solution::advance(const Correction& solve) {
    const double before = norm_;
    const int end = solve(guess_.empty() ? b_ : creals(r_), x_);
    if (!guess_.empty()) daxpy(n_, 1.0, guess_, x_);
    norm_ = residual(x_);
    if (std::isfinite(norm_)) return end == stop_converged || !at_limit(end) && norm_ < 0.5 * before;
    start();
    return false;
}

void Solution::refine(const Correction& correct) {
    bool goes_well = true, rounding_left = false;
    while (goes_well && !meets(negligible)) {
        Array<double> corrected(n_);
        const int end = correct(r_, corrected);
        rounding_left = end == stop_converged && lacks_places_only(corrected);
        daxpy(n_, 1.0, x_, corrected);
        const double left = residual(corrected);
        goes_well = !at_limit(end) && left <= 0.5 * norm_;
        if (left < norm_) {
            dcopy(n_, corrected, x_);
            norm_ = left;
        }
    }
    settled_ =
        rounding_left && !meets(negligible) && meets(negligible_when_settled) && withstands_rounding(correct);
}

/// The methods can believe in a correction that solves for nothing, above all when A is singular.
bool Solution::lacks_places_only(creals correction) const {
    if (!(dmaxab(n_, correction) <= 1e-4 * dmaxab(n_, x_))) return false;
    Array<double> rest(n_);
    return true_residual(n_, matrix_, r_, correction, negligible * norm_, rest) <= std::max(target_, 0.01 * norm_);
}

/// Solves for the rounding of b - A x, enlarged to the size of b, with the signs that move a large x most. The
/// weights keep it from cancelling in rows that depend on each other.
bool Solution::withstands_rounding(const Correction& solve) const {
    Array<double> rounding(n_), change(n_);
    const double enlarged = reference_ / residual_rounding(n_, matrix_, b_, x_, rounding);
    const double unseen = std::max(target_, negligible * reference_);
    for (int i = 1; i <= n_; ++i) {
        // A row of zeros has no rounding that could explain what it lacks. The residual may be that of x with its
        // last correction, which changes no more than rounding does.
        if (!(std::abs(r_(i)) <= rounding(i) + unseen)) return false;
        const double weight = 1 - 0.5 * std::fmod(0.618034 * i, 1.0);
        rounding(i) = std::copysign(weight * enlarged * rounding(i), x_(i));
    }
    return solve(rounding, change) == stop_converged && dmaxab(n_, change) <= 0.1 * enlarged * dmaxab(n_, x_);
}

void Solution::take(creals x) {
    dcopy(n_, x, x_);
    norm_ = residual(x_);
}

bool Solution::met() const { return settled_ || meets(negligible); }

bool Solution::meets(double share) const {
    if (!std::isfinite(norm_)) return false;
    if (norm_ <= target_) return true;
    if (norm_ > share * reference_) return false;
    const double allowance = residual_rounding(n_, matrix_, b_, x_);
    return std::isfinite(allowance) && norm_ <= allowance;
}

}  // namespace torvenix
