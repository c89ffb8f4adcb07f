// Text out and in: a solution of a million values, against a bare loop over the conversion functions.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <charconv>
#include <cmath>
#include <cstdio>
#include <string>

#include "kx4/common/solution_io.h"
#include "kx4/platform/channels.h"

namespace torvenix {
namespace {

// Times writing and reading a text file of numbers through the library's numbered channels, next
// to loops over to_chars, from_chars and fprintf. The benchmarks share one lazily built array of
// values and one file name. The readers write their file before timing starts, and each benchmark
// removes the file at its end, so none depends on what another left behind.
constexpr int n = 1000000;
constexpr int unit = 3;
// The process id keeps two simultaneous runs from overwriting each other's file.
const std::string file = "/tmp/kx4-bench-records-" + std::to_string(getpid());

const Array<double>& solution() {
    static const Array<double> x = [] {
        Array<double> values(n);
        // The exponent runs from -20 to 19 and repeats after 40 values, so the numbers printed
        // differ widely in magnitude and in length.
        for (int i = 1; i <= n; ++i) values(i) = std::sin(i) * std::exp(i % 40 - 20);
        return values;
    }();
    return x;
}

void write_solution(benchmark::State& state) {
    const int kind = static_cast<int>(state.range(0));
    // Called for its side effect: the array is built here and not inside the first timed
    // iteration.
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
    // A value gets 32 bytes: one blank, at most 30 characters from to_chars and one newline. The
    // buffer is allocated once and refilled from its start in each iteration.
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
        // Seventeen significant digits are enough to restore a double exactly.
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
        // Opening again in each iteration starts the read at the first value, so the cost of
        // opening and closing is part of the time.
        open_to_read(unit, file);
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
        // The end follows from the bytes actually read, not from the size of the buffer, whose
        // tail still holds blanks. Blanks and newlines are skipped by hand below because
        // from_chars does not accept leading white space.
        const char* end = text.data() + std::fread(text.data(), 1, text.size(), in);
        std::fclose(in);
        const char* from = text.data();
        for (T& value : x) {
            while (*from <= ' ') ++from;
            from = std::from_chars(from, end, value).ptr;
        }
        benchmark::DoNotOptimize(x.data());
    }
    std::remove(file.c_str());
}
BENCHMARK(read_by_bare_from_chars<int>)->Unit(benchmark::kMillisecond);
BENCHMARK(read_by_bare_from_chars<double>)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace torvenix

BENCHMARK_MAIN();
