/*
 * Checks sparsity patterns that are either fixed bands or taken from a matrix by dropping small
 * entries. patsize and genpatt get the same arguments, the first to find the room and the second
 * to fill it.
 */
#include "kx4/testgen/patterns.h"

#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

using Rows = std::vector<std::vector<int>>;

/// The pattern, written into the room that patsize asks for.
Rows pattern(int n, int code, double tol, int room, const Matrix& a = {}, const Matrix& b = {}) {
    int count = -1;
    patsize(n, code, tol, a.ia, a.ja, a.a, count, b.ia, b.ja, b.a);
    EXPECT_EQ(count, room) << code;
    // jap is exactly as long as patsize asked, so a wrong count is not hidden by spare room.
    Array<int> iap(n + 1), jap(room);
    genpatt(n, code, tol, a.ia, a.ja, a.a, iap, jap, b.ia, b.ja, b.a);
    Rows rows;
    for (int i = 1; i <= n; ++i) rows.emplace_back(jap.from(iap(i)).begin(), jap.from(iap(i + 1)).begin());
    return rows;
}

TEST(Patterns, BandsFitAnyOrder) {
    EXPECT_EQ(pattern(3, 30, 0, 7), (Rows{{1, 2}, {1, 2, 3}, {2, 3}}));
    EXPECT_EQ(pattern(5, 31, 0, 19), (Rows{{1, 2, 4}, {1, 2, 3, 5}, {2, 3, 4}, {1, 3, 4, 5}, {2, 4, 5}}));
    EXPECT_EQ(pattern(4, 16, 0, 14), (Rows{{1, 2, 3}, {1, 2, 3, 4}, {1, 2, 3, 4}, {2, 3, 4}}));
    // The room can exceed what is used: 9 places are asked for, but the rows hold 7.
    EXPECT_EQ(pattern(3, 16, 0, 9), (Rows{{1, 2}, {1, 2, 3}, {2, 3}}));
    for (const int code : {16, 30, 31}) EXPECT_EQ(pattern(1, code, 0, 1), Rows{{1}});
}

TEST(Patterns, FiltersMeasureAgainstTheUpperPart) {
    const Matrix m{3, {1, 4, 7, 10}, {1, 2, 3, 1, 2, 3, 1, 2, 3}, {1, -4, 2, 90, 1, 1, 1e-9, 0, 0}};
    EXPECT_EQ(pattern(3, 0, 0.5, 9, m), Rows(3, {1, 2, 3}));
    // An entry stays if it exceeds tol times the largest entry from the diagonal rightwards. Row 1
    // has the limit 0.5 * 4 = 2, so 2 itself goes; row 2 has 0.5 and not 45, so its ones stay; row
    // 3 has 0, so 1e-9 stays.
    EXPECT_EQ(pattern(3, 20, 0.5, 5, m), (Rows{{2}, {1, 2, 3}, {1}}));
    const TemporaryFolder folder;
    open_to_write(56, "b");
    // Code 120 filters the second matrix and adds the missing diagonal entries, 5 + 2 = 7. Channel
    // 56 has to be open beforehand and is closed afterwards.
    EXPECT_EQ(pattern(3, 120, 0.5, 7, {}, m), (Rows{{1, 2}, {1, 2, 3}, {1, 3}}));
    EXPECT_FALSE(is_open(56));

    int count = 0;
    EXPECT_EQ(fatal_report([&] { patsize(3, 1, 0, m.ia, m.ja, m.a, count, {}, {}, {}); }),
              "  not yet finished !!!!!\n");
}

}  // namespace
}  // namespace torvenix::testing
