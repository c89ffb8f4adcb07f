// Vector kernels. A count below 1 is an empty vector: nothing is written, sums and norms are 0. They work element
// by element in increasing order, and trust that the arrays are long enough. Some go by two names.
//
// A strided vector has its element i at 1 + (i - 1) * inc, with a negative stride at 1 + (n - i) * -inc: it then
// runs from its far end.
#pragma once

#include <string_view>

#include "kx4/common/text.h"
#include "kx4/platform/array.h"

namespace torvenix {

// Fills and sequences

void ifills(int n, int v, ints x, int incx);  ///< strided x := v
void dfills(int n, double v, reals x, int incx);
inline constexpr auto ifillsv = ifills;
inline constexpr auto dfills2 = dfills;
void ifill1(int n, int v, ints a);  ///< a := v
void dfill1(int n, double v, reals x);
inline constexpr auto ifill2 = ifill1;
void iseqs(int n, int k, ints a);  ///< k + 1, k + 2, ..., k + n
inline constexpr auto iseqs2 = iseqs;
void iident(int n, ints a);            ///< 1, 2, ..., n
void dseqs(int n, double v, reals x);  ///< v + 1, v + 2, ..., v + n
inline void blank100(Text& text) { text = Text(); }

// Copies

void icopys(int n, cints x, int incx, ints y, int incy);  ///< strided y := x
inline constexpr auto icopys2 = icopys;
void icopy1(int n, cints x, ints y);  ///< y := x
inline constexpr auto icpyu7 = icopy1;
void dcopy1(int n, creals x, reals y);

// Scalings and updates

void dscal1(int n, double alpha, creals x, reals y);  ///< y := alpha x
void dnegs(int n, reals x, int incx);                 ///< strided x := -x
void iaddc(int n, int k, ints a);                     ///< a := a + k
void iaddcs(int n, int k, ints a, int inca);
void daxpz(int n, double alpha, creals x, creals y, reals z);  ///< z := alpha x + y
/// Strided z := alpha x + y; with alpha = 0 it is y, whatever x holds.
void daxpys(int n, double alpha, creals x, int incx, creals y, int incy, reals z, int incz);
inline constexpr auto daxpys2 = daxpys;
void dvadd(int n, creals x, creals y, reals z);                       ///< z := x + y
void dvmul(int n, creals x, creals y, reals z);                       ///< z := x y, element by element
void dvmuls(int n, creals x, int incx, creals y, reals z, int incz);  ///< the same; y is not strided
void dvdiv(int n, creals x, creals y, reals z);                       ///< z := y / x

// Reductions and norms; these pass NaN on

double ddot1(int n, creals x, creals y);
double dsums(int n, creals x, int incx);  ///< 0 for a stride below 1
double isums(int n, cints x, int incx);
int isumi(int n, cints x, int incx);
int imaxv(int n, cints a);                  ///< largest element, never below 0
double dmaxa(int n, creals x);              ///< largest |x(i)|
double dmaxdf(int n, creals x, creals y);   ///< largest |x(i) - y(i)|
double dmaxab(int n, creals x);             ///< Euclidean norm, safe from overflow and underflow
double dmaxdf2(int n, creals x, creals y);  ///< Euclidean norm of x - y
inline constexpr auto dmaxab2 = dmaxab;

// Gathers, scatters, permutations

void dgath(int n, cints idx, creals x, reals y);          ///< y(i) := x(idx(i))
void dscat(int n, cints idx, creals x, reals y);          ///< y(idx(i)) := x(i)
void dperm1(int n, cints idx, reals x);                   ///< dgath in place
void dscatr(int n, cints idx, reals x);                   ///< dscat in place; idx is a permutation
void isetc(int v, int n, cints idx, ints w);              ///< w(idx(i)) := v
void iscatc(int v, int n, cints idx, cints map, ints w);  ///< w(map(idx(i))) := v
void icompos(int n, ints a, cints b);                     ///< a(i) := b(a(i))
inline void permvi(int n, ints v, cints map) { icompos(n, v, map); }
void invprm(int n, cints p, ints q);  ///< q := the inverse of the permutation p
int ifindv(cints a, int n, int v);    ///< first position of v, 0 when there is none

// Scalings

void drsqrt(int n, reals x);                         ///< x := 1 / sqrt(x)
void dscexp(int n, reals x, creals ls);              ///< x := exp(ls) x
void dscexp2(int n, reals x, creals lr, creals lc);  ///< x := exp((lr + lc) / 2) x

// Sparse vectors: values with their distinct indices, found through a marker over all indices

/// The dot product. The marker may hold anything; it is zero at the indices of both vectors afterwards.
double spdotm(creals xv, cints xi, int nx, creals yv, cints yi, int ny, ints mark);
/// x := alpha x + beta y; entries that x lacks are appended, so it needs room for nx + ny. The marker may hold
/// anything; it keeps the positions of the old entries of x.
void spaxpby(double alpha, reals xv, ints xi, int& nx, double beta, creals yv, cints yi, int ny, ints mark);

/// Keeps the pairs whose x(i) stands in the relation `op` ("le", "lt", "ge", "gt", or capitals) to t, in their
/// order. Another op keeps all.
void dfiltop(std::string_view op, reals x, ints ix, int& n, double t);

// Plane rotations

/// A pair (a, b) becomes (a cs + b sn, a sn - b cs), which is a reflection, or (b, a), or stays.
enum rotjob : int { rotate_pair = 0, exchange_pair = 1, keep_pair = 2 };
/// Finds the transformation that takes (a, b) to (r, 0), and does it.
void grotgen(double& a, double& b, double& cs, double& sn, int& job);
/// Applies it to another pair.
void grotap(double& a, double& b, double cs, double sn, int job);

}  // namespace torvenix
