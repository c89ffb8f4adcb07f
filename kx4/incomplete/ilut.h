// ILUT: incomplete LU factorization with two limits, a drop tolerance and a number of entries per row.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Entries below the drop tolerance are left out, and each part of a row (L, U) keeps the largest: at most `lsize`
/// more than the matrix has there. `dropping` is a `droprule`: absolute, or relative to the size of the row; any
/// other code keeps that of the previous call. Every row holds its diagonal, ahead of what is right of it. Only an
/// exactly zero pivot is counted and replaced, by the size of its row times the sum of the two tolerances, which
/// must be positive. Others stay, however small, since the units of an unknown may make them so; `ilutp1` takes
/// larger ones where there are any. The factor has the form of ilu0.h; `data_size` tells what it can hold at most;
/// nothing of that size is reserved. `size_u` counts the diagonal.
void ilut1(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind,
           Array<double>& pcval, int& data_size, double tolerance, int& modifications, double drop_tolerance,
           int& lsize, int dropping, int& size, int& size_l, int& size_u, int& info);

/// Input print; sets the tolerance to the default and the dropping to absolute, whether it prints or not.
void pinilut(int level, int unit, double drop_tolerance, int lsize, double& tolerance, int& dropping,
             double default_tolerance);
/// Output print; sets format 211 and class 1, whether it prints or not.
void poutilut(int level, int unit, int& format, int& pcclass, int modifications, int size, int size_l, int size_u,
              int info);

}  // namespace torvenix
