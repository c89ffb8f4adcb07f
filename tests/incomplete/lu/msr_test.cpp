#include "kx4/common/vectors.h"
#include "kx4/incomplete/msr_ilu.h"
#include "kx4/incomplete/msr_solves.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

enum Method { ilut, ilutp, ilud, iludp, iluk, ilu0, milu0 };

struct Options {
    int lfil = 999;
    double drop = 0, alph = 0, permtol = 1;
    int mbloc = 0, iwk = 20000;
};

/// A factor, and the matrix as the factorization has left it.
struct Factor {
    Matrix m;
    Array<double> alu;
    Array<int> jlu, ju, levs, iperm;
    int ierr = 99;

    Factor(Method method, const Matrix& matrix, const Options& o = {})
        : m(matrix), alu(o.iwk), jlu(o.iwk), ju(m.n), levs(o.iwk), iperm(2 * m.n) {
        auto& [n, ia, ja, a] = m;
        switch (method) {
            case ilut: ilutm(n, a, ja, ia, o.lfil, o.drop, alu, jlu, ju, o.iwk, ierr); break;
            case ilutp:
                ilutpm(n, a, ja, ia, o.lfil, o.drop, o.permtol, o.mbloc, alu, jlu, ju, o.iwk, iperm, ierr);
                break;
            case ilud: iludm(n, a, ja, ia, o.alph, o.drop, alu, jlu, ju, o.iwk, ierr); break;
            case iludp:
                iludpm(n, a, ja, ia, o.alph, o.drop, o.permtol, o.mbloc, alu, jlu, ju, o.iwk, iperm, ierr);
                break;
            case iluk: ilukm(n, a, ja, ia, o.lfil, alu, jlu, ju, levs, o.iwk, ierr); break;
            case ilu0: ilu0m(n, a, ja, ia, alu, jlu, ju, ierr); break;
            case milu0: milu0m(n, a, ja, ia, alu, jlu, ju, ierr); break;
        }
    }
    Dense inverse(decltype(lufsol) solve = lufsol) const {
        return dense(m.n, [&](creals y, reals x) { solve(m.n, y, x, alu, jlu, ju); });
    }
    /// L and U in one picture, the pivots on its diagonal.
    Dense stored() const {
        Dense picture = dense(m.n, m.n, jlu, jlu, alu);
        for (int i = 1; i <= m.n; ++i) picture[i - 1][i - 1] = 1 / alu(i);
        return picture;
    }
    Array<int> order() const { return Array<int>(iperm.part(1, m.n)); }
    double row_sum_error() const {
        const Array<double> ones(m.n, 1.0);
        Array<double> x = times(m, ones);
        lufsol(m.n, x, x, alu, jlu, ju);
        return dmaxdf(m.n, x, ones);
    }
};

TEST(MsrIlu, WithoutDroppingTheSolvesInvertTheMatrixAndItsTranspose) {
    for (const Method method : {ilut, ilutp, ilud, iludp, iluk})
        for (const Matrix& m : {convection_2d(6), random_matrix(40, 4, 1)}) {
            const Factor f(method, m);
            ASSERT_EQ(f.ierr, 0);
            EXPECT_LT(largest_difference(product(f.inverse(), dense(m)), identity(m.n)), 1e-13) << method;
            EXPECT_LT(largest_difference(f.inverse(lutfsol), transposed(f.inverse())), 1e-13) << method;
        }
}

TEST(MsrIlu, InterchangesRenumberTheFactorAndTheMatrix) {
    const Matrix m = matrix({{1, 2, 0, 9}, {8, 0, 1, 1}, {1, 7, 0, 2}, {0, 1, 6, 0}});
    for (const Method method : {ilutp, iludp}) {
        const Factor f(method, m);
        EXPECT_EQ(f.order(), (Array<int>{4, 1, 2, 3}));
        EXPECT_EQ(Array<int>(f.iperm.from(5)), (Array<int>{2, 3, 4, 1}));
        EXPECT_EQ(dense(f.m), (Dense{{9, 1, 2, 0}, {1, 8, 0, 1}, {2, 1, 7, 0}, {0, 0, 1, 6}}));
        EXPECT_LT(largest_difference(product(f.inverse(), dense(f.m)), identity(4)), 1e-15);
        EXPECT_EQ(Factor(method, m, {.mbloc = 2}).order()(1), 2);
        EXPECT_EQ(Factor(method, m, {.permtol = 0.1}).order()(1), 1);
    }
}

