// Two seven-point operators with built-in coefficients. Rows are in the order star::by_axes, and iau points to
// their diagonal entries. With ny = 1 an operator has only the direction x, with nz = 1 only x and y.
#pragma once

#include <string_view>

#include "kx4/testgen/box_grid.h"

namespace torvenix {

/// -(u_xx + u_yy + u_zz) + 10 u_x = 0 on the grid of genell3. al holds a coefficient for each of the faces "x1",
/// "x2", "y1", "y2", "z1", "z2", where al times the outward derivative + u = bcgamma; the points of a face
/// with al = 0 are eliminated, and n are left. Below mode 0 only the pattern is stored, above 0 the right-hand side
/// too; the arrays that are written have room for the whole grid. Nothing is written for nx <= 1.
void gen7pt(int nx, int ny, int nz, creals al, int mode, int& n, reals a, ints ja, ints ia, ints iau, reals rhs);

// Its steps.

/// The stencil and the right-hand side at (i h, j h, k h), in every mode.
void sten7pt(int nx, int ny, int nz, int mode, int i, int j, int k, Stencil& stencil, double h, double& rhs);
/// Rewrites the rows and right-hand sides of the boundary.
void bc7pt(int nx, int ny, int nz, reals a, cints ja, cints ia, cints iau, reals rhs, creals al, double h);
/// Moves the values of the Dirichlet faces to the right-hand side and removes their points, in place.
void elim7pt(int nx, int ny, int nz, creals al, int& n, reals a, ints ja, ints ia, ints iau, reals rhs);
/// The boundary value: 5 on "x2", 2 on "y1", 7 on "y2", otherwise 0.
double bcgamma(std::string_view face, double x, double y, double z);
void clrrow(int row, reals a, cints ja, cints ia);  ///< the values of a row := 0
int rowpos(int i, int j, cints ja, cints ia);       ///< position of entry (i, j); -1 when there is none

/// The Laplacian of nfree unknowns at each of the n inner points of a box. The block of entry k is column k of a
/// table with na >= nfree^2 rows.
void gen7blk(int nx, int ny, int nz, int nfree, int na, int& n, reals a, ints ja, ints ia, ints iau);
/// Its blocks at a point: row 1 + arm.number() of a table with 7 rows. More than 15 unknowns end the process.
void sten7blk(int nx, int ny, int nz, int i, int j, int k, int nfree, reals stencil, double h);

}  // namespace torvenix
