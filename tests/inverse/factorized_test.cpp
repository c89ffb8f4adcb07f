/*
 * Builds two lower triangular factors of an unsymmetric matrix with fsain1, so that F2 A F1^T
 * approximates the identity and F1^T F2 the inverse. build works on factors that already exist,
 * which pattern -1 needs, while fsain1_of starts from empty ones. The tests multiply the factors
 * out densely, count the entries for the different patterns, and follow singular blocks to the
 * unit rows that replace them.
 */
#include "kx4/inverse/factorized.h"

#include "tests/inverse/inverses.h"

namespace torvenix::testing {
namespace {

struct Factors {
    Matrix f1, f2;
    // The unit row counts start at 7, so a test that expects 0 or 1 fails if fsain1 leaves them
    // alone.
    int largest = 0, unit_rows1 = 7, unit_rows2 = 7, size1 = 0, size2 = 0;
    /// F2 A F1^T
    Dense transform(const Matrix& a) const { return product(product(dense(f2), dense(a)), transposed(dense(f1))); }
};
void build(const Matrix& m, Factors& f, int pattern, double filter = 0) {
    f.f1.n = f.f2.n = m.n;
    fsain1(m.n, m.ia, m.ja, m.a, f.f1.ia, f.f1.ja, f.f1.a, f.f2.ia, f.f2.ja, f.f2.a, f.largest, pattern, filter,
           f.unit_rows1, f.unit_rows2, f.size1, f.size2);
}
Factors fsain1_of(const Matrix& m, int pattern, double filter = 0) {
    Factors f;
    build(m, f, pattern, filter);
    return f;
}

TEST(FactorizedInverse, TransformsTheMatrixToTheIdentityOnItsPattern) {
    for (const Matrix& m : {convection_2d(6, 0.9), random_matrix(40, 3, 7)})
        for (const int pattern : {0, 1, 2}) {
            SCOPED_TRACE(::testing::Message() << "order " << m.n << " pattern " << pattern);
            const Factors f = fsain1_of(m, pattern);
            // F2 is tested by its rows in F2 A. F1 enters transposed, so its row i is column i of
            // A F1^T, and the indices below are exchanged.
            const Dense left = product(dense(f.f2), dense(m)), right = product(dense(m), transposed(dense(f.f1)));
            const Dense both = f.transform(m);
            for (int i = 1; i <= m.n; ++i) {
                EXPECT_NEAR(both[i - 1][i - 1], 1, 1e-13);
                // The diagonal closes its row in both factors; the loops below rely on this when
                // they stop one entry early.
                EXPECT_EQ(f.f1.ja(f.f1.ia(i + 1) - 1), i);
                EXPECT_EQ(f.f2.ja(f.f2.ia(i + 1) - 1), i);
                for (int k = f.f2.ia(i); k < f.f2.ia(i + 1) - 1; ++k)
                    EXPECT_NEAR(left[i - 1][f.f2.ja(k) - 1], 0, 1e-13);
                for (int k = f.f1.ia(i); k < f.f1.ia(i + 1) - 1; ++k)
                    EXPECT_NEAR(right[f.f1.ja(k) - 1][i - 1], 0, 1e-13);
            }
            EXPECT_EQ(f.unit_rows1 + f.unit_rows2, 0);
            EXPECT_EQ(f.size1, f.f1.ja.size());
            EXPECT_EQ(f.size2, f.f2.ja.size());
        }
}

TEST(FactorizedInverse, OfTriangularMatricesIsExact) {
    for (const Matrix& m : {matrix({{2, 1, 0}, {0, 4, 3}, {0, 0, 5}}), matrix({{2, 0, 0}, {1, 4, 0}, {0, 3, 5}})}) {
        // Pattern 1 is wide enough to be exact: the inverse of the first matrix has an entry in
        // (1, 3), which the plain pattern lacks but the square reaches through 1 * 3.
        const Factors f = fsain1_of(m, 1);
        const Dense inverse = product(transposed(dense(f.f1)), dense(f.f2));
        const Dense r = defect(dense(m), inverse);
        for (int j = 0; j < 3; ++j) EXPECT_LT(column_norm(r, j), 1e-15);
    }
}

TEST(FactorizedInverse, Patterns) {
    const Matrix m = matrix({{4, 0.1, 0}, {0, 4, 1}, {1, 0, 4}});
    struct {
        int pattern;
        double filter;
        // F1 follows the upper triangle and F2 the lower. The plain pattern gives 3 + 2 and 3 + 1
        // entries, and the square fills both triangles. Filtering at 0.5 removes the 0.1 and the
        // places that grow through it, leaving 3 + 1 and 3 + 2.
        int size1, size2;
    } const cases[] = {{0, 0, 5, 4}, {1, 0, 6, 6}, {2, 0.5, 4, 5}};
    for (const auto& c : cases) {
        const Factors f = fsain1_of(m, c.pattern, c.filter);
        EXPECT_EQ(f.size1, c.size1) << c.pattern;
        EXPECT_EQ(f.size2, c.size2) << c.pattern;
    }
    Factors given = fsain1_of(m, 1);
    const Factors before = given;
    given.f1.a.fill(9);
    given.f2.a.fill(9);
    // The places are kept and the values computed afresh, so the 9s must vanish and the old values
    // return to the last bit.
    build(m, given, -1);
    EXPECT_EQ(given.f1.a, before.f1.a);
    EXPECT_EQ(given.f2.a, before.f2.a);
    EXPECT_NE(fatal_report([&] { fsain1_of(m, 3); }).find("1511"), std::string::npos);
}

TEST(FactorizedInverse, SingularBlocksBecomeUnitRows) {
    Matrix m = matrix({{1, 1, 0}, {1, 1, 1}, {0, 1, 2}});
    const Factors f = fsain1_of(m, 0);
    // Row 2 of either factor needs the leading block of four ones, which is singular. Row 3 uses
    // [1 1; 1 2] and is unaffected.
    EXPECT_EQ(f.unit_rows1, 1);
    EXPECT_EQ(f.unit_rows2, 1);
    EXPECT_EQ(dense(f.f2)[1], (std::vector<double>{0, 1, 0}));

    m.a(1) = 0;  // and a diagonal entry of F2 A F1^T that is 0 scales nothing
    const Factors zero = fsain1_of(m, 0);
    for (const double value : zero.f1.a) EXPECT_TRUE(std::isfinite(value));
    // The block of row 1 is now the single value 0. The row stays at 1, where a division by the
    // root of 0 would give infinity.
    EXPECT_EQ(zero.f1.a(1), 1);
}

}  // namespace
}  // namespace torvenix::testing
