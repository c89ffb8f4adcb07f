/*
 * Writes reports on preconditioners and on the input matrix, and prints vectors for debugging,
 * from values that are already stored; the only arithmetic on them is adding two sizes. A report
 * is a callable that takes a channel, and print_by_mode calls it for the channels its mode
 * selects. Screen and report therefore share one text, except where the callable tests its channel
 * or mode. The vector prints bypass this and depend on the debug level and debug unit alone.
 */
#include "kx4/catalogue/computation_reports.h"

#include <string>

#include "kx4/common/parameter_arrays.h"
#include "kx4/files/packed_names.h"
#include "kx4/files/records.h"
#include "kx4/ordering/parameters.h"
#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// The empty line first sets the block apart from whatever the channel received before.
void heading(int channel, std::string_view title) {
    write_line(channel);
    write_line(channel, title);
}

// Ties a type number to the name of its class. The text is only a view, so it must outlive the
// table, as string literals do.
struct Label {
    int type;
    std::string_view text;
};
/// The line of a class label; a type without one has no line.
template <std::size_t count>
void class_line(int channel, std::string_view title, const Label (&labels)[count], int type) {
    // The search does not stop at a match, so a number listed twice in a table would give two
    // lines. The table length is deduced, and a new label needs no count.
    for (const Label& label : labels)
        if (label.type == type) write_line(channel, title, label.text);
}

// The two flags act independently: sresflag 1 with serrflag 0 gives the residual line alone.
// Titles are arguments because the reports differ in spelling and capitals.
void norms(int channel, std::string_view residual, std::string_view error, const precsum& s, const prcreal& r) {
    if (s.sresflag >= 1) write_line(channel, residual, r.rresnorm);
    if (s.serrflag >= 1) write_line(channel, error, r.rerrnorm);
}
void norms_in_small(int channel, const precsum& s, const prcreal& r) {
    norms(channel, " size of residual norm:            ", " size of error norm:               ", s, r);
}

}  // namespace

// Reports an incomplete factorization. The class name alone does not identify the method, since
// 125 and 126 are both INVLU, so the type number follows it; a type missing from the table still
// gets its number.
void prcbilu(const precsum& s, const prcreal& r) {
    static constexpr Label classes[] = {{30, "ILU(0)"}, {31, "ILUP(0)"}, {34, "MILU"},   {36, "B-ILU"},
                                        {37, "RILU"},   {38, "DMILU"},   {39, "DRILU"},  {40, "ILUT"},
                                        {50, "ILU(1)"}, {85, "IGJ"},     {125, "INVLU"}, {126, "INVLU"}};
    const int type = s.stlab;
    const auto block = [&](int channel) {
        heading(channel, " ******  Preconditioner computation ******");
        class_line(channel, " Preconditioner class              ", classes, type);
        write_line(channel, " Preconditioner type               ", type);
        write_line(channel, " Preconditioner size               ", s.ssztot);
        // Type 85 shows its total size without the split into L and U.
        if (type != 85) {
            write_line(channel, "       Size of L:                  ", s.sszl);
            write_line(channel, "       Size of U:                  ", s.sszu);
        }
        // These four types show a drop tolerance and a fill limit. Type 40 prints both lines,
        // while type 30 goes straight on to the reordering.
        if (type == 40 || type == 85 || type == 125 || type == 126) {
            write_line(channel, " Drop tolerance                    ", r.rdrop);
            write_line(channel, " Additional row/column fill-in     ", s.slsize);
        }
        write_line(channel, " Reordering:                       ", s.sreord);
        write_line(channel, " Number of diagonal modifications: ", s.sdmod);
        norms(channel, " Size of residual norm:            ", " Size of error norm:               ", s, r);
    };
    print_by_mode(s.sprmode, s.sunit, [&](int channel) {
        block(channel);
        // The closing empty line is for the report and is left out on the screen.
        if (channel != screen) write_line(channel);
    });
}

