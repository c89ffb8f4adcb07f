// ILU(1): incomplete LU factorization with one level of fill.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Keeps the pattern of A and the fill that two entries of A cause together; nothing is dropped by size. Rows are
/// ordered around their diagonal, which they hold. A zero pivot is counted and becomes `tolerance`, which must be
/// positive, times the mean magnitude of its row. The factor (see ilu0.h) starts at `data_size` entries and grows;
/// growth is announced on the screen when `screen_level` is above 0 and on `unit` when `level` is.
void ilu1(int screen_level, int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& pcptr,
          Array<int>& pcdpos, Array<int>& pcind, Array<double>& pcval, int& data_size, double tolerance,
          int& modifications, int& size, int& size_l);

}  // namespace torvenix
