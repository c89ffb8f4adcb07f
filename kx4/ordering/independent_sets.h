// Orderings that put vertices without an edge among them first: one such set, or colour after colour.
//
// The set has nset vertices; iord(old) = new, riord(new) = old. With an odd job the pattern is symmetric. With an
// even one its transpose follows in the same arrays, with the pointers ia(iptr..iptr+n), and both count. Diagonal
// entries may be stored; they do not count in a degree.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Gives the vertices, as `order` lists them, the lowest colour that no neighbour has: ncol colours. order(v) then
/// becomes the new position of v, by colour and by number. ierr is 1, and the work unfinished, when maxcol colours
/// are too few.
void mcolor(int n, cints ja, cints ia, int& ncol, ints colour, ints order, int maxcol, int& ierr);

/// These take every vertex that has no neighbour in the set yet: by number; by increasing degree; in a random
/// order, which is written to channel 8. The set and the rest each stay in increasing order.
void isgreedy(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr);
void isdeg(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr);
void isrand(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr);

/// Takes a vertex of least degree and removes it with its neighbours, again and again. The set and the rest each
/// come in the order of their removal.
void ismindeg(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr);
/// Removes a vertex of largest degree until no edge is left; the first one removed comes last.
void ismaxdeg(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr);

/// A random permutation from the numbers of the runtime.
void rndperm(int n, ints perm);

}  // namespace torvenix
