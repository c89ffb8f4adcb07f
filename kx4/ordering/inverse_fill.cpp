/*
 * Counts the entries of the inverse factor from the elimination tree alone, without forming any
 * factor. Both entry points reduce their input to a parent array, from the structure itself or
 * from a product that is never built, and then add up the depths of all nodes.
 */
#include "kx4/ordering/inverse_fill.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/elimination_tree.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/parameters.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/formats.h"

namespace torvenix {
namespace {

/// Column j of L^-1 has an entry in row j and in the rows of all ancestors of j.
double entries_of_inverse(int n, cints parent) {
    Array<int> childstart(n + 1), childlist(n), depth(n);
    elchild(n, parent, childlist, childstart);
    // A chain 1, 2, 3 has depths 3, 2, 1 and so 6 entries, a full triangle. The sum can outgrow an
    // int: a chain of 100000 nodes gives 5000050000.
    double total;
    eldepth(n, childstart, childlist, depth, total);
    return total;
}

}  // namespace

double invfill(int n, cints ia, cints ja, int format, cints perm) try {
    if (format == one_triangle) {
        const Graph full = sum_graph(n, ia, ja);
        return invfill(n, full.xadj, full.adjncy, by_rows, perm);
    }
    Array<int> parent(n);
    if (perm.empty()) {
        eltree0(n, ia, ja, parent);
    } else {
        Array<int> invp(n);
        invprm(n, perm, invp);
        eltreep(n, ia, ja, parent, perm, invp);
    }
    return entries_of_inverse(n, parent);
} catch (const std::bad_alloc&) { fail_to_allocate("invfill"); }

void invnfill(int n, cints ia, cints ja, creals, int format, double& estimate, int& pattern) try {
    if (pattern == 0) pattern = sum_pattern;
    if (session().levels.mprlev < 1 || format != by_rows && format != one_triangle) return;
    if (pattern != sum_pattern && pattern != product_pattern) return;
    estimate = 0;
    if (n < 1) return;
    if (pattern == sum_pattern) {
        // Adding the transpose completes either storage, so the graph can be passed on as by_rows.
        const Graph graph = sum_graph(n, ia, ja);
        estimate = invfill(n, graph.xadj, graph.adjncy, by_rows, {});
    } else {
        // The expansion of a triangle works in place, so it gets copies and the caller's structure
        // stays as it was.
        Array<int> full_ia(ia.part(1, n + 1)), full_ja(ja.part(1, ia(n + 1) - 1)), parent(n);
        if (format == one_triangle) css2csrp(n, full_ia, full_ja);
        product_tree(n, full_ia, full_ja, parent);
        estimate = entries_of_inverse(n, parent);
    }
} catch (const std::bad_alloc&) { fail_to_allocate("invnfill"); }

}  // namespace torvenix
