// The left-looking approximate inverse of a nonsymmetric matrix in arrays of the caller, with a choice of where the
// pivots are kept and of how an update drops.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Z and W as `ainvnl1` builds them from A by rows and by columns, both sorted. The drop tolerances are `rdrop` for
/// Z and `rdrop2` for W. The summary gives the `droprule` `sdrops`, the `updatevariant` `supdate`
/// (biconjugation.h), and the form, by the `pivotplace` `sdiagst` and the `pivotsource` `sdiagus`:
///
///     sdiagst             sdiagus      the reciprocal pivots                  d      `wzapp` applies it as
///     pivots_in_columns   any          are folded into Z                      of W   221
///     pivots_on_diagonal  pivots_of_z  replace the diagonal of Z              of Z   225
///     pivots_on_diagonal  other        replace the diagonal of W              of W   226
///     other                            are in d only: A^-1 ~ Z diag(d) W^T    of Z for pivots_of_z, else of W
///
/// Replaced pivots are added to `sdmod` and `sdmodw`; the entries go to `sszz` and `sszw`. A factor that needs more
/// than `zsize` or `wsize` entries ends the run with error 25. From level 1 on it reports to the screen.
/// With dropping it can break down or overflow on a definite matrix; `ainvnl2` (nonsymmetric.h) is the safe choice.
void aibcnl1(int n, cints ia, cints ja, creals a, ints zptr, ints zind, reals zval, int zsize, reals d,
             precsum& summary, const prcreal& tolerances, cints ic, cints jc, creals ac, ints wptr, ints wind,
             reals wval, int wsize, int level);

}  // namespace torvenix
