/*
 * Reads matrix files in up to three steps, header, pointers and entries, so that a caller can size
 * its arrays in between. A table gives each layout its three step functions, and all of them work
 * on a Reader, which carries what the caller knows and collects what the step finds. imread picks
 * the step by a phase number in ipar, while imhead, IMPNT and IMMAT each run one step. imdlg
 * settles layout and file name beforehand. The steps of a file must run in order, since many go on
 * where the one before stopped reading.
 */
#include "kx4/files/older_readers.h"

#include <algorithm>
#include <optional>

#include "kx4/common/errors.h"
#include "kx4/common/parameter_arrays.h"
#include "kx4/common/prompts.h"
#include "kx4/files/entry_lists.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/formats.h"
#include "kx4/files/harwell_boeing_file.h"
#include "kx4/files/packed_names.h"
#include "kx4/platform/process.h"
#include "kx4/sparse/formats.h"

namespace torvenix {

namespace {

constexpr int not_supported = 23, bad_index = 1001, no_room = 1101, bad_sizes = 2001;
// These files have fixed channels, and the steps that use them put them in place of the caller's
// file.
constexpr Records kelm_header{10, unformatted_form}, kelm_lengths{11, unformatted_form},
    kelm_columns{12, unformatted_form}, kelm_values{13, unformatted_form}, kelm_block_file{22, unformatted_form};

/// One step through a file: what the caller knows of the matrix, and what the step finds out.
struct Reader {
    std::string_view routine;
    Records file;
    int n = 0, nnz = 0;
    int blocks = 0, block_order = 1;
    // An empty optional means that the step did not find the value, and tell then leaves the
    // caller's variable alone.
    std::optional<int> counted = {}, k = {}, rows = {}, symmetric = {}, storage = {}, extra = {};
    ints ia = {}, ja = {};
    reals a = {};
    Array<int>* row_list = nullptr;  ///< ia, where it may grow

    [[noreturn]] void refuse(int error) const { refuse_file(routine, error, channel_name(file.channel)); }

    void read_into(Array<int>& rows_or_pointers, ints columns, reals values) {
        row_list = &rows_or_pointers;
        ia = rows_or_pointers;
        ja = columns;
        a = values;
    }
    /// `count` elements of an array of the caller.
    template <class T>
    View<T> room(View<T> array, std::int64_t count, std::int64_t first = 1) const {
        if (count < 0) refuse(bad_sizes);
        if (first + count - 1 > array.size()) refuse(no_room);
        return array.part(first, count);
    }
    void check_indices(cints indices, int largest) const {
        if (std::ranges::any_of(indices, [=](int j) { return j < 1 || j > largest; })) refuse(bad_index);
    }

