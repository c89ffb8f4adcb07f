/*
 * Builds the two lower triangular factors row by row from small dense LU systems. fsain1 first
 * settles both patterns, or keeps those the caller put into the arrays; solve_rows then fills F1
 * with the transposed solve and F2 with the plain one. Last, fsaidg reads the finished rows to get
 * the diagonal of F2 A F1^T, and F1 alone is scaled by its reciprocals.
 */
#include "kx4/inverse/factorized.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/inverse/factorized_rows.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/row_combinations.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

using namespace fsai;

enum Side : char { from_left = 'N', from_right = 'T' };

/// Computes the rows f of a factor, each from the block B of A on its columns: f B = (0 .. 0 1), or B f^T from the
/// right. Returns how many blocks were singular.
int solve_rows(int n, cints ia, cints ja, creals a, cints ptr, cints ind, reals val, int& longest, Side side) {
    Array<int> pivots(n);
    int unit_rows = 0;
    longest = compute_rows(n, ia, ja, a, ptr, ind, val, [&](int, cints columns, reals block, reals row) {
        const int m = static_cast<int>(columns.size());
        if (m == 0) return;
        // The 1 belongs to the diagonal, so the columns must be sorted and end with i. When dgetrf
        // reports a zero pivot the solve is skipped, and this right-hand side stays as the unit
        // row.
        row(m) = 1;
        if (dgetrf(m, m, block, m, pivots) != 0) ++unit_rows;
        else check_lapack("fsain1", " lapack dgetrs error", 8102, dgetrs(side, m, 1, block, m, pivots, row, m));
    });
    return unit_rows;
}

}  // namespace

void fsain1(int n, cints ia, cints ja, creals a, Array<int>& ptr1, Array<int>& ind1, Array<double>& val1,
            Array<int>& ptr2, Array<int>& ind2, Array<double>& val2, int& largest, int pattern, double filter,
            int& unit_rows1, int& unit_rows2, int& size1, int& size2) try {
    check_pattern_code("fsain1", pattern);
    if (pattern >= 0) {
        Pattern p = choose_pattern(n, ia, ja, a, pattern, filter);
        Pattern transposed{Array<int>(n + 1), Array<int>(p.ptr(n + 1) - 1)};
        trnrecp(n, n, p.ptr, p.ind, transposed.ptr, transposed.ind);
        take_lower(n, std::move(transposed), ptr1, ind1, val1);
        // p may be moved away only now that trnrecp has read it.
        take_lower(n, std::move(p), ptr2, ind2, val2);
    }
    unit_rows1 = solve_rows(n, ia, ja, a, ptr1, ind1, val1, largest, from_right);
    // Both calls write `largest`; F2 comes second, so its length is the one returned.
    unit_rows2 = solve_rows(n, ia, ja, a, ptr2, ind2, val2, largest, from_left);
    size1 = ptr1(n + 1) - 1;
    size2 = ptr2(n + 1) - 1;

    Array<double> d(n);
    fsaidg(n, ia, ja, a, ptr1, ind1, val1, ptr2, ind2, val2, d);
    // Row i of F1 enters diagonal entry i of the product linearly: an entry 4 gives d(i) = 0.25,
    // and 4 * 0.25 = 1.
    rowscl2(n, ptr1, val1, d);
} catch (const std::bad_alloc&) { fail_to_allocate("fsain1"); }

void fsaidg(int n, cints ia, cints ja, creals a, cints ptr1, cints ind1, creals val1, cints ptr2, cints ind2,
            creals val2, reals d) {
    Array<int> columns(n), place(n);
    Array<double> row(n);  // of F2 A
    for (int i = 1; i <= n; ++i) {
        int length;
        rowcmb3(ia, ja, a, val2.from(ptr2(i)), ind2.from(ptr2(i)), ptr2(i + 1) - ptr2(i), row, columns, length,
                place);
        const double diagonal =
            spdotm(row, columns, length, val1.from(ptr1(i)), ind1.from(ptr1(i)), ptr1(i + 1) - ptr1(i), place);
        d(i) = diagonal != 0 && std::isfinite(diagonal) ? 1 / diagonal : 1;
    }
}

}  // namespace torvenix
