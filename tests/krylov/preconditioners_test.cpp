// Relaxation and inner iterations: what needs no factorization.
#include "kx4/krylov/inner_iterations.h"

#include <algorithm>
#include <cmath>

#include "kx4/krylov/ssor.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

// A system with the extra arrays the relaxation routines take. The matrix is declared first
// because members are initialized in that order and the arrays take their size from a.n.
struct Relaxed {
    Matrix a = convection_2d(4);
    Array<int> diagonal;
    Array<double> inverse, r, z;
    Relaxed() : diagonal(a.n), inverse(a.n), r(a.n), z(a.n) {
        for (int i = 1; i <= a.n; ++i) {
            // Cycles through -0.5, 0.5, 1.5, 2.5 and -1.5, so no entry is zero and both signs
            // occur.
            r(i) = i % 5 - 1.5;
            for (int k = a.ia(i); k < a.ia(i + 1); ++k)
                if (a.ja(k) == i) diagonal(i) = k;
            // Makes every diagonal entry grow with its row, so that a routine using the wrong
            // row's diagonal can't pass. It has to come before the inverse is taken.
            a.a(diagonal(i)) += i;
            inverse(i) = 1 / a.a(diagonal(i));
        }
    }
    /// (D + f T) z, with T the part below (sign -1) or above (1) the diagonal.
    Array<double> triangle(int sign, double f, const Array<double>& v) const {
        // Only the off-diagonal part is scaled by f. Entries on the other side of the diagonal
        // fail both conditions and add nothing.
        Array<double> y(a.n, 0.0);
        for (int i = 1; i <= a.n; ++i)
            for (int k = a.ia(i); k < a.ia(i + 1); ++k)
                if (a.ja(k) == i) y(i) += a.a(k) * v(i);
                else if ((a.ja(k) > i) == (sign > 0)) y(i) += f * a.a(k) * v(a.ja(k));
        return y;
    }
};

void expect_near(const Array<double>& a, const Array<double>& b) {
    for (int i = 1; i <= a.size(); ++i) EXPECT_NEAR(a(i), b(i), 1e-13) << i;
}

// Multiplies z back through the factors and expects r: the upper one, the inverse diagonal, then
// the lower one. This checks the solves without a second solver to compare with.
TEST(Ssor, InvertsItsThreeFactors) {
    for (const double omega : {1.0, 1.3, 0.0, 2.5}) {
        Relaxed s;
        ssorapp(s.a.n, s.a.ia, s.diagonal, s.a.ja, s.a.a, omega, s.inverse, s.r, s.z);
        // Factors outside the open interval from 0 to 2 must act as 1, so 0.0 and 2.5 have to give
        // the same as 1.0.
        const double used = omega == 1.3 ? omega : 1;
        // For 1.3 this factor is 1.3 * 0.7 = 0.91.
        for (double& v : s.z) v *= used * (2 - used);
        Array<double> middle = s.triangle(1, used, s.z);
        for (int i = 1; i <= s.a.n; ++i) middle(i) *= s.inverse(i);
        expect_near(s.triangle(-1, used, middle), s.r);
    }
    Relaxed s;
    sorapp(s.a.n, s.a.ia, s.diagonal, s.a.ja, s.a.a, 1.3, s.inverse, s.r, s.z);
    // SOR has a lower factor only and carries a factor omega in z, which is taken out before
    // multiplying back. Gauss-Seidel below is the same with omega = 1.
    for (double& v : s.z) v /= 1.3;
    expect_near(s.triangle(-1, 1.3, s.z), s.r);
    gsapp(s.a.n, s.a.ia, s.diagonal, s.a.ja, s.a.a, s.inverse, s.r, s.z);
    expect_near(s.triangle(-1, 1, s.z), s.r);
}

TEST(Ssor, SweepsConvergeAndSayHowFast) {
    Relaxed s;
    // The console exists only during the call, so each transcript holds the lines of one run.
    const auto sweep = [&](int count) {
        ScriptedConsole console;
        ssorstp(count, 1.1, s.a.n, s.a.ia, s.diagonal, s.a.ja, s.a.a, s.r, s.z);
        return console.transcript();
    };
    EXPECT_EQ(sweep(1), "");
    const Array<double> once = s.z;
    // Whatever z holds must not matter: the sweeps have to start from zero, or the 7s would show
    // in the comparison with once.
    s.z.fill(7);
    EXPECT_EQ(sweep(0), "");  // at least one is made
    EXPECT_EQ(s.z, once);
    const std::string lines = sweep(3);
    // The first sweep has none before it to compare with, so three sweeps give two lines.
    EXPECT_EQ(std::count(lines.begin(), lines.end(), '\n'), 2);
    EXPECT_EQ(lines.substr(0, 3), " 1 ");
    sweep(40);
    EXPECT_LE(residual(s.a, s.z, s.r), 1e-12);

    Array<double> from_zero(s.a.n);
    // ssorst0 takes its start as an argument; given zeros, it must agree with ssorstp.
    ssorst0(1, 1.1, s.a.n, s.a.ia, s.diagonal, s.a.ja, s.a.a, s.r, Array<double>(s.a.n, 0.0), from_zero);
    expect_near(from_zero, once);
}

