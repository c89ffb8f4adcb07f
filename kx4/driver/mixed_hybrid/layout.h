// Matrices of mixed-hybrid finite elements, in compressed rows: nv flux unknowns first, nf for each element, then
// one unknown for each of the nv / nf elements, then one for each face. A face column meets the flux rows of the
// elements that share the face: two for an inner face, one on the boundary. first(j) and second(j) are these rows,
// 0 for none; the element of flux row r is (r - 1) / nf + 1.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Elements, their flux rows and the columns of their faces.
struct Layout {
    int nv, nf;
    cints ia, ja;

    int elements() const { return nv / nf; }
    int first_face() const { return nv + elements() + 1; }
    int element(int flux_row) const { return (flux_row - 1) / nf + 1; }
    int row(int element, int face) const { return (element - 1) * nf + face; }

    template <class Visit>
    void faces_of_row(int i, Visit visit) const {
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) >= first_face()) visit(ja(k), k);
    }
    bool has_face(int i) const {
        bool found = false;
        faces_of_row(i, [&](int, int) { found = true; });
        return found;
    }
};

}  // namespace torvenix
