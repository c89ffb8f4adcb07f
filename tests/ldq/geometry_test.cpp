/*
 * Tests the shapes, the intersections and the linear solver on their own, with literal coordinates
 * instead of a mesh file. Many cases stand in pairs around a limit: just within and just beyond
 * the tolerance, a crossing inside a segment and one past its end, a system with many solutions
 * and one with none. Intersections give a kind, and positions along the segment that run from 0 at
 * its first end to 1 at its second.
 */
#include "ldq/geometry.h"

#include <gtest/gtest.h>

#include "ldq/intersections.h"
#include "ldq/linear_system.h"

namespace ldq {
namespace {

// The two points below the side y = 0 enclose the tolerance: 1e-9 outside still counts as in, 1e-7
// does not. The point (1, 1, 0) is within the bounding box but beyond the slanted side.
TEST(Geometry, MeasuresAndContainment) {
    const TTriangle triangle{{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}}};
    EXPECT_DOUBLE_EQ(triangle.GetArea(), 0.5);
    EXPECT_TRUE(triangle.ContainsPoint({0.25, 0.25, 0}));
    EXPECT_TRUE(triangle.ContainsPoint({0.5, -1e-9, 0}));
    EXPECT_FALSE(triangle.ContainsPoint({0.5, -1e-7, 0}));
    EXPECT_FALSE(triangle.ContainsPoint({1, 1, 0}));
    // The outer parentheses keep the macro from splitting the braces at their commas.
    EXPECT_DOUBLE_EQ((TTetrahedron{{{{0, 0, 1}, {0, 0, 0}, {0, 1, 0}, {1, 0, 0}}}}.GetVolume()), 1.0 / 6);

