/*
 * Supplies sample meshes: femmesh reads one from a channel or calls one of nine builders. A
 * builder collects nodes and elements in a Draft, from literal tables or by triangulating points;
 * deliver then turns the elements counterclockwise, checks the caller's room and copies them out.
 * For a plate with a hole, nodes are laid along rays from the rim, the whole plate is
 * triangulated, and cut_hole takes elements out by the codes of their nodes. A mesh from a channel
 * goes straight into the caller's arrays.
 */
#include "kx4/testgen/sample_meshes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <numbers>

#include "kx4/common/messages.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/toolkit/table.h"
#include "kx4/testgen/meshes.h"

namespace torvenix {

namespace {

// The constants in single precision are part of the meshes: they decide which nodes reach a boundary.
constexpr double pi = std::numbers::pi_v<float>;

// Distinct from boundary_node, so that cut_hole can tell the edge of a hole from the sides of the
// plate.
constexpr int rim = 3;  // a node code

/// The arrays of the caller.
struct Destination {
    int &n, &ne, nv;
    reals x, y;
    ints code, elem;

    std::int64_t element_room() const { return elem.size() / nv; }
    // n and ne are the caller's own variables; they change only after both counts are found to
    // fit.
    void set_counts(int nodes, int elements) const {
        if (nodes > std::min({x.size(), y.size(), code.size()}) || elements > element_room())
            fail_traced("femmesh", 1101);
        n = nodes;
        ne = elements;
    }
};

// A node listed without a code lies on the boundary, so inner nodes have to say so.
struct Node {
    double x, y;
    int code = boundary_node;
};

/// A mesh under construction, with three nodes to an element.
struct Draft {
    int n = 0, ne = 0;
    Array<double> x, y;
    Array<int> code, elem;

    Draft(std::initializer_list<Node> nodes = {}, std::initializer_list<std::array<int, 3>> elements = {}) {
        for (const Node& node : nodes) add_node(node);
        for (const auto& corners : elements) add_element(corners);
    }
    // Node n has to be the last entry of x, y and code, as add_ray changes it by that number.
    // After cut_hole this may no longer hold.
    void add_node(Node node) {
        ++n;
        x.append(node.x);
        y.append(node.y);
        code.append(node.code);
    }
    void add_element(std::array<int, 3> corners) {
        ++ne;
        for (const int j : corners) elem.append(j);
    }

    void triangulate() {
        Array<int> tri;
        // With ld = 0 femdlny chooses the column length. tri has a triangle in each row and elem
        // one in each column, so the corners are copied one by one.
        int ld = 0, ntri = 0;
        femdlny(x, y, n, tri, ld, ntri);
        const Table<int> corner{tri, ld};
        for (int e = 1; e <= ntri; ++e) add_element({corner(e, 1), corner(e, 2), corner(e, 3)});
    }
    void cut_hole(int rim_code) {
        // A rim node stays as long as a remaining element uses it. Only the counts shrink; the
        // arrays keep their old length, so n and ne are what counts from here on.
        femdrpe(ne, elem, 3, code, rim_code);
        femdrpn(n, x, y, ne, elem, 3, code);
    }

