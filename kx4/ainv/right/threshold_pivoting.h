// Right-looking symmetric approximate inverse that chooses its order as it goes: each step takes the largest pivot
// among the next few columns.
#pragma once

#include "kx4/ainv/right/fill.h"
#include "kx4/ainv/right/kernels.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// The order in which ainvsrp2 begins; with any other value it is the identity.
enum startorder : int { by_row_length = 1 };

/// ainvsr1 (symmetric.h) with a window of `width` columns that slides over `order`. That starts as the rows by
/// increasing length or as the identity, and comes back as the order of elimination. The columns of Z keep their
/// numbers, but d goes by steps: d(k) belongs to column order(k), so permute it for zdzapp. Z is triangular in that
/// order only, and with pivots_on_diagonal a pivot need not be the last entry of its column, where wzapp looks for
/// it: ask for another status when Z is to be applied.
///
/// The summary gives the banner switch and `diagonal_status` and `dropping`, which come back as copies. It receives
/// the last pivot and all counters; the largest fill and its step go there alone, and are 0 in `fill`. `unit` comes
/// back as run_report and `tolerance` as 1.1e-16, the floor of the pivots. From level 2 on every step has a line on
/// the screen. A window without a pivot is error 24.
/// With dropping it can break down or overflow on a definite matrix; `ainvsr2` (symmetric.h) is the safe choice.
void ainvsrp2(int level, int& unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& column_pool, int& row_pool, Array<double>& d, ints order, precsum& summary,
              double& tolerance, double& drop, int& diagonal_status, int& dropping, ainvfill& fill,
              int initial_order, int width, int& info);

/// First half of step k. Of the columns order(k .. k + width - 1), the first with the largest |a_j^T z_j| goes to
/// place k: those before it move up, or, once the window has reached the end, it changes places with the one there.
/// Returns that column, with its ainvdots in `step`; 0 when every product of the window is 0.
int aipvdots(int n, int k, ints order, cints ia, cints ja, creals a, const dsfactor& z, aistep& step, int width);

}  // namespace torvenix
