#include "kx4/ordering/quotient_orderings.h"

#include <algorithm>
#include <limits>

#include "kx4/ordering/cuthill_mckee.h"
#include "kx4/ordering/quotient_graph.h"

namespace torvenix {
namespace {

/// The degrees of the nodes by their places in the order; finds the first small one without a search.
class DegreesByPlace {
public:
    static constexpr int numbered = std::numeric_limits<int>::max();

    explicit DegreesByPlace(int n) {
        while (leaves_ <= n) leaves_ *= 2;
        smallest_ = Array<int>(std::int64_t{2} * leaves_, numbered);
    }
    void set(int place, int degree) {
        int k = leaves_ + place;
        smallest_(k) = degree;
        while ((k /= 2) >= 1) smallest_(k) = std::min(smallest_(2 * k), smallest_(2 * k + 1));
    }
    int smallest() const { return smallest_(1); }
    /// The first place from `place` on with a degree up to `limit`; 0 when there is none.
    int first_within(int limit, int place) const {
        int k = leaves_ + place;
        while (smallest_(k) > limit) {
            while (k % 2 == 1) k /= 2;  // up, until there is a right neighbour below the same parent
            if (k == 0) return 0;
            ++k;
        }
        while (k < leaves_) k = smallest_(2 * k) <= limit ? 2 * k : 2 * k + 1;
        return k - leaves_;
    }

private:
    int leaves_ = 1;
    Array<int> smallest_;  ///< smallest degree below each node of a binary tree
};

/// Minimum degree on the quotient graph, one supernode at a time.
///
/// An eliminated node stands for an element, the clique of its members, until a later element takes it over. A live
/// node lists nodes and elements; names in its list may be out of date until it is tidied.
struct QuotientElimination {
    const int n;
    const cints xadj;
    const ints adjncy, perm, invp;

    Array<int> deg = Array<int>(n);          ///< other nodes in reach and in the supernode; -1 when eliminated
    Array<int> qsize = Array<int>(n, 1);     ///< nodes of a supernode; 0 for one that is merged into another
    Array<int> qlink = Array<int>(n, 0);     ///< the next node of the supernode
    Array<int> taken_by = Array<int>(n, 0);  ///< the element that took this one over
    /// Between steps 0, and -1 for a merged node. In a step 1 marks what is in reach, 2 what needs no update, -1
    /// the elements around.
    Array<int> marker = Array<int>(n, 0);
    Array<char> listed = Array<char>(n, 0);

    /// A degree costs a walk over all neighbours. A node of high degree does without while it can neither be the
    /// next one nor be merged: its degree is a lower bound then.
    Array<char> bound_only = Array<char>(n, 0);
    int largest_element = 0;

    DegreesByPlace degrees = DegreesByPlace(n);
    Array<int> reach = {}, around = {}, scratch_reach = {}, scratch_around = {};

    void tidy(int node);
    void qmdreach(int root, Array<int>& rchset, Array<int>& nbrhd);
    int degree(int node, int counted);
    void qmdupd2(int eliminated, int thresh);
    void qmdmerge(int deg0, const Array<int>& nbrhd);
    void qmdtrans(int root);

