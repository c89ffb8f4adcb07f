// Left-looking approximate inverses of a symmetric matrix in one factor, A^-1 ~ Z D Z^T. What follows holds for the
// builders of given_pattern.h, look_ahead.h and dynamic_pivoting.h too; their prints are in reports.h.
//
// A is given by sorted rows, both triangles. Z comes back by unsorted columns, the own index first. Its arrays
// are made with room for `zsize` entries and grow; `zsize` returns their length, `entries` how much of it is used.
//
// With the diagonal `status` pivots_in_columns every column is divided by the root of its pivot p, and
// dinv = 1/sqrt(p): the inverse is Z Z^T, which `zdzapp` applies with a d of all ones. Otherwise dinv = 1/p is the
// d of `zdzapp`.
//
// `dropping` is a `droprule`: absolute, or relative to the mean magnitude of the column; any other value drops as
// in the routine's call before. A pivot below `tolerance` gives way to its magnitude, at least to the tolerance,
// and counts as one of the `modifications`; so does one that would make the factor infinite. `info` is always 0.
// From level 2 on, progress lines go to `unit`.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Conjugation against the rows of A, in the scaled form. A column keeps its diagonal entry, which stands last, and
/// its largest others: `lsize` in all, and below 1 without limit. `tolerance` is set to the pivot floor 2.2e-16.
/// The screen has a level of its own.
/// With dropping it can break down or overflow on a definite matrix; `AINVSL3` is the safe choice.
void AINVSLT1(int level, int unit, int screen_level, int n, cints ia, cints ja, creals a, Array<int>& zptr,
              Array<int>& zind, Array<double>& zval, int& zsize, int dropping, double& tolerance, double drop,
              int lsize, int& modifications, int& entries, int& info);
/// The same, with the same risk, and the limit lsize - 1.
void AINVSLT2(int level, int unit, int screen_level, int n, cints ia, cints ja, creals a, Array<int>& zptr,
              Array<int>& zind, Array<double>& zval, int& zsize, int dropping, double& tolerance, double drop,
              int lsize, int& modifications, int& entries, int& info);

/// Conjugation against the rows of A; a column can lose its own index. With `rescale` 1 all columns get unit A-norm
/// in the end. The pivots are not returned: with another `status` and no rescaling, Z is a unit factor without its
/// D, although `status_out` is always pivots_in_columns. The arrays come back as long as their entries.
/// With dropping it can break down or overflow on a definite matrix; `AINVSL3` is the safe choice.
void ainvsl1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, double tolerance, double drop, int& modifications, int status,
             int& status_out, int dropping, int& entries, int rescale, int& info);

/// The stabilized form: coefficients z_j^T A z_i and pivots z_i^T A z_i, which are positive for a positive definite
/// A whatever is dropped.
void AINVSL3(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, Array<double>& dinv, double tolerance, double drop,
             int& modifications, int status, int dropping, int& entries, int& info);

/// The stabilized form in the caller's arrays, which hold zsize + 1 entries: more are error 1603. A column can lose
/// its own index, which can leave Z singular with no modification counted; `AINVSL3` keeps it. Progress lines go to
/// the screen too.
void AINVSL2(int n, cints ia, cints ja, creals a, ints zptr, ints zind, reals zval, int zsize, reals dinv,
             int level, int unit, double tolerance, double drop, int& modifications, int status, int dropping,
             int& entries);

/// What AINVSL4 forms in the stabilized way at first; with any other code, what it did when its last call ended.
enum stabilizationtype : int { stabilize_pivots = 0, stabilize_nothing = 1, stabilize_all = 2 };
/// A column whose pivot is below the tolerance is built once more, and from then on all is stabilized.
/// Until then, with dropping, the row products can overflow on a definite matrix; `stabilize_all` or `AINVSL3` is
/// the safe choice.
void AINVSL4(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& zsize, Array<double>& dinv, double tolerance, double drop,
             int& modifications, int status, int dropping, int& entries, int stabilization, int& info);

}  // namespace torvenix
