/*
 * Checks two ways of cutting up a compressed-row matrix, both on the same 5 by 5 example. One
 * separates the diagonal blocks from what lies left of them, the other picks and renumbers rows
 * and splits them by column. In both, a counting call comes first, its counts size the arrays, and
 * a second call fills them.
 */
#include "kx4/driver/block_diagonal.h"
#include "kx4/driver/block_split.h"
#include "tests/support/support.h"

namespace torvenix::testing {

// Blocks {1, 2}, {3}, {4, 5} of a block lower triangular matrix.
const Matrix lower = matrix({{4, 1, 0, 0, 0},  //
                             {2, 5, 0, 0, 0},
                             {0, 3, 6, 0, 0},
                             {7, 0, 0, 8, 1},
                             {0, 0, 9, 2, 3}});
// Block k covers rows blocks(k) to blocks(k + 1) - 1, so three blocks need four starts, the last
// one past the end.
const Array<int> blocks{1, 3, 4, 6};

TEST(BlockDiagonal, BothPartsMakeTheMatrix) {
    const int inside = bldiags(3, blocks, lower.ia, lower.ja), left = BLODIAGS(3, blocks, lower.ia, lower.ja);
    EXPECT_EQ(inside, 9);
    EXPECT_EQ(left, 3);
    Array<int> iad(6), jad(inside), ial(6), jal(left);
    Array<double> ad(inside), al(left);
    bldiag(3, blocks, lower.ia, lower.ja, lower.a, iad, jad, ad);
    blodiag(3, blocks, lower.ia, lower.ja, lower.a, ial, jal, al);
    EXPECT_EQ(dense(5, 5, iad, jad, ad),
              dense(matrix({{4, 1, 0, 0, 0}, {2, 5, 0, 0, 0}, {0, 0, 6, 0, 0}, {0, 0, 0, 8, 1}, {0, 0, 0, 2, 3}})));
    EXPECT_EQ(dense(5, 5, ial, jal, al),
              dense(matrix({{0, 0, 0, 0, 0}, {0, 0, 0, 0, 0}, {0, 3, 0, 0, 0}, {7, 0, 0, 0, 0}, {0, 0, 9, 0, 0}})));
}

TEST(BlockDiagonal, AnEntryRightOfItsBlockIsAnnouncedAndLeftOut) {
    const Matrix m = matrix({{1, 2}, {3, 4}});
    const Array<int> single{1, 2, 3};
    ScriptedConsole console;
    // The 2 in row 1 lies right of its block and enters neither count: 2 + 1 makes 3 of the 4
    // entries.
    EXPECT_EQ(bldiags(2, single, m.ia, m.ja), 2);
    EXPECT_EQ(BLODIAGS(2, single, m.ia, m.ja), 1);
    EXPECT_EQ(console.transcript(), "  internal error in bldiags\n  internal error in BLODIAGS\n");
}

TEST(BlockSplit, RowsAndColumnsAreRenumberedAndSplit) {
    // The two lists run in opposite directions: rows(new) is the old row, columns(old) the new
    // column. Old row 3 thus comes first, and its 3 and 6 move from columns 2 and 3 to 1 and 2.
    const Array<int> rows{3, 1}, columns{3, 1, 2, 5, 4};  // old column 2 becomes 1, and so on
    for (const bool extended : {false, true}) {
        int nnz11, nnz12;
        Array<int> ptr11(3), ptr12(3);
        if (extended) csrsp2cx(2, nnz11, nnz12, lower.ia, lower.ja, ptr11, ptr12, rows, columns);
        else csrsp2c(2, 2, nnz11, nnz12, lower.ia, lower.ja, ptr11, ptr12, rows, columns);
        Array<int> ja11(nnz11), ja12(nnz12);
        Array<double> a11(nnz11), a12(nnz12);
        if (extended) csrsp2vx(5, 2, lower.ia, lower.ja, lower.a, ja11, a11, ja12, a12, rows, columns);
        else csrsp2v(2, 2, lower.ia, lower.ja, lower.a, ja11, a11, ja12, a12, rows, columns);

        EXPECT_EQ(dense(2, 2, ptr11, ja11, a11), (Dense{{3, 6}, {1, 0}}));
        // Row 1 of the matrix has one entry on the right, so its extension gets a 1 in the new column 4.
        const double extra = extended ? 1 : 0;
        EXPECT_EQ(dense(2, 4, ptr12, ja12, a12), (Dense{{0, 0, 0, 0}, {4, 0, 0, extra}}));
    }
}

}  // namespace torvenix::testing
