// Approximate inverse by columns, each the solution of a small dense least-squares problem.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// M by columns for A by columns. `selector` 0 takes the pattern of A, otherwise the pattern (patptr, patind) and
/// the length `dense` of the dense workspace are given. `data_size` returns the length of mi and mv.
void lsai(int n, cints ia, cints ja, creals a, Array<int>& patptr, Array<int>& patind, Array<int>& mp,
          Array<int>& mi, Array<double>& mv, int& data_size, int& dense, int selector, double drop_tolerance,
          int& info);

/// The dense workspace that a pattern needs.
int lsaiws(int n, cints ia, cints ja, cints patptr, cints patind);

}  // namespace torvenix
