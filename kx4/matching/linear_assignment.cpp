/*
 * Solves dense assignment problems, with the costs stored row after row, for the least sum or the
 * least largest cost. Both solvers first assign what they can greedily, then bring in each
 * remaining row by a search for the best path to a free column. The search records its path in
 * reached_from, and augment shifts the assignments along it. row_of and column_of are the caller's
 * arrays and change together, so that they stay inverse to each other.
 */
#include "kx4/matching/linear_assignment.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"

namespace torvenix {
namespace {

/// Costs, and an assignment that grows; 0 marks a free row or column.
template <class Cost>
struct Assignment {
    const int n;
    const View<const Cost> costs;
    const ints row_of, column_of;
    Array<int> reached_from;  ///< the row before a column on its path

    Assignment(int order, View<const Cost> cost, ints rowofcol, ints colofrow)
        : n(order), costs(cost), row_of(rowofcol), column_of(colofrow), reached_from(order, 0) {
        ifill1(n, 0, row_of);
        ifill1(n, 0, column_of);
    }
    // The index is formed in 64 bits: at n = 50000 it reaches 2.5 billion, beyond a 32-bit int.
    Cost cost(int r, int k) const { return costs((r - 1) * std::int64_t{n} + k); }
    void assign_if_free(int r, int k) {
        if (column_of(r) != 0 || row_of(k) != 0) return;
        column_of(r) = k;
        row_of(k) = r;
    }
    /// Assigns anew along the path that leads from a free row to the free column k.
    void augment(int k) {
        while (k != 0) {
            row_of(k) = reached_from(k);
            // The row takes column k and gives up its old one, which is served next; the free row
            // gives up 0, which ends the loop. If free row 3 reached column 1, held by row 2, and
            // row 2 reached column 4, then row 2 moves to 4 and row 3 gets 1.
            k = std::exchange(column_of(row_of(k)), k);
        }
    }
};

/// The least sum; all arithmetic is that of `Sum`.
template <class Cost, class Sum>
struct LeastSum {
    Assignment<Cost> a;
    // Prices of rows and columns. With eps 0, cost(r, k) - u(r) - v(k) is kept at 0 or more, and
    // at 0 for assigned pairs, which is what proves the sum least.
    const View<Sum> u, v;
    const Sum eps;

    Sum solve() {
        reduce_rows();
        reduce_columns();
        for (int r = 1; r <= a.n; ++r)
            for (int k = 1; k <= a.n && a.column_of(r) == 0; ++k)
                if (cost(r, k) - u(r) - v(k) <= -eps) a.assign_if_free(r, k);
        for (int r = 1; r <= a.n; ++r)
            if (a.column_of(r) == 0) assign_by_shortest_path(r);
        Sum total = 0;
        for (int r = 1; r <= a.n; ++r) total += cost(r, a.column_of(r));
        return total;
    }

    Sum cost(int r, int k) const { return a.cost(r, k); }

    void reduce_rows() {
        for (int r = 1; r <= a.n; ++r) {
            int cheapest = 1;
            for (int k = 2; k <= a.n; ++k)
                if (cost(r, k) - cost(r, cheapest) < eps) cheapest = k;
            u(r) = cost(r, cheapest);
            a.assign_if_free(r, cheapest);
        }
    }

    void reduce_columns() {
        Array<int> cheapest(a.n, 0);
        // A taken column holds the cheapest entry of its row, so 0 is its price already, and the
        // loop below passes over it.
        for (int k = 1; k <= a.n; ++k) v(k) = a.row_of(k) != 0 ? 0 : std::numeric_limits<Sum>::max();
        for (int r = 1; r <= a.n; ++r)
            for (int k = 1; k <= a.n; ++k) {
                if (!(v(k) > eps && cost(r, k) - u(r) < v(k) - eps)) continue;
                v(k) = cost(r, k) - u(r);
                cheapest(k) = r;
            }
        for (int k = 1; k <= a.n; ++k)
            if (cheapest(k) != 0) a.assign_if_free(cheapest(k), k);
    }

    // Dijkstra's method on costs less prices. With rows 1 2 and 1 4, row 1 holds column 1 at
    // first; row 2 reaches column 2 through row 1 at distance 0, not 2 directly, and the sum is 3
    // instead of 5.
    void assign_by_shortest_path(int r) {
        Array<Sum> distance(a.n);
        Array<bool> scanned(a.n, false);
        for (int k = 1; k <= a.n; ++k) distance(k) = cost(r, k) - u(r) - v(k);
        a.reached_from.fill(r);
        int nearest;
        while (const int i = a.row_of(nearest = nearest_column(distance, scanned))) {
            scanned(nearest) = true;
            for (int k = 1; k <= a.n; ++k) {
                const Sum through = distance(nearest) + cost(i, k) - u(i) - v(k);
                if (scanned(k) || !(through < distance(k) - eps)) continue;
                distance(k) = through;
                a.reached_from(k) = i;
            }
        }
        const Sum length = distance(nearest);
        u(r) += length;
        // A row gains what its column loses, so assigned pairs stay at 0. row_of must still name
        // the old holders here, hence augment comes last.
        for (int k = 1; k <= a.n; ++k) {
            if (scanned(k)) u(a.row_of(k)) += length - distance(k);
            if (distance(k) < length - eps) v(k) += distance(k) - length;
        }
        a.augment(nearest);
    }

