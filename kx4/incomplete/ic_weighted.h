// Weighted modified incomplete Cholesky factorization, with Eijkhout's rule of rejection.
#pragma once

#include "kx4/incomplete/right_looking.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Factors a symmetric matrix in storage 11 or 111 into the form of ict.h, its rows not sorted, which `icsapp`
/// applies. An update of entry (i, j) that does not exceed `gamma` times sqrt(d_i d_j) raises those two pivots
/// instead. No update lowers a pivot, so the factor is not the complete one even with `gamma` 0. A pivot below
/// `tolerance`, which comes back as 1.1e-16, is replaced and counted. `dropping` has no effect, `info` comes back
/// as 0. Every step writes a line on the screen.
void wmic(int n, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
          Array<double>& pcval, icspace& space, double& tolerance, double gamma, int dropping, icfill& fill,
          int& info);

/// Input print; sets the diagonal status to pivots_on_diagonal, the dropping to absolute and the tolerance to the
/// default, whether it prints or not.
void pinwmic(int level, int unit, double gamma, int& diagonal_status, double& tolerance, int& dropping,
             double default_tolerance);
/// Output print; sets format 312 and class 1 and fills the summary, whether it prints or not.
void poutwmic(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
              int reallocations, int info, precsum& summary);

}  // namespace torvenix
