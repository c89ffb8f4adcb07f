/*
 * Checks the estimate of how many entries the inverse of a triangular factor has, for two choices
 * of the pattern from which the tree is built. The fixture turns the print level in the shared
 * session on before each test and back to 0 afterwards, because the estimate is skipped at level
 * 0. An estimate that was not made shows as an untouched -1.
 */
#include "kx4/ordering/inverse_fill.h"

#include "kx4/common/session.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using testing::Matrix;
using testing::matrix;

class InverseFill : public ::testing::Test {
protected:
    void SetUp() override { session().levels.mprlev = 1; }
    void TearDown() override { session().levels.mprlev = 0; }

    static double estimate(const Matrix& m, int pattern, int format = 11) {
        double entries = -1;
        invnfill(m.n, m.ia, m.ja, m.a, format, entries, pattern);
        return entries;
    }
};

TEST_F(InverseFill, CountsTheInverseOfTheFactor) {
    const Matrix diagonal = matrix({{1, 0, 0}, {0, 2, 0}, {0, 0, 3}});
    const Matrix tridiagonal = matrix({{2, 1, 0, 0}, {1, 2, 1, 0}, {0, 1, 2, 1}, {0, 0, 1, 2}});
    const Matrix one_sided = matrix({{2, 0, 0, 0}, {1, 2, 0, 0}, {0, 0, 2, 1}, {0, 0, 0, 2}});
    const Matrix arrow = matrix({{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, {1, 1, 1, 1}});
    EXPECT_EQ(estimate(diagonal, 1), 3);
    EXPECT_EQ(estimate(diagonal, 2), 3);
    EXPECT_EQ(estimate(tridiagonal, 1), 10);
    EXPECT_EQ(estimate(tridiagonal, 2), 10);
    // Blocks {1, 2} and {3, 4} give 3 entries each, although one has its coupling below the
    // diagonal and the other above.
    EXPECT_EQ(estimate(one_sided, 1), 6);
    // Each of the first three rows depends only on the last: 2 + 2 + 2 + 1 = 7. With pattern 2 the
    // tree becomes a chain, which gives 4 + 3 + 2 + 1 = 10.
    EXPECT_EQ(estimate(arrow, 1), 7);
    EXPECT_EQ(estimate(arrow, 2), 10);  // all rows share the last column

    Matrix triangle = matrix({{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, {0, 0, 0, 1}});
    // One triangle in this format has to give the same counts as the full arrow.
    EXPECT_EQ(estimate(triangle, 1, 111), 7);
    EXPECT_EQ(estimate(triangle, 2, 111), 10);
}

TEST_F(InverseFill, SelectorAndEstimateWithoutWork) {
    const Matrix m = matrix({{1, 0}, {0, 1}});
    int pattern = 0;
    double entries = -1;
    invnfill(m.n, m.ia, m.ja, m.a, 11, entries, pattern);
    // A selector of 0 is replaced by 1 in the caller's variable.
    EXPECT_EQ(pattern, 1);
    EXPECT_EQ(entries, 2);

    entries = -1;
    invnfill(m.n, m.ia, m.ja, m.a, 12, entries, pattern);
    EXPECT_EQ(entries, -1);
    EXPECT_EQ(estimate(m, 3), -1);

    session().levels.mprlev = 0;  // nobody reads the estimate, but the selector steers the ordering
    pattern = 0;
    invnfill(m.n, m.ia, m.ja, m.a, 11, entries, pattern);
    EXPECT_EQ(pattern, 1);
    EXPECT_EQ(entries, -1);
}

}  // namespace
}  // namespace torvenix
