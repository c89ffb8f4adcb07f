#include "kx4/ordering/minimum_degree.h"

#include <algorithm>
#include <limits>
#include <queue>
#include <tuple>
#include <utility>

#include "kx4/common/errors.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/quotient_graph.h"
#include "kx4/sparse/formats.h"

namespace torvenix {
namespace {

/// The graph in the course of the elimination.
///
/// A live node lists its neighbours: live nodes, then elements, which are eliminated nodes that stand for the
/// clique of their members. Nodes that have the same neighbours are one supernode, known by its representative. In
/// adjncy, 0 ends a list and -k continues it in the storage of node k.
struct QuotientGraph {
    const int n;
    const cints xadj;
    const ints adjncy;
    const int maxint;

    // Live nodes hang in lists by their external degree: dhead(degree + 1) is the first one. Where only a lower
    // bound of the degree is known, they hang in a second set of lists, behind the first n.
    //                            dforw                     dbakw
    //   in a list                next node, or 0           node before, or -(number of the list) at the head
    //   touched in this round    entries of its list       0
    //   degree need not be known                           -maxint
    //   eliminated               -(its place)              0, or the element that took it over
    //   absorbed                 -(its representative)     -maxint
    const ints dforw, dbakw;
    Array<int> dhead = Array<int>(2 * std::int64_t{n}, 0);
    Array<int> qsize = Array<int>(n, 1);   ///< nodes of a supernode; 0 for an absorbed one
    Array<int> llist = Array<int>(n, 0);   ///< links of short-lived lists
    Array<int> marker = Array<int>(n, 0);  ///< stamps; maxint for what is gone for good
    int tag = 1;
    int placed = 0;  ///< nodes eliminated so far

    // Most nodes beside a new element are touched again before their turn comes. Their degree is counted when the
    // smallest degree has come up to its lower bound, and they take the place in their list that is theirs by
    // `came`.
    Array<int> reached = Array<int>(n);       ///< nodes that a node reaches, itself included, or a lower bound
    Array<char> counted = Array<char>(n, 0);  ///< whether `reached` is exact
    Array<std::int64_t> came = Array<std::int64_t>(n);  ///< when a node came into its list
    std::int64_t clock = 0;
    Array<int> late = {};

    // A node reaches the new element and, beyond it, at least what any one of its other elements has outside.
    Array<int> size = Array<int>(n);                          ///< members of an element, without those that rest
    Array<std::int64_t> outside = Array<std::int64_t>(n, 0);  ///< those outside the new element, above `base`
    std::int64_t base = 0;
    int widest = 0;      ///< no eliminated node reached more
    int wide_since = 0;  ///< elements that were made up to this place have less than half as many members

    // The list of a hub costs a long walk at each new element. It rests, as it was given, while the hub reaches
    // more than a few elements can hold: all that matters of it then is that it has more than two entries.
    enum ListState : char { as_given, rests, up_to_date };
    Array<ListState> list_state = Array<ListState>(n, as_given);

    void mdinit();
    void mdelim(int mdnode);
    void mdupdt(int ehead, int delta, int& mdeg);
    void mdnumb(ints perm, ints invp);

    void gather_members(int mdnode);
    void wake_hubs(int mdnode);
    void tidy(int node);
    int drop_covered(int node) const;
    void close_list(int node, int behind);
    int reach(int node);
    void settle(int degree_index);
    void order_clique(int clique);

    bool eliminated(int node) const { return dforw(node) < 0; }
    bool awaits_update(int node) const { return dbakw(node) == 0; }
    bool may_rest(int node) const { return list_state(node) != up_to_date && reached(node) / 3 > widest; }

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
    /// Elements end the list of a node, the latest at the very end.
    template <class Visit>
    void for_each_wide_element(int node, int behind, Visit visit) const {
        for (int k = behind - 1; k >= xadj(node) && dforw(adjncy(k)) < -wide_since; --k) visit(adjncy(k));
    }

