// What the tests of the approximate inverses ask of them.
#pragma once

#include <cmath>

#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix::testing {

/// The same matrix by columns; of one by columns, by rows.
inline Matrix other_way(const Matrix& m) {
    Matrix t{m.n, Array<int>(m.n + 1), Array<int>(m.ja.size()), Array<double>(m.a.size())};
    trnrec(m.n, m.n, m.ia, m.ja, m.a, t.ia, t.ja, t.a);
    return t;
}

/// A M - I
inline Dense defect(const Dense& a, const Dense& m) {
    Dense r = product(a, m);
    for (size_t i = 0; i < r.size(); ++i) r[i][i] -= 1;
    return r;
}
inline double column_norm(const Dense& m, size_t j) {
    double sum = 0;
    for (const auto& row : m) sum += row[j] * row[j];
    return std::sqrt(sum);
}

/// Whether no column of M could be better on its own pattern: its residual is orthogonal to the columns of A that
/// it combines. M is by columns, `a` dense.
inline void expect_best_on_pattern(const Dense& a, const Matrix& by_columns) {
    const Dense gradient = product(transposed(a), defect(a, transposed(dense(by_columns))));
    for (int j = 1; j <= by_columns.n; ++j)
        for (int k = by_columns.ia(j); k < by_columns.ia(j + 1); ++k)
            EXPECT_NEAR(gradient[by_columns.ja(k) - 1][j - 1], 0, 1e-12) << "column " << j;
}

}  // namespace torvenix::testing
