// Set-up of the incomplete factorizations on Poisson (wind 0) and convection-diffusion grids; the time should grow
// like the unknowns. ILUT stands beside Eigen's at about equal fill; "fill" is the entries of a factor's row.
// Eigen's ordering is not counted.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <Eigen/IterativeLinearSolvers>

#include "bench/grids.h"
#include "kx4/incomplete/ict.h"
#include "kx4/incomplete/ilu0.h"
#include "kx4/incomplete/ilu0_pivoting.h"
#include "kx4/incomplete/ilu1.h"
#include "kx4/incomplete/ilut.h"
#include "kx4/incomplete/ilut_pivoting.h"

namespace torvenix {
namespace {

/// Memory of one round serves the next; otherwise the time to clear fresh pages hides how the work grows.
const bool memory_is_kept = mallopt(M_MMAP_MAX, 0) && mallopt(M_TRIM_THRESHOLD, -1);

constexpr double drop_tolerance = 1e-3, smallest_pivot = 1.1e-16;

// What one round of a benchmark builds. The arrays begin empty and the counters at 0 because
// measure makes a new Factor each round; of all the fields measure reads only size, so a builder
// must set it.
struct Factor {
    Array<int> ptr, dpos, ind, perm;
    Array<double> val;
    int modifications = 0, size = 0, size_l = 0, size_u = 0, data_size = 0, info = 0;
};

// The third argument counts tenths, since benchmark arguments are integers: 4 stands for a wind of
// 0.4.
Grid grid_of(const benchmark::State& state) {
    return grid(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)), 0.1 * state.range(2));
}

// The grid is made once, outside the timed loop, and handed out as const; a builder that needs to
// write to the matrix copies it first. Making and freeing the Factor falls inside the timed loop.
template <class Build>
void measure(benchmark::State& state, Build build) {
    const Grid g = grid_of(state);
    int size = 0;
    for (auto _ : state) {
        Factor f;
        build(g, f);
        size = f.size;
    }
    // The size is that of the last round, which had the same input as the others.
    state.counters["fill"] = static_cast<double>(size) / g.n;
}

void ilu0(benchmark::State& state) {
    // The call inside has the same name as this benchmark; its arguments pick the library's
    // routine.
    measure(state, [](const Grid& g, Factor& f) {
        ilu0(g.n, g.ia, g.ja, g.a, f.ptr, f.dpos, f.ind, f.val, smallest_pivot, f.modifications, f.size, f.size_l);
    });
}
void ilu0_pivoting(benchmark::State& state) {
    measure(state, [](const Grid& g, Factor& f) {
        // The routine gets its own copy of the columns, so that nothing it does to them reaches
        // the next round. The copy is timed too.
        Array<int> ja = g.ja;
        ilup0(g.n, g.ia, ja, g.a, f.ptr, f.dpos, f.ind, f.val, smallest_pivot, f.modifications, f.size, f.size_l,
              f.perm);
    });
}
void ilu1(benchmark::State& state) {
    measure(state, [](const Grid& g, Factor& f) {
        // The pointers are one-based and end one past the last entry, so this is the number of
        // entries: three rows of 2, 3 and 2 entries have the pointers 1, 3, 6, 8, which gives 7.
        f.data_size = g.ia(g.n + 1) - 1;
        ilu1(0, 0, 0, g.n, g.ia, g.ja, g.a, f.ptr, f.dpos, f.ind, f.val, f.data_size, smallest_pivot,
             f.modifications, f.size, f.size_l);
    });
}
void ilut(benchmark::State& state) {
    measure(state, [](const Grid& g, Factor& f) {
        int lsize = 5;
        ilut1(g.n, g.ia, g.ja, g.a, f.ptr, f.dpos, f.ind, f.val, f.data_size, smallest_pivot, f.modifications,
              drop_tolerance, lsize, 0, f.size, f.size_l, f.size_u, f.info);
    });
}
void ilut_pivoting(benchmark::State& state) {
    measure(state, [](const Grid& g, Factor& f) {
        Array<int> ja = g.ja;
        int lsize = 5;
        double tolerance;
        ilutp1(g.n, g.ia, ja, g.a, f.ptr, f.dpos, f.ind, f.val, f.perm, f.data_size, 0.1, drop_tolerance, lsize,
               tolerance, 0);
        // This call passes no argument for the size, so it is read off the length of the index
        // array.
        f.size = static_cast<int>(f.ind.size());
    });
}
void ict(benchmark::State& state) {
    measure(state, [](const Grid& g, Factor& f) {
        Grid upper;
        // Copies the diagonal and what lies right of it: a row 2 with the columns 1, 2, 3 keeps 2
        // and 3. The copying is timed with the factorization.
        for (int i = 1; i <= g.n; ++i) {
            for (int k = g.ia(i); k < g.ia(i + 1); ++k)
                if (g.ja(k) >= i) {
                    upper.ja.append(g.ja(k));
                    upper.a.append(g.a(k));
                }
            // Row i has just ended, so this is the pointer of row i + 1; ia must therefore already
            // hold the pointer of row 1.
            upper.ia.append(static_cast<int>(upper.ja.size()) + 1);
        }
        ICT(g.n, upper.ia, upper.ja, upper.a, f.ptr, f.ind, f.val, f.data_size, smallest_pivot, 0, f.modifications,
            drop_tolerance, 5, 0, 0, f.size, f.info);
    });
}

