// Preconditioners from the dense, symmetric diagonal blocks D of a matrix: block Jacobi and block symmetric
// Gauss-Seidel. The nb blocks of the orders `sizes` cover the rows 1..n, and stand one after another, by columns.
#pragma once

#include "kx4/common/vectors.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Factors every block in place, by its upper triangle, as a symmetric indefinite matrix; `pivots` (n) takes the
/// interchanges, each block in its own numbering. A singular block is not reported: its solves are not finite.
void blkfac(int n, int nb, cints sizes, ints pivots, reals blocks);

/// x := D^-1 b with what `blkfac` has left.
void blkjsl(int n, int nb, creals factored, cints sizes, cints pivots, creals b, reals x);

/// x := (D + U)^-1 D (D + U^T)^-1 b. U, in compressed rows, has the entries right of the blocks; `blocks` holds D
/// before its factorization, both triangles. Without blocks x = b.
void blksgs(int n, int nb, creals blocks, cints iu, cints ju, creals u, creals factored, cints sizes, cints pivots,
            creals b, reals x);

// Two cuts of a factor in compressed rows, in place, at a first block of m rows. Every row holds its diagonal.

/// The first m rows keep their diagonal and the columns beyond m. The others become unit rows, with r(i) := 1 and
/// s(i) := |s(i)|.
void spl11u(int n, int m, ints ia, ints ja, reals a, reals r, ints s);
/// Every row keeps its diagonal and the columns from m on, m included; s := |s|, and r(1..m) := 1.
void spl1c(int n, int m, ints ia, ints ja, reals a, reals r, ints s);

inline constexpr auto dcpyu7 = dcopy1;  ///< y := x

}  // namespace torvenix
