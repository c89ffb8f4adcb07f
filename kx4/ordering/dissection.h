// Nested and one-way dissection by level structures, and the envelope of a block partition.
//
// Graphs are symmetric, without self loops. Block k of a partition is perm(xblk(k)) .. perm(xblk(k + 1) - 1).
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Moves the nodes of one level that have a neighbour in the next one to `separator`, behind its first `size`
/// nodes. The masks of the component are 1; theirs become 0.
void take_boundary(int level, cints xadj, cints adjncy, ints mask, cints xls, cints ls, int& size, ints separator);

/// Separators are numbered last, the first one found at the end.
void ndgen(int n, cints xadj, cints adjncy, ints perm);
/// A separator of the root's component among masked nodes, from the middle of its level structure; its masks become
/// 0.
void ndsep(int root, cints xadj, cints adjncy, ints mask, int& nsep, ints sep, ints xls, ints ls);

/// Parallel dissectors are numbered last, the pieces between them block by block before.
void owdgen(int n, cints xadj, cints adjncy, int& nblks, ints xblk, ints perm);
/// Dissectors of the root's component among masked nodes, or the whole component when it is small; their masks
/// become 0.
void owdsep(int root, cints xadj, cints adjncy, ints mask, int& nsep, ints sep, int& nlvl, ints xls, ints ls);

/// Envelope of an ordering with a block partition: row i of the new order holds xenv(i + 1) - xenv(i) entries.
void blkenv(cints xadj, cints adjncy, cints perm, cints invp, int nblks, cints xblk, View<std::int64_t> xenv,
            std::int64_t& envsze);
/// Unmarked nodes that the root reaches through nodes with smask > 0, and those nodes; all are marked by the root.
void blkreach(int root, cints xadj, cints adjncy, cints smask, ints marker, int& rchsze, ints rchset, int& nhdsze,
              ints nbrhd);

}  // namespace torvenix
