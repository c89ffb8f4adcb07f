// Every ordering on square grids; on cubes and networks too minimum degree beside AMD: time and fill.
#include <benchmark/benchmark.h>
#include <suitesparse/amd.h>

#include <algorithm>
#include <bit>
#include <limits>
#include <random>

#include "bench/grids.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/postman.h"
#include "kx4/matching/symmetric_scaling.h"
#include "kx4/ordering/block_components.h"
#include "kx4/ordering/block_graph.h"
#include "kx4/ordering/blocking.h"
#include "kx4/ordering/elimination_tree.h"
#include "kx4/ordering/generalized_dissection.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/independent_sets.h"
#include "kx4/ordering/level_domains.h"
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
    // The result wanted is total; the counts per row and column are just room that the call needs.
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
    // ends holds node numbers, each as often as it should weigh in the draw. Node 1 has an empty
    // row and stands there once, so that node 2 has something to link to.
    Array<int> ia{1, 1}, ja, ends{1};
    for (int v = 2; v <= n; ++v) {
        int first = ends(1 + random() % ends.size()), second = ends(1 + random() % ends.size());
        if (first > second) std::swap(first, second);
        // The smaller column goes first, and a node drawn twice is stored once. For v = 2 both
        // draws give 1, so row 2 has the single column 1.
        ja.append(first);
        if (second != first) ja.append(second);
        // Each draw adds its node once more, and v enters twice for its own two links. After v = 2
        // the list is 1, 1, 1, 2, 2.
        for (const int end : {first, second, v, v}) ends.append(end);
        ia.append(static_cast<int>(ja.size()) + 1);
    }
    // Each link is stored in the row of its later node, so these rows are a strict lower triangle.
    return sum_graph(n, ia, ja);
}

void minimum_degree(benchmark::State& state) {
    const Graph graph = problem(state);
    const int n = static_cast<int>(graph.xadj.size()) - 1;
    Array<int> perm(n), invp(n);
    for (auto _ : state) {
        // mdkern gets a copy, so each round starts from the same graph and fill() still has it
        // afterwards. The copying is part of the time.
        Graph destroyed = graph;
        mdkern(n, destroyed.xadj, destroyed.adjncy, invp, perm, 0, std::numeric_limits<int>::max());
    }
    state.counters["fill"] = fill(n, graph, perm);
}

void amd(benchmark::State& state) {
    const Graph graph = problem(state);
    const int n = static_cast<int>(graph.xadj.size()) - 1;
    Array<int> pointers = graph.xadj, indices = graph.adjncy, perm(n);
    // AMD counts from 0 and Graph from 1. The shift down happens before the timed loop, and perm
    // is shifted back for fill().
    for (int& p : pointers) --p;
    for (int& i : indices) --i;
    // AMD leaves its input unchanged, so unlike above no copy is needed per round. The null
    // pointers ask for its default settings and no statistics.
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
        // Each round must start from the unpermuted matrix, so the copy is made inside the loop.
        Grid permuted = g;
        ordpar order;
        order.osym = static_cast<int>(state.range(0));
        order.opatt = sum_pattern;
        matrec matrix;
        ords1(g.n, permuted.ia, permuted.ja, permuted.a, 11, order, matrix, perm, invp, 1);
    }
}

