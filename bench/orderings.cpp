// Every ordering on square grids; on cubes and networks too minimum degree beside AMD: time and fill.
#include <benchmark/benchmark.h>
#include <suitesparse/amd.h>

#include <algorithm>
#include <limits>
#include <random>

#include "bench/grids.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/elimination_tree.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/minimum_degree.h"
#include "kx4/ordering/nonsymmetric_ordering.h"
#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/platform/console.h"
#include "kx4/sparse/rows.h"

namespace torvenix {
namespace {

/// Entries of the Cholesky factor in this order.
double fill(int n, const Graph& graph, Array<int> perm) {
    Array<int> rowcnt(n), colcnt(n);
    double total;
    CHFILL(n, graph.xadj, graph.adjncy, 11, perm, 1, rowcnt, colcnt, total);
    return total;
}

/// A grid, or for 0 dimensions a network: every node has links to two earlier ones, the more linked the likelier.
/// It ends in a large dense core.
Graph problem(const benchmark::State& state) {
    const int dimensions = static_cast<int>(state.range(0)), n = static_cast<int>(state.range(1));
    if (dimensions > 0) {
        const Grid g = grid(dimensions, n);
        return sum_graph(g.n, g.ia, g.ja);
    }
    std::mt19937 random(1);
    Array<int> ia{1, 1}, ja, ends{1};
    for (int v = 2; v <= n; ++v) {
        int first = ends(1 + random() % ends.size()), second = ends(1 + random() % ends.size());
        if (first > second) std::swap(first, second);
        ja.append(first);
        if (second != first) ja.append(second);
        for (const int end : {first, second, v, v}) ends.append(end);
        ia.append(static_cast<int>(ja.size()) + 1);
    }
    return sum_graph(n, ia, ja);
}

void minimum_degree(benchmark::State& state) {
    const Graph graph = problem(state);
    const int n = static_cast<int>(graph.xadj.size()) - 1;
    Array<int> perm(n), invp(n);
    for (auto _ : state) {
        Graph destroyed = graph;
        mdkern(n, destroyed.xadj, destroyed.adjncy, invp, perm, 0, std::numeric_limits<int>::max());
    }
    state.counters["fill"] = fill(n, graph, perm);
}

void amd(benchmark::State& state) {
    const Graph graph = problem(state);
    const int n = static_cast<int>(graph.xadj.size()) - 1;
    Array<int> pointers = graph.xadj, indices = graph.adjncy, perm(n);
    for (int& p : pointers) --p;
    for (int& i : indices) --i;
    for (auto _ : state) amd_order(n, pointers.data(), indices.data(), perm.data(), nullptr, nullptr);
    for (int& v : perm) ++v;
    state.counters["fill"] = fill(n, graph, perm);
}

/// The whole way through the driver: graph, ordering, check, permuted matrix.
void symmetric(benchmark::State& state) {
    const Grid g = grid(2, static_cast<int>(state.range(1)));
    Array<int> perm(g.n), invp(g.n);
    for (auto _ : state) {
        const ScriptedConsole console;
        Grid permuted = g;
        ordpar order;
        order.osym = static_cast<int>(state.range(0));
        order.opatt = 1;
        matrec matrix;
        ords1(g.n, permuted.ia, permuted.ja, permuted.a, 11, order, matrix, perm, invp, 1);
    }
}

void graphs(benchmark::internal::Benchmark* b) {
    for (const int n : {20000, 200000}) b->Args({0, n});
    for (const int n : {10000, 100000, 1000000}) b->Args({2, n});
    for (const int n : {100000, 300000}) b->Args({3, n});
}
void codes(benchmark::internal::Benchmark* b) {
    for (const int code : {1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15, 16, 18,
                           19, 20, 31, 32, 33, 60, 61, 70, 71, 72, 73, 74, 75, 76, 81, 82})
        for (const int n : {10000, 100000, 1000000}) b->Args({code, n});
}

BENCHMARK(minimum_degree)->ArgNames({"dimensions", "n"})->Apply(graphs)->Unit(benchmark::kMillisecond);
BENCHMARK(amd)->ArgNames({"dimensions", "n"})->Apply(graphs)->Unit(benchmark::kMillisecond);
BENCHMARK(symmetric)->ArgNames({"code", "n"})->Apply(codes)->Unit(benchmark::kMillisecond);

/// Of a grid with random values, whose rows come as they are numbered or in random order.
void nonsymmetric(benchmark::State& state, bool shuffled) {
    const int code = static_cast<int>(state.range(0));
    Grid g = grid(2, static_cast<int>(state.range(1)));
    std::mt19937 next(1);
    for (double& value : g.a) value = next() / 4294967296.0 - 0.5;
    Array<int> rows(g.n + 1);
    iident(g.n, rows);
    if (shuffled) {
        std::shuffle(rows.begin(), rows.begin() + g.n, next);
        csrrperm(g.n, g.ia, g.ja, g.a, rows);
    }
    Array<double> column_logarithms(g.n), row_logarithms(g.n);
    for (auto _ : state) {
        int asked = code;
        ordn1(0, -1, g.n, g.n, g.ia, g.ja, g.a, 11, rows, asked, 0, column_logarithms, row_logarithms, 0);
    }
}
void matchings(benchmark::internal::Benchmark* b) {
    b->ArgsProduct({{1, 32, 33, 34, 35}, {10000, 100000, 1000000}})->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(nonsymmetric, numbered, false)->Apply(matchings);
BENCHMARK_CAPTURE(nonsymmetric, shuffled, true)->Apply(matchings);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
