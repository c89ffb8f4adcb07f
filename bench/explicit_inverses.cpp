// Set-up of the inverses that are applied by products, and of ILU(k), on Poisson (wind 0) and convection-diffusion
// grids. The time should grow like the unknowns; "row" is the entries of the preconditioner per unknown. The
// minimal-residual inverse stands beside the same method over raw arrays, which keeps its vectors full.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <cmath>
#include <vector>

#include "bench/grids.h"
#include "kx4/driver/preconditioner_build.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {
namespace {

/// Memory of one round serves the next; otherwise the time to clear fresh pages hides how the work grows.
const bool memory_is_kept = mallopt(M_MMAP_MAX, 0) && mallopt(M_TRIM_THRESHOLD, -1);

// Shared by the library's minimal-residual inverse and the bare one, so that both drop by the same
// threshold.
constexpr double drop_tolerance = 1e-2;

void set_up(benchmark::State& state, int type, int level, double drop, int length) {
    const Grid g = grid(2, static_cast<int>(state.range(0)), 0.1 * state.range(1));
    double size = 0;
    for (auto _ : state) {
        // The matrix record and the parameters are filled anew in each round, within the measured
        // time.
        matrec matrix;
        matrix.mstfmt = 11;
        matrix.mrowp = g.ia;
        matrix.mcoli = g.ja;
        matrix.mvals = g.a;
        precpar parameters;
        parameters.ptype = type;
        parameters.plevel = level;
        parameters.pdrop = drop;
        parameters.plsize = length;
        precsum summary;
        prcreal reals;
        prcobj preconditioner;
        int info;
        precn1(summary, reals, g.n, info, matrix, preconditioner, parameters);
        size = preconditioner.pcsize;
    }
    state.counters["row"] = size / g.n;
}

/// A vector with a list of its places that are in use.
struct Listed {
    std::vector<double> value;
    std::vector<char> there;
    std::vector<int> list;

    explicit Listed(int n) : value(n), there(n) {}
    void add(int i, double v) {
        // The flag decides, not the value: a sum may cancel to zero while its place is listed, and
        // would then be listed twice.
        if (!there[i]) {
            there[i] = 1;
            list.push_back(i);
        }
        value[i] += v;
    }
    void clear() {
        // Whatever is not listed is zero already, so the cost follows the places in use and not
        // the length of the vector.
        for (const int i : list) value[i] = there[i] = 0;
        list.clear();
    }
};

void minimal_residual_bare(benchmark::State& state) {
    const Grid g = grid(2, static_cast<int>(state.range(0)), 0.1 * state.range(1));
    Grid t{g.n, Array<int>(g.n + 1), Array<int>(g.ja.size()), Array<double>(g.ja.size())};
    trnsym(g.n, g.ia, g.ja, g.a, t.ia, t.ja, t.a, 0);
    const int *ptr = t.ia.data(), *ind = t.ja.data();
    const double* a = t.a.data();
    // Adds factor * A * x to y. Row j of the transpose is column j of the matrix, so only the
    // columns that x uses are visited.
    const auto multiply = [&](const Listed& x, double factor, Listed& y) {
        for (const int j : x.list)
            for (int k = ptr[j] - 1; k < ptr[j + 1] - 1; ++k) y.add(ind[k] - 1, factor * x.value[j] * a[k]);
    };
    double square = 0, size = 0;
    for (const double v : t.a) square += v * v;
    for (auto _ : state) {
        std::vector<int> rows;
        std::vector<double> values;
        Listed m(g.n), r(g.n), q(g.n);
        for (int j = 0; j < g.n; ++j) {
            // The start is the multiple of the identity that makes I - A * M smallest in the
            // Frobenius norm: trace over sum of squares. The diagonal is 4 everywhere, so the
            // trace is 4n. An inner Poisson row has squares 16 + 4 = 20, which gives about 0.2.
            m.add(j, 4.0 * g.n / square);
            for (int step = 0; step < 5; ++step) {
                // One step: r = e_j - A * m, q = A * r, and m moves along r by (r, q) / (q, q),
                // which makes the new residual shortest. From m = 0.2 at an inner Poisson point, r
                // is 0.2 there and at its four neighbours. Then (r, q) = 0.48 and (q, q) = 2.24,
                // the step is about 0.214, and the neighbours of m become 0.043.
                r.add(j, 1);
                multiply(m, -1, r);
                multiply(r, 1, q);
                double rq = 0, qq = 0;
                // The places of q suffice for both sums: elsewhere q is zero, and r reads as zero
                // where it has no entry.
                for (const int i : q.list) {
                    rq += r.value[i] * q.value[i];
                    qq += q.value[i] * q.value[i];
                }
                for (const int i : r.list) m.add(i, rq / qq * r.value[i]);
                size_t kept = 0;
                // Packs the list in place. A dropped place must lose its value and its flag
                // together, or add would not list it again. The diagonal stays however small it
                // is.
                for (const int i : m.list)
                    if (std::abs(m.value[i]) >= drop_tolerance || i == j) m.list[kept++] = i;
                    else m.value[i] = m.there[i] = 0;
                m.list.resize(kept);
                // r and q start empty in each step, while m is carried through all five and
                // cleared only after its column is stored.
                r.clear();
                q.clear();
            }
            for (const int i : m.list) {
                rows.push_back(i);
                values.push_back(m.value[i]);
            }
            m.clear();
        }
        size = static_cast<double>(rows.size());
    }
    state.counters["row"] = size / g.n;
}

void grids(benchmark::internal::Benchmark* b) {
    b->Unit(benchmark::kMillisecond)->ArgsProduct({{10000, 100000, 1000000}, {0, 5}})->ArgNames({"n", "wind"});
}
// The numbers after the name are the type, level, drop tolerance and length that set_up puts into
// the parameters.
BENCHMARK_CAPTURE(set_up, level_1, 62, 1, 0, 0)->Apply(grids);
BENCHMARK_CAPTURE(set_up, level_3, 62, 3, 0, 0)->Apply(grids);
BENCHMARK_CAPTURE(set_up, least_squares, 75, 0, 1e-3, 0)->Apply(grids);
BENCHMARK_CAPTURE(set_up, spai, 80, 0, 0, 0)->Apply(grids);
BENCHMARK_CAPTURE(set_up, minimal_residual, 81, 0, drop_tolerance, 0)->Apply(grids);
BENCHMARK(minimal_residual_bare)->Apply(grids);
BENCHMARK_CAPTURE(set_up, self_preconditioned, 82, 0, 1e-3, 5)->Apply(grids);
BENCHMARK_CAPTURE(set_up, gauss_jordan, 85, 0, 1e-2, 20)->Apply(grids);
BENCHMARK_CAPTURE(set_up, factorized, 111, 0, 0, 0)->Apply(grids);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
