/*
 * Writes a sparse matrix as a Harwell-Boeing text file: header lines, column pointers, row
 * indices, values and, if asked for, right-hand sides. ohbmat does the writing on a channel that
 * is already open; omcsrhb and dump_columns open the file, call it and close the file, and ohbdump
 * composes a title for dump_columns. Line counts and formats are settled before the first line
 * goes out, because the header states them and the later parts must match. One Layout for a part
 * supplies its line count, its format text and its cells.
 */
#include <algorithm>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/text.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/files/packed_names.h"
#include "kx4/files/records.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

std::string padded(std::string_view text, size_t width) {
    std::string field(text.substr(0, width));
    field.resize(width, ' ');
    return field;
}
std::string in_two_columns(int count) { return (count < 10 ? " " : "") + std::to_string(count); }

/// How many numbers stand on a line of 80 columns, and their width.
struct Layout {
    int per_line, width;
    std::string format;

    // Rounds up: 17 numbers at 8 a line take (17 + 7) / 8 = 3 lines, and no numbers take 0.
    std::int64_t lines(std::int64_t count) const { return (count + per_line - 1) / per_line; }

    template <class T, class Edit>
    void write(int channel, View<const T> values, Edit edit) const {
        // An empty part must add no line, since lines() counts 0 for it in the header.
        if (values.empty()) return;
        write_cells(channel, "", 1, values.size() + 1, per_line, [&](std::int64_t i) { return edit(values(i)); });
    }
};

// The width is the digit count of the largest number, so neighbours may touch and a reader must go
// by the format. Largest 1235 and count 80 give width 4 and 80 / 4 = 20 numbers a line: "(20I4)".
// A small count shortens the line, but not below 1, because lines() divides by it.
Layout integers(int largest, int count) {
    const int width = static_cast<int>(std::to_string(largest).size()), per_line = std::clamp(count, 1, 80 / width);
    return {per_line, width, "(" + in_two_columns(per_line) + "I" + std::to_string(width) + ")"};
}

Layout reals_as(char letter, int width, int decimals) {
    const int per_line = 80 / width;
    const std::string count = letter == 'F' ? in_two_columns(per_line) : std::to_string(per_line);
    return {per_line, width, "(" + count + letter + std::to_string(width) + "." + std::to_string(decimals) + ")"};
}

}  // namespace

// A job below 2 writes the pattern, 2 adds the values, and a larger one adds job - 2 right-hand
// sides. An ifmt below 100 is the number of decimals in D form. From 100 on it also holds the
// whole digits, in F form: 503 means width 5 + 3 + 2 = 10 and "( 8F10.3)". It comes back cut down
// to the decimals, so a caller must set it again before another call.
void ohbmat(int nrow, int ncol, creals a, cints ja, cints ia, creals rhs, std::string_view flags,
            std::string_view title, std::string_view key, std::string_view type, int& ifmt, int job, int channel) {
    const int nnz = ia(ncol + 1) - 1, nrhs = std::max(0, job - 2);
    const std::string letters = padded(flags, 2);
    const bool values = job >= 2, guess = letters[0] == 'G' || letters[0] == 'g',
               exact = letters[1] == 'X' || letters[1] == 'x';
    const std::int64_t vectors = std::int64_t{nrhs} * nrow;  // elements of the right-hand sides

    const Layout pointers = integers(nnz + 1, 80), indices = integers(nrow, nnz);
    // Starting guesses and exact solutions are further runs of the same length, so rhs must hold
    // vector_runs * vectors numbers.
    const int whole_digits = ifmt / 100, vector_runs = nrhs > 0 ? 1 + guess + exact : 0;
    ifmt %= 100;
    const int width = whole_digits > 0 ? whole_digits + ifmt + 2 : ifmt + 6;
    const auto fit = [&](creals run) {
        return std::all_of(run.begin(), run.end(), [&](double value) {
            const Field field = fixed(value, width, ifmt);  // with an E, a huge number has lost digits
            return field.length <= width && std::string_view(field).find('E') == std::string_view::npos;
        });
    };
    // Settled before anything is written. F form tries the numbers one by one; D form needs at
    // least one decimal. A width above 80 would give 0 numbers a line.
    const bool readable =
        !values || width <= 80 && (whole_digits > 0 ? fit(a.part(1, nnz)) && fit(rhs.part(1, vector_runs * vectors))
                                                    : ifmt > 0);
    if (!readable) fail_traced("ohbmat", 2001);
    const Layout numbers = values ? reals_as(whole_digits > 0 ? 'F' : 'D', width, ifmt) : Layout{1, 1, ""};

    // With n = 100, 500 entries and 12 decimals, 101 pointers at 26 a line take 4 lines, 500
    // indices at 26 take 20 and 500 values at 4 take 125: 149 in total.
    const std::int64_t pointer_lines = pointers.lines(ncol + 1), index_lines = indices.lines(nnz),
                       value_lines = values ? numbers.lines(nnz) : 0,
                       vector_lines = numbers.lines(vectors) * vector_runs;
    write_text(channel, padded(title, 72) + padded(key, 8));
    write_line(channel, fixed(pointer_lines + index_lines + value_lines + vector_lines, 14),
               fixed(pointer_lines, 14), fixed(index_lines, 14), fixed(value_lines, 14), fixed(vector_lines, 14));
    write_line(channel, padded(type, 14), fixed(nrow, 14), fixed(ncol, 14), fixed(nnz, 14), fixed(nrhs, 14));
    write_text(channel, padded(pointers.format, 16) + padded(indices.format, 16) + padded(numbers.format, 20) +
                            padded(numbers.format, 20));
    if (nrhs > 0) write_line(channel, padded("F" + letters, 14), fixed(nrhs, 14), fixed(0, 14));

    pointers.write(channel, ia.part(1, ncol + 1), [&](int value) { return fixed(value, pointers.width); });
    indices.write(channel, ja.part(1, nnz), [&](int value) { return fixed(value, indices.width); });
    const auto write_numbers = [&](creals run) {
        numbers.write(channel, run, [&](double value) {
            return whole_digits > 0 ? fixed(value, numbers.width, ifmt)
                                    : packed_exponent(value, numbers.width, ifmt);
        });
    };
    if (values) write_numbers(a.part(1, nnz));
    for (int k = 0; k < vector_runs; ++k) write_numbers(rhs.part(1 + k * vectors, vectors));
}

