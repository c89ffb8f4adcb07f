// Points, lines and flat shapes as plain values. Coordinates are those of the mesh file.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>

#include "ldq/error.h"

namespace ldq {

/// The tolerance of every test: an absolute length (or area, or volume) that counts as nothing.
inline double epsilon = 1e-8;

inline bool IsZero(double x) { return !(std::abs(x) >= epsilon); }
inline bool IsEqual(double a, double b) { return IsZero(a - b); }

struct TVector {
    double x = 0, y = 0, z = 0;

    double GetNorm() const { return std::sqrt(x * x + y * y + z * z); }
};
inline TVector operator+(TVector u, TVector v) { return {u.x + v.x, u.y + v.y, u.z + v.z}; }
inline TVector operator*(double factor, TVector v) { return {factor * v.x, factor * v.y, factor * v.z}; }
inline double DotProduct(TVector u, TVector v) { return u.x * v.x + u.y * v.y + u.z * v.z; }
inline TVector CrossProduct(TVector u, TVector v) {
    return {u.y * v.z - u.z * v.y, u.z * v.x - u.x * v.z, u.x * v.y - u.y * v.x};
}
/// The same direction with length 1.
inline TVector Normalised(TVector v) { return 1 / v.GetNorm() * v; }
bool IsParallel(TVector u, TVector v);
bool IsPerpendicular(TVector u, TVector v);

struct TPoint {
    double x = 0, y = 0, z = 0;

    double Get(int i) const;  ///< x, y, z for i = 1, 2, 3
};
inline TVector operator-(TPoint p, TPoint q) { return {p.x - q.x, p.y - q.y, p.z - q.z}; }
inline TPoint operator+(TPoint p, TVector v) { return {p.x + v.x, p.y + v.y, p.z + v.z}; }
inline double PointDistance(TPoint p, TPoint q) { return (p - q).GetNorm(); }
/// Equal in every coordinate, within the tolerance.
inline bool IsEqual(TPoint p, TPoint q) { return IsEqual(p.x, q.x) && IsEqual(p.y, q.y) && IsEqual(p.z, q.z); }

/// An axis-parallel box.
struct TBox {
    TPoint min{INFINITY, INFINITY, INFINITY}, max{-INFINITY, -INFINITY, -INFINITY};

    void Include(const TPoint& p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
};
/// Boxes that touch, within the tolerance, overlap.
inline bool BoundingBoxesOverlap(const TBox& a, const TBox& b) {
    return a.min.x <= b.max.x + epsilon && b.min.x <= a.max.x + epsilon &&  //
           a.min.y <= b.max.y + epsilon && b.min.y <= a.max.y + epsilon &&  //
           a.min.z <= b.max.z + epsilon && b.min.z <= a.max.z + epsilon;
}
template <class A, class B>
bool BoundingBoxesOverlap(const A& a, const B& b) {
    return BoundingBoxesOverlap(a.GetBox(), b.GetBox());
}

/// Whether a plane has all the points on one side, farther away than the tolerance.
template <class Points>
bool IsBeside(const TPoint& base, const TVector& normal, const Points& points) {
    double low = INFINITY, high = -INFINITY;
    for (const TPoint& p : points) {
        const double height = DotProduct(normal, p - base);
        low = std::min(low, height);
        high = std::max(high, height);
    }
    const double near = epsilon * normal.GetNorm();
    return low > near || high < -near;
}

inline bool IsBeside(const TPoint& base, const TVector& normal, const TBox& box) {
    const TVector size = box.max - box.min, n{std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)};
    const double height = DotProduct(normal, box.min - base + 0.5 * size);
    return std::abs(height) > DotProduct(n, size) / 2 + epsilon * normal.GetNorm();
}

/// A straight line: base + t * direction.
struct TBisector {
    TPoint base;
    TVector direction;

    TPoint GetPointAt(double t) const { return base + t * direction; }
    double Distance(const TPoint& x) const {
        return CrossProduct(base - x, direction).GetNorm() / direction.GetNorm();
    }
    bool ContainsPoint(const TPoint& x) const { return IsZero(Distance(x)); }
    /// The normals of two planes that cross in the line.
    std::array<TVector, 2> GetNormals() const {
        const TVector& d = direction;
        const TVector first = std::abs(d.x) > std::abs(d.y) ? TVector{-d.z, 0, d.x} : TVector{0, d.z, -d.y};
        return {first, CrossProduct(d, first)};
    }
};

/// A segment: the part of its line from t = 0 to t = 1.
struct TAbscissa : TBisector {
    TPoint end;

    TAbscissa(const TPoint& start, const TPoint& end_) : TBisector{start, end_ - start}, end(end_) {}
    double GetLength() const { return direction.GetNorm(); }
    TBox GetBox() const;
};

struct TPlain {
    TPoint base;
    TVector u, v;    ///< they span it
    TVector normal;  ///< u x v, not normalised

    TPlain(const TPoint& p1, const TPoint& p2, const TPoint& p3)
        : base(p1), u(p2 - p1), v(p3 - p1), normal(CrossProduct(u, v)) {}
    double Distance(const TPoint& x) const { return std::abs(DotProduct(normal, x - base)) / normal.GetNorm(); }
    bool ContainsPoint(const TPoint& x) const { return IsZero(Distance(x)); }
};

struct TTriangle {
    std::array<TPoint, 3> points;

    const TPoint& GetPoint(int i) const;  ///< i = 1, 2, 3
    TAbscissa GetAbscissa(int i) const;   ///< side i runs from point i to the next
    TPlain GetPlain() const { return {points[0], points[1], points[2]}; }
    double GetArea() const { return GetPlain().normal.GetNorm() / 2; }
    TBox GetBox() const;
    /// For a point in the triangle's plane: inside, or on the border within the tolerance.
    bool ContainsPoint(const TPoint& x) const;
};

struct TTetrahedron {
    std::array<TPoint, 4> points;

    TTriangle GetTriangle(int j) const;  ///< face j = 1..4 lies opposite point j
    TAbscissa GetAbscissa(int k) const;  ///< edge k = 1..6
    double GetVolume() const;
    TBox GetBox() const;
    /// Inside, or on the border within the tolerance.
    bool ContainsPoint(const TPoint& x) const;
};

/// A flat convex polygon, collected vertex by vertex in any order. Room for every point that the cut of two
/// elements can bring, before equal ones are dropped.
class TPolygon {
public:
    void AddVertex(const TPoint& p);  ///< a vertex that is there already is not added again
    double GetArea();

private:
    TPoint ComputeCentre() const;
    void SortVertices(const TPoint& centre);

    // The corners of a triangle, and two points for each of its sides with each face and for each edge.
    static constexpr int room = 3 + 2 * (3 * 4 + 6);
    std::array<TPoint, room> vertices_;
    int count_ = 0;
};

}  // namespace ldq
