/*
 * Builds level structures and merges boundary graphs, both held as 1-based pointer and list
 * arrays. The level search walks breadth first from a root, with one mask array both limiting it
 * and recording visits. The merge unites the neighbour lists of two overlapping vertex sets under
 * global numbers, then renumbers the neighbours locally, with g leading back.
 */
#include "kx4/matching/boundary_graphs.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/sorts.h"
#include "kx4/platform/process.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

// The root is taken whatever its mask. On the path 1-2-3 with root 2, ls becomes 2, 1, 3 and xls
// 1, 2, 4, so xls needs nlvl + 1 entries.
void rootlvl(int root, cints xadj, cints adjncy, int& nlvl, ints xls, ints ls, ints mask, int mode, int value,
             int maxmask) {
    nlvl = 0;
    ls(1) = root;
    mask(root) = 0;
    int first = 1, count = 1;
    while (first <= count) {
        const int last = count;
        xls(++nlvl) = first;
        for (; first <= last; ++first)
            for (int k = xadj(ls(first)); k < xadj(ls(first) + 1); ++k) {
                const int j = adjncy(k);
                if (mask(j) == 0 || mask(j) > maxmask) continue;
                ls(++count) = j;
                // Cleared on entry to the list, so that no vertex is listed twice.
                mask(j) = 0;
            }
    }
    xls(nlvl + 1) = count + 1;
    // In other modes the visited vertices keep mask 0 and stay closed to later searches.
    if (mode != masks_take_level && mode != masks_take_value) return;
    for (int level = 1; level <= nlvl; ++level)
        for (int i = xls(level); i < xls(level + 1); ++i) mask(ls(i)) = mode == masks_take_level ? level : value;
}

void bndmrg(int n, int m1, int k, int m, ints xadj, ints adjncy, cints sptr, cints sidx, ints g, cints h,
            int& count, int& count2, ints mark) {
    // Both sets by lists of vertices; the second one from the side of its columns.
    const Array<int> first_ptr(xadj.part(1, m1 + 1));
    Array<int> first(xadj(m1 + 1) - 1);
    for (int p = 1; p <= first.size(); ++p) first(p) = g(adjncy(p));
    Array<int> columns(sidx.part(1, sptr(k + 1) - 1)), second_ptr(m - k + 1), second(columns.size());
    for (int& column : columns) column -= k;
    pattrn(k, m - k, sptr, columns, second_ptr, second);
    for (int& row : second) row = h(row);

    // mark: the place of a vertex in the first set or, as -j, its local number j in the second one.
    std::fill_n(mark.begin(), n, 0);
    for (int i = 1; i <= m1; ++i) mark(g(i)) = i;
    count = m1;
    Array<int> only_second;
    // With g = (5, 9), k = 3, h(4) = 9 and h(5) = 7, mark(9) turns from 2 to -4, and vertex 7 is
    // new, so count becomes 3.
    for (int j = k + 1; j <= m; ++j) {
        if (mark(h(j)) < 0) end_process();  // the vertex occurs twice
        if (mark(h(j)) == 0) only_second.append(j);
        mark(h(j)) = -j;
    }

    int next = 1;
    const auto add_list = [&](int row, cints a, cints b) {
        int length;
        imergu(static_cast<int>(a.size()), a, static_cast<int>(b.size()), b, length, adjncy.from(next));
        xadj(row) = next;
        next += length;
    };
    const auto list = [](const Array<int>& pointers, const Array<int>& lists, int i) {
        return lists.part(pointers(i), pointers(i + 1) - pointers(i));
    };
    for (int i = 1; i <= m1; ++i) {
        const int v = g(i), place = mark(v);
        // Marks are cleared after use, so a zero here means that g holds v twice.
        if (place == 0) stop_run(" Pruser");
        add_list(i, list(first_ptr, first, i), place < 0 ? list(second_ptr, second, -place - k) : cints());
        mark(v) = 0;
    }
    for (const int j : only_second) {
        add_list(++count, list(second_ptr, second, j - k), {});
        g(count) = h(j);
        mark(h(j)) = 0;
    }
    xadj(count + 1) = next;

    count2 = count;
    // All marks are zero again, so neighbours are numbered from count + 1 in order of first
    // appearance.
    for (int& neighbour : adjncy.part(1, next - 1)) {
        const int v = neighbour;
        if (mark(v) == 0) {
            mark(v) = ++count2;
            g(count2) = v;
        }
        neighbour = mark(v);
    }
}

}  // namespace torvenix