    template <class Visit>
    void for_each_listed(int node, Visit visit) const {
        for_each_entry(xadj, adjncy, node, visit);
    }
    bool lists_unmarked(int node) const {
        for (int k = xadj(node); k < xadj(node + 1) && adjncy(k) != 0; ++k)
            if (marker(adjncy(k)) == 0) return true;
        return false;
    }
    int element(int node) {
        while (taken_by(node) != 0) {
            const int next = taken_by(node);
            if (taken_by(next) != 0) taken_by(node) = taken_by(next);
            node = next;
        }
        return node;
    }
};

/// Calls the elements in the list of a live node by their present names, each once, and drops merged nodes.
void QuotientElimination::tidy(int node) {
    int kept = xadj(node);
    for_each_listed(node, [&](int neighbour) {
        neighbour = element(neighbour);
        if (qsize(neighbour) == 0 || listed(neighbour)) return;
        listed(neighbour) = 1;
        adjncy(kept++) = neighbour;
    });
    for (int k = xadj(node); k < kept; ++k) listed(adjncy(k)) = 0;
    if (kept < xadj(node + 1)) adjncy(kept) = 0;
}

/// Appends the unmarked nodes that the root reaches directly or through elements, and these elements.
void QuotientElimination::qmdreach(int root, Array<int>& rchset, Array<int>& nbrhd) {
    const auto reach_node = [&](int node) {
        if (marker(node) != 0) return;
        marker(node) = 1;
        rchset.append(node);
    };
    for_each_listed(root, [&](int neighbour) {
        if (deg(neighbour) >= 0) return reach_node(neighbour);
        if (marker(neighbour) != 0) return;
        marker(neighbour) = -1;
        nbrhd.append(neighbour);
        for_each_listed(neighbour, reach_node);
    });
}

/// The degree of a tidy node, of which marked nodes have been counted.
int QuotientElimination::degree(int node, int counted) {
    marker(node) = 2;
    scratch_reach.resize(0);
    scratch_around.resize(0);
    qmdreach(node, scratch_reach, scratch_around);
    for (const int other : scratch_reach) {
        counted += qsize(other);
        marker(other) = 0;
    }
    for (const int other : scratch_around) marker(other) = 0;
    return counted - 1;
}

/// New degrees for the nodes in reach of a supernode of `eliminated` nodes that has just gone.
void QuotientElimination::qmdupd2(int eliminated, int thresh) {
    int deg0 = 0;
    for (const int node : reach) deg0 += qsize(node);
    largest_element = std::max(largest_element, deg0);

    scratch_around.resize(0);
    for (const int node : reach) {
        deg(node) -= eliminated;
        bound_only(node) = deg(node) > std::max(thresh, deg0 + largest_element);
        if (bound_only(node)) {
            marker(node) = 2;
            continue;
        }
        tidy(node);
        for_each_listed(node, [&](int neighbour) {
            if (marker(neighbour) != 0 || deg(neighbour) >= 0) return;
            marker(neighbour) = -1;
            scratch_around.append(neighbour);
        });
    }
    if (!scratch_around.empty()) qmdmerge(deg0, Array<int>(scratch_around));
    for (const int node : reach)
        if (marker(node) == 1) deg(node) = degree(node, deg0);
}

/// Merges nodes in reach that have only this element and one of nbrhd around them: they have the same neighbours.
void QuotientElimination::qmdmerge(int deg0, const Array<int>& nbrhd) {
    for (const int element : nbrhd) marker(element) = 0;
    for (const int element : nbrhd) {
        marker(element) = -1;
        int deg1 = 0;
        scratch_reach.resize(0);
        Array<int>& overlap = scratch_around;
        overlap.resize(0);
        for_each_listed(element, [&](int node) {
            if (marker(node) == 0) {
                marker(node) = 1;
                scratch_reach.append(node);
                deg1 += qsize(node);
            } else if (marker(node) == 1) {
                marker(node) = 2;
                overlap.append(node);
            }
        });
        int head = 0, merged = 0;
        for (const int node : overlap) {
            if (lists_unmarked(node)) {
                marker(node) = 1;
                continue;
            }
            merged += qsize(node);
            qsize(node) = 0;
            marker(node) = -1;
            int last = node;
            while (qlink(last) != 0) last = qlink(last);
            qlink(last) = head;
            head = node;
        }
        if (head != 0) {
            qsize(head) = merged;
            deg(head) = deg0 + deg1 - 1;
            marker(head) = 2;
        }
        marker(element) = 0;
        for (const int node : scratch_reach) marker(node) = 0;
    }
}

/// Writes the members of the new element into its own storage and that of the elements around it, which it takes
/// over.
void QuotientElimination::qmdtrans(int root) {
    int place = xadj(root), last = xadj(root + 1) - 1;
    std::int64_t next = 1;
    for (const int node : reach) {
        if (marker(node) < 0) continue;
        while (place == last) {  // the last place is for the link
            const int storage = adjncy(last) < 0 ? -adjncy(last) : around(next++);
            adjncy(last) = -storage;
            place = xadj(storage);
            last = xadj(storage + 1) - 1;
        }
        adjncy(place++) = node;
    }
    adjncy(place) = 0;
    for (const int element : around) taken_by(element) = root;
}

}  // namespace

void qmdgen(int n, cints xadj, ints adjncy, ints perm, ints invp, std::int64_t& nofsub) {
    QuotientElimination graph{n, xadj, adjncy, perm, invp};
    nofsub = 0;
    for (int v = 1; v <= n; ++v) {
        perm(v) = invp(v) = v;
        graph.deg(v) = xadj(v + 1) - xadj(v);
        graph.degrees.set(v, graph.deg(v));
    }
    // The first node within the threshold is taken, from the search place on, then from the front again.
    int thresh = graph.degrees.smallest(), search = 1;
    for (int placed = 0; placed < n;) {
        search = graph.degrees.first_within(thresh, std::max(search, placed + 1));
        if (search == 0) {
            thresh = graph.degrees.smallest();
            continue;
        }
        const int node = perm(search);
        graph.tidy(node);
        if (graph.bound_only(node)) {
            graph.deg(node) = graph.degree(node, graph.qsize(node));
            graph.marker(node) = 0;
            graph.bound_only(node) = 0;
            graph.degrees.set(search, graph.deg(node));
            continue;
        }

        nofsub += graph.deg(node);
        graph.marker(node) = 1;
        graph.reach.resize(0);
        graph.around.resize(0);
        graph.qmdreach(node, graph.reach, graph.around);
        for (int member = node; member != 0; member = graph.qlink(member)) {
            const int place = invp(member), displaced = perm(++placed);
            perm(place) = displaced;
            invp(displaced) = place;
            perm(placed) = member;
            invp(member) = placed;
            graph.deg(member) = -1;
            graph.degrees.set(place, graph.qsize(displaced) ? graph.deg(displaced) : DegreesByPlace::numbered);
            graph.degrees.set(placed, DegreesByPlace::numbered);
        }
        if (graph.reach.empty()) continue;

        graph.qmdupd2(graph.qsize(node), thresh);
        graph.marker(node) = 0;
        for (const int other : graph.reach) {
            if (graph.marker(other) < 0) {
                graph.degrees.set(invp(other), DegreesByPlace::numbered);
                continue;
            }
            graph.marker(other) = 0;
            graph.degrees.set(invp(other), graph.deg(other));
            if (graph.deg(other) <= thresh) {
                thresh = graph.deg(other);
                search = invp(other);
            }
        }
        if (!graph.around.empty()) graph.qmdtrans(node);
    }
}

namespace {

/// The component of one level structure, cut into blocks from its deepest leaves to the root.
///
/// mask(v) is the level of a node that waits, its negative while the node is taken on trial, 0 when it is settled.
struct QuotientTree {
    const cints xadj;
    const ints perm, xblk;
    int& nblks;
    const ints mask;

