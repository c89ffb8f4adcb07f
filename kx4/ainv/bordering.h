// Inverse incomplete LU by bordering: A^-1 ~ U^-1 D^-1 L^-1, where step k adds row k of L^-1, column k of U^-1 and
// the pivot to the inverse factors of the leading block.
#pragma once

#include "kx4/common/parameter_arrays.h"

namespace torvenix {

/// A comes by columns (ic, jc, ac), and again as its borders in (ind, val): list k of `above` is column k down to
/// the diagonal, list k of `left` row k up to it, each with the diagonal entry last.
///
/// L^-1 comes back by rows and U^-1 by columns, each list with its unit diagonal last, and d holds the reciprocal
/// pivots. With `scale_upper` 1, U^-1 is multiplied by them: then the two are W and Z of `wzapp`, code 221.
///
/// A new row or column x keeps its `lfil` largest entries above `drop_tolerance`, which relative `dropping`
/// multiplies by sum |x| / m^2 for m entries. A column of L^-1 or row of U^-1 takes no more than max(2 lfil - 1, 2)
/// entries. A pivot below the square of `pivot_tolerance` becomes that square and adds to `modifications`. Every
/// step but the first writes a line on the screen; the sizes go to `lower_entries`, `upper_entries` and
/// `total_entries`.
///
/// Error 57 unless lfil >= 1 and `lower_space` and `upper_space` exceed 2 n lfil; error 61 for n < 1.
void invilu1(int n, cints above, cints ic, cints jc, creals ac, cints left, cints ind, creals val, ints lptr,
             ints lind, reals lval, ints uptr, ints uind, reals uval, reals d, ints ipar, creals rpar);

}  // namespace torvenix
