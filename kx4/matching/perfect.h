// Perfect matching of smallest cost in a complete graph.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Matches an even number of vertices. tri holds the costs of (2,1), (3,1), (3,2), (4,1), ..., none of them
/// negative; `big` stands for infinity, and is the cost of an absent edge. In the end the dual values must account
/// for the cost of each pair to within `tol`; channel 6 hears of the pairs where they do not. Vertices that no
/// finite cost can match have mate 0.
void dpmatch(int n, double& total, ints mate, creals tri, double big, double tol);

}  // namespace torvenix
