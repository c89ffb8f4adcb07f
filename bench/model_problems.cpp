// Generating a model problem takes time in proportion to its entries: the rate must not fall with the size.
#include <benchmark/benchmark.h>

#include <cmath>

#include "kx4/testgen/block_matrices.h"
#include "kx4/testgen/catalogue.h"
#include "kx4/testgen/finite_elements.h"
#include "kx4/testgen/generate.h"
#include "kx4/testgen/meshes.h"
#include "kx4/testgen/sample_meshes.h"

namespace {

using namespace torvenix;

// Times three ways to make a matrix: imgen3 for several problem types, blkgen, and repeated
// refinement of a mesh followed by assembly. Each reports items per second, an item being one
// entry of the matrix, so the rates for 10000 and 1000000 can be compared directly. This function
// builds a new matrec in each round, while the other two reuse arrays allocated before the loop.
void generated(benchmark::State& state, problem_type type, int dimensions) {
    ordpar problem;
    problem.gentype = type;
    problem.n = static_cast<int>(state.range(0));
    // Rounded, not cut off, since pow may return just under 100 for the cube root of 1000000. For
    // 10000 in three dimensions it gives 22.
    problem.nx = problem.ny = problem.nz = static_cast<int>(std::lround(std::pow(problem.n, 1.0 / dimensions)));
    problem.function = 2;
    int entries = 0;
    for (auto _ : state) {
        matrec matrix;
        imgen3(problem, matrix);
        entries = matrix.mnnz;
    }
    state.SetItemsProcessed(state.iterations() * entries);
}

void growing_blocks(benchmark::State& state) {
    const int n = static_cast<int>(state.range(0)), nb = 2 * static_cast<int>(std::sqrt(n));
    Array<int> ia(n + 1), ja(7 * n);
    Array<double> a(7 * n);
    int nrow = 0, ncol = 0, ierr = 0;
    for (auto _ : state) blkgen(nb, nrow, ncol, a, ja, ia, 7 * n, ierr);
    // The pointers count from 1, so the one after the last row is the number of entries plus 1.
    state.SetItemsProcessed(state.iterations() * (ia(nrow + 1) - 1));
}

/// The unit square, refined until it has that many nodes, and its matrix.
void refined_and_assembled(benchmark::State& state) {
    constexpr int ndeg = 8;
    // Refinement stops at the first mesh with at least the nodes asked for, so the arrays need
    // room for what the last step adds beyond them.
    const int nodes = static_cast<int>(state.range(0)), room = 4 * nodes;
    Array<double> x(room), y(room), f(room), a(7 * room);
    Array<int> code(room), elem(6 * room), adj(ndeg * room), parents(2 * room), ia(room + 1), ja(7 * room);
    int n = 0, ne = 0, ierr = 0;
    for (auto _ : state) {
        femmsh1(n, ne, 3, x, y, code, elem);
        while (n < nodes) femrefn(n, ne, elem, 3, ndeg, x, y, adj, parents, code, room, 2 * room, ierr);
        femprbb(n, ne, 3, 0, x, y, elem, code, {}, a, ja, ia, f, ierr, femmatk);
    }
    state.SetItemsProcessed(state.iterations() * (ia(n + 1) - 1));
}

void sizes(benchmark::internal::Benchmark* b) { b->Arg(10000)->Arg(1000000)->Unit(benchmark::kMillisecond); }

BENCHMARK_CAPTURE(generated, poisson_2d, square_dirichlet, 2)->Apply(sizes);
BENCHMARK_CAPTURE(generated, poisson_3d, box_neumann, 3)->Apply(sizes);
BENCHMARK_CAPTURE(generated, convection, convection_diffusion_2d, 2)->Apply(sizes);
BENCHMARK_CAPTURE(generated, elliptic, general_elliptic_3d, 3)->Apply(sizes);
BENCHMARK_CAPTURE(generated, band, toeplitz_pentadiagonal, 1)->Apply(sizes);
BENCHMARK(growing_blocks)->Apply(sizes);
BENCHMARK(refined_and_assembled)->Apply(sizes);

}  // namespace

BENCHMARK_MAIN();
