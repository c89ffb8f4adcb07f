// Matrix-vector products, one for every storage format. They check nothing; x and y are different arrays.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/block_products.h"

namespace torvenix {

/// y := A x for compressed rows.
void csrmvy(int n, cints ia, cints ja, creals a, creals x, reals y);
inline constexpr auto csrmvv = csrmvy;
/// y := A^T x for n compressed rows and m columns: the product of a matrix in compressed columns.
void csrtmv(int n, int m, cints ia, cints ja, creals a, creals x, reals y);
inline constexpr auto csrtmvv = csrtmv;
inline void csrtmv2(int m, int n, cints ia, cints ja, creals a, creals x, reals y) {
    csrtmv(n, m, ia, ja, a, x, y);
}
inline void csrtmvq(int n, cints ia, cints ja, creals a, creals x, reals y) { csrtmv(n, n, ia, ja, a, x, y); }
/// y := the part of A x that comes from columns beyond n.
void csrbmv(int n, cints ia, cints ja, creals a, creals x, reals y);

/// y := A x for coordinate lists and m rows.
void coomv(int m, int nnz, cints ir, cints jc, creals a, creals x, reals y);
/// y := A x for a dense m x n matrix stored by columns.
void denmv(int m, int n, creals a, creals x, reals y);

/// y := A x for one triangle of a symmetric matrix by rows. The first entry of a row is its diagonal, whatever its
/// column; an entry with a column below 1 is left out, and with a first entry so marked the whole row.
void cssmv(int m, int n, cints ia, cints ja, creals a, creals x, reals y);
inline void csymv1(int n, creals a, cints ia, cints ja, creals x, reals y) { cssmv(n, n, ia, ja, a, x, y); }

// Jagged diagonals: rows renumbered by decreasing length, perm(i) the row of the matrix behind row i. Jagged
// diagonal j holds the j-th entries of the rows, in positions jdptr(j)..jdptr(j+1)-1. The results stand in the
// renumbered order, each summed in the order of its row.

/// jad (15)
void jadmv(int n, int njd, cints jdptr, cints ja, creals a, creals x, reals y);
/// mja (16): the first jagged diagonal is the diagonal of the matrix, without column indices.
void mjamv(int n, int njd, cints jdptr, cints ja, creals a, creals x, reals y, cints perm);
/// pmj (17): blocks of rows, the first of block b being blkrow(b), each in the layout of mja with the jagged
/// diagonals blkjd(b)..blkjd(b+1)-1.
void pmjmv(int nblk, cints blkjd, cints blkrow, cints jdptr, cints ja, creals a, creals x, reals y, cints perm);

/// y := F^T D F x, F = D^-1 + U, for rows that hold d_i and then the strict upper entries of U (312).
void fdfmv(int n, cints ia, cints ja, creals a, creals x, reals y);

}  // namespace torvenix
