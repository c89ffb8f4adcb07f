// The rows that a best-first search has met, each with a key: a heap of those whose key may still improve, and
// those whose key is final.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Both kinds share one array: the heap grows from its front, the final rows from its end. At equal keys the order
/// of the heap decides which of several equally good matchings is found.
template <bool largest_first>
class SearchFront {
public:
    /// The keys are the caller's, who resets them in clear(), before the next search begins.
    SearchFront(int n, creals key) : n_(n), key_(key), rows_(n), place_(n, 0) { begin(); }

    void begin() {
        heaped_ = 0;
        waiting_ = scanned_ = n_ + 1;
    }
    bool is_scanned(int row) const { return place_(row) >= scanned_; }
    bool is_final(int row) const { return place_(row) >= waiting_; }

    /// The key of the row has improved: it enters the heap or moves up in it.
    void improve(int row) {
        if (place_(row) == 0) place_(row) = ++heaped_;
        wt64hup(row, place_(row));
    }
    /// No path can better the key of the row any more.
    void finish(int row) {
        if (place_(row) != 0) wt64hdel(place_(row));
        rows_(--waiting_) = row;
        place_(row) = waiting_;
    }

    bool heap_is_empty() const { return heaped_ == 0; }
    double best_key() const { return key_(rows_(1)); }
    /// Every row of the heap that is at least as good as `key` becomes final.
    void finish_up_to(double key) {
        while (heaped_ > 0 && !better(key, best_key())) {
            const int row = rows_(1);
            wt64hpop();
            rows_(--waiting_) = row;
            place_(row) = waiting_;
        }
    }

    bool none_waits() const { return waiting_ == scanned_; }
    int next_row() const { return rows_(scanned_ - 1); }  ///< the final row to be scanned next
    void scan_next() { --scanned_; }

    template <class Visit>
    void for_each_scanned(Visit visit) const {
        for (int p = scanned_; p <= n_; ++p) visit(rows_(p));
    }
    /// Visits every row that the search met and forgets it.
    template <class Visit>
    void clear(Visit visit) {
        for (int p = 1; p <= heaped_; ++p) place_(rows_(p)) = 0, visit(rows_(p));
        for (int p = waiting_; p <= n_; ++p) place_(rows_(p)) = 0, visit(rows_(p));
        begin();
    }

private:
    static bool better(double a, double b) { return largest_first ? a > b : a < b; }

    void put(int row, int p) {
        rows_(p) = row;
        place_(row) = p;
    }
    /// Places a row at p or above, and returns where.
    int wt64hup(int row, int p) {
        for (; p > 1 && better(key_(row), key_(rows_(p / 2))); p /= 2) put(rows_(p / 2), p);
        put(row, p);
        return p;
    }
    /// Places a row at p or below.
    void sink(int row, int p) {
        for (int child = 2 * p; child <= heaped_; child = 2 * p) {
            if (child < heaped_ && better(key_(rows_(child + 1)), key_(rows_(child)))) ++child;
            if (!better(key_(rows_(child)), key_(row))) break;
            put(rows_(child), p);
            p = child;
        }
        put(row, p);
    }
    void wt64hpop() {
        const int last = rows_(heaped_--);
        if (heaped_ > 0) sink(last, 1);
    }
    void wt64hdel(int p) {
        const int last = rows_(heaped_--);
        if (p <= heaped_) sink(last, wt64hup(last, p));
    }

    const int n_;
    const creals key_;
    Array<int> rows_;
    Array<int> place_;  ///< of a row in rows_, 0 when the search has not met it
    int heaped_, waiting_, scanned_;
};

}  // namespace torvenix
