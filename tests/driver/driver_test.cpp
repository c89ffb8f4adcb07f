// What only the stand-alone driver asks of a solve: scalings, other storage formats, several right-hand sides.
#include <sys/resource.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>
#include <vector>

#include "kx4/common/run_report.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/driver/preconditioner_build.h"
#include "kx4/driver/solve.h"
#include "kx4/files/harwell_boeing.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

/// The sanitizer refuses too much memory as the machine does.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
    // Without this option the sanitizer ends the process when an allocation fails. ScarceMemory
    // relies on a null pointer to end its loop, and the solver needs one to write its own report.
    return "allocator_may_return_null=1";
}

namespace torvenix::testing {

// One system with the options of kx4_s. The records also carry results: after a solve, krylov
// holds the status and the iteration count, and matrix holds what the driver left of the matrix. A
// test that compares solves from the same start therefore takes a new Problem for each.
struct Problem {
    int nordcod = 0, scalopt = 0, sclflag = 0, dgflag = 0, method = 35;
    ordpar order;
    matrec matrix;
    outctl output;
    precpar parameters;
    krypar krylov;

    // The tests use 11 for compressed rows, 12 for compressed columns, 111 for one triangle of a
    // symmetric matrix, and 15 as a format that the driver refuses. The arrays are only labelled
    // with the format here, not converted.
    explicit Problem(const Matrix& m, int format = 11) {
        matrix.mstfmt = format;
        matrix.mrowp = m.ia;
        matrix.mcoli = m.ja;
        matrix.mvals = m.a;
        krylov.maxit = 500;
        krylov.icrit = relative_residual;
        krylov.rtol = 1e-10;
    }

