// A least-squares problem min ||A x - e_k|| that grows by rows and by columns.
#pragma once

#include <algorithm>
#include <cmath>
#include <string_view>

#include "kx4/common/errors.h"
#include "kx4/platform/array.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"

namespace torvenix {

/// Whether column j of a triangular factor R has more on the diagonal than rounding leaves there.
inline bool has_pivot(int j, creals column) { return std::abs(column(j)) > 1e-14 * dnrm2(j, column); }

/// The QR factorization of A is updated, so that what earlier columns cost is not paid again.
class GrowingLeastSquares {
public:
    /// The reports of errors name the routine.
    explicit GrowingLeastSquares(std::string_view routine) : routine_(routine) {}

    /// An empty problem.
    void begin() { rows_ = columns_ = added_ = 0; }

    /// Lengthens A to `rows` rows and appends `count` columns, all zero; the caller then fills the new columns
    /// through entry(), and calls factor().
    void extend(int rows, int count) {
        const int columns = columns_ + count;
        if (columns_ == 0 || rows > ld_) lengthen(2 * std::int64_t{rows});
        if (const std::int64_t size = place(ld_, columns); a_.size() < size) a_.resize(size);
        for (int j = 1; j <= columns_; ++j) clear(a_.part(place(rows_ + 1, j), rows - rows_));
        for (int j = columns_ + 1; j <= columns; ++j) clear(a_.part(place(1, j), rows));
        rotated_.resize(rows);
        clear(rotated_.from(rows_ + 1));
        tau_.resize(columns);
        work_.resize(64 * std::int64_t{columns});
        rows_ = rows;
        added_ = count;
    }
    /// Entry (i, j) of the new columns.
    double& entry(int i, int j) { return a_(place(i, columns_ + j)); }

    /// Takes the new columns into the factorization, up to the first that depends on those before it, and returns
    /// how many. k counts until there are some: it must be among the first rows.
    int factor(int k) {
        if (columns_ == 0) rotated_(k) = 1;
        const int left = rows_ - columns_;
        const reals added = a_.from(place(1, columns_ + 1)), corner = added.from(columns_ + 1);
        if (columns_ > 0)
            check("dormqr", dormqr('L', 'T', rows_, added_, columns_, a_, ld_, tau_, added, ld_, work_));
        const reals tau = tau_.from(columns_ + 1);
        check("dgeqrf", dgeqrf(left, added_, corner, ld_, tau, work_));
        int taken = 0;
        while (taken < std::min(added_, left) &&
               has_pivot(columns_ + taken + 1, a_.from(place(1, columns_ + taken + 1))))
            ++taken;
        check("dormqr", dormqr('L', 'T', left, 1, taken, corner, ld_, tau, rotated_.from(columns_ + 1),
                               std::max(left, 1), work_));
        columns_ += taken;
        return taken;
    }

    double residual_norm() const { return dnrm2(rows_ - columns_, rotated_.from(columns_ + 1)); }
    /// r := e_k - A x for the solution x.
    void residual(reals r) {
        clear(r.part(1, columns_));
        std::copy(rotated_.begin() + columns_, rotated_.end(), r.begin() + columns_);
        check("dormqr", dormqr('L', 'N', rows_, 1, columns_, a_, ld_, tau_, r, rows_, work_));
    }
    void solve(reals x) {
        packed_.resize(0);
        for (int j = 1; j <= columns_; ++j)
            for (int i = 1; i <= j; ++i) packed_.append(a_(place(i, j)));
        std::copy_n(rotated_.begin(), columns_, x.begin());
        check("dtptrs", dtptrs('U', 'N', 'N', columns_, 1, packed_, x, std::max(columns_, 1)));
    }

private:
    std::int64_t place(int i, int j) const { return (j - 1) * std::int64_t{ld_} + i; }
    static void clear(reals x) { std::fill(x.begin(), x.end(), 0.0); }

    void lengthen(std::int64_t ld) {
        if (ld > std::numeric_limits<int>::max()) throw std::bad_alloc();
        if (a_.size() < columns_ * ld) a_.resize(columns_ * ld);
        for (int j = columns_; j >= 2; --j)
            std::copy_backward(&a_(place(1, j)), &a_(place(rows_, j)) + 1, &a_((j - 1) * ld + rows_) + 1);
        ld_ = static_cast<int>(ld);
    }
    void check(std::string_view name, int info) const {
        if (info != 0)
            errstop2(screen, run_report, "torvenix", routine_, " error output from lapack routine:", 1101, fatal,
                     name, " lapack error info:", info);
    }

    std::string_view routine_;
    int rows_ = 0, columns_ = 0, added_ = 0, ld_ = 0;
    Array<double> a_, tau_;  // R, and the Householder vectors below its diagonal
    Array<double> rotated_;  // Q^T e_k
    Array<double> packed_, work_;
};

}  // namespace torvenix
