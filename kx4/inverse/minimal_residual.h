// Approximate inverse by columns, each the result of a few minimal-residual steps on sparse vectors.
#pragma once

#include "kx4/common/array.h"
#include "kx4/common/records.h"

namespace torvenix {

/// M by columns for A by columns, in at most `lsize` entries. `start`: 1 a scaled identity, 2 the identity.
/// `dropping`: 1 by `drop`, 2 by `drop` and the score `drop2`, 3 the `longest` best entries of a column.
void mrai1(int n, cints ic, cints jc, creals ac, Array<int>& mp, Array<int>& mi, Array<double>& mv, int lsize,
           int start, int steps, int dropping, int longest, double tolerance, double drop, double drop2, int level,
           int unit);
/// The defaults of `start` and `dropping`: 1 and 1.
void mraidef(int& start, int& dropping);

void prcbmr(const precsum& summary, const prcreal& reals);

}  // namespace torvenix
