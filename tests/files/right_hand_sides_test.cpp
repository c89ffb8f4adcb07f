/*
 * Checks the building of right-hand sides from a chosen solution, from random numbers or from a
 * file, mostly against products worked out by hand. The fixture holds a temporary folder and the
 * arrays b and x, which many tests preset to -1 so that an element left alone differs from one
 * that was written. Data from a file need an open channel first, and each read goes on where the
 * last one stopped. Later tests reach the same results through the menu, the parameter array, the
 * block storages and several right-hand sides at once.
 */
#include "kx4/files/right_hand_sides.h"

#include <filesystem>

#include "kx4/common/random.h"
#include "kx4/files/packed_names.h"
#include "tests/files/support.h"

namespace torvenix {
namespace {

using namespace testing;
using Values = Array<double>;

const Matrix m = matrix({{1, 2, 0}, {0, 3, 4}, {0, 0, 5}});

class RightHandSides : public ::testing::Test {
protected:
    ~RightHandSides() override {
        // A destructor's body runs before the members are destroyed, so the channels are closed
        // while the folder object still exists, after a failed test too.
        for (const int unit : {7, 9, 16}) close_channel(unit);
    }
    void build(int type, int storage = 11, int form = 0, int channel = 9, int blocks = 1) {
        // Storage 42 takes the row number of each entry in place of row pointers: the five entries
        // of m lie in rows 1, 1, 2, 2 and 3.
        const Array<int> rows = {1, 1, 2, 2, 3};
        b = Values(3 * blocks, -1.0), x = Values(3, -1.0);
        irhs2(3, 3, 5, blocks, type, form, channel, storage == 42 ? rows : m.ia, m.ja, m.a, b, exflag, x, storage);
    }
    void write_unformatted(const char* name) {
        open_to_write(5, name);
        write_record(5, 1.0, -2.0, 3.0);
        write_record(5, 4.0, 5.0, 6.0);
        close_channel(5);
    }

