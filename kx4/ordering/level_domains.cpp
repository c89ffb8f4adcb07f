/*
 * Splits a graph into domains by level structures, either in stripes or by halving the largest
 * domain, and can then even them out by growing new domains from the centres of the old ones. A
 * domain is passed around as a stretch of riord bounded by dptr, as a number in a mask, or as a
 * linked list while it grows. The searches stay inside a domain by following one mask value; they
 * set it to 0 on the vertices they reach and restore it before they return. Callers can therefore
 * use one mask for search after search.
 */
#include "kx4/ordering/level_domains.h"

#include <algorithm>
#include <set>
#include <vector>

#include "kx4/common/vectors.h"
#include "kx4/sparse/buckets.h"

namespace torvenix {
namespace {

/// The vertices of every domain in increasing order: a search that is given them costs no more than its domain.
struct Members {
    Array<int> start, list;

    Members(int n, int ndom, cints domain) : start(ndom + 1), list(n) { list_by_key(n, ndom, domain, start, list); }
    cints of(int d) const { return list.part(start(d), start(d + 1) - start(d)); }
};

/// The level sets of one domain from a pseudo-peripheral vertex, their first.
struct Levels {
    Array<int> vertices, start;
    int count;

    Levels(cints ja, cints ia, int root, cints members, ints mask, int d)
        : vertices(members.size()), start(members.size() + 1) {
        // The search may move to a better root. Only the local copy changes, and the final root is
        // vertices(1).
        pphnode(static_cast<int>(members.size()), ja, ia, root, members, mask, d, vertices, start, count);
    }
};

/// Domains that grow layer by layer.
class Growth {
public:
    Growth(int n, cints ja, cints ia, cints centres) : ja_(ja), ia_(ia), expanded_(centres.size()) {
        lists_.domain = Array<int>(n, 0);
        lists_.head = lists_.size = Array<int>(centres.size(), 0);
        // Centre d becomes node d, and expanded_(d) = d makes the first layer start from just this
        // node.
        for (int d = 1; d <= centres.size(); ++d) domadd(centres(d), expanded_(d) = d, lists_);
    }

    DomainLists finish() {
        for (enter_all(); !by_size_.empty();) {
            const int d = by_size_.extract(by_size_.begin()).value().second;
            // A domain that gains nothing has no free neighbour left and never will again, since
            // no vertex is released. It drops out of the set.
            if (add_layer(d)) by_size_.insert(rank(d));
        }
        enter_all();
        for (int v = 1; v <= lists_.domain.size(); ++v) {  // components without a centre
            if (lists_.domain(v) != 0) continue;
            const int d = best_domain_for(v);
            // The entry is found by its size, so it has to go before domadd changes that size.
            by_size_.erase(rank(d));
            domadd(v, d, lists_);
            add_layer(d);
            by_size_.insert(rank(d));
        }
        return std::move(lists_);
    }

private:
    std::pair<int, int> rank(int d) const { return {lists_.size(d), d}; }
    void enter_all() {
        for (int d = 1; d <= lists_.size.size(); ++d) by_size_.insert(rank(d));
    }

    /// Whether there was anything to add.
    bool add_layer(int d) {
        const int before = lists_.size(d);
        // Node numbers fall along a list. The walk covers the nodes added since the last layer
        // began and stops at the first older one, whose neighbours are already placed. The centre
        // is always old enough to stop it, so link 0 is never followed, and nodes added meanwhile
        // go in before the starting point.
        const int last = std::exchange(expanded_(d), static_cast<int>(lists_.vertex.size()));
        for (int node = lists_.head(d);; node = lists_.link(node)) {
            const int v = lists_.vertex(node);
            for (int k = ia_(v); k < ia_(v + 1); ++k)
                if (lists_.domain(ja_(k)) == 0) domadd(ja_(k), d, lists_);
            if (node <= last) return lists_.size(d) > before;
        }
    }

