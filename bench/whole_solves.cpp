// Whole solves, side by side with bare loops and with well-known libraries.
//
//   iterations   BiCGStab without a preconditioner, 100 iterations: the library, and the method as bare loops
//   around       a solve that ends before its first iteration (checks, copies, change of format, set-up of the
//                method, the solution in the run report), in products A x
//   ilut         BiCGStab with an incomplete factorization: the library, and Eigen at about equal fill
#include <benchmark/benchmark.h>
#include <chrono>

#include "bench/grids.h"
#include "kx4/driver/entry.h"

#include <eigen3/Eigen/Sparse>

namespace torvenix {

namespace {

struct Outcome {
    int iterations, status;
    double norm;
};

Outcome solve(const Grid& s, int type, int maxit, double rtol, double drop = 0, int lsize = 0, int ordering = 0) {
    Array<double> b(s.n, 1.0), x(s.n);
    Outcome outcome;
    int nordcod = 0;
    expsolv(s.n, s.ia.data(), s.ja.data(), s.a.data(), b.data(), x.data(), 35, 0, maxit, ordering, nordcod, type,
            drop, lsize, rtol, 0, 0, 0, outcome.iterations, outcome.norm, outcome.status);
    return outcome;
}

void multiply(const Grid& s, const double* x, double* y) {
    const int *ia = s.ia.data(), *ja = s.ja.data();
    const double* a = s.a.data();
    for (int i = 0; i < s.n; ++i) {
        double sum = 0;
        for (int k = ia[i] - 1; k < ia[i + 1] - 1; ++k) sum += a[k] * x[ja[k] - 1];
        y[i] = sum;
    }
}

double dot(int n, const double* x, const double* y) {
    double sum = 0;
    for (int i = 0; i < n; ++i) sum += x[i] * y[i];
    return sum;
}

double bare_bicgstab(const Grid& s, int iterations) {
    const int n = s.n;
    Array<double> x(n, 0.0), r(n, 1.0), shadow(n, 1.0), p(n, 0.0), v(n, 0.0), t(n);
    double rho = 1, alpha = 0, omega = 1, norm = 0;
    for (int step = 0; step < iterations; ++step) {
        const double rho_new = dot(n, shadow.data(), r.data());
        const double beta = rho_new / rho * (alpha / omega);
        rho = rho_new;
        for (int i = 1; i <= n; ++i) p(i) = r(i) + beta * (p(i) - omega * v(i));
        multiply(s, p.data(), v.data());
        alpha = rho / dot(n, shadow.data(), v.data());
        for (int i = 1; i <= n; ++i) r(i) -= alpha * v(i);
        multiply(s, r.data(), t.data());
        omega = dot(n, t.data(), r.data()) / dot(n, t.data(), t.data());
        for (int i = 1; i <= n; ++i) x(i) += alpha * p(i) + omega * r(i);
        for (int i = 1; i <= n; ++i) r(i) -= omega * t(i);
        norm = std::sqrt(dot(n, r.data(), r.data()));
    }
    return norm;
}

Grid system(const benchmark::State& state) {
    return grid(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)), 0.5);
}

void library_iterations(benchmark::State& state) {
    const Grid s = system(state);
    for (auto _ : state) benchmark::DoNotOptimize(solve(s, 0, 99, 0));
}
void bare_iterations(benchmark::State& state) {
    const Grid s = system(state);
    for (auto _ : state) benchmark::DoNotOptimize(bare_bicgstab(s, 100));
}

void library_around(benchmark::State& state) {
    const Grid s = system(state);
    const Array<double> x(s.n, 1.0);
    Array<double> y(s.n, 0.0);
    using clock = std::chrono::steady_clock;
    std::chrono::duration<double> solves{}, products{};
    for (auto _ : state) {
        const auto start = clock::now();
        benchmark::DoNotOptimize(solve(s, 0, 1, 1));
        const auto middle = clock::now();
        multiply(s, x.data(), y.data());
        solves += middle - start;
        products += clock::now() - middle;
    }
    state.counters["products"] = solves / products;
}

/// The matrix as Eigen reads it: compressed columns of the transpose are the rows.
Eigen::SparseMatrix<double, Eigen::RowMajor> as_eigen(const Grid& s) {
    Eigen::SparseMatrix<double, Eigen::RowMajor> m(s.n, s.n);
    m.resizeNonZeros(s.ja.size());
    for (int i = 0; i <= s.n; ++i) m.outerIndexPtr()[i] = s.ia.data()[i] - 1;
    for (std::int64_t k = 0; k < s.ja.size(); ++k) {
        m.innerIndexPtr()[k] = s.ja.data()[k] - 1;
        m.valuePtr()[k] = s.a.data()[k];
    }
    return m;
}

void library_ilut(benchmark::State& state) {
    const Grid s = system(state);
    Outcome outcome;
    for (auto _ : state) outcome = solve(s, 40, 1000, 1e-8, 1e-3, 5);
    state.counters["iterations"] = outcome.iterations;
}
void eigen_ilut(benchmark::State& state) {
    const Grid s = system(state);
    const auto matrix = as_eigen(s);
    const Eigen::VectorXd b = Eigen::VectorXd::Ones(s.n);
    for (auto _ : state) {
        Eigen::BiCGSTAB<Eigen::SparseMatrix<double, Eigen::RowMajor>, Eigen::IncompleteLUT<double>> solver;
        solver.preconditioner().setDroptol(1e-3);
        solver.preconditioner().setFillfactor(3);
        solver.setTolerance(1e-8);
        solver.compute(matrix);
        const Eigen::VectorXd x = solver.solve(b);
        benchmark::DoNotOptimize(x.data());
        state.counters["iterations"] = static_cast<double>(solver.iterations());
    }
}

#define GRIDS                  \
    Args({2, 10'000})          \
        ->Args({2, 100'000})   \
        ->Args({2, 1'000'000}) \
        ->Args({3, 100'000})   \
        ->Args({3, 1'000'000}) \
        ->Unit(benchmark::kMillisecond)
BENCHMARK(library_iterations)->GRIDS;
BENCHMARK(bare_iterations)->GRIDS;
BENCHMARK(library_around)->GRIDS;
BENCHMARK(library_ilut)->GRIDS;
BENCHMARK(eigen_ilut)->GRIDS;

}  // namespace

}  // namespace torvenix
BENCHMARK_MAIN();
