// A block tridiagonal matrix whose blocks grow, in compressed rows that ascend. Block row k has (k + 1) / 2 rows.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The block rows 1..nb - 2, the first at least; nothing for nb < 2. When blocks are added, from nb = 4 on, ierr
/// becomes 0, or the row at which the room of nzmax entries ran out.
void blkgen(int nb, int& nrow, int& ncol, reals a, ints ja, ints ia, int nzmax, int& ierr);

/// Diagonal block k: rows (-1, 6, -1), with 3 in its corner for odd k and 5 for even k.
void blkdia(int k, int& nrow, int& ncol, reals a, ints ja, ints ia);
/// The blocks left and right of it: -1 on the diagonal, and below it for odd k, above it for even k.
void blklow(int k, int& nrow, int& ncol, reals a, ints ja, ints ia);
void blkupp(int k, int& nrow, int& ncol, reals a, ints ja, ints ia);

}  // namespace torvenix
