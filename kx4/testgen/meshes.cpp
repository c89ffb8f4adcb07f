/*
 * Builds, trims and refines triangle meshes held in the caller's arrays. femdlny puts the points
 * one at a time into a Triangulation, which starts from two triangles over a large box and ends by
 * dropping those at the box corners. Its result is clockwise and stored by rows, whereas the other
 * routines keep an element in a column. To remove a region, femdrpe runs before femdrpn, which
 * drops a node only once no element names it. femrefn gets new nodes from Midpoints, which finds
 * an edge again when a second element asks for it; femrsiz predicts the sizes beforehand.
 */
#include "kx4/testgen/meshes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

#include "kx4/common/exact_sum.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/testgen/triangle.h"

namespace torvenix {

namespace {

using Triangle = std::array<int, 3>;

/// The Delaunay triangulation of the points inserted so far and the corners of a box far around all of them.
class Triangulation {
public:
    // The corners n + 1 to n + 4 run clockwise from the lower left, and so do the two first
    // triangles; in_circle depends on that.
    Triangulation(int n, creals x, creals y)
        : x_(x.part(1, n)), y_(y.part(1, n)), triangles_{{n + 1, n + 2, n + 3}, {n + 3, n + 4, n + 1}} {
        // A power of two changes no decision, and keeps the products of four coordinates within range.
        int exponent = 0;
        std::frexp(std::max(dmaxa(n, x), dmaxa(n, y)), &exponent);
        // Magnitudes are now below 2^200. Differences stay below 2^205 even between box corners,
        // so a product of four is under 2^820, while a double ends near 2^1024.
        for (Array<double>* axis : {&x_, &y_})
            for (double& value : *axis) value = std::ldexp(value, 200 - exponent);
        const auto [left, right] = widened(x_);
        const auto [bottom, top] = widened(y_);
        for (const double corner : {left, left, right, right}) x_.append(corner);
        for (const double corner : {bottom, top, top, bottom}) y_.append(corner);
    }

    /// Every triangle whose circle holds t gives way to three with t; an edge between two of them yields the same
    /// triangle twice, and both go.
    void insert(int t) {
        std::vector<Triangle> fan;
        std::erase_if(triangles_, [&](const Triangle& p) {
            if (!in_circle(p, t)) return false;
            // Putting t in the place of one corner keeps the clockwise order. If 1 2 3 and 1 3 4
            // are removed, their edge 1 3 yields 1 t 3 and 1 3 t, so four of the six candidates
            // remain.
            fan.insert(fan.end(), {{t, p[1], p[2]}, {p[0], t, p[2]}, {p[0], p[1], t}});
            return true;
        });
        for (const Triangle& p : fan) {
            const auto same = [&](const Triangle& q) { return std::ranges::is_permutation(p, q); };
            if (std::ranges::count_if(fan, same) == 1) triangles_.push_back(p);
        }
    }

    // The triangles are moved out, so this can be called only on an object that is given up.
    std::vector<Triangle> without_box(int n) && {
        std::erase_if(triangles_, [n](const Triangle& p) { return std::ranges::max(p) > n; });
        return std::move(triangles_);
    }

private:
    static std::pair<double, double> widened(creals v) {
        const auto [low, high] = std::ranges::minmax(v);
        return {low - 4 * (high - low), high + 4 * (high - low)};
    }

    /// On the circle counts as inside. Rounded answers for points on a common circle would contradict each other,
    /// so the determinant is summed exactly where rounding could change its sign.
    bool in_circle(const Triangle& p, int t) const {
        // With the corners (0, 0), (0, 1), (1, 0) and t at (1, 1) the sum is 2 - 1 - 1 = 0 and the
        // magnitude 4, so the exact sum decides. With t at (0.5, 0.5) it is -0.5, far from the
        // limit, and t is inside.
        double determinant = 0, magnitude = 0;
        for (int k = 0; k < 3; ++k) {
            const int a = p[k], b = p[(k + 1) % 3], c = p[(k + 2) % 3];
            const double dx = x_(a) - x_(t), dy = y_(a) - y_(t), square = dx * dx + dy * dy;
            const double u = (x_(b) - x_(t)) * (y_(c) - y_(t)), v = (x_(c) - x_(t)) * (y_(b) - y_(t));
            determinant += square * (u - v);
            magnitude += square * (std::abs(u) + std::abs(v));
        }
        if (std::abs(determinant) <= 1e-14 * magnitude) determinant = exact_determinant({p[0], p[1], p[2], t});
        return determinant <= 0;  // p is clockwise
    }

