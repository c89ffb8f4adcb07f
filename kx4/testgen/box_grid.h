// What all difference operators share: a box of grid points, the seven-point star, and the walks over both.
#pragma once

#include <array>

#include "kx4/platform/array.h"

namespace torvenix {

/// A step from a point along the axis x (0), y (1) or z (2). It also names the face of a box that it leads to.
struct Arm {
    int axis, step;

    constexpr Arm operator-() const { return {axis, -step}; }
    /// 0 for the centre, then 1 to 6 for x-, x+, y-, y+, z-, z+.
    constexpr int number() const { return step == 0 ? 0 : 2 * axis + (step < 0 ? 1 : 2); }
    friend bool operator==(Arm, Arm) = default;
};

namespace star {
inline constexpr Arm centre{0, 0}, west{0, -1}, east{0, 1}, south{1, -1}, north{1, 1}, front{2, -1}, back{2, 1};
inline constexpr std::array faces{west, east, south, north, front, back};
// The orders of a row.
inline constexpr std::array ascending{front, south, west, centre, east, north, back};
inline constexpr std::array neighbours{front, south, west, east, north, back};
inline constexpr std::array by_axes{west, south, front, centre, east, north, back};
}  // namespace star

/// A value for each arm of the star, in the order of their numbers.
template <class T>
struct Star {
    std::array<T, 7> values{};

    T& operator[](Arm arm) { return values[arm.number()]; }
    const T& operator[](Arm arm) const { return values[arm.number()]; }
};
using Stencil = Star<double>;

using GridPoint = std::array<int, 3>;

/// The points from `first` to `last` in each direction. They are numbered from 1, x running fastest.
struct BoxGrid {
    GridPoint first{1, 1, 1}, last;

    BoxGrid(int nx, int ny, int nz) : last{nx, ny, nz} {}

    int side(int axis) const { return last[axis] - first[axis] + 1; }
    /// From the number of a point to that of its neighbour.
    int offset(Arm arm) const { return arm.step * (arm.axis > 0 ? side(0) : 1) * (arm.axis > 1 ? side(1) : 1); }
    int node(GridPoint p) const {
        return ((p[2] - first[2]) * side(1) + p[1] - first[1]) * side(0) + p[0] - first[0] + 1;
    }
    bool has_neighbour(GridPoint p, Arm arm) const {
        return first[arm.axis] <= p[arm.axis] + arm.step && p[arm.axis] + arm.step <= last[arm.axis];
    }

    /// The outermost layer of points.
    BoxGrid layer(Arm face) const {
        BoxGrid slice = *this;
        slice.first[face.axis] = slice.last[face.axis] = (face.step < 0 ? first : last)[face.axis];
        return slice;
    }
    void remove_layer(Arm face) { (face.step < 0 ? first : last)[face.axis] -= face.step; }

    template <class Visit>
    void for_each_point(Visit visit) const {
        for (int k = first[2]; k <= last[2]; ++k)
            for (int j = first[1]; j <= last[1]; ++j)
                for (int i = first[0]; i <= last[0]; ++i) visit(GridPoint{i, j, k});
    }
};

/// Writes a row for each point, with those of the arms that stay in the box, and returns the order. Before a row is
/// touched, begin_row(point, row) supplies the store(arm, position) that each of its entries is handed to.
template <const auto& arms, class BeginRow>
int write_box_rows(const BoxGrid& box, ints ia, ints ja, BeginRow begin_row) {
    int row = 0, next = 1;
    box.for_each_point([&](GridPoint point) {
        const auto store = begin_row(point, ++row);
        ia(row) = next;
        for (const Arm arm : arms)
            if (box.has_neighbour(point, arm)) {
                ja(next) = row + box.offset(arm);
                store(arm, next++);
            }
    });
    ia(row + 1) = next;
    return row;
}

/// The same with the values of stencil_at(point, row). The positions of the diagonal go to idiag unless it is
/// empty.
template <const auto& arms, class StencilAt>
int write_stencils(const BoxGrid& box, ints ia, ints ja, reals a, ints idiag, StencilAt stencil_at) {
    return write_box_rows<arms>(box, ia, ja, [&](GridPoint point, int row) {
        return [=, stencil = stencil_at(point, row)](Arm arm, int k) {
            a(k) = stencil[arm];
            if (arm == star::centre && !idiag.empty()) idiag(row) = k;
        };
    });
}

}  // namespace torvenix
