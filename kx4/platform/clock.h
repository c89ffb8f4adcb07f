// Time: CPU seconds of this process, and the date.
#pragma once

#include <string>

namespace torvenix {

struct CpuSeconds {
    double user = 0, system = 0;
};
CpuSeconds cpu_seconds();  ///< since the process began

std::string date_and_time();  ///< "2026-12-26 07:39:57"

/// Random numbers of the runtime, uniform in [0, 1); for those who do not need the same numbers every time.
double runtime_random();

}  // namespace torvenix
