// The row that a left-looking incomplete Cholesky factorization works on, and the earlier rows that contribute to
// it. The members of the family differ in what they drop and in how they make up for it.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "kx4/common/sorts.h"
#include "kx4/incomplete/ic_rules.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// The rows of a triangle that is written from the top, columns ascending. Each waits for the row that its next
/// entry belongs to.
class WaitingRows {
public:
    WaitingRows(int n, const Array<int>& pointer, const Array<int>& column)
        : pointer_(pointer), column_(column), waiting_(n, 0), next_(n) {}

    /// Row k waits, in front of others, with its entry at `position`, unless that is behind its end.
    void wait(int k, int position) {
        next_(k) = position;
        if (position < pointer_(k + 1)) waiting_(k) = std::exchange(waiting_(column_(position)), k);
    }
    /// visit(k, position) for the entries in column i; their rows wait with the following entry by then.
    template <class Visit>
    void serve(int i, Visit visit) {
        for (int k = waiting_(i), after; k != 0; k = after) {
            after = waiting_(k);
            const int position = next_(k);
            wait(k, position + 1);
            visit(k, position);
        }
    }
    int next(int k) const { return next_(k); }

private:
    const Array<int>&pointer_, &column_;
    Array<int> waiting_;  // the first earlier row that waits for a row to come; behind it, the next one
    Array<int> next_;
};

/// Writes a factor in the form of ict.h, row by row; its arrays grow with the rows. With two levels there is an
/// error matrix beside it, whose entries take part in the updates, though never two of them in one product.
class IcRows {
public:
    enum Levels { one_level, two_levels };

    IcRows(int n, Array<int>& pointer, Array<int>& column, Array<double>& value, Levels levels = one_level)
        : factor_(n, pointer, column, value),
          errors_(levels == two_levels ? n : 0, error_pointer_, error_column_, error_value_),
          levels_(levels),
          place_(n, 0),
          column_(n),
          value_(n) {}

