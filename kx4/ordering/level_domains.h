// Domains of similar size, cut from the level sets of a symmetric graph, which need not be connected.
//
// Domain d is riord(dptr(d)) .. riord(dptr(d + 1) - 1); none is empty. Level l of a search is riord(levels(l)) ..
// riord(levels(l + 1) - 1). A search keeps to the vertices whose mask equals its value, which is not 0.
#pragma once

#include "kx4/ordering/cuthill_mckee.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Cuts the level sets from the vertices first(1..nfirst) into p1 stripes, and the level sets of each stripe into
/// p2 domains: ndom in all, fewer than p1 p2 where vertices run out.
void dblstripe(int n, cints ja, cints ia, int p1, int p2, int nfirst, cints first, int& ndom, ints riord,
               ints dptr);
/// Halves the largest domain, between two of its levels, until there are ndom; each ascends. ndom is brought into
/// 1..n.
void rdissect(int n, cints ja, cints ia, int& ndom, ints riord, ints dptr);
/// The same two, after which the domains are grown anew from their centres, three times.
void ddstripe(int n, cints ja, cints ia, int p1, int p2, int nfirst, cints first, int& ndom, ints riord, ints dptr);
void ddrdis(int n, cints ja, cints ia, int& ndom, ints riord, ints dptr);

/// domain(v) := the domain that lists v.
void number_domains(int ndom, cints riord, cints dptr, ints domain);

/// Level sets from the nfirst vertices at the front of riord. Where they end, they go on from the next vertex of
/// order(1..n) that is left, or of 1..n when order(1) is 0. The masks come back as they were.
void lvlsets(int n, cints ja, cints ia, int nfirst, cints order, ints mask, int value, ints riord, ints levels,
             int& nlev);
/// Appends the neighbours of riord(first..count) behind them; their masks become 0.
void addlvl(int first, int& count, ints riord, cints ja, cints ia, ints mask, int value);
int mskcnt(cints ja, cints ia, int v, cints mask, int value);  ///< the neighbours of v with that mask
/// Moves the root to a pseudo-peripheral vertex and leaves the level sets from there; n and order as above.
void pphnode(int n, cints ja, cints ia, int& root, cints order, ints mask, int value, ints riord, ints levels,
             int& nlev);

/// Cuts a list of n vertices into `wanted` stripes of nearly equal size, or n when that is less: ndom of them.
void stripes(int n, int wanted, ints dptr, int& ndom);
/// Closes a stripe behind the level that makes it larger than `bound`; the levels left over join the last one.
/// Stripe s has the levels lptr(s) .. lptr(s + 1) - 1.
void stripesz(int nlev, cints levels, int bound, ints lptr, int& ndom);

/// The middle of the middle level of domain d, in a graph of n vertices. `members` are its vertices, ascending.
int domctr(int n, cints ja, cints ia, int d, int start, cints members, ints mask);

/// Domains as lists of nodes, one for each vertex that is placed. Nodes 1..ndom hold the centres.
struct DomainLists {
    Array<int> vertex, link;  ///< of a node; link leads to the one added to its domain before it, or to 0
    Array<int> head, size;    ///< of a domain; head is its newest node
    Array<int> domain;        ///< of a vertex; 0 when it has none
};
/// Grows domains from their centres, always the smallest by one layer, until every vertex has one.
DomainLists ctrmap(int n, cints ja, cints ia, int ndom, cints centres);
void domadd(int v, int d, DomainLists& lists);  ///< appends v to domain d
/// Lists every domain from its newest vertex back to its centre.
void lst2ptr(const DomainLists& lists, ints riord, ints dptr);

/// The place of the first entry that is closest to 0 without being positive; 0 when all are positive.
int domsel(int n, cints list);
inline constexpr auto irev2 = ivflip;

}  // namespace torvenix
