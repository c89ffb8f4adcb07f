// Graphs in compressed rows: from selected edges, with weights from the diagonal, with twins, and their trees and
// depth-first orders. Neighbours are visited in stored order.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Symmetric graph of the edges sel(1..nsel), edge k joining ei(k) and ej(k) with weight w(k). Every row begins
/// with a unit diagonal; there are n + 2 nsel entries.
void edg2csr(int n, int nsel, cints sel, cints ei, cints ej, creals w, ints ia, ints ja, reals a);

/// cnt(i) := entries of row i besides its diagonal, which every row must hold.
void offdcnt(int n, cints ia, ints cnt);

/// Replaces the values by edge weights: each vertex shares its diagonal entry out among its edges.
void dgwgt(int n, cints ia, cints ja, reals a);

/// A := [A D; D A] with the diagonal D of A: vertex i gets the twin n + i. The arrays have room for 2n + 1 pointers
/// and 2 (nnz + n) entries.
void splitvx(int n, ints ia, ints ja, reals a);

/// Minimum spanning tree by Prim's method: parent(1) = 0. The root must be vertex 1, and so is the parent of what
/// no edge reaches.
void mstprim(int n, cints ia, cints ja, creals a, int root, ints parent);

/// Depth-first orders: order(k) is the vertex numbered k-th, before (`dfspre`) or after (`dfspost`) what hangs
/// below it, and number its inverse. Further components begin at their lowest vertex.
void dfspre(int n, cints ia, cints ja, int root, ints order, ints number);
void dfspost(int n, cints ia, cints ja, int root, ints order, ints number);
/// By levels: perm lists the vertices by their depth in the search tree, which is level(v), 1 for a root; mark
/// lists them as they were visited.
void dfslvl(int n, cints ia, cints ja, int root, ints perm, ints mark, ints level);

/// Reads a graph: its order, the row pointers, the column indices. From the keyboard it reads nothing; what is no
/// graph ends the run.
void rdgraph(int unit, int& n, Array<int>& ia, Array<int>& ja);

}  // namespace torvenix
