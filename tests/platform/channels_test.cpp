/*
 * Checks reading and writing through numbered channels: free-format lines, fixed-width fields, raw
 * and direct records, and the answers to errors. Channel 0 is the console, which ScriptedConsole
 * feeds and records. The file tests share channel 20, so a test that opens it closes it again
 * before it ends.
 */
#include "kx4/platform/channels.h"

#include <cmath>
#include <limits>

#include "kx4/platform/process.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::fatal_report;
using testing::file_text;
using testing::TemporaryFolder;

constexpr int unit = 20;

// The text goes out without the leading blank that write_line adds, so a test can lay down the
// exact contents of a file.
void write_file(const char* name, std::string_view text) {
    open_to_write(unit, name);
    Record(unit).as_it_stands(text);
    close_channel(unit);
}

TEST(Records, FreeFormat) {
    ScriptedConsole console;
    write_line(0, "seconds:", 0.25, "of", 7);
    // A line starts with one blank and a number is set off by another, but text right after text
    // gets none: the result is "  indented text".
    write_line(0, " indented", " text");
    write_line(0, Array<int>{1, 2}, 1e-300);
    write_column(0, Array<double>{0.5, -3});
    write_line(0);
    // Text is not taken for a format, so percent signs and backslashes come out as they are.
    write_line(0, "100% %s \\0");
    write_text(0, std::string_view());
    EXPECT_EQ(console.transcript(),
              " seconds: 0.25 of 7\n  indented text\n 1 2 1e-300\n 0.5\n -3\n\n 100% %s \\0\n\n");
}

TEST(Records, GoNowhereWithoutAnOpenChannel) {
    const TemporaryFolder folder;
    ScriptedConsole console;
    write_line(-1, "silent");
    write_line(77, "not open");
    EXPECT_FALSE(open_to_write(unit, "no/such/folder"));
    EXPECT_FALSE(open_to_write(unit, "   "));
    EXPECT_FALSE(open_to_write(0, "zero"));
    EXPECT_FALSE(open_to_read(unit, "missing"));
    EXPECT_EQ(console.transcript(), "");
}

TEST(Records, SurviveTheEndOfTheProcess) {
    const TemporaryFolder folder;
    // Trailing blanks are not part of the name: the file is called "report".
    open_to_write(unit, "report  ");
    write_line(unit, "last words");
    fatal_report([] { end_process(); });
    // The file is read before close_channel, so the line has to be there once the process has
    // ended.
    EXPECT_EQ(file_text("report"), " last words\n");
    EXPECT_TRUE(close_channel(unit));
}

TEST(Records, TellWhenTheyCouldNotBeStored) {
    ScriptedConsole console;
    // On Linux /dev/full can be opened but refuses what is written, and the loss is reported at
    // close_channel. Where it can't be opened, the test is skipped.
    if (!open_to_write(unit, "/dev/full")) GTEST_SKIP();
    write_line(unit, "lost");
    EXPECT_FALSE(close_channel(unit));
    EXPECT_EQ(console.transcript(), " error writing file /dev/full\n");
}

TEST(Fields, AreAlignedAndRounded) {
    // A value too wide for its field is written in full, as -1234567 in width 6, and the zero
    // before the point goes when room is short, as in "-.50". Rounding may carry into the
    // exponent: -0.99996 to four digits is 1.0000, hence "-.1000D+01". A three-digit exponent
    // turns D into E, and packed_exponent drops the letter. With general, 12345 lies halfway
    // between two four-digit values and goes to the even one, 0.1234E+05.
    const struct {
        Field field;
        const char* text;
    } cases[] = {
        {fixed(42, 7), "     42"},
        {fixed(-1234567, 6), "-1234567"},
        {fixed(3.14159, 8, 3), "   3.142"},
        {fixed(-0.5, 4, 2), "-.50"},
        {fixed(2.6, 5, 0), "   3."},
        {exponent(123.456789, 20, 10), "    0.1234567890D+03"},
        {exponent(0, 20, 10), "    0.0000000000D+00"},
        {exponent(-0.99996, 10, 4), "-.1000D+01"},
        {exponent(1e-120, 16, 4), "     0.1000E-119"},
        {packed_exponent(1e-120, 10, 4), "0.1000-119"},
        {packed_exponent(-1e120, 10, 4), "-.1000+121"},
        {exponent(1e-5, 10, 4), "0.1000D-04"},
        {scientific(12345, 14, 4), "    1.2345E+04"},
        {scientific(-1e200, 9, 2), "-1.00E+200"},
        {general(1.5, 10, 4), " 1.500    "},
        {general(-0.1, 10, 4), "-.1000    "},
        {general(0.09999, 10, 3), " 0.100    "},
        {general(12345, 10, 4), "0.1234E+05"},
        {general(-12345, 10, 4), "-.1234E+05"},
        {exponent(std::nan(""), 6, 3), "   nan"},
        {fixed(1e300, 26, 2), "  0.10000000000000001E+301"},
    };
    for (const auto& c : cases) EXPECT_EQ(std::string(c.field), c.text);
}

