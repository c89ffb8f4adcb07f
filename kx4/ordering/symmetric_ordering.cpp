/*
 * Computes a symmetric ordering by looking up its code in a table of functions with one signature.
 * ords1 checks the format, expands a single triangle to full storage and hands a Task to the
 * function found. That function builds the graph or the weighted matrix that its kernel needs and
 * leaves its result in perm. ords1 then derives invp and, on request, permutes the matrix in its
 * own storage. Some orderings also leave block sizes or groups in the caller's matrec, which they
 * reach through the Task.
 */
#include "kx4/ordering/symmetric_ordering.h"

#include <algorithm>
#include <limits>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/couples.h"
#include "kx4/matching/general_graphs.h"
#include "kx4/matching/graph_helpers.h"
#include "kx4/ordering/block_orderings.h"
#include "kx4/ordering/cuthill_mckee.h"
#include "kx4/ordering/direct_orderings.h"
#include "kx4/ordering/dissection.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/matching_orderings.h"
#include "kx4/ordering/minimum_degree.h"
#include "kx4/ordering/quotient_minimum_degree.h"
#include "kx4/ordering/quotient_tree.h"
#include "kx4/ordering/spanning_forest.h"
#include "kx4/ordering/tree_height.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/algebra.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/dumps.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/transpose.h"
#include "kx4/sparse/triangles.h"

namespace torvenix {
namespace {

/// A matrix by rows for an ordering to work on.
struct Weights {
    Array<int> ia, ja;
    Array<double> a;
};

/// What an ordering may look at, and where it leaves its result.
struct Task {
    const int n;
    const cints ia, ja;  ///< the matrix in full storage
    const creals a;
    // These two are references, so an ordering can write to the caller's objects although it
    // receives a const Task.
    ordpar& order;
    matrec& matrix;
    const ints perm;

    /// Structure of A A^T or of A + A^T. An ordering needs a symmetric one, so the latter serves where A itself is
    /// asked for.
    Graph graph() const { return order.opatt == product_pattern ? product_graph(n, ia, ja) : sum_graph(n, ia, ja); }

