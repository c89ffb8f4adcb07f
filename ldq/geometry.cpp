/*
 * Measures segments, triangles and tetrahedra, tells whether they hold a point, and finds the area
 * of a convex polygon from unordered vertices. The tests for points compare signs and distances,
 * with epsilon as slack. The polygon is filled by AddVertex; its area is a fan of triangles about
 * the centre, for which the vertices must first be sorted by angle.
 */
#include "ldq/geometry.h"

#include <utility>

namespace ldq {

namespace {

template <class Points>
TBox BoxOf(const Points& points) {
    // The box starts inside out, from plus to minus infinity, so the first point sets both
    // corners.
    TBox box;
    for (const TPoint& p : points) box.Include(p);
    return box;
}

}  // namespace

bool IsParallel(TVector u, TVector v) {
    // The norm is |u| |v| sin. Below epsilon |u|, the tip of v lies within epsilon of the line
    // along u, so a very short vector counts as parallel to a long one.
    const double area = CrossProduct(u, v).GetNorm();
    return area < epsilon * u.GetNorm() || area < epsilon * v.GetNorm();
}

// Compares the cosine, whatever the lengths. A zero vector gives NaN, which IsZero takes for zero,
// so it counts as perpendicular.
bool IsPerpendicular(TVector u, TVector v) { return IsZero(DotProduct(u, v) / (u.GetNorm() * v.GetNorm())); }

double TPoint::Get(int i) const {
    if (i < 1 || i > 3) ThrowError("Invalid specification of the element of the vector.", 89, "TPoint::Get");
    return i == 1 ? x : i == 2 ? y : z;
}

TBox TAbscissa::GetBox() const { return BoxOf(std::array{base, end}); }
TBox TTriangle::GetBox() const { return BoxOf(points); }
TBox TTetrahedron::GetBox() const { return BoxOf(points); }

const TPoint& TTriangle::GetPoint(int i) const {
    if (i < 1 || i > 3) ThrowError("Unknown number of the point of the triangle.", 74, "TTriangle::GetPoint");
    return points[i - 1];
}

TAbscissa TTriangle::GetAbscissa(int i) const {
    if (i < 1 || i > 3) ThrowError("Unknown number of the abscissa of the triangle.", 62, "TTriangle::GetAbscissa");
    // The remainder closes the ring: side 3 runs from points[2] to points[0].
    return {points[i - 1], points[i % 3]};
}

bool TTriangle::ContainsPoint(const TPoint& x) const {
    // The normal comes from the same corners, so the inside is positive whichever way round they
    // run.
    const TVector normal = GetPlain().normal;
    for (int i = 0; i < 3; ++i) {
        const TVector side = points[(i + 1) % 3] - points[i];
        // The volume of side, way to x and normal is the distance of x from the side, times both lengths.
        const double inside = DotProduct(CrossProduct(side, x - points[i]), normal);
        // Allows a distance of epsilon beyond the side; the negated form also refuses NaN.
        if (!(inside >= -epsilon * side.GetNorm() * normal.GetNorm())) return false;
    }
    return true;
}

TTriangle TTetrahedron::GetTriangle(int j) const {
    const auto& [p1, p2, p3, p4] = points;
    switch (j) {
        case 1: return {p2, p3, p4};
        case 2: return {p1, p3, p4};
        case 3: return {p1, p2, p4};
        case 4: return {p1, p2, p3};
    }
    ThrowError("Unknown number of the triangle of the tetrahedron.", 53, "TTetrahedron::GetTriangle");
}

TAbscissa TTetrahedron::GetAbscissa(int k) const {
    const auto& [p1, p2, p3, p4] = points;
    switch (k) {
        case 1: return {p1, p2};
        case 2: return {p2, p3};
        case 3: return {p3, p1};
        case 4: return {p1, p4};
        case 5: return {p2, p4};
        case 6: return {p3, p4};
    }
    ThrowError("Unknown number of the triangle of the tetrahedron.", 68, "TTetrahedron::GetAbscissa");
}

double TTetrahedron::GetVolume() const {
    const auto& [p1, p2, p3, p4] = points;
    // The triple product is six times the volume, its sign depending on the order of the points.
    return std::abs(DotProduct(p2 - p1, CrossProduct(p3 - p1, p4 - p1))) / 6;
}

bool TTetrahedron::ContainsPoint(const TPoint& x) const {
    for (int j = 1; j <= 4; ++j) {
        const TPlain face = GetTriangle(j).GetPlain();
        // Face j lies opposite points[j - 1], so that corner shows which side is inside, however
        // the normal points.
        const bool beyond = (DotProduct(face.normal, x - face.base) < 0) !=
                            (DotProduct(face.normal, points[j - 1] - face.base) < 0);
        if (beyond && !face.ContainsPoint(x)) return false;
    }
    return true;
}

void TPolygon::AddVertex(const TPoint& p) {
    for (int i = 0; i < count_; ++i)
        if (IsEqual(vertices_[i], p)) return;
    // The checked access throws when more than `room` different vertices come.
    vertices_.at(count_++) = p;
}

TPoint TPolygon::ComputeCentre() const {
    TPoint sum;
    for (int i = 0; i < count_; ++i) sum = sum + (vertices_[i] - TPoint{});
    return {sum.x / count_, sum.y / count_, sum.z / count_};
}

/// Brings the vertices into cyclic order: by their angle about the centre, seen in the polygon's own plane, whose
/// axes come from the two most independent ways from the centre to a vertex.
void TPolygon::SortVertices(const TPoint& centre) {
    TVector longest, other;
    double widest = 0;
    for (int i = 0; i < count_; ++i)
        if (const TVector way = vertices_[i] - centre; way.GetNorm() > longest.GetNorm()) longest = way;
    // The vertex farthest off the longest way fixes the plane with the least rounding.
    for (int i = 0; i < count_; ++i) {
        const TVector way = vertices_[i] - centre;
        if (const double area = CrossProduct(longest, way).GetNorm(); area > widest) widest = area, other = way;
    }
    if (widest == 0) return;  // all on one line: no area in any order
    const TVector first = Normalised(longest);
    // The plane's unit normal crossed with the first axis gives a second one, of length 1 and at a
    // right angle to it.
    const TVector second = CrossProduct(Normalised(CrossProduct(longest, other)), first);

    std::array<std::pair<double, TPoint>, room> by_angle;
    for (int i = 0; i < count_; ++i) {
        const TVector way = vertices_[i] - centre;
        by_angle[i] = {std::atan2(DotProduct(way, second), DotProduct(way, first)), vertices_[i]};
    }
    // Only the first count_ entries are filled. The angle alone is compared, as points have no
    // order.
    std::sort(by_angle.begin(), by_angle.begin() + count_,
              [](const auto& a, const auto& b) { return a.first < b.first; });
    for (int i = 0; i < count_; ++i) vertices_[i] = by_angle[i].second;
}

double TPolygon::GetArea() {
    if (count_ < 3) return 0;
    const TPoint centre = ComputeCentre();
    SortVertices(centre);
    double area = 0;
    // The remainder joins the last vertex to the first. A unit square gives four triangles of 0.25
    // each, together 1.
    for (int i = 0; i < count_; ++i) area += TTriangle{centre, vertices_[i], vertices_[(i + 1) % count_]}.GetArea();
    return area;
}

}  // namespace ldq
