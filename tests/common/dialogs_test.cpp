// Prompts, the initial approximation, and vectors written and read.
#include <cmath>

#include "kx4/common/parameter_arrays.h"
#include "kx4/common/prompts.h"
#include "kx4/common/random.h"
#include "kx4/common/solution_io.h"
#include "kx4/common/text.h"
#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::fatal_report;
using testing::file_text;
using testing::TemporaryFolder;

// The script fixes how input is consumed: mode 0 reads nothing, the 30 left on the first line is
// dropped, and the empty line is skipped rather than taken as consent to the default, so the third
// call gets 7. A Fortran D exponent is accepted, and at end of input the old value stays.
TEST(Prompts, KeepTheDefaultUnlessANewValueIsTyped) {
    ScriptedConsole console("25 30\n\n7\n1.5D-3\n");
    int i = 10;
    double x = 1;
    IINTEGER(0, i);
    EXPECT_EQ(i, 10);
    IINTEGER(1, i);
    EXPECT_EQ(i, 25);
    IINTEGER(2, i);
    EXPECT_EQ(i, 7);
    IDOUBLE(1, x);
    EXPECT_EQ(x, 0.0015);
    IINTEGER(1, i);  // end of input
    IDOUBLE(1, x);
    EXPECT_EQ(i, 7);
    EXPECT_EQ(x, 0.0015);
}

TEST(Prompts, EndTheRunOnAWrongValue) {
    fatal_report([] {
        const ScriptedConsole console("abc\n");
        double x = 1;
        // The console is local to the lambda, so its transcript must be checked before the lambda
        // is left; the rethrow then lets fatal_report see that the run ended.
        try {
            IDOUBLE(1, x);
        } catch (...) {
            EXPECT_EQ(console.transcript(),
                      "       error no.    2106\n"
                      "          --  Error reading a parameter\n"
                      "         found in routine    IDOUBLE\n"
                      "         called within package    TORVENIX\n");
            throw;
        }
    });
}

TEST(LabelledValues, AreAligned) {
    ScriptedConsole console;
    prlabi(0, " Elimination tree height", 42);
    prlabr(0, " weight", 123.456789);
    EXPECT_EQ(console.transcript(),
              " Elimination tree height             42\n"
              " weight    0.1234567890D+03\n");
}

TEST(InitialApproximation, IsAskedForAndBuilt) {
    ScriptedConsole console("2\n");
    int itype = 0, nzflag;
    // Mode 0 asks nothing, yet must still set nzflag, which is uninitialised until then.
    iappmenu(0, itype, nzflag, 0);
    EXPECT_EQ(nzflag, 0);
    EXPECT_EQ(console.transcript(), "");
    iappmenu(1, itype, nzflag, -1);
    EXPECT_EQ(itype, 2);
    EXPECT_EQ(nzflag, 1);
    EXPECT_NE(testing::fatal_report([&] { iappmenu(1, itype, nzflag, -1); }).find("end of input"),
              std::string::npos);

    const int n = 4;
    Array<double> x(n), again(n);
    iappbld(n, n, random_guess, x);
    // Moves the shared generator on by one number; an equal second guess then shows that iappbld
    // starts its own sequence. The guess is also scaled to Euclidean length 1.
    int seed = 5;
    rsubtr(seed);
    iappbld(n, n, random_guess, again);
    EXPECT_EQ(again, x);
    EXPECT_NEAR(x(1) * x(1) + x(2) * x(2) + x(3) * x(3) + x(4) * x(4), 1, 1e-15);
    iappbld(n, n, constant_guess, x);
    EXPECT_EQ(x, Array<double>(n, 0.5));
    iappbld(n, n, -3, x);
    EXPECT_EQ(x, Array<double>(n, 0.0));
}

TEST(Solution, HasItsLayouts) {
    const std::string title = "\n  **********  Solution vector **********\n";
    const Array<double> x{1.5, 2, 3, 4, 5, 6, 7};
    const std::string bare = " 1.5\n 2\n 3\n 4\n 5\n 6\n 7\n";
    // Form 1 leaves the values out of the screen text. Kind 15 prints the plain list and then the
    // vector as pairs in columns, 1.5 over 2, 3 over 4, 5 over 6, with the odd seventh value left
    // out of that second part.
    const struct {
        int kind, form, m, n;
        std::string text;
    } cases[] = {
        {1, 0, 1, 1, title + " X(     1) =     0.1500000000D+01\n"},
        {1, 1, 7, 7, title},
        {11, 0, 7, 7, bare},
        {11, 1, 7, 7, ""},
        {15, 9, 7, 7, title + bare + " 1.5 3 5\n 2 4 6\n"},
        {0, 0, 7, 7, ""},
    };
    for (const auto& c : cases) {
        ScriptedConsole console;
        wsoln(0, c.kind, c.form, c.m, c.n, x);
        EXPECT_EQ(console.transcript(), c.text) << "kind " << c.kind << ", form " << c.form;
    }
}

