// The column that a left-looking biconjugation works on, and the finished columns that still have to change it.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>

#include "kx4/common/sorts.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// A matrix in compressed rows, or in compressed columns.
struct Compressed {
    cints ptr, ind;
    creals val;

    cints indices(int i) const { return ind.part(ptr(i), ptr(i + 1) - ptr(i)); }
    creals values(int i) const { return val.part(ptr(i), ptr(i + 1) - ptr(i)); }
};

/// A packed column whose own index comes first. Nothing it does costs n.
class WorkColumn {
public:
    explicit WorkColumn(int n) : absent_(n + 1), place_(n, absent_), index_(n), value_(n + 1), changed_(n) {
        value_(absent_) = 0;
    }

    /// Begins column i as a unit vector.
    void begin(int i) {
        size_ = 0;
        threshold_ = 0;
        append(i, 1);
    }
    int size() const { return size_; }
    cints indices() const { return index_.part(1, size_); }
    reals values() { return value_.part(1, size_); }

    bool meets(cints indices) const {
        return std::any_of(indices.begin(), indices.end(), [&](int k) { return place_(k) != absent_; });
    }
    double dot(cints indices, creals values) const {
        double sum = 0;
        for (int k = 1; k <= indices.size(); ++k) sum += values(k) * value_(place_(indices(k)));
        return sum;
    }
    double sum_of_magnitudes() const {
        double sum = 0;
        for (int s = 1; s <= size_; ++s) sum += std::abs(value_(s));
        return sum;
    }

    /// Subtracts a multiple of a packed column, then drops what is below the threshold, except the own index.
    /// Returns the number of entries that were there before; fill stands behind them.
    int subtract(double multiple, cints indices, creals values, double threshold) {
        bool small = threshold > threshold_;  // then an old entry may be too
        for (int k = 1; k <= indices.size(); ++k) {
            const int place = place_(indices(k));
            const double value = changed_(k) = value_(place) - multiple * values(k);
            if (place == absent_) continue;
            value_(place) = value;
            small |= !(std::abs(value) >= threshold);
        }
        threshold_ = threshold;
        if (small) drop();
        const int kept = size_;
        for (int k = 1; k <= indices.size(); ++k)
            if (place_(indices(k)) == absent_ && std::abs(changed_(k)) >= threshold)
                append(indices(k), changed_(k));
        return kept;
    }

    /// Ends the work on the column; what is left of it may be scaled, limited and stored.
    void finish() {
        for (const int k : indices()) place_(k) = absent_;
    }
    /// Keeps the own index and the largest other entries.
    void limit(int size) {
        if (size >= size_) return;
        absplit(value_.from(2), index_.from(2), size_ - 1, size - 1);
        size_ = size;
    }

private:
    void drop() {
        const int before = size_;
        size_ = 1;
        for (int s = 2; s <= before; ++s) {
            place_(index_(s)) = absent_;
            if (std::abs(value_(s)) >= threshold_) append(index_(s), value_(s));
        }
    }
    void append(int index, double value) {
        place_(index) = ++size_;
        index_(size_) = index;
        value_(size_) = value;
    }

    int absent_;  // the place of every index that is not there; its value is 0
    int size_ = 0;
    double threshold_ = 0;  // of the last update; what is stored reaches it
    Array<int> place_, index_;
    Array<double> value_;
    Array<double> changed_;  // values of the last update, in its order
};

/// The columns j < i whose row of the matrix meets column i, in increasing order, while fill makes column i grow.
/// The matrix is given by rows and by columns, both sorted.
class PartnerSearch {
public:
    PartnerSearch(int n, const Compressed& rows, const Compressed& columns)
        : rows_(rows), columns_(columns), seen_(n, 0), heap_(n) {}

    void begin(int i) {
        i_ = i;
        last_ = waiting_ = 0;
        admit(i);
    }
    /// Index k has come into the column.
    void admit(int k) {
        for (const int j : columns_.indices(k)) {
            if (j <= last_) continue;
            if (j >= i_) break;
            if (seen_(j) == i_) continue;
            seen_(j) = i_;
            heap_(++waiting_) = j;
            std::push_heap(heap_.begin(), heap_.begin() + waiting_, std::greater<>());
        }
    }
    /// 0 when there is none left. An index that was dropped from the column brings no partners.
    int next(const WorkColumn& column) {
        while (waiting_ > 0) {
            std::pop_heap(heap_.begin(), heap_.begin() + waiting_, std::greater<>());
            last_ = heap_(waiting_--);
            if (column.meets(rows_.indices(last_))) return last_;
        }
        return 0;
    }

private:
    Compressed rows_, columns_;
    int i_ = 0, last_ = 0;
    Array<int> seen_;  // the last column that had this partner
    Array<int> heap_;
    int waiting_ = 0;
};

}  // namespace torvenix
