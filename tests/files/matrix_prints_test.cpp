/*
 * Checks the printed text of matrix summaries, dominance statistics and row listings. A call's
 * screen output is captured by screen_of, or a report file is written and read back, and pieces of
 * the text are compared with their blanks. A changed column width or separator in the printing
 * code therefore fails here.
 */
#include "kx4/files/matrix_prints.h"

#include "tests/files/support.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(MatrixPrints, TheSummaryHasTheCountsOfItsStorage) {
    matrec m;
    m.mname = "grid and a remark";
    m.mnnz = 1, m.mnnzs = 2, m.mnnzl = 3, m.mnnzu = 4, m.mnblk = 5, m.mnnzsv = 6;
    const std::string entries = "  matrix nonzero entry indices:   1\n";
    // The storage number selects which counts join the common entry line: 11 adds the strict
    // triangles (3 and 4), while 12 adds nothing.
    const std::pair<int, std::string> cases[] = {
        {11, entries + "  matrix indices in strict L:   3\n  matrix indices in strict U:   4\n"},
        {12, entries},
        {111, entries + "  matrix indices (symmetrized):   2\n"},
        {61, "  matrix nodes/blocks:            5\n" + entries + "  matrix nonzeros (symmetrized):  6\n"},
    };
    for (const auto& [storage, counts] : cases) {
        m.mstfmt = storage;
        // The second call, with -1, must print nothing: everything from the first " 7" to the end
        // is compared exactly, so a repeat would show.
        const std::string shown = screen_of([&] { prinmat(0, 7, 8, m), prinmat(-1, 7, 8, m); });
        EXPECT_TRUE(holds(shown, "  matrix name:                   grid\n"));
        EXPECT_EQ(shown.substr(shown.find(" 7\n")), " 7\n  number of matrix columns:       8\n" + counts);
    }
}

TEST(MatrixPrints, DominanceRepeatsItsHeadingInAFile) {
    const TemporaryFolder folder;
    const domstat statistics{{1, 2, 3, 4}, {5, 6, 7, 8}};
    EXPECT_TRUE(
        holds(screen_of([&] { prdomin(0, statistics); }), "cols:  4\n  number of diag. dominant rows:   5\n"));
    open_to_write(5, "report");
    prdomin(5, statistics);
    close_channel(5);
    EXPECT_TRUE(holds(file_text("report"), "cols:  4\n  ****  additional info"));
}

TEST(MatrixPrints, ListRows) {
    const Matrix m = matrix({{1.5, -2}, {0, 0}});
    EXPECT_TRUE(holds(screen_of([&] { prcsmat(0, 2, m.ia, m.ja, m.a); }),
                      "is 2\n\n  line no.  1\n 1 2\n 1.5 -2\n  line no.  2\n\n\n\n end of"));
    const std::string rule(34, '-');
    EXPECT_EQ(screen_of([&] { prrows(1, 1, true, m.a, m.ja, m.ia, 0); }),
              " " + rule + " row     1 " + rule + "\n col:    1     :    2     :\n val: 0.15D+01 :-0.20D+01 :\n");

    // Row 1 has 9 - 1 = 8 entries and row 2 has 18 - 9 = 9. Including row 2 changes the form of
    // the whole listing: colons end the entries of row 1 alone, stars those of both rows.
    const Array<int> ia = {1, 9, 18}, ja = {1, 2, 3, 4, 5, 6, 7, 8, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    const Array<double> a(17, 1.0);
    const auto rows = [&](int last, bool values) {
        return screen_of([&] { prrows(1, last, values, a, ja, ia, 0); });
    };
    EXPECT_TRUE(rows(1, false).ends_with("    7     :    8     :\n"));
    EXPECT_TRUE(holds(rows(2, true), " * \n      7   :   0.10D+01 *       8   :   0.10D+01 * \n ---"));
    EXPECT_TRUE(rows(2, false).ends_with("\n     7  *        8  *        9  *   \n"));
}

}  // namespace
}  // namespace torvenix
