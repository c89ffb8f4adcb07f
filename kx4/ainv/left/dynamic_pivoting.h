// The left-looking approximate inverse with dynamic pivoting. Arguments, result and its application are those of
// symmetric.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Conjugation against the rows of A; a column can lose its own index. Each step takes the first of the remaining
/// indices whose pivot reaches the tolerance, or else the last one, with the magnitude of its pivot raised to the
/// tolerance. An index that is put off is tried again in every step. The columns stand in the order of the steps,
/// which Z D Z^T does not depend on; the modifications are the pivots that were changed.
/// With dropping it can break down or overflow on a definite matrix; `AINVSL3` (symmetric.h) is the safe choice.
///
/// (cp, ci) is the pattern of A by columns, in any order; its lists come back in the order of the pivots.
void AINVSLP1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& zsize, Array<double>& dinv, cints cp, ints ci, double tolerance,
              double drop, int& modifications, int status, int dropping, int& entries, int& info);

}  // namespace torvenix
