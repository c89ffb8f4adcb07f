/*
 * Reads a square matrix from a text file in one of several layouts and brings it into a common
 * form. immat3 looks up the layout code in a table, opens the file and lets the reader of that
 * layout fill a File. Compressed layouts read their arrays directly, while lists of coordinates
 * are collected by add and then turned into rows by compress. After that the path is shared:
 * immat3 checks the indices, adds up repeated entries, folds a triangle to the upper side, and
 * swaps the arrays into the caller's record.
 */
#include "kx4/files/matrix_reader.h"

#include <algorithm>
#include <functional>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/files/entry_lists.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/formats.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/validation.h"

namespace torvenix {

namespace {

constexpr std::string_view routine = "immat3";
constexpr int bad_index = 1001, bad_triangle = 1051, bad_layout = 1052, bad_sizes = 2001;

/// A matrix file and what was read of it. Each part begins on a new line.
struct File {
    int channel, storage;
    int n = 0, nnz = 0;
    int missing = 0;  ///< diagonal entries that the file leaves out, by its own count
    Array<int> ia = {}, ja = {};
    Array<double> a = {};
    Array<int> rows = {};  ///< of entries in any order

    [[noreturn]] void refuse(int error) const { refuse_file(routine, error, channel_name(channel)); }

    // The items are often the members n and nnz themselves, so the check has to follow the
    // reading. A count read into a local variable is not checked here.
    template <class... Counts>
    void counts(Counts&... items) {
        read_line(channel, items...);
        if (n < 0 || nnz < 0) refuse(bad_sizes);
    }
    void pointers() {
        ia = allocated<int>(routine, std::int64_t{n} + 1, 0);
        read_line(channel, ints(ia));
    }
    void columns() {
        ja = allocated<int>(routine, nnz, 0);
        read_line(channel, ints(ja));
    }
    void values() {
        a = allocated<double>(routine, nnz, 0.0);
        read_line(channel, reals(a));
    }
    void compressed_rows() {
        pointers();
        // A last pointer of 8 means 7 entries. One below 1 gives no entries instead of a negative
        // length.
        nnz = std::max(ia(ia.size()), 1) - 1;
        columns();
        values();
    }

    // The three arrays grow together, so position k describes the same entry in each of them.
    void add(int i, int j, double value) {
        if (i < 1 || i > n || j < 1 || j > n) refuse(bad_index);
        rows.append(i);
        ja.append(j);
        a.append(value);
    }
    void entries() {
        read_entries({channel}, nnz, std::bind_front(&File::add, this));
        compress();
    }
    /// Entries in any order to sorted rows with a whole diagonal.
    void compress() {
        // con2csr works in place and may add diagonal entries, at most n of them, hence the spare
        // room. With n = 4 and 6 entries, room is 10 and rows gets 11 elements. Afterwards the
        // first n + 1 elements of rows are the row pointers.
        nnz = entry_count(routine, rows.size());
        const int room = entry_count(routine, std::int64_t{nnz} + n);
        rows.resize(std::int64_t{room} + 1);
        ja.resize(room);
        a.resize(room);
        con2csr(n, rows, ja, a, nnz, room);
        ia = Array<int>(rows.part(1, std::int64_t{n} + 1));
    }

