// The parameters of a type of the symmetric catalogue: asked for, and printed. Nothing happens below level 1.
#pragma once

#include "kx4/preconditioner/parameters.h"

namespace torvenix {

/// Asks for what `parameters.ptype` needs, in the way of iprnpar. Degrees and the shift strategy go to `plevel`.
/// Only the pattern of type 110 is noted on the channel `answers`.
void iprspar(int level, precpar& parameters, int answers);

/// A line for each parameter of the type: its value, then its label. The support tree is type 65 here, 86 above.
void prcpars(int channel, int level, int type, double drop, double drop2, int lsize, int levels, int levels2,
             int tested_pivots, double shift, int parts);

}  // namespace torvenix
