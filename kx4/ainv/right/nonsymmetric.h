// Right-looking approximate inverse of a nonsymmetric matrix in two factors, A^-1 = Z diag(1/p) W^T. As soon as a
// column is finished it changes all later ones that it can reach.
#pragma once

#include "kx4/ainv/right/fill.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Builds Z and W by columns, for A given by rows and by columns. Both pool sizes are grown as needed.
/// `diagonal_storage` pivots_in_columns: Z is divided by its pivots, W has a unit diagonal; pivots_on_diagonal:
/// both are sorted, and the last entry of every column is the inverse pivot, from the `diagonal_source`. `dropping`
/// is a `droprule`. With dropping it can break down or overflow on a definite matrix; `ainvnl2`
/// (left/nonsymmetric.h) is the safe choice.
void ainvnr1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, int& column_pool, int& row_pool,
             Array<int>& zptr, Array<int>& zind, Array<double>& zval, Array<int>& wptr, Array<int>& wind,
             Array<double>& wval, int level, int unit, double drop_z, double drop_w, int diagonal_storage,
             int diagonal_source, int dropping, ainvfill& z, ainvfill& w);

}  // namespace torvenix
