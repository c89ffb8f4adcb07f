// Growth of work arrays.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Lengthens the array by `increment`, or by a tenth when that is not positive, and returns the new length. The
/// first `old_length` entries stay, the others are not set. Error 1605 when there is no memory or no such length.
std::int64_t realloci(Array<int>& array, std::int64_t old_length, std::int64_t increment);
std::int64_t reallocr(Array<double>& array, std::int64_t old_length, std::int64_t increment);

/// Extrapolates the entries that the rest of an n-step process will need from the r that its first q steps used.
int stestim(int n, int q, int r);

}  // namespace torvenix
