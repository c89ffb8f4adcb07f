/*
 * Checks generators of difference matrices on boxes, for elliptic operators with variable
 * coefficients and for seven-point and block stencils. Expected values come from a linear
 * solution, on which the differences are exact, or from tiny grids whose matrices are written out
 * in full. The helper room allocates for the full grid, with seven entries to a row; the
 * generators then set the actual order, which is smaller where boundary points drop out.
 */
#include "kx4/testgen/box_operators.h"

#include <map>

#include "kx4/testgen/elliptic.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

Matrix room(int points) {
    return {points, Array<int>(points + 1), Array<int>(7 * points), Array<double>(7 * points)};
}

double plane(double x, double y, double z) { return 1 + x + 2 * y + 3 * z; }

// Differences are exact for a linear u, so with a condition that u meets on every face, A u is h^2 times L u.
TEST(Elliptic, RobinFacesHoldALinearSolution) {
    Matrix m = room(3 * 4 * 5);
    const FaceFunction bval = [](std::string_view face, double x, double y, double z) {
        const std::map<std::string_view, double> outward_slope{{"west", -1}, {"east", 1},   {"south", -2},
                                                               {"north", 2}, {"front", -3}, {"back", 3}};
        // Chosen so that 4 times the outward slope plus bval times u is 0. On the west face u
        // falls outward by 1, which gives bval = 4 / u.
        return -4 * outward_slope.at(face) / plane(x, y, z);
    };
    genell3(3, 4, 5, m.n, m.ia, m.ja, m.a, constant<-1>, constant<-2>, constant<-3>, constant<5>, constant<6>,
            constant<7>, constant<8>, constant<4>, bval);
    ASSERT_EQ(m.n, 60);
    Array<double> u;
    BoxGrid(3, 4, 5).for_each_point(
        [&](GridPoint p) { u.append(plane((p[0] - 1) / 2.0, (p[1] - 1) / 2.0, (p[2] - 1) / 2.0)); });
    const Array<double> au = times(m, u);
    // Second derivatives of a linear u vanish, leaving 5, 6, 7 times the slopes 1, 2, 3 plus 8 u,
    // all times h^2 = 1/4. At the first point u = 1, so the value is (5 + 12 + 21 + 8) / 4 = 11.5.
    for (int i = 1; i <= m.n; ++i) EXPECT_NEAR(au(i), (5 * 1 + 6 * 2 + 7 * 3 + 8 * u(i)) / 4, 1e-12) << i;
}

TEST(Elliptic, OneRobinFaceKeepsItsInnerPoints) {
    Matrix m = room(27);
    const SpaceFunction fa = [](double x, double, double) { return -1 - 4 * x; };
    const FaceCoefficient bcoef = [](std::string_view face) { return face == "west" ? 2.0 : 0.0; };
    genell3(3, 3, 3, m.n, m.ia, m.ja, m.a, fa, constant<-1>, constant<-1>, constant<4>, constant<0>, constant<0>,
            constant<0>, bcoef, constant<3>);
    // Of 27 points two remain: the middle of the west face and the centre of the box. For the
    // centre, fa at x = 0.25 and 0.75 is -2 and -4, and the other directions add 4, so the
    // diagonal is 10; the first-order term turns -2 into -3 towards the west.
    EXPECT_EQ(dense(m), (Dense{{11, -4}, {-3, 10}}));
}

TEST(Elliptic, FindsDiagonalsInAnyOrder) {
    Array<int> idiag(2);
    // Row 1 has its diagonal second, at position 2; row 2 has it first, at position 3.
    getdgps3(2, Array<int>{1, 3, 5}, Array<int>{2, 1, 2, 1}, idiag);
    EXPECT_EQ(idiag, (Array<int>{2, 3}));
    EXPECT_NE(fatal_report([&] {
                  // Row 2 holds only column 1, and a row without a diagonal is fatal.
                  getdgps3(2, Array<int>{1, 2, 3}, Array<int>{1, 1}, idiag);
              }).find("1032"),
              std::string::npos);
}

TEST(SevenPoints, BoundaryValuesReachTheRightHandSide) {
    const struct {
        int ny, nz;
        Array<double> al;
        Dense matrix;
        Array<double> rhs;
    } cases[] = {
        {3, 3, {0, 0, 0, 0, 0, 0}, {{6}}, {1.5}},
        {1, 1, {1, 0.5, 0, 0, 0, 0}, {{5.5, -2, 0}, {-3.5, 2, 1.5}, {0, -2, -1}}, {0, 0, -15}},
        {3, 1, {0, 0, 2, 0, 0, 0}, {{4.5, -2}, {-1, 4}}, {-6.5, -0.5}},
        {3, 3, {0, 0, 0, 0, 0, 4}, {{6, -1}, {-2, 6.25}}, {1.5, 1.5}},
    };
    for (const auto& c : cases) {
        Matrix m = room(27), pattern = room(27);
        Array<int> iau(27);
        Array<double> rhs(27);
        gen7pt(3, c.ny, c.nz, c.al, 1, m.n, m.a, m.ja, m.ia, iau, rhs);
        EXPECT_EQ(dense(m), c.matrix);
        // Only the first m.n of the 27 places belong to the right-hand side.
        rhs.resize(m.n);
        EXPECT_EQ(rhs, c.rhs);
        for (int i = 1; i <= m.n; ++i) EXPECT_EQ(iau(i), rowpos(i, i, m.ja, m.ia));

        // Lower modes need no room for what they do not store.
        gen7pt(3, c.ny, c.nz, c.al, -1, pattern.n, {}, pattern.ja, pattern.ia, iau, {});
        // The columns come from mode -1 and the values from mode 0, so the picture is right only
        // if both modes store the entries in the same order.
        gen7pt(3, c.ny, c.nz, c.al, 0, m.n, pattern.a, m.ja, m.ia, iau, {});
        EXPECT_EQ(dense(pattern), c.matrix);
    }
}

TEST(SevenPoints, BlocksAreMultiplesOfTheIdentity) {
    Matrix m = room(9);
    Array<int> iau(9);
    // Five places for each of the 33 entries of the five-point pattern on 3 x 3 points; a 2 x 2
    // block uses the first four.
    Array<double> blocks(5 * 33);
    gen7blk(3, 3, 1, 2, 5, m.n, blocks, m.ja, m.ia, iau);
    for (int l = 1; l <= 4; ++l) {
        // Collects component l of all blocks into one matrix: for l = 2 the third entry is
        // blocks(12). Components 1 and 4 are the diagonal of the block and hold the Laplacian, 2
        // and 3 are zero.
        for (int k = 1; k <= 33; ++k) m.a(k) = blocks(5 * (k - 1) + l);
        EXPECT_EQ(dense(m), l == 1 || l == 4 ? dense(poisson_2d(3)) : Dense(9, std::vector<double>(9)));
    }
    // Row 5 is the centre of the grid, with columns 2, 4, 5, 6, 8, so its diagonal is the third
    // entry.
    EXPECT_EQ(iau(5), m.ia(5) + 2);
    EXPECT_EQ(rowpos(1, 9, m.ja, m.ia), -1);
    EXPECT_EQ(fatal_report([&] { gen7blk(1, 1, 1, 16, 256, m.n, blocks, m.ja, m.ia, iau); }),
              "  ERROR ** nfree too large \n");
}

}  // namespace
}  // namespace torvenix::testing
