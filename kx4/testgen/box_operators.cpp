/*
 * Fills compressed rows for a scalar and a block operator on a box grid, each from one constant
 * stencil. The steps of gen7pt depend on their order: write_stencils stores the plain stencil at
 * each point, bc7pt rewrites the boundary rows, and elim7pt uses those rows to move prescribed
 * values to the right-hand side before it compacts the matrix in place. gen7blk has no boundary
 * step, since its grid holds inner points only.
 */
#include "kx4/testgen/box_operators.h"

#include <algorithm>
#include <cstdint>

#include "kx4/common/errors.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/toolkit/table.h"
#include "kx4/testgen/boundaries.h"
#include "kx4/testgen/elliptic.h"

namespace torvenix {

namespace {

constexpr int wind = 10;  // along x
constexpr int most_unknowns = 15;
constexpr Star<std::string_view> face_names{{"", "x1", "x2", "y1", "y2", "z1", "z2"}};

/// The stencil of -(u_xx + u_yy + u_zz) + drift u_x, which is the same everywhere.
Stencil laplacian(int ny, int nz, double h, SpaceFunction drift) {
    Stencil stencil;
    // With ny = 1 the count in z is passed as 1 too, just as for_each_face_point stops at the
    // first direction with one point.
    elsten3(0, 0, 0, h, stencil, 0, 2, ny, ny > 1 ? nz : 1, constant<-1>, constant<-1>, constant<-1>, drift,
            constant<0>, constant<0>, constant<0>);
    return stencil;
}

facerec removed_faces(const BoxGrid& box, creals al) {
    return dirichlet_faces(box, {{0, al(1), al(2), al(3), al(4), al(5), al(6)}});
}

}  // namespace

void gen7pt(int nx, int ny, int nz, creals al, int mode, int& n, reals a, ints ja, ints ia, ints iau, reals rhs) {
    if (nx <= 1) return;
    const double h = 1.0 / (nx - 1);
    const std::int64_t points = nx * ny * nz;
    Array<double> unwanted_values, unwanted_rhs;
    // The boundary steps read and write both arrays in every mode, so unwanted results go to
    // scratch arrays that live until the end.
    if (mode < 0) a = unwanted_values = allocated<double>("gen7pt", 7 * points);
    if (mode <= 0) rhs = unwanted_rhs = allocated<double>("gen7pt", points);
    write_stencils<star::by_axes>({nx, ny, nz}, ia, ja, a, iau, [&](GridPoint p, int row) {
        Stencil stencil;
        sten7pt(nx, ny, nz, mode, p[0] - 1, p[1] - 1, p[2] - 1, stencil, h, rhs(row));
        return stencil;
    });
    bc7pt(nx, ny, nz, a, ja, ia, iau, rhs, al, h);
    elim7pt(nx, ny, nz, al, n, a, ja, ia, iau, rhs);
}

void sten7pt(int, int ny, int nz, int, int, int, int, Stencil& stencil, double h, double& rhs) {
    stencil = laplacian(ny, nz, h, constant<wind>);
    rhs = 0;
}

void bc7pt(int nx, int ny, int nz, reals a, cints ja, cints ia, cints iau, reals rhs, creals al, double h) {
    const BoxGrid box(nx, ny, nz);
    const facerec removed = removed_faces(box, al);
    for_each_face_point(box, removed, [&](Arm face, GridPoint p) {
        const int i = box.node(p);
        const double value = bcgamma(face_names[face], (p[0] - 1) * h, (p[1] - 1) * h, (p[2] - 1) * h);
        // The point may already hold terms from a face of an earlier direction; clearing the row
        // and assigning rhs discards them.
        if (removed[face]) {
            clrrow(i, a, ja, ia);
            a(iau(i)) = 1;
            rhs(i) = value;
            return;
        }
        const double drift = face.axis == 0 ? wind * h : 0;
        // The point beyond the face is eliminated with the boundary condition, which adds weight
        // to the diagonal. With nx = 11 and al = 1, h is 0.1 and drift 1: weight is 0.1 on x2,
        // where rhs grows by 0.5, and 0.3 on x1.
        const double weight = -face.step * (drift - 2 * face.step) * h / al(face.number());
        rhs(i) += value * weight;
        a(iau(i)) += weight;
        // The inner neighbour also takes the share of the point beyond the face; the drift cancels
        // between the two, leaving -1 - 1.
        a(rowpos(i, i - box.offset(face), ja, ia)) = -2;
    });
}

void elim7pt(int nx, int ny, int nz, creals al, int& n, reals a, ints ja, ints ia, ints iau, reals rhs) {
    const BoxGrid box(nx, ny, nz);
    const facerec removed = removed_faces(box, al);
    for_each_face_point(box, removed, [&](Arm face, GridPoint point) {
        if (!removed[face]) return;
        const int i = box.node(point), inner = i - box.offset(face);
        // If the inner point is itself on a Dirichlet face, bc7pt has cleared its row, so 0 is
        // subtracted and its prescribed value survives.
        rhs(inner) -= rhs(i) / a(iau(i)) * a(rowpos(inner, i, ja, ia));
    });
    n = remove_faces(box, removed, ia, ja, a, iau, rhs);
}

double bcgamma(std::string_view face, double, double, double) {
    return face == "x2" ? 5 : face == "y1" ? 2 : face == "y2" ? 7 : 0;
}

void clrrow(int row, reals a, cints, cints ia) { std::ranges::fill(a.part(ia(row), ia(row + 1) - ia(row)), 0); }

int rowpos(int i, int j, cints ja, cints ia) {
    const int k = position(i, j, ia, ja);
    return k > 0 ? k : -1;
}

void gen7blk(int nx, int ny, int nz, int nfree, int na, int& n, reals a, ints ja, ints ia, ints iau) {
    Array<double> values(7 * most_unknowns * most_unknowns);
    sten7blk(nx, ny, nz, 1, 1, 1, nfree, values, 1.0 / (nx + 1));  // the coefficients are constant
    const Table<double> stencil{values, 7}, blocks{a, na};
    n = write_box_rows<star::by_axes>({nx, ny, nz}, ia, ja, [&](GridPoint, int row) {
        // row is copied because this function outlives the call that made it; the tables live in
        // gen7blk.
        return [&, row](Arm arm, int k) {
            for (int l = 1; l <= nfree * nfree; ++l) blocks(l, k) = stencil(1 + arm.number(), l);
            if (arm == star::centre) iau(row) = k;
        };
    });
}

void sten7blk(int, int ny, int nz, int, int, int, int nfree, reals stencil, double h) {
    if (nfree > most_unknowns) stop_run(" ERROR ** nfree too large ");
    const Stencil scalar = laplacian(ny, nz, h, constant<0>);
    const Table<double> blocks{stencil, 7};
    for (int l = 1; l <= nfree * nfree; ++l) {
        // For nfree = 3 these are l = 1, 5 and 9.
        const bool on_diagonal = (l - 1) % (nfree + 1) == 0;
        for (const Arm arm : star::by_axes) blocks(1 + arm.number(), l) = on_diagonal ? scalar[arm] : 0;
    }
}

}  // namespace torvenix
