// An incomplete elimination of a grid matrix in dynamic storage, beside the same updates on columns whose pattern
// is known beforehand: what lists that grow, shrink and move cost.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "bench/grids.h"
#include "kx4/sparse/dynamic_lists.h"
#include "kx4/sparse/dynamic_update.h"

namespace {

using namespace torvenix;

/// The pivot vectors of all steps, one after another; step k has those of first(k) .. first(k + 1) - 1. The updated
/// columns are the same indices, for the matrix is symmetric.
struct Steps {
    int n = 0;
    Array<int> first, index;
    Array<double> scaled, value;
};

dsfactor grid_matrix(int side) {
    const Grid g = grid(2, side * side);
    dsfactor f;
    cs2ds2(g.n, g.ia, g.ja, g.a, f, 5);
    return f;
}

void eliminate(dsfactor& f, const Steps& steps, int k, double tol, reals w) {
    const int first = steps.first(k), count = steps.first(k + 1) - first;
    const cints index = steps.index.part(first, count);
    dsupd7(f, {.prt = 0,
               .n = steps.n,
               .m = k,
               .k = k,
               .pind = index,
               .pval = steps.scaled.part(first, count),
               .pn = count,
               .jlist = index,
               .mult = steps.value.part(first, count),
               .nj = count,
               .tol = tol,
               .w = w});
}

/// Runs the elimination once to find the pivot vectors.
Steps record(int side, double tol) {
    dsfactor f = grid_matrix(side);
    Steps s;
    s.n = side * side;
    s.first.append(1);
    Array<double> w(s.n, 0.0);
    for (int k = 1; k <= s.n; ++k) {
        const int start = f.columns.start(k), end = start + f.columns.len(k);
        double pivot = 0;
        for (int p = start; p < end; ++p)
            if (f.columns.ind(p) == k) pivot = f.columns.val(p);
        for (int p = start; p < end; ++p)
            if (f.columns.ind(p) > k) {
                s.index.append(f.columns.ind(p));
                s.value.append(f.columns.val(p));
                s.scaled.append(f.columns.val(p) / pivot);
            }
        s.first.append(static_cast<int>(s.index.size()) + 1);
        if (k < s.n) eliminate(f, s, k, tol, w);
    }
    return s;
}

/// `to` becomes `from` in the memory that it has: page faults are no part of what is measured.
void restore(dspool& to, const dspool& from) {
    const auto copy = [](auto& a, const auto& b) {
        a.resize(b.size());
        std::copy(b.begin(), b.end(), a.begin());
    };
    copy(to.start, from.start);
    copy(to.len, from.len);
    copy(to.ind, from.ind);
    copy(to.val, from.val);
    to.size = from.size;
    to.hwm = from.hwm;
}

void dynamic(benchmark::State& state) {
    const int side = static_cast<int>(state.range(0));
    const double tol = 1. / static_cast<double>(state.range(1));
    const Steps steps = record(side, tol);
    Array<double> w(steps.n, 0.0);
    const dsfactor fresh = grid_matrix(side);
    dsfactor f = fresh;
    for (int k = 1; k < steps.n; ++k) eliminate(f, steps, k, tol, w);
    state.counters["compactions"] = f.columns.compactions + f.rows.compactions;
    state.counters["entries"] = f.entries;
    for (auto _ : state) {
        state.PauseTiming();
        restore(f.columns, fresh.columns);
        restore(f.rows, fresh.rows);
        f.spare = fresh.spare;
        state.ResumeTiming();
        for (int k = 1; k < steps.n; ++k) eliminate(f, steps, k, tol, w);
    }
}

void known_pattern(benchmark::State& state) {
    const int side = static_cast<int>(state.range(0));
    const double tol = 1. / static_cast<double>(state.range(1));
    const Steps steps = record(side, tol);
    dsfactor f = grid_matrix(side);
    Array<double> w(steps.n, 0.0);
    for (int k = 1; k < steps.n; ++k) eliminate(f, steps, k, tol, w);
    Array<int> ia(steps.n + 1), ja(f.entries);
    Array<double> a(f.entries);
    ds2csr2(steps.n, f.columns.start, f.columns.len, f.columns.ind, f.columns.val, ia, ja, a);
    for (auto _ : state)
        for (int k = 1; k < steps.n; ++k)
            for (int t = steps.first(k); t < steps.first(k + 1); ++t) {
                const int j = steps.index(t);
                for (int e = steps.first(k); e < steps.first(k + 1); ++e)
                    w(steps.index(e)) = -steps.value(t) * steps.scaled(e);
                for (int p = ia(j); p < ia(j + 1); ++p) a(p) += w(ja(p));
                for (int e = steps.first(k); e < steps.first(k + 1); ++e) w(steps.index(e)) = 0;
            }
    benchmark::DoNotOptimize(a.data());
}

BENCHMARK(dynamic)->Args({316, 10})->Args({316, 100})->Args({316, 1000})->Unit(benchmark::kMillisecond);
BENCHMARK(known_pattern)->Args({316, 10})->Args({316, 100})->Args({316, 1000})->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
