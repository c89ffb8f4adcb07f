// ILU(0) with column interchanges.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// ILU(0) (see ilu0.h) in which the largest entry of each row of U becomes its pivot. `ja` is renumbered, so A and
/// the factor agree: solve (A Q) y = b with them, then set x(perm(j)) := y(j). The renumbered rows of A are not
/// sorted, and some may lack their diagonal entry; the factor has a place for it all the same.
void ilup0(int n, cints ia, ints ja, creals a, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind,
           Array<double>& pcval, double tolerance, int& modifications, int& size, int& size_l, Array<int>& perm);

/// Input print. Even in silence it resets the options: `tolerance` comes back as `default_tolerance`, and
/// `pivot_threshold` as 0.1.
void pinilup0(int level, int unit, double& tolerance, double& pivot_threshold, double default_tolerance);
/// Output print; sets format 211 and class 1, whether it prints or not.
void poutilup0(int level, int unit, int& format, int& pcclass, int modifications, int size, int size_l, int info);

}  // namespace torvenix