// Reports a pair of factors, one for the matrix and one for its transpose, each with its own drop
// tolerance, fill and count of modifications. The type decides on the extra lines: 20 and 21 add
// peak fill and garbage collections, 23 and 24 add lsize.
void prcbainv(const precsum& s, const prcreal& r) {
    const int type = s.stlab;
    print_by_mode(s.sprmode, s.sunit, [&](int channel) {
        const bool right_looking = type == 20 || type == 21;
        // One layout serves both factors. `largest` and `step` are always passed, but they are
        // printed for the right-looking types only.
        const auto factor = [&](std::string_view title, int largest, int step, int fill, int modifications) {
            write_line(channel, title);
            if (right_looking) {
                write_line(channel, "     maximum size of fill-in:      ", largest);
                write_line(channel, "             reached in step       ", step);
            }
            write_line(channel, "     size of fill-in:              ", fill);
            // The title depends on the mode and not on the channel: printing everywhere uses the
            // form without the final blank on the screen as well.
            write_line(channel,
                       s.sprmode == print_to_screen ? "     number of diagonal modifications: "
                                                    : "     number of diagonal modifications:",
                       modifications);
        };
        heading(channel, " ******  preconditioner computation ******");
        write_line(channel, " preconditioner class              ", "aibc-nons");
        write_line(channel, " preconditioner type               ", type);
        write_line(channel, " drop tolerance for a:             ", r.rdrop);
        write_line(channel, " drop tolerance for a^t:           ", r.rdrop2);
        if (type == 23 || type == 24) write_line(channel, " additional row/column size lsize  ", s.slsize);
        factor(" a info:", s.smxfil, s.smxstp, s.sfill, s.sdmod);
        factor(" a transpose info:", s.smxfilt, s.smxstpt, s.sfillt, s.sdmodw);
        write_line(channel, " preconditioner size               ", s.ssztot);
        write_line(channel, " reordering:                       ", s.sreord);
        if (right_looking) {
            write_line(channel, " no. of col garbage collections:   ", s.sncgc);
            write_line(channel, " no. of row garbage collections:   ", s.snrgc);
        }
        norms_in_small(channel, s, r);
    });
}

// Reports the simple preconditioners, with a text that varies by mode and channel together. A
// change to one line should be checked for screen only, report only, and both channels of
// print_everywhere.
void prcbsim(const precsum& s, const prcreal& r) {
    static constexpr Label simple[] = {{60, "jacobi"}, {70, "expl-ssor"}};
    static constexpr Label simple_and_by_value[] = {
        {60, "jacobi"}, {70, "ssor"}, {30, "ic-value"}, {31, "ic-value"}};
    static constexpr Label cholesky[] = {{40, "ic"}, {41, "mic"}, {42, "ric"}, {43, "dmic"}, {44, "dric"}};
    const int type = s.stlab, mode = s.sprmode;
    print_by_mode(mode, s.sunit, [&](int channel) {
        const std::string_view class_title = " preconditioner class                 ";
        heading(channel, " ******  preconditioner computation ******");
        // With print_everywhere the report calls type 70 ssor and the screen calls it expl-ssor,
        // and types 30 and 31 have a class line in the report alone. Other modes use the shorter
        // table on whichever channel they print.
        if (mode == print_everywhere && channel != screen)
            class_line(channel, class_title, simple_and_by_value, type);
        else class_line(channel, class_title, simple, type);
        write_line(channel, " preconditioner type               ", type);
        // The drop tolerance is left out in one case only, on the screen when everything is
        // printed everywhere.
        if (mode != print_everywhere || channel != screen)
            write_line(channel, " drop tolerance                    ", r.rdrop);
        write_line(channel, " preconditioner size               ", s.ssztot);
        // In this mode a second class table is consulted and the type line is repeated. Type 40
        // finds no label in the first table and gets "ic" here; type 60 has its label above and
        // gets only the repeated number.
        if (mode == print_to_report) {
            class_line(channel, " preconditioner class              ", cholesky, type);
            write_line(channel, " preconditioner type               ", type);
        }
        write_line(channel, " reordering:                       ", s.sreord);
        write_line(channel, " number of diagonal modifications: ", s.sdmod);
        norms_in_small(channel, s, r);
    });
}

// Supplements prcbilu with the sizes of the inverted factors. The total is the sum of those two
// fields, not ssztot, which prcbilu prints.
void prcbinv(const precsum& s, const prcreal& r) {
    print_by_mode(s.sprmode, s.sunit, [&](int channel) {
        heading(channel, " ******  Additional preconditioner info ******");
        write_line(channel, " Preconditioner type               ", s.stlab);
        write_line(channel, " Preconditioner size               ", s.sszli + s.sszui);
        write_line(channel, "       Size of L^{-1}:             ", s.sszli);
        write_line(channel, "       Size of U^{-1}:             ", s.sszui);
        // Each type has its own control of the inversion: 125 shows a drop tolerance, 126 a number
        // of levels.
        if (s.stlab == 125) write_line(channel, " Drop tolerance for inversion      ", r.rdropinv);
        if (s.stlab == 126) write_line(channel, " Number of levels for inversion  ", s.snlev);
    });
}

