#include "kx4/ordering/tree_height.h"

#include <algorithm>
#include <limits>

#include "kx4/common/errors.h"
#include "kx4/common/prompts.h"
#include "kx4/common/session.h"
#include "kx4/common/solution_io.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/elimination_tree.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/coordinates.h"

namespace torvenix {
namespace {

/// The structure, its ordering and the elimination tree that belongs to it, with the reports on the way.
struct OrderedTree {
    const int n;
    const cints ia, ja;
    const ints perm, invp;
    const int unit, level;

    Array<int> parent = Array<int>(n), childstart = Array<int>(n + 1), childlist = Array<int>(n);
    Array<int> height = Array<int>(n);

    void vector(std::string_view title, cints v) const {
        if (level >= 2) wtitle(unit, n, v.part(1, n), title);
    }

    void build() {
        eltreep(n, ia, ja, parent, perm, invp);
        elchild(n, parent, childlist, childstart);
    }
    void report_height(std::string_view label) {
        elheight(n, parent, height);
        if (level >= 1) prlabi(unit, label, n > 0 ? *std::max_element(height.begin(), height.end()) : 0);
    }

    /// Brings the incoming ordering into postorder.
    void open() {
        build();
        vector(" Vector: Parent of eltree", parent);
        double total;
        eldepth(n, childstart, childlist, height, total);
        if (level >= 1) prlabr(unit, " Size of triangular factor inverse after MMD", total);
        to_postorder(n, parent, perm, invp);
        elchild(n, parent, childlist, childstart);
        vector(" Vector: Postordering vector", perm);
        report_height(" Elimination tree height");
        vector(" Vector: node heights", height);
    }
    /// Takes over a new order, given by the numbers that the nodes have now.
    void reorder(ints order) {
        icompos(n, order, perm);
        std::copy_n(order.begin(), n, perm.begin());
        invprm(n, perm, invp);
    }
    void close() {
        build();
        vector(" Elimination tree after rotation", parent);
        report_height(" Final height of the elimination tree");
    }

