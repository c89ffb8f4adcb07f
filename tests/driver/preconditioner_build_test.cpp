/*
 * Builds approximate inverses of type 75 for one convection matrix with precn1 and compares them
 * by the Frobenius norm of A M - I, where a smaller norm means a better inverse. The lambda does a
 * whole build for each pattern and filter, with new objects each time because precn1 changes the
 * format of the matrix it is given.
 */
#include "kx4/driver/preconditioner_build.h"

#include <cmath>

#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

// The choice of a pattern is offered by the dialogs only.
TEST(PreconditionerBuild, LeastSquaresInverseOnLargerPatternsIsBetter) {
    const Matrix a = convection_2d(8);
    const auto defect = [&](int pattern, double filter) {
        matrec matrix;
        matrix.mstfmt = 11;
        matrix.mrowp = a.ia;
        matrix.mcoli = a.ja;
        matrix.mvals = a.a;
        precpar parameters;
        parameters.ptype = 75;
        parameters.pfsaiset.pattern = pattern;
        parameters.pfsaiset.filter = filter;
        precsum summary;
        prcreal reals;
        prcobj built;
        int info;
        precn1(summary, reals, a.n, info, matrix, built, parameters);
        EXPECT_EQ(info, 0);
        EXPECT_EQ(matrix.mstfmt, 12);
        // The built inverse is stored by columns, so it is transposed before the product.
        const Dense am = product(dense(a), transposed(dense(a.n, a.n, built.pcptr, built.pcind, built.pcval)));
        double square = 0;
        for (int i = 0; i < a.n; ++i)
            for (int j = 0; j < a.n; ++j) square += (am[i][j] - (i == j)) * (am[i][j] - (i == j));
        return std::sqrt(square);
    };
    const double own = defect(0, 0), none = std::sqrt(a.n);
    EXPECT_LT(own, 0.5 * none);
    EXPECT_EQ(defect(-1, 0), own);
    EXPECT_LT(defect(1, 0), 0.9 * own);  // of A A
    EXPECT_EQ(defect(2, 0), own);        // without the small entries of A
    EXPECT_GT(defect(2, 1), own);
    EXPECT_LT(defect(5, 0), 0.5 * none);  // that of a SPAI inverse
}

}  // namespace
}  // namespace torvenix::testing
