/*
 * Numbers the nodes of a graph breadth first from a node at its edge, so that neighbours get close
 * numbers. cmall walks over the nodes and, for each component not yet numbered, lets lvlroot
 * choose the start and cmrev write the order into the next free part of perm. The mask array
 * carries the state between them: positive means waiting, negative means listed by cmdeg, and 0
 * means numbered and out of the graph. rcm2 does this for a matrix, whose graph it builds first.
 */
#include "kx4/ordering/cuthill_mckee.h"

#include <algorithm>
#include <limits>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/boundary_graphs.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/parameters.h"
#include "kx4/sparse/formats.h"

namespace torvenix {
namespace {

// The largest int, so that the upper limit shuts out no mask.
constexpr int any_mask = std::numeric_limits<int>::max();

}  // namespace

void lvlbld(int root, cints xadj, cints adjncy, ints mask, int& nlvl, ints xls, ints ls) {
    rootlvl(root, xadj, adjncy, nlvl, xls, ls, mask, masks_take_value, 1, any_mask);
}

void lvlroot(int& root, cints xadj, cints adjncy, ints mask, int& nlvl, ints xls, ints ls) {
    pprnode(root, xadj, adjncy, nlvl, xls, ls, mask, any_mask);
}

void pprnode(int& root, cints xadj, cints adjncy, int& nlvl, ints xls, ints ls, ints mask, int maxmask) {
    // Another pass needs more levels than the last one gave, so the loop ends. It ends right after
    // rootlvl, so root, xls and ls agree.
    for (int before = 0;; before = nlvl) {
        rootlvl(root, xadj, adjncy, nlvl, xls, ls, mask, masks_take_value, 1, maxmask);
        const int size = xls(nlvl + 1) - 1;
        // With as many levels as nodes the component is a path seen from one end, and no root
        // gives more levels.
        if (nlvl <= before || nlvl == size) return;
        // Without self loops a degree is at most size - 1, so the first node of the last level is
        // taken; a later one replaces it only with a smaller degree.
        int fewest = size;
        for (int i = xls(nlvl); i <= size; ++i) {
            const int degree = mskdeg(ls(i), xadj, adjncy, mask, maxmask);
            if (degree >= fewest) continue;
            fewest = degree;
            root = ls(i);
        }
    }
}

int mskdeg(int v, cints xadj, cints adjncy, cints mask, int maxmask) {
    int degree = 0;
    for (int k = xadj(v); k < xadj(v + 1); ++k) degree += mask(adjncy(k)) != 0 && mask(adjncy(k)) <= maxmask;
    return degree;
}

void cmdeg(int root, cints xadj, cints adjncy, ints mask, ints deg, int& ccsize, ints ls) {
    ls(1) = root;
    ccsize = 1;
    mask(root) = -mask(root);  // listed
    for (int i = 1; i <= ccsize; ++i) {
        const int node = ls(i);
        deg(node) = 0;
        for (int k = xadj(node); k < xadj(node + 1); ++k) {
            const int neighbour = adjncy(k);
            if (mask(neighbour) == 0) continue;
            ++deg(node);
            // A listed neighbour counts in the degree but must not enter the list again.
            if (mask(neighbour) < 0) continue;
            mask(neighbour) = -mask(neighbour);
            ls(++ccsize) = neighbour;
        }
    }
    for (int i = 1; i <= ccsize; ++i) mask(ls(i)) = -mask(ls(i));
}

void cmrev(int root, cints xadj, cints adjncy, ints mask, ints perm, int& ccsize, ints deg) {
    cmdeg(root, xadj, adjncy, mask, deg, ccsize, perm);
    perm(1) = root;
    mask(root) = 0;
    int size = 1;
    for (int i = 1; i <= size; ++i) {
        // The nodes that perm(i) adds stand in first..size; only this stretch is sorted, so the
        // breadth-first order stays intact.
        const int first = size + 1;
        for (int k = xadj(perm(i)); k < xadj(perm(i) + 1); ++k) {
            if (mask(adjncy(k)) == 0) continue;
            mask(adjncy(k)) = 0;
            perm(++size) = adjncy(k);
        }
        // Equal degrees keep their order. Insertion suits the few neighbours of a mesh node, not those of a hub.
        if (size - first > 30) {
            std::stable_sort(perm.begin() + (first - 1), perm.begin() + size,
                             [deg](int a, int b) { return deg(a) < deg(b); });
        } else {
            for (int j = first + 1; j <= size; ++j) {
                const int node = perm(j);
                int place = j;
                for (; place > first && deg(node) < deg(perm(place - 1)); --place) perm(place) = perm(place - 1);
                perm(place) = node;
            }
        }
    }
    ivflip(ccsize, perm);
}

void cmall(int n, cints xadj, cints adjncy, ints perm, int variant) {
    Array<int> mask(n, 1), xls(n + 1), deg(n);
    int placed = 0;
    for (int i = 1; i <= n && placed < n; ++i) {
        if (mask(i) == 0) continue;
        int root = i, nlvl, size;
        if (variant != from_first_vertex || i != 1)
            lvlroot(root, xadj, adjncy, mask, nlvl, xls, perm.from(placed + 1));
        // The scratch that lvlroot left in this part of perm is overwritten here. The cleared
        // masks make the loop skip the rest of the component.
        cmrev(root, xadj, adjncy, mask, perm.from(placed + 1), size, deg);
        placed += size;
    }
}

void ivflip(int n, ints v) { std::reverse(v.begin(), v.begin() + n); }

void rcm2(int n, ints ia, ints ja, reals a, int format, ints perm, int apply) try {
    if (format != by_rows && format != one_triangle) fail("rcm2", " matrix format error", 1051);
    if (n < 1) return;
    const Graph graph = matrix_graph(n, ia, ja, format);
    cmall(n, graph.xadj, graph.adjncy, perm, from_periphery);
    // This turns the components around as well: for the edge 1-2 and a lone node 3, cmall gives 2,
    // 1, 3 and the result is 3, 1, 2.
    ivflip(n, perm);
    if (apply != 1) return;
    Array<int> invp(n);
    invprm(n, perm, invp);
    permute_symmetrically(n, ia, ja, a, format, perm, invp);
} catch (const std::bad_alloc&) { fail_to_allocate("rcm2"); }

}  // namespace torvenix