    /// Of the rows (x^2 + y^2, x, y, 1) of four points, expanded by the first column.
    double exact_determinant(const std::array<int, 4>& point) const {
        ExactSum sum;
        for (int i = 0; i < 4; ++i)
            for (int k = 0; k < 3; ++k) {
                // b and c run through the other three rows in cyclic order. A cyclic shift of
                // three rows keeps the sign of the minor, so i alone decides it. Coordinates enter
                // undiminished, since differences from t would already be rounded.
                const int a = point[i], b = point[(i + 1 + k) % 4], c = point[(i + 1 + (k + 1) % 3) % 4];
                const double sign = i % 2 == 0 ? 1 : -1;
                for (const double coordinate : {x_(a), y_(a)}) {
                    sum.add_product(sign * coordinate, coordinate, x_(b), y_(c));
                    sum.add_product(-sign * coordinate, coordinate, x_(c), y_(b));
                }
            }
        return sum.value();
    }

    Array<double> x_, y_;
    std::vector<Triangle> triangles_;
};

/// The nodes that a refinement adds.
struct Midpoints {
    // A count of its own: the caller's n changes only when the whole refinement has succeeded.
    int n, nmax;
    reals x, y;
    ints code;
    Table<int> around, parents;

    void clear(int j) const {
        for (int k = 2; k <= around.length; ++k) around(k, j) = 0;
        around(1, j) = 1;
        parents(1, j) = parents(2, j) = 0;
    }

