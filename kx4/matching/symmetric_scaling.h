// Scaling of a symmetric matrix by the method of Curtis and Reid.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Logarithms s of factors that bring the entries a_ij exp(s_i + s_j) close to 1 in magnitude: roughly the least
/// sum of their squared logarithms, by at most ten steps of conjugate gradients. One triangle comes as ne
/// coordinates; zeros and entries outside 1..n are passed over.
///
/// ifail: 0; -1 for n < 1; -2 for ne < 1, with s = 0. A failure, and ten steps that were not enough (ifail 0), are
/// told on channel lp when that is positive.
void SS30AD(int n, int ne, creals a, cints irn, cints icn, reals s, int lp, int& ifail);

/// Scales a matrix so. Storage 11, with sorted rows that hold their diagonal entries, is first cut down to its
/// upper triangle and comes back as 111.
void ss30scal(int n, int& format, ints ia, ints ja, reals a, reals s);

}  // namespace torvenix
