/*
 * Measures bands, counts, dominance and symmetry of small matrices and compares them with numbers
 * worked out by hand or from a dense copy. The tests share the constant tridiagonal matrix, and
 * rough_matrix() adds unsorted and empty rows. Where a routine wants columns as well as rows,
 * transpose() supplies them, since the rows of the transpose are the columns of the matrix. Where
 * one triangle stands for a symmetric matrix, upper_part() supplies it.
 */
#include "kx4/sparse/toolkit/statistics.h"

#include <cmath>

#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/toolkit/triangular_formats.h"
#include "tests/sparse/toolkit/matrices.h"

namespace torvenix {
namespace {

using namespace testing;

// It has 5 + 4 + 4 = 13 entries. The pattern is symmetric but the values are not, so it can serve
// as its own transpose only where values play no part.
const Matrix tridiagonal =
    matrix({{4, 1, 0, 0, 0}, {2, 4, 1, 0, 0}, {0, 2, 4, 1, 0}, {0, 0, 2, 4, 1}, {0, 0, 0, 2, 4}});

Matrix transpose(const Matrix& m) {
    Matrix t = room_for(m);
    csrtcs(m.n, 1, 1, m.a, m.ja, m.ia, t.a, t.ja, t.ia);
    return t;
}
// The arrays keep room for every entry of m, so the number of entries in the result is upper.ia(n
// + 1) - 1, not the size of upper.ja.
Matrix upper_part(const Matrix& m) {
    Matrix upper = room_for(m);
    uppart(m.n, m.a, m.ja, m.ia, upper.a, upper.ja, upper.ia);
    return upper;
}

TEST(Statistics, OfBands) {
    const Matrix& m = tridiagonal;
    int below, above, widest, diagonals;
    double width;
    bndwth(5, m.a, m.ja, m.ia, below, above);
    EXPECT_EQ(std::pair(below, above), std::pair(1, 1));
    // The only entry is (1, 3). The widths are signed, so the lower one is 1 - 3 = -2 rather than
    // 0.
    const Matrix strictly_upper{3, {1, 2, 2, 2}, {3}, {1}};
    bndwth(3, strictly_upper.a, strictly_upper.ja, strictly_upper.ia, below, above);
    EXPECT_EQ(std::pair(below, above), std::pair(-2, 2));
    const Matrix lower = transpose(upper_part(m));  // bidiagonal
    bndwid(5, lower.ja, lower.ia, below, above, widest, width);
    // The rows span 1, 2, 2, 2 and 2 columns, which makes the mean width 9 / 5.
    EXPECT_EQ(std::tuple(below, above, widest, width), std::tuple(1, 0, 2, 9.0 / 5));
    EXPECT_EQ(skylcnt(5, 0, m.ja, m.ia, m.ja, m.ia), 13);
    EXPECT_EQ(skylcnt(5, 1, m.ja, m.ia, m.ja, m.ia), 9);
    // Row i reaches from column 1 to the diagonal and counts i places. The sum, 2450035000, is
    // more than a 32-bit int can hold.
    constexpr int many = 70000;
    const Array<int> first_column(many, 1);
    Array<int> pointers(many + 1);
    for (int i = 1; i <= many + 1; ++i) pointers(i) = i;
    EXPECT_EQ(skylcnt(many, 1, first_column, pointers, first_column, pointers),
              std::int64_t{many} * (many + 1) / 2);

    Array<int> entries(9), offsets(10);
    Array<double> percent(10);
    diacnt(5, m.ja, m.ia, entries, diagonals);
    // Place 5 is the main diagonal and place 5 + d the one with offset d, so the 2n - 1 = 9 places
    // cover offsets -4 to 4.
    EXPECT_EQ(entries, (Array<int>{0, 0, 0, 4, 5, 4, 0, 0, 0}));
    EXPECT_EQ(diagonals, 3);
    // The main diagonal holds 5 of the 13 entries. Its two neighbours would bring the share to 100
    // percent, past the 99 allowed, so the band is not widened.
    EXPECT_EQ(bandpct(5, m.ja, m.ia, entries, 99), 0);
    EXPECT_EQ(bandpct(5, m.ja, m.ia, entries, 100), 3) << "ends at the last diagonal";
    for (const int least : {10, 0}) {  // no diagonal without entries is of importance
        // impdiag negates the counts of the diagonals it picks, so each round needs a fresh copy.
        // The picks go by falling count, and percent adds up their shares, hence 100 at the third.
        Array<int> counts = entries;
        int found;
        impdiag(5, 13, counts, least, found, offsets, percent);
        EXPECT_EQ(found, 3);
        EXPECT_EQ(Array<int>(offsets.part(1, 3)), (Array<int>{0, 1, -1}));
        EXPECT_EQ(percent(3), 100);
        EXPECT_EQ(counts, (Array<int>{0, 0, 0, -4, -5, -4, 0, 0, 0}));
    }
}

TEST(Statistics, OfRowsAndColumns) {
    const Matrix m = rough_matrix(), t = transpose(m);
    int above, below, on, most[2], fewest[2], empty[2];
    lunzcnt(5, m.ja, m.ia, above, below, on);
    EXPECT_EQ(std::tuple(above, below, on), std::tuple(3, 3, 3));
    // The pointers of t give the column counts 2, 2, 1, 2, 2 and those of m the row counts 2, 3,
    // 0, 1, 3. Index 0 of the results is for columns, index 1 for rows.
    rcnzcnt(5, 0, t.ja, t.ia, m.ia, most[0], fewest[0], most[1], fewest[1], empty[0], empty[1]);
    EXPECT_EQ(std::tuple(most[0], fewest[0], empty[0]), std::tuple(2, 1, 0));
    EXPECT_EQ(std::tuple(most[1], fewest[1], empty[1]), std::tuple(3, 0, 1));

    // One triangle stands for the whole matrix.
    const Matrix upper = upper_part(tridiagonal), lower = transpose(upper);
    // Row i of the whole matrix has its entries in upper and lower together, less the diagonal one
    // they share: row 2 has 2 + 2 - 1 = 3.
    rcnzcnt(5, 1, lower.ja, lower.ia, upper.ia, most[0], fewest[0], most[1], fewest[1], empty[0], empty[1]);
    EXPECT_EQ(std::pair(most[0], fewest[0]), std::pair(3, 2));

    double mean, deviation;
    rowavsd(5, m.ja, m.ia, mean, deviation);
    EXPECT_DOUBLE_EQ(mean, 1.8);
    EXPECT_DOUBLE_EQ(deviation, std::sqrt(6.8 / 5));
    nzdist(5, 13, tridiagonal.a, tridiagonal.ja, tridiagonal.ia, mean, deviation);
    EXPECT_DOUBLE_EQ(mean, 8.0 / 13);
    // Eight entries lie at distance 1 and five at 0, so the variance is 8/13 - (8/13)^2 = 40/169.
    EXPECT_DOUBLE_EQ(deviation, std::sqrt(40.0) / 13);

    Array<int> place(5);
    dgadr(5, m.ja, m.ia, place);
    EXPECT_EQ(place, (Array<int>{2, 5, 0, 0, 7}));
    // The first entry on or above the diagonal is the first in storage order: row 2 gives place 3,
    // column 3, although its diagonal entry comes later.
    upfrst(5, m.ja, m.ia, place);
    EXPECT_EQ(place, (Array<int>{1, 3, 0, 0, 7}));
}

TEST(Statistics, OfDominance) {
    const Matrix m = matrix({{3, 1, 1}, {0, 3, 4}, {0, 1, 6}}), t = transpose(m);
    double rows, columns;
    // Equality or more counts as dominance by magnitude. Row 2 fails with 3 against 4, while each
    // column passes, the third with 6 against 1 + 4.
    ddomfr(3, 0, 1, m.a, m.ja, m.ia, t.a, t.ia, rows, columns);
    EXPECT_DOUBLE_EQ(rows, 2.0 / 3);
    EXPECT_DOUBLE_EQ(columns, 1);
    ddomfr(3, 0, 0, {}, m.ja, m.ia, {}, t.ia, rows, columns);
    EXPECT_EQ(rows + columns, 0);
    const Matrix upper = upper_part(matrix({{3, 1, 1}, {1, 3, 4}, {1, 4, 6}})), lower = transpose(upper);
    // Row 2 needs its mirrored entry too: 3 against 1 + 4.
    ddomfr(3, 1, 1, upper.a, upper.ja, upper.ia, lower.a, lower.ia, rows, columns);
    EXPECT_DOUBLE_EQ(rows, 2.0 / 3);
}

TEST(Statistics, OfSymmetry) {
    const Matrix symmetric = random_matrix(30, 3, 41, true), general = random_matrix(30, 3, 42);
    const Matrix upper = upper_part(symmetric);
    const double norm = fnormcs(30, 0, symmetric.a, symmetric.ja, symmetric.ia);
    EXPECT_NEAR(fnormcs(30, 1, upper.a, upper.ja, upper.ia), norm, 1e-12);

    for (const Matrix& m : {symmetric, general, upper}) {
        const Dense full = dense(m);
        double even = 0, odd = 0;
        int mirrored = 0;
        for (int i = 0; i < 30; ++i)
            for (int j = 0; j < 30; ++j) {
                // The matrix splits into the even part (A + A') / 2 and the odd part (A - A') / 2,
                // and these sums are their squared norms. A mirrored pair is counted from both
                // sides, a diagonal entry once.
                even += std::pow((full[i][j] + full[j][i]) / 2, 2);
                odd += std::pow((full[i][j] - full[j][i]) / 2, 2);
                mirrored += full[i][j] != 0 && full[j][i] != 0;
            }
        Matrix t = room_for(m);
        int matched;
        double ratio, norm_even, norm_odd;
        symmatch(30, 0, m.a, m.ja, m.ia, t.a, t.ja, t.ia, matched, ratio, norm_even, norm_odd);
        EXPECT_EQ(matched, mirrored);
        EXPECT_DOUBLE_EQ(ratio, static_cast<double>(mirrored) / (m.ia(31) - 1));
        EXPECT_NEAR(norm_even, std::sqrt(even), 1e-10);
        // For the symmetric matrix the true norm is 0, and the root enlarges rounding: an error of
        // 1e-14 under it becomes 1e-7.
        EXPECT_NEAR(norm_odd, std::sqrt(odd), 1e-6);  // a difference of squares
    }
}

}  // namespace
}  // namespace torvenix
