/*
 * Applies each matrix transformation to compressed storage and compares the result with the same
 * change made on a dense matrix. The parameters go into an ordpar, mltsf changes the record in
 * place, and full() turns the result back into a dense picture for the comparison. Other tests
 * cover refused positions, the normal matrix, the dialog that fills an ordpar, and the insertion
 * of a single entry.
 */
#include "kx4/files/transformations.h"

#include "kx4/files/matrix_reader.h"
#include "kx4/sparse/rows.h"
#include "tests/files/support.h"

namespace torvenix {
namespace {

using namespace testing;

// Every diagonal entry is present here, while the nonsymmetric matrix has none in row 3. That gap
// shows whether a diagonal shift leaves absent entries absent.
const Matrix symmetric =
    matrix({{1, 2, 3, 0, 0}, {2, 4, 0, 0, 5}, {3, 0, 6, 7, 8}, {0, 0, 7, 9, 0}, {0, 5, 8, 0, 10}});
const Matrix nonsymmetric =
    matrix({{1, 2, 3, 0, 0}, {0, 4, 0, 0, 5}, {6, 7, 0, 8, 9}, {0, 0, 10, 11, 0}, {12, 0, 13, 0, 14}});
constexpr int n = 5;

ordpar parameters(int type, int i, int j, int i2 = 1, int j2 = 2, int k = 2) {
    ordpar order;
    order.trtype = type, order.i = i, order.j = j, order.i2 = i2, order.j2 = j2, order.k = k;
    // Both shifts are far larger than the entries, which end at 14, so a wrong sum shows which
    // shift went astray.
    order.sigma = 100, order.sigma2 = 1000;
    return order;
}

/// The change on a dense picture. With `both_sides` a position stands for its mirror too.
Dense changed(Dense m, const ordpar& p, bool both_sides) {
    const int type = p.trtype;
    // Walks down a diagonal from (i, j), counted from 1, until the border or the count is reached.
    // Without insert only nonzero positions change; for instance type 2 skips (3, 3) of the
    // nonsymmetric matrix.
    const auto add = [&](int i, int j, double value, int count = n, bool insert = false) {
        for (int r = i - 1, c = j - 1; r < n && c < n && count-- > 0; ++r, ++c) {
            if (m[r][c] != 0 || insert) m[r][c] += value;
            if (both_sides) m[c][r] = m[r][c];
        }
    };
    if (type == 2) add(1, 1, p.sigma);
    // With k = 2 and n = 5 the walk begins at (4, 4) and changes the last two diagonal entries.
    if (type == 3) add(n - p.k + 1, n - p.k + 1, p.sigma);
    if (type == 7) add(n - 1, n, p.sigma, 1, true);
    if (type == 8) add(p.i, p.j, p.sigma, 1, true);
    if (type >= 9) add(p.i, p.j, p.sigma, n, type == 9);
    // The main diagonal gets its own shift only if the line lies off it. At i = j types 11 and 12
    // add nothing but sigma.
    if ((type == 11 || type == 12) && p.i != p.j) add(1, 1, type == 11 ? -p.sigma : p.sigma2);
    // The mirrored line is added even when i = j, so type 13 at (1, 1) adds sigma twice, 200 in
    // all.
    if (type == 13 || type == 15) add(p.j, p.i, p.sigma);
    if (type >= 14) add(p.i2, p.j2, p.sigma2);
    if (type == 15) add(p.j2, p.i2, p.sigma2);
    return m;
}

TEST(Transformations, EqualTheChangeOfADensePicture) {
    for (const int storage : {11, 12, 111})
        for (const int type : {0, 2, 3, 4, 5, 7, 8, 9, 10, 11, 12, 13, 14, 15})
            for (const auto& [i, j] : {std::pair{1, 1}, {1, 3}, {3, 1}, {1, 5}, {2, 1}, {4, 1}}) {
                SCOPED_TRACE(::testing::Message() << storage << ": type " << type << " at " << i << ", " << j);
                const Matrix& rows = storage == 111 ? symmetric : nonsymmetric;
                matrec m = record_of(rows, storage);
                ordpar order = parameters(type, i, j);
                // Types 13 and 15 already name both lines; mirroring them as well would hide a
                // missing one. Types 0 and 5 have no branch in changed() and must leave the matrix
                // as it was.
                Dense expected = changed(dense(rows), order, storage == 111 && type != 13 && type != 15);
                // Positions refer to the stored arrays, so the change is made first and the
                // picture transposed afterwards. The product of type 4 has to come last, since it
                // is formed from the matrix that the columns stand for.
                if (storage == 12) expected = transposed(expected);
                if (type == 4) expected = product(transposed(expected), expected);
                mltsf(type, n, m, order, m);
                EXPECT_EQ(full(m), expected);
                EXPECT_TRUE(rows_ascend(n, m.mrowp, m.mcoli));
                EXPECT_EQ(m.mvals.size(), m.mrowp(n + 1) - 1);
                // For one triangle the position is moved into the upper half, and the caller sees
                // it: (3, 1) comes back with i = 1.
                if (type >= 8) EXPECT_EQ(order.i, storage == 111 ? std::min(i, j) : i);
            }
}

TEST(Transformations, TheFirstOnlyWritesTwoFiles) {
    const TemporaryFolder folder;
    matrec m = record_of(nonsymmetric), written;
    // The file names use the matrix name up to its first blank.
    m.mname = "m remark";
    ordpar order;
    mltsf(1, n, m, order, m);
    Dense expected = dense(nonsymmetric);
    EXPECT_EQ(full(m), expected);
    written.mfilfmt = 1;
    for (const char* name : {"m.pr1", "m.pr2"}) {
        written.mname = name;
        immat3(7, written);
        EXPECT_EQ(full(written), expected);
        for (int i = 0; i < n; ++i)
            for (int j = 0; j < n; ++j) expected[i][j] = (i == j) - expected[i][j];
    }
}

TEST(Transformations, WrongPositionsChangeNothing) {
    // The position (2, 3) of type 9 lies inside the matrix but is refused, because a line must
    // begin in the first row or column. The second line of type 14 at (2, 2) fails for the same
    // reason.
    for (ordpar order : {parameters(3, 1, 1, 1, 1, 6), parameters(3, 1, 1, 1, 1, -1), parameters(8, 0, 2),
                         parameters(8, 2, 6), parameters(9, 2, 3), parameters(10, 1, 6), parameters(12, -1, 1),
                         parameters(14, 1, 2, 2, 2), parameters(15, 1, 2, 1, 6)}) {
        matrec m = record_of(nonsymmetric);
        EXPECT_EQ(fatal_report([&] { mltsf(order.trtype, n, m, order, m); }), "  incorrect data\n");
        EXPECT_EQ(m.mvals, nonsymmetric.a);
    }
    matrec single = record_of(matrix({{1}}));
    ordpar order;
    // Type 7 addresses (n-1, n), which for order 1 would be row 0.
    fatal_report([&] { mltsf(7, 1, single, order, single); });
}

TEST(Transformations, TheNormalMatrixOfAWideOneWithAnEmptyColumn) {
    Array<int> ia = {1, 3, 5}, ja = {4, 1, 3, 4};
    Array<double> a = {2, 1, 3, 4};
    asqtrep(2, 4, ia, ja, a);
    EXPECT_EQ(dense(4, 4, ia, ja, a), (Dense{{1, 0, 0, 2}, {0, 0, 0, 0}, {0, 0, 9, 12}, {2, 0, 12, 20}}));
    // Row 2 belongs to the empty column and still stores its diagonal position, with the value 0.
    // The columns ascend, although row 1 was given as 4, 1.
    EXPECT_EQ(ja, (Array<int>{1, 4, 2, 3, 4, 1, 3, 4}));
}

TEST(TransformationDialog, FillsItsFieldsAndNotesMostAnswers) {
    const TemporaryFolder folder;
    const std::string line =
        " 1  row index of the modification\n 2  column index of the modification\n 3  subdiagonal shift\n";
    const struct {
        int type;
        std::vector<double> fields;  // i, j, i2, j2, k, sigma, sigma2
        std::string noted;
    } cases[] = {
        {4, {0, 0, 0, 0, 0, 0, 0}, ""},
        {2, {0, 0, 0, 0, 0, 1, 0}, " 1  diagonal shift\n"},
        {3, {0, 0, 0, 0, 1, 2, 0}, " 1  number of last entries to be modified\n 2  diagonal shift\n"},
        {7, {0, 0, 0, 0, 0, 1, 0}, " 1  offdiagonal shift\n"},
        {8, {1, 2, 0, 0, 0, 3, 0}, " 3  offdiagonal shift\n"},
        {13, {1, 2, 0, 0, 0, 3, 0}, line},
        {12, {1, 2, 0, 0, 0, 3, 4}, line + " 4  main diagonal shift\n"},
        {15,
         {1, 2, 4, 5, 0, 3, 6},
         " 1  first row index of the modification\n 2  first column index of the modification\n"
         " 3  subdiagonal shift\n 4  second row index of the modification\n 6  second subdiagonal shift\n"},
    };
    for (const auto& c : cases) {
        ordpar p;
        open_to_write(81, "input");
        const auto dialog = [&](int level) { itrtyp(level, p.trtype, 0), itrpar(level, p, 81); };
        // The second dialog, at level 0, must neither read nor change anything: after type 8 the
        // answers 4, 5 and 6 are still waiting and would show up in the fields.
        const std::string shown =
            screen_of([&] { dialog(1), dialog(0); }, std::to_string(c.type) + "\n1\n2\n3\n4\n5\n6\n");
        close_channel(81);
        // The menu goes from 4 straight to 7, so type 5 is accepted by mltsf but not offered.
        EXPECT_TRUE(holds(shown, "   =   4: A -> A^T*A\n   =   7: A -> A + sigma*e_n"));
        EXPECT_EQ((std::vector<double>{1. * p.i, 1. * p.j, 1. * p.i2, 1. * p.j2, 1. * p.k, p.sigma, p.sigma2}),
                  c.fields);
        EXPECT_EQ(file_text("input"), c.noted);
    }
    const auto report = [](int type, int level) {
        return screen_of([&] { prtrans(0, level, parameters(type, 3, 4)); });
    };
    EXPECT_TRUE(
        report(8, 1).ends_with(" 3\n  column index of the modification  4\n  shift size                100\n"));
    EXPECT_TRUE(report(10, 1).ends_with("starting at {ij},sigma\n"));
    EXPECT_EQ(report(8, 0), "");
}

TEST(Transformations, AddOneEntryInTheRoomThatIsThere) {
    // The last element of ja and a is spare room. Inserting (1, 2) moves the entries behind it by
    // one and raises the later row pointers.
    Array<int> ia{1, 3, 4, 5}, ja{1, 3, 2, 3, 0};
    Array<double> a{11, 13, 22, 33, 0};
    int i = 2, j = 1;
    tradij(3, one_triangle, ia, ja, a, i, j, 5);  // its mirror is inserted
    EXPECT_EQ(std::pair(i, j), std::pair(1, 2));
    tradij(3, by_rows, ia, ja, a, i, j, 7);  // and found the second time
    EXPECT_EQ(ia, (Array<int>{1, 4, 5, 6}));
    EXPECT_EQ(ja, (Array<int>{1, 2, 3, 2, 3}));
    // The inserted 5 and the 7 added to it make the 12.
    EXPECT_EQ(a, (Array<double>{11, 12, 13, 22, 33}));
}

}  // namespace
}  // namespace torvenix
