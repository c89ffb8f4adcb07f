/*
 * Turns banners, vectors, matrices and a report block into text on a channel or in a file. Arrays
 * are one-based, and a matrix comes as row or column pointers ia, indices ja and values a, so ia(n
 * + 1) - 1 is its number of entries. The two banner functions share one local routine, and prscvec
 * sends its three vectors through one template. The matrix files are left to the shared writers,
 * for which the code here only prepares titles, names and options.
 */
#include "kx4/catalogue/printouts.h"

#include <algorithm>
#include <limits>
#include <string>

#include "kx4/catalogue/computation_reports.h"
#include "kx4/common/prints.h"
#include "kx4/common/prompts.h"
#include "kx4/common/solution_io.h"
#include "kx4/files/file_checks.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/files/matrix_writer.h"
#include "kx4/files/packed_names.h"
#include "kx4/files/records.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/formats.h"

namespace torvenix {

namespace {

void banner(int level, int channel, std::string_view description) {
    if (level < 1) return;
    const std::string rule = " " + std::string(71, '*');
    const std::string_view lines[] = {description, "torvenix: sparse linear systems A x = b,",
                                      "their orderings, scalings, preconditioners", "and Krylov space methods"};
    write_text(channel, rule);
    for (const std::string_view line : lines) write_text(channel, "        ", line);
    write_text(channel, rule);
}

/// One section of the listing of prscvec.
template <class T>
void list_vector(int channel, int kind, std::string_view heading, std::string_view name, View<const T> values) {
    // The raw form leaves before the heading, which would otherwise put text among the binary
    // records.
    if (kind == unformatted_form) return write_numbered(channel, values);
    print_block(1, channel, heading, {});
    // The kind is tested in the loop condition, so a kind that is neither raw nor text ends after
    // its heading.
    for (int i = 1; kind == text_form && i <= values.size(); ++i) {
        if constexpr (std::integral<T>) write_text(channel, name, fixed(i, 6), ") = ", fixed(values(i), 31));
        else write_text(channel, name, fixed(i, 6), ") = ", exponent(values(i), 20, 10));
    }
}

}  // namespace

void prbanner(int level, int channel) { banner(level, channel, "one experiment with"); }

void prbanr2(int level, int channel, int program) {
    Text description;
    prognam(program, description);
    banner(level, channel, description.trimmed());
}

// Code 10 is the one with a description; with another code the second line of prbanr2 has only its
// indent.
void prognam(int program, Text& description) {
    constexpr int exploration = 10;
    description = program == exploration ? "matrix exploration routine" : "";
}

// A count beyond the end is cut by substr, so a text that fills its whole length is printed
// without the extra blank.
void prtext(int channel, const Text& text) {
    write_line(channel, std::string_view(text).substr(0, text.trimmed().size() + 1));
}

void prlabs4(int channel, const Text& label, float value) { prlabr(channel, label, value); }

// The scaling needs 2n elements: with n = 3, elements 1..3 scale the rows and 4..6 the columns.
// All three lists go to one open channel, so their order here is their order in the file.
void prscvec(int kind, int n, cints permutation, creals scaling) {
    constexpr int channel = 13;
    constexpr std::string_view file = "wt64.out";
    if (!open_to_write(channel, file)) refuse_file("prscvec", 2102, file);
    list_vector(channel, kind, " **********  Permutation vector **********", " Q(", permutation.part(1, n));
    list_vector(channel, kind, " **********  Row Scaling vector **********", " D1(", scaling.part(1, n));
    list_vector(channel, kind, " **********  Column Scaling vector **********", " D2(", scaling.part(n + 1, n));
    close_written("prscvec", channel);
}

void dbgcsr(int n, std::string_view label, cints ia, cints ja, creals a, const precsum& summary) {
    if (summary.sdbglev != debug_vectors) return;
    const auto print = [&](std::string_view letter, auto values) {
        write_line(summary.sdbgunit);
        write_text(summary.sdbgunit, " *****  VECTOR ", letter, label.substr(0, 2), " ***** ");
        print_elements(summary.sdbgunit, values);
    };
    // The last pointer is one past the final entry: ia = 1 3 4 6 with n = 3 gives 5 entries.
    const int entries = ia(n + 1) - 1;
    print("I", ia.part(1, n + 1));
    print("J", ja.part(1, entries));
    print("A", a.part(1, entries));
}

// The lambda runs once for each channel that the print mode selects. The residual and error lines
// depend on their own flags being at least 1.
void prcbkoy(const precsum& s, const prcreal& r) {
    print_by_mode(s.sprmode, s.sunit, [&](int channel) {
        print_block(1, channel, " ******  Preconditioner computation ******",
                    {{" Preconditioner class              ", "RIVO-RE"},
                     {" Preconditioner type               ", s.stlab},
                     {" Pattern of the preconditioner:    ", s.spattern},
                     {" Reordering:                       ", s.sreord},
                     {" Preconditioner size               ", s.ssztot},
                     {" Reordering:                       ", s.sreord},
                     {" Size of residual norm:            ", r.rresnorm, s.sresflag >= 1},
                     {" Size of error norm:               ", r.rerrnorm, s.serrflag >= 1}});
    });
}

// The edge count takes the n diagonal entries away and halves the rest, as each edge is stored
// twice. A tridiagonal pattern with n = 3 has 7 entries, so ia(4) = 8 and (8 - 3 - 1) / 2 = 2
// edges. A missing diagonal entry would make this count wrong.
void wmetis(int channel, int n, cints ia, cints ja) {
    write_line(channel, n, "  ", (ia(n + 1) - n - 1) / 2);
    Array<int> neighbours;
    for (int i = 1; i <= n; ++i) {
        neighbours.resize(0);
        int width = 4;
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) != i) {
                neighbours.append(ja(k));
                width = std::max(width, fixed(ja(k), 1).length + 1);
            }
        // The huge limit keeps the neighbours of a vertex on one line. METIS takes the position of
        // a line as the vertex number, so a line break would shift all later vertices.
        write_cells(channel, " ", 1, neighbours.size() + 1, std::numeric_limits<int>::max(),
                    [&](std::int64_t k) { return fixed(neighbours(k), width); });
    }
}

void ohbnum(int n, cints ia, cints ja, creals a, std::string_view title1, std::string_view title2,
            std::string_view extension, cints ipar) {
    const std::string title =
        joined(" Matrix: ", std::string_view(Text(title1)).substr(0, 37), title2.substr(0, 10));
    dump_columns("ohbnum", n, ia, ja, a, title, "CG1--TOR", extension, ipar);
}

// An upper case option is recognised by its first four letters and passed on as "short"; others
// reach the writer unchanged.
void ocoonum(int n, cints ia, cints ja, creals a, std::string_view extension, int symmetric,
             std::string_view option, cints ipar) {
    omcsrco1(n, ia, ja, a, packed_matrix_name.get(ipar), extension, symmetric == 1 ? one_triangle : by_rows,
             option.starts_with("SHOR") ? "short" : option);
}

}  // namespace torvenix