    // Room is checked before the reading and the order of the pointers after it, so that later
    // steps can take differences of neighbours as row lengths.
    void pointers() {
        const ints all = room(ia, std::int64_t{n} + 1);
        file.read(all);
        if (!pointers_rise(all)) refuse(bad_sizes);
        counted = ia(n + 1) - 1;
    }
    void columns(std::int64_t first, int count) const {
        file.read(room(ja, count, first));
        check_indices(ja.part(first, count), n);
    }
    /// Stores entry number `counted`, all but its row.
    void store(int i, int j, double value) {
        // counted must hold a number before the first call; the callers set it to 0. The indices
        // are checked before the entry takes up a place.
        if (i < 1 || i > n || j < 1 || j > n) refuse(bad_index);
        ++*counted;
        room(ja, 1, *counted)(1) = j;
        room(a, 1, *counted)(1) = value;
    }
    // The function returned refers to this Reader, which must outlive it. Rows go through row_list
    // because that array can grow, whereas ja and a must have room from the start.
    TakeEntry into_lists() {
        counted = 0;
        return [this](int i, int j, double value) {
            store(i, j, value);
            if (row_list->size() < *counted) row_list->resize(*counted);
            (*row_list)(*counted) = i;
        };
    }
    // Starts again at the top of the file, so the Harwell-Boeing steps do not depend on where the
    // channel stood.
    HarwellBoeingFile harwell_boeing() const {
        rewind_channel(file.channel);
        return {routine, file.channel};
    }
};

// Stands in the table where a layout has nothing to read in a step.
void nothing(Reader&) {}

// Headers

void order(Reader& r) { r.file.read(r.n); }
void order_and_k(Reader& r) { r.file.read(r.n, r.k.emplace()); }
void order_and_count(Reader& r) { r.file.read(r.n, r.counted.emplace()); }

void three_counts(Reader& r) {
    // The check of the first line applies to text; an unformatted file goes straight to the
    // reading.
    if (r.file.form == text_form) check_three_counts(r.routine, r.file.channel);
    r.file.read(r.n, r.k.emplace(), r.counted.emplace());
}

void counts_of_coordinates(Reader& r) {
    if (r.file.form == text_form) check_two_counts(r.routine, r.file.channel);
    order_and_count(r);
}

// This file has no count, so the list is read through once to count it. Rewinding and reading the
// order again puts the channel before the first entry, where the entry step expects it.
void order_and_length_of_list(Reader& r) {
    order(r);
    r.counted = 0;
    read_up_to_zeros(
        r.file, [&](int, int, double) { ++*r.counted; }, true);
    rewind_channel(r.file.channel);
    order(r);
}

void harwell_boeing_header(Reader& r) {
    const HarwellBoeingFile file = r.harwell_boeing();
    r.n = file.ncol;
    r.rows = file.nrow;
    r.counted = file.nnz;
    // Symmetry comes from the second letter of the matrix type, as the table has no fixed answer
    // for this layout.
    r.symmetric = file.type(2) == 'S';
    rewind_channel(file.channel);
}

// The first record is passed over by reading no items from it; the counts are in the second one.
Array<int> kelm_counts(Reader& r, int count) {
    Array<int> counts(count);
    r.file = kelm_header;
    r.file.read(ints());
    r.file.read(ints(counts));
    return counts;
}

void kelm_row_header(Reader& r) {
    const Array<int> counts = kelm_counts(r, 6);
    r.n = counts(1);
    r.extra = counts(6);
}

void kelm_block_header(Reader& r) {
    const Array<int> counts = kelm_counts(r, 9);
    r.blocks = counts(5);
    r.block_order = counts(6);
    r.n = counts(7);
    r.extra = counts(8);
    // A block order below 1 would make the block sizes meaningless, and take() checks just the
    // order and the entry count.
    if (r.blocks < 0 || r.block_order < 1) r.refuse(bad_sizes);
}

// Pointers

void pointers(Reader& r) { r.pointers(); }

void harwell_boeing_pointers(Reader& r) {
    const HarwellBoeingFile file = r.harwell_boeing();
    const ints all = r.room(r.ia, std::int64_t{file.ncol} + 1);
    file.read_pointers(all);
    if (!pointers_rise(all)) r.refuse(bad_sizes);
    r.counted = file.nnz;
    // A symmetric file read by columns is one triangle; any other keeps its storage by columns.
    r.storage = file.type(2) == 'S' ? one_triangle : by_columns;
    rewind_channel(file.channel);
}

// The file holds row lengths, which are summed to pointers: lengths 3, 0, 2 become 1, 4, 4, 6. The
// sum is made in 64 bits before it is narrowed.
void kelm_row_pointers(Reader& r) {
    r.file = kelm_lengths;
    r.room(r.ia, std::int64_t{r.n} + 1)(1) = 1;
    for (int i = 1, length; i <= r.n; ++i) {
        r.file.read(length);
        if (length < 0) r.refuse(bad_sizes);
        r.ia(i + 1) = entry_count(r.routine, std::int64_t{r.ia(i)} - 1 + length) + 1;
    }
    r.counted = r.ia(r.n + 1) - 1;
}

/// The values of a diagonal block, and of another.
std::int64_t triangle_size(const Reader& r) { return r.block_order * (r.block_order + std::int64_t{1}) / 2; }
// For blocks of order 3 this is 9 values, against 6 for a diagonal block, of which one triangle is
// stored.
std::int64_t square_size(const Reader& r) { return std::int64_t{r.block_order} * r.block_order; }

/// Reads the head of the file: the diagonal blocks, of which `kept` values each go to `diagonals`, and the counts.
void kelm_block_head(Reader& r, reals diagonals, std::int64_t kept) {
    r.file = kelm_block_file;
    rewind_channel(r.file.channel);
    // With kept = 0 the diagonal blocks are read into empty views, which moves past them without
    // storing anything.
    for (int i = 0; i < r.blocks; ++i) r.file.read(diagonals.part(i * kept + 1, kept));
    const ints counts = r.room(r.ia, std::int64_t{r.blocks} + 1);
    r.file.read(counts);
    // The counts are running totals of the blocks off the diagonal, so they must begin with 0 and
    // must not fall.
    if (counts(1) != 0 || !std::ranges::is_sorted(counts)) r.refuse(bad_sizes);
    const std::int64_t others = std::int64_t{entry_count(r.routine, square_size(r))} * counts(r.blocks + 1);
    // With 5 blocks of order 3 and 4 blocks off the diagonal, this is 5 * 6 + 4 * 9 = 66 values.
    r.counted = entry_count(r.routine, r.blocks * triangle_size(r) + others);
}

// Leaves the running totals in ia, not pointers. The entry step reads the head again from the top
// and makes the pointers itself.
void kelm_block_counts(Reader& r) {
    kelm_block_head(r, {}, 0);
    rewind_channel(r.file.channel);
}

// Entries

void columns_and_values(Reader& r) {
    r.columns(1, r.nnz);
    r.file.read(r.room(r.a, r.nnz));
}

/// As many entries as the pointers say, whatever count the caller brings.
void rows_by_pointers(Reader& r) {
    // The last pointer must be in place from the pointer step; this reads it through room() in
    // case ia is too short.
    r.nnz = r.room(r.ia, 1, std::int64_t{r.n} + 1)(1) - 1;
    columns_and_values(r);
}

void coordinates(Reader& r) { read_entries(r.file, r.nnz, r.into_lists()); }
void coordinates_up_to_zeros(Reader& r) { read_up_to_zeros(r.file, r.into_lists()); }
void dense_rows(Reader& r) { r.file.read(r.room(r.a, std::int64_t{r.n} * r.n)); }

// Here the values come one to a record, and the pointers stand last. They are read in this step,
// and the check at the end keeps them from reaching past the entries that were read.
void values_first(Reader& r) {
    for (double& value : r.room(r.a, r.nnz)) r.file.read(value);
    r.columns(1, r.nnz);
    r.pointers();
    if (*r.counted > r.nnz) r.refuse(bad_sizes);
}

/// The entries come in the order of their rows.
void four_entries_a_line(Reader& r) {
    int row = 0;
    r.counted = 0;
    const ints ia = r.room(r.ia, std::int64_t{r.n} + 1);
    // An entry that opens a new row sets the pointers of that row and of the empty ones before it.
    // For n = 4 and entries in rows 1, 1, 3, the pointers become 1, 3, 3, and the loop after the
    // reading sets the last two to 4.
    read_four_a_line(r.file.channel, r.nnz, [&](int i, int j, double value) {
        r.store(i, j, value);
        if (i < row) r.refuse(bad_sizes);
        while (row < i) ia(++row) = *r.counted;
    });
    while (row <= r.n) ia(++row) = r.nnz + 1;
}

// The parts are taken in file order from the top, so the pointers are read again although an
// earlier step may have read them.
void harwell_boeing_entries(Reader& r) {
    const HarwellBoeingFile file = r.harwell_boeing();
    file.read_pointers(r.room(r.ia, std::int64_t{file.ncol} + 1));
    file.read_indices(r.ia, r.room(r.ja, file.nnz));
    file.read_values(r.room(r.a, file.nnz));
}

// Columns and values are on separate channels with one record a row. The row lengths come from the
// pointers in ia, so kelm_row_pointers must have run.
void kelm_row_entries(Reader& r) {
    r.file = kelm_columns;
    for (int i = 1; i <= r.n; ++i) r.columns(r.ia(i), r.ia(i + 1) - r.ia(i));
    r.file = kelm_values;
    for (int i = 1; i <= r.n; ++i) r.file.read(r.room(r.a, r.ia(i + 1) - r.ia(i), r.ia(i)));
}

void kelm_block_entries(Reader& r) {
    const std::int64_t triangle = triangle_size(r), square = square_size(r);
    // The diagonal blocks stand together at the head of the file but are needed at the start of
    // each block row, so they are held here meanwhile.
    Array<double> diagonals(std::int64_t{r.blocks} * entry_count(r.routine, triangle));
    kelm_block_head(r, diagonals, triangle);
    const ints ia = r.ia;
    // Turns running totals from 0 into pointers from 1 and makes room for a diagonal block in each
    // row: 0, 2, 3 becomes 1, 4, 6, so row 1 has its diagonal block and two others.
    for (int i = 1; i <= r.blocks + 1; ++i) ia(i) += i;

    const ints ja = r.room(r.ja, ia(r.blocks + 1) - 1);
    for (int i = 1; i <= r.blocks; ++i) {
        ja(ia(i)) = i;
        for (int k = ia(i) + 1; k < ia(i + 1); ++k) r.file.read(ja(k));
    }
    r.check_indices(ja, r.blocks);

    const reals a = r.room(r.a, *r.counted);
    std::int64_t next = 1;
    // Each row stores its diagonal triangle, then its other blocks in full. With order 3 and two
    // other blocks, row 1 takes 6 + 9 + 9 = 24 values and row 2 begins at 25.
    for (int i = 1; i <= r.blocks; ++i) {
        std::ranges::copy(diagonals.part((i - 1) * triangle + 1, triangle), a.from(next).begin());
        next += triangle;
        for (int k = ia(i) + 1; k < ia(i + 1); ++k, next += square) r.file.read(a.part(next, square));
    }
}

using Step = void (*)(Reader&);
struct Layout {
    int code;
    std::string_view keyword;
    std::optional<int> symmetric;
    bool either_form;  ///< otherwise it has one form, whatever the flag says
    Step header, pointers, entries;

