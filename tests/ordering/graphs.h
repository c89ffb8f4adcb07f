// Small graphs for the tests of the orderings.
#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "tests/support/support.h"

namespace torvenix::testing {

struct TestGraph {
    int n = 0;
    Array<int> xadj, adjncy;  ///< sorted lists, no node in its own
};

using Edges = std::vector<std::pair<int, int>>;

inline TestGraph graph(int n, const Edges& edges) {
    std::vector<std::set<int>> lists(n + 1);
    for (const auto& [i, j] : edges) {
        lists[i].insert(j);
        lists[j].insert(i);
    }
    TestGraph g{n, {1}, {}};
    for (int v = 1; v <= n; ++v) {
        for (const int neighbour : lists[v]) g.adjncy.append(neighbour);
        g.xadj.append(static_cast<int>(g.adjncy.size()) + 1);
    }
    return g;
}
/// The nodes one after another.
inline TestGraph path(int n) {
    Edges edges;
    for (int v = 2; v <= n; ++v) edges.push_back({v - 1, v});
    return graph(n, edges);
}
inline TestGraph star(int n, int centre) {
    Edges edges;
    for (int v = 1; v <= n; ++v)
        if (v != centre) edges.push_back({centre, v});
    return graph(n, edges);
}
inline TestGraph complete(int n) {
    Edges edges;
    for (int i = 1; i <= n; ++i)
        for (int j = 1; j < i; ++j) edges.push_back({i, j});
    return graph(n, edges);
}
/// k x k nodes, row by row, joined to their neighbours in the four directions.
inline TestGraph grid(int k) {
    Edges edges;
    for (int v = 1; v <= k * k; ++v) {
        if (v % k != 0) edges.push_back({v, v + 1});
        if (v + k <= k * k) edges.push_back({v, v + k});
    }
    return graph(k * k, edges);
}
/// Sparse, of several components, with a few hubs; the same for the same seed.
inline TestGraph random_graph(int n, int edges, unsigned seed) {
    const Matrix m = random_matrix(n, 1, seed, true);
    Edges chosen;
    for (int i = 1; i <= n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) != i && static_cast<int>(chosen.size()) < edges) {
                chosen.push_back({i, m.ja(k)});
                if (i % 3 == 0) chosen.push_back({1 + static_cast<int>(seed) % 3, i});
            }
    Edges proper;
    for (const auto& [i, j] : chosen)
        if (i != j) proper.push_back({i, j});
    return graph(n, proper);
}

/// Sparse or dense, as a rule with hubs; the same for the same seed.
inline TestGraph network(int n, unsigned seed) {
    const Matrix m = random_matrix(n, static_cast<int>(seed % 4), seed, true);
    Edges edges;
    for (int i = 1; i <= n; ++i) {
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) < i) edges.push_back({i, m.ja(k)});
        for (int hub = 1; hub <= static_cast<int>(seed % 7); ++hub)
            if (i > hub && i % (hub + 1) == 0) edges.push_back({i, hub});
    }
    return graph(n, edges);
}

inline bool is_permutation(int n, cints perm) {
    Array<int> seen(n, 0);
    for (int k = 1; k <= n; ++k)
        if (perm(k) < 1 || perm(k) > n || seen(perm(k))++ != 0) return false;
    return true;
}

/// Whether no edge joins two domains; 0 is the separator.
inline bool is_separated(int n, cints ia, cints ja, cints domain) {
    for (int v = 1; v <= n; ++v)
        for (int k = ia(v); k < ia(v + 1); ++k)
            if (domain(v) != 0 && domain(ja(k)) != 0 && domain(v) != domain(ja(k))) return false;
    return true;
}

/// Entries of the Cholesky factor, diagonal included, by eliminating node after node.
inline int entries_of_factor(const TestGraph& g, cints perm) {
    std::map<int, std::set<int>> lists;
    for (int v = 1; v <= g.n; ++v)
        lists[v] = {&g.adjncy.data()[g.xadj(v) - 1], &g.adjncy.data()[g.xadj(v + 1) - 1]};
    int entries = 0;
    for (int k = 1; k <= g.n; ++k) {
        const std::set<int> neighbours = lists[perm(k)];
        entries += 1 + static_cast<int>(neighbours.size());
        for (const int i : neighbours) {
            lists[i].erase(perm(k));
            for (const int j : neighbours)
                if (i != j) lists[i].insert(j);
        }
    }
    return entries;
}

}  // namespace torvenix::testing
