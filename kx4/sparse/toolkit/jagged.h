// Jagged diagonals in the toolkit's conventions (see row_formats.h): rows renumbered by decreasing length, iperm(k)
// the row of the matrix behind row k; diagonal j holds the j-th entries of all rows that have so many.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

/// idiag := the number of diagonals; iao has idiag + 1 pointers.
inline void cnr2jad(int nrow, creals a, cints ja, cints ia, int& idiag, ints iperm, reals ao, ints jao, ints iao) {
    jadbld(nrow, ia, ja, a, idiag, iao, jao, ao, iperm);
}
/// Back to the rows of the matrix, whose entries keep their order.
void jad2cnr(int nrow, int idiag, creals a, cints ja, cints ia, cints iperm, reals ao, ints jao, ints iao);

/// index := the positions of ival(1..n) by decreasing value, equal ones in their order; ilo <= ival(i) <= ihi.
inline void dcntsrt(cints ival, int n, ints index, int ilo, int ihi) { icntsd(n, ival, index, ilo, ihi); }

}  // namespace torvenix
