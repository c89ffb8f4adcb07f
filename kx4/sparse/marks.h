// Marked patterns: an entry of a compressed matrix is marked by a minus sign on its index, which costs no storage.
// `negmark` and `negunmk` (kx4/sparse/row_kernels.h) follow the same convention.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Marks the diagonal; cnt(i) := the length of row i less one, with or without a diagonal entry.
void mkdiag(int n, cints ia, ints ja, ints cnt);

// Both take an unmarked matrix and measure an entry by rowmax, the largest magnitude right of the diagonal in its
// row (0 when there is none). That of the last row comes back.

/// Marks the diagonal and the entries above tol * rowmax; each takes 1 from cnt of its column.
void mkbig(int n, cints ia, ints ja, creals a, double tol, ints cnt, double& rowmax);
/// Marks the entries off the diagonal up to tol * rowmax; cnt := the entries left unmarked.
void mksmall(int n, cints ia, ints ja, creals a, double tol, double& rowmax, int& cnt);

/// The number of marked entries.
int cntmk(int n, cints ia, cints ja);
/// Copies the marked entries, in their order, into the matrix (ib, jb, b); no mark is left in either matrix.
void splmk(int n, cints ia, ints ja, creals a, ints ib, ints jb, reals b);

/// Transposes an m x n matrix with its marks. Every output row is in increasing order.
void trnmk(int m, int n, cints ia, cints ja, creals a, ints iat, ints jat, reals at);
/// The same for the unmarked entries alone.
void trnunm(int m, int n, cints ia, cints ja, creals a, ints iat, ints jat, reals at);

}  // namespace torvenix
