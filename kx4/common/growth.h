// Growth of work arrays.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Lengthens the array by `increment`, or by a tenth when that is not positive, and returns the new length. The
/// first `old_length` entries stay, the others are not set. Error 1605 when there is no memory or no such length,
/// and for a length below 10 without a positive increment.
std::int64_t realloci(Array<int>& array, std::int64_t old_length, std::int64_t increment);
std::int64_t reallocr(Array<double>& array, std::int64_t old_length, std::int64_t increment);

/// A guess at the room still needed when q of n steps have taken r entries: as dense as their triangle, all over
/// the rest of the square.
int stestim(int n, int q, int r);

}  // namespace torvenix