    /// A symmetric matrix may give an entry on either side of the diagonal, but not on both. Each column stands
    /// once in its row.
    void fold_into_upper_triangle() {
        const int given = nnz;
        // rows first takes a row number for each entry and then the n + 1 pointers, so it needs
        // the larger of the two lengths.
        rows.resize(std::max(nnz, n) + std::int64_t{1});
        bool folded = false;
        for (int i = 1; i <= n; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k) {
                folded |= ja(k) < i;
                rows(k) = std::min(i, ja(k));
                ja(k) = std::max(i, ja(k));
            }
        // With nothing below the diagonal, the loop changed no column and the old pointers still
        // hold.
        if (!folded) return;
        con2csrw(n, nnz, rows, ja, a);
        // Entry (3, 1) becomes (1, 3). If the file gave (1, 3) as well, the two fall together and
        // the count drops. Repeats within a row were added up earlier, so they cannot cause this.
        if (nnz < given) refuse(bad_triangle);
        ia = Array<int>(rows.part(1, std::int64_t{n} + 1));
    }
};

// immat3 goes on with file.storage, which is handed to imhb, and not with the code in the table.
// nnz is left alone here and derived from the pointers later.
void harwell_boeing(File& file) {
    int rows;
    imhb(file.channel, rows, file.n, file.storage, file.ia, file.ja, file.a);
}

void compressed_rows(File& file) {
    file.counts(file.n);
    file.compressed_rows();
}

/// The pointers hold the count too.
void rows_behind_count(File& file) {
    int count;
    file.counts(file.n, count);
    file.compressed_rows();
}

void pointers_last(File& file) {
    file.counts(file.n, file.nnz);
    file.columns();
    file.values();
    file.pointers();
}

/// The header counts the diagonal entries that are there, when it is positive.
void triangle_without_some_diagonals(File& file) {
    int diagonals = 0;
    file.counts(file.n, diagonals);
    file.compressed_rows();
    // With n = 10 and 7 diagonal entries in the file, 3 are missing. They enter the counts of the
    // record, but no array.
    if (diagonals > 0) file.missing = std::max(file.n - diagonals, 0);
}

// ia and ja stay empty, which is why immat3 passes over its index checks for this storage.
void dense_rows(File& file) {
    file.counts(file.n);
    file.nnz = entry_count(routine, std::int64_t{file.n} * file.n);
    file.values();
}

void values_line_by_line(File& file) {
    file.counts(file.n, file.nnz);
    file.a = allocated<double>(routine, file.nnz, 0.0);
    for (double& value : file.a) read_line(file.channel, value);
    file.columns();
    file.pointers();
}

void entries(File& file) {
    check_two_counts(routine, file.channel);
    file.counts(file.n, file.nnz);
    file.entries();
}

void symmetric_entries(File& file) {
    check_three_counts(routine, file.channel);
    int diagonals;
    file.counts(file.n, diagonals, file.nnz);
    file.entries();
}

/// Written for one matrix.
void entries_without_header(File& file) {
    file.n = 12460;
    file.nnz = 217691;
    file.entries();
}

void entries_up_to_zeros(File& file) {
    file.counts(file.n);
    read_up_to_zeros({file.channel}, std::bind_front(&File::add, &file));
    file.compress();
}

void four_entries_a_line(File& file) {
    file.counts(file.n, file.nnz);
    read_four_a_line(file.channel, file.nnz, std::bind_front(&File::add, &file));
    file.compress();
}

/// One record, which lines of other text may precede.
template <class... Items>
void read_past_text(int channel, Items&... items) {
    ReadStatus status;
    do status = try_read_line(channel, items...);
    while (status.kind == ReadStatus::not_a_number);
    if (!status) end_after_failed_read(channel, status);
}

void one_entry_a_line(File& file) {
    // The counts may follow lines of text, so counts() does not serve here and its check is
    // repeated.
    read_past_text(file.channel, file.n, file.nnz);
    if (file.n < 0 || file.nnz < 0) file.refuse(bad_sizes);
    file.ia = allocated<int>(routine, std::int64_t{file.n} + 1, 0);
    file.ja = allocated<int>(routine, file.nnz, 0);
    file.a = allocated<double>(routine, file.nnz, 0.0);
    for (int k = 1; k <= file.nnz; ++k) read_past_text(file.channel, file.a(k), file.ja(k));
    for (int& pointer : file.ia) read_past_text(file.channel, pointer);
    int closing;
    // Takes one more line behind the pointers. The status is ignored, so a file may also end here.
    try_read_line(file.channel, closing);
}

struct Layout {
    int code, storage;
    void (*read)(File&);
};
// The code is what a caller puts into mfilfmt; the storage is the form in which immat3 treats the
// arrays once the reader has run.
constexpr Layout layouts[] = {
    {1, by_columns, harwell_boeing},        {2, one_triangle, triangle_without_some_diagonals},
    {3, one_triangle, compressed_rows},     {5, one_triangle, symmetric_entries},
    {7, by_rows, compressed_rows},          {8, by_rows, entries},
    {9, one_triangle, four_entries_a_line}, {10, one_triangle, entries_up_to_zeros},
    {11, dense_by_rows, dense_rows},        {12, by_rows, values_line_by_line},
    {101, by_rows, one_entry_a_line},       {102, by_rows, rows_behind_count},
    {103, one_triangle, rows_behind_count}, {113, one_triangle, pointers_last},
    {114, by_rows, entries_without_header},
};

}  // namespace

void immat3(int channel, matrec& matrix) try {
    const Layout* layout = std::ranges::find(layouts, matrix.mfilfmt, &Layout::code);
    if (layout == std::end(layouts)) fail_traced(routine, bad_layout);
    imopen2(matrix.mname, channel, 0);
    const std::string name = channel_name(channel);
    File file{channel, layout->storage};
    layout->read(file);
    const int n = file.n;
    if (file.storage != dense_by_rows) {
        // The order matters. The following steps index through ia and ja, so these are checked
        // first, and repeated entries must be gone before the folding compares counts.
        check_matrix(routine, name, n, by_rows, file.ia, file.ja);
        add_duplicates(n, file.ia, file.ja, file.a);
        file.nnz = file.ia(std::int64_t{n} + 1) - 1;
        // Lists of coordinates come with spare room at the end; this cuts the arrays to what the
        // pointers cover.
        file.ja.resize(file.nnz);
        file.a.resize(file.nnz);
        if (file.storage == one_triangle) file.fold_into_upper_triangle();
    }
    if (file.storage == by_rows) lucnt(n, file.ia, file.ja, matrix.mnnzl, matrix.mnnzu);

    const std::int64_t entries = std::int64_t{file.nnz} + file.missing;
    matrix.mnrow = matrix.mncol = n;
    matrix.mstfmt = file.storage;
    matrix.mnnz = saturated(entries);
    // With n = 4 and 7 entries in one triangle, the full matrix has 2 * 7 - 4 = 10, as the
    // diagonal counts once. The sums are made in 64 bits and narrowed last.
    matrix.mnnzs = saturated(file.storage == one_triangle ? 2 * entries - n : entries);
    matrix.mrowp.swap(file.ia);
    matrix.mcoli.swap(file.ja);
    matrix.mvals.swap(file.a);
} catch (const std::bad_alloc&) { fail_to_allocate(routine); }

// The parts come in file order over three calls: n, then mode 1, then mode 2, which takes its
// length from the pointers that mode 1 left in ia. The caller's arrays must already be large
// enough.
void imcsrls(int channel, int& n, ints ia, ints ja, reals a, int mode) {
    if (mode == 1) read_line(channel, ia.part(1, std::int64_t{n} + 1));
    else if (mode == 2) {
        const int entries = ia(std::int64_t{n} + 1) - 1;
        read_line(channel, ja.part(1, entries));
        read_line(channel, a.part(1, entries));
    } else read_line(channel, n);
}

}  // namespace torvenix
