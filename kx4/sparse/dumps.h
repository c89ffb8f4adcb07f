// Matrices as text, in coordinates and in full; and their columns renumbered.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/transpose.h"  // pattrn, trnrec

namespace torvenix {

void csrcoo(int n, cints ia, cints ja, creals a, ints ir, ints jc, reals c);  ///< row and column of every entry
/// d((i - 1) ld + j) := a_ij, 0 where there is none, for j = 1..ld.
void csrden(int n, cints ia, cints ja, creals a, int ld, reals d);
inline constexpr auto csrtrnw = trnrec;

void colmap(int n, cints ia, ints ja, cints map);                 ///< column j becomes map(j)
void colmapl(int n, cints start, ints ja, cints len, cints map);  ///< for rows with start and length

void csrdmp(int channel, int n, cints ia, cints ja, creals a);  ///< four records: n, ia, ja, a
void coodmp(int channel, int n, cints ia, cints ja, creals a);  ///< n, then row, column and value of each entry
/// Column lists with their places in the pool; dscrdmp adds the row lists.
void dscdmp(int channel, int n, cints start, cints ind, cints len, creals val);
void dscrdmp(int channel, int n, cints cstart, cints cind, cints clen, creals cval, cints rstart, cints rind,
             cints rlen);

}  // namespace torvenix
