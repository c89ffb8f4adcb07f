/*
 * Runs the report routines with an output file on channel 2 and a recorded console, and compares
 * both texts. Most tests set a summary or the session first and then let a report run through the
 * helper, so the same report can be checked for different types and modes. Long blocks are reduced
 * to their labels or to a number of lines. The session is shared state, which the test that uses
 * it sets back at its end.
 */
#include "kx4/catalogue/reports.h"

#include <sstream>

#include "kx4/catalogue/computation_reports.h"
#include "kx4/common/session.h"
#include "kx4/files/packed_texts.h"
#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

/// What a report writes to a file on channel 2, and what it leaves on the screen.
struct Written {
    std::string file, screen;
};
// Runs a report with a new folder and console, so nothing carries over between calls. Reports have
// to write to unit 2 to be seen in the file part.
template <class Report>
Written written(Report report) {
    const TemporaryFolder folder;
    const ScriptedConsole console;
    open_to_write(2, "report");
    report();
    // The channel is closed before the file is read, so that the text is complete; the folder
    // lasts until the result has been built.
    close_channel(2);
    return {file_text("report"), console.transcript()};
}

/// The labels of a block, one for each line: what stands before the value.
std::vector<std::string> labels(const std::string& text) {
    std::vector<std::string> found;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        // A label ends at the first pair of blanks after its start, so "  Preconditioner size
        // 99" gives "Preconditioner size". Where a single blank stands before the value there is
        // no such pair, and the rest of the line is taken, as in "preconditioner format: 12".
        const size_t first = line.find_first_not_of(" "), last = line.find("  ", first == line.npos ? 0 : first);
        found.push_back(first == line.npos ? "" : line.substr(first, last - first));
    }
    return found;
}
using Labels = std::vector<std::string>;

TEST(PreconditionerReports, AnnounceTheTypeInItsNonsymmetricMeaning) {
    precpar parameters;
    parameters.ptype = 40;
    EXPECT_EQ(written([&] { prchead(2, parameters); }).file,
              "\n"
              "  **********  Preconditioning **********\n"
              "  Preconditioner type                40\n"
              "  nonsymmetric ilut\n");
    // Unit -1 must silence the report altogether, not move it to the screen.
    const Written silent = written([&] { prchead(-1, parameters); });
    EXPECT_EQ(silent.file + silent.screen, "");
}

TEST(PreconditionerReports, AnnounceTheTypeInItsSymmetricMeaning) {
    // The same type 40 that prchead calls nonsymmetric ilut is named ict here, so the caller has
    // to choose the routine that fits the matrix.
    EXPECT_EQ(written([] { prcheads(2, 40); }).file,
              "\n"
              "  ******  preconditioner computation ******\n"
              "  preconditioner type                40\n"
              "  preconditioner description:  ict (symmetric ilut)\n");
}

TEST(PreconditionerReports, CompareTheSizesAroundAFiltration) {
    // Both filtration reports start with this block; they differ in whether indices and entries
    // are counted separately.
    const std::string heading =
        "\n"
        "  ******  Preconditioner filtration ******\n"
        "  Filtration tolerance                   0.25\n";
    EXPECT_EQ(written([] { prcfilt1(2, 90, 70, 0.25); }).file, heading +
                                                                   "  Preconditioner size before filtration  90\n"
                                                                   "  Preconditioner size after filtration   70\n");
    EXPECT_EQ(written([] { prcfilt2(2, 9, 7, 36, 28, 0.25); }).file,
              heading +
                  "  Preconditioner indices before filtration  9\n"
                  "  Preconditioner indices after filtration   7\n"
                  "  Preconditioner entries before filtration  36\n"
                  "  Preconditioner entries after filtration   28\n");
}

TEST(PreconditionerReports, ListTheCountersOfTheType) {
    precpar parameters;
    prcobj p;
    p.precapp = 12;
    // The report takes no unit as an argument but finds it in the session, so it must be the
    // channel that the helper opens. The file level beside it must be above 0 for output.
    session().levels.outunit = 2;
    session().levels.filelev = 1;
    // The number of labels includes the empty first line and the heading.
    const auto output = [&](int type) {
        parameters.ptype = type;
        return labels(written([&] { prcoutp(parameters, p); }).file);
    };
    EXPECT_EQ(output(75),
              (Labels{"", "*** preconditioner output ***", "preconditioner format: 12", "preconditioner class: 0",
                      "number of diagonal modifications: 0", "final size of the dense workspace: 0",
                      "final size of preconditioner data structures: 0", "size of the preconditioner: 0",
                      "preconditioner output format: 12", "info status of the preconditioner computation: 0"}));
    EXPECT_EQ(output(20).size(), 6u);
    EXPECT_EQ(output(333).size(), 18u);
    EXPECT_EQ(output(332).size(), 19u);
    // An unknown type writes nothing at all, not even the heading.
    EXPECT_EQ(output(9999).size(), 0u);
    session().levels.filelev = 0;
    EXPECT_EQ(output(75).size(), 0u);
    // The session outlives this test, so the unit is put back to one that prints nothing.
    session().levels.outunit = -1;
}

TEST(PreconditionerReports, NameTheParametersThatATypeHas) {
    // The arguments stay the same, so a difference in the labels comes from the type alone.
    const auto info = [](int type) {
        return labels(written([&] { prcinfo(2, type, 5, 40, 30, 0.1, 0.5, 10); }).file);
    };
    EXPECT_EQ(info(39).size(), 7u);
    EXPECT_EQ(info(33).back(), "Drop tolerance:");
    // Counted from 0, this is the eighth line of the block.
    EXPECT_EQ(info(38)[7], "Actual diagonal shift:");
    EXPECT_EQ(info(49).back(), "Additional row/column size LSIZE");
}

