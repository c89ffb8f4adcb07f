// What only the stand-alone driver asks of a solve: scalings, other storage formats, several right-hand sides.
#include <cmath>
#include <fstream>

#include "kx4/common/run_report.h"
#include "kx4/common/session.h"
#include "kx4/driver/preconditioner_build.h"
#include "kx4/driver/solve.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix::testing {

struct Problem {
    int nordcod = 0, scalopt = 0, sclflag = 0, dgflag = 0, method = 35;
    ordpar order;
    matrec matrix;
    outctl output;
    precpar parameters;
    krypar krylov;

    explicit Problem(const Matrix& m, int format = 11) {
        matrix.mstfmt = format;
        matrix.mrowp = m.ia;
        matrix.mcoli = m.ja;
        matrix.mvals = m.a;
        krylov.maxit = 500;
        krylov.icrit = 11;
        krylov.rtol = 1e-10;
    }

    /// Solves for right-hand sides that stand one behind the other.
    Array<double> solve(int n, Array<double> b) {
        rninit("test");
        session().levels.outunit = -1;
        Array<double> x(b.size(), 0.0);
        kx4_s(n, static_cast<int>(b.size() / n), b, x, nordcod, scalopt, sclflag, dgflag, method, order, matrix,
              output, parameters, krylov);
        EXPECT_EQ(krylov.kstatus, 0);
        return x;
    }
};

/// Rows and columns of very different size, and a diagonal that does not dominate.
Matrix badly_scaled() {
    Matrix m = random_matrix(60, 4, 3);
    for (int i = 1; i <= m.n; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k) {
            const int j = m.ja(k);
            m.a(k) *= std::pow(10.0, i % 5 - j % 4);
        }
    return m;
}

TEST(SolveDriver, ScalingsAreUndone) {
    const Matrix m = badly_scaled();
    const Array<double> b(m.n, 1.0);
    for (const int nordcod : {0, 1, 35})
        for (const int scalopt : {0, 1, 2, 3})
            for (const int dgflag : {0, 1})
                for (const int type : {41, 380}) {
                    SCOPED_TRACE(::testing::Message() << "ordering " << nordcod << " scaling " << scalopt
                                                      << " diagonal " << dgflag << " type " << type);
                    Problem p(m);
                    p.nordcod = nordcod;
                    p.scalopt = scalopt;
                    p.dgflag = dgflag;
                    p.sclflag = 1;
                    p.order.osym = 1;
                    p.parameters.ptype = type;
                    p.parameters.plsize = 10;
                    EXPECT_LE(residual(m, p.solve(m.n, b), b), 1e-6);
                }
}

TEST(SolveDriver, ColumnsAndOneTriangleAreSolvedLikeRows) {
    const Matrix m = convection_2d(6);
    const Array<double> b(m.n, 1.0);
    Matrix columns = m;
    trnrec(m.n, m.n, m.ia, m.ja, m.a, columns.ia, columns.ja, columns.a);
    Problem by_columns(columns, 12);
    EXPECT_LE(residual(m, by_columns.solve(m.n, b), b), 1e-8);

    const Matrix symmetric = poisson_2d(6);
    Matrix triangle = symmetric;
    getup1(m.n, triangle.ia, triangle.ja, triangle.a);
    Problem one_triangle(triangle, 111);
    EXPECT_LE(residual(symmetric, one_triangle.solve(m.n, b), b), 1e-8);

    Problem jagged(m, 15);
    EXPECT_NE(fatal_report([&] { jagged.solve(m.n, b); }).find("matrix format not supported"), std::string::npos);
}

TEST(SolveDriver, EveryRightHandSideIsSolvedByItself) {
    const Matrix m = convection_2d(7);
    Array<double> b(2 * m.n);
    for (int i = 1; i <= 2 * m.n; ++i) b(i) = i <= m.n ? 1 : 1e-6 * (i % 5);
    for (const int type : {30, 36, 380}) {
        Problem p(m);
        p.order.osym = 4;
        p.parameters.ptype = type;
        const Array<double> x = p.solve(m.n, b);
        for (const int first : {1, m.n + 1})
            EXPECT_LE(residual(m, x.part(first, m.n), b.part(first, m.n)),
                      1e-9 * residual(m, Array<double>(m.n, 0.0), b.part(first, m.n)));
    }
}

