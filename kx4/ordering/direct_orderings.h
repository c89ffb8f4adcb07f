// Small orderings of the ordering driver. Neighbours are visited in stored order; perm(new) = old.
#pragma once

#include "kx4/ordering/cuthill_mckee.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Greedy colouring. Colour c holds perm(pointers(c)) .. perm(pointers(c + 1) - 1), in increasing order.
void mclord(int n, cints ia, cints ja, int& colours, ints colour, ints perm, ints pointers);
/// Walks to the neighbour with the fewest unnumbered neighbours.
void spiord(int n, cints ia, cints ja, ints perm, ints invp);
/// Breadth-first order, component by component. Indices come before pointers here.
void cmbfs(int n, cints ja, cints ia, cints degree, ints perm, ints mark);
/// Alternate direction: the odd levels of a component outwards, then the even ones back.
void aldiord(int n, cints ia, cints ja, ints perm, ints invp);

/// Rows with a diagonal entry of at least 1 (`dgsplt1`) or of magnitude at least 1.25 (`dgsplt2`) come first;
/// `first` counts them. A missing diagonal entry counts as 0.
void dgsplt1(int n, cints ia, cints ja, creals a, int& first, ints perm);
void dgsplt2(int n, cints ia, cints ja, creals a, int& first, ints perm);

inline constexpr auto irevrs = ivflip;

}  // namespace torvenix
