// The door for a matrix that comes from outside: checked here once, trusted by every kernel behind it.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// 0 for sound compressed rows of a square matrix; 1001 for a column index outside 1..n; 2001 for n < 0, ia(1)
/// other than 1, pointers that fall, or more entries than ja has.
int matrix_error(int n, cints ia, cints ja);
/// The same for n rows with column indices in 1..m.
int matrix_error(int n, int m, cints ia, cints ja);

/// Adds up repeated columns of a row, each at the place where it stood first. Without any, nothing is moved.
void add_duplicates(int n, Array<int>& ia, Array<int>& ja, Array<double>& a);

}  // namespace torvenix
