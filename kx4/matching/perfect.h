// Perfect matching of smallest cost in a complete graph.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Matches an even number of vertices. tri holds the costs of (2,1), (3,1), (3,2), (4,1), ...; `big` stands for
/// infinity. A matched edge whose reduced cost is off by more than `tol` is reported on channel 6. Vertices that no
/// finite cost can match have mate 0.
void dpmatch(int n, double& total, ints mate, creals tri, double big, double tol);

}  // namespace torvenix
