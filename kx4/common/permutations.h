// Orders of blocks, renumbered trees, and the cycles of a permutation.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The elements of the blocks, block after block in the given order.
void blkexpp(int nb, cints size, cints order, ints out);
/// The entries of `in` in that order.
void blkperm(int nb, cints size, cints order, ints out, cints in);

/// Renumbers a permutation and its parent array by `map`; a parent outside 1..n is a root and stays.
void prntprm(int n, ints perm, cints map, ints parent);
/// The same, carrying a value of each node along.
void prntprm2(int n, ints perm, cints map, ints parent, ints val);

/// Cuts the cycles of a permutation into pairs and singles: `order` holds their members, bsize(1..nblk) their
/// sizes. w weighs the pair (x, perm(x)), wsing the single x. An even cycle is paired in the lighter of its two
/// ways; of an odd one the heaviest single stays alone.
void cycblk(int n, int& nblk, cints perm, ints order, ints bsize, creals w, creals wsing);

}  // namespace torvenix
