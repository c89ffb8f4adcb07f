#include <cmath>

#include "kx4/incomplete/ilu0.h"
#include "kx4/incomplete/ilu0_pivoting.h"
#include "kx4/incomplete/ilu1.h"
#include "kx4/incomplete/ilut.h"
#include "kx4/incomplete/ilut_pivoting.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

struct Factor {
    Array<int> ptr, dpos, ind, perm;
    Array<double> val;
    int modifications = 0, size = 0, size_l = 0, size_u = 0, data_size = 0, lsize = 0;

    double pivot(int i) const { return 1 / val(dpos(i)); }
    /// L U; the layout is checked on the way.
    Dense product() const {
        const int n = static_cast<int>(ptr.size()) - 1;
        Dense l(n, std::vector<double>(n)), u = l;
        for (int i = 1; i <= n; ++i) {
            EXPECT_EQ(ind(dpos(i)), i);
            l[i - 1][i - 1] = 1;
            u[i - 1][i - 1] = pivot(i);
            for (int k = ptr(i); k < dpos(i); ++k) {
                EXPECT_LT(ind(k), i);
                l[i - 1][ind(k) - 1] = val(k);
            }
            for (int k = dpos(i) + 1; k < ptr(i + 1); ++k) {
                EXPECT_GT(ind(k), i);
                u[i - 1][ind(k) - 1] = val(k);
            }
        }
        return testing::product(l, u);
    }
    /// The row of L and U together, by column; the pivot itself stands on the diagonal.
    std::vector<double> row(int i) const {
        std::vector<double> full(ptr.size() - 1);
        for (int k = ptr(i); k < ptr(i + 1); ++k) full[ind(k) - 1] = k == dpos(i) ? 1 / val(k) : val(k);
        return full;
    }
};

constexpr double tolerance = 1.1e-16;

Factor ilu0_of(const Matrix& m) {
    Factor f;
    ilu0(m.n, m.ia, m.ja, m.a, f.ptr, f.dpos, f.ind, f.val, tolerance, f.modifications, f.size, f.size_l);
    return f;
}
Factor ilu1_of(const Matrix& m) {
    Factor f;
    f.data_size = m.ia(m.n + 1) - 1;
    ilu1(0, 0, 0, m.n, m.ia, m.ja, m.a, f.ptr, f.dpos, f.ind, f.val, f.data_size, tolerance, f.modifications,
         f.size, f.size_l);
    return f;
}
Factor ilut_of(const Matrix& m, double drop_tolerance, int lsize, int dropping = 0) {
    Factor f;
    int info = 7;
    f.lsize = lsize;
    ilut1(m.n, m.ia, m.ja, m.a, f.ptr, f.dpos, f.ind, f.val, f.data_size, tolerance, f.modifications,
          drop_tolerance, f.lsize, dropping, f.size, f.size_l, f.size_u, info);
    EXPECT_EQ(info, 0);
    return f;
}
/// The columns of the matrix are renumbered. The factor takes the place of `f`.
Factor ilutp_of(Matrix& m, double pivot_tolerance, double drop_tolerance, int lsize, Factor f = {}) {
    double smallest_pivot = 0;
    ilutp1(m.n, m.ia, m.ja, m.a, f.ptr, f.dpos, f.ind, f.val, f.perm, f.data_size, pivot_tolerance, drop_tolerance,
           lsize, smallest_pivot, 0);
    return f;
}
Factor ilup0_of(Matrix& m, Factor f = {}) {
    ilup0(m.n, m.ia, m.ja, m.a, f.ptr, f.dpos, f.ind, f.val, tolerance, f.modifications, f.size, f.size_l, f.perm);
    return f;
}

/// Nonsymmetric, with a diagonal that is too small to be a pivot in every third row.
Matrix weak_diagonal(int n, unsigned seed) {
    Matrix m = random_matrix(n, 4, seed);
    for (int i = 1; i <= n; i += 3)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) == i) m.a(k) = 0;
    return m;
}

