// Incomplete Gauss-Jordan inverse: an incomplete LU factorization that inverts its L on the way, then the reduction
// of U to the identity. Small entries are dropped, and rows limited, in both.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// M by rows, at most max(lfil, 2) entries each, for an A with sorted rows that hold their diagonal. Entries below
/// `drop` do not arise. A pivot that is 0 is replaced with the help of `tolerance`, and counted. `data_size` is the
/// start size of mi and mv and returns their length.
void igjordan(int n, cints ia, cints ja, creals a, Array<int>& mp, Array<int>& mi, Array<double>& mv,
              int& data_size, int& modifications, double tolerance, int lfil, double drop);

/// Asks for the dropping type, when `level` is positive.
void idroptyp(int level, int& dropping);

}  // namespace torvenix
