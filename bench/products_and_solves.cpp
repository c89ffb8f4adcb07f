// What one iteration spends on its preconditioner and its product, beside bare loops over raw pointers; and what
// the change of format costs before the first one. Grids of 10^6 points, and the factors of an approximate inverse
// with 1 to 40 entries in a row.
#include "kx4/preconditioner/application.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "bench/grids.h"
#include "kx4/common/session.h"
#include "kx4/driver/format_change.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/products.h"

namespace torvenix {
namespace {

// Times triangular solves, matrix products and changes of storage format on three shared sparse
// systems, with hand-written loops as the yardstick. Systems are built row by row with 1-based row
// starts, columns and diagonal positions, and stay in a static table, so a benchmark must leave
// the matrix arrays as it found them. Before timing, system() picks one by the benchmark's
// argument and resets its vectors. The jagged products convert a record ahead of the timed loop,
// while the change_of_ benchmarks time that conversion itself.
struct System {
    int n = 0;
    Array<int> ia{1}, ja, diagonal;
    Array<double> a, x, y, t;

    void row(const std::vector<int>& columns) {
        // Counting first makes n the 1-based number of the row being added, which the columns are
        // compared with. Row 1 with columns 1 and 2 records diagonal position 1 and extends ia
        // from {1} to {1, 3}.
        ++n;
        for (const int j : columns) {
            if (j == n) diagonal.append(static_cast<int>(ja.size()) + 1);
            ja.append(j);
            // The diagonal slot holds the inverse of the pivot, since bare_lu multiplies by it:
            // 0.25 stands for a pivot of 4.
            a.append(j == n ? 0.25 : -0.1);
        }
        ia.append(static_cast<int>(ja.size()) + 1);
    }
};

System of_grid(int dimensions) {
    const Grid g = grid(dimensions, 1'000'000);
    System s;
    // Only the pattern of the grid is taken; row() supplies the values.
    for (int i = 1; i <= g.n; ++i) s.row({&g.ja(g.ia(i)), &g.ja(g.ia(i)) + (g.ia(i + 1) - g.ia(i))});
    return s;
}

System inverse_factor(int n) {
    System s;
    std::mt19937 next(3);
    std::vector<int> columns;
    for (int i = 1; i <= n; ++i) {
        columns = {i};
        // Up to 39 draws join the diagonal, none to its right. Near the top max() folds them onto
        // column 1: row 10 with a draw of 250 gives 1, not -240. Sorting and unique() then remove
        // repeats and leave the diagonal last.
        for (int k = static_cast<int>(next() % 40); k > 0; --k)
            columns.push_back(std::max(1, i - static_cast<int>(next() % 4000)));
        std::sort(columns.begin(), columns.end());
        columns.erase(std::unique(columns.begin(), columns.end()), columns.end());
        s.row(columns);
    }
    return s;
}

System& system(benchmark::State& state) {
    static System systems[] = {of_grid(2), of_grid(3), inverse_factor(300000)};
    System& s = systems[state.range(0)];
    s.x = s.y = s.t = Array<double>(s.n, 0.5);
    state.SetLabel(std::vector{"2-D grid", "3-D grid", "inverse factor"}[state.range(0)]);
    return s;
}

void bare_lu(int n, const int* ia, const int* ja, const double* a, const int* diagonal, const double* x,
             double* y) {
    for (int i = 0; i < n; ++i) {
        double sum = 0;
        for (int k = ia[i]; k < diagonal[i]; ++k) sum += a[k - 1] * y[ja[k - 1] - 1];
        y[i] = x[i] - sum;
    }
    for (int i = n - 1; i >= 0; --i) {
        const double inverse = a[diagonal[i] - 1];
        double sum = 0;
        for (int k = diagonal[i] + 1; k < ia[i + 1]; ++k) sum += a[k - 1] * y[ja[k - 1] - 1];
        y[i] = y[i] * inverse - inverse * sum;
    }
}
void bare_product(int n, const int* ia, const int* ja, const double* a, const double* x, double* y) {
    for (int i = 0; i < n; ++i) {
        double sum = 0;
        for (int k = ia[i]; k < ia[i + 1]; ++k) sum += a[k - 1] * x[ja[k - 1] - 1];
        y[i] = sum;
    }
}

void lu_bare(benchmark::State& state) {
    System& s = system(state);
    for (auto _ : state) {
        bare_lu(s.n, s.ia.data(), s.ja.data(), s.a.data(), s.diagonal.data(), s.x.data(), s.y.data());
        benchmark::ClobberMemory();
    }
}
void lu_iluapp(benchmark::State& state) {
    System& s = system(state);
    for (auto _ : state) {
        iluapp(s.n, s.ia, s.ja, s.a, s.diagonal, s.x, s.y, with_lu);
        benchmark::ClobberMemory();
    }
}

void product_bare(benchmark::State& state) {
    System& s = system(state);
    for (auto _ : state) {
        bare_product(s.n, s.ia.data(), s.ja.data(), s.a.data(), s.x.data(), s.y.data());
        benchmark::ClobberMemory();
    }
}
matrec record(const System& s) {
    matrec m;
    m.mstfmt = 11;
    m.mrowp = s.ia;
    m.mcoli = s.ja;
    m.mvals = s.a;
    return m;
}
void product_by_rows(benchmark::State& state) {
    System& s = system(state);
    for (auto _ : state) {
        csrmvy(s.n, s.ia, s.ja, s.a, s.x, s.y);
        benchmark::ClobberMemory();
    }
}
void product_jagged(benchmark::State& state) {
    System& s = system(state);
    matrec m = record(s);
    session().levels.outunit = -1;
    // Converted once, outside the measured loop. The record then supplies mjperm, which
    // jagged_product takes and jadmv in the next benchmark is not given.
    mfchng(s.n, 15, m);
    for (auto _ : state) {
        jagged_product(s.n, m.mnjd, m.mrowp, m.mcoli, m.mvals, m.mjperm, s.x, s.y);
        benchmark::ClobberMemory();
    }
}
void product_jagged_in_sorted_order(benchmark::State& state) {
    System& s = system(state);
    matrec m = record(s);
    session().levels.outunit = -1;
    mfchng(s.n, 15, m);
    for (auto _ : state) {
        jadmv(s.n, m.mnjd, m.mrowp, m.mcoli, m.mvals, s.x, s.y);
        benchmark::ClobberMemory();
    }
}
void change_of_format(benchmark::State& state) {
    System& s = system(state);
    session().levels.outunit = -1;
    for (auto _ : state) {
        state.PauseTiming();
        matrec m = record(s);
        state.ResumeTiming();
        mfchng(s.n, 15, m);
        state.PauseTiming();
        // Emptying the record while the clock is stopped keeps the release of its arrays out of
        // the result; otherwise the destructor would do that work with timing on.
        m = matrec();
        state.ResumeTiming();
    }
}

prcobj pair(const System& s) {
    prcobj p;
    p.precapp = apply_wz;
    // One matrix fills both sets of fields, matching the wzapp call below, which also passes the
    // same arrays twice.
    p.pcptr = p.pcptrw = s.ia;
    p.pcind = p.pcindw = s.ja;
    p.pcval = p.pcvalw = s.a;
    return p;
}
void inverse_by_columns(benchmark::State& state) {
    System& s = system(state);
    for (auto _ : state) {
        wzapp(s.n, s.ia, s.ja, s.a, s.ia, s.ja, s.a, s.x, s.y, s.t, apply_wz);
        benchmark::ClobberMemory();
    }
}
void inverse_jagged(benchmark::State& state) {
    System& s = system(state);
    session().levels.outunit = -1;
    prcobj p = pair(s);
    pfchng(s.n, 255, p);
    for (auto _ : state) {
        wzjapp(s.n, p.pcnjdz, p.pcptr, p.pcind, p.pcval, p.pcpermz, p.pcnjdw, p.pcptrw, p.pcindw, p.pcvalw,
               p.pcpermw, s.x, s.y, s.t, p.precapp);
        benchmark::ClobberMemory();
    }
}
void change_of_inverse(benchmark::State& state) {
    System& s = system(state);
    session().levels.outunit = -1;
    for (auto _ : state) {
        state.PauseTiming();
        prcobj p = pair(s);
        state.ResumeTiming();
        pfchng(s.n, 255, p);
        state.PauseTiming();
        p = prcobj();
        state.ResumeTiming();
    }
}

#define ON_EACH_SYSTEM(name, last) BENCHMARK(name)->DenseRange(0, last)->Unit(benchmark::kMillisecond)->MinTime(0.5)
// The bound of 1 leaves out the inverse factor, whose rows end at the diagonal: a backward sweep
// would have nothing to sum.
ON_EACH_SYSTEM(lu_bare, 1);
ON_EACH_SYSTEM(lu_iluapp, 1);
ON_EACH_SYSTEM(product_bare, 2);
ON_EACH_SYSTEM(product_by_rows, 2);
ON_EACH_SYSTEM(product_jagged, 2);
ON_EACH_SYSTEM(product_jagged_in_sorted_order, 2);
ON_EACH_SYSTEM(change_of_format, 2);
ON_EACH_SYSTEM(inverse_by_columns, 2);
ON_EACH_SYSTEM(inverse_jagged, 2);
ON_EACH_SYSTEM(change_of_inverse, 2);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