    void deliver(const Destination& to) {
        femornt(n, x, y, ne, elem, 3);
        // This comes before the copying, so a mesh that is too large writes nothing.
        to.set_counts(n, ne);
        std::copy_n(x.begin(), n, to.x.begin());
        std::copy_n(y.begin(), n, to.y.begin());
        std::copy_n(code.begin(), n, to.code.begin());
        // If nv is above 3, rows 4 to nv of the caller's table are left as they were.
        const Table<int> from{elem, 3}, into{to.elem, to.nv};
        for (int e = 1; e <= ne; ++e)
            for (int i = 1; i <= 3; ++i) into(i, e) = from(i, e);
    }
};

/// [0, width] x [0, height], filled along rays from the rim of a hole.
struct Plate {
    double width, height;
    int rays, rim_code;
    double growth;                   ///< of the step, from node to node
    double reach, reach_growth = 1;  ///< a node this near to a side moves onto it
};
struct Ray {
    double x, y, dx, dy;
};

void add_ray(Draft& mesh, const Plate& plate, Ray ray) {
    // A ray that starts on a side or beyond it adds nothing, not even its rim node.
    if (!(0 < ray.x && ray.x < plate.width && 0 < ray.y && ray.y < plate.height)) return;
    mesh.add_node({ray.x, ray.y, plate.rim_code});
    const auto end_at = [&](reals coordinate, double side) {
        coordinate(mesh.n) = side;
        mesh.code(mesh.n) = boundary_node;
    };
    double reach = plate.reach;
    // A step that would leave the plate adds no node but moves the last one onto the side. That
    // may be the rim node: in femmsh7 the ray at angle pi starts at x = 0.2 with a step of -0.67,
    // and its only node ends at x = 0. The test stands at the end because a rim node is not an
    // inner node, yet the first step has to be made.
    do {
        const double x = mesh.x(mesh.n) + ray.dx, y = mesh.y(mesh.n) + ray.dy;
        if (x >= plate.width) end_at(mesh.x, plate.width);
        else if (x <= 0) end_at(mesh.x, 0);
        else if (y >= plate.height) end_at(mesh.y, plate.height);
        else if (y <= 0) end_at(mesh.y, 0);
        else {
            mesh.add_node({x, y, inner_node});
            femsnap(mesh.n, x, y, mesh.x, mesh.y, 0, plate.width, 0, plate.height, reach, mesh.code);
        }
        ray.dx *= plate.growth;
        ray.dy *= plate.growth;
        reach *= plate.reach_growth;
    } while (mesh.code(mesh.n) == inner_node);
}

/// The triangles of the whole plate, those in the hole too.
Draft triangulated(const Plate& plate, Ray (*ray_at)(double angle)) {
    Draft mesh({{0, 0}, {plate.width, 0}, {plate.width, plate.height}, {0, plate.height}});
    // k stops short of a full turn, which would repeat the first ray.
    for (int k = 0; k < plate.rays; ++k) add_ray(mesh, plate, ray_at(2 * pi * k / plate.rays));
    mesh.triangulate();
    return mesh;
}

Ray from_ellipse(double t) {
    // The ray points straight away from the centre (2, 3), because the step is the same share of
    // the offset in both directions: 0.667 / 1.8 and 0.433 / 1.17 are both about 0.37.
    return {2 + 1.8f * std::cos(t), 3 + 2.3399998521804832 * 0.5 * std::sin(t), std::cos(t) * (2.0 / 3),
            std::sin(t) * 0.8666666348775227 * 0.5};
}

Ray from_drop(double t) {
    // Taking s between -pi and pi makes the shape symmetric about y = 3. The radius r is 0.6 at s
    // = 0 and about 1.72 at pi, so the drop reaches from x = 2.28 to 4.6.
    const double s = t > pi ? t - 2 * pi : t, bulge = 2.4674012375957233 - s * s;
    const double r = 0.6f * (1 + 0.05f * (bulge * bulge)) / 1.30440344790041;
    return {4 + r * std::cos(s), 3 + 0.5 * r * std::sin(s), 0.25 * r * std::cos(s), 0.25 * r * std::sin(s)};
}

Ray from_circle(double t) {
    // The step is a third of the radius at every angle, and a ray starts on the rim.
    constexpr double step = 0.20000000794728598;
    return {1.5 + 0.6f * std::cos(t), 2.75 + 0.6f * std::sin(t), step * std::cos(t), step * std::sin(t)};
}

void read_mesh(int channel, const Destination& to) {
    const auto check = [](int number, std::int64_t most) {
        if (number < 1 || number > most) fail_traced("femmesh", 1001);
    };
    int nodes = 0, elements = 0;
    read_line(channel, nodes, elements);
    if (nodes < 0 || elements < 0) fail_traced("femmesh", 2001);
    // Node numbers are later checked against nodes alone, so the arrays have to be known to hold
    // that many first.
    to.set_counts(nodes, elements);
    for (int record = 1; record <= nodes; ++record) {
        int j = 0;
        Node node{0, 0, inner_node};
        read_line(channel, j, node.x, node.y, node.code);
        check(j, nodes);
        to.x(j) = node.x;
        to.y(j) = node.y;
        to.code(j) = node.code;
    }
    for (int record = 1; record <= elements; ++record) {
        int e = 0;
        Array<int> corners(to.nv, 0);
        read_line(channel, e, ints(corners));
        // An element number may exceed the number of records, up to the room in elem; ne then
        // becomes the highest number read. The corners keep the order in which they are read.
        check(e, to.element_room());
        for (int i = 1; i <= to.nv; ++i) {
            check(corners(i), nodes);
            Table<int>{to.elem, to.nv}(i, e) = corners(i);
        }
        to.ne = std::max(to.ne, e);
    }
}

}  // namespace

void femmesh(int mesh, int channel, int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    constexpr std::array builders{femmsh1, femmsh2, femmsh3, femmsh4, femmsh5, femmsh6, femmsh7, femmsh8, femmsh9};
    if (mesh == 0) read_mesh(channel, {n, ne, nv, x, y, code, elem});
    else builders[1 <= mesh && mesh <= std::ssize(builders) ? mesh - 1 : 0](n, ne, nv, x, y, code, elem);
}

// clang-format off
void femmsh1(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    // Elements name nodes by their place in the list, counted from 1. A third value is the code of
    // a node: here (1, 0) and (0, 1) have code 2.
    Draft({{0, 0}, {1, 0, 2}, {0, 1, 2}, {1, 1}},
          {{1, 2, 4}, {1, 4, 3}}).deliver({n, ne, nv, x, y, code, elem});
}

void femmsh2(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    Draft({{0, 0}, {0, 1}, {1, 1}, {0, 2}, {1, 2}, {0, 3}},
          {{1, 3, 2}, {2, 3, 5}, {2, 5, 4}, {4, 5, 6}}).deliver({n, ne, nv, x, y, code, elem});
}

void femmsh3(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    Draft({{0, 0}, {1, 0}, {2, 0, 2}, {0, 1}, {1, 1}, {2, 1},
           {0, 2}, {1, 2}, {2, 2, 2}, {0, 3, 2}, {1, 3}, {2, 3}},
          {{1, 5, 4}, {1, 2, 5}, {2, 6, 5}, {2, 3, 6}, {4, 8, 7},
           {4, 5, 8}, {7, 11, 10}, {7, 8, 11}, {8, 12, 11}, {8, 9, 12}}).deliver({n, ne, nv, x, y, code, elem});
}

void femmsh4(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    Draft({{0, 0}, {1, 0}, {1.5, 0.5}, {0, 1}, {1, 1}, {1.5, 1, 2},
           {0, 2}, {1, 2}, {1.5, 2, 2}, {0, 3}, {1, 3}, {1.5, 2.5}},
          {{1, 5, 4}, {1, 2, 5}, {2, 3, 5}, {5, 3, 6}, {4, 8, 7},
           {4, 5, 8}, {7, 8, 10}, {10, 8, 11}, {8, 12, 11}, {8, 9, 12}}).deliver({n, ne, nv, x, y, code, elem});
}

void femmsh5(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    Draft({{0, 1}, {1, 1}, {2, 1}, {3, 1}, {3.5, 0}, {4, 1}, {4.5, 0}, {5, 1, 2},
           {0, 2, 2}, {1, 2}, {2, 2}, {3, 2}, {3.5, 3}, {4, 2}, {4.5, 3}, {5, 2, 2}},
          {{1, 10, 9}, {1, 2, 10}, {2, 11, 10}, {2, 3, 11}, {3, 12, 11}, {3, 4, 12}, {4, 14, 12},
           {4, 6, 14}, {4, 5, 6}, {5, 7, 6}, {6, 7, 8}, {12, 14, 13}, {14, 15, 13}, {14, 16, 15}})
        .deliver({n, ne, nv, x, y, code, elem});
}
// clang-format on

void femmsh6(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    constexpr int rings = 3, spokes = 8;
    constexpr double a = 2, b = 1.3f;  // the half axes, and the centre
    // There is no node at the centre: three rings of eight make 24 nodes, and the outer eight are
    // the boundary.
    Draft mesh;
    for (int r = 1; r <= rings; ++r)
        for (int k = 1; k <= spokes; ++k) {
            const double t = 2 * pi * k / spokes;
            mesh.add_node({a + a * r / rings * std::cos(t), b + b * r / rings * std::sin(t),
                           r == rings ? boundary_node : inner_node});
        }
    mesh.triangulate();
    mesh.deliver({n, ne, nv, x, y, code, elem});
}

void femmsh7(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    Draft mesh = triangulated(
        {.width = 6, .height = 6, .rays = 20, .rim_code = boundary_node, .growth = 1.2f, .reach = 0.02f * 6.0},
        from_ellipse);
    mesh.cut_hole(boundary_node);
    mesh.deliver({n, ne, nv, x, y, code, elem});
}

void femmsh8(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    Draft mesh = triangulated(
        {.width = 6, .height = 6, .rays = 30, .rim_code = rim, .growth = 1.1f, .reach = 0.02f * 6.0}, from_drop);
    // These counts are taken before the cut and so include the hole.
    write_line(screen, " delauney -- nx, nelx ", mesh.n, mesh.ne);
    mesh.cut_hole(rim);
    mesh.deliver({n, ne, nv, x, y, code, elem});
}

void femmsh9(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem) {
    // Step and reach grow by the same factor, so along a ray the reach remains 0.15 of the step:
    // 0.03 to 0.2 at first, then 0.033 to 0.22.
    constexpr Plate channel{.width = 11,
                            .height = 5.5,
                            .rays = 30,
                            .rim_code = rim,
                            .growth = 1.1f,
                            .reach = 0.03000000238418584,
                            .reach_growth = 1.1f};
    Draft mesh = triangulated(channel, from_circle);
    mesh.cut_hole(rim);
    mesh.deliver({n, ne, nv, x, y, code, elem});
}

}  // namespace torvenix
