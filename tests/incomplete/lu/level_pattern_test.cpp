#include "kx4/incomplete/level_pattern.h"

#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

/// The pattern by its definition: levels of fill by elimination, an entry of level l1 and one of level l2 creating
/// one of level l1 + l2 + 1.
std::vector<std::vector<bool>> by_elimination(const Matrix& m, int level) {
    const int never = 1000;
    std::vector<std::vector<int>> lev(m.n, std::vector<int>(m.n, never));
    for (int i = 1; i <= m.n; ++i) {
        lev[i - 1][i - 1] = 0;
        for (int k = m.ia(i); k < m.ia(i + 1); ++k) lev[i - 1][m.ja(k) - 1] = 0;
    }
    for (int k = 0; k < m.n; ++k)
        for (int i = k + 1; i < m.n; ++i)
            for (int j = k + 1; j < m.n; ++j) lev[i][j] = std::min(lev[i][j], lev[i][k] + lev[k][j] + 1);
    std::vector<std::vector<bool>> pattern(m.n, std::vector<bool>(m.n));
    for (int i = 0; i < m.n; ++i)
        for (int j = 0; j < m.n; ++j) pattern[i][j] = lev[i][j] <= std::max(level, 0);
    return pattern;
}

struct Pattern {
    Array<int> ptr, ind;
};
Pattern level_pattern(const Matrix& m, int level) {
    Pattern p;
    Array<int> iat(m.n + 1), jat(m.ia(m.n + 1) - 1);
    trnrecp(m.n, m.n, m.ia, m.ja, iat, jat);
    patlev(m.n, m.ia, m.ja, iat, jat, level, p.ptr, p.ind);
    return p;
}
std::vector<std::vector<bool>> picture(int n, const Pattern& p) {
    std::vector<std::vector<bool>> pattern(n, std::vector<bool>(n));
    for (int i = 1; i <= n; ++i)
        for (int k = p.ptr(i); k < p.ptr(i + 1); ++k) {
            pattern[i - 1][p.ind(k) - 1] = true;
            if (k > p.ptr(i)) EXPECT_LT(p.ind(k - 1), p.ind(k));
        }
    return pattern;
}

TEST(LevelPattern, IsTheFillOfElimination) {
    Matrix empty_rows;
    empty_rows.n = 3;
    empty_rows.ia = {1, 1, 3, 3};
    empty_rows.ja = {3, 3};
    const Matrix cases[] = {
        poisson_2d(5),
        random_matrix(30, 2, 1),
        random_matrix(30, 3, 2),
        matrix({{1, 1, 1, 1}, {1, 1, 0, 0}, {1, 0, 1, 0}, {1, 0, 0, 1}}),  // arrows
        matrix({{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, {1, 1, 1, 1}}),
        matrix({{1, 0, 1}, {1, 1, 0}, {0, 0, 1}}),
        matrix({{1, 1, 0}, {0, 1, 0}, {1, 0, 1}}),
        empty_rows,
        Matrix{.n = 0, .ia = {1}, .ja = {}, .a = {}},
    };
    for (const Matrix& m : cases)
        for (const int level : {-1, 0, 1, 2, 3, 50}) {
            SCOPED_TRACE(::testing::Message() << "order " << m.n << " level " << level);
            const auto expected = by_elimination(m, level);
            EXPECT_EQ(picture(m.n, level_pattern(m, level)), expected);

            Pattern upper;
            patlevu(m.n, m.ia, m.ja, level, upper.ptr, upper.ind);
            auto above = expected;
            for (int i = 0; i < m.n; ++i)
                for (int j = 0; j < i; ++j) above[i][j] = false;
            EXPECT_EQ(picture(m.n, upper), above);
        }
}

TEST(LevelPattern, OneRow) {
    const Matrix m = matrix({{1, 0, 1, 1}, {1, 1, 0, 1}, {0, 0, 1, 0}, {0, 0, 0, 1}});
    Array<int> list(4);
    int count;
    levrow(m.n, m.ia, m.ja, 1, 2, count, list);
    EXPECT_EQ(count, 3);
    EXPECT_EQ(list(1), 2);
    EXPECT_EQ(list(2), 4);
    EXPECT_EQ(list(3), 3);
    EXPECT_EQ(levcnt(m.n, m.ia, m.ja, 1, 2), 3);
    EXPECT_EQ(levcnt(m.n, m.ia, m.ja, 0, 2), 2);
}

}  // namespace
}  // namespace torvenix::testing
