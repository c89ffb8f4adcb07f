// The Cholesky factor L of a symmetric structure, symbolically: elimination tree, counts and row subscripts.
//
// The structure holds each edge in both rows. Tree nodes are positions of the order perm(new) = old, invp(old) =
// new; parent(v) > v, and 0 marks a root. The children of v are childlist(childstart(v)) .. childlist(childstart(v
// + 1) - 1).
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

void eltreep(int n, cints ia, cints ja, ints parent, cints perm, cints invp);
/// The tree of a structure in its own order.
void eltree0(int n, cints ia, cints ja, ints parent);
/// The tree of A A^T, A in its own order, without forming the product.
void product_tree(int n, cints ia, cints ja, ints parent);

/// Children in increasing order; a parent outside 1..n marks a root.
void elchild(int n, cints parent, ints childlist, ints childstart);
/// post(v): place of v in the postorder that visits children in the order of their list, and trees in the order of
/// their roots, except that the tree of `first_root` comes first.
void elpost(int n, cints parent, cints childlist, cints childstart, ints post, int first_root = 0);
/// Nodes on the way to the root, both ends included, and their sum: the entries of L^-1.
void eldepth(int n, cints childstart, cints childlist, ints depth, double& total);
/// Steps down to the farthest leaf.
void elheight(int n, cints parent, ints height);

/// Renumbers a tree and its ordering: node v becomes post(v).
void renumber_tree(int n, ints parent, ints perm, ints invp, cints post);
/// The same by the plain postorder; L keeps its fill.
void to_postorder(int n, ints parent, ints perm, ints invp);

/// Entries of the rows and columns of L, diagonal included, and their sum. The tree must be in postorder.
void chcount(int n, cints ia, cints ja, cints perm, cints invp, cints parent, ints rowcnt, ints colcnt,
             std::int64_t& nlnz);
/// The same for any ordering (`permuted` 0: the natural one), which is replaced by its postordered equivalent.
/// Storage 11, or 111 for one triangle.
void CHFILL(int n, cints ia, cints ja, int format, ints perm, int permuted, ints rowcnt, ints colcnt,
            double& total);

/// Row subscripts of L, column by column in ascending order: nzsub(xlnz(v)) .. nzsub(xlnz(v + 1) - 1), the diagonal
/// first. Returns the column that found no room in nzsub, or 0.
int lsymb(int n, cints ia, cints ja, cints perm, cints invp, ints xlnz, ints nzsub);

}  // namespace torvenix
