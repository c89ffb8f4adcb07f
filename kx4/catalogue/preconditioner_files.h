// Files of a built preconditioner.
#pragma once

#include "kx4/preconditioner/preconditioner.h"

namespace torvenix {

/// Writes the two factors of an approximate inverse to <name>.prec_mt and the first one to <name>.prec_hb when
/// `flag` is 1; type 0 resets the flag.
void oprecmh(int& flag, const precpar& parameters, const prcobj& preconditioner, const Text& name, double threshold,
             int n);

}  // namespace torvenix
