// Splits rows of a matrix in compressed rows into a left and a right block after a renumbering.
//
// Row k of the blocks is row perm(k) of the matrix, colmap(j) the new number of column j. Columns up to the split
// point go to A11, the others, counted from there, to A12. The counting routines come first: they set the row
// pointers and the sizes by which the caller allocates.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

void csrsp2c(int n, int m, int& nnz11, int& nnz12, cints ia, cints ja, ints ptr11, ints ptr12, cints perm,
             cints colmap);
void csrsp2v(int n, int m, cints ia, cints ja, creals a, ints ja11, reals a11, ints ja12, reals a12, cints perm,
             cints colmap);

/// A matrix of order n split at m, with A22 beside them: the rows behind m without their entries up to column m.
void csrsp3c(int m, int n, int& nnz11, int& nnz12, int& nnz22, cints ia, cints ja, ints ptr11, ints ptr12,
             ints ptr22, cints perm, cints colmap);
void csrsp3v(int m, int n, cints ia, cints ja, creals a, ints ja11, reals a11, ints ja12, reals a12, ints ja22,
             reals a22, cints perm, cints colmap);

/// Two blocks, split at n, with a 1 in a new last column behind every row that has exactly one entry in A12. The
/// filling routine takes the number of rows as its split point m; nn is the order of the whole.
void csrsp2cx(int n, int& nnz11, int& nnz12, cints ia, cints ja, ints ptr11, ints ptr12, cints perm, cints colmap);
void csrsp2vx(int nn, int m, cints ia, cints ja, creals a, ints ja11, reals a11, ints ja12, reals a12, cints perm,
              cints colmap);

}  // namespace torvenix
