// Random numbers, random permutations, and helpers that expand or renumber orderings.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// The next number in [0, 1) of a fixed sequence, shared by all callers. A negative seed restarts it and becomes 1;
/// other seeds only matter for the very first number.
double rsubtr(int& seed);
/// Minimal multiplicative generator: a number in (0, 1); 1 <= s < 2^31 - 1 is its state.
double rpmin(double& s);
int irandn(int n);  ///< random index in 1..n from the numbers of the runtime
/// Random permutation of 1..n from rsubtr.
void PRMRAN1(int n, ints perm, int seed);

/// The elements of the blocks, block after block in the given order.
void blkexpp(int nb, cints size, cints order, ints out);
/// The entries of `in` in that order.
void blkperm(int nb, cints size, cints order, ints out, cints in);

/// Renumbers a permutation and its parent array by `map`; a parent outside 1..n is a root and stays.
void prntprm(int n, ints perm, cints map, ints parent);
/// The same, carrying a value of each node along.
void prntprm2(int n, ints perm, cints map, ints parent, ints val);

/// Cuts the cycles of a permutation into pairs and singles: `order` holds their members, bsize(1..nblk) their
/// sizes. w weighs the pair (x, perm(x)), wsing the single x.
void cycblk(int n, int& nblk, cints perm, ints order, ints bsize, creals w, creals wsing);

}  // namespace torvenix
