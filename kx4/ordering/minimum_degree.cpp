#include "kx4/ordering/minimum_degree.h"

#include <algorithm>
#include <limits>

#include "kx4/common/errors.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/quotient_graph.h"

namespace torvenix {
namespace {

/// Lists longer than this are brought up to date once a round, not at every elimination beside them: the row of a
/// star's centre would cost the square of its length otherwise.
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
    //   eliminated               -(its place)
    //   absorbed                 -(its representative)     -maxint
    const ints dforw, dbakw;
    Array<int> dhead = Array<int>(n, 0);
    Array<int> qsize = Array<int>(n, 1);   ///< nodes of a supernode; 0 for an absorbed one
    Array<int> llist = Array<int>(n, 0);   ///< links of short-lived lists
    Array<int> marker = Array<int>(n, 0);  ///< stamps; maxint for what is gone for good
    int tag = 1;

    struct Touched {
        int node, element;
    };
    Array<Touched> put_off = {};  ///< long lists, and the new elements that they lack

    void mdinit();
    void mdelim(int mdnode);
    int drop_covered(int node) const;
    void close_list(int node, int behind);
    void settle_long_lists();
    void mdupdt(int ehead, int delta, int& mdeg);
    void mdnumb(ints perm, ints invp);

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

    template <class Visit>
    void for_each_member(int element, Visit visit) const {
        for_each_entry(xadj, adjncy, element, visit);
    }

    void insert(int node, int degree_index) {
        const int next = dhead(degree_index);
        dforw(node) = next;
        dbakw(node) = -degree_index;
        if (next > 0) dbakw(next) = node;
        dhead(degree_index) = node;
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
    }
    if (place <= last) adjncy(place) = 0;

    for_each_member(mdnode, [&](int node) {
        if (awaits_update(node) && dforw(node) > long_list) return put_off.append({node, mdnode});
        unlink(node);
        int behind = drop_covered(node);
        if (behind == xadj(node)) return absorb(node, mdnode);
        adjncy(behind++) = mdnode;
        close_list(node, behind);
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

/// Does to the lists put off what mdelim does to the others, for all new elements of the round at a time.
void QuotientGraph::settle_long_lists() {
    std::stable_sort(put_off.begin(), put_off.end(),
                     [](const Touched& a, const Touched& b) { return a.node < b.node; });
    for (std::int64_t first = 1, behind; first <= put_off.size(); first = behind) {
        const int node = put_off(first).node;
        new_tag();
        for (behind = first; behind <= put_off.size() && put_off(behind).node == node; ++behind) {
            const int element = put_off(behind).element;
            marker(element) = tag;
            for_each_member(element, [&](int member) { marker(member) = std::max(marker(member), tag); });
        }
        int place = drop_covered(node);
        for (std::int64_t i = first; i < behind; ++i) adjncy(place++) = put_off(i).element;
        close_list(node, place);
    }
    put_off.resize(0);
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
            ++tag;
            int reached = size;
            const int end = xadj(node + 1);
            for (int k = xadj(node); k < end && adjncy(k) != 0; ++k) {
                const int neighbour = adjncy(k);
                if (marker(neighbour) >= tag) continue;
                marker(neighbour) = tag;
                if (!eliminated(neighbour)) {
                    reached += qsize(neighbour);
                } else {
                    for_each_member(neighbour, [&](int member) {
                        if (marker(member) >= tag) return;
                        marker(member) = tag;
                        reached += qsize(member);
                    });
                }
            }
            update(node, reached);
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

    int place = 1;
    for (int node = graph.dhead(1); node > 0;) {  // isolated nodes
        const int next = graph.dforw(node);
        graph.marker(node) = maxint;
        graph.dforw(node) = -place++;
        node = next;
    }
    graph.dhead(1) = 0;

    int mdeg = 2;  // the smallest external degree, plus 1
    while (place <= n) {
        while (graph.dhead(mdeg) == 0) ++mdeg;
        const int limit = std::min(mdeg + delta, n);
        int round = 0;  // its elements
        while (place <= n) {
            while (mdeg <= limit && graph.dhead(mdeg) == 0) ++mdeg;
            if (mdeg > limit) break;
            const int node = graph.dhead(mdeg);
            graph.unlink(node);
            graph.dforw(node) = -place;
            nofsub += mdeg + graph.qsize(node) - 2;
            if (place + graph.qsize(node) > n) {
                place = n + 1;
                break;
            }
            graph.new_tag();
            graph.mdelim(node);
            place += graph.qsize(node);
            graph.llist(node) = round;
            round = node;
            if (delta < 0) break;
        }
        if (place > n) break;
        graph.settle_long_lists();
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
