// Text out and in, against bare loops over the conversion functions: a solution of a million values, and the matrix
// files of a grid with a million unknowns.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <charconv>
#include <cmath>
#include <cstdio>
#include <string>

#include "bench/grids.h"
#include "kx4/common/solution_io.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/files/matrix_reader.h"
#include "kx4/files/matrix_writer.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/dumps.h"

namespace torvenix {
namespace {

// Times the library's text output and input beside loops that use the C++ conversion functions or
// printf on a buffer or stream. The data are made once and kept in static objects: a solution
// vector, and a grid matrix with uneven values. Writers produce the file in every round. Readers
// have it written before the timing starts and read it from the beginning each round. Every
// benchmark removes the file at its end, so each one has to write its own.
constexpr int n = 1000000;
constexpr int unit = 3;
// The process number in the name keeps runs at the same time apart.
const std::string file = "/tmp/kx4-bench-" + std::to_string(getpid());

const Array<double>& solution() {
    static const Array<double> x = [] {
        Array<double> values(n);
        // The exponent runs from -20 to 19, so sizes range up to about 1.8e8 and down below 2e-9,
        // and the texts differ in length and form.
        for (int i = 1; i <= n; ++i) values(i) = std::sin(i) * std::exp(i % 40 - 20);
        return values;
    }();
    return x;
}

void write_solution(benchmark::State& state) {
    const int kind = static_cast<int>(state.range(0));
    // Builds the vector before the loop; otherwise the first round would pay for it.
    solution();
    for (auto _ : state) {
        open_to_write(unit, file);
        wsoln(unit, kind, 0, n, n, solution());
        close_channel(unit);
    }
    std::remove(file.c_str());
}
BENCHMARK(write_solution)->ArgName("kind")->Arg(1)->Arg(11)->Unit(benchmark::kMillisecond);

void write_by_bare_to_chars(benchmark::State& state) {
    // Each value has 32 characters: a blank, at most 30 for the number and a line end. The
    // shortest form of a double needs no more than 24.
    std::string text(32 * std::size_t{n}, ' ');
    solution();
    for (auto _ : state) {
        char* to = text.data();
        for (const double x : solution()) {
            *to++ = ' ';
            to = std::to_chars(to, to + 30, x).ptr;
            *to++ = '\n';
        }
        std::FILE* out = std::fopen(file.c_str(), "wb");
        std::fwrite(text.data(), 1, to - text.data(), out);
        std::fclose(out);
    }
    std::remove(file.c_str());
}
BENCHMARK(write_by_bare_to_chars)->Unit(benchmark::kMillisecond);

void write_by_printf(benchmark::State& state) {
    for (auto _ : state) {
        std::FILE* out = std::fopen(file.c_str(), "wb");
        // Seventeen significant digits bring every double back exactly, as the shortest form of
        // std::to_chars does with fewer.
        for (const double x : solution()) std::fprintf(out, " %.17g\n", x);
        std::fclose(out);
    }
    std::remove(file.c_str());
}
BENCHMARK(write_by_printf)->Unit(benchmark::kMillisecond);

template <class T>
void write_numbers() {
    open_to_write(unit, file);
    for (const double x : solution()) write_line(unit, static_cast<T>(std::is_same_v<T, int> ? x * 1000 : x));
    close_channel(unit);
}

template <class T>
void read_numbers(benchmark::State& state) {
    write_numbers<T>();
    Array<T> x(n);
    for (auto _ : state) {
        open_to_read(unit, file);
        // A single call gets a view of the whole array, although the file holds one value on each
        // line.
        read_line(unit, View<T>(x));
        close_channel(unit);
        benchmark::DoNotOptimize(x.data());
    }
    std::remove(file.c_str());
}
BENCHMARK(read_numbers<int>)->Unit(benchmark::kMillisecond);
BENCHMARK(read_numbers<double>)->Unit(benchmark::kMillisecond);

template <class T>
void read_by_bare_from_chars(benchmark::State& state) {
    write_numbers<T>();
    Array<T> x(n);
    std::string text(32 * std::size_t{n}, ' ');
    for (auto _ : state) {
        std::FILE* in = std::fopen(file.c_str(), "rb");
        const char* end = text.data() + std::fread(text.data(), 1, text.size(), in);
        std::fclose(in);
        const char* from = text.data();
        for (T& value : x) {
            while (*from <= ' ') ++from;
            // std::from_chars does not skip blanks, so the loop before it has to stop at the
            // number. The pointer it returns is where the next search begins.
            from = std::from_chars(from, end, value).ptr;
        }
        benchmark::DoNotOptimize(x.data());
    }
    std::remove(file.c_str());
}
BENCHMARK(read_by_bare_from_chars<int>)->Unit(benchmark::kMillisecond);
BENCHMARK(read_by_bare_from_chars<double>)->Unit(benchmark::kMillisecond);

const Grid& system() {
    static const Grid g = [] {
        Grid made = grid(2, 1000000);
        // Without this the entries would be just 4 and -1, with texts of one or two characters.
        // The shift is at most 0.1 and differs from entry to entry.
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

// The caller must have written the file in the given layout. Each round fills a new record, and
// the file is gone afterwards.
void read_matrix(benchmark::State& state, int layout) {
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
    read_matrix(state, 7);
}
BENCHMARK(compressed_rows)->Unit(benchmark::kMillisecond);

void coordinates(benchmark::State& state) {
    const Grid& g = system();
    open_to_write(unit, file);
    // The first line has the unknowns and the number of entries, 4996000 for this grid. Then comes
    // one line for each entry with row, column and value, counted from 1.
    write_line(unit, g.n, g.ja.size());
    for (int i = 1; i <= g.n; ++i)
        for (int k = g.ia(i); k < g.ia(i + 1); ++k) write_line(unit, i, g.ja(k), g.a(k));
    close_channel(unit);
    read_matrix(state, 8);
}
BENCHMARK(coordinates)->Unit(benchmark::kMillisecond);

void harwell_boeing(benchmark::State& state) {
    const Grid& g = system();
    // This writer is given the file name and not a channel, so nothing is opened or closed around
    // it.
    omcsrhb(g.n, g.ia, g.ja, g.a, file, 12, "long");
    read_matrix(state, 1);
}
BENCHMARK(harwell_boeing)->Unit(benchmark::kMillisecond);

void compressed_rows_by_bare_from_chars(benchmark::State& state) {
    write_rows();
    const Grid& g = system();
    for (auto _ : state) {
        std::FILE* in = std::fopen(file.c_str(), "rb");
        std::fseek(in, 0, SEEK_END);
        // The buffer is as long as the file and is made in every round, so its cost is part of the
        // comparison.
        std::string text(std::ftell(in), ' ');
        std::rewind(in);
        const char* const end = text.data() + std::fread(text.data(), 1, text.size(), in);
        std::fclose(in);
        const char* from = text.data();
        const auto take = [&](auto& value) {
            while (*from <= ' ') ++from;
            from = std::from_chars(from, end, value).ptr;
        };
        // Hides the constant of the same name: the order is taken from the file, as a reader has
        // to do.
        int n = 0;
        take(n);
        Array<int> ia(n + 1), ja(g.ja.size());
        Array<double> a(g.a.size());
        // The arrays must be taken in the order of the file: row pointers, columns, values.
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
