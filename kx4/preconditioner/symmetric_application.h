// Application of the symmetric factor forms: one triangle of an incomplete Cholesky or L D L^T factor, one inverse
// factor, dense blocks. x and y are different arrays. `job` is a `solvehalf`.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/dense_blocks.h"

namespace torvenix {

// U by rows, each row beginning with the reciprocal pivot d_i = 1/u_ii.

/// y := U^-1 diag(u_ii) U^-T x, in two orders of the operations. The halves are not each other's transposes. For
/// `pcgsk`, which needs that, divide by the roots of the d_i after the first half of `icsapp` and multiply by them
/// before the second.
void icsapp(int n, cints ia, cints ja, creals a, creals x, reals y, int job);
void icsapp2(int n, cints ia, cints ja, creals a, creals x, reals y, int job);
/// y := U^-1 U^-T x; icsappsg with the sign of d_i between the factors.
void icuuapp(int n, cints ia, cints ja, creals a, creals x, reals y, int job);
void icsappsg(int n, cints ia, cints ja, creals a, creals x, reals y, int job);
/// y := (I - D U_s) x, U_s the part right of the diagonal.
void icsbwd(int n, cints ia, cints ja, creals a, creals x, reals y);

// L by rows, each row ending with the reciprocal pivot d_i = 1/l_ii.

/// y := L^-T L^-1 x
void icllapp(int n, cints ia, cints ja, creals a, creals x, reals y, int job);
/// y := L^-T diag(l_ii) L^-1 x
void icldlapp(int n, cints ia, cints ja, creals a, creals x, reals y, int job);

// Unit U by rows behind a diagonal slot that is not read.

/// y := U^-1 T^-1 U^-T x, T tridiagonal as DGTTRF factored it.
void ltdlapp(int n, cints uptr, cints uind, creals uval, creals dl, creals d, creals du, creals du2, cints ipiv,
             creals x, reals y);
/// y := U^-1 D^-1 U^-T x. dv holds a 1x1 pivot itself and for a 2x2 pivot, whose first row has dtype < 0, the four
/// elements of its inverse by rows.
void ldl2app(int n, cints uptr, cints uind, creals uval, creals dv, cints dtype, creals x, reals y, int job);

// One inverse factor Z by columns.

/// y := Z diag(d) Z^T x; t is room for n reals.
void zdzapp(int n, reals y, cints zptr, cints zind, creals zval, reals t, creals x, creals d);
/// y := Z D Z^T x with the inverse pivots of ldl2app, the 1x1 ones too. The first half leaves its result in t,
/// the second adds Z t to y.
void zdz2app(int n, cints zptr, cints zind, creals zval, creals dv, cints dtype, creals x, reals y, reals t,
             int job);

// Dense blocks: block row b owns the entries bptr(b) .. bptr(b+1)-1 of bind, the last one being its diagonal block
// D_b; bfirst and bsize are the first row and the order of a block. B_bj has the rows of block j and the columns of
// block b. The blocks of one row follow those of the row before it in the pool, each column by column. t is room
// for as many reals as x.

/// D_b stands before the other blocks of its row. First y_b := D_b^T (x_b + sum of B_bj^T x_j), then for each b in
/// turn y_j := y_j + B_bj y_b.
void blkfbapp(int nblk, cints bptr, cints bind, cints bfirst, cints bsize, creals pool, reals t, creals x, reals y);
/// y := Z Z^T x, the block column b of Z holding D_b and the B_bj; D_b stands behind them.
void blkzzapp(int nblk, cints bptr, cints bind, cints bfirst, cints bsize, creals pool, reals t, creals x, reals y);
/// Blocks of order 6 always take a path of their own.
inline constexpr auto blkfbapp6 = blkfbapp;
inline constexpr auto blkzzapp6 = blkzzapp;

}  // namespace torvenix
