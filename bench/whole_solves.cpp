// Whole solves side by side: the library, the same methods as bare loops over raw arrays, and well-known libraries.
// Times are CPU milliseconds, the best of some rounds in which the two sides take turns.
//
//     bench_whole_solves [largest number of unknowns]
#include <suitesparse/klu.h>

#include <Eigen/Sparse>
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <utility>
#include <vector>

#include "bench/grids.h"
#include "kx4/driver/entry.h"
#include "kx4/incomplete/ilut.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {
namespace {

// Two solvers at a time are run on the same grid problem and their CPU times compared. For a size,
// a dimension and a wind, main calls measure, which builds one System and hands pairs of callables
// to compare. Pointers and indices in a System count from 1: the bare loops subtract 1 as they go,
// while Eigen and KLU work on shifted copies made before the timing. The library's solve and the
// bare iterate both write their solution to the x of the System, so it holds that of the latest
// run.
struct System : Grid {
    Array<double> b, x;
    // The base is built first, so n is already the order of the grid when b and x take their
    // length from it.
    explicit System(Grid grid) : Grid(std::move(grid)), b(n), x(n) {
        for (int i = 1; i <= n; ++i) b(i) = std::sin(i % 1001 * i);
    }
};

// Zero means not reported: compare prints a pair of figures only when the library's own is not
// zero.
struct Outcome {
    int iterations = 0;
    double fill = 0;  ///< entries of the factors in a row
};

// Processor time of the process in milliseconds: waiting does not count, but several threads would
// add up.
double now() { return 1e3 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

// Prints the fastest time of either side, but the Outcome of its last round.
template <class Library, class Other>
void compare(const System& s, const char* work, const char* other, Library library, Other bare) {
    double time[2] = {1e99, 1e99};
    Outcome outcome[2];
    // 10,000 unknowns would give 50 rounds and are held to 20; 100,000 give 5; 1,000,000 give 0,
    // raised to 2.
    for (int round = std::clamp(500'000 / s.n, 2, 20); round > 0; --round)
        for (const int side : {0, 1}) {
            const double start = now();
            outcome[side] = side == 0 ? library() : bare();
            time[side] = std::min(time[side], now() - start);
        }
    // A ratio below 1 means that kx4 was faster: 30 ms against 40 ms prints 0.75.
    std::printf("    %-32s %9.2f   %-10s %9.2f   ratio %4.2f", work, time[0], other, time[1], time[0] / time[1]);
    if (outcome[0].iterations) std::printf("   iterations %d, %d", outcome[0].iterations, outcome[1].iterations);
    if (outcome[0].fill > 0) std::printf("   fill %.1f, %.1f", outcome[0].fill, outcome[1].fill);
    std::printf("\n");
    std::fflush(stdout);
}

// ---- the library

constexpr double drop_tolerance = 1e-3;
// Used by both solve and factorize, so the factorization timed alone has the same limits as the
// one within a whole solve.
constexpr int extra_entries = 5;

// The absolute tolerance is 0, so with `tolerance` 0 as well only a residual of exactly zero meets
// the criterion, and the run otherwise goes on to `limit`.
Outcome solve(System& s, int type, int limit, double tolerance) {
    Array<double> b = s.b;  // a solve may permute it
    Outcome outcome;
    double norm;
    int nordcod = 0, status;
    expsolv(s.n, s.ia.data(), s.ja.data(), s.a.data(), b.data(), s.x.data(), 35, 0, limit, 0, nordcod, type,
            drop_tolerance, extra_entries, tolerance, 0, 0, 0, outcome.iterations, norm, status);
    return outcome;
}

Outcome factorize(const System& s) {
    // These begin empty and are released on return, so each round pays for its memory again.
    Array<int> ptr, dpos, ind;
    Array<double> val;
    int room, modifications, size, size_l, size_u, info, lsize = extra_entries;
    ilut1(s.n, s.ia, s.ja, s.a, ptr, dpos, ind, val, room, 1e-16, modifications, drop_tolerance, lsize, 0, size,
          size_l, size_u, info);
    return {.fill = static_cast<double>(size) / s.n};
}

// ---- bare loops

void multiply(const Grid& s, const double* x, double* y) {
    // Row i lies at ia[i] - 1 up to ia[i + 1] - 2: pointers 1, 4 put row 0 at 0 to 2. x and y must
    // not overlap, since later rows still read x.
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

// Keeps L and U in one array on the pattern of A, with the unit diagonal of L left out and the
// diagonal of U stored inverted. The grid is held by reference and must outlive this object. Its
// rows must be sorted by column and contain their diagonal entry.
struct BareIlu0 {
    const Grid& s;
    std::vector<double> a;
    std::vector<int> diagonal;

    explicit BareIlu0(const Grid& grid) : s(grid), a(s.a.begin(), s.a.end()), diagonal(s.n) {
        const int *ia = s.ia.data(), *ja = s.ja.data();
        // Maps a column to its position in the current row, -1 where the row has no entry. Erasing
        // just the marks of that row keeps the cost in step with the entries.
        std::vector<int> place(s.n, -1);
        for (int i = 0; i < s.n; ++i) {
            const int first = ia[i] - 1, end = ia[i + 1] - 1;
            for (int k = first; k < end; ++k) place[ja[k] - 1] = k;
            int k = first;
            // Goes through the columns left of the diagonal in rising order and stops with k on
            // the diagonal itself.
            for (int j; (j = ja[k] - 1) < i; ++k) {
                // The pivot of row j is already inverted. For a tridiagonal matrix with 4 and -1,
                // row 1 gets the multiplier -1 * 0.25 = -0.25 and the pivot 4 - 0.25 = 3.75.
                a[k] *= a[diagonal[j]];
                // An update for a column outside row i is dropped, which keeps the factor on the
                // pattern of A.
                for (int u = diagonal[j] + 1; u < ia[j + 1] - 1; ++u)
                    if (place[ja[u] - 1] >= 0) a[place[ja[u] - 1]] -= a[k] * a[u];
            }
            a[k] = 1 / a[k];
            diagonal[i] = k;
            for (k = first; k < end; ++k) place[ja[k] - 1] = -1;
        }
    }
    // Solves L z = r downwards, then U z = z upwards in place. r and z may be the same array, as
    // r[i] is read before z[i] is written.
    void apply(const double* r, double* z) const {
        const int *ia = s.ia.data(), *ja = s.ja.data();
        for (int i = 0; i < s.n; ++i) {
            double sum = r[i];
            for (int k = ia[i] - 1; k < diagonal[i]; ++k) sum -= a[k] * z[ja[k] - 1];
            z[i] = sum;
        }
        for (int i = s.n - 1; i >= 0; --i) {
            double sum = z[i];
            for (int k = diagonal[i] + 1; k < ia[i + 1] - 1; ++k) sum -= a[k] * z[ja[k] - 1];
            z[i] = sum * a[diagonal[i]];
        }
    }
};

/// BiCGStab, without a preconditioner when `ilu` is null.
Outcome iterate(System& s, int iterations, const BareIlu0* ilu) {
    const int n = s.n;
    // Room for seven vectors, of which five are used without a preconditioner. The zeros matter:
    // the first step reads p and v before anything is written there.
    std::vector<double> memory(7 * std::size_t(n));
    double* next = memory.data();
    const auto vector = [&] { return std::exchange(next, next + n); };
    double *const r = vector(), *const shadow = vector(), *const p = vector(), *const v = vector();
    // Without a preconditioner these are p and r themselves, so the updates below serve both
    // cases.
    double *const t = vector(), *const p_hat = ilu ? vector() : p, *const r_hat = ilu ? vector() : r;
    double* const x = s.x.data();
    std::fill_n(x, n, 0.0);
    std::copy_n(s.b.data(), n, r);
    std::copy_n(r, n, shadow);
    // With alpha 0 the first beta is 0, so the first direction is the residual.
    double rho = 1, alpha = 0, omega = 1, norm = 0;
    for (int step = 0; step < iterations; ++step) {
        const double rho_new = dot(n, shadow, r), beta = rho_new / rho * (alpha / omega);
        rho = rho_new;
        for (int i = 0; i < n; ++i) p[i] = r[i] + beta * (p[i] - omega * v[i]);
        if (ilu) ilu->apply(p, p_hat);
        multiply(s, p_hat, v);
        alpha = rho / dot(n, shadow, v);
        for (int i = 0; i < n; ++i) r[i] -= alpha * v[i];
        if (ilu) ilu->apply(r, r_hat);
        multiply(s, r_hat, t);
        // The omega that makes r - omega t shortest.
        omega = dot(n, t, r) / dot(n, t, t);
        // Must come before the update of r, because r_hat may be r itself.
        for (int i = 0; i < n; ++i) x[i] += alpha * p_hat[i] + omega * r_hat[i];
        for (int i = 0; i < n; ++i) r[i] -= omega * t[i];
        norm = dot(n, r, r);
    }
    // A sum of squares fails this test only when it is not a number, which is reported as -1.
    return {.iterations = norm >= 0 ? iterations : -1};
}

// ---- other libraries

class EigenSolver {
public:
    explicit EigenSolver(const System& s) : s_(s) {
        Array<int> pointer = s.ia, column = s.ja;
        for (int& p : pointer) --p;
        for (int& c : column) --c;
        // The assignment copies the mapped arrays, so the shifted ones may go at the end of the
        // constructor.
        matrix_ = Eigen::Map<const Matrix>(s.n, s.n, column.size(), pointer.data(), column.data(), s.a.data());
        solver_.preconditioner().setDroptol(drop_tolerance);
        solver_.preconditioner().setFillfactor(s.ja.size() < 6 * std::int64_t{s.n} ? 5 : 4);  // for equal fill
        solver_.setTolerance(1e-8);
    }
    Outcome factorize() {
        solver_.compute(matrix_);
        return {.fill = solver_.preconditioner().entries() / s_.n};
    }
    Outcome solve() {
        // Factorizes anew in each round, since the solve of kx4 it is compared with starts from
        // the bare matrix too.
        factorize();
        const Eigen::VectorXd x = solver_.solve(Eigen::Map<const Eigen::VectorXd>(s_.b.data(), s_.n));
        return {.iterations = static_cast<int>(solver_.iterations())};
    }

private:
    using Matrix = Eigen::SparseMatrix<double, Eigen::RowMajor>;
    // Derived to reach the protected m_lu, which holds both factors in one matrix.
    struct Ilut : Eigen::IncompleteLUT<double> {
        double entries() const { return static_cast<double>(m_lu.nonZeros()); }
    };
    const System& s_;
    // The solver refers to this matrix after compute, so it must stay in place and unchanged.
    Matrix matrix_;
    Eigen::BiCGSTAB<Matrix, Ilut> solver_;
};

class Klu {
public:
    explicit Klu(const System& s) : s_(s), column_(s.n + 1), row_(s.ja.size()), value_(s.ja.size()) {
        // The rows of the transpose are the columns of A, the form KLU reads. The shift to indices
        // from 0 has to wait until this is done.
        trnrec(s.n, s.n, s.ia, s.ja, s.a, column_, row_, value_);
        for (int& c : column_) --c;
        for (int& r : row_) --r;
        klu_defaults(&common_);
        common_.btf = 0;
        // A negative value turns off both the scaling of rows and the check of the input.
        common_.scale = -1;
        common_.tol = 1;  // partial pivoting, like ours
    }
    Outcome solve() {
        // Null permutations keep the order as given; measure has already reordered the system.
        klu_symbolic* symbolic = klu_analyze_given(s_.n, column_.data(), row_.data(), nullptr, nullptr, &common_);
        klu_numeric* numeric = klu_factor(column_.data(), row_.data(), value_.data(), symbolic, &common_);
        // klu_solve overwrites the right-hand side with the solution.
        Array<double> x = s_.b;
        klu_solve(symbolic, numeric, s_.n, 1, x.data(), &common_);
        klu_free_numeric(&numeric, &common_);
        klu_free_symbolic(&symbolic, &common_);
        return {};
    }

private:
    const System& s_;
    Array<int> column_, row_;
    Array<double> value_;
    klu_common common_;
};

// ----

/// What a solve does around its iterations, in products A x: checks, copies, the change of format, a last look at
/// b - A x, the report. The solution, which the report always lists, stands apart.
void measure_around(System& s) {
    Array<double> y(s.n);
    int iterations = 0;
    const auto best = [&](auto work) {
        double time = 1e99;
        // 10,000 unknowns give 100 rounds, 100,000 give 20 and 1,000,000 give 5.
        for (int round = std::clamp(2'000'000 / s.n, 5, 100); round > 0; --round) {
            const double start = now();
            work();
            time = std::min(time, now() - start);
        }
        return time;
    };
    // So loose a tolerance ends the solve within a few iterations, which leaves the work around
    // them visible.
    const double whole = best([&] { iterations = solve(s, 0, 10, 0.9).iterations; });
    // Has to run before the calls of iterate, which overwrite the solution in s.x.
    const double listing = best([&] {
        open_to_write(3, "kx4.out");
        write_column(3, s.x);
        close_channel(3);
    });
    const double once = best([&] { iterate(s, 1, nullptr); });
    // The difference of 11 steps and 1 is ten steps without the setup: 23 ms and 3 ms give 2 ms a
    // step, so 4 ms for two iterations.
    const double iterating = (best([&] { iterate(s, 11, nullptr); }) - once) / 10 * iterations;
    const double product = best([&] { multiply(s, s.b.data(), y.data()); });
    std::printf("    around %d iteration: %.1f products; to list the solution: %.1f\n", iterations,
                (whole - listing - iterating) / product, listing / product);
}

void measure(int dimensions, int unknowns, double wind) {
    System s(grid(dimensions, unknowns, wind));
    std::printf("%d-D %s, %d unknowns\n", dimensions, wind == 0 ? "Poisson" : "convection-diffusion", s.n);
    measure_around(s);
    compare(
        s, "100 iterations", "bare loops", [&] { return solve(s, 0, 99, 0); },
        [&] { return iterate(s, 100, nullptr); });
    compare(
        s, "ILU(0) and 100 iterations", "bare loops", [&] { return solve(s, 30, 99, 0); },
        [&] {
            // Built inside the callable so that the factorization is timed, as it is on the other
            // side.
            const BareIlu0 ilu(s);
            return iterate(s, 100, &ilu);
        });

    EigenSolver eigen(s);
    compare(
        s, "ILUT", "Eigen", [&] { return factorize(s); }, [&] { return eigen.factorize(); });
    compare(
        s, "ILUT and BiCGStab to 1e-8", "Eigen", [&] { return solve(s, 40, 5000, 1e-8); },
        [&] { return eigen.solve(); });

    if (s.n > (dimensions == 2 ? 200'000 : 20'000)) return;  // its limit on space
    // Ordered once outside the timing, so both sides factorize the same reordered matrix.
    System ordered(in_minimum_degree_order(s));
    Klu klu(ordered);
    compare(
        ordered, "sparse LU", "KLU", [&] { return solve(ordered, 380, 0, 1e-8); }, [&] { return klu.solve(); });
}

}  // namespace
}  // namespace torvenix

int main(int count, char** arguments) {
    // Text that is not a number reads as 0, below the first size, and only the heading is printed.
    const int largest = count > 1 ? std::atoi(arguments[1]) : 1'000'000;
    std::printf("CPU milliseconds: kx4, then the other\n");
    for (int unknowns = 10'000; unknowns <= largest; unknowns *= 10)
        for (const int dimensions : {2, 3})
            for (const double wind : {0.0, 0.4}) torvenix::measure(dimensions, unknowns, wind);
}