// Rows are transposed first. One triangle goes out as it stands, because its rows read as columns
// are the other triangle of the same symmetric matrix.
void omcsrhb(int n, cints ia, cints ja, creals a, std::string_view file, int storage, std::string_view option) {
    constexpr int channel = 91;
    // These stand outside the branch because ia, ja and a become views of them and are used until
    // the end.
    Array<int> columns, rows;  // a file holds columns
    Array<double> values;
    if (storage == by_rows) {
        const int nnz = ia(n + 1) - 1;
        columns = allocated<int>("omcsrhb", n + 1);
        rows = allocated<int>("omcsrhb", nnz);
        values = allocated<double>("omcsrhb", nnz);
        trnrec(n, n, ia, ja, a, columns, rows, values);
        ia = columns;
        ja = rows;
        a = values;
    }
    if (!open_to_write(channel, first_word(file))) fail_traced("omcsrhb", 2105);
    int digits = option.substr(0, 4) == "shor" ? 4 : 12;
    const std::string title = " matrix: " + padded("generated by torvenix", 38) + "---n/a---";
    ohbmat(n, n, a, ja, ia, {}, "GX", title, "torvenix", storage == one_triangle ? "RSA" : "RUA", digits, 2,
           channel);
    close_written("omcsrhb", channel);
}

void ohbdump(int n, cints ia, cints ja, creals a, std::string_view title1, std::string_view title2,
             std::string_view title3, std::string_view extension, cints ipar) {
    const std::string title = " Matrix: " + padded(title1, 26) + padded(title2, 10) + " " + padded(title3, 10);
    dump_columns("ohbdump", n, ia, ja, a, title, "torvenix", extension, ipar);
}

// Takes ia and ja as columns and transposes nothing. The 14 decimals give fields of 20 characters,
// 4 a line.
void dump_columns(std::string_view routine, int n, cints ia, cints ja, creals a, std::string_view title,
                  std::string_view key, std::string_view extension, cints ipar) {
    constexpr int channel = 17;
    const std::string file = joined(first_word(packed_matrix_name.get(ipar)), extension);
    if (!open_to_write(channel, file)) fail_traced(routine, 2105);
    int digits = 14;
    ohbmat(n, n, a, ja, ia, {}, "  ", title, key, "RUA", digits, 2, channel);
    close_written(routine, channel);
}

}  // namespace torvenix
