/*
 * Checks the decisions, lines and norms that surround an iteration, without running an outer
 * solver. Most tests fill the records kryist, kryrst or kryrep by hand, pass them to one routine
 * and compare what it decides or prints. Printed text is caught by a scripted console that lives
 * for one case, or read back from a report file on channel 2, and is mostly compared character by
 * character. The norms are checked on systems small enough to work out by hand.
 */
#include "kx4/krylov/iteration_reports.h"

#include "kx4/krylov/inner_iterations.h"
#include "kx4/krylov/residual_norms.h"
#include "kx4/krylov/stopping_test.h"
#include "kx4/krylov/symmlq.h"
#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

constexpr double nan = std::numeric_limits<double>::quiet_NaN();

TEST(StoppingTest, ComparesTheNormsOfTheCriterion) {
    // Every case starts from the same record and changes only what matters to it. With rnorm0 = 2
    // the bound of criterion 11 is 0.25 * 2 + 0.5 = 1, so a norm of 1 stops and 1.01 does not.
    const auto stops = [](int criterion, void (*change)(kryrst&)) {
        kryist ist;
        kryrst rst;
        ist.istcrit = criterion;
        rst.ratol = 0.5;
        rst.rrtol = 0.25;
        rst.rnorm0 = 2;
        rst.rnorm = rst.rnormt = rst.rnorm21 = rst.rnorm22 = rst.rnorm23 = 1;
        change(rst);
        itstop(ist, rst);
        return ist.istinfo;
    };
    // The first two rows hold criteria without a test of their own: even a zero norm must not stop
    // them. The rows with NaN demand that it never passes for convergence. For criterion 2 the
    // scale of 0.01 puts the bound at 0.005, between 0.0051 and 0.0049.
    const struct {
        int criterion;
        void (*change)(kryrst&);
        int stop;
    } cases[] = {
        {0, [](kryrst& r) { r.rnorm = 0; }, 0},
        {7, [](kryrst& r) { r.rnorm = 0; }, 0},
        {1, [](kryrst&) {}, 0},
        {1, [](kryrst& r) { r.rnorm = 0.5; }, 1},
        {1, [](kryrst& r) { r.rnorm = nan; }, 0},
        {2, [](kryrst& r) { r.rnorm60 = r.rnorm25 = r.rnorm61 = 1; }, 1},
        {2, [](kryrst& r) { r.rnorm = 0.0051; }, 0},  // a scale of 0 counts as 0.01
        {2, [](kryrst& r) { r.rnorm = 0.0049; }, 1},
        {3, [](kryrst& r) { r.rnorm23 = 0.5; }, 1},
        {4, [](kryrst& r) { r.rnorm21 = 0.5; }, 1},
        {5, [](kryrst& r) { r.rnormt = 0.5; }, 1},
        {6, [](kryrst& r) { r.rnorm60 = r.rnorm25 = 1.3; }, 0},
        {6, [](kryrst& r) { r.rnorm60 = r.rnorm25 = 1.5; }, 1},
        {11, [](kryrst&) {}, 1},
        {11, [](kryrst& r) { r.rnorm = 1.01; }, 0},
        {11, [](kryrst& r) { r.rnorm0 = nan; }, 0},
        {14, [](kryrst&) {}, 0},
        {14, [](kryrst& r) { r.rnorm30 = 2; }, 1},
        {21, [](kryrst&) {}, 0},
        {21, [](kryrst& r) { r.rnorm25 = 2; }, 1},
    };
    // The index comes from the address of c, so c has to be a reference into the array and not a
    // copy.
    for (const auto& c : cases) EXPECT_EQ(stops(c.criterion, c.change), c.stop) << "case " << &c - cases;
}

TEST(Reports, NameMethodsAndStopReasons) {
    Text text;
    itmdesc(45, text);
    EXPECT_EQ(text.trimmed(), "tfqmr");
    itmdesc(55, text);
    EXPECT_EQ(text.trimmed(), "tfqmr (toolkit)");
    // An unknown code must blank the text, which still holds the name from the call before.
    itmdesc(100, text);
    EXPECT_EQ(text.trimmed(), "");
    itstopd(10, text);
    EXPECT_EQ(text.trimmed(), "breakdown of nonsymmetric Krylov method");

    ScriptedConsole console;
    // Two calls but one block in the expected text: one of the two has to stay silent.
    itstopi(0, 3);
    itstopi(-1, 3);
    EXPECT_EQ(console.transcript(),
              "\n  **** iterative method stopping info ****\n  stopping info:   3\n"
              "  stopping info description:  maximum number of iterations attained\n");
}

