#include "kx4/incomplete/tree_partition.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/graph_helpers.h"
#include "kx4/ordering/spanning_forest.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/dumps.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

constexpr int no_parent = 0;

/// descend(v) is told whenever the walk goes from v to a child, finish(v, parent) when it leaves v for good.
template <class Descend, class Finish>
void walk(std::string_view routine, int n, cints ia, cints ja, int root, Descend descend, Finish finish) {
    Array<int> path = allocated<int>(routine, n);
    Array<int> next = allocated<int>(routine, n, 0);  // the entry of its row to look at; 0 before a vertex is met
    const auto walk_tree = [&](int start) {
        int depth = 0;
        const auto enter = [&](int v) {
            path(++depth) = v;
            next(v) = ia(v);
        };
        for (enter(start); depth > 0;) {
            const int v = path(depth);
            if (next(v) == ia(v + 1)) {
                --depth;
                finish(v, depth > 0 ? path(depth) : no_parent);
            } else if (const int neighbour = ja(next(v)++); next(neighbour) == 0) {
                descend(v);
                enter(neighbour);
            }
        }
    };
    if (n > 0) walk_tree(root);
    for (int v = 1; v <= n; ++v)
        if (next(v) == 0) walk_tree(v);
}

/// Collects finished vertices in the current part, until a subtree holds enough that are in no closed part.
struct Collector {
    int share;  ///< the vertices that a part should have
    int current = 1;
    int placed = 0;   ///< vertices in closed parts
    int pending = 0;  ///< vertices in the current one

    /// Returns the part of a vertex whose subtree has `size` vertices; a new one is begun only if `may_open`.
    int take(int size, bool may_open) {
        ++pending;
        if (size - placed < share) return current;
        placed += std::exchange(pending, 0);
        return may_open ? current++ : current;
    }
};

}  // namespace

void mstkrus(int n, int& format, ints ia, Array<int>& ja, Array<double>& a, ints fia, ints fja, reals fa,
             int& edges) try {
    if (format == one_triangle) {
        css2csr(n, ia, ja, a);
        format = by_rows;
    }
    if (format != by_rows && format != by_columns) fail("mstkrus", " matrix format error", 1051);
    const int entries = ia(n + 1) - 1;
    Array<int> row(entries), column(entries), chosen(n);
    Array<double> value(entries);
    csrcoo(n, ia, ja, a, row, column, value);
    kruslp(n, entries, row, column, value, edges, chosen);
    edg2csr(n, edges, chosen, row, column, value, fia, fja, fa);
    srtcsr(n, fia, fja, fa);
} catch (const std::bad_alloc&) { fail_to_allocate("mstkrus"); }

void dfssub(int n, cints ia, cints ja, int root, ints order, ints size) {
    ifill1(n, 1, size);
    int finished = 0;
    const auto finish = [&](int v, int parent) {
        order(++finished) = v;
        if (parent != no_parent) size(parent) += size(v);
    };
    walk(
        "dfssub", n, ia, ja, root, [](int) {}, finish);
}

void trpart(int n, cints ia, cints ja, int root, int k, cints size, ints part) {
    Collector ordinary{n / k};
    Array<int> placed_before = allocated<int>("trpart", n);  // below a vertex, when the walk last went down from it
    int anchor = 0, below_anchor = 0;                        // the whole subtree in hand
    int whole = 0;                                           // the closed ones; for now they are parts -1, -2, ...
    const auto may_open = [&] { return ordinary.current + whole < k; };

    const auto descend = [&](int v) {
        placed_before(v) = std::exchange(ordinary.placed, 0);
        if (size(v) == ordinary.share) anchor = v;
    };
    const auto finish = [&](int v, int parent) {
        if (parent == no_parent) {
            part(v) = ordinary.current;
            return;
        }
        ordinary.placed += placed_before(parent);
        if (anchor == 0) {
            part(v) = ordinary.take(size(v), may_open());
            return;
        }
        part(v) = -(whole + 1);
        ++below_anchor;
        if (v != anchor) return;
        anchor = 0;
        if (may_open()) ++whole;
        ordinary.placed += std::exchange(below_anchor, 0);
    };
    walk("trpart", n, ia, ja, root, descend, finish);

    const int last_ordinary = k == 1 ? 0 : ordinary.current;
    for (int v = 1; v <= n; ++v)
        if (part(v) < 0) part(v) = last_ordinary - part(v);
}

void trpart0(int n, cints ia, cints ja, int root, int k, ints order, cints size, ints part) {
    Collector parts{n / k};
    int finished = 0;
    const auto finish = [&](int v, int parent) {
        order(++finished) = v;
        part(v) = parent == no_parent ? parts.current : parts.take(size(v), parts.current < k);
    };
    walk(
        "trpart0", n, ia, ja, root, [](int) {}, finish);
}

void prtmaxe(int n, cints ia, cints ja, creals a, cints part, int k, ints smaller, ints larger, reals value) {
    std::ranges::fill(value.part(1, std::int64_t{k} * k), 0);
    for (int i = 1; i <= n; ++i)
        for (int e = ia(i); e < ia(i + 1); ++e) {
            const int j = ja(e);
            const auto [p, q] = std::minmax(part(i), part(j));
            const std::int64_t pair = std::int64_t{q - 1} * k + p;
            if (p == q || !(std::abs(a(e)) > std::abs(value(pair)))) continue;
            value(pair) = a(e);
            smaller(pair) = std::min(i, j);
            larger(pair) = std::max(i, j);
        }
}

}  // namespace torvenix
