// Finite-element matrices on a mesh of counterclockwise triangles (meshes.h), for the equation of elements.h.
//
// Assembled: compressed rows (a, ja, ia), their columns in the order in which the elements bring them, and the load
// f(1..n). Error 1101 when a or ja is too short; n + 6 ne entries are always enough.
// Unassembled: entry (i, k) of element e is element (e, i, k) of the table ae(na, nv, nv), na >= ne, and its load
// is column e of the table fe(nv, ne).
#pragma once

#include "kx4/platform/array.h"
#include "kx4/testgen/elements.h"

namespace torvenix {

// Whole problems. Those that integrate with femelq take b, c and g from the sample problem.

enum femjob : int { without_sources = 0, with_sources = 1 };  ///< femsrcf brings in fs(1..ne)

/// Assembled, with the numbering of fembndp, and cut to its nint inner nodes as by femintp; f keeps all n entries.
void femprba(int n, int ne, int nv, int job, reals x, reals y, ints elem, ints code, creals fs, int& nint, reals a,
             ints ja, ints ia, reals f, int& ierr, Material mat);
/// Assembled, for all nodes.
void femprbb(int n, int ne, int nv, int job, creals x, creals y, cints elem, cints code, creals fs, reals a,
             ints ja, ints ia, reals f, int& ierr, Material mat);
/// femunas after fembndp, whose permutation comes back.
void femprbu(int n, int ne, int nv, int job, reals x, reals y, ints elem, ints code, creals fs, int& nint, reals ae,
             int na, reals fe, ints perm, int& ierr, Material mat);
/// femunas with the numbering as it is.
void femprbv(int n, int ne, int nv, int job, creals x, creals y, cints elem, cints code, creals fs, reals ae,
             int na, reals fe, int& ierr, Material mat);
/// The same with femunaq.
void femprbq(int n, int ne, int nv, int job, creals x, creals y, cints elem, cints code, creals fs, reals ae,
             int na, reals fe, int& ierr, Material mat);

// Their steps.

/// Renumbers the mesh: its nint inner nodes in their order, then the boundary backwards; perm(new) = old. Any nv.
void fembndp(int n, int ne, ints elem, ints code, int nv, int& nint, ints perm, reals x, reals y);
/// The same without coordinates.
void fembndi(int n, int ne, ints elem, ints code, int nv, int& nint, ints perm);

/// Unassembled diffusion, the tensor taken at the centroid; the loads are zero. It stops with ierr 3, and says so
/// on the screen, at the first element that is flat or clockwise.
void femunas(reals ae, int na, reals fe, int n, int ne, cints elem, cints code, int nv, creals x, creals y,
             int& ierr, Material mat);
/// Unassembled, by femelq.
void femunaq(reals ae, int na, reals fe, int n, int ne, cints elem, cints code, int nv, creals x, creals y,
             int& ierr, Material mat, PlaneFunction bfun, PlaneFunction cfun, PlaneFunction gfun);
/// Assembled, by femelq. The pattern comes from the elements alone, whatever the codes say.
void femasme(int n, int ne, int nv, cints elem, cints code, creals x, creals y, reals a, ints ja, ints ia, reals f,
             int& ierr, Material mat, PlaneFunction bfun, PlaneFunction cfun, PlaneFunction gfun);
inline constexpr auto femasmx = femasme;
/// Assembles what femunas or femunaq has stored.
void femasel(creals ae, int na, reals a, ints ja, ints ia, creals fe, reals f, int n, int ne, cints elem,
             cints code, int nv);
enum femload : int { unassembled_load = 0, assembled_load = 1 };
/// A third of area times fs(e) for each corner of element e: it replaces the unassembled load f, or is added to the
/// assembled one.
void femsrcf(int mode, int n, int ne, int nv, creals x, creals y, cints elem, creals fs, reals f);

/// Keeps the rows and columns 1..nint, in place, and prints their number. With none the arrays stay as they are.
void femintp(int n, int nint, reals a, ints ja, ints ia);
/// The same for the pattern alone, without a print.
void femintq(int n, int nint, reals a, ints ja, ints ia);

}  // namespace torvenix
