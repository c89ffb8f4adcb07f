// The loop behind every product with jagged diagonals.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// A loop over rows goes along all jagged diagonals at once: more streams of memory than the machine foresees, and
/// without this twice the time.
inline void fetch_ahead(cints ind, creals val, std::int64_t position, int distance) {
    __builtin_prefetch(ind.data() + position + distance);
    __builtin_prefetch(val.data() + position + distance);
}

/// The sorted rows k .. k + count - 1, all with `length` entries; their sums stay in registers.
template <int count, bool diagonal_first, class Put>
inline void sum_side_by_side(int k, int length, cints jdptr, cints ind, creals val, cints perm, creals x, Put put) {
    double sum[count];
    for (int r = 0; r < count; ++r) sum[r] = diagonal_first ? val(jdptr(1) + k - 1 + r) * x(perm(k + r)) : 0;
    for (int j = diagonal_first ? 2 : 1; j <= length; ++j) {
        const std::int64_t p = jdptr(j) + k;  // behind the first element: one address then serves them all
        if (count > 1) fetch_ahead(ind, val, p, 128);
        for (int r = 0; r < count; ++r) sum[r] += val(p + r - 1) * x(ind(p + r - 1));
    }
    for (int r = 0; r < count; ++r) put(k + r, sum[r]);
}

/// Calls put(k, sum) for the n sorted rows of a jagged form, each summed in the order of its entries. With
/// `diagonal_first` the first jagged diagonal is that of the matrix, and perm(k) its column.
template <bool diagonal_first, class Put>
void sum_jagged_rows(int n, int njd, cints jdptr, cints ind, creals val, cints perm, creals x, Put put) {
    int length = njd;
    for (int k = 1; k <= n;) {
        while (length > 0 && jdptr(length + 1) - jdptr(length) < k) --length;
        const int last = length > 0 ? jdptr(length + 1) - jdptr(length) : n;  // of the rows with this length
        for (; k + 7 <= last; k += 8) sum_side_by_side<8, diagonal_first>(k, length, jdptr, ind, val, perm, x, put);
        for (; k <= last; ++k) sum_side_by_side<1, diagonal_first>(k, length, jdptr, ind, val, perm, x, put);
    }
}

}  // namespace torvenix
