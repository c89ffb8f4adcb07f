// Memory of the machine.
#pragma once

#include <cstdint>

namespace torvenix {

/// Asks for large pages under memory that is about to be filled from end to end: its first touch then costs a
/// third.
void expect_filling(void* first, std::int64_t bytes);

}  // namespace torvenix
