/*
 * Prints a summary of a matrix, its diagonal dominance or its entries on a channel that the caller
 * picks. prinmat and prdomin hand lists of labelled values to print_block, where a condition ties
 * some items to the storage code or the channel. prcsmat and prrows walk compressed rows, in which
 * row i takes the positions ia(i) to ia(i + 1) - 1, counted from 1.
 */
#include "kx4/files/matrix_prints.h"

#include <algorithm>
#include <string>

#include "kx4/common/prints.h"
#include "kx4/files/records.h"

namespace torvenix {

namespace {

bool stores_blocks(int storage) {
    constexpr int block_formats[] = {51, 52, 53, 54, 61, 62};
    return std::ranges::count(block_formats, storage) > 0;
}

void write_rule(int channel, int row, int hyphens, int digits) {
    const std::string rule(hyphens, '-');
    write_text(channel, " ", rule, " row", fixed(row, digits), " ", rule);
}

}  // namespace

void prinmat(int channel, int rows, int columns, const matrec& matrix) {
    const int storage = matrix.mstfmt;
    print_block(1, channel, " ************    input matrix   ************",
                {{" matrix name:                   ", first_word(matrix.mname)},
                 {" matrix format:                 ", storage},
                 {" number of matrix rows:         ", rows},
                 {" number of matrix columns:      ", columns},
                 {" matrix nodes/blocks:           ", matrix.mnblk, stores_blocks(storage)},
                 {" matrix nonzero entry indices:  ", matrix.mnnz},
                 {" matrix indices (symmetrized):  ", matrix.mnnzs, storage == one_triangle},
                 {" matrix indices in strict L:  ", matrix.mnnzl, storage == by_rows},
                 {" matrix indices in strict U:  ", matrix.mnnzu, storage == by_rows},
                 {" matrix nonzeros (symmetrized): ", matrix.mnnzsv, stores_blocks(storage)}});
}

void prdomin(int channel, const domstat& statistics) {
    constexpr std::string_view heading = " ****  additional info on the input matrix  ****";
    const auto& [columns, rows] = statistics;
    // The heading comes back as an item between columns and rows when the channel is positive, so
    // a file gets it twice and the screen once.
    print_block(1, channel, heading,
                {{" number of diag. dominant cols:  ", columns.dominant},
                 {" number of diag. balanced cols:  ", columns.balanced},
                 {" average dominance of diag. d. cols:  ", columns.dominance},
                 {" average dominance of offdiags of not d. d. cols: ", columns.off_dominance},
                 {heading, {}, channel > 0},
                 {" number of diag. dominant rows:  ", rows.dominant},
                 {" number of diag. balanced rows:  ", rows.balanced},
                 {" average dominance of diag. d. rows:  ", rows.dominance},
                 {" average dominance of offdiags of not d. d. rows:  ", rows.off_dominance}});
}

void prcsmat(int channel, int n, cints ia, cints ja, creals a) {
    print_block(1, channel, "start of the matrix in cs format", {});
    write_line(channel);
    write_line(channel, " dimension is", n);
    write_line(channel);
    for (int i = 1; i <= n; ++i) {
        write_line(channel, " line no. ", i);
        // Pointers 1, 4, 4 give row 1 a length of 3 and row 2 a length of 0. An empty row is
        // passed on too, which keeps the sequence of records the same for each row.
        write_line(channel, ja.part(ia(i), ia(i + 1) - ia(i)));
        write_line(channel, a.part(ia(i), ia(i + 1) - ia(i)));
    }
    print_block(1, channel, "end of the matrix in cs format", {});
    write_line(channel);
}

// The array a is read only when values is true, so a pattern can be printed without one.
void prrows(int first, int last, bool values, creals a, cints ja, cints ia, int channel) {
    constexpr int short_row = 8;
    int longest = 0;
    // One form serves the whole range: a single row of 9 entries puts the shorter rows into the
    // wide form too.
    for (int i = first; i <= last; ++i) longest = std::max(longest, ia(i + 1) - ia(i));
    const std::string_view heading = values ? "  columns :    values  * " : "  column  :  column   *";
    const auto value = [&](int k) { return exponent(a(k), 9, 2); };

    for (int i = first; i <= last; ++i) {
        const auto cells = [&](std::string_view label, int per_line, auto cell) {
            write_cells(channel, label, ia(i), ia(i + 1), per_line, cell);
        };
        if (longest <= short_row) {
            write_rule(channel, i, 34, 6);
            // This cell is 5 + 6 = 11 characters wide and the one for values 9 + 2 = 11, so a
            // column number stands above its value. Changing one width means changing the other.
            cells(" col:", short_row, [&](int k) { return joined(fixed(ja(k), 5), "     :"); });
            if (values) cells(" val:", short_row, [&](int k) { return joined(value(k), " :"); });
        } else {
            write_rule(channel, i, 30, 3);
            // A cell with a value takes 1 + 6 + 6 + 9 + 3 = 25 characters, the length of its
            // heading, which is repeated for the three pairs on a line.
            write_text(channel, heading, heading, heading);
            if (values)
                cells("", 3, [&](int k) { return joined(" ", fixed(ja(k), 6), "   :  ", value(k), " * "); });
            else cells("", 6, [&](int k) { return joined(" ", fixed(ja(k), 5), "  *   "); });
        }
    }
}

}  // namespace torvenix
