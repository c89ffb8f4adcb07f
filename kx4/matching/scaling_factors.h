// Scaling factors of a matching, applied, and the matching that needs none: for a matrix in compressed rows.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// What is scaled.
enum nscltyp : int {
    scale_rows = 1,
    scale_columns = 2,
    scale_both = 3,
    scale_symmetrically = 5,  ///< by the means of both factors
};

/// Multiplies the rows by dr and the columns by dc, factors given as natural logarithms, as the mode (nscltyp)
/// says. Other modes do nothing.
void mcexpsc(int n, cints ia, cints ja, reals a, creals dr, creals dc, int mode);

/// Assigns to every column a row with an entry there, as many as possible: row iperm(j) belongs on place j. `numnz`
/// counts them; columns left over get the rows left over, both in increasing order.
void mxtrans(int n, cints ia, cints ja, ints iperm, int& numnz);

}  // namespace torvenix
