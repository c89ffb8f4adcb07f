/*
 * Finds a row order that brings nonzero or large entries to the diagonal, and scales the matrix
 * when the largest product is asked for. The entries that may be matched are first copied into
 * Candidates, so filtering them leaves the matrix itself whole. ordn1 does the plain assignment
 * itself and hands the codes above 30 to ordwt64; ordswt64 differs in its filter and in dropping
 * the scaling when factors are large. Matching comes first, then scaling, then the permutation,
 * because the factors belong to rows in their original order.
 */
#include "kx4/ordering/nonsymmetric_ordering.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

bool diagonal_has_zero(int n, cints ia, cints ja, creals a) {
    Array<int> positions(n);
    int zero_found;
    dgchk(n, ia, ja, a, positions, zero_found);
    return zero_found != 0;
}

/// The entries that may come to stand on the diagonal.
struct Candidates {
    Array<int> ia, ja;
    Array<double> a;

    Candidates(int n, int room) : ia(n + 1), ja(room), a(room) {}
    // The last row start is one past the last entry, so this holds only once `ia` is filled;
    // `room` may be larger. With ia = 1, 3, 4 the count is 3.
    int count() const { return ia(ia.size()) - 1; }
};

Candidates nonzeros(int n, cints ia, cints ja, creals a) {
    Candidates m(n, ia(n + 1) - 1);
    int next = 1;
    for (int i = 1; i <= n; ++i) {
        m.ia(i) = next;
        for (int k = ia(i); k < ia(i + 1); ++k) {
            // A stored zero would count as an entry in a matching by structure and could land on
            // the diagonal. A row of nothing but zeros becomes empty: its start equals the next
            // one.
            if (a(k) == 0) continue;
            m.ja(next) = ja(k);
            m.a(next++) = a(k);
        }
    }
    m.ia(n + 1) = next;
    return m;
}

Candidates large_or_diagonal(int n, cints ia, cints ja, creals a) {
    Candidates m(n, ia(n + 1) - 1);
    dropcp(n, 1e-8, ia, ja, a, m.ia, m.ja, m.a);
    return m;
}

/// Whether the factors with these logarithms are numbers, neither 0 nor infinite.
bool can_scale(creals logarithms) {
    const double limit = std::log(std::numeric_limits<double>::max());
    // The limit is about 709.78; within it both exp(s) and exp(-s) are finite. A NaN fails the
    // comparison and is refused, while an empty list passes.
    return std::all_of(logarithms.begin(), logarithms.end(), [=](double s) { return std::abs(s) < limit; });
}

/// Finds the row order. Returns the logarithms of the column factors and behind them those of the row factors;
/// nothing when there are none.
Array<double> match_rows(int level, int unit, int n, const Candidates& m, int code, ints perm, ints info) {
    // Code 31 gives job 1, code 35 job 5.
    const int job = code % transversal_ordering;
    Array<int> icntl(10);
    wt64dflt(icntl);
    // Set after the defaults so that they do not overwrite it: below level 3 both channels are
    // silent.
    icntl(1) = icntl(2) = level > 2 ? unit : silence;

    // Its columns are our rows: it places rows, and its column factors are ours of the rows.
    Array<double> dw(job == job_largest_product ? 2 * std::int64_t{n} : 0);
    int matched = 0;
    WT64AD(job, n, m.count(), m.ia, m.ja, m.a, matched, perm, dw, icntl, info);
    // After an error the order is the identity, so a caller that goes on to permute leaves the
    // rows in place.
    if (info(1) < 0) iident(n, perm);
    if (info(1) == large_factors) write_line(screen, "warning: scaling factors are large and may cause overflow");
    // Factors are kept only from a full matching; the empty result makes scale report zeros
    // instead.
    if (matched != n || !can_scale(dw)) dw.release();
    return dw;
}