TEST(Fields, AreReadFromFixedColumns) {
    EXPECT_EQ(integer_field("  12 "), 12);
    EXPECT_EQ(integer_field("    "), 0);
    EXPECT_EQ(integer_field("+7"), 7);
    EXPECT_EQ(integer_field("1.5"), std::nullopt);
    EXPECT_EQ(integer_field("99999999999"), std::nullopt);

    // Without a point the last digits, as many as decimals says, are the fraction: "12345" with 3
    // gives 12.345. A written point overrules decimals. The exponent may lack its letter or
    // contain a blank. Too small a value becomes 0, too large a one is refused.
    const struct {
        const char* text;
        int decimals;
        std::optional<double> value;
    } cases[] = {
        {" 0.5000D+01", 4, 5.0}, {"-.1234-105", 0, -0.1234e-105},
        {"12345", 3, 12.345},    {"12345E1", 3, 123.45},
        {"   ", 3, 0.0},         {"1.5D 02", 0, 150.0},
        {"+2.", 0, 2.0},         {"1e-999", 0, 0.0},
        {"1e999", 0, {}},        {"1.5x", 0, {}},
        {"1.5D", 0, {}},         {"1,5", 0, {}},
    };
    for (const auto& c : cases) EXPECT_EQ(real_field(c.text, c.decimals), c.value) << c.text;
    // This exponent is the least int, so the three implied decimals would carry it out of range.
    EXPECT_EQ(real_field("1D-2147483648", 3), std::nullopt);
    EXPECT_EQ(real_field(std::string(2000, '1') + "D0"), std::nullopt);
}

TEST(Items, AreSeparatedByBlanksCommasAndLineEnds) {
    const TemporaryFolder folder;
    write_file("data", "1, 2.5D-1 three rest of the line\n\n\n 4\n,5,, +6\n3*0.5 7\n2* 8\n9");
    open_to_read(unit, "data");
    int i = 0, j = 0, k = -1, l = 0;
    double x = 0;
    std::string word;
    read_line(unit, i, x, word);
    EXPECT_EQ(i, 1);
    EXPECT_EQ(x, 0.25);
    EXPECT_EQ(word, "three");
    // Blank lines are skipped, the comma after the line end still belongs to the 4, and the empty
    // place between two commas leaves k at -1.
    read_line(unit, i, j, k, l);  // over two lines
    EXPECT_EQ((Array<int>{i, j, k, l}), (Array<int>{4, 5, -1, 6}));
    Array<double> run(3);
    read_line(unit, reals(run), i);
    EXPECT_EQ(run, Array<double>(3, 0.5));
    EXPECT_EQ(i, 7);
    // "2*" stands for two empty places, so i and j keep 7 and 5.
    read_line(unit, i, j, k);
    EXPECT_EQ((Array<int>{i, j, k}), (Array<int>{7, 5, 8}));
    read_line(unit, i);
    EXPECT_EQ(i, 9);
    EXPECT_EQ(try_read_line(unit, i).kind, ReadStatus::at_end);
    EXPECT_EQ(i, 9);
    close_channel(unit);
}

