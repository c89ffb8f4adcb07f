// Splits a block lower triangular matrix in compressed rows into its diagonal blocks and what is left of them.
//
// Block k holds the rows and columns blkptr(k) .. blkptr(k+1)-1. An entry right of its block contradicts the form:
// it is announced on the screen and left out.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Number of entries in the diagonal blocks.
int bldiags(int nblk, cints blkptr, cints ia, cints ja);
/// The diagonal blocks, in the numbering of the whole matrix.
void bldiag(int nblk, cints blkptr, cints ia, cints ja, creals a, ints iad, ints jad, reals ad);

/// Number of entries left of the diagonal blocks.
int BLODIAGS(int nblk, cints blkptr, cints ia, cints ja);
/// The part left of the diagonal blocks.
void blodiag(int nblk, cints blkptr, cints ia, cints ja, creals a, ints ial, ints jal, reals al);

}  // namespace torvenix
