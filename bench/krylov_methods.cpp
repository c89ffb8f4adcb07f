// An iteration must cost what its arithmetic costs: every method beside the same method as bare loops over raw
// arrays, on the 5-point Laplacian with the number of unknowns given. The time is that of 30 iterations.
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "bench/grids.h"
#include "kx4/common/vectors.h"
#include "kx4/krylov/bicgstab.h"
#include "kx4/krylov/gmres_gram_schmidt.h"
#include "kx4/krylov/gmres_householder.h"
#include "kx4/krylov/stopping_test.h"
#include "kx4/krylov/tfqmr.h"
#include "kx4/platform/blas.h"

using namespace torvenix;

namespace {

// Used by both sides: the number of steps, the restart length of GMRES and the number of its basis
// vectors.
constexpr int iterations = 30;

// The grid is a base class, so it is complete before b is given its length n.
struct System : Grid {
    std::vector<double> b;

    explicit System(std::int64_t unknowns) : Grid(grid(2, static_cast<int>(unknowns), 0.1)), b(n) {
        // From here on the pointers and columns count from 0. The library methods never see the
        // matrix, only the products made by multiply, so the shift does not touch them.
        for (int& pointer : ia) --pointer;  // for the bare loops
        for (int& column : ja) --column;
        for (int i = 0; i < n; ++i) b[i] = std::sin(i);
    }
    // y must not overlap x: each row is stored while later rows still read x.
    void multiply(const double* x, double* y) const {
        const int *pointer = ia.data(), *column = ja.data();
        const double* value = a.data();
        for (int i = 0; i < n; ++i) {
            double sum = 0;
            for (int k = pointer[i]; k < pointer[i + 1]; ++k) sum += value[k] * x[column[k]];
            y[i] = sum;
        }
    }
};

/// Both sides work in the same memory, so that its place does not count.
double* work_vectors(int n, int count) {
    // Grows to the largest request and is kept between benchmarks. Growing may move it, so
    // pointers from an earlier call must not be used after a new one. What an earlier benchmark
    // left there remains, hence every method sets its vectors before it reads them.
    static Array<double> memory;
    const std::int64_t length = std::int64_t{n} * count;
    if (memory.size() < length) {
        memory.resize(length);
        // Touches the new pages now, outside the timed loops.
        memory.fill(0);
    }
    return memory.data();
}

// The bare methods use the library's dot product and norm too, so the comparison shows the cost
// around these kernels, not a difference between them.
double dot(int n, const double* x, const double* y) { return ddot(n, {x, n}, {y, n}); }
double norm(int n, const double* x) { return dmaxab(n, {x, n}); }

// ---- the library

using Method = void (*)(int, creals, reals, kryist&, kryrst&, kryrep&);

// The method never calls back. It returns with a request in ist.ireq and the places of its
// operands, the loop does the work and calls it again, and ask_end finishes the solve. Everything
// the method remembers in between is in w, ist, rst and rep.
void run(benchmark::State& state, int code, Method method) {
    const System s(state.range(0));
    const int n = s.n;
    // 2 * 30 + 14 = 74 vectors, one length for all the methods.
    const int vectors = 2 * iterations + 14;
    const reals w(work_vectors(n, vectors), std::int64_t{n} * vectors);
    const creals b(s.b.data(), n);
    kryist ist;
    kryrst rst;
    kryrep rep;
    for (auto _ : state) {
        // ist outlives the round, so the fields that start a solve are set again each time;
        // otherwise the next round would go on from a finished one.
        ist.imeth = code;
        ist.irestrt = iterations;
        // One less than the 30 that the check below expects, as iiter ends one past this limit.
        ist.imaxit = iterations - 1;
        // Far above the need: BiCGStab and TFQMR make two products an iteration, about 60 in all,
        // so this limit does not end the run.
        ist.imaxmv = 1000;
        ist.istinfo = ist.iiter = ist.istep = ist.icount = 0;
        ist.inmv = 0;
        ist.iresum = 0;
        do {
            method(n, b, w, ist, rst, rep);
            // The places are offsets counted from 0 into the one work array.
            double* const source = w.data() + ist.isrc;
            double* const target = w.data() + ist.itgt;
            switch (ist.ireq) {
                case ask_product: s.multiply(source, target); break;
                // Scalars go back through rst.rresult, which the method reads at its next call.
                case ask_dot: rst.rresult = dot(n, source, target); break;
                case ask_norm: rst.rresult = norm(n, source); break;
                case ask_stopping_test: itstop(ist, rst); break;
            }
        } while (ist.ireq != ask_end);
        // A method that stopped early would look fast, so such a run is reported as an error.
        if (ist.iiter != iterations) state.SkipWithError("another number of iterations");
        benchmark::DoNotOptimize(w.data());
    }
}

// ---- bare loops

struct Vectors {
    // Held in 64 bits so that n * k is computed in 64 bits as well; vector 2 of length 10000
    // begins at offset 20000.
    std::int64_t n;
    double* first;
    Vectors(int order, int count) : n(order), first(work_vectors(order, count)) {}
    double* operator[](int k) const { return first + n * k; }
};

// Always makes all 30 steps; nothing tests for convergence.
void bare_bicgstab(benchmark::State& state) {
    const System s(state.range(0));
    const int n = s.n;
    const Vectors w(n, 6);
    double *x = w[0], *r = w[1], *shadow = w[2], *p = w[3], *v = w[4], *t = w[5];
    for (auto _ : state) {
        // With alpha = 0 and p = v = 0 the first beta is 0, so the first direction is simply the
        // residual, which is b because x starts at 0.
        double rho = 1, omega = 1, alpha = 0;
        for (int i = 0; i < n; ++i) {
            x[i] = p[i] = v[i] = 0;
            r[i] = shadow[i] = s.b[i];
        }
        for (int step = 0; step < iterations; ++step) {
            const double rho_new = dot(n, shadow, r), beta = rho_new / rho * (alpha / omega);
            rho = rho_new;
            for (int i = 0; i < n; ++i) p[i] = r[i] + beta * (p[i] - omega * v[i]);
            s.multiply(p, v);
            alpha = rho / dot(n, shadow, v);
            // From here to the second update r holds the half-step residual; no further vector is
            // needed for it.
            for (int i = 0; i < n; ++i) r[i] -= alpha * v[i];
            s.multiply(r, t);
            // The omega that makes r - omega t shortest.
            omega = dot(n, t, r) / dot(n, t, t);
            for (int i = 0; i < n; ++i) {
                // x must be updated before r in this loop, since it needs the half-step residual
                // that the next line overwrites.
                x[i] += alpha * p[i] + omega * r[i];
                r[i] -= omega * t[i];
            }
            // Nothing uses this norm; it is computed because a method with a stopping test pays
            // for one in each step.
            benchmark::DoNotOptimize(norm(n, r));
        }
    }
}

void bare_tfqmr(benchmark::State& state) {
    const System s(state.range(0));
    const int n = s.n;
    const Vectors w(n, 9);
    double *x = w[0], *shadow = w[1], *q = w[2], *v = w[3], *d = w[4], *y1 = w[5], *y2 = w[6], *ay1 = w[7],
           *ay2 = w[8];
    for (auto _ : state) {
        for (int i = 0; i < n; ++i) {
            x[i] = d[i] = v[i] = ay2[i] = 0;
            shadow[i] = q[i] = y1[i] = s.b[i];
        }
        // With beta = 0 the first v is just the product with y1, and with theta = 0 the first d is
        // just y1.
        double tau = norm(n, q), rho = dot(n, q, q), theta = 0, eta = 0, beta = 0;
        for (int step = 0; step < iterations; ++step) {
            s.multiply(y1, ay1);
            // Gets the product of A with the new direction from products already made, so a step
            // needs two products and not three.
            for (int i = 0; i < n; ++i) v[i] = ay1[i] + beta * (ay2[i] + beta * v[i]);
            const double alpha = rho / dot(n, shadow, v);
            for (int i = 0; i < n; ++i) y2[i] = y1[i] - alpha * v[i];
            for (int half = 0; half < 2; ++half) {
                const double *y = half ? y2 : y1, *ay = half ? ay2 : ay1;
                // The product with y1 was made above for v; only the second half needs a new one.
                if (half) s.multiply(y2, ay2);
                for (int i = 0; i < n; ++i) q[i] -= alpha * ay[i];
                const double kept = theta * theta * eta / alpha;
                // If the norm of q equals tau, theta is 1 and c * c is 1/2: tau shrinks by the
                // square root of 2 and eta is half of alpha.
                theta = norm(n, q) / tau;
                const double c = 1 / std::sqrt(1 + theta * theta);
                tau *= theta * c;
                eta = c * c * alpha;
                for (int i = 0; i < n; ++i) {
                    d[i] = y[i] + kept * d[i];
                    x[i] += eta * d[i];
                }
            }
            const double rho_new = dot(n, shadow, q);
            beta = rho_new / rho;
            rho = rho_new;
            for (int i = 0; i < n; ++i) y1[i] = q[i] + beta * y2[i];
        }
    }
}

/// One cycle; the rotations cost nothing and are left out. Gram-Schmidt is modified or classical.
void bare_gmres(benchmark::State& state, bool modified) {
    const System s(state.range(0));
    const int n = s.n;
    // 31 basis vectors, the last one made by the last step, and x behind them.
    const Vectors basis(n, iterations + 2);
    double* const x = basis[iterations + 1];
    // Holds one column only; each step overwrites the last.
    double h[iterations + 1];
    for (auto _ : state) {
        const double beta = norm(n, s.b.data());
        for (int i = 0; i < n; ++i) {
            x[i] = 0;
            basis[0][i] = s.b[i] / beta;
        }
        for (int j = 0; j < iterations; ++j) {
            double* const w = basis[j + 1];
            s.multiply(basis[j], w);
            const auto subtract = [&](int k) {
                const double* v = basis[k];
                for (int i = 0; i < n; ++i) w[i] -= h[k] * v[i];
            };
            for (int k = 0; k <= j; ++k) {
                h[k] = dot(n, w, basis[k]);
                // Modified: w shrinks at once, so the next dot product sees the reduced vector.
                // Classical: all dot products use the untouched w, and the subtractions follow in
                // a loop of their own.
                if (modified) subtract(k);
            }
            if (!modified)
                for (int k = 0; k <= j; ++k) subtract(k);
            const double size = norm(n, w);
            for (int i = 0; i < n; ++i) w[i] /= size;
        }
        // The last column of h takes the place of the coefficients from the small least-squares
        // problem. The arithmetic is that of a real update, but x is not the solution.
        for (int k = 0; k < iterations; ++k) {
            const double* v = basis[k];
            for (int i = 0; i < n; ++i) x[i] += h[k] * v[i];
        }
        benchmark::DoNotOptimize(x);
    }
}

/// The same with reflectors, whose vectors begin with a 1 that is not stored.
void bare_householder(benchmark::State& state) {
    const System s(state.range(0));
    const int n = s.n;
    // x and z, 30 basis vectors from place 2 on, and 31 reflectors from place 32 on: 63 vectors.
    const Vectors w(n, 2 * iterations + 3);
    std::vector<double> factor(iterations + 1);
    double *x = w[0], *z = w[1];
    const auto basis = [&](int k) { return w[2 + k]; };
    const auto reflector = [&](int k) { return w[2 + iterations + k]; };
    // Applies I - factor u u' in place. Since u is 0 before k and 1 at k, the entries of y before
    // k stay as they are and the 1 is written out in the sum.
    const auto reflect = [&](int k, double* y) {
        const double* u = reflector(k);
        const double t = -factor[k] * (y[k] + dot(n - k - 1, u + k + 1, y + k + 1));
        y[k] += t;
        for (int i = k + 1; i < n; ++i) y[i] += t * u[i];
    };
    // Makes the reflector that clears y below k. sigma takes the sign of y[k], so the sum cannot
    // cancel. For y = (3, 4) and k = 0, sigma is 5, u is (1, 0.5) and factor is 1.6; reflect then
    // gives t = -8 and turns y into (-5, 0).
    const auto append = [&](int k, const double* y) {
        double* const u = reflector(k);
        const double sigma = std::copysign(norm(n - k, y + k), y[k]);
        for (int i = k + 1; i < n; ++i) u[i] = y[i] / (y[k] + sigma);
        factor[k] = (y[k] + sigma) / sigma;
    };
    for (auto _ : state) {
        for (int i = 0; i < n; ++i) {
            x[i] = 0;
            z[i] = s.b[i];
        }
        append(0, z);
        for (int j = 0; j < iterations; ++j) {
            double* const v = basis(j);
            for (int i = 0; i < n; ++i) v[i] = 0;
            v[j] = 1;
            // The basis vector is the product of the reflectors 0 to j applied to a unit vector,
            // so the last one acts first.
            for (int k = j; k >= 0; --k) reflect(k, v);
            s.multiply(v, z);
            // The opposite order: z passes through the reflectors as they were made, before the
            // next one is drawn from its entries from j + 1 on.
            for (int k = 0; k <= j; ++k) reflect(k, z);
            append(j + 1, z);
        }
        for (int k = 0; k < iterations; ++k) {
            const double* v = basis(k);
            // The factors serve as coefficients only to make the update cost what it should.
            for (int i = 0; i < n; ++i) x[i] += factor[k] * v[i];
        }
        benchmark::DoNotOptimize(x);
    }
}

void sizes(benchmark::internal::Benchmark* b) {
    b->Arg(10000)->Arg(100000)->Arg(1000000)->Unit(benchmark::kMillisecond);
}

// The number goes into ist.imeth. gmresgs runs under 21 and 22, where it selects modified or
// classical Gram-Schmidt.
BENCHMARK_CAPTURE(run, bicgstab, 35, bicgsrc)->Apply(sizes);
BENCHMARK(bare_bicgstab)->Apply(sizes);
BENCHMARK_CAPTURE(run, tfqmr, 45, tfqmrrc)->Apply(sizes);
BENCHMARK(bare_tfqmr)->Apply(sizes);
BENCHMARK_CAPTURE(run, gmres_modified, 21, gmresgs)->Apply(sizes);
BENCHMARK_CAPTURE(bare_gmres, modified, true)->Apply(sizes);
BENCHMARK_CAPTURE(run, gmres_classical, 22, gmresgs)->Apply(sizes);
BENCHMARK_CAPTURE(bare_gmres, classical, false)->Apply(sizes);
BENCHMARK_CAPTURE(run, gmres_householder, 20, gmreshh)->Apply(sizes);
BENCHMARK(bare_householder)->Apply(sizes);

}  // namespace

BENCHMARK_MAIN();
