#include "kx4/ordering/quotient_tree.h"

#include <cstdlib>
#include <utility>

#include "kx4/ordering/cuthill_mckee.h"

namespace torvenix {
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

}  // namespace torvenix
