/*
 * Checks the triangle meshes themselves: the numbered samples, their refinement, the Delaunay
 * triangulation, the removal of elements and nodes, and the reader that takes a mesh from the
 * console. Most checks rest on signed areas, as elements of a Mesh run counterclockwise and have
 * positive area, while femdlny delivers clockwise triangles with negative area.
 */
#include <cmath>
#include <random>
#include <set>

#include "kx4/testgen/triangle.h"
#include "tests/testgen/mesh.h"

namespace torvenix::testing {
namespace {

double area(const Mesh& m) {
    double sum = 0;
    for (int e = 1; e <= m.ne; ++e) {
        const double det = doubled_area(m.x, m.y, m.elem, 3, e);
        EXPECT_GT(det, 0) << "element " << e;
        sum += det / 2;
    }
    return sum;
}

TEST(Meshes, AreCounterclockwiseAndRefinementKeepsTheirArea) {
    const ScriptedConsole console;
    // The area of a regular polygon with 30 sides and radius 0.6, the hole that mesh 9 leaves in
    // an area of 60.5.
    const double circle = 15 * std::sin(M_PI / 15) * 0.36;
    const struct {
        int number, n;
        double area, tolerance = 1e-5;
    } cases[] = {{1, 4, 1},
                 {2, 6, 2},
                 {3, 12, 5},
                 {4, 12, 3.75},
                 {5, 16, 7},
                 {-1, 4, 1},
                 {10, 4, 1},
                 {6, 24, 2 * std::sqrt(2) * 2.6},
                 {7, 61, 27.551475},
                 {8, 330, 35, 0.5},
                 {9, 286, 60.5 - circle}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.number);
        Mesh m(c.number);
        EXPECT_EQ(m.n, c.n);
        const double coarse = area(m);
        EXPECT_NEAR(coarse, c.area, c.tolerance);
        for (int nb = 0, round = 1; round <= 2; ++round) {
            int nnew = 0, nenew = 0;
            // The prediction has to be made before refining, as it works from the coarse mesh. nb,
            // however, describes the refined one: the nodes whose code is not 0.
            femrsiz(m.n, m.ne, m.code, nb, nnew, nenew);
            m.refine();
            EXPECT_EQ(std::tuple(m.n, m.ne), std::tuple(nnew, nenew));
            EXPECT_EQ(std::ranges::count(m.code, 0), m.n - nb);
            EXPECT_NEAR(area(m), coarse, 1e-11);
        }
    }
    EXPECT_TRUE(console.transcript().starts_with("  delauney -- nx, nelx  330 ")) << console.transcript();

