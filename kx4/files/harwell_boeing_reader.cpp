/*
 * Reads the header of a Harwell-Boeing file, turns its FORMAT texts into column layouts, and then
 * reads the numbers by these layouts. The parts have to be read in the order of the file,
 * pointers, indices, values, vectors, because each goes on where the channel stands; the indices
 * are also checked against the pointers. imhb takes a whole square matrix and closes the channel.
 * ihbmat stops after the part that its job asks for, reports gaps by a status, and leaves the
 * channel open.
 */
#include <charconv>
#include <cmath>
#include <optional>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/files/harwell_boeing_file.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/validation.h"

namespace torvenix {

namespace {

constexpr int not_supported = 1031, invalid_file = 1052;

char capital(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
Text capitals(Text text) {
    for (int i = 1; i <= Text::width; ++i) text(i) = capital(text(i));
    return text;
}

using Layout = HarwellBoeingFile::Layout;

/// A width of 0 when the FORMAT is of another kind.
Layout parsed(std::string_view format) {
    // Blanks have no meaning in a FORMAT: "( 16 i5 )" becomes "(16I5)". The pointers below run
    // through this string.
    std::string text;
    for (const char c : format)
        if (c != ' ') text += capital(c);
    const char* next = text.c_str();
    const char* const end = next + text.size();
    // Steps over one character if it is among those given; otherwise nothing moves and the answer
    // is false.
    const auto take = [&](std::string_view one_of) {
        return next < end && one_of.find(*next) != one_of.npos && ++next;
    };
    // Without digits, from_chars changes neither the value nor the position, so the default stays:
    // "(I8)" has one number per line.
    const auto number = [&](int& value) {
        const auto [behind, error] = std::from_chars(next, end, value);
        next = behind;
        return error == std::errc{};
    };

    Layout l;
    int exponent_digits;
    bool sound = take("(");
    // The first number may be a scale factor instead of a count, which only the P behind it shows.
    // "(1P,5E16.8)" gives scale 1, 5 per line, width 16 and 8 decimals; the comma may be missing.
    if (number(l.per_line) && take("P")) {
        l.scale = l.per_line;
        l.per_line = 1;
        take(",");
        number(l.per_line);
    }
    sound = sound && take("IFEDG");
    if (sound) l.letter = next[-1];
    // Digits asked for the exponent, as in E16.8E3, are accepted and dropped, since they do not
    // change the width of a field.
    sound =
        sound && number(l.width) && (!take(".") || number(l.decimals)) && (!take("E") || number(exponent_digits));
    sound = sound && take(")") && next == end && l.per_line > 0 && l.width <= 200 && l.decimals >= 0 &&
            l.decimals <= l.width;
    // A bad FORMAT is no error yet. It ends the run only when its part is read, so a blank one
    // does no harm for a part that the file lacks.
    return sound ? l : Layout{};
}

bool has_exponent(std::string_view field) {
    const size_t sign = field.find_last_of("+-");
    // A sign behind a digit or point starts an exponent without a letter: "1.5-3" has one, "
    // -1.5" has none.
    return field.find_first_of("eEdDqQ") != field.npos || sign != field.npos && sign > 0 && field[sign - 1] != ' ';
}

// The unused last argument picks the overload, so that the template `read` serves both integers
// and reals.
std::optional<int> number(std::string_view field, const Layout&, int) { return integer_field(field); }
std::optional<double> number(std::string_view field, const Layout& l, double) {
    std::optional<double> value = real_field(field, l.decimals);
    // The rule of Fortran input: with scale 1 the field "25.0" means 2.5, while "2.5E+01" remains
    // 25.
    if (value && l.scale != 0 && !has_exponent(field)) *value /= std::pow(10, l.scale);
    return value;
}

std::string next_line(int channel) {
    std::string line;
    if (!read_text(channel, line)) end_after_failed_read(channel, {ReadStatus::at_end});
    return line;
}

}  // namespace

HarwellBoeingFile::HarwellBoeingFile(std::string_view routine, int channel) : routine(routine), channel(channel) {
    std::string line = next_line(channel);
    // Looks at whichever header line was read last, as `line` is captured by reference. A blank or
    // negative count ends the run.
    const auto count = [&](size_t first) {
        const std::optional<int> value = integer_field(columns_of(line, first, 14));
        if (!value || *value < 0) refuse(invalid_file);
        return *value;
    };
    title = columns_of(line, 1, 72);
    key = columns_of(line, 73, 8);
    line = next_line(channel);
    // Columns 1 to 42, with the other line counts, are passed over: the length of each part
    // follows from its numbers and layout.
    value_lines = count(43);
    vector_lines = count(57);
    line = next_line(channel);
    type = capitals(columns_of(line, 1, 3));
    nrow = count(15);
    ncol = count(29);
    nnz = count(43);
    line = next_line(channel);
    pointer_layout = parsed(columns_of(line, 1, 16));
    index_layout = parsed(columns_of(line, 17, 16));
    value_layout = parsed(columns_of(line, 33, 20));
    vector_layout = parsed(columns_of(line, 53, 20));
    // The fifth header line exists only with right-hand sides; reading it regardless would swallow
    // the first pointers.
    if (vector_lines < 1) return;
    line = next_line(channel);
    vector_type = capitals(columns_of(line, 1, 3));
    nrhs = count(15);
}

void HarwellBoeingFile::refuse(int error) const { refuse_file(routine, error, channel_name(channel)); }

template <class T>
void HarwellBoeingFile::read(const Layout& l, View<T> run) const {
    // Catches the width 0 of an unsound FORMAT, and integers laid out as reals or the reverse.
    if (l.width < 1 || (l.letter == 'I') != std::is_same_v<T, int>) refuse(invalid_file);
    std::string line;
    // 18 numbers in (16I5) take two lines, 16 and 2. What remains of the last line is dropped with
    // `line`, so the next part begins on a new one.
    for (std::int64_t i = 1; i <= run.size();) {
        if (!read_text(channel, line)) end_after_failed_read(channel, {ReadStatus::at_end});
        std::string_view rest = line;
        for (int k = 1; k <= l.per_line && i <= run.size(); ++k, ++i) {
            const std::string_view field = rest.substr(0, l.width);
            const std::optional<T> value = number(field, l, T{});
            if (field.empty() || !value) end_after_failed_read(channel, {ReadStatus::not_a_number});
            run(i) = *value;
            // The last field may be shorter than the width, and remove_prefix must not go beyond
            // the end of the view.
            rest.remove_prefix(field.size());
        }
    }
}

void HarwellBoeingFile::read_pointers(ints ia) const {
    // The sum is formed in 64 bits, as ncol may be the largest int.
    read(pointer_layout, ia.part(1, std::int64_t{ncol} + 1));
    // The last pointer lies one behind the last entry: 1, 3, 3, 6 for three columns means 5
    // entries.
    if (ia(std::int64_t{ncol} + 1) - std::int64_t{1} == nnz) return;
    stop_run(" internal error in harwell-boeing matrix");
}

void HarwellBoeingFile::read_indices(cints ia, ints ja) const {
    read(index_layout, ja.part(1, nnz));
    // Columns stand in the place of rows, hence ncol before nrow. `ia` must have been filled by
    // read_pointers.
    if (const int error = matrix_error(ncol, nrow, ia, ja); error != 0) refuse(error);
}

void HarwellBoeingFile::read_values(reals a) const { read(value_layout, a.part(1, nnz)); }
void HarwellBoeingFile::read_vectors(reals vectors) const { read(vector_layout, vectors); }

void imhb(int channel, int& nrow, int& ncol, int& code, Array<int>& ia, Array<int>& ja, Array<double>& a) {
    const HarwellBoeingFile file("imhb", channel);
    const bool symmetric = file.type == "RSA";
    // Refused before anything is allocated. The type was put in capitals, so "rsa" is accepted
    // too.
    if (!symmetric && file.type != "RUA" || file.nrow != file.ncol) file.refuse(not_supported);
    nrow = file.nrow;
    ncol = file.ncol;
    code = symmetric ? one_triangle : by_columns;
    ia = allocated<int>("imhb", std::int64_t{ncol} + 1);
    file.read_pointers(ia);
    ja = allocated<int>("imhb", file.nnz);
    a = allocated<double>("imhb", file.nnz);
    file.read_indices(ia, ja);
    // Adds to the check in read_indices that a symmetric file holds one triangle only: row 2 in
    // column 3 ends the run.
    check_matrix("imhb", channel_name(channel), ncol, code, ia, ja);
    file.read_values(a);
    close_channel(channel);
}

void ihbmat(int nmax, int nzmax, int job, int channel, reals a, ints ja, ints ia, Array<double>& rhs, int& nrhs,
            Text& flags, int& nrow, int& ncol, int& nnz, Text& title, Text& key, Text& type, int& status) {
    const HarwellBoeingFile file("ihbmat", channel);
    nrow = file.nrow;
    ncol = file.ncol;
    nnz = file.nnz;
    nrhs = file.nrhs;
    title = file.title;
    key = file.key;
    type = file.type;
    status = 0;
    if (job <= 0) return;
    // The codes add up, 1 + 2 = 3. The sizes are set already, so the caller can see how much room
    // is needed.
    status = (ncol > nmax ? 1 : 0) + (nnz > nzmax ? 2 : 0);
    if (status != 0) return;

    file.read_pointers(ia);
    file.read_indices(ia, ja);
    if (job < 2) return;
    if (file.value_lines == 0) status = 1;
    else file.read_values(a);
    if (job < 3 || status != 0) return;

    if (nrhs < 1) status = 2;
    else if (file.vector_type(1) == 'M') status = 4;
    if (status != 0) return;
    flags = std::string_view(file.vector_type).substr(1, 2);
    // "GX" gives 3 kinds, a blank pair 1. With " X" the second block holds solutions, not guesses,
    // so callers must look at the flags.
    const int kinds = 1 + (flags(1) == 'G') + (flags(2) == 'X');
    rhs = allocated<double>("ihbmat", entry_count("ihbmat", std::int64_t{nrhs} * nrow) * std::int64_t{kinds});
    for (int k = 0; k < kinds; ++k) {  // each begins on a new line
        // For nrow = 100, nrhs = 2 and "GX", rhs has 600 numbers in blocks of 200 that begin at 1,
        // 201 and 401.
        const std::int64_t length = rhs.size() / kinds;
        file.read_vectors(rhs.part(1 + k * length, length));
    }
}

}  // namespace torvenix
