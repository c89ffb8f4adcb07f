/*
 * Builds elimination trees and uses them to predict the size and pattern of a factor without
 * computing it. In CHFILL, eltreep builds the tree for a given order, to_postorder renumbers tree
 * and order by way of elchild and elpost, and chcount then counts the entries of the rows and
 * columns. The order of these calls matters, since chcount relies on a postorder. eldepth and
 * elheight need only parents with higher numbers than their children. lsymb takes no tree; it
 * links the columns itself while it lists their rows.
 */
#include "kx4/ordering/elimination_tree.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/permutations.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/graph.h"
#include "kx4/sparse/formats.h"

namespace torvenix {
namespace {

/// Grows the tree row by row. Nodes remember an ancestor that is as high as any row has led them, so that later
/// rows climb fast.
class TreeBuilder {
public:
    TreeBuilder(int n, ints parent) : parent_(parent), ancestor_(n, 0) { std::fill_n(parent.begin(), n, 0); }

    /// Row i has an entry in column k; entries right of the diagonal say nothing.
    void entry(int i, int k) {
        // Climbs from k to the top of its tree and points the nodes on the way at i. If row 3 and
        // then row 4 have an entry in column 1, the first makes 3 the parent of 1, and the second
        // climbs from 1 to 3 and makes 4 the parent of 3. Rows must therefore come in increasing
        // order. A k of 0 does nothing.
        while (k != 0 && k < i) {
            const int next = ancestor_(k);
            ancestor_(k) = i;
            if (next == 0) parent_(k) = i;
            k = next;
        }
    }

private:
    ints parent_;
    Array<int> ancestor_;
};

// A parent outside 1..n marks a root.
bool is_node(int v, int n) { return v >= 1 && v <= n; }

}  // namespace

// Works in new numbers: row i is the stored row perm(i), and its columns are translated by invp.
// The parents are new numbers too.
void eltreep(int n, cints ia, cints ja, ints parent, cints perm, cints invp) {
    TreeBuilder tree(n, parent);
    for (int i = 1; i <= n; ++i)
        for (int k = ia(perm(i)); k < ia(perm(i) + 1); ++k) tree.entry(i, invp(ja(k)));
}

void eltree0(int n, cints ia, cints ja, ints parent) {
    TreeBuilder tree(n, parent);
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) tree.entry(i, ja(k));
}

void product_tree(int n, cints ia, cints ja, ints parent) {
    TreeBuilder tree(n, parent);
    Array<int> row_before(n, 0);  // the last row that met this column: the rows of a column are a clique
    // Linking each row to the one before it in the column is enough: rows 2, 5 and 7 of a column
    // give the pairs (5, 2) and (7, 5), and the pair (7, 2) would add nothing to the tree.
    for (int i = 1; i <= n; ++i) {
        for (int k = ia(i); k < ia(i + 1); ++k) {
            tree.entry(i, row_before(ja(k)));
            row_before(ja(k)) = i;
        }
    }
}

void elchild(int n, cints parent, ints childlist, ints childstart) {
    std::fill_n(childstart.begin(), n + 1, 0);
    for (int v = 1; v <= n; ++v)
        if (is_node(parent(v), n)) ++childstart(parent(v));
    // For the parents 3, 3, 0 the counts 0, 0, 2, 0 become 1, 1, 3, 3. Filling then moves the
    // start of node 3 back to 1, and its children stand in increasing order.
    int behind = 1;
    for (int v = 1; v <= n + 1; ++v) behind = childstart(v) += behind;
    // each start stands behind its list now, and walks to the front while the list is filled from its end
    for (int v = n; v >= 1; --v)
        if (is_node(parent(v), n)) childlist(--childstart(parent(v))) = v;
}

void elpost(int n, cints parent, cints childlist, cints childstart, ints post, int first_root) {
    // A copy of the starts serves as one cursor per node, so the walk needs no stack: it goes down
    // by the cursor and up by the parent.
    Array<int> next_child(childstart.part(1, n + 1));
    int number = 0;
    const auto number_tree = [&](int root) {
        for (int node = root; is_node(node, n);) {
            if (next_child(node) < childstart(node + 1)) {
                node = childlist(next_child(node)++);
            } else {
                post(node) = ++number;
                node = parent(node);
            }
        }
    };
    // first_root has to be a root, or 0 for no preference; from an inner node the climb would run
    // on into the rest of its tree.
    if (first_root != 0) number_tree(first_root);
    for (int root = 1; root <= n; ++root)
        if (!is_node(parent(root), n) && root != first_root) number_tree(root);
}

void eldepth(int n, cints childstart, cints childlist, ints depth, double& total) {
    std::fill_n(depth.begin(), n, 1);
    total = 0;
    for (int v = n; v >= 1; --v) {  // parents come before their children
        total += depth(v);
        for (int k = childstart(v); k < childstart(v + 1); ++k) depth(childlist(k)) = depth(v) + 1;
    }
}

void elheight(int n, cints parent, ints height) {
    std::fill_n(height.begin(), n, 0);
    // A node is reached after all its children, whose numbers are lower, so its height is final
    // when it is passed to the parent.
    for (int v = 1; v <= n; ++v)
        if (is_node(parent(v), n)) height(parent(v)) = std::max(height(parent(v)), height(v) + 1);
}

void renumber_tree(int n, ints parent, ints perm, ints invp, cints post) {
    prntprm(n, invp, post, parent);
    // perm is rebuilt last, as the inverse of the renumbered invp.
    invprm(n, invp, perm);
}

