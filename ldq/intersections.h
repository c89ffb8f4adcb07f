// Where lines, triangles and tetrahedra meet.
#pragma once

#include "ldq/geometry.h"

namespace ldq {

/// How two shapes meet.
enum class TKind {
    none = 0,      ///< not at all; lines: skew
    parallel = 1,  ///< parallel, apart
    point = 2,
    segment = 3,  ///< collinear lines, coincident planes, a segment of contact
    area = 4,     ///< a line in a plane, an area of contact
};

/// Two lines: for a point, it lies at s on the first and at t on the second.
TKind IntersectAbscissae(const TBisector& first, const TBisector& second, double& s, double& t);
/// The same for two segments: a point must lie on both.
TKind IntersectAbscissaeInside(const TAbscissa& first, const TAbscissa& second, double& s, double& t);
/// A segment and a line: a point must lie on the segment.
TKind IntersectAbscissaBisector(const TAbscissa& segment, const TBisector& line, double& s, double& t);
/// The crossing point of two segments.
TKind GetAbscissaeIntersection(const TAbscissa& first, const TAbscissa& second, TPoint& point);

TKind IntersectBisectorPlain(const TPlain& plain, const TBisector& line, double& t);
/// The common line of two planes has a direction of length 1, so that its parameters are lengths.
TKind IntersectPlains(const TPlain& e, const TPlain& f, TBisector& common);

/// Where a line meets a triangle: at t1, or from t1 to t2 when it lies in the triangle's plane. `kind` segment says
/// that it does. The parameters may lie outside a segment.
TKind IntersectAbscissaTriangle(const TBisector& line, const TTriangle& triangle, TKind kind, double& t1,
                                double& t2);
/// The same for a segment: the point where it pierces the triangle or, in the triangle's plane, its part inside,
/// the border included. In the plane, a common part without length is kind none; but a segment that is tilted
/// by an angle above the tolerance pierces where it touches, however short it is.
TKind IntersectAbscissaTriangleInside(const TAbscissa& segment, const TTriangle& triangle, double& t1, double& t2);

/// `value` is the length of the common segment, or the common area of triangles in one plane.
TKind IntersectTriangles(const TTriangle& a, const TTriangle& b, double& value);
/// The part of a segment that lies in a tetrahedron, its border included: from t1 to t2, or kind none when it has
/// no length.
TKind IntersectAbscissaTetrahedron(const TAbscissa& segment, const TTetrahedron& tetrahedron, double& t1,
                                   double& t2);
/// The area of the part of a triangle that lies in a tetrahedron, its border included; kind area may come with 0.
TKind IntersectTriangleTetrahedron(const TTriangle& triangle, const TTetrahedron& tetrahedron, double& area);

}  // namespace ldq
