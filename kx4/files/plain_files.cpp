/*
 * Writes a matrix in compressed rows in three layouts and reads it back. The readers check the
 * order first and stop at the first failure, after which the public functions set n to 0. Pointers
 * come before columns and values, because the last pointer tells how much of ja and a to read. The
 * coordinate reader builds the pointers from the records, which therefore must not go back to an
 * earlier row.
 */
#include "kx4/files/plain_files.h"

#include <algorithm>
#include <limits>
#include <string>

#include "kx4/files/file_checks.h"
#include "kx4/files/records.h"

namespace torvenix {

namespace {

constexpr int line_length = 80;

// One column is added for the blank in front, so 120 gives 4.
int width_of(int number) { return static_cast<int>(std::to_string(number).size()) + 1; }

/// Fields of `width` columns, as many on a line as it holds. `edit` is given the columns behind the blank.
template <class T, class Edit>
void write_list(int channel, View<const T> values, int width, Edit edit) {
    write_cells(channel, "", 1, values.size() + 1, std::max(line_length / width, 1),
                [&](std::int64_t k) { return joined(" ", edit(values(k), width - 1)); });
}

plain_status status_of(ReadStatus status) {
    return status ? plain_read : status.kind == ReadStatus::at_end ? plain_cut_short : plain_malformed;
}

plain_status read_order(Records file, int nmax, int& n) {
    rewind_channel(file.channel);
    if (const plain_status status = status_of(file.try_read(n))) return status;
    return n < 1 || n > nmax ? plain_bad_order : plain_read;
}

plain_status read_coordinates(int channel, int nzmax, int n, int& nnz, ints ia, ints ja, reals a) {
    // An i that still has this value when the input runs out marks the proper end; otherwise the
    // file stopped within a record.
    constexpr int unread = std::numeric_limits<int>::min();
    int row = 1;
    for (;;) {
        int i = unread, j = 0;
        double value = 0;
        const plain_status status = status_of(try_read_line(channel, i, j, value));
        if (status == plain_cut_short && i == unread) break;
        if (status != plain_read) return status;
        // Entries beyond nzmax are neither checked nor stored, but counting goes on, so that nnz
        // can tell how much room is needed.
        if (++nnz > nzmax) continue;  // only counted
        // Rows passed over get the current position as their start. Entries in rows 1, 1, 3 with n
        // = 3 set ia(2) = ia(3) = 3, and the loop after the last record sets ia(4) = 4; row 2 is
        // empty.
        if (i < row || i > n || j < 1) return plain_bad_entry;
        while (row < i) ia(++row) = nnz;
        ja(nnz) = j;
        a(nnz) = value;
    }
    while (row <= n) ia(++row) = nnz + 1;
    return nnz < 1 || nnz > nzmax ? plain_bad_count : plain_read;
}

plain_status read_compressed(Records file, int nmax, int nzmax, int& n, int& nnz, reals a, ints ja, ints ia) {
    if (const plain_status status = read_order(file, nmax, n)) return status;
    ia = ia.part(1, std::int64_t{n} + 1);
    if (const plain_status status = status_of(file.try_read(ia))) return status;
    // The lower bound keeps the subtraction from overflowing on a pointer of the lowest integer,
    // which then fails as a bad count.
    nnz = std::max(ia(ia.size()), std::numeric_limits<int>::min() + 1) - 1;
    if (nnz < 1 || nnz > nzmax) return plain_bad_count;
    if (!pointers_rise(ia)) return plain_malformed;
    if (const plain_status status = status_of(file.try_read(ja.part(1, nnz)))) return status;
    return status_of(file.try_read(a.part(1, nnz)));
}

}  // namespace

void dmpcoo(int n, int i1, int i2, int job, creals a, cints ja, cints ia, int channel) {
    // job 11 asks for both, 10 for the diagonal alone, 1 for the transpose alone.
    const bool transposed = job % 10 == 1, diagonal_apart = job / 10 == 1;
    const auto entry = [&](int row, int column, double value) {
        write_text(channel, fixed(row, 6), " ", fixed(column, 5), " ", exponent(value, 21, 14, 'E'));
    };
    write_line(channel, n);
    for (int i = i1; i <= i2; ++i) {
        if (diagonal_apart) entry(i, i, a(i));
        for (int k = ia(i); k < ia(i + 1); ++k) transposed ? entry(ja(k), i, a(k)) : entry(i, ja(k), a(k));
    }
}

void wrcsrf(int n, creals a, cints ja, cints ia, int& vfmt, int channel, int& ierr) {
    // vfmt = 1203 gives 12 whole digits and d = 3, hence fields of 12 + 3 + 3 = 18 columns, four
    // on a line; it has to be split before the next line reduces it.
    const int nnz = ia(n + 1) - 1, pointer_width = width_of(ia(n + 1)), whole_digits = vfmt / 100;
    vfmt %= 100;
    write_line(screen, " skit entries:", n, nnz, pointer_width, line_length / pointer_width);
    ierr = channel != screen && channel != standard_output && !is_open(channel);
    if (ierr != 0) {
        write_line(screen, "Error, Can't write data to sepcified unit", channel);
        write_line(screen, "Write the matrix into standard output instead!");
        // Only the local channel changes: ierr stays 1 although the matrix is written.
        channel = standard_output;
    }

    const auto integer = [](int value, int width) { return fixed(value, width); };
    write_line(channel, n);
    write_list(channel, ia.part(1, n + 1), pointer_width, integer);
    write_list(channel, ja.part(1, nnz), width_of(n), integer);
    write_list(channel, a.part(1, nnz), whole_digits > 0 ? whole_digits + vfmt + 3 : std::max(vfmt, 0) + 7,
               [&](double value, int width) {
                   return whole_digits > 0 ? fixed(value, width, vfmt) : exponent(value, width, vfmt);
               });
}

int wrcsru(int n, creals a, cints ja, cints ia, int channel) {
    if (!is_open(channel)) return 1;
    write_raw(channel, &n, sizeof n);
    write_raw(channel, ia.part(1, n + 1));
    if (const int nnz = ia(n + 1) - ia(1); nnz >= 1) {
        write_raw(channel, ja.part(1, nnz));
        write_raw(channel, a.part(1, nnz));
    }
    return 0;
}

void rdcoo(int nmax, int nzmax, int& n, int& nnz, ints ia, ints ja, reals a, int channel, int& ierr) {
    // read_coordinates sets pointers only from ia(2) on and counts nnz up from here.
    ia(1) = 1;
    nnz = 0;
    ierr = read_order({channel}, nmax, n);
    if (ierr == plain_read) ierr = read_coordinates(channel, nzmax, n, nnz, ia, ja, a);
    if (ierr != plain_read) n = 0;
}

void rdcsrf(int nmax, int nzmax, int& n, int& nnz, reals a, ints ja, ints ia, int channel, int& ierr) {
    ierr = read_compressed({channel, text_form}, nmax, nzmax, n, nnz, a, ja, ia);
    if (ierr != plain_read) n = 0;
}

void rdcsru(int nmax, int nzmax, int& n, int& nnz, reals a, ints ja, ints ia, int channel, int& ierr) {
    ierr = read_compressed({channel, unformatted_form}, nmax, nzmax, n, nnz, a, ja, ia);
    if (ierr != plain_read) n = 0;
}

}  // namespace torvenix