    template <class Visit>
    void for_each_neighbour(int node, Visit visit) const {
        for (int k = ia(perm(node)); k < ia(perm(node) + 1); ++k) visit(invp(ja(k)));
    }
};

/// Entries below the diagonal in the columns of L.
void elccnt(const OrderedTree& tree, ints cnt) {
    Array<int> rowcnt(tree.n);
    std::int64_t total;
    chcount(tree.n, tree.ia, tree.ja, tree.perm, tree.invp, tree.parent, rowcnt, cnt, total);
    for (int v = 1; v <= tree.n; ++v) --cnt(v);
}

/// Steps up to the root.
void ellevel(const OrderedTree& tree, ints level) {
    for (int v = tree.n; v >= 1; --v) level(v) = tree.parent(v) ? level(tree.parent(v)) + 1 : 0;
}

/// The node of a longest path with the most ancestors outside the structure of its column; 0 when none has any.
int rotnode(const OrderedTree& tree, cints level, cints cnt) {
    const cints height = tree.height;
    for (int root = tree.n; root >= 1; --root) {
        if (tree.parent(root) != 0) continue;
        int found = 0, outside = 0;
        int reached = -1;  // the height that the tree would keep beside the path
        for (int node = root; height(node) > 0 && reached < height(node);) {
            if (cnt(node) < level(node) - outside) {
                found = node;
                reached += level(node) - outside - cnt(node);
                outside = level(node) - cnt(node);
            }
            int highest = 0, second = -1;
            for (int k = tree.childstart(node); k < tree.childstart(node + 1); ++k) {
                const int child = tree.childlist(k);
                if (highest == 0 || height(child) > height(highest)) {
                    if (highest != 0) second = height(highest);
                    highest = child;
                } else {
                    second = std::max(second, height(child));
                }
            }
            reached = std::max(reached, second);
            node = highest;
        }
        if (found != 0) return found;
    }
    return 0;
}

/// Renumbers the tree so that the subtrees of x and of its ancestors come first: x becomes its own new number,
/// which is returned.
int rotpost(OrderedTree& tree, int x) {
    int root = x;
    for (; tree.parent(root) != 0; root = tree.parent(root)) {
        const auto first = tree.childlist.begin() + (tree.childstart(tree.parent(root)) - 1);
        const auto place = std::find(first, tree.childlist.end(), root);
        std::rotate(first, place, place + 1);
    }
    Array<int> post(tree.n);
    elpost(tree.n, tree.parent, tree.childlist, tree.childstart, post, root);
    renumber_tree(tree.n, tree.parent, tree.perm, tree.invp, post);
    return post(x);
}

/// Moves what the subtrees of x and of its ancestors touch to the end of their tree, the neighbours of x last.
void rotperm(OrderedTree& tree, int x) {
    Array<int> mark(tree.n, 0), order(tree.n);
    int root = x;
    while (tree.parent(root) != 0) root = tree.parent(root);
    int free = root;  // the tree has the numbers 1..root
    for (int low = 1, high = x; high != 0; low = high + 1, high = tree.parent(high)) {
        const int behind = free;
        for (int node = low; node <= high; ++node) {
            tree.for_each_neighbour(node, [&](int neighbour) {
                if (neighbour <= high || mark(neighbour) != 0) return;
                mark(neighbour) = 1;
                order(free--) = neighbour;
            });
        }
        std::sort(order.begin() + free, order.begin() + behind);
    }
    int placed = 0;
    for (int node = 1; node <= root; ++node)
        if (mark(node) == 0) order(++placed) = node;
    for (int node = root + 1; node <= tree.n; ++node) order(node) = node;
    tree.reorder(order);
}

/// Sweeps over the chains of a postordered tree. The first node of a chain takes along the first one that nothing
/// before it touches; the rest of the chain follows in order.
void chnord(const OrderedTree& tree, ints order) {
    Array<char> touched(tree.n, 0), done(tree.n, 0);
    int placed = 0;
    const auto touch = [&](int node) {
        touched(node) = 1;
        tree.for_each_neighbour(node, [&](int neighbour) { touched(neighbour) = 1; });
    };
    const auto place = [&](int node) {
        order(++placed) = node;
        done(node) = 1;
        touch(node);
    };
    const auto only_child = [&](int node) {
        return tree.parent(node) != 0 &&
               tree.childstart(tree.parent(node) + 1) - tree.childstart(tree.parent(node)) == 1;
    };
    for (int start = 1, top; start <= tree.n; start = top + 1) {
        top = start;
        while (only_child(top)) ++top;  // the parent has the next number
        int first = start, untouched = start;
        for (int length = top - start + 1; length >= 3; length -= 2) {
            touch(first);
            while (untouched <= top && touched(untouched)) ++untouched;
            if (untouched > top) break;
            if (session().levels.scrlev >= 1) write_line(screen, untouched, first);
            place(first);
            place(untouched);
            while (done(first)) ++first;
        }
        for (; first <= top; ++first)
            if (!done(first)) place(first);
    }
}

/// Entries right of the diagonal, by row.
Array<int> entries_above(int n, cints ia, cints ja) {
    Array<int> count(n, 0);
    for (int v = 1; v <= n; ++v)
        for (int k = ia(v); k < ia(v + 1); ++k) count(v) += ja(k) > v;
    return count;
}

void trace_round(cints nodes) {
    write_line(run_report);
    write_line(run_report, " NODES WITH NO DEFICIENCY:");
    write_line(run_report, nodes);
}

}  // namespace

void elrot(int n, cints ia, cints ja, ints perm, ints invp, int unit, int print_level) {
    OrderedTree tree{n, ia, ja, perm, invp, unit, print_level};
    tree.open();
    Array<int> level(n), cnt(n);
    ellevel(tree, level);
    elccnt(tree, cnt);
    tree.vector(" Vector: node depths", level);
    tree.vector(" Vector: column counts", cnt);
    if (int x = rotnode(tree, level, cnt); x != 0) {
        x = rotpost(tree, x);
        tree.vector(" New postordering vector", perm);
        tree.vector(" Elimination tree before rotation", tree.parent);
        rotperm(tree, x);
    }
    tree.close();
}

void elchain(int n, cints ia, cints ja, ints perm, ints invp, int unit, int level) {
    OrderedTree tree{n, ia, ja, perm, invp, unit, level};
    tree.open();
    tree.vector(" Elimination tree before chain reorderings", tree.parent);
    Array<int> order(n);
    chnord(tree, order);
    tree.reorder(order);
    tree.vector(" Vector: Permutation vector", perm);
    tree.close();
}

void JESSKEES(int n, cints ia, cints ja, ints perm, ints invp, int unit, int level) try {
    OrderedTree tree{n, ia, ja, perm, invp, unit, level};
    tree.open();

    Array<int> rowcnt(n), colcnt(n);
    std::int64_t entries;
    chcount(n, ia, ja, perm, invp, tree.parent, rowcnt, colcnt, entries);
    constexpr std::int64_t room = std::numeric_limits<int>::max() - 1;
    if (2 * entries - n > room)
        errstop2(screen, run_report, "TORVENIX", "JESSKEES", " Allocated space is not sufficient for", 1101, fatal,
                 "JBM", " Missing space:", static_cast<int>(std::min(2 * entries - n - room, room)));
    Array<int> filled_ia(n + 1), filled_ja(entries);
    const int failed = lsymb(n, ia, ja, perm, invp, filled_ia, filled_ja);
    if (failed != 0)
        errstop1(screen, run_report, "TORVENIX", "JESSKEES", " Symbolic factorization failed", 1301, fatal,
                 " in step No.:", failed);
    css2csrp(n, filled_ia, filled_ja);

    Array<int> order(n);
    jkincr(n, filled_ia, filled_ja, order);
    tree.reorder(order);
    tree.close();
} catch (const std::bad_alloc&) { fail_to_allocate("JESSKEES"); }

void nodefic(int n, cints ia, cints ja, int& count, ints list) {
    const Array<int> higher = entries_above(n, ia, ja);
    Array<char> beside_one(n, 0);
    count = 0;
    for (int v = 1; v <= n; ++v) {
        const int size = ia(v + 1) - ia(v);
        if (size == 0 || beside_one(v) || size - 1 != higher(ja(ia(v)))) continue;
        list(++count) = v;
        for (int k = ia(v); k < ia(v + 1); ++k) beside_one(ja(k)) = 1;
    }
    trace_round(list.part(1, count));
}

void jkincr(int n, cints ia, cints ja, ints order) {
    Array<int> deg(n), higher = entries_above(n, ia, ja), smallest(ia.part(1, n)), beside(n, 0), candidates(n);
    Array<char> gone(n, 0);
    ptrlen(n, ia, deg);
    for (int v = 1; v <= n; ++v) {
        --deg(v);
        candidates(v) = v;
    }
    // The neighbours of v are joined when v has no more of them than its smallest neighbour has above itself.
    const auto without_deficiency = [&](int v) {
        while (gone(ja(smallest(v)))) ++smallest(v);
        return deg(v) == higher(ja(smallest(v)));
    };
    const auto for_each_neighbour = [&](int v, auto visit) {
        for (int k = ia(v); k < ia(v + 1); ++k)
            if (!gone(ja(k))) visit(ja(k));
    };

    int placed = 0;
    for (int round = 1; placed < n; ++round) {
        const int before = placed;
        for (const int v : candidates) {
            if (beside(v) == round || !without_deficiency(v)) continue;
            order(++placed) = v;
            for_each_neighbour(v, [&](int neighbour) { beside(neighbour) = round; });
        }
        const cints chosen = order.part(before + 1, placed - before);
        if (chosen.empty()) {  // not a filled graph
            for (int v = 1; v <= n; ++v)
                if (!gone(v)) order(++placed) = v;
            return;
        }
        trace_round(chosen);

        // Only neighbours of what leaves can lose their deficiency, or were kept back in this round.
        for (const int v : chosen) gone(v) = 1;
        candidates.resize(0);
        for (const int v : chosen) {
            for_each_neighbour(v, [&](int neighbour) {
                --deg(neighbour);
                higher(neighbour) -= v > neighbour;
                if (beside(neighbour) != round) return;
                beside(neighbour) = 0;
                candidates.append(neighbour);
            });
        }
        const auto behind =
            std::remove_if(candidates.begin(), candidates.end(), [&](int v) { return !without_deficiency(v); });
        candidates.resize(behind - candidates.begin());
        std::sort(candidates.begin(), candidates.end());
    }
}

}  // namespace torvenix
