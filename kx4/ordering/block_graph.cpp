/*
 * Orders a blocked matrix by way of the smaller graph that has one vertex for each block. ordsb2
 * builds this graph in two passes with the same visitor, qgcount for the size and qgbuild for the
 * lists, then passes it to the point orderings or to the domain ordering. If asked to, it expands
 * the block order to rows and permutes the matrix. The block sizes must add up to n.
 */
#include "kx4/ordering/block_graph.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/permutations.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/level_domains.h"
#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/ordering/vertex_separators.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/rows.h"

namespace torvenix {
namespace {

/// Calls visit(b, c) once for every block b, in their order, and every block c in which it has entries.
template <class Visit>
void for_each_block_edge(int n, int nb, cints ia, cints ja, cints sizes, Visit visit) {
    Array<int> block_of(n), met_by(nb, 0);
    for (int b = 1, first = 1; b <= nb; first += sizes(b++)) ifill1(sizes(b), b, block_of.from(first));
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const int b = block_of(i), c = block_of(ja(k));
            // met_by(c) is the last block that met c. The rows of a block are consecutive, so one
            // mark for each c is enough to report a pair once.
            if (std::exchange(met_by(c), b) != b) visit(b, c);
        }
}

void order_as_points(int nb, Array<int>& ib, Array<int>& jb, int format, ordpar& order, ints perm) {
    Array<double> weights(jb.size(), 0.0);
    int added;
    adgsrt(nb, ib, jb, weights, added);
    weights.fill(1);
    matrec scratch;
    Array<int> invp(nb);
    ords1(nb, ib, jb, weights, format, order, scratch, perm, invp, 0);
}

void order_by_domains(int nb, cints ib, cints jb, int format, const ordpar& order, ints perm) {
    const Graph graph = sum_graph(nb, ib, jb);
    int domains = order.odomains;
    Array<int> start(nb + 1), part(nb);
    rdissect(nb, graph.adjncy, graph.xadj, domains, perm, start);
    number_domains(domains, perm, start, part);
    const int variant = order.osym - first_domain_ordering;
    if (variant == 0) iaddc(nb, -1, part);
    constexpr int pattern_as_given = 1;
    vtxsep(nb, domains, "", part, graph.xadj, graph.adjncy, format, pattern_as_given, variant, "");

    // part now counts from 0, with the separator behind the domains, so there is one class more
    // than domains.
    Array<int> sizes(domains + 1);
    int range;
    bktcnt(nb, range, part, 0, sizes, domains);
    bktplc(nb, 0, range, sizes, part, perm);
}

}  // namespace

void ordsb2(int n, int nb, ints ia, Array<int>& ja, Array<double>& a, int& format, ordpar& order,
            const matrec& matrix, ints perm, int apply) try {
    if (order.osym <= 0) return;
    // Both triangles are needed, or a link between two blocks would show in the row of only one of
    // them.
    if (format == one_triangle) {
        css2csr(n, ia, ja, a);
        format = by_rows;
    }
    Array<int> ib(nb + 1), jb(qgcount(n, nb, ia, ja, matrix.mblksz));
    qgbuild(n, nb, ia, ja, matrix.mblksz, ib, jb);
    if (order.osym < first_domain_ordering) order_as_points(nb, ib, jb, format, order, perm);
    else if (order.osym <= last_domain_ordering) order_by_domains(nb, ib, jb, format, order, perm);
    if (apply != 1) return;

    Array<int> invp(n);
    // The inverse itself is not used, as invprm overwrites it; the call serves as a check, since
    // perm may come from the caller.
    invert_checked("ordsb2", nb, perm, invp);
    // Reads from a copy because perm is also the output. Sizes 2, 1, 3 and block order 3, 1, 2
    // give the rows 4, 5, 6, 1, 2, 3.
    blkexpp(nb, matrix.mblksz, Array<int>(perm.part(1, nb)), perm);
    invprm(n, perm, invp);
    csrsperm(n, ia, ja, a, perm, invp);
} catch (const std::bad_alloc&) { fail_to_allocate("ordsb2"); }

int qgcount(int n, int nb, cints ia, cints ja, cints sizes) {
    int count = 0;
    for_each_block_edge(n, nb, ia, ja, sizes, [&](int, int) { ++count; });
    return count;
}

void qgbuild(int n, int nb, cints ia, cints ja, cints sizes, ints ib, ints jb) {
    ifill1(nb + 1, 1, ib);
    int next = 1;
    for_each_block_edge(n, nb, ia, ja, sizes, [&](int b, int c) {
        jb(next) = c;
        ib(b + 1) = ++next;
    });
    // Such a block still has the 1 of the fill and takes over the end before it: with 2, 0 and 1
    // edges, 1, 3, 1, 4 becomes 1, 3, 3, 4.
    for (int b = 1; b <= nb; ++b) ib(b + 1) = std::max(ib(b + 1), ib(b));  // of blocks without entries
    srtcsp(nb, ib, jb);
}

}  // namespace torvenix
