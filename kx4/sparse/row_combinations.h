// Sums of sparse rows in packed form: values w(1..nw) with distinct columns jw(1..nw), in order of first
// appearance.
//
// pos finds a column's place. rowcmb1 and rowcmb2 need it all zero and return it so; the others clear what they
// need and leave pos(jw(k)) = k, where the caller may look columns up.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// w := the sum of coef(k) times row list(k), k = 1..nlist.
void rowcmb1(cints ia, cints ja, creals a, int nlist, cints list, creals coef, int& nw, ints jw, reals w, ints pos);
/// The same for the leading block: stops at the first listed row above `bound`, and in a row at the first such
/// column.
void rowcmb2(cints ia, cints ja, creals a, int nlist, cints list, creals coef, int& nw, ints jw, reals w, ints pos,
             int bound);
void rowcmb3(cints ia, cints ja, creals a, creals coef, cints list, int nlist, reals w, ints jw, int& nw, ints pos);
/// Rows up to `bound` are those of the first matrix, the others those of the second.
void rowcmb4(int bound, cints ia1, cints ja1, creals a1, cints ia2, cints ja2, creals a2, creals coef, cints list,
             int nlist, reals w, ints jw, int& nw, ints pos);
/// Rows in dynamic storage.
void rowcmb5(cints start, cints len, cints ind, creals val, creals coef, cints list, int nlist, reals w, ints jw,
             int& nw, ints pos);
/// w := A x in the leading block of order `bound`, for a symmetric A of which one triangle is stored and an x with
/// the entries xv(k) in rows list(k). Entries in rows that are not listed take no part.
void cssrcmb(int bound, cints ia, cints ja, creals a, creals xv, cints list, int nlist, reals w, ints jw, int& nw,
             ints pos);

/// w := A v for a packed v, in row order, without rows whose sum is 0. pos has an element for each column and
/// returns all zero.
void csrspv(int n, cints ia, cints ja, creals a, creals v, cints jv, int nv, reals w, ints jw, int& nw, ints pos);
/// r := the packed vector p, each entry multiplied by x at its index.
void spgmul(creals x, creals p, cints jp, int np, reals r, ints jr, int& nr);

}  // namespace torvenix
