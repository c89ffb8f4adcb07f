/*
 * Fills b from a file, with zeros, or as the product of the matrix and a chosen solution xexact. A
 * type is picked first, then its file is opened, and then a builder runs. The builders for the
 * different storages differ in the reader and the product they hand to one common routine, which
 * decides by the type which of the two is called. So a storage is checked only when a product is
 * needed, and a file can be read for any storage. The channel found on opening must reach the
 * builder, because a file shared with the matrix is read on from where the matrix ended.
 */
#include "kx4/files/right_hand_sides.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/parameter_arrays.h"
#include "kx4/common/prints.h"
#include "kx4/common/prompts.h"
#include "kx4/common/random.h"
#include "kx4/files/formats.h"
#include "kx4/files/packed_names.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/products.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

// The first is for a separate sequential file, the second for the files that IROPEN3 opens for
// layouts 36 and 38.
constexpr int own_channel = 9, block_channel = 16;
// The last code covers both a name that read_name refuses and a file that does not open.
constexpr int not_supported = 1031, invalid_argument = 2001, bad_file = 2108;
constexpr std::string_view prompt = " enter right-hand side input type >";

// Other types get "n/a" without a question. When the keyboard input ends before a name is given,
// the run ends.
Text name_for(std::string_view routine, int rhstype, int width) {
    Text name = "n/a";
    if (rhstype != rhs_in_file) return name;
    write_line(screen, "   input right-hand side name");
    if (!read_name(routine, bad_file, name, width)) end_after_failed_read(keyboard, {ReadStatus::at_end});
    return name;
}

[[noreturn]] void refuse_missing_file(std::string_view routine) {
    fail(routine, " Error reading right-hand side file", bad_file, "TORVENIX");
}

/// Chooses the channel and opens the file on it; false when that fails.
bool open_file(std::string_view name, int& channel, int matrix_channel, std::string_view matrix_name, int form) {
    // The channel is set before anything is tried, so the caller has it even when the result is
    // false.
    channel = first_word(name) == first_word(matrix_name) ? matrix_channel : own_channel;
    // The order of the tests matters: a channel in use is kept at its position and not opened
    // again. A form that is no `fileform` counts as success without opening, since Records then
    // reads nothing.
    return is_open(channel) || !Records{channel, form}.readable() || open_to_read(channel, first_word(name));
}

/// Reads `count` blocks of n values, a record each.
auto blocks_of(Records file, int count, int n) {
    // Captures by value, because the function is used after the arguments are gone. With n = 3 the
    // records go to b(1..3), b(4..6), and so on; a count of 0 reads nothing. The 64-bit k keeps k
    // * n from overflowing an int.
    return [=](reals b) {
        for (std::int64_t k = 0; k < count; ++k) file.read(b.part(k * n + 1, n));
    };
}

Records older_file(int channel, int form) { return {channel, channel == block_channel ? unformatted_form : form}; }

/// Builds b of m elements by `read(b)` or by `product()`, which makes b := A xexact. Returns whether it was the
/// product.
bool build(std::string_view routine, std::int64_t m, int n, int rhstype, reals b, reals xexact,
           const std::function<void(reals)>& read, const std::function<void()>& product) {
    // The seed is local and starts at -17 in each call; rsubtr receives it for one element after
    // the other.
    int seed = -17;
    // A type of -3 becomes 0 and so takes the branch of the ones.
    switch (std::max(rhstype, 0)) {
        // xexact is left as it was, since no solution is known for a b from a file.
        case rhs_in_file: read(b); return false;
        // Falls through on purpose: type 5 clears xexact and then b as well, while type 4 clears b
        // and leaves xexact alone.
        case rhs_zero: std::ranges::fill(xexact.part(1, n), 0); [[fallthrough]];
        case rhs_mixed_hybrid: std::ranges::fill(b.part(1, m), 0); return false;
        case rhs_of_ones: std::ranges::fill(xexact.part(1, n), 1); break;
        case rhs_of_random: std::ranges::generate(xexact.part(1, n), [&] { return rsubtr(seed); }); break;
        case rhs_of_indices: std::iota(xexact.begin(), xexact.begin() + n, 1.0); break;
        default: fail_traced(routine, invalid_argument);
    }
    // Reached with types 0, 1 and 3, after xexact has received its n values, which the product
    // needs.
    product();
    return true;
}

