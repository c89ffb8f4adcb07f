// Norms of a matrix, and the gather of the rank-one corrected preconditioner.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Frobenius norm, without overflow, of compressed rows and of a dense m x n matrix with leading dimension lda.
double frbcsr(int n, cints ia, creals a);
double frbden(int m, int n, int lda, creals a);
/// Largest absolute row sum of a symmetric matrix of which one triangle is stored.
double cssnrm(int n, cints ia, cints ja, creals a);

/// w(k) := v(k) x(ip(k)), k = 1..n; then for j = 1..m in order: w(r(j)) -= c(j) x(ip(r(j))) w(s(j)). w may be v.
void smwgat(int n, int m, cints ip, creals x, cints r, cints s, creals c, creals v, reals w);

}  // namespace torvenix
