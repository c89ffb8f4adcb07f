/*
 * Assembles a seven-point matrix on a box in three passes that share ia, ja, a and idiag. genell3
 * has elsten3 make the stencils of the full grid, then ellbc3 rewrites the boundary rows, then
 * ellcmp3 drops the Dirichlet points. The order matters: ellbc3 finds entries by their number in
 * the full grid, which the compaction changes. removed carries the choice of faces from ellbc3 to
 * ellcmp3, and n is set in that last step.
 */
#include "kx4/testgen/elliptic.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {

namespace {

using Place = std::array<double, 3>;

double at(SpaceFunction f, Place p) { return f(p[0], p[1], p[2]); }

/// f half a step away from p. Whole half steps give the two sides of a face one place, be it on a jump.
double halfway(SpaceFunction f, Place p, Arm arm, double h) {
    // With h = 0.25, the step up from 0.5 gives round(4 + 1) * 0.125 = 0.625, and the step down
    // from 0.75 gives round(6 - 1) * 0.125, the same number.
    p[arm.axis] = std::round(2 * p[arm.axis] / h + arm.step) * (h / 2);
    return at(f, p);
}

constexpr Star<std::string_view> face_names{{"", "west", "east", "south", "north", "front", "back"}};

}  // namespace

void genell3(int nx, int ny, int nz, int& n, ints ia, ints ja, reals a, SpaceFunction fa, SpaceFunction fb,
             SpaceFunction fc, SpaceFunction fd, SpaceFunction fe, SpaceFunction ff, SpaceFunction fg,
             FaceCoefficient bcoef, FaceFunction bval) {
    if (nx <= 1) return;
    const double h = 1.0 / (nx - 1);
    Array<int> idiag = allocated<int>("genell3", nx * ny * nz);
    write_stencils<star::by_axes>({nx, ny, nz}, ia, ja, a, idiag, [&](GridPoint p, int) {
        Stencil stencil;
        elsten3(p[0] - 1, p[1] - 1, p[2] - 1, h, stencil, 0, nx, ny, nz, fa, fb, fc, fd, fe, ff, fg);
        return stencil;
    });
    facerec removed;
    ellbc3(nx, ny, nz, ia, ja, a, idiag, h, removed, fa, fb, fc, fd, fe, ff, fg, bcoef, bval);
    ellcmp3(nx, ny, nz, n, ia, ja, a, idiag, removed);
}

void elsten3(int i, int j, int k, double h, Stencil& stencil, int, int nx, int ny, int nz, SpaceFunction fa,
             SpaceFunction fb, SpaceFunction fc, SpaceFunction fd, SpaceFunction fe, SpaceFunction ff,
             SpaceFunction fg) {
    const Place p{i * h, j * h, k * h};
    stencil = {};
    double sum = 0;
    // Convection is a central difference that adds to one arm what it takes from the other, so sum
    // needs the diffusion alone. With diffusion 1, convection 2 and h = 0.5 the arms are 1.5 and
    // 0.5, and the centre gets -2.
    const auto couple = [&](Arm forward, SpaceFunction diffusion, SpaceFunction convection) {
        const double ahead = halfway(diffusion, p, forward, h), behind = halfway(diffusion, p, -forward, h);
        const double drift = h / 2 * at(convection, p);
        stencil[forward] = ahead + drift;
        stencil[-forward] = behind - drift;
        sum += ahead + behind;
    };
    if (nx > 1) couple(star::east, fa, fd);
    if (ny > 1) couple(star::north, fb, fe);
    if (nz > 1) couple(star::back, fc, ff);
    stencil[star::centre] = h * h * at(fg, p) - sum;
}

void getdgps3(int n, cints ia, cints ja, ints idiag) {
    for (int i = 1; i <= n; ++i) {
        idiag(i) = position(i, i, ia, ja);
        if (idiag(i) == 0) fail("getdgps3", " diagonal entries assumed", 1032);
    }
}

void ellbc3(int nx, int ny, int nz, cints ia, cints ja, reals a, cints idiag, double h, facerec& removed,
            SpaceFunction fa, SpaceFunction fb, SpaceFunction fc, SpaceFunction fd, SpaceFunction fe,
            SpaceFunction ff, SpaceFunction, FaceCoefficient bcoef, FaceFunction bval) {
    const BoxGrid box(nx, ny, nz);
    const SpaceFunction diffusion[] = {fa, fb, fc}, convection[] = {fd, fe, ff};
    Star<double> coefficient;
    for (const Arm face : star::faces) coefficient[face] = bcoef(face_names[face]);
    removed = dirichlet_faces(box, coefficient);

    for_each_face_point(box, removed, [&](Arm face, GridPoint point) {
        const int i = box.node(point);
        // h comes from nx, so (nx - 1) * h may miss 1 by rounding, as 49 * (1.0 / 49) does; bval
        // gets exactly 1 on the east face.
        const Place p{face == star::east ? 1 : (point[0] - 1) * h, (point[1] - 1) * h, (point[2] - 1) * h};
        const double value = bval(face_names[face], p[0], p[1], p[2]);
        if (removed[face]) {
            std::ranges::fill(a.part(ia(i), ia(i + 1) - ia(i)), 0);
            a(idiag(i)) = value;
            return;
        }
        const SpaceFunction f = diffusion[face.axis], g = convection[face.axis];
        // The condition replaces the point outside by the one inside, less 2 h value / coefficient
        // times the point itself. In one dimension with diffusion 1, no convection, h = 0.5,
        // coefficient 1 and value 2 on the east face, weight is 1, the diagonal goes from -2 to -2
        // - 1 + (1 - 2) = -4, and the inner neighbour gets 2.
        const double inside = halfway(f, p, -face, h), outside = halfway(f, p, face, h);
        const double weight = (at(g, p) * h + face.step * 2 * at(f, p)) * h / coefficient[face];
        a(idiag(i)) = a(idiag(i)) - inside + (outside - face.step * value * weight);
        a(position(i, i - box.offset(face), ia, ja)) = 2 * inside;
    });
}

void ellcmp3(int nx, int ny, int nz, int& n, ints ia, ints ja, reals a, ints idiag, const facerec& removed) {
    n = remove_faces({nx, ny, nz}, removed, ia, ja, a, idiag);
}

}  // namespace torvenix
