#include "kx4/driver/true_residual.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

#include "kx4/common/vectors.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/products.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

constexpr double last_places = 8 * std::numeric_limits<double>::epsilon();

/// The stored values; the array may be longer.
creals values(int n, const matrec& m) {
    const int last_pointer = m.mstfmt == by_rows || m.mstfmt == by_columns ? n + 1
                             : m.mstfmt == partitioned_jagged              ? m.mjrbp(m.mnrb + 1)
                                                                           : m.mnjd + 1;
    return m.mvals.part(1, m.mrowp(last_pointer) - 1);
}

/// A sum that loses nothing: what an addition rounds away stays as a part of its own. The parts ascend and share no
/// digits.
class ExactSum {
public:
    void begin(double term) { parts_.assign(1, term); }

    void add_product(double u, double v) {
        const double rounded = u * v;
        add(rounded);
        add(std::fma(u, v, -rounded));
    }

    double value() const { return std::accumulate(parts_.begin(), parts_.end(), 0.0); }

private:
    void add(double term) {
        std::size_t kept = 0;
        for (const double part : parts_) {
            const double sum = term + part, taken = sum - term;
            const double lost = (term - (sum - taken)) + (part - taken);
            if (std::abs(lost) > 0) parts_[kept++] = lost;  // a NaN lives on in the sum
            term = sum;
        }
        parts_.resize(kept);
        parts_.push_back(term);
    }

    std::vector<double> parts_;
};

/// The sum of the magnitudes of its terms.
class MagnitudeSum {
public:
    void begin(double term) {
        first_ = std::abs(term);
        products_ = 0;
    }
    void add_product(double u, double v) { products_ += std::abs(u * v); }
    double value() const { return products_ + first_; }

private:
    double first_ = 0, products_ = 0;
};

/// r(i) := the terms of (b - A x)(i), as a Sum adds them.
template <class Sum>
struct RowSums {
    creals b, x;
    reals r;
    Sum sum = {};

    void of_rows(int n, cints ia, cints ja, creals a) {
        for (int i = 1; i <= n; ++i) {
            sum.begin(b(i));
            for (int p = ia(i); p < ia(i + 1); ++p) sum.add_product(-a(p), x(ja(p)));
            r(i) = sum.value();
        }
    }

    void of_columns(int n, const matrec& m) {
        const std::int64_t entries = values(n, m).size();
        Array<int> ia(n + 1), ja(entries);
        Array<double> a(entries);
        trnrec(n, n, m.mrowp, m.mcoli, m.mvals, ia, ja, a);
        of_rows(n, ia, ja, a);
    }

    /// The sorted rows first .. end - 1, which share njd jagged diagonals.
    void of_jagged(const matrec& m, int first, int end, int njd, cints jdptr) {
        const bool diagonal_first = m.mstfmt != jagged_rows;
        for (int k = 0; k < end - first; ++k) {
            const int i = m.mjperm(first + k);
            sum.begin(b(i));
            for (int j = 1; j <= njd && jdptr(j) + k < jdptr(j + 1); ++j) {
                const int p = jdptr(j) + k;
                sum.add_product(-m.mvals(p), x(diagonal_first && j == 1 ? i : m.mcoli(p)));
            }
            r(i) = sum.value();
        }
    }

    void of(int n, const matrec& m) {
        if (m.mstfmt == by_rows) return of_rows(n, m.mrowp, m.mcoli, m.mvals);
        if (m.mstfmt == by_columns) return of_columns(n, m);
        if (m.mstfmt != partitioned_jagged) return of_jagged(m, 1, n + 1, m.mnjd, m.mrowp);
        for (int k = 1; k <= m.mnrb; ++k)
            of_jagged(m, m.mjrbr(k), m.mjrbr(k + 1), m.mjrbp(k + 1) - m.mjrbp(k), m.mrowp.from(m.mjrbp(k)));
    }
};

/// No less than the norm of those elements of x that one row meets. No row is longer than the jagged diagonals are
/// many.
double met_by_a_row(int n, const matrec& m, creals x) {
    const double all = dmaxab(n, x);
    return m.mstfmt == jagged_rows ? std::min(all, std::sqrt(m.mnjd) * dmaxa(n, x)) : all;
}

/// Most systems are settled by the norms of A and x, without a product.
bool cancels(int n, const matrec& matrix, creals b, creals x, double negligible) {
    const creals a = values(n, matrix);
    const double products = dmaxab(static_cast<int>(a.size()), a) * met_by_a_row(n, matrix, x);
    const double at_most = last_places * (dmaxab(n, b) + products);
    return !(at_most <= negligible) && residual_rounding(n, matrix, b, x) > negligible;
}

}  // namespace

void matrix_product(int n, const matrec& m, creals x, reals y) {
    switch (m.mstfmt) {
        case by_rows: return csrmvy(n, m.mrowp, m.mcoli, m.mvals, x, y);
        case by_columns: return csrtmv(n, n, m.mrowp, m.mcoli, m.mvals, x, y);
        case jagged_rows: return jagged_product(n, m.mnjd, m.mrowp, m.mcoli, m.mvals, m.mjperm, x, y);
        case modified_jagged: return modified_jagged_product(n, m.mnjd, m.mrowp, m.mcoli, m.mvals, m.mjperm, x, y);
        case partitioned_jagged:
            return partitioned_jagged_product(m.mnrb, m.mjrbp, m.mjrbr, m.mrowp, m.mcoli, m.mvals, m.mjperm, x, y);
    }
}

double residual_rounding(int n, const matrec& matrix, creals b, creals x) {
    Array<double> bound(n);
    RowSums<MagnitudeSum>{b, x, bound}.of(n, matrix);
    return last_places * dmaxab(n, bound);
}

double true_residual(int n, const matrec& matrix, creals b, creals x, double negligible, reals r) {
    if (cancels(n, matrix, b, x, negligible)) {
        RowSums<ExactSum>{b, x, r}.of(n, matrix);
    } else {
        matrix_product(n, matrix, x, r);
        for (int i = 1; i <= n; ++i) r(i) = b(i) - r(i);
    }
    return dmaxab(n, r);
}

}  // namespace torvenix
