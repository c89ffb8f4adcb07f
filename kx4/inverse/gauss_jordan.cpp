#include "kx4/inverse/gauss_jordan.h"

#include <cmath>
#include <functional>

#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/common/prompts.h"
#include "kx4/common/sorts.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"

namespace torvenix {

namespace {

/// A matrix by rows, to which rows are appended.
struct Rows {
    Array<int> ptr, ind;
    Array<double> val;

    Rows(int n, int size) : ptr(n + 1), ind(size), val(size) { ptr(1) = 1; }
    void append(int i, cints columns, creals values, double scale) {
        const std::int64_t count = columns.size();
        while (ptr(i) + count >= ind.size()) {
            const std::int64_t length = ind.size(), increment = std::max<std::int64_t>(length + length / 2, 10);
            reallocr(val, length, realloci(ind, length, increment) - length);
        }
        ptr(i + 1) = static_cast<int>(ptr(i) + count);
        for (int k = 1; k <= count; ++k) {
            ind(ptr(i) + k - 1) = columns(k);
            val(ptr(i) + k - 1) = scale * values(k);
        }
    }
};

/// The row in work: a list of entries that are found by column.
class WorkRow {
public:
    WorkRow(int n, double drop) : drop_(drop), place_(n, 0), column_(n), value_(n), waiting_(n) {}

    /// An empty row. What comes into the columns first .. last waits for its elimination.
    void begin(int first, int last) {
        for (const int column : columns()) place_(column) = 0;
        count_ = waiting_count_ = 0;
        first_ = first;
        last_ = last;
    }
    void add(int column, double value) {
        column_(++count_) = column;
        value_(count_) = value;
        place_(column) = count_;
        if (column < first_ || column > last_) return;
        waiting_(++waiting_count_) = column;
        std::push_heap(waiting_.begin(), waiting_.begin() + waiting_count_, std::greater<>());
    }
    /// The next column to eliminate; 0 when there is none.
    int next() {
        if (waiting_count_ == 0) return 0;
        std::pop_heap(waiting_.begin(), waiting_.begin() + waiting_count_, std::greater<>());
        return waiting_(waiting_count_--);
    }
    double operator()(int column) const { return value_(place_(column)); }

    /// Subtracts a multiple of the entries first .. end-1. A term without an entry becomes one unless it is small.
    void subtract(double factor, const Rows& rows, int first, int end) {
        for (int k = first; k < end; ++k) {
            const int column = rows.ind(k);
            const double term = factor * rows.val(k);
            if (const int place = place_(column)) value_(place) -= term;
            else if (!(std::abs(term) < drop_)) add(column, -term);
        }
    }

    /// Removes the columns before `first`.
    void remove_before(int first) {
        int kept = 0;
        for (int k = 1; k <= count_; ++k) {
            place_(column_(k)) = 0;
            if (column_(k) < first) continue;
            column_(++kept) = column_(k);
            value_(kept) = value_(k);
        }
        count_ = kept;
    }
    /// Keeps the first `safe` entries and the largest of the others, `most` in all.
    void limit(int safe, std::int64_t most) {
        if (count_ <= most) return;
        for (const int column : columns()) place_(column) = 0;
        absplit(value_.from(safe + 1), column_.from(safe + 1), count_ - safe, static_cast<int>(most) - safe);
        count_ = static_cast<int>(most);
    }
    cints columns() const { return column_.part(1, count_); }
    reals values() { return value_.part(1, count_); }

private:
    double drop_;
    Array<int> place_, column_;
    Array<double> value_;
    int count_ = 0;
    Array<int> waiting_;  // heap of columns
    int waiting_count_ = 0, first_ = 1, last_ = 0;
};

}  // namespace

void igjordan(int n, cints ia, cints ja, creals a, Array<int>& mp, Array<int>& mi, Array<double>& mv,
              int& data_size, int& modifications, double tolerance, int lfil, double drop) try {
    lfil = std::max(lfil, 2);
    Array<int> diagonal(n);
    getdgps(n, ia, ja, diagonal);  // for its check of the rows
    Rows upper(n, data_size), lower(n, data_size), result(n, data_size);
    WorkRow row(n, drop), inverse(n, drop);
    const auto eliminate = [&] {
        while (const int k = row.next()) {
            const int first = upper.ptr(k);
            const double multiplier = row(k) * upper.val(first);
            if (std::abs(multiplier) <= drop) continue;
            row.subtract(multiplier, upper, first + 1, upper.ptr(k + 1));
            inverse.subtract(multiplier, lower, lower.ptr(k), lower.ptr(k + 1));
        }
    };

    // A = L D U: the rows of U, whose diagonal is 1, and of (L D)^-1. A replaced pivot leaves a 0 on the diagonal
    // of U, and so its row is never subtracted.
    modifications = 0;
    for (int i = 1; i <= n; ++i) {
        row.begin(1, i - 1);
        double sum = 0;
        for (int k = ia(i); k < ia(i + 1); ++k) {
            sum += std::abs(a(k));
            if (k == diagonal(i) || !(std::abs(a(k)) < drop)) row.add(ja(k), a(k));
        }
        inverse.begin(1, 0);
        inverse.add(i, 1);
        eliminate();
        row.remove_before(i);
        row.limit(1, lfil);
        inverse.limit(0, 2 * std::int64_t{lfil});

        double& pivot = row.values()(1);
        double scale = 1 / pivot;
        if (pivot == 0) {
            const double mean = sum / (ia(i + 1) - ia(i));
            scale = 1 / ((drop + tolerance) * (mean > 0 ? mean : 1));
            ++modifications;
        }
        upper.append(i, row.columns(), row.values(), scale);
        lower.append(i, inverse.columns(), inverse.values(), scale);
    }

    // U^-1 (L D)^-1
    for (int i = 1; i <= n; ++i) {
        row.begin(i + 1, n);
        for (int k = upper.ptr(i); k < upper.ptr(i + 1); ++k) row.add(upper.ind(k), upper.val(k));
        inverse.begin(1, 0);
        for (int k = lower.ptr(i); k < lower.ptr(i + 1); ++k) inverse.add(lower.ind(k), lower.val(k));
        eliminate();
        inverse.limit(1, lfil);
        result.append(i, inverse.columns(), inverse.values(), 1);
    }
    data_size = static_cast<int>(result.ind.size());
    mp.swap(result.ptr);
    mi.swap(result.ind);
    mv.swap(result.val);
} catch (const std::bad_alloc&) { fail_to_allocate("igjordan"); }

void idroptyp(int level, int& dropping) {
    if (level < 1) return;
    write_line(screen);
    write_line(screen, " enter dropping type >");
    write_line(screen, "  <=   0: absolute");
    write_line(screen, "  =    1: relative");
    IINTEGER(level, dropping);
}

}  // namespace torvenix
