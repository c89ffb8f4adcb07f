/*
 * Checks writing and reading of Harwell-Boeing files, both as round trips and with texts made by
 * hand. Read opens a file, lets imhb take it apart and keeps the arrays, which lie by columns, so
 * columns() transposes what dense makes of them. Parts builds a small valid file in which a test
 * can replace one piece to get a foreign or damaged one. The last tests call the general writer
 * and reader, ohbmat and ihbmat, directly, and cover the packed texts and the older dump. All
 * files lie in a temporary folder.
 */
#include "kx4/files/harwell_boeing.h"

#include <fstream>

#include "kx4/files/packed_texts.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

constexpr int unit = 7;

struct Read {
    int nrow = 0, ncol = 0, code = 0;
    Array<int> ia, ja;
    Array<double> a;

    explicit Read(const std::string& name) {
        EXPECT_TRUE(open_to_read(unit, name));
        imhb(unit, nrow, ncol, code, ia, ja, a);
        // imhb closes the unit itself, which lets the next Read open the same one.
        EXPECT_FALSE(is_open(unit));
    }
    // dense takes the arrays as rows, so its table is the transpose of the matrix in the file.
    // Both sides use ncol, which suits square matrices only.
    Dense columns() const { return transposed(dense(ncol, ncol, ia, ja, a)); }
};

TEST(HarwellBoeingFiles, AreReadBack) {
    const TemporaryFolder folder;
    Matrix m = convection_2d(12, 0.7);
    // Makes the values vary along the storage, so that one read back into a wrong place shows up.
    for (int k = 1; k <= m.ja.size(); ++k) m.a(k) *= 1 + 1e-3 * k;
    m.a(1) = -1.25e-123;  // the letter of the exponent gives way
    omcsrhb(m.n, m.ia, m.ja, m.a, "long", 11, "long");
    omcsrhb(m.n, m.ia, m.ja, m.a, "short", 12, "short");
    const Read by_rows("long"), by_columns("short");
    EXPECT_EQ(by_rows.code, 12);
    EXPECT_EQ(by_rows.a(1), m.a(1));
    EXPECT_LE(largest_difference(by_rows.columns(), dense(m)), 1e-11);
    // Code 12 declares the arrays to be columns already, so the row arrays of m go out as its
    // transpose. The short form keeps fewer digits, hence the wider tolerance.
    EXPECT_LE(largest_difference(by_columns.columns(), transposed(dense(m))), 1e-3);

    Matrix triangle = poisson_2d(5);
    getup1(triangle.n, triangle.ia, triangle.ja, triangle.a);
    // The upper triangle by rows is the same set of arrays as the lower triangle by columns, so it
    // comes back with code 111, and columns() shows the lower one.
    omcsrhb(triangle.n, triangle.ia, triangle.ja, triangle.a, "symmetric", 111, "short");
    const Read symmetric("symmetric");
    EXPECT_EQ(symmetric.code, 111);
    EXPECT_EQ(symmetric.columns(), transposed(dense(triangle)));
}

/// A file of order 2 with the columns (2, -3) and (0, 4.5) and one right-hand side, any part of which can be
/// replaced.
struct Parts {
    // The pointers 1 3 4 give column 1 the entries 1 and 2 and column 2 the entry 3; the row
    // indices are 1, 2 and 2. With one implied decimal, -30 means -3 and 45 means 4.5.
    std::string type = "RUA", rows = "2", columns = "2", entries = "3", pointers = "(3I2)", indices = "(2I1)",
                values = "(1P,2D8.1)", body = " 1 3 4\n12\n2\n  2.0D+0     -30\n      45\n";

    std::string text() const {
        const auto left = [](std::string s, size_t width) { return s.resize(width, ' '), s; };
        // Takes at most 14 characters, since a longer text would make the unsigned difference wrap
        // around.
        const auto right = [](const std::string& s) { return std::string(14 - s.size(), ' ') + s; };
        // The second line counts the lines that follow the header: 1 of pointers, 2 of indices, 2
        // of values and 1 of right-hand sides, 6 in total. They stay fixed when a test replaces
        // the body.
        return left("title", 72) + "key\n" + right("6") + right("1") + right("2") + right("2") + right("1") + "\n" +
               left(type, 14) + right(rows) + right(columns) + right(entries) + right("1") + "\n" +
               left(pointers, 16) + left(indices, 16) + left(values, 20) + "(2F4.1)\n" + left("F", 14) +
               right("1") + right("0") + "\n" + body + "  15 2.5\n";
    }
};

void write_file(const std::string& name, const std::string& text) { std::ofstream(name, std::ios::binary) << text; }