/// b := A x in the storages that every matrix may have; false for others.
bool multiply(int storage, int m, int n, cints ia, cints ja, creals a, creals x, reals b) {
    // With a triangle m is not used, as such a matrix is square. On false b is untouched, so the
    // caller can go on to a storage of its own.
    switch (storage) {
        case by_rows: csrmvy(m, ia, ja, a, x, b); return true;
        case by_columns: csrtmv2(m, n, ia, ja, a, x, b); return true;
        case one_triangle: csymv1(n, a, ia, ja, x, b); return true;
        default: return false;
    }
}

[[noreturn]] void refuse_storage(std::string_view routine) {
    fail(routine, " Matrix format not supported", not_supported, "TORVENIX");
}

bool says_transposed(char flag) { return flag == 't' || flag == 'T'; }

/// Direct-access record r holds row r of all right-hand sides.
void read_rows(int n, int nrhs, reals b) {
    // b is filled row after row: with nrhs = 3, record 2 goes to b(4..6). A failed read is treated
    // like the end of the file and ends the run.
    for (std::int64_t r = 1; r <= n; ++r)
        if (!read_direct(block_channel, r, b.part((r - 1) * nrhs + 1, nrhs).data(), nrhs * sizeof(double)))
            end_after_failed_read(block_channel, {ReadStatus::at_end});
}

/// The first n elements of v, `count` times one after the other.
void repeat(int n, int count, reals v) {
    // Block 0 is the source, so a count of 1 changes nothing. With n = 3 and a count of 3, b(1..3)
    // is copied to b(4..6) and b(7..9).
    for (std::int64_t k = 1; k < count; ++k) std::copy_n(v.begin(), n, v.begin() + k * n);
}

/// Row r := (1, 1 + step, 1 + 2 step, ...) b(r). Last row first, for the rows only move up.
void spread(int n, int nrhs, int step, reals b) {
    // With nrhs = 3, step = 1 and b = (5, 7), row 2 becomes 7, 14, 21 in b(4..6), then row 1
    // becomes 5, 10, 15 in b(1..3). Going upwards, row 1 would overwrite the 7 before it was used.
    // Step 0 gives plain copies.
    for (std::int64_t r = n; r >= 1; --r)
        for (int j = nrhs; j >= 1; --j) b((r - 1) * nrhs + j) = (1 + (j - 1) * step) * b(r);
}

}  // namespace

void irhstyp2(int& rhstype, Text& name, int level, int answers) {
    if (level < 1) return;
    choose(level,
           {prompt,
            {"  <=   0: rhs=a*e", "  =    1: rhs=a * random vector from <0,1>^n",
             "  =    2: rhs=provided in an ascii file", "  =    3: rhs=(1,2,...,n)",
             "  =    4: special mixed-hybrid fem rhs", "  =    5: zero rhs",
             "  =   12: rhs in an unformatted file format no. 1"},
            " right-hand side type"},
           rhstype, answers);
    // Must follow the choice, since the new type decides whether a name is asked for.
    name = name_for("irhstyp2", rhstype, Text::width);
    if (rhstype == rhs_in_file && answers >= 1) write_text(answers, first_word(name));
}

// A failure ends the run here, unlike in irhsipar. For other types `channel` keeps its value.
void IROPEN2(std::string_view name, int& channel, int matrix_channel, std::string_view matrix_name, int rhstype,
             int rhsform) {
    if (rhstype == rhs_in_file && !open_file(name, channel, matrix_channel, matrix_name, rhsform))
        refuse_missing_file("IROPEN2");
}

// Only reading uses nrec: b then needs nrec * m elements, while the other types fill m. xexact has
// n elements, so the matrix may be rectangular.
void irhs2(int m, int n, int nnz, int nrec, int rhstype, int rhsform, int channel, cints ia, cints ja, creals a,
           reals b, int& exflag, reals xexact, int storage) {
    exflag = build("irhs2", m, n, rhstype, b, xexact, blocks_of({channel, rhsform}, nrec, m), [&] {
        // Triples are handled here because they need nnz, which `multiply` does not take.
        if (storage == by_triples) coomv(m, nnz, ia, ja, a, xexact, b);
        else if (!multiply(storage, m, n, ia, ja, a, xexact, b))
            fail("irhs2", " matrix format not supported", not_supported);
    });
}

