// Vector kernels and sorts, against bare loops, BLAS and the standard library.
#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"

namespace torvenix {
namespace {

// Kernels are timed side by side on the same vectors: the generator starts from a fixed seed, so
// rivals of one size get equal numbers. Inputs are filled before the state loop. Results go
// through DoNotOptimize or ClobberMemory, without which the compiler could drop work that nobody
// reads. The sorts and the split change their input, so they restore it inside the timed loop and
// that copy counts in their times.
Array<double> random_values(int n) {
    std::mt19937 next(1);
    Array<double> x(n);
    // The generator gives 0 to 2^32 - 1, so the values lie in [-0.5, 0.5): 0 becomes -0.5 and
    // 2147483648 becomes 0.
    for (double& value : x) value = next() / 4294967296.0 - 0.5;
    return x;
}

void norm(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    for (auto _ : state) benchmark::DoNotOptimize(dmaxab(n, x));
}
void norm_by_bare_loop(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    for (auto _ : state) {
        const double* p = x.data();
        double sum = 0;
        // Plain squares without scaling: entries beyond about 1e154 would overflow, but these stay
        // within 0.5.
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
    Array<double> y = x;
    for (auto _ : state) {
        daxpz(n, 0.5, x, y, y);
        benchmark::ClobberMemory();
    }
}
void update_by_blas(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0));
    const Array<double> x = random_values(n);
    Array<double> y = x;
    for (auto _ : state) {
        // y is not reset between rounds; after k rounds it is about (1 + k/2) x, a linear growth
        // that stays far from overflow.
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
    // The shift leaves 31 bits, so the largest draw, 4294967295, becomes 2147483647 and still fits
    // an int.
    for (int& value : shuffled) value = static_cast<int>(next() >> 1);
    Array<int> a(n);
    for (auto _ : state) {
        // Without this copy the second round would already sort a sorted array.
        icopy1(n, shuffled, a);
        sort(n, a);
        benchmark::DoNotOptimize(a.data());
    }
    state.SetItemsProcessed(state.iterations() * n);
}
BENCHMARK_CAPTURE(sort_integers, ishsrt, ishsrt)->Arg(8)->Arg(100)->Arg(10000)->Arg(1000000);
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
        // With `constant` set all comparisons tie, which can drive a simple partition to quadratic
        // time; ix restarts as 1 to n.
        for (int i = 1; i <= n; ++i) x(i) = constant ? 1 : shuffled(i), ix(i) = i;
        dqsplt(n, x, ix, n / 2);
        benchmark::DoNotOptimize(x.data());
    }
    state.SetItemsProcessed(state.iterations() * n);
}
BENCHMARK(partial_split)->ArgNames({"n", "constant"})->ArgsProduct({{100, 100000}, {0, 1}});

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
