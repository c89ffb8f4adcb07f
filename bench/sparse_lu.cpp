// The sparse LU beside KLU, which is left-looking as well, with partial pivoting and the same ordering for both.
// Grids as large as the limit on space allows.
#include <benchmark/benchmark.h>
#include <suitesparse/klu.h>

#include "bench/grids.h"
#include "kx4/incomplete/sparse_lu.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {
namespace {

// Factors the same reordered grid with the library's sparse LU and with KLU, and reports time and
// fill per unknown for both. The ordering is applied to the matrix before timing, so neither
// benchmark pays for it. The arguments are dimensions, unknowns and wind in tenths: 4 becomes 0.4.
Grid ordered_grid(const benchmark::State& state) {
    return in_minimum_degree_order(
        grid(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)), 0.1 * state.range(2)));
}

void sparse_lu(benchmark::State& state) {
    const Grid g = ordered_grid(state);
    int info = 0, entries = 0;
    for (auto _ : state) {
        prcobj factors;
        ludfsbld(g.n, g.n, g.ia, g.ja, g.a, factors, info);
        entries = factors.pclunu;
    }
    if (info != 0) state.SkipWithError("out of space");
    state.counters["fill"] = static_cast<double>(entries) / g.n;
}

void klu(benchmark::State& state) {
    const Grid g = ordered_grid(state);
    Array<int> column(g.n + 1), row(g.ja.size());
    Array<double> value(g.ja.size());
    // KLU reads compressed columns with 0-based indices, so the rows are transposed first and then
    // shifted by one.
    trnrec(g.n, g.n, g.ia, g.ja, g.a, column, row, value);
    for (int& c : column) --c;
    for (int& r : row) --r;
    klu_common common;
    klu_defaults(&common);
    // No block triangular form, no scaling of rows, and a tolerance of 1, which makes KLU pivot on
    // the largest entry of a column.
    common.btf = 0;
    common.scale = -1;
    common.tol = 1;
    // Null permutations stand for the identity, which keeps the order the grid already has.
    klu_symbolic* symbolic = klu_analyze_given(g.n, column.data(), row.data(), nullptr, nullptr, &common);
    double entries = 0;
    for (auto _ : state) {
        klu_numeric* numeric = klu_factor(column.data(), row.data(), value.data(), symbolic, &common);
        // KLU counts the diagonal in both L and U, so n is subtracted once.
        entries = numeric->lnz + numeric->unz - g.n;
        klu_free_numeric(&numeric, &common);
    }
    klu_free_symbolic(&symbolic, &common);
    state.counters["fill"] = entries / g.n;
}

void grids(benchmark::internal::Benchmark* b) {
    b->ArgNames({"dimensions", "unknowns", "wind/10"})->Unit(benchmark::kMillisecond);
    for (const int wind : {0, 4}) {
        for (const int unknowns : {10000, 100000, 200000}) b->Args({2, unknowns, wind});
        for (const int unknowns : {4000, 10000, 20000}) b->Args({3, unknowns, wind});
    }
}
BENCHMARK(sparse_lu)->Apply(grids);
BENCHMARK(klu)->Apply(grids);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