Matrix tridiagonal(int n) {
    Matrix m{n, {1}, {}, {}};
    for (int i = 1; i <= n; ++i) {
        for (int j = std::max(1, i - 1); j <= std::min(n, i + 1); ++j) {
            m.ja.append(j);
            m.a.append(i == j ? 10 : 1 + 0.1 * j);
        }
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

TEST(Ilu, WithoutDroppingIsExact) {
    for (const unsigned seed : {1, 2, 3}) {
        const Matrix m = random_matrix(40, 4, seed);
        EXPECT_LT(largest_difference(ilut_of(m, 0, 40).product(), dense(m)), 1e-12);

        Matrix weak = weak_diagonal(40, seed);
        const Dense before = dense(weak);
        const Factor f = ilutp_of(weak, 0.1, 0, 40);
        EXPECT_LT(largest_difference(f.product(), dense(weak)), 1e-9);
        for (int i = 0; i < 40; ++i)  // column j of the renumbered matrix was column perm(j)
            for (int j = 0; j < 40; ++j) EXPECT_EQ(dense(weak)[i][j], before[i][f.perm(j + 1) - 1]);
    }
    Matrix m = tridiagonal(9);  // without fill, so that every member of the family is exact
    EXPECT_LT(largest_difference(ilu0_of(m).product(), dense(m)), 1e-14);
    EXPECT_LT(largest_difference(ilu1_of(m).product(), dense(m)), 1e-14);
    EXPECT_LT(largest_difference(ilup0_of(m).product(), dense(m)), 1e-14);
}

TEST(Ilu, LevelZeroReproducesTheMatrixOnItsPattern) {
    const Matrix m = convection_2d(7);
    const Factor f = ilu0_of(m);
    const Dense product = f.product(), original = dense(m);
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            EXPECT_NEAR(product[i - 1][m.ja(k) - 1], original[i - 1][m.ja(k) - 1], 1e-14);
    EXPECT_EQ(f.size, m.ia(m.n + 1) - 1);
    EXPECT_EQ(f.size_l, (f.size - m.n) / 2);
    EXPECT_EQ(f.modifications, 0);

    Matrix dominant = m;  // every diagonal entry is the largest: nothing is exchanged
    const Factor pivoted = ilup0_of(dominant);
    EXPECT_EQ(dominant.ja, m.ja);
    EXPECT_EQ(pivoted.ind, f.ind);
    EXPECT_EQ(pivoted.val, f.val);
}

TEST(Ilu, OnAPatternWithRoomForAllFillIsExact) {
    const Matrix m = convection_2d(4);
    const Dense full = dense(m);
    Factor f;
    f.ptr.append(1);
    for (int i = 1; i <= m.n; ++i) {
        for (int j = 1; j <= m.n; ++j) {
            f.ind.append(j);
            f.val.append(full[i - 1][j - 1]);
        }
        f.dpos.append(f.ptr(i) + i - 1);
        f.ptr.append(f.ptr(i) + m.n);
    }
    ilu0a(m.n, f.ptr, f.dpos, f.ind, f.val, tolerance, f.modifications, f.size, f.size_l);
    EXPECT_LT(largest_difference(f.product(), full), 1e-14);
    EXPECT_EQ(f.size, m.n * m.n);
}

TEST(Ilu, OneLevelOfFill) {
    // Row 3 gets (3,2) from (3,1) and (1,2). That is fill itself, so with (2,4) it causes no (3,4).
    const Matrix m = matrix({{4, 1, 0, 0}, {0, 4, 0, 1}, {1, 0, 4, 0}, {0, 0, 0, 4}});
    const Factor f = ilu1_of(m);
    EXPECT_EQ(f.row(3), (std::vector<double>{0.25, -0.0625, 4, 0}));
    EXPECT_EQ(f.size, 8);
    EXPECT_EQ(f.size_l, 2);

    const Matrix grid = convection_2d(12);
    const Dense exact = dense(grid);
    EXPECT_LT(largest_difference(ilu1_of(grid).product(), exact),
              largest_difference(ilu0_of(grid).product(), exact));
}

TEST(Ilu, ThresholdAndLimitOfIlut) {
    // Row 3 meets fill of 0.5 in column 4 and of 0.25 in column 5.
    const Matrix m =
        matrix({{2, 0, 0, 1, 0.5}, {0, 2, 0, 0, 0}, {1, 0.25, 2, 0, 0}, {0, 0, 0, 2, 0}, {0, 0, 0, 0, 2}});
    struct {
        double drop_tolerance;
        int lsize, dropping;
        std::vector<double> row;
    } const cases[] = {
        {0, 2, 0, {0.5, 0.125, 2, -0.5, -0.25}},
        {0.25, 2, 0, {0.5, 0, 2, -0.5, -0.25}},  // fill and entries at the threshold stay, multipliers need more
        {0.3, 2, 0, {0.5, 0, 2, -0.5, 0}},
        {0, 1, 0, {0.5, 0.125, 2, -0.5, 0}},  // the larger one
        {0, 0, 0, {0.5, 0.125, 2, 0, 0}},     // no more than the matrix has
        {0, -5, 0, {0.5, 0.125, 2, 0, 0}},
        {1, 2, 1, {0.5, 0, 2, -0.5, 0}},  // relative to 3.25 / 9
    };
    for (const auto& c : cases) {
        const Factor f = ilut_of(m, c.drop_tolerance, c.lsize, c.dropping);
        EXPECT_EQ(f.row(3), c.row) << c.drop_tolerance << ' ' << c.lsize;
        EXPECT_EQ(f.lsize, std::max(0, c.lsize));
        EXPECT_EQ(f.size_l + f.size_u, f.size);
    }
    ilut_of(m, 1, 2, 1);
    EXPECT_EQ(ilut_of(m, 1, 2, 5).row(3), cases[6].row);  // another dropping type goes on as the call before
}

TEST(Ilu, HugeLimitsCostNothing) {
    const Matrix m = poisson_2d(20);
    const Factor f = ilut_of(m, 0, std::numeric_limits<int>::max());
    EXPECT_LT(largest_difference(f.product(), dense(m)), 1e-13);
    EXPECT_EQ(f.data_size, std::numeric_limits<int>::max());
    EXPECT_EQ(ilut_of(m, 0, 3).data_size, m.n + 2 * m.n * 3 + m.ia(m.n + 1) - 1);
}

TEST(Ilu, SmallPivots) {
    for (const double pivot : {-1e-20, tolerance, 0.0}) {
        Matrix m = matrix({{1, 0}, {0, 1}});
        m.a(2) = pivot;
        const Factor f = ilu0_of(m);
        EXPECT_EQ(f.val(2), 1 / tolerance);
        EXPECT_EQ(f.modifications, 1);
    }
    // The others replace only a zero, by a multiple of the size of the row; a row of zeros counts as size 1.
    Matrix m = matrix({{1, 1, 0}, {4, 4, 0}, {0, 0, 1}});
    m.a(5) = 0;
    EXPECT_EQ(ilu1_of(m).modifications, 2);
    EXPECT_DOUBLE_EQ(ilu1_of(m).pivot(2), 4 * tolerance);
    EXPECT_DOUBLE_EQ(ilu1_of(m).pivot(3), tolerance);
    const Factor f = ilut_of(m, 0.5, 0);
    EXPECT_EQ(f.modifications, 2);
    EXPECT_DOUBLE_EQ(f.pivot(2), 2 * (0.5 + tolerance));
    EXPECT_DOUBLE_EQ(f.pivot(3), 0.5 + tolerance);
    EXPECT_DOUBLE_EQ(ilutp_of(m, 0.1, 0.5, 0).pivot(3), 0.5 + 2.2e-16);
}

// Units that make all entries of a system small, or those of some unknowns, make small pivots, and they are right.
TEST(Ilu, IlutTakesSmallPivotsAsTheyAre) {
    const auto error = [](const Factor& f, const Matrix& m) {  // by columns, relative to their largest entries
        Dense product = transposed(f.product()), original = transposed(dense(m));
        for (int j = 0; j < m.n; ++j) {
            const double unit = std::ranges::max(original[j], {}, [](double value) { return std::abs(value); });
            for (double& value : product[j]) value /= unit;
            for (double& value : original[j]) value /= unit;
        }
        return largest_difference(product, original);
    };
    for (const int step : {1, 2}) {
        Matrix m = convection_2d(5);
        for (int k = 1; k < m.ia(m.n + 1); ++k)
            if (m.ja(k) % step == 0) m.a(k) *= 0x1p-70;
        EXPECT_LT(error(ilut_of(m, 0, 25), m), 1e-14);
        EXPECT_EQ(ilut_of(m, 0, 25).modifications, 0);
        const Factor pivoted = ilutp_of(m, 0.1, 0, 25);
        EXPECT_LT(error(pivoted, m), 1e-14);
    }
}

TEST(Ilu, ColumnsAreExchangedForALargerPivot) {
    struct {
        double beside;
        int first;
    } const cases[] = {{10, 2}, {9.9, 1}};
    for (const auto& c : cases) {
        Matrix m = matrix({{1, c.beside}, {1, 1}});
        EXPECT_EQ(ilutp_of(m, 0.1, 0, 2).perm(1), c.first);
    }
    Matrix equal = matrix({{2, 3, -3}, {0, 1, 0}, {0, 0, 1}});
    equal.a(1) = 2;
    EXPECT_EQ(ilup0_of(equal).perm, (Array<int>{2, 1, 3}));
}

TEST(Ilu, LevelZeroWithPivotingSolvesWhatItShould) {
    // All entries of row 3 move left of the diagonal: the factor has a pivot there all the same.
    Matrix m = matrix({{1, 0, 5}, {5, 1, 0}, {1, 0, 1}});
    m.ja(m.ia(3) + 1) = 3;
    const Factor f = ilup0_of(m);
    EXPECT_EQ(f.perm, (Array<int>{3, 1, 2}));
    EXPECT_EQ(f.size, 7);
    EXPECT_LT(largest_difference(f.product(), dense(m)), 1e-14);

    for (const unsigned seed : {1, 2, 3}) {
        Matrix weak = weak_diagonal(60, seed);
        const Factor g = ilup0_of(weak);
        const Dense product = g.product(), original = dense(weak);
        for (int i = 1; i <= weak.n; ++i)
            for (int k = weak.ia(i); k < weak.ia(i + 1); ++k)
                EXPECT_NEAR(product[i - 1][weak.ja(k) - 1], original[i - 1][weak.ja(k) - 1], 1e-9);
    }
}

TEST(Ilu, PivotingIntoTheArraysOfALargerFactor) {
    Matrix large = convection_2d(6), m = tridiagonal(9);
    EXPECT_LT(largest_difference(ilup0_of(m, ilup0_of(large)).product(), dense(m)), 1e-14);
    EXPECT_LT(largest_difference(ilutp_of(m, 0.1, 0, 9, ilutp_of(large, 0.1, 0, 9)).product(), dense(m)), 1e-14);
}

TEST(Ilu, SmallestSystems) {
    for (const int n : {0, 1}) {
        Matrix m = tridiagonal(n);
        EXPECT_EQ(ilu0_of(m).size, n);
        EXPECT_EQ(ilu1_of(m).size, n);
        EXPECT_EQ(ilut_of(m, 0, 3).size, n);
        EXPECT_EQ(ilup0_of(m).size, n);
        EXPECT_EQ(ilutp_of(m, 0.1, 0, 3).ind.size(), n);
    }
}

TEST(Ilu, GrowthIsAnnounced) {
    const Matrix m = poisson_2d(6);
    Factor f;
    f.data_size = 1;
    ScriptedConsole console;
    ilu1(1, 0, 0, m.n, m.ia, m.ja, m.a, f.ptr, f.dpos, f.ind, f.val, f.data_size, tolerance, f.modifications,
         f.size, f.size_l);
    EXPECT_EQ(f.size, ilu1_of(m).size);
    EXPECT_GT(f.data_size, f.size);
    EXPECT_TRUE(console.transcript().ends_with("  reallocating p to " + std::to_string(f.data_size) + "\n"))
        << console.transcript();
}

TEST(Ilu, Prints) {
    ScriptedConsole console;
    double t = 0, threshold = 0;
    int dropping = 5, format = 0, pcclass = 0;
    EXPECT_EQ(pinilu(0, 0, 0.5), 0.5);
    pinilut(0, 0, 0.1, 3, t, dropping, 0.5);
    pinilup0(1, -1, t, threshold, 0.5);
    poutilut(0, 0, format, pcclass, 0, 0, 0, 0, 0);
    EXPECT_EQ(console.transcript(), "");
    EXPECT_EQ(std::tuple(t, threshold, dropping, format, pcclass), std::tuple(0.5, 0.1, 0, 211, 1));

    pinilut(1, 0, 0.25, 3, t, dropping, 0.5);
    poutilu(1, 0, 211, 1, 2, 10, 4, 0);
    EXPECT_EQ(console.transcript(),
              "\n  ** ilut input parameters **\n  drop tolerance: 0.25\n  additional row/column size lsize   3\n"
              "  tolerance for diagonal modifications: 0.5\n  dropping type:  absolute\n"
              "\n  ** ilu output parameters **\n  preconditioner format on output: 211\n"
              "  preconditioner class on output: 1\n  number of diagonal modifications: 2\n"
              "  size of the preconditioner: 10\n    -- size of the factor l:  4\n    -- size of the factor u:  6\n"
              "  info status of the preconditioner computation: 0\n");
}

TEST(Ilu, PrintsOfTheFormInPlaceDifferInTheirHeadings) {
    const auto shown = [](auto input, auto output) {
        const ScriptedConsole console;
        EXPECT_EQ(input(1, 0, 0.5), 0.5);
        output(1, 0, 211, 1, 2, 10, 4, 0);
        return console.transcript();
    };
    std::string expected = shown(pinilu, poutilu);
    expected.replace(expected.find("ilu input"), 3, "ilu0a");
    expected.replace(expected.find("ilu output"), 3, "ilu0a");
    EXPECT_EQ(shown(pinilu0a, poutilu0a), expected);
}

}  // namespace
}  // namespace torvenix::testing
