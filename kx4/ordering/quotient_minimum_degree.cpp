#include "kx4/ordering/quotient_minimum_degree.h"

#include <algorithm>
#include <limits>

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
    const ints adjncy;

    Array<int> deg = Array<int>(n);          ///< other nodes in reach and in the supernode; -1 when eliminated
    Array<int> qsize = Array<int>(n, 1);     ///< nodes of a supernode; 0 for one that is merged into another
    Array<int> qlink = Array<int>(n, 0);     ///< the next node of the supernode
    Array<int> qlast = Array<int>(n);        ///< by representative: its last node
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
    void qmdupd2(int eliminated, int left, int thresh);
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

/// New degrees for the nodes in reach of a supernode of `eliminated` nodes that has just gone; `left` are left.
void QuotientElimination::qmdupd2(int eliminated, int left, int thresh) {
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
    for (const int node : reach) {
        if (marker(node) != 1) continue;
        deg(node) = std::max(deg(node), deg0 - 1);
        bound_only(node) = deg(node) > thresh;
        if (!bound_only(node) && deg(node) < left - 1) deg(node) = degree(node, deg0);
    }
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
                deg(node) = std::max(deg(node), deg0 + deg1 - 1);
                continue;
            }
            merged += qsize(node);
            qsize(node) = 0;
            marker(node) = -1;
            qlink(qlast(node)) = head;
            if (head != 0) qlast(node) = qlast(head);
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
    QuotientElimination graph{n, xadj, adjncy};
    nofsub = 0;
    for (int v = 1; v <= n; ++v) {
        perm(v) = invp(v) = graph.qlast(v) = v;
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

        graph.qmdupd2(graph.qsize(node), n - placed, thresh);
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

}  // namespace torvenix
