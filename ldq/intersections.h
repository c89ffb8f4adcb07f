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
/// The same for a segment, which must hold every point found: one that ends inside the triangle, in its plane, does
/// not meet it.
TKind IntersectAbscissaTriangleInside(const TAbscissa& segment, const TTriangle& triangle, double& t1, double& t2);

/// `value` is the length of the common segment, or the common area of triangles in one plane.
TKind IntersectTriangles(const TTriangle& a, const TTriangle& b, double& value);
/// A segment that crosses a tetrahedron, or lies in a face, from t1 to t2.
TKind IntersectAbscissaTetrahedron(const TAbscissa& segment, const TTetrahedron& tetrahedron, double& t1,
                                   double& t2);
/// The area that the tetrahedron's border cuts out of the triangle; kind area even when it is 0.
TKind IntersectTriangleTetrahedron(const TTriangle& triangle, const TTetrahedron& tetrahedron, double& area);

}  // namespace ldq
