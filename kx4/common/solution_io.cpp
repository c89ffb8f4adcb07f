/*
 * Provides the starting vector of a solve and writes or reads vectors on channels. The type that
 * iappmenu obtains is the one iappbld expects, and the random guess draws on the sequence shared
 * through rsubtr. Solutions go out through wsoln, which picks the layout by kind and form and
 * leaves the packing of numbered raw records to write_numbered. The four plain vector routines
 * differ only in element type and direction and share two loops.
 */
#include "kx4/common/solution_io.h"

#include <cmath>
#include <cstring>

#include "kx4/common/errors.h"
#include "kx4/common/parameter_arrays.h"
#include "kx4/common/prompts.h"
#include "kx4/common/random.h"
#include "kx4/common/text.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"

namespace torvenix {

void iappmenu(int iprint, int& itype, int& nzflag, int iout) {
    choose(iprint,
           {" enter initial approximation input type >",
            {"  <=   0: zero initial approximation", "  =    1: vector (1/n, ..., 1/n)^t",
             "  =    2: normalized random vector from (0,1)^n"}},
           itype, silence);
    nzflag = itype > 0;
    note_answer(iout, itype, " initial solution approximation type");  // asked for or not
}

void iappbld(int m, int n, int itype, reals x) {
    if (itype == constant_guess) {
        // With m = 4 each element is 0.5, and four of them have norm 1.
        dfill1(n, 1 / std::sqrt(m), x);
    } else if (itype == random_guess) {
        // A negative seed restarts the shared sequence, which makes the vector repeatable; later
        // callers of rsubtr go on from there.
        int seed = -17;
        double squares = 0;
        for (int i = 1; i <= n; ++i) {
            x(i) = rsubtr(seed);
            squares += x(i) * x(i);
        }
        // An empty vector has a sum of 0, which must not become a divisor.
        if (n > 0) dscal(n, 1 / std::sqrt(squares), x);
    } else dfill1(n, 0, x);
}

template <class T>
void write_numbered(int unit, View<const T> x) {
    // Index and value are packed without padding: 4 + 8 = 12 bytes for a double with a 4-byte int.
    // Values may therefore stand at unaligned addresses, which is why they are copied with memcpy.
    constexpr int pair = sizeof(int) + sizeof(T);
    Array<char> record = allocated<char>("wsoln", x.size() * pair);
    char* to = record.data();
    for (int i = 1; i <= x.size(); ++i, to += pair) {
        std::memcpy(to, &i, sizeof i);
        std::memcpy(to + sizeof i, &x(i), sizeof x(i));
    }
    write_raw(unit, View<char>(record));
}
// The template body is visible only here, so another element type needs its own line.
template void write_numbered(int, cints);
template void write_numbered(int, creals);

void wsoln(int unit, int kind, int form, int m, int n, creals x) {
    // Both bounds are included, so bare(m + 1, n) with n = m covers nothing.
    const auto bare = [&](int from, int to) { write_column(unit, x.part(from, to - from + 1)); };
    n = std::max(n, 0);
    if (kind == numbered_solution || kind == solution_in_columns) {
        write_line(unit);
        write_line(unit, " **********  Solution vector **********");
    }
    if (kind == numbered_solution && form == text_form) {
        for (int i = 1; i <= n; ++i) write_text(unit, " X(", fixed(i, 6), ") = ", exponent(x(i), 20, 10));
    } else if (kind == numbered_solution && form == unformatted_form) {
        if (unit != screen) write_numbered(unit, x.part(1, n));
    } else if (kind == bare_solution && form == text_form) {
        bare(1, n);
    } else if (kind == bare_solution && form == unformatted_form) {
        if (unit != screen) write_raw(unit, x.part(1, n));
    } else if (kind == solution_in_columns) {
        bare(1, n);
        // For m = 9, k = 3 and j = 6, so the first row holds x(1), x(4) and x(7). The product is
        // formed in 64 bits because 2 * m can exceed an int.
        const int k = m / 3, j = static_cast<int>(2 * std::int64_t{m} / 3);
        for (int i = 1; i <= k; ++i) write_line(unit, x(i), x(k + i), x(j + i));
        bare(m + 1, n);
    }
}

void wtitle(int unit, int m, cints ivec, std::string_view title) {
    write_line(unit);
    write_text(unit, Text(title));
    write_line(unit);
    write_line(unit, ivec.part(1, std::max(m, 0)));
}

namespace {

template <class T>
void read_vector(int n, View<T> v, int unit, int mode) {
    for (int i = 1; i <= n; ++i) {
        // Any mode other than these two reads nothing and leaves v as it was.
        if (mode == text_form) read_line(unit, v(i));
        else if (mode == unformatted_form && !read_raw(unit, v.part(i, 1)))
            end_after_failed_read(unit, {ReadStatus::at_end});
    }
}
template <class T>
void write_vector(int n, View<const T> v, int unit, int mode) {
    // One record per element, the layout that read_vector takes back in the same mode.
    for (int i = 1; i <= n; ++i) {
        if (mode == text_form) write_line(unit, v(i));
        else if (mode == unformatted_form) write_raw(unit, v.part(i, 1));
    }
}

}  // namespace

void rdivec(int n, ints ivec, cints ipar, int mode) { read_vector(n, ivec, ipar(element::vector_channel), mode); }
void rdrvec(int n, reals x, cints ipar, int mode) { read_vector(n, x, ipar(element::vector_channel), mode); }
void wrivec(int n, cints ivec, cints ipar, int mode) { write_vector(n, ivec, ipar(element::vector_channel), mode); }
void wrrvec(int n, creals x, cints ipar, int mode) { write_vector(n, x, ipar(element::vector_channel), mode); }

}  // namespace torvenix
