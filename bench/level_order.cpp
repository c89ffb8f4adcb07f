// Triangular solves in the given order and in level order: one application, what the rearrangement costs, and a
// whole iteration of BiCGStab. CPU time, the best of some rounds in which the two sides take turns.
//
//     bench_level_order [largest number of unknowns]
#include "kx4/sparse/level_order.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <limits>

#include "bench/grids.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/driver/format_change.h"
#include "kx4/driver/preconditioner_build.h"
#include "kx4/driver/preconditioner_solve.h"
#include "kx4/driver/true_residual.h"
#include "kx4/krylov/bicgstab.h"
#include "kx4/platform/blas.h"

namespace torvenix {
namespace {

constexpr int iterations = 10;

/// best := the microseconds of this work, if they are fewer.
template <class Work>
void time(double& best, Work work) {
    // clock counts the processor time of this process, so waiting for other programs does not add
    // to it.
    const std::clock_t start = std::clock();
    work();
    best = std::min(best, 1e6 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
}

// Answers the requests of the solver until it ends. ist is new in each call, so every run starts
// afresh.
void iterate(int n, const matrec& matrix, PreconditionerSolve& solve, creals b, reals w) {
    kryist ist;
    kryrst rst;
    kryrep rep;
    ist.iside = 2;
    ist.imaxit = iterations - 1;
    // BiCGStab makes two products an iteration, so this limit leaves room for all of them.
    ist.imaxmv = 2 * iterations;
    do {
        bicgsrc(n, b, w, ist, rst, rep);
        // isrc and itgt count from 0 while part counts from 1.
        const reals source = w.part(ist.isrc + 1, n), target = w.part(ist.itgt + 1, n);
        if (ist.ireq == ask_product) matrix_product(n, matrix, source, target);
        if (ist.ireq == ask_solve) solve(source, target);
        if (ist.ireq == ask_dot) rst.rresult = ddot(n, source, target);
        if (ist.ireq == ask_norm) rst.rresult = dmaxab(n, source);
    } while (ist.ireq != ask_end);
    if (ist.iiter != iterations) std::printf("    (ended after %d iterations)\n", ist.iiter);
}

void measure(const char* name, const Grid& g, int type) {
    const int n = g.n;
    const Reserve memory(1000 * std::int64_t{n});  // as in a solve
    matrec matrix;
    matrix.mstfmt = by_rows;
    matrix.mrowp = g.ia;
    matrix.mcoli = g.ja;
    matrix.mvals = g.a;
    precpar parameters;
    parameters.ptype = type;
    parameters.pdrop = 1e-3;
    parameters.plsize = 5;
    precsum summary;
    prcreal real_summary;
    prcobj built;
    int info;
    // Built once and outside the timing; both sides start from this same result.
    precn1(summary, real_summary, n, info, matrix, built, parameters);
    // The iteration multiplies with this copy in another format; the preconditioner is still set
    // up from the matrix by rows.
    matrec jagged = matrix;
    mfchng(n, jagged_rows, jagged);
    Array<double> b(n), w(8 * std::int64_t{n} + 5);
    // The remainder keeps the integer product small: at most 1000 * 500000 = 5 * 10^8 for the
    // largest grid run here.
    for (int i = 1; i <= n; ++i) b(i) = std::sin(i % 1001 * i);

    // Side 0 asks for more rows than a matrix can have and so keeps the given order; side 1 uses
    // the default limits.
    const LevelLimits limits[] = {{.fewest_rows = std::numeric_limits<int>::max()}, {}};
    double set_up[] = {1e99, 1e99}, application[] = {1e99, 1e99}, run[] = {1e99, 1e99};
    // More rounds for small systems: 10000 unknowns get 30, 100000 get 5 and 500000 get 4.
    for (int round = std::clamp(500'000 / n, 4, 30); round > 0; --round)
        for (const int side : {0, 1}) {
            // Each set-up gets its own copy, made before the timing, so neither side meets what
            // the other did to it.
            prcobj p = built;
            // The optional lets the construction alone be timed while the object lives on for the
            // applications.
            std::optional<PreconditionerSolve> solve;
            time(set_up[side], [&] { solve.emplace(n, matrix, parameters, p, limits[side]); });
            for (int k = 0; k < 3; ++k) time(application[side], [&] { (*solve)(b, w); });
            // A path has 3n - 2 entries and is left out, so its run times stay at 1e99 and the
            // columns for the iteration are not printed. A 2-D grid has nearly 5n.
            if (g.ja.size() > 3 * n)
                time(run[side], [&] { iterate(n, jagged, *solve, b, w); });  // a path is solved at once
        }
    // The last figure is the extra set-up of the level order in plain applications: 900 more
    // microseconds at 300 an application print as 3.0.
    std::printf("%-12s %7d %5d %9.0f %7.0f %9.1f", name, n, type, application[0], application[1],
                (set_up[1] - set_up[0]) / application[0]);
    if (run[0] < 1e99)
        std::printf(" %11.0f %7.0f %6.2f", run[0] / iterations, run[1] / iterations, run[1] / run[0]);
    std::printf("\n");
}

// A tridiagonal matrix with 2 on the diagonal and -1 beside it; the bounds of j cut off the
// neighbours beyond both ends. For n = 3 the rows have 2, 3 and 2 entries. Every unknown is tied
// to the one before it, so no two rows of a solve along the path can go together.
Grid path(int n) {
    Grid g{.n = n, .ja = {}, .a = {}};
    for (int i = 1; i <= n; ++i) {
        for (int j = std::max(i - 1, 1); j <= std::min(i + 1, n); ++j) {
            g.ja.append(j);
            g.a.append(i == j ? 2 : -1);
        }
        g.ia.append(static_cast<int>(g.ja.size()) + 1);
    }
    return g;
}

}  // namespace
}  // namespace torvenix

int main(int count, char** arguments) {
    using namespace torvenix;
    // atoi gives 0 for text that is not a number; then only the heading is printed.
    const int largest = count > 1 ? std::atoi(arguments[1]) : 500'000;
    session().levels.outunit = -1;
    std::printf(
        "microseconds; the set-up in plain applications\n"
        "                              application                  iteration\n"
        "            unknowns  type     plain  levels    set-up       plain  levels  ratio\n");
    for (const int unknowns : {10'000, 100'000, 500'000}) {
        // The sizes ascend, so the first one too large ends the run.
        if (unknowns > largest) break;
        for (const int type : {30, 10, 40}) {
            measure("2-D", grid(2, unknowns, 0.1), type);
            measure("3-D", grid(3, unknowns, 0.1), type);
        }
        // The other ordering and the path run with one type only, which makes 3 * 2 + 2 = 8 rows
        // of the table for each size.
        measure("min. degree", in_minimum_degree_order(grid(2, unknowns, 0.1)), 30);
        measure("path", path(unknowns), 30);
    }
}
