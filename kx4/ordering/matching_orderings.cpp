/*
 * Pairs the vertices of a matrix graph along heavy entries. wmatcha grows greedy paths itself, one
 * heaviest_neighbour at a time, while wmatchf leaves the work to csr_wmatch. pmatchf has bedgbld
 * turn the entries into priced edges, gives these to pm_driver and translates the answer back.
 * bedglog prices the same edges by logarithms.
 */
#include "kx4/ordering/matching_orderings.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/general_graphs.h"

namespace torvenix {
namespace {

/// The unvisited neighbour over the heaviest edge, the first of equal ones; 0 when there is none.
int heaviest_neighbour(int v, cints ia, cints ja, creals a, const Array<bool>& visited, double& weight) {
    int best = 0;
    if (ia(v + 1) - ia(v) < 2) return best;  // the diagonal alone
    for (int k = ia(v); k < ia(v + 1); ++k) {
        const int j = ja(k);
        // The first candidate is taken whatever its weight, so what the step before left in
        // `weight` does not count. A later one must be strictly heavier, which a NaN is not.
        if (j == v || visited(j) || best != 0 && !(std::abs(a(k)) > weight)) continue;
        best = j;
        weight = std::abs(a(k));
    }
    return best;
}

}  // namespace

void wmatcha(int n, cints ia, cints ja, creals a, ints mate) try {
    Array<int> partner[2] = {Array<int>(n, 0), Array<int>(n, 0)};
    double total[2] = {0, 0};
    int side = 0;
    Array<bool> visited(n, false);
    Array<int> start(n + 1);  // a path may begin at start(v) = v; other vertices lead on to the next such one
    iident(n + 1, start);
    // Each step shortens the way for later searches. Entry n + 1 leads to itself and so ends them.
    const auto next_start = [&](int v) {
        while (start(v) != v) v = start(v) = start(start(v));
        return v;
    };
    // The search for the next start goes on behind the vertex at which the last path has ended.
    for (int v = 1; (v = next_start(v)) <= n;) {
        start(v) = v + 1;
        if (visited(v)) continue;
        double weight = 0;
        while (const int next = heaviest_neighbour(v, ia, ja, a, visited, weight)) {
            visited(v) = visited(next) = true;
            partner[side](v) = next;
            partner[side](next) = v;
            total[side] += weight;
            // Edges that meet at a vertex thus go to different matchings. A new path need not
            // reset this, as paths share no vertex.
            side = 1 - side;
            v = next;
        }
    }
    icopy1(n, partner[total[0] < total[1]], mate);
} catch (const std::bad_alloc&) { fail_to_allocate("wmatcha"); }

void wmatchf(int n, cints ia, cints ja, creals a, ints mate) { csr_wmatch(n, ia, ja, a, mate); }

namespace {

/// The doubled graph, with a cost for every entry.
template <class Cost>
void double_graph(int n, cints ia, cints ja, int& ncount, std::int64_t& ecount, ints elist, ints elen, Cost cost) {
    ncount = 2 * n;
    ecount = 0;
    const auto add = [&](int from, int to, int length) {
        ++ecount;
        elist(2 * ecount - 1) = from;
        elist(2 * ecount) = to;
        elen(ecount) = length;
    };
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const int j = ja(k), length = cost(k);
            // With n = 3, entry (2,2) gives the edge (2,5), and entry (1,2) gives (1,2) and (4,5).
            if (j == i) {
                add(i, n + i, length);
            } else {
                add(i, j, length);
                add(n + i, n + j, length);
            }
        }
}

}  // namespace

void bedgbld(int n, cints ia, cints ja, creals a, int& ncount, std::int64_t& ecount, ints elist, ints elen) {
    const double largest = dmaxa(ia(n + 1) - 1, a);
    double_graph(n, ia, ja, ncount, ecount, elist, elen, [=](int k) {
        const double share = std::abs(a(k)) / largest;  // may be no number
        // The largest entry costs 1, a quarter of it 7500001, a zero 10000001. A NaN fails the
        // test and never reaches the cast.
        return 10000001 - (share > 0 ? static_cast<int>(share * 1e7) : 0);
    });
}

void bedglog(int n, cints ia, cints ja, creals a, int& ncount, std::int64_t& ecount, ints elist, ints elen,
             double r) {
    double_graph(n, ia, ja, ncount, ecount, elist, elen, [=](int k) {
        // An entry of size r costs 0, one of half that size 693147. Zero needs a fixed cost, since
        // no int can hold its infinite logarithm.
        return a(k) == 0 ? 1000000 : static_cast<int>(1e6 * (std::log(r) - std::log(std::abs(a(k)))));
    });
}

void pmatchf(int n, cints ia, cints ja, creals a, ints mate) try {
    const std::int64_t entries = ia(n + 1) - 1;
    Array<int> elist(4 * entries), elen(2 * entries);
    int ncount;
    std::int64_t ecount;
    bedgbld(n, ia, ja, a, ncount, ecount, elist, elen);
    for (int& vertex : elist.part(1, 2 * ecount)) --vertex;
    pm_driver(ncount, ecount, elist, elen, mate);
    for (int i = 1; i <= n; ++i) {
        const bool matched = mate(i) >= 0;
        // A negative answer leaves i alone, so it is paired with its copy: with n = 3, mate(1) = 4
        // and mate(4) = 1.
        mate(i) = matched ? mate(i) + 1 : n + i;
        mate(n + i) = matched ? mate(n + i) + 1 : i;
    }
} catch (const std::bad_alloc&) { fail_to_allocate("pmatchf"); }

}  // namespace torvenix
