// Every format gives back the matrix that it was made from, and multiplies as it does.
#include <functional>

#include "kx4/sparse/toolkit/diagonals.h"
#include "kx4/sparse/toolkit/ellpack.h"
#include "kx4/sparse/toolkit/extraction.h"
#include "kx4/sparse/toolkit/fixed_blocks.h"
#include "kx4/sparse/toolkit/jagged.h"
#include "kx4/sparse/toolkit/products.h"
#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/toolkit/triangular_formats.h"
#include "kx4/sparse/toolkit/variable_blocks.h"
#include "tests/sparse/toolkit/matrices.h"

namespace torvenix {
namespace {

using namespace testing;

// One storage format under test, with its conversions in both directions and, where it has one,
// its product.
struct Format {
    const char* name;
    /// Writes y := A x, where there is a product, and returns the matrix after the way there and back.
    std::function<Matrix(const Matrix& m, creals x, reals y)> there_and_back;
};

const Format formats[] = {
    {"dense",
     [](const Matrix& m, creals, reals) {
         // The leading dimension is two larger than the order, and everything starts at -1, so
         // places that were not cleared would come back as entries.
         Array<double> full(m.n * (m.n + 2), -1.0);
         Matrix back = room_for(m);
         int error = 7;
         cnr2den(m.n, m.n, m.a, m.ja, m.ia, full, m.n + 2, error);
         EXPECT_EQ(error, 0);
         den2cnr(m.n, m.n, static_cast<int>(back.ja.size()), full, m.n + 2, back.a, back.ja, back.ia, error);
         EXPECT_EQ(error, 0);
         return back;
     }},
    {"coordinate lists",
     [](const Matrix& m, creals, reals) {
         const int nnz = static_cast<int>(m.ja.size());
         Array<int> row(nnz), column(nnz);
         Array<double> value(nnz);
         Matrix back = room_for(m);
         int entries, error;
         // Job 3 writes rows, columns and values; entries returns how many there are.
         cnr2coo(m.n, 3, nnz, m.a, m.ja, m.ia, entries, value, row, column, error);
         EXPECT_EQ(entries, nnz);
         coo2cnr(m.n, nnz, value, row, column, back.a, back.ja, back.ia);
         EXPECT_EQ(back.ja, m.ja) << "entries keep their order";
         return back;
     }},
    {"coordinate lists, in place",
     [](const Matrix& m, creals, reals) {
         const int nnz = static_cast<int>(m.ja.size());
         Matrix back = m;
         // The array first holds one row index per entry and later n + 1 pointers. It needs the
         // larger size: the empty matrix of order 3 has no entries but four pointers.
         Array<int> row(std::max(nnz, m.n + 1));
         int entries, error;
         // Job 1 writes the row indices only, as columns and values are already in back.
         cnr2coo(m.n, 1, nnz, {}, {}, m.ia, entries, {}, row, {}, error);
         // Reversing the lists gives the sort real work, as the entries would otherwise arrive in
         // row order.
         for (int k = 1; k <= nnz / 2; ++k) {  // back to front
             std::swap(row(k), row(nnz + 1 - k));
             std::swap(back.ja(k), back.ja(nnz + 1 - k));
             std::swap(back.a(k), back.a(nnz + 1 - k));
         }
         coo2cnrp(m.n, nnz, 1, back.a, back.ja, row);
         // The conversion has replaced the row indices by the pointers.
         back.ia = Array<int>(row.part(1, m.n + 1));
         return back;
     }},
    {"columns",
     [](const Matrix& m, creals x, reals y) {
         const std::int64_t nnz = m.ja.size();
         // The columns start at place 5, so four places in front stay free and have to be added to
         // the room.
         Matrix columns = room(m.n, nnz + 4), back = room(m.n, nnz);
         csrtcs(m.n, 1, 5, m.a, m.ja, m.ia, columns.a, columns.ja, columns.ia);
         EXPECT_EQ(columns.ia(1), 5);
         // The arrays describe A by columns, which is the transpose of A by rows. A transposed
         // product with them is therefore A x.
         csrtmvs(m.n, x, y, columns.a, columns.ja, columns.ia);
         // The same conversion applied to the columns leads back to rows.
         csrtcs(m.n, 1, 1, columns.a, columns.ja, columns.ia, back.a, back.ja, back.ia);
         return back;
     }},
    {"columns, in place",
     [](const Matrix& m, creals, reals) {
         Matrix back = m;
         for (int pass = 1; pass <= 2; ++pass) {
             // columns goes in as the order and comes back as the number of columns found, which
             // is 0 without entries. It is set anew for the second pass.
             int columns = m.n, error;
             tranip(m.n, columns, back.a, back.ja, back.ia, error);
             EXPECT_EQ(error, 0);
             EXPECT_EQ(columns, m.ja.empty() ? 0 : m.n);
         }
         return back;
     }},
    {"modified rows, in place",
     [](const Matrix& m, creals x, reals y) {
         Matrix back = m;
         // Modified rows reserve n places for the diagonal and one unused place, even where a row
         // has no diagonal entry. With no diagonal at all that makes nnz + n + 1.
         back.ja.resize(m.ja.size() + m.n + 1);
         back.a.resize(m.ja.size() + m.n + 1);
         cnr2msr(m.n, back.a, back.ja, back.ia, back.a, back.ja);
         msrmvs(m.n, x, y, back.a, back.ja);
         msr2cnr(m.n, back.a, back.ja, back.a, back.ja, back.ia);
         return back;
     }},
    {"linked rows",
     [](const Matrix& m, creals, reals) {
         // start begins as a copy of the row pointers and becomes the heads of the lists. Columns
         // and values stay where they are in m, and link leads from one entry to the next.
         Array<int> start = m.ia, link(m.ja.size());
         Matrix back = room_for(m);
         cnr2lnk(m.n, m.a, m.ja, start, link);
         lnk2cnr(m.n, m.a, m.ja, start, link, back.a, back.ja, back.ia);
         EXPECT_EQ(back.ia, m.ia);
         EXPECT_EQ(back.ja, m.ja);
         return back;
     }},
    {"ellpack",
     [](const Matrix& m, creals x, reals y) {
         // ld is larger than the order, so that a mix-up of the two shows. most limits the entries
         // per row, and width returns what the longest row really needs.
         const int ld = m.n + 1, most = 20;
         Array<double> coef(ld * most, -1.0);
         Array<int> jcoef(ld * most, -1);
         Matrix back = room_for(m);
         int width, error;
         cnr2ell(m.n, m.a, m.ja, m.ia, most, coef, jcoef, ld, width, error);
         ellmvs(m.n, x, y, ld, width, coef, jcoef);
         ell2cnr(m.n, coef, jcoef, ld, width, back.a, back.ja, back.ia, static_cast<int>(m.ja.size()), error);
         EXPECT_EQ(error, 0);
         EXPECT_EQ(back.ja, m.ja);
         return back;
     }},
    {"diagonals",
     [](const Matrix& m, creals x, reals y) {
         // There are at most 2n - 1 diagonals, so 2n places are enough. The call lowers count to
         // the number found, which the product and the way back rely on.
         int count = 2 * m.n;
         Array<int> offsets(count);
         Array<double> diagonals(count * m.n, -1.0);
         Matrix back = room_for(m);
         // Job 10 lets the routine choose the diagonals. As all of them fit, nothing is left over
         // and the arrays for the rest may be empty.
         cnr2dia(m.n, count, 10, m.a, m.ja, m.ia, m.n, diagonals, offsets, {}, {}, {});
         diamvs(m.n, x, y, diagonals, m.n, count, offsets);
         dia2cnr(m.n, 0, count, diagonals, m.n, offsets, back.a, back.ja, back.ia);
         return back;
     }},
    {"band",
     [](const Matrix& m, creals, reals) {
         if (m.ja.empty()) return m;  // it has no band
         const int ld = 2 * m.n;
         Array<double> band(ld * m.n, -1.0);
         Matrix back = room_for(m);
         // A zero asks the routine to place the band itself. It returns the line of the lowest
         // diagonal, for example 3 with one diagonal below and one above.
         int lowest = 0, below, above, error;
         cnr2bnd(m.n, m.a, m.ja, m.ia, 1, band, ld, lowest, below, above, error);
         EXPECT_EQ(error, 0);
         EXPECT_EQ(lowest, below + above + 1);
         bnd2cnr(m.n, band, ld, lowest, below, above, back.a, back.ja, back.ia, static_cast<int>(m.ja.size()),
                 error);
         EXPECT_EQ(error, 0);
         return back;
     }},
    {"jagged diagonals",
     [](const Matrix& m, creals x, reals y) {
         // The pointers in jagged.ia lead to the jagged diagonals and not to rows. There are as
         // many of those as the longest row has entries, at most n, so n + 1 pointers suffice.
         Matrix jagged = room_for(m), back = jagged;
         Array<int> perm(m.n);
         Array<double> sorted(m.n);
         int count;
         cnr2jad(m.n, m.a, m.ja, m.ia, count, perm, jagged.a, jagged.ja, jagged.ia);
         jadmvs(m.n, x, sorted, count, jagged.a, jagged.ja, jagged.ia);
         // The product comes in the order of the sorted rows, and perm(i) is the original number
         // of sorted row i.
         for (int i = 1; i <= m.n; ++i) y(perm(i)) = sorted(i);
         jad2cnr(m.n, count, jagged.a, jagged.ja, jagged.ia, perm, back.a, back.ja, back.ia);
         EXPECT_EQ(back.ja, m.ja);
         return back;
     }},
    {"triangles apart",
     [](const Matrix& m, creals, reals) {
         const std::int64_t nnz = m.ja.size();
         // back needs n extra places because each row gets a diagonal entry on the way back, also
         // a row that had none.
         Matrix lower = room_for(m), upper = lower, back = room(m.n, nnz + m.n);
         Array<double> diagonal(m.n, -1.0);
         cnr2uss(m.n, m.a, m.ja, m.ia, diagonal, lower.a, lower.ja, lower.ia, upper.a, upper.ja, upper.ia);
         uss2cnr(m.n, back.a, back.ja, back.ia, diagonal, lower.a, lower.ja, lower.ia, upper.a, upper.ja, upper.ia);
         // Each closing pointer is one more than its number of entries. Lower plus upper plus n
         // entries, plus one, is therefore the sum of both pointers plus n - 1.
         EXPECT_EQ(back.ia(m.n + 1), lower.ia(m.n + 1) + upper.ia(m.n + 1) + m.n - 1) << "every row has a diagonal";
         return back;
     }},
    {"blocks of 3",
     [](const Matrix& m, creals, reals) {
         // Rounds up: order 40 needs 14 blocks, which cover 42 rows. A block has 9 values, and ld
         // = 10 leaves one place unused between blocks.
         const int blocks = (m.n + 2) / 3, ld = 10;
         Matrix grouped = room(blocks, blocks * blocks), back = room(3 * blocks, 9 * blocks * blocks);
         Array<double> values(ld * blocks * blocks);
         Array<int> count(1);
         int error;
         cnr2fbr(1, m.n, 3, ld, m.a, m.ja, m.ia, values, grouped.ja, grouped.ia, error);
         EXPECT_EQ(error, 0);
         // Job -1 only counts the blocks, so a caller can find out the size before allocating the
         // arrays.
         cnr2fbr(-1, m.n, 3, ld, {}, m.ja, m.ia, {}, {}, count, error);
         EXPECT_EQ(count(1), grouped.ia(blocks + 1) - 1);
         fbr2cnr(1, blocks, 3, ld, values, grouped.ja, grouped.ia, back.a, back.ja, back.ia);
         int rows, columns;  // the last block may reach beyond the matrix
         submtx(0, 1, 1, m.n, 1, m.n, back.a, back.ja, back.ia, rows, columns, back.a, back.ja, back.ia);
         return back;
     }},
    {"variable blocks",
     [](const Matrix& m, creals x, reals y) {
         // The conversion gets a copy, so that m stays as it was for the comparison at the end. In
         // the worst case each block is a single entry, which needs n * n starts and a closing
         // one.
         Matrix sorted = m, blocks = room(m.n, m.n * m.n), back = blocks;
         Array<int> rows(m.n + 1), columns(m.n + 1), start(m.n * m.n + 1);
         int block_rows, block_columns, error;
         csrvbr(m.n, sorted.ia, sorted.ja, sorted.a, block_rows, block_columns, rows, columns, blocks.ia, blocks.ja,
                start, blocks.a, 1, static_cast<int>(start.size()), static_cast<int>(blocks.a.size()), error);
         EXPECT_EQ(error, 0);
         vbrmvs(block_rows, block_columns, blocks.ia, blocks.ja, start, blocks.a, rows, columns, x, y);
         vbrcsr(back.ia, back.ja, back.a, block_rows, rows, columns, blocks.ia, blocks.ja, start, blocks.a,
                static_cast<int>(back.a.size()), error);
         EXPECT_EQ(error, 0);
         // A block that was not full would bring stored zeros back, and the rows would be longer
         // than before.
         EXPECT_EQ(back.ia, m.ia) << "found blocks are full";
         return back;
     }},
};

TEST(Formats, GiveTheMatrixBackAndMultiplyAsItDoes) {
    // The last two matrices are the edge cases: a single entry, and three rows without any.
    for (const Matrix& m : {rough_matrix(), random_matrix(40, 3, 5), poisson_2d(4), Matrix{1, {1, 2}, {1}, {3}},
                            Matrix{3, {1, 1, 1, 1}, {}, {}}})
        for (const Format& format : formats) {
            SCOPED_TRACE(std::string(format.name) + ", n = " + std::to_string(m.n));
            Array<double> x(m.n);
            for (int i = 1; i <= m.n; ++i) x(i) = 1 + i % 7;
            const Array<double> expected = times(m, x);
            // y starts with the right answer, so a format that has no product passes the last
            // loop.
            Array<double> y = expected;
            const Matrix back = format.there_and_back(m, x, y);
            // The dense form does not show the order of the entries or stored zeros. Formats that
            // promise more check it themselves.
            EXPECT_EQ(dense(m.n, m.n, back.ia, back.ja, back.a), dense(m));
            for (int i = 1; i <= m.n; ++i) EXPECT_NEAR(y(i), expected(i), 1e-12);
        }
}

TEST(Formats, OblongMatricesAreTransposedInAProduct) {
    Array<double> y(3, -1.0);
    // The matrix has rows (11, 0, 13) and (0, 22, 0), so y = 11*1, 22*2, 13*1. The -1 in y must be
    // cleared first.
    csrtmvr(3, 2, Array<double>{1, 2}, y, Array<double>{13, 11, 22}, Array<int>{3, 1, 2}, Array<int>{1, 3, 4});
    EXPECT_EQ(y, (Array<double>{11, 44, 13}));
}

TEST(Formats, TakeMoreColumnsThanRows) {
    // 2 x 7: blocks of 2 at the first and the last column, two diagonals and what is left, a band
    const Array<int> ia{1, 4, 5}, ja{7, 2, 1, 7};
    const Array<double> a{17, 12, 11, 27};
    Array<int> blocks(2), block_columns(2), offsets{5, 0}, count(1);
    Array<double> values(8, -1.0), diagonals(4, -1.0), band(7 * 7, -1.0);
    int error;
    cnr2fbr(-1, 2, 2, 4, {}, ja, ia, {}, {}, count, error);
    EXPECT_EQ(count(1), 2);
    cnr2fbr(1, 2, 2, 4, a, ja, ia, values, block_columns, blocks, error);
    // Blocks appear in the order in which the entries lead to them: column 7 belongs to block 4
    // and comes first in row 1.
    EXPECT_EQ(block_columns, (Array<int>{4, 1}));
    // Blocks are stored by columns: 17 and 27 stand in column 7, and the two zeros behind them
    // belong to column 8, which the matrix does not have.
    EXPECT_EQ(values, (Array<double>{17, 27, 0, 0, 11, 0, 12, 0}));

    Matrix rest = room(2, 4);
    int number = 2;
    // Job 1 takes the offsets as given. Offset 5 meets (1, 6) and (2, 7), offset 0 meets (1, 1)
    // and (2, 2). What lies elsewhere, 12 and 17, goes to rest.
    cnr2dia(2, number, 1, a, ja, ia, 2, diagonals, offsets, rest.a, rest.ja, rest.ia);
    EXPECT_EQ(diagonals, (Array<double>{0, 27, 11, 0}));
    EXPECT_EQ(dense(2, 7, rest.ia, rest.ja, rest.a), (Dense{{0, 12, 0, 0, 0, 0, 17}, {0, 0, 0, 0, 0, 0, 0}}));
    number = 4;
    offsets = Array<int>(4);
    diagonals = Array<double>(8);
    // Job 10 searches by itself. Four diagonals hold one entry each, so the offsets come in
    // ascending order.
    cnr2dia(2, number, 10, a, ja, ia, 2, diagonals, offsets, {}, {}, {});
    EXPECT_EQ(offsets, (Array<int>{0, 1, 5, 6}));

    int width = 0, below, above;
    // The offsets reach from 0 to 6, which takes all 7 lines of the band.
    cnr2bnd(2, a, ja, ia, 1, band, 7, width, below, above, error);
    EXPECT_EQ(error, 0);
    // Just four places hold an entry; the rest must have been cleared of their -1.
    EXPECT_EQ(std::count(band.begin(), band.end(), 0), 7 * 7 - 4);
}

// These formats keep one triangle, or both on one pattern, so they are run on symmetric matrices
// only. None of them writes a product.
const Format symmetric_formats[] = {
    {"lower rows",
     [](const Matrix& m, creals, reals) {
         Matrix lower = room_for(m), back = lower;
         const int nnz = static_cast<int>(m.ja.size());
         int error;
         cnr2slr(m.n, m.a, m.ja, m.ia, nnz, lower.a, lower.ja, lower.ia, error);
         // The diagonal entry closes each row of the lower triangle.
         for (int i = 1; i <= m.n; ++i) EXPECT_EQ(lower.ja(lower.ia(i + 1) - 1), i);
         // One place short, the call fails and returns the room it needs, not the number of a row.
         // The next call then has exactly that.
         slr2cnr1(m.n, lower.a, lower.ja, lower.ia, nnz - 1, back.a, back.ja, back.ia, error);
         EXPECT_EQ(error, nnz) << "the room it needs";
         slr2cnr1(m.n, lower.a, lower.ja, lower.ia, nnz, back.a, back.ja, back.ia, error);
         EXPECT_EQ(error, 0);
         EXPECT_EQ(srtchk(m.n, back.ia, back.ja), srtchk(m.n, m.ia, m.ja));
         return back;
     }},
    {"upper rows, in place",
     [](const Matrix& m, creals, reals) {
         Matrix back = m;
         Array<int> split(m.n);
         int error;
         // Keeps the upper triangle in the same arrays and puts the diagonal entry first in each
         // row. The arrays keep their full length, so the matrix can be expanded again in place.
         uppart(m.n, back.a, back.ja, back.ia, back.a, back.ja, back.ia);
         for (int i = 1; i <= m.n; ++i) EXPECT_EQ(back.ja(back.ia(i)), i);
         // Job 3 also sorts the rows, and split then points to the diagonal entry of each.
         slr2cnr2(3, 1, m.n, back.a, back.ja, back.ia, static_cast<int>(m.ja.size()), back.a, back.ja, back.ia,
                  split, error);
         EXPECT_EQ(error, 0);
         EXPECT_TRUE(srtchk(m.n, back.ia, back.ja));
         for (int i = 1; i <= m.n; ++i) EXPECT_EQ(back.ja(split(i)), i);
         return back;
     }},
    {"skylines",
     [](const Matrix& m, creals, reals) {
         Matrix lower = room_for(m), back = lower;
         const int nnz = static_cast<int>(m.ja.size());
         // The variant chosen for writing must be given again for reading, as the three arrange
         // the skyline differently.
         for (int variant = 0; variant <= 2; ++variant) {
             Array<double> sky(m.n * m.n, -1.0);
             Array<int> pointers(m.n + 1);
             int error;
             cnr2sky(m.n, variant, m.a, m.ja, m.ia, sky, pointers, m.n * m.n, error);
             EXPECT_EQ(error, 0);
             sky2slr(m.n, variant, sky, pointers, lower.a, lower.ja, lower.ia, nnz, error);
             EXPECT_EQ(error, 0);
             slr2cnr1(m.n, lower.a, lower.ja, lower.ia, nnz, back.a, back.ja, back.ia, error);
             EXPECT_EQ(dense(back), dense(m)) << variant;
         }
         return back;
     }},
    {"mirrored triangles",
     [](const Matrix& m, creals, reals) {
         Matrix lower = room_for(m), back = lower;
         Array<double> diagonal(m.n), upper(m.ja.size());
         // The routine has to be told whether the rows are sorted; the test passes both kinds.
         const bool sorted = srtchk(m.n, m.ia, m.ja);
         cnr2sss(m.n, m.a, m.ja, m.ia, sorted, diagonal, lower.a, lower.ja, lower.ia, upper);
         sss2cnr(m.n, back.a, back.ja, back.ia, diagonal, lower.a, lower.ja, lower.ia, upper);
         return back;
     }},
};

TEST(Formats, OfSymmetricMatricesGiveThemBack) {
    const Matrix sorted = random_matrix(30, 3, 8, true);
    Matrix reversed = sorted;  // the same matrix, rows from right to left
    for (int i = 1; i <= sorted.n; ++i)
        for (int k = sorted.ia(i), r = sorted.ia(i + 1) - 1; k < sorted.ia(i + 1); ++k, --r) {
            reversed.ja(k) = sorted.ja(r);
            reversed.a(k) = sorted.a(r);
        }
    for (const Matrix& m : {sorted, reversed})
        for (const Format& format : symmetric_formats) {
            SCOPED_TRACE(format.name);
            EXPECT_EQ(dense(format.there_and_back(m, {}, {})), dense(m));
        }
}

TEST(Formats, MirroredTrianglesMayHaveDifferentValues) {
    // The pattern is symmetric and the values are not, so upper needs its own values on the
    // pattern of lower.
    const Matrix m = convection_2d(4);
    Matrix lower = room_for(m), back = lower;
    Array<double> diagonal(m.n), upper(m.ja.size());
    cnr2sss(m.n, m.a, m.ja, m.ia, true, diagonal, lower.a, lower.ja, lower.ia, upper);
    sss2cnr(m.n, back.a, back.ja, back.ia, diagonal, lower.a, lower.ja, lower.ia, upper);
    EXPECT_EQ(dense(back), dense(m));
}

TEST(Diagonals, AreChosenByTheirEntries) {
    const Matrix m = matrix({{1, 2, 0, 9}, {3, 4, 5, 0}, {0, 6, 7, 8}, {0, 0, 9, 1}});
    Array<int> offsets(3);
    Array<double> diagonals(12);
    Matrix rest = m;
    int count = 3;
    // Job 11 chooses the three fullest diagonals and returns the others. The main one has 4
    // entries, -1 and 1 have 3 each, and the single 9 at (1, 4) remains.
    cnr2dia(4, count, 11, rest.a, rest.ja, rest.ia, 4, diagonals, offsets, rest.a, rest.ja, rest.ia);
    EXPECT_EQ(offsets, (Array<int>{0, -1, 1})) << "of equals the smallest offset first";
    // Each diagonal is indexed by row: offset -1 has nothing in row 1, offset 1 nothing in row 4,
    // and these places are zero.
    EXPECT_EQ(diagonals, (Array<double>{1, 4, 7, 1, 0, 3, 6, 9, 2, 5, 8, 0}));
    EXPECT_EQ(rest.ia, (Array<int>{1, 2, 2, 2, 2}));
    EXPECT_EQ(rest.ja(1), 4);

    Matrix cut = m;
    Array<double> diagonal(4);
    Array<int> position(4);
    // The last argument, 1, also removes the diagonal from the matrix, which closes up in place.
    diaext(4, 4, 1, cut.a, cut.ja, cut.ia, count, diagonal, position, 1);
    EXPECT_EQ(count, 3);
    EXPECT_EQ(diagonal, (Array<double>{2, 5, 8, 0}));
    EXPECT_EQ(dense(cut), (Dense{{1, 0, 0, 9}, {3, 4, 0, 0}, {0, 6, 7, 0}, {0, 0, 9, 1}}));
}

TEST(Ellpack, FromCoordinateListsTellsWhatIsWrong) {
    const Array<int> row{2, 1, 2, 3}, column{3, 1, 1, 2};
    const Array<double> value{23, 11, 21, 32};
    Array<double> coef(8, -1.0);
    Array<int> jcoef(8, -1);
    int width, error;
    // The leading dimension 2 is less than the three rows, which gives -1. In the next call row 2
    // has two entries but one place, so its number is returned and nothing is written.
    coo2ell(1, 3, 4, value, column, row, coef, jcoef, 2, 2, width, error);
    EXPECT_EQ(error, -1);
    coo2ell(1, 3, 4, value, column, row, coef, jcoef, 4, 1, width, error);
    EXPECT_EQ(error, 2);
    EXPECT_EQ(coef(1), -1);
    coo2ell(1, 3, 4, value, column, row, coef, jcoef, 4, 2, width, error);
    EXPECT_EQ(error, 0);
    EXPECT_EQ(coef, (Array<double>{11, 23, 32, -1, 0, 21, 0, -1}));
    // Padding has the value 0 and the column of its own row, 1 and 3 here, so a product can read
    // it without harm. The fourth line lies beyond the rows and keeps its -1.
    EXPECT_EQ(jcoef, (Array<int>{1, 3, 2, -1, 1, 1, 3, -1}));

    struct Case {
        Array<double> value;
        int places, error;
    };
    // A zero among the values is reported: 1 for the second entry of row 2, 2 for the only entry
    // of row 1. Too few places give -1, and width still tells the 2 that are needed.
    for (const Case& c :
         {Case{value, 2, 0}, Case{value, 1, -1}, Case{{23, 11, 0, 32}, 2, 1}, Case{{23, 0, 21, 32}, 2, 2}}) {
        coo2ell2(3, 4, c.value, column, row, coef, jcoef, 4, c.places, width, error);
        EXPECT_EQ(width, 2);
        EXPECT_EQ(error, c.error);
        EXPECT_EQ(coef(2), 23);
    }
    // This is the second place of row 1. It names column 3, whereas coo2ell named column 1 there.
    EXPECT_EQ(jcoef(5), 3) << "padding";
}

}  // namespace
}  // namespace torvenix