void rhsdesc(int rhstype, Text& text) {
    constexpr std::string_view descriptions[] = {
        "right-hand side = a*(1, ..., 1)^t",
        "right-hand side = random vector from <0,1>^n",
        "right-hand side = provided in a file",
        "right-hand side = (1,2,...,n)^t",
        "right-hand side = special from mixed-hybrid fem",
        "right-hand side = (0, ..., 0)^t",
    };
    // The type is the index, so the table must keep the order of `rhskind`. The test of the range
    // protects the access; a negative type gives a blank text although `build` treats it as 0.
    text = rhstype >= rhs_of_ones && rhstype <= rhs_zero ? descriptions[rhstype] : "";
}

void prrhsin(int channel, int nrhs, int rhstype, std::string_view name) {
    Text description;
    rhsdesc(rhstype, description);
    print_block(1, channel, " **********  Input right-hand side  **********",
                {{" Right-hand side type:          ", rhstype},
                 {" Right-hand side description:   ", description.trimmed()},
                 {" Right-hand side name:          ", first_word(name), rhstype == rhs_in_file},
                 {" Number of right-hand sides:    ", nrhs}});
}

void irhstyp(ints ipar) {
    if (ipar(element::mode) < 1) return;
    choose(
        1,
        {prompt,
         {"  <=   0: rhs=A*e", "  =    1: rhs=A * random vector from <0,1>^n", "  =    2: rhs=provided in a file",
          "  =    3: rhs=(1,2,...,n)", "  =    4: special mixed-hybrid FEM rhs", "  =    5: zero rhs"}},
        ipar(element::rhs_type), silence);
    // Reads the type that the menu has just stored in ipar. For types without a file, "n/a"
    // replaces the stored name.
    packed_rhs_name.set(ipar, name_for("irhstyp", ipar(element::rhs_type), packed_rhs_name.width));
}

// Call it first with another phase, which settles the blocks and the channel in ipar, and then
// with phase 1, which uses both.
void irhsipar(int n, char transposed, cints ia, cints ja, creals a, reals b, reals xexact, ints ipar) {
    constexpr int building = 1;
    const int rhstype = ipar(element::rhs_type), form = ipar(element::rhs_form);
    // References into ipar, so that what the opening phase sets is still there when b is built.
    int &blocks = ipar(element::rhs_blocks), &channel = ipar(element::rhs_channel);
    if (ipar(element::phase) != building) {
        // With 4 blocks asked for, type 2 keeps 4, but type 0 or 1 gets 1.
        if (blocks == 0 || rhstype <= rhs_of_random) blocks = 1;
        if (rhstype == rhs_in_file)
            open_file(packed_rhs_name.get(ipar), channel, ipar(element::matrix_channel),
                      packed_matrix_name.get(ipar), form);
        return;
    }
    build("irhsipar", n, n, rhstype, b, xexact, blocks_of(older_file(channel, form), blocks, n), [&] {
        // The symmetric product comes first, and the flag for transposing has no effect on it.
        if (ipar(element::symmetric) == 1) return csymv1(n, a, ia, ja, xexact, b);
        ipar(element::order) = n;
        // No transposed copy is made: compressed rows of A, read as compressed columns, are A^T.
        multiply(says_transposed(transposed) ? by_columns : by_rows, n, n, ia, ja, a, xexact, b);
    });
}

void IRHSBCR2(int n, int nbr, char transposed, int nb, cints ib, cints jb, creals a, reals b, int& exflag,
              reals xexact, cints bst, int storage, int rhsform, int rhstype, int channel) {
    exflag = build("IRHSBCR2", n, n, rhstype, b, xexact, blocks_of(older_file(channel, rhsform), 1, n), [&] {
        // The flag picks the product that fits the order of the entries within a block; it does
        // not ask for A^T.
        if (storage == by_fixed_blocks)
            (says_transposed(transposed) ? brrmv : bcrmv)(n, nbr, nb, ib, jb, a, xexact, b, bst);
        else if (storage == fixed_block_triangle) bcrsmv(n, nbr, nb, ib, jb, a, xexact, b, bst);
        else refuse_storage("IRHSBCR2");
    });
}

