// Stabilized left-looking approximate inverses whose columns reach below the diagonal: from the start, or where a
// pivot is small. Arguments, result and its application are those of symmetric.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// With any other type of initial pattern a column begins as e_i.
enum initialpattern : int { bidiagonal_start = 1 };
/// Column i begins as e_i + e_(i+1), and can lose its own index. `zsize` is raised to 2 n. This start asks for a
/// smaller drop tolerance than the unit vectors do.
void AINVSLI1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& zsize, Array<double>& dinv, double tolerance, double drop,
              int& modifications, int status, int dropping, int& entries, int pattern, int& info);

/// A column i whose pivot is below the tolerance gets e_m added, for the first m > i whose row of A has no entry
/// left of column i. When the column already holds that index, the run ends with " Internal error in AINVSLI2".
void AINVSLI2(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& zsize, Array<double>& dinv, double tolerance, double drop,
              int& modifications, int status, int dropping, int& entries, int& info);

}  // namespace torvenix
