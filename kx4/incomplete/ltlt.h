// Incomplete factorization P A P^T ~ L T L^T of a symmetric indefinite matrix, T tridiagonal, after Parlett and
// Reid.
#pragma once

#include "kx4/incomplete/right_looking.h"

namespace torvenix {

/// Which entry below the diagonal of a column becomes its pivot; a zero never does.
enum ltltpivoting : int {
    ltlt_largest_entry = 1,
    ltlt_sparsest_large_entry = 2,  ///< that in the shortest row among those within the threshold of the largest
    ltlt_next_entry = 3,            ///< that in the next row, or else the first one listed
};

/// Factors a matrix in storage 11 or 111 (`format`); perm(position) is the row of A. Row s of (lptr, lind, lval)
/// holds column s of the unit lower triangular L, its 1 first, with the indices of A. T comes as `dgttrf` has
/// factored it, `info` > 0 when it is singular. `ltdlapp` applies all this to vectors in the new order, once the
/// indices of L have been mapped to positions.
///
/// The drop tolerance is raised by 1.1e-16. Entries of a pivot column below it give no multiplier, and the updates
/// drop by it. `dropping` is a `droprule`: absolute, or relative to the size of the column; any other code keeps
/// that of the previous call. Dropping can make T nonsymmetric, and the preconditioner with it. Columns whose pivot
/// is below `tolerance`, which comes back as 1.1e-16, count as modifications. An unknown `pivoting` is error 2001.
///
/// The multipliers do not decay with distance, so L fills the band of a grid at any useful tolerance. With
/// `ltlt_next_entry` they have no bound either: the entries may grow at every step, and the work with them.
void iluts(int n, cints ia, cints ja, creals a, int format, Array<int>& lptr, Array<int>& lind, Array<double>& lval,
           Array<int>& perm, Array<double>& lower, Array<double>& diagonal, Array<double>& upper,
           Array<double>& upper2, Array<int>& interchanges, icspace& space, double& tolerance,
           double& drop_tolerance, int dropping, double threshold, int pivoting, icfill& fill, int& info);

/// Releases what the factorization keeps between calls. At present it keeps nothing.
inline void icsvfree() {}

}  // namespace torvenix
