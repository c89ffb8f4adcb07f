/*
 * Computes an approximate inverse column by column, each the least-squares solution on a pattern
 * fixed beforehand. lsaiws finds the size of the largest dense block, from which ColumnProblem
 * allocates its storage once for all columns. For each column, lsai has ColumnProblem gather the
 * rows that matter through a RowSet and solve by QR, then appends the entries worth keeping to the
 * result, which grows when needed.
 */
#include "kx4/inverse/least_squares.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/common/sorts.h"
#include "kx4/inverse/factorized_rows.h"
#include "kx4/inverse/growing_least_squares.h"
#include "kx4/platform/blas.h"

namespace torvenix {

namespace {

constexpr int start_size = 10000000;  // of the result; untouched memory costs nothing

/// The rows in which given columns of A have entries.
class RowSet {
public:
    explicit RowSet(int n) : list_(n), stamp_(n, 0) {}

    /// j tells this set from the one before.
    void collect(int j, cints columns, cints ia, cints ja) {
        // Stamping with j spares clearing n marks for every set. So j must not be 0, the initial
        // stamp, nor repeat an earlier one: old rows would then count as already listed.
        stamped_ = j;
        size_ = 0;
        for (const int column : columns)
            for (int k = ia(column); k < ia(column + 1); ++k)
                if (const int row = ja(k); stamp_(row) != j) {
                    stamp_(row) = j;
                    list_(++size_) = row;
                }
    }
    int size() const { return size_; }
    // Means something only after collect().
    bool has(int row) const { return stamp_(row) == stamped_; }
    ints rows() { return list_.part(1, size_); }

private:
    Array<int> list_, stamp_;
    int size_ = 0, stamped_ = 0;
};

/// The least-squares problems of the columns, one after the other.
class ColumnProblem {
public:
    ColumnProblem(int n, cints ia, cints ja, creals a, int dense)
        : ia_(ia), ja_(ja), a_(a), set_(n), place_(n), block_(dense), tau_(n), work_(11 * std::int64_t{n}), x_(n) {}

    /// Column j of M on its pattern.
    creals solve(int j, cints pattern) {
        set_.collect(j, pattern, ia_, ja_);
        const ints rows = set_.rows();
        const int nrow = set_.size(), ncol = static_cast<int>(pattern.size());
        // x takes the right-hand side of nrow values and gives back ncol unknowns, so it needs the
        // longer of the two. The next solve() overwrites it: the caller has to use the result
        // first.
        const reals x = x_.part(1, std::max(nrow, ncol));
        for (double& value : x) value = 0;
        if (!set_.has(j)) return x;  // 0 is the best there is

        ishsrt(nrow, rows);
        // Must follow the sort, which changes the positions. Places of rows outside the set are
        // left over from earlier columns, but are not read.
        for (int t = 1; t <= nrow; ++t) place_(rows(t)) = t;
        const reals block = block_.part(1, std::int64_t{nrow} * ncol);
        for (double& value : block) value = 0;
        for (int t = 1; t <= ncol; ++t)
            for (int k = ia_(pattern(t)); k < ia_(pattern(t) + 1); ++k)
                block(std::int64_t{t - 1} * nrow + place_(ja_(k))) = a_(k);
        x(place_(j)) = 1;
        check_lapack("lsai", " lapack dgeqrf error", 8101, dgeqrf(nrow, ncol, block, nrow, tau_, work_));
        check_lapack("lsai", " lapack dormqr error", 8102,
                     dormqr('L', 'T', nrow, 1, std::min(nrow, ncol), block, nrow, tau_, x, nrow, work_));
        for (int k = ncol; k >= 1; --k) {  // with R; what has no pivot becomes 0
            const creals r = block.from(std::int64_t{k - 1} * nrow + 1);
            // With more columns than rows, R has no diagonal beyond nrow: for nrow = 2 and ncol =
            // 3, x(3) is 0 and the other two are solved. Testing k first also keeps has_pivot
            // within the column.
            x(k) = k <= nrow && has_pivot(k, r) ? x(k) / r(k) : 0;
            for (int i = 1; i < std::min(k, nrow + 1); ++i) x(i) -= x(k) * r(i);
        }
        return x;
    }

private:
    cints ia_, ja_;
    creals a_;
    RowSet set_;
    Array<int> place_;  // of a row in the dense problem
    Array<double> block_, tau_, work_, x_;
};

}  // namespace

// The largest number of rows times columns over all the dense problems: a pattern of 3 columns
// that touch 5 rows needs 15 values.
int lsaiws(int n, cints ia, cints ja, cints patptr, cints patind) try {
    RowSet rows(n);
    std::int64_t largest = 0;
    for (int j = 1; j <= n; ++j) {
        const cints pattern = patind.part(patptr(j), patptr(j + 1) - patptr(j));
        rows.collect(j, pattern, ia, ja);
        largest = std::max(largest, rows.size() * pattern.size());
    }
    if (largest > std::numeric_limits<int>::max()) throw std::bad_alloc();
    return static_cast<int>(largest);
} catch (const std::bad_alloc&) { fail_to_allocate("lsai"); }

void lsai(int n, cints ia, cints ja, creals a, Array<int>& patptr, Array<int>& patind, Array<int>& mp,
          Array<int>& mi, Array<double>& mv, int& data_size, int& dense, int selector, double drop_tolerance,
          int& info) try {
    const bool like_matrix = selector == pattern_of_matrix;
    // With the pattern of A the arrays patptr and patind are not read, and `dense` is computed
    // here. Otherwise the caller must bring `dense`, at least as large as lsaiws returns for the
    // pattern.
    const cints pp = like_matrix ? ia : cints(patptr), pi = like_matrix ? ja : cints(patind);
    if (like_matrix) dense = lsaiws(n, ia, ja, pp, pi);
    data_size = start_size;
    mp = Array<int>(n + 1);
    mi = Array<int>(data_size);
    mv = Array<double>(data_size);

    ColumnProblem problem(n, ia, ja, a, dense);
    int next = mp(1) = 1;
    for (int j = 1; j <= n; ++j) {
        const cints pattern = pi.part(pp(j), pp(j + 1) - pp(j));
        const creals x = problem.solve(j, pattern);
        if (const std::int64_t needed = next + x.size(); needed >= data_size) {
            const double forecast = data_size * 1.1 * n / next;
            const std::int64_t increment = static_cast<std::int64_t>(std::min<double>(forecast, data_size));
            // The increment is at least what this column may need, whatever the forecast: with
            // `needed` 10000020 and 10000000 places it is 21 or more. mv then follows the length
            // that realloci returned, so both arrays stay equally long.
            const std::int64_t length = realloci(mi, data_size, std::max(increment, needed + 1 - data_size));
            reallocr(mv, data_size, length - data_size);
            data_size = static_cast<int>(length);
        }
        // The diagonal entry stays even when it is 0; the others must exceed the tolerance, so a
        // tolerance of 0 still removes exact zeros.
        for (int t = 1; t <= pattern.size(); ++t)
            if (pattern(t) == j || std::abs(x(t)) > drop_tolerance) {
                mi(next) = pattern(t);
                mv(next++) = x(t);
            }
        mp(j + 1) = next;
    }
    // pp and pi may refer to these arrays, so they can go only after the last column. The caller
    // loses them with either selector.
    patptr.release();
    patind.release();
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("lsai"); }

}  // namespace torvenix