TEST(HarwellBoeingFiles, ForeignLayoutsAreUnderstood) {
    const TemporaryFolder folder;
    // The scale factor 1P divides only numbers without an exponent: -30 is read as -3.0 and then
    // as -0.3, while 2.0D+0 stays 2.
    const Dense expected = {{2, 0}, {-0.3, 0.45}};  // no point: one decimal; no exponent: ten times too large
    for (const char* values : {"(1P,2D8.1)", "( 1p 2e8.1e2 )", "(1P2G8.1)"}) {
        write_file("m", Parts{.type = "rua", .values = values}.text());
        const Read m("m");
        EXPECT_EQ(m.code, 12) << values;
        EXPECT_LE(largest_difference(m.columns(), expected), 1e-16) << values;
    }
    // Without implied decimals or a scale factor, -30 and 45 keep their face value.
    write_file("m", Parts{.type = "rsa", .values = "(2F8.0)"}.text());
    const Read symmetric("m");
    EXPECT_EQ(symmetric.code, 111);
    EXPECT_EQ(symmetric.a, (Array<double>{2, -30, 45}));
}

// Each case spoils one piece of a valid file. With entries "4" the pointers still end at 4 and so
// promise three; the pointers 1 5 4 decrease; index 3 exceeds the order 2; and in the RSA case
// column 2 has an entry in row 1, on the wrong side of the diagonal for a symmetric file.
TEST(HarwellBoeingFiles, DamagedAndOtherFilesAreRefused) {
    const TemporaryFolder folder;
    const struct {
        Parts parts;
        const char* report;
    } cases[] = {
        {{.type = "CUA"}, "matrix format not supported in m"},
        {{.type = "PUA"}, "matrix format not supported in m"},
        {{.type = "RZA"}, "matrix format not supported in m"},
        {{.type = "RUE"}, "matrix format not supported in m"},
        {{.rows = "3"}, "matrix format not supported in m"},
        {{.rows = "-2"}, "invalid matrix file format in m"},
        {{.rows = "two"}, "invalid matrix file format in m"},
        {{.pointers = "(%n%s)"}, "invalid matrix file format in m"},
        {{.pointers = "(3F2.0)"}, "invalid matrix file format in m"},
        {{.indices = "(0I1)"}, "invalid matrix file format in m"},
        {{.indices = "(2I-1)"}, "invalid matrix file format in m"},
        {{.values = "(2I8)"}, "invalid matrix file format in m"},
        {{.values = "(2D8.1"}, "invalid matrix file format in m"},
        {{.values = "(2D999999999.1)"}, "invalid matrix file format in m"},
        {{.values = ""}, "invalid matrix file format in m"},
        {{.entries = "4"}, " internal error in harwell-boeing matrix"},
        {{.body = " 1 5 4\n12\n2\n"}, "arguments missing or invalid in m"},
        {{.body = " 1 3 4\n13\n2\n"}, "large indices found in m"},
        {{.type = "RSA", .body = " 1 3 4\n12\n1\n  2.0D+0     -30\n      45\n"}, "matrix format error in m"},
        {{.body = " 1 3\n"}, "error reading m: not a number"},
        {{.body = " 1 3 4\n12\n2\n  2.0D+0     -3z\n"}, "error reading m: not a number"},
    };
    for (const auto& c : cases) {
        write_file("m", c.parts.text());
        const std::string report = fatal_report([] { Read("m"); });
        EXPECT_NE(report.find(c.report), std::string::npos) << c.parts.text() << report;
    }
}

TEST(HarwellBoeingFiles, RightHandSidesAreReadByTheGeneralReader) {
    const TemporaryFolder folder;
    const Matrix m = matrix({{2, 0, 3}, {0, 5, 0}, {0, 0, 7}});
    open_to_write(5, "m");
    int digits = 602;
    // Six values for order 3 are two vectors, the right-hand side and the starting guess that the
    // G announces. digits goes in as 602 and comes out as 2, with fields of 6 + 2 + 2 = 10 places
    // and 2 decimals.
    ohbmat(3, 3, m.a, m.ja, m.ia, Array<double>{1, 2, 3, 4, 5, 6}, "GN", "a title", "key", "RUA", digits, 3, 5);
    close_channel(5);
    EXPECT_EQ(digits, 2);
    EXPECT_NE(file_text("m").find("(80I1)          ( 4I1)          ( 8F10.2)"), std::string::npos);

    int nrhs, nrow, ncol, nnz, status;
    Text flags, title, key, type;
    Array<double> a(4), rhs;
    Array<int> ja(4), ia(4);
    const auto read = [&](int nmax, int nzmax, int job) {
        open_to_read(unit, "m");
        ihbmat(nmax, nzmax, job, unit, a, ja, ia, rhs, nrhs, flags, nrow, ncol, nnz, title, key, type, status);
        close_channel(unit);
        return status;
    };
    // The matrix has order 3 and 4 entries. Status 1 reports too little room for the order, 2 for
    // the entries and 3 for both. Job 0 asks for the sizes only and succeeds without room.
    EXPECT_EQ(read(2, 3, 3), 3);
    EXPECT_EQ(read(3, 3, 3), 2);
    EXPECT_EQ(read(2, 4, 3), 1);
    EXPECT_EQ(read(0, 0, 0), 0);
    EXPECT_EQ(nnz, 4);
    EXPECT_EQ(title, "a title");
    EXPECT_EQ(read(3, 4, 3), 0);
    EXPECT_TRUE(ia == m.ia && ja == m.ja && a == m.a);
    EXPECT_EQ(flags, "GN");
    EXPECT_EQ(rhs, (Array<double>{1, 2, 3, 4, 5, 6}));
}

