// Block approximate inverses A^-1 ~ Z P^-1 Z^T of a symmetric positive definite matrix whose dense blocks all have
// the order `bs`. Z is block upper triangular with identity blocks on its diagonal, P is block diagonal. No kernel
// of the package applies this layout; the prints are in prints.h.
//
// A has `nb` block rows (ia, ja), sorted, with both triangles. Block p begins at a((p - 1) bs^2 + 1) and is stored
// by columns; so are the blocks of Z in `zval` and those of P in `d`, which has nb bs^2 places. Z comes back by
// block columns (zptr, zind), the identity first, the others unsorted. `nzint` and `nzreal` are the lengths of zind
// and zval, which are made here and grow, `nrealloc` times in all; `nzblk` blocks (`nzsofar` too) and `nzent`
// values are used.
//
// A block is dropped when its Frobenius norm is below `droptol`. `idrop` is a `droprule`: absolute, or relative to
// the mean norm in the block's column; any other value drops as the routine's call before. With `dformat` 1, d gets
// the pivot blocks P_i as computed.
//
// A growth is told on `iunit` from level 1 on, and on the screen when `irmsg` is positive. Level 2 adds a line on
// `iunit` for every 100th block column, level 3 for each.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// d gets the upper Cholesky factors of the P_i, in which 1e-3 replaces a pivot that does not exceed 2.2e-16.
/// `diagtol` is set to that number, and `ndmod` grows by one for each P_i with a smaller norm and for each
/// block column whose values or P_i are not finite.
/// With dropping it can break down or overflow on a definite matrix; `AINVSV3S` (stabilized.h) is the safe choice.
void AINVBS1(int nb, int bs, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind, Array<double>& zval,
             reals d, double& diagtol, double droptol, int& nzint, int& nzreal, int iprint, int iunit, int irmsg,
             int& ndmod, int dformat, int idrop, int& nzsofar, int& nrealloc, int& nzblk, int& nzent);

/// d gets the inverses of the P_i; one that is not positive definite is error 8001. `ndmod` grows by one for each
/// P_i with a norm below `pivtol` and for each block column that is not finite. The order n of the matrix is not
/// read.
/// With dropping it can break down or overflow on a definite matrix; `AINVSV3S` (stabilized.h) is the safe choice.
void AINVBS2(int n, int nb, int bs, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, reals d, double pivtol, double droptol, int& nzint, int& nzreal, int iprint,
             int iunit, int irmsg, int& ndmod, int dformat, int idrop, int& nzsofar, int& nrealloc, int& nzblk,
             int& nzent);

}  // namespace torvenix
