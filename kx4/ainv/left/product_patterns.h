// The pattern of Q = B A by columns, for square patterns of order n in compressed rows. The rows need not be
// sorted, and may repeat an index.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The entries of Q, in all and in each column.
void prdcntc(int n, cints ia, cints ja, cints ib, cints jb, int& entries, ints counts);
/// The columns of Q, sorted, given those counts; `ri` has room for all entries.
void prdpatc(int n, cints ia, cints ja, cints ib, cints jb, ints cp, ints ri, cints counts);

}  // namespace torvenix
