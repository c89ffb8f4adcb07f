// SPAI: approximate inverse whose columns choose their own patterns.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// M by rows, for A by columns and the pattern of A by rows. A column grows by at most `maxinc` entries in each of
/// `maxstep` steps until its residual norm is below `eps`. Returns how many columns did not get there.
int spai(int level, int n, cints ic, cints jc, creals ac, cints ia, cints ja, Array<int>& mp, Array<int>& mi,
         Array<double>& mv, int data_size, double eps, int maxinc, int maxstep);

void pspaiin(int level, int unit, int format, int data_size, double eps, int maxinc, int maxstep);
void pspaiout(int level, int unit, int format, int pcclass, int size, int data_size, int unsatisfied);

}  // namespace torvenix
