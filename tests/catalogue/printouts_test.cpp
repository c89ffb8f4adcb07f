/*
 * Captures what the print routines send to the screen or to files and compares it with exact
 * texts, or reads it back as numbers or as a matrix. The routines that write files work in a
 * temporary folder, and several reuse a file name, so each result is read before the next is
 * written. Where a summary controls the output, the captured call is repeated after the summary
 * has been changed.
 */
#include "kx4/catalogue/printouts.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <sstream>

#include "kx4/catalogue/computation_reports.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/files/matrix_writer.h"
#include "kx4/files/packed_names.h"
#include "kx4/files/plain_files.h"
#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

// Returns the transcript as it is, with runs of blanks, because column positions matter in these
// tests.
std::string screen_of(const std::function<void()>& print) {
    const ScriptedConsole console;
    print();
    return console.transcript();
}

// The -1.5 makes the values unsymmetric, and 1.23456789 has more digits than the short format
// shows.
const Matrix band = matrix({{2, -1, 0}, {-1.5, 2, -1}, {0, -1, 1.23456789}});

TEST(Printouts, BannersHaveSixLines) {
    const std::string banner = screen_of([] { prbanner(1, 0); });
    EXPECT_EQ(std::ranges::count(banner, '\n'), 6);
    EXPECT_NE(banner.find("torvenix"), banner.npos);
    // Level 0 silences a banner, and so does unit -1 at level 1.
    EXPECT_EQ(screen_of([] { prbanner(0, 0), prbanner(1, -1), prbanr2(0, 0, 10); }), "");
    // Cuts out what lies between the first two line breaks.
    const auto second_line = [](int program) {
        const std::string text = screen_of([&] { prbanr2(1, 0, program); });
        const size_t first = text.find('\n') + 1;
        return text.substr(first, text.find('\n', first) - first);
    };
    EXPECT_EQ(second_line(10), "        matrix exploration routine");
    // A number without a title leaves the indentation only.
    EXPECT_EQ(second_line(11), "        ");
}

TEST(Printouts, TextsAndLabels) {
    const std::string full(100, 'x');
    EXPECT_EQ(screen_of([&] { prtext(0, "abc"), prtext(0, ""), prtext(0, Text(full)); }),
              " abc \n  \n " + full + "\n");
    // The label is filled up to 100 columns. The float 0.1 is widened to double, which brings out
    // the digits 0.1000000015.
    EXPECT_EQ(screen_of([] { prlabs4(0, "a", 0.1f); }), "a" + std::string(99, ' ') + "    0.1000000015D+00\n");
}

TEST(Printouts, ScalingVectorsAsTextAndAsRecords) {
    const TemporaryFolder folder;
    const Array<int> order{9};
    // For one unknown the vector has two parts, the row scaling first and the column scaling
    // behind it.
    const Array<double> scaling{0.5, -2};
    prscvec(0, 1, order, scaling);
    EXPECT_EQ(file_text("wt64.out"),
              "\n  **********  Permutation vector **********\n Q(     1) = " + std::string(30, ' ') +
                  "9\n"
                  "\n  **********  Row Scaling vector **********\n D1(     1) =     0.5000000000D+00\n"
                  "\n  **********  Column Scaling vector **********\n D2(     1) =    -0.2000000000D+01\n");
    prscvec(2, 1, order, scaling);
    // Each section takes three lines, so 6 lines are two sections. They also show that the file is
    // replaced, not added to the nine lines written before.
    EXPECT_EQ(std::ranges::count(file_text("wt64.out"), '\n'), 6);

    // Mode 1 writes raw bytes instead of text: the index and its permutation entry, then one
    // record for each scaling value.
    prscvec(1, 1, order, scaling);
    ASSERT_TRUE(open_to_read(13, "wt64.out"));
    Array<int> pair(2);
    ASSERT_TRUE(read_raw(13, ints(pair)));
    EXPECT_EQ(pair, (Array<int>{1, 9}));
    for (const double expected : scaling) {
        // A record is a 4-byte index followed at once by an 8-byte double. The double starts at
        // offset 4, so its bytes are compared where they lie.
        char bytes[12];
        ASSERT_TRUE(read_raw(13, bytes, sizeof bytes));
        EXPECT_EQ(std::memcmp(bytes + 4, &expected, 8), 0);
    }
    close_channel(13);
}

TEST(Printouts, DebugMatrixAndReportBlockFollowTheSummary) {
    precsum s;
    const Matrix one = matrix({{0.5}});
    // Holds the summary by reference, so the changes below decide which of the two prints speaks.
    const auto both = [&] { dbgcsr(1, "PR", one.ia, one.ja, one.a, s), prcbkoy(s, {.rerrnorm = 0.25}); };
    EXPECT_EQ(screen_of(both), "");
    // The debug level opens the matrix print alone; the report block waits for sprmode, which is
    // set below while the debug level goes back to 0.
    s.sdbglev = 2;
    EXPECT_EQ(screen_of(both),
              "\n *****  VECTOR IPR ***** \n       1     2\n\n *****  VECTOR JPR ***** \n       1\n"
              "\n *****  VECTOR APR ***** \n" +
                  std::string(26, ' ') + "0.500000000000\n");
    s.sdbglev = 0, s.sprmode = 3, s.stlab = 7, s.spattern = 30, s.sreord = 4, s.ssztot = 99, s.serrflag = 1;
    EXPECT_EQ(screen_of(both), R"(
  ******  Preconditioner computation ******
  Preconditioner class              RIVO-RE
  Preconditioner type                7
  Pattern of the preconditioner:     30
  Reordering:                        4
  Preconditioner size                99
  Reordering:                        4
  Size of error norm:                0.25
)");
}

