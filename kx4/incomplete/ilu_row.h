// The row that an incomplete LU factorization works on. The members of the ILU family differ in what they drop, how
// they limit a row and which pivot they take; to load a row, combine it with earlier ones and store it is common.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <utility>

#include "kx4/common/sorts.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// The arrays of a factor, see ilu0.h. They grow with the rows.
struct IluFactor {
    Array<int>&pointer, &diagonal, &column;
    Array<double>& value;

    IluFactor(int n, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind, Array<double>& pcval)
        : pointer(pcptr), diagonal(pcdpos), column(pcind), value(pcval) {
        pointer.resize(n + 1);
        diagonal.resize(n + 1);
        pointer(1) = 1;
    }
    double reciprocal_pivot(int k) const { return value(diagonal(k)); }
};

/// The columns as they are numbered in the matrix.
struct GivenOrder {
    static int old_of(int column) { return column; }
    static int new_of(int column) { return column; }
};
/// The columns as pivoting has renumbered them: perm(new) = old, inverse(old) = new.
struct PivotOrder {
    ints perm, inverse;

    PivotOrder(ints perm, ints inverse) : perm(perm), inverse(inverse) {
        for (int j = 1; j <= perm.size(); ++j) perm(j) = inverse(j) = j;
    }
    int old_of(int column) const { return perm(column); }
    int new_of(int column) const { return inverse(column); }
    void exchange(int i, int j) {
        std::swap(perm(i), perm(j));
        inverse(perm(i)) = i;
        inverse(perm(j)) = j;
    }
    void renumber(ints columns) const {
        for (int& column : columns) column = inverse(column);
    }
};

/// Entries carry the old numbers of their columns, here and in the factor while it grows; the new numbers say what
/// is left of the diagonal and what is eliminated next.
template <class Order = GivenOrder>
class IluRow {
public:
    explicit IluRow(int n, Order order = {})
        : n_(n), order_(order), place_(n, 0), column_(n), value_(n), heap_(n), kept_column_(n), kept_value_(n) {}

    /// Begins row i with the entries of the matrix that are not below the threshold. The diagonal entry is there in
    /// any case.
    void load(int i, cints columns, creals values, double threshold) {
        i_ = i;
        lower_ = upper_ = waiting_ = kept_ = 0;
        append(order_.old_of(i), 0);
        for (int k = 1; k <= columns.size(); ++k)
            if (order_.new_of(columns(k)) == i) value_(1) = values(k);
            else if (!(std::abs(values(k)) < threshold)) append(columns(k), values(k));
    }
    int lower() const { return lower_; }      ///< entries so far left of the diagonal, eliminated or not
    int upper() const { return upper_ - 1; }  ///< entries so far right of it

    /// The next column to eliminate; 0 when nothing is left of the diagonal.
    int next() {
        if (waiting_ == 0) return 0;
        std::pop_heap(heap_.begin(), heap_.begin() + waiting_, std::greater<>());
        return heap_(waiting_--);
    }
    /// Whether the entry in column k was among the first `count` left of the diagonal.
    bool is_among_first(int count, int k) const { return place_(order_.old_of(k)) > n_ - count; }
    /// Place of a column of the matrix among upper_values(); 0 for one left of the diagonal, once that is
    /// eliminated.
    int place_of(int column) const { return place_(column); }
    /// Removes the entry in column k.
    double take(int k) { return value_(std::exchange(place_(order_.old_of(k)), 0)); }
    /// Makes the multiplier of row k an entry of L.
    void keep(int k, double multiplier) {
        kept_column_(++kept_) = order_.old_of(k);
        kept_value_(kept_) = multiplier;
    }

