/*
 * Checks the routines that report on the building of an inverse and on a change of its format.
 * Some of them also set parameters for their caller, and that must happen even when nothing is
 * printed. A ScriptedConsole collects the output, and its transcript is mostly compared as a
 * whole, so a change in wording, spacing or order of lines fails a test.
 */
#include "kx4/ainv/reports.h"

#include "kx4/platform/console.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

TEST(InverseReports, SetTheirParametersInSilenceToo) {
    // There are two ways to silence: level 0 with a usable unit, and a negative unit with a level
    // that would print.
    for (const auto& [level, unit] : {std::pair{0, 0}, {3, -1}}) {
        ScriptedConsole console;
        // The start value 7 differs from each expected result, so a routine that leaves a
        // parameter alone is noticed. For the same reason dropping goes back to 7 before the
        // second call.
        int storage = 7, dropping = 7, format = 0, pcclass = 0;
        pinainr(level, unit, 0.1, 0.2, 10, 20, storage, 1e-16, 0, dropping);
        EXPECT_EQ(storage, 1);
        EXPECT_EQ(dropping, 0);

        double tolerance = 7;
        dropping = 7;
        pinainl(level, unit, 0.1, 0.2, 10, 20, tolerance, dropping, 1e-16);
        EXPECT_EQ(tolerance, 1e-16);
        EXPECT_EQ(dropping, 0);

        precsum summary;
        poutainl(level, unit, format, pcclass, 10, 20, 1, 2, 30, 40, 0, summary);
        EXPECT_EQ(format, 221);
        EXPECT_EQ(pcclass, 2);
        EXPECT_EQ(summary.sszz, 30);
        EXPECT_EQ(summary.sszw, 40);
        EXPECT_EQ(summary.ssztot, 70);
        EXPECT_EQ(summary.sdmod, 1);
        EXPECT_EQ(summary.sdmodw, 2);
        EXPECT_EQ(console.transcript(), "");
    }
}

TEST(InverseReports, TellWhatWasBuilt) {
    ScriptedConsole console;
    // The numbers differ from each other, so a field printed on the wrong line shows up. The total
    // is the sum of the second fields, 20 + 80 = 100, and not of the sizes 1000 and 2000.
    const ainvfill z{1, 20, 30, 4, 5, 6}, w{7, 80, 90, 10, 11, 12};
    poutainr(1, 0, 221, 2, 1000, 2000, z, w, 0);
    EXPECT_EQ(console.transcript(),
              "\n"
              "  ** Right-looking AINV output parameters **\n"
              "  Preconditioner format on output: 221\n"
              "  Preconditioner class on output: 2\n"
              "  Number of diagonal modifications in Z: 1\n"
              "  Number of diagonal modifications in W: 7\n"
              "  Final size of preconditioner data structures for Z: 1000\n"
              "  Final size of preconditioner data structures for W: 2000\n"
              "  Maximum size of fill-in in Z:     30\n"
              "          reached in step           4\n"
              "  Maximum size of fill-in in W:     90\n"
              "          reached in step           10\n"
              "  No. of col garbage collections in Z:   5\n"
              "  No. of row garbage collections in Z:   6\n"
              "  No. of col garbage collections in W:   11\n"
              "  No. of row garbage collections in W:   12\n"
              "  Size of Z factor of the preconditioner: 20\n"
              "  Size of W factor of the preconditioner: 80\n"
              "  Total size of the preconditioner: 100\n"
              "  Info status of the preconditioner computation: 0\n");
}

TEST(InverseReports, CountDiagonalsOfTheJaggedFormatOnly) {
    const auto shown = [](int unit, int format) {
        // Each call has its own console, so the transcripts do not run together.
        const ScriptedConsole console;
        pfmttr(unit, 321, format, 20, 7);
        return console.transcript();
    };
    EXPECT_EQ(shown(0, 355),
              "\n"
              "  **  Preconditioner format transformation **\n"
              "  Preconditioner input format:       321\n"
              "  Preconditioner output format:      355\n"
              "  Preconditioner type:               20\n"
              "  Number of jagged diagonals         7\n");
    // For format 221 the line with the type, 20, is the last, and the count 7 passed in is not
    // shown.
    EXPECT_TRUE(shown(0, 221).ends_with(" 20\n"));
    EXPECT_EQ(shown(-1, 355), "");
}

}  // namespace
}  // namespace torvenix::testing
