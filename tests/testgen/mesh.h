// A mesh that owns its arrays, which are exactly as long as it needs.
#pragma once

#include "kx4/testgen/meshes.h"
#include "kx4/testgen/sample_meshes.h"
#include "tests/support/support.h"

namespace torvenix::testing {

struct Mesh {
    int n = 0, ne = 0;
    Array<double> x, y;
    Array<int> code, elem;

    explicit Mesh(int number, int refinements = 0) {
        // The reader and the built-in meshes fill the arrays before the size is known, so room for
        // 400 nodes and 700 triangles is made first and cut back afterwards.
        make_room(400, 700);
        femmesh(number, 0, n, ne, 3, x, y, code, elem);
        make_room(n, ne);
        while (refinements-- > 0) refine();
    }
    void make_room(int nodes, int elements) {
        x.resize(nodes);
        y.resize(nodes);
        code.resize(nodes);
        elem.resize(3 * elements);
    }
    int refine(int nmax, int nemax, int ndeg) {
        make_room(nmax, nemax);
        Array<int> adj(ndeg * nmax), parents(2 * nmax);
        int ierr = -1;
        femrefn(n, ne, elem, 3, ndeg, x, y, adj, parents, code, nmax, nemax, ierr);
        make_room(n, ne);
        return ierr;
    }
    // Each triangle adds at most 3 midpoints and becomes 4 triangles, so these limits cannot be
    // too small: the square with 4 nodes and 2 triangles gets room for 10 nodes and needs 9.
    void refine() { EXPECT_EQ(refine(n + 3 * ne, 4 * ne, 16), 0); }
};

}  // namespace torvenix::testing
