#include "kx4/driver/true_residual.h"

#include "kx4/common/session.h"
#include "kx4/driver/format_change.h"
#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix::testing {

namespace {

constexpr int formats[] = {by_rows, by_columns, jagged_rows, modified_jagged, partitioned_jagged};

matrec stored_as(const Matrix& m, int format) {
    session().levels.outunit = -1;
    matrec a;
    a.mstfmt = by_rows;
    a.mrowp = m.ia;
    a.mcoli = m.ja;
    a.mvals = m.a;
    mfchng(m.n, format, a);
    if (format == by_columns) {
        trnrec(m.n, m.n, m.ia, m.ja, m.a, a.mrowp, a.mcoli, a.mvals);
        a.mstfmt = by_columns;
    }
    EXPECT_EQ(a.mstfmt, format);
    return a;
}

}  // namespace

// Row 1 loses its middle term in a plain sum; row 2 needs the last bits of its products.
TEST(TrueResidual, IsExactWhereTermsCancel) {
    const Matrix m = matrix({{1, 1, -1, 0}, {0, 1 + 0x1p-30, 0, -1}, {1, 0, -1, 0}, {0, 0, 0, 0x1p-60}});
    const Array<double> x{0x1p200, 0x1p70 + 0x1p40, 0x1p200, 0x1p70 + 0x1p41};
    const Array<double> b{0x1p70 + 0x1p40, 2, 3, 1028};
    for (const int format : formats) {
        Array<double> r(m.n);
        true_residual(m.n, stored_as(m, format), b, x, 1, r);
        EXPECT_EQ(r, (Array<double>{0, 2 - 1024, 3, 4 - 0x1p-19})) << format;
    }
}

// Row 1 begins with a 1, and a plain sum loses each of the terms behind it. No column is long.
TEST(TrueResidual, KnowsThatALongRowLosesMore) {
    constexpr int n = 4097;
    Matrix m{n, {1, n + 1}, {}, Array<double>(2 * n - 1, 1.0)};
    for (int j = 1; j <= n; ++j) m.ja.append(j);
    for (int i = 2; i <= n; ++i) m.ja.append(i), m.ia.append(n + i);
    Array<double> x(n, 0x1p-54), r(n);
    x(1) = 1;
    for (const int format : formats) {
        true_residual(n, stored_as(m, format), x, x, 0x1p-42, r);
        EXPECT_EQ(r(1), -0x1p-42) << format;
    }
}

}  // namespace torvenix::testing