TEST(Items, OfTheWrongKindLeaveTheirLineAndGoOn) {
    ScriptedConsole console("abc 1\n2\n3.0\n");
    int i = 7;
    // The failed read gives up its whole line, so the next one gets the 2 and not the 1 after
    // "abc".
    EXPECT_EQ(try_read_line(0, i).kind, ReadStatus::not_a_number);
    EXPECT_EQ(i, 7);
    read_line(0, i);
    EXPECT_EQ(i, 2);
    EXPECT_NE(fatal_report([&] { read_line(0, i); }), "");  // nothing left on that console
}

TEST(Items, ReadBackToTheSameBitsAcrossBuffers) {
    const TemporaryFolder folder;
    constexpr int n = 50000;
    Array<double> written(n);
    for (int i = 1; i <= n; ++i) written(i) = std::sin(i) * std::pow(10.0, i % 600 - 300);
    written(1) = std::numeric_limits<double>::infinity();
    written(2) = std::numeric_limits<double>::denorm_min();
    written(3) = -0.0;
    open_to_write(unit, "long");
    write_line(unit, written);
    write_line(unit, "next");
    rewind_channel(unit);
    Array<double> read(n);
    read_line(unit, reals(read));
    // Bits are compared because == would take -0.0 for 0.0.
    EXPECT_EQ(std::memcmp(written.data(), read.data(), n * sizeof(double)), 0);
    std::string line;
    EXPECT_TRUE(read_text(unit, line));
    EXPECT_EQ(line, " next");
    EXPECT_FALSE(read_text(unit, line));
    close_channel(unit);
}

TEST(RawRecords, AreReadInTheirLengths) {
    const TemporaryFolder folder;
    constexpr int n = 100000;
    Array<double> values(n);
    for (int i = 1; i <= n; ++i) values(i) = i;
    open_to_write(unit, "raw");
    write_raw(unit, ints(Array<int>{1, 2, 3}));
    write_raw(unit, reals(values));
    write_raw(unit, ints(Array<int>{4}));
    close_channel(unit);

    open_to_read(unit, "raw");
    Array<int> head(2), tail(2);
    // Asking for fewer values than the record holds skips the rest, so the next call starts at the
    // next record.
    EXPECT_TRUE(read_raw(unit, ints(head)));
    EXPECT_EQ(head, (Array<int>{1, 2}));
    Array<double> read(n - 1);
    EXPECT_TRUE(read_raw(unit, reals(read)));
    EXPECT_EQ(read(n - 1), n - 1);
    EXPECT_FALSE(read_raw(unit, ints(tail)));  // the record has one value
    EXPECT_FALSE(read_raw(unit, ints(head)));
    close_channel(unit);
}

TEST(RawRecords, MayComeInPieces) {
    const TemporaryFolder folder;
    // A negative length in front says that another piece follows, a negative one behind that a
    // piece came before. So {11}, {12, 13} and {14} form one record; the 14 is not asked for and
    // must be skipped to reach the record with 15.
    const Array<int> pieces{-4, 11, 4, -8, 12, 13, -8, 4, 14, -4, 4, 15, 4};  // lengths around each piece
    write_file("pieces", {reinterpret_cast<const char*>(pieces.data()), sizeof(int) * pieces.size()});
    open_to_read(unit, "pieces");
    Array<int> read(3);
    EXPECT_TRUE(read_raw(unit, ints(read)));
    EXPECT_EQ(read, (Array<int>{11, 12, 13}));
    EXPECT_TRUE(read_raw(unit, read.part(1, 1)));
    EXPECT_EQ(read(1), 15);
    close_channel(unit);
}

TEST(DirectRecords, AreFoundByNumber) {
    const TemporaryFolder folder;
    EXPECT_TRUE(open_direct(unit, "direct", 8));
    // Each value goes under its own number, out of order, so record 2 must hold 2.0 whatever was
    // written last.
    for (const double x : {3.0, 1.0, 2.0}) EXPECT_TRUE(write_direct(unit, static_cast<int>(x), &x, 8));
    close_channel(unit);
    EXPECT_TRUE(open_direct(unit, "direct", 8));
    double x = 0;
    EXPECT_TRUE(read_direct(unit, 2, &x, 8));
    EXPECT_EQ(x, 2);
    EXPECT_FALSE(read_direct(unit, 4, &x, 8));
    close_channel(unit);
}

}  // namespace
}  // namespace torvenix
