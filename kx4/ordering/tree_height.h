// Orderings with the fill of a given one, or nearly so, and a lower elimination tree.
//
// Each takes a symmetric structure and an ordering perm(new) = old, invp(old) = new, and improves the ordering. The
// height before and after is reported on `unit` at level 1, the vectors on the way at level 2.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// One rotation of the tree, at the node of its longest path where that gains most.
void elrot(int n, cints ia, cints ja, ints perm, ints invp, int unit, int level);
/// Lifts nodes out of the chains of the tree.
void elchain(int n, cints ia, cints ja, ints perm, ints invp, int unit, int level);
/// Numbers independent sets of nodes without deficiency in the filled graph, round by round.
void JESSKEES(int n, cints ia, cints ja, ints perm, ints invp, int unit, int level);

}  // namespace torvenix
