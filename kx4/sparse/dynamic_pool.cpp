/*
 * Packs, lengthens and checks a pool of lists. compact marks the lists inside ind itself and so
 * needs no work array; grow moves the closing 1 to the new end; fault tests the pool's rules and
 * changes nothing.
 */
#include "kx4/sparse/dynamic_pool.h"

#include "kx4/common/growth.h"

namespace torvenix {

void dspool::compact(int n, int growing, int& spare, int first) {
    // A list is recognised by -list at its first place; the index from there waits in start.
    std::int64_t entries = 0;
    for (int i = 1; i <= n; ++i) {
        entries += len(i);
        if (len(i) == 0) start(i) = first;
        else if (start(i) >= first) start(i) = std::exchange(ind(start(i)), -i);
    }

    // With size 101, 40 entries and 4 growing lists the share is 60 / 10 = 6. A spare of -1 then
    // becomes 6, while 2 stays 2.
    const std::int64_t share = std::max<std::int64_t>(0, (size - entries - 1) / (2 * std::int64_t{growing} + 2));
    if (spare == -1) spare = static_cast<int>(share);
    else spare = static_cast<int>(std::min<std::int64_t>(share, std::max(spare, 0)));

    int to = first;
    for (int from = first; from <= hwm;) {
        if (ind(from) >= 0) {
            ++from;
            continue;
        }
        const int list = -ind(from);
        ind(from) = start(list);
        start(list) = to;
        // `to` never runs ahead of `from`, so no unread entry is overwritten; the bound from - to
        // keeps this true for the free places as well.
        for (const int end = from + len(list); from < end; ++from, ++to) move(from, to);
        for (const int end = to + std::min(spare, from - to); to < end; ++to) ind(to) = 0;
    }
    for (int p = to; p <= hwm; ++p) ind(p) = 0;
    hwm = to - 1;
}

void dspool::grow(std::int64_t increment) {
    const int old = size;
    size = static_cast<int>(realloci(ind, old, increment));
    if (!val.empty()) reallocr(val, old, increment);
    // Begins at `old` itself, because that place held the closing 1.
    for (int p = old; p < size; ++p) ind(p) = 0;
    ind(size) = 1;
    ++reallocations;
}

const char* dspool::fault(int n) const {
    if (ind(size) != 1) return "the last place of the pool is not closed";
    Array<char> owned(size, 0);
    // Bounds are tested before a list's places are read.
    for (int i = 1; i <= n; ++i) {
        if (len(i) < 0) return "a list has a negative length";
        if (len(i) > 0 && (start(i) < 1 || start(i) + len(i) - 1 > std::min(hwm, size - 1)))
            return "a list lies outside the used part of the pool";
        for (int p = start(i); p < start(i) + len(i); ++p) {
            if (owned(p)) return "two lists overlap";
            if (ind(p) < 1) return "a list has a free place";
            owned(p) = 1;
        }
    }
    for (int p = 1; p < size; ++p)
        if (!owned(p) && ind(p) != 0) return "a place that belongs to no list is not free";
    return nullptr;
}

}  // namespace torvenix
