/*
 * Computes b - A x in any of five storage formats and decides how much work its accuracy needs.
 * Cheap norms are tried first, then a row by row bound on the rounding, and only when both leave
 * doubt are the terms summed exactly. `RowSums` walks the matrix for the bound and for the exact
 * residual alike; the two differ only in the summing class, which must offer begin, add_product
 * and value.
 */
#include "kx4/driver/true_residual.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "kx4/common/exact_sum.h"
#include "kx4/common/vectors.h"
#include "kx4/sparse/jagged_forms.h"
#include "kx4/sparse/products.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

// 16 terms at half a last place each make 8 epsilon, about 1.8e-15. Where |b| + |A| |x| is 1000, a
// residual of 1.8e-12 can be rounding alone.
constexpr double last_places = 8 * std::numeric_limits<double>::epsilon();

/// The stored values; the array may be longer.
creals values(int n, const matrec& m) {
    // The index of the pointer that stands one behind the last entry: by rows or columns there is
    // one pointer for each of the n and one more, in the jagged forms one for each jagged diagonal
    // and one more.
    const int last_pointer = m.mstfmt == by_rows || m.mstfmt == by_columns ? n + 1
                             : m.mstfmt == partitioned_jagged              ? m.mjrbp(m.mnrb + 1)
                                                                           : m.mnjd + 1;
    return m.mvals.part(1, m.mrowp(last_pointer) - 1);
}

/// The sum of the magnitudes of its terms.
class MagnitudeSum {
public:
    // Clears the products as well, so one object serves row after row.
    void begin(double term) {
        first_ = std::abs(term);
        products_ = 0;
    }
    // The sign is dropped, so it does no harm that `RowSums` passes -a.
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

    // r(i) is written while later rows still read x, so r must not overlap x.
    void of_rows(int n, cints ia, cints ja, creals a) {
        for (int i = 1; i <= n; ++i) {
            sum.begin(b(i));
            for (int p = ia(i); p < ia(i + 1); ++p) sum.add_product(-a(p), x(ja(p)));
            r(i) = sum.value();
        }
    }

    // A sum takes the terms of one row at a time, and storage by columns scatters them. The matrix
    // is therefore copied into rows first, which costs memory for a second one.
    void of_columns(int n, const matrec& m) {
        const std::int64_t entries = values(n, m).size();
        Array<int> ia(n + 1), ja(entries);
        Array<double> a(entries);
        trnrec(n, n, m.mrowp, m.mcoli, m.mvals, ia, ja, a);
        of_rows(n, ia, ja, a);
    }

    /// The sorted rows first .. end - 1, which share njd jagged diagonals.
    void of_jagged(const matrec& m, int first, int end, int njd, cints jdptr) {
        // In the other jagged forms the first jagged diagonal holds the main diagonal, so its
        // column is the row itself and the column index is not consulted.
        const bool diagonal_first = m.mstfmt != jagged_rows;
        for (int k = 0; k < end - first; ++k) {
            const int i = m.mjperm(first + k);
            sum.begin(b(i));
            // The rows are sorted by falling length, so a jagged diagonal covers the first rows of
            // its block and a row ends at the first one too short for it. With pointers 1, 4, 6
            // the third row (k = 2) takes entry 3, then stops, as 4 + 2 is not below 6.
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
        // The plain jagged forms are one block of all rows. In the partitioned form a block's
        // closing pointer is the first pointer of the next: with block starts 1, 4, 6 the first
        // block has 3 diagonals and ends at pointer 4.
        if (m.mstfmt != partitioned_jagged) return of_jagged(m, 1, n + 1, m.mnjd, m.mrowp);
        for (int k = 1; k <= m.mnrb; ++k)
            of_jagged(m, m.mjrbr(k), m.mjrbr(k + 1), m.mjrbp(k + 1) - m.mjrbp(k), m.mrowp.from(m.mjrbp(k)));
    }
};

/// No less than the norm of those elements of x that one row meets. No row is longer than the jagged diagonals are
/// many.
double met_by_a_row(int n, const matrec& m, creals x) {
    // k elements of magnitude at most c have a norm of at most sqrt(k) * c. For 10000 ones the
    // full norm is 100, but with 9 jagged diagonals a row meets no more than 3.
    const double all = dmaxab(n, x);
    return m.mstfmt == jagged_rows ? std::min(all, std::sqrt(m.mnjd) * dmaxa(n, x)) : all;
}

int longest_row(int n, const matrec& m) {
    int longest = 0;
    if (m.mstfmt == by_rows) {
        for (int i = 1; i <= n; ++i) longest = std::max(longest, m.mrowp(i + 1) - m.mrowp(i));
    } else if (m.mstfmt == by_columns) {
        Array<int> length(n, 0);
        // By columns the stored index is the row, so counting how often each one occurs gives the
        // row lengths in a single pass.
        for (int p = 1; p < m.mrowp(n + 1); ++p) longest = std::max(longest, ++length(m.mcoli(p)));
    } else if (m.mstfmt == partitioned_jagged) {
        for (int k = 1; k <= m.mnrb; ++k) longest = std::max(longest, m.mjrbp(k + 1) - m.mjrbp(k));
    } else longest = m.mnjd;
    return longest;
}

/// The allowance for rounding covers 16 terms, each of which can lose half a last place. A longer row loses more.
double growth_of_rounding(int n, const matrec& m) { return std::max(1.0, longest_row(n, m) / 16.0); }

}  // namespace

