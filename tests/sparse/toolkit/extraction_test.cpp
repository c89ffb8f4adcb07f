/*
 * Tests the routines that cut, copy, search, filter, sort and clean matrices stored by rows, and
 * those that detect or extract blocks. Many calls pass the same arrays as input and output,
 * because working in place is part of what is promised. Modified rows also appear: there the
 * diagonal comes first, one value is unused, and the columns and values of the other entries
 * follow behind the row pointers. Expected results are written out or taken from the dense form.
 */
#include "kx4/sparse/toolkit/extraction.h"

#include <array>
#include <cmath>
#include <tuple>

#include "kx4/sparse/toolkit/fixed_blocks.h"
#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/toolkit/variable_blocks.h"
#include "tests/sparse/toolkit/matrices.h"

namespace torvenix {
namespace {

using namespace testing;

TEST(Submatrix, IsCutOutInPlace) {
    const Matrix m = rough_matrix();
    const Dense full = dense(m);
    for (const auto& [i1, i2, j1, j2] : {std::array{1, 3, 1, 3}, {2, 5, 2, 4}, {5, 5, 1, 5}, {1, 5, 1, 5}}) {
        Matrix part = m;
        int rows, columns;
        submtx(5, 1, i1, i2, j1, j2, part.a, part.ja, part.ia, rows, columns, part.a, part.ja, part.ia);
        Dense expected;
        // Bounds are inclusive and count from 1, so columns j1 to j2 are the half-open range from
        // j1 - 1 to j2.
        for (int i = i1; i <= i2; ++i)
            expected.emplace_back(full[i - 1].begin() + j1 - 1, full[i - 1].begin() + j2);
        EXPECT_EQ(dense(rows, columns, part.ia, part.ja, part.a), expected);
    }
    int rows, columns;
    // The last row lies before the first: the result has no rows, and the empty output arrays
    // suffice.
    submtx(5, 1, 4, 3, 1, 2, m.a, m.ja, m.ia, rows, columns, {}, {}, {});
    EXPECT_EQ(rows, 0);
}

TEST(Copies, StartWhereTheyAreTold) {
    const Matrix m = rough_matrix();
    // Nine entries that start at place 4 end at place 12.
    Matrix copy = room(5, 12);
    cpcsr(5, m.a, m.ja, m.ia, copy.a, copy.ja, copy.ia, 4, 1);
    EXPECT_EQ(copy.ia(1), 4);
    EXPECT_EQ(dense(copy), dense(m));

    // Pointers 4, 6, 6 say that row 1 has places 4 and 5 and row 2 has none; the diagonal is 10
    // and 1.
    const Array<int> ja{4, 6, 6, 2, 3};  // 2 modified rows
    const Array<double> a{10, 1, 0, 4, 6};
    Array<int> jb(5);
    Array<double> b(5, -5.0);
    cpmsr(2, a, ja, b, jb, 0);
    EXPECT_EQ(jb, ja);
    EXPECT_EQ(b, Array<double>(5, -5.0));
    cpmsr(2, a, ja, b, jb, 1);
    // Place 3 lies between the diagonal and the other entries and has no meaning, so it is not
    // copied and keeps its -5.
    EXPECT_EQ(b, (Array<double>{10, 1, -5, 4, 6}));
}

TEST(Entry, IsFoundInSortedAndUnsortedRows) {
    const Matrix m = rough_matrix();
    Matrix sorted = m;
    Array<int> places(m.ja.size());
    colsrt(5, sorted.a, sorted.ja, sorted.ia, places, true);
    const Dense full = dense(m);
    for (int i = 1; i <= 5; ++i)
        for (int j = 1; j <= 5; ++j)
            for (const bool in_order : {false, true}) {
                const Matrix& from = in_order ? sorted : m;
                int place = -1;
                EXPECT_EQ(getent(i, j, from.a, from.ja, from.ia, place, in_order), full[i - 1][j - 1]);
                // A place of 0 means that the entry is not stored.
                EXPECT_EQ(place != 0, full[i - 1][j - 1] != 0);
                if (place) EXPECT_EQ(from.ja(place), j);
            }
}

TEST(Filter, KeepsWhatIsLargerThanTheTolerance) {
    const Matrix m{2, {1, 5, 7}, {1, 2, 3, 4, 1, 2}, {3, -4, 0, 1, 0.5, -0.5}};
    struct Case {
        int job;
        double tolerance;
        Array<int> kept;
    };
    const double nan = std::nan("");
    // Job 1 compares with the tolerance itself, and 1 is not larger than 1. Job 2 scales it by the
    // Euclidean norm of the row: 0.6 * sqrt(26) = 3.06 leaves only -4 in row 1. Job 3 scales by
    // the largest entry: 0.7 * 4 = 2.8 keeps 3 and -4, while a tolerance of 1 keeps nothing.
    for (const Case& c : {Case{1, 0, {1, 2, 4, 1, 2}}, Case{1, 1, {1, 2}}, Case{2, 0.6, {2, 1, 2}},
                          Case{3, 0.7, {1, 2, 1, 2}}, Case{3, 1, {}}}) {
        Matrix cut = m;
        int error = 0;
        fltcnr(2, c.job, c.tolerance, cut.a, cut.ja, cut.ia, cut.a, cut.ja, cut.ia, 6, error);
        EXPECT_EQ(error, 0);
        EXPECT_EQ(Array<int>(cut.ja.part(1, cut.ia(3) - 1)), c.kept) << c.job << " " << c.tolerance;
    }
    // Every ordered comparison with NaN is false, so a filter that kept only what compares as
    // larger would lose it. The 1 beside it is dropped.
    Matrix bad{1, {1, 3}, {1, 2}, {nan, 1}};
    int error = 0;
    fltcnr(1, 1, 2, bad.a, bad.ja, bad.ia, bad.a, bad.ja, bad.ia, 2, error);
    EXPECT_EQ(bad.ia(2), 2) << "what is not a number is not small";
}

TEST(Filter, OfModifiedRowsCountsTheDiagonalInTheNorms) {
    const Array<int> ja{4, 6, 6, 2, 3};
    const Array<double> a{10, 1, 0, 4, 6};  // row 1: 10, 4, 6; row 2: 1
    // In row 1 job 3 has the limit 0.5 * 10 = 5 and keeps the 6. Job 2 has 0.5 * sqrt(152) = 6.2
    // and keeps neither. Without the diagonal both limits would be low enough to keep 4 and 6.
    for (const auto& [job, tolerance, kept] : {std::tuple{3, 0.5, 1}, {2, 0.5, 0}, {1, 0.5, 2}}) {
        Array<int> jb = ja;
        Array<double> b = a;
        int error = 0;
        fltmsr(2, job, tolerance, b, jb, b, jb, 5, error);
        EXPECT_EQ(error, 0);
        EXPECT_EQ(jb(1), 4);
        EXPECT_EQ(jb(2), 4 + kept);
        EXPECT_EQ(b(1), 10);
    }
    Array<int> jb(5);
    Array<double> b(5);
    int error = 0;
    // Row 1 needs places 4 and 5, but there are only four.
    fltmsr(2, 1, 0, a, ja, b, jb, 4, error);
    EXPECT_EQ(error, 1);
}

TEST(Rows, AreSortedWithEqualColumnsInTheirOrder) {
    // Fewer entries than rows, and two of the same column.
    Matrix m{6, {1, 4, 4, 4, 4, 4, 5}, {5, 2, 5, 1}, {1, 2, 3, 4}};
    Array<int> places(4);
    colsrt(6, m.a, m.ja, m.ia, places, true);
    EXPECT_EQ(m.ja, (Array<int>{2, 5, 5, 1}));
    EXPECT_EQ(m.a, (Array<double>{2, 1, 3, 4}));
    // places gives the former position of each entry, so other arrays can be brought into the same
    // order.
    EXPECT_EQ(places, (Array<int>{2, 1, 3, 4}));
}

TEST(Rows, AreCleanedAsFarAsAsked) {
    const Matrix m{4, {1, 1, 7, 8, 8}, {3, 1, 3, 4, 2, 1, 4}, {1, 2, 4, 0, 5, -2, 0}};
    struct Case {
        int job, values;
        Array<int> columns;
    };
    // Job 1 adds up equal columns and drops stored zeros. Column 1 stays although 2 - 2 = 0, since
    // neither part was zero. Job 2 also puts what is left of the diagonal first, and job 3 sorts.
    // Without values a zero cannot be recognised, so both entries in column 4 remain.
    for (const Case& c : {Case{0, 1, {3, 1, 3, 4, 2, 1, 4}}, Case{1, 1, {3, 1, 2}}, Case{2, 1, {1, 3, 2}},
                          Case{3, 1, {1, 2, 3}}, Case{3, 0, {1, 2, 3, 4, 4}}}) {
        Matrix clean = m;
        Array<int> split(4);
        cnrcln(c.job, c.values, 4, clean.a, clean.ja, clean.ia, split);
        EXPECT_EQ(Array<int>(clean.ja.part(1, clean.ia(5) - 1)), c.columns) << c.job;
        if (c.values) EXPECT_EQ(dense(clean), dense(m));
        // Row 2 starts at place 1 and has one entry left of the diagonal, so its second part
        // starts at place 2.
        if (c.job >= 2) EXPECT_EQ(split(2), 2);
    }
}

TEST(Rows, OfMoreColumnsThanRowsAreCleaned) {
    Matrix m{1, {1, 4}, {3, 1, 3}, {1, 2, 4}};
    cnrcln(1, 1, 1, m.a, m.ja, m.ia, {});
    EXPECT_EQ(m.ia(2), 3);
    EXPECT_EQ(dense(1, 3, m.ia, m.ja, m.a), (Dense{{2, 0, 5}}));
}

TEST(Blocks, AreDetected) {
    // Full 3 x 3 blocks on their grid.
    Matrix pattern = room(6, 27);
    fbr2cnr(0, 2, 3, 9, {}, Array<int>{2, 1, 2}, Array<int>{1, 2, 4}, {}, pattern.ja, pattern.ia);
    EXPECT_EQ(blkdet(6, pattern.ja, pattern.ia), 3);
    // Six rows cannot be cut into blocks of 4. Blocks of 2 fail for another reason: the rows have
    // 3 or 6 entries, and 3 is not a multiple of 2.
    EXPECT_EQ(blkver(6, pattern.ja, pattern.ia, 4), -1);
    EXPECT_EQ(blkver(6, pattern.ja, pattern.ia, 2), -3);
    // Place 5 is in row 2, whose columns now differ from those of row 1.
    pattern.ja(5) = 3;
    EXPECT_EQ(blkver(6, pattern.ja, pattern.ia, 3), -4);
    // Rows 1 to 3 agree again, but their columns 2, 3, 4 do not start where a block of 3 may
    // start, at 1 or 4.
    for (int k = 1; k <= 9; ++k) pattern.ja(k) = 2 + (k - 1) % 3;
    EXPECT_EQ(blkver(6, pattern.ja, pattern.ia, 3), -2);
    const Matrix bidiagonal = matrix({{1, 0}, {1, 1}});
    EXPECT_EQ(blkdet(2, bidiagonal.ja, bidiagonal.ia), 1);
}

TEST(Blocks, OfALowerTriangleAreTakenOut) {
    const Matrix m =
        matrix({{1, 0, 0, 0, 0}, {21, 1, 0, 0, 0}, {31, 32, 1, 0, 0}, {41, 0, 43, 1, 0}, {0, 52, 0, 54, 1}});
    Array<double> blocks(9, -1.0);
    Matrix rest = room_for(m);
    lbdext(5, m.a, m.ja, m.ia, blocks, 3, rest.a, rest.ja, rest.ia);
    // Each block of 3 rows takes three places for what is below its unit diagonal. Rows 4 and 5
    // fill only one of theirs, 54, and the places of the absent row 6 become zero. The -1 behind
    // them is not touched.
    EXPECT_EQ(blocks, (Array<double>{21, 31, 32, 54, 0, 0, -1, -1, -1}));
    EXPECT_EQ(rest.ia, (Array<int>{1, 1, 1, 1, 3, 4}));
    EXPECT_EQ(Array<double>(rest.a.part(1, 3)), (Array<double>{41, 43, 52}));
}

}  // namespace
}  // namespace torvenix
