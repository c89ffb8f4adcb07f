#include "kx4/ordering/minimum_degree.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "kx4/common/errors.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/quotient_graph.h"

namespace torvenix {
namespace {

/// Nodes that begin with more neighbours than this may become hubs.
constexpr int long_list = 64;

/// The graph in the course of the elimination.
///
/// A live node lists its neighbours: live nodes, and elements, which are eliminated nodes that stand for the clique
/// of their members. Nodes that have the same neighbours are one supernode, known by its representative. In adjncy,
/// 0 ends a list and -k continues it in the storage of node k.
struct QuotientGraph {
    const int n;
    const cints xadj;
    const ints adjncy;
    const int maxint;

    // Live nodes hang in lists by their external degree: dhead(degree + 1) is the first one.
    //                            dforw                     dbakw
    //   in a list                next node, or 0           node before, or -(degree + 1) at the head
    //   touched in this round    entries of its list       0
    //   degree need not be known                           -maxint
    //   eliminated               -(its place)              0, or the element that took it over
    //   absorbed                 -(its representative)     -maxint
    const ints dforw, dbakw;
    Array<int> dhead = Array<int>(n, 0);
    Array<int> qsize = Array<int>(n, 1);   ///< nodes of a supernode; 0 for an absorbed one
    Array<int> llist = Array<int>(n, 0);   ///< links of short-lived lists
    Array<int> marker = Array<int>(n, 0);  ///< stamps; maxint for what is gone for good
    int tag = 1;
    int placed = 0;   ///< nodes eliminated so far
    int largest = 0;  ///< no element has had more members

    // A hub touches nearly every new element, and its list and its degree cost a long walk each time. They rest
    // while its degree is far above the size of the elements: it is not the next node then, and no other one has
    // the same neighbours.
    enum HubState : char { no_hub, list_rests, degree_rests };
    Array<HubState> hub = Array<HubState>(n, no_hub);
    Array<int> hubs = {};
    Array<int> known_degree = Array<int>(n, 0);  ///< degree + 1 when it was last known, plus `placed` at that time
    int lowest_known = std::numeric_limits<int>::max();        ///< among the hubs
    Array<std::int64_t> inserted = Array<std::int64_t>(n, 0);  ///< when a node of high degree came into its list
    std::int64_t clock = 0;

    void mdinit();
    void mdelim(int mdnode);
    void mdupdt(int ehead, int delta, int& mdeg);
    void mdnumb(ints perm, ints invp);

    int drop_covered(int node) const;
    void close_list(int node, int behind);
    int reach(int node, int counted);

    /// Nodes of a higher degree + 1 than this can rest. Three neighbours at least, of any kind, make it up.
    std::int64_t resting_degree() const { return 4 * std::int64_t{largest} + 2; }
    bool rests(int node);
    void wake_hubs(int& mdeg);
    void tidy(int node);

    bool eliminated(int node) const { return dforw(node) < 0; }
    bool awaits_update(int node) const { return dbakw(node) == 0; }

    /// A stamp above all that nodes carry, with room for `more` behind it.
    void new_tag(int more = 0) {
        if (tag >= maxint - more - 1) {
            for (int& stamp : marker)
                if (stamp < maxint) stamp = 0;
            tag = 0;
        }
        ++tag;
    }

    /// The element that stands for an eliminated node now.
    int present_element(int element) const {
        while (dbakw(element) != 0) {
            const int next = dbakw(element);
            if (dbakw(next) != 0) dbakw(element) = dbakw(next);  // the next search is shorter
            element = next;
        }
        return element;
    }
    template <class Visit>
    void for_each_member(int element, Visit visit) const {
        for_each_entry(xadj, adjncy, element, visit);
    }

