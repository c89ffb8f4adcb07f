/*
 * Types words into the menus and dialogs of the experiment program and compares what each call
 * leaves behind: the fields it fills, the lines it notes and the text on its screen. A call at
 * level 0 often comes first, on the same variables, to show that it asks nothing and changes
 * nothing; the call at level 1 then takes the words. Filled fields are compared as one text, so a
 * value in a wrong field shows too. Words that are no number, and input that ends early, are
 * judged by the report of the fatal error.
 */
#include <sstream>

#include "kx4/experiments/correction_dialog.h"
#include "kx4/experiments/defaults.h"
#include "kx4/experiments/format_menus.h"
#include "kx4/experiments/krylov_menus.h"
#include "kx4/experiments/parameter_dialog.h"
#include "kx4/experiments/scaling_dialogs.h"
#include "kx4/experiments/symmetric_dialog.h"
#include "kx4/experiments/type_menus.h"
#include "tests/experiments/script.h"

namespace torvenix::testing {
namespace {

/// "name=value " for every field that is not 0.
std::string set_fields(const std::vector<std::pair<std::string, double>>& fields) {
    std::ostringstream text;
    // The blank goes in front of a field only when the text already holds one, so 0.1 and 5 give
    // "drop=0.1 lsize=5" without a blank at the end.
    for (const auto& [name, value] : fields)
        if (value != 0) text << (text.tellp() > 0 ? " " : "") << name << '=' << value;
    return text.str();
}

// The order here, not that of the questions, is the order in the expected text: type 461 is
// answered with 0.2 and then 0.1, and its text reads "drop=0.1 drop2=0.2". File names are not
// listed, so they need a test of their own.
std::string set_fields(const precpar& p) {
    return set_fields({{"drop", p.pdrop},
                       {"drop2", p.pdrop2},
                       {"lsize", p.plsize},
                       {"level", p.plevel},
                       {"level2", p.plevel2},
                       {"degree", p.pdegree},
                       {"parts", p.pparts},
                       {"shift", p.pshift},
                       {"threshold", p.pthresh},
                       {"tested", p.ptested},
                       {"density", p.pdensity},
                       {"sympat", p.psympat},
                       {"pattern", p.pfsaiset.pattern},
                       {"filter", p.pfsaiset.filter},
                       {"column", p.pcoltol},
                       {"steps", p.pmaxstp},
                       {"increment", p.pmaxinc},
                       {"outer", p.pmaxout},
                       {"decrease", p.pintol},
                       {"limit", p.pinmax},
                       {"restart", p.pinrst},
                       {"update", p.pfsmw},
                       {"omega", p.pomega},
                       {"sweeps", p.psweep}});
}

/// What a type makes of some answers; `shown` is a part of the screen.
struct Case {
    int type;
    std::string words, fields, noted, shown = {};
};

// Each case gets a fresh precpar, which goes through level 0 without words and then through level
// 1. The fields are compared after both calls, so a stray change made at level 0 shows unless an
// answer overwrites it.
void expect_parameters(void (*dialog)(int, precpar&, int), const std::vector<Case>& cases) {
    for (const Case& c : cases) {
        SCOPED_TRACE(c.type);
        precpar p;
        p.ptype = c.type;
        EXPECT_EQ(talk("", [&] { dialog(0, p, answers); }).screen, "");
        const Talk said = talk(c.words, [&] { dialog(1, p, answers); });
        EXPECT_EQ(set_fields(p), c.fields);
        EXPECT_EQ(said.noted, c.noted);
        EXPECT_TRUE(said.screen.starts_with("\n") && has(said.screen, c.shown)) << said.screen;
    }
}

// The first answer can decide what is asked next: for type 75, pattern 2 is followed by the filter
// and the drop tolerance, pattern 5 by the drop tolerance, the column tolerance, the steps and the
// increment. Types 93, 620 and 840 take their answers without a note.
TEST(ParameterDialog, EachTypeFillsItsOwnFields) {
    expect_parameters(
        iprnpar,
        {{30, "", "", ""},
         {12, "1.5 3", "omega=1.5 sweeps=3", " 1.5  sor/ssor omega\n 3  number of steps\n"},
         {23, "0.1 0.2 3", "drop=0.1 drop2=0.2 lsize=3",
          " 0.1  drop tolerance for Z\n 0.2  drop tolerance for W\n 3  lsize length\n"},
         {40, "0.01 5", "drop=0.01 lsize=5", " 0.01  drop tolerance\n 5  lsize length\n", "for the factors > \n"},
         {42, "-1 2", "drop=-1 density=2", " -1  drop tolerance\n 2  desired density\n"},
         {62, "3", "level=3", " 3  number of levels\n"},
         {70, "3", "degree=3", " 3  Neumann series degree\n", "the Neumann"},
         {93, "3", "degree=3", "", "the neumann"},
         {75, "2 0.3 0.1", "drop=0.1 pattern=2 filter=0.3",
          " 2  pattern type\n 0.3  pattern dropping\n 0.1  drop tolerance\n"},
         {75, "5 0.1 0.4 2 3", "drop=0.1 pattern=5 column=0.4 steps=2 increment=3",
          " 5  pattern type\n 0.1  drop tolerance\n 0.4  desired column residual tolerance for aux precond\n"
          " 2  maximum number of inner iterations for aux precond\n 3  maximum column increment for aux precond\n"},
         {80, "0.4 2 3", "column=0.4 steps=2 increment=3",
          " 0.4  desired column residual tolerance\n 2  maximum number of inner iterations\n 3  maximum column "
          "increment\n"},
         {82, "0.4 5 2 3", "drop=0.4 lsize=5 steps=2 outer=3",
          " 0.4  desired column residual tolerance\n 5  lsize length\n 2  maximum number of inner iterations\n"
          " 3  maximum number of outer iterations\n"},
         {126, "0.1 5 2", "drop=0.1 lsize=5 degree=2",
          " 0.1  drop tolerance\n 5  lsize length\n 2  number of levels for inverse of L\n"},
         {380, "0.5", "threshold=0.5", " 0.5  threshold\n"},
         {461, "0.2 0.1", "drop=0.1 drop2=0.2",
          " 0.2  drop tolerance for the orthogonal matrix\n 0.1  drop tolerance for the triangular factor\n"},
         {620, "0.1", "drop=0.1", ""},
         {711, "0.1 9", "decrease=0.1 limit=9", " 0.1  desired relative residual decrease\n"},
         {721, "0.1 9 4", "decrease=0.1 limit=9 restart=4",
          " 0.1  desired relative residual decrease\n 9  maximum number of iterations\n 4  GMRES restart "
          "parameter\n"},
         {740, "0.2 5 0.1 9", "drop=0.2 lsize=5 decrease=0.1 limit=9",
          " 0.2  drop tolerance\n 5  lsize value\n 0.1  desired relative residual decrease\n 9  maximum number of "
          "iterations\n"},
         {840, "a b 2", "update=2", ""}});
}

// A name ends at a blank, not at a comma or a slash, and the rest of its line is skipped. If the
// empty line or "a remark" were taken for a name, the second name would not be "factors".
TEST(ParameterDialog, NamesAreKeptWhole) {
    // 5 + 95 = 100 characters, one fewer than the name that the correction dialog refuses below.
    const std::string longest = "/a,b/" + std::string(95, 'c');
    const ScriptedConsole console("\n  " + longest + " a remark\nfactors\n1\n");
    precpar p;
    p.ptype = 840;
    iprnpar(1, p, 0);
    EXPECT_EQ(p.pfnmat.trimmed(), longest);
    EXPECT_EQ(p.pfnprc.trimmed(), "factors");
    EXPECT_TRUE(has(fatal_report([&] { iprnpar(1, p, 0); }, "matrix\n"), "end of input"));
}

// A type can fill other fields than in iprnpar: 70 sets plevel here and pdegree there. Type 38
// asks for a shift and a count after level 1 but for nothing after level 2, and type 86 wants a
// drop tolerance for 4 parts but not for 1.
TEST(SymmetricDialog, EachTypeFillsItsOwnFields) {
    expect_parameters(iprspar, {{45, "", "", ""},
                                {65, "", "", ""},
                                {349, "0.1", "drop=0.1", "", "for the preconditioner > \n"},
                                {32, "0.1 0.2", "drop=0.1 drop2=0.2", "", "(ajiz-jennings)"},
                                {28, "2", "density=2", "", "nnz(invl)"},
                                {38, "1 0.5 7", "level=1 level2=7 shift=0.5", "", "initial diagonal"},
                                {238, "0 0.5", "shift=0.5", "", "enter diagonal matrix shift"},
                                {38, "2", "level=2", ""},
                                {70, "3", "level=3", ""},
                                {86, "1", "parts=1", ""},
                                {86, "4 0.1", "drop=0.1 parts=4", ""},
                                {110, "2 0.3", "sympat=2 filter=0.3", " 2  pattern type\n 0.3  pattern dropping\n"},
                                {126, "0.1 5 2", "drop=0.1 lsize=5 level2=2", ""},
                                {206, "0.1 3", "drop=0.1 tested=3", ""},
                                {341, "0.1 0.5 0.2", "drop=0.1 drop2=0.2 threshold=0.5", ""}});
}

TEST(SymmetricDialog, PrintsTheValuesOfAType) {
    // The fixed values all differ, so a printed number tells which argument it came from: 3 is the
    // additional size, 5 the critical number of modifications, 6 the number of tested pivots.
    const auto printed = [](int level, int type, int levels, int parts) {
        return talk("", [&] { prcpars(answers, level, type, 0.1, 0.2, 3, levels, 5, 6, 0.7, parts); }).noted;
    };
    EXPECT_EQ(printed(0, 20, 4, 8), "");
    EXPECT_EQ(printed(1, 86, 4, 8), "");
    EXPECT_EQ(printed(1, 65, 4, 1), " 1  number of parts \n");
    EXPECT_EQ(printed(1, 65, 4, 8), " 8  number of parts \n 0.1  drop tolerance \n");
    EXPECT_EQ(printed(1, 38, 0, 8), " 0  Shift strategy \n 0.7  Diagonal matrix shift \n");
    EXPECT_EQ(printed(1, 38, 1, 8),
              " 1  Shift strategy \n 0.7  Initial diagonal matrix shift \n 5  Critical no. of modifications \n");
    EXPECT_EQ(
        printed(1, 125, 4, 8),
        " 0.1  drop tolerance for the factor L\n 3  additional size \n 0.2  drop tolerance for inverse of L \n");
    EXPECT_EQ(printed(1, 206, 4, 8), " 0.1  drop tolerance \n 6  number of tested pivots\n");
}

// Type 120 notes its name padded to 100 characters, 3 letters and 97 blanks, while type 130 notes
// it bare. The name is not among the compared fields, so the note alone shows that it was read.
TEST(CorrectionDialog, EachTypeFillsItsOwnFields) {
    const std::string filter = " 0.1  drop tolerance for pattern filtration\n";
    const Case cases[] = {
        {12, "", "", ""},
        {2, "0.5", "alpha=0.5", " 0.5  diagonal manteuffel shift\n"},
        {3, "4", "block=4", " 4  diagonal block size\n"},
        {13, "0.1", "drop=0.1", " 0.1  drop tolerance for preconditioner preprocessing\n"},
        {21, "0.1 3", "filter=0.1 colours=3", filter + " 3  additional number of colors\n"},
        {130, "0.1 a/b", "filter=0.1", filter + " a/b name of auxiliary matrix\n"},
        {120, "0.1 a/b", "filter=0.1",
         filter + " a/b" + std::string(97, ' ') + " name of auxiliary pattern matrix\n"},
        {345, "1 2 3 4", "i=1 j=2 sigma=3 sigma2=4",
         " 1  starting row index for the updated diagonal >\n 2  starting column index for the updated diagonal >\n"
         " 3  additional diagonal value sigma\n 4  main additional diagonal value sigma\n"}};
    for (const Case& c : cases) {
        ordpar o;
        o.cortype = c.type;
        const Talk said = talk(c.words, [&] { icorpar(1, o, answers); });
        EXPECT_EQ(said.noted, c.noted);
        EXPECT_EQ(said.screen.empty(), c.words.empty());
        EXPECT_EQ(set_fields({{"alpha", o.alpha},
                              {"block", o.diagonal_block},
                              {"drop", o.correction_drop},
                              {"filter", o.pattern_drop},
                              {"colours", o.extra_colours},
                              {"i", o.i},
                              {"j", o.j},
                              {"sigma", o.sigma},
                              {"sigma2", o.sigma2}}),
                  c.fields);
    }

    // Type 330 takes its number even at level 0; the 7 goes to sigma and i stays 0.
    ordpar order;
    order.cortype = 330;
    talk("7", [&] { icorpar(0, order, 0); });
    EXPECT_EQ(std::pair(order.i, order.sigma), std::pair(0, 7.0));
    order.cortype = 140;
    // The 0.1 answers the question that comes before the name. The name is one letter too long and
    // ends the run with error 2106.
    EXPECT_TRUE(has(fatal_report([&] { icorpar(1, order, 0); }, keys("0.1 " + std::string(101, 'n'))), "2106"));

    Text name;
    corrnam(30, name);
    EXPECT_EQ(name, "intersection with tridiagonal pattern");
    corrnam(5, name);
    EXPECT_EQ(name, "");
}

using Choice = std::function<void(int level, int& code, int answers)>;
// Gives a menu that notes nothing the form of the others, so that one table holds both. The
// channel is dropped, hence the empty note in these cases.
Choice unnoted(void (*menu)(int, int&)) {
    return [menu](int level, int& code, int) { menu(level, code); };
}

// Unless a case names another code, the typed 999 has to arrive unchanged. iitmeth_nr turns a 0
// into 71, but its note keeps the 0 that was typed.
TEST(Menus, ShowTheirLinesAndTakeOneInteger) {
    const std::string type = " 999  preconditioning type\n";
    const struct {
        Choice menu;
        int lines;
        std::string shown, word, noted;
        int code = 999;
    } cases[] = {
        {iprntyp6, 22, "  =  22: ainv - quick left-looking version\n   = 220: ", "999",
         " 999  preconditioner type\n"},
        {iprnrtyp, 19, "  = 481: ", "999", type},
        {iprstypi, 32, "  = 673: ", "999", type},
        {iprstyp2, 4, "  =  45: ", "999", type},
        {iprstyp6, 41, "  =  65: \n", "999", type},
        {unnoted(IPRSTY4S), 2, "no preconditioning\n   =  28: AINV static", "999", ""},
        {unnoted(IPRSTYP6), 10, "  <=  0: no preconditioning\n   =   0: ", "999", ""},
        {unnoted(iprbfmt), 5, "VSQ format", "999", ""},
        {unnoted(iprffmt), 4, "PMJ*", "999", ""},
        {unnoted(ipraccf), 3, "162: VCR", "999", ""},
        {unnoted(iprpatm), 2, "lower bidiagonal", "999", ""},
        {unnoted(iainvst), 3, "full stabilization", "999", ""},
        {iordpat, 2, "a^t * a", "999", " 999  pattern type\n"},
        {iitmeth, 10, "35: bicgstab", "7", " 7  iterative method\n", 7},
        {iitmeth_nr, 2, "  =  71: cgls method\n", "0", " 0  iterative method type\n", 71},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.shown);
        int code = 1;
        const Talk silent = talk("", [&] { c.menu(0, code, answers); });
        EXPECT_TRUE(code == 1 && silent.screen.empty() && silent.noted.empty());
        const Talk said = talk(c.word, [&] { c.menu(1, code, answers); });
        EXPECT_EQ(code, c.code);
        EXPECT_EQ(said.noted, c.noted);
        EXPECT_EQ(std::ranges::count(said.screen, '\n'), c.lines + 2);
        EXPECT_TRUE(has(said.screen, c.shown)) << said.screen;
    }
}

// At the end of the input these menus return and keep the code they were given, here 40. A word
// that is no number ends the program instead, with the error in the table.
TEST(Menus, SomeSurviveTheEndOfInputButNoWord) {
    const std::pair<Choice, std::string> menus[] = {
        {iprntyp6, "2107"}, {unnoted(IPRSTYP6), "TORVENIX"}, {iitmeth_nr, "2111"}};
    for (const auto& [menu, error] : menus) {
        const ScriptedConsole ended;
        int code = 40;
        menu(1, code, 0);
        EXPECT_EQ(code, 40);
        EXPECT_TRUE(has(fatal_report([&] { menu(1, code, 0); }, "word\n"), error));
    }
}

// For iprpatp, pattern 2 stands alone and 20 is followed by a drop value. For iordold, 4 2 8 sets
// the variant to 2 and the domains to 8; then 0 6 changes the domains to 6 and asks for no
// variant, so the 2 is still there at the end.
TEST(Menus, SomeAnswersBringMoreQuestions) {
    int code = 0, variant = 0, domains = 0;
    double drop = 0;
    talk("2", [&] { iprpatp(1, code, drop); });
    talk("20 0.5", [&] { iprpatp(1, code, drop); });
    EXPECT_EQ(talk("", [&] { iprpatp(0, code, drop), iordold(0, code, variant, domains); }).screen, "");
    EXPECT_EQ(drop, 0.5);
    talk("4 2 8", [&] { iordold(1, code, variant, domains); });
    talk("0 6", [&] { iordold(1, code, variant, domains); });
    EXPECT_EQ(std::tuple(code, variant, domains), std::tuple(0, 2, 6));
}

// The typed code is split into a global and a symmetric part: 3 sets both to 1, while 4 means
// symmetric type 2 alone. The unknown codes 5 and -1 leave both parts at the 9 they started with,
// yet they are noted.
TEST(Menus, OneAnswerChoosesTwoScalings) {
    const int cases[][3] = {{0, 0, 0}, {1, 1, 0}, {2, 0, 1}, {3, 1, 1}, {4, 0, 2},
                            {7, 0, 7}, {8, 0, 8}, {5, 9, 9}, {-1, 9, 9}};
    for (const auto& [code, global, symmetric] : cases) {
        std::pair chosen(9, 9);
        talk("", [&] { iscltyp(0, chosen.first, chosen.second, answers); });
        const std::string word = std::to_string(code);
        EXPECT_EQ(talk(word, [&] { iscltyp(1, chosen.first, chosen.second, answers); }).noted,
                  " " + word + "  scaling type (combined)\n");
        EXPECT_EQ(chosen, std::pair(global, symmetric));
    }
}

// 1 to 6 are short for the codes in the list, from 1 for 35 to 6 for 23. The note keeps the short
// number, which leads to the same method when the notes are typed in again.
TEST(KrylovMenus, ShortCodesAreNotedAsTyped) {
    int typed = 0;
    for (const int expected : {35, 45, 21, 20, 22, 23}) {
        int method = 0;
        const std::string word = std::to_string(++typed);
        EXPECT_EQ(talk(word, [&] { iitmeth(1, method, answers); }).noted, " " + word + "  iterative method\n");
        EXPECT_EQ(method, expected);
    }
}

// At level 0 these three ask nothing but still note the values they were given. At level 1 the
// restart length -3 becomes 2, and the note shows the 2, not the -3.
TEST(KrylovMenus, ThreeNoteTheirValueUnasked) {
    int restart = 1, change = 4, printouts = 5;
    const auto all = [&](int level) {
        irestrt(level, restart, answers), ikrychg(level, change, answers), iprtmat(level, printouts, answers);
    };
    EXPECT_EQ(talk("", [&] { all(0); }).noted,
              " 1  restart parameter\n 4  change some Krylov parameters?\n 5  level of matrix printouts\n");
    EXPECT_EQ(talk("-3 0 1", [&] { all(1); }).noted,
              " 2  restart parameter\n 0  change some Krylov parameters?\n 1  level of matrix printouts\n");
}

// The dialog reads pairs of a parameter number and a value until a number is out of range, as 0
// and 6 are. The closing number is not noted, so three words leave two notes.
TEST(KrylovMenus, ParametersChangeByNumber) {
    krypar k;
    Talk said = talk("4 1e-10 0", [&] { ikrypar(1, k, answers); });
    EXPECT_EQ(said.noted, " 4 change\n 1e-10 change\n");
    EXPECT_TRUE(has(said.screen, "absolute residual tolerance =      1e-10\n") &&
                said.screen.ends_with(" out of range \n"));
    // The call at level 0 must take no word, or the pairs would be read out of step. No pair
    // begins with 4, so atol keeps the 1e-10 of the first call.
    talk("1 13 2 1 3 50 5 0.5 6", [&] { ikrypar(0, k, 0), ikrypar(1, k, 0); });
    EXPECT_EQ(std::tuple(k.icrit, k.truers, k.maxit, k.atol, k.rtol), std::tuple(13, 1, 50, 1e-10, 0.5));

    int dropping = 0, factors = 0, matrix = 0;
    // Here a 1 stands before each change and a 2 ends them. The 9 names no parameter and leaves no
    // note; after it, 4 takes 0.25, 6 takes 2, 7 takes 3 and 8 takes 4.
    said = talk("1 9 4 0.25 1 6 2 1 7 3 1 8 4 2", [&] {
        ikrypar8(1, k.icrit, k.truers, k.maxit, k.rtol, k.atol, dropping, factors, matrix, answers);
    });
    EXPECT_EQ(std::tuple(k.atol, k.rtol, dropping, factors, matrix), std::tuple(0.25, 0.5, 2, 3, 4));
    EXPECT_TRUE(said.noted.starts_with(" 4 change\n 0.25 change\n 6 ") &&
                said.noted.ends_with(" 4 change\n 2  change\n"));
}

// A choice switches its own kind of file on and the others off: after the 2, oprec is 1 while
// opermat and odiff have gone from 1 to 0. The answer behind a choice tells whether another
// follows: 0 stops, 5 goes on to the 4.
TEST(KrylovMenus, OnlyTheChosenFilesStayOn) {
    outctl o{1, 1, 1, 1};
    talk("", [&] { iochg(0, o, answers); });
    EXPECT_EQ(o.opermat, 1);
    EXPECT_EQ(talk("2 0", [&] { iochg(1, o, answers); }).noted, " 2 change io\n 0 change\n");
    EXPECT_EQ(std::tuple(o.opermat, o.oprec, o.odiff), std::tuple(0, 1, 0));
    EXPECT_EQ(talk("3 5 4", [&] { iochg(1, o, answers); }).noted, " 3 change io\n 5 change\n 4 change io\n");
    EXPECT_EQ(std::tuple(o.opermat, o.oprec, o.odiff), std::tuple(0, 0, 1));
}

TEST(Defaults, FillAllWordsAndSomeReals) {
    // There is one word more than dfltprm has to fill, and each starts at -1, so both a skipped
    // word and a write behind word 600 would show.
    Array<int> ipar(601, -1);
    Array<double> rpar(100, -1.0);
    dfltprm(ipar, rpar);
    EXPECT_EQ(std::ranges::count(ipar, 0), 600 - 49);
    EXPECT_EQ(std::tuple(ipar(27), ipar(78), ipar(383), ipar(601)), std::tuple(381, 20000, 45, -1));
    EXPECT_EQ(std::ranges::count(rpar, -1), 100 - 13);
    EXPECT_EQ(std::tuple(rpar(11), rpar(35), rpar(81)), std::tuple(1e-9, 1e-240, -0.5));
}

// ipar(21) switches the questions on. While it is 0, SIINTP prints nothing and stores the default
// 7.
TEST(Defaults, AreShownAndStayWithoutAnAnswer) {
    Array<int> ipar(600, 0);
    int count = 0;
    double value = 0;
    EXPECT_EQ(talk("", [&] { SIINTP(ipar, count, "count >", 7); }).screen, "");
    EXPECT_EQ(count, 7);
    ipar(21) = 1;
    // When the input has ended, the example value is taken. A word that is no number is still
    // fatal, and the report names the routine.
    const ScriptedConsole ended;
    SIREALP(ipar, value, "value >", 0.001);
    EXPECT_EQ(value, 0.001);
    EXPECT_EQ(ended.transcript(), "value >\n an example value:    0.1000000000D-02\n");
    EXPECT_TRUE(has(fatal_report([&] { SIINTP(ipar, count, "count >", 7); }, "word\n"), "SIINTP"));
}

// IPRSPARS takes the type from ipar(62). Type 32 stores the answer -0.2 as 0.2 and type 125 stores
// -0.3 as 0.3, while type 37 keeps the minus sign.
TEST(Defaults, EachTypeAsksForItsOwnWords) {
    const Case cases[] = {
        {45, "", "inverse=0.1", ""},
        {32, "0.5 -0.2", "drop=0.2 inverse=0.1 shift=0.5", ""},
        {37, "-0.2", "drop=-0.2 inverse=0.1", ""},
        {54, "0.2 0.3", "drop=0.2 inverse=0.1 sainv=0.3", ""},
        {206, "0.2 4", "drop=0.2 inverse=0.1 tested=4", "", "pivots > \n an example value:         2\n"},
        {123, "2 0.05", "inverse=0.1 levels=2", "",
         " Enter number of levels for L >" + std::string(33, ' ') + "\n"},
        {125, "0.2 5 -0.3", "drop=0.2 inverse=0.3 lsize=5", "", "for factor L"},
        {127, "0.2 3", "drop=0.2 inverse=0.1 levels2=3", ""},
        {91, "0.2 3", "drop=0.2 inverse=0.1 degree=3", "", "Neumann"},
        {100, "3", "inverse=0.1 degree=3", "", "Jacobi"}};
    for (const Case& c : cases) {
        Array<int> ipar(600, 0);
        Array<double> rpar(100, 0.0);
        // The 0.1 has to outlast each type that does not ask for it. The 9 stays only while the
        // questions are off: once they are on, an answer replaces it, or it becomes 0 for a type
        // such as 45 that asks for no drop tolerance.
        ipar(62) = c.type, rpar(31) = 9, rpar(34) = 0.1;
        talk("", [&] { IPRSPARS(ipar, rpar); });
        EXPECT_EQ(rpar(31), 9);
        ipar(21) = 1;
        EXPECT_TRUE(has(talk(c.words, [&] { IPRSPARS(ipar, rpar); }).screen, c.shown)) << c.type;
        EXPECT_EQ(set_fields({{"drop", rpar(31)},
                              {"inverse", rpar(34)},
                              {"shift", rpar(37)},
                              {"sainv", rpar(44)},
                              {"levels", ipar(146)},
                              {"lsize", ipar(162)},
                              {"degree", ipar(164)},
                              {"levels2", ipar(255)},
                              {"tested", ipar(307)}}),
                  c.fields);
    }
}

}  // namespace
}  // namespace torvenix::testing
