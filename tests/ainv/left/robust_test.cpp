/*
 * Tests rifsl3, which builds a triangular factor of a symmetric matrix together with an
 * approximate inverse factor Z, of which just the size and the number of entries come back. Robust
 * runs the routine in its constructor and keeps the triangular factor in the arrays of Built, so
 * solve() has to be used in place of inverse().
 */
#include "kx4/inverse/robust/left_looking.h"
#include "tests/ainv/left/builders.h"

namespace torvenix::testing {
namespace {

struct Robust : Built {
    Robust(const Matrix& m, const Choice& c, double drop_z) : Built(m, c), zsize(c.size) {
        rifsl3(c.level, c.unit, m.n, m.ia, m.ja, m.a, zsize, ptr, ind, val, size, dinv, c.tolerance, c.drop, drop_z,
               modifications, c.status, c.dropping, entries_z, entries, info);
    }
    Operator solve() const {
        return [this](creals r, reals y) { (scaled ? icllapp : icldlapp)(n, ptr, ind, val, r, y, 0); };
    }
    int zsize, entries_z = -1;
};

TEST(RobustLeft, IsExactWithoutDroppingAndPreconditionsWithIt) {
    const Matrix small = random_matrix(30, 3, 5, true), grid = poisson_2d(20);
    for (const int status : {0, 1}) {
        EXPECT_LT(inverse_error(small, Robust(small, {.status = status}, 0).solve()), 1e-12);
        const Robust f(grid, {.drop = 0.05, .status = status}, 0.05);
        EXPECT_LT(cg_iterations(grid, f.solve()), cg_iterations(grid) / 2);
        EXPECT_LT(f.entries, 8 * grid.n);
        EXPECT_EQ(f.info, 0);
    }
}

TEST(RobustLeft, CoefficientsCorrectZAlthoughTheyAreNotStored) {
    const Matrix m = poisson_2d(5);
    // Dropping at 100 leaves the factor its diagonal alone, but Z must still get the same updates
    // as in AINVSL3 with the tolerance 0.1.
    const Robust f(m, {.drop = 100, .dropping = 1}, 0.1);
    const Built z = growing<AINVSL3>(m, {.drop = 0.1, .dropping = 1});
    EXPECT_EQ(f.entries, m.n);
    EXPECT_EQ(f.entries_z, z.entries);
    EXPECT_EQ(f.dinv, z.dinv);
    EXPECT_EQ(Array<double>(f.val.part(1, m.n)), z.dinv);
}

TEST(RobustLeft, OnlyTheDiagonalMayTakeTheLastPlace) {
    // The entry 2 / 2 = 1 is not below the drop tolerance and stays. The second pivot -3 - 1 = -4
    // is taken as 4, which gives 0.5 in the third and last place.
    const Robust f(matrix({{4, 2}, {2, -3}}), {.drop = 1, .size = 3}, 0);
    EXPECT_EQ(f.val, (Array<double>{0.5, 1, 0.5}));
    EXPECT_EQ(f.modifications, 1);
    EXPECT_EQ(f.size, 3);
    EXPECT_EQ(f.zsize, 4);
    EXPECT_EQ(Robust(matrix({{4, 2}, {2, 3}}), {.size = 1}, 0).zsize, 4);  // 1, 2, 3, 4
}

}  // namespace
}  // namespace torvenix::testing