TEST(Solution, IsStoredAsOneRawRecord) {
    const TemporaryFolder folder;
    const Array<double> x{1.5, 2.5};
    open_to_write(3, "x");
    wsoln(3, bare_solution, unformatted_form, 2, 2, x);
    wsoln(3, numbered_solution, unformatted_form, 2, 2, x);
    rewind_channel(3);
    Array<double> read(2);
    EXPECT_TRUE(read_raw(3, reals(read)));
    EXPECT_EQ(read, x);
    std::string line;
    // The numbered layout puts its title, an empty line and a line of text, before the raw record,
    // so two text reads step over it.
    read_text(3, line);
    read_text(3, line);
    // Packed, because the record holds 4-byte integers and 8-byte reals with no gap, 24 bytes for
    // two pairs; padding would make it 32. The braces below copy the fields, since a packed member
    // cannot be bound to the references EXPECT_EQ takes.
    struct [[gnu::packed]] {
        int i;
        double x;
    } pairs[2];
    EXPECT_TRUE(read_raw(3, pairs, sizeof pairs));
    EXPECT_EQ(int{pairs[1].i}, 2);
    EXPECT_EQ(double{pairs[1].x}, 2.5);
    close_channel(3);
}

TEST(Vectors, AreReadAsTheyWereWritten) {
    const TemporaryFolder folder;
    Array<int> ipar(element::vector_channel, 0);
    ipar(element::vector_channel) = 37;
    const Array<int> i{4, 5, 6};
    // These come back equal only if neither mode loses digits or exponent range.
    const Array<double> x{0.1, -1e300};
    for (const int mode : {0, 1}) {
        open_to_write(37, "vectors");
        wrivec(3, i, ipar, mode);
        wrrvec(2, x, ipar, mode);
        rewind_channel(37);
        Array<int> i_read(3);
        Array<double> x_read(2);
        rdivec(3, i_read, ipar, mode);
        rdrvec(2, x_read, ipar, mode);
        EXPECT_EQ(i_read, i);
        EXPECT_EQ(x_read, x);
        fatal_report([&] { rdivec(1, i_read, ipar, mode); });  // nothing left
        close_channel(37);
    }
}

TEST(Questions, AreEchoedWhereTheyHaveALabel) {
    TemporaryFolder folder;
    ScriptedConsole console("3\n0.5\n");
    int count = 0, kept = 9;
    double drop = 0;
    open_to_write(81, "answers");
    // The input runs out at the third question, so kept stays 9 but is still echoed with its
    // label. count has no label and is missing from the file.
    ask_parameters(
        1, 81,
        {{" count >", &count, {}, {"  = 3: three"}}, {" drop >", &drop, " drop"}, {" more >", &kept, " kept"}});
    close_channel(81);
    EXPECT_EQ(count, 3);
    EXPECT_EQ(console.transcript(), "  count >\n   = 3: three\n  drop >\n  more >\n");
    EXPECT_EQ(file_text("answers"), " 0.5  drop\n 9  kept\n");
    fatal_report([&] { ask(0, {{" more >", &kept}}); });  // here the answer must come
}

TEST(Menu, KeepsItsCodeAtEndOfInputUnlessItRefuses) {
    Menu menu{" type >", {}, {}, Refusal{"menu", " no type"}};
    int code = 5;
    {
        ScriptedConsole console;
        choose(1, menu, code, 0);
        EXPECT_EQ(code, 5);
    }
    for (const char* input : {"word\n", ""}) {
        // A word is refused even with at_end off, whereas end of input needs it set; without it
        // the code above stayed 5.
        menu.refusal->at_end = *input == 0;
        EXPECT_NE(fatal_report([&] { choose(1, menu, code, 0); }, input).find("2107"), std::string::npos);
    }
}

TEST(TitledVector, StandsBetweenEmptyLines) {
    ScriptedConsole console;
    wtitle(0, 2, Array<int>{3, 4}, " parents");
    // With no items the line for the values is still written, but empty.
    wtitle(0, 0, {}, Text(" none"));
    EXPECT_EQ(console.transcript(),
              "\n" + std::string(Text(" parents")) + "\n\n 3 4\n" + "\n" + std::string(Text(" none")) + "\n\n\n");
}

}  // namespace
}  // namespace torvenix
