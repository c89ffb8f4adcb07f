// Matrix files of a grid with a million unknowns, against a bare loop over the conversion functions.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <charconv>
#include <cmath>
#include <cstdio>
#include <string>

#include "bench/grids.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/files/matrix_reader.h"
#include "kx4/files/matrix_writer.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/dumps.h"

namespace torvenix {
namespace {

// Times immat3 on one matrix in three file layouts, and a plain std::from_chars loop on the
// compressed rows for comparison. Each benchmark writes the file from the shared matrix before its
// timed loop, reads it back in each round and removes it afterwards. File name and channel number
// are shared too, so the benchmarks must run one after another, and each opened channel is closed
// before its next use.
constexpr int unit = 7;
// The process id keeps two runs at the same time from overwriting each other's file.
const std::string file = "/tmp/kx4-bench-matrix-" + std::to_string(getpid());

const Grid& system() {
    static const Grid g = [] {
        Grid made = grid(2, 1000000);
        // The sine differs from entry to entry, so the values written are not a few short numbers
        // repeated.
        for (int k = 1; k <= made.a.size(); ++k) made.a(k) += 0.1 * std::sin(k);
        return made;
    }();
    return g;
}

void write_rows() {
    const Grid& g = system();
    open_to_write(unit, file);
    csrdmp(unit, g.n, g.ia, g.ja, g.a);
    close_channel(unit);
}

void read(benchmark::State& state, int layout) {
    for (auto _ : state) {
        matrec m;
        m.mfilfmt = layout;
        m.mname = Text(file);
        immat3(unit, m);
        close_channel(unit);
        benchmark::DoNotOptimize(m.mvals.data());
    }
    std::remove(file.c_str());
}

void compressed_rows(benchmark::State& state) {
    write_rows();
    read(state, 7);
}
BENCHMARK(compressed_rows)->Unit(benchmark::kMillisecond);

void coordinates(benchmark::State& state) {
    const Grid& g = system();
    open_to_write(unit, file);
    // Here the sizes come first, then one line of row, column and value per entry, both counted
    // from 1.
    write_line(unit, g.n, g.ja.size());
    for (int i = 1; i <= g.n; ++i)
        for (int k = g.ia(i); k < g.ia(i + 1); ++k) write_line(unit, i, g.ja(k), g.a(k));
    close_channel(unit);
    read(state, 8);
}
BENCHMARK(coordinates)->Unit(benchmark::kMillisecond);

void harwell_boeing(benchmark::State& state) {
    const Grid& g = system();
    omcsrhb(g.n, g.ia, g.ja, g.a, file, 12, "long");
    read(state, 1);
}
BENCHMARK(harwell_boeing)->Unit(benchmark::kMillisecond);

void compressed_rows_by_bare_from_chars(benchmark::State& state) {
    write_rows();
    const Grid& g = system();
    for (auto _ : state) {
        std::FILE* in = std::fopen(file.c_str(), "rb");
        std::fseek(in, 0, SEEK_END);
        std::string text(std::ftell(in), ' ');
        std::rewind(in);
        const char* const end = text.data() + std::fread(text.data(), 1, text.size(), in);
        std::fclose(in);
        const char* from = text.data();
        // std::from_chars does not skip leading blanks or line ends, so this must. The type of
        // value picks the integer or floating-point conversion, and ptr is where the next number
        // is looked for.
        const auto take = [&](auto& value) {
            while (*from <= ' ') ++from;
            from = std::from_chars(from, end, value).ptr;
        };
        int n = 0;
        take(n);
        Array<int> ia(n + 1), ja(g.ja.size());
        Array<double> a(g.a.size());
        for (int& pointer : ia) take(pointer);
        for (int& column : ja) take(column);
        for (double& value : a) take(value);
        benchmark::DoNotOptimize(a.data());
    }
    std::remove(file.c_str());
}
BENCHMARK(compressed_rows_by_bare_from_chars)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
