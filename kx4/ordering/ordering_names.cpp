/*
 * Turns the numeric codes of the orderings into readable names and prints the summary of a
 * symmetric ordering. Each of the three name functions holds its own constant table and searches
 * it through find_name, so the same number can mean different things: 31 is a minimum degree
 * variant among the symmetric orderings and a maximum transversal among the nonsymmetric ones. A
 * code without an entry is no error; the caller's text simply stays as it was.
 */
#include <span>

#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/platform/channels.h"

namespace torvenix {
namespace {

// The text is a view of a string literal, which lives as long as the program, so the tables own
// nothing.
struct Name {
    int code;
    std::string_view text;
};
// Walks the whole table, so entries need no order and codes may have gaps. If a code stood there
// twice, the last entry would win. Without a match `text` is not assigned, so a caller that reuses
// a Text would keep the earlier name.
void find_name(std::span<const Name> names, int code, Text& text) {
    for (const Name& name : names)
        if (name.code == code) text = name.text;
}

}  // namespace

// The codes have gaps, for example 17 and 21 to 29, and the domain orderings 100 to 103 have no
// name either; for these `text` is left alone.
void sordnam(int code, Text& text) {
    static constexpr Name names[] = {
        {0, "no"},
        {1, "mmd - multiple minimum degree (p.q.r. dorvan)"},
        {2, "qmd - quotient minimum degree (graph kit)"},
        {3, "cm - cuthill-mckee reordering (graph kit)"},
        {4, "rcm - reverse cuthill-mckee (graph kit)"},
        {5, "1wd - one way dissection (graph kit)"},
        {6, "nd - nested dissection (graph kit)"},
        {7, "qt - quotient tree reordering (graph kit)"},
        {8, "qt-rcm - quotient tree + rcm (graph kit)"},
        {9, "aldi - alternate direction reordering"},
        {10, "mcl - multicolor reordering"},
        {11, "spi - spiral ordering"},
        {12, "preord_dfs - dfs preordering"},
        {13, "pstord_dfs - dfs postordering"},
        {14, "preo_wdfs - weighted dfs preordering"},
        {15, "preo_wpdfs - perturbed weighted dfs preordering"},
        {16, "preo_lwdfs - weighted dfs preordering by levels"},
        {18, "mst_wdfs - minimum spanning tree by kruskal"},
        {19, "mst_wpdfs - perturbed mst by kruskal"},
        {20, "mst_lwdfs - mst by levels"},
        {30, "mmd-rot - "},
        {31, "mmd-prot - mmd + rotations for paralelism"},
        {32, "mmd-haf - mmd + chain reorderings"},
        {33, "mmd-tolv - mmd + jess-kees"},
        {51, "par-gnd - incomplete nested dissection"},
        {53, "par-ext"},
        {60, "TPABLO v. 2 (Telmor et al.)"},
        {61, "tpablo (fortran)"},
        {70, "subsequent couples from cardinality matching problem"},
        {71, "subsequent couples from sum matching problem"},
        {72, "modified maximum-weight matching by Brannoc (see how slow it is)"},
        {73, "approximate weighted matching by path growing algorithm"},
        {74, "maximum-weight matching for a graph with weights from diagonal entries"},
        {75, "AWM + graph modified by splitting vertices"},
        {76, "modified match by Vantry and Oskel"},
        {81, " special ordering for (9,-9) Anderson model"},
        {82, " special ordering for general Anderson model (sorted)"},
    };
    find_name(names, code, text);
}

// From 31 on the code is transversal_ordering, 30, plus the job of the matching, so 35 is 30 + 5;
// a new job needs its entry at that sum. Code 30 by itself has no name.
void nordnam(int code, Text& text) {
    static constexpr Name names[] = {
        {-1, "NO: no static row pivoting"},
        {0, "NO: no nonsymmetric ordering"},
        {1, "PLAIN-ASSM: plain assignment ordering"},
        {2, "PLAIN-ASSM: automatic check of diagonal zeros"},
        {31, "MT21: maximum transversal"},
        {32, "BT-a: bottleneck transversal, alg. A"},
        {33, "BT-b: bottleneck transversal, alg. B"},
        {34, "MPS: maximum sum transversal"},
        {35, "MPD: maximum product transversal"},
    };
    find_name(names, code, text);
}

// Only 0 and 1 are known here; another code leaves `text` unchanged.
void gordnam(int code, Text& text) {
    static constexpr Name names[] = {{0, "pointwise reordering"}, {1, "block reordering"}};
    find_name(names, code, text);
}

// Writes a fresh Text, so a code without a name leaves the name part of the line without an
// ordering rather than with an older one.
void prsord(int unit, int code, int, int pattern, int colours) {
    Text name;
    sordnam(code, name);
    write_line(unit);
    write_line(unit, " ******** symmetric reordering  ********");
    write_line(unit, " input symmetric ordering:  ", name.trimmed());
    // The number of colours has a meaning for code 10 only, so other orderings do not print it.
    if (code == multicolour_ordering) write_line(unit, " number of colors used:         ", colours);
    // The pattern codes here are those of opatt, 1 and 2, whereas prnord tests for 4 and 5; the
    // two are not interchangeable. With any other value no pattern line appears.
    if (pattern == sum_pattern) write_line(unit, " based on pattern of:        ", " a^t+a");
    if (pattern == product_pattern) write_line(unit, " based on pattern of:        ", " a^t*a");
}

}  // namespace torvenix
