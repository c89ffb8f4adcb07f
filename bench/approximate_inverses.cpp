// Set-up of the factored approximate inverses on Poisson (wind 0) and convection-diffusion grids; the time should
// grow like the unknowns. "fill" is the entries of Z and W in a row. The left-looking one stands beside the same
// method over raw arrays, which keeps columns in a dense vector and checks only what an update has changed.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <functional>
#include <vector>

#include "bench/grids.h"
#include "kx4/ainv/left/nonsymmetric.h"
#include "kx4/ainv/right/nonsymmetric.h"
#include "kx4/ainv/static_pattern.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {
namespace {

// Each benchmark hands measure a callable that builds Z and W from the grid matrix and its
// transpose, and measure times it over a grid whose size and wind come from the benchmark
// arguments. The transpose is made once before the timed loop. A new Factors is made in every
// round, so the allocation and release of its arrays count in the time. All builders leave their
// result as one-based row pointers, which measure needs for "fill". The drop tolerance goes to the
// library routines that take one and to bare_factor, so that these do comparable work.
constexpr double drop_tolerance = 0.03;

struct Factors {
    Array<int> zptr, zind, wptr, wind;
    Array<double> zval, wval;
    int modifications_z = 0, modifications_w = 0;
};

template <class Build>
void measure(benchmark::State& state, Build build) {
    // The wind argument is an integer in tenths: 5 gives a wind of 0.5. The grid rounds its side,
    // so 100000 unknowns become 316 * 316 = 99856, and g.n is used from here on.
    const Grid g = grid(2, static_cast<int>(state.range(0)), 0.1 * state.range(1));
    Grid t{g.n, Array<int>(g.n + 1), Array<int>(g.ja.size()), Array<double>(g.ja.size())};
    trnsym(g.n, g.ia, g.ja, g.a, t.ia, t.ja, t.a, 0);
    double fill = 0;
    for (auto _ : state) {
        Factors f;
        build(g, t, f);
        // The last one-based pointer is the number of entries plus one. Z and W each bring one too
        // many, hence the 2.
        fill = f.zptr(g.n + 1) + f.wptr(g.n + 1) - 2;
    }
    state.counters["fill"] = fill / g.n;
}

void right_looking(benchmark::State& state) {
    measure(state, [](const Grid& g, const Grid& t, Factors& f) {
        int column_pool = 10090000, row_pool = 10090000;
        ainvfill z, w;
        ainvnr1(g.n, g.ia, g.ja, g.a, t.ia, t.ja, t.a, column_pool, row_pool, f.zptr, f.zind, f.zval, f.wptr,
                f.wind, f.wval, 0, 0, drop_tolerance, drop_tolerance, 1, 0, 0, z, w);
    });
}
void left_looking(benchmark::State& state) {
    measure(state, [](const Grid& g, const Grid& t, Factors& f) {
        // Twice the entries of the matrix for each factor. A grid of 100 * 100 has 49600 entries,
        // so there is room for 99200, or about 10 for each unknown.
        int size_z = static_cast<int>(2 * g.ja.size()), size_w = size_z;
        ainvnl1(g.n, g.ia, g.ja, g.a, t.ia, t.ja, t.a, f.zptr, f.zind, f.zval, size_z, f.wptr, f.wind, f.wval,
                size_w, 0, 0, 0, 0, drop_tolerance, drop_tolerance, f.modifications_z, f.modifications_w);
    });
}
void left_looking_limited(benchmark::State& state) {
    measure(state, [](const Grid& g, const Grid& t, Factors& f) {
        int size_z = static_cast<int>(2 * g.ja.size()), size_w = size_z;
        // The call is that of left_looking with one argument more, the 5 after the two tolerances.
        AINVNLT1(g.n, g.ia, g.ja, g.a, t.ia, t.ja, t.a, f.zptr, f.zind, f.zval, size_z, f.wptr, f.wind, f.wval,
                 size_w, 0, 0, 0, 0, drop_tolerance, drop_tolerance, 5, f.modifications_z, f.modifications_w);
    });
}
void left_looking_stabilized(benchmark::State& state) {
    measure(state, [](const Grid& g, const Grid& t, Factors& f) {
        constexpr int room = 100000000;
        ainvnl2(g.n, g.ia, g.ja, g.a, t.ia, t.ja, t.a, f.zptr, f.zind, f.zval, room, f.wptr, f.wind, f.wval, room,
                0, 0, 0, drop_tolerance, drop_tolerance, f.modifications_z, f.modifications_w);
    });
}
void static_pattern(benchmark::State& state) {
    measure(state, [](const Grid& g, const Grid& t, Factors& f) {
        ainvnls1(0, g.n, g.ia, g.ja, g.a, t.ia, t.ja, t.a, 0, f.zptr, f.zind, f.zval, f.wptr, f.wind, f.wval, 1, 1,
                 f.modifications_z, f.modifications_w);
    });
}

/// One factor over raw arrays, counted from 0; `scaled` divides its columns by the pivots.
void bare_factor(const Grid& rows, const Grid& columns, double tolerance, bool scaled, std::vector<int>& ptr,
                 std::vector<int>& ind, std::vector<double>& val) {
    const int n = rows.n;
    const int *ia = rows.ia.data(), *ja = rows.ja.data(), *ic = columns.ia.data(), *jc = columns.ja.data();
    const double* a = rows.a.data();
    std::vector<double> w(n), d(n);
    std::vector<int> list, heap, seen(n, -1);
    std::vector<char> there(n);
    // Only ptr is reset. New columns are appended to ind and val, so the caller has to pass these
    // two empty.
    ptr.assign(1, 0);
    for (int i = 0; i < n; ++i) {
        // The row that was eliminated last. Rows up to it are done and may not enter the heap
        // again; -1 lets in row 0.
        int last = -1;
        const auto enter = [&](int k) {
            // Each place enters at most once per column, and only then are the rows that meet it
            // queued. The stamp seen[j] = i keeps a row from being queued twice, and needs no
            // clearing between columns because i changes.
            there[k] = 1;
            list.push_back(k);
            for (int p = ic[k] - 1; p < ic[k + 1] - 1; ++p)
                if (const int j = jc[p] - 1; j > last && j < i && seen[j] != i) {
                    seen[j] = i;
                    heap.push_back(j);
                    std::push_heap(heap.begin(), heap.end(), std::greater<>());
                }
        };
        const auto dot = [&](int j) {
            double sum = 0;
            for (int p = ia[j] - 1; p < ia[j + 1] - 1; ++p) sum += a[p] * w[ja[p] - 1];
            return sum;
        };
        list.clear();
        w[i] = 1;
        enter(i);
        while (!heap.empty()) {
            std::pop_heap(heap.begin(), heap.end(), std::greater<>());
            last = heap.back();
            heap.pop_back();
            // Scaled columns already hold the division by their pivot, so the product alone is the
            // multiple. Otherwise d supplies it. With rows (4, -1) and (-1, 4) and i = 1, the
            // scaled way has -1 * 0.25 and the other 0.25 * -1 * 1; both make w[0] = 0.25.
            const double multiple = scaled ? dot(last) : d[last] * dot(last);
            // The row was queued for its pattern alone; its product may still vanish when entries
            // cancel or were dropped.
            if (multiple == 0) continue;
            for (int p = ptr[last]; p < ptr[last + 1]; ++p) {
                const int k = ind[p];
                w[k] -= multiple * val[p];
                // A dropped place stays in the list if it was there. It may grow again without a
                // second call of enter, because its rows were queued the first time.
                if (std::abs(w[k]) < tolerance) w[k] = 0;
                else if (!there[k]) enter(k);
            }
        }
        // w[i] is still 1 here, since earlier columns reach no further than their own index. In
        // the example above the pivot is 4 - 0.25 = 3.75.
        const double pivot = dot(i);
        d[i] = 1 / pivot;
        for (const int k : list) {
            if (w[k] != 0) {
                ind.push_back(k);
                val.push_back(scaled ? w[k] / pivot : w[k]);
            }
            // Only the listed places are cleared, so a column costs what it touches and not n.
            w[k] = 0;
            there[k] = 0;
        }
        ptr.push_back(static_cast<int>(ind.size()));
    }
}
void left_looking_bare(benchmark::State& state) {
    measure(state, [](const Grid& g, const Grid& t, Factors& f) {
        std::vector<int> zptr, zind, wptr, wind;
        std::vector<double> zval, wval;
        bare_factor(g, t, drop_tolerance, true, zptr, zind, zval);
        // W comes from the same elimination with the matrix and its transpose exchanged, and stays
        // unscaled.
        bare_factor(t, g, drop_tolerance, false, wptr, wind, wval);
        // measure reads only the last pointer, so every element is set to the number of entries
        // plus one.
        f.zptr = Array<int>(g.n + 1, zptr.back() + 1);
        f.wptr = Array<int>(g.n + 1, wptr.back() + 1);
    });
}

void grids(benchmark::internal::Benchmark* b) {
    b->ArgNames({"unknowns", "wind/10"})->Unit(benchmark::kMillisecond);
    for (const int unknowns : {10000, 100000, 1000000})
        for (const int wind : {0, 5}) b->Args({unknowns, wind});
}
BENCHMARK(left_looking)->Apply(grids);
BENCHMARK(left_looking_bare)->Apply(grids);
BENCHMARK(left_looking_limited)->Apply(grids);
BENCHMARK(left_looking_stabilized)->Apply(grids);
BENCHMARK(right_looking)->Apply(grids);
BENCHMARK(static_pattern)->Apply(grids);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
