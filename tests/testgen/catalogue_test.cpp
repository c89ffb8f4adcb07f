/*
 * Checks the dialogs that ask for a matrix type and its parameters. Each dialog reads scripted
 * keyboard input and echoes the accepted answers to a channel, here a file in a temporary folder;
 * the tests compare that echo exactly and look for pieces of the screen text. Answers are also
 * remembered in the session, outside the record that the caller passes, so the fixture clears them
 * before each test and the order of dialogs within a test matters.
 */
#include "kx4/testgen/catalogue.h"

#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

constexpr int answers = 81;

class Catalogue : public ::testing::Test {
protected:
    Catalogue() { session().problem = {}; }

    /// Runs a dialog and returns its echo.
    std::string run(const std::string& keyboard, const std::function<void()>& dialog) {
        const TemporaryFolder folder;
        const ScriptedConsole console(keyboard);
        open_to_write(answers, "input");
        dialog();
        // Closed before the file is read back, so that all of the echo is in it.
        close_channel(answers);
        // Kept in the fixture because the console is gone once run returns.
        screen = console.transcript();
        return file_text("input");
    }
    std::string parameters(int level, int gentype, const std::string& keyboard) {
        return run(keyboard, [&] { igenpar(level, n, gentype, problem, {}, answers); });
    }
    bool shows(const std::string& text) const { return screen.find(text) != std::string::npos; }

    std::string screen;
    ordpar problem;
    // An order that no dialog here produces, so an untouched n can be recognised.
    int n = -5;
};

TEST_F(Catalogue, MenusListTheirTypesAndTakeAnyCode) {
    int type = 0;
    Text name;
    EXPECT_EQ(run("255\n", [&] { igentypn(1, type, name, answers); }), " 255  type of the generated matrix\n");
    EXPECT_EQ(name, Text("marwick_t3"));
    EXPECT_TRUE(shows("  =   6: 3d-poisson-rect-neumann\n   = 211: 2D_CD:_"));
    EXPECT_FALSE(shows("oxo"));

    // With nothing typed the earlier 255 stays and is echoed as the answer.
    EXPECT_EQ(run("", [&] { igentyps(1, type, name, answers); }), " 255  type of the generated matrix\n");
    EXPECT_TRUE(shows("  =  50: oxo_diagonal\n"));
    EXPECT_FALSE(shows("211"));

    // 50 leaves the name of type 255 standing, while 4 below brings a new one.
    run("50\n", [&] { igentypf(1, type, name); });
    EXPECT_EQ(name, Text("marwick_t3"));
    run("4\n", [&] { igentypf(1, type, name); });
    EXPECT_EQ(name, Text("2d-poisson-sq-aniso-y"));

    type = 7;
    // Level 0 asks nothing and shows nothing. The operator takes screen by reference and reads it
    // only after run has filled it, so this checks echo and screen together.
    EXPECT_EQ(run("1\n", [&] { igentypn(0, type, name, answers); }) + screen, "");
    EXPECT_EQ(name, Text());
    EXPECT_NE(fatal_report([&] { igentypn(1, type, name, 0); }, "two\n").find("2107"), std::string::npos);
}

TEST_F(Catalogue, AnswersGiveTheOrderAndAreEchoedAsTyped) {
    const struct {
        int gentype;
        const char* keyboard;
        int n;
        const char *prompt, *echo;
    } cases[] = {
        {501, "", -5, "\n", ""},
        {1, "10", 100, "in one direction >", " 10  number of grid points nx\n"},
        {2, "3", 9, "in one direction >", " 3  number grid points nx\n"},
        {3, "3\n.5", 9, "anisotropy in x >", " 3  number grid points nx\n 0.5  coefficient of anisotropy\n"},
        {4, "2\n.5", 4, "anisotropy in y >", " 2  number grid points nx\n 0.5  coefficient of anisotropy\n"},
        {6, "2\n3\n0", 0, "in direction z >",
         " 2  number grid points nx\n 3  number grid points ny\n 0  number grid points nz\n"},
        {50, "0", 2, "oxo diagonal blocks >", " 0  number of oxo blocks\n"},
        {51, "5", 10, "oxo diagonal blocks >", " 5  number of oxo blocks\n"},
        {211, "1\n0\n6", 1, "     1: upwind differences\n",
         " 1  finite differences type\n 0  number of grid points nx\n 6  boundary functions type\n"},
        {212, "3\n4\n5\n2", 60, "in z direction >",
         " 3  number of grid points nx\n 4  number of grid points ny\n 5  number of grid points nz\n"
         " 2  boundary functions type\n"},
        {251, "7", 7, "dimension >", " 7  matrix dimension\n"},
        {252, "8\n2.5", 8, "alpha >", " 8  matrix dimension\n 2.5  alpha parameter\n"},
        {253, "10", 16, "(to be rounded up)>", " 10  matrix dimension\n"},
        {253, "16", 16, "(to be rounded up)>", " 16  matrix dimension\n"},
        {253, "-3", 0, "(to be rounded up)>", " -3  matrix dimension\n"},
        {254, "2", 1, "(might be changed)>", " 2  matrix dimension\n"},
        {257, "100", 97, "(might be changed)>", " 100  matrix dimension\n"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.gentype);
        EXPECT_EQ(parameters(1, c.gentype, c.keyboard), c.echo);
        EXPECT_TRUE(shows(c.prompt));
        EXPECT_EQ(std::tuple(n, problem.n, problem.gentype), std::tuple(c.n, c.n, c.gentype));
    }

    // Without a question, the record gets the latest answers of all these dialogs.
    problem = {};
    EXPECT_EQ(parameters(0, 1, "9") + screen, "");
    // The values come from different dialogs: 97 from type 257, the grid 3, 4, 5 from type 212.
    EXPECT_EQ(std::tuple(problem.n, problem.nx, problem.ny, problem.nz), std::tuple(97, 3, 4, 5));
    // The scheme is from type 211, the function from 212, which replaced the 6 of 211, and the 5
    // blocks are from 51.
    EXPECT_EQ(std::tuple(problem.scheme, problem.function, problem.oxo_blocks), std::tuple(1, 2, 5));
    EXPECT_EQ(std::tuple(problem.anisotropy, problem.alpha), std::tuple(0.5, 2.5));
    parameters(1, 1, "9");
    // A square grid has a single question, whose answer goes to ny as well.
    EXPECT_EQ(problem.ny, 9);
}

TEST_F(Catalogue, RefusesAnOrderThatCannotBeCounted) {
    // Each order falls outside int: 65536 squared is 2^32, the negative product is -2^32, and
    // 1073741824 blocks of order 2 make 2^31, one more than the largest int. 2147395601 is one
    // more than 46340 squared, and the next square is already too large.
    const std::pair<int, const char*> cases[] = {{1, "65536"},
                                                 {5, "2000000000\n2000000000\n2000000000"},
                                                 {6, "-65536\n65536\n1"},
                                                 {50, "1073741824"},
                                                 {253, "2147395601"}};
    for (const auto& c : cases)
        EXPECT_NE(fatal_report([&] { igenpar(1, n, c.first, problem, {}, 0); }, c.second).find("1101"),
                  std::string::npos)
            << c.first;
}

}  // namespace
}  // namespace torvenix::testing
