/*
 * Finds sets of vertices without edges among them and turns them into orderings. The simple
 * variants only prepare the order in which vertices are offered and leave the choice to
 * take_in_turn; the other two keep a heap of degrees up to date while vertices disappear. In the
 * heap variants riord and iord serve as the items and places of the heap, so they hold a usable
 * ordering only at the end. Colouring instead gives each vertex the lowest free colour and sorts
 * by it.
 */
#include "kx4/ordering/independent_sets.h"

#include <algorithm>
#include <limits>

#include "kx4/common/random.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/keyed_heap.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/buckets.h"

namespace torvenix {
namespace {

struct Pattern {
    int n;
    cints ja, ia;
    int job, iptr;

    template <class Visit>
    void for_each_neighbour(int v, Visit visit) const {
        const auto scan = [&](int row) {
            for (int k = ia(row); k < ia(row + 1); ++k)
                if (ja(k) != v) visit(ja(k));
        };
        scan(v);
        // A neighbour found in both the row and the column of v is visited twice. Degrees count it
        // twice as well, so one decrement per visit brings them down correctly.
        if (job % 2 == 0) scan(iptr - 1 + v);
    }
};

/// All vertices with their degrees as keys, not yet in the order of a heap.
struct ByDegree {
    Array<int> degrees;
    KeyedHeap heap;

    ByDegree(const Pattern& graph, ints items, ints qpos) : degrees(graph.n, 0), heap{degrees, items, qpos} {
        // Place v starts with vertex v, which is why degrees(v) can be counted directly as its
        // key. Once the heap is reordered, a key must be found through qpos.
        iident(graph.n, items);
        iident(graph.n, qpos);
        for (int v = 1; v <= graph.n; ++v) graph.for_each_neighbour(v, [&](int) { ++degrees(v); });
    }
};

/// riord comes as the order in which the vertices are offered. Returns the size of the set.
int take_in_turn(const Pattern& graph, ints iord, ints riord) {
    enum { undecided, taken, refused };
    Array<int> state(graph.n, undecided), start(3);
    for (const int v : riord.part(1, graph.n)) {
        if (state(v) != undecided) continue;
        state(v) = taken;
        // No neighbour can be in the set already, since taking it would have refused v. This needs
        // every edge to be seen from both ends.
        graph.for_each_neighbour(v, [&](int u) { state(u) = refused; });
    }
    // No vertex is undecided now, so the keys are 1 and 2. The path 1-2-3 offered in this order
    // gives riord = 1, 3, 2 and start = 1, 3, 4, a set of 2.
    list_by_key(graph.n, refused, state, start, riord);
    invprm(graph.n, riord, iord);
    return start(refused) - 1;
}

}  // namespace

void mcolor(int n, cints ja, cints ia, int& ncol, ints colour, ints order, int maxcol, int& ierr) {
    ifill1(n, 0, colour);
    ncol = 0;
    Array<int> refused_to(n + 1, 0);  // the last vertex that found a colour among its neighbours
    for (const int v : order.part(1, n)) {
        // Only the row of v is read, so an edge must stand in both rows for its later end to
        // notice it. Neighbours with colours 1 and 3 leave 2 as the lowest.
        for (int k = ia(v); k < ia(v + 1); ++k)
            if (const int c = colour(ja(k))) refused_to(c) = v;
        int lowest = 1;
        while (refused_to(lowest) == v) ++lowest;
        if (lowest > maxcol) {
            ierr = 1;
            return;
        }
        colour(v) = lowest;
        ncol = std::max(ncol, lowest);
    }
    ierr = 0;
    Array<int> start(ncol + 1), by_colour(n);
    list_by_key(n, ncol, colour, start, by_colour);
    invprm(n, by_colour, order);
}

void isgreedy(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr) {
    iident(n, riord);
    nset = take_in_turn({n, ja, ia, job, iptr}, iord, riord);
}

void isdeg(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr) {
    const Pattern graph{n, ja, ia, job, iptr};
    kqsort(ByDegree(graph, riord, iord).heap, n);
    // kqsort puts the largest degree first, while the vertices are to be offered from the
    // smallest.
    std::ranges::reverse(riord.part(1, n));
    nset = take_in_turn(graph, iord, riord);
}

void isrand(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr) {
    constexpr int trace = 8;
    rndperm(n, riord);
    // This has to come before take_in_turn, which overwrites riord with the result.
    write_line(trace, riord.part(1, n));
    nset = take_in_turn({n, ja, ia, job, iptr}, iord, riord);
}

void ismindeg(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr) {
    const Pattern graph{n, ja, ia, job, iptr};
    ByDegree vertices(graph, riord, iord);
    const KeyedHeap& heap = vertices.heap;
    build_heap<std::less<>>(heap, n);
    int size = n;
    Array<int> set, rest;
    const auto remove = [&](int v) {
        if (heap.qpos(v) > size) return;
        // The least possible key lifts v to the top, the only place from which the heap can drop
        // an entry. Dropped vertices stand behind place `size`, which is how the test above knows
        // them.
        kqup(heap, heap.qpos(v), std::numeric_limits<int>::min());
        kqpop(heap, size--);
        rest.append(v);
        graph.for_each_neighbour(v, [&](int u) {
            if (const int p = heap.qpos(u); p <= size) kqup(heap, p, heap.keys(p) - 1);
        });
    };
    while (size > 0) {
        const int v = heap.items(1);
        kqpop(heap, size--);
        set.append(v);
        graph.for_each_neighbour(v, remove);
    }
    nset = static_cast<int>(set.size());
    // Until here riord held the items of the heap, so set and rest had to grow in lists of their
    // own.
    icopy1(nset, set, riord);
    icopy1(n - nset, rest, riord.from(nset + 1));
    invprm(n, riord, iord);
}

void ismaxdeg(int n, cints ja, cints ia, int& nset, ints iord, ints riord, int job, int iptr) {
    const Pattern graph{n, ja, ia, job, iptr};
    ByDegree vertices(graph, riord, iord);
    const KeyedHeap& heap = vertices.heap;
    build_heap<std::greater<>>(heap, n);
    // Each removed vertex goes to place nset, just behind the shrinking heap. Items and places
    // therefore end as riord and iord, inverse to each other, without a copy.
    for (nset = n; nset > 0 && heap.keys(1) > 0;) {
        const int v = heap.items(1);
        kqpopx(heap, nset--);
        graph.for_each_neighbour(v, [&](int u) {
            const int p = heap.qpos(u);
            if (p > nset) return;
            --heap.keys(p);
            kqdownx(heap, p, nset);
        });
    }
}

void rndperm(int n, ints perm) {
    iident(n, perm);
    // Swaps alone change the identity, so the result stays a permutation whatever places are
    // drawn.
    for (int i = 1; i <= n; ++i) std::swap(perm(i), perm(irandn(i)));
}

}  // namespace torvenix
