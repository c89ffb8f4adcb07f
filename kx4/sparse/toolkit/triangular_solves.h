// L x = y and U x = y; x may be y. The names tell the triangle (l, u), the diagonal (u: unit and not stored, d:
// stored inverted) and the storage (r: rows, c: columns). With a diagonal it is that of modified sparse rows or
// columns: the diagonal in a(1..n), pointers to the rest in ja(1..n+1). For the conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

void trlur(int n, reals x, creals y, creals al, cints jal, cints ial);
void trluc(int n, reals x, creals y, creals al, cints jal, cints ial);
void trldr(int n, reals x, creals y, creals alu, cints jlu);
void trldc(int n, reals x, creals y, creals al, cints jal);
/// trldr by levels: the rows lev(lptr(l)).. of level l depend on earlier levels only.
void trldv(int n, reals x, creals y, creals al, cints jal, int nlev, cints lev, cints lptr);

void truur(int n, reals x, creals y, creals au, cints jau, cints iau);
void truuc(int n, reals x, creals y, creals au, cints jau, cints iau);
void trudr(int n, reals x, creals y, creals au, cints jau);
void trudc(int n, reals x, creals y, creals au, cints jau);

}  // namespace torvenix
