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

struct Jagged {
    cints jdptr, ja;
    creals a, x;

    /// Rows of a block that jagged diagonal j reaches.
    int length(int j) const { return jdptr(j + 1) - jdptr(j); }

    /// sum[t] += what `width` jagged diagonals from j on hold for row done + t + 1 of the block. Several in one
    /// pass save most of the loads and stores of the sums.
    template <int width>
    void add(int j, int done, int count, double* sum) const {
        int start[width];
        for (int w = 0; w < width; ++w) start[w] = jdptr(j + w) + done;
        for (int t = 0; t < count; ++t) {
            double row_sum = sum[t];
            for (const int first : start) row_sum += a(first + t) * x(ja(first + t));
            sum[t] = row_sum;
        }
    }

    /// sum[t] += the jagged diagonals first..last.
    void add_all(int first, int last, int done, int count, double* sum) const {
        for (int j = first; j <= last && length(j) > done;) {  // they only become shorter
            int full = 0;  // of the next four, those that hold all rows of the strip
            while (full < 4 && j + full <= last && length(j + full) >= done + count) ++full;
            switch (full) {
                case 4: add<4>(j, done, count, sum); break;
                case 3: add<3>(j, done, count, sum); break;
                case 2: add<2>(j, done, count, sum); break;
                default: add<1>(j, done, std::min(count, length(j) - done), sum);
            }
            j += std::max(full, 1);
        }
    }
};

/// y := the sums of the jagged diagonals first..last for the `rows` rows of a block. With `perm`, the diagonal of
/// the matrix stands apart, from a(diagonal) on, and is added first.
void multiply(const Jagged& m, int rows, int first, int last, reals y, int diagonal, cints perm) {
    double sum[strip];
    for (int done = 0; done < rows; done += strip) {
        const int count = std::min(strip, rows - done);
        std::fill_n(sum, count, 0.0);
        if (!perm.empty())
            for (int t = 0; t < count; ++t) sum[t] += m.a(diagonal + done + t) * m.x(perm(done + t + 1));
        m.add_all(first, last, done, count, sum);
        std::copy_n(sum, count, y.from(done + 1).begin());
    }
}

}  // namespace

void jadmv(int n, int njd, cints jdptr, cints ja, creals a, creals x, reals y) {
    multiply({jdptr, ja, a, x}, n, 1, njd, y, 0, {});
}

void mjamv(int n, int njd, cints jdptr, cints ja, creals a, creals x, reals y, cints perm) {
    multiply({jdptr, ja, a, x}, n, 2, njd, y, 1, perm);
}

void pmjmv(int nblk, cints blkjd, cints blkrow, cints jdptr, cints ja, creals a, creals x, reals y, cints perm) {
    for (int b = 1; b <= nblk; ++b) {
        const int row = blkrow(b), diagonal = blkjd(b);
        if (row == blkrow(b + 1)) continue;
        multiply({jdptr, ja, a, x}, blkrow(b + 1) - row, diagonal + 1, blkjd(b + 1) - 1, y.from(row),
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
