#include "kx4/sparse/norms.h"

#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/platform/blas.h"

namespace torvenix {

double frbcsr(int n, cints ia, creals a) {
    double scale = 0, sumsq = 1;
    for (int i = 1; i <= n; ++i) dlassq(ia(i + 1) - ia(i), a.from(ia(i)), scale, sumsq);
    return scale * std::sqrt(sumsq);
}

double frbden(int m, int n, int lda, creals a) {
    double scale = 0, sumsq = 1;
    for (int j = 1; j <= n; ++j) dlassq(m, a.from(std::int64_t{j - 1} * lda + 1), scale, sumsq);
    return scale * std::sqrt(sumsq);
}

double cssnrm(int n, cints ia, cints ja, creals a) {
    Array<double> sums(n, 0.0);
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            sums(i) += std::abs(a(k));
            if (ja(k) != i) sums(ja(k)) += std::abs(a(k));
        }
    return dmaxa(n, sums);
}

void smwgat(int n, int m, cints ip, creals x, cints r, cints s, creals c, creals v, reals w) {
    for (int k = 1; k <= n; ++k) w(k) = v(k) * x(ip(k));
    for (int j = 1; j <= m; ++j) w(r(j)) -= c(j) * x(ip(r(j))) * w(s(j));
}

}  // namespace torvenix
