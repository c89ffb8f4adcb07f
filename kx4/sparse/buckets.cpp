/*
 * Sorts item numbers by key through counting, and checks and marks vertex partitions. The counts
 * and the range that bktcnt finds are the input of bktplc, which takes its first places from
 * bktptr; list_by_key does the whole job alone for keys from 1 on.
 */
#include "kx4/sparse/buckets.h"

#include <algorithm>

#include "kx4/common/errors.h"

namespace torvenix {

void bktcnt(int n, int& range, cints keys, int kmin, ints cnt, int kmax) {
    for (int v = 0; v <= kmax; ++v) cnt(v + 1) = 0;
    int largest = kmin;
    for (int k = 1; k <= n; ++k) {
        ++cnt(keys(k) + 1);
        largest = std::max(largest, keys(k));
    }
    range = largest - kmin + 1;
}

void bktptr(int kmin, int range, cints cnt, ints bstart) {
    int next = 1;
    // Key kmin stays out of the loop and gets the place left at the end: counts 2, 3, 1 of the
    // keys 0, 1, 2 with kmin 0 give the starts 5, 1, 4.
    for (int v = kmin + 1; v < kmin + range; ++v) {
        bstart(v + 1) = next;
        next += cnt(v + 1);
    }
    bstart(kmin + 1) = next;
}

void bktplc(int n, int kmin, int range, cints cnt, cints keys, ints out) {
    Array<int> next = allocated<int>("bktplc", kmin + range);
    bktptr(kmin, range, cnt, next);
    for (int k = 1; k <= n; ++k) out(next(keys(k) + 1)++) = k;
}

void list_by_key(int n, int range, cints keys, ints start, ints list) {
    for (int v = 1; v <= range + 1; ++v) start(v) = 0;
    for (int k = 1; k <= n; ++k) ++start(keys(k) + 1);
    start(1) = 1;
    for (int v = 1; v <= range; ++v) start(v + 1) += start(v);
    // The fill advances a copy, so that start still holds the first places afterwards.
    Array<int> next(start.part(1, range));
    for (int k = 1; k <= n; ++k) list(next(keys(k))++) = k;
}

void PARTTEST(int n, cints ia, cints ja, cints part, int sep) {
    for (int v = 1; v <= n; ++v) {
        if (part(v) == sep) continue;
        for (int p = ia(v); p < ia(v + 1); ++p)
            if (const int other = part(ja(p)); other != part(v) && other != sep)
                fail("PARTTEST", " Vertex partitioner is incorrect", 1203, "TORVENIX");
    }
}

void lstmrk(int n, int m, cints list, ints flags, ints pos) {
    for (int i = 1; i <= n; ++i) pos(i) = 0;
    for (int k = 1; k <= m; ++k) pos(list(k)) = k;
    for (int k = 1; k <= m; ++k) flags(list(k)) = 0;
}

}  // namespace torvenix