    void insert(int node, int degree_index) {
        if (degree_index > resting_degree()) inserted(node) = ++clock;
        known_degree(node) = degree_index + placed;
        insert_behind(0, node, degree_index);
    }
    void insert_behind(int before, int node, int degree_index) {
        const int next = before > 0 ? dforw(before) : dhead(degree_index);
        dforw(node) = next;
        dbakw(node) = before > 0 ? before : -degree_index;
        if (next > 0) dbakw(next) = node;
        if (before > 0) dforw(before) = node;
        else dhead(degree_index) = node;
    }
    void unlink(int node) {
        const int before = dbakw(node), next = dforw(node);
        if (before == 0 || before == -maxint) return;  // in no list
        if (next > 0) dbakw(next) = before;
        if (before > 0) dforw(before) = next;
        else dhead(-before) = next;
    }
    void absorb(int node, int representative) {
        qsize(representative) += qsize(node);
        qsize(node) = 0;
        marker(node) = maxint;
        dforw(node) = -representative;
        dbakw(node) = -maxint;
    }
};

void QuotientGraph::mdinit() {
    for (int v = 1; v <= n; ++v) insert(v, xadj(v + 1) - xadj(v) + 1);
}

/// Turns mdnode into an element: its members are gathered into its own storage and, when that is full, into the
/// storage of the elements that it replaces.
void QuotientGraph::mdelim(int mdnode) {
    marker(mdnode) = tag;
    dbakw(mdnode) = 0;
    int old_elements = 0;
    int place = xadj(mdnode), last = xadj(mdnode + 1) - 1;
    for (int k = place; k <= last; ++k) {
        const int neighbour = adjncy(k);
        if (neighbour == 0) break;
        if (marker(neighbour) >= tag) continue;
        marker(neighbour) = tag;
        if (eliminated(neighbour)) {
            llist(neighbour) = old_elements;
            old_elements = neighbour;
        } else {
            adjncy(place++) = neighbour;
        }
    }
    for (int element = old_elements; element > 0; element = llist(element)) {
        adjncy(last) = -element;
        for_each_member(element, [&](int node) {
            if (marker(node) >= tag || eliminated(node)) return;
            marker(node) = tag;
            while (place >= last) {
                const int link = -adjncy(last);
                place = xadj(link);
                last = xadj(link + 1) - 1;
            }
            adjncy(place++) = node;
        });
        marker(element) = maxint;
        dbakw(element) = mdnode;
    }
    if (place <= last) adjncy(place) = 0;

    for_each_member(mdnode, [&](int node) {
        unlink(node);
        if (rests(node)) {
            dforw(node) = 3;  // or more
        } else {
            int behind = drop_covered(node);
            if (behind == xadj(node)) return absorb(node, mdnode);
            adjncy(behind++) = mdnode;
            close_list(node, behind);
        }
        dbakw(node) = 0;
    });
}

/// Drops stamped neighbours from the list of a node and returns the place behind the others.
int QuotientGraph::drop_covered(int node) const {
    int kept = xadj(node);
    for (int k = kept; k < xadj(node + 1) && adjncy(k) != 0; ++k)
        if (marker(adjncy(k)) < tag) adjncy(kept++) = adjncy(k);
    return kept;
}
void QuotientGraph::close_list(int node, int behind) {
    if (behind < xadj(node + 1)) adjncy(behind) = 0;
    dforw(node) = behind - xadj(node);
}

/// Adds the sizes of the supernodes that the node reaches and that are not stamped.
int QuotientGraph::reach(int node, int counted) {
    const auto count = [&](int other) {
        if (marker(other) >= tag) return;
        marker(other) = tag;
        counted += qsize(other);
    };
    for (int k = xadj(node); k < xadj(node + 1) && adjncy(k) != 0; ++k) {
        const int neighbour = adjncy(k);
        if (!eliminated(neighbour)) {
            count(neighbour);
        } else if (marker(neighbour) < tag) {
            marker(neighbour) = tag;
            for_each_member(neighbour, count);
        }
    }
    return counted;
}

/// A node beside a new element: whether its list can stay as it is.
bool QuotientGraph::rests(int node) {
    if (hub(node) == no_hub) {
        const bool long_enough = xadj(node + 1) - xadj(node) > long_list;
        if (!long_enough || known_degree(node) - placed <= 2 * resting_degree()) return false;
        hubs.append(node);
        lowest_known = std::min(lowest_known, known_degree(node));
    }
    hub(node) = list_rests;
    return true;
}

/// Ends the rest of the hubs whose degree may have come near the size of the elements: it has fallen by no more
/// than the number of nodes that have gone.
void QuotientGraph::wake_hubs(int& mdeg) {
    if (lowest_known - placed > resting_degree()) return;
    const Array<int> candidates = std::exchange(hubs, {});
    lowest_known = std::numeric_limits<int>::max();
    for (const int node : candidates) {
        if (known_degree(node) - placed > resting_degree()) {
            hubs.append(node);
            lowest_known = std::min(lowest_known, known_degree(node));
            continue;
        }
        tidy(node);
        if (hub(node) == degree_rests) {
            new_tag();
            marker(node) = tag;
            const int degree_index = reach(node, qsize(node)) - qsize(node) + 1;
            int before = 0;  // those that came into the list later stand before it
            for (int k = dhead(degree_index); k > 0 && inserted(k) > inserted(node); k = dforw(k)) before = k;
            insert_behind(before, node, degree_index);
            mdeg = std::min(mdeg, degree_index);
        }
        hub(node) = no_hub;
    }
}

/// Brings the list of a hub up to date: the live neighbours that no element covers, then the elements in the order
/// in which they came.
void QuotientGraph::tidy(int node) {
    new_tag();
    Array<int> elements;
    for_each_entry(xadj, adjncy, node, [&](int neighbour) {
        if (!eliminated(neighbour) || qsize(neighbour) == 0) return;
        const int element = present_element(neighbour);
        if (marker(element) == tag) return;
        marker(element) = tag;
        elements.append(element);
    });
    for (const int element : elements)
        for_each_member(element, [&](int member) { marker(member) = std::max(marker(member), tag); });
    std::sort(elements.begin(), elements.end(), [&](int a, int b) { return dforw(a) > dforw(b); });
    int place = drop_covered(node);
    for (const int element : elements) adjncy(place++) = element;
    close_list(node, place);
}

/// New external degrees for the members of the elements of a round, which are linked from ehead.
void QuotientGraph::mdupdt(int ehead, int delta, int& mdeg) {
    const int widest = mdeg + delta;  // no new element has more members
    for (int element = ehead; element > 0; element = llist(element)) {
        new_tag(widest);
        const int member_tag = tag + widest;
        int size = 0, with_two_entries = 0, others = 0;
        for_each_member(element, [&](int node) {
            if (qsize(node) == 0) return;
            size += qsize(node);
            marker(node) = member_tag;
            if (!awaits_update(node)) return;
            int& list = dforw(node) == 2 ? with_two_entries : others;
            llist(node) = list;
            list = node;
        });

        const auto update = [&](int node, int reached) {
            const int degree_index = reached - qsize(node) + 1;
            insert(node, degree_index);
            mdeg = std::min(mdeg, degree_index);
        };
        for (int node = with_two_entries; node > 0; node = llist(node)) {
            if (!awaits_update(node)) continue;
            ++tag;
            int reached = size;
            const int first = adjncy(xadj(node));
            const int other = first == element ? adjncy(xadj(node) + 1) : first;
            if (!eliminated(other)) {
                reached += qsize(other);
            } else {
                for_each_member(other, [&](int member) {
                    if (member == node || qsize(member) == 0) return;
                    if (marker(member) < tag) {
                        marker(member) = tag;
                        reached += qsize(member);
                    } else if (awaits_update(member)) {
                        if (dforw(member) == 2) absorb(member, node);  // has the same two elements
                        else dbakw(member) = -maxint;  // has these two and more: it will not come before the node
                    }
                });
            }
            update(node, reached);
        }
        for (int node = others; node > 0; node = llist(node)) {
            if (!awaits_update(node)) continue;
            if (hub(node) != no_hub) {
                hub(node) = degree_rests;
                inserted(node) = ++clock;
                dbakw(node) = -maxint;
                continue;
            }
            ++tag;
            update(node, reach(node, size));
        }
        tag = member_tag;
    }
}

/// Eliminated nodes know their place, the absorbed ones follow their representatives. invp is dforw, perm is dbakw.
void QuotientGraph::mdnumb(ints perm, ints invp) {
    for (int v = 1; v <= n; ++v) perm(v) = qsize(v) > 0 ? -invp(v) : invp(v);
    for (int v = 1; v <= n; ++v) {
        if (perm(v) > 0) continue;
        int root = v;
        while (perm(root) <= 0) root = -perm(root);
        invp(v) = -++perm(root);
        for (int node = v, next = -perm(v); next > 0; node = next, next = -perm(node)) perm(node) = -root;
    }
    for (int v = 1; v <= n; ++v) invp(v) = -invp(v);
    for (int v = 1; v <= n; ++v) perm(invp(v)) = v;
}

}  // namespace

void mdkern(int n, cints xadj, ints adjncy, ints invp, ints perm, int delta, int maxint, std::int64_t& nofsub) {
    nofsub = 0;
    if (n <= 0) return;
    QuotientGraph graph{n, xadj, adjncy, maxint, invp, perm};
    graph.mdinit();

    for (int node = graph.dhead(1); node > 0;) {  // isolated nodes
        const int next = graph.dforw(node);
        graph.marker(node) = maxint;
        graph.dforw(node) = -++graph.placed;
        node = next;
    }
    graph.dhead(1) = 0;

    int mdeg = 2;  // the smallest external degree, plus 1
    while (graph.placed < n) {
        for (;; ++mdeg) {
            graph.largest = std::max(graph.largest, mdeg + std::max(delta, 0));
            graph.wake_hubs(mdeg);
            if (graph.dhead(mdeg) != 0) break;
        }
        const int limit = std::min(mdeg + delta, n);
        int round = 0;  // its elements
        while (graph.placed < n) {
            graph.wake_hubs(mdeg);
            while (mdeg <= limit && graph.dhead(mdeg) == 0) ++mdeg;
            if (mdeg > limit) break;
            const int node = graph.dhead(mdeg);
            graph.unlink(node);
            graph.dforw(node) = -(graph.placed + 1);
            nofsub += mdeg + graph.qsize(node) - 2;
            if (graph.placed + graph.qsize(node) >= n) {
                graph.placed = n;
                break;
            }
            graph.new_tag();
            graph.mdelim(node);
            graph.placed += graph.qsize(node);
            graph.llist(node) = round;
            round = node;
            if (delta < 0) break;
        }
        if (graph.placed == n) break;
        graph.wake_hubs(mdeg);
        graph.mdupdt(round, delta, mdeg);
    }
    graph.mdnumb(perm, invp);
}

void mmd(int n, ints ia, ints ja, reals a, int format, ints perm, int apply) try {
    if (format != 11 && format != 111) fail("mmd", " matrix format error", 1051);
    if (n < 1) return;
    Graph graph = matrix_graph(n, ia, ja, format);
    Array<int> invp(n);
    std::int64_t nofsub;
    mdkern(n, graph.xadj, graph.adjncy, invp, perm, 0, std::numeric_limits<int>::max(), nofsub);
    if (apply == 1) permute_symmetrically(n, ia, ja, a, format, perm, invp);
} catch (const std::bad_alloc&) { fail("mmd", " allocation error", 8); }

}  // namespace torvenix
