// Set-up of the preconditioners, matrix copy included, on Poisson (wind 0) and convection-diffusion grids; the time
// should grow like the unknowns. "fill" is the entries of the preconditioner per unknown. Beside them: ILUT of
// Eigen at about equal fill, KLU with the same order of the unknowns, and two approximate inverses over raw arrays.
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <suitesparse/klu.h>

#include <Eigen/IterativeLinearSolvers>
#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include "bench/grids.h"
#include "kx4/driver/preconditioner_build.h"
#include "kx4/platform/console.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {
namespace {

/// Memory of one round serves the next; otherwise the time to clear fresh pages hides how the work grows.
const bool memory_is_kept = mallopt(M_MMAP_MAX, 0) && mallopt(M_TRIM_THRESHOLD, -1);

// Shared with the comparison codes below, so that both sides drop by the same threshold.
constexpr double ilut_tolerance = 1e-3, inverse_tolerance = 0.03, residual_tolerance = 1e-2;

Grid grid_of(const benchmark::State& state) {
    // Benchmark arguments are whole numbers, so the wind is passed tenfold: 4 means 0.4.
    return grid(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)), 0.1 * state.range(2));
}

void set_up(benchmark::State& state, int type, double drop, int length, int level) {
    // Type 380 gets the same order of the unknowns as klu below, so that the two can be compared.
    const Grid g = type == 380 ? in_minimum_degree_order(grid_of(state)) : grid_of(state);
    const ScriptedConsole progress;
    double entries = 0;
    int info = 0;
    for (auto _ : state) {
        matrec matrix;
        matrix.mstfmt = 11;
        matrix.mrowp = g.ia;
        matrix.mcoli = g.ja;
        matrix.mvals = g.a;
        precpar parameters;
        parameters.ptype = type;
        parameters.pdrop = parameters.pdrop2 = drop;
        parameters.plsize = length;
        parameters.plevel = level;
        precsum summary;
        prcreal reals;
        prcobj p;
        precn1(summary, reals, g.n, info, matrix, p, parameters);
        // Pointers count from 1, so the one after the last row, less 1, is the number of entries.
        // Where pcptrw is filled, a second factor is added.
        entries = type == 380 ? p.pclunu : p.pcptr(g.n + 1) - 1 + (p.pcptrw.empty() ? 0 : p.pcptrw(g.n + 1) - 1);
    }
    if (info != 0) state.SkipWithError("out of space");
    state.counters["fill"] = entries / g.n;
}

// ---- other libraries

void ilut_of_eigen(benchmark::State& state) {
    // m_lu is a protected member of Eigen's class, so the count of its entries is reached by
    // deriving from it.
    struct Ilut : Eigen::IncompleteLUT<double> {
        double entries() const { return static_cast<double>(m_lu.nonZeros()); }
    } factor;
    const Grid g = grid_of(state);
    Array<int> pointer = g.ia, column = g.ja;
    // Eigen counts from 0, so copies of the pointers and columns are shifted and g stays as it is.
    for (int& p : pointer) --p;
    for (int& c : column) --c;
    using Matrix = Eigen::SparseMatrix<double, Eigen::RowMajor>;
    const Matrix matrix =
        Eigen::Map<const Matrix>(g.n, g.n, column.size(), pointer.data(), column.data(), g.a.data());
    factor.setDroptol(ilut_tolerance);
    // Eigen limits the entries kept per row to this multiple of the matrix's average row.
    factor.setFillfactor(state.range(0) == 2 ? 5 : 4);
    factor.analyzePattern(matrix);  // its ordering is not counted
    for (auto _ : state) factor.factorize(matrix);
    state.counters["fill"] = factor.entries() / g.n;
}

void klu(benchmark::State& state) {
    const Grid g = in_minimum_degree_order(grid_of(state));
    Array<int> column(g.n + 1), row(g.ja.size());
    Array<double> value(g.ja.size());
    // KLU reads compressed columns, so the rows are turned into columns first and then shifted to
    // count from 0.
    trnrec(g.n, g.n, g.ia, g.ja, g.a, column, row, value);
    for (int& c : column) --c;
    for (int& r : row) --r;
    klu_common common;
    klu_defaults(&common);
    // No block triangular form and no scaling, so that KLU factorizes the matrix in the order
    // given. With a tolerance of 1 the diagonal is the pivot only where no candidate in its column
    // is larger.
    common.btf = 0;
    common.scale = -1;
    common.tol = 1;
    klu_symbolic* symbolic = klu_analyze_given(g.n, column.data(), row.data(), nullptr, nullptr, &common);
    double entries = 0;
    for (auto _ : state) {
        klu_numeric* numeric = klu_factor(column.data(), row.data(), value.data(), symbolic, &common);
        // KLU counts the diagonal in both L and U, so it is taken off once.
        entries = numeric->lnz + numeric->unz - g.n;
        // Each round makes a new factor, so it has to be freed here, within the time measured.
        klu_free_numeric(&numeric, &common);
    }
    klu_free_symbolic(&symbolic, &common);
    state.counters["fill"] = entries / g.n;
}

