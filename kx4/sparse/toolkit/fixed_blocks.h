// Matrices of dense m x m blocks: block rows (a, ja, ia), block k stored by columns in column k of a, which is na
// >= m^2 long. For the conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// n block rows to n m compressed rows, zeros included; job 0 is for patterns.
void fbr2cnr(int job, int n, int m, int na, creals a, cints ja, cints ia, reals ao, ints jao, ints iao);
/// The blocks of a row stand in the order of their first entries; `AINVBS1` needs them sorted. job 0 is for
/// patterns; with job -1 iao(1) becomes the number of blocks, and nothing else is written. ierr = 1 for m = 0, 2
/// for na < m^2.
void cnr2fbr(int job, int nrow, int m, int na, creals a, cints ja, cints ia, reals ao, ints jao, ints iao,
             int& ierr);

/// Cuts a lower triangular matrix into diagonal blocks of nblk rows, whose strict lower triangles go to bdiag row
/// by row, and the entries left of them.
void lbdext(int n, creals a, cints ja, cints ia, reals bdiag, int nblk, reals ao, ints jao, ints iao);

/// The largest m for which the matrix consists of full m x m blocks; rows are sorted, here and below.
int blkdet(int nrow, cints ja, cints ia);
/// 0 when it consists of full nblk x nblk blocks. Otherwise what is found first: -1 nblk does not divide nrow, -2 a
/// block does not start on the grid, -3 the first row of a group does not have the length of whole blocks, -4 the
/// rows of a group differ.
int blkver(int nrow, cints ja, cints ia, int nblk);

}  // namespace torvenix
