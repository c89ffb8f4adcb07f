// The row that a left-looking incomplete Cholesky factorization works on, and the earlier rows that contribute to
// it. The members of the family differ in what they drop and in how they make up for it.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "kx4/common/sorts.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Writes a factor in the form of ict.h, row by row; its arrays grow with the rows.
class IcRows {
public:
    IcRows(int n, Array<int>& pointer, Array<int>& column, Array<double>& value)
        : pointer_(pointer),
          factor_column_(column),
          factor_value_(value),
          waiting_(n, 0),
          next_(n),
          place_(n, 0),
          column_(n),
          value_(n) {
        pointer_.resize(n + 1);
        pointer_(1) = 1;
    }

    /// Begins row i: subtracts what earlier rows contribute to it, and returns what they subtract from its
    /// diagonal.
    double gather(int i) {
        count_ = 0;
        double diagonal = 0;
        for (int k = waiting_(i), after; k != 0; k = after) {
            after = waiting_(k);
            const double entry = factor_value_(next_(k)), multiplier = entry * factor_value_(pointer_(k));
            diagonal += entry * multiplier;
            wait(k, next_(k) + 1);
            for (int e = next_(k); e < pointer_(k + 1); ++e) add(factor_column_(e), -multiplier * factor_value_(e));
        }
        return diagonal;
    }
    void add(int column, double value) {
        int& place = place_(column);
        if (place == 0) {
            place = ++count_;
            column_(place) = column;
            value_(place) = 0;
        }
        value_(place) += value;
    }
    int size() const { return count_; }

    /// Leaves out the entries below the threshold, then all but the largest `most`.
    void drop(double threshold, std::int64_t most) {
        int kept = 0;
        for (int k = 1; k <= count_; ++k) {
            place_(column_(k)) = 0;
            if (std::abs(value_(k)) < threshold) continue;
            column_(++kept) = column_(k);
            value_(kept) = value_(k);
        }
        count_ = static_cast<int>(std::min<std::int64_t>(kept, most));
        if (count_ < kept) absplit(value_, column_, kept, count_);
    }

    /// Appends the row: the reciprocal of its pivot, then its entries by column.
    void store(int i, double reciprocal_pivot) {
        isrtrc(count_, column_, value_);
        const std::int64_t first = pointer_(i), end = first + 1 + count_;
        if (end > std::numeric_limits<int>::max()) throw std::bad_alloc();
        factor_column_.resize(end - 1);
        factor_value_.resize(end - 1);
        factor_column_(first) = i;
        factor_value_(first) = reciprocal_pivot;
        std::copy_n(column_.begin(), count_, factor_column_.begin() + first);
        std::copy_n(value_.begin(), count_, factor_value_.begin() + first);
        pointer_(i + 1) = static_cast<int>(end);
        wait(i, pointer_(i) + 1);
    }

private:
    /// Row k waits, in front of others, for the row that its entry at `position` belongs to.
    void wait(int k, int position) {
        next_(k) = position;
        if (position < pointer_(k + 1)) waiting_(k) = std::exchange(waiting_(factor_column_(position)), k);
    }

    Array<int>&pointer_, &factor_column_;
    Array<double>& factor_value_;
    Array<int> waiting_;  // the first earlier row that waits for a row to come; behind it, the next one
    Array<int> next_;     // the entry by which an earlier row contributes next
    Array<int> place_, column_;
    Array<double> value_;
    int count_ = 0;
};

}  // namespace torvenix
