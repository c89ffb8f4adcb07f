#include <algorithm>

#include "kx4/matching/search_front.h"
#include "kx4/matching/transversal.h"
#include "kx4/matching/transversal_kernels.h"

namespace torvenix {
namespace {

struct CheapestTransversal {
    const int n;
    const cints ip, irn;
    const creals cost;
    const ints iperm;
    int& num;
    const reals u;  ///< row values; cost(k) - u(row) is a reduced cost

    Array<int> entry = Array<int>(n, 0);              ///< place of the matched entry of a column, 0 when it is free
    Array<bool> is_dead_end = Array<bool>(n, false);  ///< no free row can be reached from this one, nor ever will

    void match(int column, int k) {
        entry(column) = k;
        iperm(irn(k)) = column;
    }
    bool is_free(int row) const { return iperm(row) == 0; }
    double reduced(int k) const { return cost(k) - u(irn(k)); }

    void match_cheapest_entries_of_rows();
    void match_over_one_column();
    bool match_by_shortest_paths(std::int64_t most_visits);
    void match_tight_entries();
    void column_values(reals v) const;
};

/// Every row has an entry of reduced cost 0. Its column takes it when it is still free.
void CheapestTransversal::match_cheapest_entries_of_rows() {
    Array<int> column_of(n, 0), cheapest(n);
    for (int i = 1; i <= n; ++i) u(i) = no_path;
    for (int j = 1; j <= n; ++j)
        for (int k = ip(j); k < ip(j + 1); ++k) {
            const int i = irn(k);
            if (!(cost(k) <= u(i))) continue;
            u(i) = cost(k);
            column_of(i) = j;
            cheapest(i) = k;
        }
    for (int i = 1; i <= n; ++i) {
        if (column_of(i) == 0 || entry(column_of(i)) != 0) continue;
        match(column_of(i), cheapest(i));
        ++num;
    }
}

/// A free column takes its cheapest row; when that is taken, its column may have another one that costs as little.
void CheapestTransversal::match_over_one_column() {
    Array<double> cheapest(n, 0.0);  // reduced cost of a column's cheapest entry
    Array<int> next(n);              // where the scan of a column for a free row goes on
    for (int j = 1; j <= n; ++j) next(j) = ip(j);

    const auto another_row = [&](int column) {
        const int end = ip(column + 1);
        for (int& k = next(column); k < end; ++k)
            if (is_free(irn(k)) && reduced(k) <= cheapest(column)) return k++;
        return 0;
    };
    for (int j = 1; j <= n; ++j) {
        if (entry(j) != 0) continue;
        double least = no_path;
        int best = 0;
        for (int k = ip(j); k < ip(j + 1); ++k) {
            const double r = reduced(k);
            if (r < least || r == least && (best == 0 || is_free(irn(k)) && !is_free(irn(best)))) {
                least = r;
                best = k;
            }
        }
        if (best == 0) continue;
        cheapest(j) = least;
        for (int k = best; k < ip(j + 1); ++k) {
            if (reduced(k) > least) continue;
            if (!is_free(irn(k))) {
                const int column = iperm(irn(k)), other = another_row(column);
                if (other == 0) continue;
                match(column, other);
            }
            match(j, k);
            next(j) = k + 1;
            ++num;
            break;
        }
    }
}

/// Searches a path for one column after the other; false when it had to visit too many rows.
bool CheapestTransversal::match_by_shortest_paths(std::int64_t most_visits) {
    std::int64_t visits = 0;
    Array<double> distance(n, no_path);  // of a row from the free column, along reduced costs
    Array<int> reached_by(n);            // place of the entry by which the row of a matched column was reached
    Array<int> reached_from(n);          // the column of that entry
    SearchFront<false> front(n, distance);

    for (int root = 1; root <= n; ++root) {
        if (entry(root) != 0) continue;
        if (visits >= most_visits) return false;
        double shortest = no_path;  // path to a free row
        int last = 0, last_column = 0;
        double frontier = no_path;  // rows up to this distance are final

        for (int k = ip(root); k < ip(root + 1); ++k) {
            const double d = reduced(k);
            if (!(d < shortest) || is_dead_end(irn(k))) continue;
            if (is_free(irn(k))) {
                shortest = d;
                last = k;
                last_column = root;
            } else {
                distance(irn(k)) = d;
                if (d < frontier) frontier = d;
            }
        }
        for (int k = ip(root); k < ip(root + 1); ++k) {
            const int i = irn(k);
            if (distance(i) == no_path) continue;
            if (distance(i) >= shortest) {
                distance(i) = no_path;
                continue;
            }
            if (distance(i) <= frontier) front.finish(i);
            else front.improve(i);
            reached_by(iperm(i)) = k;
            reached_from(iperm(i)) = root;
        }

        for (;;) {
            if (front.none_waits()) {
                if (front.heap_is_empty() || front.best_key() >= shortest) break;
                frontier = front.best_key();
                front.finish_up_to(frontier);
            }
            const int row = front.next_row();
            if (distance(row) >= shortest) break;
            front.scan_next();
            ++visits;
            const int column = iperm(row);
            const double so_far = distance(row) - cost(entry(column)) + u(row);
            for (int k = ip(column); k < ip(column + 1); ++k) {
                const int i = irn(k);
                if (front.is_scanned(i) || is_dead_end(i)) continue;
                const double d = so_far + cost(k) - u(i);
                if (!(d < shortest)) continue;
                if (is_free(i)) {
                    shortest = d;
                    last = k;
                    last_column = column;
                } else if (d < distance(i) && !front.is_final(i)) {
                    distance(i) = d;
                    if (d <= frontier) front.finish(i);
                    else front.improve(i);
                    reached_by(iperm(i)) = k;
                    reached_from(iperm(i)) = column;
                }
            }
        }

        if (last != 0) {
            ++num;
            int k = last;
            for (int j = last_column;; j = reached_from(j)) {
                const int before = j == root ? 0 : reached_by(j);
                match(j, k);
                if (before == 0) break;
                k = before;
            }
            front.for_each_scanned([&](int row) { u(row) += distance(row) - shortest; });
        }
        front.clear([&](int row) {
            distance(row) = no_path;
            if (last == 0) is_dead_end(row) = true;
        });
    }
    return true;
}

/// Matches as many columns as possible to their cheapest rows, all at a time, which helps where many cost the same.
void CheapestTransversal::match_tight_entries() {
    Array<int> rows, starts(n), lengths(n);
    for (int j = 1; j <= n; ++j) {
        double least = entry(j) != 0 ? reduced(entry(j)) : no_path;
        for (int k = ip(j); k < ip(j + 1) && entry(j) == 0; ++k)
            if (!is_dead_end(irn(k))) least = std::min(least, reduced(k));
        starts(j) = static_cast<int>(rows.size()) + 1;
        for (int k = ip(j); k < ip(j + 1); ++k)
            if (reduced(k) <= least && !is_dead_end(irn(k))) rows.append(irn(k));
        lengths(j) = static_cast<int>(rows.size()) + 1 - starts(j);
    }
    num += enlarge_transversal(n, rows, starts, lengths, iperm);
    entry.fill(0);  // a column may have lost its row to another one
    for (int j = 1; j <= n; ++j)
        for (int k = ip(j); k < ip(j + 1); ++k)
            if (iperm(irn(k)) == j) entry(j) = k;
}

void CheapestTransversal::column_values(reals v) const {
    for (int j = 1; j <= n; ++j) v(j) = entry(j) != 0 ? reduced(entry(j)) : 0;
    for (int i = 1; i <= n; ++i)
        if (is_free(i)) u(i) = 0;
}

}  // namespace

void wt64spa(int n, cints ip, cints irn, creals cost, ints iperm, int& num, reals u, reals v,
             std::int64_t patience) {
    for (int i = 1; i <= n; ++i) iperm(i) = 0;
    num = 0;
    CheapestTransversal t{n, ip, irn, cost, iperm, num, u};
    t.match_cheapest_entries_of_rows();
    if (num < n) t.match_over_one_column();
    for (std::int64_t most = std::max<std::int64_t>(patience, 1); num < n && !t.match_by_shortest_paths(most);
         most *= 2)
        t.match_tight_entries();
    t.column_values(v);
    if (num < n) complete_transversal(n, iperm);
}

}  // namespace torvenix
