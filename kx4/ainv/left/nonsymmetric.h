// Left-looking approximate inverses of a nonsymmetric matrix in two factors by columns, A^-1 = Z W^T. Each column
// is finished before the next one begins. Z is divided by its pivots, W has a unit diagonal, and the diagonal entry
// is the last of its column.
//
// A is given by rows and by columns, both sorted. `dropping` is a `droprule`: absolute, or relative to the mean of
// the column; any other value drops as in the call before. A pivot that is too small is replaced and counted.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The factors start with room for `zsize` and `wsize` entries and grow. Prints by `level` on `unit` and by
/// `screen_level` on the screen.
/// With dropping it can break down or overflow on a definite matrix; `ainvnl2` is the safe choice.
void ainvnl1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, Array<int>& wptr, Array<int>& wind, Array<double>& wval, int& wsize,
             int level, int unit, int screen_level, int dropping, double drop_z, double drop_w,
             int& modifications_z, int& modifications_w);

/// The same, with the same risk, and at most `lsize` entries in a column; below 1 there is no limit.
void AINVNLT1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr,
              Array<int>& zind, Array<double>& zval, int& zsize, Array<int>& wptr, Array<int>& wind,
              Array<double>& wval, int& wsize, int level, int unit, int screen_level, int dropping, double drop_z,
              double drop_w, int lsize, int& modifications_z, int& modifications_w);

/// The stabilized form: all pivots, and the coefficients of Z, come from A applied to the vectors themselves, the
/// coefficients of W from the columns of A. So dropping makes M nonsymmetric for a symmetric A: with conjugate
/// gradients take `AINVSL3` (symmetric.h). A factor that needs more than `zsize` or `wsize` entries ends the run
/// with error 1603.
void ainvnl2(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int zsize, Array<int>& wptr, Array<int>& wind, Array<double>& wval, int wsize,
             int level, int unit, int dropping, double drop_z, double drop_w, int& modifications_z,
             int& modifications_w);

}  // namespace torvenix
