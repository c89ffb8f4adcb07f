// Quotient trees of level structures.
//
// Graphs are symmetric, without self loops. Block k is perm(xblk(k)) .. perm(xblk(k + 1) - 1).
#pragma once

#include "kx4/common/vectors.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Blocks whose quotient graph is a tree, numbered from the leaves to the root. Takes quadratic time on random
/// graphs.
void qtgen(int n, cints xadj, cints adjncy, int& nblks, ints xblk, ints perm);
/// Reverse Cuthill-McKee inside each block.
void qtrcm(cints xadj, cints adjncy, ints perm, int nblks, cints xblk);

inline constexpr auto ivcopy = icopy1;

}  // namespace torvenix