TEST(Printouts, GraphColumnsAreAsWideAsTheirRowNeeds) {
    // The diagonal is not part of the graph, so the 7 entries of the band give (7 - 3) / 2 = 2
    // edges in the heading, and each row lists its neighbours only.
    EXPECT_EQ(screen_of([] { wmetis(0, 3, band.ia, band.ja); }), " 3    2\n    2\n    1   3\n    2\n");
    // Row 1 loses its own number 1, row 2 has only its diagonal and becomes a blank line, and row
    // 3 keeps a number of eight digits. The count (6 - 3) / 2 is rounded down to 1.
    const Array<int> ia{1, 4, 5, 7}, ja{1000, 1, 2, 2, 3, 10000000};
    EXPECT_EQ(screen_of([&] { wmetis(0, 3, ia, ja); }), " 3    1\n  1000    2\n \n  10000000\n");
    // A row of 10001 entries must still be a single line, which with the heading makes two.
    const Array<int> long_row{1, 10002}, neighbours(10001, 2);
    EXPECT_EQ(std::ranges::count(screen_of([&] { wmetis(0, 1, long_row, neighbours); }), '\n'), 2);
}

/// The numbers among the words of a text, as another program would read them.
std::vector<double> numbers(const std::string& text) {
    std::vector<double> found;
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        char* end;
        const double value = std::strtod(word.c_str(), &end);
        // A word that does not start as a number is skipped. One with characters left over, such
        // as 1.5-120, becomes NAN, which equals nothing and so makes the later count fail.
        if (end != word.c_str()) found.push_back(*end ? NAN : value);
    }
    return found;
}

TEST(Printouts, NumbersOfAnySizeAreReadBack) {
    const TemporaryFolder folder;
    // Exponents of three digits and integers of up to seven places are where fixed column widths
    // run out.
    const Array<double> values{1e-120, -2.5e-150, -3e-308, 1.5e101}, wide{123456, 99999, 1234567, -12345},
        large{1e26, -1e30};
    // The same integers serve as column indices, as a permutation and as a plain vector; these
    // routines only have to print them.
    const Array<int> ia{1, 5}, ja{123456, 99999, 1234567, -12345};
    precsum debug;
    debug.sdbglev = 2, debug.sdbgunit = 0;
    // The comma runs the writer before the file is read. The elements of the list below are
    // evaluated in order, so the second writer may reuse the name m.
    const auto in_file = [](const std::string& name, const auto& write) { return write(), file_text(name); };
    int format = 4, ierr;
    const struct {
        const char* writer;
        std::string text;
        Array<double> numbers;
    } cases[] = {
        {"short", in_file("m", [&] { omcsrcoo(1, ia, ja, values, "m", "", 11, "short", 0); }), values},
        {"long", in_file("m", [&] { omcsrcoo(1, ia, ja, values, "m", "", 11, "long", 0); }), values},
        {"dmpcoo", screen_of([&] { dmpcoo(1, 1, 1, 0, values, ja, ia, 0); }), values},
        {"wrcsrf", screen_of([&] { wrcsrf(1, values, ja, ia, format, 0, ierr); }), values},
        {"prscvec", in_file("wt64.out", [&] { prscvec(0, 2, ja, values); }), values},
        {"dbgivec", screen_of([&] { dbgivec("v", ja, 1, 4, debug); }), wide},
        {"dbgrvec", screen_of([&] { dbgrvec("v", large, 1, 2, debug); }), large},
        {"dbgcsr", screen_of([&] { dbgcsr(1, "PR", ia, ja, values, debug); }), wide},
    };
    for (const auto& c : cases) {
        const std::vector<double> read = numbers(c.text);
        // Exactly one match is asked for, so a number may be neither lost, nor changed, nor run
        // into its neighbour.
        for (const double number : c.numbers) EXPECT_EQ(std::ranges::count(read, number), 1) << c.writer << c.text;
    }
}

TEST(Printouts, MatrixFilesKeepTheirWholeName) {
    const TemporaryFolder folder;
    const std::string name(20, 'm');
    Array<int> ipar(600, 0);
    // The writers take the file name from ipar, so it must be packed there before they are called.
    packed_matrix_name.set(ipar, Text(name));

    ohbnum(3, band.ia, band.ja, band.a, "first", "second", ".rua", ipar);
    // The title line has 80 columns: 14 + 32 for the first title, 6 + 20 for the second and 8 for
    // the key.
    EXPECT_EQ(file_text(name + ".rua").substr(0, 80),
              " Matrix: first" + std::string(32, ' ') + "second" + std::string(20, ' ') + "CG1--TOR");
    Matrix read;
    int storage;
    ASSERT_TRUE(open_to_read(7, name + ".rua"));
    // The matrix is square, so one variable receives both dimensions.
    imhb(7, read.n, read.n, storage, read.ia, read.ja, read.a);
    EXPECT_EQ(dense(read), dense(band));

    const Matrix upper = upper_triangle(band);
    for (const std::string option : {"short", "SHORT", "Short"})
        for (const int symmetric : {0, 1}) {
            ocoonum(3, upper.ia, upper.ja, upper.a, ".coo", symmetric, option, ipar);
            const std::string text = file_text(name + ".coo");
            // The upper triangle has 5 entries. The symmetric form adds the mirror images of the
            // two beside the diagonal, which makes 7.
            EXPECT_EQ(std::ranges::count(text, '\n'), symmetric ? 7 : 5);
            // Only all small or all capital letters select the short format; the mixed spelling
            // gives the long one.
            EXPECT_NE(text.find(option == "Short" ? " 1.234567890 " : " 1.235 "), text.npos) << text;
        }
}

}  // namespace
}  // namespace torvenix::testing
