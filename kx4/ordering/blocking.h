// Partitions of a matrix into diagonal blocks, by the blocking type.
#pragma once

#include "kx4/ordering/parameters.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Finds the blocks that `order.blktyp` selects: rows with equal or similar columns; blocks grown by thresholds;
/// or pairs and single rows, from the cycles of the transversal of largest product or from a matching. A type
/// without a method gives blocks of one row, and so does type 3, whatever its `blksiz`; type 0 does nothing at all.
///
/// `matrix` receives the number of blocks, their sizes, the order (new to old) that makes them contiguous and its
/// inverse; the run report receives their weight. With `apply` 1 the matrix becomes P A P^T with sorted rows, in
/// the storage in which it came (11 or 111). The types that work on one triangle (13, 16, 18, 21) need every
/// diagonal entry, and so does `apply` 1 in storage 111.
void getbl(int n, ints ia, ints ja, reals a, int format, const ordpar& order, matrec& matrix, int apply);

/// The sum of |a_ij| inside the nb diagonal blocks. Any storage but 11 ends the process.
double blkwgt(int n, int nb, cints ia, cints ja, creals a, int format, cints bsize);

/// Appends to every row i its diagonal value, 0 when it has none, in column n + i. ja and a have room for that.
void extdiag(int n, ints ia, ints ja, reals a);

}  // namespace torvenix