void graphs(benchmark::internal::Benchmark* b) {
    // The first argument is the dimensions, 0 meaning a network, and the second the number of
    // nodes.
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
    // A 32-bit number over 2^32, less 0.5: values from -0.5 up to but not including 0.5. The fixed
    // seed makes them the same in each run.
    for (double& value : g.a) value = next() / 4294967296.0 - 0.5;
    Array<int> rows(g.n + 1);
    iident(g.n, rows);
    if (shuffled) {
        std::shuffle(rows.begin(), rows.begin() + g.n, next);
        // The rows move once, before timing, so the cost of shuffling is not measured.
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

/// Times a method on copies of a grid; it also gets two arrays for its results.
template <class Method>
void on_grid(benchmark::State& state, Method method) {
    // Size comes from the first argument. The two arrays are one longer than n, enough for
    // pointers with an end mark, and are not cleared between rounds.
    const Grid original = grid(2, static_cast<int>(state.range(0)));
    Array<int> first(original.n + 1), second(original.n + 1);
    for (auto _ : state) {
        const ScriptedConsole console;
        Grid g = original;
        method(g, first, second);
    }
}
void sizes(benchmark::internal::Benchmark* b) {
    // Gives 10000, 100000 and 1000000.
    b->RangeMultiplier(10)->Range(10000, 1000000)->Unit(benchmark::kMillisecond);
}

void scaling(benchmark::State& state) {
    on_grid(state, [](Grid& g, ints, ints) {
        Array<double> logarithms(g.n);
        int format = by_rows;
        ss30scal(g.n, format, g.ia, g.ja, g.a, logarithms);
    });
}
void blocking(benchmark::State& state) {
    on_grid(state, [&](Grid& g, ints, ints) {
        ordpar order;
        // The second argument, as on_grid has already taken the first for the size.
        order.blktyp = static_cast<int>(state.range(1));
        order.otau = order.ofiltr = order.obeta = 0.5;
        order.ominb = order.omaxb = 8;
        matrec matrix;
        getbl(g.n, g.ia, g.ja, g.a, by_rows, order, matrix, 1);
    });
}
/// The number of domains grows with the grid, here and below.
void separated_blocks(benchmark::State& state) {
    on_grid(state, [](Grid& g, ints perm, ints) {
        ordpar order;
        order.osym = first_domain_ordering;
        // About 100 nodes per domain: 100 domains for n = 10000.
        order.odomains = g.n / 100;
        matrec matrix;
        // One block of size 1 for each unknown.
        matrix.mblksz = Array<int>(g.n, 1);
        int format = by_rows;
        ordsb2(g.n, g.n, g.ia, g.ja, g.a, format, order, matrix, perm, 1);
    });
}
void dissection(benchmark::State& state, int mode) {
    on_grid(state, [&](Grid& g, ints perm, ints mask) {
        // The largest power of two not above n / 1000: n = 10000 gives 8, and 1000000 gives 512.
        // The u is needed because std::bit_floor takes unsigned types only.
        Array<int> roots(std::bit_floor(g.n / 1000u));
        ORDERGND(g.n, g.ia, g.ja, perm, mask, static_cast<int>(roots.size()), mode, roots);
    });
}
void level_domains(benchmark::State& state, bool striped) {
    on_grid(state, [&](Grid& g, ints riord, ints dptr) {
        int domains = g.n / 100;
        // Cut down to a whole number: 10000 nodes give 100 domains and 10 stripes.
        const int stripes = static_cast<int>(std::sqrt(domains));
        if (striped) ddstripe(g.n, g.ja, g.ia, stripes, stripes, 1, Array<int>{1}, domains, riord, dptr);
        else ddrdis(g.n, g.ja, g.ia, domains, riord, dptr);
    });
}
void components(benchmark::State& state) {
    on_grid(state, [](Grid& g, ints perm, ints) {
        Array<int> starts{1};
        // Blocks of 37 unknowns, the last one shorter if n is not a multiple. The list ends with n
        // + 1, so n = 100 gives 1, 38, 75, 101 and three blocks.
        for (int first = 1; first <= g.n; starts.append(first)) first = std::min(first + 37, g.n + 1);
        int blocks = static_cast<int>(starts.size()) - 1, most = g.n, error;
        // Renewed in each round, so that no call starts from the order left by the one before.
        iident(g.n, perm);
        BLCCN1(g.n, blocks, most, starts, 1, perm, g.a, g.ja, g.ia, 0, error);
    });
}
// The type is taken from isgreedy, so a routine passed here must have exactly its signature.
void independent_set(benchmark::State& state, decltype(isgreedy) method) {
    on_grid(state, [&](Grid& g, ints iord, ints riord) {
        int size;
        method(g.n, g.ja, g.ia, size, iord, riord, 1, 0);
    });
}
void postman(benchmark::State& state) {
    on_grid(state, [](Grid& g, ints, ints) {
        Graph graph = sum_graph(g.n, g.ia, g.ja);
        Array<int> cost;
        // Costs run from 1 to 101. They depend on the sum of the two ends, so an edge costs the
        // same from either side: nodes 1 and 2 give 1 + 111 % 101 = 11.
        for (int v = 1; v <= g.n; ++v)
            for (int k = graph.xadj(v); k < graph.xadj(v + 1); ++k)
                cost.append(1 + 37 * (v + graph.adjncy(k)) % 101);
        std::int64_t total;
        int start = 1;
        postmt(g.n, 0, total, graph.adjncy, cost, graph.xadj, std::numeric_limits<int>::max(), start, 0);
    });
}
BENCHMARK(scaling)->Apply(sizes);
BENCHMARK(blocking)
    ->ArgsProduct({{10000, 100000, 1000000}, {1, 2, 11, 12, 13, 14, 15, 19, 21}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(separated_blocks)->Apply(sizes);
BENCHMARK_CAPTURE(dissection, nested, dissect_to_the_end)->Apply(sizes);
BENCHMARK_CAPTURE(dissection, into_domains, dissect_into_domains)->Apply(sizes);
BENCHMARK_CAPTURE(level_domains, striped, true)->Apply(sizes);
BENCHMARK_CAPTURE(level_domains, halved, false)->Apply(sizes);
BENCHMARK(components)->Apply(sizes);
BENCHMARK_CAPTURE(independent_set, greedy, isgreedy)->Apply(sizes);
BENCHMARK_CAPTURE(independent_set, by_degree, isdeg)->Apply(sizes);
BENCHMARK_CAPTURE(independent_set, least_degree, ismindeg)->Apply(sizes);
BENCHMARK_CAPTURE(independent_set, largest_degree, ismaxdeg)->Apply(sizes);
// Sizes stop at 100000 here, a tenth of the largest grid used above.
BENCHMARK(postman)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
