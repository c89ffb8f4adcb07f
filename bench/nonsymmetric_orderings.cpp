// Nonsymmetric orderings of a square grid with random values, whose rows come as they are numbered or in random
// order.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "bench/grids.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/nonsymmetric_ordering.h"
#include "kx4/sparse/rows.h"

namespace torvenix {
namespace {

// Times ordn1 on a plane grid whose values come from a fixed seed, with the rows as numbered or
// shuffled. The row order is built in rows, applied to the matrix once by csrrperm before timing,
// and the same array is then handed to ordn1. Matrix and arrays are shared by the rounds; the code
// is set again for each call.
void ordering(benchmark::State& state, bool shuffled) {
    const int code = static_cast<int>(state.range(0));
    Grid g = grid(2, static_cast<int>(state.range(1)));
    std::mt19937 next(1);
    for (double& value : g.a) value = next() / 4294967296.0 - 0.5;
    Array<int> rows(g.n + 1);
    iident(g.n, rows);
    if (shuffled) {
        // Leaves out the last of the n + 1 places, which belongs to no row.
        std::shuffle(rows.begin(), rows.begin() + g.n, next);
        csrrperm(g.n, g.ia, g.ja, g.a, rows);
    }
    Array<double> column_logarithms(g.n), row_logarithms(g.n);
    for (auto _ : state) {
        int asked = code;
        ordn1(0, -1, g.n, g.n, g.ia, g.ja, g.a, 11, rows, asked, 0, column_logarithms, row_logarithms, 0);
    }
}
BENCHMARK_CAPTURE(ordering, numbered, false)
    ->ArgsProduct({{1, 32, 33, 34, 35}, {10000, 100000, 1000000}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ordering, shuffled, true)
    ->ArgsProduct({{1, 32, 33, 34, 35}, {10000, 100000}})
    ->Args({35, 1000000})
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
