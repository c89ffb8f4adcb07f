// Approximate inverse of a nonsymmetric matrix on a pattern that is fixed beforehand.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// Builds Z and W by columns, for A given by rows and by columns, both sorted. `pattern`: 2 a band, 3 the full
/// upper triangle, otherwise that of A. `diagonal_storage` 1 divides Z by its pivots; 0 puts the inverse pivots
/// last in the columns of both factors.
void ainvnls1(int screen_level, int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac,
              Array<int>& zptr, Array<int>& zind, Array<double>& zval, Array<int>& wptr, Array<int>& wind,
              Array<double>& wval, int pattern, int diagonal_storage, int& modifications_z, int& modifications_w);

}  // namespace torvenix
