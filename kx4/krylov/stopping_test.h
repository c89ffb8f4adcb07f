// The stopping test of all Krylov runs, and the reasons for which they stop.
#pragma once

#include <optional>

#include "kx4/common/text.h"
#include "kx4/krylov/state.h"

namespace torvenix {

/// `ist.istinfo` := 1 when the norms of the run meet the criterion `ist.istcrit`, else 0. A norm that is not a
/// number meets none.
void itstop(kryist& ist, const kryrst& rst);

/// ||r|| <= relative ||r_0|| + absolute
struct ResidualBound {
    double relative = 0, absolute = 0;
};
/// What a criterion asks of the residual in a run that computes no other norm; nothing for one that looks at
/// another norm, or never holds.
std::optional<ResidualBound> residual_bound(int criterion, double rtol, double atol);

/// The description of a stop reason; blank when it has none.
void itstopd(int code, Text& text);

/// Reports a stop reason on a channel.
void itstopi(int unit, int code);

}  // namespace torvenix
