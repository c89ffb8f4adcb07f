/*
 * Turns logarithmic factors into exponentials and multiplies the stored entries by them in place;
 * the pattern in ia and ja is only read.
 */
#include "kx4/matching/scaling_factors.h"

#include <cmath>

#include "kx4/common/errors.h"

namespace torvenix {
namespace {

/// a_ij := a_ij exp(of_row(i) + of_column(j))
template <class Rows, class Columns>
void scale(int n, cints ia, cints ja, reals a, Rows of_row, Columns of_column) {
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) a(k) *= std::exp(of_row(i) + of_column(ja(k)));
}

}  // namespace

void mcexpsc(int n, cints ia, cints ja, reals a, creals dr, creals dc, int mode) {
    if (mode == scale_rows)
        for (int i = 1; i <= n; ++i) {
            const double factor = std::exp(dr(i));
            for (int k = ia(i); k < ia(i + 1); ++k) a(k) *= factor;
        }
    if (mode == scale_columns)
        for (int k = 1; k < ia(n + 1); ++k) a(k) *= std::exp(dc(ja(k)));
    if (mode == scale_both) scale(n, ia, ja, a, dr, dc);
    if (mode == scale_symmetrically) {
        // Equal factors on both sides keep a symmetric matrix symmetric: dr(i) = 0.2 and dc(i) =
        // 0.4 give 0.3 for row i and column i alike.
        auto mean = allocated<double>("mcexpsc", n);
        for (int i = 1; i <= n; ++i) mean(i) = 0.5 * (dr(i) + dc(i));
        scale(n, ia, ja, a, mean, mean);
    }
}

}  // namespace torvenix