    int degree_index(int node) const { return reached(node) - qsize(node) + 1; }
    void insert(int node, int list, int before = 0) {
        const int next = before > 0 ? dforw(before) : dhead(list);
        dforw(node) = next;
        dbakw(node) = before > 0 ? before : -list;
        if (next > 0) dbakw(next) = node;
        if (before > 0) dforw(before) = node;
        else dhead(list) = node;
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
    for (int v = 1; v <= n; ++v) {
        reached(v) = xadj(v + 1) - xadj(v) + 1;
        came(v) = ++clock;
        insert(v, degree_index(v));
    }
}

/// Turns mdnode into an element and brings the lists of its members up to date.
void QuotientGraph::mdelim(int mdnode) {
    const int all = reached(mdnode);
    if (all > widest) {
        widest = static_cast<int>(std::min<std::int64_t>(2 * std::int64_t{all}, n));
        wide_since = placed;
    }
    gather_members(mdnode);
    wake_hubs(mdnode);

    base += 2 * std::int64_t{n};
    int members = 0;
    for_each_member(mdnode, [&](int node) {
        unlink(node);
        dbakw(node) = 0;
        if (may_rest(node)) {
            list_state(node) = rests;
            dforw(node) = 3;  // or more
            return;
        }
        list_state(node) = up_to_date;
        int behind = drop_covered(node);
        if (behind == xadj(node)) return absorb(node, mdnode);
        for_each_wide_element(node, behind, [&](int element) {
            if (outside(element) <= base - n) outside(element) = base + size(element);
            outside(element) -= qsize(node);
        });
        members += qsize(node);
        adjncy(behind++) = mdnode;
        close_list(node, behind);
    });
    size(mdnode) = members;

    const int left = all - qsize(mdnode);
    for_each_member(mdnode, [&](int node) {
        if (qsize(node) == 0) return;
        std::int64_t most = base;
        if (list_state(node) == up_to_date)
            for_each_wide_element(node, xadj(node) + dforw(node) - 1,
                                  [&](int element) { most = std::max(most, outside(element)); });
        reached(node) = std::max(reached(node) - qsize(mdnode), left + static_cast<int>(most - base));
    });
}

/// The members of a new element go into its own storage and, when that is full, into the storage of the elements
/// that it replaces.
void QuotientGraph::gather_members(int mdnode) {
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
}

/// Brings those lists up to date that have rested and must be read now.
void QuotientGraph::wake_hubs(int mdnode) {
    bool woken = false;
    for_each_member(mdnode, [&](int node) {
        if (list_state(node) != rests || may_rest(node)) return;
        tidy(node);
        woken = true;
    });
    if (!woken) return;
    new_tag();
    marker(mdnode) = tag;
    for_each_member(mdnode, [&](int node) { marker(node) = tag; });
}

/// Replaces what has rested by the live neighbours that no element covers, then the elements in the order in which
/// they came.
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
    if (place < xadj(node + 1)) adjncy(place) = 0;
    list_state(node) = up_to_date;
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

/// New external degrees, or their lower bounds, for the members of the elements of a round, linked from ehead.
void QuotientGraph::mdupdt(int ehead, int delta, int& mdeg) {
    const int most_members = mdeg + delta;
    for (int element = ehead; element > 0; element = llist(element)) {
        new_tag(most_members);
        const int member_tag = tag + most_members;
        int members = 0, with_two_entries = 0, others = 0;
        for_each_member(element, [&](int node) {
            if (qsize(node) == 0) return;
            members += qsize(node);
            marker(node) = member_tag;
            if (!awaits_update(node)) return;
            int& list = dforw(node) == 2 ? with_two_entries : others;
            llist(node) = list;
            list = node;
        });

        const auto update = [&](int node, bool is_counted) {
            counted(node) = is_counted;
            came(node) = ++clock;
            insert(node, degree_index(node) + (is_counted ? 0 : n));
            mdeg = std::min(mdeg, degree_index(node));
        };
        for (int node = with_two_entries; node > 0; node = llist(node)) {
            if (!awaits_update(node)) continue;
            ++tag;
            int sum = members;
            const int first = adjncy(xadj(node));
            const int other = first == element ? adjncy(xadj(node) + 1) : first;
            if (!eliminated(other)) {
                sum += qsize(other);
            } else {
                for_each_member(other, [&](int member) {
                    if (member == node || qsize(member) == 0) return;
                    if (marker(member) < tag) {
                        marker(member) = tag;
                        sum += qsize(member);
                    } else if (awaits_update(member)) {
                        if (dforw(member) == 2) absorb(member, node);  // has the same two elements
                        else dbakw(member) = -maxint;  // has these two and more: it will not come before the node
                    }
                });
            }
            reached(node) = sum;
            update(node, true);
        }
        for (int node = others; node > 0; node = llist(node))
            if (awaits_update(node)) update(node, false);
        tag = member_tag;
    }
}

/// The sizes of all supernodes that a node reaches, its own included.
int QuotientGraph::reach(int node) {
    new_tag();
    marker(node) = tag;
    int sum = qsize(node);
    const auto count = [&](int other) {
        if (marker(other) >= tag) return;
        marker(other) = tag;
        sum += qsize(other);
    };
    for (int k = xadj(node); k < xadj(node + 1) && adjncy(k) != 0; ++k) {
        if (eliminated(adjncy(k))) for_each_member(adjncy(k), count);
        else count(adjncy(k));
    }
    return sum;
}

/// Completes the list of a degree by the nodes of which only a bound was known. The last to come stands first.
void QuotientGraph::settle(int index) {
    late.resize(0);
    while (dhead(n + index) != 0) {
        const int node = dhead(n + index);
        unlink(node);
        if (list_state(node) == rests) tidy(node);
        if (!counted(node) && reached(node) < n - placed) reached(node) = reach(node);
        counted(node) = true;
        if (degree_index(node) == index) late.append(node);
        else insert(node, n + degree_index(node));
    }
    std::sort(late.begin(), late.end(), [&](int a, int b) { return came(a) > came(b); });
    int before = 0;
    for (const int node : late) {
        for (int next = before > 0 ? dforw(before) : dhead(index); next > 0 && came(next) > came(node);
             next = dforw(next))
            before = next;
        insert(node, index, before);
        before = node;
    }
}

/// Orders what is left when all of it belongs to the element made last. Each elimination would touch every node;
/// but the degrees now follow from the sizes of the supernodes, and the order within the element stays.
void QuotientGraph::order_clique(int clique) {
    Array<int> position(n);
    Array<int> first(n, 0);   // of an element: the node that lists it and the clique only
    Array<int> beaten(n, 0);  // elements of a node that have a first one: it comes before this node

    using Candidate = std::tuple<int, bool, int, int>;
    std::priority_queue<Candidate> candidates;
    const auto candidate = [&](int node) { return Candidate(qsize(node), dforw(node) > 2, -position(node), node); };
    const auto may_be_next = [&](int node) { return dforw(node) == 2 || dforw(node) > 2 && beaten(node) == 0; };

    const auto list_has_shrunk = [&](int node) {
        if (dforw(node) == 2) {
            int k = xadj(node);
            while (adjncy(k) == clique || marker(adjncy(k)) == maxint) ++k;
            const int element = adjncy(k);
            int equal = first(element);
            if (equal == 0) for_each_member(element, [&](int member) { ++beaten(member); });
            if (equal != 0 && equal != node) {
                if (position(equal) > position(node)) std::swap(equal, node);
                absorb(equal, node);
            }
            first(element) = node;
        }
        if (may_be_next(node)) candidates.push(candidate(node));
    };

    int members = 0;
    for_each_member(clique, [&](int node) { position(node) = ++members; });
    for_each_member(clique, list_has_shrunk);
    while (placed < n) {
        const Candidate best = candidates.top();
        candidates.pop();
        const int node = std::get<3>(best);
        if (!may_be_next(node) || candidate(node) != best) continue;  // things have changed since it was offered

        dforw(node) = -(placed + 1);
        late.resize(0);
        for_each_entry(xadj, adjncy, node, [&](int element) {
            if (element == clique || marker(element) == maxint) return;
            marker(element) = maxint;
            for_each_member(element, [&](int member) {
                if (eliminated(member)) return;
                --dforw(member);
                if (first(element) != 0) --beaten(member);
                late.append(member);
            });
        });
        for (const int member : late)
            if (dforw(member) == 1) absorb(member, node);
        for (const int member : late) list_has_shrunk(member);
        placed += qsize(node);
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

void mdkern(int n, cints xadj, ints adjncy, ints invp, ints perm, int delta, int maxint) {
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
            graph.settle(mdeg);
            if (graph.dhead(mdeg) != 0) break;
        }
        const int limit = std::min(mdeg + std::max(delta, 0), n);
        int round = 0;  // its elements
        while (graph.placed < n) {
            while (mdeg <= limit && graph.dhead(mdeg) == 0)
                if (++mdeg <= limit) graph.settle(mdeg);
            if (mdeg > limit) break;
            const int node = graph.dhead(mdeg);
            graph.unlink(node);
            graph.dforw(node) = -(graph.placed + 1);
            const bool reaches_all = graph.reached(node) == n - graph.placed;
            graph.new_tag();
            graph.mdelim(node);
            graph.placed += graph.qsize(node);
            if (reaches_all) graph.order_clique(node);
            graph.llist(node) = round;
            round = node;
            if (delta < 0) break;
        }
        if (graph.placed < n) graph.mdupdt(round, std::max(delta, 0), mdeg);
    }
    graph.mdnumb(perm, invp);
}

void mmd(int n, ints ia, ints ja, reals a, int format, ints perm, int apply) try {
    if (format != by_rows && format != one_triangle) fail("mmd", " matrix format error", 1051);
    if (n < 1) return;
    Graph graph = matrix_graph(n, ia, ja, format);
    Array<int> invp(n);
    mdkern(n, graph.xadj, graph.adjncy, invp, perm, 0, std::numeric_limits<int>::max());
    if (apply == 1) permute_symmetrically(n, ia, ja, a, format, perm, invp);
} catch (const std::bad_alloc&) { fail_to_allocate("mmd"); }

}  // namespace torvenix
