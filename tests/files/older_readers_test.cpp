/*
 * Runs the older readers on layouts that immat3 also reads and expects the same arrays from both.
 * They are called stage by stage (imhead, IMPNT, IMMAT) or through imread, which takes its stage,
 * layout and form from ipar. That array also carries the packed file name and brings results back,
 * so a test must set its places before the call. The dialog for type and name and the set-up of a
 * run are judged by what they leave in ipar, on the channels and on the screen.
 */
#include "kx4/files/older_readers.h"

#include <sstream>

#include "kx4/files/harwell_boeing.h"
#include "kx4/files/matrix_reader.h"
#include "kx4/files/packed_names.h"
#include "tests/files/support.h"

namespace torvenix {
namespace {

using namespace testing;

/// The lines of a text as unformatted records; a number with a point is a real.
void write_unformatted(const std::string& name, const std::string& text) {
    open_to_write(5, name);
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::string bytes;
        const auto add = [&](auto value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); };
        std::istringstream words(line);
        for (std::string word; words >> word;)
            word.find('.') == word.npos ? add(std::stoi(word)) : add(std::stod(word));
        // One call for each line makes each line one record, so the line breaks in a test's text
        // decide the record structure that the reader meets.
        write_raw(5, bytes.data(), bytes.size());
    }
    close_channel(5);
}

// Holds the variables that the readers fill. in_three_stages calls the stage routines itself and
// by_keyword goes through imread; both leave ia, ja and a for expect_as_immat3.
class OlderReaders : public ::testing::Test {
protected:
    OlderReaders() {
        ipar(101) = 7;
        packed_matrix_name.set(ipar, "m");
    }
    // This body runs before the members are destroyed, so the channels are closed while the folder
    // with their files still exists.
    ~OlderReaders() override {
        for (const int unit : {2, 7, 9, 10, 11, 12, 13, 22, 47, 90}) close_channel(unit);
    }

    // The arrays are new and of the exact size because whole arrays are compared later: leftovers
    // or spare places would count as differences.
    void make_room(int entries) { ja = Array<int>(entries, 0), a = Array<double>(entries, 0.0); }
    // The sizes force the order: imhead gives n, which sizes ia, and where the header has no
    // count, as in layout 7, nnz is known only once IMPNT has the pointers. Layout 11 is dense and
    // takes n * n values. Layout 9 goes without the pointer stage, which IMPNT refuses for it.
    void in_three_stages(int code, int form) {
        open_to_read(7, "m");
        n = nnz = storage = 0;
        imhead(7, code, n, k, nnz, form, symmetric, extra, blocks, block_order);
        ia = Array<int>(n + 1, 0);
        if (code != 9) IMPNT(7, code, n, nnz, form, ia, storage, blocks, block_order);
        make_room(code == 11 ? n * n : nnz);
        IMMAT(7, code, n, nnz, form, ia, ja, a, blocks, block_order);
    }
    void by_keyword(int code, int form) {
        close_channel(7);
        // Layout 9 is requested as type 3 together with the keyword MEREL, which is set at stage
        // 1.
        ipar(177) = code == 9 ? 3 : code, ipar(96) = form;
        Text keyword;
        n = nnz = 0;
        // ipar(20) is the stage imread carries out. ia needs its room before stage 2, ja and a
        // before stage 3, since their sizes come from the stages before.
        for (ipar(20) = 0; ipar(20) <= 3; ++ipar(20)) {
            if (ipar(20) == 1 && code == 9) keyword = "MEREL";
            if (ipar(20) == 2) ia = Array<int>(n + 1, 0);
            if (ipar(20) == 3) make_room(code == 11 ? n * n : nnz);
            if (ipar(20) == 3 && code == 7) nnz = 99;  // the pointers count the entries
            imread(n, nnz, ia, ja, a, ipar, keyword, "run ");
        }
    }
    // Layout 11 yields values alone. For the coordinate layouts 5, 8 and 10, ia must hold the row
    // of each of the five entries, 1 1 1 2 3, in place of the pointers 1 4 5 6, and so ends up
    // longer than the n + 1 = 4 places it was given.
    void expect_as_immat3(const matrec& m) {
        EXPECT_EQ(a, m.mvals);
        if (m.mfilfmt == 11) return;
        EXPECT_EQ(ja, m.mcoli);
        if (m.mfilfmt != 5 && m.mfilfmt != 8 && m.mfilfmt != 10) EXPECT_EQ(ia, m.mrowp);
        else EXPECT_EQ(ia, (Array<int>{1, 1, 1, 2, 3}));
    }

    const TemporaryFolder folder;
    Array<int> ipar = Array<int>(500, 0), ia, ja;
    Array<double> a;
    int n = 0, nnz = 0, k = 0, symmetric = -1, extra = 0, blocks = 0, block_order = 0, storage = 0;
};

