/*
 * Computes matrix norms by handing entries, column results or row sums to vector routines, and
 * applies a sequence of corrections to a gathered vector.
 */
#include "kx4/sparse/norms.h"

#include <cmath>

#include "kx4/common/vectors.h"

namespace torvenix {

double frbcsr(int n, cints ia, creals a) { return n < 1 ? 0 : dmaxab(ia(n + 1) - ia(1), a.from(ia(1))); }

double frbden(int m, int n, int lda, creals a) {
    Array<double> columns(std::max(n, 0));
    // The offset needs 64 bits: with lda = 50000, column 50001 starts at 2500000001.
    for (int j = 1; j <= n; ++j) columns(j) = dmaxab(m, a.from(std::int64_t{j - 1} * lda + 1));
    return dmaxab(n, columns);
}

double cssnrm(int n, cints ia, cints ja, creals a) {
    Array<double> sums(n, 0.0);
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            sums(i) += std::abs(a(k));
            // An entry beside the diagonal also stands for its mirror image.
            if (ja(k) != i) sums(ja(k)) += std::abs(a(k));
        }
    return dmaxa(n, sums);
}

void smwgat(int n, int m, cints ip, creals x, cints r, cints s, creals c, creals v, reals w) {
    for (int k = 1; k <= n; ++k) w(k) = v(k) * x(ip(k));
    // w(s(j)) already contains the corrections before j, so their order matters.
    for (int j = 1; j <= m; ++j) w(r(j)) -= c(j) * x(ip(r(j))) * w(s(j));
}

}  // namespace torvenix