// The sizes come from sszli and sszui, as in prcbinv, and the reordering from sreordb, where the
// other reports read sreord. Code that fills the summary for this report must set those fields.
void prcbtism(const precsum& s, const prcreal& r) {
    print_by_mode(s.sprmode, s.sunit, [&](int channel) {
        heading(channel, " ******  Preconditioner computation ******");
        write_line(channel, " Preconditioner class              ", "INV-TISM");
        write_line(channel, " Preconditioner type               ", s.stlab);
        write_line(channel, " Drop tolerance:                   ", r.rdrop);
        if (s.stlab == 135) write_line(channel, " LSIZE - Max size of the row of L^{-1}", s.slsize);
        write_line(channel, " Preconditioner size:              ", s.sszli + s.sszui);
        write_line(channel, "       Size of L:                  ", s.sszli);
        write_line(channel, "       Size of U:                  ", s.sszui);
        write_line(channel, " Reordering:                       ", s.sreordb);
        write_line(channel, " Number of diagonal modifications: ", s.sdmod);
    });
}

void prctext(std::string_view text, const precsum& s) {
    // The text always fills 68 characters: one of 80 loses its last 12, and one of 5 gains 63
    // blanks. It has its own mode, stxmode, so it can be switched apart from the reports.
    std::string field(text.substr(0, 68));
    field.resize(68, ' ');
    print_by_mode(s.stxmode, s.sunit, [&](int channel) { heading(channel, field); });
}

namespace {

template <class T, class Edit>
void print_rows(int channel, View<const T> v, int per_line, Edit edit) {
    // An empty vector writes nothing. Elements count from 1 and the end is exclusive, hence size +
    // 1.
    if (!v.empty())
        write_cells(channel, "  ", 1, v.size() + 1, per_line, [&](std::int64_t k) { return edit(v(k)); });
}

template <class T>
void print_vector(std::string_view name, View<const T> v, int first, int last, const precsum& s) {
    // The level must equal debug_vectors exactly; a higher one prints nothing either.
    if (s.sdbglev != debug_vectors) return;
    const std::string_view label = first_word(name.substr(0, 8));
    write_line(s.sdbgunit);
    // The name is cut to 8 characters before its first word is taken, so the padding cannot become
    // negative. A name of 3 letters gets 5 blanks before it, which aligns the headings.
    write_text(s.sdbgunit, "   *****  VECTOR ", std::string(8 - label.size(), ' '), label, " ***** ");
    // Both ends belong to the range: 3 to 7 prints 5 elements. With first > last the heading
    // stands alone and the vector is not touched.
    if (first <= last) print_elements(s.sdbgunit, v.part(first, last - first + 1));
}

}  // namespace

void print_elements(int channel, cints values) {
    // Ten values to a line; the blank in front keeps neighbours apart when a number fills its 5
    // places.
    print_rows(channel, values, 10, [](int value) { return joined(" ", fixed(value, 5)); });
}

void print_elements(int channel, creals values) {
    // The wide fields, with 12 decimals, leave room for two values to a line.
    print_rows(channel, values, 2, [](double value) { return joined(" ", fixed(value, 37, 12)); });
}

void dbgivec(std::string_view name, cints vector, int first, int last, const precsum& s) {
    print_vector(name, vector, first, last, s);
}

void dbgrvec(std::string_view name, creals vector, int first, int last, const precsum& s) {
    print_vector(name, vector, first, last, s);
}

void prinmatp(cints ipar) {
    using namespace element;
    // The names are worked out once, before printing, because the callable below may run for more
    // than one channel.
    const Text name = packed_matrix_name.get(ipar);
    Text symmetric, nonsymmetric;
    sordnam(ipar(symmetric_ordering), symmetric);
    nordnam(ipar(nonsymmetric_ordering), nonsymmetric);
    print_by_mode(ipar(matrix_print), ipar(output_channel), [&](int channel) {
        heading(channel, " ********    Input matrix   ********");
        write_line(channel, " Matrix name:               ", first_word(name));
        write_line(channel, " Matrix dimension:          ", ipar(order));
        write_line(channel, " Matrix nonzeros:           ", ipar(entries));
        write_line(channel, " Input symmetric ordering:  ", symmetric.trimmed());
        // The number of colours is shown for the multicolour ordering alone.
        if (ipar(symmetric_ordering) == multicolour_ordering)
            write_line(channel, " Number of colors used:         ", ipar(colours));
        // Only the values 4 and 5 name a pattern here; any other leaves the line out.
        if (ipar(ordering_pattern) == 4) write_line(channel, "   Based on pattern of        ", " A^T+A");
        if (ipar(ordering_pattern) == 5) write_line(channel, "   Based on pattern of        ", " A^T*A");
        write_line(channel, " Input nonsymm. ordering:   ", nonsymmetric.trimmed());
        write_line(channel, " Number of blocks:          ", ipar(blocks));
    });
}

}  // namespace torvenix
