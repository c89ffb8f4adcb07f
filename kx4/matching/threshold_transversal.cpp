#include <algorithm>
#include <cmath>

#include "kx4/matching/transversal.h"
#include "kx4/matching/transversal_kernels.h"

namespace torvenix {
namespace {

/// The matrix is tested with leading entries of its columns, which are its largest ones. On the first `low` entries
/// of every column no matching of full size exists, on the first `high` ones there is one; those in between are
/// undecided, and `tested` is the number tried next.
struct ThresholdTransversal {
    const int n;
    const cints ip, irn;
    const creals a;
    const std::int64_t patience;

    Array<int> low = Array<int>(n), tested = Array<int>(n), high = Array<int>(n);
    Array<int> undecided = {};  ///< columns with low < high

    Array<int> column_of = Array<int>(n, 0);  ///< matching of the tested entries
    int size = 0;
    Array<int> free_columns = Array<int>(n);
    TransversalSearch search{n, irn, ip, tested, column_of};

    void list_free_columns();
    void wt64mxm(int target, int may_fail);
    int wt64split(cints from, cints to, double& value) const;
    void set_bounds(double above);
    void raise_threshold(double value);
    void lower_threshold(double value);
    int run(ints iperm);

    /// Calls change(column) and forgets the columns that are decided then.
    template <class Change>
    void for_each_undecided(Change change) {
        for (std::int64_t w = undecided.size(); w >= 1; --w) {
            const int j = undecided(w);
            change(j);
            if (low(j) < high(j)) continue;
            undecided(w) = undecided(undecided.size());
            undecided.resize(undecided.size() - 1);
        }
    }
};

void ThresholdTransversal::list_free_columns() {
    Array<bool> taken(n, false);
    for (const int j : column_of)
        if (j != 0) taken(j) = true;
    int count = 0;
    for (int j = 1; j <= n; ++j)
        if (!taken(j)) free_columns(++count) = j;
}

/// Enlarges the matching until it has the target size, or too many columns have failed for that.
void ThresholdTransversal::wt64mxm(int target, int may_fail) {
    const int candidates = n - size;
    int failed = 0, c = 1;
    for (; c <= candidates && size < target && failed <= may_fail; ++c) {
        if (search.visits() >= patience) {
            size += enlarge_transversal(n, irn, ip, tested, column_of);
            return list_free_columns();
        }
        const int j = free_columns(c);
        if (search.assign(j)) ++size;
        else free_columns(++failed) = j;
    }
    for (; c <= candidates; ++c) free_columns(++failed) = free_columns(c);
}

/// Collects up to ten distinct values of the entries between two marks of the undecided columns; returns their
/// number and sets `value` to the middle one.
int ThresholdTransversal::wt64split(cints from, cints to, double& value) const {
    double values[10];  // descending
    int count = 0;
    for (const int j : undecided)
        for (int k = ip(j) + from(j); k < ip(j) + to(j) && count < 10; ++k) {
            int p = count;
            while (p > 0 && values[p - 1] < a(k)) --p;
            if (p > 0 && values[p - 1] == a(k)) continue;
            std::copy_backward(values + p, values + count, values + count + 1);
            values[p] = a(k);
            ++count;
        }
    if (count > 0) value = values[(count - 1) / 2];
    return count;
}

/// Leaves the entries below `above` undecided.
void ThresholdTransversal::set_bounds(double above) {
    for (int j = 1; j <= n; ++j) {
        high(j) = tested(j);
        low(j) = 0;
        while (low(j) < high(j) && a(ip(j) + low(j)) >= above) ++low(j);
        if (low(j) < high(j)) undecided.append(j);
    }
}

/// Takes the entries below `value` out of the test, and out of the matching.
void ThresholdTransversal::raise_threshold(double value) {
    for_each_undecided([&](int j) {
        high(j) = tested(j);
        for (; tested(j) > low(j) && a(ip(j) + tested(j) - 1) < value; --tested(j)) {
            int& column = column_of(irn(ip(j) + tested(j) - 1));
            if (column != j) continue;
            column = 0;
            --size;
            free_columns(n - size) = j;
        }
    });
}

/// Takes the entries from `value` up into the test again.
void ThresholdTransversal::lower_threshold(double value) {
    for_each_undecided([&](int j) {
        low(j) = tested(j);
        while (tested(j) < high(j) && a(ip(j) + tested(j)) >= value) ++tested(j);
    });
}

int ThresholdTransversal::run(ints iperm) {
    for (int j = 1; j <= n; ++j) {
        free_columns(j) = j;
        tested(j) = ip(j + 1) - ip(j);
    }
    wt64mxm(n, n);
    const int full = size;

    // The best threshold lies in at_least .. above.
    double above = no_path, at_least = 0, threshold = 0;
    if (full == n) {
        for (int j = 1; j <= n; ++j) above = std::min(above, a(ip(j)));
        above += std::sqrt(std::numeric_limits<double>::epsilon()) * above;
    }
    set_bounds(above);
    for (;;) {
        if (size == full) {
            std::copy_n(column_of.begin(), n, iperm.begin());
            while (size == full) {
                at_least = threshold;
                if (above == at_least || wt64split(low, tested, threshold) <= 1) return full;
                raise_threshold(threshold);
            }
        } else {
            above = threshold;
            if (wt64split(tested, high, threshold) == 0 || threshold == at_least) return full;
            lower_threshold(threshold);
        }
        search.pattern_has_changed();
        wt64mxm(full, n - full);
    }
}

constexpr int short_column = 15;

/// Sorts down to pieces that are shorter than a short column.
void partially_sort(ints row, reals value, int first, int end) {
    while (end - first >= short_column) {
        // Of two different values the smaller one parts the piece.
        double key = value((first + end) / 2);
        int k = first;
        while (k < end && !(value(k) < key) && !(value(k) > key)) ++k;
        if (k == end) return;
        key = std::min(key, value(k));
        int middle = first;
        for (k = first; k < end; ++k) {
            if (!(value(k) > key)) continue;
            std::swap(value(k), value(middle));
            std::swap(row(k), row(middle));
            ++middle;
        }
        if (middle - first < end - middle) {
            partially_sort(row, value, first, middle);
            first = middle;
        } else {
            partially_sort(row, value, middle, end);
            end = middle;
        }
    }
}

}  // namespace

void wt64csort(int n, cints ip, ints irn, reals a) {
    for (int j = 1; j <= n; ++j) {
        partially_sort(irn, a, ip(j), ip(j + 1));
        for (int k = ip(j) + 1; k < ip(j + 1); ++k) {
            const double value = a(k);
            const int row = irn(k);
            int p = k;
            for (; p > ip(j) && a(p - 1) < value; --p) {
                a(p) = a(p - 1);
                irn(p) = irn(p - 1);
            }
            a(p) = value;
            irn(p) = row;
        }
    }
}

void wt64thr(int n, cints ip, cints irn, creals a, ints iperm, int& num, std::int64_t patience) {
    ThresholdTransversal t{n, ip, irn, a, patience};
    num = t.run(iperm);
    if (num < n) complete_transversal(n, iperm);
}

void match_by_thresholds(int n, cints ip, cints irn, creals a, ints iperm, int& num, std::int64_t patience) {
    const int entries = ip(n + 1) - 1;
    Array<int> rows(irn.part(1, entries));
    Array<double> magnitudes(entries);
    for (int k = 1; k <= entries; ++k) magnitudes(k) = std::fmax(0, std::abs(a(k)));  // 0 for NaN
    wt64csort(n, ip, rows, magnitudes);
    wt64thr(n, ip, rows, magnitudes, iperm, num, patience);
}

}  // namespace torvenix
