/*
 * Checks that matrices written as coordinates, formatted rows or unformatted rows come back
 * unchanged, and that the formatted text keeps its exact columns. The helper written runs a writer
 * on the channel and returns the file's text, while Read opens the same file and runs the matching
 * reader. Both use file m and one unit, and close the channel again, so they can follow each other
 * freely. Bad input is judged by the error number and by an order of 0.
 */
#include "kx4/files/plain_files.h"

#include "tests/files/support.h"

namespace torvenix {
namespace {

using namespace testing;

constexpr int unit = 5;
// Each value fits into five significant digits and two decimals, so the short formats 5 and 102
// lose nothing on the way. Rows 2 and 4 are empty.
const Matrix small = matrix({{-1.5, 0, -0.25, 0}, {0, 0, 0, 0}, {-12345, 0, -4, 0}, {0, 0, 0, 0}});

std::string written(const std::function<void()>& write) {
    open_to_write(unit, "m");
    screen_of(write);
    close_channel(unit);
    return file_text("m");
}

// The numbers start at -1, so a 0 seen later was set by the reader. nmax and nzmax are both the
// sizes of the arrays and the limits the reader is told.
struct Read {
    Matrix m;
    int nnz = -1, ierr = -1;

    Read(char layout, int nmax, int nzmax) : m{-1, Array<int>(nmax + 1), Array<int>(nzmax), Array<double>(nzmax)} {
        open_to_read(unit, "m");
        // The argument orders differ: rdcoo takes ia, ja, a, but the row readers take a, ja, ia.
        if (layout == 'c') rdcoo(nmax, nzmax, m.n, nnz, m.ia, m.ja, m.a, unit, ierr);
        else (layout == 't' ? rdcsrf : rdcsru)(nmax, nzmax, m.n, nnz, m.a, m.ja, m.ia, unit, ierr);
        close_channel(unit);
    }
};

TEST(PlainFiles, AreReadAsTheyWereWritten) {
    const TemporaryFolder folder;
    Matrix large{100000, Array<int>(100001, 1), {100000}, {-1}};  // indices of six digits
    large.ia(100001) = 2;
    for (const Matrix& m : {small, large})
        for (auto [layout, vfmt] : {std::pair{'c', 0}, {'t', 16}, {'t', 5}, {'t', 102}, {'u', 0}}) {
            // wrcsrf can change its format argument (1204 comes back as 4 in KeepTheirColumns), so
            // it gets a copy and the message shows the format asked for.
            int ierr = 0, format = vfmt;
            const char kind = layout;
            written([&] {
                if (kind == 'c') dmpcoo(m.n, 1, m.n, 0, m.a, m.ja, m.ia, unit);
                if (kind == 't') wrcsrf(m.n, m.a, m.ja, m.ia, format, unit, ierr);
                if (kind == 'u') ierr = wrcsru(m.n, m.a, m.ja, m.ia, unit);
            });
            const Read back(layout, m.n, m.ja.size());
            EXPECT_TRUE(ierr == 0 && back.ierr == 0 && back.m.n == m.n && back.nnz == m.ja.size())
                << layout << vfmt;
            EXPECT_TRUE(back.m.ia == m.ia && back.m.ja == m.ja && back.m.a == m.a) << layout << vfmt;
        }
}

// In fixed form all digits before the point are there, up to the largest number.
TEST(PlainFiles, HugeNumbersInFixedFormKeepTheirDigits) {
    const TemporaryFolder folder;
    // All six values lie beyond 2^53 and are therefore whole numbers, so the digits before the
    // point restore them exactly, however few decimals follow.
    const Matrix m = matrix({{1e25 / 3, 1e59 / 7, -1e60 / 7}, {1e70 / 7, -1e150 / 7, 1.7976931348623157e308}});
    for (const int vfmt : {100, 102, 1204, 317}) {
        int format = vfmt, ierr;
        written([&] { wrcsrf(2, m.a, m.ja, m.ia, format, unit, ierr); });
        EXPECT_EQ(Read('t', 2, 6).m.a, m.a) << vfmt;
    }
}

TEST(PlainFiles, KeepTheirColumns) {
    const TemporaryFolder folder;
    int ierr, vfmt = 16;
    const auto text = [&](const Matrix& m) {
        return written([&] { wrcsrf(m.n, m.a, m.ja, m.ia, vfmt, unit, ierr); });
    };
    EXPECT_EQ(text(small),
              " 4\n 1 3 3 5 5\n 1 3 1 3\n -.1500000000000000D+01 -.2500000000000000D+00 -.1234500000000000D+05\n"
              " -.4000000000000000D+01\n");
    vfmt = 1204;
    EXPECT_TRUE(
        holds(text(small), "\n            -1.5000            -0.2500        -12345.0000            -4.0000\n"));
    EXPECT_EQ(vfmt, 4);
    // A matrix without entries still gets its column line and its value line, both empty.
    EXPECT_EQ(text(matrix({{0}})), " 1\n 1 1\n\n\n");

    // The diagonal 7, 8 comes first in the values, place 3 is unused, and pointer 4 leads to the
    // entry 9 in row 1, column 2. With 11 the column is written before the row, hence 2 1. Row 2
    // with its 8 is outside the range 1 to 1.
    const Array<int> modified = {4, 5, 5, 2};  // pointers, then columns
    EXPECT_EQ(written([&] {
                  dmpcoo(2, 1, 1, 11, Array<double>{7, 8, 0, 9}, modified, modified, unit);
              }),
              " 2\n     1     1  0.70000000000000E+01\n     2     1  0.90000000000000E+01\n");

    // The channel is closed here, so wrcsrf must fall back to the screen and report 1.
    EXPECT_TRUE(holds(screen_of([&] { wrcsrf(4, small.a, small.ja, small.ia, vfmt, unit, ierr); }),
                      "entries: 4 4 2 40\n Error, Can't write data to sepcified unit 5\n"
                      " Write the matrix into standard output instead!\n 4\n 1 3 3 5 5\n"));
    EXPECT_EQ(ierr, 1);
    EXPECT_EQ(wrcsru(4, small.a, small.ja, small.ia, unit), 1);
}

TEST(PlainFiles, TellWhatIsWrong) {
    const TemporaryFolder folder;
    // Read allows order 3 and two entries. Thus order 4 gives 3, and pointers 1 4, meaning three
    // entries, give 4, as does having no entries. Error 5 covers an index outside the matrix and a
    // row that comes after a higher one.
    const struct {
        char layout;
        const char* text;
        int ierr;
    } cases[] = {
        {'c', "2\n1 x 1\n", 1},
        {'c', "", 2},
        {'c', "2\n1 1 1\n2 2", 2},
        {'c', "4\n", 3},
        {'c', "2\n", 4},
        {'c', "2\n3 1 1\n", 5},
        {'c', "2\n1 0 1\n", 5},
        {'c', "2\n2 1 1\n1 1 1\n", 5},
        {'t', "2\n1 4 3\n1 2\n1 1\n", 1},
        {'t', "1\n2 3\n1 1\n1 1\n", 1},
        {'t', "1\n1 2\n1\n", 2},
        {'t', "0\n", 3},
        {'t', "1\n1 1\n", 4},
        {'t', "1\n1 4\n", 4},
        {'u', "", 2},
    };
    for (const auto& c : cases) {
        write_file("m", c.text);
        const Read read(c.layout, 3, 2);
        EXPECT_TRUE(read.ierr == c.ierr && read.m.n == 0) << c.text << read.ierr;
    }
    write_file("m", "3\n1 1 1\n1 2 1\n2 2 1\n3 3 1\n");
    // The reader goes on counting past its room for two entries, so nnz tells the caller that four
    // are needed.
    const Read too_many('c', 3, 2);
    EXPECT_TRUE(too_many.ierr == 4 && too_many.nnz == 4);
}

}  // namespace
}  // namespace torvenix
