/*
 * Builds a five-point matrix by handing write_stencils a stencil for each inner point. cdsten2
 * evaluates the four coefficient functions there and scales the convection by h, as the whole
 * equation is multiplied by h^2. Arms that leave the box are dropped.
 */
#include "kx4/testgen/convection_diffusion.h"

#include <cmath>

namespace torvenix {

using namespace star;

void gencd2(int& n, ints ia, ints ja, reals a, int nx, int ny, int scheme, PlaneFunction p1, PlaneFunction p2,
            PlaneFunction p3, PlaneFunction p4) {
    const double h = 1.0 / (nx + 1);
    // With one layer in z, front and back never have a neighbour; the empty argument means that no
    // diagonal positions are stored.
    n = write_stencils<ascending>({nx, ny, 1}, ia, ja, a, {}, [&](GridPoint point, int) {
        Stencil stencil;
        cdsten2(point[0], point[1], h, stencil, scheme, p1, p2, p3, p4);
        return stencil;
    });
}

void cdsten2(int ix, int jy, double h, Stencil& stencil, int scheme, PlaneFunction p1, PlaneFunction p2,
             PlaneFunction p3, PlaneFunction p4) {
    const double x = ix * h, y = jy * h;
    const double dx = p1(x, y), dy = p2(x, y), cx = h * p3(x, y), cy = h * p4(x, y);
    // The difference of u_x or u_y takes the share `ahead` from the point in front, the rest from the one behind.
    const auto couple = [&](Arm forward, double diffusion, double convection, double ahead) {
        stencil[forward] = diffusion + ahead * convection;
        stencil[-forward] = diffusion - (1 - ahead) * convection;
    };
    if (scheme == central_differences) {
        couple(east, dx, cx, 0.5);
        couple(north, dy, cy, 0.5);
        stencil[centre] = -(2 * dx + 2 * dy);
    } else if (scheme == upwind_differences) {
        couple(east, dx, cx, cx > 0 ? 0 : 1);
        couple(north, dy, cy, cy > 0 ? 0 : 1);
        // The five values sum to 0: dx = -1 and cx = 0.5 give -1 ahead, -1.5 behind and 2.5 here.
        stencil[centre] = std::abs(cx) + std::abs(cy) - 2 * dx - 2 * dy;
    }
}

}  // namespace torvenix
