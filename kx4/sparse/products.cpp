/*
 * Multiplies matrices in several storage formats by a vector. Where a row is complete, its sum is
 * gathered and stored once; where entries belong to other rows of the result, y is cleared first
 * and they are scattered into it. The jagged forms leave the loop to sum_jagged_rows and only
 * supply the store, and pmjmv calls mjamv block by block.
 */
#include "kx4/sparse/products.h"

#include <algorithm>

#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/jagged_rows.h"

namespace torvenix {

void csrmvy(int n, cints ia, cints ja, creals a, creals x, reals y) {
    for (int i = 1; i <= n; ++i) {
        double sum = 0;
        for (int k = ia(i), end = ia(i + 1); k < end; ++k) sum += a(k) * x(ja(k));
        y(i) = sum;
    }
}

void csrtmv(int n, int m, cints ia, cints ja, creals a, creals x, reals y) {
    dfills(m, 0, y, 1);
    for (int i = 1; i <= n; ++i) {
        const double xi = x(i);
        for (int k = ia(i), end = ia(i + 1); k < end; ++k) y(ja(k)) += a(k) * xi;
    }
}

void csrbmv(int n, cints ia, cints ja, creals a, creals x, reals y) {
    for (int i = 1; i <= n; ++i) {
        double sum = 0;
        for (int k = ia(i), end = ia(i + 1); k < end; ++k)
            if (ja(k) > n) sum += a(k) * x(ja(k));
        y(i) = sum;
    }
}

// The entries may come in any order, and repeated positions add up.
void coomv(int m, int nnz, cints ir, cints jc, creals a, creals x, reals y) {
    dfills(m, 0, y, 1);
    for (int k = 1; k <= nnz; ++k) y(ir(k)) += a(k) * x(jc(k));
}

void denmv(int m, int n, creals a, creals x, reals y) {
    dfills(m, 0, y, 1);
    for (int j = 1; j <= n; ++j) {
        const double xj = x(j);
        const creals column = a.from(std::int64_t{j - 1} * m + 1);
        for (int i = 1; i <= m; ++i) y(i) += column(i) * xj;
    }
}

void cssmv(int m, int n, cints ia, cints ja, creals a, creals x, reals y) {
    dfills(m, 0, y, 1);
    for (int i = 1; i <= n; ++i) {
        const int first = ia(i), end = ia(i + 1);
        if (first == end || ja(first) < 1) continue;
        const double xi = x(i);
        // y(i) already holds what earlier rows scattered into it. The sum must take that over, as
        // it replaces y(i) at the end.
        double sum = y(i) + a(first) * xi;
        for (int k = first + 1; k < end; ++k) {
            const int j = ja(k);
            if (j < 1) continue;
            y(j) += a(k) * xi;
            sum += a(k) * x(j);
        }
        y(i) = sum;
    }
}

void jadmv(int n, int njd, cints jdptr, cints ja, creals a, creals x, reals y) {
    // perm may be empty here: it is read only when the diagonal comes first.
    sum_jagged_rows<false>(n, njd, jdptr, ja, a, {}, x, [=](int k, double sum) { y(k) = sum; });
}

void mjamv(int n, int njd, cints jdptr, cints ja, creals a, creals x, reals y, cints perm) {
    sum_jagged_rows<true>(n, njd, jdptr, ja, a, perm, x, [=](int k, double sum) { y(k) = sum; });
}

void pmjmv(int nblk, cints blkjd, cints blkrow, cints jdptr, cints ja, creals a, creals x, reals y, cints perm) {
    for (int b = 1; b <= nblk; ++b) {
        const int row = blkrow(b), diagonal = blkjd(b);
        if (row == blkrow(b + 1)) continue;
        // Only the pointers, y and perm are shifted to the block. The values in jdptr and perm
        // count from the start of the whole arrays, so ja, a and x are passed unshifted.
        mjamv(blkrow(b + 1) - row, blkjd(b + 1) - diagonal, jdptr.from(diagonal), ja, a, x, y.from(row),
              perm.from(row));
    }
}

// The diagonal entries must not be zero, as the second loop divides by them. With d = (2, 4), u_12
// = 3 and x = (1, 1), the first loop gives y = (7, 1) and the second (3.5, 21.25).
void fdfmv(int n, cints ia, cints ja, creals a, creals x, reals y) {
    for (int i = 1; i <= n; ++i) {  // y := D F x
        double sum = 0;
        for (int k = ia(i) + 1; k < ia(i + 1); ++k) sum += a(k) * x(ja(k));
        y(i) = x(i) + a(ia(i)) * sum;
    }
    for (int i = n; i >= 1; --i) {  // y := F^T y; row i adds to later rows only
        const double w = y(i);
        y(i) = w / a(ia(i));
        for (int k = ia(i) + 1; k < ia(i + 1); ++k) y(ja(k)) += a(k) * w;
    }
}

}  // namespace torvenix
