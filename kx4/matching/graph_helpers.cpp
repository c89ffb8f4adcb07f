/*
 * Builds, reweights, doubles and reads graphs in compressed rows, and derives trees and orders
 * from them. The three depth-first orders share one search without recursion and differ in what
 * they do when a vertex is entered or left. dgwgt and splitvx take the diagonal out first, because
 * they then overwrite the values it came from.
 */
#include "kx4/matching/graph_helpers.h"

#include <algorithm>
#include <set>
#include <utility>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/validation.h"

namespace torvenix {

// Counts, then fills: next(v) turns from the length of row v into its next free place. With n = 3
// and edges 1-2 and 2-3 the lengths are 2, 3, 2, so ia becomes 1, 3, 6, 8.
void edg2csr(int n, int nsel, cints sel, cints ei, cints ej, creals w, ints ia, ints ja, reals a) {
    Array<int> next(n, 1);  // entries of a row at first, the diagonal among them
    for (int t = 1; t <= nsel; ++t) {
        ++next(ei(sel(t)));
        ++next(ej(sel(t)));
    }
    ia(1) = 1;
    for (int v = 1; v <= n; ++v) {
        ia(v + 1) = ia(v) + next(v);
        ja(ia(v)) = v;
        a(ia(v)) = 1;
        next(v) = ia(v) + 1;
    }
    for (int t = 1; t <= nsel; ++t) {
        const int e = sel(t), i = ei(e), j = ej(e);
        ja(next(i)) = j;
        a(next(i)++) = w(e);
        ja(next(j)) = i;
        a(next(j)++) = w(e);
    }
}

void offdcnt(int n, cints ia, ints cnt) {
    for (int i = 1; i <= n; ++i) cnt(i) = ia(i + 1) - ia(i) - 1;
}

void dgwgt(int n, cints ia, cints ja, reals a) {
    auto share = allocated<double>("dgwgt", n);
    getdia(n, ia, ja, a, share);
    for (int i = 1; i <= n; ++i) {
        const int edges = ia(i + 1) - ia(i) - 1;
        // A diagonal of 6 over 3 edges gives 2 to each; a neighbour with 4 and one edge gives 4,
        // so their common edge weighs 6. Without edges the share is 0, which avoids dividing by
        // zero.
        share(i) = edges != 0 ? share(i) / edges : 0;
    }
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) a(k) = ja(k) == i ? 0 : share(i) + share(ja(k));
}

void splitvx(int n, ints ia, ints ja, reals a) {
    auto d = allocated<double>("splitvx", n);
    getdia(n, ia, ja, a, d);
    // Row i gains one entry and moves up by i - 1 places. For n = 2 and ia = 1, 3, 5 twins is 6,
    // row 2 goes to places 4 to 6, and ia ends as 1, 4, 7, 10, 13.
    const int twins = ia(n + 1) - 1 + n;  // entries of the first n rows
    for (int i = n; i >= 1; --i) {        // from the last row, so that nothing is overwritten before it has moved
        int to = ia(i + 1) + i - 1;
        ja(to) = n + i;
        ja(twins + to) = i;
        a(to) = a(twins + to) = d(i);
        for (int k = ia(i + 1) - 1; k >= ia(i); --k) {
            --to;
            ja(twins + to) = ja(k) + n;
            ja(to) = ja(k);
            a(to) = a(twins + to) = a(k);
        }
        // Changed only now, as the old value was the end of row i; row i - 1 needs just the
        // pointers below it.
        ia(i + 1) += i;
    }
    for (int i = 1; i <= n; ++i) ia(n + 1 + i) = twins + ia(i + 1);
}

