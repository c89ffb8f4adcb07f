// Set-up of the right-looking factorizations and of the further members of the ILU family on plane grids. For a
// fixed "fill", the entries of the factor per unknown, the time should grow like the unknowns. By definition it
// grows like their square for the strategies of L D L^T that search all columns.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "bench/grids.h"
#include "kx4/incomplete/ic_right_looking.h"
#include "kx4/incomplete/ic_schur.h"
#include "kx4/incomplete/ic_weighted.h"
#include "kx4/incomplete/ilut_row_choice.h"
#include "kx4/incomplete/ldlt.h"
#include "kx4/incomplete/ltlt.h"
#include "kx4/incomplete/msr_ilu.h"
#include "kx4/platform/console.h"
#include "kx4/sparse/formats.h"

namespace torvenix {
namespace {

/// Memory of one round serves the next; otherwise the time to clear fresh pages hides how the work grows.
const bool pages_are_kept = mallopt(M_MMAP_MAX, 0) && mallopt(M_TRIM_THRESHOLD, -1);

// Shared by the builders here, so that their times and fills are compared at one drop tolerance.
constexpr double drop = 1e-2;

Grid square(int points) { return grid(2, points); }
/// Ten points wide: for L T L^T, which fills the band.
Grid strip(int points) {
    // Neighbours across the edge of the strip become 0 and fall to the range test, as do those
    // before the first and after the last point. Point 10 keeps columns 9, 10 and 20; point 11
    // keeps 1, 11, 12 and 21. The candidates are listed in ascending order, so the rows come out
    // sorted. The half bandwidth stays at 10 for any number of points, whereas a square of 10^6
    // points has 1000.
    Grid g{.n = points, .ja = {}, .a = {}};
    for (int i = 1; i <= points; ++i) {
        for (const int j : {i - 10, i % 10 == 1 ? 0 : i - 1, i, i % 10 == 0 ? 0 : i + 1, i + 10})
            if (j >= 1 && j <= points) g.ja.append(j), g.a.append(j == i ? 4 : -1);
        g.ia.append(static_cast<int>(g.ja.size()) + 1);
    }
    return g;
}

// Receives whatever a builder produces; the spare arrays serve those that need more than one
// factor's worth. The tolerances are members because some builders are handed them as variables. A
// new Output in each iteration starts them again at their initial values.
struct Output {
    Array<int> ptr, ind, perm, more[4];
    Array<double> val, values[4];
    icspace space;
    icfill fill;
    double tolerance = 0, drop_tolerance = drop, auxiliary = drop;
    int unused = 0;
};

void one_tolerance(const Grid& g, Output& f) {
    icvr(g.n, g.ia, g.ja, g.a, by_rows, f.ptr, f.ind, f.val, f.space, f.tolerance, drop, 0, f.fill, f.unused);
}
void two_tolerances(const Grid& g, Output& f) {
    ictir(g.n, g.ia, g.ja, g.a, by_rows, f.ptr, f.ind, f.val, f.space, f.tolerance, drop, f.auxiliary, 0, f.fill,
          f.unused);
}
void schur_complement(const Grid& g, Output& f) {
    // The second argument places the split at half of the unknowns; the extra arrays take the
    // further output of this variant.
    icvr_sc(g.n, g.n / 2, g.ia, g.ja, g.a, by_rows, f.ptr, f.ind, f.val, f.more[0], f.more[1], f.values[0], f.space,
            f.tolerance, drop, 0, f.fill, f.unused);
}
void weighted(const Grid& g, Output& f) {
    wmic(g.n, g.ia, g.ja, g.a, by_rows, f.ptr, f.ind, f.val, f.space, f.tolerance, drop, 0, f.fill, f.unused);
}
template <int pivoting>
void parlett_reid(const Grid& g, Output& f) {
    iluts(g.n, g.ia, g.ja, g.a, by_rows, f.ptr, f.ind, f.val, f.perm, f.values[0], f.values[1], f.values[2],
          f.values[3], f.more[0], f.space, f.tolerance, f.drop_tolerance, 0, 0.5, pivoting, f.fill, f.unused);
}
template <int code>
void ldlt(const Grid& g, Output& f) {
    // The template parameter is a constant, so it is copied into a variable that can be passed
    // where icbkvr takes its strategy.
    int strategy = code, length = 0, restart;
    f.perm.resize(g.n);
    icbkvr(0, -1, g.n, g.ia, g.ja, g.a, by_rows, f.ptr, f.ind, f.val, f.values[0], f.perm, f.more[0], f.space,
           f.tolerance, f.drop_tolerance, drop, 0, f.fill, strategy, 0.5, f.unused, length, 0, 0, restart);
}

/// The rows are proposed from the middle on, so that every position has to search.
void row_choice(const Grid& g, Output& f) {
    int lsize = 5, space, size_l, size_u;
    // Yields a permutation of 1 to n: for n = 10 it is 6, 7, 8, 9, 10, 1, 2, 3, 4, 5.
    for (int i = 0; i < g.n; ++i) f.perm.append((i + g.n / 2) % g.n + 1);
    ilutr(g.n, g.n, g.ia, g.ja, g.a, g.ia, g.ja, f.ptr, f.more[0], f.ind, f.val, space, f.perm, 1e-16, f.unused,
          drop, lsize, 0, f.fill.size, size_l, size_u, f.unused);
}
// Gives the MSR builders a fixed capacity of 30 entries per unknown in four arrays, and passes
// that capacity on as iwk. For 10^6 unknowns this is 3 * 10^7, well inside an int; the product
// would overflow from about 7.2 * 10^7 unknowns.
template <class Factor>
void in_msr_layout(const Grid& g, Output& f, Factor factor) {
    const int iwk = 30 * g.n;
    f.val.resize(iwk);
    for (Array<int>* array : {&f.ind, &f.ptr, &f.perm}) array->resize(iwk);
    factor(iwk);
    // Despite its name, unused carries the builder's status here. On zero the row pointer at n +
    // 1, which marks the end of the last row, serves as the size; otherwise the fill is reported
    // as 0.
    f.fill.size = f.unused == 0 ? f.ind(g.n + 1) : 0;
}
void msr_threshold(const Grid& g, Output& f) {
    // ilutpm gets a local, non-const object, since g is const and remains the input of later
    // iterations.
    Array<int> ja = g.ja;
    in_msr_layout(g, f, [&](int iwk) {
        ilutpm(g.n, g.a, ja, g.ia, 8, drop, 0.5, 0, f.val, f.ind, f.ptr, iwk, f.perm, f.unused);
    });
}
void msr_drop_sum(const Grid& g, Output& f) {
    in_msr_layout(g, f,
                  [&](int iwk) { iludm(g.n, g.a, g.ja, g.ia, 0.9, drop, f.val, f.ind, f.ptr, iwk, f.unused); });
}
void msr_levels(const Grid& g, Output& f) {
    in_msr_layout(g, f,
                  [&](int iwk) { ilukm(g.n, g.a, g.ja, g.ia, 2, f.val, f.ind, f.ptr, f.perm, iwk, f.unused); });
}

// The grid is made once, untimed. The Output is created and destroyed inside the loop, so
// allocation and release count towards the set-up time. The counter is overwritten in each
// iteration and reports the last one.
void build(benchmark::State& state, Grid (*make)(int), void (*factor)(const Grid&, Output&)) {
    const Grid g = make(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        ScriptedConsole keeps_the_screen_clean;
        Output f;
        factor(g, f);
        state.counters["fill"] = static_cast<double>(f.fill.size) / g.n;
    }
}

void large(benchmark::internal::Benchmark* b) {
    b->RangeMultiplier(10)->Range(10'000, 1'000'000)->Unit(benchmark::kMillisecond);
}
// With quadratic growth, ten times the unknowns cost a hundred times the work, so going on to 10^6
// would take 10^4 times as long as the larger size here.
void small(benchmark::internal::Benchmark* b) { b->Arg(1000)->Arg(10'000)->Unit(benchmark::kMillisecond); }

BENCHMARK_CAPTURE(build, one_tolerance, square, one_tolerance)->Apply(large);
BENCHMARK_CAPTURE(build, two_tolerances, square, two_tolerances)->Apply(large);
BENCHMARK_CAPTURE(build, schur_complement, square, schur_complement)->Apply(large);
BENCHMARK_CAPTURE(build, weighted, square, weighted)->Apply(large);
BENCHMARK_CAPTURE(build, parlett_reid, strip, parlett_reid<ltlt_largest_entry>)->Apply(large);
BENCHMARK_CAPTURE(build, bunch_kaufman, square, ldlt<ldlt_bunch_kaufman>)->Apply(large);
BENCHMARK_CAPTURE(build, rook, square, ldlt<ldlt_rook>)->Apply(large);
BENCHMARK_CAPTURE(build, dominant_first, square, ldlt<ldlt_dominant_first>)->Apply(small);
BENCHMARK_CAPTURE(build, row_choice, square, row_choice)->Apply(large);
BENCHMARK_CAPTURE(build, msr_threshold, square, msr_threshold)->Apply(large);
BENCHMARK_CAPTURE(build, msr_drop_sum, square, msr_drop_sum)->Apply(large);
BENCHMARK_CAPTURE(build, msr_levels, square, msr_levels)->Apply(large);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
