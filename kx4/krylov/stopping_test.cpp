/*
 * Judges from the norms in the run records whether a Krylov run has converged, and puts the reason
 * of its end into words. A method stores its newest norms, asks for the test and reads the verdict
 * from `ist.istinfo`; nothing is computed from vectors here. `residual_bound` states the same
 * demand without the records, for a run that knows only its residual.
 */
#include "kx4/krylov/stopping_test.h"

#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

constexpr double default_scale = 0.009999999776482582;  // 0.01 in single precision

bool holds(int criterion, const kryrst& rst) {
    const double atol = rst.ratol, rtol = rst.rrtol;
    // A scale that is zero, negative or not a number gives way to about 0.01. With `rnorm60` and
    // `rnorm61` left at 0, a residual of 1e-8 is judged as 1e-6.
    const auto scaled = [&](double scale) { return rst.rnorm / (scale > 0 ? scale : default_scale); };
    switch (criterion) {
        case absolute_residual: return rst.rnorm <= atol;
        case residual_by_size: return scaled(rst.rnorm60 * rst.rnorm25 + rst.rnorm61) <= atol;
        case absolute_norm23: return rst.rnorm23 <= atol;
        case absolute_norm21: return rst.rnorm21 <= atol;
        case absolute_true_residual: return rst.rnormt <= atol;
        case residual_by_iterate: return scaled(rst.rnorm60 * rst.rnorm25) <= atol;
        case relative_residual: return rst.rnorm <= rtol * rst.rnorm0 + atol;
        case relative_norm23: return rst.rnorm23 <= rtol * rst.rnorm23 + atol;
        case relative_norm21: return rst.rnorm21 <= rtol * rst.rnorm30 + atol;
        case relative_change: return rst.rnorm22 <= rtol * rst.rnorm25 + atol;
        default: return false;
    }
}

}  // namespace

// An earlier stop reason is overwritten, with 0 when the criterion does not hold.
void itstop(kryist& ist, const kryrst& rst) { ist.istinfo = holds(ist.istcrit, rst) ? stop_converged : stop_none; }

std::optional<ResidualBound> residual_bound(int criterion, double rtol, double atol) {
    switch (criterion) {
        case absolute_residual:
        case absolute_true_residual: return ResidualBound{0, atol};
        // With the scale at its default, ||r|| / 0.01 <= atol becomes ||r|| <= 0.01 atol: an atol
        // of 1e-6 asks for 1e-8.
        case residual_by_size:
        case residual_by_iterate: return ResidualBound{0, default_scale * atol};
        case relative_residual: return ResidualBound{rtol, atol};
        default: return std::nullopt;
    }
}

void itstopd(int code, Text& text) {
    switch (code) {
        case stop_none: text = "standard end - stopping criterion satisfied"; break;
        case stop_products: text = "maximum number of matvecs attained"; break;
        case stop_iterations: text = "maximum number of iterations attained"; break;
        case stop_breakdown:
        case stop_second_breakdown: text = "breakdown of nonsymmetric Krylov method"; break;
        default: text = "";
    }
}

void itstopi(int unit, int code) {
    Text description;
    itstopd(code, description);
    write_line(unit);
    write_line(unit, " **** iterative method stopping info ****");
    write_line(unit, " stopping info:  ", code);
    write_line(unit, " stopping info description:  ", description.trimmed());
}

}  // namespace torvenix
