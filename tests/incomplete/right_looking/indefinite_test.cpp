/*
 * Checks two factorizations of symmetric indefinite matrices, iluts with a tridiagonal middle
 * factor and icbkvr with pivots of order one and two. The structures Ltlt and Ldlt factor in their
 * constructors, keep what comes back and offer an inverse in the original row order, which the
 * tests compare with the identity or hand to GMRES. Small matrices then pin down which pivot is
 * chosen, what is stored for it and how doubtful pivots are changed. Loaded brings a matrix into
 * dynamic lists so that the pivot searches can be called without a factorization, and the last
 * test covers the marking of product patterns.
 */
#include <optional>

#include "kx4/common/vectors.h"
#include "kx4/incomplete/ldlt.h"
#include "kx4/incomplete/ltlt.h"
#include "kx4/krylov/gmres_gram_schmidt.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/symmetric_application.h"
#include "kx4/sparse/dense_blocks.h"
#include "kx4/sparse/dynamic_lists.h"
#include "tests/incomplete/right_looking/factor.h"
#include "tests/support/accelerator.h"

namespace torvenix::testing {
namespace {

/// Every entry of the diagonal is stored, zeros too; beside it those that are not zero.
Matrix with_diagonal(const Dense& rows) {
    Matrix m{static_cast<int>(rows.size()), {1}, {}, {}};
    for (int i = 0; i < m.n; ++i) {
        for (int j = 0; j < m.n; ++j)
            if (i == j || rows[i][j] != 0) m.ja.append(j + 1), m.a.append(rows[i][j]);
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}
/// The diagonal takes the factors in turn.
Matrix indefinite(const Matrix& m, std::vector<double> factors) {
    Dense rows = dense(m);
    for (int i = 0; i < m.n; ++i) rows[i][i] *= factors[i % factors.size()];
    return with_diagonal(rows);
}

// Place k of the permuted system belongs to the original row perm(k): the right-hand side is
// gathered in that order and the solution scattered back. Both arguments are captured by copy, so
// the returned operator does not depend on the caller's temporaries.
Operator in_order(const Array<int>& perm, const Operator& permuted) {
    return [=](creals r, reals z) {
        const int n = static_cast<int>(perm.size());
        Array<double> x(n), y(n);
        dgath(n, perm, r, x);
        permuted(x, y);
        dscat(n, perm, y, z);
    };
}
double inverse_error(const Matrix& m, const Operator& inverse) {
    return largest_difference(product(dense(m.n, inverse), dense(m)), identity(m.n));
}
int gmres_iterations(const Matrix& m, const Operator& inverse = {}) {
    Accelerator run(m, Array<double>(m.n, 1.0));
    run.preconditioner = inverse;
    // An empty operator means no preconditioner, and the flag follows it.
    run.jacobi = bool(inverse);
    run.ist.imeth = method_gmres_mgs;
    // A restart length of n leaves room for a full basis, so no restart falls before step n. The
    // workspace grows with the square of n, hence the 64-bit product below.
    run.ist.irestrt = m.n;
    run.run(gmresgs, std::int64_t{m.n} * (2 * m.n + 9));
    EXPECT_LT(run.true_residual(), 1e-7);
    return run.ist.iiter;
}

struct Ltlt : Outcome {
    Array<int> perm, interchanges;
    Array<double> lower, diagonal, upper, upper2;
    // iluts replaces this value when it is 0, so it is kept as a member where the tests can read
    // what was used.
    double drop;

    Ltlt(const Matrix& full, int pivoting, double drop_tolerance = 0, double threshold = 0.5, int format = by_rows)
        : drop(drop_tolerance) {
        const Matrix m = stored_as(full, format);
        iluts(m.n, m.ia, m.ja, m.a, format, ptr, ind, val, perm, lower, diagonal, upper, upper2, interchanges,
              space, tolerance, drop, 0, threshold, pivoting, fill, info);
    }
    // The factor names its columns by original row numbers, while the solve needs their places in
    // pivot order. The indices are therefore translated through the inverse of perm, in a copy
    // that leaves ind as it is. The operator also captures this, so the Ltlt object has to outlive
    // it.
    Operator inverse() const {
        Array<int> position(order()), rows = ind;
        invprm(order(), perm, position);
        icompos(fill.size, rows, position);
        return in_order(perm, [this, rows](creals x, reals y) {
            ltdlapp(order(), ptr, rows, val, lower, diagonal, upper, upper2, interchanges, x, y);
        });
    }
};

using Indefinite = Quiet;

TEST_F(Indefinite, ParlettReidIsExactWithoutDroppingAndPreconditionsWithIt) {
    for (const int pivoting : {ltlt_largest_entry, ltlt_sparsest_large_entry, ltlt_next_entry})
        for (const int format : {by_rows, one_triangle}) {
            SCOPED_TRACE(pivoting);
            for (const Matrix& m :
                 {indefinite(poisson_2d(4), {1, -1, 0}), indefinite(random_matrix(20, 4, 1, true), {1, -1}),
                  matrix({{3}}), with_diagonal({{0, 2}, {2, 0}})}) {
                const Ltlt f(m, pivoting, 0, 0.5, format);
                // ltlt_next_entry takes the next nonzero whatever its size, so multipliers can be
                // large and the error bound is wider.
                EXPECT_LT(inverse_error(m, f.inverse()), pivoting == ltlt_next_entry ? 1e-5 : 1e-11);
                EXPECT_EQ(f.info, 0);
                EXPECT_GE(f.space.data_size, f.fill.size);
                EXPECT_EQ(f.drop, 1.1e-16);
            }
            // The factor 0.4 lowers the diagonal enough to give this matrix eigenvalues of both
            // signs. The lower bound on the error then shows that dropping took place.
            const Matrix m = indefinite(poisson_2d(10), {0.4});
            const Ltlt f(m, pivoting, 1e-2, 0.5, format);
            EXPECT_GT(inverse_error(m, f.inverse()), 1e-4);
            EXPECT_LT(gmres_iterations(m, f.inverse()), gmres_iterations(m));
        }
}

TEST_F(Indefinite, ParlettReidUpdatesItsFinishedRowsToo) {
    // The small entry gives no multiplier and stays. Step 2 carries four times it into row 4, where 0.2 is stored
    // and 0.08 is not; that makes row 4 longer than row 5 in step 3.
    for (const auto& [small, fourth] : {std::pair{0.05, 5}, {0.02, 4}}) {
        const Matrix m =
            matrix({{4, 1, small, 0, 0}, {1, 4, 1, 4, 0}, {small, 1, 1, 0, 1}, {0, 4, 0, 4, 1}, {0, 0, 1, 1, 4}});
        // The shorter of rows 4 and 5 goes fourth, and 9 - fourth is the other one.
        EXPECT_EQ(Ltlt(m, ltlt_sparsest_large_entry, 0.1, 0.125).perm, (Array<int>{1, 2, 3, fourth, 9 - fourth}));
    }
}

TEST_F(Indefinite, ParlettReidPivotsByItsMode) {
    // Row 1 is coupled to rows 2, 3 and 4 by 1, 4 and 3. The largest entry points to row 3. With
    // threshold 0.75 the limit is 3, which admits row 4, the sparser one; with 0.8 it is 3.2, and
    // row 3 is left alone. The next entry is in row 2, whatever its size.
    Matrix m = matrix({{9, 1, 4, 3, 0}, {1, 9, 1, 0, 0}, {4, 1, 9, 0, 1}, {3, 0, 0, 9, 0}, {0, 0, 1, 0, 9}});
    EXPECT_EQ(Ltlt(m, ltlt_largest_entry).perm(2), 3);
    EXPECT_EQ(Ltlt(m, ltlt_sparsest_large_entry, 0, 0.75).perm(2), 4);
    EXPECT_EQ(Ltlt(m, ltlt_sparsest_large_entry, 0, 0.8).perm(2), 3);
    EXPECT_EQ(Ltlt(m, ltlt_next_entry).perm(2), 2);

    m = matrix({{9, 1, 4}, {1, 9, 0}, {4, 0, 9}});
    // These are the places (1, 2) and (2, 1). With a threshold of 0 the size test alone would let
    // them pass.
    m.a(2) = m.a(4) = 0;  // a stored zero is no pivot
    for (const int pivoting : {ltlt_sparsest_large_entry, ltlt_next_entry})
        EXPECT_LT(inverse_error(m, Ltlt(m, pivoting, 0, 0).inverse()), 1e-15);

    const Ltlt uncoupled(with_diagonal({{1, 0, 0}, {0, 0, 0}, {0, 0, 1}}), ltlt_largest_entry);
    // Nothing is coupled, so the order stays, and the zero in row 2 is the one pivot to be
    // modified.
    EXPECT_EQ(uncoupled.perm, (Array<int>{1, 2, 3}));
    EXPECT_EQ(std::tuple(uncoupled.fill.modifications, uncoupled.info), std::tuple(1, 2));
    EXPECT_TRUE(contains(fatal_report([&] { Ltlt(m, 4); }), "2001"));
}

struct Options {
    int strategy;
    double parameter = 0.5, drop = 0, second_drop = 0;
    int length = 1, window = 3, modify = 0, format = by_rows, dropping = 0, level = 0;
    bool keeps_screen = true;
};
// The options are a base class, copied from the argument, so that what icbkvr changes in them,
// such as strategy, length and drop, can be read from the object while the caller's options stay
// as they were.
struct Ldlt : Outcome, Options {
    Array<int> perm, pivots;
    Array<double> d;
    int singles = -1, restart = -1;
    std::string screen;

    Ldlt(const Matrix& full, const Options& options) : Options(options), perm(full.n) {
        const Matrix m = stored_as(full, format);
        std::optional<ScriptedConsole> console;
        if (keeps_screen) console.emplace();
        icbkvr(level, 0, m.n, m.ia, m.ja, m.a, format, ptr, ind, val, d, perm, pivots, space, tolerance, drop,
               second_drop, dropping, fill, strategy, parameter, singles, length, window, modify, restart);
        if (console) screen = console->transcript();
    }
    Operator inverse() const {
        return in_order(
            perm, [this](creals x, reals y) { ldl2app(order(), ptr, ind, val, d, pivots, x, y, both_halves); });
    }
    // A negative number opens a 2 x 2 pivot and the next entry is its partner: -1, 2, 3, 4 stands
    // for one pair and two single pivots.
    Array<int> chosen() const { return Array<int>(pivots.part(1, order())); }
};

constexpr int strategies[] = {1, 2, 3, 4, 5, 6, 61, 9, 10, 11, 12, 13, 15};

TEST_F(Indefinite, LdltIsExactInEveryStrategy) {
    // Few entries and no small ones: the cut at 2 x 2 pivots takes nothing.
    const Matrix m = with_diagonal({{0.1, 3, 0, 1, 0, 2},
                                    {3, -0.2, 2, 0, 1, 0},
                                    {0, 2, 0.3, 4, 0, 0},
                                    {1, 0, 4, 0.2, 1, 3},
                                    {0, 1, 0, 1, 7, 0},
                                    {2, 0, 0, 3, 0, -9}});
    for (const int strategy : strategies)
        for (const int format : {by_rows, one_triangle}) {
            // Strategy 9 takes the parameter as a size, not as a ratio; of the diagonals given
            // here, 7 alone lies above 6.5.
            const Ldlt f(m, {.strategy = strategy, .parameter = strategy == 9 ? 6.5 : 0.5, .format = format});
            EXPECT_LT(inverse_error(m, f.inverse()), 1e-12) << strategy;
            EXPECT_EQ(std::tuple(f.fill.modifications, f.restart, f.fill.size), std::tuple(0, 0, f.ptr(7) - 1));
            if (strategy == 3 || (strategy >= 10 && strategy <= 13)) { EXPECT_LT(f.singles, 6) << strategy; }
        }
}

TEST_F(Indefinite, LdltPreconditionsInEveryStrategy) {
    for (const Matrix& m : {indefinite(poisson_2d(12), {1, -1, 0.1, 0.1, -1}),
                            indefinite(random_matrix(150, 4, 2, true), {1, -1, 0.05})}) {
        const int plain = gmres_iterations(m);
        for (const int strategy : strategies)
            for (const int dropping : {0, 1}) {
                const Ldlt f(m, {.strategy = strategy, .drop = 1e-3, .second_drop = 1e-3, .dropping = dropping});
                EXPECT_LT(gmres_iterations(m, f.inverse()), plain) << strategy;
                EXPECT_GT(f.space.data_size, f.fill.size);
            }
        EXPECT_LT(Ldlt(m, {.strategy = 3, .drop = 1e-3}).fill.size, Ldlt(m, {.strategy = 3}).fill.size);
    }
}

TEST_F(Indefinite, APairStoresItsInverseAndCutsItsColumns) {
    // Rows 1 and 2 form the pivot {{0, 2}, {2, 0}} with the inverse {{0, 0.5}, {0.5, 0}}, which
    // fills the first four places of d. Row 3 gets the multipliers 1 * 0.5 and 0.5 * 0.5, stored
    // crosswise as 0.5 and 0.25, and its diagonal becomes 3 - 0.5 = 2.5. The 0.0009 is cut
    // although drop is 0, so row 4 has no multiplier and keeps its -4.
    const Matrix m = with_diagonal({{0, 2, 1, 0.0009}, {2, 0, 0.5, 0}, {1, 0.5, 3, 0}, {0.0009, 0, 0, -4}});
    const Ldlt f(m, {3});
    EXPECT_EQ(f.chosen(), (Array<int>{-1, 2, 3, 4}));
    EXPECT_EQ(f.ind, (Array<int>{1, 2, 3, 2, 3, 3, 4}));
    EXPECT_EQ(f.val, (Array<double>{1, 0, 0.25, 1, 0.5, 1, 1}));
    EXPECT_EQ(f.d, (Array<double>{0, 0.5, 0.5, 0, 2.5, -4, 0, 0}));
    EXPECT_EQ(f.singles, 2);
    EXPECT_EQ(f.screen, " ni1 =  0\n ni2 =  0\n");

    TemporaryFolder folder;
    // At level 4 the pivots are reported on channel 2, which has to be closed before the file is
    // read back.
    open_to_write(2, "report");
    const Ldlt definite(m, {.strategy = 3, .modify = 1, .level = 4});
    close_channel(2);
    // The pair has the eigenvalues 2 and -2; taken by magnitude they give twice the identity, with
    // 0.5 on the diagonal of its inverse. Row 3 then loses (1 + 0.25) * 0.5 = 0.625, and -4 turns
    // into 4.
    EXPECT_LT(dmaxdf(6, definite.d, Array<double>{0.5, 0, 0, 0.5, 3 - 0.625, 4}), 1e-15);
    for (const char* line : {" pivoti -1 2\n  pivot 2x2 0", "\n  pivot 2x2 mod 0.", "  pivot 1x1 -4", "1x1 mod 4"})
        EXPECT_TRUE(contains(file_text("report"), line)) << line;
}

TEST_F(Indefinite, TheModifiedLdltIsPositiveDefiniteInEveryStrategy) {
    const auto is_definite = [](const Dense& m) {
        const int n = static_cast<int>(m.size());
        Array<double> values;
        for (const auto& row : m)
            for (const double value : row) values.append(value);
        int info;
        // DPOFA attempts a Cholesky factorization and returns 0 just when it succeeds. The values
        // were appended by rows although it reads columns, which makes no difference for a
        // symmetric matrix.
        DPOFA(values, n, n, info);
        return info == 0;
    };
    for (const int seed : {1, 2, 3}) {
        const Matrix m = indefinite(random_matrix(30, 4, seed, true), {-1, -1, 1, -0.5});
        for (const int strategy : strategies)
            for (const int modify : {0, 1}) {
                const Ldlt f(m, {.strategy = strategy, .drop = 1e-3, .modify = modify});
                // Without modification the inverse has to be indefinite, which shows that the
                // matrices do put the option to the test.
                EXPECT_EQ(is_definite(dense(m.n, f.inverse())), modify == 1) << strategy << ", seed " << seed;
            }
    }
}

TEST_F(Indefinite, TinyAndSingularPivotsAreNotDividedBy) {
    const Ldlt zero(with_diagonal({{0}}), {3});
    EXPECT_EQ(std::tuple(zero.d(1), zero.fill.modifications), std::tuple(0.001, 1));
    const Ldlt tiny(with_diagonal({{0, 1e-20}, {1e-20, 0}}), {3});
    // The entries near 9e15 are compared within 10, a few units of their last place.
    EXPECT_LT(dmaxdf(4, tiny.d, Array<double>{1 / 1.1e-16, 0, 0, 1 / 1.1e-16}), 10);
    EXPECT_EQ(tiny.fill.modifications, 1);
    // The pair {{1, 2}, {2, 4}} has determinant 4 - 4 = 0, so row 1 is used as a single pivot
    // instead, with d(1) = 1.
    const Matrix m = matrix({{1, 2, 1}, {2, 4, 0}, {1, 0, 1}});  // the first two rows are chosen, and singular
    const Ldlt singular(m, {ldlt_next_neighbour});
    EXPECT_EQ(singular.pivots(1), 1);
    EXPECT_EQ(singular.d(1), 1);
    EXPECT_TRUE(contains(fatal_report([&] { Ldlt(m, {.strategy = 7, .keeps_screen = false}); }), "2001"));
}

TEST_F(Indefinite, AFirstPassIsRepeatedAndThenTheSecondToleranceHolds) {
    // With strategy 6 the first pass takes the positive diagonals 6 and 4, rows 4 and 3, at
    // tolerance 0 and keeps their coupling. The second pass, at tolerance 2, drops the coupling 1
    // of rows 1 and 2, which leaves 5 + 1 = 6 entries; at 0.5 it stays and there are 7.
    const Matrix m =
        with_diagonal({{0.1, 1, 0, 0, 0}, {1, -5, 0, 0, 0}, {0, 0, 4, 1, 0}, {0, 0, 1, 6, 0}, {0, 0, 0, 0, -7}});
    // For strategy 61 the window limits how many negative diagonals follow in the first pass:
    // none, then -7, then -7 and -5. With both taken, the coupling of rows 1 and 2 still meets
    // tolerance 0 and stays. For strategy 15 the length goes in as a limit and comes back as the
    // rows taken: 4 becomes 1, as after row 1 the next diagonal is -5 - 1 / 0.1 = -15.
    const struct {
        Options options;
        Array<int> pivots;
        int length, size;
        const char* counts = " ni1 =  0\n ni2 =  0\n";
    } cases[] = {
        {{.strategy = 6, .second_drop = 2}, {4, 3, 2, 1, 5}, 2, 6},
        {{.strategy = 6, .second_drop = 0.5}, {4, 3, 2, 1, 5}, 2, 7},
        {{.strategy = 61, .second_drop = 2, .window = 0}, {4, 3, 2, 1, 5}, 2, 6, " ni1 =  2\n ni2 =  0\n"},
        {{.strategy = 61, .second_drop = 2, .window = 1}, {4, 3, 5, 1, 2}, 3, 6, " ni1 =  2\n ni2 =  1\n"},
        {{.strategy = 61, .second_drop = 2, .window = 9}, {4, 3, 5, 2, 1}, 4, 7, " ni1 =  2\n ni2 =  2\n"},
        {{.strategy = 9, .parameter = 1, .second_drop = 0.5}, {4, 3, 2, 1, 5}, 2, 6},  // (3, 4) is withheld
        {{.strategy = 9, .parameter = 9, .second_drop = 2}, {2, 1, 3, 4, 5}, 0, 5},
        {{.strategy = 15, .second_drop = 2, .length = 0}, {1, 2, 3, 4, 5}, 0, 5},
        {{.strategy = 15, .second_drop = 2, .length = 4}, {1, 2, 3, 4, 5}, 1, 6},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Ldlt f(m, c.options);
        EXPECT_EQ(f.chosen(), c.pivots);
        EXPECT_EQ(std::tuple(f.length, f.fill.size, f.singles), std::tuple(c.length, c.size, 5));
        EXPECT_EQ(f.drop, c.options.second_drop);
        // Strategy 9 goes on as strategy 3 after its first pass, and the changed value is handed
        // back.
        EXPECT_EQ(f.strategy, c.options.strategy == 9 ? 3 : c.options.strategy);
        EXPECT_EQ(f.screen, c.counts);
    }
    // Here the first pass takes all four rows, so the second tolerance is not put in place and
    // drop remains 0.
    const Ldlt definite(poisson_2d(2), {.strategy = 61, .second_drop = 2});
    EXPECT_EQ(std::tuple(definite.length, definite.drop, definite.screen),
              std::tuple(4, 0, " ni1 =  4\n ni2 =  0\n"));
}

TEST_F(Indefinite, EachStrategyHasItsOwnFirstPivot) {
    const Matrix m = with_diagonal({{0.01, 1, 3, 0, 0, 0},
                                    {1, 0, 0, 0, 0, 4.5},
                                    {3, 0, 0, 4, 0, 0},
                                    {0, 0, 4, 0, 0, 0},
                                    {0, 0, 0, 0, 4, 0},
                                    {0, 4.5, 0, 0, 0, 0}});
    // The second entry of pivots is a partner just when the first is negative; otherwise it
    // belongs to the next pivot, and 0 is put in its place.
    const auto first = [&](int strategy, double parameter = 0.5) {
        const Array<int> pivots = Ldlt(m, {strategy, parameter}).pivots;
        return PivotPair{pivots(1), pivots(1) < 0 ? pivots(2) : 0};
    };
    EXPECT_EQ(first(ldlt_best_rated), (PivotPair{3}));
    EXPECT_EQ(first(ldlt_sparsest_well_rated), (PivotPair{5}));
    EXPECT_EQ(first(ldlt_sparsest_well_rated, 0.7), (PivotPair{6}));
    EXPECT_EQ(first(ldlt_bunch_kaufman), (PivotPair{-1, 3}));
    EXPECT_EQ(first(ldlt_diagonal_unless_tiny), (PivotPair{1}));
    // The search goes from row 1 to its largest entry, 3 in row 3, and on to the 4 in row 4. Rows
    // 3 and 4 are each other's largest, so it ends with them.
    EXPECT_EQ(first(ldlt_rook), (PivotPair{-3, 4}));
    EXPECT_EQ(first(ldlt_first_stable, 0.9), (PivotPair{-2, 6}));
    EXPECT_EQ(first(ldlt_next_neighbour), (PivotPair{-1, 2}));
    EXPECT_EQ(first(ldlt_two_neighbours), (PivotPair{-1, 3}));

    EXPECT_EQ(Ldlt(with_diagonal({{1e-9, 0}, {0, 1e-9}}), {ldlt_best_rated}).strategy, ldlt_bunch_kaufman);
    // With a parameter of 2 no pair can pass, so a message is printed and the first pair is taken
    // all the same.
    const Ldlt unstable(with_diagonal({{0, 1}, {1, 0}}), {ldlt_first_stable, 2});
    EXPECT_TRUE(contains(unstable.screen, "  huhu 1 2\n"));
    EXPECT_EQ(unstable.chosen(), (Array<int>{-1, 2}));
}

/// A matrix before its first step.
struct Loaded {
    dsfactor lists;
    Array<int> order;

    explicit Loaded(const Dense& rows) : order(rows.size()) {
        const Matrix m = with_diagonal(rows);
        cs2ds2(m.n, m.ia, m.ja, m.a, lists, 1);
        iident(m.n, order);
    }
    operator ActiveMatrix() const { return {static_cast<int>(order.size()), 1, lists.columns, order, order}; }
};

TEST(PivotKernels, TheirTestsInTurn) {
    // The Bunch-Kaufman constant is about 0.64. In the first matrix 0.1 * 7 = 0.7 reaches 0.64 * 1
    // * 1, so row 1 is good enough. In the second 0.1 * 6 = 0.6 does not, but the diagonal 4 of
    // row 2 exceeds 0.64 * 6 = 3.84.
    EXPECT_EQ(bkpiv(Loaded({{0.1, 1, 0}, {1, 0, 7}, {0, 7, 0}})), (PivotPair{1}));
    EXPECT_EQ(bkpiv(Loaded({{0.1, 1, 0}, {1, 4, 6}, {0, 6, 0}})), (PivotPair{2}));
    EXPECT_EQ(bkpivt(Loaded({{0, 1}, {1, 1e-9}})), (PivotPair{2}));
    EXPECT_EQ(bkpivr(Loaded({{0, 1}, {2, 0}})), (PivotPair{-1, 2}));  // unsymmetric, and still it ends
    EXPECT_EQ(bkpivr(Loaded({{0, 1, 0}, {1, 0, 2}, {0, 2, 5}})), (PivotPair{3}));
    EXPECT_EQ(bkpivn(Loaded({{0, 1, 1.9}, {1, 0, 0}, {1.9, 0, 0}})), (PivotPair{-1, 2}));

    // Row 1 has the partners 2 and 3 with entries 1 and 2. bkpivs2 takes the first that reaches
    // the parameter times the largest: 0.5 * 2 = 1 admits row 2, 0.9 * 2 = 1.8 leaves row 3, and 2
    // * 2 = 4 leaves nobody, which gives an empty pair.
    const Loaded partners({{0, 1, 2}, {1, 0, 0}, {2, 0, 0}});
    EXPECT_EQ(bkpivs(partners, 0.5), (PivotPair{-1, 3}));
    EXPECT_EQ(bkpivs2(partners, 0.5), (PivotPair{-1, 2}));
    EXPECT_EQ(bkpivs2(partners, 0.9), (PivotPair{-1, 3}));
    EXPECT_EQ(bkpivs2(partners, 2), PivotPair{});

    // dgpivp and dgpivn look for the largest diagonal of their sign above a limit; a 3 does not
    // pass the limit 3, and 0 means that no row was found. The other two compare with the
    // couplings as well: 3 and -4 are small beside 9, so rows 3 and 4 win.
    const Loaded diagonals({{3, 9, 0, 0}, {9, -4, 0, 0}, {0, 0, 2, 0}, {0, 0, 0, -1}});
    EXPECT_EQ(std::tuple(dgpivp(diagonals, 1), dgpivp(diagonals, 3), dgpivn(diagonals, 1), dgpivn(diagonals, 4)),
              std::tuple(1, 0, 2, 0));
    EXPECT_EQ(std::tuple(dgpivpd(diagonals, 0.5), dgpivnd(diagonals, 0.5)), std::tuple(3, 4));
    // Even a limit of -5 does not let 0 or -1 pass as positive.
    const Loaded none({{0, 0}, {0, -1}});
    EXPECT_EQ(std::tuple(dgpivp(none, -5), dgpivpd(none, 1)), std::tuple(0, 0));
}

TEST(MarkedPatterns, EntriesOfAProductLeftOfTheDiagonal) {
    // Row i of a has a single entry, so row i of the product has the pattern of one row of c: row
    // 2 that of row 3, with column 1, and row 3 that of row 1, with columns 2 and 3. Left of the
    // diagonal this leaves (2, 1) and (3, 2).
    const Matrix a = matrix({{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}), c = matrix({{0, 2, 1}, {0, 1, 1}, {1, 0, 0}});
    Matrix b = matrix({{1, 1, 1}, {1, 1, 1}, {1, 1, 1}});
    Array<int> mark1(3), mark2(3);
    // With 1 as the last argument the mark arrays are filled and b keeps its signs. With 0,
    // further down, the indices found in b turn negative, so the first call has to be checked
    // before the second.
    pat2mrk(3, a.ia, a.ja, b.ia, b.ja, c.ia, c.ja, c.a, mark1, mark2, 1.5, 1);
    EXPECT_EQ(negcnt(3, b.ia, b.ja), 0);
    EXPECT_EQ(mark1, (Array<int>{3, 1, 2}));
    EXPECT_EQ(mark2, (Array<int>{2, -3, 3}));
    pat2mrk(3, a.ia, a.ja, b.ia, b.ja, c.ia, c.ja, c.a, mark1, mark2, 1.5, 0);
    EXPECT_EQ(b.ja, (Array<int>{1, 2, 3, -1, 2, 3, 1, -2, 3}));
    EXPECT_EQ(negcnt(3, b.ia, b.ja), 2);
}

}  // namespace
}  // namespace torvenix::testing