    /// The smallest among those of its neighbours, or else of all.
    int best_domain_for(int v) const {
        int best = 0;
        for (int k = ia_(v); k < ia_(v + 1); ++k)
            if (const int d = lists_.domain(ja_(k)); d != 0 && (best == 0 || lists_.size(d) < lists_.size(best)))
                best = d;
        return best != 0 ? best : by_size_.begin()->second;
    }

    const cints ja_, ia_;
    DomainLists lists_;
    Array<int> expanded_;  ///< the number of nodes when a domain last began a layer
    std::set<std::pair<int, int>> by_size_;
};

void recentre(int n, cints ja, cints ia, int ndom, ints riord, ints dptr) {
    constexpr int passes = 3;
    Array<int> domain(n), centres(ndom);
    for (int pass = 1; pass <= passes; ++pass) {
        number_domains(ndom, riord, dptr, domain);
        const Members members(n, ndom, domain);
        // The first vertex of a domain starts the search. After the first pass it is the one that
        // joined last, because lst2ptr lists the newest first.
        for (int d = 1; d <= ndom; ++d) centres(d) = domctr(n, ja, ia, d, riord(dptr(d)), members.of(d), domain);
        lst2ptr(ctrmap(n, ja, ia, ndom, centres), riord, dptr);
    }
}

}  // namespace

void dblstripe(int n, cints ja, cints ia, int p1, int p2, int nfirst, cints first, int& ndom, ints riord,
               ints dptr) {
    Array<int> mask(n, 1), levels(n + 1);
    int nlev;
    icopy1(nfirst, first, riord);
    // The 0 as order means that vertices are tried by number when a component is used up.
    lvlsets(n, ja, ia, nfirst, Array<int>{0}, mask, 1, riord, levels, nlev);
    stripes(n, p1, dptr, ndom);
    if (p2 == 1) return;

    number_domains(ndom, riord, dptr, mask);
    const Members members(n, ndom, mask);
    const int count = std::exchange(ndom, 0);
    for (int s = 1; s <= count; ++s) {
        // dptr is overwritten with the smaller pieces while the loop runs, so the bounds of stripe
        // s are taken from members.
        const int offset = members.start(s) - 1, size = static_cast<int>(members.of(s).size());
        int root = riord(offset + 1), pieces;
        pphnode(size, ja, ia, root, members.of(s), mask, s, riord.from(offset + 1), levels, nlev);
        stripes(size, p2, dptr.from(ndom + 1), pieces);
        // The pieces were counted from 1 within their stripe. Two stripes of 5 cut in two give 1,
        // 4, 6 and then 6, 9, 11; the shared pointer 6 is written twice with the same value.
        iaddc(pieces + 1, offset, dptr.from(ndom + 1));
        ndom += pieces;
    }
}

void rdissect(int n, cints ja, cints ia, int& ndom, ints riord, ints dptr) {
    // With no more domains than vertices, the largest one still has at least two vertices whenever
    // a split is due, so neither half comes out empty.
    ndom = std::min(std::max(ndom, 1), n);
    struct Domain {
        ints members;  ///< a stretch of riord
        int start;
    };
    iident(n, riord);
    Array<int> mask(n, 1);
    std::vector<Domain> domains{{}, {riord.part(1, n), 1}};
    // Negative sizes put the largest domain first, and the lower number first among equals.
    std::set<std::pair<std::int64_t, int>> largest_first{{-n, 1}};
    for (int fresh = 2; fresh <= ndom; ++fresh) {
        const int d = largest_first.extract(largest_first.begin()).value().second;
        const ints members = domains[d].members;
        const int size = static_cast<int>(members.size());
        const Levels levels(ja, ia, domains[d].start, members, mask, d);
        int kept = size;
        // Whole levels leave from the far end until at least half is gone. With 10 vertices and
        // levels that start at 1, 2, 5, 8, kept falls to 7 and then to 4, and 6 vertices move to
        // the new domain.
        for (int level = levels.count; size - kept < size / 2; --level) kept = levels.start(level) - 1;
        isetc(fresh, size - kept, levels.vertices.from(kept + 1), mask);

        // Exactly `kept` vertices still carry d, so the two halves become adjoining stretches.
        // Each starts its next search from its own end of the old level structure.
        std::ranges::stable_partition(members, [&](int v) { return mask(v) == d; });
        domains[d] = {members.part(1, kept), levels.vertices(1)};
        domains.push_back({members.from(kept + 1), levels.vertices(size)});
        for (const int half : {d, fresh}) largest_first.emplace(-domains[half].members.size(), half);
    }
    list_by_key(n, ndom, mask, dptr, riord);
}

void ddstripe(int n, cints ja, cints ia, int p1, int p2, int nfirst, cints first, int& ndom, ints riord,
              ints dptr) {
    dblstripe(n, ja, ia, p1, p2, nfirst, first, ndom, riord, dptr);
    recentre(n, ja, ia, ndom, riord, dptr);
}

void ddrdis(int n, cints ja, cints ia, int& ndom, ints riord, ints dptr) {
    rdissect(n, ja, ia, ndom, riord, dptr);
    recentre(n, ja, ia, ndom, riord, dptr);
}

void number_domains(int ndom, cints riord, cints dptr, ints domain) {
    for (int d = 1; d <= ndom; ++d) isetc(d, dptr(d + 1) - dptr(d), riord.from(dptr(d)), domain);
}

void lvlsets(int n, cints ja, cints ia, int nfirst, cints order, ints mask, int value, ints riord, ints levels,
             int& nlev) {
    int scanned = 0;
    const auto next_left = [&] {
        // `scanned` is kept between calls, so all restarts together pass the list once. A vertex
        // passed over cannot become free again during the search.
        while (++scanned <= n)
            if (const int v = order(1) == 0 ? scanned : order(scanned); mask(v) == value) return v;
        return 0;
    };
    // Reached vertices are marked by 0, so `value` itself must not be 0.
    isetc(0, nfirst, riord, mask);
    int count = nfirst;
    levels(1) = 1;
    for (nlev = 0;; ++nlev) {
        const int first = levels(nlev + 1);
        // An empty level means the component is used up, and the next free vertex forms a level of
        // its own. With the edge 1-2, a lone vertex 3 and start 1, levels becomes 1, 2, 3, 4 and
        // nlev 3.
        if (count < first) {
            const int v = next_left();
            if (v == 0) break;
            mask(riord(++count) = v) = 0;
        }
        levels(nlev + 2) = count + 1;
        addlvl(first, count, riord, ja, ia, mask, value);
    }
    isetc(value, count, riord, mask);
}

void addlvl(int first, int& count, ints riord, cints ja, cints ia, ints mask, int value) {
    // The stretch is fixed before count grows, so vertices added here are not expanded in the same
    // call. Masking them at once keeps them from being added twice.
    for (const int v : riord.part(first, count - first + 1))
        for (int k = ia(v); k < ia(v + 1); ++k)
            if (mask(ja(k)) == value) mask(riord(++count) = ja(k)) = 0;
}

int mskcnt(cints ja, cints ia, int v, cints mask, int value) {
    int count = 0;
    for (int k = ia(v); k < ia(v + 1); ++k) count += mask(ja(k)) == value;
    return count;
}

void pphnode(int n, cints ja, cints ia, int& root, cints order, ints mask, int value, ints riord, ints levels,
             int& nlev) {
    for (int before = 0;; before = nlev) {
        riord(1) = root;
        lvlsets(n, ja, ia, 1, order, mask, value, riord, levels, nlev);
        // The number of levels must grow in each round, which bounds the loop. On return riord and
        // levels belong to the present root, as root changes only further down.
        if (nlev <= before) return;
        int fewest = std::numeric_limits<int>::max();
        for (const int v : riord.part(levels(nlev), levels(nlev + 1) - levels(nlev)))
            if (const int degree = mskcnt(ja, ia, v, mask, value); degree < fewest) {
                fewest = degree;
                root = v;
            }
    }
}

void stripes(int n, int wanted, ints dptr, int& ndom) {
    dptr(1) = 1;
    for (ndom = 0; dptr(ndom + 1) <= n; ++ndom) {
        const int left = n + 1 - dptr(ndom + 1);
        // This is left / (stripes still wanted), rounded up: 10 vertices in 3 stripes give 4, 3,
        // 3. When fewer vertices than stripes are given, each gets its own and ndom stays below
        // `wanted`.
        dptr(ndom + 2) = dptr(ndom + 1) + (left - 1) / std::max(wanted - ndom, 1) + 1;
    }
}

void stripesz(int nlev, cints levels, int bound, ints lptr, int& ndom) {
    ndom = 0;
    lptr(1) = 1;
    // lptr holds level numbers. A stripe closes once it has more than `bound` vertices; levels
    // left over at the end join the last one. Five levels of 2 with bound 3 give the stripes 1..2
    // and 3..5.
    for (int level = 1; level <= nlev; ++level)
        if (levels(level + 1) - levels(lptr(ndom + 1)) > bound) lptr(++ndom + 1) = level + 1;
    if (nlev > 0) ndom = std::max(ndom, 1);
    lptr(ndom + 1) = nlev + 1;
}

int domctr(int n, cints ja, cints ia, int d, int start, cints members, ints mask) {
    Levels levels(ja, ia, start, members, mask, d);
    // Finds the first level by which half the domain is reached. Level starts 1, 2, 5, 8 with 10
    // vertices give level 3, since 2 * 4 < 10 but 2 * 7 is not. The 64-bit product cannot
    // overflow.
    int middle = 1;
    while (2 * std::int64_t{levels.start(middle + 1) - 1} < members.size()) ++middle;
    const int size = levels.start(middle + 1) - levels.start(middle);
    const ints level = levels.vertices.from(levels.start(middle));

    // The search below writes its result over `level`, so the list it scans for free vertices must
    // be a copy.
    Array<int> ascending(level.part(1, size)), inner(size + 1);
    std::ranges::sort(ascending);
    int count;
    // d + n sets this level apart from the rest of its domain and from the domains 1..n, so the
    // search stays within it. Afterwards the level gets d back.
    isetc(d + n, size, level, mask);
    lvlsets(size, ja, ia, 1, ascending, mask, d + n, level, inner, count);
    isetc(d, size, level, mask);
    // The first vertex of the middle inner level: the third of 5, the second of 4.
    return level(inner((count - 1) / 2 + 1));
}

DomainLists ctrmap(int n, cints ja, cints ia, int ndom, cints centres) {
    return Growth(n, ja, ia, centres.part(1, ndom)).finish();
}

void domadd(int v, int d, DomainLists& lists) {
    lists.vertex.append(v);
    // The vertex is appended first, so the length of the list is already the number of the new
    // node. It becomes the head and links to the old one; 0 ends the list.
    lists.link.append(std::exchange(lists.head(d), static_cast<int>(lists.vertex.size())));
    ++lists.size(d);
    lists.domain(v) = d;
}

void lst2ptr(const DomainLists& lists, ints riord, ints dptr) {
    // dptr(d + 1) is set even for an empty list, which then gives two equal pointers.
    int next = dptr(1) = 1;
    for (int d = 1; d <= lists.head.size(); ++d) {
        for (int node = lists.head(d); node != 0; node = lists.link(node)) riord(next++) = lists.vertex(node);
        dptr(d + 1) = next;
    }
}

int domsel(int n, cints list) {
    int best = 0;
    // Picks the largest entry that is not positive, the first among equals: 3, -2, 0, -1 gives 3.
    // The result is 0 when all entries are positive or n is 0.
    for (int i = 1; i <= n; ++i)
        if (list(i) <= 0 && (best == 0 || list(i) > list(best))) best = i;
    return best;
}

}  // namespace torvenix
