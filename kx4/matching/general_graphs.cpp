/*
 * Passes matching problems on general graphs to library solvers, which take edges as flat lists of
 * vertex pairs counted from 0. csr_wmatch builds those lists from a matrix; pm_driver gets them
 * ready made.
 */
#include "kx4/matching/general_graphs.h"

#include <algorithm>
#include <cmath>

#include "kx4/platform/console.h"
#include "kx4/platform/matchings.h"

namespace torvenix {

void csr_wmatch(int n, cints ia, cints ja, creals a, ints mate) {
    Array<int> ends;
    Array<double> weights;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            if (ja(k) <= i) continue;
            ends.append(i - 1);
            ends.append(ja(k) - 1);
            weights.append(std::abs(a(k)));
        }
    maximum_weight_matching(n, weights.size(), ends.data(), weights.data(), mate.data());
    // Turns 0-based mates, -1 for none, into 1-based ones with 0.
    for (int i = 1; i <= n; ++i) ++mate(i);
}

void pm_driver(int ncount, std::int64_t ecount, cints elist, cints elen, ints mate) {
    std::fill_n(mate.begin(), ncount, -1);
    if (!cheapest_perfect_matching(ncount, ecount, elist.data(), elen.data(), mate.data()))
        write_to_error_stream("perfect_match failed\n");
}

}  // namespace torvenix
