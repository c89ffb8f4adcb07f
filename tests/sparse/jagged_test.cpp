/*
 * Checks the conversion of compressed rows into jagged diagonals: one small layout is compared
 * entry by entry, the others are multiplied with a vector and held against the matrix itself. Rows
 * are sorted by decreasing length first, so row i of a result belongs to row perm(i) of the
 * matrix. Indices and pointers count from 1.
 */
#include "kx4/sparse/jagged.h"

#include "kx4/sparse/products.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::matrix;
using testing::Matrix;

TEST(Jagged, LaysOutASmallMatrix) {
    const Array<int> ia{1, 3, 6, 7}, ja{1, 2, 1, 2, 3, 3};
    const Array<double> a{4, 2, 1, 5, 2, 6};
    Array<int> perm(3), jdptr(4), jao(6, 0), blkjd(2);
    Array<double> ao(6);
    int diagonals;
    jdgaps(3, ia, ja, a, perm, diagonals, jdptr, jao, ao, 1, blkjd, Array<int>{1, 4});
    // The rows have 2, 3 and 1 entries, hence the order 2, 1, 3. The first jagged diagonal holds
    // the matrix diagonal 5, 4, 6 with zeros for its columns; then come 1 and 2 from rows 2 and 1,
    // and last the 2 of row 2.
    EXPECT_EQ(perm, (Array<int>{2, 1, 3}));
    EXPECT_EQ(ao, (Array<double>{5, 4, 6, 1, 2, 2}));
    EXPECT_EQ(jao, (Array<int>{0, 0, 0, 1, 2, 3}));
    EXPECT_EQ(jdptr, (Array<int>{1, 4, 6, 7}));
    EXPECT_EQ(blkjd, (Array<int>{1, 4}));
    EXPECT_EQ(diagonals, 3);
}

// With any partition, also with a row that is longer than its block.
TEST(Jagged, PartitionedProductIsThatOfTheMatrix) {
    Matrix m = testing::random_matrix(50, 3, 5);
    // The second partition has an empty block, from 4 to 4, and one of the single row 3.
    for (const Array<int>& blocks : {Array<int>{1, 51}, Array<int>{1, 3, 4, 4, 30, 51}}) {
        const int n = m.n, count = static_cast<int>(blocks.size()) - 1;
        Array<int> perm(n), jdptr(500), jao(m.ja.size()), blkjd(count + 1);
        Array<double> ao(m.a.size()), x(n), y(n);
        int diagonals;
        jdgaps(n, m.ia, m.ja, m.a, perm, diagonals, jdptr, jao, ao, count, blkjd, blocks);
        for (int i = 1; i <= n; ++i) x(i) = i;
        pmjmv(count, blkjd, blocks, jdptr, jao, ao, x, y, perm);
        const Array<double> expected = testing::times(m, x);
        for (int i = 1; i <= n; ++i) EXPECT_NEAR(y(i), expected(perm(i)), 1e-12);
    }
}

TEST(Jagged, LeavesTheDiagonalOut) {
    const Matrix m = testing::random_matrix(30, 4, 6);
    Array<int> perm(30), jdptr(31), jao(m.ja.size());
    Array<double> ao(m.a.size()), x(30, 1.0), y(30);
    int njd;
    csrjdo(30, m.ia, m.ja, m.a, perm, njd, jdptr, jao, ao);
    // The last jagged diagonal is empty, and the total lacks the 30 entries of the matrix
    // diagonal.
    EXPECT_EQ(jdptr(njd), jdptr(njd + 1));
    EXPECT_EQ(jdptr(njd), m.ia(31) - 30);
    jadmv(30, njd, jdptr, jao, ao, x, y);
    const auto full = testing::dense(m);
    const Array<double> sums = testing::times(m, x);
    for (int i = 1; i <= 30; ++i) EXPECT_NEAR(y(i), sums(perm(i)) - full[perm(i) - 1][perm(i) - 1], 1e-12);
}

TEST(Jagged, SplitsAMatrixAtItsDiagonal) {
    for (const bool with_diagonal : {false, true}) {
        Matrix m = testing::random_matrix(20, 4, 7);
        const auto full = testing::dense(m);
        const int n = m.n, nnz = m.ia(n + 1) - 1, size = 2 * nnz + 2;
        Array<int> split(n + 1), perml(n), permu(n), iu(n + 1), jao(nnz + 2 * n);
        Array<double> ao(nnz + 2 * n), x(n), lower(n), upper(n);
        // On entry split(i) is the place of the diagonal entry of row i; after the call split
        // holds the pointers of the upper part, and m.ia those of the lower.
        for (int i = 1; i <= n; ++i)
            for (int p = m.ia(i); p < m.ia(i + 1); ++p)
                if (m.ja(p) == i) split(i) = p;
        m.ja.resize(size);
        m.a.resize(size);
        int njdl, njdu;
        errword error;
        (with_diagonal ? ilumja : ilujad)(n, n, size, m.ia, m.ja, m.a, perml, permu, njdl, njdu, split, iu, jao, ao,
                                          error);
        for (int i = 1; i <= n; ++i) x(i) = 1 + i;
        if (with_diagonal) {
            // mjamv gets the upper part as arrays that begin at place second, so its pointers must
            // be shifted to start at 1. jadmv below reads the whole arrays and takes the pointers
            // as they are.
            const int second = split(1);
            mjamv(n, njdl, m.ia, jao, ao, x, lower, perml);
            for (int k = 1; k <= njdu + 1; ++k) split(k) -= second - 1;
            mjamv(n, njdu, split, jao.from(second), ao.from(second), x, upper, permu);
        } else {
            jadmv(n, njdl, m.ia, jao, ao, x, lower);
            jadmv(n, njdu, split, jao, ao, x, upper);
        }
        for (int i = 1; i <= n; ++i) {
            double below = 0, above = 0;
            for (int j = 1; j <= n; ++j) {
                if (j < perml(i)) below += full[perml(i) - 1][j - 1] * x(j);
                if (j > permu(i)) above += full[permu(i) - 1][j - 1] * x(j);
            }
            EXPECT_NEAR(lower(i), below, 1e-12);
            EXPECT_NEAR(upper(i), above, 1e-12);
        }
    }
}

TEST(Jagged, NeedsRoomToSplit) {
    // For these four entries the test above would have passed 2 * 4 + 2 = 10 places.
    Array<int> ia{1, 3, 5}, ja{1, 2, 1, 2}, split{1, 4}, perm(2), iu(3), jao(4);
    Array<double> a{1, 2, 3, 4}, ao(4);
    int njd;
    errword error;
    const std::string report = testing::fatal_report([&] {
        ilujad(2, 2, 6, ia, ja, a, perm, perm, njd, njd, split, iu, jao, ao, error);  // 5 + 1 places are not enough
    });
    EXPECT_NE(report.find("Dimension MMAX too small"), std::string::npos);
    EXPECT_EQ(error.number, 2);
}

}  // namespace
}  // namespace torvenix
