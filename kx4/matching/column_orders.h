// Orders in which to colour the columns of a pattern. Two columns are neighbours when they share a row; deg(j) is
// the number of neighbours of column j (`grpnbcnt`). The pattern comes by rows (ia, ja) and by columns (iat, jat),
// and list(k) := the column in place k.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Smallest last: the column with the fewest neighbours among those left takes the last free place; of equals, the
/// one that came to this degree last. clique := the size of a set of mutual neighbours. Marks are ignored.
void slorda(int n, cints jat, cints iat, cints ja, cints ia, cints deg, ints list, int& clique);
inline constexpr auto slord = slorda;

/// Incidence degree: the column with the most neighbours among those placed comes next; of equals, the one of
/// largest degree that a short search finds. The pattern has m rows; clique and marks as above.
void idorda(int m, int n, cints jat, cints iat, cints ja, cints ia, cints deg, ints list, int& clique);
inline constexpr auto idord = idorda;

/// Nearly smallest last, on an array of the columns that is kept sorted: the column that is next in it is never
/// overtaken. For unmarked patterns; deg is overwritten. The cost can be quadratic.
void slordv(int n, cints ia, cints ja, cints iat, cints jat, ints deg, ints list);

enum bktmode : int { decreasing_keys = -1, chains_only = 0, increasing_keys = 1 };
/// index := the items 1..n by their keys from 0..nmax; equal keys by decreasing item. `chains_only` leaves it
/// alone. last(v + 1) is the last item with key v, next(k) the one before k.
void bktsrt(int n, int nmax, cints key, int mode, ints index, ints last, ints next);

/// Largest first: the columns by decreasing degree, equal ones by decreasing number.
void largest_first(int n, cints deg, ints list);

}  // namespace torvenix
