// Where an incomplete LU factorization with levels of fill has its entries, known from the graph of A alone.
//
// An entry (i, r) belongs to level L when a path leads from i to r through at most L intermediate nodes, all of
// them numbered below both ends: the unknowns whose elimination creates it. The diagonal always belongs to the
// pattern; a level below 0 counts as 0.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The whole pattern, in sorted rows; (iat, jat) is the pattern of the transposed matrix. jb may be longer than
/// what ib points to.
void patlev(int n, cints ia, cints ja, cints iat, cints jat, int level, Array<int>& ib, Array<int>& jb);
/// Its diagonal and upper part.
void patlevu(int n, cints ia, cints ja, int level, Array<int>& ib, Array<int>& jb);

/// Entries of row i on and right of the diagonal. levrow lists them as well, i first, the others as the search
/// finds them.
int levcnt(int n, cints ia, cints ja, int level, int i);
void levrow(int n, cints ia, cints ja, int level, int i, int& count, ints list);

}  // namespace torvenix