    /// The midpoint of an edge; 0 when there is no room for it.
    int of(int p, int q) {
        // Each midpoint is listed at both ends of its edge, so searching p is enough. Both ends
        // have to be old nodes, because the column of a new one is not cleared.
        for (int k = 2; k <= around(1, p); ++k)
            if (const int m = around(k, p); parents(1, m) == q || parents(2, m) == q) {
                code(m) = inner_node;  // two elements share the edge
                return m;
            }
        // around(1, j) is also the last row in use, so a column of 7 rows holds 6 midpoints.
        if (n == nmax || std::max(around(1, p), around(1, q)) >= around.length) return 0;
        const int m = ++n;
        x(m) = (x(p) + x(q)) / 2;
        y(m) = (y(p) + y(q)) / 2;
        // Seen once, an edge counts as boundary if both ends have codes above 0, whatever these
        // are: 2 and 3 give 1. An inner end makes the midpoint inner at once.
        code(m) = std::min<int>({code(p), code(q), boundary_node});
        parents(1, m) = p;
        parents(2, m) = q;
        for (const int end : {p, q}) around(++around(1, end), end) = m;
        return m;
    }
};

}  // namespace

void femdlny(creals x, creals y, int n, Array<int>& tri, int& ld, int& ntri) {
    ntri = 0;
    if (n < 3) return;
    Triangulation triangulation(n, x, y);
    for (int t = 1; t <= n; ++t) triangulation.insert(t);
    const std::vector<Triangle> triangles = std::move(triangulation).without_box(n);
    ld = std::max(ld, static_cast<int>(triangles.size()));
    tri.resize(std::max(tri.size(), 3 * std::int64_t{ld}));
    const Table<int> table{tri, ld};
    for (const Triangle& p : triangles) {
        ++ntri;
        for (int i = 1; i <= 3; ++i) table(ntri, i) = p[i - 1];
    }
}

void femornt(int, creals x, creals y, int ne, ints elem, int nv) {
    const Table<int> node{elem, nv};
    for (int e = 1; e <= ne; ++e)
        if (doubled_area(x, y, elem, nv, e) < 0) std::swap(node(2, e), node(3, e));
}

void femdrpe(int& ne, ints elem, int nv, cints code, int kc) {
    const Table<int> node{elem, nv};
    for (int e = 1; e <= ne;) {
        int i = 1;
        while (i <= nv && code(node(i, e)) == kc) ++i;
        // After a removal e stays, because the element moved into its place has not been tested
        // yet.
        if (i <= nv) ++e;
        else {
            for (i = 1; i <= nv; ++i) node(i, e) = node(i, ne);
            --ne;
        }
    }
}

void femdrpn(int& n, reals x, reals y, int ne, ints elem, int nv, ints code) {
    const ints nodes = elem.part(1, std::int64_t{nv} * ne);
    // First a mark for use, then the new number: if node 2 of 4 is unused, the entries become 1,
    // 0, 2, 3. Moving the nodes in place works because kept never passes j.
    Array<int> number(n, 0);
    for (const int j : nodes) number(j) = 1;
    int kept = 0;
    for (int j = 1; j <= n; ++j) {
        if (number(j) == 0) continue;
        number(j) = ++kept;
        x(kept) = x(j);
        y(kept) = y(j);
        code(kept) = code(j);
    }
    n = kept;
    for (int& j : nodes) j = number(j);
}

void femsnap(int n, double qx, double qy, reals x, reals y, double xmin, double xmax, double ymin, double ymax,
             double h, ints code) {
    const auto snap = [&](reals across, double side, reals along) {
        across(n) = side;
        along(n) = along(n - 1);
        code(n) = boundary_node;
    };
    // A later test overrides an earlier one: near the upper right corner the node ends on ymax
    // with the x of node n - 1, not on xmax. n has to be at least 2.
    if (xmax - h <= qx) snap(x, xmax, y);
    if (xmin + h >= qx) snap(x, xmin, y);
    if (ymax - h <= qy) snap(y, ymax, x);
    if (ymin + h >= qy) snap(y, ymin, x);
}

void femrefn(int& n, int& ne, ints elem, int nv, int ndeg, reals x, reals y, ints adj, ints parents, ints code,
             int nmax, int nemax, int& ierr) {
    constexpr int nodes_full = 1, elements_full = 2;
    ierr = n >= nmax ? nodes_full : ne >= nemax ? elements_full : 0;
    if (ierr != 0) return;
    Midpoints midpoints{n, nmax, x, y, code, {adj, ndeg}, {parents, 2}};
    for (int j = 1; j <= n; ++j) midpoints.clear(j);

    const Table<int> node{elem, nv};
    const auto store = [&](int e, const Triangle& p) {
        for (int i = 1; i <= 3; ++i) node(i, e) = p[i - 1];
    };
    int last = ne;
    // ne stays fixed here, so appended elements are not split again, and p is a copy because store
    // overwrites column e. Element 1 2 3 with the midpoints 4 5 6 becomes 4 5 6 and appends 1 4 6,
    // 2 5 4 and 3 6 5, all with the old orientation.
    for (int e = 1; e <= ne; ++e) {
        const Triangle p{node(1, e), node(2, e), node(3, e)};
        const Triangle m{midpoints.of(p[0], p[1]), midpoints.of(p[1], p[2]), midpoints.of(p[2], p[0])};
        ierr = std::ranges::min(m) == 0 ? nodes_full : nemax - last < 3 ? elements_full : 0;
        if (ierr != 0) return;
        store(e, m);
        for (int k = 0; k < 3; ++k) store(++last, {p[k], m[k], m[(k + 2) % 3]});
    }
    n = midpoints.n;
    ne = last;
}

void femrsiz(int n, int ne, cints code, int& nb, int& nnew, int& nenew) {
    if (nb == 0) nb = static_cast<int>(std::ranges::count_if(code.part(1, n), [](int c) { return c > 0; }));
    nenew = entry_count("femrsiz", 4 * std::int64_t{ne});
    // 3 ne counts inner edges twice and boundary edges once. A simple closed outline has as many
    // edges as nodes, so adding nb and halving gives the number of edges. A square cut in two has
    // (6 + 4) / 2 = 5, hence 9 nodes afterwards.
    nnew = entry_count("femrsiz", n + (3 * std::int64_t{ne} + nb) / 2);
    nb *= 2;
}

}  // namespace torvenix