// Calls the inner solvers on r = 1, whose norm is sqrt(n). z starts at 5, so a solver that should
// begin from zero but doesn't gives itself away, and the -1s show a result that was never set.
struct Inner {
    Matrix a;
    Array<double> r, z;
    int status = -1, stop = -1, steps = -1, cycles = -1;
    explicit Inner(Matrix matrix) : a(std::move(matrix)), r(a.n, 1.0), z(a.n, 5.0) {}

    // The limit is passed twice, so neither of the two arguments can stop the run earlier than the
    // other.
    std::string cg(int limit, double tolerance, int level = 0, int guess = 0) {
        ScriptedConsole console;
        pcgprec(level, 0, 2, a.n, z, r, a.ia, a.ja, a.a, guess, 3, status, stop, 0, limit, 0, tolerance, steps, 11);
        return console.transcript();
    }
    std::string gmres(int restart, int limit, double tolerance, int level = 0, int variant = 21) {
        ScriptedConsole console;
        pgmprec(level, 0, 2, a.n, z, r, a.ia, a.ja, a.a, 0, 2, variant, restart, limit, stop, 0, limit, 0,
                tolerance, steps, cycles);
        return console.transcript();
    }
    double left() const { return residual(a, z, r); }
};

TEST(InnerIterations, ReachTheirTolerance) {
    Inner cg(poisson_2d(12));
    cg.cg(200, 1e-9);
    EXPECT_EQ(cg.stop, stop_converged);
    // The tolerance is relative to the norm of r, which is sqrt(144) = 12 here.
    EXPECT_LE(cg.left(), 1.01e-9 * 12);
    const Array<double> solution = cg.z;
    cg.cg(200, 1e-9, 0, 1);  // from there
    EXPECT_EQ(cg.status, 0);

    for (const int variant : {21, 22, 23})
        for (const int restart : {0, 8, 1000}) {
            Inner gmres(convection_2d(12));
            gmres.gmres(restart, 5000, 1e-9, 0, variant);
            EXPECT_EQ(gmres.stop, stop_converged) << variant << " restart " << restart;
            EXPECT_LE(gmres.left(), 1.01e-9 * 12);
        }
}

TEST(InnerIterations, ReturnWhatALimitLeaves) {
    Inner cg(poisson_2d(12));
    // A limit of 0 still makes one iteration, and steps then reads 2. With a limit of 5 it stops
    // at 5, whereas GMRES below counts one past its limit.
    cg.cg(0, 1e-9);
    EXPECT_EQ(cg.steps, 2);
    EXPECT_NE(cg.z(1), 0);  // one was made
    cg.cg(5, 1e-9);
    EXPECT_EQ(cg.steps, 5);
    EXPECT_EQ(cg.stop, 0);

    Inner gmres(convection_2d(12));
    gmres.gmres(30, 6, 1e-9);
    EXPECT_EQ(gmres.stop, stop_iterations);
    EXPECT_EQ(gmres.steps, 7);
    EXPECT_LT(gmres.left(), 6);
}

TEST(InnerIterations, StayFiniteOnZeroAndSingularSystems) {
    for (const bool zero : {true, false}) {
        Inner cg(matrix({{0, 0}, {0, 0}})), gmres(matrix({{1, 0}, {0, 0}}));
        if (zero) cg.r = gmres.r = {0, 0};
        cg.cg(9, 1e-9);
        gmres.gmres(5, 9, 1e-9);
        // With r = 0 the residual must be exactly 0, so the 5s have to be gone from z. Otherwise
        // sqrt(2) is the norm of r, what z = 0 would leave. A NaN fails the comparison as well.
        for (const Inner* solver : {&cg, &gmres}) EXPECT_LE(solver->left(), zero ? 0 : std::sqrt(2.0)) << zero;
    }
}

TEST(InnerIterations, MeasureWhatStepNLeaves) {
    Inner gmres(matrix(
        {{1e-1, 1, 0, 0, 0}, {0, 1e-2, 1, 0, 0}, {0, 0, 1e-3, 1, 0}, {0, 0, 0, 1e-4, 1}, {0, 0, 0, 0, 1e-5}}));
    gmres.gmres(5, 50, 1e-9);
    // The determinant is only 1e-15, so not converging is accepted; claiming convergence with a
    // large residual is not.
    EXPECT_TRUE(gmres.stop != stop_converged || gmres.left() < 1e-6) << gmres.left();
}

TEST(InnerIterations, PrintByLevel) {
    const auto lines = [](const std::string& text) { return std::count(text.begin(), text.end(), '\n'); };
    // A tolerance of 0 leaves the end to the limit, which makes the number of lines predictable.
    Inner cg(poisson_2d(20));
    EXPECT_EQ(lines(cg.cg(25, 0, 1)), 3);  // iterations 1, 10 and 20
    EXPECT_EQ(lines(cg.cg(25, 0, 2)), 24);
    EXPECT_EQ(lines(cg.gmres(5, 9, 0, 1)), 0);
    EXPECT_EQ(cg.gmres(5, 0, 0, 2).substr(0, 16), "          1    1");
}

}  // namespace
}  // namespace torvenix
