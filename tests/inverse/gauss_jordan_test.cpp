/*
 * Runs igjordan, an incomplete Gauss-Jordan inversion, and compares its rows with the exact
 * inverse or with values worked out by hand. igjordan_of passes the available space in and checks
 * that the arrays end up with the size reported back. The tests then vary the row limit and the
 * drop tolerance, and cover zero pivots, unsorted rows and the question for the dropping type.
 */
#include "kx4/inverse/gauss_jordan.h"

#include "tests/inverse/inverses.h"

namespace torvenix::testing {
namespace {

struct Inverse {
    Matrix by_rows;
    // data_size goes in as the space to start with and comes out as the final size of the arrays.
    int data_size = 1000, modifications = 7;
};
Inverse igjordan_of(const Matrix& m, int lfil, double drop, int data_size = 1000) {
    Inverse inverse{Matrix{m.n, {}, {}, {}}, data_size};
    Matrix& rows = inverse.by_rows;
    igjordan(m.n, m.ia, m.ja, m.a, rows.ia, rows.ja, rows.a, inverse.data_size, inverse.modifications, 1.1e-16,
             lfil, drop);
    EXPECT_EQ(rows.ja.size(), inverse.data_size);
    EXPECT_EQ(rows.a.size(), inverse.data_size);
    return inverse;
}

TEST(GaussJordanInverse, WithoutDroppingItIsTheInverse) {
    for (const Matrix& m : {convection_2d(5), random_matrix(30, 4, 1), matrix({{2, 1, 0}, {0, 4, 3}, {0, 0, 5}})}) {
        // Ten places are too few, since convection_2d(5) has 25 diagonal entries alone; the arrays
        // have to grow on the way. Space that is left over is not trimmed, as the diagonal matrix
        // below shows with 1000.
        const Inverse inverse = igjordan_of(m, m.n, 0, 10);
        const Dense r = defect(dense(m), dense(inverse.by_rows));
        for (int j = 0; j < m.n; ++j) EXPECT_LT(column_norm(r, j), 1e-13);
        EXPECT_EQ(inverse.modifications, 0);
    }
    const Inverse diagonal = igjordan_of(matrix({{2, 0}, {0, -4}}), 5, 0.1);
    EXPECT_EQ(dense(diagonal.by_rows), (Dense{{0.5, 0}, {0, -0.25}}));
    EXPECT_EQ(diagonal.data_size, 1000);
}

TEST(GaussJordanInverse, RowsAreLimitedAndSmallEntriesDropped) {
    const Matrix m = convection_2d(6, 0.9);
    const auto norm = [&](const Matrix& inverse) {
        const Dense r = defect(dense(m), dense(inverse));
        double sum = 0;
        for (int j = 0; j < m.n; ++j) sum += column_norm(r, j);
        return sum;
    };
    // Large enough for the first tolerance to pass; after that, a tolerance ten times smaller must
    // cut the error by at least 40 percent.
    double before = 1e9;
    for (const double drop : {0.1, 0.01, 0.001}) {
        const double now = norm(igjordan_of(m, m.n, drop).by_rows);
        EXPECT_LT(now, 0.6 * before);
        before = now;
    }
    for (const int lfil : {-3, 0, 1, 2, 5}) {
        const Matrix rows = igjordan_of(m, lfil, 0).by_rows;
        // A limit below 2 acts like 2, so there is room for the diagonal and one more entry.
        for (int i = 1; i <= m.n; ++i) EXPECT_LE(rows.ia(i + 1) - rows.ia(i), std::max(lfil, 2));
    }
    // Of U = [1 0.5 0.25; 1 0; 1] the larger entry stays.
    const Matrix upper = matrix({{4, 2, 1}, {0, 1, 0}, {0, 0, 1}});
    EXPECT_EQ(dense(igjordan_of(upper, 2, 0).by_rows), (Dense{{0.25, -0.5, 0}, {0, 1, 0}, {0, 0, 1}}));
}

TEST(GaussJordanInverse, ZeroPivotsAreReplacedAndLeftAlone) {
    Matrix m = matrix({{1, 2, 0}, {3, 1, 1}, {0, 1, 5}});
    m.a(1) = 0;
    const Inverse inverse = igjordan_of(m, 3, 0.5);
    EXPECT_EQ(inverse.modifications, 1);
    // Rows 2 and 3 then form [1 1; 1 5], whose inverse starts with 1.25 and -0.25; the latter
    // falls below the tolerance of 0.5.
    EXPECT_EQ(dense(inverse.by_rows)[1], (std::vector<double>{0, 1.25, 0}));  // row 1 is not subtracted

    Matrix zero = matrix({{1, 0}, {0, 2}});
    zero.a(1) = 0;
    const Matrix rows = igjordan_of(zero, 2, 0.5).by_rows;
    // The pivot 0 is replaced by the tolerance 0.5, and its inverse is 2.
    EXPECT_DOUBLE_EQ(rows.a(1), 2);
}

TEST(GaussJordanInverse, RefusesRowsThatAreNotSorted) {
    Matrix m = matrix({{1, 2}, {3, 4}});
    // The column numbers of row 1 now read 2, 1.
    std::swap(m.ja(1), m.ja(2));
    EXPECT_NE(fatal_report([&] { igjordan_of(m, 5, 0); }).find("1033"), std::string::npos);
}

TEST(GaussJordanInverse, AsksForTheDroppingType) {
    int type = 4;
    ScriptedConsole console("1\n");
    // With 0 nothing is asked, and the waiting input stays unread for the second call.
    idroptyp(0, type);
    EXPECT_EQ(type, 4);
    EXPECT_EQ(console.transcript(), "");
    idroptyp(1, type);
    EXPECT_EQ(type, 1);
    EXPECT_EQ(console.transcript(), "\n  enter dropping type >\n   <=   0: absolute\n   =    1: relative\n");
}

}  // namespace
}  // namespace torvenix::testing
