/*
 * Checks the norms of sparse and dense matrices, also near the end of the number range, and a
 * gather whose later steps use its earlier results.
 */
#include "kx4/sparse/norms.h"

#include <cmath>

#include "tests/support/support.h"

namespace torvenix {
namespace {

TEST(FrobeniusNorm, DoesNotOverflow) {
    EXPECT_EQ(frbcsr(0, Array<int>{1}, {}), 0);
    EXPECT_EQ(frbcsr(1, Array<int>{1, 2}, Array<double>{-3}), 3);
    EXPECT_EQ(frbcsr(2, Array<int>{1, 1, 3}, Array<double>{0, 0}), 0);
    // The square of 1e200 is beyond the range of a double, so the root of a plain sum of squares
    // would be infinite.
    EXPECT_NEAR(frbcsr(2, Array<int>{1, 2, 3}, Array<double>{1e200, 1e200}) / 1e200, std::sqrt(2.0), 1e-15);
    const Array<double> large(10, 1e146);
    EXPECT_DOUBLE_EQ(frbcsr(10, Array<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}, large), std::sqrt(10.0) * 1e146);
    EXPECT_DOUBLE_EQ(frbden(1, 10, 1, large), std::sqrt(10.0) * 1e146);
    EXPECT_TRUE(std::isnan(frbcsr(2, Array<int>{1, 2, 3}, Array<double>{NAN, 1})));
    EXPECT_DOUBLE_EQ(frbden(2, 2, 3, Array<double>{1, 1, 99, 1, 1, 99}), 2)
        << "rows behind the matrix do not count";
}

TEST(RowSumNorm, CountsTheTriangleThatIsNotStored) {
    // The whole matrix is [2 -1; -1 2], so both rows sum to 3.
    EXPECT_EQ(cssnrm(2, Array<int>{1, 3, 4}, Array<int>{1, 2, 2}, Array<double>{2, -1, 2}), 3);
}

TEST(CorrectedGather, UsesWhatAnEarlierStepChanged) {
    const Array<double> x{1, 2, 3};
    Array<double> w{10, 20, 30};
    // w = v x(ip) = 30, 20, 60; then w(1) -= 1*3*20 gives -30, and w(2) -= 2*1*(-30) gives 80
    smwgat(3, 2, Array<int>{3, 1, 2}, x, Array<int>{1, 2}, Array<int>{2, 1}, Array<double>{1, 2}, w, w);
    // With the old w(1) = 30 the second correction would give -40 instead of 80.
    EXPECT_EQ(w, (Array<double>{-30, 80, 60}));
}

}  // namespace
}  // namespace torvenix
