/*
 * Runs conjugate gradients, Richardson and SYMMLQ on small systems, where each method hands back a
 * request and the Accelerator answers it before the next call. The first two talk through kryist
 * and kryrst and only need adapters to the common signature. SYMMLQ keeps its requests in kryrep,
 * so a derived class copies them over and answers the stopping test itself. The tests compare the
 * stop reason and the reported norm with the residual computed from x. The last test checks the
 * products with a rectangular matrix and its transpose.
 */
#include "kx4/krylov/cg_richardson.h"
#include "kx4/krylov/symmlq.h"
#include "kx4/platform/channels.h"
#include "tests/support/accelerator.h"

namespace torvenix {
namespace {

using namespace testing;

Array<double> some_vector(int n) {
    Array<double> v(n);
    for (int i = 1; i <= n; ++i) v(i) = std::cos(i) + 0.5;
    return v;
}

// The two routines take their arguments in another order and have no combined record, so these
// adapters give them the signature that step and run call.
void conjugate_gradients(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep&) { cgrc(n, b, ist, rst, w); }
void richardson(int n, creals b, reals w, kryist& ist, kryrst& rst, kryrep&) { richrc(n, b, ist, rst, w); }

TEST(ConjugateGradients, Solve) {
    Matrix a = poisson_2d(15);
    // Only the diagonal entry of row 3 is multiplied, so the matrix stays symmetric, as conjugate
    // gradients require.
    for (int k = a.ia(3); k < a.ia(4); ++k)
        a.a(k) *= a.ja(k) == 3 ? 50 : 1;  // so that the diagonal is no multiple of I
    for (const int side : {0, 3})
        for (const int guess : {0, 1}) {
            Accelerator solver(a, some_vector(a.n));
            if (guess) solver.x = some_vector(a.n);
            solver.ist.iguess = guess;
            solver.ist.itrures = 1;
            solver.begin(4 * a.n + 2);
            // Set between begin and the first step, so that the choice of this test holds whatever
            // begin does.
            solver.ist.iside = side;
            while (solver.step(conjugate_gradients)) {}
            EXPECT_EQ(solver.ist.istinfo, stop_converged);
            EXPECT_LE(solver.true_residual(), 1.01 * solver.rst.rnorm + 1e-13);
            EXPECT_NEAR(solver.rst.rnormt, solver.true_residual(), 1e-13);
            // The preconditioner must be asked for with side 3 and never with side 0.
            EXPECT_EQ(solver.solves > 0, side == 3);
        }
}

TEST(ConjugateGradients, SayWhyTheyStop) {
    const Matrix a = poisson_2d(15);
    Accelerator solver(a, some_vector(a.n));
    solver.ist.imaxit = 5;
    solver.run(conjugate_gradients, 4 * a.n + 2);
    EXPECT_EQ(solver.ist.istinfo, stop_iterations);
    // Here the limit of 5 leaves room for four products only.
    EXPECT_EQ(solver.products, 4);

    // For b = (1, 1) the first direction p gives p * A p = 1 - 1 = 0. There is no step length to
    // divide out, and x must stay at its start.
    const Matrix indefinite = matrix({{1, 0}, {0, -1}});
    Accelerator stuck(indefinite, {1, 1});
    stuck.run(conjugate_gradients, 10);
    EXPECT_EQ(stuck.ist.istinfo, stop_breakdown);
    EXPECT_EQ(stuck.x, (Array<double>{0, 0}));
}

TEST(Richardson, StopsWhenTheChangeIsSmall) {
    const Matrix a = matrix({{1, 0.25}, {0.25, 2}});
    Accelerator solver(a, {1, 1});
    solver.ist.istcrit = relative_change;
    solver.begin(8);
    solver.ist.iside = 1;
    while (solver.step(richardson)) {}
    EXPECT_EQ(solver.ist.istinfo, stop_converged);
    EXPECT_LE(solver.true_residual(), 1e-9);
    EXPECT_LE(solver.rst.rnorm22, 1e-10 * solver.rst.rnorm25);

    // For Richardson it is the limit on products that is reported, though only imaxit was lowered.
    solver.ist.imaxit = 4;
    solver.run(richardson, 8);
    EXPECT_EQ(solver.ist.istinfo, stop_products);
}

/// SYMMLQ talks through the combined record.
struct Symmetric : Accelerator {
    using Accelerator::Accelerator;
    void run(int criterion, bool preconditioned) {
        // Clears what an earlier run left in the record before the inputs are set.
        rep = {};
        rep.itnlim = 500;
        rep.criterion = criterion;
        rep.preconditioned = preconditioned ? 3 : 0;
        rep.rtol = 1e-10;
        begin(6 * a.n);
        do {
            symmlq(a.n, b, w, rep);
            // serve knows nothing of the combined record, so the request and the two places in the
            // work vector are copied to where it looks.
            ist.ireq = rep.krreq;
            ist.isrc = rep.krsrc;
            ist.itgt = rep.krtgt;
            // The stopping test is answered here and must not reach serve as well, so the loop
            // condition asks for it first. For the other requests serve does the work and returns
            // false at the end.
            if (rep.krreq == ask_stopping_test) symstop(rep);
        } while (rep.krreq == ask_stopping_test || serve());
    }
};

TEST(Symmlq, SolvesDefiniteAndIndefiniteSystems) {
    // Lowering the diagonal by 2.3 pushes the smallest eigenvalues below zero and leaves the
    // largest above.
    Matrix indefinite = poisson_2d(9);
    for (int i = 1; i <= indefinite.n; ++i)
        for (int k = indefinite.ia(i); k < indefinite.ia(i + 1); ++k)
            if (indefinite.ja(k) == i) indefinite.a(k) -= 2.3;
    for (const Matrix& a : {poisson_2d(9), indefinite, random_matrix(60, 3, 2, true), matrix({{-2}}),
                            matrix({{0, 1}, {1, 0}}), matrix({{3, 0}, {0, 3}})})
        for (const int criterion : {11, 40})
            for (const bool preconditioned : {false, true}) {
                // SYMMLQ needs a positive definite preconditioner, which a system such as (-2)
                // can't supply. The first stored entry decides.
                if (preconditioned && a.a(1) < 1) continue;
                Symmetric solver(a, some_vector(a.n));
                solver.run(criterion, preconditioned);
                SCOPED_TRACE(::testing::Message() << "n " << a.n << " criterion " << criterion << " preconditioned "
                                                  << preconditioned << " iterations " << solver.rep.itn);
                EXPECT_TRUE(solver.rep.krstop == 1 || solver.rep.krstop == 2) << solver.rep.krstop;
                EXPECT_LE(solver.true_residual(), 1e-8 * solver.rep.beta1);
                // The absolute bound holds the reported norm to the residual of the x handed back.
                EXPECT_NEAR(solver.rep.rnorm, solver.true_residual(), 1e-13);
            }
}

// As stiffness matrices are in SI units.
TEST(Symmlq, SolvesSystemsThatAreLargeBesideTheirRightHandSide) {
    Matrix a = poisson_2d(9);
    // A is scaled but b is not, so x shrinks by the factor 2e11 and the relative bound on the
    // residual stays the same.
    for (double& entry : a.a) entry *= 2e11;
    for (const int criterion : {11, 40}) {
        Symmetric solver(a, some_vector(a.n));
        solver.run(criterion, false);
        EXPECT_EQ(solver.rep.krstop, 1) << "criterion " << criterion;
        EXPECT_LE(solver.true_residual(), 1e-8 * solver.rep.beta1);
    }
}

TEST(Symmlq, StopsOnWhatIsNoNumber) {
    for (const int entry : {1, 7}) {
        Matrix a = poisson_2d(4);
        a.a(entry) = std::numeric_limits<double>::quiet_NaN();
        Symmetric solver(a, some_vector(a.n));
        solver.run(40, false);
        EXPECT_EQ(solver.rep.krstop, 6);
        // No NaN may leak into x: it keeps the zeros it began with.
        EXPECT_EQ(solver.x, Array<double>(a.n, 0.0));
    }
}

TEST(Symmlq, ExplainsItsEndInTheRunReport) {
    const TemporaryFolder folder;
    // Channel 2 takes the report. It stays open over the three runs, so one file gathers all their
    // explanations.
    ASSERT_TRUE(open_to_write(2, "report"));
    const Matrix a = poisson_2d(4);
    Symmetric zero(a, Array<double>(16, 0.0));
    zero.run(11, false);
    EXPECT_EQ(zero.rep.krstop, 0);
    EXPECT_EQ(zero.x, Array<double>(16, 0.0));

    // A negative diagonal makes the preconditioner unfit, and the run has to end with reason 6
    // instead of taking the root of a negative number.
    const Matrix negative = matrix({{-1, 0}, {0, -2}});
    Symmetric unfit(negative, {1, 1});
    unfit.run(11, true);
    EXPECT_EQ(unfit.rep.krstop, 6);

    const Matrix null = matrix({{0, 0}, {0, 0}});
    Symmetric singular(null, {1, 1});
    singular.run(11, false);
    EXPECT_EQ(singular.rep.krstop, 4);
    EXPECT_EQ(singular.x, (Array<double>{0, 0}));

    // Closed before reading, so that the file is complete.
    close_channel(2);
    const std::string report = file_text("report");
    for (const char* text : {"symmlq.            solution of symmetric  ax=b", "the exact solution is  x=0.",
                             "does not define a positive definite", "acond  has exceeded  0.1/eps."})
        EXPECT_NE(report.find(text), std::string::npos) << text << " in\n" << report;
}

TEST(LeastSquaresProducts, AddToWhatIsThere) {
    const Array<int> ia{1, 3, 4}, ja{1, 3, 2};  // 2 rows, 3 columns: (1 0 2), (0 3 0)
    const Array<double> a{1, 2, 3};
    Array<double> x{1, 1, 1}, y{10, 20};
    // Mode 1 adds A x: 10 + 1 + 2 = 13 and 20 + 3 = 23.
    lsqmvacc(1, 2, 3, x, y, ia, ja, a);
    EXPECT_EQ(y, (Array<double>{13, 23}));
    // Mode 2 adds the transposed product to x, using the new y: 1 + 13, 1 + 3 * 23 and 1 + 2 * 13.
    // lsqmv below overwrites instead, so each entry comes out smaller by 1.
    lsqmvacc(2, 2, 3, x, y, ia, ja, a);
    EXPECT_EQ(x, (Array<double>{14, 70, 27}));
    lsqmv(2, 2, 3, y, x, ia, ja, a);
    EXPECT_EQ(x, (Array<double>{13, 69, 26}));
}

}  // namespace
}  // namespace torvenix