TEST(Reports, ShowAnIterationWhereTheLevelAsksForIt) {
    kryist ist;
    kryrst rst;
    ist.istcrit = relative_residual;
    ist.imeth = method_gmres_mgs;
    ist.iiter = 31;
    ist.istep = 1;
    rst.rnorm0 = 4;
    rst.rnorm = 1;
    rst.rnormt = 2;
    // Reads ist and rst by reference, so the changes between the calls below take effect.
    const auto shown = [&](int level) {
        ScriptedConsole console;
        resprt(ist, rst, level, 1, 2);
        return console.transcript();
    };
    EXPECT_EQ(shown(1), "");
    EXPECT_EQ(shown(2), "   31    1    0.25000000D+00\n");
    // Asking for the true residual adds 2 / 4 = 0.5 to the line and changes its format. BiCGStab
    // then loses the step number, which belongs to restarted methods.
    ist.itrures = 1;
    EXPECT_EQ(shown(2), "  31 1 0.25 0.5\n");
    ist.imeth = method_bicgstab;
    EXPECT_EQ(shown(2), "  31 0.25 0.5\n");
}

TEST(Reports, OlderFormGoesWhereItsSelectorSays) {
    const std::string heading = "   ******   iterative method   ****** gmres/mgs\n";
    // The recursive norm is printed as 1 / 4 = 0.25, but the true one as it is, 2 and not 0.5.
    const std::string one = heading + " 1 3 0.25\n", both = heading + " 1 3 0.25 2\n";
    // Selector, screen, file. Odd selectors print one norm and even ones two; 1 and 2 go to both
    // places, 3 and 4 to the file, 5 and 6 to the screen.
    const std::tuple<int, std::string, std::string> cases[] = {
        {0, "", ""}, {1, one, one}, {2, both, both}, {3, "", one}, {4, "", both}, {5, one, ""}, {6, both, ""}};
    kryist ist;
    kryrst rst;
    ist.istcrit = relative_residual, ist.imeth = method_gmres_mgs, ist.iiter = 1, ist.istep = 3, ist.irepch = 2;
    rst.rnorm0 = 4, rst.rnorm = 1, rst.rnormt = 2;
    const TemporaryFolder folder;
    for (const auto& [selector, screen, report] : cases) {
        const ScriptedConsole console;
        // The file is opened anew for each case, so it holds that case's lines only, and is closed
        // before it is read so that they have all been written.
        open_to_write(2, "report");
        ist.irepsel = selector;
        itrprt(ist, rst);
        close_channel(2);
        EXPECT_EQ(console.transcript(), screen) << selector;
        EXPECT_EQ(file_text("report"), report) << selector;
    }
}

TEST(Reports, BareLinesShowTheNormOfTheCriterion) {
    // The two printers differ in the true norm: under criterion 11 itline0 divides it by rnorm0
    // and cgline0 doesn't, and under 21 itline0 leaves it out. Under 21 the first value is
    // rnorm22, unscaled.
    const struct {
        int criterion, with_truth;
        const char *by_itline0, *by_cgline0;
    } cases[] = {
        {1, 0, " 7 1\n", " 7 1\n"},
        {11, 1, " 7 0.25 0.5\n", " 7 0.25 2\n"},
        {13, 1, " 7 0.25 0.5\n", " 7 0.25 0.5\n"},
        {21, 1, " 7 3\n", " 7 3 2\n"},
    };
    for (const auto& c : cases) {
        kryist ist;
        kryrst rst;
        ist.istcrit = c.criterion, ist.iiter = 7;
        rst.rnorm0 = 4, rst.rnorm = 1, rst.rnormt = 2, rst.rnorm22 = 3;
        // A variable, because itline0 may change it: under criterion 21 it falls back from 2 to 1.
        int mode = 1 + c.with_truth;
        const ScriptedConsole console;
        itline0(0, mode, ist, rst);
        cgline0(0, c.with_truth, rst.rnormt, rst.rnorm, rst.rnorm22, c.criterion, rst.rnorm0, 7);
        EXPECT_EQ(console.transcript(), std::string(c.by_itline0) + c.by_cgline0) << c.criterion;
        EXPECT_EQ(mode, c.criterion == 21 ? 1 : 1 + c.with_truth);
    }
}

