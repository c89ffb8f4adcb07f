// Heuristics for the quadratic assignment problem.
//
// Facility i goes to location place(i); that costs the sum over all i and j of A(i, j) B(place(i), place(j)). The
// flows A and the distances B are n x n matrices stored row by row. `big` is not read.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Exchanges the locations of two facilities, taken in the given order, until no exchange gains anything. z is the
/// cost of `place`, before and after. A pass takes cubic time.
void qapx2(int n, cints a, cints b, std::int64_t& z, ints place, cints order);
/// The same with the two rotations of three facilities; a pass is of fourth order.
void qapx3(int n, cints a, cints b, std::int64_t& z, ints place, cints order);

/// The facilities by increasing score, and the sorted scores. A score tells how far the ranking of the other
/// facilities by flow agrees with that of their locations by distance: the lower, the more it does.
void qaprank(int n, cints a, cints b, cints place, ints order, View<std::int64_t> score);

/// The best of nstart constructions, at least one, that place the facilities in random order, each where it adds
/// least; it may push one other to a free location. The random numbers are the same in every call.
void qapins(int n, cints a, cints b, int big, int nstart, ints best, std::int64_t& best_z);

/// The best of ncycle searches, at least one, that alternate up to m - 1 times between the exchanges above and
/// linear assignments (`lsapr` with eps). The first starts from `best` when the flag is odd, all others at random.
/// A search ends early when one of its linear approximations, at the assignment reached, is not below the best
/// cost.
void qapcut(int n, cints a, cints b, int m, int ncycle, int big, float eps, ints best, int flag,
            std::int64_t& best_z);

/// The next number of `rpmin` in single precision, where it may round to 1.
void rnduni(double& seed, float& u);
/// A random permutation, with one such number for each place.
void rndperm(int n, ints perm, double& seed);

}  // namespace torvenix
