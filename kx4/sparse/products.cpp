#include "kx4/sparse/products.h"

#include <algorithm>

#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"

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

namespace {

/// Rows summed at a time: their sums stay in the first-level cache while the jagged diagonals pass by.
constexpr int strip = 128;

/// y(i) := sum over the jagged diagonals first..last for the `rows` rows of a block. With `perm`, a(diagonal)
/// begins the diagonal of the matrix, which is added first.
void jagged_block(int rows, int first, int last, cints jdptr, cints ja, creals a, creals x, reals y, int diagonal,
                  cints perm) {
    double sum[strip];
    for (int done = 0; done < rows; done += strip) {
        const int count = std::min(strip, rows - done);
        std::fill_n(sum, count, 0.0);
        if (!perm.empty())
            for (int t = 0; t < count; ++t) sum[t] += a(diagonal + done + t) * x(perm(done + t + 1));
        int j = first;
        for (; j + 3 <= last && jdptr(j + 4) - jdptr(j + 3) >= done + count;
             j += 4) {  // four that reach the last row
            const int p = jdptr(j) + done, q = jdptr(j + 1) + done, r = jdptr(j + 2) + done,
                      s = jdptr(j + 3) + done;
            for (int t = 0; t < count; ++t)
                sum[t] = sum[t] + a(p + t) * x(ja(p + t)) + a(q + t) * x(ja(q + t)) + a(r + t) * x(ja(r + t)) +
                         a(s + t) * x(ja(s + t));
        }
        for (; j <= last; ++j) {
            const int start = jdptr(j) + done, reached = std::min(count, jdptr(j + 1) - start);
            if (reached <= 0) break;  // jagged diagonals only become shorter
            for (int t = 0; t < reached; ++t) sum[t] += a(start + t) * x(ja(start + t));
        }
        for (int t = 0; t < count; ++t) y(done + t + 1) = sum[t];
    }
}

}  // namespace

void jadmv(int n, int njd, cints jdptr, cints ja, creals a, creals x, reals y) {
    jagged_block(n, 1, njd, jdptr, ja, a, x, y, 0, {});
}

void mjamv(int n, int njd, cints jdptr, cints ja, creals a, creals x, reals y, cints perm) {
    jagged_block(n, 2, njd, jdptr, ja, a, x, y, 1, perm);
}

void pmjmv(int nblk, cints blkjd, cints blkrow, cints jdptr, cints ja, creals a, creals x, reals y, cints perm) {
    for (int b = 1; b <= nblk; ++b) {
        const int row = blkrow(b), diagonal = blkjd(b);
        if (row == blkrow(b + 1)) continue;
        jagged_block(blkrow(b + 1) - row, diagonal + 1, blkjd(b + 1) - 1, jdptr, ja, a, x, y.from(row),
                     jdptr(diagonal), perm.from(row));
    }
}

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
