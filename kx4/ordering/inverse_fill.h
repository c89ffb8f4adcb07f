// How many entries the inverse of the triangular factor would have.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Entries of L^-1 for the structure that `pattern` (opatt) names, in the present order; 0 becomes `sum_pattern`.
/// The number feeds a line of the method prints only: when these are off, nothing is counted and the estimate keeps
/// its value, as it does for another pattern or storage format.
void invnfill(int n, cints ia, cints ja, creals a, int format, double& estimate, int& pattern);

/// Entries of L^-1 for a symmetric structure (storage 11, or 111 for one triangle) in the order perm(new) = old;
/// an empty perm is the natural order.
double invfill(int n, cints ia, cints ja, int format, cints perm);

}  // namespace torvenix
