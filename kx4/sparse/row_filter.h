// The core of all copies that leave entries out.
#pragma once

#include <limits>

#include "kx4/platform/array.h"

namespace torvenix {

inline constexpr int any_number = std::numeric_limits<int>::max();

/// Copies what passes, in its order, from position `first` on: tests(i) is asked for the test of row i, test(k)
/// whether entry k stays. An empty `ao` is for patterns. The output may be the input. Returns 0, or the first row
/// that goes beyond position `room`; the rows before it are complete.
template <class Tests>
int filter_rows(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, int room, Tests tests,
                int first = 1) {
    int next = first;
    for (int i = 1, k = ia(1); i <= n; ++i) {
        const auto test = tests(i);
        const int end = ia(i + 1);
        iao(i) = next;
        for (; k < end; ++k) {
            if (!test(k)) continue;
            if (next > room) return i;
            jao(next) = ja(k);
            if (!ao.empty()) ao(next) = a(k);
            ++next;
        }
    }
    iao(n + 1) = next;
    return 0;
}

/// The same with one test for all rows, keep(i, j), of row and column.
template <class Keep>
int filter_columns(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, Keep keep) {
    return filter_rows(n, ia, ja, a, iao, jao, ao, any_number,
                       [=](int i) { return [=](int k) { return keep(i, ja(k)); }; });
}

}  // namespace torvenix
