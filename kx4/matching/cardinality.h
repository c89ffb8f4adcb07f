// Matchings of many pairs in a general graph.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Matches vertices by a greedy start and a search for augmenting paths through blossoms. The search looks at a
/// vertex until it has led somewhere once, so the matching is nearly, not always, the largest one. Every edge
/// stands in the lists ja(ia(i)) .. ja(ia(i + 1) - 1) of both its ends. mate(i) is 0 for an unmatched vertex;
/// nmatch counts pairs.
///
/// Every search begins at all unmatched vertices, which would take for ever where they are many. After `patience`
/// visits a faster method takes over: it ends at a largest matching, not at the one that the search would find.
void mcmatch(int n, cints ja, cints ia, ints mate, int& nmatch, std::int64_t patience = 10'000'000);

}  // namespace torvenix
