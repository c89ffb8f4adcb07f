// Nine meshes to begin with, and the reader of others. The arrays are those of meshes.h; error 1101 when a mesh
// does not fit them. The elements of the nine are counterclockwise.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Mesh 1 to 9; for 0 the one on the channel, and mesh 1 for any other number.
///
/// The channel holds a record "n ne", then n records "j x y code" and ne records "j node node node", in any order
/// of j; ne becomes the largest element number when that is larger. Error 1001 for a node outside 1..n or an
/// element outside the table.
void femmesh(int mesh, int channel, int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);

// Coarse meshes, all of whose nodes lie on the boundary; some corners have the code 2.
void femmsh1(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< the unit square
void femmsh2(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< a trapezium
void femmsh3(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< the letter C
void femmsh4(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< a rounded C
void femmsh5(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< a spanner

void femmsh6(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< an ellipse in three rings

// Rectangles with a hole, of 61, 330 and 286 nodes. The rim of the last two has the code 3; that of the first has 1
// like the sides, so that the triangles between the two go with the hole.
void femmsh7(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< an ellipse
void femmsh8(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< a drop; prints its counts
void femmsh9(int& n, int& ne, int nv, reals x, reals y, ints code, ints elem);  ///< a circle in a channel

}  // namespace torvenix