TEST_F(OlderReaders, AgreeWithTheCurrentOne) {
    // The matrix is upper triangular with a full diagonal and no repeats, so the same numbers suit
    // symmetric and nonsymmetric layouts, and immat3 has nothing to add or merge.
    const std::string rows = "1 4 5 6\n1 2 3 2 3\n1. -2. 3. 4. 5.\n",
                      list = "1 1 1.\n1 2 -2.\n1 3 3.\n2 2 4.\n3 3 5.\n";
    const Matrix upper = matrix({{1, -2, 3}, {0, 4, 0}, {0, 0, 5}});
    omcsrhb(3, upper.ia, upper.ja, upper.a, "rua", 11, "long");
    omcsrhb(3, upper.ia, upper.ja, upper.a, "rsa", 111, "long");
    const std::pair<int, std::string> files[] = {
        {1, file_text("rua")},
        {1, file_text("rsa")},
        {2, "3 3\n" + rows},
        {3, "3\n" + rows},
        {5, "3 3 5\n" + list},
        {7, "3\n" + rows},
        {8, "3 5\n" + list},
        {9,
         "3 5\n   1   1      100000   1   2         -2.   1   3          3.   2   2          4.\n   3   3          "
         "5.\n"},
        {10, "3\n2 0 9.\n" + list + "0 0 0.\n1 1 1.\n"},
        {11, "2\n1. -2. 3. 4.\n"},
        {12, "3 5\n1.\n-2.\n3.\n4.\n5.\n1 2 3 2 3\n1 4 5 6\n"},
    };
    for (const auto& [code, text] : files) {
        write_file("m", text);
        matrec m;
        m.mname = "m", m.mfilfmt = code;
        close_channel(7);
        immat3(7, m);
        // Form 0 is text and form 1 unformatted records; layouts 1 and 9 are tried as text only.
        // immat3 has finished with the text by now, so m can be overwritten for form 1.
        for (int form = 0; form <= (code == 1 || code == 9 ? 0 : 1); ++form) {
            SCOPED_TRACE(::testing::Message() << "layout " << code << ", form " << form);
            if (form == 1) write_unformatted("m", text);
            in_three_stages(code, form);
            expect_as_immat3(m);
            EXPECT_EQ(symmetric, m.mstfmt == 111 && code != 10);
            EXPECT_TRUE(blocks == n && block_order == 1 && storage == (code == 1 ? m.mstfmt : 0));
            if (code == 12) continue;
            by_keyword(code, form);
            expect_as_immat3(m);
            EXPECT_TRUE(ipar(2) == m.mncol && (code == 11 || ipar(4) == 5) && is_open(7) == (code != 9));
            if (code == 1) EXPECT_TRUE(ipar(14) == 3 && ipar(178) == symmetric);
        }
    }
    EXPECT_TRUE(k == 3 && ipar(6) == 3);
    in_three_stages(10, 2);  // neither form
    // n was set to 0 before the header stage, so the 0 shows that no order was taken from the
    // file.
    EXPECT_EQ(n, 0);
}

TEST_F(OlderReaders, RefuseDamagedFiles) {
    // In the layout 9 case row 1 comes after row 2. In the layout 12 case the last pointer 3 means
    // two entries where the header counts one.
    const struct {
        int code;
        const char *text, *report;
    } cases[] = {
        {7, "-1\n", "invalid in m"},
        {7, "2\n1 3 2\n", "invalid in m"},
        {7, "2\n1 2 3\n1 3\n1 1\n", "large indices found in m"},
        {5, "2 2\n1 1 4\n2 2 3\n", "must be \"order diagonals entries\""},
        {8, "2 1\n0 1 1\n", "large indices found in m"},
        {8, "2 2\n1 1 1\n", "end of input"},
        {8, "2 2 3\n1 1 4\n2 2 3\n1 2 1\n", "must be \"order entries\""},
        {9, "2 2\n   2   2          1.   1   1          1.\n", "invalid in m"},
        {12, "1 1\n1\n1\n1 3\n", "invalid in m"},
        {4, "", "Matrix format not supported"},
    };
    for (const auto& c : cases) {
        write_file("m", c.text);
        EXPECT_TRUE(holds(fatal_report([&] { in_three_stages(c.code, 0); }), c.report)) << c.text;
    }
    EXPECT_TRUE(holds(fatal_report([&] { IMPNT(7, 9, n, nnz, 0, ia, storage, 1, 1); }), "Info:  23"));
    // No file is called none, so the opening fails and leaves 4 in ipar(40). Channel 2 already has
    // its name by then: "run " without its blank, plus .out.
    packed_matrix_name.set(ipar, "none");
    ipar(103) = 2;
    fatal_report([&] { by_keyword(7, 0); });
    EXPECT_TRUE(ipar(40) == 4 && channel_name(2) == "run.out");
    EXPECT_TRUE(holds(fatal_report([&] { imopen(7, k, ipar); }), "2105"));
}

