// The time that a step of a solve takes.
#pragma once

#include <cmath>

#include "kx4/platform/clock.h"

namespace torvenix {

class Stopwatch {
public:
    /// User CPU seconds since the watch was made, to the microsecond.
    double seconds() const { return std::round((cpu_seconds().user - start_) * 1e6) / 1e6; }

private:
    double start_ = cpu_seconds().user;
};

}  // namespace torvenix
