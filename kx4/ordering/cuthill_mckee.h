// Rooted level structures and the Cuthill-McKee orderings.
//
// Graphs are symmetric, without self loops. A node takes part when its mask is not 0. Level k of a structure is
// ls(xls(k)) .. ls(xls(k + 1) - 1); level 1 is the root alone.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Level structure of the root's component; the masks of its nodes become 1.
void lvlbld(int root, cints xadj, cints adjncy, ints mask, int& nlvl, ints xls, ints ls);
/// Moves the root to a pseudo-peripheral node of its component and builds the level structure there.
void lvlroot(int& root, cints xadj, cints adjncy, ints mask, int& nlvl, ints xls, ints ls);
/// The same where masks above maxmask do not take part either.
void pprnode(int& root, cints xadj, cints adjncy, int& nlvl, ints xls, ints ls, ints mask, int maxmask);
/// The neighbours of v that take part then.
int mskdeg(int v, cints xadj, cints adjncy, cints mask, int maxmask);
/// Degrees, counted among masked nodes, of the nodes of the root's component, which are listed in ls.
void cmdeg(int root, cints xadj, cints adjncy, ints mask, ints deg, int& ccsize, ints ls);

/// Reverse Cuthill-McKee order of the root's component; the masks of its nodes become 0. deg is scratch for n
/// nodes.
void cmrev(int root, cints xadj, cints adjncy, ints mask, ints perm, int& ccsize, ints deg);
/// The same for all components, in the order of their lowest nodes, by the variant `from_periphery` or
/// `from_first_vertex` (ocmvar); the latter holds for the component of node 1 only.
void cmall(int n, cints xadj, cints adjncy, ints perm, int variant);

/// Reverses v(1..n).
void ivflip(int n, ints v);

/// Orders a structurally symmetric matrix (storage 11, or 111 for one triangle) by `cmall` reversed and, with
/// `apply` 1, permutes it.
void rcm2(int n, ints ia, ints ja, reals a, int format, ints perm, int apply);

}  // namespace torvenix