    /// Subtracts a multiple of the factor's entries at first .. end-1. Where the row has no entry, the term becomes
    /// one unless it is below the threshold.
    void subtract(double multiplier, const IluFactor& factor, int first, int end, double threshold) {
        for (int k = first; k < end; ++k) {
            const double term = multiplier * factor.value(k);
            if (const int place = place_(factor.column(k))) value_(place) -= term;
            else if (!(std::abs(term) < threshold)) append(factor.column(k), -term);
        }
    }
    /// The same without fill.
    void subtract(double multiplier, const IluFactor& factor, int first, int end) {
        for (int k = first; k < end; ++k)
            if (const int place = place_(factor.column(k))) value_(place) -= multiplier * factor.value(k);
    }

    /// Adds a term to the entry in a column of the matrix; true when that is fill.
    bool add(int column, double term) {
        const int place = place_(column);
        if (place != 0) value_(place) += term;
        else append(column, term);
        return place == 0;
    }

    /// Ends the elimination. What is stored may then be limited, and its pivot chosen.
    void finish() {
        for (int k = 1; k <= upper_; ++k) place_(column_(k)) = 0;
    }
    /// Keeps the largest entries on either side of the diagonal.
    void limit(std::int64_t lower, std::int64_t upper) {
        const int l = static_cast<int>(std::min<std::int64_t>(kept_, lower));
        const int u = static_cast<int>(std::min<std::int64_t>(upper_ - 1, upper));
        absplit(kept_value_, kept_column_, kept_, l);
        absplit(value_.from(2), column_.from(2), upper_ - 1, u);
        kept_ = l;
        upper_ = u + 1;
    }
    /// The diagonal entry, then those right of it.
    reals upper_values() { return value_.part(1, upper_); }
    cints upper_columns() const { return column_.part(1, upper_); }
    double pivot() const { return value_(1); }
    /// Place of the first entry of largest magnitude among them.
    int largest() const {
        int best = 1;
        for (int k = 2; k <= upper_; ++k)
            if (std::abs(value_(k)) > std::abs(value_(best))) best = k;
        return best;
    }
    /// Exchanges the diagonal column with that of entry `place` right of it.
    void exchange(int place) {
        order_.exchange(i_, order_.new_of(column_(place)));
        std::swap(column_(1), column_(place));
        std::swap(value_(1), value_(place));
    }

    /// Appends the row to the factor: L, the diagonal slot, U.
    void store(IluFactor& factor, double reciprocal_pivot) {
        const std::int64_t first = factor.pointer(i_), end = first + kept_ + upper_;
        if (end > std::numeric_limits<int>::max()) throw std::bad_alloc();
        if (factor.column.size() < end - 1) factor.column.resize(end - 1);
        if (factor.value.size() < end - 1) factor.value.resize(end - 1);
        std::copy_n(kept_column_.begin(), kept_, &factor.column(first));
        std::copy_n(kept_value_.begin(), kept_, &factor.value(first));
        const std::int64_t diagonal = first + kept_;
        std::copy_n(column_.begin(), upper_, &factor.column(diagonal));
        std::copy_n(value_.begin(), upper_, &factor.value(diagonal));
        factor.value(diagonal) = reciprocal_pivot;
        factor.diagonal(i_) = static_cast<int>(diagonal);
        factor.pointer(i_ + 1) = static_cast<int>(end);
    }

private:
    void append(int column, double value) {
        const int number = order_.new_of(column);
        const int place = number < i_ ? n_ - lower_++ : ++upper_;
        place_(column) = place;
        column_(place) = column;
        value_(place) = value;
        if (number < i_) {
            heap_(++waiting_) = number;
            std::push_heap(heap_.begin(), heap_.begin() + waiting_, std::greater<>());
        }
    }

    int n_, i_ = 0;
    Order order_;
    // The work row: from the diagonal on at 1 .. upper_, left of it at n, n-1, ...; place_ says where a column is.
    Array<int> place_, column_;
    Array<double> value_;
    int lower_ = 0, upper_ = 0;
    Array<int> heap_;  // columns left of the diagonal that wait for their elimination
    int waiting_ = 0;
    Array<int> kept_column_;  // the row of L
    Array<double> kept_value_;
    int kept_ = 0;
};

}  // namespace torvenix
