// Quotient minimum degree: one supernode at a time.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Orders a symmetric graph without self loops, whose adjacency list is overwritten: perm(new) = old,
/// invp(old) = new. `nofsub` counts subscripts.
void qmdgen(int n, cints xadj, ints adjncy, ints perm, ints invp, std::int64_t& nofsub);

}  // namespace torvenix
