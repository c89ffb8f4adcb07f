// Incomplete Gauss-Jordan inverse.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// M by rows; at most `lfil` entries a row, 2 at least, and none below `drop`. `data_size` is the start size of its
/// arrays and returns their length.
void igjordan(int n, cints ia, cints ja, creals a, Array<int>& mp, Array<int>& mi, Array<double>& mv,
              int& data_size, int& modifications, double tolerance, int lfil, double drop);

}  // namespace torvenix
