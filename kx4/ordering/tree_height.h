// Orderings with the fill of a given one, or nearly so, and a lower elimination tree.
//
// Each takes a symmetric structure and an ordering perm(new) = old, invp(old) = new, and improves the ordering. The
// height before and after is reported on `unit` at level 1, the vectors on the way at level 2.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {

/// One rotation of the tree, at the node of its longest path where that gains most.
void elrot(int n, cints ia, cints ja, ints perm, ints invp, int unit, int level);
/// Lifts nodes out of the chains of the tree.
void elchain(int n, cints ia, cints ja, ints perm, ints invp, int unit, int level);
/// The Jess-Kees ordering: `jkincr` on the structure of L + L^T.
void JESSKEES(int n, cints ia, cints ja, ints perm, ints invp, int unit, int level);

/// An independent set of nodes without deficiency in a filled graph: their neighbours are all joined. Rows are
/// sorted and hold their diagonal entry; an empty row is a node that has left. The set is traced in the run report.
void nodefic(int n, cints ia, cints ja, int& count, ints list);
/// Removes such sets round by round until the graph is empty: order lists its nodes. Both names stand for one
/// routine.
void jkincr(int n, cints ia, cints ja, ints order);
inline constexpr auto jkloop = jkincr;

inline constexpr auto ptrlen = csrlen;

}  // namespace torvenix
