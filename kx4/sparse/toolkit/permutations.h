// Rows and columns in another order. perm tells where an old index goes: row i becomes row perm(i). prmrows,
// prmrows2 and rowsel take the opposite, the old rows in their new order. job 1 is for matrices with values, any
// other job, unless something else is said, for patterns. For the other conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// P A
void rowprm(int nrow, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, cints perm, int job);
/// A P^T. Rows are not sorted; jao may be ja. Without values only jao is written.
void colprm(int nrow, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, cints perm, int job);
/// P A P^T (job 1, 2) or P A Q^T (3, 4), with values when the job is odd.
void rcperm(int nrow, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, cints perm, cints qperm, int job);
/// P A P^T for modified sparse rows, with values when the job is odd; the diagonal moves in any case.
void msrprm(int nrow, creals a, cints ja, reals ao, ints jao, cints perm, int job);

/// Rows perm(i1..i2), whose entries go to position ipos and behind.
void prmrows(int i1, int i2, creals a, cints ja, cints ia, reals b, ints jb, ints ib, cints perm, int ipos,
             int job);
/// Rows rperm(i1..i2) as rows istart and following; column j becomes cperm(j).
void prmrows2(int i1, int i2, creals a, cints ja, cints ia, reals b, ints jb, ints ib, cints cperm, cints rperm,
              int istart, int ipos, int job);
inline void rowsel(int i1, int i2, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, cints iperm,
                   int job) {
    prmrows(i1, i2, a, ja, ia, ao, jao, iao, iperm, 1, job);
}

/// x(perm(j)) := x(j), in place.
void vprmd(int n, reals x, cints perm);
void vprmi(int n, ints ix, cints perm);

}  // namespace torvenix
