#include "kx4/inverse/least_squares.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/common/sorts.h"
#include "kx4/platform/blas.h"

namespace torvenix {

namespace {

constexpr int start_size = 10000000;  // of the result; untouched memory costs nothing

void check(int status, std::string_view message, int number) {
    if (status != 0) errstop1(0, 2, "torvenix", "lsai", message, number, 2, " no.:", status);
}

/// The rows in which given columns of A have entries.
class RowSet {
public:
    explicit RowSet(int n) : list_(n), stamp_(n, 0) {}

    /// j tells this set from the one before.
    void collect(int j, cints columns, cints ia, cints ja) {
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
    bool has(int row) const { return stamp_(row) == stamped_; }
    ints rows() { return list_.part(1, size_); }

private:
    Array<int> list_, stamp_;
    int size_ = 0, stamped_ = 0;
};

/// x := the first elements of the solution of R x = b in place; an element without a pivot is 0.
void solve_triangle(int columns, int rows, creals r, reals x) {
    for (int k = columns; k >= 1; --k) {
        const creals column = r.from(std::int64_t{k - 1} * rows + 1);
        if (k > rows || column(k) == 0) {
            x(k) = 0;
            continue;
        }
        x(k) /= column(k);
        for (int i = 1; i < k; ++i) x(i) -= x(k) * column(i);
    }
}

}  // namespace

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
} catch (const std::bad_alloc&) { fail("lsai", " allocation error", 8); }

void lsai(int n, cints ia, cints ja, creals a, Array<int>& patptr, Array<int>& patind, Array<int>& mp,
          Array<int>& mi, Array<double>& mv, int& data_size, int& dense, int selector, double drop_tolerance,
          int& info) try {
    const cints pp = selector == 0 ? ia : cints(patptr), pi = selector == 0 ? ja : cints(patind);
    if (selector == 0) dense = lsaiws(n, ia, ja, pp, pi);
    data_size = start_size;
    mp = Array<int>(n + 1);
    mi = Array<int>(data_size);
    mv = Array<double>(data_size);

    RowSet rows(n);
    Array<int> place(n);  // of a row in the dense problem
    Array<double> block(dense), tau(n), work(11 * std::int64_t{n}), x(n);
    int next = mp(1) = 1;
    for (int j = 1; j <= n; ++j) {
        const cints pattern = pi.part(pp(j), pp(j + 1) - pp(j));
        rows.collect(j, pattern, ia, ja);
        const int nrow = rows.size(), ncol = static_cast<int>(pattern.size());
        ishsrt(nrow, rows.rows());
        for (int t = 1; t <= nrow; ++t) place(rows.rows()(t)) = t;

        for (int t = 1; t <= std::max(nrow, ncol); ++t) x(t) = 0;
        if (rows.has(j)) {  // otherwise 0 is the best column there is
            const reals problem = block.part(1, std::int64_t{nrow} * ncol);
            for (double& entry : problem) entry = 0;
            for (int t = 1; t <= ncol; ++t)
                for (int k = ia(pattern(t)); k < ia(pattern(t) + 1); ++k)
                    problem(std::int64_t{t - 1} * nrow + place(ja(k))) = a(k);
            x(place(j)) = 1;
            check(dgeqrf(nrow, ncol, problem, nrow, tau, work), " lapack dgeqrf error", 8101);
            check(dormqr('L', 'T', nrow, 1, std::min(nrow, ncol), problem, nrow, tau, x, nrow, work),
                  " lapack dormqr error", 8102);
            solve_triangle(ncol, nrow, problem, x);
        }

        if (const std::int64_t needed = std::int64_t{next} + std::max(nrow, ncol); needed >= data_size) {
            const double forecast = data_size * 1.1 * n / next;
            const std::int64_t increment = static_cast<std::int64_t>(std::min<double>(forecast, data_size));
            const std::int64_t length = realloci(mi, data_size, std::max(increment, needed + 1 - data_size));
            reallocr(mv, data_size, length - data_size);
            data_size = static_cast<int>(length);
        }
        for (int t = 1; t <= ncol; ++t)
            if (pattern(t) == j || std::abs(x(t)) > drop_tolerance) {
                mi(next) = pattern(t);
                mv(next++) = x(t);
            }
        mp(j + 1) = next;
    }
    patptr.release();
    patind.release();
    info = 0;
} catch (const std::bad_alloc&) { fail("lsai", " allocation error", 8); }

}  // namespace torvenix
