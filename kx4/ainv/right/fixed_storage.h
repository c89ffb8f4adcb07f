// Right-looking inverse factors of two matrices, one after the other, in dynamic storage that never grows.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Builds Z by columns from the rows of A, then W from the rows of B, which it replaces. With B = A^T, wzapp
/// applies them: code 221 when `sdiagst` is pivots_in_columns, which divides Z by its pivots; 225 or 226 when it is
/// pivots_on_diagonal, which sorts the columns and puts `pivots` on both diagonals. Any other status leaves unit
/// factors.
///
/// `pivots` receives the n inverse pivots of Z when `sdiagus` is pivots_of_z, otherwise those of W; the diagonal
/// that pivots_on_diagonal gives to Z is then what the caller had put there. The factor whose pivots are not kept
/// counts no diagonal in its sizes. The first `sskip` steps are not run: their columns change in every later step
/// that meets them, except step n.
///
/// From the summary come also the sizes of the pools (`scolcap`, `srowcap`) and the dropping type; from
/// `tolerances` the floor of the pivots (`rdiagtol`) and the drop tolerances of Z and W (`rdrop`, `rdrop2`). Sizes,
/// fill and compactions go to the summary, and its counts of modifications are increased. From level 1 on, every
/// step has a line on the screen; compactions of the columns are announced at any level. Those that the summary
/// counts are the ones of W and of the last update of Z.
///
/// Pools too short for the pattern of A are error 1102. An update that finds no room is error 25 when `sspace` is
/// positive; otherwise it stays half done, and report 201 follows every step from there on. That, or any other
/// error left in `sinfo`, is error 22 when the next factor begins. A column that misses its own row is error 24.
/// With dropping it can break down or overflow on a definite matrix; `ainvnl2` (left/nonsymmetric.h) is the safe
/// choice.
void SMSS7(int n, cints ia, cints ja, creals a, reals pivots, Array<int>& zptr, Array<int>& zind,
           Array<double>& zval, Array<int>& ib, Array<int>& jb, Array<double>& b, precsum& summary,
           const prcreal& tolerances, int level);

}  // namespace torvenix
