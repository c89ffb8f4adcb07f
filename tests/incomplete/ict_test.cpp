#include "kx4/incomplete/ict.h"

#include <cmath>

#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

struct Request {
    double drop_tolerance = 0;
    int lsize = 0;
    int dropping = 0;
    double tolerance = 1.1e-16;
    int gill_murray = 0;
};

struct Factor {
    Array<int> ptr, ind;
    Array<double> val;
    int data_size = 0, modifications = 0, size = 0, info = 7;

    Factor(const Matrix& m, const Request& r) {
        const Matrix u = upper_triangle(m);
        ICT(u.n, u.ia, u.ja, u.a, ptr, ind, val, data_size, r.tolerance, r.gill_murray, modifications,
            r.drop_tolerance, r.lsize, 0, r.dropping, size, info);
        EXPECT_EQ(info, 0);
    }
    /// (D + U)^T D^-1 (D + U)
    Dense product() const {
        const int n = static_cast<int>(ptr.size()) - 1;
        Dense du(n, std::vector<double>(n)), scaled = du;
        for (int i = 1; i <= n; ++i) {
            EXPECT_EQ(ind(ptr(i)), i);
            for (int k = ptr(i); k < ptr(i + 1); ++k) {
                EXPECT_TRUE(k == ptr(i) || ind(k) > ind(k - 1));
                du[i - 1][ind(k) - 1] = k == ptr(i) ? 1 / val(k) : val(k);
                scaled[i - 1][ind(k) - 1] = du[i - 1][ind(k) - 1] * val(ptr(i));
            }
        }
        return testing::product(transposed(du), scaled);
    }
    std::vector<double> row(int i) const { return {&val(ptr(i)), &val(ptr(i)) + ptr(i + 1) - ptr(i)}; }
};

TEST(Ict, WithoutDroppingIsExact) {
    for (const Matrix& m :
         {poisson_2d(6), random_matrix(50, 3, 1, true), random_matrix(1, 1, 1, true), Matrix{0, {1}, {}, {}}}) {
        const Factor f(m, {.lsize = m.n});
        EXPECT_LT(largest_difference(f.product(), dense(m)), 1e-12);
        EXPECT_EQ(f.modifications, 0);
        EXPECT_EQ(f.data_size, m.n + m.n * m.n + upper_triangle(m).ia(m.n + 1) - 1);
    }
}

TEST(Ict, DroppingAndLimits) {
    // Row 1 leaves the fill -1/4, -1/2 and -1 times its entries in the rows behind it.
    const Matrix m = matrix({{4, 1, 2, 4}, {1, 8, 0, 0.5}, {2, 0, 8, 0}, {4, 0.5, 0, 8}});
    struct {
        Request request;
        std::vector<double> row;  // 2, reciprocal pivot first
    } const cases[] = {
        {{.lsize = 1}, {1 / 7.75, -0.5, -0.5}},
        {{.lsize = 0}, {1 / 7.75, -0.5}},  // no more than the matrix has; of equal ones the first stays
        {{.lsize = -3}, {1 / 7.75, -0.5}},
        {{.drop_tolerance = 0.5, .lsize = 9}, {1 / 7.75, -0.5, -0.5}},  // an entry at the tolerance stays
        {{.drop_tolerance = 0.51, .lsize = 9}, {1 / 7.75}},
        {{.drop_tolerance = 0.3, .lsize = 9, .dropping = 1}, {1 / 7.75}},  // relative to 8.5 / 4
    };
    for (const auto& c : cases) EXPECT_EQ(Factor(m, c.request).row(2), c.row) << c.request.drop_tolerance;
    EXPECT_EQ(Factor(m, {.drop_tolerance = 0.3, .lsize = 9, .dropping = 4}).row(2), cases[5].row);
}

TEST(Ict, Pivots) {
    const Matrix m = matrix({{0.02, 0, 0, 0}, {0, -2, 0, 0}, {0, 0, 0.03, 0}, {0, 0, 0, 1}});
    const Factor f(m, {.tolerance = 0.02});
    EXPECT_EQ(f.modifications, 0);  // a pivot at the tolerance stays
    EXPECT_EQ(f.val, (Array<double>{50, 0.5, 1 / 0.03, 1}));
    EXPECT_EQ(Factor(matrix({{1, 1, 0}, {1, 1, 0}, {0, 0, 0x1p-60}}), {.tolerance = 0}).val,
              (Array<double>{1, 1, 1 / 1.1e-16, 0x1p60}));

    // With the Gill-Murray modification the threshold is 0.01 * max(2, 12 / 4, 0.01).
    const Matrix large = matrix({{1, 0, 0, 0}, {0, 0.02, 0, 0}, {0, 0, 2, 12}, {0, 0, 12, 0.5}});
    const Factor g(large, {.tolerance = 0.01, .gill_murray = 1});
    EXPECT_EQ(g.modifications, 1);
    EXPECT_DOUBLE_EQ(g.val(2), 1 / 0.03);
    EXPECT_DOUBLE_EQ(g.val(g.ptr(4)), 1 / 71.5);  // the magnitude of a negative pivot
}

TEST(Ict, LimitsByRowAndOfSpace) {
    const Matrix u = upper_triangle(poisson_2d(5));
    const Array<int> limits(u.n, 3);
    const auto factor = [&](int space, Array<int>& ptr) {
        Array<int> ind;
        Array<double> val;
        int data_size = space, modifications = 0, size = 0, info = 0;
        ICT2(u.n, u.ia, u.ja, u.a, ptr, ind, val, data_size, limits, 1e-16, 0, modifications, 0, 0, 0, size, info);
        EXPECT_EQ(data_size, space + u.n);
        EXPECT_EQ(size, ind.size());
    };
    Array<int> ptr;
    factor(100, ptr);
    for (int i = 1; i <= u.n; ++i) EXPECT_LE(ptr(i + 1) - ptr(i), 3);
    EXPECT_NE(fatal_report([&] { factor(40, ptr); }).find(" Allocated space is not sufficient"), std::string::npos);
}

TEST(Ict, RefusesAScaledForm) {
    const Matrix u = upper_triangle(poisson_2d(2));
    Array<int> ptr, ind;
    Array<double> val;
    int counter = 0;
    EXPECT_NE(fatal_report([&] {
                  ICT(u.n, u.ia, u.ja, u.a, ptr, ind, val, counter, 1e-16, 0, counter, 0, 0, 1, 0, counter,
                      counter);
              }).find("arguments missing or invalid"),
              std::string::npos);
}

TEST(Ict, PrintsSetTheirOutputsInSilence) {
    int status = 5, dropping = 5, gill_murray = 5, format = 0, pcclass = 0;
    double tolerance = 0;
    precsum summary;
    ScriptedConsole console;
    pinict(0, 0, 0.1, 3, status, tolerance, dropping, 0.5, gill_murray);
    poutict(1, -1, format, pcclass, 100, 2, 50, 0, summary);
    EXPECT_EQ(console.transcript(), "");
    EXPECT_EQ(std::tuple(status, dropping, gill_murray, tolerance), std::tuple(0, 0, 0, 0.5));
    EXPECT_EQ(std::tuple(format, pcclass, summary.soutfmt, summary.sclass), std::tuple(312, 1, 312, 1));
    EXPECT_EQ(std::tuple(summary.slim2, summary.sdmod, summary.ssztot), std::tuple(100, 2, 50));
}

}  // namespace
}  // namespace torvenix::testing
