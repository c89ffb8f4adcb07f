#include "kx4/driver/true_residual.h"

#include "kx4/common/session.h"
#include "kx4/driver/format_change.h"
#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix::testing {

// Row 1 loses its middle term in a plain sum; row 2 needs the last bits of its products.
TEST(TrueResidual, IsExactWhereTermsCancel) {
    const Matrix m = matrix({{1, 1, -1, 0}, {0, 1 + 0x1p-30, 0, -1}, {1, 0, -1, 0}, {0, 0, 0, 0x1p-60}});
    const Array<double> x{0x1p200, 0x1p70 + 0x1p40, 0x1p200, 0x1p70 + 0x1p41};
    const Array<double> b{0x1p70 + 0x1p40, 2, 3, 1028};
    session().levels.outunit = -1;
    for (const int format : {by_rows, by_columns, jagged_rows, modified_jagged, partitioned_jagged}) {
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
        ASSERT_EQ(a.mstfmt, format);
        Array<double> r(m.n);
        true_residual(m.n, a, b, x, 1, r);
        EXPECT_EQ(r, (Array<double>{0, 2 - 1024, 3, 4 - 0x1p-19})) << format;
    }
}

}  // namespace torvenix::testing
