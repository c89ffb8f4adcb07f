#include "kx4/incomplete/sparse_lu.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/clock.h"
#include "kx4/platform/process.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

template <class... Items>
[[noreturn]] void stop(const Items&... items) {
    write_line(screen, items...);
    end_process();
}
Field number(int value) { return fixed(value, 6); }

/// The factors as they grow, column by column. Rows have their numbers in A until the end; pcrperm(r) is 0 while
/// row r waits for its pivot step.
///
/// Neighbouring columns of L often have the same rows, but for the pivots between them. Such a chain keeps its rows
/// in one order; a search visits it once, and a new column subtracts several of its columns at a time.
class GrowingFactors {
public:
    GrowingFactors(int m, int n, Array<double>& pclu, Array<int>& pclurow, ints pclcol, ints pcucol, ints pcrperm)
        : lu_(pclu),
          row_(pclurow),
          lower_(pclcol),
          column_(pcucol),
          step_(pcrperm),
          x_(m, 0.0),
          seen_(m, 0),
          candidate_(m),
          head_(n),
          tail_(n),
          met_(n, 0),
          entry_(n),
          reached_(n),
          stack_(n),
          next_(n) {}

    int last() const { return last_; }

    /// Structure of column j: the chains that take part, each behind those that it reaches, and the candidates for
    /// the pivot, those of A first.
    void ludfs(int j, cints rows, creals values) {
        reaches_ = candidates_ = 0;
        for (int k = 1; k <= rows.size(); ++k) {
            x_(rows(k)) = values(k);
            if (step_(rows(k)) == 0) meet(j, rows(k));
        }
        for (const int r : rows)
            if (seen_(r) != j) search(j, r);
    }

    /// Values of column j: every column that takes part subtracts its multiple.
    void ludfscol() {
        for (int k = reaches_; k >= 1; --k) {
            int c = entry_(reached_(k));
            const int tail = tail_(reached_(k));
            for (; c + 3 <= tail; c += 4) subtract<4>(c);
            for (; c <= tail; ++c) subtract<1>(c);
        }
    }

    /// Stores column j with its largest candidate as pivot; false when there are only zeros.
    bool ludfspiv(int j) {
        int count = 0, place = 0;
        double largest = 0;
        for (int k = 1; k <= candidates_; ++k) {
            const int r = candidate_(k);
            if (x_(r) == 0) continue;
            candidate_(++count) = r;
            if (std::abs(x_(r)) > largest) {
                largest = std::abs(x_(r));
                place = count;
            }
        }
        reserve(std::int64_t{last_} + j + count);
        for (int k = 1; k <= reaches_; ++k)
            for (int c = entry_(reached_(k)); c <= tail_(reached_(k)); ++c) store(pivot_row(c), 1);
        lower_(j) = last_ + 1;
        head_(j) = tail_(j) = j;
        if (place != 0) {
            std::swap(candidate_(1), candidate_(place));
            if (j > 1 && continues_chain(j - 1, count)) extend_chain(j);
            const int pivot = candidate_(1);
            const double value = x_(pivot);
            store(pivot, 1);
            step_(pivot) = j;
            lower_(j) = last_ + 1;
            for (int k = 2; k <= count; ++k) store(candidate_(k), value);
        }
        column_(j + 1) = last_ + 1;
        return place != 0;
    }

    /// Numbers the rows by their pivot steps; those that never became pivot follow.
    void number_rows(int m, int n) {
        for (int r = 1; r <= m; ++r)
            if (step_(r) == 0) step_(r) = ++n;
        for (int k = 1; k <= last_; ++k) row_(k) = step_(row_(k));
        reserve(last_);
    }

private:
    int pivot_row(int c) const { return row_(lower_(c) - 1); }

    void reserve(std::int64_t length) {
        row_.resize(length);
        lu_.resize(length);
    }
    void store(int r, double divisor) {
        const double value = std::exchange(x_(r), 0.0);
        if (value == 0) return;
        row_(++last_) = r;
        lu_(last_) = value / divisor;
    }

    /// Column j sees row r for the first time. A pivot row opens its chain for the search, if that is new too.
    void meet(int j, int r) {
        seen_(r) = j;
        const int c = step_(r);
        if (c == 0) {
            candidate_(++candidates_) = r;
        } else if (const int chain = head_(c); met_(chain) == j) {
            entry_(chain) = std::min(entry_(chain), c);
        } else {
            met_(chain) = j;
            entry_(chain) = c;
            stack_(++depth_) = chain;
            next_(depth_) = lower_(tail_(chain));
        }
    }
    /// Depth first from pivot row `start` through the chains of L.
    void search(int j, int start) {
        meet(j, start);
        while (depth_ > 0) {
            const int here = depth_, chain = stack_(here), end = column_(tail_(chain) + 1);
            int k = next_(here);
            while (k < end && depth_ == here) {
                const int r = row_(k++);
                if (seen_(r) != j) meet(j, r);
            }
            next_(here) = k;
            if (depth_ == here) reached_(++reaches_) = stack_(depth_--);
        }
    }

