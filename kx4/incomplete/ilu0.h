// ILU(0): incomplete LU factorization on a fixed pattern; and the form in which the whole ILU family stores its
// factors.
//
// Row i of a factor stands at positions pcptr(i) .. pcptr(i+1)-1 of pcind (columns) and pcval (values): the
// multipliers of the unit lower triangular L, then, at pcdpos(i), the reciprocal of the pivot, then the entries of
// U right of the diagonal, not divided by the pivot. Inside a part the order of the columns is free. The arrays may
// be longer than pcptr(n+1)-1.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Factors a matrix whose rows are sorted and hold their diagonal. A pivot of magnitude up to `tolerance`, which
/// must be positive, is replaced by the tolerance and counted. Sizes: all stored entries, and those of L.
void ilu0(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind,
          Array<double>& pcval, double tolerance, int& modifications, int& size, int& size_l);

/// The same in place: pattern, diagonal positions and values of the matrix (zeros at its fill) are there already.
/// On a pattern of level_pattern.h this is ILU(k).
void ilu0a(int n, cints pcptr, cints pcdpos, cints pcind, reals pcval, double tolerance, int& modifications,
           int& size, int& size_l);

/// Input print; returns the tolerance for diagonal modifications, which is the default.
double pinilu(int level, int unit, double default_tolerance);
void poutilu(int level, int unit, int format, int pcclass, int modifications, int size, int size_l, int info);
double pinilu0a(int level, int unit, double default_tolerance);
void poutilu0a(int level, int unit, int format, int pcclass, int modifications, int size, int size_l, int info);

}  // namespace torvenix