    const Mesh rings(6);
    EXPECT_EQ(rings.ne, 38);
    EXPECT_NEAR(rings.x(1), 2.471404510488158, 1e-15);
    EXPECT_NEAR(rings.y(1), 1.6064128862881626, 1e-15);
    EXPECT_NEAR(rings.y(20), 1.2999998386666742, 1e-15);
}

TEST(Meshes, RefinementNumbersMidpointsAndCornersInTurn) {
    Mesh m(1);
    EXPECT_EQ(m.refine(9, 8, 4), 0);
    EXPECT_EQ(m.x, (Array<double>{0, 1, 0, 1, 0.5, 1, 0.5, 0.5, 0}));
    EXPECT_EQ(m.code, (Array<int>{1, 2, 2, 1, 1, 1, 0, 1, 1}));
    // The inner triangles 5 6 7 and 7 8 9 take the places of the two old ones, and the corner
    // triangles follow, three for each old element. Node 7 is the midpoint of the shared edge,
    // made once and used by both sides; it is the only node with code 0.
    EXPECT_EQ(m.elem, (Array<int>{5, 6, 7, 7, 8, 9, 1, 5, 7, 2, 6, 5, 4, 7, 6, 1, 7, 9, 4, 8, 7, 3, 9, 8}));
    EXPECT_EQ(Mesh(1).refine(8, 8, 4), 1);
    EXPECT_EQ(Mesh(1).refine(9, 7, 4), 2);
    EXPECT_EQ(Mesh(1).refine(9, 8, 3), 1);
}

TEST(Meshes, DelaunayTakesTheShortDiagonalAndGrowsItsTable) {
    Array<int> tri;
    int ld = 0, ntri = 0;
    femdlny(Array<double>{0, 1, 0}, Array<double>{0, 0, 1}, 3, tri, ld, ntri);
    EXPECT_EQ(tri, (Array<int>{1, 3, 2}));
    femdlny(Array<double>{-2, 2, 0, 0}, Array<double>{0, 0, 1, -1}, 4, tri, ld, ntri);
    EXPECT_EQ(std::tuple(ntri, ld), std::tuple(2, 2));
    // The short diagonal joins points 3 and 4, so both triangles contain both points, 4 mentions
    // in all. The long one would give each point to one triangle, 2 mentions.
    EXPECT_EQ(std::ranges::count(tri, 3) + std::ranges::count(tri, 4), 4);
}

using Points = std::vector<std::pair<double, double>>;

/// Clockwise triangles of the right number and area, no two of them on the same side of an edge.
void expect_tiling(const Points& points, int triangles, double area, double scale = 1) {
    Array<double> x, y;
    for (const auto& [px, py] : points) x.append(scale * px), y.append(scale * py);
    Array<int> tri;
    int ld = 0, ntri = 0;
    femdlny(x, y, static_cast<int>(points.size()), tri, ld, ntri);
    ASSERT_EQ(ntri, triangles);
    const Table<int> corner{tri, ld};
    std::set<std::pair<int, int>> edges;
    for (int e = 1; e <= ntri; ++e) {
        CornerValues cx, cy;
        for (int i = 1; i <= 3; ++i) {
            // Corners come from the unscaled points, so the area is checked at ordinary size
            // whatever scale femdlny was given.
            std::tie(cx(i), cy(i)) = points[corner(e, i) - 1];
            // Neighbours with the same orientation run along their common edge in opposite
            // directions, so a directed edge met twice means two triangles on the same side.
            ASSERT_TRUE(edges.emplace(corner(e, i), corner(e, i % 3 + 1)).second);
        }
        ASSERT_LT(doubled_area(cx, cy), 0);
        // area starts as the expected value and each clockwise triangle takes its share away, so a
        // full tiling ends at 0.
        area += doubled_area(cx, cy) / 2;
    }
    EXPECT_NEAR(area, 0, 1e-12);
}

TEST(Meshes, DelaunayTilesPointsOnCommonCircles) {
    for (int n = 4; n <= 24; ++n) {
        SCOPED_TRACE(n);
        Points polygon;
        for (int k = 0; k < n; ++k) polygon.emplace_back(std::cos(2 * M_PI * k / n), std::sin(2 * M_PI * k / n));
        // All points lie on one circle, so every choice of diagonal is a tie. At the extreme
        // scales a fourth power of a coordinate, near 1e480 or 1e-480, is outside the range of a
        // double.
        for (const double scale : {1.0, 1e-120, 1e120})
            expect_tiling(polygon, n - 2, n * std::sin(2 * M_PI / n) / 2, scale);
    }
    // 6 by 6 points at a spacing of 0.1 bound 25 squares, hence 50 triangles and an area of 0.25.
    // The fixed seed makes a failing order repeatable.
    Points grid;
    for (int k = 0; k < 36; ++k) grid.emplace_back(0.1 * (k % 6), 0.1 * (k / 6));
    std::mt19937 next(1);
    for (int trial = 0; trial < 40; ++trial) {
        std::ranges::shuffle(grid, next);
        expect_tiling(grid, 50, 0.25);
    }
    expect_tiling({{0, 0}, {1, 0}, {0, 1}, {1, 1}, {1, 0}}, 2, 1);  // one point twice
    // Points on one line have no triangle, whatever their order.
    expect_tiling({{0, 1}, {0, 3}, {0, 2}, {0, 4}}, 0, 0);
}

TEST(Meshes, PruningClosesTheGaps) {
    Array<int> elem{1, 2, 3, 5, 2, 4, 4, 1}, code{7, 7, 0, 7, 1};
    Array<double> x{1, 2, 3, 4, 5}, y = x;
    int n = 5, ne = 4;
    // Elements have two corners here. Those whose corners all carry code 7 go, which leaves only
    // (3, 5). This comes first, because femdrpn then drops the nodes that no element uses and
    // renumbers 3 and 5 as 1 and 2.
    femdrpe(ne, elem, 2, code, 7);
    femdrpn(n, x, y, ne, elem, 2, code);
    EXPECT_EQ(std::tuple(n, ne, elem(1), elem(2)), std::tuple(2, 1, 1, 2));
    EXPECT_EQ(std::tuple(x(1), y(2), code(1), code(2)), std::tuple(3, 5, 0, 1));
}

TEST(Meshes, ReaderStoresByNumberAndChecksIt) {
    const std::string nodes = "3 1\n3 0 1 2\n1 0 0 1\n2 1.5 0 0\n";
    {
        const ScriptedConsole console(nodes + "2 3 1 2\n");
        const Mesh m(0);
        EXPECT_EQ(m.x, (Array<double>{0, 1.5, 0}));
        EXPECT_EQ(m.code, (Array<int>{1, 0, 2}));
        // The file holds one element line, numbered 2. It is stored by that number, in places 4 to
        // 6, and the mesh keeps room for two elements.
        EXPECT_EQ(Array<int>(m.elem.from(4)), (Array<int>{3, 1, 2}));
    }
    // A node or element number or a corner out of range gives 1001, more nodes than the 400 there
    // is room for 1101, and a negative count 2001.
    const std::pair<std::string, const char*> wrong[] = {{"1 0\n2 0 0 0\n", "1001"},
                                                         {nodes + "701 1 2 3\n", "1001"},
                                                         {nodes + "1 1 2 4\n", "1001"},
                                                         {"401 1\n", "1101"},
                                                         {"-1 1\n", "2001"}};
    for (const auto& [file, number] : wrong)
        EXPECT_NE(fatal_report([] { Mesh{0}; }, file).find(number), std::string::npos) << file;
}

}  // namespace
}  // namespace torvenix::testing