    /// Subtracts the multiples of `width` columns of a chain, the first of them c, one after the other.
    template <int width>
    void subtract(int c) {
        const int first = lower_(c + width - 1), end = column_(c + width);
        double multiplier[width];
        int ahead[width];  // from an entry in the last of the columns to the same row in this one
        for (int i = 0; i < width; ++i) {
            multiplier[i] = x_(pivot_row(c + i));
            for (int k = i + 1; k < width; ++k)
                x_(pivot_row(c + k)) -= multiplier[i] * lu_(lower_(c + i) + k - i - 1);
            ahead[i] = lower_(c + i) + width - 1 - i - first;
        }
        for (int k = first; k < end; ++k) {
            double value = x_(row_(k));
            for (int i = 0; i < width; ++i) value -= multiplier[i] * lu_(k + ahead[i]);
            x_(row_(k)) = value;
        }
    }

    /// Whether column c of L has the same rows as the `count` candidates behind it.
    bool continues_chain(int c, int count) const {
        if (column_(c + 1) - lower_(c) != count) return false;
        for (int k = lower_(c); k < column_(c + 1); ++k)
            if (x_(row_(k)) == 0) return false;
        return true;
    }
    /// Adds column j to the chain before it: the pivot row moves to the front there, and the candidates take that
    /// order.
    void extend_chain(int j) {
        const int first = lower_(j - 1);
        int distance = 0;
        while (row_(first + distance) != candidate_(1)) ++distance;
        for (int c = head_(j - 1); c < j; ++c) {
            const int front = lower_(c) + j - 1 - c;
            std::swap(row_(front), row_(front + distance));
            std::swap(lu_(front), lu_(front + distance));
        }
        for (int k = first; k < column_(j); ++k) candidate_(k - first + 1) = row_(k);
        head_(j) = head_(j - 1);
        tail_(head_(j)) = j;
    }

    Array<double>& lu_;
    Array<int>& row_;
    ints lower_, column_, step_;
    int last_ = 0;
    Array<double> x_;  // column j, zero between columns
    Array<int> seen_;  // the last column that met a row
    Array<int> candidate_;
    int candidates_ = 0;
    Array<int> head_, tail_;  // first column of a column's chain; last column of a chain, by its first
    Array<int> met_, entry_;  // the last column that met a chain, and the first of its columns that takes part
    Array<int> reached_, stack_, next_;
    int reaches_ = 0, depth_ = 0;
};

}  // namespace

void ludfsfac(int m, int n, creals a, cints rows, cints columns, int space, int& last, Array<double>& pclu,
              Array<int>& pclurow, ints pclcol, ints pcucol, ints pcrperm, int& error) {
    error = last = 0;
    pcucol(1) = 1;
    for (int& step : pcrperm) step = 0;
    GrowingFactors factors(m, n, pclu, pclurow, pclcol, pcucol, pcrperm);
    const int entries = columns(n + 1) - 1;
    for (int j = 1; j <= n; ++j) {
        const int start = columns(j), end = columns(j + 1) - 1;
        const int limit = space - entries + start - 1;  // the rest of A counts as stored behind the factors
        write_line(run_report, j, m, last, limit);
        if (std::int64_t{last} + m >= limit) {
            write_line(screen, "Out of space:  The limit of maxcol=", fixed(limit, 9),
                       " was exceeded at column jcol =", fixed(j, 9));
            error = 2;
            return;
        }
        if (end < start - 1)
            stop("In ludfs, negative length for column", number(j), " of A.  nzast, nzend =", number(start),
                 number(end));
        factors.ludfs(j, rows.part(start, end - start + 1), a.part(start, end - start + 1));
        factors.ludfscol();
        if (!factors.ludfspiv(j)) error = 1;
        last = factors.last();
    }
    factors.number_rows(m, n);
}

void ludfsbld(int m, int n, cints ia, cints ja, creals a, prcobj& preconditioner, int& info) try {
    constexpr std::int64_t most = 70'000'000;
    prcobj& p = preconditioner;
    const int entries = ia(m + 1) - 1, longer = std::max(m, n);
    const std::int64_t space = std::min(50 * std::int64_t{ia(m + 1)} - 1, most);
    p.precapp = apply_sparse_lu;
    p.pclumd = 1;
    p.pclunl = entries;
    p.pclunu = 0;
    if (std::int64_t{entries} + m >= space) {
        info = 2;
        return;
    }
    Array<int> columns(n + 1), rows(entries);
    Array<double> values(entries);
    trnrec(m, n, ia, ja, a, columns, rows, values);
    p.pclui1 = Array<int>(longer);
    p.pcluptr = Array<int>(longer + 1);
    p.pclui2 = Array<int>(longer);
    const double start = ludfstm();
    ludfsfac(m, n, values, rows, columns, static_cast<int>(space), p.pclunu, p.pcluval, p.pcluind, p.pclui1,
             p.pcluptr, p.pclui2, info);
    p.pcluft = ludfstm() - start;
} catch (const std::bad_alloc&) { fail_to_allocate("ludfsbld"); }