// With 302 a field has 3 + 2 + 2 = 7 places: 1234.25 just fits, but its negative needs 8. Rounding
// counts too, for 999.996 becomes 1000.00 and fits, while -999.996 becomes -1000.00 and does not.
TEST(HarwellBoeingFiles, NumbersThatNoFieldHoldsAreRefused) {
    const TemporaryFolder folder;
    const struct {
        int digits;
        double value;
        bool fits;
    } cases[] = {{302, 1234.25, true},   {302, 1234567.25, false}, {302, -1234.25, false}, {302, 999.996, true},
                 {302, -999.996, false}, {802, 1.2345e100, false}, {74, 1, true},          {75, 1, false},
                 {6612, 1, true},        {7012, 1, false},         {0, -1, false},         {-1, 1, false}};
    for (const auto& c : cases) {
        const auto write = [&](double entry, double right, int job) {
            // ohbmat changes this argument, so every write needs a new copy.
            int digits = c.digits;
            open_to_write(5, "m");
            ohbmat(1, 1, Array<double>{entry}, Array<int>{1}, Array<int>{1, 2}, Array<double>{right}, "  ", "t",
                   "k", "RUA", digits, job, 5);
            close_channel(5);
        };
        // Job 1 writes the pattern alone, so even a value that fits no field must pass.
        write(c.value, 1, 1);  // no numbers at all
        for (const bool in_matrix : {true, false}) {
            const double entry = in_matrix ? c.value : 1, right = in_matrix ? 1 : c.value;
            if (!c.fits) {
                EXPECT_NE(fatal_report([&] { write(entry, right, 3); }).find("arguments missing or invalid"),
                          std::string::npos)
                    << c.digits << " " << c.value;
                // The fatal report left write before its own close, and the next round opens this
                // channel again.
                close_channel(5);
                continue;
            }
            write(entry, right, 3);
            Array<double> a(1), rhs;
            Array<int> ja(1), ia(2);
            int nrhs, nrow, ncol, nnz, status;
            Text flags, title, key, type;
            open_to_read(unit, "m");
            ihbmat(1, 1, 3, unit, a, ja, ia, rhs, nrhs, flags, nrow, ncol, nnz, title, key, type, status);
            close_channel(unit);
            EXPECT_NEAR(a(1), entry, 0.005) << c.digits;
            EXPECT_NEAR(rhs(1), right, 0.005) << c.digits;
        }
    }
}

TEST(HarwellBoeingFiles, WithoutFlagsThereAreNoGuesses) {
    const TemporaryFolder folder;
    open_to_write(5, "m");
    int digits = 102;
    // With empty flags only the right-hand side is written. The single 3 is all there is, so
    // looking for a guess would read past the array.
    ohbmat(1, 1, Array<double>{2}, Array<int>{1}, Array<int>{1, 2}, Array<double>{3}, {}, "t", "k", "RUA", digits,
           3, 5);
    close_channel(5);
    EXPECT_TRUE(file_text("m").ends_with("\n12\n1\n 2.00\n 3.00\n"));
}

TEST(PackedTexts, StayWithinTheirFields) {
    Array<int> ipar(120, 'x');
    // The view covers only the "n" of a longer text. Its field of three places is filled up with
    // blanks, not with the letters behind, and the fourth place keeps its 'x'.
    chrtoin(std::string_view("name").substr(0, 1), ipar, 0, 3);
    EXPECT_EQ(Array<int>(ipar.part(1, 4)), (Array<int>{'n', ' ', ' ', 'x'}));
    struct {
        Text text, behind;
    } fields;
    // Characters written beyond text would turn up in behind, its neighbour in the struct.
    intochr(fields.text, ipar, 0, 120);
    EXPECT_EQ(fields.behind, "");
}

TEST(HarwellBoeingFiles, TheOlderDumpTakesItsNameFromTheParameters) {
    const TemporaryFolder folder;
    const Matrix m = matrix({{2, 1}, {0, 4}});
    Array<int> ipar(420, 0);
    // The name fills places 401 to 420, the end of ipar. Its trailing blanks are dropped before
    // ".rua" is added, which gives dump.rua.
    chrtoin("dump                ", ipar, 400, 20);
    ohbdump(2, m.ia, m.ja, m.a, "a", "b", "c", ".rua", ipar);
    EXPECT_EQ(Read("dump.rua").columns(), transposed(dense(m)));
}

}  // namespace
}  // namespace torvenix
