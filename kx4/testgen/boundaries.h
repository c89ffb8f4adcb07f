// The boundary of a box grid: the walk over its faces, and the removal of the points whose values are prescribed.
#pragma once

#include "kx4/testgen/box_grid.h"

namespace torvenix {

/// The faces whose points leave the matrix.
using facerec = Star<bool>;

/// The faces with the coefficient 0, Dirichlet's, of the directions that have more than one point.
inline facerec dirichlet_faces(const BoxGrid& box, const Star<double>& coefficient) {
    facerec removed;
    for (const Arm face : star::faces) removed[face] = coefficient[face] == 0 && box.side(face.axis) >= 2;
    return removed;
}

/// visit(face, point) for the faces of x, y and z, up to the first direction that has only one point. A point that
/// is removed with one face is not visited again with those of a later direction.
template <class Visit>
void for_each_face_point(BoxGrid box, const facerec& removed, Visit visit) {
    for (int axis = 0; axis < 3 && box.side(axis) > 1; ++axis) {
        const Arm ends[] = {{axis, -1}, {axis, 1}};
        for (const Arm face : ends) box.layer(face).for_each_point([&](GridPoint point) { visit(face, point); });
        for (const Arm face : ends)
            if (removed[face]) box.remove_layer(face);
    }
}

/// Takes the rows and columns of the removed faces out of a matrix whose rows are in the order star::by_axes, in
/// place, and returns the new order. idiag follows, and so does rhs unless it is empty.
inline int remove_faces(const BoxGrid& box, const facerec& removed, ints ia, ints ja, reals a, ints idiag,
                        reals rhs = {}) {
    BoxGrid kept = box;
    for (const Arm face : star::faces)
        if (removed[face]) kept.remove_layer(face);
    return write_stencils<star::by_axes>(kept, ia, ja, a, idiag, [&](GridPoint point, int row) {
        const int old_row = box.node(point);
        if (!rhs.empty()) rhs(row) = rhs(old_row);
        Stencil stencil;
        int k = ia(old_row);
        for (const Arm arm : star::by_axes)
            if (box.has_neighbour(point, arm)) stencil[arm] = a(k++);
        return stencil;
    });
}

}  // namespace torvenix