    /// Solves for right-hand sides that stand one behind the other, from a guess if there is one.
    Array<double> attempt(int n, Array<double> b, Array<double> x = {}) {
        rninit("test");
        session().levels.outunit = -1;
        // The flag follows from whether a guess was passed. Without one, x is filled with -7, so a
        // solve that read x against the flag would start from a visibly wrong place instead of a
        // harmless zero.
        krylov.iapp = !x.empty();
        if (x.empty()) x = Array<double>(b.size(), -7.0);
        // The number of right-hand sides follows from the length of b: 98 values for 49 rows make
        // two. The length must be a multiple of n.
        kx4_s(n, static_cast<int>(b.size() / n), b, x, nordcod, scalopt, sclflag, dgflag, method, order, matrix,
              output, parameters, krylov);
        return x;
    }
    // For runs that must converge; attempt leaves the status to the caller. Both arrays are copied
    // on the way, so b and the guess can be used again for comparison.
    Array<double> solve(int n, const Array<double>& b, const Array<double>& guess = {}) {
        Array<double> x = attempt(n, b, guess);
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
            // The exponent runs from -3 (i = 5, j = 3) to 4 (i = 4, j = 4), so factors up to seven
            // orders of magnitude apart meet in one matrix.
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
                    // The residual is taken with the caller's matrix and right-hand side, not with
                    // the scaled system that the iteration works on. A scaling or permutation left
                    // on x would show here.
                    EXPECT_LE(residual(m, p.solve(m.n, b), b), 1e-6);
                }
}

// A direct solve leaves the record in compressed rows, where the scaled matrix can be seen.
TEST(SolveDriver, EachScalingDoesItsOwnWork) {
    const Matrix m = matrix({{4, 1}, {2, 16}});
    // Solves directly with the given scalings and returns the matrix that the solve leaves in the
    // record, which is the scaled one.
    const auto scaled = [&](int sclflag, int dgflag, int scalopt) {
        Problem p(m);
        p.sclflag = sclflag;
        p.dgflag = dgflag;
        p.scalopt = scalopt;
        p.nordcod = 35;
        p.parameters.ptype = 380;
        p.solve(2, {1, 1});
        return dense(2, 2, p.matrix.mrowp, p.matrix.mcoli, p.matrix.mvals);
    };
    EXPECT_EQ(scaled(0, 0, 0), dense(m));
    // Every entry is divided by the largest, 16: 4 becomes 0.25 and 1 becomes 0.0625.
    EXPECT_EQ(scaled(1, 0, 0), (Dense{{0.25, 0.0625}, {0.125, 1}}));
    // Rows and columns are both divided by the root of their diagonal entry, here 2 and 4. The
    // diagonal becomes 1, and the other entries are divided by 2 * 4: 1 gives 0.125 and 2 gives
    // 0.25.
    EXPECT_EQ(scaled(0, 1, 0), (Dense{{1, 0.125}, {0.25, 1}}));
    const Dense matched = scaled(0, 0, 3);
    EXPECT_NEAR(matched[0][0], 1, 1e-14);
    EXPECT_NEAR(matched[1][1], 1, 1e-14);
}

/// A problem that is scaled and permuted in every way before the iteration sees it.
Problem transformed(const Matrix& m, int method, int type) {
    Problem p(m);
    p.nordcod = 35;
    p.scalopt = 3;
    p.sclflag = p.dgflag = 1;
    p.order.osym = 4;
    p.method = method;
    p.krylov.nrest = 30;
    p.parameters.ptype = type;
    p.parameters.plsize = 3;
    return p;
}

TEST(SolveDriver, AGuessIsOneForTheCallersX) {
    const Matrix m = badly_scaled();
    Array<double> exact(m.n), near(m.n);
    for (int i = 1; i <= m.n; ++i) {
        exact(i) = 1 + i % 7;
        // The guess is off by at most 2e-9, close enough that only rounding separates it from a
        // finished solve, yet with a residual that can still be reduced.
        near(i) = exact(i) + 1e-9 * (i % 3);
    }
    const Array<double> b = times(m, exact), no_guess(m.n, std::numeric_limits<double>::quiet_NaN());
    for (const int method : {20, 21, 26, 35, 45, 100})
        for (const int type : {0, 30, 36, 41, 380}) {
            SCOPED_TRACE(::testing::Message() << "method " << method << " type " << type);
            Problem p = transformed(m, method, type);
            // The guess has to go through the same scalings and permutations as the unknowns. If
            // one were left out, the start would no longer solve the transformed system, and the
            // count of iterations would not be 0.
            EXPECT_LE(dmaxdf(m.n, p.solve(m.n, b, exact), exact), 1e-13);
            EXPECT_EQ(p.krylov.niter, 0);
            // The tolerance, taken of its residual, lies below rounding.
            EXPECT_LE(residual(m, transformed(m, method, type).solve(m.n, b, near), b),
                      1e-4 * residual(m, near, b));
            // A guess of NaN is still a guess to attempt, which sets the flag. The result must
            // equal that of a run without one, so the NaN must not reach the iteration.
            EXPECT_EQ(transformed(m, method, type).solve(m.n, b, no_guess),
                      transformed(m, method, type).solve(m.n, b));
        }

    const Matrix cycle = matrix({{1, 64, 2}, {2, 1, 64}, {64, 2, 1}});  // pivoting moves every column
    const Array<double> guess{1, 2, 3};
    for (const int type : {31, 41, 93}) {
        Problem p(cycle);
        p.parameters.ptype = type;
        // The product is exact in floating point (135, 196, 71), so the residual of the guess is
        // exactly zero. The guess must come back bit for bit, even though pivoting reorders the
        // unknowns in between.
        EXPECT_EQ(p.solve(3, times(cycle, guess), guess), guess) << type;
        EXPECT_EQ(p.krylov.niter, 0) << type;
    }
}

TEST(SolveDriver, TheResidualOfTheGuessIsTheReferenceOfEveryRun) {
    Matrix m = poisson_2d(10);
    // The small factor shrinks every residual with it, so an absolute threshold hidden in a method
    // would be met far too early.
    for (double& value : m.a) value *= 1e-9;
    // The solution is all ones and the guess all 0.1, so the guess leaves a residual of 0.9 b.
    // That residual, not b, is the reference that the bound below uses.
    const Array<double> b = times(m, Array<double>(m.n, 1.0)), guess(m.n, 0.1);
    Array<double> x[3];
    for (int k = 0; const int method : {21, 45, 100}) {
        Problem p(m);
        p.method = method;
        p.krylov.nrest = 30;
        p.parameters.ptype = 30;
        x[k] = p.solve(m.n, b, guess);
        EXPECT_LE(residual(m, x[k++], b), 1e-10 * residual(m, guess, b)) << method;
    }
    // The slots follow the order of the loop, so this compares method 100 with method 45, and asks
    // for the same bits.
    EXPECT_EQ(x[2], x[1]);
}

// The relative tolerance is wide: it must not end a run whose criterion does not have it.
TEST(SolveDriver, EveryMethodIsHeldToTheCriterionAskedFor) {
    constexpr double atol = 1e-5;
    const Matrix m = convection_2d(12);
    const Array<double> b(m.n, 1.0);
    // Each pair holds a criterion and the residual it must guarantee: 1e-5 for 1 and 5, 1e-7 for 2
    // and 6.
    for (const auto& [criterion, bound] : {std::pair{1, atol}, {2, 0.01 * atol}, {5, atol}, {6, 0.01 * atol}})
        for (const int method : {21, 26, 35, 45})
            for (const int type : {0, 721}) {
                if (method == 45 && type == 721) continue;
                SCOPED_TRACE(::testing::Message()
                             << "criterion " << criterion << " method " << method << " type " << type);
                Problem p(m);
                p.method = method;
                p.parameters.ptype = type;
                // This replaces the whole record, including the tolerance of 1e-10 set by the
                // constructor. With rtol at 0.1, a run that stopped on it would leave a residual
                // far above either bound.
                p.krylov = {.maxit = 500, .truers = 1, .icrit = criterion, .nrest = 20, .atol = atol, .rtol = 0.1};
                EXPECT_LE(residual(m, p.solve(m.n, b), b), bound);
                // The run must not go far beyond the criterion either: without a preconditioner
                // the final residual stays within a factor of 1000 of the bound.
                if (type == 0) { EXPECT_GT(p.krylov.resfin, 1e-3 * bound); }
            }
}

// 0 never holds; 3 looks at a norm that no method computes, and so does 5 without the true residual.
TEST(SolveDriver, ACriterionThatMeasuresNothingGivesNoFalseSuccess) {
    const Matrix m = convection_2d(6);
    const Array<double> b(m.n, 1.0);
    for (const int criterion : {0, 3, 5})
        for (const int method : {21, 26, 35, 45}) {
            Problem p(m);
            p.method = method;
            p.krylov = {.maxit = 50, .icrit = criterion, .nrest = 20, .atol = 1e-9, .rtol = 0.1};
            // Here attempt is used because a failing status is a permitted outcome. What must not
            // happen is a status of 0 with a residual above 1e-9.
            const double left = residual(m, p.attempt(m.n, b), b);
            EXPECT_TRUE(p.krylov.kstatus != 0 || left <= 1e-9) << "criterion " << criterion << " method " << method;
        }
}

TEST(SolveDriver, FlexibleGmresShowsItsEstimateAsTheTrueResidual) {
    Problem p(poisson_2d(4));
    p.method = 26;
    p.krylov.truers = 1;
    const ScriptedConsole console;
    session().levels.scrlev = session().levels.filelev = 2;
    p.solve(16, Array<double>(16, 1.0));
    // The session outlives the test, so the print levels are put back for the tests that follow.
    session().levels.scrlev = session().levels.filelev = 0;
    const std::string screen = console.transcript();
    // Reading starts at the end of the heading line that names the true residuals; the stream
    // skips the line break and takes four numbers from the first line of the table.
    std::istringstream line(screen.substr(screen.find('\n', screen.find("true residuals"))));
    double iteration, step, estimate, truth;
    ASSERT_TRUE(line >> iteration >> step >> estimate >> truth) << screen;
    EXPECT_GT(truth, 0);
    EXPECT_EQ(truth, estimate);
}

TEST(SolveDriver, WhatLiesBehindTheMatrixDoesNotCount) {
    Problem p(matrix({{2}}));
    // The row pointers of a 1 by 1 matrix are 1 and 2, so they end before the appended entry. A
    // loop over the array length instead of the pointers would meet column 0 and a NaN.
    p.matrix.mcoli.append(0);
    p.matrix.mvals.append(std::numeric_limits<double>::quiet_NaN());
    EXPECT_EQ(p.solve(1, {4}), Array<double>{2});
}

/// While it lives, the process finds no room for `bytes` in one piece.
class ScarceMemory {
public:
    explicit ScarceMemory(std::size_t bytes) {
        std::size_t pages = 0;
        // The first number in statm is the size of the address space in pages, which is what
        // RLIMIT_AS limits.
        std::ifstream("/proc/self/statm") >> pages;
        getrlimit(RLIMIT_AS, &found_);
        // Half of the wanted size is left free: for 20,000,000 bytes the process may grow by
        // 10,000,000, so small allocations still succeed. Only the soft limit is lowered, because
        // an ordinary process could not raise the hard one again.
        const rlimit limit{pages * sysconf(_SC_PAGESIZE) + bytes / 2, found_.rlim_max};
        // The limit does not touch memory that the allocator already holds. The loop takes pieces
        // of the wanted size until none is left, and keeps them so that they cannot be reused.
        setrlimit(RLIMIT_AS, &limit);
        while (void* const idle = std::malloc(bytes)) taken_.push_back(idle);
    }
    ~ScarceMemory() {
        setrlimit(RLIMIT_AS, &found_);
        for (void* const piece : taken_) std::free(piece);
    }

private:
    rlimit found_;
    std::vector<void*> taken_;
};

TEST(SolveDriver, LackOfMemoryIsReported) {
    constexpr int n = 2'500'000;
    // Pointers 1 to n + 1 and columns 1 to n make an identity matrix with one entry per row. It is
    // large enough that a single vector takes 20,000,000 bytes.
    Matrix m{n, Array<int>(n + 1), Array<int>(n), Array<double>(n, 1.0)};
    iident(n + 1, m.ia);
    iident(n, m.ja);
    const auto expect_report = [](const std::string& routine, const auto& step) {
        const std::string report = fatal_report(step);
        EXPECT_NE(report.find("allocation error"), std::string::npos) << report;
        EXPECT_NE(report.find("routine  " + routine), std::string::npos) << report;
    };
    Problem p(m);
    Array<double> b(n, 1.0), x(n);
    rninit("test");
    // The scarcity is created inside the step, after the matrix and vectors have their memory, so
    // the first large allocation of the routine itself is the one that fails.
    expect_report("precn1", [&] {
        const ScarceMemory scarce(n * sizeof(double));
        precsum summary;
        prcreal real_summary;
        prcobj jacobi;
        precpar parameters;
        parameters.ptype = 60;
        int info;
        precn1(summary, real_summary, n, info, p.matrix, jacobi, parameters);
    });
    expect_report("kx4_s", [&] {
        const ScarceMemory scarce(n * sizeof(double));
        constexpr int scale_the_diagonal = 1;
        kx4_s(n, 1, b, x, p.nordcod, 0, 0, scale_the_diagonal, p.method, p.order, p.matrix, p.output, p.parameters,
              p.krylov);
    });
    p.method = 21;
    p.krylov.nrest = n;  // a basis beyond every address
    expect_report("pgm", [&] { p.solve(n, b); });
}

TEST(SolveDriver, ColumnsAndOneTriangleAreSolvedLikeRows) {
    const Matrix m = convection_2d(6);
    const Array<double> b(m.n, 1.0);
    Matrix columns = m;
    // The rows of the transpose are the columns of m, so these arrays, read as format 12, describe
    // m itself, and the residual is taken with m.
    trnrec(m.n, m.n, m.ia, m.ja, m.a, columns.ia, columns.ja, columns.a);
    Problem by_columns(columns, 12);
    EXPECT_LE(residual(m, by_columns.solve(m.n, b), b), 1e-8);

    const Matrix symmetric = poisson_2d(6);
    Matrix triangle = symmetric;
    // Only one triangle is kept, but the residual below is taken with the full matrix, so the
    // driver must have restored the other half.
    getup1(m.n, triangle.ia, triangle.ja, triangle.a);
    Problem one_triangle(triangle, 111);
    EXPECT_LE(residual(symmetric, one_triangle.solve(m.n, b), b), 1e-8);

    Problem jagged(m, 15);
    EXPECT_NE(fatal_report([&] { jagged.solve(m.n, b); }).find("matrix format not supported"), std::string::npos);
}

TEST(SolveDriver, EveryRightHandSideIsSolvedByItself) {
    const Matrix m = convection_2d(7);
    Array<double> b(2 * m.n);
    // The second right-hand side is about a million times smaller than the first. A tolerance
    // taken from both together would accept it unsolved, so each is measured against its own norm.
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
    // Equality of every bit means that the values must pass through the file without losing
    // digits. The reading run is given no drop tolerances, since the factors are already made.
    EXPECT_EQ(read.solve(m.n, b), x);
    EXPECT_EQ(read.krylov.niter, written.krylov.niter);
}

TEST(SolveDriver, FactorsThatCannotBeWrittenEndTheRun) {
    const Matrix m = convection_2d(3);
    for (const bool opens : {false, true}) {
        const TemporaryFolder folder;
        // A link to the folder itself cannot be opened for writing. /dev/full opens, but every
        // write to it fails for lack of space, so the error appears only once data is flushed.
        std::filesystem::create_symlink(opens ? "/dev/full" : ".", "ma");
        Problem written(m);
        written.parameters.ptype = 820;
        const std::string report = fatal_report([&] { written.solve(m.n, Array<double>(m.n, 1.0)); });
        EXPECT_NE(report.find("output file in ma"), std::string::npos) << report;
    }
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
    // The solve must match, bit for bit, one with default parameters: the stored factors are read
    // but do not affect the result.
    EXPECT_EQ(read.solve(m.n, b), plain.solve(m.n, b));
}

TEST(SolveDriver, StoredFactorsMustFitTheSystem) {
    const TemporaryFolder folder;
    // A compressed-row matrix as text: order, pointers, columns, values. This one is the identity
    // of order 2, and a complete file holds two such matrices, one per factor.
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
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before the solve opens it.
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
    // These two stand apart from the table because the matrix no longer equals its first state
    // from here on; the last type is built from the reordered one.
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
