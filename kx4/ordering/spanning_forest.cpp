/*
 * Keeps the lightest edges that join separate trees. A binary heap of edge numbers, keyed by
 * absolute weight, feeds a union-find forest whose roots have parent 0. kruslp stops at n - 1
 * edges, or earlier when the heap runs empty because the graph is not connected.
 */
#include "kx4/ordering/spanning_forest.h"

#include <cmath>
#include <utility>

namespace torvenix {

void kruslp(int n, int m, cints u, cints v, creals w, int& count, ints chosen) {
    count = 0;
    if (n <= 1) return;
    Array<int> size(n, 1), parent(n, 0), heap(m);
    hpbuild(m, heap, w);
    while (count < n - 1) {
        const int edge = hppop(m, heap, w);
        if (edge == 0) return;
        const int a = ufind(u(edge), parent), b = ufind(v(edge), parent);
        if (a == b) continue;
        int root;
        uunion(a, b, root, size, parent);
        chosen(++count) = edge;
    }
}

void hpbuild(int size, ints heap, creals w) {
    for (int k = 1; k <= size; ++k) heap(k) = k;
    for (int k = size / 2; k >= 1; --k) hpdown(k, size, heap, w);
}

void hpdown(int k, int size, ints heap, creals w) {
    const auto key = [&](int place) { return std::abs(w(heap(place))); };
    // The place is wider than int because doubling it could overflow near the end of a large heap.
    for (std::int64_t j = std::int64_t{2} * k; j <= size; j *= 2) {
        if (j < size && key(j + 1) < key(j)) ++j;
        if (!(key(j) < key(k))) return;
        std::swap(heap(j), heap(k));
        k = j;
    }
}

int hppop(int& size, ints heap, creals w) {
    if (size < 1) return 0;
    const int lightest = heap(1);
    heap(1) = heap(size--);
    if (size > 1) hpdown(1, size, heap, w);
    return lightest;
}

int ufind(int i, ints parent) {
    int root = i;
    while (parent(root) != 0) root = parent(root);
    while (i != root) i = std::exchange(parent(i), root);
    return root;
}

void uunion(int a, int b, int& root, ints size, ints parent) {
    // With equal sizes b goes below a. For a = 3, b = 5 with sizes 4 and 2, other is 5 and root is
    // 3 + 5 - 5 = 3.
    const int other = size(b) < size(a) ? b : a;
    root = a + b - other;
    parent(other) = root;
    size(root) += size(other);
}

}  // namespace torvenix
