// Matrices into dynamic storage and out of it.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/dynamic_pool.h"

namespace torvenix {

/// Loads a matrix with symmetric pattern, `gap` free places about each list, into pools of the sizes that `factor`
/// names, or larger ones. Old contents are lost.
void cs2ds2(int n, cints ia, cints ja, creals a, dsfactor& factor, int gap);
/// The same for one stored triangle: list i of both structures holds the stored row i.
void cs2ds2s(int n, cints ia, cints ja, creals a, dsfactor& factor, int gap);
/// The unit matrix on the upper triangle of a pattern, packed without gaps: by columns (n + 1 starts, the diagonal
/// first in each) and, indices only, by rows. Every row of the pattern holds its diagonal.
void csr2dsc3(int n, cints ia, cints ja, ints cstart, Array<int>& cind, Array<double>& cval, int& csize,
              ints rstart, Array<int>& rind, int& rsize);

/// dspool::compact for a structure of which k lists are finished and will not grow.
void dspcmp(int n, dspool& columns, int k, int& spare);
/// The same for lists of indices only.
void dspcmpi(int n, dspool& rows, int& spare);

/// Copies list i to row i, in stored order, and frees the places it read.
void ds2csr1(int n, cints start, cints len, ints ind, creals val, ints ia, ints ja, reals a);
/// The same without touching the pool.
void ds2csr2(int n, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a);
inline constexpr auto ds2csr4 = ds2csr2;
/// ds2csr2; when flag is 0 the rows are then sorted, and the entry of row i in column col(i) becomes pvt(i).
void ds2csr3(int n, cints start, creals pvt, cints ind, cints len, creals val, ints ia, ints ja, reals a, int flag,
             cints col);
/// ds2csr2; when flag is 0 the rows are then sorted, and the last entry of row i becomes pvt(i). No list is empty.
void ainvfc(int n, cints start, creals pvt, cints ind, cints len, creals val, ints ia, ints ja, reals a, int flag);
/// Lists k + 1 .. n without their indices up to k, as a matrix of order n - k.
void dsschur(int n, int k, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a);

/// Applies stored elementary row operations to x, the last one first: x(it) += s x(is).
void elmrev(int n, cints it, cints is, creals s, reals x);

}  // namespace torvenix
