// Error reports, growth of work arrays and the run report.
#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/common/messages.h"
#include "kx4/common/run_report.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::fatal_report;
using testing::file_text;
using testing::TemporaryFolder;

TEST(ErrorReport, StandsOnTheScreenAndInTheRunReport) {
    const TemporaryFolder folder;
    logopen(2, Text("kx4"), ".out");
    const std::string expected =
        "       error no.       8\n"
        "          --  allocation error\n"
        "         found in routine    trancs2\n"
        "         called within package    torvenix\n";
    // The marker, a backslash and a zero, ends the message text and does not appear in the report.
    EXPECT_EQ(fatal_report([] { fail("trancs2", " allocation error\\0", 8); }), expected);
    // Read while channel 2 is still open, so the report must have reached the file by the time the
    // run ends.
    EXPECT_EQ(file_text("kx4.out"), expected);
    close_channel(2);
}

TEST(ErrorReport, BelowSeverityTwoReturnsAndIsWrittenOnceToOneChannel) {
    ScriptedConsole console;
    // A severity below two must come back from the call, or the check below would not run; the
    // exact comparison also rules out a second copy.
    errstop2(0, 0, "torvenix", "symex1", " allocated space is not sufficient for", 1101, 1, "ab",
             " missing space:", 12);
    EXPECT_EQ(console.transcript(),
              "       Error No.    1101\n"
              "          --  allocated space is not sufficient for ab\n"
              "          -- --  missing space:     12\n"
              "         found in routine    symex1\n"
              "         called within package    torvenix\n");
}

TEST(ErrorReport, ByNumberTellsTheRoad) {
    const TemporaryFolder folder;
    rninit("kx4 ");
    // The trailing blanks must not show up in the road, which lists the innermost routine first:
    // kx4_s, then kx4. The road goes to the screen alone, the report to the file as well.
    rnpush("kx4_s               ");
    logopen(2, "kx4", ".out");
    const std::string report =
        "\n error no.       8\n"
        "  -- allocation error\n"
        " found in routine  precn1\n"
        " called within the package -- torvenix --\n";
    const std::string road = " -- called from  kx4_s\n -- called from  kx4\n";
    EXPECT_EQ(fatal_report([] { errtrace(2, 8, Text("precn1"), 2); }), report + road);
    EXPECT_EQ(file_text("kx4.out"), report);
    close_channel(2);
    rnfree();

    ScriptedConsole console;
    // 9999 has no text, so the message line stays empty, and severity 1 lets the run go on.
    errtrace(0, 9999, "precn1", 1);
    EXPECT_NE(console.transcript().find("\n  -- \n"), std::string::npos);
}

TEST(ErrorReport, OfTheOlderRoutines) {
    errword error{.needed = 12};
    const std::string two = fatal_report([&] { errnmsg(2, error); });
    EXPECT_EQ(error.number, 2);
    EXPECT_NE(two.find("\n Extra        12 positions needed   "), std::string::npos) << two;

    ScriptedConsole console;
    error = {.lapack = 3, .unit = -1};
    errnmsg(803, error);
    EXPECT_EQ(console.transcript(), "  Info:  803\n LAPACK DORMQR error No." + std::string(36, ' ') + "3\n");
    // 1001 does not replace the recorded number, which stays 803 from the call before.
    errnmsg(1001, error);
    EXPECT_EQ(error.number, 803);
    fatal_report([&] { errnmsg(801, error); });
    errnmsg(802, error);  // the same text, but the run goes on
}

TEST(Messages, AreFoundByNumber) {
    EXPECT_EQ(errtext(1), Text("dimension nmax too small"));
    EXPECT_EQ(errtext(52), errtext(51));
    EXPECT_EQ(errtext(9900), Text("sorry, this combination of inputs not yet implemented"));
    for (const int none : {-1, 0, 19, 9999}) EXPECT_EQ(errtext(none), Text());
}

