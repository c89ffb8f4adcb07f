// Jagged-diagonal forms of a matrix: the rows sorted by decreasing length, the j-th entries of all rows one after
// another as jagged diagonal j. Rows of equal length keep their order; perm(k) is the row at sorted position k.
//
//   15  jagged              diagonal j at positions jdptr(j) .. jdptr(j+1)-1, the njd diagonals of all rows
//   16  modified jagged     the same with the diagonal entry of each row first; in the index slots of jagged
//                           diagonal 1 stand the row lengths, since its column is perm(k)
//   17  partitioned jagged  row blocks rb(b) .. rb(b+1)-1 of the sorted rows, each a form 16 of its own, whose
//                           pointers are ijp(bp(b)) .. ijp(bp(b+1))
//
// A solve turns its matrix and its approximate inverses into these; jagged.h has the special forms of factors.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Form 15 of a matrix in compressed rows: njd + 1 pointers, nnz indices and values, n rows in perm.
void jadbld(int n, cints ia, cints ja, creals a, int& njd, ints jdptr, ints jao, reals ao, ints perm);
/// Form 16; every row must hold its diagonal entry, once.
void mjabld(int n, cints ia, cints ja, creals a, int& njd, ints jdptr, ints jao, reals ao, ints perm);

/// Form 17 from form 16: at most `nb` row blocks of about equal size, of `fewest` to `most` rows; nb becomes their
/// number. Fatal when the block-wise pointers do not fit into `capacity`.
void mja2pmj(int n, int njd, cints jdptr, cints jao, creals ao, int& nb, ints bp, ints rb, ints ijp, ints ja,
             reals a, int capacity, int fewest, int most);

/// y := A x in the row order of A, for the forms 15, 16 and 17; form 15 gives the same bits as compressed rows. The
/// sums go straight to their rows, so no vector in sorted order and no scatter are needed.
void jagged_product(int n, int njd, cints jdptr, cints ind, creals val, cints perm, creals x, reals y);
void modified_jagged_product(int n, int njd, cints jdptr, cints ind, creals val, cints perm, creals x, reals y);
void partitioned_jagged_product(int nb, cints bp, cints rb, cints ijp, cints ind, creals val, cints perm, creals x,
                                reals y);

}  // namespace torvenix
