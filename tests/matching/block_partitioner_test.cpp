/*
 * Checks how a graph is split into connected components, and with which message and exit status
 * the error routine ends the process.
 */
#include "kx4/matching/block_partitioner.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(BlockPartitioner, FindsAndAnnouncesComponents) {
    const Array<int> xadj{1, 2, 2, 3, 5}, adjncy{4, 4, 1, 3};  // the path 1 - 4 - 3, and 2 alone
    Array<int> first(5, 0), members(4);
    const ScriptedConsole console;
    EXPECT_EQ(bp_comps(4, xadj, adjncy, first, members), 2);
    // Component c fills members from first(c) to first(c + 1) - 1; entries behind the last start
    // are left alone.
    EXPECT_EQ(first, (Array<int>{1, 4, 5, 0, 0}));
    EXPECT_EQ(members, (Array<int>{1, 4, 3, 2}));
    EXPECT_EQ(console.transcript(), "New component with vertex 1\nNew component with vertex 2\n");
}

TEST(BlockPartitionerDeathTest, EndsWithTheMessageAndStatusOfTheCode) {
    using ::testing::ExitedWithCode;
    // The status is the code less one, except that code 1 keeps 1, and the block named is one
    // above the second argument.
    EXPECT_EXIT(bp_fatal(14, 4), ExitedWithCode(13), "^Factorization in DGECO shows block 5 is singular\n$");
    EXPECT_EXIT(bp_fatal(18, 0), ExitedWithCode(17), "^Memory limits exceeded -- expand memory space\n$");
    EXPECT_EXIT(bp_fatal(20, 0), ExitedWithCode(19), "^$");
    EXPECT_EXIT(bp_fatal(1, 0), ExitedWithCode(1), "ordering in block 1\n$") << "a failure never ends with 0";
}

}  // namespace
}  // namespace torvenix
