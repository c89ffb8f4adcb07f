// (fa u_x)_x + (fb u_y)_y + (fc u_z)_z + fd u_x + fe u_y + ff u_z + fg u by seven-point differences, times h^2. The
// grid includes its boundary and h = 1 / (nx - 1) in every direction; diffusion is taken halfway between two
// points.
#pragma once

#include <string_view>

#include "kx4/testgen/boundaries.h"
#include "kx4/testgen/coefficients.h"

namespace torvenix {

/// Faces are called "west", "east" (x), "south", "north" (y), "front" and "back" (z).
using FaceCoefficient = double (*)(std::string_view face);
using FaceFunction = double (*)(std::string_view face, double x, double y, double z);

/// The matrix of the n points that are not on a Dirichlet face, one with bcoef = 0. On the others the condition is
/// bcoef times the outward derivative + bval u = 0. The arrays have room for the whole grid; rows are in the
/// order star::by_axes. Nothing is written for nx <= 1.
void genell3(int nx, int ny, int nz, int& n, ints ia, ints ja, reals a, SpaceFunction fa, SpaceFunction fb,
             SpaceFunction fc, SpaceFunction fd, SpaceFunction fe, SpaceFunction ff, SpaceFunction fg,
             FaceCoefficient bcoef, FaceFunction bval);

// Its steps.

/// The stencil at (i h, j h, k h); a direction with one point adds nothing.
void elsten3(int i, int j, int k, double h, Stencil& stencil, int spare, int nx, int ny, int nz, SpaceFunction fa,
             SpaceFunction fb, SpaceFunction fc, SpaceFunction fd, SpaceFunction fe, SpaceFunction ff,
             SpaceFunction fg);
/// Positions of the diagonal in rows of any order; error 1032 for a row without one.
void getdgps3(int n, cints ia, cints ja, ints idiag);
/// Rewrites the rows of the boundary: a Dirichlet row holds bval alone, another one loses its point outside.
void ellbc3(int nx, int ny, int nz, cints ia, cints ja, reals a, cints idiag, double h, facerec& removed,
            SpaceFunction fa, SpaceFunction fb, SpaceFunction fc, SpaceFunction fd, SpaceFunction fe,
            SpaceFunction ff, SpaceFunction fg, FaceCoefficient bcoef, FaceFunction bval);
/// Removes the points of these faces, in place; n are left.
void ellcmp3(int nx, int ny, int nz, int& n, ints ia, ints ja, reals a, ints idiag, const facerec& removed);

}  // namespace torvenix
