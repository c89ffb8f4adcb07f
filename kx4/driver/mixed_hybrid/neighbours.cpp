/*
 * Finds elements that share a face, and uses such searches to number a square grid row by row. A
 * Grid search scans the flux rows of one element for face columns, steps to the element on the
 * other side and lets a predicate decide. mhnbrc works without the matrix and scans the face
 * columns themselves. Elements count from 1, so 0 can stand for "none", and PRUSER ends its walk
 * at the first 0.
 */
#include "kx4/driver/mixed_hybrid/neighbours.h"

#include <algorithm>

#include "kx4/driver/mixed_hybrid/layout.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

/// Elements side by side: the layout with the flux rows of each face.
struct Grid : Layout {
    // Indexed by the column number of a face, so entries before first_face() are not looked at.
    cints first, second;

    int boundary_faces(int elem) const {
        int count = 0;
        for (int face = 1; face <= nf; ++face) count += on_boundary(elem, face);
        return count;
    }
    // A flux row without a face column gives 0, just as an inner face does.
    int on_boundary(int elem, int face) const {
        int count = 0;
        faces_of_row(row(elem, face), [&](int j, int) { count += second(j) == 0; });
        return count;
    }

    /// The first neighbour in the order of the faces that `accept` takes, 0 without one.
    template <class Accept>
    int neighbour(int elem, Accept accept) const {
        Array<int> inner;
        for (int i = row(elem, 1); i <= row(elem, nf); ++i)
            faces_of_row(i, [&](int j, int) {
                if (second(j) > 0) inner.append(j);
            });
        // The columns were gathered by local face; sorted, the lowest face number wins whatever
        // the local order is.
        std::sort(inner.begin(), inner.end());
        for (const int j : inner) {
            // With nf = 3, first(j) = 2 and second(j) = 7 the face joins elements 1 and 3: seen
            // from 3 the other is 1, seen from 1 it is 3.
            const int other = element(first(j)) == elem ? element(second(j)) : element(first(j));
            if (other != elem && accept(other)) return other;
        }
        return 0;
    }
    bool are_neighbours(int one, int other) const {
        return neighbour(one, [&](int elem) { return elem == other; }) != 0;
    }
};

}  // namespace

int mhnbra(int, int nv, int nf, cints ia, cints ja, int elem, int want, int lface, cints first, cints second) {
    const Grid grid{{nv, nf, ia, ja}, first, second};
    return grid.neighbour(elem, [&](int other) {
        return grid.boundary_faces(other) == want && (lface < 1 || grid.on_boundary(other, lface) > 0);
    });
}

int mhnbrb(int n, int nv, int nf, cints ia, cints ja, int elem, int want, int excl, cints first, cints second) {
    // The same exclusion fills both places; 0 excludes nothing.
    return mhnbrd(n, nv, nf, ia, ja, elem, want, excl, excl, first, second);
}

int mhnbrd(int, int nv, int nf, cints ia, cints ja, int elem, int want, int excl1, int excl2, cints first,
           cints second) {
    const Grid grid{{nv, nf, ia, ja}, first, second};
    return grid.neighbour(
        elem, [&](int other) { return other != excl1 && other != excl2 && grid.boundary_faces(other) == want; });
}

int mhnbrc(int n, int nv, int nf, int elem1, int elem2, cints first, cints second) {
    // Empty ia and ja suffice, since first_face() and element() need just nv and nf.
    const Layout layout{nv, nf, {}, {}};
    const auto visit_neighbours = [&](int elem, auto visit) {
        for (int j = layout.first_face(); j <= n; ++j) {
            if (first(j) == 0 || second(j) == 0) continue;
            const int one = layout.element(first(j)), other = layout.element(second(j));
            // Takes a face with exactly one side in elem; a visitor that returns true ends the
            // scan.
            if ((one == elem) != (other == elem) && visit(one == elem ? other : one)) return;
        }
    };
    Array<int> of_second;
    visit_neighbours(elem2, [&](int elem) {
        of_second.append(elem);
        return false;
    });
    int common = 0;
    // The faces of elem1 set the order, so the common neighbour behind its lowest face is
    // returned.
    visit_neighbours(elem1, [&](int elem) {
        if (std::find(of_second.begin(), of_second.end(), elem) != of_second.end()) common = elem;
        return common != 0;
    });
    return common;
}

void PRUSER(int, int nv, int nf, cints ia, cints ja, int start, int side, ints order, ints rowstart, cints first,
            cints second) {
    const Grid grid{{nv, nf, ia, ja}, first, second};
    Array<int> ordered(grid.elements(), 0);
    int count = 0;
    const auto put = [&](int elem) {
        if (elem == 0) return false;
        order(++count) = elem;
        ordered(elem) = 1;
        return true;
    };

    // a corner has one boundary face more than the elements along a side
    const int at_corner = grid.boundary_faces(start);
    // The last position on a side is a corner again. Where a corner has 2 boundary faces and side
    // = 4, positions 2 and 3 want 1 and position 4 wants 2.
    const auto along_the_side = [&](int elem, int position) {
        const int want = position == side ? at_corner : at_corner - 1;
        return grid.neighbour(elem, [&](int next) { return !ordered(next) && grid.boundary_faces(next) == want; });
    };
    const auto walk = [&] {
        for (int row = 1; row <= side; ++row) {
            // The whole first row is placed before the second row starts, so its elements are
            // barred and the search from the corner turns down the other side.
            if (!put(row == 1 ? start : along_the_side(rowstart(row - 1), row))) return;
            rowstart(row) = order(count);
            for (int column = 2; column <= side; ++column) {
                const int last = order(count);
                if (row == 1 ? !put(along_the_side(last, column)) : !put(grid.neighbour(last, [&](int next) {
                        // Position count + 1 - side lies right above the one to fill: with side =
                        // 4 and 5 elements placed, position 6 is next and must touch the element
                        // at position 2.
                        return !ordered(next) && grid.are_neighbours(next, order(count + 1 - side));
                    })))
                    return;
            }
        }
    };
    walk();
    // A walk that broke off leaves the remaining places of order untouched, and this message is
    // the sole sign of it.
    if (count != side * side) write_line(screen, " PRUSER");
}

}  // namespace torvenix
