/*
 * Plays scripted conversations with the menus for orderings, scaling, blocking and their
 * parameters, then checks the screen, the answer file and the variables that were set. A Dialog
 * runs one conversation from start to end and keeps both texts for the checks. With level 0 a menu
 * asks nothing, except for the scaling that goes with code 35. Values carry over from one dialog
 * to the next within a test, so the order of the dialogs matters.
 */
#include "kx4/ordering/menus.h"

#include <algorithm>

#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

constexpr int answers = 81;

/// What a dialog leaves on the screen and in the answer file.
struct Dialog {
    std::string screen, recorded;

    // Both texts are copied into members while the console and the folder still exist, as these
    // end with the constructor. The channel must be closed before the file is read, or lines still
    // buffered could be absent.
    Dialog(const std::string& keyboard, const std::function<void()>& step) {
        const TemporaryFolder folder;
        const ScriptedConsole console(keyboard);
        open_to_write(answers, "answers");
        step();
        close_channel(answers);
        screen = console.transcript();
        recorded = file_text("answers");
    }
    bool shows(const std::string& text) const { return screen.find(text) != std::string::npos; }
    auto lines() const { return std::ranges::count(screen, '\n'); }
};

TEST(OrderingMenus, SymmetricMenuListsItsCodesAndTakesAnyInteger) {
    int code = 1;
    const Dialog dialog("99\n", [&] { iords(1, code, answers); });
    EXPECT_EQ(code, 99);
    EXPECT_EQ(dialog.lines(), 2 + 33);
    EXPECT_TRUE(dialog.shows("\n  enter input permutation type >\n   =   0: no\n")) << dialog.screen;
    EXPECT_TRUE(dialog.shows("by levels\n   =  17: \n   =  18: mst_wdfs"));
    EXPECT_EQ(dialog.recorded, " 99  symmetric reordering\n");

    // The typed 4 stays unread at level 0, and code keeps the 99 of the dialog before.
    EXPECT_EQ(Dialog("4\n", [&] { iords(0, code, answers); }).screen, "");
    EXPECT_EQ(code, 99);
}

TEST(OrderingMenus, ScalingIsAskedForTheLargestProductAtEveryLevel) {
    int code = 0, scaling = 7;
    // Code 31 has no scaling question: the 3 stays unread, and scaling falls from 7 to 0 instead
    // of keeping its old value.
    const Dialog plain("31\n3\n", [&] { iordn(1, code, scaling, answers); });
    EXPECT_EQ(std::pair(code, scaling), std::pair(31, 0));
    EXPECT_TRUE(plain.shows("  =  35: MPD: maximum product transversal\n"));
    EXPECT_EQ(plain.recorded, " 31  nonsymmetric reordering\n");

    code = 35;
    const Dialog silent("2\n", [&] { iordn(0, code, scaling, answers); });
    EXPECT_EQ(scaling, 2);
    EXPECT_EQ(silent.lines(), 6);
    EXPECT_TRUE(silent.shows(" scale the matrix? \n         0: no scaling\n"));
    EXPECT_EQ(silent.recorded, " 2  nonsymmetric scaling\n");
}

TEST(OrderingMenus, GranularityAndBlockingType) {
    int code = 0;
    const Dialog granularity("1\n", [&] { iordg(1, code, answers); });
    EXPECT_TRUE(granularity.shows("  =   1: block reordering\n"));
    EXPECT_EQ(granularity.recorded, " 1  ordering granularity\n");

    // code still holds the 1 from the granularity dialog. At the end of input ibltyp keeps that
    // value and records it, while iords, iordn and iordg end the run, as the next test shows.
    const Dialog at_end("", [&] { ibltyp(1, code, answers); });
    EXPECT_EQ(at_end.lines(), 2 + 15);
    EXPECT_TRUE(at_end.shows("  =  19: TPABLO (fortran) (alpha,beta,gamma) blocks\n"));
    EXPECT_EQ(at_end.recorded, " 1  blocking strategy type\n");

    Text name = "old";
    blknam(4, name);
    EXPECT_EQ(name, Text());
}

