#include <algorithm>
#include <cmath>

#include "kx4/matching/search_front.h"
#include "kx4/matching/transversal.h"
#include "kx4/matching/transversal_kernels.h"

namespace torvenix {
namespace {

/// Every matched entry is at least as large as the bottleneck, which is an upper bound of what can be reached: it
/// falls only when no better augmenting path is left.
struct BottleneckTransversal {
    const int n;
    const cints ip, irn;
    const creals a;
    const ints iperm;
    int& num;

    double bottleneck = no_path;
    Array<int> row_of = Array<int>(n, 0);

    void match(int row, int column) {
        iperm(row) = column;
        row_of(column) = row;
    }
    bool is_free(int row) const { return iperm(row) == 0; }

    void match_greedily();
    void match_over_one_column();
    bool match_by_widest_paths(std::int64_t patience);
};

void BottleneckTransversal::match_greedily() {
    Array<double> row_largest(n, 0.0);
    for (int j = 1; j <= n; ++j) {
        double largest = -1;
        int row = 0;
        for (int k = ip(j); k < ip(j + 1); ++k) {
            const int i = irn(k);
            const double value = std::abs(a(k));
            row_largest(i) = std::max(row_largest(i), value);
            if (row_of(j) != 0) continue;
            if (value >= bottleneck) {
                largest = bottleneck;
                if (!is_free(i)) continue;
                match(i, j);
                ++num;
            } else if (value > largest) {
                largest = value;
                row = i;
            }
        }
        if (largest < 0 || largest >= bottleneck) continue;
        bottleneck = largest;
        if (!is_free(row)) continue;
        match(row, j);
        ++num;
    }
    for (const double value : row_largest) bottleneck = std::min(bottleneck, value);
}

void BottleneckTransversal::match_over_one_column() {
    Array<int> next(n);  // where the scan of a column for a free row goes on
    for (int j = 1; j <= n; ++j) next(j) = ip(j);

    const auto another_row = [&](int column) {
        const int end = ip(column + 1);
        for (int& k = next(column); k < end; ++k)
            if (is_free(irn(k)) && std::abs(a(k)) >= bottleneck) return irn(k++);
        return 0;
    };
    for (int j = 1; j <= n; ++j) {
        if (row_of(j) != 0) continue;
        for (int k = ip(j); k < ip(j + 1); ++k) {
            if (std::abs(a(k)) < bottleneck) continue;
            const int i = irn(k);
            if (!is_free(i)) {
                const int column = iperm(i), other = another_row(column);
                if (other == 0) continue;
                match(other, column);
            }
            match(i, j);
            next(j) = k + 1;
            ++num;
            break;
        }
    }
}

/// False when the free rows lie so far away that thresholds get there sooner.
bool BottleneckTransversal::match_by_widest_paths(std::int64_t patience) {
    std::int64_t visits = 0;
    Array<double> width(n, -1.0);  // smallest magnitude on the best path from the free column to a row
    Array<int> reached_from(n);    // the column from which a matched column was reached
    SearchFront<true> front(n, width);

    for (int root = 1; root <= n; ++root) {
        if (row_of(root) != 0) continue;
        if (visits >= patience) return false;
        double widest = -1;  // path to a free row
        int last = 0, last_column = 0;

        /// Goes on from a column that is reached with width `so_far`; false when a free row ends the search.
        const auto scan = [&](int column, double so_far) {
            for (int k = ip(column); k < ip(column + 1); ++k) {
                const int i = irn(k);
                if (front.is_scanned(i)) continue;
                const double w = std::min(so_far, std::abs(a(k)));
                if (!(w > widest)) continue;
                if (is_free(i)) {
                    widest = w;
                    last = i;
                    last_column = column;
                    if (widest >= bottleneck) return false;
                } else if (width(i) < bottleneck && width(i) < w) {
                    width(i) = w;
                    if (w >= bottleneck) front.finish(i);
                    else front.improve(i);
                    reached_from(iperm(i)) = column;
                }
            }
            return true;
        };

        for (bool searching = scan(root, no_path); searching;) {
            if (front.none_waits()) {
                if (front.heap_is_empty() || widest >= front.best_key()) break;
                bottleneck = front.best_key();
                front.finish_up_to(bottleneck);
            }
            const int row = front.next_row();
            front.scan_next();
            ++visits;
            searching = scan(iperm(row), width(row));
        }

        if (last != 0) {
            bottleneck = std::min(bottleneck, widest);
            ++num;
            for (int i = last, j = last_column;; j = reached_from(j)) {
                const int before = row_of(j);
                match(i, j);
                if (j == root) break;
                i = before;
            }
        }
        front.clear([&](int row) { width(row) = -1; });
    }
    return true;
}

}  // namespace

void wt64btl(int n, cints ip, cints irn, creals a, ints iperm, int& num, std::int64_t patience) {
    for (int i = 1; i <= n; ++i) iperm(i) = 0;
    num = 0;
    BottleneckTransversal t{n, ip, irn, a, iperm, num};
    t.match_greedily();
    if (num < n) t.match_over_one_column();
    if (num < n && !t.match_by_widest_paths(patience))
        return match_by_thresholds(n, ip, irn, a, iperm, num, patience);
    if (num < n) complete_transversal(n, iperm);
}

}  // namespace torvenix
