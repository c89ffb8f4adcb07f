// Scaling factors of a matching, applied, and the matching that needs none: for a matrix in compressed rows.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Multiplies the entries by factors given as natural logarithms. Mode 1: rows by dr; 2: columns by dc; 3: both; 5:
/// symmetrically, by the means of both. Other modes do nothing.
void mcexpsc(int n, cints ia, cints ja, reals a, creals dr, creals dc, int mode);

/// Assigns to every column a row with an entry there, as many as possible: row iperm(j) belongs on place j. `numnz`
/// counts them; columns left over get the rows left over, both in increasing order.
void mxtrans(int n, cints ia, cints ja, ints iperm, int& numnz);

}  // namespace torvenix
