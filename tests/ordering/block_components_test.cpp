/*
 * Splits the diagonal blocks of a matrix into connected components with BLCCN1 and checks the new
 * order, block starts and messages. Refined runs the routine on copies, so a test can set the
 * results beside its untouched inputs. A slow search over a dense copy supplies the expected order
 * for random matrices, while small matrices pin the messages and the refusal of too many
 * components.
 */
#include "kx4/ordering/block_components.h"

#include <algorithm>

#include "kx4/sparse/rows.h"
#include "tests/ordering/graphs.h"

namespace torvenix::testing {
namespace {

struct Refined {
    Matrix m;
    Array<int> starts, position;
    int ier = 9;
    std::string messages;

    Refined(const Matrix& a, const Array<int>& blocks, int limit, int job = 1, int iout = 6)
        : m(a), starts(blocks), position(a.n) {
        // The order starts as the identity, so a refused call must leave position sorted. BLCCN1
        // takes count as the number of blocks and returns the number of components in it.
        const ScriptedConsole console;
        int count = static_cast<int>(starts.size()) - 1;
        iident(m.n, position);
        BLCCN1(m.n, count, limit, starts, job, position, m.a, m.ja, m.ia, iout, ier);
        EXPECT_EQ(count + 1, starts.size());
        messages = console.transcript();
    }
};

/// Appends the components of the rows first..behind-1 to the order, and their ends to the starts.
void plain_components(const Matrix& m, int first, int behind, Array<int>& order, Array<int>& starts) {
    const Dense a = dense(m);
    std::set<int> lone;
    const auto close = [&](const std::set<int>& rows) {
        for (const int i : rows) order.append(i);
        if (!rows.empty()) starts.append(static_cast<int>(order.size()) + 1);
    };
    for (int root = first; root < behind; ++root) {
        std::set<int> rows{root};
        // Each round adds the neighbours of the rows found so far, in either direction, so as many
        // rounds as the block has rows reach the whole component.
        for (int round = first; round < behind; ++round)
            for (const int i : std::set(rows))
                for (int j = first; j < behind; ++j)
                    if (a[i - 1][j - 1] != 0 || a[j - 1][i - 1] != 0) rows.insert(j);
        // A row alone in its component with a single stored entry waits for the shared last
        // component. Other components are closed once, when root is their smallest row.
        if (rows.size() == 1 && m.ia(root + 1) - m.ia(root) == 1) lone.insert(root);
        else if (*rows.begin() == root) close(rows);
    }
    close(lone);
}

TEST(BlockComponents, AreThoseOfAPlainSearch) {
    for (unsigned seed = 1; seed <= 20; ++seed) {
        Matrix full = random_matrix(40, 2, seed), m = full;
        dropcp(m.n, 0.6, full.ia, full.ja, full.a, m.ia, m.ja, m.a);
        const Array<int> blocks{1, 20, 21, 30, 41};
        Array<int> order, starts{1}, position(m.n);
        for (int b = 1; b <= 4; ++b) plain_components(m, blocks(b), blocks(b + 1), order, starts);
        invprm(m.n, order, position);
        const Refined refined(m, blocks, 40), pattern(m, blocks, 40, 0);
        EXPECT_EQ(std::tie(refined.ier, refined.starts, refined.position), std::tuple(0, starts, position)) << seed;
        EXPECT_EQ(pattern.m.a, m.a);
        csrsperm(m.n, m.ia, m.ja, m.a, order, position);
        EXPECT_EQ(std::tie(refined.m.ia, refined.m.ja, refined.m.a, pattern.m.ja), std::tie(m.ia, m.ja, m.a, m.ja));
    }
}

TEST(BlockComponents, TellOfSplitsAndGatherOnlyUntouchedRows) {
    const Matrix m = matrix({{1, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, 3, 0}, {0, 5, 0, 4}});
    // Row 4 refers to row 2, so these two come first and rows 1 and 3 are gathered behind them.
    // The order 2, 4, 1, 3 puts row 1 third, hence position 3, 1, 4, 2.
    const Refined refined(m, {1, 5}, 1);
    EXPECT_EQ(refined.position, (Array<int>{3, 1, 4, 2}));
    EXPECT_EQ(refined.messages,
              "  ***CCONEX*** THE LAST CONNECTED COMPONENT WILL HAVE THE DIAGONAL VERTICES.\n"
              "  *** The block  1  has  2  strongly connected components. The number of vertices by component is:\n"
              " Component No. 1  - Number of vertices =  2\n Component No. 2  - Number of vertices =  2\n");
    EXPECT_EQ(Refined(m, {1, 5}, 1, 1, 0).messages, "");
}

TEST(BlockComponents, TooManyLeaveEverythingAsItWas) {
    Matrix pairs{42, {1}, {}, Array<double>(84, 1.0)};
    for (int i = 0; i < 42; ++i) {
        // Rows k and k + 21 both hold columns k and k + 21, which makes 21 components of two rows.
        pairs.ja.append(i % 21 + 1), pairs.ja.append(i % 21 + 22);
        pairs.ia.append(2 * i + 3);
    }
    EXPECT_EQ(Refined(pairs, {1, 43}, 21).starts.size(), 22);
    // Blocks of 14 rows part every pair, which leaves 42 components of one row.
    for (const auto& [blocks, text] : {std::pair(Array<int>{1, 43}, "NUMBER =  21  ALLOWED NUMBER =  20\n"),
                                       {Array<int>{1, 15, 29, 43}, "=  42  MAXIMAL NUMBER OF BLOCKS 20\n"}}) {
        const Refined refined(pairs, blocks, 5);
        EXPECT_EQ(std::tie(refined.ier, refined.starts, refined.m.ja), std::tuple(-1, blocks, pairs.ja));
        EXPECT_TRUE(std::ranges::is_sorted(refined.position));
        EXPECT_NE(refined.messages.find(text), std::string::npos) << refined.messages;
        EXPECT_TRUE(refined.messages.ends_with(" ***BLCCNX*** ERROR IN BLCCN1. IER =  -1\n"));
    }
}

}  // namespace
}  // namespace torvenix::testing
