/*
 * Finds where lines, segments, planes, triangles and tetrahedra meet, and how long or large the
 * common part is. Positions are parameters in units of a line's direction, so a segment runs from
 * 0 to 1. Larger shapes are taken apart: a tetrahedron into faces and edges, a triangle into its
 * plane and sides, down to small linear systems. Tests of boxes and separating planes come first
 * where whole shapes are compared, to spare that work. The kind returned tells which of the output
 * values hold a result.
 */
#include "ldq/intersections.h"

#include "ldq/linear_system.h"

namespace ldq {

namespace {

/// Whether a segment reaches the parameter t of its line: its ends count, and the tolerance beyond them.
bool Reaches(const TAbscissa& segment, double t) {
    // Times the length, t becomes a distance, so the tolerance is the same for every segment: at
    // length 100, t may reach 1 + 1e-10.
    const double length = segment.GetLength();
    return -epsilon <= t * length && t * length <= length + epsilon;
}

/// The part of a line that lies in a convex shape, from the points where it meets the shape's sides. Near a corner
/// it meets several, within the tolerance of each other.
struct TPassage {
    // Starts inside out, so that an empty passage has no length and the first Add sets both ends.
    double from = INFINITY, to = -INFINITY;

    void Add(double t) {
        from = std::min(from, t);
        to = std::max(to, t);
    }
    /// Those ends of a segment that the shape holds.
    void AddEnds(const TAbscissa& segment, const auto& shape) {
        if (shape.ContainsPoint(segment.base)) Add(0);
        if (shape.ContainsPoint(segment.end)) Add(1);
    }
    bool HasLength(const TBisector& line) const { return (to - from) * line.direction.GetNorm() >= epsilon; }
    /// What a segment holds of the passage of its line.
    TKind CutTo(const TAbscissa& segment, double& t1, double& t2) const {
        // A passage from -0.5 to 0.4 becomes 0 to 0.4. One that misses the segment or only touches
        // it comes out too short and gives none.
        t1 = std::max(from, 0.0);
        t2 = std::min(to, 1.0);
        return TPassage{t1, t2}.HasLength(segment) ? TKind::segment : TKind::none;
    }
};

}  // namespace

TKind IntersectAbscissae(const TBisector& first, const TBisector& second, double& s, double& t) {
    const TVector u = first.direction, v = second.direction, way = second.base - first.base;
    // Here `segment` means that both lines are the same one; s and t stay unset in either case.
    if (IsParallel(u, v)) return first.ContainsPoint(second.base) ? TKind::segment : TKind::parallel;

    // s u - t v = way: three equations. The plane of u and v stands steepest on the coordinate in which u x v is
    // largest; the other two equations give s and t, that one tells whether the lines meet at all.
    const std::array<std::array<double, 3>, 3> equations{
        {{u.x, -v.x, way.x}, {u.y, -v.y, way.y}, {u.z, -v.z, way.z}}};
    const TVector normal = CrossProduct(u, v);
    const std::array<double, 3> size{std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)};
    const auto check = std::max_element(size.begin(), size.end()) - size.begin();

    TMatrix<2> a;
    TMVector<2> b, solution;
    for (int row = 1; row <= 2; ++row) {
        // Takes the two rows after `check`, going round: for check = 2 these are rows 0 and 1.
        // Their determinant is, but for the sign, the largest component of u x v.
        const auto& equation = equations[(check + row) % 3];
        a.Set(row, 1, equation[0]);
        a.Set(row, 2, equation[1]);
        b.Set(row, equation[2]);
    }
    if (SolveLinearSystem(a, solution, b) != one_solution) return TKind::none;
    s = solution.Get(1);
    t = solution.Get(2);
    const auto& [su, tv, distance] = equations[check];
    // With u = (1, 0, 0), v = (0, 1, 0) and way = (2, 3, 1) the first two rows give s = 2 and t =
    // -3. The third then compares 0 with 1: the lines pass each other at distance 1.
    return IsEqual(s * su + t * tv, distance) ? TKind::point : TKind::none;
}

TKind IntersectAbscissaeInside(const TAbscissa& first, const TAbscissa& second, double& s, double& t) {
    const TKind kind = IntersectAbscissae(first, second, s, t);
    // Only a point is checked against the ends. `segment` still speaks of the lines, even when the
    // two pieces on it lie apart.
    return kind == TKind::point && !(Reaches(first, s) && Reaches(second, t)) ? TKind::none : kind;
}

TKind IntersectAbscissaBisector(const TAbscissa& segment, const TBisector& line, double& s, double& t) {
    const TKind kind = IntersectAbscissae(segment, line, s, t);
    // The line has no ends, so only s is checked.
    return kind == TKind::point && !Reaches(segment, s) ? TKind::none : kind;
}

TKind GetAbscissaeIntersection(const TAbscissa& first, const TAbscissa& second, TPoint& point) {
    if (!BoundingBoxesOverlap(first, second)) return TKind::none;
    double s, t;
    const TKind kind = IntersectAbscissaeInside(first, second, s, t);
    if (kind == TKind::point) point = first.GetPointAt(s);
    return kind;
}

