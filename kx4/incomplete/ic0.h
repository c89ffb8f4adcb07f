// IC(0): incomplete Cholesky factorization without fill.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Turns the values of a symmetric matrix in storage 111 into a factor in the form of ict.h, which `icsapp`
/// applies; M equals A on the pattern of A. A pivot below `tolerance` (with a tolerance of 0 only a zero, to
/// 1.1e-16) is raised to it; `modifications` counts them from 0. A negative one enters by its magnitude,
/// uncounted; `ICAJ` avoids that where A is definite. `with_gill_murray` that bound is relative to the largest
/// entries of the matrix, and grows with the square of the largest entry in the pivot's row.
void ic0ra(int n, cints ia, cints ja, reals a, double tolerance, int gill_murray, int& modifications, int& size,
           int& info);

/// The same on a copy. `data_size` and `size` both return the entries of the matrix.
void ic0r(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, double tolerance, int gill_murray, int& modifications, int& size, int& info);

/// Input print; sets the diagonal status to pivots_on_diagonal, the flag to without_gill_murray and the tolerance
/// to the default, whether it prints or not.
void pinic0r(int level, int unit, int& diagonal_status, double& tolerance, double default_tolerance,
             int& gill_murray);
/// Output print; sets format 312 and class 1 and fills the summary, whether it prints or not.
void poutic0r(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size, int info,
              precsum& summary);

}  // namespace torvenix
