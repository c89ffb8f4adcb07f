/*
 * Orders nodes by simple rules: by colour, by walking from neighbour to neighbour, by
 * breadth-first levels, or by the diagonal entry. The functions do not call one another; aldiord
 * takes its levels from lvlbld. Where an inverse or mark array is filled along with perm, 0 in it
 * means not yet numbered, so it is cleared first.
 */
#include "kx4/ordering/direct_orderings.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/ordering/independent_sets.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {

void mclord(int n, cints ia, cints ja, int& colours, ints colour, ints perm, ints pointers) {
    int ierr;
    iident(n, perm);
    // mcolor gets the identity in perm; only afterwards does list_by_key use the same array for
    // its result.
    mcolor(n, ja, ia, colours, colour, perm, n, ierr);
    list_by_key(n, colours, colour, pointers, perm);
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
        // Leaving here also protects the search for `lowest` below, which needs an unnumbered node
        // to stop at.
        if (placed == n) return;

        int next = 0, least = 0;
        for (int k = ia(v); k < ia(v + 1); ++k) {
            const int neighbour = ja(k);
            if (invp(neighbour) != 0) continue;
            // Ties go to the neighbour stored first. The comparison comes before the decrement, so
            // that the candidates are measured alike.
            if (next == 0 || degree(neighbour) < least) {
                next = neighbour;
                least = degree(neighbour);
            }
            --degree(neighbour);
        }
        // A dead end: go on at the lowest unnumbered node. Numbered nodes stay numbered, so
        // `lowest` only moves up and its search costs n steps in total.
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
        // perm is its own queue: the nodes up to `done` have been explored, those up to `placed`
        // are waiting.
        while (done < placed) {
            const int v = perm(++done);
            // The row length comes from `degree`, so rows need not touch one another in ja.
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
        // Starts at the highest even level: 5 levels come in the order 1, 3, 5, 4, 2, and 4 levels
        // in the order 1, 3, 4, 2.
        for (int level = levels - levels % 2; level >= 2; level -= 2) place(level);
    }
}

namespace {

// Both groups keep their increasing order: leading rows go straight into perm, the others wait
// until `first` is final.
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
    // The magnitude counts here but the sign counts in dgsplt1: an entry of -3 leads only here,
    // and 1.1 leads only there.
    split_by_diagonal(n, ia, ja, a, first, perm, [](double entry) { return std::abs(entry) >= 1.25; });
}

}  // namespace torvenix
