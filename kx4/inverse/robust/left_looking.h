// Robust incomplete factorization, left-looking: the coefficients p_ij = z_j^T A z_i that arise while the unit
// vectors are made A-conjugate form a triangular factor of A. Its pivots z_i^T A z_i are positive for a positive
// definite A, whatever is dropped.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// A is symmetric, given by sorted rows with both triangles. L comes back by sorted rows, each ending with the
/// reciprocal of its diagonal entry, which `dinv` holds too. With the diagonal `status` pivots_in_columns
/// A ~ L L^T, applied by `icllapp`; otherwise A ~ L diag(l_ii)^-1 L^T, applied by `icldlapp`.
///
/// Coefficients below `drop` are not stored, but still correct z_i. `drop_z` thins out Z, which is not returned;
/// `dropping` is a `droprule`: absolute, or relative to the mean of the column; any other value drops as in the
/// call before. A pivot below `tolerance` gives way to its magnitude, at least to the tolerance, and is counted.
/// `zsize` and `size` are the lengths of the arrays of Z and of L, which grow. `info` is always 0.
void rifsl3(int level, int unit, int n, cints ia, cints ja, creals a, int& zsize, Array<int>& lptr,
            Array<int>& lind, Array<double>& lval, int& size, Array<double>& dinv, double tolerance, double drop,
            double drop_z, int& modifications, int status, int dropping, int& entries_z, int& entries, int& info);

/// Sets the diagonal status to pivots_in_columns, the tolerance to the default and the dropping to absolute, in
/// silence too.
void pinrifl(int level, int unit, double drop, double drop_z, int zsize, int size, int& status, double& tolerance,
             int& dropping, double default_tolerance);
/// Sets format 310 and class 2, and fills the summary, in silence too.
void poutrifl(int level, int unit, int& format, int& pcclass, int zsize, int size, int modifications, int entries_z,
              int entries, int info, precsum& summary);

}  // namespace torvenix
