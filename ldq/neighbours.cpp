// The search for elements that share a side, lie on a side of another, or intersect.
#include <algorithm>

#include "ldq/box_tree.h"
#include "ldq/intersections.h"
#include "ldq/mesh.h"
#include "ldq/problem.h"

namespace ldq {

namespace {

void PrintCreated(size_t count) { Print(std::to_string(count) + " neighbours created. OK.\n"); }

}  // namespace

void TMesh::CreateBBNeighbours() {
    Print("  Creating BB neighbours... ");
    const size_t before = neighbours_.size();
    // An edge with a count of 1 is a side that was joined with no other, so it gives no record.
    // The record keeps only the first side; the others are reached through `next`.
    for (const TEdge& edge : edges_)
        if (edge.count != 1)
            neighbours_.push_back({.kind = TNeighbour::bb, .side = edge.first, .count = edge.count});
    PrintCreated(neighbours_.size() - before);
}

void TMesh::CreateVBNeighbours() {
    Print("  Creating VB neighbours... ");
    const size_t before = neighbours_.size();
    // Only the first side of an edge is asked for a lying element, so an edge gives one record at
    // most.
    for (const TEdge& edge : edges_)
        if (edge.first->lying)
            neighbours_.push_back(
                {.kind = TNeighbour::vb, .side = edge.first, .first = edge.first->lying, .coefficient = 1});
    PrintCreated(neighbours_.size() - before);
}

TBox TElement::GetBox() const {
    TBox box;
    for (int k = 0; k < NodeCount(); ++k) box.Include(*nodes[k]);
    return box;
}

bool TElement::GetCoefficient(const TProblem& problem, const TElement& other, double& coefficient) const {
    // Puts the element of lower dimension into p, so that each mixed pair needs one branch only: a
    // tetrahedron tested against a line arrives as line and tetrahedron. Elements of equal type
    // keep their order.
    const auto& [p, q] = type <= other.type ? std::tie(*this, other) : std::tie(other, *this);
    const TPoint origin = *p.nodes[0];  // large coordinates would leave too few digits for the pair itself
    // The share of the segment between two parameters. They are turned into points first, as they
    // need not be lengths: a common part of length 2 on a segment of length 4 gives 0.5.
    const auto part_of_line = [&origin, &segment = p](double t1, double t2) {
        const TAbscissa line = segment.Segment(origin);
        return PointDistance(line.GetPointAt(t2), line.GetPointAt(t1)) / segment.measure;
    };
    double t1, t2, value;
    coefficient = 1;

    if (p.type == line && q.type == line) {
        TPoint point;
        // Collinear lines that overlap come back as kind segment and make no pair here; only a
        // crossing point counts, with the weight 1 set above.
        return problem.ct_11 && !p.HasCommonSide(q) &&
               GetAbscissaeIntersection(p.Segment(origin), q.Segment(origin), point) == TKind::point;
    }
    if (p.type == line && q.type == triangle) {
        if (!problem.ct_12 || p.ContainsSideOf(q)) return false;
        const TKind kind = IntersectAbscissaTriangleInside(p.Segment(origin), q.Triangle(origin), t1, t2);
        // A line that pierces the triangle keeps weight 1; one that runs in its plane gets the
        // share of its length inside.
        if (kind == TKind::segment) coefficient = part_of_line(t1, t2);
        return kind == TKind::point || kind == TKind::segment;
    }
    if (p.type == line && q.type == tetrahedron) {
        // ContainsSideOf is not asked here: a line has two nodes and a face of a tetrahedron
        // three, so it cannot be such a side.
        if (!problem.ct_13 ||
            IntersectAbscissaTetrahedron(p.Segment(origin), q.Tetrahedron(origin), t1, t2) != TKind::segment)
            return false;
        coefficient = part_of_line(t1, t2);
        return true;
    }
    if (p.type == triangle && q.type == triangle) {
        if (!problem.ct_22 || p.HasCommonSide(q)) return false;
        const TKind kind = IntersectTriangles(p.Triangle(origin), q.Triangle(origin), value);
        // Dividing by the larger area gives the same weight whichever triangle comes first and
        // keeps it at 1 or below: areas 2 and 8 with 2 in common give 0.25. Triangles that cross
        // in a segment keep weight 1.
        if (kind == TKind::area) coefficient = value / std::max(p.measure, q.measure);
        // `value` is a length or an area, depending on the kind; zero means that the triangles
        // merely touch. It is looked at only once kind none is ruled out.
        return kind != TKind::none && !IsZero(value);
    }
    if (p.type == triangle && q.type == tetrahedron) {
        if (!problem.ct_23 || p.ContainsSideOf(q)) return false;
        if (IntersectTriangleTetrahedron(p.Triangle(origin), q.Tetrahedron(origin), value) != TKind::area)
            return false;
        coefficient = value / p.measure;
        return !IsZero(value);
    }
    return false;
}

void TMesh::CreateVVNeighbours(const TProblem& problem) {
    Print("  Creating VV neighbours... ");
    const size_t before = neighbours_.size();
    const int count = static_cast<int>(elements_.size());

    // Only elements whose boxes meet are tested, and only those that have a partner among the kinds asked for. Two
    // tetrahedra never make a pair, so only lines and triangles look for partners.
    const auto takes_part = [&](const TElement& element) {
        switch (element.type) {
            case TElement::line: return problem.ct_11 || problem.ct_12 || problem.ct_13;
            case TElement::triangle: return problem.ct_12 || problem.ct_22 || problem.ct_23;
            default: return problem.ct_13 || problem.ct_23;
        }
    };
    // Tetrahedra get a tree of their own because they never start a query. A line or triangle
    // searches both trees, which need all their boxes before Build and Build before the first
    // query.
    TBoxTree solids, others;
    for (int i = 0; i < count; ++i)
        if (const TElement& element = elements_[i]; takes_part(element))
            (element.type == TElement::tetrahedron ? solids : others).Add(element.GetBox(), i);
    solids.Build();
    others.Build();

    for (int i = 0; i < count; ++i) {
        const TElement& element = elements_[i];
        if (element.type == TElement::tetrahedron || !takes_part(element)) continue;
        const auto test = [&](int j) {
            // The element with the lower index becomes `first`, whatever its type, so a
            // tetrahedron may stand first in a record. Sorting and progress below rely on this
            // order.
            const TElement *first = &elements_[std::min(i, j)], *second = &elements_[std::max(i, j)];
            double coefficient;
            if (first->GetCoefficient(problem, *second, coefficient))
                neighbours_.push_back(
                    {.kind = TNeighbour::vv, .first = first, .second = second, .coefficient = coefficient});
        };
        // A large fracture has most of the mesh in its box, but little of it at its plane.
        const TBox box = element.GetBox();
        const TPoint& base = *element.nodes[0];
        // A box that overlaps may still lie wholly beside the element. A line is checked against
        // two planes through its first node, a triangle against its own plane; the empty second
        // vector just fills the array and must not rule a box out.
        const auto normals = element.type == TElement::line
                                 ? element.Segment().GetNormals()
                                 : std::array{element.Triangle().GetPlain().normal, TVector{}};
        const auto meets = [&](const TBox& other) {
            return BoundingBoxesOverlap(box, other) && !IsBeside(base, normals[0], other) &&
                   !IsBeside(base, normals[1], other);
        };
        solids.Query(meets, test);
        // Here each pair could be found from both ends, and an element finds itself. Taking only j
        // > i leaves each pair once; the query on solids needs no such test, since element i is
        // not in that tree.
        others.Query(meets, [&](int j) {
            if (j > i) test(j);
        });
    }
    // Records stand in the order of the elements.
    std::sort(neighbours_.begin() + before, neighbours_.end(), [](const TNeighbour& a, const TNeighbour& b) {
        return a.first != b.first ? a.first < b.first : a.second < b.second;
    });

    // Progress is told for the elements in their order, from the first one with a record on.
    const int block = count / 100, step = block >= 1 ? 1 : 100 / count;
    int percentage = 0, position = 0;
    // Moves through the sorted records along with i, so one pass is enough to know whether a
    // record has come up yet.
    size_t created = before;
    for (int i = 0; i < count; ++i) {
        while (created < neighbours_.size() && neighbours_[created].first == &elements_[i]) ++created;
        if (position == block || i == count - 1) {
            percentage = i == count - 1 ? 100 : percentage + step;
            if (created > before) Print("\r  Creating VV neighbours... " + std::to_string(percentage) + "% ");
            position = 0;
        } else {
            ++position;
        }
    }
    PrintCreated(neighbours_.size() - before);
}

}  // namespace ldq