    /// Begins row i: subtracts what earlier rows contribute to it, and returns what they leave of `diagonal`.
    double gather(int i, double diagonal) {
        count_ = 0;
        factor_.rows.serve(i, [&](int k, int position) {
            const double entry = factor_.value(position), multiplier = entry * reciprocal_pivot(k);
            diagonal -= entry * multiplier;
            subtract(multiplier, factor_, k);
            if (levels_ == two_levels) subtract(multiplier, errors_, k);
        });
        if (levels_ == two_levels)
            errors_.rows.serve(i, [&](int k, int position) {
                subtract(errors_.value(position) * reciprocal_pivot(k), factor_, k);
            });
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

    /// The candidates of the row, and the entries that have been stored.
    int size() const { return count_; }
    std::int64_t factor_size() const { return factor_.column.size(); }
    std::int64_t error_size() const { return errors_.column.size(); }

    /// Leaves out the entries below the threshold, then all but the largest `most`.
    void drop(double threshold, std::int64_t most = std::numeric_limits<int>::max()) {
        remove_if([=](int, double value) { return std::abs(value) < threshold; });
        const int kept = std::exchange(count_, static_cast<int>(std::min<std::int64_t>(count_, most)));
        if (count_ < kept) absplit(value_, column_, kept, count_);
    }
    /// The rule of Ajiz and Jennings: an entry v in column j with v^2 < tolerance^2 pivot diagonal(j) leaves the
    /// row, and the pivot and diagonal(j) gain two amounts whose product is v^2. Returns the new pivot.
    double compensate(double pivot, reals diagonal, double tolerance) {
        const double bound = tolerance * tolerance * pivot;
        double raised = pivot;
        isrtrc(count_, column_, value_);
        remove_if([&](int j, double value) {
            if (!(value * value < bound * diagonal(j))) return false;
            const double ratio = std::sqrt(pivot / diagonal(j));
            raised += std::abs(value) * ratio;
            diagonal(j) += std::abs(value) / ratio;
            return true;
        });
        return raised;
    }
    /// Takes the entries below the threshold out of row i; those that reach `least_error` go to the error matrix.
    void split(int i, double threshold, double least_error) {
        isrtrc(count_, column_, value_);
        remove_if([&](int column, double value) {
            if (!(std::abs(value) < threshold)) return false;
            if (std::abs(value) >= least_error) errors_.append(column, value);
            return true;
        });
        errors_.close(i, errors_.pointer(i));
    }

    /// Appends the row: the reciprocal of its pivot, then its entries by column.
    void store(int i, double reciprocal_pivot) {
        isrtrc(count_, column_, value_);
        factor_.append(i, reciprocal_pivot);
        for (int k = 1; k <= count_; ++k) factor_.append(column_(k), value_(k));
        factor_.close(i, factor_.pointer(i) + 1);
    }

private:
    /// The factor, or the error matrix.
    struct Level {
        Array<int>&pointer, &column;
        Array<double>& value;
        WaitingRows rows;

        Level(int n, Array<int>& pointers, Array<int>& columns, Array<double>& values)
            : pointer(pointers), column(columns), value(values), rows(n, pointers, columns) {
            pointer.resize(n + 1);
            pointer(1) = 1;
            column.resize(0);
            value.resize(0);
        }
        void append(int j, double entry) {
            column.append(j);
            value.append(entry);
        }
        /// Ends row i, whose entries right of the diagonal begin at `first`.
        void close(int i, int first) {
            if (column.size() >= std::numeric_limits<int>::max()) throw std::bad_alloc();
            pointer(i + 1) = static_cast<int>(column.size()) + 1;
            rows.wait(i, first);
        }
    };

    double reciprocal_pivot(int k) const { return factor_.value(factor_.pointer(k)); }
    /// Subtracts a multiple of what is still to come of row k.
    void subtract(double multiplier, const Level& level, int k) {
        for (int e = level.rows.next(k), end = level.pointer(k + 1); e < end; ++e)
            add(level.column(e), -multiplier * level.value(e));
    }
    /// Nothing can be added to the row afterwards.
    template <class Leaves>
    void remove_if(Leaves leaves) {
        int kept = 0;
        for (int k = 1; k <= count_; ++k) {
            place_(column_(k)) = 0;
            if (leaves(column_(k), value_(k))) continue;
            column_(++kept) = column_(k);
            value_(kept) = value_(k);
        }
        count_ = kept;
    }

    Array<int> error_pointer_, error_column_;
    Array<double> error_value_;
    Level factor_, errors_;
    Levels levels_;
    Array<int> place_, column_;
    Array<double> value_;
    int count_ = 0;
};

/// The left-looking factorization; returns the size of the factor. A pivot is the diagonal entry of the matrix
/// minus the sum of its updates, or, where there is a `running` diagonal, what the updates leave of that.
/// `select(i, pivot)` takes out of the row what is not to stay, and returns the pivot to use.
template <class Select>
int factor_rows(const UpperRows& matrix, IcRows& rows, creals running, Select select) {
    for (int i = 1; i <= matrix.n; ++i) {
        const double pivot = running.empty() ? matrix.diagonal(i) + rows.gather(i, 0) : rows.gather(i, running(i));
        for (int k = matrix.ia(i) + 1; k < matrix.ia(i + 1); ++k) rows.add(matrix.ja(k), matrix.a(k));
        rows.store(i, 1 / std::abs(select(i, pivot)));
    }
    return static_cast<int>(rows.factor_size());
}

/// The same for a routine that reports the length of its factor: `room` is asked for every row and its candidates.
template <class Select>
int factor_growing_rows(std::string_view routine, const UpperRows& matrix, IcRows& rows, creals running,
                        FactorRoom& room, Select select) try {
    return factor_rows(matrix, rows, running, [&](int i, double pivot) {
        const std::int64_t last = rows.factor_size() + 1 + rows.size();
        room.ask(i, last + 1, last);
        return select(i, pivot);
    });
} catch (const std::bad_alloc&) { room.fail_to_grow(routine); }

}  // namespace torvenix
