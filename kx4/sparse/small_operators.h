// Products and conversions for rows of fixed stride or with start and length, level scheduling, and measures of an
// approximate inverse.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/block_triangular.h"

namespace torvenix {

inline constexpr auto ixwork3 = blktri;

// Rows of fixed stride: row i occupies the first len(i) places after (i - 1) stride.

/// Packs the rows in place; their lengths lenptr(1..n) become n + 1 row pointers.
void fstcsr(int n, int stride, ints lenptr, ints ja, reals a);
void fstmv(int stride, int n, creals x, reals y, creals a, cints ja, cints len);   ///< y := A x
void fstmtv(int stride, int n, creals x, reals y, creals a, cints ja, cints len);  ///< y := A^T x
/// Frobenius norm of I - A M over the entries that A M stores; M by columns of fixed stride, A by columns.
double frbres(int n, int stride, creals mval, cints mind, cints mlen, creals av, cints aind, cints aptr);

/// x := (I + L) (D^-1 + U) b for rows with L before and U behind the diagonal at diag(i).
void lduapp(int n, cints ia, cints diag, cints ja, creals a, creals b, reals x);
void dvmulz(int n, int m, creals x, creals y, reals z);  ///< z := x y for the first m elements, 0 for the rest

// Rows with start and length.

/// The first two are for rows that begin with their entry of the diagonal D, before a strict upper triangle U. A
/// mode that a routine does not take does nothing.
enum dsmode : int {
    scaled_product = 33,            ///< `dsmtv`: y := (I + U^T) D^-1 x
    inverse_diagonal_product = 35,  ///< `dsmv`: y := (D^-1 + U) x
    plain_product = 39,
};
/// Beyond the rows, y(n+1..m) := 0.
void dsmv(int n, int m, cints ist, cints len, cints ind, creals val, creals x, reals y, int mode);
void dsmtv(int n, cints ist, cints len, cints ind, creals val, creals x, reals y, int mode);

/// Levels of a one-triangle pattern with the diagonal first in each row: perm lists the rows by level, level l from
/// levptr(l) on, lev(i) is the level of row i.
void lvlcss(int n, cints ia, cints ja, int& nlev, ints perm, ints levptr, ints lev);
/// Transposes; with sym = 1 one stored triangle becomes the full matrix. Codes above 20 are copied. sym returns 0.
void trnexp(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, int& sym, int code);
void diagwt(int n, cints ia, cints ja, reals w);  ///< 10 for diagonal entries, 1 for the others

/// The alpha that brings alpha A closest to I: trace(A) / ||A||^2. A zero matrix ends the run.
double alpha_ident(int n, cints ia, cints ja, creals a);
/// The same for A A^T, with m columns; 0 for a zero matrix.
double alpha_aat(int n, int m, cints ia, cints ja, creals a);

/// Dot product of two packed vectors with distinct indices. mark is all zero before and after.
double spdotx(int nx, cints xi, creals xv, int ny, cints yi, creals yv, ints mark);

/// The upper bidiagonal matrix with 1 on the diagonal and 0.1 beside it.
void bidpat(int n, ints ia, ints ja, reals a);

}  // namespace torvenix
