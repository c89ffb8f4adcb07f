// Set-up of the left-looking approximate inverses on square grids at a fixed tolerance: the time per unknown must
// not grow with the grid.
#include <benchmark/benchmark.h>

#include "bench/grids.h"
#include "kx4/ainv/left/biconjugation.h"
#include "kx4/ainv/left/dynamic_pivoting.h"
#include "kx4/ainv/left/given_pattern.h"
#include "kx4/ainv/left/look_ahead.h"
#include "kx4/ainv/left/symmetric.h"
#include "kx4/ainv/left/two_pass.h"
#include "kx4/inverse/robust/left_looking.h"
#include "kx4/preconditioner/forms.h"

namespace {

using namespace torvenix;

constexpr double drop = 0.1, tolerance = 1e-12;

// size has no default and comes first, so Result{20 * g.n} sets it alone and leaves the arrays
// empty.
struct Result {
    int size;
    Array<int> ptr = {}, ind = {};
    Array<double> val = {}, dinv = {};
    int modifications = 0, entries = 0, info = 0;
};

// Serves the routines whose argument lists differ only just before info: special supplies those
// extra integers, and with none given it leaves nothing behind.
template <auto routine, int... special>
void common_form(const Grid& g, Result& r) {
    routine(0, 0, g.n, g.ia, g.ja, g.a, r.ptr, r.ind, r.val, r.size, r.dinv, tolerance, drop, r.modifications, 1, 0,
            r.entries, special..., r.info);
}

void limited(const Grid& g, Result& r) {
    double floor;
    AINVSLT1(0, 0, 0, g.n, g.ia, g.ja, g.a, r.ptr, r.ind, r.val, r.size, 0, floor, drop, 5, r.modifications,
             r.entries, r.info);
}

/// The first index is put off in every step.
void pivoting(const Grid& g, Result& r) {
    // Copies, because the grid is const and serves every round; they are timed with the routine.
    Array<int> lists = g.ja;
    Array<double> a = g.a;
    // The first stored value, counted from 1. Only the copy is changed.
    a(1) = 0;
    AINVSLP1(0, 0, g.n, g.ia, g.ja, a, r.ptr, r.ind, r.val, r.size, r.dinv, g.ia, lists, tolerance, drop,
             r.modifications, 1, 0, r.entries, r.info);
}

void robust(const Grid& g, Result& r) {
    // The two factors have separate limits, both starting at the same size. Only r.entries reaches
    // the counter; the count in entries_z is not reported.
    int zsize = r.size, entries_z;
    rifsl3(0, 0, g.n, g.ia, g.ja, g.a, zsize, r.ptr, r.ind, r.val, r.size, r.dinv, tolerance, drop, drop,
           r.modifications, 1, 0, entries_z, r.entries, r.info);
}

void two_pass(const Grid& g, Result& r) {
    // Here the arrays are given their full length beforehand, so allocating and clearing them is
    // timed as well.
    Array<int> zptr(g.n + 1), zind(r.size), wptr(g.n + 1), wind(r.size);
    Array<double> zval(r.size), wval(r.size), d(g.n);
    precsum summary;
    // summary carries options into the routine and brings the counts back, so these must be set
    // before the call.
    summary.sdiagst = pivots_in_columns;
    summary.supdate = drop_during_update;
    aibcnl1(g.n, g.ia, g.ja, g.a, zptr, zind, zval, r.size, d, summary, {.rdrop = drop, .rdrop2 = drop}, g.ia, g.ja,
            g.a, wptr, wind, wval, r.size, 0);
    // The entries of both factors together.
    r.entries = summary.sszz + summary.sszw;
}

// Takes a plain function pointer, which the instances of common_form convert to as well.
void set_up(benchmark::State& state, void (*build)(const Grid&, Result&)) {
    const Grid g = grid(2, static_cast<int>(state.range(0)));
    for (auto _ : state) {
        // Made anew each round, so no routine finds arrays filled by the last one. The limit is 20
        // entries per unknown, 200000 for 10000 unknowns.
        Result result{20 * g.n};
        build(g, result);
        state.counters["entries/n"] = static_cast<double>(result.entries) / g.n;
    }
    // Makes the report show unknowns per second, which stays level when the time per unknown does.
    state.SetItemsProcessed(state.iterations() * g.n);
}

void grids(benchmark::internal::Benchmark* b) {
    b->RangeMultiplier(10)->Range(10'000, 1'000'000)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(set_up, AINVSLT1, limited)->Apply(grids);
BENCHMARK_CAPTURE(set_up, AINVSL3, common_form<AINVSL3>)->Apply(grids);
// The comma inside the angle brackets splits the macro's arguments, but the macro takes a variable
// number and puts them together again.
BENCHMARK_CAPTURE(set_up, AINVSL4, common_form<AINVSL4, stabilize_pivots>)->Apply(grids);
BENCHMARK_CAPTURE(set_up, AINVSLI1, common_form<AINVSLI1, bidiagonal_start>)->Apply(grids);
BENCHMARK_CAPTURE(set_up, AINVSLI2, common_form<AINVSLI2>)->Apply(grids);
BENCHMARK_CAPTURE(set_up, AINVSLA1, common_form<AINVSLA1>)->Apply(grids);
BENCHMARK_CAPTURE(set_up, AINVSLP1, pivoting)->Apply(grids);
BENCHMARK_CAPTURE(set_up, rifsl3, robust)->Apply(grids);
BENCHMARK_CAPTURE(set_up, aibcnl1, two_pass)->Apply(grids);

}  // namespace

BENCHMARK_MAIN();