void IRHSVCR2(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, reals b, int& nrec, int rhstype,
              int channel, int rhsform, int& exflag, reals xexact, int storage) {
    // The caller gets the corrected count back. It also sizes b below, so it must be settled
    // before `build`.
    if (nrec < 1 || rhstype <= rhs_of_random) nrec = 1;
    exflag = build("IRHSVCR2", std::int64_t{n} * nrec, n, rhstype, b, xexact,
                   blocks_of(older_file(channel, rhsform), nrec, n), [&] {
                       // Checked before the choice below, which would take any other storage for a
                       // triangle.
                       if (storage != by_variable_blocks && storage != variable_block_triangle)
                           refuse_storage("IRHSVCR2");
                       (storage == by_variable_blocks ? vcrmv : vcrsmv)(n, nbr, ib, jb, bst, bsz, a, xexact, b);
                       // With type 3, n = 4 and nrec = 3, the product fills b(1..4), and this
                       // copies it to b(5..8) and b(9..12).
                       repeat(n, nrec, b);
                   });
}

void IRHS4(int layout, int n, int nrhs, int rhstype, int rhsform, int channel, cints ia, cints ja, creals a,
           reals b, int& exflag, reals xexact, int storage, int nbr, int nb) try {
    // Layout 36 takes channel 16 whatever `channel` says, so its records are read as unformatted.
    const auto read = [&](reals into) {
        if (layout == kelm_blocks) read_rows(n, nrhs, into);
        else blocks_of(older_file(layout == kelm_rows ? block_channel : channel, rhsform), nrhs, n)(into);
    };
    const std::int64_t elements = std::int64_t{n} * nrhs;
    // `build` sets just the first n elements, so the ones for the other right-hand sides are set
    // here.
    if (rhstype <= rhs_of_ones) std::ranges::fill(xexact.part(1, elements), 1);
    exflag = build("IRHS4", elements, n, rhstype, b, xexact, read, [&] {
        // For n = 2, nrhs = 3 and a product (5, 7), layout 38 gives 5, 5, 5, 7, 7, 7 and the
        // others 5, 7, 5, 7, 5, 7.
        if (multiply(storage, n, n, ia, ja, a, xexact, b))
            return layout == kelm_blocks ? spread(n, nrhs, 0, b) : repeat(n, nrhs, b);
        if (storage != packed_block_triangle) refuse_storage("IRHS4");
        Array<int> starts(nbr + 1);
        // The product wants an array of nbr + 1 block starts, while the caller passes just the
        // common order nb.
        iseqst(nbr + 1, nb, starts);
        blkmv92(n, nbr, nb, ia, ja, starts, a, xexact, b);
        spread(n, nrhs, 1, b);
    });
} catch (const std::bad_alloc&) { fail_to_allocate("IRHS4"); }

void IROPEN3(int layout, std::string_view name, int matrix_channel, std::string_view matrix_name, int rhstype,
             int rhsform, int nrhs) {
    // Stays true when there is nothing to open, which is no failure.
    bool opened = true;
    if (layout == kelm_rows) opened = open_to_read(block_channel, "rhs.dat");
    else if (rhstype == rhs_in_file && layout == kelm_blocks) {
        // The cut to 20 characters comes after the suffix is added: a name of 18 characters keeps
        // just ".r" of it.
        const std::string file = std::string(first_word(name)).append(".rhs").substr(0, 20);
        // The record length must match what read_rows takes at a time, one row of nrhs doubles.
        opened = open_direct_to_read(block_channel, file, nrhs * sizeof(double));
    } else if (int channel; rhstype == rhs_in_file)
        opened = open_file(name, channel, matrix_channel, matrix_name, rhsform);
    if (!opened) refuse_missing_file("IROPEN3");
}

}  // namespace torvenix
