/*
 * Checks that immat3 turns many text layouts into small known matrices, and that it stops with a
 * fitting report on damaged input. A test writes a text to a file, read passes it to immat3 with a
 * layout number, and the result is expanded to dense form or compared array by array. Writing and
 * reading back, and the piecewise reader imcsrls, are covered too. The temporary folder has to
 * come first in a test, since files are created by plain names.
 */
#include "kx4/files/matrix_reader.h"

#include "kx4/files/matrix_writer.h"
#include "kx4/platform/channels.h"
#include "tests/files/support.h"

namespace torvenix {
namespace {

using namespace testing;

constexpr int unit = 7;

matrec read(int layout, const std::string& text) {
    write_file("m", text);
    matrec m;
    m.mfilfmt = layout;
    m.mname = "m";
    // Closing first keeps a channel left open by an earlier read, completed or stopped by a
    // report, from carrying over into this one.
    close_channel(unit);
    immat3(unit, m);
    return m;
}

const Dense symmetric = {{2, 0, 3}, {0, 5, 0}, {3, 0, 7}};
const Dense nonsymmetric = {{1, 0, 2}, {0, 3, 0}, {4, 0, 5}};

TEST(MatrixFiles, EveryLayoutGivesTheMatrix) {
    const TemporaryFolder folder;
    // In layout 9 the fields have fixed columns and a number without a point has five implied
    // decimals, so 200000 is 2. In layout 10 a line with a single zero index is skipped (1 0 9 and
    // 0 4 9), while 0 0 0 ends the list and the 2 3 9 after it is ignored. As in Fortran input,
    // 2*4 stands for 4 4 and 3.0D0 for 3.
    const struct {
        int layout, storage;
        const char* text;
    } cases[] = {
        {2, 111, "3 3\n1 3 4 5\n1 3 2 3\n2 3 5 7\n"},
        {3, 111, "3\n1 3 4 5\n1 3 2 3\n2 3 5 7\n"},
        {5, 111, "3 3 4\n3 3 7\n2 2 5\n1 3 3\n1 1 2\n"},
        {5, 111, "3 3 4\n3 3 7\n2 2 5\n3 1 3\n1 1 2\n"},
        {5, 111, "\n3\n\n3,4 remark\n3 3 7\n2 2 5\n1 3 3\n1 1 2\n"},
        {5, 111, "3 2*4 remark\n3 3 7\n2 2 5\n1 3 3\n1 1 2\n"},
        {7, 11, "3 remark\n1 3,\n4 6\n1 3 2 1 3\n1 2 3.0D0 4 5\n"},
        {8, 11, "3 5\n3 1 4 remark\n1 1 1\n3 3 5\n1 3 2\n2 2 3\n"},
        {8, 11, "3 5 9\n3 1 4\n1 1 1\n3 3 5\n1 3 2\n2 2 3\n"},
        {9, 111, "3 4\n   1   1      200000   1   3         3.0   2   2         5.0   3   3         7.0\n"},
        {10, 111, "3\n3 3 7\n1 0 9\n2 2 5\n0 4 9\n1 3 3\n1 1 2\n0 0 0\n2 3 9\n"},
        {10, 111, "3\n3 3 7\n2 2 5\n1 3 3\n1 1 2\n"},
        {11, 1, "3\n1 0 2\n0 3 0\n4 0 5\n"},
        {12, 11, "3 5\n1\n2\n3\n4\n5\n1 3 2 1 3\n1 3 4 6\n"},
        {101, 11, "a matrix\n3 5\nentries\n1 1\n2 3\n3 2\n4 1\n5 3\nrows\n1\n3\n4\n6\n"},
        {102, 11, "3 999\n1 3 4 6\n1 3 2 1 3\n1 2 3 4 5\n"},
        {103, 111, "3 4\n1 3 4 5\n1 3 2 3\n2 3 5 7\n"},
        {113, 111, "3 4\n1 3 2 3\n2 3 5 7\n1 3 4 5\n"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(::testing::Message() << "layout " << c.layout << "\n" << c.text);
        const matrec m = read(c.layout, c.text);
        EXPECT_EQ(m.mstfmt, c.storage);
        EXPECT_EQ(m.mnrow, 3);
        EXPECT_EQ(full(m), c.storage == 111 ? symmetric : nonsymmetric);
        // Dense storage counts 3 * 3 = 9 places, zeros included. The symmetric matrix keeps the
        // four entries of its upper triangle, so its symmetrized count is 2 * 4 - 3 = 5.
        EXPECT_EQ(m.mnnz, c.storage == 1 ? 9 : c.storage == 11 ? 5 : 4);
        EXPECT_EQ(m.mvals.size(), m.mnnz);
        if (c.storage == 111) EXPECT_EQ(m.mnnzs, 5);
        if (c.storage == 11) EXPECT_TRUE(m.mnnzl == 1 && m.mnnzu == 1);
    }
}

TEST(MatrixFiles, DiagonalsAreCompletedAndRepeatsAddedUp) {
    const TemporaryFolder folder;
    const Dense one_coupling = {{0, 0, 3}, {0, 0, 0}, {3, 0, 0}};
    // Both lines name position (1,3), so 1 + 2 = 3 is stored once. The three absent diagonal
    // entries are added as zeros: row 1 then has two entries and rows 2 and 3 one each, which
    // gives the pointers 1, 3, 4, 5.
    const matrec lone = read(5, "3 0 2\n1 3 1\n1 3 2\n");
    EXPECT_EQ(full(lone), one_coupling);
    EXPECT_EQ(lone.mrowp, (Array<int>{1, 3, 4, 5}));

    // The missing diagonal entries enter the count, 2 + 3 - 1 = 4, but not the values, which stay
    // at the two that were read.
    const matrec counted = read(2, "3 1\n1 3 3 3\n1 3\n2 3\n");  // one diagonal entry of three
    EXPECT_EQ(counted.mvals.size(), 2);
    EXPECT_EQ(counted.mnnz, 4);

    // Row 1 names column 1 at its first and third place, so the two ones merge into a single 2.
    EXPECT_EQ(read(7, "2\n1 4 5\n1 2 1 2\n1 1 1 1\n").mvals, (Array<double>{2, 1, 1}));
}

TEST(MatrixFiles, AnEntryOfASymmetricMatrixMayStandOnEitherSide) {
    const TemporaryFolder folder;
    const Matrix upper = matrix({{1, 2, 3}, {0, 4, 5}, {0, 0, 6}});
    // The first text holds the lower triangle by rows. The second mixes the sides: 2 1 2 lies
    // below the diagonal, 1 3 3 above it. Either way the entries must end up in the upper triangle
    // with ascending columns.
    for (const auto& [layout, text] : {std::pair{3, "3\n1 2 4 7\n1 1 2 1 2 3\n1 2 4 3 5 6\n"},
                                       {5, "3 3 6\n1 1 1\n2 1 2\n1 3 3\n2 2 4\n3 2 5\n3 3 6\n"}}) {
        const matrec m = read(layout, text);
        EXPECT_TRUE(m.mstfmt == 111 && m.mrowp == upper.ia && m.mcoli == upper.ja && m.mvals == upper.a) << layout;
    }
}

TEST(MatrixFiles, AsManyEntriesAsRowsAreNoMistake) {
    const TemporaryFolder folder;
    // A header 2 2 could also begin "order diagonals entries" of layout 5. A third number does no
    // harm if it is again 2, is not whole, or belongs to a header split over two lines; 2 2 4 on
    // one line is refused in DamagedFilesAreRefused.
    for (const std::string counts : {"2 2", "2 2 2", "2 2 4.5", "2\n2 4"})
        EXPECT_EQ(full(read(8, counts + "\n2 2 3\n1 1 4\n")), (Dense{{4, 0}, {0, 3}})) << counts;
}

TEST(MatrixFiles, ABadLineThatEndsAListIsTold) {
    const TemporaryFolder folder;
    const auto screen = [](const std::string& end) { return screen_of([&] { read(10, "2\n1 1 5\n" + end); }); };
    // The end of the input and a line starting with 0 0 end the list silently. An entry that can't
    // be read in full ends it too, but with a message that tells how many entries came before.
    for (const char* end : {"", "0 0 0\n", "0 0\nremark\n"}) EXPECT_EQ(screen(end), "");
    for (const char* end : {"2 2 x\n1 2 3\n", "2 2"}) EXPECT_TRUE(holds(screen(end), "in m after 1 entries"));
}

TEST(MatrixFiles, TheLayoutWithoutAHeaderHasOneSize) {
    const TemporaryFolder folder;
    // k runs down the columns: 217691 = 17 * 12460 + 5871, so columns 1 to 17 are full and column
    // 18 stops at row 5871, well past its diagonal. The first entry of row n has k = n - 1, the
    // value tested last.
    constexpr int n = 12460, entries = 217691;
    std::string text;
    for (int k = 0; k < entries; ++k)
        text += std::to_string(k % n + 1) + " " + std::to_string(k / n + 1) + " " + std::to_string(k) + "\n";
    const matrec m = read(114, text);
    EXPECT_EQ(m.mncol, n);
    EXPECT_EQ(m.mnnz, entries + n - 18);  // columns 1 to 18 hold their diagonal entries
    EXPECT_EQ(m.mvals(m.mrowp(n)), n - 1);
}

TEST(MatrixFiles, WrittenCoordinatesAreReadBack) {
    const TemporaryFolder folder;
    const Matrix m = convection_2d(8, 0.75);
    omcsrco1(m.n, m.ia, m.ja, m.a, "c", ".matlab", 11, "long");
    // The written file has no header, so the order and the number of entries are put in front, as
    // layout 8 needs them.
    const std::string counts = std::to_string(m.n) + " " + std::to_string(m.ja.size()) + "\n";
    EXPECT_EQ(full(read(8, counts + file_text("c.matlab"))), dense(m));
}

TEST(MatrixFiles, DamagedFilesAreRefused) {
    const TemporaryFolder folder;
    // Several cases contradict themselves: in layout 12 the last pointer 6 means five entries
    // where the header says 4, and in layout 101 order 3 needs four pointers but three are there.
    // Order 50000 in layout 11 would take 2.5e9 places, more than a 32-bit int can count.
    const struct {
        int layout;
        const char *text, *report;
    } cases[] = {
        {4, "", "invalid matrix file format"},
        {3, "", "error reading m: end of input"},
        {7, "3\n1 3 4 6\n1 3 2 1 3\n1 2 3 4\n", "error reading m: end of input"},
        {7, "3\n1 3 4 6\n1 3 2 1 x\n1 2 3 4 5\n", "error reading m: not a number"},
        {7, "-3\n1\n", "arguments missing or invalid in m"},
        {7, "3\n1 4 3 6\n1 3 2 1 3\n1 2 3 4 5\n", "arguments missing or invalid in m"},
        {7, "3\n1 3 4 -6\n\n\n", "arguments missing or invalid in m"},
        {7, "3\n1 3 4 6\n1 3 2 1 4\n1 2 3 4 5\n", "large indices found in m"},
        {7, "3\n1 3 4 6\n1 3 2 0 3\n1 2 3 4 5\n", "large indices found in m"},
        {3, "2\n1 3 5\n1 2 1 2\n2 3 3 7\n", "matrix format error in m"},  // both triangles
        {12, "3 4\n1\n2\n3\n4\n1 3 2 1\n1 3 4 6\n", "arguments missing or invalid in m"},
        {113, "3 4\n1 3 2 3\n2 3 5 7\n1 3 4 2000000000\n", "arguments missing or invalid in m"},
        {5, "3 3 2\n1 3 3\n3 1 3\n", "matrix format error in m"},
        {5, "3 3 2\n1 3 3\n", "error reading m: end of input"},
        {5, "3 5\n3 1 4\n1 1 1\n3 3 5\n1 3 2\n2 2 3\n", "must be \"order diagonals entries\""},
        {5, "\n 2,\t2 remark\r\n1 1 4\n2 2 3\n", "must be \"order diagonals entries\""},
        {8, "3 2\n1 4 3\n1 1 1\n", "large indices found in m"},
        {8, "2 2 4\n1 1 4\n2 2 3\n1 2 1\n2 1 2\n", "must be \"order entries\""},
        {8, "\n 2,2,\t3 remark\r\n1 1 4\n2 2 3\n1 2 1\n", "must be \"order entries\""},
        {9, "3 4\n   1   1      200000   1   3         3.0\n", "large indices found in m"},
        {9, "3 5\n   1   1      200000   1   3         3.x\n", "error reading m: not a number"},
        {10, "3\n3 4 7\n0 0 0\n", "large indices found in m"},
        {11, "50000\n1\n", "allocated space is not sufficient"},
        {101, "3 5\n1 1\n2 3\n3 2\n4 1\n5 3\n1\n3\n4\n", "error reading m: end of input"},
        {101, "no counts at all\n", "error reading m: end of input"},
        {114, "12460 217691\n1 1 1\n", "large indices found in m"},
    };
    for (const auto& c : cases) {
        const std::string report = fatal_report([&] { read(c.layout, c.text); });
        EXPECT_NE(report.find(c.report), std::string::npos) << "layout " << c.layout << "\n" << c.text << report;
    }
}

TEST(MatrixFiles, PartsOfCompressedRowsAreReadOneByOne) {
    const TemporaryFolder folder;
    write_file("p", "2\n1 2 4\n1 1 2\n5 6 7\n1\n1 1\n\n\n9\n");
    open_to_read(unit, "p");
    int n = 0, next = 0;
    Array<int> ia(3), ja(3);
    Array<double> a(3);
    // The calls share one open channel, so their order is fixed: 0 reads the order, 1 the
    // pointers, 2 the columns and values, whose number follows from the last pointer, 4 - 1 = 3.
    imcsrls(unit, n, {}, {}, {}, 0);
    imcsrls(unit, n, ia, {}, {}, 1);
    imcsrls(unit, n, ia, ja, a, 2);
    EXPECT_EQ(n, 2);
    EXPECT_EQ(ja, (Array<int>{1, 1, 2}));
    EXPECT_EQ(a, (Array<double>{5, 6, 7}));

    imcsrls(unit, n, {}, {}, {}, 0);
    imcsrls(unit, n, ia, {}, {}, 1);
    imcsrls(unit, n, ia, ja, a, 2);  // no entries, but their two lines
    read_line(unit, next);
    EXPECT_EQ(next, 9);
    close_channel(unit);
}

}  // namespace
}  // namespace torvenix