TEST(SolveDriver, FactorsInAFileServeALaterSolve) {
    const TemporaryFolder folder;
    const Matrix m = convection_2d(10);
    Problem written(m), read(m);
    written.parameters.ptype = 820;
    written.parameters.pdrop = written.parameters.pdrop2 = 0.05;
    read.parameters.ptype = 821;
    read.parameters.pfnprc = "pr";
    const Array<double> b(m.n, 1.0), x = written.solve(m.n, b);
    EXPECT_EQ(read.solve(m.n, b), x);
    EXPECT_EQ(read.krylov.niter, written.krylov.niter);
}

TEST(SolveDriver, AStoredMatrixWithFactorsBuildsNothingYet) {
    const TemporaryFolder folder;
    const Matrix m = convection_2d(10);
    const Array<double> b(m.n, 1.0);
    Problem written(m), plain(m), read(m);
    written.parameters.ptype = 820;
    written.solve(m.n, b);
    omcsrhb(m.n, m.ia, m.ja, m.a, "m.hb", 11, "short");
    read.parameters.ptype = 840;
    read.parameters.pfnmat = "m.hb";
    read.parameters.pfnprc = "pr";
    EXPECT_EQ(read.solve(m.n, b), plain.solve(m.n, b));
}

TEST(SolveDriver, StoredFactorsMustFitTheSystem) {
    const TemporaryFolder folder;
    const std::string sound = "2\n1 2 3\n1 2\n1 1\n";
    const struct {
        int type;
        std::string factors;
        const char* report;
    } cases[] = {
        {821, "3\n1 2 3 4\n1 2 3\n1 1 1\n", "incompatible input data in pr"},
        {821, sound + "2\n1 2 3\n1 3\n1 1\n", "large indices found in pr"},
        {821, sound + "2\n1 4 3\n1 2\n1 1\n", "arguments missing or invalid in pr"},
        {821, sound + "2\n1 2 -2147483648\n", "arguments missing or invalid in pr"},
        {821, sound, "error reading pr: end of input"},
        {840, sound + sound, "incompatible input data in m.hb"},
    };
    const Matrix m = matrix({{2, 1}, {1, 2}}), other = poisson_2d(2);
    omcsrhb(other.n, other.ia, other.ja, other.a, "m.hb", 11, "short");
    for (const auto& c : cases) {
        std::ofstream("pr") << c.factors;
        Problem p(m);
        p.parameters.ptype = c.type;
        p.parameters.pfnmat = "m.hb";
        p.parameters.pfnprc = "pr";
        const std::string report = fatal_report([&] { p.solve(2, {1, 1}); });
        EXPECT_NE(report.find(c.report), std::string::npos) << c.factors << report;
    }
}

TEST(PreconditionerBuild, ApplicationCodes) {
    Matrix m = poisson_2d(5);
    const Dense before = dense(m);
    for (const auto& [type, application] : {std::pair{0, 0},
                                            {10, 87},
                                            {12, 88},
                                            {20, 221},
                                            {22, 221},
                                            {23, 221},
                                            {25, 221},
                                            {30, 211},
                                            {40, 211},
                                            {50, 211},
                                            {60, 86},
                                            {220, 221},
                                            {380, 205},
                                            {711, 0},
                                            {721, 721},
                                            {740, 312}}) {
        EXPECT_EQ(prcbuild(m.n, m.ia, m.ja, m.a, type, 1e-3, 1e-3), application) << "type " << type;
        EXPECT_EQ(dense(m), before) << "type " << type;
    }
    EXPECT_EQ(prcbuild(m.n, m.ia, m.ja, m.a, 36, 0, 0), 281);  // reorders the matrix
    EXPECT_EQ(prcbuild(m.n, m.ia, m.ja, m.a, 26, 0, 0), 291);
}

TEST(PreconditionerBuild, Refusals) {
    struct {
        const char* expected;
        int type;
        Matrix matrix;
    } const cases[] = {
        {"9999", 30, matrix({{1, 2}, {3, 0}})},
        {"unknown preconditioner type", 61, poisson_2d(2)},
        {"error opening matrix file", 821, poisson_2d(2)},
        {"error opening matrix file", 840, poisson_2d(2)},
    };
    for (const auto& c : cases) {
        Matrix m = c.matrix;
        const std::string report = fatal_report([&] { prcbuild(m.n, m.ia, m.ja, m.a, c.type, 0, 0); });
        EXPECT_NE(report.find(c.expected), std::string::npos) << report;
    }
}

}  // namespace torvenix::testing
