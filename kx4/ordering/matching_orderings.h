// Matchings of a matrix graph for the orderings of couples. mate(i) is the vertex matched to i, 0 when it has none.
#pragma once

#include <cstdint>

#include "kx4/platform/array.h"

namespace torvenix {

/// Heavy matching by path growing: paths are followed along their heaviest edges, which go to two matchings in
/// turn; the heavier one comes back. The next path begins behind the end of the last one, so that free vertices
/// before it may stay alone: a sparse graph can get less than a tenth of its best weight. A row with a single entry
/// counts as a diagonal.
void wmatcha(int n, cints ia, cints ja, creals a, ints mate);
/// Matching of largest total |a_ij| above the diagonal.
void wmatchf(int n, cints ia, cints ja, creals a, ints mate);

/// Perfect matching of the doubled graph, where vertex i has the copy n + i: mate(1..2n), and n + i for a vertex i
/// that stays alone. Give it one triangle of a symmetric matrix.
void pmatchf(int n, cints ia, cints ja, creals a, ints mate);

/// Edges of the doubled graph: (i, n + i) for a diagonal entry, (i, j) and (n + i, n + j) for another. Edge e joins
/// elist(2e - 1) and elist(2e) and costs elen(e), the less the larger its entry: from 1 to 10000001 in proportion
/// (`bedgbld`), or the logarithm of its ratio to r (`bedglog`). The lists need room for 4 nnz and 2 nnz entries.
void bedgbld(int n, cints ia, cints ja, creals a, int& ncount, std::int64_t& ecount, ints elist, ints elen);
void bedglog(int n, cints ia, cints ja, creals a, int& ncount, std::int64_t& ecount, ints elist, ints elen,
             double r);

}  // namespace torvenix
