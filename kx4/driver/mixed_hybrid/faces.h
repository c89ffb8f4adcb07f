// The faces of a mixed-hybrid matrix (see layout.h) and the flux rows that they meet.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// cnt(j): nonzero entries of column j in the rows 1..m, for j > m. nbnd and nfree: columns with at most one, with
/// none; disorder is 1 when such a column stands before one with more.
void mhfcnt(int n, int m, cints ia, cints ja, creals a, int& nbnd, int& nfree, ints cnt, int& disorder);
/// The face incidence; flux rows without a face, the element of the first of them and its boundary faces.
void mhfinc(int n, int nv, int nf, cints ia, cints ja, int& nnomul, int& nbelem, int& elem, ints first,
            ints second);
/// The last element with exactly three boundary faces, 0 without one.
int mhcorn(int n, int nv, int nf, cints first, cints second);
/// Local numbers of the boundary faces of an element, the largest first.
void mhbfac(int nv, int nf, cints ia, cints ja, int elem, cints first, cints second, int& nb, ints lfaces);
/// Number of elements, inner faces, boundary faces and flux rows without a face.
void MHGTDIM(int n, int nv, int nf, cints ia, cints ja, creals a, int& nelem, int& ninner, int& nbnd, int& nnomul,
             int& ierr);
/// x(i) := value for every flux row without a face.
void mhsetv(int nv, int nf, double value, reals x, cints ia, cints ja);

/// Gives local face `lface` of an element an unknown of its own and returns its number; the matrix grows by a row.
int mhaddf(int& n, int nf, Array<int>& ia, Array<int>& ja, Array<double>& a, int elem, int lface);
/// Takes the last entry of that face's flux row away and renumbers the columns behind it.
void mhdelf(int n, int nf, ints ia, ints ja, reals a, int elem, int lface);

}  // namespace torvenix
