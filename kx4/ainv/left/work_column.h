// The column that a left-looking biconjugation works on, and the finished columns that still have to change it.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>

#include "kx4/common/sorts.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// A matrix in compressed rows, or in compressed columns; a pattern has no values.
struct Compressed {
    cints ptr, ind;
    creals val = {};

    cints indices(int i) const { return ind.part(ptr(i), ptr(i + 1) - ptr(i)); }
    creals values(int i) const { return val.part(ptr(i), ptr(i + 1) - ptr(i)); }
};

/// Whether the entry with which a column begins is dropped like any other.
enum class OwnIndex { stays, may_drop };

/// A packed column whose own index comes first, as long as it is there. Nothing it does costs n.
class WorkColumn {
public:
    explicit WorkColumn(int n, OwnIndex own = OwnIndex::stays)
        : absent_(n + 1),
          exempt_(own == OwnIndex::stays ? 1 : 0),
          place_(n, absent_),
          index_(n),
          value_(n + 1),
          changed_(n) {
        value_(absent_) = 0;
    }

    /// Begins column i as a unit vector.
    void begin(int i) {
        size_ = 0;
        add_unit_vector(i);
    }
    /// Index k is not in the column yet.
    void add_unit_vector(int k) {
        threshold_ = 0;
        append(k, 1);
    }
    int size() const { return size_; }
    cints indices() const { return index_.part(1, size_); }
    creals values() const { return value_.part(1, size_); }

    bool holds(int k) const { return place_(k) != absent_; }
    bool meets(cints indices) const {
        return std::any_of(indices.begin(), indices.end(), [&](int k) { return holds(k); });
    }
    double dot(cints indices, creals values) const {
        double sum = 0;
        for (int k = 1; k <= indices.size(); ++k) sum += values(k) * value_(place_(indices(k)));
        return sum;
    }
    /// The tolerance itself, or that part of the mean magnitude.
    double threshold(double tolerance, bool relative) const {
        if (!relative) return tolerance;
        double sum = 0;
        for (const double value : values()) sum += std::abs(value);
        return tolerance * sum / std::max(size_, 1);
    }

    void scale(double factor) {
        threshold_ = 0;
        for (int s = 1; s <= size_; ++s) value_(s) *= factor;
    }
    /// Subtracts a multiple of a packed column, then drops what is below the threshold; the others keep their
    /// order. Returns the number of entries that were there before; fill stands behind them.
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
    /// The same in one walk: only what changes is examined, and the last entry takes the place of a dropped one.
    template <class Fill>
    void subtract_at_once(double multiple, cints indices, creals values, double threshold, Fill tell_fill) {
        threshold_ = 0;
        for (int k = 1; k <= indices.size(); ++k) {
            const int place = place_(indices(k));
            const double value = value_(place) - multiple * values(k);
            if (place != absent_) {
                if (std::abs(value) < threshold) remove(place);
                else value_(place) = value;
            } else if (std::abs(value) >= threshold) {
                append(indices(k), value);
                tell_fill(indices(k));
            }
        }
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
        size_ = exempt_;
        for (int s = exempt_ + 1; s <= before; ++s) {
            place_(index_(s)) = absent_;
            if (std::abs(value_(s)) >= threshold_) append(index_(s), value_(s));
        }
    }
    void remove(int place) {
        place_(index_(size_)) = place;
        place_(index_(place)) = absent_;
        index_(place) = index_(size_);
        value_(place) = value_(size_--);
    }
    void append(int index, double value) {
        place_(index) = ++size_;
        index_(size_) = index;
        value_(size_) = value;
    }

    int absent_;  // the place of every index that is not there; its value is 0
    int exempt_;  // so many entries at the front are never dropped
    int size_ = 0;
    double threshold_ = 0;  // of the last update; what is stored reaches it
    Array<int> place_, index_;
    Array<double> value_;
    Array<double> changed_;  // values of the last update, in its order
};

/// x^T A y for packed vectors, from the rows of A that x names.
class BilinearForm {
public:
    explicit BilinearForm(int n) : product_(n, 0.0) {}

    double operator()(const Compressed& rows, cints x_indices, creals x, cints y_indices, creals y) {
        for (int k = 1; k <= x_indices.size(); ++k) {
            const cints row = rows.indices(x_indices(k));
            const creals values = rows.values(x_indices(k));
            for (int p = 1; p <= row.size(); ++p) product_(row(p)) += x(k) * values(p);
        }
        double sum = 0;
        for (int k = 1; k <= y_indices.size(); ++k) sum += y(k) * product_(y_indices(k));
        for (const int i : x_indices)
            for (const int j : rows.indices(i)) product_(j) = 0;
        return sum;
    }

private:
    Array<double> product_;  // x^T A; all zero in between
};

/// The columns j below a bound whose row of the matrix meets the working column, in increasing order, while fill
/// makes that column grow. The pattern of the matrix is given by rows and by columns, the columns sorted.
class PartnerSearch {
public:
    PartnerSearch(int n, const Compressed& rows, const Compressed& columns)
        : rows_(rows), columns_(columns), seen_(n, 0), heap_(n) {}

    /// For a column that begins with the index `start`; the same column may be built any number of times.
    void begin(int start, int bound) {
        ++search_;
        bound_ = bound;
        last_ = waiting_ = 0;
        admit(start);
    }
    void begin(int i) { begin(i, i); }
    /// Index k has come into the column.
    void admit(int k) {
        for (const int j : columns_.indices(k)) {
            if (j <= last_) continue;
            if (j >= bound_) break;
            if (seen_(j) == search_) continue;
            seen_(j) = search_;
            heap_(++waiting_) = j;
            std::push_heap(heap_.begin(), heap_.begin() + waiting_, std::greater<>());
        }
    }
    /// The partners up to j are done with.
    void pass(int j) { last_ = j; }
    /// 0 when there is none left. An index that was dropped from the column brings no partners:
    /// `column.meets(list)` tells whether it holds one of the listed indices.
    template <class Column>
    int next(const Column& column) {
        while (waiting_ > 0) {
            std::pop_heap(heap_.begin(), heap_.begin() + waiting_, std::greater<>());
            const int j = heap_(waiting_--);
            if (j > last_ && column.meets(rows_.indices(j))) return last_ = j;
        }
        return 0;
    }

private:
    Compressed rows_, columns_;
    int bound_ = 0, last_ = 0;
    std::int64_t search_ = 0;
    Array<std::int64_t> seen_;  // the last search that found this partner
    Array<int> heap_;
    int waiting_ = 0;
};

}  // namespace torvenix
