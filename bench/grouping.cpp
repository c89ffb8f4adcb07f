// Column grouping, inverse triangles, bordering and the symmetric factorized inverse on square grids: all linear.
#include <benchmark/benchmark.h>

#include "bench/grids.h"
#include "kx4/ainv/bordering.h"
#include "kx4/ainv/inverse_triangles.h"
#include "kx4/inverse/factorized_symmetric.h"
#include "kx4/matching/column_groups.h"
#include "kx4/matching/grouped_products.h"
#include "kx4/platform/console.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/transpose.h"

namespace {

using namespace torvenix;

// Supplies the square Poisson grid on which all benchmarks here run. Each of them prepares its
// matrices, triangles and work space before the loop and times only the library calls, on storage
// that is reused from round to round. Room ties the arrays of a factor to the parameter arrays
// that describe them, so a builder learns the limits of the storage it fills.
Grid square(const benchmark::State& state) { return grid(2, static_cast<int>(state.range(0))); }

/// Room for a factor, and parameter arrays that tell of it.
struct Room {
    static constexpr int lfil = 5;
    Array<int> ptr, ind, ipar = Array<int>(320, 0);
    Array<double> val, rpar = Array<double>(50, 0.0);

    // Space for ten entries in each row and one more; val takes its length from ind, which is
    // declared before it.
    explicit Room(int n) : ptr(n + 1), ind(2 * lfil * n + 1), val(ind.size()) {
        ipar(element::lfil) = lfil;
        ipar(element::largest_level) = 1;
        // Each of the three limits is the true length of ind and val, whichever of them a builder
        // reads.
        for (const int space : {element::triangle_space, element::lower_space, element::upper_space})
            ipar(space) = static_cast<int>(ind.size());
        rpar(real_element::triangle_drop) = rpar(real_element::drop_tolerance) = 0.05;
    }
};

void group_and_rebuild(benchmark::State& state, bool best) {
    // b starts as a copy because mf1_s is given its pattern; the values are what the call computes
    // from the groups.
    Grid g = square(state), b = g;
    Array<int> group(g.n);
    int groups = 0, zero;
    for (auto _ : state) {
        // The matrix serves as its own pattern, so its pointers and columns are passed twice.
        // mfcount also sees the values, whereas cpr groups by pattern alone.
        if (best) mfcount(g.n, g.ia, g.ja, g.a, g.ia, g.ja, groups, group, zero, 0);
        else cpr(g.n, g.ia, g.ja, g.ia, g.ja, groups, group);
        mf1_s(g.n, g.ia, g.ja, g.a, b.ia, b.ja, b.a, groups, group);
    }
    state.counters["groups"] = groups;
}

void invert_triangle(benchmark::State& state, bool by_levels) {
    Grid l = square(state);
    getup1(l.n, l.ia, l.ja, l.a);
    // Columns ascend in each row, so in the upper triangle the diagonal comes first. It is
    // replaced by its reciprocal, 0.25 for the 4 of the Poisson matrix.
    for (int j = 1; j <= l.n; ++j) l.a(l.ia(j)) = 1 / l.a(l.ia(j));
    Room x(l.n);
    for (auto _ : state) {
        ScriptedConsole quiet;
        // The variant by levels gets only the integer parameters; the one by value also gets the
        // drop tolerances in rpar.
        if (by_levels) invltr3(l.n, l.ia, l.ja, l.a, x.ptr, x.ind, x.val, x.ipar);
        else invltr2(l.n, l.ia, l.ja, l.a, x.ptr, x.ind, x.val, x.ipar, x.rpar);
    }
}

void bordering(benchmark::State& state) {
    const Grid g = square(state);
    Grid u = g, l = g;
    getup1(u.n, u.ia, u.ja, u.a);
    // The transpose of the upper triangle is the lower one by rows. l began as a copy of the whole
    // matrix, so its arrays are long enough: 49600 places for 29800 entries on a grid of 100 *
    // 100.
    trnrec(u.n, u.n, u.ia, u.ja, u.a, l.ia, l.ja, l.a);
    Room w(g.n), z(g.n);
    Array<double> d(g.n);
    for (auto _ : state) {
        ScriptedConsole quiet;
        // Only the parameters of w are passed. They hold for z as well, because both were made for
        // the same n.
        invilu1(g.n, l.ia, g.ia, g.ja, g.a, l.ia, l.ja, l.a, w.ptr, w.ind, w.val, z.ptr, z.ind, z.val, d, w.ipar,
                w.rpar);
    }
}

void factorized_inverse(benchmark::State& state, int pattern) {
    Grid g = square(state), factor;
    // The factor's arrays begin empty in the first round and hold the previous result in later
    // ones.
    int code = 11, size, longest, entries, info;
    for (auto _ : state)
        fsais1(g.n, g.ia, g.ja, g.a, code, factor.ia, factor.ja, factor.a, size, longest, pattern, 0, entries,
               info);
}

void sizes(benchmark::internal::Benchmark* b) {
    b->RangeMultiplier(10)->Range(10'000, 1'000'000)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(group_and_rebuild, mfcount, true)->Apply(sizes);
BENCHMARK_CAPTURE(group_and_rebuild, cpr, false)->Apply(sizes);
BENCHMARK_CAPTURE(invert_triangle, by_value, false)->Apply(sizes);
BENCHMARK_CAPTURE(invert_triangle, by_levels, true)->Apply(sizes);
BENCHMARK(bordering)->Apply(sizes);
BENCHMARK_CAPTURE(factorized_inverse, of_matrix, 0)->Apply(sizes);
BENCHMARK_CAPTURE(factorized_inverse, of_square, 1)->Apply(sizes);

}  // namespace

BENCHMARK_MAIN();
