/*
 * Expands block orders into element orders, renumbers trees and splits the cycles of a permutation
 * into blocks of one or two. blkexpp and blkperm share one walk over the blocks and differ in what
 * they store for an element. renumber serves both prntprm forms and collects its results in
 * scratch arrays before it overwrites the input. Indices count from 1.
 */
#include "kx4/common/permutations.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"

namespace torvenix {

namespace {

/// Calls visit(i) for the elements of the blocks, block after block in the given order.
template <class Visit>
void for_each_in_blocks(int nb, cints size, cints order, Visit visit) {
    if (nb < 1) return;
    Array<int> start = allocated<int>("blkexpp", nb);
    start(1) = 1;
    // Sizes 2, 1, 3 give the starts 1, 3, 4; the order 3, 1, 2 then visits 4 5 6 1 2 3.
    for (int b = 2; b <= nb; ++b) start(b) = start(b - 1) + size(b - 1);
    for (int k = 1; k <= nb; ++k) {
        const int b = order(k);
        for (int i = start(b); i < start(b) + size(b); ++i) visit(i);
    }
}

}  // namespace

void blkexpp(int nb, cints size, cints order, ints out) {
    int count = 0;
    for_each_in_blocks(nb, size, order, [&](int i) { out(++count) = i; });
}

// out must not overlap in, which is still read while out is filled.
void blkperm(int nb, cints size, cints order, ints out, cints in) {
    int count = 0;
    for_each_in_blocks(nb, size, order, [&](int i) { out(++count) = in(i); });
}

namespace {

void renumber(int n, ints perm, cints map, ints parent, ints* val) {
    if (n < 1) return;
    Array<int> parents = allocated<int>("prntprm", n);
    Array<int> values = allocated<int>("prntprm", val ? n : 0);
    for (int i = 1; i <= n; ++i) {
        const int node = perm(i), above = parent(node);
        perm(i) = map(node);
        // Collected apart, since later nodes still read their old parent. map has to be one-to-one
        // on 1..n, or two nodes would share a place.
        parents(map(node)) = above >= 1 && above <= n ? map(above) : above;
        if (val) values(map(node)) = (*val)(node);
    }
    icopy1(n, parents, parent);
    if (val) icopy1(n, values, *val);
}

}  // namespace

void prntprm(int n, ints perm, cints map, ints parent) { renumber(n, perm, map, parent, nullptr); }
void prntprm2(int n, ints perm, cints map, ints parent, ints val) { renumber(n, perm, map, parent, &val); }

void cycblk(int n, int& nblk, cints perm, ints order, ints bsize, creals w, creals wsing) {
    nblk = 0;
    if (n < 1) return;
    Array<int> next = allocated<int>("cycblk", n);
    icopy1(n, perm, next);  // 0 once the element is placed
    int count = 0;
    const auto place = [&](int size, int element) {
        order(++count) = element;
        if (size) bsize(++nblk) = size;
    };

    for (int i = 1; i <= n; ++i) {
        if (next(i) == 0) continue;
        int length = 0, single = i;
        double odd = 0, even = 0;
        for (int c = i; length == 0 || c != i; c = next(c)) {
            ++length;
            (length % 2 ? odd : even) += w(c);
            if (wsing(c) > wsing(single)) single = c;
        }
        // The cycle 1 2 3 4 with w = 5, 1, 4, 2 has odd 9 and even 3, so the pairs start at 2: (2,
        // 3) and (4, 1). A tie starts at i.
        int c = length % 2 ? next(single) : even < odd ? next(i) : i;
        for (int pair = 1; pair <= length / 2; ++pair) {
            const int first = c, second = next(c);
            // Read before the zeros below cut the links.
            c = next(second);
            next(first) = next(second) = 0;
            // Size 0 adds a member without counting a block; the next call closes the pair.
            place(0, second);
            place(2, first);
        }
        if (length % 2) {
            next(single) = 0;
            place(1, single);
        }
    }
}

}  // namespace torvenix