    // Runs one step under common rules. A layout with one form overrides the caller's flag; a file
    // that is not readable() skips the step, leaving the results as they were; and negative sizes
    // are refused afterwards.
    void take(Step step, Reader& r) const try {
        if (!either_form) r.file.form = text_form;
        if (r.file.readable()) step(r);
        if (r.n < 0 || r.counted.value_or(0) < 0) r.refuse(bad_sizes);
    } catch (const std::bad_alloc&) { fail(r.routine, " Allocation error", 8, "TORVENIX"); }
};
// An entry without a keyword can be reached by its code through imhead, IMPNT and IMMAT, but not
// through imdlg or imread. Codes 17 and 18 have no header or pointer step, so n and nnz must come
// from the caller.
constexpr Layout layouts[] = {
    {harwell_boeing_layout,
     "HARWELL",
     {},
     false,
     harwell_boeing_header,
     harwell_boeing_pointers,
     harwell_boeing_entries},
    {2, "CSRI", 1, true, order_and_k, pointers, rows_by_pointers},
    {3, "CSR", 1, true, order, pointers, rows_by_pointers},
    {5, "COOS", 1, true, three_counts, nothing, coordinates},
    {7, "CSRN", 0, true, order, pointers, rows_by_pointers},
    {8, "COON", 0, true, counts_of_coordinates, nothing, coordinates},
    {merel_layout, "MEREL", 1, false, order_and_count, nothing, four_entries_a_line},
    {10, "SMMS", 0, true, order_and_length_of_list, nothing, coordinates_up_to_zeros},
    {11, "LAP", 0, true, order, nothing, dense_rows},
    {12, {}, 0, true, order_and_count, nothing, values_first},
    {17, {}, {}, true, nothing, nothing, columns_and_values},
    {18, {}, {}, true, nothing, nothing, coordinates},
    {kelm_rows, {}, 1, false, kelm_row_header, kelm_row_pointers, kelm_row_entries},
    {kelm_blocks, {}, 1, false, kelm_block_header, kelm_block_counts, kelm_block_entries},
};

[[noreturn]] void fail_noted(ints ipar, int number) {
    report_error(number, ipar);
    end_process();
}

/// For the routines without a parameter array.
[[noreturn]] void refuse_layout() {
    errword error{.unit = silence};
    errnmsg(not_supported, error);
    end_process();
}

const Layout& layout_of_code(int code) {
    const Layout* layout = std::ranges::find(layouts, code, &Layout::code);
    if (layout == std::end(layouts)) refuse_layout();
    return *layout;
}

const Layout& layout_of_input_type(ints ipar) {
    const Layout* layout = std::ranges::find(layouts, ipar(element::input_type), &Layout::code);
    if (layout == std::end(layouts) || layout->keyword.empty() || layout->code == merel_layout)
        fail_noted(ipar, not_supported);
    return *layout;
}

void ask_input_type(ints ipar) {
    choose(ipar(element::mode),
           {" enter matrix input type >",
            {"  <=   1: Harwell-Boeing matrix", "  =    2: CSRI format", "  =    3: CSR symmetric format",
             "  =    4: KELM format", "  =    5: coordinate symmetric format", "  =    7: CSR nonsymmetric format",
             "  =    8: coordinate nonsymmetric format", "  =    9: MEREL format", "  =   10: SMMS format",
             "  =   11: Linear assignment problem format"}},
           ipar(element::input_type), silence);
}

void prompt_for_name(const Layout& layout, cints ipar) {
    if (layout.code != harwell_boeing_layout) return write_line(screen, " Input ", layout.keyword, " matrix name");
    write_line(screen, " Input Harwell name");
    write_line(screen, " (nmax= ", ipar(element::largest_order), " mmax= ", ipar(element::most_entries), ")");
}

void take_next_definition(ints ipar, Text& name) {
    constexpr int channel = 90, missing_file = 14, missing_line = 15;
    if (!open_to_read(channel, "torvmatr.df")) fail_noted(ipar, missing_file);
    std::string line;
    for (int count = 1; count <= ipar(element::definition_line); ++count) {
        if (!read_text(channel, line)) fail_noted(ipar, missing_line);
        name = columns_of(line, 1, packed_matrix_name.width);
    }
    ++ipar(element::definition_line);
    close_channel(channel);
}

void open_files(const Layout& layout, ints ipar, std::string_view run_name) {
    constexpr int no_input = 4, no_output = 5;
    const int report = ipar(element::output_channel);
    // The report is opened once: a channel already open stays as it is, and one that is not
    // positive means no report.
    if (report > 0 && !is_open(report) && !open_to_write(report, joined(first_word(run_name), ".out")))
        fail_noted(ipar, no_output);
    const Records file{ipar(element::matrix_channel), ipar(element::matrix_form)};
    // A file that is already open is kept, except for Harwell-Boeing, where the opening is done in
    // any case.
    if (layout.code != harwell_boeing_layout && (is_open(file.channel) || !file.readable())) return;
    if (!open_to_read(file.channel, first_word(packed_matrix_name.get(ipar)))) fail_noted(ipar, no_input);
}

void tell(const std::optional<int>& found, int& output) { output = found.value_or(output); }

}  // namespace

void imdlg(ints ipar) {
    const bool by_definitions = ipar(element::use_definitions) != 0;
    // The menu must come before the lookup, because its answer in input_type selects the layout.
    if (ipar(element::type_menu) == 1) ask_input_type(ipar);
    const Layout& layout = layout_of_input_type(ipar);
    tell(layout.symmetric, ipar(element::symmetric));

    // Starts from the stored name, so without a dialogue or a definition file the same name is
    // stored again.
    Text name = packed_matrix_name.get(ipar);
    if (ipar(element::mode) >= 1) {
        if (!by_definitions) prompt_for_name(layout, ipar);
        if (!read_name("imdlg", 2104, name, packed_matrix_name.width))
            end_after_failed_read(keyboard, {ReadStatus::at_end});
    }
    if (by_definitions) take_next_definition(ipar, name);
    packed_matrix_name.set(ipar, name);
}

void imopen(int channel, int& form, cints ipar) {
    // With the channel already open, form is left untouched as well.
    if (is_open(channel)) return;
    form = ipar(element::matrix_form);
    if (!open_to_read(channel, first_word(packed_matrix_name.get(ipar))))
        fail("imopen", " error opening matrix file", 2105);
}

// A phase outside 1 to 3 opens the files and returns the layout's keyword. The later phases find
// the layout by that keyword and not by the input type, so the caller must keep it between calls.
void imread(int& n, int& nnz, Array<int>& ia, ints ja, reals a, ints ipar, Text& keyword,
            std::string_view run_name) {
    enum { header_phase = 1, pointer_phase, entry_phase };
    const int phase = ipar(element::phase);
    if (phase < header_phase || phase > entry_phase) {
        const Layout& layout = layout_of_input_type(ipar);
        keyword = layout.keyword;
        return open_files(layout, ipar, run_name);
    }
    const Layout* layout = std::ranges::find(layouts, keyword.trimmed(), &Layout::keyword);
    if (layout == std::end(layouts) || layout->keyword.empty()) fail_noted(ipar, not_supported);

    Reader r{"imread", {ipar(element::matrix_channel), ipar(element::matrix_form)}, n, nnz};
    r.read_into(ia, ja, a);
    const Step steps[] = {layout->header, layout->pointers, layout->entries};
    layout->take(steps[phase - header_phase], r);
    if (phase == entry_phase && layout->code == merel_layout) close_channel(r.file.channel);

    if (phase == header_phase) ipar(element::order) = n = r.n;
    tell(r.counted, nnz);
    // For Harwell-Boeing, the header phase reports the count in nnz alone; ipar receives it in the
    // pointer phase.
    if (phase != header_phase || layout->code != harwell_boeing_layout) tell(r.counted, ipar(element::entries));
    tell(r.k, ipar(element::diagonals));
    tell(r.rows, ipar(element::rows));
    tell(r.symmetric, ipar(element::symmetric));
}

void imhead(int channel, int code, int& n, int& k, int& nnz, int form, int& symmetric, int& extra, int& blocks,
            int& block_order) {
    const Layout& layout = layout_of_code(code);
    // symmetric starts with the table's value and is told to the caller unless the header step
    // replaces it, as the Harwell-Boeing one does.
    Reader r{.routine = "imhead", .file = {channel, form}, .n = n, .symmetric = layout.symmetric};
    layout.take(layout.header, r);
    n = r.n;
    // Without blocks, each row counts as a block of order 1.
    blocks = code == kelm_blocks ? r.blocks : n;
    block_order = r.block_order;
    tell(r.k, k);
    tell(r.counted, nnz);
    tell(r.symmetric, symmetric);
    tell(r.extra, extra);
}

void IMPNT(int channel, int code, int n, int& nnz, int form, ints ia, int& storage, int blocks, int block_order) {
    // In this layout the entry step builds the pointers while it reads, so there is nothing to
    // fetch beforehand.
    if (code == merel_layout) refuse_layout();
    const Layout& layout = layout_of_code(code);
    Reader r{"IMPNT", {channel, form}, n, 0, blocks, block_order};
    r.ia = ia;
    layout.take(layout.pointers, r);
    tell(r.counted, nnz);
    tell(r.storage, storage);
}

// ia is an Array and not a view, because for coordinates it takes the row numbers and may have to
// grow. The number of entries found is not handed back.
void IMMAT(int channel, int code, int n, int nnz, int form, Array<int>& ia, ints ja, reals a, int blocks,
           int block_order) {
    const Layout& layout = layout_of_code(code);
    Reader r{"IMMAT", {channel, form}, n, nnz, blocks, block_order};
    r.read_into(ia, ja, a);
    layout.take(layout.entries, r);
}

}  // namespace torvenix
