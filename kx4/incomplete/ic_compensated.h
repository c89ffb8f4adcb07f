// ICAJ: incomplete Cholesky factorization of Ajiz and Jennings, which makes up for what it leaves out on the
// diagonal.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Factors a symmetric matrix in storage 111 into the form of ict.h, which `icsapp` applies. An entry whose square
/// is below `rejection`^2 times the two diagonal entries that it couples is added to those instead of being stored.
/// So M - A is positive semidefinite, and a positive definite matrix cannot break down. A pivot below `tolerance`
/// (with a tolerance of 0 only a zero, by 1.1e-16) is replaced and added to `modifications`. `data_size` is raised
/// to 10 more than the entries of the matrix, and comes back as the length that `reallocations` growths have made
/// of it.
void ICAJ(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, double tolerance, int& modifications, double rejection, int& size, int& reallocations,
          int& info);

/// Input print; sets the diagonal status to pivots_on_diagonal, the dropping to absolute and the tolerance to the
/// default, whether it prints or not.
void pinicaj(int level, int unit, double rejection, int& diagonal_status, double& tolerance, int& dropping,
             double default_tolerance);
/// Output print; sets format 312 and class 1 and fills the summary, whether it prints or not.
void pouticaj(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
              int reallocations, int info, precsum& summary);

}  // namespace torvenix
