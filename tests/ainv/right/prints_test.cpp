// What the right-looking builders and their prints write, and what the prints set.
#include "kx4/ainv/right/prints.h"

#include "tests/ainv/right/builders.h"

namespace torvenix::testing {
namespace {

/// The screen, with every run of blanks as one.
std::string screen(const std::function<void()>& step) {
    // The console has to exist before the step runs, since its transcript is what gets compared.
    const ScriptedConsole console;
    step();
    std::string text;
    // A blank is left out only when the text already ends in one, so line breaks stay and an
    // indented line keeps a single leading blank. The expected texts below are written in that
    // form.
    for (const char c : console.transcript())
        if (c != ' ' || !text.ends_with(' ')) text += c;
    return text;
}

// The numbers differ from one another, so a print that shows the wrong counter is noticed. The
// last one, 9, is the value that poutrifn prints for the related sainv.
const riffill fill{
    {.modifications = 3, .size = 40, .most = 25, .step = 6, .column_compactions = 1, .row_compactions = 2}, 9};

// Counts the lines that a builder prints for 225 unknowns at different levels and units. Level 3
// gives one line fewer than there are unknowns, after the heading.
TEST(RightLookingPrints, ProgressByLevel) {
    const Matrix m = poisson_2d(15);
    // Takes a pointer to a member, so one lambda serves several builders, and each call starts
    // from a new Build.
    const auto lines = [&](Build (Build::*builder)(const Matrix&), int level, int unit) {
        const std::string text = screen([&] { (Build{.drop = 9, .level = level, .unit = unit}.*builder)(m); });
        return std::ranges::count(text, '\n');
    };
    EXPECT_EQ(lines(&Build::plain, 1, 0), 0);
    EXPECT_EQ(lines(&Build::plain, 2, 0), 1 + 2);
    EXPECT_EQ(lines(&Build::plain, 3, 0), 1 + 224);
    // With unit -1 the plain builder still prints one line, while the windowed one below prints
    // its 224 lines without a heading.
    EXPECT_EQ(lines(&Build::plain, 3, -1), 1);
    EXPECT_EQ(lines(&Build::windowed, 2, -1), 224);
    EXPECT_EQ(lines(&Build::robust, 1, 0), 1);

    // The diagonal 0.1 is small against the 1 that couples unknowns 1 and 3, so these two are
    // eliminated together as a 2 x 2 pivot and unknown 2 follows alone.
    const Matrix small = matrix({{0.1, 0, 1}, {0, 1, 0}, {1, 0, 0.1}});
    EXPECT_EQ(screen([&] { Build{.level = 3}.indefinite(small); }),
              " compute symmetric right-looking ainv preconditioner\n pivot 2x2: 1 3\n nit = 1 fill = 3\n pivot "
              "1x1: 2\n");
    EXPECT_TRUE(has(screen([&] { Build{.level = 3}.robust(small); }), " nit = 2 fill_sainv = 3 fill_ic = 3\n"));
}

TEST(RightLookingPrints, InputPrintsSetTheOptions) {
    // The four prints share one signature, which the type of the first one stands for. The number
    // is the diagonal status that the print must leave behind.
    const std::tuple<decltype(&pinaisr1), int, const char*> cases[] = {{pinaisr1, 1, "right-looking ainv input"},
                                                                       {pinaisr2, 1, "SAINV input"},
                                                                       {pinaisp2, 1, "Markwitz/threshold"},
                                                                       {pinainq1, 0, "AI for NR input"}};
    for (const auto& [print, expected, heading] : cases)
        for (const int level : {0, 1}) {
            // Starting from 9, which is none of the expected results, shows that the print really
            // assigned each argument.
            int status = 9, dropping = 9;
            double tolerance = 9, auxiliary = 9;
            const ScriptedConsole console;
            print(level, 0, 0.5, 77, status, tolerance, dropping, 0.25, auxiliary);
            // Level 0 suppresses the text only. The assignments checked next must happen at both
            // levels, so a caller may not skip the print when it wants silence.
            EXPECT_EQ(has(console.transcript(), heading), level == 1);
            EXPECT_EQ(std::tuple(status, tolerance, dropping, auxiliary), std::tuple(expected, 0.25, 0, 0.1));
        }
}

// This print has no auxiliary argument and sets the status to 0, where pinaisr1, pinaisr2 and
// pinaisp2 set 1. The raw string opens with a line break because the print starts with an empty
// line.
TEST(RightLookingPrints, InputWithColumnPermutation) {
    int status = 9, dropping = 9;
    double tolerance = 9;
    EXPECT_EQ(screen([&] { pinaisr3(1, 0, 0.5, 77, status, tolerance, dropping, 0.25); }), R"(
 ** Right-looking AINV with column permutation input parameters **
 Drop tolerance: 0.5
 Preconditioner diagonal status: 0
 Tolerance for diagonal modifications: 0.25
 Initial size of preconditioner data structures: 77
)");
    EXPECT_EQ(std::tuple(status, tolerance, dropping), std::tuple(0, 0.25, 0));
}

TEST(RightLookingPrints, InputOfTheRobustFactors) {
    // Only the first pair names its type. The second, in bare braces, is converted to it, so both
    // prints need the same signature.
    for (const auto& [print, name] : {std::pair{&pinrifr, "rif"}, {&pinrifn, "rif for nr"}}) {
        int status = 9, dropping = 9;
        double tolerance = 9, auxiliary = 9;
        // The two tolerances differ so that an exchange would show: 0.5 belongs to the factor and
        // 0.75 to the related sainv.
        EXPECT_EQ(screen([&] { print(1, 0, 0.5, 0.75, 77, status, tolerance, dropping, 0.25, auxiliary); }),
                  "\n ** right-looking " + std::string(name) + R"( input parameters **
 drop tolerance for rif: 0.5
 drop tolerance for related sainv: 0.75
 preconditioner diagonal status: 1
 tolerance for diagonal modifications: 0.25
 initial size of preconditioner data structures: 77
)");
        EXPECT_EQ(std::tuple(status, tolerance, dropping, auxiliary), std::tuple(1, 0.25, 0, 0.1));
    }
}

TEST(RightLookingPrints, OutputPrintsTakeOrSetFormatAndClass) {
    // 7 and 8 are not codes that these prints set, so finding them in the summary means that they
    // were passed through.
    int format = 7, pcclass = 8;
    precsum summary;
    // Reads the summary when it is called, hence after the print just before it.
    const auto filed = [&] { return std::tuple(summary.soutfmt, summary.sclass, summary.slim2); };
    const auto begins = [](const std::string& text, const std::string& name) {
        return text.starts_with("\n ** " + name + " output parameters **\n");
    };
    EXPECT_PRED2(begins, screen([&] { poutaisr1(1, 0, format, pcclass, 500, fill, 0, summary); }),
                 "Right-looking AINV");
    // poutaisr1 files the caller's format and class, whereas poutaisr2 below files 321 and 2
    // whatever the caller holds.
    EXPECT_EQ(filed(), std::tuple(7, 8, 500));
    EXPECT_PRED2(begins, screen([&] { poutaisr2(1, 0, format, pcclass, 600, fill, 0, summary); }),
                 "Right-looking SAINV");
    EXPECT_EQ(filed(), std::tuple(321, 2, 600));

    // Cleared first, so that 311 and 2 can only come from poutrifr.
    format = pcclass = 0;
    const std::string robust = screen([&] { poutrifr(1, 0, format, pcclass, 600, 500, fill, 0); });
    EXPECT_PRED2(begins, robust, "right-looking rif");
    // The size of the sainv, 600, is passed before that of the factor, 500, but printed after it.
    EXPECT_TRUE(has(robust, "structures: 500\n final size of sainv data structures: 600\n"));
    EXPECT_EQ(std::tuple(format, pcclass), std::tuple(311, 2));
}

TEST(RightLookingPrints, OutputPrintsAndTheReportFromTheirSummary) {
    int format = 0, pcclass = 0;
    // These four values are not touched by poutaisr3 and serve the reports further down, such as
    // 55 and 4 for type 25.
    precsum summary{.ssztot = 55, .slsize = 8, .sdiagsw = 2, .sndiag = 4};
    // The 7 and 5 are the numbers of 1 x 1 and 2 x 2 pivots; the remaining counters come from
    // fill.
    EXPECT_EQ(screen([&] { poutaisr3(1, 0, format, pcclass, 500, fill, 0, 7, 5, summary); }), R"(
 ** Right-looking AINV with column permutation output parameters **
 Preconditioner format on output: 326
 Preconditioner class on output: 2
 Number of diagonal modifications: 3
 Final size of preconditioner data structures: 500
 Maximum size of fill-in: 25
 reached in step 6
 No. of col garbage collections: 1
 No. of row garbage collections: 2
 No. of 1x1 pivots: 7
 No. of 2x2 pivots: 5
 Size of the preconditioner: 40
 Info status of the preconditioner computation: 0
)");
    EXPECT_EQ(std::tuple(summary.soutfmt, summary.sclass, summary.slim2), std::tuple(326, 2, 500));

    // The reports receive no fill, only the summary, so the 25, 6, 40 and 3 they show got there
    // through poutaisr3. That call must therefore come first.
    const auto report = [&](int type) { return screen([&] { prcbaisy(0, type, summary, {}); }); };
    EXPECT_TRUE(has(report(20), "fill-in: 25\n reached in step 6\n Size of fill-in: 40\n"));
    EXPECT_TRUE(has(report(21), "modifications: 3\n No. of col garbage collections: 1\n"));
    EXPECT_TRUE(has(report(23), "LSIZE 8\n Size of fill-in: 40\n") && !has(report(23), "garbage"));
    EXPECT_TRUE(has(report(25), "type 25\n Preconditioner size: 55\n Number of diagonals: 4\n"));

    // At level 0 these prints still set the format. Each expected code differs from the one before
    // it, so a value left over from an earlier call would fail.
    poutainq1(0, 0, format, pcclass, 500, fill, 0);
    EXPECT_EQ(format, 322);
    poutaisp2(0, 0, format, pcclass, 500, fill, 0, summary);
    EXPECT_EQ(format, 321);
    const std::string robust = screen([&] { poutrifn(1, 0, format, pcclass, 600, 500, fill, 0); });
    EXPECT_EQ(format, 311);
    EXPECT_TRUE(has(robust, "structures: 500\n final size of sainv data structures: 600\n"));
    EXPECT_TRUE(has(robust, "total fill-in: 25\n reached in step 6\n for related sainv: 9\n"));
    EXPECT_FALSE(has(robust, "size of the related sainv"));
}

}  // namespace
}  // namespace torvenix::testing
