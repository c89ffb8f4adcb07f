// The left-looking approximate inverse with look-ahead. Arguments, result and its application are those of
// symmetric.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Conjugation against the rows of A; a column can lose its own index, and a multiple below 1e-10 is not
/// subtracted.
/// With dropping it can break down or overflow on a definite matrix; `AINVSL3` (symmetric.h) is the safe choice.
///
/// A pivot below `threshold` is counted, and its column i is finished together with the next one: the vector that
/// begins as e_(i+1) is stored first, as column i, and the other is made conjugate to it. When the pivot of that
/// vector is not above the threshold either, both are only scaled, and the result is no inverse on the pair. Nor
/// is it when the pivot that remains for the other is negative, for it loses its sign, or has a root that is not
/// above the threshold, for it becomes 1. The last column has no partner and keeps a pivot that can be used.
///
/// Only a pair makes the arrays grow: a single column that does not fit is error 1603.
void AINVSLA1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& zsize, Array<double>& dinv, double threshold, double drop,
              int& modifications, int status, int dropping, int& entries, int& info);

}  // namespace torvenix