    Array<int> adjncy;         ///< neighbours; settled ones go when they are met
    Array<int> first;          ///< where the list of a node begins now
    Array<int> adjacent = {};  ///< nodes one level up that touch the set
    struct Pending {
        int size, level;
    };
    Array<Pending> pending = {};  ///< sets that wait for a branch below them, and their nodes
    Array<int> pending_nodes = {};

    void qttree(int leaf);
    int qtspan(ints set, int& size, int level);
    void settle(cints nodes) {
        for (const int node : nodes) mask(node) = 0;
    }
    void release(cints nodes) {
        for (const int node : nodes) mask(node) = std::abs(mask(node));
    }
};

/// Grows a set within its level. A neighbour on a deeper level ends that: the bottom of the branch below it is the
/// result. Otherwise the result is 0 and the set is complete.
int QuotientTree::qtspan(ints set, int& size, int level) {
    adjacent.resize(0);
    for (int i = 1; i <= size; ++i) {
        const int node = set(i);
        int leaf = 0;
        int k = first(node), kept = k;
        for (; k < xadj(node + 1) && leaf == 0; ++k) {
            const int neighbour = adjncy(k);
            if (mask(neighbour) == 0) continue;
            adjncy(kept++) = neighbour;
            if (mask(neighbour) < 0) continue;
            if (mask(neighbour) > level) {
                leaf = neighbour;
                continue;
            }
            if (mask(neighbour) == level) set(++size) = neighbour;
            else adjacent.append(neighbour);
            mask(neighbour) = -mask(neighbour);
        }
        while (kept > first(node)) adjncy(--k) = adjncy(--kept);  // close the gap towards what lies ahead
        first(node) = k;
        if (leaf == 0) continue;

        for (bool deeper = true; deeper;) {
            deeper = false;
            for (int j = first(leaf); j < xadj(leaf + 1) && !deeper; ++j) {
                if (mask(adjncy(j)) <= mask(leaf)) continue;
                leaf = adjncy(j);
                deeper = true;
            }
        }
        release(adjacent);
        return leaf;
    }
    return 0;
}

void QuotientTree::qttree(int leaf) {
    int placed = xblk(nblks + 1) - 1;
    for (;;) {
        int level = mask(leaf), size = 1;
        const ints leaf_set = perm.from(placed + 1);
        leaf_set(1) = leaf;
        mask(leaf) = -level;
        leaf = qtspan(leaf_set, size, level);
        if (leaf != 0) {
            release(leaf_set.part(1, size));
            continue;
        }
        while (leaf == 0) {
            settle(perm.part(placed + 1, size));
            xblk(++nblks) = placed + 1;
            placed += size;
            xblk(nblks + 1) = placed + 1;
            if (--level == 0) return;

            const ints set = perm.from(placed + 1);
            size = static_cast<int>(adjacent.size());
            ivcopy(size, adjacent, set);
            if (!pending.empty() && pending(pending.size()).level == level) {
                const int more = pending(pending.size()).size;
                ivcopy(more, pending_nodes.from(pending_nodes.size() - more + 1), set.from(size + 1));
                size += more;
                pending_nodes.resize(pending_nodes.size() - more);
                pending.resize(pending.size() - 1);
            }
            leaf = qtspan(set, size, level);
            if (leaf == 0) continue;
            settle(set.part(1, size));
            for (int i = 1; i <= size; ++i) pending_nodes.append(set(i));
            pending.append({size, level});
        }
    }
}

/// Moves the root to a pseudo-peripheral node; the masks of its component become level numbers.
void lvlmark(int& root, cints xadj, cints adjncy, ints mask, int& nlvl, ints xls, ints ls) {
    lvlroot(root, xadj, adjncy, mask, nlvl, xls, ls);
    for (int level = 1; level <= nlvl; ++level)
        for (int i = xls(level); i < xls(level + 1); ++i) mask(ls(i)) = level;
}

}  // namespace

void qtgen(int n, cints xadj, cints adjncy, int& nblks, ints xblk, ints perm) {
    Array<int> mask(n, 1), xls(n + 1), ls(n);
    nblks = 0;
    xblk(1) = 1;
    QuotientTree tree{xadj, perm, xblk, nblks, mask, Array<int>(adjncy), Array<int>(xadj)};
    for (int i = 1; i <= n; ++i) {
        if (mask(i) == 0) continue;
        int root = i, nlvl;
        lvlmark(root, xadj, adjncy, mask, nlvl, xls, ls);
        tree.qttree(ls(xls(nlvl)));
    }
}

namespace {

/// Reverse Cuthill-McKee among the listed nodes, component by component. All masks are 0, on return too.
void qtrcm1(cints xadj, cints adjncy, ints mask, cints list, ints perm, ints xls, ints deg) {
    for (const int node : list) mask(node) = 1;
    int placed = 0;
    for (int root : list) {
        if (mask(root) == 0) continue;
        int nlvl, size;
        lvlroot(root, xadj, adjncy, mask, nlvl, xls, perm.from(placed + 1));
        cmrev(root, xadj, adjncy, mask, perm.from(placed + 1), size, deg);
        placed += size;
    }
}

}  // namespace

void qtrcm(cints xadj, cints adjncy, ints perm, int nblks, cints xblk) {
    const int n = xblk(nblks + 1) - 1;
    Array<int> block(n), mask(n, 0), xls(n + 1), deg(n), list;
    for (int b = 1; b <= nblks; ++b)
        for (int i = xblk(b); i < xblk(b + 1); ++i) block(perm(i)) = b;
    for (int b = 1; b <= nblks; ++b) {
        list.resize(0);
        for (int i = xblk(b); i < xblk(b + 1); ++i) {
            const int node = perm(i);
            bool touches_earlier = false;
            for (int k = xadj(node); k < xadj(node + 1) && !touches_earlier; ++k)
                touches_earlier = block(adjncy(k)) < b;
            if (touches_earlier) continue;
            std::swap(perm(i), perm(xblk(b) + list.size()));
            list.append(node);
        }
        qtrcm1(xadj, adjncy, mask, list, perm.from(xblk(b)), xls, deg);
    }
}

void ivcopy(int n, cints a, ints b) { std::copy_n(a.begin(), n, b.begin()); }

}  // namespace torvenix