TEST(OrderingMenus, AnAnswerThatIsNoNumberEndsTheRun) {
    int code = 0, scaling = 0;
    const std::tuple<std::string, std::string, std::function<void()>> cases[] = {
        {"iords", "x\n", [&] { iords(1, code, 0); }},
        {"iords", "", [&] { iords(1, code, 0); }},
        {"iordn", "", [&] { iordn(1, code, scaling, 0); }},
        {"iordg", "", [&] { iordg(1, code, 0); }},
        {"ibltyp", "x\n", [&] { ibltyp(1, code, 0); }}};
    for (const auto& [routine, keyboard, step] : cases) {
        const std::string report = fatal_report(step, keyboard);
        EXPECT_NE(report.find("2107"), std::string::npos) << report;
        EXPECT_NE(report.find(routine), std::string::npos) << report;
    }
}

TEST(OrderingMenus, ParametersOfAnOrdering) {
    // iordprm takes its level and answer unit from the session, which outlives this test. The
    // levels are saved here and put back at the end; a failed EXPECT does not leave the test
    // early, so that line is still reached.
    const iolev before = session().levels;
    ordpar order;
    const auto ask = [&](int level, int code, const std::string& keyboard) {
        session().levels.scrlev = level;
        session().levels.ansunit = answers;
        order.osym = code;
        return Dialog(keyboard, [&] { iordprm(order); });
    };
    order.ocmvar = 2;
    // Silence still sets values: ocmvar falls from 2 to 0 and opatt is 1. The 5 is not read, so
    // oncol is 0.
    EXPECT_EQ(ask(0, 10, "5\n").screen, "");
    EXPECT_EQ(std::tuple(order.opatt, order.ocmvar, order.oncol), std::tuple(1, 0, 0));
    EXPECT_EQ(ask(1, 10, "5\n").recorded, " 5  number of colors for multicoloring\n");
    EXPECT_EQ(ask(1, 103, "8\n").recorded, " 8  number of domains used for symmetric reordering\n");
    EXPECT_EQ(ask(1, 60, "0.5\n0.25\n2\n").lines(), 4);
    EXPECT_EQ(ask(1, 61, "9\n").lines(), 1);
    EXPECT_EQ(std::tuple(order.oncol, order.odomains, order.oalpha, order.obeta, order.ogamma),
              std::tuple(5, 8, 0.5, 0.25, 2.0));
    session().levels = before;
}

TEST(OrderingMenus, ParametersAndSummaryOfABlocking) {
    ordpar order;
    matrec matrix;
    matrix.mnblk = 12;
    const auto ask = [&](int level, int type, const std::string& keyboard) {
        order.blktyp = type;
        return Dialog(keyboard, [&] { iblkprm(level, order, answers); });
    };
    EXPECT_EQ(ask(0, 2, "0.5\n").screen, "");
    // Types 2, 3 and 21 fill otau, blksiz and ofiltr but record nothing. C++ leaves open which
    // call runs first; each sets its own type and field, so the order does not matter.
    EXPECT_EQ(ask(1, 2, "0.125\n").recorded + ask(1, 3, "4\n").recorded + ask(1, 21, "0.75\n").recorded, "");
    EXPECT_TRUE(ask(1, 14, "1\n2\n3\n6\n9\n").recorded.ends_with(" 9  parameter maxb for TPABLO ordering code\n"));
    EXPECT_EQ(std::tuple(order.otau, order.blksiz, order.ofiltr, order.ogamma, order.ominb, order.omaxb),
              std::tuple(0.125, 4, 0.75, 3.0, 6, 9));

    // The endings show where each value comes from: 0.125, 4 and 9 were typed into order above,
    // while 12 is mnblk of the matrix.
    for (const auto& [type, lines, last] : {std::tuple(0, 4, "no block structure\n"),
                                            {2, 6, "(tau) 0.125\n"},
                                            {3, 6, " 4\n"},
                                            {11, 10, "for TPABLO 9\n"},
                                            {19, 5, " 12\n"}}) {
        order.blktyp = type;
        // The call with unit -1 comes second, so that anything it printed would upset the line
        // count or the ending.
        const Dialog summary("", [&] { pblkprt(0, order, matrix), pblkprt(-1, order, matrix); });
        EXPECT_EQ(summary.lines(), lines) << type;
        EXPECT_TRUE(summary.screen.ends_with(last)) << summary.screen;
    }
}

}  // namespace
}  // namespace torvenix::testing
