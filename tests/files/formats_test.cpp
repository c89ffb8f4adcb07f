/*
 * Checks the menus that ask for a matrix file layout and the routines that ask for a file name and
 * open the file. Input comes from a ScriptedConsole, whose transcript shows what was printed, and
 * a channel opened on a file catches what a menu notes. The name tests work on small files in a
 * temporary folder and ask each channel which file it got.
 */
#include "kx4/files/formats.h"

#include <fstream>
#include <functional>

#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

constexpr int answers = 81;

// The menus differ in their arguments, so each is wrapped in a function of level and code.
// imformt2 takes no channel and must therefore leave the noted file empty.
TEST(LayoutMenus, ShowTheirLinesAndNoteTheAnswer) {
    const TemporaryFolder folder;
    const struct {
        std::function<void(int, int&)> ask;
        const char *first, *last, *noted;
        int lines;
    } cases[] = {
        {[](int level, int& code) { imformt(level, code, answers); }, "   =    0: generated matrix\n",
         "   =  114: special\n", " 11  file input format\n", 17},
        {[](int level, int& code) { imformt2(level, code); }, "   =    0: generated matrix\n",
         "   =  501: a sequence of matrices in HB format\n", "", 14},
        {[](int level, int& code) { imformt3(level, code, answers); }, "   <=   1: harwell-boeing matrix\n",
         "   =    7: csr (symmetrized css) format\n", "  matrix file format 11\n", 7},
        {[](int level, int& code) { imfspd(level, code, answers); }, "   =   0: generated matrix\n",
         "   = 103: css format of Verlund\n", " 11  file input format\n", 12},
        {[](int level, int& code) { imfspd2(level, code, answers); }, "   <=   1: harwell-boeing matrix\n",
         "   =   38: kelm format 4\n", " 11  file input format\n", 13},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.last);
        const ScriptedConsole console("11\n");
        open_to_write(answers, "input");
        int code = 3;
        // Level 0 must not print, read or change the code. The script has a single answer, so a
        // menu that took it here would leave none for level 1.
        c.ask(0, code);
        EXPECT_EQ(code, 3);
        EXPECT_EQ(console.transcript(), "");
        c.ask(1, code);
        close_channel(answers);
        EXPECT_EQ(code, 11);
        const std::string& shown = console.transcript();
        EXPECT_NE(shown.find(c.first), std::string::npos) << shown;
        // Nothing may follow the last menu line, and the count of line ends catches lines lost or
        // added in between.
        EXPECT_TRUE(shown.ends_with(c.last)) << shown;
        EXPECT_EQ(std::count(shown.begin(), shown.end(), '\n'), c.lines);
        EXPECT_EQ(file_text("input"), c.noted);
    }
}

TEST(MatrixName, IsAskedForAndOpensItsFile) {
    const TemporaryFolder folder;
    for (const char* name : {"abc", "abc def", "sparind.dat", "sparcol.dat", "sparmat.dat", "eighteen_character.n"})
        std::ofstream(name) << name;
    // Closes the channel as well as naming its file, so that the next open finds it free.
    const auto opened = [](int unit) {
        const std::string name = channel_name(unit);
        imclose2(unit);
        return name;
    };
    Text name = "before";
    {
        const ScriptedConsole console("abc def\n");
        imnam2(0, name, 0);
        EXPECT_EQ(name, "before");
        imnam2(1, name, 0);
        EXPECT_EQ(name, "abc def");
        imnam2(1, name, 0);  // end of input
        EXPECT_EQ(name, "abc def");
    }
    // Trailing blanks do not count: 100 characters and two blanks are accepted, while 101
    // characters end in a fatal report and leave the name as it was.
    fatal_report([&] { imnam2(1, name, 0), imnam2(1, name, 0); },
                 std::string(100, '/') + "  \n" + std::string(101, 'x'));
    EXPECT_EQ(name.trimmed(), std::string(100, '/'));
    name = "abc def";
    // imopen2 stops at the first blank and so opens "abc", while imopen3 with 37 takes the whole
    // name, as seen below.
    imopen2(name, 7, 0);
    imopen3(37, "another file", 7, 0);  // the channel is in use
    EXPECT_EQ(opened(7), "abc");
    imopen3(37, name, 7, 0);
    EXPECT_EQ(opened(7), "abc def");
    // The 18 characters lack the ending, yet channel 10 gets the file with ".n". The three .dat
    // files are there for channels 11 to 13, which this call opens too.
    imopen3(35, "eighteen_character", 7, 0);
    EXPECT_EQ(opened(10), "eighteen_character.n");
    for (const int unit : {11, 12, 13}) EXPECT_NE(opened(unit), "");

    for (const Text missing : {"", "no_file"})
        EXPECT_NE(fatal_report([&] { imopen2(missing, 7, 0); }).find("error opening matrix file"),
                  std::string::npos);
}

}  // namespace
}  // namespace torvenix