TEST(Reports, SymmlqLinesAreRelativeToAPositiveReference) {
    // A reference of 4 turns the norms 1 and 2 into 0.25 and 0.5; a reference of 0 must leave them
    // undivided. In its second mode symline2 also prints the line number, 9.
    const struct {
        decltype(&symline) print;
        int level, mode, second;
        double reference;
        const char* line;
    } cases[] = {
        {symline, 1, 1, 0, 4, ""},
        {symline, 2, 1, 0, 0, " 7 1\n"},
        {symline, 2, 2, 1, 4, " 7 0.25 0.5\n"},
        {symline2, 2, 1, 0, 4, " 7 0.25\n"},
        {symline2, 2, 2, 1, 4, " 7 9 0.25 0.5\n"},
    };
    for (const auto& c : cases) {
        kryrep rep;
        rep.itn = 7, rep.line_number = 9, rep.qrnorm = 1, rep.second = 2;
        rep.line_mode = c.mode, rep.line_second = c.second, rep.reference = c.reference;
        const ScriptedConsole console;
        c.print(c.level, 1, 2, rep);
        EXPECT_EQ(console.transcript(), c.line);
    }
}

// (4 1; 1 3) in three storage formats; x = (1, 1), b - A x = (3, -4).
TEST(ResidualNorms, AreTheSameInEveryFormat) {
    // The third entry stores the upper triangle only, so the 1 below the diagonal has to come from
    // symmetry. Without it the second residual would be -3 instead of -4.
    const struct {
        int format;
        Array<int> ia, ja;
        Array<double> a;
    } matrices[] = {
        {11, {1, 3, 5}, {1, 2, 1, 2}, {4, 1, 1, 3}},
        {12, {1, 3, 5}, {1, 2, 1, 2}, {4, 1, 1, 3}},
        {111, {1, 3, 4}, {1, 2, 2}, {4, 1, 3}},
    };
    const Array<double> b{8, 0}, x{1, 1};
    for (const auto& m : matrices) {
        Array<double> norms(3, 0.0);
        rescs(-1, 2, m.format, m.ia, m.ja, m.a, b, x, 2, norms);
        // The sum of magnitudes, the Euclidean norm and the largest magnitude of (3, -4).
        EXPECT_EQ(norms, (Array<double>{7, 5, 4})) << m.format;
    }
    Array<double> r(2);
    double total, part1, part2, part3, part4;
    // Splits the largest magnitude by groups of unknowns: |3| in the first, |-4| in the second and
    // 0 for the empty ones, with the total the largest of them.
    resmhf(2, 1, 1, 1, 0, matrices[2].ia, matrices[2].ja, matrices[2].a, b, x, r, 0, total, part1, part2, part3,
           part4);
    EXPECT_EQ(Array<double>({total, part1, part2, part3, part4}), (Array<double>{4, 3, 4, 0, 0}));
}

TEST(ResidualNorms, ReportWhatWasAskedFor) {
    const Array<int> ia{1, 2}, ja{1};
    // The residual is 3 - 1 = 2, so the 2-norm and the max-norm agree.
    const Array<double> a{1}, b{3}, x{1};
    Array<double> norms(3, 0.0);
    {
        ScriptedConsole console;
        // Norm type 10 is only remarked on and the norms are still printed. An unknown storage
        // format, 15 below, gives the info -1, and norm type 1 ends the program.
        rescs(0, 1, 11, ia, ja, a, b, x, 10, norms);
        EXPECT_EQ(console.transcript(),
                  "  unknown norm type\n\n  ********  resiual norm info  ********\n"
                  "  residual norm computation info:     0\n"
                  "  2-norm of the residual    2\n  max-norm of the residual    2\n");
    }
    {
        ScriptedConsole console;
        rescs(0, 1, 15, ia, ja, a, b, x, 2, norms);
        EXPECT_NE(console.transcript().find("computation info:     -1"), std::string::npos);
    }
    // Catches the text of a fatal stop so that the test can go on.
    const std::string report = fatal_report([&] { rescs(0, 1, 11, ia, ja, a, b, x, 1, norms); });
    EXPECT_NE(report.find("invalid vector norm type"), std::string::npos);
    EXPECT_NE(report.find("1301"), std::string::npos);
}

TEST(ErrorNorms, AreRelativeToTheSolutionUnlessItIsZero) {
    // The difference of the first two is (0, 1): 1 / 5 = 0.2 and 1 / 4 = 0.25. Against a zero
    // solution there is nothing to divide by, and the plain norms 5 and 4 are expected.
    const Array<double> exact{3, 4}, x{3, 3}, zero{0, 0};
    EXPECT_DOUBLE_EQ(errnrm2(2, exact, x), 0.2);
    EXPECT_DOUBLE_EQ(errnrmi(2, exact, x), 0.25);
    EXPECT_DOUBLE_EQ(errnrm2(2, zero, exact), 5);
    EXPECT_DOUBLE_EQ(errnrmi(2, zero, exact), 4);
}

}  // namespace
}  // namespace torvenix
