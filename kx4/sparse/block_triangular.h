// Block triangular form by strongly connected components.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// ior(new) = old puts a matrix with rows icn(ip(i)..ip(i)+lenr(i)-1) into block lower triangular form: `num`
/// blocks, block b from position ib(b) on. ib has n elements.
void blktri(int n, cints icn, cints ip, cints lenr, ints ior, ints ib, int& num);

}  // namespace torvenix
