// The CPU seconds of this process, and the random numbers of the runtime.
#pragma once

namespace torvenix {

struct CpuSeconds {
    double user = 0, system = 0;
};
CpuSeconds cpu_seconds();  ///< since the process began

/// Random numbers of the runtime, uniform in [0, 1); for those who do not need the same numbers every time.
double runtime_random();

}  // namespace torvenix