TKind IntersectBisectorPlain(const TPlain& plain, const TBisector& line, double& t) {
    // `area` means that the line lies in the plane; t is then not set.
    if (IsPerpendicular(plain.normal, line.direction))
        return plain.ContainsPoint(line.base) ? TKind::area : TKind::parallel;

    // line.base + t d = plain.base + a u + b v
    TMatrix<3> a;
    TMVector<3> b, solution;
    // The unknowns are t, a and b, all brought to the left, hence the minus signs; only t is
    // handed on.
    const auto set = [&](int row, double d, double u, double v, double right) {
        a.Set(row, 1, d);
        a.Set(row, 2, -u);
        a.Set(row, 3, -v);
        b.Set(row, right);
    };
    const TVector d = line.direction, u = plain.u, v = plain.v, way = plain.base - line.base;
    set(1, d.x, u.x, v.x, way.x);
    set(2, d.y, u.y, v.y, way.y);
    set(3, d.z, u.z, v.z, way.z);
    if (SolveLinearSystem(a, solution, b) != one_solution) return TKind::none;
    t = solution.Get(1);
    return TKind::point;
}

TKind IntersectPlains(const TPlain& e, const TPlain& f, TBisector& common) {
    // With unit normals the test for parallel planes depends on their angle alone, not on the size
    // of the triangles they come from.
    const TVector m = Normalised(e.normal), n = Normalised(f.normal);
    if (IsParallel(m, n)) return e.ContainsPoint(f.base) ? TKind::segment : TKind::parallel;

    common.direction = Normalised(CrossProduct(m, n));
    const TVector across = CrossProduct(common.direction, m);  // in e, straight towards the common line
    // The step along `across` is chosen so that the base also satisfies the equation of f. For e:
    // z = 0 from the origin and f: x = 2, `across` is (1, 0, 0) and the base becomes (2, 0, 0).
    common.base = e.base + DotProduct(n, f.base - e.base) / DotProduct(n, across) * across;
    return TKind::point;
}

TKind IntersectAbscissaTriangle(const TBisector& line, const TTriangle& triangle, TKind kind, double& t1,
                                double& t2) {
    // `kind` is what the caller knows already: `segment` says that the line lies in the triangle's
    // plane and skips the test for it, `none` ends at once, and any other leaves the plane to be
    // tested.
    if (kind == TKind::none) return kind;
    if (kind != TKind::segment) {
        switch (IntersectBisectorPlain(triangle.GetPlain(), line, t1)) {
            case TKind::point: return triangle.ContainsPoint(line.GetPointAt(t1)) ? TKind::point : TKind::none;
            case TKind::area: break;
            default: return TKind::none;
        }
    }
    TPassage passage;  // in the triangle's plane
    // A side parallel to the line adds nothing; the other two then give both ends. A corner comes
    // from two sides, which does no harm to a minimum and maximum.
    for (int j = 1; j <= 3; ++j) {
        double on_side, t;
        if (IntersectAbscissaBisector(triangle.GetAbscissa(j), line, on_side, t) == TKind::point) passage.Add(t);
    }
    t1 = passage.from;
    t2 = passage.to;
    return passage.HasLength(line) ? TKind::segment : TKind::none;
}

TKind IntersectAbscissaTriangleInside(const TAbscissa& segment, const TTriangle& triangle, double& t1, double& t2) {
    if (!BoundingBoxesOverlap(segment, triangle)) return TKind::none;
    const TPlain plain = triangle.GetPlain();
    // Both ends on one side of the plane, beyond the tolerance, rule out a meeting.
    if (IsBeside(plain.base, plain.normal, std::array{segment.base, segment.end})) return TKind::none;
    // Rounding tilts a short segment, so that its line leaves the plane and passes over the sides: ask its ends.
    if (plain.ContainsPoint(segment.base) && plain.ContainsPoint(segment.end)) {
        TPassage passage;
        // The kind is not needed: the call fills the passage even when it is empty or too short,
        // and the ends of the segment may still widen it.
        IntersectAbscissaTriangle(segment, triangle, TKind::segment, passage.from, passage.to);
        passage.AddEnds(segment, triangle);
        if (passage.CutTo(segment, t1, t2) == TKind::segment) return TKind::segment;
        if (IsPerpendicular(plain.normal, segment.direction)) return TKind::none;  // only a tilted one can pierce
    }
    // `parallel` only stands for "not known", so that the plane is tested.
    const TKind kind = IntersectAbscissaTriangle(segment, triangle, TKind::parallel, t1, t2);
    if (kind == TKind::point && !Reaches(segment, t1)) return TKind::none;
    // The temporary holds copies of t1 and t2, so CutTo can write its results over them.
    return kind == TKind::segment ? TPassage{t1, t2}.CutTo(segment, t1, t2) : kind;
}