void scale(int n, cints ia, cints ja, reals a, creals logarithms, int scaling, reals of_rows, reals of_columns) {
    // Without scaling the two logarithm arrays are not written at all.
    if (scaling <= 0) return;
    if (logarithms.empty()) {
        dfill1(n, 0, of_columns);
        dfill1(n, 0, of_rows);
        return;
    }
    // For n = 3, entries 1 to 3 belong to the columns and 4 to 6 to the rows.
    dcopy1(n, logarithms, of_columns);
    dcopy1(n, logarithms.from(n + 1), of_rows);
    mcexpsc(n, ia, ja, a, of_rows, of_columns, scaling);
}

}  // namespace

void ordwt64(int level, int unit, int n, ints ia, ints ja, reals a, int format, ints perm, int code, int scaling,
             reals column_logarithms, reals row_logarithms, int apply, ints info) try {
    if (format != by_rows) fail("ordwt64", " matrix format error", 1051);
    const Array<double> logarithms = match_rows(level, unit, n, nonzeros(n, ia, ja, a), code, perm, info);
    scale(n, ia, ja, a, logarithms, scaling, row_logarithms, column_logarithms);
    if (apply == 1) csrrperm(n, ia, ja, a, perm);
} catch (const std::bad_alloc&) { fail_to_allocate("ordwt64"); }

void ordswt64(int level, int unit, int n, ints ia, ints ja, reals a, int format, ints perm, int code, int& scaling,
              reals row_logarithms, reals column_logarithms, int apply, ints info) try {
    if (format != by_rows) fail("ordswt64", " matrix format error", 1051);
    const Array<double> logarithms = match_rows(level, unit, n, large_or_diagonal(n, ia, ja, a), code, perm, info);
    // Has to come before scale, which then returns at once and leaves the logarithm arrays as the
    // caller passed them.
    if (info(1) == large_factors) scaling = 0;
    scale(n, ia, ja, a, logarithms, scaling, row_logarithms, column_logarithms);
    if (apply == 1) csrrperm(n, ia, ja, a, perm);
} catch (const std::bad_alloc&) { fail_to_allocate("ordswt64"); }

void ordn1(int level, int unit, int nrow, int ncol, ints ia, ints ja, reals a, int fmt, ints p, int& code,
           int scalopt, reals column_logarithms, reals row_logarithms, int apply) try {
    if (fmt != by_rows) fail("ordn1", " matrix format error", 1051);
    // The caller sees the change to 1. When no zero is found the code stays 2, neither branch
    // below takes it, and the identity comes back with the matrix untouched.
    if (code == zero_free_where_needed && diagonal_has_zero(nrow, ia, ja, a)) code = zero_free_diagonal;
    iident(nrow, p);
    if (code == zero_free_diagonal) {
        const Candidates m = nonzeros(nrow, ia, ja, a);
        int matched;
        mxtrans(ncol, m.ia, m.ja, p, matched);
    } else if (code > transversal_ordering && code <= largest_product_ordering) {
        Array<int> info(10, 0);
        // `apply` is 0 here because the rows are permuted below; passing it on would permute them
        // twice.
        ordwt64(level, unit, nrow, ia, ja, a, fmt, p, code, scalopt, column_logarithms, row_logarithms, 0, info);
    } else return;
    if (apply == 1) csrrperm(nrow, ia, ja, a, p);
} catch (const std::bad_alloc&) { fail_to_allocate("kx4_s"); }

// ordn1 may turn code 2 into 1, so the name printed depends on whether this is called before or
// after it.
void prnord(int unit, int code, int pattern) {
    Text name;
    nordnam(code, name);
    write_line(unit);
    write_line(unit, " ********  nonsymmetric reordering  ********");
    write_line(unit,
               unit == screen ? " input nonsymmetric ordering:     " : " input nonsymmetric ordering:  ", name);
    if (pattern == 4) write_line(unit, "   based on pattern of        ", " a^t+a");
    if (pattern == 5) write_line(unit, "   based on pattern of        ", " a^t*a");
}

}  // namespace torvenix
