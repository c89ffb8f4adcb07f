/*
 * Colours columns greedily, walking from a column through its rows to the columns it meets there,
 * and picks single groups by the same walk. One template does the full colourings; its callers
 * differ in the column order and in the test for which entries count. cg4_s needs the degrees
 * first, since its three orders are built from them, and keeps the colouring with the fewest
 * groups. A mark is a negative index, and cg4_s has marks in ja only while its first colouring
 * runs.
 */
#include "kx4/matching/column_groups.h"

#include <algorithm>
#include <cstdlib>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/column_orders.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {

namespace {

/// Gives every column the first colour that no column has with which it shares a row. conflict(c, b, j) tells
/// whether entry j of the row that entry b of column c names counts for that.
template <class Conflict>
void colour_columns(int n, cints ia, cints ja, cints iat, cints jat, cints order, ints colour, int& ncol,
                    Conflict conflict) {
    Array<int> taken(n, 0);  // the last column that found a colour taken
    // A column without a colour yet holds n and so stamps taken(n). That does no harm: before step
    // i at most i - 1 colours exist, so the search below reads no further than n - 1.
    std::fill_n(colour.begin(), n, n);
    ncol = 0;
    for (int i = 1; i <= n; ++i) {
        const int c = order(i);
        for (int p = iat(c); p < iat(c + 1); ++p) {
            const int row = std::abs(jat(p));
            for (int q = ia(row); q < ia(row + 1); ++q)
                if (conflict(c, jat(p), ja(q))) taken(colour(std::abs(ja(q)))) = i;
        }
        // Stamps of earlier steps differ from i, so taken needs no clearing. With ncol = 3 and
        // colours 1 and 3 stamped, free stops at 2; with all three stamped it ends at 4 and opens
        // a group.
        int free = 1;
        while (free <= ncol && taken(free) == i) ++free;
        ncol = std::max(ncol, free);
        colour(c) = free;
    }
}

void first_group(cints candidates, int n, cints ia, cints ja, cints iat, cints jat, ints state, int& count,
                 ints list) {
    ifill1(n, column_untouched, state);
    count = 0;
    for (const int c : candidates) {
        if (state(c) != column_untouched) continue;
        // Set before the rows are scanned, or the column would meet its own entry there and
        // exclude itself.
        state(c) = column_taken;
        list(++count) = c;
        for (int t = iat(c); t < iat(c + 1); ++t)
            for (int k = ia(jat(t)); k < ia(jat(t) + 1); ++k)
                if (ja(k) > 0 && state(ja(k)) == column_untouched) state(ja(k)) = column_excluded;
    }
}

}  // namespace

void clrcol0(int n, cints ia, cints ja, cints iat, cints jat, cints order, ints colour, int& ncol) {
    colour_columns(n, ia, ja, iat, jat, order, colour, ncol, [](int, int, int) { return true; });
}

void clrcol1(int n, cints ia, cints ja, cints iat, cints jat, cints order, ints colour, int& ncol) {
    colour_columns(n, ia, ja, iat, jat, order, colour, ncol, [](int c, int b, int j) {
        // For c = 5 and b = 3, j = -7 still conflicts; for c = 3 it does not. With b = -3, j = 7
        // conflicts, but -7 and the diagonal 3 do not.
        return (j >= 0 || b > 0 && b != c) && !(b < 0 && std::abs(j) == -b);
    });
}

void colideg(int n, cints ia, cints ja, cints iat, cints jat, ints deg) { grpnbcnt(n, n, iat, jat, ia, ja, deg); }

// Filling one group after another gives a column the first group without an earlier neighbour, too.
void cpr(int n, cints ia, cints ja, cints iat, cints jat, int& ngroup, ints group) try {
    Array<int> natural(n);
    iident(n, natural);
    clrcol0(n, ia, ja, iat, jat, natural, group, ngroup);
} catch (const std::bad_alloc&) { fail_to_allocate("cpr"); }

void cg4_s(int m, int n, cints ia, ints ja, creals a, cints iat, cints jat, ints group, int& ngroup, int& bound,
           int& zero, int option) try {
    zero = bound = 0;
    // Columns that meet in one row need different groups, so a row with 4 entries forces at least
    // 4.
    for (int i = 1; i <= m; ++i) bound = std::max(bound, ia(i + 1) - ia(i));
    Array<int> degree(n), order(n), trial(n);
    grpnbcnt(m, n, iat, jat, ia, ja, degree);

    int clique;
    slorda(n, jat, iat, ja, ia, degree, order, clique);
    // The marks must be gone before the later trials, which then compare strictly orthogonal
    // groupings.
    if (option == relaxed_grouping) negmark(m, ia, ja, a);
    clrcol(n, ia, ja, iat, jat, order, group, ngroup);
    if (option == relaxed_grouping) negunmk(m, ia, ja);
    bound = std::max(bound, clique);
    if (ngroup == bound) return;

    // Colours into trial, so that group survives unless the new count is strictly smaller; a tie
    // keeps the earlier grouping.
    const auto order_does_better = [&] {
        int count;
        clrcol(n, ia, ja, iat, jat, order, trial, count);
        if (count >= ngroup) return false;
        ngroup = count;
        icopy1(n, trial, group);
        return true;
    };
    idorda(m, n, jat, iat, ja, ia, degree, order, clique);
    bound = std::max(bound, clique);
    if (order_does_better() && ngroup == bound) return;

    largest_first(n, degree, order);
    order_does_better();
} catch (const std::bad_alloc&) { fail_to_allocate("cg4_s"); }

void mfcount(int n, cints ia, ints ja, creals a, cints iat, cints jat, int& ngroup, ints group, int& zero,
             int option) {
    int bound;
    cg4_s(n, n, ia, ja, a, iat, jat, group, ngroup, bound, zero, option);
}

void indset(int n, cints ia, cints ja, cints iat, cints jat, ints state, int& count, ints list, cints flags) {
    // Filled in ascending order, which makes the choice run from the left; without any flag, count
    // ends at 0.
    Array<int> flagged;
    for (int j = 1; j <= n; ++j)
        if (flags(j) != 0) flagged.append(j);
    first_group(flagged, n, ia, ja, iat, jat, state, count, list);
}

void indsetp(int n, cints ia, cints ja, cints iat, cints jat, ints state, int& count, ints list, cints order) {
    first_group(order.part(1, n), n, ia, ja, iat, jat, state, count, list);
}

}  // namespace torvenix
