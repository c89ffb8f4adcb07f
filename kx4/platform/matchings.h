// Optimal matchings of general graphs: a thin layer over a graph library, which compiles as C++17. Only the optimum
// is defined, not which one of several.
#pragma once

#include <cstdint>

namespace torvenix {

/// Edge e joins the vertices ends[2e] and ends[2e + 1]. Vertices count from 0; an unmatched one has the mate -1.
/// Weights are not negative and keep 15 digits relative to the largest one.
void maximum_weight_matching(int vertices, std::int64_t edges, const int* ends, const double* weights, int* mate);

/// The matching whose edges cost least, together with `alone[v]` for every vertex v that it leaves out. Costs are
/// finite, not negative, and keep 30 digits relative to the largest one.
void cheapest_matching(int vertices, std::int64_t edges, const int* ends, const double* costs, const double* alone,
                       int* mate);

/// The cheapest matching of all vertices; false when they cannot all be matched, and then `mate` is not written.
bool cheapest_perfect_matching(int vertices, std::int64_t edges, const int* ends, const int* costs, int* mate);

/// Enlarges the matching in `mate` until it has as many pairs as possible.
void complete_matching(int vertices, std::int64_t edges, const int* ends, int* mate);

}  // namespace torvenix