TEST(MsrIlu, EachRoutineDropsByItsOwnRule) {
    // Row 1 has the mean 3; row 3 the mean 4 and the multiplier 1/8.
    const Matrix m = matrix({{8, 0.5, 0.5}, {0, 1, 0}, {1, 0, 7}});
    const struct {
        Method method;
        Options options;
        Dense stored;
    } cases[] = {
        {ilut, {.drop = 0.125}, {{8, 0.5, 0.5}, {0, 1, 0}, {0, 0, 7}}},
        {ilut, {.drop = 0.2}, {{8, 0, 0}, {0, 1, 0}, {0, 0, 7}}},
        {ilut, {.lfil = 0}, {{8, 0, 0}, {0, 1, 0}, {0, 0, 7}}},
        {ilut, {.lfil = 1}, {{8, 0, 0}, {0, 1, 0}, {0.125, 0, 7}}},
        {ilud, {.drop = 0.0625, .alph = 0.5}, {{8.5, 0, 0}, {0, 1, 0}, {1 / 8.5, 0, 7}}},
        {ilud, {.drop = 0.125, .alph = 0.5}, {{8.5, 0, 0}, {0, 1, 0}, {0, 0, 7.5}}},
        {iludp, {.drop = 0.125, .alph = 1}, {{8, 0.5, 0.5}, {0, 1, 0}, {0.125, 0, 6.875}}},
        {iludp, {.drop = 0.25, .alph = 1}, {{9, 0, 0}, {0, 1, 0}, {0, 0, 8}}},
        {ilu0, {}, {{8, 0.5, 0.5}, {0, 1, 0}, {0.125, 0, 6.9375}}},
        {milu0, {}, {{8, 0.5, 0.5}, {0, 1, 0}, {0.125, 0, 6.875}}},
    };
    for (const auto& c : cases)
        EXPECT_LT(largest_difference(Factor(c.method, m, c.options).stored(), c.stored), 1e-14) << &c - cases;

    const Matrix wide = matrix({{1, 0, 0, 0}, {0, 9, 2, 3}, {0, 0, 1, 0}, {5, 0.9, 7, 1}});
    EXPECT_LT(largest_difference(Factor(ilut, wide, {.lfil = 2}).stored(),
                                 {{1, 0, 0, 0}, {0, 9, 0, 3}, {0, 0, 1, 0}, {5, 0, 7, 0.7}}),
              1e-14);
}

TEST(MsrIlu, CompensationKeepsTheRowSums) {
    for (const Matrix& m : {convection_2d(8), random_matrix(60, 5, 2)}) {
        EXPECT_LT(Factor(milu0, m).row_sum_error(), 1e-13);
        EXPECT_GT(Factor(ilu0, m).row_sum_error(), 1e-4);
        for (const Method method : {ilud, iludp}) {
            EXPECT_LT(Factor(method, m, {.drop = 0.1, .alph = 1}).row_sum_error(), 1e-13);
            EXPECT_GT(Factor(method, m, {.drop = 0.1, .alph = 0}).row_sum_error(), 1e-4);
        }
    }
}

TEST(MsrIlu, TheLevelsAreThoseOfTheDenseRecurrence) {
    const Matrix m = random_matrix(40, 3, 3);
    EXPECT_LT(largest_difference(Factor(iluk, m, {.lfil = 0}).stored(), Factor(ilu0, m).stored()), 1e-14);
    for (const int lfil : {1, 2, 3}) {
        Dense level = dense(m);
        for (auto& row : level)
            for (double& entry : row) entry = entry != 0 ? 0 : 999;
        for (int k = 0; k < m.n; ++k)
            for (int i = k + 1; i < m.n; ++i)
                for (int j = k + 1; j < m.n; ++j)
                    level[i][j] = std::min(level[i][j], level[i][k] + level[k][j] + 1);
        const Factor f(iluk, m, {.lfil = lfil});
        const Dense stored = f.stored();
        for (int i = 0; i < m.n; ++i) {
            for (int j = 0; j < m.n; ++j) EXPECT_EQ(stored[i][j] != 0, level[i][j] <= lfil);
            for (int k = f.ju(i + 1); k < f.jlu(i + 2); ++k) EXPECT_EQ(f.levs(k), level[i][f.jlu(k) - 1]);
        }
    }
}

