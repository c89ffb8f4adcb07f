// The core of sums and products: rows built from terms, several of which may fall into one column.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The terms of row i of A + B: those of A, then those of B. Terms go to take(j, ka, kb), with their column and
/// their positions in A and B, 0 for none; when it returns false, the row is left.
struct SumTerms {
    cints ia, ja, ib, jb;
    template <class Take>
    bool operator()(int i, Take take) const {
        for (int ka = ia(i), end = ia(i + 1); ka < end; ++ka)
            if (!take(ja(ka), ka, 0)) return false;
        for (int kb = ib(i), end = ib(i + 1); kb < end; ++kb)
            if (!take(jb(kb), 0, kb)) return false;
        return true;
    }
};

/// The terms a(ka) b(kb) of row i of A B.
struct ProductTerms {
    cints ia, ja, ib, jb;
    template <class Take>
    bool operator()(int i, Take take) const {
        for (int ka = ia(i), last = ia(i + 1); ka < last; ++ka) {
            const int row = ja(ka);
            for (int kb = ib(row), end = ib(row + 1); kb < end; ++kb)
                if (!take(jb(kb), ka, kb)) return false;
        }
        return true;
    }
};

/// Builds n rows, whose columns stand in the order in which they appear; add(place, fresh, ka, kb) takes every
/// term. Returns 0, or the first row that does not fit into `room` entries; the rows before it are complete.
template <class Terms, class Add>
int build_rows(int n, int ncol, const Terms& terms, ints ic, ints jc, int room, Add add) {
    Array<int> place(ncol, 0);  // of a column; one before the start of the running row is out of date
    int next = 1;
    ic(1) = 1;
    for (int i = 1; i <= n; ++i) {
        const int start = next;
        const bool fits = terms(i, [&](int j, int ka, int kb) {
            const bool fresh = place(j) < start;
            if (fresh) {
                if (next > room) return false;
                place(j) = next;
                jc(next++) = j;
            }
            add(place(j), fresh, ka, kb);
            return true;
        });
        if (!fits) return i;
        ic(i + 1) = next;
    }
    return 0;
}

/// What build_rows does with the terms: nothing for a pattern, c := the sums of the products a(ka) b(kb).
inline constexpr auto no_values = [](int, bool, int, int) {};
inline auto products_into(reals c, creals a, creals b) {
    return [=](int place, bool fresh, int ka, int kb) {
        const double term = a(ka) * b(kb);
        c(place) = fresh ? term : c(place) + term;
    };
}
/// c := the sums of a(ka) and factor b(kb).
inline auto sums_into(reals c, creals a, double factor, creals b) {
    return [=](int place, bool fresh, int ka, int kb) {
        const double term = ka ? a(ka) : factor * b(kb);
        c(place) = fresh ? term : c(place) + term;
    };
}

/// For measure_rows when only the sum is wanted.
inline constexpr auto no_count = [](int, int) {};
/// Calls count(i, length) for the rows that build_rows would build, and returns the sum of their lengths.
template <class Terms, class Count>
std::int64_t measure_rows(int n, int ncol, const Terms& terms, Count count) {
    Array<int> last_row(ncol, 0);  // that holds a column
    std::int64_t entries = 0;
    for (int i = 1; i <= n; ++i) {
        int length = 0;
        terms(i, [&](int j, int, int) {
            length += last_row(j) != i;
            last_row(j) = i;
            return true;
        });
        count(i, length);
        entries += length;
    }
    return entries;
}

}  // namespace torvenix
