// p1 u_xx + p2 u_yy + p3 u_x + p4 u_y on the unit square with a Dirichlet boundary: five-point differences, times
// h^2.
#pragma once

#include "kx4/testgen/box_grid.h"
#include "kx4/testgen/coefficients.h"

namespace torvenix {

enum difference_scheme : int { central_differences = 0, upwind_differences = 1 };

/// The matrix of the n = nx^2 inner points, h = 1 / (nx + 1); ny is nx. Its 5 n - 4 nx entries ascend in each row.
/// The upwind scheme looks upwind only where p1 and p2 are negative.
void gencd2(int& n, ints ia, ints ja, reals a, int nx, int ny, int scheme, PlaneFunction p1, PlaneFunction p2,
            PlaneFunction p3, PlaneFunction p4);
/// The stencil at (ix h, jy h). An unknown scheme leaves it as it is.
void cdsten2(int ix, int jy, double h, Stencil& stencil, int scheme, PlaneFunction p1, PlaneFunction p2,
             PlaneFunction p3, PlaneFunction p4);

}  // namespace torvenix
