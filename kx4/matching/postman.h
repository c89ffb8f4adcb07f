// The undirected postman problem: the cheapest closed walk over all edges of a graph.
//
// The list of vertex v is ja(ia(v)) .. ja(ia(v + 1) - 1), with the costs cst beside it; every edge stands in the
// lists of both its ends, with the same cost.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Duplicates the edges of least `total` cost that make all degrees even, lists them on channel 6, and leaves the
/// walk of `eultour` in ja and cst. Of several equally cheap sets any one may come out. `top` must exceed twice the
/// longest distance. At worst cubic in time; memory is linear in the size of the graph.
///
/// Errors are told on channel 6, and no walk is built: a negative cost, a small `top`, or no vertex of odd degree
/// (nothing is changed then); a path whose reduced cost is off by more than `tol`.
void postmt(int n, int m, std::int64_t& total, ints ja, ints cst, cints ia, int top, int& start, float tol);

/// Walks from `start`, which becomes 1 when it is no vertex, over the edges of its component: there and back over
/// those whose two entries are negated, once over the others. cst(ia(v)) .. cst(pos1(v)) receive the vertices from
/// which v was entered, in that order, and the rest of its list zeros. Of each edge one entry becomes n + 1.
void eultour(int n, ints ja, ints cst, cints ia, int top, ints pos1, int& start);

}  // namespace torvenix