void ludfssl(int n, creals pclu, cints pclurow, cints pclcol, cints pcucol, cints pcrperm, reals x) {
    Array<double> y(n);
    lsolve(n, pclu, pclurow, pclcol, pcucol, pcrperm, x, y);
    usolve(n, pclu, pclurow, pclcol, pcucol, y, x);
}

void lsolve(int n, creals pclu, cints pclurow, cints pclcol, cints pcucol, cints pcrperm, creals b, reals y) {
    if (n < 1) stop("lsolve called with nonpositive n =", number(n));
    for (int i = 1; i <= n; ++i) y(i) = 0;
    for (int i = 1; i <= n; ++i) {
        const int step = pcrperm(i);
        if (step < 1 || step > n || y(step) != 0)
            stop("In lsolve, permutation is illegal in position i =", number(i));
        y(step) = 1;
    }
    for (int i = 1; i <= n; ++i) y(pcrperm(i)) = b(i);

    for (int j = 1; j <= n; ++j) {
        const int first = pclcol(j), end = pcucol(j + 1);
        if (first < 1 || end < first)
            stop("In lsolve, inconsistent column of L: j, nzst, nzend =", number(j), number(first),
                 number(end - 1));
        for (int k = first; k < end; ++k) {
            const int i = pclurow(k);
            if (i <= j || i > n) {
                write_line(screen, "In lsolve, illegal row i in column j of L:");
                stop("  i, j, nzptr =", number(i), number(j), number(k));
            }
            y(i) -= pclu(k) * y(j);
        }
    }
}

void usolve(int n, creals pclu, cints pclurow, cints pclcol, cints pcucol, creals y, reals x) {
    if (n < 1) stop("usolve called with nonpositive n =", number(n));
    for (int i = 1; i <= n; ++i) x(i) = y(i);
    for (int j = n; j >= 1; --j) {
        const int first = pcucol(j), last = pclcol(j) - 1;
        if (first < 1 || last < first)
            stop("In usolve, inconsistent column of U: j, nzst, nzend =", number(j), number(first), number(last));
        if (pclurow(last) != j) {
            write_line(screen, "In usolve, diagonal elt of col j is not in last place.");
            stop("j, nzend, lurow(nzend) =", number(j), number(last), number(pclurow(last)));
        }
        if (pclu(last) == 0) stop("In usolve, zero diagonal element in column j =", number(j));
        x(j) /= pclu(last);
        for (int k = first; k < last; ++k) {
            const int i = pclurow(k);
            if (i < 1 || i >= j) {
                write_line(screen, "In usolve, illegal row i in column j of U:");
                stop("  i, j, nzptr =", number(i), number(j), number(k));
            }
            x(i) -= pclu(k) * x(j);
        }
    }
}

double ludfsops(int n, const prcobj& preconditioner) {
    const prcobj& p = preconditioner;
    Array<int> row_length(n, 0);  // of U
    for (int j = 1; j <= n; ++j)
        for (int k = p.pcluptr(j); k < p.pclui1(j); ++k) ++row_length(p.pcluind(k));
    double operations = 0;
    for (int j = 1; j <= n; ++j) operations += (p.pcluptr(j + 1) - p.pclui1(j)) * (2.0 * row_length(j) - 1);
    return operations;
}

void ludfsst(int unit, int m, int n, const prcobj& preconditioner) {
    const prcobj& p = preconditioner;
    const double operations = ludfsops(n, p);
    const std::int64_t real_count = std::int64_t{m} + p.pclunu, integer_count = p.pclunu + 7 * std::int64_t{m} + 2;
    const auto line = [unit](const char* label, const Field& value) { write_line(unit, "     ", label, value); };
    write_line(unit);
    line("Errflag       ", fixed(0, 10));
    line("NROW  ", fixed(m, 10));
    line("NCOL  ", fixed(n, 10));
    line("M             ", fixed(p.pclunl, 10));
    line("M*            ", fixed(p.pclunu, 10));
    line("Ops(factor)   ", fixed(operations, 11, 0));
    line("T(factor)     ", fixed(p.pcluft, 14, 3));
    line("Mflops(factor)", fixed(p.pcluft > 0 ? operations * 1e-6 / p.pcluft : 0, 14, 3));
    line("Rel. error    ", scientific(0, 18, 3));
    line("#Reals        ", fixed(real_count, 10));
    line("#Integers     ", fixed(integer_count, 10));
    line("#R + #I       ", fixed(real_count + integer_count, 10));
    line("2#R + #I      ", fixed(2 * real_count + integer_count, 10));
}

double ludfstm() {
    const CpuSeconds now = cpu_seconds();
    return now.user + now.system;
}

}  // namespace torvenix
