// Multiple minimum degree: the fill-reducing ordering.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Orders a symmetric graph without self loops, whose adjacency list is destroyed: perm(new) = old, invp(old) =
/// new. Nodes within `delta` of the minimum degree are eliminated before degrees are updated. `maxint` is the limit
/// of the running stamps, above 2 n.
void mdkern(int n, cints xadj, ints adjncy, ints invp, ints perm, int delta, int maxint);

/// Orders a structurally symmetric matrix (storage 11, or 111 for one triangle) and, with `apply` 1, permutes it.
void mmd(int n, ints ia, ints ja, reals a, int format, ints perm, int apply);

}  // namespace torvenix
