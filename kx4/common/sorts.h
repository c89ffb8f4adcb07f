// Sorts in place, a partial split and the union of ascending lists. Companion arrays move with their keys.
//
// The sorts are not stable, yet the order in which they leave equal keys is part of many results: it decides what
// is dropped or numbered first. So all but isrtic make the same Shell passes; only from 524,286 items on do
// isrtlg2, isrtabl and the dsrtlg family begin with wider gaps than the others.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

void ishsrt(int n, ints a);  ///< ascending
inline constexpr auto ishsrt2 = ishsrt;
inline constexpr auto ishsrt3 = ishsrt;
void isrtlg2(int n, ints key, ints comp);  ///< key ascending
void isrtic(ints key, ints comp, int n);   ///< the same with narrower gaps: equal keys may end up elsewhere
void isrtlg3(int n, ints key, ints icomp, reals rcomp);
void isrtrc(int n, ints key, reals x);
void isrtdsc(int n, ints key, ints comp);  ///< key descending
inline constexpr auto isrtdsc2 = isrtdsc;
void dsrtabs(int n, reals x, ints ix);  ///< |x| ascending
void isrtabl(int n, reals x, ints i1, ints i2);
void dsrtlga(int n, reals x, ints ix);  ///< |x| descending
void dsrtlgd(int n, reals x, ints i1, ints i2);
void dsrtlgr(int n, reals x, reals y, ints iy);

int ilog2up(int n);  ///< ceil(log2 n), 0 below 2

/// Brings the ncut largest values, with their signs, to the front; x(ncut) is the smallest of them. Nothing happens
/// unless 1 <= ncut <= n. Of equal values any may be among them.
void dqsplt(int n, reals x, ints ix, int ncut);
/// The same by magnitude.
void absplit(reals a, ints ind, int n, int ncut);

/// The union of two ascending lists, which drops repeated values and those below 1. When one list is empty the
/// other is copied as it is. `out` has room for na + nb.
void imergu(int na, cints la, int nb, cints lb, int& nout, ints out);

}  // namespace torvenix
