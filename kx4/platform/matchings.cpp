/*
 * Copies an edge list into a LEMON graph with whole-number weights, runs a matching algorithm on
 * it and writes each vertex's partner to `mate`. The weighted solvers maximise, so costs go in as
 * savings or negated. Each call builds its own graph.
 */
#include "kx4/platform/matchings.h"

#include <lemon/matching.h>
#include <lemon/smart_graph.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace torvenix {
namespace {

using lemon::SmartGraph;

/// Weights are whole numbers, so that the method ends and is exact.
template <class Whole = std::int64_t>
struct WeightedGraph {
    using Weights = SmartGraph::EdgeMap<Whole>;
    SmartGraph graph;
    // Attached to the graph, so it must be declared after it; it grows with each edge added.
    Weights weights{graph};

    template <class Weight>
    WeightedGraph(int vertices, std::int64_t edges, const int* ends, Weight weight) {
        graph.reserveNode(vertices);
        graph.reserveEdge(static_cast<int>(edges));
        // SmartGraph numbers its nodes from 0 in the order of adding, so id v is the caller's
        // vertex v.
        for (int v = 0; v < vertices; ++v) graph.addNode();
        for (std::int64_t e = 0; e < edges; ++e) {
            const auto edge =
                graph.addEdge(SmartGraph::nodeFromId(ends[2 * e]), SmartGraph::nodeFromId(ends[2 * e + 1]));
            weights[edge] = weight(e);
        }
    }

    template <class Matching>
    void read(const Matching& matching, int* mate) const {
        for (SmartGraph::NodeIt v(graph); v != lemon::INVALID; ++v) {
            const auto other = matching.mate(v);
            mate[graph.id(v)] = other == lemon::INVALID ? -1 : graph.id(other);
        }
    }
};

}  // namespace

void maximum_weight_matching(int vertices, std::int64_t edges, const int* ends, const double* weights, int* mate) {
    const double largest = edges > 0 ? *std::max_element(weights, weights + edges) : 0;
    const WeightedGraph<> g(vertices, edges, ends, [=](std::int64_t e) -> std::int64_t {
        if (!(weights[e] > 0)) return 0;
        // The largest weight becomes 2^50, half of it 2^49; a tiny positive one is raised to 1, so
        // that it still beats no edge.
        return std::max<std::int64_t>(1, std::llround(std::ldexp(weights[e] / largest, 50)));
    });
    lemon::MaxWeightedMatching<SmartGraph, WeightedGraph<>::Weights> matching(g.graph, g.weights);
    matching.run();
    g.read(matching, mate);
}

void cheapest_matching(int vertices, std::int64_t edges, const int* ends, const double* costs, const double* alone,
                       int* mate) {
    // Starts above zero, because ilogb(0) would give no usable shift.
    double largest = std::numeric_limits<double>::min();
    for (std::int64_t e = 0; e < edges; ++e) largest = std::max(largest, costs[e]);
    for (int v = 0; v < vertices; ++v) largest = std::max(largest, alone[v]);
    // If the largest cost is 6, ilogb gives 2 and the shift is 98: 6 becomes 1.5 * 2^100. Costs
    // stay below 2^101, which leaves room for sums.
    const auto whole = [shift = 100 - std::ilogb(largest)](double cost) {
        return static_cast<__int128>(std::ldexp(cost, shift));
    };
    const WeightedGraph<__int128> g(vertices, edges, ends, [=](std::int64_t e) {
        // Leaving all vertices alone costs a fixed sum, so the greatest saving gives the least
        // total: 5 and 4 alone against an edge of 6 save 3.
        return whole(alone[ends[2 * e]]) + whole(alone[ends[2 * e + 1]]) - whole(costs[e]);  // what the edge saves
    });
    lemon::MaxWeightedMatching<SmartGraph, WeightedGraph<__int128>::Weights> matching(g.graph, g.weights);
    matching.run();
    g.read(matching, mate);
}

bool cheapest_perfect_matching(int vertices, std::int64_t edges, const int* ends, const int* costs, int* mate) {
    const WeightedGraph<> g(vertices, edges, ends, [=](std::int64_t e) { return -std::int64_t{costs[e]}; });
    lemon::MaxWeightedPerfectMatching<SmartGraph, WeightedGraph<>::Weights> matching(g.graph, g.weights);
    if (!matching.run()) return false;
    g.read(matching, mate);
    return true;
}

void complete_matching(int vertices, std::int64_t edges, const int* ends, int* mate) {
    const WeightedGraph<> g(vertices, edges, ends, [](std::int64_t) { return 0; });
    SmartGraph::EdgeMap<bool> matched(g.graph, false);
    for (SmartGraph::EdgeIt e(g.graph); e != lemon::INVALID; ++e) {
        const int u = g.graph.id(g.graph.u(e)), v = g.graph.id(g.graph.v(e));
        // A given pair is kept only when both ends name each other and an edge joins them.
        if (mate[u] != v || mate[v] != u) continue;
        matched[e] = true;
        mate[u] = mate[v] = -1;  // once, should the edge come twice
    }
    lemon::MaxMatching<SmartGraph> matching(g.graph);
    matching.matchingInit(matched);
    // Augments the matching set by matchingInit instead of beginning with an empty one.
    matching.startSparse();
    g.read(matching, mate);
}

}  // namespace torvenix