void matrix_product(int n, const matrec& m, creals x, reals y) {
    // A matrix by columns reads as the transpose by rows, hence the transposed product. Any other
    // format leaves y untouched.
    switch (m.mstfmt) {
        case by_rows: return csrmvy(n, m.mrowp, m.mcoli, m.mvals, x, y);
        case by_columns: return csrtmv(n, n, m.mrowp, m.mcoli, m.mvals, x, y);
        case jagged_rows: return jagged_product(n, m.mnjd, m.mrowp, m.mcoli, m.mvals, m.mjperm, x, y);
        case modified_jagged: return modified_jagged_product(n, m.mnjd, m.mrowp, m.mcoli, m.mvals, m.mjperm, x, y);
        case partitioned_jagged:
            return partitioned_jagged_product(m.mnrb, m.mjrbp, m.mjrbr, m.mrowp, m.mcoli, m.mvals, m.mjperm, x, y);
    }
}

double residual_rounding(int n, const matrec& matrix, creals b, creals x, reals bound) {
    // First the sum of magnitudes for each row, then scaled in place, so `bound` holds the
    // allowance row by row.
    RowSums<MagnitudeSum>{b, x, bound}.of(n, matrix);
    dscal1(n, last_places, bound, bound);
    return dmaxab(n, bound);
}

double residual_rounding(int n, const matrec& matrix, creals b, creals x) {
    Array<double> bound(n);
    return residual_rounding(n, matrix, b, x, bound);
}

double true_residual(int n, const matrec& matrix, creals b, creals x, double negligible, reals r, double target) {
    const creals a = values(n, matrix);
    // 1 for rows of up to 16 entries; a row of 64 gives 4.
    const double growth = growth_of_rounding(n, matrix);
    // By Cauchy-Schwarz, the norm of |A| |x| is at most the norm of all entries times the norm of
    // the part of x that a row meets.
    const double products = dmaxab(static_cast<int>(a.size()), a) * met_by_a_row(n, matrix, x);
    const double at_most = growth * last_places * (dmaxab(n, b) + products);
    // Most systems are settled by these norms, without a product.
    const auto cancels = [&](double bound) {
        // The costly bound is computed only if the cheap one does not settle the matter. The
        // negated form keeps a NaN from counting as settled.
        return !(at_most <= bound) && growth * residual_rounding(n, matrix, b, x) > bound;
    };
    if (cancels(negligible)) {
        RowSums<ExactSum>{b, x, r}.of(n, matrix);
        return dmaxab(n, r);
    }
    matrix_product(n, matrix, x, r);
    for (int i = 1; i <= n; ++i) r(i) = b(i) - r(i);
    const double norm = dmaxab(n, r);
    // Rounding matters here only if it could carry the norm across the target: at 1.0e-8 against
    // 1.1e-8 it would have to reach 1e-9. The default target is infinite, so the distance is too,
    // and the test ends at the cheap bound.
    if (growth == 1 || !cancels(std::abs(norm - target))) return norm;

    Array<double> exact(n);
    RowSums<ExactSum>{b, x, exact}.of(n, matrix);
    // The ordinary residual stays unless it is further from the exact one than the allowance
    // without growth.
    if (dmaxdf2(n, r, exact) > residual_rounding(n, matrix, b, x)) dcopy1(n, exact, r);
    return dmaxab(n, r);
}

}  // namespace torvenix
