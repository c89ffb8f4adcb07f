// Level structures, and the graph between two boundaries.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

enum maskmode : int { masks_take_level = 1, masks_take_value = 2 };
/// Breadth-first levels of the root's component among the vertices with mask(v) != 0 and mask(v) <= maxmask: level
/// l is ls(xls(l)) .. ls(xls(l + 1) - 1). What is found gets its level or `value` as its mask, in another mode 0.
void rootlvl(int root, cints xadj, cints adjncy, int& nlvl, ints xls, ints ls, ints mask, int mode, int value,
             int maxmask);

/// Merges the boundary lists of two vertex sets of a graph with n vertices into one bipartite graph.
///
/// First set: the vertices g(1..m1), whose lists xadj, adjncy hold places in g. Second set: k lists sptr, sidx over
/// the local vertices k+1..m; h(i) is the vertex behind a local one. All lists ascend in vertices, and those of the
/// first set have room for the others. Out: the lists of `count` vertices on one side; their neighbours are
/// numbered behind them, up to `count2`. g leads from numbers to vertices, and mark back for the neighbours.
void bndmrg(int n, int m1, int k, int m, ints xadj, ints adjncy, cints sptr, cints sidx, ints g, cints h,
            int& count, int& count2, ints mark);

}  // namespace torvenix