// ---- raw arrays

Grid transposed(const Grid& g) {
    Grid t{g.n, Array<int>(g.n + 1), Array<int>(g.ja.size()), Array<double>(g.ja.size())};
    trnsym(g.n, g.ia, g.ja, g.a, t.ia, t.ja, t.a, without_mirrors);
    return t;
}

/// One factor of the left-looking inverse, counted from 0: the column in work is a dense vector, and only what an
/// update has changed is looked at. `scaled` divides its columns by the pivots.
void bare_factor(const Grid& rows, const Grid& columns, double tolerance, bool scaled, std::vector<int>& ptr,
                 std::vector<int>& ind, std::vector<double>& val) {
    // Step i starts from unit vector i and subtracts earlier columns until the product with each
    // row before i vanishes, apart from what is dropped. What remains is column i of the factor.
    const int n = rows.n;
    const int *ia = rows.ia.data(), *ja = rows.ja.data(), *ic = columns.ia.data(), *jc = columns.ja.data();
    const double* a = rows.a.data();
    std::vector<double> w(n), d(n);
    // seen[j] == i means that row j has been queued in this step. As i changes with each step, the
    // marks need no clearing, and -1 matches no step.
    std::vector<int> list, heap, seen(n, -1);
    std::vector<char> there(n);
    ptr.assign(1, 0);
    for (int i = 0; i < n; ++i) {
        int last = -1;
        // Once place k is in use, the rows with an entry in column k may have a nonzero product
        // with w. Those up to last are finished and those from i on are not eliminated, so just
        // the rows between are queued, each once.
        const auto enter = [&](int k) {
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
        // std::greater makes this a heap with the smallest row on top. Rows must come in rising
        // order, because an update can queue further rows beyond last. Rows that never meet w are
        // not visited at all.
        while (!heap.empty()) {
            std::pop_heap(heap.begin(), heap.end(), std::greater<>());
            last = heap.back();
            heap.pop_back();
            // Both forms subtract the same amount: scaled columns already contain the division by
            // their pivot, while the others get it from d.
            const double multiple = scaled ? dot(last) : d[last] * dot(last);
            if (multiple == 0) continue;
            for (int p = ptr[last]; p < ptr[last + 1]; ++p) {
                const int k = ind[p];
                w[k] -= multiple * val[p];
                // A small value is set to zero at once, and a new place is then not entered. A
                // place already in the list stays there and is left out when the column is stored.
                if (std::abs(w[k]) < tolerance) w[k] = 0;
                else if (!there[k]) enter(k);
            }
        }
        const double pivot = dot(i);
        d[i] = 1 / pivot;
        // Clears just the places used, so a step costs what its column costs and not n.
        for (const int k : list) {
            if (w[k] != 0) {
                ind.push_back(k);
                val.push_back(scaled ? w[k] / pivot : w[k]);
            }
            w[k] = 0;
            there[k] = 0;
        }
        ptr.push_back(static_cast<int>(ind.size()));
    }
}
void left_looking_bare(benchmark::State& state) {
    const Grid g = grid_of(state), t = transposed(g);
    double entries = 0;
    for (auto _ : state) {
        std::vector<int> zptr, zind, wptr, wind;
        std::vector<double> zval, wval;
        // The second call swaps the matrix with its transpose to get the other factor. Only the
        // first divides by the pivots, so that the product of the two contains them once.
        bare_factor(g, t, inverse_tolerance, true, zptr, zind, zval);
        bare_factor(t, g, inverse_tolerance, false, wptr, wind, wval);
        entries = static_cast<double>(zind.size() + wind.size());
    }
    state.counters["fill"] = entries / g.n;
}

/// A vector with a list of its places that are in use.
struct Listed {
    std::vector<double> value;
    std::vector<char> there;
    std::vector<int> list;

    explicit Listed(int n) : value(n), there(n) {}
    // A place is listed once, at its first use, and stays listed even if its value cancels to
    // zero.
    void add(int i, double v) {
        if (!there[i]) {
            there[i] = 1;
            list.push_back(i);
        }
        value[i] += v;
    }
    void clear() {
        // Runs over the list and not over n, which matters as these vectors are cleared for each
        // column.
        for (const int i : list) value[i] = there[i] = 0;
        list.clear();
    }
};

void minimal_residual_bare(benchmark::State& state) {
    const Grid g = grid_of(state), t = transposed(g);
    const int *ptr = t.ia.data(), *ind = t.ja.data();
    const double* a = t.a.data();
    // Adds factor times the matrix times x to y. Row j of the transpose is column j of the matrix,
    // so only columns where x is in use are read.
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
            m.add(j, 4.0 * g.n / square);
            for (int step = 0; step < 5; ++step) {
                // r becomes unit vector j minus the matrix times m, the residual of this column,
                // and q the matrix times r.
                r.add(j, 1);
                multiply(m, -1, r);
                multiply(r, 1, q);
                double rq = 0, qq = 0;
                // Places outside q's list have q = 0 and add nothing to either sum. The step rq /
                // qq is the one that makes r minus its multiple of q shortest.
                for (const int i : q.list) {
                    rq += r.value[i] * q.value[i];
                    qq += q.value[i] * q.value[i];
                }
                for (const int i : r.list) m.add(i, rq / qq * r.value[i]);
                // Thins the list in place, as kept never passes the reading position. Dropped
                // places must lose their mark too, or add() would not list them again. The
                // diagonal place j is kept however small.
                size_t kept = 0;
                for (const int i : m.list)
                    if (std::abs(m.value[i]) >= residual_tolerance || i == j) m.list[kept++] = i;
                    else m.value[i] = m.there[i] = 0;
                m.list.resize(kept);
                // m has just been thinned, so r and q must be built from nothing in the next step.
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
    state.counters["fill"] = size / g.n;
}

void plane(benchmark::internal::Benchmark* b) {
    b->ArgNames({"dimensions", "n", "wind/10"})->Unit(benchmark::kMillisecond);
    // Sizes ten times apart, each without wind and with wind 0.4.
    b->ArgsProduct({{2}, {10'000, 100'000, 1'000'000}, {0, 4}});
}
void plane_and_space(benchmark::internal::Benchmark* b) {
    plane(b);
    b->ArgsProduct({{3}, {10'000, 100'000, 1'000'000}, {0, 4}});
}
/// As large as the limits on space allow: the fixed room of type 220, and that of the sparse LU.
void small_plane(benchmark::internal::Benchmark* b) {
    b->ArgNames({"dimensions", "n", "wind/10"})->Unit(benchmark::kMillisecond);
    b->ArgsProduct({{2}, {10'000, 100'000, 200'000}, {0, 4}});
}
void direct(benchmark::internal::Benchmark* b) {
    b->ArgNames({"dimensions", "n", "wind/10"})->Unit(benchmark::kMillisecond);
    b->ArgsProduct({{2}, {10'000, 100'000, 200'000}, {0, 4}});
    // Cubes are kept far smaller than squares, since a complete factor fills in much faster in
    // three dimensions.
    b->ArgsProduct({{3}, {4'000, 10'000, 14'000}, {0, 4}});
}

// After the name come type, drop tolerance, length and level, with 0 where a benchmark sets none.
BENCHMARK_CAPTURE(set_up, ilu0, 30, 0, 0, 0)->Apply(plane_and_space);
BENCHMARK_CAPTURE(set_up, ilu0_pivoting, 31, 0, 0, 0)->Apply(plane_and_space);
BENCHMARK_CAPTURE(set_up, ilu1, 50, 0, 0, 0)->Apply(plane_and_space);
BENCHMARK_CAPTURE(set_up, ilu_level_3, 62, 0, 0, 3)->Apply(plane);
BENCHMARK_CAPTURE(set_up, ilut, 40, ilut_tolerance, 5, 0)->Apply(plane_and_space);
BENCHMARK(ilut_of_eigen)->Apply(plane_and_space);
BENCHMARK_CAPTURE(set_up, ilut_pivoting, 41, ilut_tolerance, 5, 0)->Apply(plane_and_space);
BENCHMARK_CAPTURE(set_up, ict, 740, ilut_tolerance, 5, 0)->Apply(plane_and_space);
BENCHMARK_CAPTURE(set_up, sparse_lu, 380, 0, 0, 0)->Apply(direct);
BENCHMARK(klu)->Apply(direct);

BENCHMARK_CAPTURE(set_up, left_looking, 22, inverse_tolerance, 0, 0)->Apply(plane);
BENCHMARK(left_looking_bare)->Apply(plane);
BENCHMARK_CAPTURE(set_up, left_looking_limited, 23, inverse_tolerance, 5, 0)->Apply(plane);
BENCHMARK_CAPTURE(set_up, left_looking_stabilized, 220, inverse_tolerance, 0, 0)->Apply(small_plane);
BENCHMARK_CAPTURE(set_up, right_looking, 20, inverse_tolerance, 0, 0)->Apply(plane);
BENCHMARK_CAPTURE(set_up, static_pattern, 25, 0, 0, 0)->Apply(plane);
BENCHMARK_CAPTURE(set_up, factorized, 111, 0, 0, 0)->Apply(plane);

BENCHMARK_CAPTURE(set_up, minimal_residual, 81, residual_tolerance, 0, 0)->Apply(plane);
BENCHMARK(minimal_residual_bare)->Apply(plane);
BENCHMARK_CAPTURE(set_up, self_preconditioned, 82, 1e-3, 5, 0)->Apply(plane);
BENCHMARK_CAPTURE(set_up, least_squares, 75, 1e-3, 0, 0)->Apply(plane);
BENCHMARK_CAPTURE(set_up, spai, 80, 0, 0, 0)->Apply(plane);
BENCHMARK_CAPTURE(set_up, gauss_jordan, 85, 1e-2, 20, 0)->Apply(plane);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
