// Matchings of matrices from square grids: time should grow as n log n at most.
#include <benchmark/benchmark.h>

#include <numeric>
#include <random>

#include "kx4/ordering/nonsymmetric_ordering.h"

namespace torvenix {
namespace {

// Builds one square-grid matrix per benchmark, with shuffled rows and values from a fixed seed,
// then times ordn1 on it for five codes and several sizes. Rows are compressed and counted from 1:
// ia(i) is where row i starts in ja and a, and ia(n + 1) is one past the last entry. Matrix, p and
// both result arrays are made before the timed loop and shared by its rounds.
struct Matrix {
    int n;
    Array<int> ia, ja;
    Array<double> a;
};

/// 5-point pattern with random values, the rows in random order.
Matrix shuffled_grid(int n) {
    // Rounds n up to a full square: 100000 gives side 317 and n = 100489.
    int side = 1;
    while (side * side < n) ++side;
    n = side * side;
    std::mt19937 next(1);
    Array<int> row(n);
    std::iota(row.begin(), row.end(), 0);
    std::shuffle(row.begin(), row.end(), next);
    Matrix m{n, Array<int>(n + 1), {}, {}};
    for (int i = 1; i <= n; ++i) {
        m.ia(i) = static_cast<int>(m.ja.size()) + 1;
        const int x = row(i) % side, y = row(i) / side;
        const auto add = [&](int dx, int dy) {
            if (x + dx < 0 || x + dx >= side || y + dy < 0 || y + dy >= side) return;
            m.ja.append((y + dy) * side + x + dx + 1);
            m.a.append(next() / 4294967296.0 - 0.5);
        };
        add(0, -1), add(-1, 0), add(0, 0), add(1, 0), add(0, 1);
    }
    m.ia(n + 1) = static_cast<int>(m.ja.size()) + 1;
    return m;
}

void nonsymmetric_ordering(benchmark::State& state) {
    const int code = static_cast<int>(state.range(0));
    Matrix m = shuffled_grid(static_cast<int>(state.range(1)));
    Array<int> p(m.n + 1);
    Array<double> columns(m.n), rows(m.n);
    for (auto _ : state) {
        int asked = code;
        ordn1(0, -1, m.n, m.n, m.ia, m.ja, m.a, 11, p, asked, 0, columns, rows, 0);
    }
}
BENCHMARK(nonsymmetric_ordering)
    ->ArgsProduct({{1, 32, 33, 34, 35}, {10000, 100000}})
    ->Args({35, 1000000})
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
