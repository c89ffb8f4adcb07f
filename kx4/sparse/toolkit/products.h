// y := A x for the formats of the toolkit, n x n unless something else is said. For the conventions see
// row_formats.h.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/products.h"

namespace torvenix {

inline void csrmvs(int n, creals x, reals y, creals a, cints ja, cints ia) { csrmvy(n, ia, ja, a, x, y); }
/// y := A^T x, for square A, and for n rows and m columns.
inline void csrtmvs(int n, creals x, reals y, creals a, cints ja, cints ia) { csrtmv(n, n, ia, ja, a, x, y); }
inline void csrtmvr(int m, int n, creals x, reals y, creals a, cints ja, cints ia) {
    csrtmv(n, m, ia, ja, a, x, y);
}
/// Jagged diagonals, for the renumbered rows.
inline void jadmvs(int n, creals x, reals y, int njd, creals a, cints ja, cints ia) {
    jadmv(n, njd, ia, ja, a, x, y);
}
void msrmvs(int n, creals x, reals y, creals a, cints ja);  ///< modified sparse rows
/// ELLPACK tables of lda rows and ncol columns; padding has the value 0 and some column of the matrix.
void ellmvs(int n, creals x, reals y, int lda, int ncol, creals a, cints ja);
/// Diagonal storage: ndg diagonals in columns of length lddg, with offsets offs.
void diamvs(int n, creals x, reals y, creals dg, int lddg, int ndg, cints offs);
/// Variable block rows; ka is not needed.
void vbrmvs(int nbr, int nbc, cints ia, cints ja, cints ka, creals a, cints rbnd, cints cbnd, creals x, reals b);

}  // namespace torvenix