namespace {

/// The common area of two triangles in one plane.
double CommonArea(const TTriangle& a, const TTriangle& b) {
    // The common part is convex, and its corners are crossings of sides or corners of one triangle
    // within the other. Points found more than once are dropped by AddVertex.
    TPolygon common;
    for (int i = 1; i <= 3; ++i)
        for (int j = 1; j <= 3; ++j) {
            double s, t;
            // Sides on one line are passed over, since their overlap ends at corners, which the
            // next loop collects.
            if (IntersectAbscissaeInside(a.GetAbscissa(i), b.GetAbscissa(j), s, t) == TKind::point)
                common.AddVertex(a.GetAbscissa(i).GetPointAt(s));
        }
    for (int i = 1; i <= 3; ++i) {
        if (a.ContainsPoint(b.GetPoint(i))) common.AddVertex(b.GetPoint(i));
        if (b.ContainsPoint(a.GetPoint(i))) common.AddVertex(a.GetPoint(i));
    }
    return common.GetArea();
}

}  // namespace

TKind IntersectTriangles(const TTriangle& a, const TTriangle& b, double& value) {
    if (!BoundingBoxesOverlap(a, b) || IsBeside(a.points[0], a.GetPlain().normal, b.points) ||
        IsBeside(b.points[0], b.GetPlain().normal, a.points))
        return TKind::none;
    TBisector common;
    switch (IntersectPlains(a.GetPlain(), b.GetPlain(), common)) {
        // `value` is an area here, but a length when the triangles cross.
        case TKind::segment: value = CommonArea(a, b); return TKind::area;
        case TKind::point: break;
        default: return TKind::none;
    }
    // Each triangle cuts an interval out of the common line.
    double a1, a2, b1, b2;
    // The last two conditions reject intervals that lie apart on the common line.
    if (IntersectAbscissaTriangle(common, a, TKind::segment, a1, a2) == TKind::none ||
        IntersectAbscissaTriangle(common, b, TKind::segment, b1, b2) == TKind::none || a2 < b1 || b2 < a1)
        return TKind::none;
    // The common line has a direction of length 1, so the difference is a true length: 0 to 3 and
    // 2 to 5 share 1. Intervals that just touch give 0.
    value = std::min(a2, b2) - std::max(a1, b1);
    return TKind::segment;
}

TKind IntersectAbscissaTetrahedron(const TAbscissa& segment, const TTetrahedron& tetrahedron, double& t1,
                                   double& t2) {
    if (!BoundingBoxesOverlap(segment, tetrahedron)) return TKind::none;
    // Both planes contain the segment's line, so a tetrahedron wholly beside either of them cannot
    // meet it.
    for (const TVector& normal : segment.GetNormals())
        if (IsBeside(segment.base, normal, tetrahedron.points)) return TKind::none;
    TPassage passage;
    for (int j = 1; j <= 4; ++j) {
        double t, until;
        const TKind kind = IntersectAbscissaTriangleInside(segment, tetrahedron.GetTriangle(j), t, until);
        // The tetrahedron lies on one side of each face's plane, so a segment within that plane
        // shares nothing with it beyond the face.
        if (kind == TKind::segment) {
            t1 = t;
            t2 = until;
            return kind;
        }
        if (kind == TKind::point) passage.Add(t);
    }
    // A segment wholly inside pierces no face, and its ends alone give 0 to 1. With one end
    // inside, that end and the piercing point bound the passage.
    passage.AddEnds(segment, tetrahedron);
    return passage.CutTo(segment, t1, t2);
}

TKind IntersectTriangleTetrahedron(const TTriangle& triangle, const TTetrahedron& tetrahedron, double& area) {
    if (!BoundingBoxesOverlap(triangle, tetrahedron) ||
        IsBeside(triangle.points[0], triangle.GetPlain().normal, tetrahedron.points))
        return TKind::none;
    // The corners of the cut are corners of the triangle inside the tetrahedron, points where its
    // sides meet the faces, and points where the edges meet the triangle. They come in any order
    // and repeatedly, which TPolygon sorts out.
    TPolygon cut;
    for (const TPoint& corner : triangle.points)
        if (tetrahedron.ContainsPoint(corner)) cut.AddVertex(corner);
    const auto collect = [&cut](const TAbscissa& segment, const TTriangle& face) {
        double t1, t2;
        const TKind kind = IntersectAbscissaTriangleInside(segment, face, t1, t2);
        // A piercing gives one point, at t1; a segment within the plane gives both ends of the
        // shared part.
        if (kind == TKind::point || kind == TKind::segment) cut.AddVertex(segment.GetPointAt(t1));
        if (kind == TKind::segment) cut.AddVertex(segment.GetPointAt(t2));
    };
    for (int i = 1; i <= 3; ++i)
        for (int j = 1; j <= 4; ++j) collect(triangle.GetAbscissa(i), tetrahedron.GetTriangle(j));
    for (int k = 1; k <= 6; ++k) collect(tetrahedron.GetAbscissa(k), triangle);
    // Fewer than three different vertices, as from a mere touch, give area 0, still with the kind
    // `area`.
    area = cut.GetArea();
    return TKind::area;
}

}  // namespace ldq
