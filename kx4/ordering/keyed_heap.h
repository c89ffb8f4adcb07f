// A binary heap of vertices with integer keys, which knows where each vertex stands.
#pragma once

#include <functional>
#include <utility>

#include "kx4/platform/array.h"

namespace torvenix {

/// Place p holds the vertex items(p) with the key keys(p), and qpos(items(p)) = p. The routines that end in x keep
/// the largest key at place 1, the others the smallest.
struct KeyedHeap {
    ints keys, items, qpos;
};

inline void kqswap(const KeyedHeap& heap, int p, int q) {
    std::swap(heap.keys(p), heap.keys(q));
    std::swap(heap.items(p), heap.items(q));
    heap.qpos(heap.items(p)) = p;
    heap.qpos(heap.items(q)) = q;
}

/// Lets the entry at p sink in a heap of `size` entries.
template <class Before>
void sift_down(const KeyedHeap& heap, int p, int size) {
    for (constexpr Before before; p <= size / 2;) {
        int child = 2 * p;
        if (child < size && before(heap.keys(child + 1), heap.keys(child))) ++child;
        if (!before(heap.keys(child), heap.keys(p))) return;
        kqswap(heap, std::exchange(p, child), child);
    }
}
/// Gives the entry at p a new key and lets it rise.
template <class Before>
void sift_up(const KeyedHeap& heap, int p, int key) {
    for (heap.keys(p) = key; p > 1 && Before()(key, heap.keys(p / 2)); p /= 2) kqswap(heap, p, p / 2);
}
/// Moves the top entry to place `size`; the others are a heap before it.
template <class Before>
void pop_top(const KeyedHeap& heap, int size) {
    kqswap(heap, 1, size);
    sift_down<Before>(heap, 1, size - 1);
}
template <class Before>
void build_heap(const KeyedHeap& heap, int size) {
    for (int p = size / 2; p >= 1; --p) sift_down<Before>(heap, p, size);
}

inline constexpr auto kqdown = sift_down<std::less<>>, kqdownx = sift_down<std::greater<>>;
inline constexpr auto kqup = sift_up<std::less<>>, kqupx = sift_up<std::greater<>>;
inline constexpr auto kqpop = pop_top<std::less<>>, kqpopx = pop_top<std::greater<>>;

/// Leaves the keys in descending order.
inline void kqsort(const KeyedHeap& heap, int size) {
    for (build_heap<std::less<>>(heap, size); size > 1; --size) kqpop(heap, size);
}

}  // namespace torvenix