    const TemporaryFolder folder;
    const Values in_file = {1, -2, 3, 4, 5, 6};
    Values b, x;
    int exflag = -1;
};

// For type 3 the solution is (1, 2, 3). By rows the second value is 3*2 + 4*3 = 18; storage 12
// reads the same arrays as columns and gives 2*1 + 3*2 = 8; storage 111 takes them as one triangle
// and gives 2 + 6 + 12 = 20. Type 4 leaves x at -1, while type 5 clears it.
TEST_F(RightHandSides, FollowTypeAndStorage) {
    const struct {
        int type, storage, exflag;
        Values b, x;
    } cases[] = {
        {0, 11, 1, {3, 7, 5}, {1, 1, 1}},   {-4, 11, 1, {3, 7, 5}, {1, 1, 1}}, {3, 11, 1, {5, 18, 15}, {1, 2, 3}},
        {3, 42, 1, {5, 18, 15}, {1, 2, 3}}, {3, 12, 1, {1, 8, 23}, {1, 2, 3}}, {3, 111, 1, {5, 20, 23}, {1, 2, 3}},
        {4, 1, 0, {0, 0, 0}, {-1, -1, -1}}, {5, 1, 0, {0, 0, 0}, {0, 0, 0}},
    };
    for (const auto& c : cases) {
        build(c.type, c.storage);
        EXPECT_TRUE(b == c.b && x == c.x && exflag == c.exflag) << c.type << " " << c.storage;
    }
    int seed = -17;
    // Braces evaluate their items from left to right, so the three calls advance the seed in the
    // order of the elements of x.
    const Values random = {rsubtr(seed), rsubtr(seed), rsubtr(seed)};
    build(1);
    EXPECT_EQ(x, random);
    EXPECT_EQ(b, times(m, random));

    // Storage 1 passes above with types 4 and 5, whose result is zero without a product; type 0
    // needs the product and stops.
    EXPECT_TRUE(holds(fatal_report([&] { build(0, 1); }), "1031"));
    for (const int type : {6, 12}) EXPECT_TRUE(holds(fatal_report([&] { build(type); }), "2001"));
}

TEST_F(RightHandSides, ComeFromAFile) {
    write_file("m", "the matrix\n1 -2\n3 remark\n4, 5, 6\n");
    open_to_read(7, "m");
    std::string line;
    // The title line has to be consumed here, because the values are read from the channel's
    // current position.
    read_text(7, line);
    int channel = -1;
    IROPEN2("none", channel, 7, "m", 0, 0);
    EXPECT_EQ(channel, -1);
    // The name counts up to its first blank. It then equals the matrix name, so channel 7 is
    // handed back and the values follow the matrix in the same file.
    IROPEN2("m behind", channel, 7, Text("m"), 2, 0);
    // Two blocks of three rows take six values. They may be spread over lines in any grouping, and
    // the remark behind the 3 is skipped.
    build(2, 11, 0, channel, 2);
    EXPECT_TRUE(channel == 7 && b == in_file && exflag == 0);
    EXPECT_TRUE(holds(fatal_report([&] { build(2, 11, 0, 7); }), "end of input"));

    IROPEN2("none", channel, 7, "m", 2, 2);  // no form: nothing is opened or read
    build(2, 11, 2);
    EXPECT_EQ(b, Values(3, -1.0));
    EXPECT_TRUE(holds(fatal_report([&] { IROPEN2("none", channel, 7, "m", 2, 0); }), "2108"));

    write_unformatted("raw");
    IROPEN2("raw", channel, 7, "m", 2, 1);
    build(2, 11, 1, channel, 2);
    // The name differs from that of the matrix, so the file gets channel 9. The six values are
    // collected from two records of three.
    EXPECT_TRUE(channel == 9 && b == in_file);
}

TEST_F(RightHandSides, AFileHasAValueForEachRow) {
    write_file("b", "1 -2\n3 4\n5 6\n");
    open_to_read(9, "b");
    b = Values(5, -1.0), x = Values(200, -1.0);
    const Array<int> ia = {1, 1, 1};
    // Two rows and two blocks make four values, so the fifth element keeps its -1. A count taken
    // from the 200 columns would run past the six numbers in the file. The matrix has no entries,
    // which lets b stand in for its values as well.
    irhs2(2, 200, 0, 2, 2, 0, 9, ia, ia, b, b, exflag, x, 11);
    EXPECT_EQ(b, (Values{1, -2, 3, 4, -1}));
}

TEST_F(RightHandSides, TheMenuTakesAWholeName) {
    // The folder part has 7 characters, so the path has exactly 100, the longest name accepted
    // here; one more x ends in error 2108.
    const std::string path = "folder/" + std::string(93, 'x');
    int type = 4;
    Text name;
    const auto ask = [&](int level) { irhstyp2(type, name, level, 81); };
    open_to_write(81, "input");
    EXPECT_EQ(screen_of([&] { ask(0); }, "3\n"), "");
    EXPECT_TRUE(screen_of([&] { ask(1); }, "3\n").ends_with("file format no. 1\n"));
    EXPECT_TRUE(type == 3 && name == "n/a");
    screen_of([&] { ask(1); }, "2\n" + path + "\n");
    close_channel(81);
    EXPECT_EQ(file_text("input"), " 3  right-hand side type\n 2  right-hand side type\n" + path + "\n");
    EXPECT_TRUE(holds(fatal_report([&] { ask(1); }, "2\n" + path + "x\n"), "2108"));
    EXPECT_TRUE(holds(fatal_report([&] { ask(1); }, "2\n"), "end of input"));

    EXPECT_TRUE(
        holds(screen_of([] { prrhsin(0, 4, 2, "b c"); }), "in a file\n  Right-hand side name:          b\n"));
    EXPECT_TRUE(holds(screen_of([] { prrhsin(0, 4, 12, "b"); }), "description:   \n  Number of"));
}

TEST_F(RightHandSides, TheParameterArrayChoosesOpensAndBuilds) {
    write_file("b", "1 -2 3\n4 5 6\n");
    Array<int> ipar(500, 0);
    ipar(21) = 1, ipar(13) = 2, ipar(101) = 7;
    packed_matrix_name.set(ipar, "m");
    // A name of 21 characters is refused here, although the menu alone accepts 100.
    fatal_report([&] { irhstyp(ipar); }, "2\n" + std::string(21, 'b') + "\n");
    screen_of([&] { irhstyp(ipar); }, "2\nb\n");
    b.resize(6), x.resize(3);
    for (const int phase : {0, 1}) ipar(20) = phase, irhsipar(3, 'n', m.ia, m.ja, m.a, b, x, ipar);
    EXPECT_TRUE(ipar(100) == 9 && b == in_file);

    b.resize(3), ipar(104) = 3;
    // The lambda returns b by value, so each expectation compares a copy taken right after its own
    // call.
    const auto product = [&](char flag) { return irhsipar(3, flag, m.ia, m.ja, m.a, b, x, ipar), b; };
    EXPECT_EQ(product('n'), (Values{5, 18, 15}));
    EXPECT_EQ(product('T'), (Values{1, 8, 23}));
    // With ipar(178) set, m is taken as one triangle of a symmetric matrix, and the flag T no
    // longer gives the transposed product (1, 8, 23).
    ipar(178) = 1;
    EXPECT_EQ(product('T'), (Values{5, 20, 23}));
}

TEST_F(RightHandSides, BlockStoragesHaveTheirProducts) {
    const Array<int> one_block = {1, 2}, first = {1}, size = {2};
    const Values block = {1, 2, 3, 4};
    b.resize(2), x.resize(2);
    const auto fixed_size = [&](char flag, int storage) {
        return IRHSBCR2(2, 1, flag, 2, one_block, first, block, b, exflag, x, first, storage, 0, 3, 9), b;
    };
    // Blocks are stored by columns: {1, 2, 3, 4} has the rows (1, 3) and (2, 4), and times (1, 2)
    // this gives 7 and 10.
    EXPECT_EQ(fixed_size('n', 52), (Values{7, 10}));
    EXPECT_EQ(fixed_size('t', 52), (Values{5, 11}));
    b.resize(4), x.resize(4);
    // Only the upper block triangle is passed. The third value is 1 + 3 from the mirrored block
    // plus 5 from the diagonal one, which makes 9.
    IRHSBCR2(4, 2, 'n', 2, Array<int>{1, 3, 4}, Array<int>{1, 2, 2}, Values{4, 1, 1, 3, 1, 3, 2, 4, 5, 0, 0, 6}, b,
             exflag, x, Array<int>{1, 3}, 152, 0, 0, 9);
    EXPECT_EQ(b, (Values{8, 11, 9, 12}));
    EXPECT_TRUE(holds(fatal_report([&] { fixed_size('n', 11); }), "Matrix format not supported"));

    b.resize(3), x.resize(3);
    const Array<int> starts = {1, 2, 3}, sizes(3, 1);
    int blocks = 5;
    const auto any_size = [&](int storage) {
        return IRHSVCR2(3, 3, m.ia, m.ja, starts, sizes, m.a, b, blocks, 0, 9, 0, exflag, x, storage), b;
    };
    EXPECT_EQ(any_size(62), (Values{3, 7, 5}));
    EXPECT_EQ(any_size(162), (Values{3, 9, 9}));
    // Type 0 sets the number of blocks back from 5 to 1, whereas types 3 and 4 below keep their 2
    // and fill both.
    EXPECT_EQ(blocks, 1);
    for (const auto& [type, product] : {std::pair{3, Values{5, 18, 15, 5, 18, 15}}, {4, Values(6, 0.0)}}) {
        b = Values(6, -1.0), blocks = 2;
        IRHSVCR2(3, 3, m.ia, m.ja, starts, sizes, m.a, b, blocks, type, 9, 0, exflag, x, 62);
        EXPECT_TRUE(b == product && blocks == 2) << type;
    }
}

TEST_F(RightHandSides, SeveralAtOnce) {
    b.resize(6), x.resize(6);
    const auto two = [&](int layout, int type, int storage) {
        return IRHS4(layout, 3, 2, type, 0, 9, m.ia, m.ja, m.a, b, exflag, x, storage, 3, 1), b;
    };
    // These are the values 5, 20 and 23 of the symmetric product, each followed by its double.
    EXPECT_EQ(two(7, 3, 92), (Values{5, 10, 20, 40, 23, 46}));
    for (const int type : {0, 1, 3, 4, 5}) {
        b = Values(6, -1.0), x = Values(6, -1.0);
        two(7, type, 11);
        // Both columns of b belong to the first column of x. Only type 0 fills the second column
        // of x as well.
        for (const int column : {1, 4})
            EXPECT_EQ(Values(b.part(column, 3)), type == 4 ? Values(3, 0.0) : times(m, Values(x.part(1, 3))))
                << type;
        EXPECT_EQ(Values(x.part(4, 3)), Values(3, type == 0 ? 1.0 : -1.0)) << type;
    }
    EXPECT_EQ(two(38, 3, 11), (Values{5, 5, 18, 18, 15, 15}));  // row after row

    write_unformatted("rhs.dat");
    IROPEN3(36, "", 7, "m", 2, 0, 2);
    EXPECT_EQ(two(36, 2, 11), in_file);

    EXPECT_TRUE(holds(fatal_report([] { IROPEN3(38, "b", 7, "m", 2, 0, 2); }), "2108"));
    // The failed opening must not leave an empty file behind.
    EXPECT_FALSE(std::filesystem::exists("b.rhs"));
    write_file("b.rhs", std::string(reinterpret_cast<const char*>(in_file.data()), 6 * sizeof(double)));
    std::filesystem::permissions("b.rhs", std::filesystem::perms::owner_read);
    IROPEN3(38, "b", 7, "m", 2, 0, 2);
    EXPECT_FALSE(write_direct(16, 1, b.data(), sizeof(double)));  // not even for a user whom no permission binds
    // b still holds the same six values from the previous read, so without clearing it the next
    // check would pass even if nothing were read.
    b.fill(0);
    EXPECT_EQ(two(38, 2, 11), in_file);
}

}  // namespace
}  // namespace torvenix