    // The tolerance is a distance, whatever the size of the shape. Relative coordinates would
    // divide -2 * epsilon by the edge of 100 and let the second point in.
    const TTetrahedron large{{{{0, 0, 0}, {100, 0, 0}, {0, 100, 0}, {0, 0, 100}}}};
    EXPECT_TRUE(large.ContainsPoint({1, 1, -0.5 * epsilon}));
    EXPECT_FALSE(large.ContainsPoint({1, 1, -2 * epsilon}));
}

// A hexagon of radius 1, its corners in every order, in planes that hold the direction (1, 1, 1) and one that does
// not.
TEST(Geometry, ThePolygonFindsItsOwnOrder) {
    const double high = std::sqrt(0.75);
    const double corners[6][2] = {{1, 0}, {0.5, high}, {-0.5, high}, {-1, 0}, {-0.5, -high}, {0.5, -high}};
    const std::pair<TVector, TVector> planes[] = {{{1, 0, 0}, {0, 1, 0}},
                                                  {Normalised({1, 1, 0}), {0, 0, 1}},
                                                  {Normalised({1, 1, 1}), Normalised({1, -1, 0})}};
    const TPoint centre{5, 6, 7};
    for (const auto& [u, v] : planes) {
        // Starts sorted, so that next_permutation passes through all 720 orders.
        std::array<int, 6> order{0, 1, 2, 3, 4, 5};
        do {
            TPolygon polygon;
            for (const int i : order) polygon.AddVertex(centre + (corners[i][0] * u + corners[i][1] * v));
            // Kept as a seventh corner, this point would add about 8.7e-10 to the area, far more
            // than the 1e-12 allowed below.
            polygon.AddVertex(centre + (1 + 1e-9) * u);  // there already
            ASSERT_NEAR(polygon.GetArea(), 3 * high, 1e-12);
        } while (std::next_permutation(order.begin(), order.end()));
    }
}

// The same pair is judged twice, as endless lines and as segments. In the second case the lines
// meet at (3.5, 3.5, 0), which is s = 1.75 on the first one, so the segments have nothing in
// common.
TEST(Intersections, KindsOfLines) {
    const TAbscissa across({0, 0, 0}, {2, 2, 0});
    const struct {
        TAbscissa other;
        TKind lines, segments;
    } cases[] = {
        {{{0, 2, 0}, {2, 0, 0}}, TKind::point, TKind::point},
        {{{3, 4, 0}, {4, 3, 0}}, TKind::point, TKind::none},
        {{{1, 1, 0}, {5, 5, 0}}, TKind::segment, TKind::segment},
        {{{0, 0, 1}, {1, 1, 1}}, TKind::parallel, TKind::parallel},
        {{{0, 2, 1}, {2, 0, 1}}, TKind::none, TKind::none},
    };
    for (const auto& c : cases) {
        double s, t;
        EXPECT_EQ(IntersectAbscissae(across, c.other, s, t), c.lines);
        EXPECT_EQ(IntersectAbscissaeInside(across, c.other, s, t), c.segments);
    }
}

TEST(Intersections, APassageThroughATriangleIsCutToTheSegment) {
    const TTriangle triangle{{{{0, 0, 0}, {4, 0, 0}, {0, 4, 0}}}};
    double t1, t2;
    EXPECT_EQ(IntersectAbscissaTriangleInside({{-1, 1, 0}, {5, 1, 0}}, triangle, t1, t2), TKind::segment);
    EXPECT_EQ(IntersectAbscissaTriangleInside({{-1, 1, 0}, {1, 1, 0}}, triangle, t1, t2), TKind::segment);
    // The line enters at x = 0, halfway from -1 to 1, and ends inside, so the second position is
    // its own end.
    EXPECT_EQ(std::pair(t1, t2), std::pair(0.5, 1.0));
    EXPECT_EQ(IntersectAbscissaTriangleInside({{1, 1, -1}, {1, 1, 1}}, triangle, t1, t2), TKind::point);
    EXPECT_DOUBLE_EQ(t1, 0.5);

    // A long one that leaves the plane only far from the triangle, and a short one that is tilted at a corner.
    EXPECT_EQ(IntersectAbscissaTriangleInside({{1, 1, 0}, {1001, 1, 1e-6}}, triangle, t1, t2), TKind::segment);
    // The part within the triangle runs from x = 1 to x = 3, 2 of 1000 units. There the line has
    // risen by only 2e-9, though it ends 1e-6 above the plane.
    EXPECT_EQ(std::pair(t1, t2), std::pair(0.0, 0.002));
    EXPECT_EQ(IntersectAbscissaTriangleInside({{0, 0, 0}, {-0.01, -0.01, 5e-9}}, triangle, t1, t2), TKind::point);
}

// The codes are 1 for one solution, 2 for many and 0 for none. The first matrix has a zero in its
// top left corner, so elimination has to exchange rows to reach x = (3, 2).
TEST(LinearSystem, TellsOneManyAndNone) {
    const struct {
        double a[2][2], b[2];
        int code;
    } cases[] = {{{{0, 1}, {1, 0}}, {2, 3}, 1}, {{{1, 2}, {2, 4}}, {3, 6}, 2}, {{{1, 2}, {2, 4}}, {3, 7}, 0}};
    for (const auto& c : cases) {
        TMatrix<2> a;
        TMVector<2> b, x;
        for (int i = 1; i <= 2; ++i) {
            b.Set(i, c.b[i - 1]);
            for (int j = 1; j <= 2; ++j) a.Set(i, j, c.a[i - 1][j - 1]);
        }
        EXPECT_EQ(SolveLinearSystem(a, x, b), c.code);
        if (c.code == 1) EXPECT_EQ(std::pair(x.Get(1), x.Get(2)), std::pair(3.0, 2.0));
    }
}

// Numbering starts at 1, so 0 and one more than the count are both refused. Default shapes are
// enough, since only the number matters here.
TEST(Geometry, NumbersOutOfRangeEndTheRun) {
    const TTriangle triangle{};
    const TTetrahedron tetrahedron{};
    TMatrix<2> matrix;
    EXPECT_THROW(TPoint{}.Get(0), LdqError);
    EXPECT_THROW(triangle.GetPoint(4), LdqError);
    EXPECT_THROW(triangle.GetAbscissa(0), LdqError);
    EXPECT_THROW(tetrahedron.GetTriangle(5), LdqError);
    EXPECT_THROW(tetrahedron.GetAbscissa(7), LdqError);
    EXPECT_THROW(matrix.Get(3, 1), LdqError);
    EXPECT_THROW(matrix.Set(0, 1, 0), LdqError);
}

}  // namespace
}  // namespace ldq
