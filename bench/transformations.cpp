// What the program for experiments does to a matrix before the solve: the time for an entry must not grow with it.
#include "kx4/files/transformations.h"

#include <benchmark/benchmark.h>

#include "bench/grids.h"
#include "kx4/files/corrections.h"
#include "kx4/files/right_hand_sides.h"

namespace torvenix {
namespace {

/// Times step(matrix, order) on fresh copies of a grid; lines start at (1, 3), where a grid has no entries.
template <class Step>
void on_a_grid(benchmark::State& state, Step step) {
    const Grid g = grid(2, static_cast<int>(state.range(1)), 0.5);
    matrec matrix;
    matrix.mncol = g.n;
    ordpar order;
    order.i = 1, order.j = 3, order.sigma = 0.5, order.pattern_drop = 0.8, order.extra_colours = 2;
    for (auto _ : state) {
        state.PauseTiming();
        matrix.mstfmt = by_rows;
        matrix.mrowp = g.ia, matrix.mcoli = g.ja, matrix.mvals = g.a;
        state.ResumeTiming();
        step(static_cast<int>(state.range(0)), matrix, order);
    }
    state.SetItemsProcessed(state.iterations() * g.ja.size());
}

void transformation(benchmark::State& state) {
    on_a_grid(state,
              [](int type, matrec& matrix, ordpar& order) { mltsf(type, matrix.mncol, matrix, order, matrix); });
}
BENCHMARK(transformation)->ArgsProduct({{normal_matrix, filled_line, mirrored_line}, {10000, 1000000}});

void correction(benchmark::State& state) {
    on_a_grid(state, [](int type, matrec& a, ordpar& order) {
        matrec m, second;
        updrec update;
        updsel selection;
        order.cortype = type;
        mptsf(a.mncol, a.mrowp, a.mcoli, a.mvals, m.mrowp, m.mcoli, m.mvals, m.mstfmt, a, order, second, update,
              selection);
    });
}
BENCHMARK(correction)->ArgsProduct({{20, 22, 23, 80, 346}, {10000, 1000000}});

void right_hand_side(benchmark::State& state) {
    on_a_grid(state, [](int type, matrec& a, ordpar&) {
        const int n = a.mncol;
        Array<double> b(n), x(n);
        int known;
        irhs2(n, n, 0, 1, type, text_form, 0, a.mrowp, a.mcoli, a.mvals, b, known, x, a.mstfmt);
        benchmark::DoNotOptimize(b.data());
    });
}
BENCHMARK(right_hand_side)->ArgsProduct({{rhs_of_random}, {10000, 1000000}});

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