void mstprim(int n, cints ia, cints ja, creals a, int root, ints parent) {
    parent(1) = 0;
    if (n <= 1) return;
    // Candidates fill places 1..left without gaps, and the set holds one pair for each, made of
    // its present key and place.
    Array<int> candidate(n - 1), place(n, 0);  // a vertex in the tree has no place
    Array<double> key(n, 1e100);
    std::set<std::pair<double, int>> nearest;  // key and place: of equal keys the first candidate wins
    for (int v = 2; v <= n; ++v) {
        parent(v) = 1;
        candidate(v - 1) = v;
        place(v) = v - 1;
    }
    place(root) = 0;
    for (int k = ia(root); k < ia(root + 1); ++k)
        if (place(ja(k)) != 0) key(ja(k)) = a(k);
    for (int p = 1; p < n; ++p) nearest.emplace(key(candidate(p)), p);

    for (int left = n - 1; left >= 2; --left) {
        const int p = nearest.begin()->second, v = candidate(p);
        nearest.erase(nearest.begin());
        if (p != left) {  // the last candidate takes its place
            const int last = candidate(left);
            nearest.erase({key(last), left});
            nearest.emplace(key(last), p);
            candidate(p) = last;
            place(last) = p;
        }
        place(v) = 0;
        for (int k = ia(v); k < ia(v + 1); ++k) {
            const int j = ja(k);
            if (place(j) == 0 || !(key(j) > a(k))) continue;
            // The set finds a pair by its value, so the old one has to go before the key changes.
            nearest.erase({key(j), place(j)});
            key(j) = a(k);
            parent(j) = v;
            nearest.emplace(key(j), place(j));
        }
    }
}

namespace {

/// Calls enter(v) when the search comes to a vertex and leave(v) when it has seen all of its neighbours.
template <class Enter, class Leave>
void search_depth_first(int n, cints ia, cints ja, int root, Enter enter, Leave leave) {
    // These two replace a call stack: next(v) is the first edge of v not yet looked at, where the
    // search resumes on its return from a child, and parent(v) is the way back.
    Array<int> next(n), parent(n);
    Array<bool> entered(n, false);
    const auto come_to = [&](int v, int from) {
        entered(v) = true;
        next(v) = ia(v);
        parent(v) = from;
        enter(v);
    };
    for (int start = root, lowest = 1;; start = lowest) {
        come_to(start, 0);
        for (int v = start; v != 0;) {
            int& k = next(v);
            while (k < ia(v + 1) && entered(ja(k))) ++k;
            if (k < ia(v + 1)) {
                const int neighbour = ja(k++);
                come_to(neighbour, v);
                v = neighbour;
            } else {
                leave(v);
                v = parent(v);
            }
        }
        while (lowest <= n && entered(lowest)) ++lowest;
        if (lowest > n) return;
    }
}

}  // namespace

void dfspre(int n, cints ia, cints ja, int root, ints order, ints number) {
    int count = 0;
    const auto give_number = [&](int v) {
        order(++count) = v;
        number(v) = count;
    };
    search_depth_first(n, ia, ja, root, give_number, [](int) {});
}

// Numbers a vertex on leaving it: root 1 with children 2 and 3 gives 2, 3, 1, where dfspre gives
// 1, 2, 3.
void dfspost(int n, cints ia, cints ja, int root, ints order, ints number) {
    int count = 0;
    const auto give_number = [&](int v) {
        order(++count) = v;
        number(v) = count;
    };
    search_depth_first(
        n, ia, ja, root, [](int) {}, give_number);
}

void dfslvl(int n, cints ia, cints ja, int root, ints perm, ints mark, ints level) {
    if (n < 1) return;
    Array<int> depths, start(n + 1);  // of the vertices as they are visited
    int depth = 0;
    const auto enter = [&](int v) {
        depths.append(level(v) = ++depth);
        mark(depths.size()) = v;
    };
    search_depth_first(n, ia, ja, root, enter, [&](int) { --depth; });
    // Sorts visit numbers by depth; the loop below turns them into vertices through mark.
    list_by_key(n, n, depths, start, perm);
    for (int& v : perm.part(1, n)) v = mark(v);
}

void rdgraph(int unit, int& n, Array<int>& ia, Array<int>& ja) {
    if (unit == keyboard) return;
    read_line(unit, n);
    if (n < 0) fail_traced("rdgraph", 2001);
    ia = allocated<int>("rdgraph", std::int64_t{n} + 1, 0);
    read_line(unit, ints(ia));
    // Pointers that start at 1 and do not fall make ia(n + 1) - 1 a length of zero or more, fit to
    // size ja.
    if (ia(1) != 1 || !std::ranges::is_sorted(ia)) fail_traced("rdgraph", 2001);
    ja = allocated<int>("rdgraph", ia(n + 1) - 1, 0);
    read_line(unit, ints(ja));
    if (const int error = matrix_error(n, ia, ja)) fail_traced("rdgraph", error);
}

}  // namespace torvenix