TEST(MsrIlu, ZeroPivotsAndOutcomes) {
    const Matrix singular = matrix({{1, 1}, {1, 1}}), zero_row = matrix({{1, 1}, {0, 0}});
    EXPECT_EQ(Factor(ilut, singular).alu(2), 1 / 9.999999747378752e-05);
    EXPECT_EQ(Factor(ilud, singular).alu(2), 1 / 9.999999747378752e-05);
    EXPECT_EQ(Factor(ilutp, singular).alu(2), 1 / 1e-4);
    EXPECT_EQ(Factor(iludp, singular).alu(2), 1 / 1e-4);

    const Matrix lower = matrix({{1, 0}, {1, 1}}), upper = matrix({{1, 1}, {0, 1}});
    Matrix repeated = lower;
    repeated.ja(3) = 1;
    const struct {
        Matrix m;
        Options options;
        std::vector<int> outcomes;  // in the order of the methods
    } cases[] = {
        {singular, {}, {0, 0, 0, 0, -5, 2, 2}},
        {zero_row, {}, {-5, -5, -3, -3, -5, 2, 2}},
        {matrix({{1, 1}, {1, 0}}), {}, {0, 0, 0, 0, 0, 2, 2}},
        {repeated, {}, {-1, -1, -1, -1, -1}},
        {lower, {.lfil = -1}, {-4, -4, 0, 0, -4}},
        {lower, {.iwk = 2}, {-2, -2, -2, -2, -2}},
        {lower, {.lfil = 1, .iwk = 3}, {-3, -3, -2, -2, -2}},
        {singular, {.iwk = 3}, {-3, -3, -2, -2, -3}},
        {matrix({{1, 0, 0}, {0, 1, 0}, {1, 1, 1}}), {.lfil = 0, .iwk = 5}, {0, 0, -2, -2, -2}},
        {upper, {.iwk = 4}, {-3, -3, 0, 0, 0, 0, 0}},
    };
    for (const auto& c : cases)
        for (size_t method = 0; method < c.outcomes.size(); ++method)
            EXPECT_EQ(Factor(Method(method), c.m, c.options).ierr, c.outcomes[method])
                << &c - cases << ' ' << method;
}

struct Solve {
    Array<double> x;
    int ierr = 99, steps;
    std::string screen;

    Solve(const Matrix& m, const Factor& f, creals b, int im, int maxits) : x(m.n, 0.0) {
        ScriptedConsole console;
        gmrsilu(m.n, im, b, x, 1e-9, maxits, 6, m.a, m.ja, m.ia, f.alu, f.jlu, f.ju, ierr);
        screen = console.transcript();
        steps = static_cast<int>(std::ranges::count(screen, '\n')) - 1;
    }
};

TEST(MsrGmres, ReachesTheTrueResidualSoonerWithEveryFactor) {
    const Matrix m = convection_2d(20);
    const Array<double> b(m.n, 1.0);
    const Factor diagonal(ilut, m, {.lfil = 0});
    for (const int im : {-1, 5, 80}) {
        const Solve plain(m, diagonal, b, im, 5000);
        EXPECT_EQ(plain.ierr, 0);
        for (const Method method : {ilut, ilutp, ilud, iludp, iluk, ilu0, milu0}) {
            const Solve run(m, Factor(method, m, {.lfil = 3, .drop = 0.02}), b, std::max(im, 2), 5000);
            EXPECT_EQ(run.ierr, 0);
            EXPECT_LT(residual(m, run.x, b), 1.01e-9 * 20);
            EXPECT_LT(run.steps, plain.steps / 2);
        }
    }
    const Solve stopped(m, diagonal, b, 80, 1);
    EXPECT_EQ(std::tuple(stopped.ierr, stopped.steps), std::tuple(1, 50));
    EXPECT_TRUE(stopped.screen.starts_with("   its =   0 res. norm =        0.200000D+02\n   its =   1"));
}

TEST(MsrGmres, AnUnstableFactorGivesNoFalseSuccess) {
    const Matrix m = matrix({{1e-14, 1}, {1, 3}});
    const Array<double> b{1, 1};
    const Solve run(m, Factor(ilu0, m), b, 5, 100);
    EXPECT_EQ(run.ierr, 0);
    EXPECT_LT(residual(m, run.x, b), 2e-9);
}

TEST(MsrGmres, AZeroResidualAndASingularSystem) {
    const Factor unit(ilu0, matrix({{1, 0}, {0, 1}}));
    const Matrix singular = matrix({{1, 0}, {0, 0}});
    EXPECT_EQ(Solve(singular, unit, Array<double>{0, 0}, 5, 100).ierr, -1);
    const Solve hopeless(singular, unit, Array<double>{0, 1}, 5, 100);
    EXPECT_EQ(std::tuple(hopeless.ierr, hopeless.x), std::tuple(1, Array<double>{0, 0}));
    const Solve half(singular, unit, Array<double>{1, 1}, 5, 100);
    EXPECT_EQ(half.ierr, 1);
    EXPECT_NEAR(half.x(1), 1, 1e-12);
}

}  // namespace
}  // namespace torvenix::testing
