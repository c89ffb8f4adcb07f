// One triangle of a mesh, and the small vectors and matrices that belong to it.
#pragma once

#include <array>

#include "kx4/platform/array.h"
#include "kx4/sparse/toolkit/table.h"

namespace torvenix {

/// A matrix of fixed size, stored by columns and counted from 1; it starts as zero.
template <int rows, int columns = 1>
struct SmallMatrix {
    std::array<double, rows * columns> values{};

    double& operator()(int i, int j = 1) { return values[(j - 1) * rows + i - 1]; }
    double operator()(int i, int j = 1) const { return values[(j - 1) * rows + i - 1]; }
};
using CornerValues = SmallMatrix<3>;

/// What v holds for the corners of element e.
inline CornerValues at_corners(creals v, cints elem, int nv, int e) {
    const Table<const int> node{elem, nv};
    return {{v(node(1, e)), v(node(2, e)), v(node(3, e))}};
}

/// Twice the area; negative for a clockwise triangle.
inline double doubled_area(const CornerValues& x, const CornerValues& y) {
    return x(1) * (y(2) - y(3)) + x(2) * (y(3) - y(1)) + x(3) * (y(1) - y(2));
}
inline double doubled_area(creals x, creals y, cints elem, int nv, int e) {
    return doubled_area(at_corners(x, elem, nv, e), at_corners(y, elem, nv, e));
}

}  // namespace torvenix
