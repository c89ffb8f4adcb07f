// Vector kernels and sorts against bare loops, BLAS and the standard library; rows of a matrix transposed, sorted
// and permuted.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numeric>
#include <random>

#include "bench/grids.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {
namespace {

// The generator yields whole numbers below 2^32, so the division and the shift give values from
// -0.5 up to but not including 0.5: 2^31 becomes 0. The fixed seed gives both sides of a
// comparison the same vector.
Array<double> random_values(int n) {
    std::mt19937 next(1);
    Array<double> x(n);
    for (double& value : x) value = next() / 4294967296.0 - 0.5;
    return x;
}

void norm(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    for (auto _ : state) benchmark::DoNotOptimize(dmaxab(n, x));
}
// Sums the squares without any scaling. With entries of at most 0.5 in magnitude a million squares
// add up to at most 250000, so nothing can overflow here.
void norm_by_bare_loop(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    for (auto _ : state) {
        const double* p = x.data();
        double sum = 0;
        for (int i = 0; i < n; ++i) sum += p[i] * p[i];
        benchmark::DoNotOptimize(std::sqrt(sum));
    }
}
void norm_by_blas(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    for (auto _ : state) benchmark::DoNotOptimize(dnrm2(n, x));
}
BENCHMARK(norm)->Arg(1000)->Arg(1000000);
BENCHMARK(norm_by_bare_loop)->Arg(1000)->Arg(1000000);
BENCHMARK(norm_by_blas)->Arg(1000)->Arg(1000000);

void largest_magnitude(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    for (auto _ : state) benchmark::DoNotOptimize(dmaxa(n, x));
}
BENCHMARK(largest_magnitude)->Arg(1000)->Arg(1000000);

void update(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    // Each round adds half of x, so after k rounds y is (1 + k/2) x: it grows slowly and stays far
    // from overflow.
    Array<double> y = x;
    for (auto _ : state) {
        // y is passed twice, so the update happens in place, as in daxpy.
        daxpz(n, 0.5, x, y, y);
        // Makes the compiler take the stores into y as read; otherwise it could drop work whose
        // result nobody uses.
        benchmark::ClobberMemory();
    }
}
void update_by_blas(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    Array<double> y = x;
    for (auto _ : state) {
        daxpy(n, 0.5, x, y);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(update)->Arg(1000)->Arg(1000000);
BENCHMARK(update_by_blas)->Arg(1000)->Arg(1000000);

template <class Sort>
void sort_integers(benchmark::State& state, Sort sort) {
    const int n = static_cast<int>(state.range(0));
    std::mt19937 next(1);
    Array<int> shuffled(n);
    // Dropping one of the 32 bits keeps the number within the range of a non-negative int.
    for (int& value : shuffled) value = static_cast<int>(next() >> 1);
    Array<int> a(n);
    for (auto _ : state) {
        icopy1(n, shuffled, a);
        sort(n, a);
        benchmark::DoNotOptimize(a.data());
    }
    state.SetItemsProcessed(state.iterations() * n);
}
BENCHMARK_CAPTURE(sort_integers, ishsrt, ishsrt)->Arg(8)->Arg(100)->Arg(10000)->Arg(1000000);
// The view knows its own length, so the count goes unused.
BENCHMARK_CAPTURE(sort_integers, standard, [](int, ints a) { std::sort(a.begin(), a.end()); })
    ->Arg(8)
    ->Arg(100)
    ->Arg(10000)
    ->Arg(1000000);

/// The threshold factorizations cut their candidates with it: magnitudes often come sorted or all alike.
void partial_split(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> shuffled = random_values(n);
    Array<double> x(n);
    Array<int> ix(n);
    const bool constant = state.range(1);
    for (auto _ : state) {
        // The split may reorder both arrays, so each round sets them anew, within the timed part.
        // ix(i) = i lets an index follow its value.
        for (int i = 1; i <= n; ++i) x(i) = constant ? 1 : shuffled(i), ix(i) = i;
        // Splits at the middle, at 50 for n = 100.
        dqsplt(n, x, ix, n / 2);
        benchmark::DoNotOptimize(x.data());
    }
    state.SetItemsProcessed(state.iterations() * n);
}
BENCHMARK(partial_split)->ArgNames({"n", "constant"})->ArgsProduct({{100, 100000}, {0, 1}});

/// Nanoseconds an entry, which must stay flat from 10^5 to 10^7 entries. The columns of a row come in any order;
/// the copy that each round begins with is not counted.
template <class Step>
void per_entry(benchmark::State& state, Step step) {
    // The argument counts entries, and a row has up to 5 of them: 100000 entries ask for 20000
    // unknowns. Rows at the border have fewer, so the counter at the end divides by the true
    // number. The qualified name is needed because the variable hides the function.
    Grid grid = torvenix::grid(2, static_cast<int>(state.range(0) / 5));
    std::mt19937 next(1);
    // The end of a row is its first address plus its length; addressing it through ia(i + 1) would
    // reach past the array in the last row.
    for (int i = 1; i <= grid.n; ++i)
        std::shuffle(&grid.ja(grid.ia(i)), &grid.ja(grid.ia(i)) + (grid.ia(i + 1) - grid.ia(i)), next);
    Grid work = grid;
    double fastest = 1e9;  // of the rounds: what other programs take does not count
    for (auto _ : state) {
        // Undoes what the last step did to the pattern; without it row_sorting would get sorted
        // rows from the second round on. The values are not restored.
        std::copy(grid.ia.begin(), grid.ia.end(), work.ia.begin());
        std::copy(grid.ja.begin(), grid.ja.end(), work.ja.begin());
        const auto start = std::chrono::steady_clock::now();
        step(grid, work);
        const std::chrono::duration<double> round = std::chrono::steady_clock::now() - start;
        // With UseManualTime this is the time the library reports, so every round must set it.
        state.SetIterationTime(round.count());
        fastest = std::min(fastest, round.count());
    }
    // Seconds to nanoseconds, over the entries: a fastest round of 0.5 ms on 100000 entries gives
    // 5.
    state.counters["ns_per_entry"] = fastest * 1e9 / static_cast<double>(grid.ja.size());
}

// Reads the untouched grid and writes into work, whose arrays have the right lengths because the
// matrix is square and keeps its number of entries.
void transposition(benchmark::State& state) {
    per_entry(state, [](const Grid& grid, Grid& work) {
        trnrec(grid.n, grid.n, grid.ia, grid.ja, grid.a, work.ia, work.ja, work.a);
    });
}

void row_sorting(benchmark::State& state) {
    per_entry(state, [](const Grid&, Grid& work) { srtcsr(work.n, work.ia, work.ja, work.a); });
}

void symmetric_permutation(benchmark::State& state) {
    Array<int> perm;  // the rows backwards
    per_entry(state, [&](const Grid&, Grid& work) {
        // The order of the matrix is known only inside the step, so the first round builds the
        // permutation and is timed with it; the minimum passes over that round once a faster one
        // follows.
        if (perm.empty()) {
            perm.resize(work.n);
            std::iota(perm.begin(), perm.end(), 1);
            std::reverse(perm.begin(), perm.end());
        }
        // Rows and columns get the same permutation, which keeps the diagonal on the diagonal. For
        // n = 4 it is 4, 3, 2, 1: its own inverse, so it reads the same from old to new and from
        // new to old.
        csrsperm(work.n, work.ia, work.ja, work.a, perm, perm);
    });
}

// Runs 10^5, 10^6 and 10^7 entries and takes the times from SetIterationTime.
#define ENTRIES(name) BENCHMARK(name)->RangeMultiplier(10)->Range(100'000, 10'000'000)->UseManualTime()
ENTRIES(transposition);
ENTRIES(row_sorting);
ENTRIES(symmetric_permutation);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
