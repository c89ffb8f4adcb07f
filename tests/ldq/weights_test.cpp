// The weight of a line or a triangle is the part of it that lies in the other element.
#include <numeric>

#include "tests/ldq/fixture.h"

namespace ldq {
namespace {

using Element = std::vector<TPoint>;

// A frame to put a shape into: the coordinates of a point become multiples of the three axes,
// counted from the origin.
struct Place {
    const char* name;
    TPoint origin;
    TVector x, y, z;

    TPoint operator()(const TPoint& p) const { return origin + (p.x * x + p.y * y + p.z * z); }
};
// Unit vectors at right angles, as 4 + 9 + 36 = 49. Lengths and areas stay as they are, and so do
// the weights. Sevenths have no exact binary form, so flat contacts get rounding errors.
constexpr TVector turned[] = {{2. / 7, 3. / 7, 6. / 7}, {3. / 7, -6. / 7, 2. / 7}, {6. / 7, 2. / 7, -3. / 7}};
// Around 5600000 neighbouring doubles are about 1e-9 apart, so the last place adds far larger
// rounding errors than the second.
constexpr Place places[] = {{"as given", {}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                            {"turned", {}, turned[0], turned[1], turned[2]},
                            {"on a map", {500000, 5600000, 300}, turned[0], turned[1], turned[2]}};

/// The weights that each guest has with the hosts. Every element gets nodes of its own.
std::vector<std::vector<double>> Weights(const std::vector<Element>& guests, const std::vector<Element>& hosts,
                                         const Place& place) {
    // Guests are written before hosts and ids count from 0, so the id of a guest is also its index
    // in the result.
    std::vector<std::string> nodes, elements;
    for (const auto* part : {&guests, &hosts})
        for (const Element& corners : *part) {
            // 2 corners make type 1, 3 make type 2 and 4 make type 4.
            const size_t type = corners.size() == 4 ? 4 : corners.size() - 1;
            elements.push_back(std::to_string(elements.size()) + " " + std::to_string(type) + " 2 0 0");
            for (const TPoint& corner : corners) {
                const auto [x, y, z] = place(corner);
                std::ostringstream node;
                // 17 digits bring a double back unchanged; the six decimals of to_string would
                // move the corners.
                node.precision(17);
                node << nodes.size() << " " << x << " " << y << " " << z;
                // Has to come before the push_back, while the size is still the id of the node to
                // be added.
                elements.back() += " " + std::to_string(nodes.size());
                nodes.push_back(node.str());
            }
        }
    TProblem problem = Everything(MeshText(nodes, elements));
    // What remains pairs elements of different dimension. Guests are the lower one in these tests,
    // so they meet neither each other nor, through side records, anything else.
    problem.bb = problem.vb = problem.ct_11 = problem.ct_22 = false;
    problem.SearchNeighbours();
    std::vector<std::vector<double>> weights(guests.size());
    // The lower element comes first in a pair. Were it a host, its id would be out of range and at
    // would throw.
    for (const TNeighbour& pair : problem.mesh->neighbours())
        weights.at(pair.first->id).push_back(pair.coefficient);
    return weights;
}

// In "one corner inside" the triangle has area 32 and the tetrahedron keeps the square from 0 to 3
// in x and y, so 9 / 32 = 0.28125. In "two corners inside" the part with x < 0 is a copy at half
// size, a quarter of the area, which leaves 0.75.
TEST(Weights, WhereverTheEndsAndCornersAre) {
    // Both shapes have legs of 8, so a point with positive coordinates is inside while their sum
    // is at most 8.
    const Element solid{{0, 0, 0}, {8, 0, 0}, {0, 8, 0}, {0, 0, 8}}, flat{{0, 0, 0}, {8, 0, 0}, {0, 8, 0}};
    const struct {
        const char* name;
        Element guest, host;
        double weight;  // 0: no record
    } cases[] = {
        {"line inside", {{1, 1, 1}, {2, 2, 2}}, solid, 1},
        {"line that ends inside", {{-1, 1, 1}, {2, 1, 1}}, solid, 2. / 3},
        {"line from a face inwards", {{0, 1, 1}, {2, 1, 1}}, solid, 1},
        {"line that ends within a face", {{-2, 2, 0}, {2, 2, 0}}, solid, 0.5},
        {"line that ends within an edge", {{-1, 0, 0}, {3, 0, 0}}, solid, 0.75},
        {"line from a face outwards", {{0, 1, 1}, {-2, 1, 1}}, solid, 0},
        {"line that stops short", {{4, 4, 4}, {3, 3, 3}}, solid, 0},
        {"triangle inside", {{1, 1, 1}, {2, 1, 1}, {1, 2, 1}}, solid, 1},
        {"triangle with one corner inside", {{3, 3, 1}, {-5, 3, 1}, {3, -5, 1}}, solid, 0.28125},
        {"triangle with two corners inside", {{1, 1, 1}, {1, 2, 1}, {-1, 1, 1}}, solid, 0.75},
        {"triangle within a face", {{1, 1, 0}, {2, 1, 0}, {1, 2, 0}}, solid, 1},
        {"triangle partly within a face", {{1, 1, 0}, {1, 2, 0}, {-1, 1, 0}}, solid, 0.75},
        {"triangle that stands on a face", {{1, 1, 0}, {2, 1, 0}, {1, 1, -1}}, solid, 0},
        {"line within a triangle", {{1, 1, 0}, {2, 3, 0}}, flat, 1},
        {"line that ends within a triangle", {{-2, 2, 0}, {2, 2, 0}}, flat, 0.5},
        {"line that ends within a side", {{-1, 0, 0}, {3, 0, 0}}, flat, 0.75},
        {"line that leaves a corner", {{0, 0, 0}, {-1, -1, 0}}, flat, 0},
        {"line that stops short of a triangle", {{6, 6, 0}, {5, 5, 0}}, flat, 0},
        {"line that pierces", {{1, 1, -1}, {2, 1, 3}}, flat, 1},
    };
    // A triangle as host gets 6 turns, which are all its orders; a tetrahedron gets 8 of its 24.
    // The guest and host are copies, since the loop reorders them.
    for (const Place& place : places)
        for (auto [name, guest, host, weight] : cases)
            for (size_t turn = 0; turn < 2 * host.size(); ++turn) {  // whichever node comes first
                SCOPED_TRACE(std::string(name) + ", " + place.name);
                const auto found = Weights({guest}, {host}, place)[0];
                // No contact means no record, not one of weight 0. The assertion also protects the
                // access to found[0].
                ASSERT_EQ(found.size(), weight > 0 ? 1u : 0u);
                if (weight > 0) { EXPECT_NEAR(found[0], weight, 1e-8); }
                std::rotate(guest.begin(), guest.begin() + 1, guest.end());
                // Points are ordered by x, then y, then z. After the last order the function wraps
                // round to the sorted one, so it does not matter that the host starts somewhere in
                // between.
                std::next_permutation(host.begin(), host.end(), [](const TPoint& p, const TPoint& q) {
                    return std::tie(p.x, p.y, p.z) < std::tie(q.x, q.y, q.z);
                });
            }
}

/// n x n parallelograms of two triangles each.
std::vector<Element> Sheet(int n, const TPoint& base, const TVector& u, const TVector& v) {
    // Neighbouring triangles get a common corner from the same call values, so it is equal to the
    // last bit and the sheet has no gaps.
    const auto at = [&](int i, int j) { return base + (1.0 / n) * (i * u + j * v); };
    std::vector<Element> triangles;
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j)
            for (const TPoint& corner : {at(i + 1, j), at(i, j + 1)})
                triangles.push_back({at(i, j), corner, at(i + 1, j + 1)});
    return triangles;
}

std::vector<Element> Chain(int n, const TPoint& base, const TVector& u) {
    std::vector<Element> lines;
    // The end of one line and the start of the next come from the same quotient, so the chain is
    // closed exactly.
    for (int i = 0; i < n; ++i) lines.push_back({base + (1.0 * i / n) * u, base + (1.0 * (i + 1) / n) * u});
    return lines;
}

/// n x n x n unit cubes of six tetrahedra each.
std::vector<Element> Block(int n) {
    const TVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    std::vector<Element> tetrahedra;
    for (int cube = 0; cube < n * n * n; ++cube) {
        // Splits the cube's number into three digits of base n: with n = 3, cube 14 gives 2, 1 and
        // 1.
        const TPoint p = TPoint{} + cube % n * axes[0] + cube / n % n * axes[1] + cube / n / n * axes[2];
        // Each ordered pair of different axes is a path along the edges from p to the opposite
        // corner. The six tetrahedra all share that diagonal, and the faces of adjoining cubes are
        // cut alike.
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j)
                if (i != j) tetrahedra.push_back({p, p + axes[i], p + axes[i] + axes[j], p + TVector{1, 1, 1}});
    }
    return tetrahedra;
}

// The hosts fill a cube or a square of side 3 without overlap, and the guests stay inside: the far
// corner of the fracture is (2.713, 2.837, 2.559). The uneven decimals keep guests off the faces
// between hosts, where a part would count more than once.
TEST(Weights, OfAnElementWithinTheMeshAddUpToOne) {
    const auto block = Block(3), sheet = Sheet(3, {}, {3, 0, 0}, {0, 3, 0});
    for (const Place& place : places)
        for (const int n : {2, 5, 13}) {
            // The tilted lines are about 0.0176 long in all, 0.00135 each in 13 parts. On a map,
            // rounding of about 1e-9 then turns them noticeably out of the plane of the sheet.
            const struct {
                const char* name;
                std::vector<Element> guests, hosts;
            } cases[] = {
                {"fracture", Sheet(n, {0.213, 0.137, 0.419}, {2.31, 0.27, 0.93}, {0.19, 2.43, 1.21}), block},
                {"well", Chain(n, {0.213, 0.137, 0.419}, {2.57, 1.79, 2.33}), block},
                {"line in a sheet", Chain(n, {0.213, 0.537, 0}, {2.57, 1.79, 0}), sheet},
                {"lines that rounding tilts", Chain(n, {0.9913, 0.537, 0}, {0.0157, 0.0079, 0}), sheet},
            };
            for (const auto& [name, guests, hosts] : cases)
                for (const auto& weights : Weights(guests, hosts, place))
                    ASSERT_NEAR(std::accumulate(weights.begin(), weights.end(), 0.0), 1, 1e-6)
                        << name << " in " << n << " parts, " << place.name;
        }
}

// Here the sum is meant to exceed one. The first line lies on the diagonal between two triangles,
// the second on the one common to all six tetrahedra of a cube. The triangle lies in the plane x =
// y with z below x, a face of two of them. Every such host gets the full weight of 1.
TEST(Weights, APartOnTheBorderCountsForEveryElementThatHasIt) {
    const auto square = Sheet(1, {}, {1, 0, 0}, {0, 1, 0});
    const struct {
        Element guest;
        std::vector<Element> hosts;
        size_t count;
    } cases[] = {{{{0.25, 0.25, 0}, {0.5, 0.5, 0}}, square, 2},
                 {{{0.25, 0.25, 0.25}, {0.5, 0.5, 0.5}}, Block(1), 6},
                 {{{0.5, 0.5, 0.125}, {0.75, 0.75, 0.125}, {0.75, 0.75, 0.5}}, Block(1), 2}};
    for (const Place& place : places)
        for (const auto& [guest, hosts, count] : cases) {
            const auto found = Weights({guest}, hosts, place)[0];
            EXPECT_EQ(found.size(), count) << place.name;
            for (const double weight : found) EXPECT_NEAR(weight, 1, 1e-8) << place.name;
        }
}

}  // namespace
}  // namespace ldq
