/*
 * Compares inverses built by minimal residual steps with the same steps carried out on full
 * vectors. mrai1_of turns the matrix to columns and returns M by columns, so row j of its dense
 * form is column j of M, and by_hand computes that column independently. The other tests pin down
 * the limits of room and parameters, starts that leave nothing to scale by, and mraisp1, which
 * runs several sweeps and reports them through its summary and the console.
 */
#include "kx4/inverse/minimal_residual.h"

#include "tests/inverse/inverses.h"

namespace torvenix::testing {
namespace {

struct Parameters {
    int steps = 4, start = scaled_identity, dropping = keep_large, longest = 3;
    double tolerance = 0, drop = 0.02, drop2 = 0;
    int lsize = 100000;
};
Matrix mrai1_of(const Matrix& m, const Parameters& p) {
    const Matrix a = other_way(m);
    Matrix inverse{m.n, {}, {}, {}};
    mrai1(m.n, a.ia, a.ja, a.a, inverse.ia, inverse.ja, inverse.a, p.lsize, p.start, p.steps, p.dropping, p.longest,
          p.tolerance, p.drop, p.drop2, 0, 0);
    return inverse;
}

/// Column j by the same steps on full vectors.
std::vector<double> by_hand(const Dense& a, int j, double scale, const Parameters& p) {
    const size_t n = a.size();
    const auto times = [&](const std::vector<double>& x) {
        std::vector<double> y(n);
        for (size_t i = 0; i < n; ++i)
            for (size_t k = 0; k < n; ++k) y[i] += a[i][k] * x[k];
        return y;
    };
    const auto dot = [&](const std::vector<double>& x, const std::vector<double>& y) {
        double sum = 0;
        for (size_t i = 0; i < n; ++i) sum += x[i] * y[i];
        return sum;
    };
    const auto residual = [&](const std::vector<double>& x) {
        std::vector<double> r = times(x);
        for (double& value : r) value = -value;
        r[j] += 1;
        return r;
    };
    std::vector<double> m(n);
    m[j] = scale;
    for (int step = 0; step < p.steps; ++step) {
        const std::vector<double> r = residual(m);
        if (std::sqrt(dot(r, r)) < p.tolerance) break;
        const std::vector<double> q = times(r);
        // With A r = 0 there is no step to take, and the division below would be 0 / 0.
        if (dot(q, q) == 0) break;
        // Of all lengths this one makes the norm of r - length * q smallest.
        const double length = dot(r, q) / dot(q, q);
        for (size_t i = 0; i < n; ++i) m[i] += length * r[i];
        const std::vector<double> with_all = residual(m);
        // The score of entry i is how much the squared residual norm grows when m[i] alone is set
        // to 0. A negative score means that the column is better without it.
        const auto score = [&](size_t i) {
            std::vector<double> others = m;
            others[i] = 0;
            const std::vector<double> without = residual(others);
            return dot(without, without) - dot(with_all, with_all);
        };
        std::vector<double> scores;
        for (size_t i = 0; i < n; ++i)
            if (m[i] != 0) scores.push_back(score(i));
        std::sort(scores.rbegin(), scores.rend());
        // The cut is the score at rank longest, so with longest = 3 it is scores[2]. Where the
        // column is short enough, or another rule applies, minus infinity keeps everything.
        // longest has to be at least 1 here.
        const double worst = p.dropping == keep_most_important && p.longest < static_cast<int>(scores.size())
                                 ? scores[p.longest - 1]
                                 : -std::numeric_limits<double>::infinity();
        const auto stays = [&](size_t i) {
            // Only the rules that look at size spare the diagonal; the ranking by score may drop
            // it. With dropping = 0 the last line decides, and as worst is minus infinity then,
            // nothing goes.
            const bool large = std::abs(m[i]) >= p.drop || static_cast<int>(i) == j;
            if (p.dropping == keep_large) return large;
            if (p.dropping == keep_large_or_important) return large || score(i) >= p.drop2;
            return score(i) >= worst;
        };
        // Built apart from m because score reads m: removing entries in place would change the
        // scores of those that follow.
        std::vector<double> kept(n);
        for (size_t i = 0; i < n; ++i)
            if (stays(i)) kept[i] = m[i];
        m = kept;
    }
    return m;
}

TEST(MinimalResidualInverse, StepsAndDropping) {
    const Matrix m = random_matrix(30, 3, 3);
    const Dense a = dense(m);
    double trace = 0, square = 0;
    for (int i = 0; i < m.n; ++i) trace += a[i][i];
    for (const double value : m.a) square += value * value;
    const Parameters cases[] = {{},
                                {.start = plain_identity, .drop = 0.1},
                                {.dropping = keep_large_or_important, .drop = 0.1, .drop2 = 0.001},
                                {.dropping = keep_most_important},
                                {.dropping = keep_most_important, .longest = 1000},
                                {.dropping = 0},
                                {.steps = 20, .tolerance = 0.3}};
    for (const Parameters& p : cases) {
        SCOPED_TRACE(::testing::Message() << "case " << &p - cases);
        const Matrix inverse = mrai1_of(m, p);
        const Dense columns = dense(inverse);
        const double scale = p.start == scaled_identity ? trace / square : 1;
        for (int j = 0; j < m.n; ++j) {
            const std::vector<double> expected = by_hand(a, j, scale, p);
            for (int i = 0; i < m.n; ++i) EXPECT_NEAR(columns[j][i], expected[i], 1e-13) << i << ' ' << j;
        }
    }
}

TEST(MinimalResidualInverse, Limits) {
    const Matrix m = poisson_2d(3);
    // Without steps M is the scaled identity: nine entries, so ia(10) is 10. The grid has nine
    // diagonal entries of 4 and 24 neighbours of -1, which makes the scale 36 / 168.
    const Matrix scaled = mrai1_of(m, {.steps = 0});
    EXPECT_EQ(scaled.ia(10), 10);
    EXPECT_DOUBLE_EQ(scaled.a(5), 36.0 / (9 * 16 + 24));
    EXPECT_EQ(mrai1_of(m, {.dropping = keep_most_important, .longest = 0}).ia(10), 1);

    // Room for exactly size entries must do, and one place less must end the run with 1603.
    const int size = mrai1_of(m, {}).ia(10) - 1;
    mrai1_of(m, {.lsize = size});
    EXPECT_NE(fatal_report([&] { mrai1_of(m, {.lsize = size - 1}); }).find("1603"), std::string::npos);
    EXPECT_NE(fatal_report([&] { mrai1_of(m, {.start = 3}); }).find("1501"), std::string::npos);
}

TEST(MinimalResidualInverse, NothingLeftToDoAndNothingToStartFrom) {
    // The scale 4 / 8 = 0.5 gives the exact inverse at once. The residual is 0 from then on, and
    // none of the nine steps may divide by it.
    EXPECT_EQ(dense(mrai1_of(matrix({{2, 0}, {0, 2}}), {.steps = 9})), (Dense{{0.5, 0}, {0, 0.5}}));
    Matrix no_trace = matrix({{1, 4}, {-4, 1}});  // a scale of 0 would leave M empty
    // matrix() stores no zeros, so the diagonal is built from ones and set to 0 afterwards.
    no_trace.a(1) = no_trace.a(4) = 0;
    EXPECT_EQ(mrai1_of(no_trace, {.steps = 0}).a, (Array<double>{1, 1}));
    Matrix zero = matrix({{1, 0}, {0, 1}});
    // Trace and sum of squares are both 0 here, and instead of 0 / 0 the scale must be 1.
    zero.a.fill(0);
    EXPECT_EQ(mrai1_of(zero, {}).a, (Array<double>{1, 1}));
}

TEST(MinimalResidualInverse, SweepsPreconditionEachOther) {
    const Matrix m = convection_2d(5), a = other_way(m);
    const Dense exact = dense(m);
    precsum summary;
    summary.stlab = 81;
    summary.sinit = scaled_identity, summary.sdrops = keep_large;
    summary.sinner = 2;
    summary.souter = 5;
    summary.sroom = 10000;
    summary.sprmode = 3;
    prcreal reals;
    reals.rdrop = 1e-9;
    Matrix inverse{m.n, {}, {}, {}};
    ScriptedConsole console;
    mraisp1(m.n, a.ia, a.ja, a.a, inverse.ia, inverse.ja, inverse.a, summary, reals);
    const Dense r = defect(exact, transposed(dense(inverse)));
    for (int j = 0; j < m.n; ++j) EXPECT_LT(column_norm(r, j), 1e-6);
    // souter goes in as 5 and comes back as 6, and ssztot is filled in with the number of entries.
    // The printed report must show the same two values.
    EXPECT_EQ(summary.souter, 6);
    EXPECT_EQ(summary.ssztot, inverse.ia(m.n + 1) - 1);
    EXPECT_TRUE(console.transcript().starts_with(" 1 1 1\n 1 2 ")) << console.transcript().substr(0, 100);
    EXPECT_TRUE(
        console.transcript().ends_with("\n\n  ******  preconditioner computation ******\n"
                                       "  preconditioner class              chow-saad\n"
                                       "  preconditioner type                81\n"
                                       "  number of outer iterations         6\n"
                                       "  number of inner iterations         2\n"
                                       "  initialization strategy            1\n"
                                       "  dropping strategy                  1\n"
                                       "  basic drop tolerance               1e-09\n"
                                       "  maximum column length              0\n"
                                       "  tol on prec. of column             0\n"
                                       "  preconditioner size                " +
                                       std::to_string(summary.ssztot) + "\n"))
        << console.transcript();

    // 30 places hold the 25 entries of the starting diagonal but not the columns once they fill
    // in, so the run must end for lack of room.
    summary.sroom = 30;
    EXPECT_NE(fatal_report([&] {
                  mraisp1(m.n, a.ia, a.ja, a.a, inverse.ia, inverse.ja, inverse.a, summary, reals);
              }).find("Info:  51"),
              std::string::npos);
}

}  // namespace
}  // namespace torvenix::testing
