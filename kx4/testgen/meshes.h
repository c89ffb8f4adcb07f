// Meshes of triangles, and the tools that make and refine them.
//
// A mesh has n nodes at (x, y), each with a code, which is above 0 on the boundary. The table elem has a column of
// nv nodes for each of its ne elements; nv is 3 unless a routine says otherwise.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

enum nodecode : int { inner_node = 0, boundary_node = 1 };

/// Triangulates n points by Delaunay insertion, in quadratic time. Triangle j is row j of the table tri, whose
/// columns are ld long; it grows when the ntri triangles do not fit. All are clockwise, without overlap or hole,
/// for points on a common circle too. A flat triangle at the rim is left out when its circle reaches a corner of
/// the auxiliary box, which is nine times as wide and as high as the points: the outline need not be convex.
void femdlny(creals x, creals y, int n, Array<int>& tri, int& ld, int& ntri);
/// Makes every element counterclockwise.
void femornt(int n, creals x, creals y, int ne, ints elem, int nv);
/// Removes the elements whose nodes all have the code kc; the last element takes the place of each. Any nv.
void femdrpe(int& ne, ints elem, int nv, cints code, int kc);
/// Removes the nodes without an element; the others keep their order. Any nv.
void femdrpn(int& n, reals x, reals y, int ne, ints elem, int nv, ints code);
/// When (qx, qy) is within h of a side of the rectangle, node n moves onto that side, level with node n - 1.
void femsnap(int n, double qx, double qy, reals x, reals y, double xmin, double xmax, double ymin, double ymax,
             double h, ints code);

/// Splits every element into four: the middle one keeps its number, the corners and the new nodes are appended.
/// Column j of `parents` (2 rows) := the ends of the edge whose midpoint node j is, zeros for an old node. Column j
/// of adj (ndeg rows) := 1 + the number of midpoints around old node j, then these.
/// ierr is 1 when nmax nodes or a column of adj are not enough, 2 when nemax elements are not; the mesh is then
/// lost.
void femrefn(int& n, int& ne, ints elem, int nv, int ndeg, reals x, reals y, ints adj, ints parents, ints code,
             int nmax, int nemax, int& ierr);
/// The nodes and elements after one refinement. nb, the boundary nodes, is counted when it is 0, and doubled.
void femrsiz(int n, int ne, cints code, int& nb, int& nnew, int& nenew);

}  // namespace torvenix
