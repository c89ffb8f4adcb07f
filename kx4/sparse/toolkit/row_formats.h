// Compressed rows and the formats closest to them: dense, coordinate lists, compressed columns, modified and linked
// rows.
//
// The toolkit is a set of routines for matrices of any origin, with conventions of its own. A matrix comes as
// values, column indices and row pointers (a, ja, ia), dimensions come first and outputs last. Where a `job` says
// that values are not wanted, the value arrays are neither read nor written and may be empty. An output that needs
// more than its capacity (nzmax, len) ends the work: ierr tells the row, the rows before it are complete. ierr = 0
// is success. Where it is said, the output arrays may be those of the input. Without a number of columns a matrix
// has as many as rows, or more when an entry lies there. Nothing is checked beyond that.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// dns((j - 1) ndns + i) := a_ij; of repeated entries the last one stays. A row with a column beyond ncol is an
/// error.
void cnr2den(int nrow, int ncol, creals a, cints ja, cints ia, reals dns, int ndns, int& ierr);
/// The nonzero entries of a dense matrix, in sorted rows.
void den2cnr(int nrow, int ncol, int nzmax, creals dns, int ndns, reals a, ints ja, ints ia, int& ierr);

/// Coordinate lists to compressed rows, whose entries keep their order.
void coo2cnr(int nrow, int nnz, creals a, cints ir, cints jc, reals ao, ints jao, ints iao);
/// The same in place: ia holds the row of every entry, then n + 1 row pointers. job 1 moves the values too. The
/// entries of a row stand in the order in which cycles of exchanges place them.
void coo2cnrp(int n, int nnz, int job, reals a, ints ja, ints ia);
/// Compressed rows to coordinate lists: rows only (job 1), rows and columns (2), or the values too. ir may be ia
/// when no row is empty. ierr = 1, and nothing but nnz is written, when nnz exceeds nzmax.
void cnr2coo(int nrow, int job, int nzmax, creals a, cints ja, cints ia, int& nnz, reals ao, ints ir, ints jc,
             int& ierr);

/// Compressed rows to compressed columns, which is the transpose; job 1 moves the values too. The output starts at
/// position ipos of its arrays and has sorted columns.
void csrtcs2(int nrow, int ncol, int job, int ipos, creals a, cints ja, cints ia, reals ao, ints jao, ints iao);
inline void csrtcs(int n, int job, int ipos, creals a, cints ja, cints ia, reals ao, ints jao, ints iao) {
    csrtcs2(n, n, job, ipos, a, ja, ia, ao, jao, iao);
}
/// Transposes in place, without sorting. ncol, an upper bound of the columns, becomes the largest one: the number
/// of rows of the result. When it is too small ierr tells the largest column, and nothing changes. ia has room for
/// the pointers of both.
void tranip(int nrow, int& ncol, reals a, ints ja, ints ia, int& ierr);

// Modified sparse rows: the diagonal in a(1..n); ja(1..n+1) point to the other entries of each row, which begin at
// n + 2.

/// The output may be the input; a missing diagonal entry becomes 0.
void cnr2msr(int n, creals a, cints ja, cints ia, reals ao, ints jao);
/// Puts the diagonal entry, also a 0, before the first entry on its right. ao and jao may be a and ja.
void msr2cnr(int n, creals a, cints ja, reals ao, ints jao, ints iao);

// Linked rows: the first position of every row, 0 for an empty one, and behind each entry the next of its row.

/// a and ja stay as they are; ia becomes the first positions.
void cnr2lnk(int n, creals a, cints ja, ints ia, ints link);
void lnk2cnr(int n, creals a, cints jcol, cints istart, cints link, reals ao, ints jao, ints iao);

}  // namespace torvenix
