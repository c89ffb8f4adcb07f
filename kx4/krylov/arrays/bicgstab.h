// Biconjugate gradients, and their stabilized form that needs no transpose.
#pragma once

#include "kx4/krylov/arrays/protocol.h"

namespace torvenix {

/// Products with A and with its transpose. Needs w of 7 n.
void bcgsk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);
/// Two products with A an iteration. Needs w of 8 n. A negative request takes the correction found so far into the
/// solution and ends the run.
void bcgssk(int n, creals rhs, reals sol, rcipar& ipar, rcfpar& fpar, reals w);

}  // namespace torvenix
