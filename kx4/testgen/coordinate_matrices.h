// Three test matrices after Zlatev, as lists of nz entries with room for nn. ierr is 0, or the number of the first
// condition that does not hold; no entry is written then.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// m x n: a diagonal, index - 1 cyclic bands from the distance q on, and two corner triangles, the upper one
/// scaled by alpha, the lower one by 1 / alpha. nz = m index + 110.
/// 1: 22 <= n <= 9000000. 2: n <= m <= 9000000. 3: 11 <= q <= n - 11. 4: 1 <= index <= n - q - 9.
/// 5: nz <= nn <= 9000000. 6: alpha > 0.
void zlrect(int m, int n, int q, int index, double alpha, int nn, int& nz, reals a, ints col, ints row, int& ierr);
/// n x n: a diagonal, three cyclic bands from the distance q on, and a triangle in the upper corner.
/// 1: n >= 14. 2: 1 <= q <= n - 13. 3: nn >= nz = 4 n + 55, which is set then too.
void zlcycd(reals a, ints row, ints col, int n, int& nz, int q, int nn, int& ierr);
/// n x n: 4 on the diagonal, -1 at the distances 1 and q.
/// 1: n >= 3. 2: 2 <= q < n. 3: nn >= nz = 5 n - 2 q - 2, which is set then too.
void zlband5(int n, int q, int& nz, ints row, ints col, reals a, int nn, int& ierr);

}  // namespace torvenix
