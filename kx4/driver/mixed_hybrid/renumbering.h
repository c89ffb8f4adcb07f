// Orders of the unknowns of a mixed-hybrid matrix (see layout.h).
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Moves the last c unknowns behind the first m and keeps the upper triangle.
void mhreord(int n, int m, int c, ints ia, ints ja, reals a, ints perm, ints iperm);
/// ja(k) := map(ja(k)) for every entry whose column exceeds n.
void mhrenum(int n, cints ia, ints ja, cints map);

/// The permutation that puts the inner faces before the nbnd boundary faces, from the counts of mhfcnt.
void MHGETPER(int n, int m, int nbnd, cints cnt, ints perm);

}  // namespace torvenix
