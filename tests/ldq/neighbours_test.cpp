/*
 * Runs the neighbour search over small meshes given as text and compares the results with records
 * worked out by hand, with a check of every pair, or with known counts. The text is written to a
 * file, read back into a mesh and searched; most tests then look at the record lines of the output
 * file, one at the pairs in memory. File names are fixed and relative, so two runs in one
 * directory would overwrite each other's files. The tolerance epsilon is shared too, and a test
 * that changes it has to put it back.
 */
#include <cmath>
#include <cstdlib>
#include <random>

#include "tests/ldq/fixture.h"

namespace ldq {
namespace {

using Lines = std::vector<std::string>;

// The corners of the unit square in turn, so 1-3 and 2-4 are its diagonals.
const Lines square{"1 0 0 0", "2 1 0 0", "3 1 1 0", "4 0 1 0"};

// In the tetrahedron case the line is 4 long and inside from z = 0 to z = 1.6, which gives 0.4.
// The triangle has area 12.5 and the section at z = 0.5 has 1.125, which gives 0.09. Where a line
// pierces a triangle the common part is a point, and the weight is 1.
TEST(Neighbours, WorkedExamples) {
    const struct {
        const char* name;
        // A record has its number, then a kind. After 11 come the count of elements and a pair of
        // id and side for each: "2 1 2 2 0" is side 2 of element 1 against side 0 of element 2.
        // After 20 come the separating element, its neighbour, that one's side and the weight;
        // after 30 two ids and the weight. Sides count from 0, and ids stand in file order, not by
        // size.
        Lines nodes, elements, records;
    } cases[] = {
        {"two triangles share a side", square, {"1 2 2 0 0 1 2 3", "2 2 2 0 0 1 3 4"}, {"0   11 2 1 2 2 0 "}},
        {"a line on that side separates them",
         square,
         {"1 2 2 0 0 1 2 3", "2 2 2 0 0 1 3 4", "5 1 2 0 0 3 1"},
         {"0   20 5 1 2 1", "1   20 5 2 0 1"}},
        {"three lines in one node",
         square,
         {"1 1 2 0 0 1 2", "2 1 2 0 0 2 3", "3 1 2 0 0 4 2"},
         {"0   11 3 1 1 2 0 3 1 "}},
        {"lines that cross", square, {"1 1 2 0 0 1 3", "2 1 2 0 0 2 4"}, {"0   30 1 2 1"}},
        {"lines that cross, ids falling", square, {"2 1 2 0 0 1 3", "1 1 2 0 0 2 4"}, {"0   30 2 1 1"}},
        {"a line through the lower half of two triangles, in their plane",
         {"1 0 0 0", "2 2 0 0", "3 0.5 -1 0", "4 1.5 -1 0", "5 1.5 1 0", "6 0.5 1 0"},
         {"1 1 2 0 0 1 2", "2 2 2 0 0 3 4 5", "3 2 2 0 0 3 5 6"},
         {"0   11 2 2 2 3 0 ", "1   30 1 2 0.25", "2   30 1 3 0.25"}},
        {"lines that end on the corner of a triangle and on its border",
         {"1 0 0 0", "2 1 0 0", "3 0 1 0", "4 0 0 1", "5 0.3 0.7 1", "6 0.3 0.7 0"},
         {"1 2 2 0 0 1 2 3", "2 1 2 0 0 4 1", "3 1 2 0 0 5 6"},
         {"0   30 1 2 1", "1   30 1 3 1"}},
        {"triangles in one plane, half of the larger one in common",
         {"1 0 0 5", "2 2 0 5", "3 0 2 5", "4 0 0 5", "5 2 0 5", "6 1 1 5"},
         {"1 2 2 0 0 1 2 3", "2 2 2 0 0 4 5 6"},
         {"0   30 1 2 0.5"}},
        {"a line and a triangle through a tetrahedron",
         {"1 0 0 0", "2 2 0 0", "3 0 2 0", "4 0 0 2", "5 0.2 0.2 -1", "6 0.2 0.2 3", "7 -1 -1 0.5", "8 4 -1 0.5",
          "9 -1 4 0.5"},
         {"1 4 2 0 0 1 2 3 4", "2 1 2 0 0 5 6", "3 2 2 0 0 7 8 9"},
         {"0   30 1 2 0.4", "1   30 1 3 0.09", "2   30 2 3 1"}},
        {"triangles that touch in one node, in the coordinates of a map",
         {"1 500062 5600000 89", "2 500095 5600000 75", "3 500041 5600066 50", "4 500045 5600040 34",
          "5 500081 5600027 74"},
         {"1 2 2 0 0 1 2 3", "2 2 2 0 0 4 5 2"},
         {}},
        {"a triangle on a face that two tetrahedra would share",
         {"1 0 0 0", "2 1 0 0", "3 0 1 0", "4 0 0 1", "5 1 1 1"},
         {"1 4 2 0 0 1 2 3 4", "2 4 2 0 0 5 2 3 4", "3 2 2 0 0 4 3 2"},
         {"0   20 3 1 0 1", "1   20 3 2 0 1"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The whole list is compared, so an extra record, another order or a lost trailing blank
        // fails as well.
        EXPECT_EQ(Records(MeshText(c.nodes, c.elements)), c.records);
    }
}

// The first triangle stands in the plane x = y, the second in x + y = 2h. They share the upright
// segment at x = y = h from z = 0 to z = h, so the result must not depend on h.
TEST(Neighbours, CrossingTrianglesAtAnyScale) {
    for (const double h : {1e-3, 1.0, 1e4}) {
        SCOPED_TRACE(h);
        // to_string writes six decimals, which is enough because the smallest step used is 0.001.
        const auto node = [&](int id, double x, double y, double z) {
            return std::to_string(id) + " " + std::to_string(h * x) + " " + std::to_string(h * y) + " " +
                   std::to_string(h * z);
        };
        EXPECT_EQ(Records(MeshText({node(1, 0, 0, 0), node(2, 2, 2, 0), node(3, 1, 1, 2), node(4, 0, 2, 1),
                                    node(5, 2, 0, 1), node(6, 1, 1, -1)},
                                   {"1 2 2 0 0 1 2 3", "2 2 2 0 0 4 5 6"})),
                  Lines{"0   30 1 2 1"});
    }
}

// A real site: coordinates in metres, millimetres count as nothing. The tolerance is a length however long a line
// is.
TEST(Neighbours, ALongLineKeepsItsShortPieces) {
    // The line is 1000 long and the tetrahedron holds 0.5 of it, a share of 0.0005. Taken as a
    // share, a tolerance of 1e-3 would swallow that piece, and would also accept the triangle,
    // which the line's direction meets 0.5 beyond its end.
    epsilon = 1e-3;
    const Lines records =
        Records(MeshText({"1 1000000 5000000 -500", "2 1000000 5000000 500", "3 999999 4999999 0",
                          "4 1000001 4999999 0", "5 1000000 5000002 0", "6 1000000 5000000 0.5",
                          "7 1000003 4999999 497.5", "8 999997 4999999 503.5", "9 1000000 5000002 500.5"},
                         {"1 1 2 0 0 1 2", "2 4 2 0 0 3 4 5 6", "3 2 2 0 0 7 8 9"}));
    // Put back before the comparison, because later tests use the same variable.
    epsilon = 1e-8;
    EXPECT_EQ(records, Lines{"0   30 1 2 0.0005"});
}

// Both directions end in the same coordinate: the equations must be chosen by what they can solve.
TEST(Neighbours, LinesThatCrossOffTheAxes) {
    // The directions are (2, 2, 2) and (2, 0, 2), so the equations for x and z are the same and
    // cannot be solved as a pair. Only with the one for y do they give the crossing at (1, 1, 1),
    // halfway along both.
    EXPECT_EQ(Records(MeshText({"1 0 0 0", "2 2 2 2", "3 0 1 0", "4 2 1 2"}, {"1 1 2 0 0 1 2", "2 1 2 0 0 3 4"})),
              Lines{"0   30 1 2 1"});
}

/// Elements over a coarse lattice, where shared nodes, touching sides and common planes are frequent.
std::string RandomMesh(unsigned seed) {
    // The seed alone decides the mesh, so a failing seed can be run again. The lattice has 48
    // places for 40 nodes, and several nodes may fall on one place.
    std::mt19937 next(seed);
    Lines nodes, elements;
    for (int i = 0; i < 40; ++i)
        nodes.push_back(std::to_string(i) + " " + std::to_string(next() % 4) + " " + std::to_string(next() % 4) +
                        " " + std::to_string(next() % 3));
    while (elements.size() < 60) {
        // Gives 1, 2 or 4: a line, a triangle or a tetrahedron, with 2, 3 or 4 nodes.
        const int type = 1 << next() % 3;
        std::string line = std::to_string(elements.size()) + " " + std::to_string(type) + " 2 0 0";
        for (int k = 0; k < (type == 4 ? 4 : type + 1); ++k) line += " " + std::to_string(next() % 40);
        // The candidate is tried in a mesh of its own. If it is refused, its id goes to the next
        // one, so ids run from 0 to 59 without gaps.
        try {  // degenerated ones are refused: leave them out
            TProblem problem;
            problem.mesh_name = WriteFile("one.msh", MeshText(nodes, {line}));
            const TMesh mesh(problem);
            elements.push_back(line);
        } catch (const LdqError&) {}
    }
    return MeshText(nodes, elements);
}

TEST(Neighbours, TheSearchFindsWhatAllPairsFind) {
    for (unsigned seed = 1; seed <= 20; ++seed) {
        SCOPED_TRACE(seed);
        TProblem problem = Everything(RandomMesh(seed));
        // Leaves only the pairs with a weight in the list, the ones that GetCoefficient can
        // confirm one by one.
        problem.bb = problem.vb = false;
        problem.SearchNeighbours();

        const auto& elements = problem.mesh->elements();
        const auto& found = problem.mesh->neighbours();
        // Walks through the found pairs in step with the double loop, which also demands that they
        // are sorted by first and then second element.
        size_t at = 0;
        for (size_t i = 0; i < elements.size(); ++i)
            for (size_t j = i + 1; j < elements.size(); ++j) {
                double coefficient;
                if (!elements[i].GetCoefficient(problem, elements[j], coefficient)) continue;
                // Stops before the list is read past its end when the search found too few.
                ASSERT_LT(at, found.size());
                EXPECT_EQ(found[at].first, &elements[i]);
                EXPECT_EQ(found[at].second, &elements[j]);
                // Equal to the last bit, not just near.
                EXPECT_EQ(found[at].coefficient, coefficient);
                ++at;
            }
        EXPECT_EQ(at, found.size());
        // Guards against meshes so sparse that the comparison would prove little.
        EXPECT_GT(at, 20u);
    }
}

TEST(Neighbours, OnlyTheTypesAskedForAreSearched) {
    // The variable has to be set: getenv gives null otherwise, and no string can be made from
    // that.
    const std::string mesh = ReadFile(std::string(std::getenv("KX4_SOURCE")) + "/examples/fracture.msh");
    const std::pair<bool TProblem::*, size_t> switches[] = {{&TProblem::ct_11, 0},
                                                            {&TProblem::ct_12, 4},
                                                            {&TProblem::ct_13, 2},
                                                            {&TProblem::ct_22, 1},
                                                            {&TProblem::ct_23, 2}};
    for (const auto& [which, count] : switches) {
        TProblem problem = Everything(mesh);
        problem.bb = problem.vb = false;
        problem.ct_11 = problem.ct_12 = problem.ct_13 = problem.ct_22 = problem.ct_23 = false;
        // The switches change after the mesh is built but before Records starts the search, which
        // is when they count.
        problem.*which = true;
        EXPECT_EQ(Records(problem).size(), count);
    }
}

}  // namespace
}  // namespace ldq
