// Minimum spanning forest by Kruskal's method: an edge heap and a union-find forest.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Edge e joins u(e) and v(e) with weight |w(e)|. The edges kept are chosen(1..count), lightest first; there are at
/// most n - 1.
void kruslp(int n, int m, cints u, cints v, creals w, int& count, ints chosen);

/// A heap of edge numbers, the smallest |w| on top.
void hpbuild(int size, ints heap, creals w);
void hpdown(int k, int size, ints heap, creals w);
/// Takes the lightest edge; 0 when the heap is empty.
int hppop(int& size, ints heap, creals w);

/// Root of i's tree; parent(root) = 0. Paths are compressed.
int ufind(int i, ints parent);
/// Joins the trees of two roots, the smaller below the larger.
void uunion(int a, int b, int& root, ints size, ints parent);

}  // namespace torvenix
