// Parts of a matrix gathered or replaced: dense submatrices, values on a larger pattern, diagonal blocks.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// g := A(J, J) row by row for J = jset(1..m). Error 1101 when its length lg is below m m. pos has n elements, all
/// zero before and after.
void symex1(cints ia, cints ja, creals a, reals g, int lg, cints jset, int m, ints pos);
/// b := the values of A on the pattern (ib, jb), 0 where A has no entry. Rows are sorted in both.
void patfill(int n, cints ia, cints ja, creals a, cints ib, cints jb, reals b);
/// Adds one entry for every pair i < j of the m-by-m tables (stored by columns) whose t1 and t2 are not 0: value v,
/// in row min(t1, t2) and column max(t1, t2). Rows return sorted; of equal columns one entry stays.
void maddco(int n, int m, ints ia, Array<int>& ja, Array<double>& a, cints t1, cints t2, creals v);
/// ja := the lists jb(s(i)..) with the lengths of the pointers ib, which become ia. The last row has one entry.
void etreorg(int n, ints ia, ints ja, cints s, cints jb, cints ib);

/// Dense diagonal blocks of sizes bsz, row by row; places without an entry are not written. nout entries lie
/// outside.
void dblkext(int n, int nb, cints bsz, int& nout, cints ia, cints ja, creals a, reals blk);
/// The entries right of the diagonal blocks.
void blkupr(int nb, cints bsz, cints ia, cints ja, creals a, ints ic, ints jc, reals c);

}  // namespace torvenix
