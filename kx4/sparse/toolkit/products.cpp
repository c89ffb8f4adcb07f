/*
 * Multiplies a matrix by a vector, with one loop for each storage form. Modified sparse rows
 * finish one element of y at a time, while tables and diagonals clear y and add to it in several
 * passes, so for these y must not share storage with x.
 */
#include "kx4/sparse/toolkit/products.h"

#include <algorithm>

#include "kx4/common/vectors.h"
#include "kx4/sparse/toolkit/table.h"

namespace torvenix {

void msrmvs(int n, creals x, reals y, creals a, cints ja) {
    for (int i = 1; i <= n; ++i) {
        // The diagonal lies apart in a(1..n), so it starts the sum.
        double sum = a(i) * x(i);
        for (int k = ja(i), end = ja(i + 1); k < end; ++k) sum += a(k) * x(ja(k));
        y(i) = sum;
    }
}

void ellmvs(int n, creals x, reals y, int lda, int ncol, creals a, cints ja) {
    const Table<const double> value{a, lda};
    const Table<const int> column{ja, lda};
    dfill1(n, 0, y);
    for (int place = 1; place <= ncol; ++place)
        for (int i = 1; i <= n; ++i) y(i) += value(i, place) * x(column(i, place));
}

void diamvs(int n, creals x, reals y, creals dg, int lddg, int ndg, cints offs) {
    const Table<const double> diagonal{dg, lddg};
    dfill1(n, 0, y);
    for (int l = 1; l <= ndg; ++l) {
        const int o = offs(l);
        // The bounds keep both i and i + o within 1..n: for n = 5 and o = -2, rows 3 to 5 are
        // used.
        for (int i = std::max(1, 1 - o); i <= std::min(n, n - o); ++i) y(i) += diagonal(i, l) * x(i + o);
    }
}

void vbrmvs(int nbr, int, cints ia, cints ja, cints, creals a, cints rbnd, cints cbnd, creals x, reals b) {
    rectangular_blocks_product(nbr, ia, ja, rbnd, cbnd, a, x, b);
}

}  // namespace torvenix
