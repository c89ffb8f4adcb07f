/*
 * Checks a generator of block matrices at several sizes, each time with exactly the room it needs
 * and then with one place less. The helper presets the orders to -1, which shows whether the
 * generator set them, and returns its error code.
 */
#include "kx4/testgen/block_matrices.h"

#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

int generate(int nb, int nzmax, Matrix& m) {
    m = {-1, Array<int>(30), Array<int>(nzmax), Array<double>(nzmax)};
    int ncol = -1, ierr = 0;
    blkgen(nb, m.n, ncol, m.a, m.ja, m.ia, nzmax, ierr);
    return ierr;
}

TEST(BlockMatrix, GrowsBlockByBlockInExactlyItsRoom) {
    Matrix m;
    generate(1, 1, m);
    EXPECT_EQ(m.n, -1);
    generate(5, 12, m);
    EXPECT_EQ(dense(m), (Dense{{3, -1, 0, 0}, {-1, 5, -1, -1}, {0, -1, 3, -1}, {0, -1, -1, 6}}));
    for (const auto& [nb, n, entries] : {std::tuple{2, 1, 1}, {3, 1, 1}, {6, 6, 22}, {7, 9, 37}, {11, 25, 129}}) {
        // Must succeed before anything else is looked at: the order and the pointers are read
        // next.
        ASSERT_EQ(generate(nb, entries, m), 0);
        EXPECT_EQ(std::tuple(m.n, m.ia(n + 1) - 1), std::tuple(n, entries));
        EXPECT_EQ(dense(m), transposed(dense(m)));
        // With one place too few the error code equals the order of the matrix.
        EXPECT_EQ(generate(nb, entries - 1, m), n);
    }
}

}  // namespace
}  // namespace torvenix::testing
