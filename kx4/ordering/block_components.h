// Refines a block partition: every diagonal block falls into the connected components of its own graph.
//
// Block b holds the rows nsbloc(b) .. nsbloc(b + 1) - 1. Messages go to channel iout when that lies in 1..99. ier
// is 0, or -1 when there are too many components; the partition and the matrix then stay as they are.
#pragma once

#include "kx4/common/vectors.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Makes every component a block, nblcmx at most, which is raised to 20. When a block has split, the matrix is
/// permuted to match, with sorted rows, and with its values when job is 1. iperm(i) := the new place of row
/// iperm(i).
void BLCCN1(int n, int& nbloc, int& nblcmx, Array<int>& nsbloc, int job, ints iperm, reals a, ints ja, ints ia,
            int iout, int& ier);
/// The new partition alone, and the new position of every row. A block with at most one entry stays as it is.
void CCONEX(int n, int& nbloc, int nblcmx, Array<int>& nsbloc, ints position, cints ia, cints ja, int iout,
            int& ier);
/// The components of the m rows from `first` on, whose pointers are ia(1..m+1), in the order of their first rows.
/// Rows with a single entry that no edge of the block touches form one more. ncomp comes as the limit for the
/// others and leaves as the number of all. Rows count from 1 here: component c is list(start(c)) ..
/// list(start(c + 1) - 1), ascending, and label(i) is the component of row i.
void blcomp(int m, int first, int& ncomp, ints start, ints list, cints ia, cints ja, ints label, int iout,
            int& ier);

/// Every v(i) that equals `old` becomes `fresh`: `count` of them. `ivrepll` appends their places to
/// list(1..length).
void ivrepl(int n, int old, int fresh, ints v, int& count);
void ivrepll(int n, int old, int fresh, int& length, ints list, ints v);
void ivaxpb(int n, int shift, int scale, ints x);  ///< x := shift + scale x
inline void ivzero(ints x, int n) { ifill1(n, 0, x); }
inline constexpr auto iccopy = icopy1;
inline constexpr auto ivmap = icompos;
inline constexpr auto ivinv = invprm;
inline constexpr auto ividnt = iident;

}  // namespace torvenix
