// The values of a matrix from one product for each group of rows: with y = A^T x, where x is 1 at the rows of a
// group, the entry (i, j) of every row of that group becomes y(j). That is a(i, j) when the groups are orthogonal
// ones of the columns of A^T (column_groups.h). group(i) lies in 1..ngroup.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// B on the pattern of A, which is copied and carries no marks.
void mf1_s(int n, cints ia, cints ja, creals a, ints ib, ints jb, reals b, int ngroup, cints group);
/// The values of B on a given pattern without marks.
void mf1p_s(int n, cints ia, cints ja, creals a, cints ib, cints jb, reals b, int ngroup, cints group);
/// The same on a pattern with marks (marks.h). Marked entries are not written; the first one of each group, in
/// column j, adds its y(j) to the diagonal entry of row j. A row without an unmarked diagonal entry is error 1032.
/// Marks of A are ignored, so that it may be its own pattern.
void mfconstr3(int n, cints ia, cints ja, creals a, cints ib, cints jb, reals b, int ngroup, cints group);

}  // namespace torvenix
