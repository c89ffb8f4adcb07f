// What leaves a matrix (small entries, listed rows and columns) and what scales it.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Keeps the diagonal and the entries larger than tol, in place; nnz of them stay.
void dropab(int n, ints ia, ints ja, reals a, int& nnz, double tol);
/// Removes the rows and columns list(1..nrm) from a pattern, in place. The rows stay as empty ones.
void rmrc1(int n, ints ia, ints ja, int nrm, cints list);
/// The same for rows ia(i)..iend(i) with gaps between them; they are packed.
void rmrc2(int n, ints ia, ints ja, ints iend, int nrm, cints list);

/// Upper triangle in arrays made for it; with a positive tol without off-diagonal entries below it. A mode other
/// than 1 gives an empty matrix.
void upxdrop(int n, cints ia, cints ja, creals a, Array<int>& ib, Array<int>& jb, Array<double>& b, int mode,
             double tol);
/// Of the 2n largest entries right of the diagonal above tol, the largest of each row: nsel entries. d is the
/// diagonal, 0 where there is none. A mode other than 1 selects nothing.
void upsel(int n, cints ia, cints ja, creals a, int& nsel, Array<int>& ib, Array<int>& jb, Array<double>& b,
           Array<double>& d, int mode, double tol);

void rowscl(int n, cints ia, reals a, creals s);  ///< A := diag(s) A
inline constexpr auto rowscl2 = rowscl;
void symscl(int n, cints ia, cints ja, reals a, creals d);  ///< A := diag(d) A diag(d)
/// Divides A by its largest magnitude, 1/s. Error 27 for a null matrix.
void scalcs1(int n, cints ia, reals a, double& s);
/// Symmetric scaling of a matrix whose unknowns form four groups: n1 in blocks of bs, one for each block in the
/// second group, then n3 and n4. A row begins with its diagonal entry; one of magnitude below tol counts as tol,
/// and in nsmall. A larger negative one gives NaN. It is not checked that bs is positive and that the second group
/// has an unknown for each block.
void mhscal(int n1, int n2, int n3, int n4, int bs, cints ia, cints ja, reals a, reals d, double tol, int& nsmall);
/// Asks for the scaling type, when `level` is positive.
void iscltyp(int level, int& itype);

void csrlog(int n, cints ia, reals a);  ///< a := ln |a|, zeros stay
/// Makes equal weights differ: adds min(i, j) h to every entry off the diagonal.
void tiewgt(int n, cints ia, cints ja, reals a, double h);

}  // namespace torvenix
