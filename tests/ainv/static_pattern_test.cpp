/*
 * Checks how aiiniba corrects the band width it is asked for, through the same argument, and which
 * column lengths follow.
 */
#include "kx4/ainv/static_pattern.h"

#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

TEST(StaticPattern, ABandIsOddAndLiesBetweenTheDiagonalAndTheFullMatrix) {
    const struct {
        int asked, used;
        Array<int> lengths;
    } cases[] = {{-3, 1, {1, 1, 1, 1}}, {0, 1, {1, 1, 1, 1}}, {4, 5, {1, 2, 3, 3}}, {100, 7, {1, 2, 3, 4}}};
    for (const auto& c : cases) {
        dsfactor z;
        // For order 4, an even 4 becomes 5, two places beside the diagonal, and 100 is cut to 2 *
        // 4 - 1 = 7.
        int width = c.asked;
        aiiniba(4, 17, width, z);
        EXPECT_EQ(width, c.used);
        EXPECT_EQ(z.columns.len, c.lengths);
    }
}

}  // namespace
}  // namespace torvenix::testing
