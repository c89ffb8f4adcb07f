// CPU time between two points of a run.
#pragma once

namespace torvenix {

/// User CPU seconds since the last call, by whomever; the first call counts from the start of the process.
float dtimer1();
inline constexpr auto dtimer2 = dtimer1;

}  // namespace torvenix
