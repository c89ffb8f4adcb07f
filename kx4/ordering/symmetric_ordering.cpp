#include "kx4/ordering/symmetric_ordering.h"

#include <algorithm>
#include <limits>
#include <span>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/cuthill_mckee.h"
#include "kx4/ordering/direct_orderings.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/minimum_degree.h"
#include "kx4/ordering/tree_height.h"
#include "kx4/platform/channels.h"

namespace torvenix {
namespace {

bool has_ordering(int code) {
    return code >= 1 && code <= 16 || code >= 18 && code <= 20 || code >= 31 && code <= 33 || code == 60 ||
           code == 61 || code >= 70 && code <= 76 || code == 81 || code == 82;
}

/// The graph that the orderings work on: rows that share a column, or the structure of A + A^T.
Graph ordering_graph(int n, cints ia, cints ja, int pattern) {
    return pattern == 2 ? product_graph(n, ia, ja) : sum_graph(n, ia, ja);
}

void minimum_degree(int n, Graph& graph, ints perm, ints invp) {
    std::int64_t nofsub;
    mdkern(n, graph.xadj, graph.adjncy, invp, perm, 0, std::numeric_limits<int>::max(), nofsub);
}

/// Reverse Cuthill-McKee; from variant 2 on breadth-first from node 1, without sorting.
void reverse_cuthill_mckee(int n, const Graph& graph, int variant, ints perm) {
    if (variant <= 1) return cmall(n, graph.xadj, graph.adjncy, perm, variant);
    Array<int> degree(n), mark(n);
    ptrlen(n, graph.xadj, degree);
    cmbfs(n, graph.adjncy, graph.xadj, degree, perm, mark);
    ivflip(n, perm);
}

/// invp := the inverse of perm, which is proven to be a permutation on the way.
void invert_checked(int n, cints perm, ints invp) {
    std::fill_n(invp.begin(), n, 0);
    for (int k = 1; k <= n; ++k) {
        const int v = perm(k);
        if (v < 1 || v > n || invp(v) != 0) fail("ords1", " ordering is not a permutation", 1061);
        invp(v) = k;
    }
}

}  // namespace

void ords1(int n, ints ia, ints ja, reals a, int& format, ordpar& order, matrec& matrix, ints perm, ints invp,
           int apply) try {
    if (format != 11 && format != 111) fail("ords1", " matrix format error", 1051);
    const int code = order.osym;
    if (code == 0) return;
    if (!has_ordering(code)) {
        iident(n, perm);
        iident(n, invp);
        return;
    }
    switch (code) {
        case 1: {
            Graph graph = ordering_graph(n, ia, ja, order.opatt);
            minimum_degree(n, graph, perm, invp);
            break;
        }
        case 3:
        case 4:
            reverse_cuthill_mckee(n, ordering_graph(n, ia, ja, order.opatt), order.ocmvar, perm);
            if (code == 3) ivflip(n, perm);
            break;
        default: fail_traced("ords1", 9900);
    }
    matrix.mpcode = code;
    invert_checked(n, perm, invp);
    if (apply == 1) permute_symmetrically(n, ia, ja, a, format, perm, invp);
} catch (const std::bad_alloc&) { fail("ords1", " allocation error", 8); }

namespace {

struct Name {
    int code;
    std::string_view text;
};
void find_name(std::span<const Name> names, int code, Text& text) {
    for (const Name& name : names)
        if (name.code == code) text = name.text;
}

}  // namespace

void sordnam(int code, Text& text) {
    static constexpr Name names[] = {
        {0, "no"},
        {1, "mmd - multiple minimum degree (p.q.r. dorvan)"},
        {2, "qmd - quotient minimum degree (graph kit)"},
        {3, "cm - cuthill-mckee reordering (graph kit)"},
        {4, "rcm - reverse cuthill-mckee (graph kit)"},
        {5, "1wd - one way dissection (graph kit)"},
        {6, "nd - nested dissection (graph kit)"},
        {7, "qt - quotient tree reordering (graph kit)"},
        {8, "qt-rcm - quotient tree + rcm (graph kit)"},
        {9, "aldi - alternate direction reordering"},
        {10, "mcl - multicolor reordering"},
        {11, "spi - spiral ordering"},
        {12, "preord_dfs - dfs preordering"},
        {13, "pstord_dfs - dfs postordering"},
        {14, "preo_wdfs - weighted dfs preordering"},
        {15, "preo_wpdfs - perturbed weighted dfs preordering"},
        {16, "preo_lwdfs - weighted dfs preordering by levels"},
        {18, "mst_wdfs - minimum spanning tree by kruskal"},
        {19, "mst_wpdfs - perturbed mst by kruskal"},
        {20, "mst_lwdfs - mst by levels"},
        {30, "mmd-rot - "},
        {31, "mmd-prot - mmd + rotations for paralelism"},
        {32, "mmd-haf - mmd + chain reorderings"},
        {33, "mmd-tolv - mmd + jess-kees"},
        {51, "par-gnd - incomplete nested dissection"},
        {53, "par-ext"},
        {60, "TPABLO v. 2 (Telmor et al.)"},
        {61, "tpablo (fortran)"},
        {70, "subsequent couples from cardinality matching problem"},
        {71, "subsequent couples from sum matching problem"},
        {72, "modified maximum-weight matching by Brannoc (see how slow it is)"},
        {73, "approximate weighted matching by path growing algorithm"},
        {74, "maximum-weight matching for a graph with weights from diagonal entries"},
        {75, "AWM + graph modified by splitting vertices"},
        {76, "modified match by Vantry and Oskel"},
        {81, " special ordering for (9,-9) Anderson model"},
        {82, " special ordering for general Anderson model (sorted)"},
    };
    find_name(names, code, text);
}

void nordnam(int code, Text& text) {
    static constexpr Name names[] = {
        {-1, "NO: no static row pivoting"},
        {0, "NO: no nonsymmetric ordering"},
        {1, "PLAIN-ASSM: plain assignment ordering"},
        {2, "PLAIN-ASSM: automatic check of diagonal zeros"},
        {31, "MT21: maximum transversal"},
        {32, "BT-a: bottleneck transversal, alg. A"},
        {33, "BT-b: bottleneck transversal, alg. B"},
        {34, "MPS: maximum sum transversal"},
        {35, "MPD: maximum product transversal"},
    };
    find_name(names, code, text);
}

void gordnam(int code, Text& text) {
    static constexpr Name names[] = {{0, "pointwise reordering"}, {1, "block reordering"}};
    find_name(names, code, text);
}

void prsord(int unit, int code, int, int pattern, int colours) {
    Text name;
    sordnam(code, name);
    write_line(unit);
    write_line(unit, " ******** symmetric reordering  ********");
    write_line(unit, " input symmetric ordering:  ", name.trimmed());
    if (code == 10) write_line(unit, " number of colors used:         ", colours);
    if (pattern == 1) write_line(unit, " based on pattern of:        ", " a^t+a");
    if (pattern == 2) write_line(unit, " based on pattern of:        ", " a^t*a");
}

}  // namespace torvenix
