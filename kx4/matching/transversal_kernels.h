// The matchings behind WT64AD that look at values. Arguments are its own: a matrix by columns, iperm(i) the column
// of row i, num the number of matched entries. After `patience` visits a search hands over to a faster method.
#pragma once

#include <limits>

#include "kx4/matching/transversal.h"
#include "kx4/platform/array.h"

namespace torvenix {

inline constexpr double no_path = std::numeric_limits<double>::max();  ///< stands for infinity

/// The largest smallest magnitude, by augmenting paths whose weakest entry is as strong as possible.
void wt64btl(int n, cints ip, cints irn, creals a, ints iperm, int& num, std::int64_t patience = usual_patience);

/// The same by maximum transversals of the entries above a threshold, which closes in on the best one. Magnitudes,
/// sorted by wt64csort.
void wt64thr(int n, cints ip, cints irn, creals a, ints iperm, int& num, std::int64_t patience = usual_patience);
/// Sorts every column by decreasing value. Entries of equal value keep no particular, but always the same order.
void wt64csort(int n, cints ip, ints irn, reals a);
/// Both on a copy, for a matrix as it stands.
void match_by_thresholds(int n, cints ip, cints irn, creals a, ints iperm, int& num,
                         std::int64_t patience = usual_patience);

/// The smallest total cost, by shortest augmenting paths; costs are not negative. Row values u and column values v
/// prove it: u(i) + v(j) is the cost of a matched entry (i, j), and when num = n, at most that of any other.
void wt64spa(int n, cints ip, cints irn, creals cost, ints iperm, int& num, reals u, reals v,
             std::int64_t patience = usual_patience);

}  // namespace torvenix
