// Set-up of the right-looking builders on 2-D grids at a fixed tolerance: the time for an unknown stays level.
#include <benchmark/benchmark.h>

#include "bench/grids.h"
#include "kx4/ainv/right/fixed_storage.h"
#include "kx4/ainv/right/pivots_2x2.h"
#include "kx4/ainv/right/symmetric.h"
#include "kx4/ainv/right/threshold_pivoting.h"
#include "kx4/inverse/robust/right_looking.h"
#include "kx4/platform/console.h"

namespace {

using namespace torvenix;

/// The arguments of one build.
struct Build {
    // Held by reference: the grid must outlive the Build, which set_up ensures by declaring it
    // before the loop.
    const Grid& g;
    Array<int> ptr = {}, ind = {}, order = {}, piv = {};
    Array<double> val = {}, d = {};
    int columns = 0, rows = 0, size = 0, status = 1, dropping = 0, info = 0;
    // The default for the builders that do not assign their own; the two for normal equations
    // raise it to 0.3 in the argument list.
    double tolerance = 0, drop = 0.05;
    riffill fill = {};
    precsum summary = {.sdiagst = 1};

    void plain() {
        ainvsr1(0, 0, g.n, g.ia, g.ja, g.a, ptr, ind, val, columns, rows, d, tolerance, drop, 1, 0, fill, info);
    }
    void stabilized() {
        ainvsr2(0, 0, g.n, g.ia, g.ja, g.a, ptr, ind, val, columns, rows, tolerance, drop, 1, 0, fill, info);
    }
    void normal() {
        // The matrix is passed twice, with both dimensions equal to n. The assignment to drop sets
        // the member and also passes that member itself, not a temporary.
        ainrq1(0, 0, g.n, g.n, g.ia, g.ja, g.a, g.ia, g.ja, g.a, ptr, ind, val, columns, rows, d, tolerance,
               drop = 0.3, 1, 0, fill, info);
    }
    void windowed() {
        int unit;
        // The order needs its full length before the call; the arrays without a resize here are
        // handed over empty.
        order.resize(g.n);
        ainvsrp2(0, unit, g.n, g.ia, g.ja, g.a, ptr, ind, val, columns, rows, d, order, summary, tolerance, drop,
                 status, dropping, fill, 1, 4, info);
    }
    template <int chosen>
    void indefinite() {
        // A template argument cannot be passed as a variable, hence the local copy. One
        // instantiation per strategy gives set_up a member function without parameters.
        int strategy = chosen, singles, pairs;
        ainvsr3(0, 0, 0, 0, g.n, g.ia, g.ja, g.a, ptr, ind, val, order, d, piv, columns, rows, tolerance, drop, 0,
                status, 0, strategy, fill, singles, pairs, info);
    }
    void fixed() {
        // SMSS7 is handed the arrays of b next to those of the const g. Making b is part of the
        // measured time.
        Grid b = g;
        d.resize(g.n);
        // Column and row storage are each capped at 30 entries per unknown, 3 * 10^7 for the
        // largest grid.
        summary.scolcap = summary.srowcap = 30 * g.n;
        SMSS7(g.n, g.ia, g.ja, g.a, d, ptr, ind, val, b.ia, b.ja, b.a, summary, {.rdrop = drop, .rdrop2 = drop}, 0);
    }
    void robust() {
        rifsr(0, 0, g.n, g.ia, g.ja, g.a, columns, rows, ptr, ind, val, size, tolerance, drop, drop, 1, 0, fill,
              info);
    }
    void robust_normal() {
        rifsrnr(0, 0, g.n, g.n, g.ia, g.ja, g.a, g.ia, g.ja, g.a, columns, rows, ptr, ind, val, size, tolerance,
                0.3, drop = 0.3, 1, 0, fill, info);
    }
};

// Runs one member function on a new Build in each iteration, so no arrays, tolerances or fill
// counts carry over from the one before. Construction and destruction of the Build are timed with
// it.
void set_up(benchmark::State& state, void (Build::*builder)()) {
    const Grid g = grid(2, static_cast<int>(state.range(0)));
    const ScriptedConsole announcements;
    for (auto _ : state) {
        Build build{g};
        (build.*builder)();
        // Pointers are 1-based, so the last one less 1 is the number of entries: with n = 4 and
        // ptr(5) = 13 there are 12, or 3 for an unknown. Subtracting 1.0 makes the division a
        // floating-point one.
        state.counters["entries/n"] = (build.ptr(g.n + 1) - 1.0) / g.n;
        state.counters["compactions"] = build.fill.column_compactions + build.fill.row_compactions;
    }
    // Counting unknowns as items turns the time into a rate that can be compared across grid
    // sizes.
    state.SetItemsProcessed(state.iterations() * g.n);
}

void sizes(benchmark::internal::Benchmark* b) {
    b->RangeMultiplier(10)->Range(10000, 1000000)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(set_up, ainvsr1, &Build::plain)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, ainvsr2, &Build::stabilized)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, ainrq1, &Build::normal)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, ainvsrp2, &Build::windowed)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, ainvsr3_bunch_kaufman, &Build::indefinite<bunch_kaufman>)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, ainvsr3_random, &Build::indefinite<random_pivots>)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, ainvsr3_pairs, &Build::indefinite<consecutive_pairs>)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, SMSS7, &Build::fixed)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, rifsr, &Build::robust)->Apply(sizes);
BENCHMARK_CAPTURE(set_up, rifsrnr, &Build::robust_normal)->Apply(sizes);

}  // namespace

BENCHMARK_MAIN();
