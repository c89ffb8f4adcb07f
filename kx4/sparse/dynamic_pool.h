// Dynamic storage: lists of entries that grow, shrink and move inside one pool.
#pragma once

#include <algorithm>
#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// List i occupies len(i) places from start(i) on; a free place has index 0. The last place of the pool always
/// holds 1, so that no list grows into it, and no entry lies above hwm. The start of an empty list means nothing.
struct dspool {
    Array<int> start, len;
    Array<int> ind;
    Array<double> val;  ///< as long as ind; empty for lists of indices only
    int size = 0;       ///< length of ind
    int hwm = 0;
    int compactions = 0;
    int reallocations = 0;

    /// Puts an entry before a list; false when that place is taken.
    bool prepend(int list, int index, double value = 0) {
        if (start(list) < 2 || ind(start(list) - 1) != 0) return false;
        put(--start(list), index, value);
        ++len(list);
        return true;
    }

    /// Puts an entry behind a list, which moves above all others when that place is taken; false when it does not
    /// fit there.
    bool append(int list, int index, double value = 0) {
        int end = start(list) + len(list);
        if (ind(end) != 0) {
            if (std::int64_t{hwm} + len(list) >= size - 1) return false;
            const int to = hwm + 1;
            for (int p = start(list), q = to; p < end; ++p, ++q) {
                move(p, q);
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
                move(last, p);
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
            if (ind(p) != 0) move(p, to++);
        for (; to < end; ++to) ind(to) = 0;
        len(list) -= freed;
    }

    void empty(int list) {
        for (int p = start(list), end = p + len(list); p < end; ++p) ind(p) = 0;
        start(list) = 1;
        len(list) = 0;
    }

    /// Moves the lists 1..n to the front of the pool, in the order in which they lie. `growing` of them share the
    /// free places: behind each list stay at most `spare` when that is positive, none when it is 0; -1 sets no
    /// limit. The share becomes `spare`. The front is place `first`: lists that lie before it stay where they are.
    void compact(int n, int growing, int& spare, int first = 1);

    /// Lengthens the pool by `increment` free places.
    void grow(std::int64_t increment);

    /// What is wrong with the lists 1..n; null when nothing is.
    const char* fault(int n) const;

private:
    void put(int place, int index, double value) {
        ind(place) = index;
        if (!val.empty()) val(place) = value;
    }
    void move(int from, int to) {
        ind(to) = ind(from);
        if (!val.empty()) val(to) = val(from);
    }
};

/// A factor under elimination.
struct dsfactor {
    dspool columns;   ///< row numbers with values: the factor itself
    dspool rows;      ///< column numbers of the columns that are not finished
    int entries = 0;  ///< stored in the columns
    int spare = -1;   ///< most free places that a compaction may leave behind a list, -1: as many as there are
};

/// How work in pools of a fixed size has ended. Any pool with values counts as one of columns.
enum poolstatus : int { room_found = 0, column_pool_full = 11, row_pool_full = 12 };

}  // namespace torvenix
