// How a built preconditioner is applied: z := M^-1 r, one routine for each form of its factors. They run once in
// each iteration and allocate nothing: t is room for n reals that the caller keeps. r, z and t are different arrays
// unless a routine says otherwise.
//
// The factors are those of `prcobj`: an incomplete LU by rows, whose diagonal slots hold 1/u_ii; or a pair Z, W of
// inverse factors by columns, M^-1 = Z W^T. Routines with a last argument `code` do nothing unless it is their own
// application code.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/preconditioner.h"
#include "kx4/sparse/level_order.h"

namespace torvenix {

/// The part of an incomplete LU that is applied; D is the diagonal of U.
enum ilujob : int {
    with_lu = 0,
    with_l = 1,
    with_pivots = 2,            ///< D
    with_unit_u = -1,           ///< D^-1 U
    with_unit_u_in_place = -2,  ///< on y as it stands, without x; for `iluappt` only
};

/// Incomplete LU (211): y := F^-1 x for the part F that `job` names; other jobs leave y alone. y may be x.
void iluapp(int n, cints pcptr, cints pcind, creals pcval, cints pcdpos, creals x, reals y, int job);
/// All of it, with the factor in level order: the same bits, sooner.
void iluapp_by_levels(const LevelOrder& factor, creals x, reals y);
/// y := F^-T x
void iluappt(int n, cints pcptr, cints pcind, creals pcval, cints pcdpos, creals x, reals y, int job);

/// Z W^T (221); with unit factors and the multipliers as last entries of the columns of Z (225) or of W (226).
void wzapp(int n, cints zptr, cints zind, creals zval, cints wptr, cints wind, creals wval, creals r, reals z,
           reals t, int code);
/// Z W^T with Z and W^T by rows in the jagged form 15 (255), 16 (256) or 17 (257).
void wzjapp(int n, int njdz, cints zjptr, cints zind, creals zval, cints permz, int njdw, cints wjptr, cints wind,
            creals wval, cints permw, creals r, reals z, reals t, int code);
void wzmapp(int n, int njdz, cints zjptr, cints zind, creals zval, cints permz, int njdw, cints wjptr, cints wind,
            creals wval, cints permw, creals r, reals z, reals t, int code);
void wzpapp(int n, int nrbz, cints rbpz, cints rbrz, cints zjptr, cints zind, creals zval, cints permz, int nrbw,
            cints rbpw, cints rbrw, cints wjptr, cints wind, creals wval, cints permw, creals r, reals z, reals t,
            int code);

/// Block forms: each diagonal block b has factors of its own, and C holds the entries of the matrix left of the
/// diagonal blocks: z_b := M_b^-1 (r - C r)_b with an incomplete LU (281), z_b := Z_b (W_b^T r - C r)_b with a pair
/// by columns (291) or in the block-wise modified jagged form (296).
void biluapp(cints pcptr, cints pcind, creals pcval, cints pcdpos, creals r, reals z, int nblkdia, cints blkptr,
             cints cptr, cints cind, creals cval);
void bwzapp(int n, cints zptr, cints zind, creals zval, cints wptr, cints wind, creals wval, creals r, reals z,
            int nblkdia, cints blkptr, cints cptr, cints cind, creals cval, reals t, int code);
void bwzmapp(int n, cints zjptr, cints zind, creals zval, cints pcrbpz, cints pcpermz, cints wjptr, cints wind,
             creals wval, cints pcrbpw, cints pcpermw, creals r, reals z, int nblkdia, cints blkptr, cints cptr,
             cints cind, creals cval, reals t, int code);

/// Incomplete LU corrected for a small change of the matrix (1211), as `smwprep` left it in the object; u and v are
/// the vectors of a rank-one change in the preconditioner parameters.
void smwapp(int n, const prcobj& preconditioner, creals u, creals v, creals r, reals z, reals t);
/// Backward solve with U and a second strictly upper structure (ptr, ind, val), whose rows begin with the
/// reciprocal pivot to use.
void usolsmw(int n, cints pcptr, cints pcind, creals pcval, cints pcdpos, cints ptr, cints ind, creals val,
             creals x, reals y);

/// The inverse of Z W^T by two triangular solves. variant 0: unit factors and a diagonal, taken from the last
/// entries of the columns of Z, or of W when `diagonal_in_w` is not 0; 1: factors with their diagonals; others
/// leave y alone.
void trisolv2(int n, cints zptr, cints zind, creals zval, cints wptr, cints wind, creals wval, creals x, reals y,
              int variant, int diagonal_in_w);

}  // namespace torvenix
