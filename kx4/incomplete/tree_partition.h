// The graphs behind a support-tree preconditioner: a spanning forest of a matrix, its parts, the entries between
// them.
//
// The walks take a forest as a symmetric pattern in compressed rows. They go depth first from `root`, through the
// neighbours in their stored order, and then from the lowest vertex of every other tree.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The spanning forest of the lightest entries, by magnitude, of a symmetric matrix in storage 11, 12 or 111 (error
/// 1051 for another one). One triangle is expanded first, and its format becomes 11. The forest has sorted rows,
/// a unit diagonal and each of its `edges` twice, with the value of the matrix: room for 3 n entries is enough.
void mstkrus(int n, int& format, ints ia, Array<int>& ja, Array<double>& a, ints fia, ints fja, reals fa,
             int& edges);

/// order := the vertices in postorder; size(v) := the number of vertices in the subtree of v.
void dfssub(int n, cints ia, cints ja, int root, ints order, ints size);

/// Cuts the forest into parts, of m = n / k vertices where it can, k >= 1, given the sizes of `dfssub`. A subtree
/// of exactly m vertices is a part of its own, numbered behind the others; the rest is collected in postorder until
/// a subtree holds m of them or more. Branches below m are not cut apart, so a part may get much larger: a star
/// stays whole. There may be k + 1 parts.
void trpart(int n, cints ia, cints ja, int root, int k, cints size, ints part);
/// The simpler cut: runs of the postorder, at most k. They may double from one to the next.
void trpart0(int n, cints ia, cints ja, int root, int k, ints order, cints size, ints part);

/// Finds for the parts p < q <= k the first entry of the largest magnitude between them. Element (p, q) of three
/// k-by-k tables, stored by columns, takes its smaller and its larger index and its value. Where there is no entry
/// the value is 0 and the indices stay as they were.
void prtmaxe(int n, cints ia, cints ja, creals a, cints part, int k, ints smaller, ints larger, reals value);

}  // namespace torvenix
