// Set-up of the block approximate inverses at a fixed tolerance, on square grids with several unknowns at each
// point: the time per unknown must not grow with the grid.
#include <benchmark/benchmark.h>

#include "bench/grids.h"
#include "kx4/ainv/blocks/fixed_size.h"
#include "kx4/ainv/blocks/stabilized.h"
#include "kx4/ainv/blocks/variable_size.h"
#include "kx4/inverse/robust/blocks.h"

namespace {

using namespace torvenix;

// Times four block builders on one kind of system, with thin wrappers that bring their different
// argument lists to a common signature. set_up makes the System once, and in every round a new
// Result that carries the space limits in and the factor and its counts out. The making of the
// Result is part of the measured time. Throughput is reported in scalar unknowns, so block orders
// 2 and 6 can be compared.
constexpr double drop = 0.1;

/// Every entry of the Poisson matrix times one positive definite block.
struct System {
    // The unknowns are divided among the points and the grid rounds its side: 10000 at order 6
    // gives 1666, then 41 * 41 = 1681 points and 10086 unknowns.
    System(int unknowns, int order) : g(grid(2, unknowns / order)), bs(order), bsize(g.n, order) {
        for (const double entry : g.a) {
            // Every (bs + 1)-th value lies on the diagonal of the block. At order 2 an entry 4
            // becomes 4, 0.4, 0.4, 4.
            for (int k = 0; k < bs * bs; ++k) a.append(entry * (k % (bs + 1) == 0 ? 1 : 0.1));
            bpos.append(static_cast<int>(a.size()) + 1);
        }
    }

    Grid g;
    int bs;
    // One-based start of each block, with one element more for the end: 1, 5, 9 and so on at order
    // 2.
    Array<int> bsize, bpos{1};
    Array<double> a;
};

/// With room for all that the builders keep.
struct Result {
    explicit Result(const System& s) : integers(12 * s.g.n), reals(integers * s.bs * s.bs) {}

    // The order of declaration matters: reals is computed from integers, which has to be set
    // first.
    int integers, reals;
    Array<int> ptr, ind, pos;
    Array<double> val, d;
    int blocks = 0, values = 0, unread = 0;
    double tolerance = 0, flops = 0;
};

void fixed_size(const System& s, Result& r) {
    // The product is formed in 64 bits before it becomes a size.
    r.d.resize(std::int64_t{s.g.n} * s.bs * s.bs);
    AINVBS1(s.g.n, s.bs, s.g.ia, s.g.ja, s.a, r.ptr, r.ind, r.val, r.d, r.tolerance, drop, r.integers, r.reals, 0,
            0, 0, r.unread, 0, 0, r.unread, r.unread, r.blocks, r.values);
}

template <auto routine>
void variable_size(const System& s, Result& r) {
    routine(s.g.n, s.g.ia, s.g.ja, s.a, s.bsize, s.bpos, r.ptr, r.ind, r.pos, r.val, 0, 0, 0, drop, r.integers,
            r.reals, r.unread, 0, r.unread, r.blocks, r.values, r.flops, r.unread);
}

void robust(const System& s, Result& u) {
    // The first factor lives only for this call. The caller's Result gets the second one, so
    // "blocks/column" counts that one alone.
    Result z(s);
    rifsvl(s.g.n, s.g.ia, s.g.ja, s.a, s.bsize, s.bpos, z.ptr, z.ind, z.pos, z.val, u.ptr, u.ind, u.pos, u.val, 0,
           0, 0, drop, drop, z.integers, z.reals, u.integers, u.reals, z.unread, 0, z.blocks, z.values, u.blocks,
           u.values, z.flops, z.unread);
}

void set_up(benchmark::State& state, void (*build)(const System&, Result&)) {
    const System s(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)));
    for (auto _ : state) {
        Result result(s);
        build(s, result);
        state.counters["blocks/column"] = static_cast<double>(result.blocks) / s.g.n;
    }
    state.SetItemsProcessed(state.iterations() * s.g.n * s.bs);
}

void grids(benchmark::internal::Benchmark* b) {
    b->ArgsProduct({{10'000, 100'000, 1'000'000}, {2, 6}})->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(set_up, AINVBS1, fixed_size)->Apply(grids);
BENCHMARK_CAPTURE(set_up, AINVVCL, variable_size<AINVVCL>)->Apply(grids);
BENCHMARK_CAPTURE(set_up, AINVSV3S, variable_size<AINVSV3S>)->Apply(grids);
BENCHMARK_CAPTURE(set_up, rifsvl, robust)->Apply(grids);

}  // namespace

BENCHMARK_MAIN();
