// Transposition, row sorting and the symmetric permutation: nanoseconds an entry must stay flat from 10^5 to 10^7
// entries. The copy of the arrays that each round begins with is not counted.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <numeric>
#include <random>

#include "kx4/sparse/rows.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {
namespace {

/// 5-point differences on a square grid with about `entries` entries, rows in a shuffled order of their columns.
struct Grid {
    int n = 0;
    Array<int> ia{1}, ja;
    Array<double> a;
    explicit Grid(std::int64_t entries) {
        const int k = static_cast<int>(std::sqrt(entries / 5.0));
        n = k * k;
        std::mt19937 next(1);
        for (int i = 1; i <= n; ++i) {
            const int start = static_cast<int>(ja.size()) + 1;
            for (const int j : {i - k, i - 1, i, i + 1, i + k})
                if (j >= 1 && j <= n) ja.append(j);
            std::shuffle(ja.begin() + start - 1, ja.end(), next);
            ia.append(static_cast<int>(ja.size()) + 1);
        }
        a = Array<double>(ja.size(), 1.5);
    }
};

template <class Step>
void per_entry(benchmark::State& state, Step step) {
    const Grid grid(state.range(0));
    Grid work = grid;
    double fastest = 1e9;  // of the rounds: what other programs take does not count
    for (auto _ : state) {
        std::copy(grid.ia.begin(), grid.ia.end(), work.ia.begin());
        std::copy(grid.ja.begin(), grid.ja.end(), work.ja.begin());
        const auto start = std::chrono::steady_clock::now();
        step(grid, work);
        const std::chrono::duration<double> round = std::chrono::steady_clock::now() - start;
        state.SetIterationTime(round.count());
        fastest = std::min(fastest, round.count());
    }
    state.counters["ns_per_entry"] = fastest * 1e9 / static_cast<double>(grid.ja.size());
}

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
        if (perm.empty()) {
            perm.resize(work.n);
            std::iota(perm.begin(), perm.end(), 1);
            std::reverse(perm.begin(), perm.end());
        }
        csrsperm(work.n, work.ia, work.ja, work.a, perm, perm);
    });
}

#define SIZES(name) BENCHMARK(name)->RangeMultiplier(10)->Range(100'000, 10'000'000)->UseManualTime()
SIZES(transposition);
SIZES(row_sorting);
SIZES(symmetric_permutation);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
