// Matrices for the tests of the toolkit.
#pragma once

#include "tests/support/support.h"

namespace torvenix::testing {

/// Arrays for a result of n rows.
inline Matrix room(int n, std::int64_t entries) {
    return {n, Array<int>(n + 1), Array<int>(entries), Array<double>(entries)};
}
inline Matrix room_for(const Matrix& m) { return room(m.n, m.ja.size()); }

/// With unsorted rows, a missing diagonal entry and an empty row.
inline Matrix rough_matrix() {
    return {5, {1, 3, 6, 6, 7, 10}, {4, 1, 3, 5, 2, 2, 5, 1, 4}, {14, 11, 23, 25, 22, 42, 55, 51, 54}};
}

}  // namespace torvenix::testing
