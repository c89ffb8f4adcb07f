// Patterns by levels of fill.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// The pattern of the entries within graph distance `level` of each row, sorted; (iat, jat) is the transposed
/// pattern of the matrix.
void patlev(int n, cints ia, cints ja, cints iat, cints jat, int level, Array<int>& ib, Array<int>& jb);

}  // namespace torvenix
