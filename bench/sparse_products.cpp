// Matrix-vector products against the bare loop, on a grid of 10^6 points and on rows with scattered columns.
#include <benchmark/benchmark.h>

#include <random>

#include "kx4/sparse/products.h"
#include "kx4/sparse/rows.h"

namespace torvenix {
namespace {

// Compares a bare loop, the library's product by rows and its jagged product on two matrices of a
// million rows. One has the regular pattern of a cube, the other scatters its columns, which makes
// access to x irregular. Both are built at the first call of system() and then shared, and the
// jagged form is derived from them before timing starts.
struct System {
    int n = 0;
    Array<int> ia{1}, ja;
    Array<double> a, x, y;
};

/// 7-point differences on a cube of side k, or as many entries a row in columns up to `spread` away.
System make(int k, int spread) {
    System s;
    s.n = k * k * k;
    std::mt19937 next(1);
    for (int i = 1; i <= s.n; ++i) {
        for (const int offset : {-k * k, -k, -1, 0, 1, k, k * k}) {
            // The diagonal stays in place even when scattering. Other offsets fall between -spread
            // and spread - 1; the cast comes before the subtraction, because a draw of 5 less
            // 20000 would wrap around in unsigned arithmetic. Repeated columns are kept, and a
            // product adds them up.
            const int j = i + (spread && offset ? static_cast<int>(next() % (2 * spread)) - spread : offset);
            // Rows near either end lose entries, so their lengths differ: without scattering, row
            // 1 of the cube of side 100 keeps columns 1, 2, 101 and 10001.
            if (j < 1 || j > s.n) continue;
            s.ja.append(j);
            s.a.append(1.0 + j % 7);
        }
        s.ia.append(static_cast<int>(s.ja.size()) + 1);
    }
    s.x = Array<double>(s.n, 0.5);
    s.y = Array<double>(s.n, 0.0);
    return s;
}

System& system(int which) {
    static System systems[] = {make(100, 0), make(100, 20000)};
    return systems[which];
}

/// The rows by decreasing length, cut into jagged diagonals.
struct Jagged {
    int njd = 0;
    Array<int> perm, jdptr, ja;
    Array<double> a;
    explicit Jagged(const System& s) : perm(s.n), ja(s.ja.size()), a(s.a.size()) {
        Array<int> length(s.n);
        for (int i = 1; i <= s.n; ++i) length(i) = s.ia(i + 1) - s.ia(i);
        icntsd(s.n, length, perm, 0, 7);
        // The longest row comes first and sets the number of diagonals.
        njd = length(perm(1));
        int next = 1;
        for (int j = 0; j < njd; ++j) {
            jdptr.append(next);
            // Decreasing lengths allow the loop to stop at the first row that is too short.
            // Lengths 3, 1, 2 give the order 1, 3, 2 and diagonals of 3, 2 and 1 entries, so jdptr
            // becomes 1, 4, 6, 7.
            for (int i = 1; i <= s.n && length(perm(i)) > j; ++i, ++next) {
                ja(next) = s.ja(s.ia(perm(i)) + j);
                a(next) = s.a(s.ia(perm(i)) + j);
            }
        }
        jdptr.append(next);
    }
};

void bare_product(int n, const int* ia, const int* ja, const double* a, const double* x, double* y) {
    for (int i = 0; i < n; ++i) {
        double sum = 0;
        for (int k = ia[i]; k < ia[i + 1]; ++k) sum += a[k - 1] * x[ja[k - 1] - 1];
        y[i] = sum;
    }
}

void bare_loop(benchmark::State& state) {
    System& s = system(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        bare_product(s.n, s.ia.data(), s.ja.data(), s.a.data(), s.x.data(), s.y.data());
        benchmark::ClobberMemory();
    }
}
void csrmvy_rows(benchmark::State& state) {
    System& s = system(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        csrmvy(s.n, s.ia, s.ja, s.a, s.x, s.y);
        benchmark::ClobberMemory();
    }
}
void jadmv_jagged(benchmark::State& state) {
    System& s = system(static_cast<int>(state.range(0)));
    const Jagged j(s);
    for (auto _ : state) {
        // The permutation is not passed, so putting y back into the original row order is no part
        // of this time.
        jadmv(s.n, j.njd, j.jdptr, j.ja, j.a, s.x, s.y);
        benchmark::ClobberMemory();
    }
}

// The argument is the index into the table of systems: 0 for the cube, 1 for the scattered
// columns.
#define COMPARED(name) \
    BENCHMARK(name)->ArgName("scattered")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->MinTime(1.0)
COMPARED(bare_loop);
COMPARED(csrmvy_rows);
COMPARED(jadmv_jagged);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
