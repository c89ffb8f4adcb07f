// Triangles of a matrix, and the formats that store them: symmetric lower rows, skylines, split triangles. For the
// conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The lower triangle, each row ending with its diagonal entry; the upper one, each row beginning with it. The
/// output may be the input.
void lopart(int n, creals a, cints ja, cints ia, reals ao, ints jao, ints iao);
void uppart(int n, creals a, cints ja, cints ia, reals ao, ints jao, ints iao);

// Symmetric lower rows: the lower triangle by rows, which end with their diagonal entry.

void cnr2slr(int nrow, creals a, cints ja, cints ia, int nzmax, reals ao, ints jao, ints iao, int& ierr);
/// The full matrix; ierr is its number of entries when they do not fit, and nothing is written.
void slr2cnr1(int nrow, creals a, cints ja, cints ia, int nzmax, reals ao, ints jao, ints iao, int& ierr);
/// A + A^T - D of any matrix A with diagonal D, then cleaned by cnrcln with `job`. value2 = 0 is for patterns. ierr
/// as above; the output may be the input.
void slr2cnr2(int job, int value2, int nrow, creals a, cints ja, cints ia, int nzmax, reals ao, ints jao, ints iao,
              ints indu, int& ierr);

// Symmetric skylines: each row of the lower triangle from its first entry to its diagonal, zeros included. imod
// says what isky holds: 0 the position before each row, 1 its first position, 2 its last.

/// ierr is the length of the skyline when it exceeds nzmax, and nothing is stored.
void cnr2sky(int n, int imod, creals a, cints ja, cints ia, reals asky, ints isky, int nzmax, int& ierr);
/// To symmetric lower rows, without zeros. ierr = -1 for another imod.
void sky2slr(int n, int imod, creals asky, cints isky, reals ao, ints jao, ints iao, int nzmax, int& ierr);

// The diagonal apart, the strict lower triangle (al, jal, ial) by rows. The strict upper triangle is stored by
// columns (au, jau, iau), or, for a symmetric pattern, as au(k) beside its mirror al(k).

void cnr2uss(int nrow, creals a, cints ja, cints ia, reals diag, reals al, ints jal, ints ial, reals au, ints jau,
             ints iau);
/// Sorted rows give sorted rows; every row holds its diagonal, also a 0.
void uss2cnr(int nrow, reals a, ints ja, ints ia, creals diag, creals al, cints jal, cints ial, creals au,
             cints jau, cints iau);
/// `sorted` tells that the rows of A are.
void cnr2sss(int nrow, creals a, cints ja, cints ia, bool sorted, reals diag, reals al, ints jal, ints ial,
             reals au);
void sss2cnr(int nrow, reals a, ints ja, ints ia, creals diag, creals al, cints jal, cints ial, creals au);

}  // namespace torvenix
