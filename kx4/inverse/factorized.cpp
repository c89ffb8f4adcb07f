#include "kx4/inverse/factorized.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/algebra.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/row_combinations.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/submatrices.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

struct Pattern {
    Array<int> ptr, ind;
};

/// The pattern whose lower triangle becomes that of F2.
Pattern choose_pattern(int n, cints ia, cints ja, creals a, int code, double filter) {
    Pattern p{Array<int>(ia), Array<int>(ja)};
    if (code == 0) return p;
    if (code == 2 && filter != 0) {
        Array<double> values(a);
        int entries;
        dropab(n, p.ptr, p.ind, values, entries, filter);
    }
    Pattern square{Array<int>(n + 1), Array<int>(prdcnt(n, n, p.ptr, p.ind, p.ptr, p.ind))};
    prdpat(n, n, p.ptr, p.ind, p.ptr, p.ind, square.ptr, square.ind);
    srtcsp(n, square.ptr, square.ind);
    return square;
}

void take_lower(int n, Pattern pattern, Array<int>& ptr, Array<int>& ind, Array<double>& val) {
    patlow1(n, pattern.ptr, pattern.ind);
    ptr.swap(pattern.ptr);
    ind = Array<int>(pattern.ind.part(1, ptr(n + 1) - 1));
    val = Array<double>(ind.size());
}

enum Side : char { from_left = 'N', from_right = 'T' };

/// Computes the rows f of a factor, each from the block B of A on its columns: f B = (0 .. 0 1), or B f^T from the
/// right. Returns how many blocks were singular.
int compute_rows(int n, cints ia, cints ja, creals a, cints ptr, cints ind, reals val, int& longest, Side side) {
    longest = 0;
    for (int i = 1; i <= n; ++i) longest = std::max(longest, ptr(i + 1) - ptr(i));
    const std::int64_t size = std::int64_t{longest} * longest;
    if (size > std::numeric_limits<int>::max()) throw std::bad_alloc();

    Array<double> block(size), row(longest);
    Array<int> columns(longest), pivots(longest), place(n, 0);
    int unit_rows = 0;
    for (int i = 1; i <= n; ++i) {
        int m = 0;
        for (int k = ptr(i); k < ptr(i + 1); ++k)
            if (ind(k) <= i) columns(++m) = ind(k);
        for (int k = 1; k <= m; ++k) row(k) = k == m;
        symex1(ia, ja, a, block, static_cast<int>(size), columns, m, place);
        if (m > 0 && dgetrf(m, m, block, m, pivots) != 0) {
            ++unit_rows;
        } else if (m > 0) {
            const int info = dgetrs(side, m, 1, block, m, pivots, row, m);
            if (info != 0) errstop1(0, 2, "torvenix", "fsain1", " lapack dgetrs error", 8102, 2, " no.:", info);
        }
        for (int k = ptr(i), t = 0; k < ptr(i + 1); ++k) val(k) = ind(k) <= i ? row(++t) : 0;
    }
    return unit_rows;
}

}  // namespace

void fsain1(int n, cints ia, cints ja, creals a, Array<int>& ptr1, Array<int>& ind1, Array<double>& val1,
            Array<int>& ptr2, Array<int>& ind2, Array<double>& val2, int& largest, int pattern, double filter,
            int& unit_rows1, int& unit_rows2, int& size1, int& size2) try {
    if (pattern > 2) fail("fsain1", " incorrect preconditioner pattern specification", 1511);
    if (pattern >= 0) {
        Pattern p = choose_pattern(n, ia, ja, a, pattern, filter);
        Pattern transposed{Array<int>(n + 1), Array<int>(p.ptr(n + 1) - 1)};
        trnrecp(n, n, p.ptr, p.ind, transposed.ptr, transposed.ind);
        take_lower(n, std::move(transposed), ptr1, ind1, val1);
        take_lower(n, std::move(p), ptr2, ind2, val2);
    }
    unit_rows1 = compute_rows(n, ia, ja, a, ptr1, ind1, val1, largest, from_right);
    unit_rows2 = compute_rows(n, ia, ja, a, ptr2, ind2, val2, largest, from_left);
    size1 = ptr1(n + 1) - 1;
    size2 = ptr2(n + 1) - 1;

    Array<double> d(n);
    fsaidg(n, ia, ja, a, ptr1, ind1, val1, ptr2, ind2, val2, d);
    rowscl2(n, ptr1, val1, d);
} catch (const std::bad_alloc&) { fail("fsain1", " allocation error", 8); }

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
