/*
 * Splits diagonal blocks into the connected components of their graphs and moves the matrix to
 * match. BLCCN1 has CCONEX find the new partition and row positions, permutes the matrix only if a
 * block has split, and carries the positions into iperm. CCONEX runs blcomp on one block after
 * another, which joins rows in a union-find forest, labels the trees and lists their rows. The new
 * partition is gathered apart and replaces the old one at the end, once it is known to fit.
 */
#include "kx4/ordering/block_components.h"

#include <algorithm>

#include "kx4/ordering/spanning_forest.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/toolkit/permutations.h"
#include "kx4/sparse/toolkit/row_formats.h"

namespace torvenix {
namespace {

constexpr int too_many_components = -1;

template <class... Items>
void tell(int iout, const Items&... items) {
    if (iout >= 1 && iout <= 99) write_line(iout, items...);
}

/// The components of a block as a union-find forest.
struct Forest {
    Array<int> parent, size;

    Forest(int m, int first, cints ia, cints ja) : parent(m, 0), size(m, 1) {
        // Row pointers count from the block's first row, column indices from that of the whole
        // matrix. With first = 5 and m = 3, column 6 becomes j = 2, while column 9 becomes 5 and
        // is left out as lying outside the block.
        for (int i = 1; i <= m; ++i)
            for (int k = ia(i); k < ia(i + 1); ++k)
                if (const int j = ja(k) - first + 1; j >= 1 && j <= m) join(ufind(i, parent), ufind(j, parent));
    }
    void join(int a, int b) {
        if (int root; a != b) uunion(a, b, root, size, parent);
    }
};

void tell_splits(int iout, cints components, cints starts) {
    for (int b = 1, before = 0; b <= components.size(); before += components(b++)) {
        if (components(b) < 2) continue;
        tell(iout, " *** The block ", b, " has ", components(b), " strongly connected",
             " components. The number of vertices by component is:");
        for (int c = 1; c <= components(b); ++c)
            tell(iout, "Component No.", c, " - Number of vertices = ", starts(before + c + 1) - starts(before + c));
    }
}

void move_rows_and_columns(int n, bool with_values, cints position, reals a, ints ja, ints ia) {
    const int entries = ia(n + 1) - 1, job = with_values ? 1 : 0;
    Array<int> ib(ia.part(1, n + 1)), jb(ja.part(1, entries));
    Array<double> b(with_values ? a.part(1, entries) : reals());
    rcperm(n, b, jb, ib, a, ja, ia, position, position, with_values ? 1 : 2);
    csrtcs(n, job, 1, a, ja, ia, b, jb, ib);  // there and back sorts the rows
    csrtcs(n, job, 1, b, jb, ib, a, ja, ia);
}

}  // namespace

void BLCCN1(int n, int& nbloc, int& nblcmx, Array<int>& nsbloc, int job, ints iperm, reals a, ints ja, ints ia,
            int iout, int& ier) {
    nblcmx = std::max(nblcmx, 20);
    const int before = nbloc;
    Array<int> position(n);
    CCONEX(n, nbloc, nblcmx, nsbloc, position, ia, ja, iout, ier);
    if (ier != 0) return tell(iout, " ***BLCCNX*** ERROR IN ", "BLCCN1", ". IER = ", ier);
    if (nbloc > before) move_rows_and_columns(n, job == 1, position, a, ja, ia);
    ivmap(n, iperm, position);
}

void CCONEX(int n, int& nbloc, int nblcmx, Array<int>& nsbloc, ints position, cints ia, cints ja, int iout,
            int& ier) {
    ier = 0;
    ividnt(n, position);
    Array<int> components(nbloc, 1), starts{nsbloc(1)}, start(n + 1), list(n), label(n);
    for (int b = 1; b <= nbloc; ++b) {
        const int first = nsbloc(b), m = nsbloc(b + 1) - first;
        if (ia(first + m) - ia(first) > 1) {
            // The assignment hands blcomp its limit in the place where it returns the count.
            blcomp(m, first, components(b) = nblcmx, start, list, ia.from(first), ja, label, iout, ier);
            if (ier != 0) return tell(iout, " ***BLCCN1*** ERROR IN ", "CCONEX", ". IER = ", ier);
            // list(new) = old is inverted within the block, then shifted to rows of the whole
            // matrix: with first = 4 and list 3, 1, 2, the inverse is 2, 3, 1 and the positions
            // are 5, 6, 4.
            ivinv(m, list, position.from(first));
            ivaxpb(m, first - 1, 1, position.from(first));
        }
        for (int c = 2; c <= components(b); ++c) starts.append(first - 1 + start(c));
        starts.append(first + m);
    }
    const int total = static_cast<int>(starts.size()) - 1;
    if (total == nbloc) return;
    // blcomp limits each block by itself and leaves lone rows out, so the total needs its own
    // test. position has been changed by now, but nbloc and nsbloc have not.
    if (total > nblcmx) {
        ier = too_many_components;
        return tell(iout, " ***BLCCN1*** THE MEMORY SPACE ALLOWED FOR NSBLOC IS", " NOT ENOUGH.",
                    " NUMBER (NECESSARY) OF CONNECTED", " COMPONENTS = ", total, " MAXIMAL NUMBER OF BLOCKS",
                    nblcmx);
    }
    tell_splits(iout, components, starts);
    nbloc = total;
    nsbloc = std::move(starts);
}

void blcomp(int m, int first, int& ncomp, ints start, ints list, cints ia, cints ja, ints label, int iout,
            int& ier) {
    constexpr int lone = -1;
    const int limit = std::exchange(ncomp, 0);
    Forest forest(m, first, ia, ja);
    ivzero(label, m);
    // Ends at the first component beyond the limit, so the number reported as necessary is then
    // limit + 1, not a full count.
    for (int i = 1; i <= m && ncomp <= limit; ++i) {
        const int root = ufind(i, forest.parent);
        // A root gets its number when the first row of its tree is met, hence the order by first
        // rows. In 4 rows with the single link 1-3 and only diagonals in 2 and 4, the labels are
        // 1, -1, 1, -1, and the lone rows become component 2 below.
        if (label(root) == 0) label(root) = forest.size(root) == 1 && ia(i + 1) - ia(i) == 1 ? lone : ++ncomp;
        label(i) = label(root);
    }
    ier = ncomp > limit ? too_many_components : 0;
    if (ier != 0)
        return tell(iout, " ***CCONEX*** THE ALLOWED NUMBER OF CONNECTED COMPONENTS", " IS NOT ENOUGH.",
                    " NECESSARY NUMBER = ", ncomp, " ALLOWED NUMBER = ", limit);
    int lone_rows;
    ivrepl(m, lone, ncomp + 1, label, lone_rows);
    if (lone_rows > 0) {
        ++ncomp;
        tell(iout, " ***CCONEX*** THE LAST CONNECTED COMPONENT WILL", " HAVE THE DIAGONAL VERTICES.");
    }
    list_by_key(m, ncomp, label, start, list);
}

void ivrepl(int n, int old, int fresh, ints v, int& count) {
    // count is set to 0 first because ivrepll goes on from the length it is given.
    Array<int> places(std::max(n, 0));
    ivrepll(n, old, fresh, count = 0, places, v);
}

void ivrepll(int n, int old, int fresh, int& length, ints list, ints v) {
    for (int i = 1; i <= n; ++i)
        if (v(i) == old) v(list(++length) = i) = fresh;
}

void ivaxpb(int n, int shift, int scale, ints x) {
    for (int i = 1; i <= n; ++i) x(i) = shift + scale * x(i);
}

}  // namespace torvenix