TEST(RunReport, KeepsTheNameOfTheRun) {
    rninit("a name that is longer");
    // The name is cut to 15 characters, its final blank included.
    EXPECT_EQ(session().routine_names.back(), "a name that is ");
    rnpop();
    // rnpop leaves the name of the run in place, and a later rninit replaces it instead of adding
    // to it.
    EXPECT_EQ(session().routine_names.size(), 1u);
    rninit("kx4");
    EXPECT_EQ(session().routine_names, std::vector<std::string>{"kx4"});
    rnfree();
}

TEST(RunReport, ThatCannotBeOpenedIsToldAndTheRunGoesOn) {
    const TemporaryFolder folder;
    ScriptedConsole console;
    // Channel 0, a folder that does not exist and an empty name each fail to open. Afterwards
    // logline drops its text without a further message.
    logopen(0, Text("kx4"), ".out");
    logopen(2, "no/folder", ".out");
    logopen(2, Text(), ".out");
    logline(2, "dropped");
    EXPECT_EQ(console.transcript(),
              " error opening file  2103 2 kx4.out\n"
              " error opening file  2103 2 no/folder.out\n"
              " error opening file  2103 2 .out\n");
}

TEST(Growth, GoesByTheIncrementThenByATenth) {
    Array<int> v(100);
    for (int i = 1; i <= 100; ++i) v(i) = i;
    // A positive increment is added as it is, 100 + 50; the negative one is replaced by a tenth of
    // the size, 150 + 15.
    EXPECT_EQ(realloci(v, 100, 50), 150);
    EXPECT_EQ(realloci(v, 150, -7), 165);
    EXPECT_EQ(v.size(), 165);
    for (int i = 1; i <= 100; ++i) ASSERT_EQ(v(i), i);

    Array<double> empty;
    EXPECT_EQ(reallocr(empty, 0, 10), 10);
    const std::string report = fatal_report([&] { reallocr(empty, 5, 0); });
    EXPECT_NE(report.find("1605"), std::string::npos) << report;
}

TEST(Growth, EstimatesTheRestOfAProcess) {
    EXPECT_EQ(stestim(10, 4, 20), 180);
    EXPECT_EQ(stestim(100000, 1, 0), 0);
    // The estimate is capped so that adding the third argument still fits an int: 2147483647 - 20
    // here, 2147483647 - 1 in the next line.
    EXPECT_EQ(stestim(10, 0, 20), 2147483647 - 20);
    EXPECT_EQ(stestim(1000000, 1, 1), 2147483646);
}

// lenblank counts the characters before the first blank and lenzero those before the marker; both
// give 1 when what they look for is missing. lentrim counts no further than 100.
TEST(TextLengths, AreThoseOfAFixedField) {
    EXPECT_EQ(lenblank(Text("abc")), 3);
    EXPECT_EQ(lenblank(" abc"), 0);
    EXPECT_EQ(lenblank(std::string(100, 'x')), 1);
    EXPECT_EQ(first_word("abc"), "abc");
    EXPECT_EQ(lenzero("12345678\\0"), 8);
    EXPECT_EQ(lenzero("no marker"), 1);
    EXPECT_EQ(lentrim(Text()), 0);
    EXPECT_EQ(lentrim(std::string(120, 'x')), 100);
}

TEST(TextNumbers, AreDecimal) {
    Text text("before");
    ncodtxt(19, text);
    ncodtxt(62, text);
    EXPECT_EQ(text, Text("before"));
    // itotxt overwrites as many characters as the number has digits, four here, and leaves the
    // rest of the old text, while ncodtxt below replaces the whole of it.
    EXPECT_EQ(itotxt(1205, text), 4);
    EXPECT_EQ(text, Text("1205re"));
    ncodtxt(256, text);
    EXPECT_EQ(text, Text("256"));
}

}  // namespace
}  // namespace torvenix
