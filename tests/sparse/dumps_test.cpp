/*
 * Tests the conversions to coordinate and full form, the counts, the renumbering of columns and
 * the text dumps, all with exact results. Full matrices start out with a 5 in each place, so zeros
 * have to be written by the call. The dump tests write to a ScriptedConsole and compare the whole
 * transcript, blanks and empty lines included.
 */
#include "kx4/sparse/dumps.h"

#include "kx4/common/vectors.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/small_operators.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::matrix;
using testing::Matrix;

TEST(Dumps, CoordinatesAndFullMatrix) {
    const Matrix m = matrix({{1, 2, 0}, {0, 0, 0}, {3, 0, 4}});
    Array<int> row(4), column(4);
    Array<double> value(4), full(9, 5.0);
    csrcoo(3, m.ia, m.ja, m.a, row, column, value);
    EXPECT_EQ(row, (Array<int>{1, 1, 3, 3}));
    EXPECT_EQ(column, m.ja);
    EXPECT_EQ(value, m.a);
    csrden(3, m.ia, m.ja, m.a, 3, full);
    EXPECT_EQ(full, (Array<double>{1, 2, 0, 0, 0, 0, 3, 0, 4}));

    // Two rows of four columns, the last one empty; then four rows of two.
    Array<double> oblong(8, 5.0);
    // Full matrices are stored by rows, and the argument before the result is the row length. The
    // next call uses the same array with rows of 2, so it also has to clear what this one left.
    csrden(2, Array<int>{1, 3, 3}, Array<int>{3, 1}, Array<double>{7, 6}, 4, oblong);
    EXPECT_EQ(oblong, (Array<double>{6, 0, 7, 0, 0, 0, 0, 0}));
    csrden(4, Array<int>{1, 2, 2, 3, 3}, Array<int>{2, 1}, Array<double>{7, 6}, 2, oblong);
    EXPECT_EQ(oblong, (Array<double>{0, 7, 0, 0, 6, 0, 0, 0}));
}

TEST(Dumps, Counts) {
    const Array<int> ia{1, 4, 4, 6}, ja{1, 2, 3, 1, 2};  // no diagonal in rows 2 and 3
    int below, above;
    lucnt(3, ia, ja, below, above);
    EXPECT_EQ(below, 2);
    EXPECT_EQ(above, 2);
    Array<int> order(3), length(3);
    // Shortest row first; length(k) belongs to row order(k), not to row k.
    rowlsrt(3, ia, order, length);
    EXPECT_EQ(order, (Array<int>{2, 3, 1}));
    EXPECT_EQ(length, (Array<int>{0, 2, 3}));
}

TEST(Dumps, RenumberColumns) {
    const Array<int> map{3, 1, 2};
    Array<int> ja{1, 2, 3, 1}, v{2, 2};
    // Place 3 lies between the two lists, which have lengths 2 and 1, and keeps its 3; colmap
    // below has no lengths and renumbers it too.
    colmapl(2, Array<int>{1, 4}, ja, Array<int>{2, 1}, map);
    EXPECT_EQ(ja, (Array<int>{3, 1, 3, 3}));
    colmap(2, Array<int>{1, 3, 5}, ja, map);
    EXPECT_EQ(ja, (Array<int>{2, 3, 2, 2}));
    permvi(1, v, map);
    EXPECT_EQ(v, (Array<int>{1, 2}));
}

TEST(Dumps, BidiagonalPattern) {
    Matrix m{3, Array<int>(4), Array<int>(5), Array<double>(5)};
    bidpat(3, m.ia, m.ja, m.a);
    EXPECT_EQ(testing::dense(m), (testing::Dense{{1, 0.1, 0}, {0, 1, 0.1}, {0, 0, 1}}));
}

TEST(Dumps, AsText) {
    const Matrix m = matrix({{0.5, 2}, {0, 3}});
    const Array<int> len{2, 0};
    const ScriptedConsole console;
    csrdmp(0, 2, m.ia, m.ja, m.a);
    coodmp(0, 2, m.ia, m.ja, m.a);
    // The same arrays serve as column and as row lists. A length of 0 leaves empty lines, and the
    // third entry of m appears in no list.
    dscrdmp(0, 2, m.ia, m.ja, len, m.a, m.ia, m.ja, len);
    EXPECT_EQ(console.transcript(), R"( 2
 1 3 4
 1 2 2
 0.5 2 3
 2
 1 1 0.5
 1 2 2
 2 2 3

 start of the matrix in dscr format

  dimension is 2

  column no.  1
 1 2
 0.5 2
  positions of the column no.  1
 1 2
  row no.  1
 1 2
  positions of the row no.  1
 1 2
  column no.  2


  positions of the column no.  2

  row no.  2

  positions of the row no.  2


 end of the matrix in dscr format

)");
}

TEST(Dumps, OfColumnListsTellThePositions) {
    const ScriptedConsole console;
    // The list begins at place 2, so its positions 2 3 differ from its indices 2 1; the 9 at place
    // 1 belongs to no list.
    dscdmp(0, 2, Array<int>{2, 1}, Array<int>{0, 2, 1}, Array<int>{2, 0}, Array<double>{9, 0.5, 4});
    EXPECT_EQ(console.transcript(),
              "\n start of the matrix in dsc format\n\n  dimension is 2\n\n"
              "  column no.  1\n 2 1\n 0.5 4\n  positions of the column no.  1\n 2 3\n"
              "  column no.  2\n\n\n  positions of the column no.  2\n\n"
              "\n end of the matrix in dsc format\n\n");
}

}  // namespace
}  // namespace torvenix
