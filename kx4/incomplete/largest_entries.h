// The largest of a run of entries, for the factorizations that limit the length of their rows.
#pragma once

#include <cmath>
#include <utility>

#include "kx4/common/array.h"

namespace torvenix {

/// Moves the entries so that the `count` of largest magnitude come first; they are not sorted among themselves.
/// Which of two equal entries stays, and the order that is left, follow from this partition: factors depend on
/// them.
inline void split_largest(reals values, ints companions, int count) {
    int first = 1, last = static_cast<int>(values.size());
    if (count < 1 || count > last) return;
    const auto exchange = [&](int i, int j) {
        std::swap(values(i), values(j));
        std::swap(companions(i), companions(j));
    };
    while (true) {
        const double key = std::abs(values(first));
        int middle = first;
        for (int j = first + 1; j <= last; ++j)
            if (std::abs(values(j)) > key) exchange(++middle, j);
        exchange(middle, first);
        if (middle == count) return;
        if (middle < count) first = middle + 1;
        else last = middle - 1;
    }
}

}  // namespace torvenix
