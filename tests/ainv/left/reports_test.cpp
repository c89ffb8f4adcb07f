/*
 * Checks what the reporting routines of the left-looking inverses print and what they hand back.
 * The input routines write settings into their arguments and list the parameters; the output
 * routines set format and class and copy the final figures into a summary. They are called with
 * fixed numbers, without an inverse being built, and the captured console text must match exactly.
 * Calls that print nothing must still set the values.
 */
#include "kx4/ainv/left/reports.h"

#include "kx4/inverse/robust/left_looking.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

TEST(LeftReports, InputPrintsSetAndTellTheParameters) {
    const std::string common =
        "  Drop tolerance: 0.5\n  Preconditioner diagonal status: 1\n  Tolerance for diagonal modifications: "
        "0.25\n";
    const std::string size = "  Initial size of preconditioner data structures: 30\n";
    // Further arguments are taken by reference, so that a routine can write to them, as pinsl1
    // does to rescale. The literals 2 and 3 are values to be printed.
    const auto check = [](const std::string& heading, const std::string& lines, auto print, auto&&... more) {
        for (const int level : {0, 1}) {
            ScriptedConsole console;
            // These start from values other than the expected ones, so that a routine which sets
            // nothing fails. At level 0 nothing is printed, but the setting must happen all the
            // same.
            int status = 7, dropping = 7;
            double tolerance = 7;
            print(level, 0, 0.5, 30, status, tolerance, dropping, 0.25, more...);
            EXPECT_EQ(std::tuple(status, tolerance, dropping), std::tuple(1, 0.25, 0));
            EXPECT_EQ(console.transcript(), level ? "\n  ** Left-looking " + heading + "\n" + lines : "");
        }
    };
    int rescale = 7;
    check("AINV input parameters **", common + size, pinsl1, rescale);
    EXPECT_EQ(rescale, 0);
    check("SAINV input parameters **", common + size, pinsl3);
    check("optionally stabilized AINV input parameters **", common + "  Stabilization type: 2\n" + size, pinsl4, 2);
    check("AINV with given initial pattern input parameters **",
          common + size + "  Initial preconditioner pattern: 3\n", pinsli1, 3);
    check("SAINV with dynamic pattern modifications input parameters **", common + size, pinsli2);
    check("SAINV with look-ahead type 2", common + size, pinsla);
    check("AINV with dynamic pivoting input parameters", common + size, pinslp);
}

TEST(LeftReports, OutputPrintsFillTheSummary) {
    const struct {
        // One pointer type serves the whole table, since the output routines share a signature.
        decltype(&poutsl1) print;
        // The heading used on a nonzero unit is the one for the screen unless a second is given,
        // as it is for the last two routines.
        const char *on_screen, *on_channel = on_screen;
    } prints[] = {
        {poutsl1, "AINV output parameters **"},
        {poutsl3, "SAINV output parameters **"},
        {poutsl4, "optionally stabilized AINV output parameters **"},
        {poutsli1, "AINV with given initial pattern output parameters **"},
        {poutsli2, "SAINV with dynamic pattern modifications output parameters **"},
        {poutsla, "SAINV with look-ahead type 1", "SAINV with look-ahead type 2 **"},
        {poutslp, "AINV with dynamic pivoting output parameters **",
         "SAINV with dynamic pivoting output parameters **"},
    };
    const std::string lines =
        "\n  Preconditioner format on output: 321\n  Preconditioner class on output: 2\n"
        "  Number of diagonal modifications: 3\n  Final size of preconditioner data structures: 40\n"
        "  Size of the preconditioner: 25\n  Info status of the preconditioner computation: 0\n";
    for (const auto& p : prints)
        for (const int unit : {-1, 0, 6}) {  // without a file, channel 6 shows on the screen
            ScriptedConsole console;
            int format = 0, pcclass = 0;
            precsum s;
            p.print(1, unit, format, pcclass, 40, 3, 25, 0, s);
            // Unit -1 prints nothing, yet the summary must be filled.
            EXPECT_EQ(std::tuple(format, pcclass, s.soutfmt, s.sclass, s.slim2, s.sdmod, s.sszz),
                      std::tuple(321, 2, 321, 2, 40, 3, 25));
            EXPECT_EQ(console.transcript(),
                      unit < 0 ? "" : "\n  ** Left-looking " + ((unit ? p.on_channel : p.on_screen) + lines));
        }
}

TEST(LeftReports, RobustFactorizationTellsOfBothFactors) {
    ScriptedConsole console;
    int status, dropping, format, pcclass;
    double tolerance;
    precsum s;
    // The sizes 10 and 20 belong to the sainv and to the preconditioner, in that order, and so do
    // the later pairs 30, 40 and 15, 25. The summary takes the second number of a pair.
    pinrifl(1, 0, 0.5, 0.125, 10, 20, status, tolerance, dropping, 0.25);
    poutrifl(1, 0, format, pcclass, 30, 40, 3, 15, 25, 0, s);
    EXPECT_EQ(std::tuple(s.soutfmt, s.slim2, s.sszz), std::tuple(310, 40, 25));
    EXPECT_EQ(console.transcript(), R"(
  ** left-looking rif input parameters **
  drop tolerance: 0.5
  drop tolerance for the related sainv:  0.125
  preconditioner diagonal status: 1
  tolerance for diagonal modifications: 0.25
  initial size of preconditioner data structures: 20
  initial size of sainv data structures: 10

  ** left-looking sainv output parameters **
  preconditioner format on output: 310
  preconditioner class on output: 2
  number of diagonal modifications: 3
  final size of preconditioner data structures: 40
  final size of related sainv data structures: 30
  size of the preconditioner: 25
  size of the sainv: 15
  info status of the preconditioner computation: 0
)");
}

}  // namespace
}  // namespace torvenix::testing