// Eigen keeps both factors in the protected member m_lu, which only a derived class can read.
struct EigenIlut : Eigen::IncompleteLUT<double> {
    double entries() const { return static_cast<double>(m_lu.nonZeros()); }
};

void ilut_of_eigen(benchmark::State& state) {
    const Grid g = grid_of(state);
    Array<int> pointer = g.ia, column = g.ja;
    // Eigen counts from 0. Only pointers and columns shift, so the values can be mapped as they
    // are.
    for (int& p : pointer) --p;
    for (int& c : column) --c;
    const Eigen::Map<const Eigen::SparseMatrix<double, Eigen::RowMajor>> map(
        g.n, g.n, column.size(), pointer.data(), column.data(), g.a.data());
    // The map merely views the arrays; this matrix owns a copy, made before the timing starts.
    const Eigen::SparseMatrix<double, Eigen::RowMajor> matrix = map;
    EigenIlut factor;
    factor.setDroptol(drop_tolerance);
    // Eigen multiplies this by the mean number of entries in a row of the matrix: with 5 entries a
    // row, 5 allows about 25.
    factor.setFillfactor(state.range(0) == 2 ? 5 : 4);
    // Must come before factorize, which uses its permutation; one call serves all rounds, as the
    // pattern stays the same.
    factor.analyzePattern(matrix);
    for (auto _ : state) factor.factorize(matrix);
    state.counters["fill"] = factor.entries() / g.n;
}

// Gives 2 * 3 * 2 = 12 cases to each benchmark; {3, 100000, 4} asks for a 3-D grid of 100000
// unknowns with wind 0.4.
void grids(benchmark::internal::Benchmark* b) {
    b->ArgNames({"dimensions", "unknowns", "wind/10"})->Unit(benchmark::kMillisecond);
    for (const int dimensions : {2, 3})
        for (const int unknowns : {10000, 100000, 1000000})
            for (const int wind : {0, 4}) b->Args({dimensions, unknowns, wind});
}
BENCHMARK(ilut)->Apply(grids);
BENCHMARK(ilut_of_eigen)->Apply(grids);
BENCHMARK(ilut_pivoting)->Apply(grids);
BENCHMARK(ilu0)->Apply(grids);
BENCHMARK(ilu0_pivoting)->Apply(grids);
BENCHMARK(ilu1)->Apply(grids);
BENCHMARK(ict)->Apply(grids);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
