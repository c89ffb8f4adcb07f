// Incomplete Cholesky factorization by bordering: row i comes from a sparse solve with the rows above it.
//
// The matrix is symmetric and stored whole (code 11), rows sorted, every diagonal entry present. The factor has
// storage code 315, the mirror image of that in ict.h: row i holds the kept entries w_ij left of the diagonal,
// columns ascending, not divided by a pivot, and last 1/p_i, p_i > 0. It stands for M = (P + W) P^-1 (P + W)^T;
// `icldlapp` applies it.
//
// A pivot enters by its magnitude; one below `tolerance` (with a tolerance of 0 only a zero, by 1.1e-16) is
// replaced and added to `modifications`. An entry of the unit factor stays when it reaches the drop tolerance:
// `dropping` is a `droprule`: absolute, or relative to the size of the row; any other code keeps that of the
// previous call. `data_size` comes back as the length that `reallocations` growths have made of it; `size` counts
// the entries of the factor.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// The pivot is that of the elimination; a solve is cut only when it is complete, so a row costs about the
/// bandwidth. With `stabilization` 1 it is z^T A z for the new column z of the inverse factor, and a row may
/// cost as much as all rows above it.
void ICBL(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, double tolerance, int& modifications, double drop_tolerance, int dropping, int& size,
          int stabilization, int& reallocations, int& info);

/// Always stabilized, and once the factor is not exact the entries of a row pass through the leading block of A
/// too. That pass hands the errors of the rows above on, enlarged, so it suits only a well scaled matrix with a
/// clearly dominant diagonal. Elsewhere the pivots grow by orders of magnitude, and nothing reports it: on a
/// Poisson grid for a positive drop tolerance up to 0.03 or between 0.25 and 0.5, the more the larger the grid,
/// with jumping coefficients for others too. Take `ICBL` there.
void SICBL(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
           int& data_size, double tolerance, int& modifications, double drop_tolerance, int dropping, int& size,
           int& reallocations, int& info);

/// Input prints. Even in silence they reset the options: `tolerance` comes back as `default_tolerance`,
/// `diagonal_status` as pivots_on_diagonal, `dropping` as absolute, `flag` as 0.
void pinicbl(int level, int unit, double drop_tolerance, int& diagonal_status, double& tolerance, int& dropping,
             double default_tolerance, int& flag, int stabilization);
void pinsicbl(int level, int unit, double drop_tolerance, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, int& flag);

/// Output prints; they set format 315 and class 1 and fill the summary, whether they print or not.
void pouticbl(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
              int reallocations, int info, precsum& summary);
void poutsicbl(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
               int reallocations, int info, precsum& summary);

}  // namespace torvenix