    // For kernels that change their input: the Task may refer to the caller's own matrix, which
    // must stay intact until it is permuted.
    Weights copy() const { return {Array<int>(ia), Array<int>(ja), Array<double>(a)}; }
    /// A + A^T, or A itself for a pattern that is neither.
    Weights weights() const {
        if (order.opatt != sum_pattern && order.opatt != product_pattern) return copy();
        // The transpose has as many entries as A, so ja.size() must be the exact number of entries
        // and not a larger capacity.
        Weights t{Array<int>(n + 1), Array<int>(ja.size()), Array<double>(ja.size())};
        csrtrn(n, n, ia, ja, a, t.ia, t.ja, t.a);
        // The union of both patterns is counted first, because an entry present in A and in its
        // transpose takes only one place in the sum.
        const int entries = unicnt(n, n, ia, ja, t.ia, t.ja);
        Weights sum{Array<int>(n + 1), Array<int>(entries), Array<double>(entries)};
        csradd2(n, n, ia, ja, a, t.ia, t.ja, t.a, sum.ia, sum.ja, sum.a);
        return sum;
    }
};

// The invp filled here is for the callers in this namespace. ords1 computes the final inverse from
// perm itself.
void multiple_minimum_degree(const Task& t, Graph& graph, ints invp) {
    mdkern(t.n, graph.xadj, graph.adjncy, invp, t.perm, 0, std::numeric_limits<int>::max());
}
void multiple_minimum_degree(const Task& t) {
    Graph graph = t.graph();
    Array<int> invp(t.n);
    multiple_minimum_degree(t, graph, invp);
}
/// Minimum degree, and then a method for a lower elimination tree that reports to the run report.
template <auto lower>
void lower_tree(const Task& t) {
    // The minimum degree kernel gets a graph that it may change, while the second method needs the
    // structure as it was. Hence it works on a copy, and perm and invp pass from one step to the
    // next.
    const Graph graph = t.graph();
    Graph destroyed = graph;
    Array<int> invp(t.n);
    multiple_minimum_degree(t, destroyed, invp);
    lower(t.n, graph.xadj, graph.adjncy, t.perm, invp, run_report, 1);
}
void quotient_minimum_degree(const Task& t) {
    Graph graph = t.graph();
    Array<int> invp(t.n);
    std::int64_t nofsub;
    qmdgen(t.n, graph.xadj, graph.adjncy, t.perm, invp, nofsub);
}

void reverse_cuthill_mckee(const Task& t) {
    const Graph graph = t.graph();
    // Variants below unsorted_from_first are left to cmall entirely. The others run one search
    // with the vertex degrees at hand and then reverse its result.
    if (t.order.ocmvar < unsorted_from_first) return cmall(t.n, graph.xadj, graph.adjncy, t.perm, t.order.ocmvar);
    Array<int> degree(t.n), mark(t.n);
    ptrlen(t.n, graph.xadj, degree);
    cmbfs(t.n, graph.adjncy, graph.xadj, degree, t.perm, mark);
    ivflip(t.n, t.perm);
}
// A second reversal undoes the first: 4 3 1 2 becomes 2 1 3 4.
void cuthill_mckee(const Task& t) {
    reverse_cuthill_mckee(t);
    ivflip(t.n, t.perm);
}

void nested_dissection(const Task& t) {
    const Graph graph = t.graph();
    ndgen(t.n, graph.xadj, graph.adjncy, t.perm);
}
void one_way_dissection(const Task& t) {
    const Graph graph = t.graph();
    Array<int> xblk(t.n + 1);
    int blocks;
    owdgen(t.n, graph.xadj, graph.adjncy, blocks, xblk, t.perm);
}
template <bool refined>
void quotient_tree(const Task& t) {
    const Graph graph = t.graph();
    Array<int> xblk(t.n + 1);
    int blocks;
    qtgen(t.n, graph.xadj, graph.adjncy, blocks, xblk, t.perm);
    // The refinement permutes vertices only inside the blocks that qtgen has just laid out, so it
    // needs xblk from that call. The block bounds are dropped afterwards; only perm is kept.
    if (refined) qtrcm(graph.xadj, graph.adjncy, t.perm, blocks, xblk);
}

void alternate_direction(const Task& t) {
    const Graph graph = t.graph();
    Array<int> invp(t.n);
    aldiord(t.n, graph.xadj, graph.adjncy, t.perm, invp);
}
void multicolour(const Task& t) {
    const Graph graph = t.graph();
    Array<int> colour(t.n), pointers(t.n + 1);
    mclord(t.n, graph.xadj, graph.adjncy, t.order.oncol, colour, t.perm, pointers);
}
void spiral(const Task& t) {
    const Graph graph = t.graph();
    Array<int> invp(t.n);
    spiord(t.n, graph.xadj, graph.adjncy, t.perm, invp);
}

template <auto search>
void depth_first(const Task& t) {
    const Graph graph = t.graph();
    Array<int> number(t.n);
    search(t.n, graph.xadj, graph.adjncy, 1, t.perm, number);
}

enum Visits { in_preorder, level_by_level };

/// Depth-first search that follows light edges first.
void search_by_weight(const Task& t, Weights& graph, bool break_ties, Visits visits) {
    // Ties have to be treated before the sort, since the order within the rows decides which
    // neighbour the search follows first.
    if (break_ties) tiewgt(t.n, graph.ia, graph.ja, graph.a, 1e-12);
    srtcsm(t.n, graph.ia, graph.ja, graph.a);
    Array<int> mark(t.n), level(t.n);
    if (visits == in_preorder) dfspre(t.n, graph.ia, graph.ja, 1, t.perm, mark);
    else dfslvl(t.n, graph.ia, graph.ja, 1, t.perm, mark, level);
}
template <bool break_ties, Visits visits>
void weighted_depth_first(const Task& t) {
    // The search gets a graph of its own without the diagonal, whose entries would be self loops.
    // The arrays are sized for all entries of b, which is an upper bound.
    const Weights b = t.weights();
    Weights graph{Array<int>(t.n + 1), Array<int>(b.ja.size()), Array<double>(b.ja.size())};
    rmdiag2(t.n, b.ia, b.ja, b.a, graph.ia, graph.ja, graph.a);
    search_by_weight(t, graph, break_ties, visits);
}
template <bool break_ties, Visits visits>
void spanning_tree(const Task& t) {
    const Weights b = t.weights();
    // Every stored entry becomes an edge, the diagonal and both directions included. kruslp drops
    // the surplus itself: a diagonal entry has both ends in one tree, and once (1,2) is chosen,
    // (2,1) joins nothing new. At most n - 1 edges are chosen, so n places are enough.
    const int edges = b.ia(t.n + 1) - 1;
    Array<int> from(edges), to(edges), chosen(t.n);
    Array<double> weight(edges);
    csrcoo(t.n, b.ia, b.ja, b.a, from, to, weight);
    int count;
    kruslp(t.n, edges, from, to, weight, count, chosen);
    // Room for each tree edge in both directions and for one more entry per row: 4 vertices and 3
    // edges give 4 + 2 * 3 = 10. The sum is formed in 64 bits so that doubling the count cannot
    // overflow.
    const std::int64_t entries = t.n + std::int64_t{2} * count;
    Weights tree{Array<int>(t.n + 1), Array<int>(entries), Array<double>(entries)};
    edg2csr(t.n, count, chosen, from, to, weight, tree.ia, tree.ja, tree.a);
    search_by_weight(t, tree, break_ties, visits);
}

template <auto partition>
void threshold_blocks(const Task& t) {
    const Weights b = t.weights();
    // There cannot be more blocks than vertices, so n sizes are enough. They stay in the matrix
    // for later steps, beside the number of blocks.
    t.matrix.mblksz = Array<int>(t.n);
    partition(t.n, t.matrix.mnblk, t.order.oalpha, t.order.obeta, t.order.ogamma, t.order.ominb, t.order.omaxb,
              b.ia, b.ja, b.a, t.matrix.mblksz, t.perm);
}

void couples_by_count(const Task& t) {
    Array<int> mate(t.n);
    int pairs;
    double cost;
    matchg(match_many, t.n, by_rows, t.ia, t.ja, t.a, pairs, cost, mate);
    cpl2prm(t.n, mate, t.perm);
}
/// Everybody gets a partner: with an odd number of vertices one of them an extra vertex, so that it stands alone.
void couples_by_sum(const Task& t) {
    Array<int> ia(t.ia);
    // Repeating the last pointer adds an empty row for the extra vertex. For n = 5, even is 6 and
    // ia(7) = ia(6); for an even n the additional pointer is not used.
    ia.append(ia(t.n + 1));
    const int even = t.n + t.n % 2;
    Array<int> mate(even);
    int pairs;
    double cost;
    matchg(match_cheapest, even, by_rows, ia, t.ja, t.a, pairs, cost, mate);
    cpl2prm2(t.n, mate, t.perm);
}
template <auto match>
void couples(const Task& t) {
    Array<int> mate(t.n);
    match(t.n, t.ia, t.ja, t.a, mate);
    cpl2prm(t.n, mate, t.perm);
}
void couples_by_diagonal(const Task& t) {
    // dgwgt replaces the values in place, so it works on a copy and the matrix keeps its own.
    Array<double> weights(t.a);
    dgwgt(t.n, t.ia, t.ja, weights);
    Array<int> mate(t.n);
    csr_wmatch(t.n, t.ia, t.ja, weights, mate);
    cpl2prm(t.n, mate, t.perm);
}
void couples_of_twins(const Task& t) {
    Weights twins = t.copy();
    // The split matrix has 2n rows, hence 2n + 1 pointers. With n = 3 and 7 entries there is room
    // for 2 * (7 + 3) + 1 = 21 entries, and a must grow together with ja.
    twins.ia.resize(2 * t.n + 1);
    twins.ja.resize(2 * (t.ja.size() + t.n) + 1);
    twins.a.resize(twins.ja.size());
    splitvx(t.n, twins.ia, twins.ja, twins.a);
    srtcsr(2 * t.n, twins.ia, twins.ja, twins.a);
    Array<int> mate(2 * t.n);
    csr_wmatch(2 * t.n, twins.ia, twins.ja, twins.a, mate);
    // The mates are those of 2n vertices, while perm has n places, so this step also folds the
    // twins back into single vertices.
    matx2prm(2 * t.n, mate, t.perm);
}
void perfect_couples(const Task& t) {
    Weights triangle = t.copy();
    getup1(t.n, triangle.ia, triangle.ja, triangle.a);
    Array<int> mate(2 * t.n);
    pmatchf(t.n, triangle.ia, triangle.ja, triangle.a, mate);
    cpl2prm2(t.n, mate, t.perm);
}

template <auto split>
void two_groups(const Task& t) {
    // The split reads the matrix itself and not a symmetrized pattern, so order.opatt has no
    // influence here. The group goes straight into the matrix.
    split(t.n, t.ia, t.ja, t.a, t.matrix.mgroup, t.perm);
}

// One row of the table: an ordering code and the function that computes it.
struct Ordering {
    int code;
    void (*compute)(const Task&);
};
// The table is searched from the front, so codes must be unique but need not be consecutive; 17,
// for example, has no entry. For code 1 the pointer type picks the overload that takes only a
// Task.
constexpr Ordering orderings[] = {
    {1, multiple_minimum_degree},
    {2, quotient_minimum_degree},
    {3, cuthill_mckee},
    {4, reverse_cuthill_mckee},
    {5, nested_dissection},  // the names of 5 and 6 stand the other way round
    {6, one_way_dissection},
    {7, quotient_tree<false>},
    {8, quotient_tree<true>},
    {9, alternate_direction},
    {10, multicolour},
    {11, spiral},
    {12, depth_first<dfspre>},
    {13, depth_first<dfspost>},
    {14, weighted_depth_first<false, in_preorder>},
    {15, weighted_depth_first<true, in_preorder>},
    {16, weighted_depth_first<false, level_by_level>},
    {18, spanning_tree<false, in_preorder>},
    {19, spanning_tree<true, in_preorder>},
    {20, spanning_tree<false, level_by_level>},
    {31, lower_tree<elrot>},
    {32, lower_tree<elchain>},
    {33, lower_tree<JESSKEES>},
    {60, threshold_blocks<tpablc>},
    {61, threshold_blocks<tpablf>},
    {70, couples_by_count},
    {71, couples_by_sum},
    {72, couples<csr_wmatch>},
    {73, couples<wmatcha>},
    {74, couples_by_diagonal},
    {75, couples_of_twins},
    {76, perfect_couples},
    {81, two_groups<dgsplt1>},
    {82, two_groups<dgsplt2>},
};

}  // namespace

// The format is checked even when code 0 asks for nothing. A code without an entry yields the
// identity and returns early, so mpcode keeps its value and apply is ignored.
void ords1(int n, ints ia, ints ja, reals a, int format, ordpar& order, matrec& matrix, ints perm, ints invp,
           int apply) try {
    if (format != by_rows && format != one_triangle) fail("ords1", " matrix format error", 1051);
    const int code = order.osym;
    if (code == 0 || n < 1) return;
    const auto ordering = std::ranges::find(orderings, code, &Ordering::code);
    if (ordering == std::end(orderings)) {
        iident(n, perm);
        iident(n, invp);
        return;
    }
    // This must precede the computation, because weights() reads the pattern. The change is made
    // in the caller's order and remains there after the return.
    if (code >= first_weighted_ordering && code <= last_weighted_ordering && order.opatt == product_pattern)
        order.opatt = sum_pattern;  // the product structure has no values

    const std::int64_t nnz = ia(n + 1) - 1;
    Weights full;
    if (format == one_triangle) {
        both_triangles(n, ia, ja, a, full.ia, full.ja, full.a);
        ordering->compute({n, full.ia, full.ja, full.a, order, matrix, perm});
    } else {
        // The caller's arrays may be longer than the matrix. The views are cut to its exact
        // length, since the orderings take ja.size() as the number of entries.
        ordering->compute({n, ia.part(1, n + 1), ja.part(1, nnz), a.part(1, nnz), order, matrix, perm});
    }
    matrix.mpcode = code;
    // The inverse comes from the finished perm, so an ordering need not deliver one. It has to
    // exist before the matrix is permuted.
    invert_checked("ords1", n, perm, invp);
    if (apply == 1) permute_symmetrically(n, ia, ja, a, format, perm, invp);
} catch (const std::bad_alloc&) { fail_to_allocate("ords1"); }

}  // namespace torvenix
