// The diagonal of a matrix: completed, found, inverted.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Adds a zero for every missing diagonal entry and sorts the rows; nmis := how many were added.
void adgsrt(int n, Array<int>& ia, Array<int>& ja, Array<double>& a, int& nmis);
/// Rows without a diagonal entry.
int cntmisd(int n, cints ia, cints ja);
/// Copies a matrix; a row without a diagonal entry gets a zero at its end.
void adddiag(int n, cints ia, cints ja, creals a, ints ib, ints jb, reals b);
/// Adds a zero to every row without a diagonal entry, in place, behind the last entry left of it; `missing` of
/// them, for which ja and a have room. Sorted rows stay sorted.
void insert_diagonal(int n, ints ia, ints ja, reals a, int missing);
/// Reports the count of adgsrt when `level` is at least 1.
void prmisd(int level, int channel, int nmis);

/// Positions of the diagonal entries. A missing one ends the process, and so does a row that does not hold its
/// lower part before the diagonal and its upper part behind it.
void getdgps(int n, cints ia, cints ja, ints idiag);
/// Keeps the diagonal and what follows it in every row, in place: one triangle, when rows are sorted.
void getup1(int n, ints ia, ints ja, reals a);
void dgpos(int n, ints ia, ints ja);
/// Positions of the nonzero diagonal entries, 0 where there is none; iflag := 1 when there is such a row.
void dgchk(int n, cints ia, cints ja, creals a, ints idiag, int& iflag);

/// The diagonal and its magnitude; 1 where there is none.
void getdia(int n, cints ia, cints ja, creals a, reals d);
void getdiaa(int n, cints ia, cints ja, creals a, reals d);
/// d := 1 / diagonal. A magnitude below tol counts as +tol and is added to nsmall; a row without a diagonal entry
/// takes the pivot of the row before it.
void dinvtl(int n, cints ia, cints ja, creals a, reals d, double tol, int& nsmall);

/// Makes a block diagonal positive definite. d holds one value a 1x1 pivot and four a 2x2 pivot, whose first row
/// has ipiv < 0. A pair gets the magnitudes of its eigenvalues, so a singular one stays singular. Counts small 1x1
/// pivots set to 1, negative ones turned positive, and the negative eigenvalues of pairs.
void d2x2pd(int n, reals d, cints ipiv, double tol, int& nrepl, int& nneg, int& nflip);

}  // namespace torvenix
