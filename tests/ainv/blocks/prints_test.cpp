/*
 * Pins the exact text that the block builders and their parameter prints write, spaces and
 * capitals included. Each case runs one call under a fresh scripted console and compares the
 * transcript with a string put together from shared pieces. The builder tests vary the level and
 * the unit to see which messages remain. The print tests also check the values handed back through
 * reference arguments, since these must be set even when nothing is printed.
 */
#include "kx4/ainv/blocks/prints.h"

#include "tests/ainv/blocks/builders.h"

namespace torvenix::testing {
namespace {

// The console is created before the step and read before it goes out of scope, so a transcript
// holds the output of this one step and nothing from an earlier case.
std::string printed(const std::function<void()>& step) {
    ScriptedConsole console;
    step();
    return console.transcript();
}

const std::string opening = "    symmetric left looking inverse biconjugation\n";

// The blocks have orders 1 and 2. Eliminating the first row leaves 1 - 2 * 2 / 1 = -3 on the
// diagonal, so the matrix is indefinite. Two diagonal blocks hold 1 + 4 = 5 values; a coupling
// block of 1 by 2 makes that three blocks and 7 values, which is what the first case expects,
// without a modification.
TEST(BlockPrints, ProgressOfEveryColumnTellsOfAModification) {
    const Cut a(matrix({{1, 2, 0}, {2, 1, 0}, {0, 0, 2}}), {1, 2});
    // Builds the expected text from what differs between the builders: the word inside the
    // brackets, and the rest of the second column's line with its line end and any modification
    // message.
    const auto lines = [](const std::string& label, const std::string& second) {
        return opening + "  nit = 1  fill (blocks) =  1  fill (" + label +
               ") =  1\n  nit = 2  fill (blocks) =  " + second;
    };
    const std::pair<const Builder*, std::string> cases[] = {
        {&vce, lines("tot", "3  fill (tot) =  7\n")},
        {&vcl, lines("tot", "2  fill (tot) =  5\n  Modification No. 1\n")},
        {&sv3s, lines("total", "2  fill (total) =  5\n  Modification No. 1\n")},
        {&rif, lines("total", "2  fill (total) =  5\n  modification no. 1\n")},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(printed([&] { c.first->build(a, {.level = 3}); }), c.second);
        // A negative unit silences the lines for the columns but not the opening, and level 1
        // gives the same text. With default options nothing at all is printed.
        EXPECT_EQ(printed([&] { c.first->build(a, {.level = 3, .unit = -1}); }), opening);
        EXPECT_EQ(printed([&] { c.first->build(a, {.level = 1}); }), opening);
        EXPECT_EQ(printed([&] { c.first->build(a, {}); }), "");
    }
}

TEST(BlockPrints, FixedSizesTellOfEveryHundredthColumnAndOfGrowth) {
    // The grid has 256 unknowns in 128 blocks of 2, so column 100 is the one multiple of a
    // hundred. The tolerance of 9 exceeds the entries of the grid matrix and leaves one block of 4
    // values per column, hence 400 in total. All 128 blocks need 512 values, which fit into the
    // 600 reals, so no growth is reported.
    const Cut grid(poisson_2d(16), Array<int>(128, 2)), single(matrix({{4}}), {1});
    for (const Builder* b : {&bs1, &bs2}) {
        EXPECT_EQ(printed([&] { b->build(grid, {.drop = 9, .integers = 128, .reals = 600, .level = 2}); }),
                  "  Symmetric left looking approximate inverse biconjugation\n"
                  "  nit = 100  fill (blocks) =  100  fill (total) =  400\n");
        EXPECT_EQ(printed([&] { b->build(single, {.level = 1}); }),
                  "  Reallocating integers to 3\n  Reallocating reals to 3\n");
        // With the unit negative the growth messages follow the screen level instead, and then
        // carry two spaces before the number where the other form has one.
        EXPECT_EQ(printed([&] { b->build(single, {.level = 1, .unit = -1, .screen_level = 1}); }),
                  "  Reallocating integers to  3\n  Reallocating reals to  3\n");
    }
}

// Level 0 must print nothing and still set the parameters. The two routines that set a second
// integer are also the ones whose text has the line on the diagonal status.
TEST(BlockPrints, InputPrintsSetAndTellTheParameters) {
    const std::string tolerances = "  Drop tolerance: 0.5\n  Tolerance for diagonal modifications: 0.25\n";
    const std::string status = "  Preconditioner diagonal status: 0\n";
    const std::string sizes =
        "  Initial size of preconditioner data structures (integers): 30\n"
        "  Initial size of preconditioner data structures (reals): 40\n";
    for (const int level : {0, 1}) {
        double tolerance;
        int first, second;
        // The number of options tells how many integers the routine resets to 0. With one, the
        // second variable is not passed to the routine and has to keep its 7.
        const auto check = [&](int options, const std::string& text, const std::function<void()>& print) {
            // The 7 differs from every expected result, so a parameter that the routine forgets to
            // set shows up. It has to be stored again before each call because the variables are
            // shared by all cases.
            tolerance = first = second = 7;
            EXPECT_EQ(printed(print), level ? "\n  ** " + text : "");
            EXPECT_EQ(std::tuple(tolerance, first, second), std::tuple(0.25, 0, options == 2 ? 0 : 7));
        };
        check(2,
              "Left-looking static block AINV input parameters **\n  Block size: 6\n"
              "  Format of diagonal blocks of preconditioner: 1\n" +
                  tolerances + status + sizes,
              [&] { pinainbs(level, 0, 0.5, 30, 40, tolerance, first, second, 0.25, 6, 1); });
        check(2, "Left-looking block AINV input parameters **\n" + tolerances + status + sizes,
              [&] { pinainvc(level, 0, 0.5, 30, 40, tolerance, first, second, 0.25); });
        check(1, "Left-looking block SAINV input parameters **\n" + tolerances + sizes,
              [&] { pinsainb(level, 0, 0.5, 30, 40, tolerance, first, 0.25); });
        check(1,
              "left-looking block rif input parameters **\n  drop tolerance: 0.5\n"
              "  drop tolerance for the related bsainv:  0.125\n  tolerance for diagonal modifications: 0.25\n"
              "  initial size of bsainv data structures (integers): 10\n"
              "  initial size of bsainv data structures (reals): 20\n"
              "  initial size of preconditioner data structures (integers): 30\n"
              "  initial size of preconditioner data structures (reals): 40\n",
              [&] { pinrifb(level, 0, 0.5, 0.125, 10, 20, 30, 40, tolerance, first, 0.25); });
    }
}

TEST(BlockPrints, OutputPrintsSetFormatAndClass) {
    // Gives poutsainb the signature of the other two by swallowing the selector it does not take.
    // The lambda must stay without captures, or it would not convert to the function pointer in
    // the table.
    const auto stabilized = [](int level, int unit, int& format, int& pcclass, int, auto... counts) {
        poutsainb(level, unit, format, pcclass, counts...);
    };
    const struct {
        decltype(&poutainbs) print;
        const char* name;
        // The selector picks the format on output, and the two routines number in opposite
        // directions: 4 raises 362 to 363 in one and lowers 374 to 373 in the other.
        int selector, format;
    } cases[] = {
        {poutainbs, "static block AINV", 0, 362}, {poutainbs, "static block AINV", 4, 363},
        {poutainvc, "block AINV", 0, 374},        {poutainvc, "block AINV", 4, 373},
        {stabilized, "block SAINV", 0, 374},
    };
    for (const auto& c : cases)
        for (const int unit : {-1, 0}) {
            // Both start at 0, which is no valid expectation here, so the check after the call
            // proves that they were assigned.
            int format = 0, pcclass = 0;
            const std::string text =
                std::string("\n  ** Left-looking ") + c.name + " output parameters **\n" +
                "  Preconditioner format on output:  " + std::to_string(c.format) +
                "\n  Preconditioner class on output:   4\n  Number of diagonal modifications: 2\n"
                "  Final size of preconditioner data structures (integers): 30\n"
                "  Final size of preconditioner data structures (reals):    40\n"
                "  Preconditioner indices             5\n  Preconditioner entries:            20\n"
                "  Preconditioner density:            2.5\n  Info status of the preconditioner computation:  1\n";
            // The density is the quotient of two of these arguments, 20 / 8 = 2.5.
            EXPECT_EQ(printed([&] { c.print(1, unit, format, pcclass, c.selector, 30, 40, 5, 20, 8, 2, 1); }),
                      unit < 0 ? "" : text);
            // Checked for the negative unit as well: suppressing the text must not suppress the
            // results.
            EXPECT_EQ(std::pair(format, pcclass), std::pair(c.format, 4));
        }
}

TEST(BlockPrints, RobustFactorizationTellsOfBothFactors) {
    int format, pcclass;
    // The sizes 50 and 60 of the generating factor come first in the call but are printed after
    // the 30 and 40 of the preconditioner. Distinct numbers make any swap visible. The density
    // again is 20 / 8; the 28 entries of the generating factor get no density of their own.
    EXPECT_EQ(printed([&] { poutrifb(1, 0, format, pcclass, 50, 60, 5, 20, 8, 30, 40, 7, 28, 2, 1); }),
              "\n  ** left-looking block rif output parameters **\n  preconditioner format on output:  370\n"
              "  preconditioner class on output:   4\n  number of diagonal modifications: 2\n"
              "  final size of preconditioner data structures (integers): 30\n"
              "  final size of preconditioner data structures (reals):    40\n"
              "  final size of bsainv data structures (integers): 50\n"
              "  final size of bsainv data structures (reals):    60\n"
              "  preconditioner indices             5\n  preconditioner entries:            20\n"
              "  preconditioner density:            2.5\n  generating bsainv indices             7\n"
              "  generating bsainv entries:            28\n  info status of the preconditioner computation:  1\n");
    EXPECT_EQ(std::pair(format, pcclass), std::pair(370, 4));
}

}  // namespace
}  // namespace torvenix::testing
