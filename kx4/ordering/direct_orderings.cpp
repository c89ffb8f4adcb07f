#include "kx4/ordering/direct_orderings.h"

#include <algorithm>
#include <cmath>

#include "kx4/ordering/cuthill_mckee.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {
namespace {

/// Lists the items 1..n, taken in the order item(1), item(2), ..., by their key in 1..keys, and leaves the first
/// place of each key in start(1..keys + 1).
template <class Item>
void list_by_key(int n, Item item, cints key, int keys, ints start, ints list) {
    std::fill_n(start.begin(), keys + 1, 0);
    for (int v = 1; v <= n; ++v) ++start(key(v));
    int behind = 1;
    for (int c = 1; c <= keys + 1; ++c) behind = start(c) += behind;
    // each start stands behind its items now, and walks to the front while they are placed from the last one on
    for (int k = n; k >= 1; --k) list(--start(key(item(k)))) = item(k);
}

}  // namespace

void mclord(int n, cints ia, cints ja, int& colours, ints colour, ints perm, ints pointers) {
    colours = 0;
    std::fill_n(colour.begin(), n, 0);
    Array<int> taken_beside(n, 0);  // by colour: the last vertex that has a neighbour of it
    for (int v = 1; v <= n; ++v) {
        for (int k = ia(v); k < ia(v + 1); ++k)
            if (colour(ja(k)) != 0) taken_beside(colour(ja(k))) = v;
        int free = 1;
        while (free <= colours && taken_beside(free) == v) ++free;
        colour(v) = free;
        colours = std::max(colours, free);
    }
    list_by_key(
        n, [](int k) { return k; }, colour, colours, pointers, perm);
}

void dfslvl(int n, cints ia, cints ja, int root, ints perm, ints mark, ints level) {
    if (n < 1) return;
    std::fill_n(level.begin(), n, 0);
    Array<int> next_entry(ia.part(1, n)), parent(n);
    int visited = 0, deepest = 0, lowest = 1;
    const auto visit = [&](int v, int from) {
        mark(++visited) = v;
        parent(v) = from;
        level(v) = from ? level(from) + 1 : 1;
        deepest = std::max(deepest, level(v));
        return v;
    };
    for (int v = visit(root, 0); visited < n;) {
        int& k = next_entry(v);
        while (k < ia(v + 1) && level(ja(k)) != 0) ++k;
        if (k < ia(v + 1)) {
            v = visit(ja(k++), v);
        } else if (parent(v) != 0) {
            v = parent(v);
        } else {
            while (level(lowest) != 0) ++lowest;
            v = visit(lowest, 0);
        }
    }
    Array<int> start(deepest + 1);
    list_by_key(
        n, [mark](int k) { return mark(k); }, level, deepest, start, perm);
}

void spiord(int n, cints ia, cints ja, ints perm, ints invp) {
    if (n < 1) return;
    std::fill_n(invp.begin(), n, 0);
    Array<int> degree(n);
    for (int v = 1; v <= n; ++v) degree(v) = ia(v + 1) - ia(v);
    int lowest = 1;
    for (int placed = 1, v = 1;; ++placed) {
        perm(placed) = v;
        invp(v) = placed;
        if (placed == n) return;

        int next = 0, least = 0;
        for (int k = ia(v); k < ia(v + 1); ++k) {
            const int neighbour = ja(k);
            if (invp(neighbour) != 0) continue;
            if (next == 0 || degree(neighbour) < least) {
                next = neighbour;
                least = degree(neighbour);
            }
            --degree(neighbour);
        }
        if (next == 0) {
            while (invp(lowest) != 0) ++lowest;
            next = lowest;
            for (int k = ia(next); k < ia(next + 1); ++k) --degree(ja(k));
        }
        v = next;
    }
}

void cmbfs(int n, cints ja, cints ia, cints degree, ints perm, ints mark) {
    std::fill_n(mark.begin(), n, 0);
    int placed = 0;
    const auto place = [&](int v) {
        if (mark(v) != 0) return;
        perm(++placed) = v;
        mark(v) = placed;
    };
    for (int root = 1, done = 0; root <= n; ++root) {
        place(root);
        while (done < placed) {
            const int v = perm(++done);
            for (int k = ia(v); k < ia(v) + degree(v); ++k) place(ja(k));
        }
    }
}

void aldiord(int n, cints ia, cints ja, ints perm, ints invp) {
    std::fill_n(invp.begin(), n, 0);
    Array<int> mask(n, 1), xls(n + 1), ls(n);
    int placed = 0;
    for (int root = 1; root <= n; ++root) {
        if (invp(root) != 0) continue;
        int levels;
        lvlbld(root, ia, ja, mask, levels, xls, ls);
        const auto place = [&](int level) {
            for (int i = xls(level); i < xls(level + 1); ++i) {
                perm(++placed) = ls(i);
                invp(ls(i)) = placed;
            }
        };
        for (int level = 1; level <= levels; level += 2) place(level);
        for (int level = levels - levels % 2; level >= 2; level -= 2) place(level);
    }
}

namespace {

template <class Leads>
void split_by_diagonal(int n, cints ia, cints ja, creals a, int& first, ints perm, Leads leads) {
    first = 0;
    Array<int> others;
    for (int i = 1; i <= n; ++i) {
        const int k = position(i, i, ia, ja);
        if (leads(k ? a(k) : 0)) perm(++first) = i;
        else others.append(i);
    }
    std::copy(others.begin(), others.end(), perm.from(first + 1).begin());
}

}  // namespace

void dgsplt1(int n, cints ia, cints ja, creals a, int& first, ints perm) {
    split_by_diagonal(n, ia, ja, a, first, perm, [](double entry) { return entry >= 1.0; });
}
void dgsplt2(int n, cints ia, cints ja, creals a, int& first, ints perm) {
    split_by_diagonal(n, ia, ja, a, first, perm, [](double entry) { return std::abs(entry) >= 1.25; });
}

void irevrs(int n, ints v) { ivflip(n, v); }

}  // namespace torvenix
