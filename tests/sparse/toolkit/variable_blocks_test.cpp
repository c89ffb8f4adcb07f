/*
 * Converts sparse rows to variable blocks and back, and checks the partition, the stored values,
 * the error codes and the console output. Blocks owns the arrays of the format, and its build()
 * fills them through csrvbr. With job 0 the partition must be in place before the call; with jobs
 * 1 and 2 the call finds it and sets nr and nc. Most tests use the staggered matrix, whose row and
 * column partitions differ.
 */
#include "kx4/sparse/toolkit/variable_blocks.h"

#include "kx4/platform/console.h"
#include "kx4/sparse/toolkit/row_formats.h"
#include "tests/sparse/toolkit/matrices.h"

namespace torvenix {
namespace {

using namespace testing;

/// The arrays of the format, with room for 20 blocks and 50 values.
struct Blocks {
    int nr = 0, nc = 0, error = 7;
    // The inner Array<int>(9) makes nine elements; a bare 9 in braces would make a single element
    // with the value 9.
    Array<int> rows{Array<int>(9)}, columns{Array<int>(9)}, ib{Array<int>(9)}, jb{Array<int>(20)},
        kb{Array<int>(20)};
    Array<double> b{Array<double>(50)};

    // m is taken by value, so whatever csrvbr does to the arrays, the caller's matrix stays as it
    // was for later comparisons. The two limits can be set below the real array sizes to provoke a
    // lack of room.
    void build(Matrix m, int job, int most_blocks = 20, int most_values = 50) {
        csrvbr(m.n, m.ia, m.ja, m.a, nr, nc, rows, columns, ib, jb, kb, b, job, most_blocks, most_values, error);
    }
};

Array<int> first(const Array<int>& all, int count) { return Array<int>(all.part(1, count)); }

const Matrix staggered = matrix({{1, 2, 3, 0}, {4, 5, 6, 0}, {0, 0, 7, 8}, {0, 0, 9, 10}});

TEST(VariableBlocks, AreFoundOrGiven) {
    Blocks found;
    found.build(staggered, 1);
    EXPECT_EQ(found.error, 0);
    // Neighbouring rows with the same pattern form a block row: 1 and 2, then 3 and 4. Each
    // partition ends one past the last index.
    EXPECT_EQ(first(found.rows, found.nr + 1), (Array<int>{1, 3, 5}));
    EXPECT_EQ(first(found.columns, found.nc + 1), (Array<int>{1, 3, 4, 5}));
    EXPECT_EQ(first(found.jb, 4), (Array<int>{1, 2, 2, 3}));
    // kb gives the start of each block in b and ends one past the last value. The blocks have 4,
    // 2, 2 and 2 values, stored column by column: the first is 1, 4, 2, 5.
    EXPECT_EQ(first(found.kb, 5), (Array<int>{1, 5, 7, 9, 11}));
    EXPECT_EQ(Array<double>(found.b.part(1, 10)), (Array<double>{1, 4, 2, 5, 3, 6, 7, 9, 8, 10}));

    Blocks merged;
    // Job 2 wants one partition for rows and columns, so the cuts of both are merged: {1, 3, 5}
    // and {1, 3, 4, 5} give {1, 3, 4, 5}.
    merged.build(staggered, 2);
    EXPECT_EQ(merged.nr, 3);
    EXPECT_EQ(merged.nc, 3);
    EXPECT_EQ(first(merged.rows, 4), (Array<int>{1, 3, 4, 5}));
    EXPECT_EQ(first(merged.columns, 4), (Array<int>{1, 3, 4, 5}));

    // A partition that cuts through the matrix: blocks are filled up with zeros. Rows arrive unsorted, and a
    // repeated entry counts twice.
    Blocks given;
    given.nr = given.nc = 2;
    given.rows = given.columns = {1, 2, 5};
    // Row 1 holds column 4 twice, with 1 and 3, which add up to 4. Row 3 is empty.
    Matrix unsorted{4, {1, 4, 5, 5, 7}, {4, 1, 4, 2, 2, 4}, {1, 2, 3, 4, 5, 6}};
    given.build(unsorted, 0);
    EXPECT_EQ(given.error, 0);
    Matrix back = room(4, 50);
    vbrcsr(back.ia, back.ja, back.a, 2, given.rows, given.columns, given.ib, given.jb, given.kb, given.b, 50,
           given.error);
    EXPECT_EQ(dense(back), dense(unsorted));
    // The partition has sizes 1 and 3. Blocks of 1 * 1, 1 * 3 and 3 * 3 are stored, and their
    // zeros come back as entries; the block below the first has no entry and is left out.
    EXPECT_EQ(back.ia(5) - 1, 1 + 3 + 9);
}

TEST(VariableBlocks, NameTheBlockRowWithoutRoom) {
    struct Case {
        int job, blocks, values, error;
        const char* message;
    };
    // Four blocks need five places in kb because of the closing pointer, and the values need
    // exactly ten in b. The other cases are each one place short.
    for (const Case& c : {Case{1, 5, 10, 0, ""}, Case{1, 4, 10, 1, "csrvbr: no space in kb for block row"},
                          Case{1, 5, 9, 2, "csrvbr: no space in b for block row"},
                          Case{0, 5, 9, 2, "csrvbr: no space in b for blk row"}}) {
        Blocks blocks;
        blocks.build(staggered, 1);  // the partition for job 0
        // The console starts after the first build, so the transcript holds only the output of the
        // limited one.
        ScriptedConsole console;
        blocks.build(staggered, c.job, c.blocks, c.values);
        EXPECT_EQ(blocks.error, c.error);
        const std::string screen = console.transcript();
        EXPECT_NE(screen.find(c.message), std::string::npos) << screen;
        // Block row 1 takes 2 blocks and 6 values and still fits; it is block row 2 that exceeds
        // the limit of 4 or 9.
        if (c.error) EXPECT_NE(screen.find(" 2\n"), std::string::npos) << screen;
    }
    Blocks blocks;
    blocks.build(staggered, 1);
    ScriptedConsole console;
    Matrix back = room(4, 10);
    vbrcsr(back.ia, back.ja, back.a, 2, blocks.rows, blocks.columns, blocks.ib, blocks.jb, blocks.kb, blocks.b, 9,
           blocks.error);
    // The error is the negated row number: rows 1 to 3 take 3 + 3 + 2 = 8 places, and the two of
    // row 4 would need 10.
    EXPECT_EQ(blocks.error, -4);
    EXPECT_NE(console.transcript().find("vbrcsr: no space for row"), std::string::npos);

    Blocks oblong;
    // Two rows but three columns: no common partition can cover both, so job 2 gives an error.
    oblong.build({2, {1, 2, 3}, {1, 3}, {1, 1}}, 2);
    EXPECT_EQ(oblong.error, 3);
}

TEST(VariableBlocks, AreReported) {
    Blocks blocks;
    blocks.build(staggered, 1);
    ScriptedConsole console;
    // The partitions of job 1 differ, so the report also merges them, into nodes of sizes 2, 1 and
    // 1. That makes two different sizes: 2 occurs once and 1 twice.
    vbrrpt(blocks.nr, blocks.nc, blocks.rows, blocks.columns, blocks.ib, blocks.jb, blocks.kb, 0);
    EXPECT_EQ(console.transcript(),
              "       *-----------------------------------------------------------------*\n"
              "       *  Number of rows                                   =          4  *\n"
              "       *  Number of nonzero elements                       =         10  *\n"
              "       *  Average number of nonzero elements/Row           =     2.5000  *\n"
              "       *  Number of block rows                             =          2  *\n"
              "       *  Number of nonzero blocks                         =          4  *\n"
              "       *  Average number of nonzero blocks/Block row       =     2.0000  *\n"
              "       *  Non row-column conformal partitioning supplied.                *\n"
              "       *  Using conformal partitioning.  Number of bl rows =          3  *\n"
              "       *  Number of different blocksizes                   =          2  *\n"
              "       *  The  2 largest dimension nodes have dimension    :             *\n"
              "       *     2     1                                                     *\n"
              "       *  The frequency of nodes these dimensions are      :             *\n"
              "       *     1     2                                                     *\n"
              "       *-----------------------------------------------------------------*\n");
}

}  // namespace
}  // namespace torvenix