TEST(ComputationReports, GoWhereTheModeSends) {
    precsum summary;
    summary.stlab = 36;
    summary.sunit = 2;
    // The unit stays 2 throughout, and the mode alone decides where the block goes: 0 nowhere, 1
    // to file and screen, 2 to the file, 3 to the screen.
    const auto block = [&](int mode) {
        summary.sprmode = mode;
        return written([&] { prcbilu(summary, {}); });
    };
    EXPECT_EQ(block(0).file + block(0).screen, "");
    // The heading shrinks to its stars, because two blanks follow them, and the last empty label
    // is the blank line that closes the block.
    EXPECT_EQ(labels(block(2).file),
              (Labels{"", "******", "Preconditioner class", "Preconditioner type", "Preconditioner size",
                      "Size of L:", "Size of U:", "Reordering:", "Number of diagonal modifications:", ""}));
    EXPECT_EQ(block(3).file, "");
    EXPECT_EQ(block(1).file, block(2).file);
    EXPECT_EQ(block(1).screen, block(3).screen);
}

TEST(ComputationReports, DependOnTheType) {
    precsum summary;
    summary.sunit = 2;
    summary.sprmode = 2;
    // Takes the report as an argument, which works because these routines share the parameters of
    // a summary and a prcreal.
    const auto lines = [&](auto report, int type) {
        summary.stlab = type;
        return labels(written([&] { report(summary, prcreal{}); }).file).size();
    };
    EXPECT_EQ(lines(prcbilu, 85), 10u);
    EXPECT_EQ(lines(prcbainv, 25), 14u);
    EXPECT_EQ(lines(prcbainv, 23), 15u);
    EXPECT_EQ(lines(prcbainv, 20), 20u);
    EXPECT_EQ(lines(prcbsim, 42), 9u);
    EXPECT_EQ(lines(prcbinv, 30), 6u);
    EXPECT_EQ(lines(prcbinv, 125), 7u);
    EXPECT_EQ(lines(prcbtism, 130), 10u);
    EXPECT_EQ(lines(prcbtism, 135), 11u);
    // This flag adds one line to the block: type 42 had 9 lines before and has 10 now.
    summary.sresflag = 1;
    EXPECT_EQ(lines(prcbsim, 42), 10u);
}

TEST(ComputationReports, DescribeTheMatrixOfTheOlderParameters) {
    Array<int> ipar(420, 0);
    // Packs the 20 characters of the name into the integers at place 400, where the report looks
    // for it.
    chrtoin("grid 10 x 10        ", ipar, 400, 20);
    const struct {
        int place, value;
    } parameters[] = {{2, 100}, {3, 1}, {4, 460}, {103, 2}, {115, 2}, {165, 5}, {172, 10}, {173, 0}, {272, 3}};
    // Places count from 1. The 100 at place 2 comes back as the dimension, the 460 at place 4 as
    // the nonzeros and the 3 at place 272 as the colors; the rest of the array stays 0.
    for (const auto& p : parameters) ipar(p.place) = p.value;
    // Of the packed name only the part before its first blank is shown.
    EXPECT_EQ(written([&] { prinmatp(ipar); }).file,
              "\n"
              "  ********    Input matrix   ********\n"
              "  Matrix name:               grid\n"
              "  Matrix dimension:           100\n"
              "  Matrix nonzeros:            460\n"
              "  Input symmetric ordering:  mcl - multicolor reordering\n"
              "  Number of colors used:          3\n"
              "    Based on pattern of         A^T*A\n"
              "  Input nonsymm. ordering:   NO: no nonsymmetric ordering\n"
              "  Number of blocks:           1\n");
}

TEST(ComputationReports, PrintVectorsForTheDebugger) {
    precsum summary;
    summary.sdbgunit = 2;
    summary.sdbglev = 2;
    Array<int> v;
    // The squares from 1 to 144 give numbers of one to three digits and, at ten to a line, a
    // second line that is not full.
    for (int i = 1; i <= 12; ++i) v.append(i * i);
    // The name is given with blanks behind it but printed flush right.
    EXPECT_EQ(written([&] { dbgivec("perm    ", v, 1, 12, summary); }).file,
              "\n   *****  VECTOR     perm ***** \n"
              "       1     4     9    16    25    36    49    64    81   100\n"
              "     121   144\n");

    // The bounds 2 and 4 count from 1 and include both ends, so the 9 is left out. Reals are
    // printed two to a line.
    const auto last_three = [&] { dbgrvec("residual", Array<double>{9, 0.5, -2, 3}, 2, 4, summary); };
    EXPECT_EQ(written(last_three).file,
              "\n   *****  VECTOR residual ***** \n"
              "                          0.500000000000                       -2.000000000000\n"
              "                          3.000000000000\n");
    // Level 1 is not enough for these prints, though the unit is still set.
    summary.sdbglev = 1;
    EXPECT_EQ(written(last_three).file, "");
}

TEST(ComputationReports, PrintATextWhereTheSecondModeSays) {
    // The text is padded to 69 columns, one blank in front and 62 behind the six letters, with an
    // empty line before it.
    const std::string text = "\n remark" + std::string(62, ' ') + "\n";
    for (const int mode : {0, 1, 2, 3}) {
        precsum summary;
        summary.sunit = 2;
        // Only stxmode is set and sprmode keeps its default, so the text has a switch of its own,
        // with the same meaning of 0 to 3.
        summary.stxmode = mode;
        const Written got = written([&] { prctext("remark", summary); });
        EXPECT_EQ(got.file, mode == 1 || mode == 2 ? text : "") << mode;
        EXPECT_EQ(got.screen, mode == 1 || mode == 3 ? text : "") << mode;
    }
}

}  // namespace
}  // namespace torvenix
