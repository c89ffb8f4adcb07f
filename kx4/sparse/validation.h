// The door for a matrix that comes from outside: checked here once, trusted by every kernel behind it.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// 0 for sound compressed rows of a square matrix; 1001 for a column index outside 1..n; 2001 for n < 0, ia(1)
/// other than 1, pointers that fall, or more entries than ja has.
int matrix_error(int n, cints ia, cints ja);
/// The same for n rows with column indices in 1..m.
int matrix_error(int n, int m, cints ia, cints ja);

/// Adds up repeated columns of a row, each at the place where it stood first. Without any, nothing is moved.
void add_duplicates(int n, Array<int>& ia, Array<int>& ja, Array<double>& a);

/// What becomes of the values of a repeated column: their sum, the first or the last of them.
enum class Repeated { add, first, last };
/// The same for plain arrays, from row `first_row` on; an empty `a` is for patterns. Returns the number of entries
/// that are left.
int merge_repeated(int n, ints ia, ints ja, reals a, Repeated values, int first_row = 1);

}  // namespace torvenix
