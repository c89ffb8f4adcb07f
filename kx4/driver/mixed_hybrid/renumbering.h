// Orders of the unknowns of a mixed-hybrid matrix (see layout.h).
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// A := the upper triangle of P A P^T, where the new order is 1..m, then n - c + 1..n, then the rest.
void mhreord(int n, int m, int c, ints ia, ints ja, reals a, ints perm, ints iperm);
/// Gives the columns beyond n their numbers from `map`; the others keep theirs.
void mhrenum(int n, cints ia, ints ja, cints map);

/// The permutation that puts the inner faces before the nbnd boundary faces, from the counts of mhfcnt.
void MHGETPER(int n, int m, int nbnd, cints cnt, ints perm);

}  // namespace torvenix