TEST_F(OlderReaders, ReadTheUnformattedSets) {
    const auto provide = [](int unit, const std::string& text) {
        write_unformatted(std::to_string(unit), text);
        open_to_read(unit, std::to_string(unit));
    };
    // Unit 11 holds the row lengths 2 and 1, which must become the pointers 1, 3, 4. The columns
    // are on unit 12 and the values on unit 13.
    provide(10, "0\n2 0 0 0 0 66\n");
    provide(11, "2\n1\n");
    provide(12, "1 2\n2\n");
    provide(13, "1. -2.\n3.\n");
    in_three_stages(36, 0);
    EXPECT_EQ(dense(n, n, ia, ja, a), (Dense{{1, -2}, {0, 3}}));
    EXPECT_TRUE(extra == 66 && symmetric == 1);

    // The diagonal blocks come first with three numbers each, half of a symmetric 2 by 2 block,
    // and the full block 4 to 7 last. In a it must stand between them, in block row 1. The offsets
    // 0 1 1 leave out the diagonal blocks; with these counted they become 1, 3, 4.
    provide(10, "0\n0 0 0 0 2 2 4 88 0\n");
    provide(22, "1. 2. 3.\n8. 9. 10.\n0 1 1\n2\n4. 5. 6. 7.\n");
    in_three_stages(38, 0);
    EXPECT_TRUE(n == 4 && blocks == 2 && block_order == 2 && extra == 88);
    EXPECT_EQ(Array<int>(ia.part(1, 3)), (Array<int>{1, 3, 4}));
    EXPECT_EQ(Array<int>(ja.part(1, 3)), (Array<int>{1, 2, 2}));
    EXPECT_EQ(a, (Array<double>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
}

TEST_F(OlderReaders, TheDialogFindsTypeAndName) {
    const auto dialog = [&] { imdlg(ipar); };
    ipar(177) = 5, ipar(22) = 1;
    // With ipar(21) still 0 the offered answers must stay unused: nothing is asked and the name
    // remains m.
    EXPECT_EQ(screen_of(dialog, "7\nother\n"), "");
    EXPECT_TRUE(ipar(178) == 1 && packed_matrix_name.get(ipar) == "m");
    ipar(21) = 1;
    EXPECT_TRUE(screen_of(dialog, "7\nother\n").ends_with("problem format\n  Input CSRN matrix name\n"));
    EXPECT_TRUE(ipar(178) == 0 && packed_matrix_name.get(ipar) == "other");
    for (const char* type : {"0\n", "4\n", "9\n", "12\n"})
        EXPECT_TRUE(holds(fatal_report(dialog, type), "Info:  23"));

    ipar(24) = 1, ipar(25) = 2;
    fatal_report(dialog, "1\ntyped\n");
    EXPECT_EQ(ipar(40), 14);
    write_file("torvmatr.df", "first\nsecond              remark\n");
    EXPECT_TRUE(screen_of(dialog, "1\ntyped\n").ends_with("problem format\n"));
    EXPECT_TRUE(ipar(25) == 3 && packed_matrix_name.get(ipar) == "second");
    fatal_report(dialog, "1\ntyped\n");
    EXPECT_EQ(ipar(40), 15);
}

TEST_F(OlderReaders, ARunIsSetUp) {
    Array<double> rpar(40, 0.0);
    const auto set_up = [&](int mode) { return ipar(21) = mode, screen_of([&] { runset(ipar, rpar); }); };
    packed_setup_name.set(ipar, "setup");
    write_file("a", "");
    write_file("setup", "8\na\n1\nb\n0\nreport\n0.5\n3\n4\n");
    EXPECT_EQ(set_up(20), " error opening file b\n");
    EXPECT_TRUE(ipar(177) == 8 && ipar(96) == 1 && ipar(103) == 0);
    write_file("b", "");
    // Both values must be replaced during the set-up: 7 comes back as 2 and 15 as 14.
    ipar(114) = 7, ipar(118) = 15;
    EXPECT_EQ(set_up(20), "");
    EXPECT_TRUE(ipar(100) == 9 && channel_name(9) == "b" && channel_name(2) == "report" && ipar(104) == 2);
    EXPECT_TRUE(rpar(12) == 0.5 && ipar(260) == 3 && ipar(261) == 4 && ipar(114) == 2 && ipar(115) == 0 &&
                ipar(118) == 14);
    // The second file now has the same name as the first, so it must share unit 7 instead of
    // getting unit 9.
    write_file("setup", "8\na\n1\na\n0\nreport\n0.5\n3\n4\n");
    set_up(20);
    EXPECT_EQ(ipar(100), 7);

    // Mode 30 must pick up data.sro on channel 7 and build the output name from its stem, giving
    // data.log.
    write_file("data.sro", "");
    set_up(30);
    EXPECT_TRUE(ipar(177) == 6 && channel_name(7) == "data.sro" && packed_output_name.get(ipar) == "data.log");
    set_up(40);
    EXPECT_TRUE(ipar(177) == 1 && ipar(104) == 0 && rpar(38) == 0.1);
}

}  // namespace
}  // namespace torvenix
