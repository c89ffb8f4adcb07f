// Optimal matchings of general graphs. (Which of several optimal ones comes out is not defined.)
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Matching of the largest total |a_ij| over the entries above the diagonal. mate(i) is 0 for an unmatched vertex.
void csr_wmatch(int n, cints ia, cints ja, creals a, ints mate);

/// Perfect matching of the smallest total cost. Edge e joins elist(2e - 1) and elist(2e); vertices count from 0,
/// here and in mate. When there is none, that is told on the standard error stream and every mate is -1.
void pm_driver(int ncount, std::int64_t ecount, cints elist, cints elen, ints mate);

}  // namespace torvenix
