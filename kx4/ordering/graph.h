// Symmetric graphs of a matrix, for the orderings, and the symmetric permutation that they ask for.
#pragma once

#include <string_view>

#include "kx4/platform/array.h"

namespace torvenix {

/// The neighbours of v are adjncy(xadj(v)) .. adjncy(xadj(v + 1) - 1); no node is its own neighbour.
struct Graph {
    Array<int> xadj, adjncy;
};

/// Structure of A + A^T. Rows of A must be sorted; the neighbours come out sorted.
Graph sum_graph(int n, cints ia, cints ja);
/// Structure of A A^T: rows that share a column, in the order in which the columns of a row name them.
Graph product_graph(int n, cints ia, cints ja);
/// Structure of a structurally symmetric matrix (storage 11, or 111 for one triangle), in stored order.
Graph matrix_graph(int n, cints ia, cints ja, int format);

/// invp := the inverse of perm; when that is no permutation, the routine named reports error 1061.
void invert_checked(std::string_view routine, int n, cints perm, ints invp);
/// A := P A P^T with sorted rows, in the storage in which it came (11 or 111). A triangle that lacks a
/// diagonal entry ends the run with the report of `getup1`.
void permute_symmetrically(int n, ints ia, ints ja, reals a, int format, cints perm, cints invp);

}  // namespace torvenix
