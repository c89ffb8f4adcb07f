/*
 * Builds symmetric adjacency lists from a matrix pattern, and carries an ordering back to the
 * matrix. Both graph builders form the transpose first, then write one row after another and close
 * each with a pointer that is checked against the integer range. A matrix stored as one triangle
 * goes through the same merge with its transpose, while a full one only loses its diagonal.
 */
#include "kx4/ordering/graph.h"

#include <limits>

#include "kx4/common/errors.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/transpose.h"
#include "kx4/sparse/triangles.h"

namespace torvenix {
namespace {

/// The next pointer of a list that has grown to `size` entries; graphs beyond the range of pointers find no memory.
int pointer_behind(std::int64_t size) {
    if (size >= std::numeric_limits<int>::max()) throw std::bad_alloc();
    return static_cast<int>(size) + 1;
}

}  // namespace

Graph sum_graph(int n, cints ia, cints ja) {
    const std::int64_t nnz = ia(n + 1) - 1;
    Array<int> iat(n + 1), jat(nnz);
    pattrn2(n, n, ia, ja, iat, jat);

    Graph graph{Array<int>(n + 1), Array<int>(2 * nnz)};
    graph.xadj(1) = 1;
    std::int64_t size = 0;
    for (int i = 1; i <= n; ++i) {
        int k = ia(i), t = iat(i);
        const int k_end = ia(i + 1), t_end = iat(i + 1);
        while (k < k_end || t < t_end) {
            // A list that is used up reports n + 1, more than any column, so the other one is
            // drained. Where both name the same neighbour both move on: 2, 5 and 3, 5 merge into
            // 2, 3, 5.
            const int from_row = k < k_end ? ja(k) : n + 1;
            const int from_column = t < t_end ? jat(t) : n + 1;
            const int neighbour = std::min(from_row, from_column);
            k += from_row == neighbour;
            t += from_column == neighbour;
            if (neighbour != i) graph.adjncy(++size) = neighbour;
        }
        graph.xadj(i + 1) = pointer_behind(size);
    }
    graph.adjncy.resize(size);
    return graph;
}

Graph product_graph(int n, cints ia, cints ja) {
    Array<int> iat(n + 1), jat(ia(n + 1) - 1);
    pattrn2(n, n, ia, ja, iat, jat);
    for (int j = 1; j <= n; ++j) {  // the rows of one column are all joined: not even begun when that is too much
        const std::int64_t rows = iat(j + 1) - iat(j);
        // A column with 50000 rows alone needs 50000 * 49999 = 2499950000 entries, too many for an
        // int pointer.
        pointer_behind(rows * (rows - 1));
    }

    Graph graph{Array<int>(n + 1), Array<int>()};
    graph.xadj(1) = 1;
    Array<int> listed_for(n, 0);
    for (int i = 1; i <= n; ++i) {
        // Marks that hold the row number need no clearing between rows. Marking i first keeps it
        // out of its own list.
        listed_for(i) = i;
        for (int k = ia(i); k < ia(i + 1); ++k) {
            for (int t = iat(ja(k)); t < iat(ja(k) + 1); ++t) {
                const int row = jat(t);
                if (listed_for(row) == i) continue;
                listed_for(row) = i;
                graph.adjncy.append(row);
            }
        }
        graph.xadj(i + 1) = pointer_behind(graph.adjncy.size());
    }
    return graph;
}

Graph matrix_graph(int n, cints ia, cints ja, int format) {
    if (format == one_triangle) return sum_graph(n, ia, ja);
    Graph graph{Array<int>(n + 1), Array<int>(ia(n + 1) - 1)};
    rmdiag3(n, ia, ja, graph.xadj, graph.adjncy);
    return graph;
}

void invert_checked(std::string_view routine, int n, cints perm, ints invp) {
    std::fill_n(invp.begin(), n, 0);
    for (int k = 1; k <= n; ++k) {
        const int v = perm(k);
        // n numbers within 1..n and without a repeat form a permutation. A nonzero invp(v) means
        // that v came before, as at the last entry of 2, 3, 2.
        if (v < 1 || v > n || invp(v) != 0) fail(routine, " ordering is not a permutation", 1061);
        invp(v) = k;
    }
}

void permute_symmetrically(int n, ints ia, ints ja, reals a, int format, cints perm, cints invp) {
    if (format == by_rows) return csrsperm(n, ia, ja, a, perm, invp);
    Array<int> full_ia, full_ja;
    Array<double> full_a;
    // Renumbering can carry an entry across the diagonal: (1, 2) becomes (2, 1) when the two
    // vertices trade places. With both triangles at hand, its mirror image lands in the triangle
    // that is kept.
    both_triangles(n, ia, ja, a, full_ia, full_ja, full_a);
    csrsperm(n, full_ia, full_ja, full_a, perm, invp);
    getup1(n, full_ia, full_ja, full_a);
    cscopy(n, full_ia, full_ja, full_a, 1, ia, ja, a, 1);
}

}  // namespace torvenix
