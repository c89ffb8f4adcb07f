/*
 * Compares sums and products of sparse matrices with the same operations on dense ones. The helper
 * sum() supplies the dense result, also for a block added at an offset. Most routines get their
 * output arrays with ample room, and error starts at 7 so that a routine which forgets to set it
 * is noticed. Other tests cover added diagonals and the routines that only count the entries of a
 * result.
 */
#include "kx4/sparse/toolkit/algebra.h"

#include <functional>

#include "kx4/sparse/toolkit/variable_blocks.h"
#include "tests/sparse/toolkit/matrices.h"

namespace torvenix {
namespace {

using namespace testing;

/// a + factor b, with entry (1, 1) of b at (row + 1, column + 1)
Dense sum(Dense a, double factor, const Dense& b, size_t row = 0, size_t column = 0) {
    // New lines arrive empty, and the loop below widens each line with zeros. The size is the
    // larger of both needs, so nothing of a is cut off.
    a.resize(std::max(a.size(), b.size() + row));
    const size_t width = std::max(a[0].size(), b[0].size() + column);
    for (auto& line : a) line.resize(width);
    for (size_t i = 0; i < b.size(); ++i)
        for (size_t j = 0; j < b[i].size(); ++j) a[row + i][column + j] += factor * b[i][j];
    return a;
}

// A is 20 x 30, B is 30 x 30, C is 20 x 30, all cut from square matrices.
TEST(ToolkitAlgebra, AgreesWithDenseMatrices) {
    // With rows * columns places even a full result fits, so lack of room cannot influence the
    // comparison.
    constexpr int rows = 20, columns = 30, most = rows * columns;
    const Matrix a = random_matrix(columns, 3, 21), b = random_matrix(columns, 3, 22);
    const Dense da = dense(rows, columns, a.ia, a.ja, a.a), db = dense(b);
    const Dense dc = dense(rows, columns, b.ia, b.ja, b.a);
    struct Operation {
        const char* name;
        Dense expected;
        std::function<void(int job, Matrix& m, int& error)> run;
    };
    const Operation operations[] = {
        {"A B", product(da, db),
         [&](int job, Matrix& m, int& error) {
             csrmmul(rows, columns, job, a.a, a.ja, a.ia, b.a, b.ja, b.ia, m.a, m.ja, m.ia, most, error);
         }},
        {"A + C", sum(da, 1, dc),
         [&](int job, Matrix& m, int& error) {
             csrsum(rows, columns, job, a.a, a.ja, a.ia, b.a, b.ja, b.ia, m.a, m.ja, m.ia, most, error);
         }},
        {"A + C merged", sum(da, 1, dc),
         [&](int job, Matrix& m, int& error) {
             csrsumo(rows, columns, job, a.a, a.ja, a.ia, b.a, b.ja, b.ia, m.a, m.ja, m.ia, most, error);
             EXPECT_TRUE(srtchk(rows, m.ia, m.ja));
         }},
        {"A - 2 C merged", sum(da, -2, dc),
         [&](int, Matrix& m, int& error) {
             csrsumso2(rows, columns, a.a, a.ja, a.ia, -2, b.a, b.ja, b.ia, m.a, m.ja, m.ia, most, error);
         }},
    };
    // Each operation runs twice: job 1 computes the values, job 0 only the pattern, which has to
    // be the same. The last one has no job and simply repeats its work.
    for (const Operation& operation : operations) {
        SCOPED_TRACE(operation.name);
        Matrix result = room(rows, most), pattern = result;
        int error = 7;
        operation.run(1, result, error);
        EXPECT_EQ(error, 0);
        EXPECT_LT(largest_difference(dense(rows, columns, result.ia, result.ja, result.a), operation.expected),
                  1e-12);
        pattern.a.fill(-5);
        operation.run(0, pattern, error);
        EXPECT_EQ(pattern.ia, result.ia);
        // Equal pointers already prove equal row lengths; the first 50 columns are compared as
        // well.
        EXPECT_EQ(Array<int>(pattern.ja.part(1, 50)), Array<int>(result.ja.part(1, 50)));
    }
}

TEST(ToolkitAlgebra, AddsATransposedMatrix) {
    constexpr int rows = 20, columns = 30, most = rows * columns;
    const Matrix a = random_matrix(columns, 3, 23);
    // Pointers 2 to 31 are all 4, so rows 2 to 30 are empty. The three entries of row 1 land in
    // column 1 of the sum, in rows 7, 20 and 1.
    Matrix b{columns, Array<int>(columns + 1, 4), {7, 20, 1}, {2, 3, 4}}, c = room(rows, most);
    b.ia(1) = 1;  // all in the first row: fewer entries than there are rows
    const Dense da = dense(rows, columns, a.ia, a.ja, a.a);
    const Dense bt = transposed(dense(columns, rows, b.ia, b.ja, b.a));
    int error = 7;
    // The job doubles as the sign: 1 adds the transposed matrix and -1 subtracts it.
    for (const int job : {1, -1}) {
        csrsumt(rows, columns, job, a.a, a.ja, a.ia, b.a, b.ja, b.ia, c.a, c.ja, c.ia, most, error);
        EXPECT_EQ(error, 0);
        EXPECT_EQ(dense(rows, columns, c.ia, c.ja, c.a), sum(da, job, bt));
    }
    csrsumst(rows, columns, a.a, a.ja, a.ia, 0.5, b.a, b.ja, b.ia, c.a, c.ja, c.ia, most, error);
    EXPECT_EQ(dense(rows, columns, c.ia, c.ja, c.a), sum(da, 0.5, bt));
}

TEST(ToolkitAlgebra, AddsABlockAnywhere) {
    const Matrix a = random_matrix(6, 2, 25), b = random_matrix(3, 1, 26);
    struct Place {
        int row, column, rows, columns;
    };
    // The result grows only as far as the block reaches: a 3 x 3 block at (5, 2) ends in row 7 and
    // column 4, which gives 7 x 6. At (9, 8) it lies clear of a, and rows 7 and 8 stay empty.
    for (const Place& at : {Place{1, 1, 6, 6}, Place{2, 3, 6, 6}, Place{5, 2, 7, 6}, Place{9, 8, 11, 10}}) {
        Matrix c = room(20, 200);
        int rows, columns, error = 7;
        blkadd(6, 6, a.a, a.ja, a.ia, at.row, at.column, 1, 3, 3, b.a, b.ja, b.ia, rows, columns, c.a, c.ja, c.ia,
               200, error);
        EXPECT_EQ(error, 0);
        EXPECT_EQ(rows, at.rows);
        EXPECT_EQ(columns, at.columns);
        EXPECT_EQ(dense(rows, columns, c.ia, c.ja, c.a), sum(dense(a), 1, dense(b), at.row - 1, at.column - 1));
    }
}

TEST(ToolkitAlgebra, CompletesTheDiagonalItAddsTo) {
    const Matrix a = rough_matrix();  // rows 3 and 4 lack their diagonal entry
    const int entries = a.ia(6) - 1;
    Matrix shifted = a;
    // The shift works in place, so the two missing diagonal entries need their room beforehand.
    shifted.ja.resize(entries + 2);
    shifted.a.resize(entries + 2);
    csrshf(5, shifted.a, shifted.ja, shifted.ia, 100);
    EXPECT_EQ(shifted.ia, (Array<int>{1, 3, 6, 7, 9, 12}));
    // A missing diagonal entry goes to the end of its row: row 3 becomes {3} and row 4 becomes {2,
    // 4}. The other entries keep their order.
    EXPECT_EQ(shifted.ja, (Array<int>{4, 1, 3, 5, 2, 3, 2, 4, 5, 1, 4}));
    EXPECT_EQ(shifted.a, (Array<double>{14, 111, 23, 25, 122, 100, 42, 100, 155, 51, 54}));

    Matrix b = room(5, entries + 2);
    csradg(5, 1, a.a, a.ja, a.ia, Array<double>{1, 2, 3, 4, 5}, b.a, b.ja, b.ia);
    EXPECT_EQ(b.ja, shifted.ja);
    EXPECT_EQ(b.a, (Array<double>{14, 12, 23, 25, 24, 3, 42, 4, 60, 51, 54}));
}

TEST(ToolkitAlgebra, MeasuresPatterns) {
    const Matrix a = random_matrix(30, 3, 27), b = random_matrix(30, 3, 28);
    Matrix c = room(30, 900);
    Array<int> lengths(30);
    int entries, error;
    // Refers to c, entries and lengths as they are at the time of the call, so the pattern in c
    // must be computed anew before each use.
    const auto expect_lengths_of_c = [&] {
        EXPECT_EQ(entries, c.ia(31) - 1);
        for (int i = 1; i <= 30; ++i) EXPECT_EQ(lengths(i), c.ia(i + 1) - c.ia(i));
    };
    // With job 0 the values are not needed, and empty arrays stand in for them.
    csrmmul(30, 30, 0, {}, a.ja, a.ia, {}, b.ja, b.ia, {}, c.ja, c.ia, 900, error);
    prddeg(30, 30, 30, a.ja, a.ia, b.ja, b.ia, lengths, entries);
    expect_lengths_of_c();
    csrsum(30, 30, 0, {}, a.ja, a.ia, {}, b.ja, b.ia, {}, c.ja, c.ia, 900, error);
    sumdeg(30, 30, a.ja, a.ia, b.ja, b.ia, lengths, entries);
    expect_lengths_of_c();
}

}  // namespace
}  // namespace torvenix