    int nearest_column(const Array<Sum>& distance, const Array<bool>& scanned) const {
        int nearest = 0;
        for (int k = 1; k <= a.n; ++k)
            if (!scanned(k) && (nearest == 0 || distance(k) < distance(nearest) - eps)) nearest = k;
        return nearest;
    }
};

/// The least largest cost: a bound that rises only when a row cannot be assigned below it.
struct LeastLargest {
    Assignment<int> a;
    int bound = 0;
    Array<int> columns = {};  ///< the free ones first

    int solve() {
        if (a.n < 1) return 0;
        bound = lower_bound();
        assign_greedily();
        iident(a.n, columns);
        // lowest_column relies on this order: columns(1) is free as long as some row is, and the
        // first taken column marks the end of the free ones.
        std::ranges::stable_partition(columns, [&](int k) { return a.row_of(k) == 0; });
        for (int r = 1; r <= a.n; ++r)
            if (a.column_of(r) == 0) assign_by_lowest_path(r);
        return bound;
    }

    /// Every row and every column must take one of its entries.
    int lower_bound() const {
        // Rows use places 1..n, columns n + 1..2n. Rows 1 2 and 1 4 have the minima 1, 1 and 1, 2,
        // so the bound starts at 2.
        Array<int> least(2 * a.n, std::numeric_limits<int>::max());
        for (int r = 1; r <= a.n; ++r)
            for (int k = 1; k <= a.n; ++k)
                for (const int line : {r, a.n + k}) least(line) = std::min(least(line), a.cost(r, k));
        return std::ranges::max(least);
    }

    /// Rows and columns with few entries within the bound come first.
    void assign_greedily() {
        Array<int> rows(a.n), in_row(a.n, 0), in_column(a.n, 0);
        for (int r = 1; r <= a.n; ++r)
            for (int k = 1; k <= a.n; ++k)
                if (a.cost(r, k) <= bound) ++in_row(r), ++in_column(k);
        iident(a.n, rows);
        columns = rows;
        isrtic(in_row, rows, a.n);
        isrtic(in_column, columns, a.n);
        for (const int r : rows)
            for (const int k : columns)
                if (a.cost(r, k) <= bound) a.assign_if_free(r, k);
    }

    void assign_by_lowest_path(int r) {
        Array<int> height(a.n);  // the largest cost on the path to a column
        Array<bool> scanned(a.n, false);
        for (int k = 1; k <= a.n; ++k) height(k) = a.cost(r, k);
        a.reached_from.fill(r);
        int lowest;
        while (const int i = a.row_of(lowest = lowest_column(height, scanned))) {
            scanned(lowest) = true;
            for (int k = 1; k <= a.n; ++k) {
                const int through = std::max(height(lowest), a.cost(i, k));
                if (scanned(k) || through >= height(k)) continue;
                height(k) = through;
                a.reached_from(k) = i;
            }
        }
        bound = std::max(bound, height(lowest));
        const auto place = std::ranges::find(columns, lowest);
        // Puts the column behind the other free ones: 5, 2, 7 free and 1 taken become 5, 7, 2, 1
        // when 2 is chosen. augment must wait, as the search for the first taken column has to
        // pass over this one.
        std::rotate(place, place + 1, std::find_if(place, columns.end(), [&](int k) { return a.row_of(k) != 0; }));
        a.augment(lowest);
    }

    /// The best free column, unless an assigned one is better; within the bound the search goes no further.
    int lowest_column(cints height, const Array<bool>& scanned) const {
        int lowest = columns(1);
        for (const int k : columns) {
            // A column within the bound cannot raise it, so a lower one need not be sought.
            if (a.row_of(k) != 0 && height(lowest) <= bound) break;
            if (!scanned(k) && height(k) < height(lowest)) lowest = k;
        }
        return lowest;
    }
};

}  // namespace

// Costs are widened to 64 bits before they are added or subtracted, and integer arithmetic is
// exact, so eps can be 0.
void lsapi(int n, int, cints cost, std::int64_t& total, ints rowofcol, ints colofrow, View<std::int64_t> u,
           View<std::int64_t> v) {
    total = LeastSum<int, std::int64_t>{{n, cost, rowofcol, colofrow}, u, v, 0}.solve();
}

// Here a path replaces another only when it is shorter by more than eps, which keeps rounding from
// passing for a gain.
void lsapr(int n, int, View<const float> cost, float& total, ints rowofcol, ints colofrow, View<float> u,
           View<float> v, float eps) {
    total = LeastSum<float, float>{{n, cost, rowofcol, colofrow}, u, v, eps}.solve();
}

void lbapi(int n, int, cints cost, int& z, ints rowofcol, ints colofrow) {
    z = LeastLargest{{n, cost, rowofcol, colofrow}}.solve();
}

}  // namespace torvenix
