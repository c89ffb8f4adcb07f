// The coefficients of a differential operator, as functions of a point.
#pragma once

namespace torvenix {

using PlaneFunction = double (*)(double x, double y);
using SpaceFunction = double (*)(double x, double y, double z);

/// A coefficient that is the same for all arguments.
template <int value, class... Arguments>
double constant(Arguments...) {
    return value;
}

}  // namespace torvenix
