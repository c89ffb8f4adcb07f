// Set-up of the incomplete Cholesky factorizations by rows and by blocks, and of the support tree, on plane Poisson
// grids. For a fixed "fill", the values of the factor per unknown, the time should grow like the unknowns. By
// definition it does not for bordering: n times the bandwidth, and n^2 when stabilized.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <random>

#include "bench/grids.h"
#include "kx4/common/vectors.h"
#include "kx4/incomplete/block_ic0.h"
#include "kx4/incomplete/block_ict.h"
#include "kx4/incomplete/ic0.h"
#include "kx4/incomplete/ic_bordering.h"
#include "kx4/incomplete/ic_by_value.h"
#include "kx4/incomplete/ic_compensated.h"
#include "kx4/incomplete/ic_two_level.h"
#include "kx4/incomplete/support_tree.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/formats.h"

namespace torvenix {
namespace {

/// Memory of one round serves the next; otherwise the time to clear fresh pages hides how the work grows.
const bool pages_are_kept = mallopt(M_MMAP_MAX, 0) && mallopt(M_TRIM_THRESHOLD, -1);

// drop is the threshold of most builders here; stabilized_bordering has its own, 0.05.
constexpr double drop = 1e-2, tolerance = 1e-16;
// 2^30, a limit out of reach for these grids that still fits an int.
constexpr int ample = 1 << 30;

struct Factor {
    Array<int> ptr, ind, pos;
    Array<double> val;
    // A new Factor is made for every round, so these defaults are the limits that each call starts
    // from.
    int space = ample, error_space = 0, size = 0, other = 0;  // other: the counts that nobody looks at
    // The second threshold of the two-level methods, a tenth of the first.
    double second = 1e-3;
};

Grid whole(int points) { return grid(2, points); }
// The same grid without the entries below the diagonal.
Grid upper(int points) {
    Grid g = whole(points);
    getup1(g.n, g.ia, g.ja, g.a);
    return g;
}
/// Uncoupled 3 x 3 grids in a random order: short solves that reach far back.
Grid scattered(int points) {
    const Grid cell = grid(2, 9);
    Grid g;
    // Whole cells are added until there are enough: 10000 points take 1112 cells, or 10008
    // unknowns. g.n grows only after a cell is complete, so within the cell it is the offset of
    // its columns.
    for (; g.n < points; g.n += cell.n)
        for (int i = 1; i <= cell.n; ++i) {
            for (int k = cell.ia(i); k < cell.ia(i + 1); ++k) g.ja.append(g.n + cell.ja(k)), g.a.append(cell.a(k));
            g.ia.append(static_cast<int>(g.ja.size()) + 1);
        }
    Array<int> perm(g.n), inverse(g.n);
    iident(g.n, perm);
    // The fixed seed gives the same order in every run, so timings can be compared.
    std::ranges::shuffle(perm, std::mt19937(1));
    invprm(g.n, perm, inverse);
    csrsperm(g.n, g.ia, g.ja, g.a, perm, inverse);
    // Renumbering leaves the columns of a row out of order; this sorts them again.
    srtcsr(g.n, g.ia, g.ja, g.a);
    return g;
}

/// Three coupled unknowns at each point.
struct BlockGrid : Grid {
    // The number of block rows, to which ia and ja refer, while the inherited n counts single
    // unknowns and is three times as large.
    int nb;
    Array<int> bpos, bs;
};
BlockGrid blocks(int unknowns) {
    const Grid points = upper(unknowns / 3);
    // 10000 unknowns give 3333 points, rounded to 58 * 58 = 3364, and so n = 10092.
    BlockGrid g{{3 * points.n, points.ia, points.ja, {}}, points.n, {}, Array<int>(points.n, 3)};
    for (int k = 1; k < points.ia(points.n + 1); ++k) {
        g.bpos.append(static_cast<int>(g.a.size()) + 1);
        // Places 0, 4 and 8 are the diagonal of the block. An entry 4 becomes a block with 4 on
        // the diagonal and 0.8 beside it, which is positive definite. The blocks start at 1, 10,
        // 19 and so on.
        for (int e = 0; e < 9; ++e) g.a.append(points.a(k) * (e % 4 == 0 ? 1 : 0.2));
    }
    return g;
}

void by_value(Grid& g, Factor& f) {
    icvl(g.n, g.ia, g.ja, g.a, f.ptr, f.ind, f.val, f.space, tolerance, 0, f.other, drop, 0, f.size, f.other,
         f.other);
}
void two_levels(Grid& g, Factor& f) {
    ICTIL(g.n, g.ia, g.ja, g.a, f.ptr, f.ind, f.val, f.space, f.error_space, tolerance, f.other, drop, f.second, 0,
          f.size, f.other, f.other, f.other, f.other);
}
// Takes the arguments of two_levels but for the zero before the size.
void two_levels_compensated(Grid& g, Factor& f) {
    ICTKL(g.n, g.ia, g.ja, g.a, f.ptr, f.ind, f.val, f.space, f.error_space, tolerance, f.other, drop, f.second,
          f.size, f.other, f.other, f.other, f.other);
}
void compensated(Grid& g, Factor& f) {
    ICAJ(g.n, g.ia, g.ja, g.a, f.ptr, f.ind, f.val, f.space, tolerance, f.other, drop, f.size, f.other, f.other);
}
void without_fill(Grid& g, Factor& f) {
    ic0r(g.n, g.ia, g.ja, g.a, f.ptr, f.ind, f.val, f.space, tolerance, 0, f.other, f.size, f.other);
}
void bordering(Grid& g, Factor& f) {
    ICBL(g.n, g.ia, g.ja, g.a, f.ptr, f.ind, f.val, f.space, tolerance, f.other, drop, 0, f.size, 0, f.other,
         f.other);
}
void stabilized_bordering(Grid& g, Factor& f) {
    SICBL(g.n, g.ia, g.ja, g.a, f.ptr, f.ind, f.val, f.space, tolerance, f.other, 0.05, 0, f.size, f.other,
          f.other);
}
void support_tree(Grid& g, Factor& f) {
    // Set again on each call, since both are passed as variables and not as constants.
    int parts = 500, format = by_rows;
    vaidya(g.n, g.ia, g.ja, g.a, f.ptr, f.ind, f.val, f.space, parts, f.pos, format, f.other, 0,
           basis_by_minimum_degree, tolerance, f.other, f.size, f.other);
}
void block_ic0(BlockGrid& g, Factor& f) {
    IC0RVC(g.nb, g.ia, g.ja, g.bpos, g.bs, g.a, f.ptr, f.ind, f.val, tolerance, f.other, f.other, f.size, f.second);
}
void block_ict(BlockGrid& g, Factor& f) {
    ICTVC(g.nb, g.ia, g.ja, g.bpos, g.bs, g.a, f.ptr, f.ind, f.pos, f.val, tolerance, f.other, drop, 3, 0, 0,
          f.other, f.size);
}
void block_compensated(BlockGrid& g, Factor& f) {
    ICAJVC(g.nb, g.ia, g.ja, g.bpos, g.bs, g.a, f.ptr, f.ind, f.pos, f.val, tolerance, f.other, drop, ample, ample,
           0, f.other, f.size);
}

template <class Matrix>
void build(benchmark::State& state, Matrix (*make)(int), void (*factor)(Matrix&, Factor&)) {
    // The matrix is made once, so every round factors the same object; the factor is new each
    // time.
    Matrix g = make(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        Factor f;
        factor(g, f);
        state.counters["fill"] = static_cast<double>(f.size) / g.n;
    }
}

template <int smallest, int largest>
void sizes(benchmark::internal::Benchmark* b) {
    b->RangeMultiplier(10)->Range(smallest, largest)->Unit(benchmark::kMillisecond);
}
// Apply wants a function without further arguments, so the range is part of the type. Ten times
// the unknowns cost about 32 times as much in bordering, where the bandwidth is the side of the
// grid, and 100 times when stabilized; hence the shorter ranges.
constexpr auto large = sizes<10'000, 1'000'000>, medium = sizes<1000, 100'000>, small = sizes<1000, 10'000>;

BENCHMARK_CAPTURE(build, by_value, upper, by_value)->Apply(large);
BENCHMARK_CAPTURE(build, two_levels, upper, two_levels)->Apply(large);
BENCHMARK_CAPTURE(build, two_levels_compensated, upper, two_levels_compensated)->Apply(large);
BENCHMARK_CAPTURE(build, compensated, upper, compensated)->Apply(large);
BENCHMARK_CAPTURE(build, without_fill, upper, without_fill)->Apply(large);
BENCHMARK_CAPTURE(build, bordering, whole, bordering)->Apply(medium);
// Here bordering can run up to a million: an unknown is coupled only within its own cell of nine,
// however far apart the order puts them.
BENCHMARK_CAPTURE(build, bordering_scattered, scattered, bordering)->Apply(large);
BENCHMARK_CAPTURE(build, stabilized_bordering, whole, stabilized_bordering)->Apply(small);
BENCHMARK_CAPTURE(build, support_tree, whole, support_tree)->Apply(large);
BENCHMARK_CAPTURE(build, block_ic0, blocks, block_ic0)->Apply(large);
BENCHMARK_CAPTURE(build, block_ict, blocks, block_ict)->Apply(large);
BENCHMARK_CAPTURE(build, block_compensated, blocks, block_compensated)->Apply(large);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
