// Triangles, the tridiagonal band and the two factors of an incomplete LU, taken out and stored in another way.
#pragma once

#include "kx4/common/messages.h"
#include "kx4/platform/array.h"

namespace torvenix {

void getupi(int n, ints ia, ints ja, reals a);  ///< keeps the upper triangle, in place
/// Copies the lower triangle; lowcnt tells its size. Both triangles hold the diagonal.
void getlow(int n, cints ia, cints ja, creals a, ints ib, ints jb, reals b);
int lowcnt(int n, cints ia, cints ja);
/// B := the whole of a symmetric matrix that is given by its upper triangle.
void both_triangles(int n, cints ia, cints ja, creals a, Array<int>& ib, Array<int>& jb, Array<double>& b);

/// Tridiagonal band of a matrix whose rows are lists with start and length; gettrid takes that of P A P^T, where
/// perm(new) = old.
void trisdsr(int n, cints start, cints ind, cints len, creals val, reals sub, reals dg, reals sup);
void gettrid(int n, cints start, cints ind, cints len, creals val, cints perm, cints invp, reals sub, reals dg,
             reals sup);

/// A := [A D; D A] of order 2n in place, D the diagonal of A. The arrays have room for 2n + 1 pointers and
/// 2 nnz + 2n entries.
void csraug(int n, ints ia, ints ja, reals a);

// Factors so that both triangular solves run by rows. A split factor holds in row i the strictly lower entries of
// L, then from iu(i) on those of U with the diagonal. `lenmax` must exceed the number of entries that come out,
// which is nnz + n for a split factor; else error 2. For lucomb it must exceed what L and U hold together, a
// diagonal of L included.

/// Row i of the result: row i of L without the diagonal, then column i of U.
void lucomb(int n, cints il, cints jl, creals al, cints iu, cints ju, creals au, ints ic, ints jc, reals c,
            ints iut, int lenmax, errword& error);
/// L by rows with its unit diagonal (il), U by columns behind it (iu), U by rows (iuu).
void lusplit(int n, int lenmax, cints ia, cints ja, creals a, ints iu, ints il, ints jl, reals al, ints iuu,
             ints juu, reals auu, errword& error);
/// L by rows with its unit diagonal in place (ia), L by columns (iu), U by rows behind it (iuu).
void lusplt2(int n, int lenmax, ints ia, ints ja, reals a, ints iu, ints iuu, ints juu, reals auu, errword& error);

}  // namespace torvenix
