// Orderings that place the vertices of a matched pair next to each other, and groups of vertices with the same
// neighbours.
//
// mate(i) is the vertex matched to i, 0 when i has none; perm(new) = old.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

enum matchmode : int {
    match_many = 1,      ///< many pairs, which `npairs` counts
    match_cheapest = 2,  ///< all vertices, an even number, with the smallest sum `cost` of |a_ij|
};
/// Matches the graph of a matrix (storage 11, or 111 for one triangle). An edge without a value costs 10000.
void matchg(int mode, int n, int format, cints ia, cints ja, creals a, int& npairs, double& cost, ints mate);
/// The cheapest matching; returns the sum. Up to the order `dense_limit` the method takes n^3 steps on the full
/// triangle, beyond it one on the entries alone finds the same sum, maybe with other pairs.
double cheapest_pairs(int n, int format, cints ia, cints ja, creals a, ints mate, int dense_limit = 500);

/// Pairs in the order of their first vertex, its partner in front of it, then the unmatched vertices. A vertex
/// whose partner lies beyond n stands alone at its turn.
void cpl2prm(int n, cints mate, ints perm);
inline constexpr auto cpl2prm2 = cpl2prm;
/// With the sizes (1 or 2) of the nb blocks that come out.
void cpl2blk(int n, int& nb, cints mate, ints perm, ints bsize);
/// The same for the matching of a graph with twins, of order ns: perm orders its ns/2 base vertices.
void matx2prm(int ns, cints mate, ints perm);

/// Groups neighbours whose rows hold the same columns; group(i) lies in 1..ngroups.
void eqadj(int n, cints ia, cints ja, int& ngroups, ints group);
inline constexpr auto eqadjw = eqadj;
/// The same where the common columns make up the share 1 - tau of both rows' columns; a group holds at most
/// maxsize + 1 vertices.
void eqadj2(int n, cints ia, cints ja, int& ngroups, ints group, double tau, int maxsize);
inline constexpr auto eqadj2w = eqadj2;

/// Looks up |a(i, s(i))| as am(i) or |a(i, i)| as ad(i), whichever row i holds first; the other stays as it came. A
/// row with neither gives am(i) = 0.
void mtchval(int n, cints ia, cints ja, creals a, cints s, reals am, reals ad);

}  // namespace torvenix
