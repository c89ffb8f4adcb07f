// Random numbers and random permutations.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The next number in [0, 1) of a fixed sequence, shared by all callers. A negative seed restarts it and becomes 1;
/// other seeds only matter for the very first number.
double rsubtr(int& seed);
/// Minimal multiplicative generator: a number in (0, 1); 1 <= s < 2^31 - 1 is its state.
double rpmin(double& s);
int irandn(int n);  ///< random index in 1..n from the numbers of the runtime
/// Random permutation of 1..n from rsubtr.
void PRMRAN1(int n, ints perm, int seed);

}  // namespace torvenix