void to_postorder(int n, ints parent, ints perm, ints invp) {
    Array<int> childstart(n + 1), childlist(n), post(n);
    elchild(n, parent, childlist, childstart);
    elpost(n, parent, childlist, childstart, post);
    renumber_tree(n, parent, perm, invp, post);
}

void chcount(int n, cints ia, cints ja, cints perm, cints invp, cints parent, ints rowcnt, ints colcnt,
             std::int64_t& nlnz) {
    Array<int> level(n), first_descendant(n), last_leaf(n, 0), last_neighbour(n, 0), set(n);
    // Downwards, so that the level of the parent is known; roots have level 1.
    for (int v = n; v >= 1; --v) {
        level(v) = parent(v) ? level(parent(v)) + 1 : 1;
        rowcnt(v) = colcnt(v) = 1;
        first_descendant(v) = set(v) = v;
    }
    for (int v = 1; v <= n; ++v) {
        const int p = parent(v);
        if (p == 0) continue;
        colcnt(p) = 0;  // only leaves begin with an entry of their own
        // In a postorder the subtree of v is the range first_descendant(v)..v, which the leaf test
        // below depends on.
        first_descendant(p) = std::min(first_descendant(p), first_descendant(v));
    }

    // Row i of L is a subtree with root i. Its leaves are the columns of row i whose subtrees hold no other entry
    // of the row. Each leaf adds the path up to where it meets the path of the leaf before.
    for (int low = 1; low <= n; ++low) {
        for (int k = ia(perm(low)); k < ia(perm(low) + 1); ++k) {
            const int row = invp(ja(k));
            if (row <= low) continue;
            // The last entry of the row lies before the subtree of `low`, so `low` is a new leaf.
            // A repeated entry fails this test and is not counted again.
            if (first_descendant(low) > last_neighbour(row)) {
                ++colcnt(low);
                if (last_leaf(row) == 0) {
                    rowcnt(row) += level(low) - level(row);
                } else {
                    // The sets hold finished nodes joined to their parents, so the representative
                    // of the last leaf is the lowest common ancestor of both leaves. The path is
                    // shortened on the way.
                    int meeting = last_leaf(row);
                    while (set(meeting) != meeting) meeting = set(meeting) = set(set(meeting));
                    // Counts the path without the meeting node, which the row already has: from
                    // level 5 to level 2 these are 3 nodes.
                    rowcnt(row) += level(low) - level(meeting);
                    // Both branches will carry this row up to the meeting node, where it may count
                    // only once.
                    --colcnt(meeting);
                }
                last_leaf(row) = low;
            }
            last_neighbour(row) = low;
        }
        if (parent(low)) {
            // The diagonal entry of `low` is not part of the parent's column.
            --colcnt(parent(low));
            set(low) = parent(low);
        }
    }

    nlnz = 0;
    // Summing up the tree turns the differences into counts. A full matrix of order 3 has the
    // differences 3, -1, -1, which become 3, 2, 1 with the total 6.
    for (int v = 1; v <= n; ++v) {
        nlnz += colcnt(v);
        if (parent(v)) colcnt(parent(v)) += colcnt(v);
    }
}

void CHFILL(int n, cints ia, cints ja, int format, ints perm, int permuted, ints rowcnt, ints colcnt,
            double& total) try {
    if (format == one_triangle) {
        const Graph full = sum_graph(n, ia, ja);
        return CHFILL(n, full.xadj, full.adjncy, by_rows, perm, permuted, rowcnt, colcnt, total);
    }
    if (permuted == 0) iident(n, perm);
    Array<int> invp(n), parent(n);
    invprm(n, perm, invp);
    eltreep(n, ia, ja, parent, perm, invp);
    // The caller's perm changes here, even one that was given; the row and column counts belong to
    // this final order.
    to_postorder(n, parent, perm, invp);
    std::int64_t nlnz;
    chcount(n, ia, ja, perm, invp, parent, rowcnt, colcnt, nlnz);
    total = static_cast<double>(nlnz);
} catch (const std::bad_alloc&) { fail_to_allocate("CHFILL"); }

// Lists the rows of each column of the factor, diagonal first, and returns 0, or the column at
// which nzsub is full. A column takes its rows from the matrix and from its children, the columns
// whose first row below the diagonal is i; deeper descendants are already contained in those.
int lsymb(int n, cints ia, cints ja, cints perm, cints invp, ints xlnz, ints nzsub) {
    Array<int> listed_for(n, 0), first_child(n, 0), next_child(n, 0);
    xlnz(1) = 1;
    for (int i = 1; i <= n; ++i) {
        std::int64_t size = xlnz(i) - 1;
        const auto list = [&](int row) {
            if (row < i || listed_for(row) == i) return true;
            // The stamp is the column number, so it needs no clearing between columns.
            listed_for(row) = i;
            if (size == nzsub.size()) return false;
            nzsub(++size) = row;
            return true;
        };
        if (!list(i)) return i;
        for (int k = ia(perm(i)); k < ia(perm(i) + 1); ++k)
            if (!list(invp(ja(k)))) return i;
        for (int child = first_child(i); child != 0; child = next_child(child))
            for (int k = xlnz(child) + 1; k < xlnz(child + 1); ++k)
                if (!list(nzsub(k))) return i;

        // Sorting puts the diagonal first and the parent second, where it is read below.
        std::sort(nzsub.begin() + (xlnz(i) - 1), nzsub.begin() + size);
        xlnz(i + 1) = static_cast<int>(size) + 1;
        if (xlnz(i + 1) - xlnz(i) > 1) {
            const int parent = nzsub(xlnz(i) + 1);
            next_child(i) = first_child(parent);
            first_child(parent) = i;
        }
    }
    return 0;
}

}  // namespace torvenix
