// Approximate inverse by columns, each the solution of a small dense least-squares problem: column j of M minimises
// ||A m - e_j|| over the vectors m with a prescribed pattern.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// M by columns for A by columns. With the `selector` pattern_of_matrix M takes the pattern of A, otherwise
/// (patptr, patind), by columns too; they are released. Entries off the diagonal stay when they are larger than the
/// drop tolerance. Where columns of A on the pattern are dependent, a column of M is finite but need not be the
/// minimum. `data_size` returns the length of mi and mv, `dense` is the workspace that lsaiws tells for the
/// pattern.
void lsai(int n, cints ia, cints ja, creals a, Array<int>& patptr, Array<int>& patind, Array<int>& mp,
          Array<int>& mi, Array<double>& mv, int& data_size, int& dense, int selector, double drop_tolerance,
          int& info);

/// Size of the largest dense problem of a pattern; error 8 when it cannot be indexed.
int lsaiws(int n, cints ia, cints ja, cints patptr, cints patind);

}  // namespace torvenix
