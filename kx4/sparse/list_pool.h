// How the lists of a dynamic structure change: entries come and go, lists move, the pool is compacted.
#pragma once

#include <algorithm>
#include <cstdint>

#include "kx4/common/array.h"

namespace torvenix {

/// The lists of a pool that somebody else keeps (dspool), with values or with indices only.
template <bool with_values>
struct ListPool {
    ints start, len, ind;
    reals val;
    int& size;
    int& hwm;

    /// Puts an entry before the list; false when that place is taken.
    bool prepend(int list, int index, double value = 0) {
        if (start(list) < 2 || ind(start(list) - 1) != 0) return false;
        put(--start(list), index, value);
        ++len(list);
        return true;
    }

    /// Puts an entry behind the list, which moves above all others when that place is taken; false when it does not
    /// fit there.
    bool append(int list, int index, double value = 0) {
        int end = start(list) + len(list);
        if (ind(end) != 0) {
            if (std::int64_t{hwm} + len(list) >= size - 1) return false;
            const int to = hwm + 1;
            for (int p = start(list), q = to; p < end; ++p, ++q) {
                put(q, ind(p), with_values ? val(p) : 0);
                ind(p) = 0;
            }
            start(list) = to;
            end = to + len(list);
        }
        put(end, index, value);
        ++len(list);
        hwm = std::max(hwm, end);
        return true;
    }

    /// Removes an index, if it is there; the last entry takes its place.
    void remove(int list, int index) {
        const int last = start(list) + len(list) - 1;
        for (int p = start(list); p <= last; ++p)
            if (ind(p) == index) {
                put(p, ind(last), with_values ? val(last) : 0);
                ind(last) = 0;
                --len(list);
                return;
            }
    }

    /// Closes a list up over the `freed` places among its own that have been given index 0.
    void squeeze(int list, int freed) {
        int to = start(list);
        const int end = to + len(list);
        for (int p = to; p < end; ++p)
            if (ind(p) != 0) put(to++, ind(p), with_values ? val(p) : 0);
        for (; to < end; ++to) ind(to) = 0;
        len(list) -= freed;
    }

    void empty(int list) {
        for (int p = start(list), end = p + len(list); p < end; ++p) ind(p) = 0;
        start(list) = 1;
        len(list) = 0;
    }

    /// Moves the lists 1..n, in the order in which they lie, to the front of the pool from place `base` on.
    /// `growing` lists share the free places, each up to `spare` when that is positive; 0 packs them, -1 sets no
    /// limit. The share becomes `spare`.
    void compact(int n, int base, int growing, int& spare) {
        // A list is recognised by -list at its first place; the index from there waits in start.
        std::int64_t entries = 0;
        for (int i = 1; i <= n; ++i)
            if (len(i) != 0) {
                entries += len(i);
                int& head = ind(start(i));
                start(i) = head;
                head = -i;
            } else {
                start(i) = base;
            }

        const std::int64_t share =
            std::max<std::int64_t>(0, (size - entries - 1) / (2 * std::int64_t{growing} + 2));
        if (spare == -1) spare = static_cast<int>(share);
        else spare = static_cast<int>(std::min<std::int64_t>(share, std::max(spare, 0)));

        int to = base;
        for (int from = base; from <= hwm;) {
            if (ind(from) >= 0) {
                ++from;
                continue;
            }
            const int list = -ind(from);
            ind(from) = start(list);
            start(list) = to;
            for (const int end = from + len(list); from < end; ++from, ++to)
                put(to, ind(from), with_values ? val(from) : 0);
            for (const int end = to + std::min(spare, from - to); to < end; ++to) ind(to) = 0;
        }
        for (int p = to; p <= hwm; ++p) ind(p) = 0;
        hwm = to - 1;
    }

    /// What is wrong with the lists 1..n; null when nothing is.
    const char* fault(int n) const {
        if (ind(size) != 1) return "the last place of the pool is not closed";
        Array<char> owned(size, 0);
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

private:
    void put(int place, int index, double value) {
        ind(place) = index;
        if constexpr (with_values) val(place) = value;
    }
};

}  // namespace torvenix
