// Orderings of a matrix whose rows and columns form consecutive blocks, from the graph of these blocks.
#pragma once

#include "kx4/ordering/parameters.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Orders the nb blocks of the sizes `matrix.mblksz` as `order.osym` says: perm(new) = old. Codes 1 to 99 are those
/// of `ords1`, to which all edges weigh the same. 100 to 103 list `order.odomains` domains of level sets, then
/// their separator. A higher code takes perm as it comes, and one below 1 does nothing at all.
///
/// Storage 111 becomes 11. With `apply` 1 perm becomes the order of the n rows, and the matrix P A P^T with sorted
/// rows; the block sizes stay in their old order.
void ordsb2(int n, int nb, ints ia, Array<int>& ja, Array<double>& a, int& format, ordpar& order,
            const matrec& matrix, ints perm, int apply);

/// The block graph: row b lists, in ascending order, the blocks in which the rows of block b have entries.
/// `qgcount` tells its size.
int qgcount(int n, int nb, cints ia, cints ja, cints sizes);
void qgbuild(int n, int nb, cints ia, cints ja, cints sizes, ints ib, ints jb);

}  // namespace torvenix
