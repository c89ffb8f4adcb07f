// Two ways round the recurrences of a triangular factor: its sparse inverse, and sweeps by levels of independent
// rows.
#pragma once

#include "kx4/common/parameter_arrays.h"

namespace torvenix {

// L^-1 by sorted columns (ptr, ind, val), for a lower triangular L by columns, each with the reciprocal of its
// diagonal entry first. An upper triangular factor by rows gives its inverse by rows: `csrtmvq` with L^-1, then
// `csrmvy` with U^-1, applies such a pair.
//
// Every column writes a line on the screen. A result that reaches `triangle_space` is error 51; its size comes back
// in `triangle_entries`.

/// Every column is computed exactly; then its entries up to `triangle_drop` go.
void invltr1(int n, cints lptr, cints lind, creals lval, ints ptr, ints ind, reals val, ints ipar, creals rpar);
/// Such entries go as soon as they arise, and cause no fill.
void invltr2(int n, cints lptr, cints lind, creals lval, ints ptr, ints ind, reals val, ints ipar, creals rpar);
/// The entries of L have level 0, and fill the level of the first entry that causes it, plus 1. All entries up to
/// `largest_level` stay, whatever their size.
void invltr3(int n, cints lptr, cints lind, creals lval, ints ptr, ints ind, reals val, ints ipar);

/// The levels of an incomplete LU factor (211): rows of one level do not depend on one another. Level l of the
/// forward sweep is frows(fptr(l)..fptr(l+1)-1), in increasing order; the backward sweep takes its levels from the
/// last.
void lulevs(int n, cints ia, cints idiag, cints ja, int& nforward, ints frows, ints fptr, int& nbackward,
            ints brows, ints bptr);
/// Sweeps by those levels, D being the diagonal of U. job 0: y := U^-1 L^-1 x; positive: y := D^-1 L^-1 x;
/// negative: y := (D^-1 U)^-1 x.
void lusollv(int n, cints ia, cints ja, creals a, cints idiag, int nforward, cints frows, cints fptr, int nbackward,
             cints brows, cints bptr, creals x, reals y, int job);

}  // namespace torvenix
