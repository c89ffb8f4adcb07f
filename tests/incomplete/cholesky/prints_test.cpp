/*
 * Calls the input and output prints of the Cholesky preconditioners on a scripted console. Tables
 * pair each call with the values it must set and the last words it must print. A silent call at
 * level 0 comes first and must already set the outputs; the same call at level 1 is then read back
 * through values_of.
 */
#include <sstream>

#include "kx4/incomplete/block_ic0.h"
#include "kx4/incomplete/block_ict.h"
#include "kx4/incomplete/ic0.h"
#include "kx4/incomplete/ic_bordering.h"
#include "kx4/incomplete/ic_by_value.h"
#include "kx4/incomplete/ic_compensated.h"
#include "kx4/incomplete/ic_two_level.h"
#include "kx4/incomplete/support_tree.h"
#include "tests/incomplete/cholesky/factor.h"

namespace torvenix::testing {
namespace {

using Print = std::function<void(int level)>;

std::string screen_of(const Print& print, int level) {
    // The console has to exist before the call, since it is what collects the text.
    ScriptedConsole console;
    print(level);
    return console.transcript();
}

/// The name in the heading, then the last word of every other line.
std::string values_of(const Print& print) {
    std::istringstream screen(screen_of(print, 1));
    std::string values, line;
    while (std::getline(screen, line)) {
        // A heading is cut before "input p" or "output p": going back 3 characters from "put p"
        // removes " in" or "out", so the last word left is the name. Blank lines add nothing.
        std::istringstream words(contains(line, "**") ? line.substr(0, line.rfind("put p") - 3) : line);
        std::string word, last;
        while (words >> word) last = word;
        if (!last.empty()) values += (values.empty() ? "" : " ") + last;
    }
    return values;
}

TEST(CholeskyPrints, InputPrintsSetDefaultsEvenInSilence) {
    int status, dropping, flag;
    double tolerance;
    // A 9 in the expected outputs marks one that the call leaves untouched. ICTIL prints a second
    // tolerance of 0.75 above 0.5 as given, while ICTKL shows 0.25 in its place. Both 2 and 8 as
    // the last but one argument of pinvaidya print RCM.
    const struct {
        Print print;
        std::tuple<int, int, int> status_dropping_flag;
        std::string values;
    } cases[] = {
        {[&](int l) { pinicvl(l, 0, 0.5, status, tolerance, dropping, 0.125, flag); },
         {0, 0, 0},
         "ICVL 0.5 0 0.125 0 ABSOLUTE"},
        {[&](int l) { pinictil(l, 0, 0.5, 0.75, tolerance, dropping, 0.125); },
         {9, 0, 9},
         "ICTIL 0.5 0.75 0.125 ABSOLUTE"},
        {[&](int l) { pinictkl(l, 0, 0.5, 0.75, tolerance, dropping, 0.125); },
         {9, 0, 9},
         "ICTKL 0.5 0.25 0.125 ABSOLUTE"},
        {[&](int l) { pinicaj(l, 0, 0.5, status, tolerance, dropping, 0.125); },
         {0, 0, 9},
         "Ajiz-Jennings 0.5 0 0.125 ABSOLUTE"},
        {[&](int l) { pinicbl(l, 0, 0.5, status, tolerance, dropping, 0.125, flag, 1); },
         {0, 0, 0},
         "ICBL 0.5 1 0.125 ABSOLUTE"},
        {[&](int l) { pinsicbl(l, 0, 0.5, status, tolerance, dropping, 0.125, flag); },
         {0, 0, 0},
         "SICBL 0.5 0.125 ABSOLUTE"},
        {[&](int l) { pinic0r(l, 0, status, tolerance, 0.125, flag); }, {0, 9, 0}, "ic0r 0 0.125 0"},
        {[&](int l) { pinic0rvc2(l, 0, tolerance, status, 0.125, 2, 1, 0.5, 3); },
         {0, 9, 9},
         "IC0 2 0 0.125 1 0.5 3"},
        {[&](int l) { pinictvc(l, 0, 0.5, 3, tolerance, status, dropping, 0.125, 2); },
         {0, 0, 9},
         "ICT 0.5 3 2 0 0.125 ABSOLUTE"},
        {[&](int l) { pinicajvc(l, 0, 0.5, 3, 4, tolerance, status, dropping, 0.125, 2); },
         {0, 0, 9},
         "Ajiz-Jennings 0.5 2 0 0.125 ABSOLUTE 3 4"},
        {[&](int l) { pinvaidya(l, 0, 0.5, tolerance, dropping, 0.125, 2, 6); },
         {9, 0, 9},
         "VAIDYA 6 0.5 RCM 0.125 ABSOLUTE"},
        {[&](int l) { pinvaidya(l, 0, 0.5, tolerance, dropping, 0.125, 8, 6); },
         {9, 0, 9},
         "VAIDYA 6 0.5 RCM 0.125 ABSOLUTE"},
    };
    for (const auto& c : cases) {
        // The outputs are reset before the silent call and checked before values_of prints at
        // level 1, which would otherwise set them and hide a silent call that did not.
        tolerance = status = dropping = flag = 9;
        EXPECT_EQ(screen_of(c.print, 0), "");
        EXPECT_EQ(std::tuple(status, dropping, flag), c.status_dropping_flag) << c.values;
        EXPECT_EQ(tolerance, 0.125);
        EXPECT_EQ(values_of(c.print), c.values);
    }
}

TEST(CholeskyPrints, OutputPrintsNameTheFormatEvenInSilence) {
    int format, kind;
    precsum s;
    // The numbers passed in one call differ, so a swapped pair shows in the printed order. Where
    // 0.75 appears it is the argument 3 divided by the argument 4. An empty summary belongs to a
    // print that takes no precsum.
    const struct {
        Print print;
        int format;
        std::tuple<int, int, int> summary;  // data, modifications, size
        std::string values;
    } cases[] = {
        {[&](int l) { pouticvl(l, 0, format, kind, 2, 3, 4, 5, 6); }, 312, {}, "ICVL 312 1 3 2 4 5 6"},
        {[&](int l) { poutictil(l, 0, format, kind, 2, 3, 4, 5, 6, 7, 8, 9, s); },
         312,
         {2, 4, 5},
         "ICTIL 312 1 4 2 3 5 6 7 8 9"},
        {[&](int l) { poutictkl(l, 0, format, kind, 2, 3, 4, 5, 6, 7, 8, 9, s); },
         312,
         {2, 4, 5},
         "ICTKL 312 1 4 2 3 5 6 7 8 9"},
        {[&](int l) { pouticaj(l, 0, format, kind, 2, 3, 4, 5, 6, s); },
         312,
         {2, 3, 4},
         "Ajiz-Jennings 312 1 3 2 4 5 6"},
        {[&](int l) { pouticbl(l, 0, format, kind, 2, 3, 4, 5, 6, s); }, 315, {2, 3, 4}, "ICBL 315 1 3 2 4 5 6"},
        {[&](int l) { poutsicbl(l, 0, format, kind, 2, 3, 4, 5, 6, s); }, 315, {2, 3, 4}, "SICBL 315 1 3 2 4 5 6"},
        {[&](int l) { poutic0r(l, 0, format, kind, 2, 3, 4, 5, s); }, 312, {2, 3, 4}, "ic0r 312 1 3 2 4 5"},
        {[&](int l) { poutic0rvc(l, 0, format, kind, 2, 3, 4, 5, 6); }, 383, {}, "IC0 383 1 5 2 3 0.75 6"},
        {[&](int l) { poutictvc(l, 0, format, kind, 2, 3, 4, 5, 6); }, 384, {}, "ICT 384 1 5 2 3 0.75 6"},
        {[&](int l) { pouticajvc(l, 0, format, kind, 8, 9, 2, 3, 4, 5, 7, 6); },
         384,
         {},
         "Ajiz-Jennings 384 1 5 8 9 2 3 0.75 6 7"},
        {[&](int l) { poutvaidya(l, 0, format, kind, 4, s); }, 312, {0, 0, 4}, "VAIDYA 312 1 4"},
    };
    for (const auto& c : cases) {
        format = kind = 0;
        // Clearing s keeps the summary of one case from standing in for the next, as a print that
        // does not take it leaves every field 0.
        s = {};
        EXPECT_EQ(screen_of(c.print, 0), "");
        EXPECT_EQ(std::pair(format, kind), std::pair(c.format, 1));
        EXPECT_EQ(std::tuple(s.slim2, s.sdmod, s.ssztot), c.summary) << c.values;
        // A nonzero size tells that the print filled the summary, which must then carry the format
        // and the kind; otherwise both stay 0.
        EXPECT_EQ(std::pair(s.soutfmt, s.sclass), s.ssztot ? std::pair(c.format, 1) : std::pair(0, 0));
        EXPECT_EQ(values_of(c.print), c.values);
    }
}

// values_of keeps only last words, so the wording of a label is checked here: ic0r writes this one
// in lower case, ICVL with capitals.
TEST(CholeskyPrints, Spelling) {
    int status, dropping, flag;
    double tolerance;
    EXPECT_TRUE(contains(screen_of([&](int l) { pinic0r(l, 0, status, tolerance, 1, flag); }, 1),
                         " gill-murray relative modification:"));
    EXPECT_TRUE(contains(screen_of([&](int l) { pinicvl(l, 0, 1, status, tolerance, dropping, 1, flag); }, 1),
                         " Gill-Murray relative modification:"));
}

}  // namespace
}  // namespace torvenix::testing
