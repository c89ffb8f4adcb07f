/*
 * Checks incomplete Cholesky factorizations that update the remaining matrix after each pivot.
 * Small helpers run icvr, ictir, wmic and icschur on either the full matrix or its upper triangle
 * and return the factor, which the tests multiply out, apply inside conjugate gradients or compare
 * entry by entry with values worked out by hand. Further tests cover the Schur complement left by
 * a partial factorization, the splitting of a matrix into blocks, and the printed reports. The
 * order of calls matters in one place, because icvr remembers its last dropping type from one call
 * to the next.
 */
#include "kx4/driver/block_split.h"
#include "kx4/incomplete/ic_right_looking.h"
#include "kx4/incomplete/ic_schur.h"
#include "kx4/incomplete/ic_weighted.h"
#include "kx4/preconditioner/symmetric_application.h"
#include "kx4/sparse/products.h"
#include "kx4/sparse/rows.h"
#include "tests/incomplete/right_looking/factor.h"

namespace torvenix::testing {
namespace {

// Row k of the factor starts with the inverse of pivot k, followed by the row as it stood at step
// k, not divided by the pivot. For {{16, 1}, {1, 0}} this gives 1/16 and 1, then 16, as the second
// pivot -1/16 enters by its magnitude.
struct Factor : Outcome {
    Dense product() const {
        return dense(order(), [&](creals x, reals y) { fdfmv(order(), ptr, ind, val, x, y); });
    }
    // The operator captures this, so the Factor has to outlive it; a temporary lasts just to the
    // end of the full expression.
    Operator inverse() const {
        return [this](creals r, reals z) { icsapp(order(), ptr, ind, val, r, z, both_halves); };
    }
};

Factor by_value(const Matrix& full, int format, double drop, int dropping = 0) {
    const Matrix m = stored_as(full, format);
    Factor f;
    icvr(m.n, m.ia, m.ja, m.a, format, f.ptr, f.ind, f.val, f.space, f.tolerance, drop, dropping, f.fill, f.info);
    return f;
}
Factor two_tolerances(const Matrix& full, int format, double drop, int dropping = 0) {
    const Matrix m = stored_as(full, format);
    Factor f;
    // The auxiliary tolerance goes in as large as drop and comes back as a tenth of it. Entries
    // between the two are not stored in the factor but still take part in updates.
    double auxiliary = drop;
    ictir(m.n, m.ia, m.ja, m.a, format, f.ptr, f.ind, f.val, f.space, f.tolerance, drop, auxiliary, dropping,
          f.fill, f.info);
    EXPECT_EQ(auxiliary, 0.1 * drop);
    return f;
}
Factor weighted(const Matrix& full, int format, double gamma) {
    const Matrix m = stored_as(full, format);
    Factor f;
    wmic(m.n, m.ia, m.ja, m.a, format, f.ptr, f.ind, f.val, f.space, f.tolerance, gamma, 0, f.fill, f.info);
    return f;
}

using RightLookingIc = Quiet;

TEST_F(RightLookingIc, WithoutDroppingTheFactorIsCompleteAndEverythingGrows) {
    for (const auto factor : {by_value, two_tolerances})
        for (const int format : {by_rows, one_triangle})
            for (const Matrix& m : {poisson_2d(10), random_matrix(80, 5, 1, true), matrix({{2}})}) {
                const Factor f = factor(m, format, 0, 0);
                EXPECT_LT(largest_difference(f.product(), dense(m)), 1e-12);
                EXPECT_EQ(f.fill.size, f.ptr(m.n + 1) - 1);
                EXPECT_GE(f.space.data_size, f.fill.size);
                EXPECT_GT(f.fill.reallocations, 0);
                EXPECT_EQ(f.fill.modifications, 0);
                // Outcome hands in a tolerance of 0, which the routine replaces by its own
                // default.
                EXPECT_EQ(f.tolerance, 1.1e-16);
                EXPECT_EQ(f.info, 0);
                // The checks below are made for the random matrix alone. A product of two counters
                // is above 0 just when both are, so compaction and growth must both have happened.
                if (m.n != 80) continue;
                EXPECT_GT(f.fill.column_compactions * f.fill.column_reallocations, 0);
                EXPECT_GT(f.fill.row_compactions * f.fill.row_reallocations, 0);
                EXPECT_GT(f.space.column_pool, 3 * stored_as(m, format).ia(m.n + 1));
            }
}

TEST_F(RightLookingIc, WithDroppingItPreconditions) {
    for (const Matrix& m : {poisson_2d(20), random_matrix(300, 5, 2, true)})
        for (const int format : {by_rows, one_triangle}) {
            const int plain = cg_iterations(m), complete = by_value(m, format, 0).fill.size;
            for (const Factor& f :
                 {by_value(m, format, 0.05), by_value(m, format, 0.05, 1), two_tolerances(m, format, 0.05),
                  two_tolerances(m, format, 0.05, 1), weighted(m, format, 0.01)}) {
                EXPECT_LT(f.fill.size, 0.6 * complete);
                EXPECT_LT(cg_iterations(m, f.inverse()), plain);
            }
        }
}

TEST_F(RightLookingIc, OnlyIctirUpdatesWithSmallEntriesAndNeverWithTwoOfThem) {
    // With one tolerance of 0.5 the entries 0.25 of row 1 are gone before they update anything.
    // The pivots are then 1, 3 - 1 = 2, 4 - 1/2 = 3.5 and 4 - 1/3.5, and they are stored inverted.
    const Matrix m = matrix({{1, 1, 0.25, 0.25}, {1, 3, 1, 0}, {0.25, 1, 4, 1}, {0.25, 0, 1, 4}});
    EXPECT_EQ(by_value(m, by_rows, 0.5).stored(),
              (Dense{{1, 1, 0, 0}, {0, 0.5, 1, 0}, {0, 0, 1 / 3.5, 1}, {0, 0, 0, 1 / (4 - 1 / 3.5)}}));
    // (2, 3) loses 1/4, and (2, 4) becomes -1/4, which is not kept but meets (2, 3) in the next step.
    const double pivot = 4 - 0.75 * 0.375, coupling = 1 + 0.25 * 0.375;
    EXPECT_LT(largest_difference(two_tolerances(m, by_rows, 0.5).stored(),
                                 {{1, 1, 0, 0},
                                  {0, 0.5, 0.75, 0},
                                  {0, 0, 1 / pivot, coupling},
                                  {0, 0, 0, 1 / (4 - coupling * coupling / pivot)}}),
              1e-15);
}

TEST_F(RightLookingIc, TheRelativeThresholdDividesByTheSquareOfTheLengthAndIsRemembered) {
    const Matrix m = matrix({{20, 8, 1}, {8, 20, 0}, {1, 0, 20}});  // column 1: (8 + 1) / 3^2
    // With drop 1 the threshold is exactly 1, and an entry equal to it stays; with 1.01 it goes.
    EXPECT_EQ(by_value(m, by_rows, 1, 1).stored()[0][2], 1);
    EXPECT_EQ(by_value(m, by_rows, 1.01, 1).stored()[0][2], 0);
    const Matrix small = matrix({{2, 0.5}, {0.5, 2}});
    EXPECT_EQ(two_tolerances(small, by_rows, 1, 0).fill.size, 2);
    // Type 7 is neither absolute nor relative and falls back on the type of the last icvr call, so
    // these lines depend on their order. Here that is the relative type from above, with a
    // threshold of 0.5 / 2^2 = 0.125, which keeps the 0.5. The ictir call in between has no say in
    // it. After the absolute call that follows, 7 means absolute, and 0.5 is dropped against 1.
    EXPECT_EQ(by_value(small, by_rows, 1, 7).fill.size, 3);
    EXPECT_EQ(by_value(small, by_rows, 1, 0).fill.size, 2);
    EXPECT_EQ(by_value(small, by_rows, 1, 7).fill.size, 2);
}

TEST_F(RightLookingIc, RelativeDroppingDoesNotDependOnTheScale) {
    const Matrix m = poisson_2d(8);
    Matrix small = m;
    // The entries shrink about a millionfold, far below 0.1, so an absolute tolerance would empty
    // the second factor beside its diagonal.
    for (double& value : small.a) value *= 0x1p-20;
    for (const auto factor : {by_value, two_tolerances}) {
        const Factor f = factor(m, by_rows, 0.1, 1), g = factor(small, by_rows, 0.1, 1);
        EXPECT_EQ(std::tie(f.ptr, f.ind), std::tie(g.ptr, g.ind));
    }
}

TEST_F(RightLookingIc, MeasuresTheFillAndTheLengthOfTheFactor) {
    const Matrix arrow = matrix({{9, 1, 1, 1}, {1, 9, 0, 0}, {1, 0, 9, 0}, {1, 0, 0, 9}});
    const Factor f = by_value(arrow, by_rows, 0);
    // Eliminating row 1 couples rows 2, 3 and 4 with one another, which makes six new entries when
    // both triangles are counted. The remaining block is then full, so later steps create no more.
    EXPECT_EQ(f.fill.most, 4 - 4 + 6);
    EXPECT_EQ(f.fill.step, 1);
    // The rows of the factor need 4, 7, 9 and at last 10 places. The five sizes named here are the
    // five reallocations counted below, and the last row fits without another.
    EXPECT_EQ(f.space.data_size, 14);  // 1, 2, 4; 8; 14 at step 3
    EXPECT_EQ(f.fill.reallocations, 5);
}

TEST_F(RightLookingIc, WeightedRejectionRaisesTheDiagonalsAndNothingLowersThem) {
    const Matrix m = matrix({{1, 1, 2}, {1, 4, 0}, {2, 0, 16}});  // the fill is -2, against sqrt(4 * 16)
    // With gamma 0.24 the limit is 0.24 * 8 = 1.92, so the fill of size 2 is stored. With 0.25 the
    // limit is 2, which the fill does not exceed; it is rejected, and the diagonals rise from 4 to
    // 5 and from 16 to 20. In neither case is the 4 lowered by the update 1 * 1 / 1 of step 1.
    for (const int format : {by_rows, one_triangle}) {
        // Stored fill releases the last diagonal; its update of -1 is then rejected, into both of its ends.
        EXPECT_EQ(weighted(m, format, 0.24).stored(), (Dense{{1, 1, 2}, {0, 0.25, -2}, {0, 0, 1.0 / 18}}));
        EXPECT_EQ(weighted(m, format, 0.25).stored(), (Dense{{1, 1, 2}, {0, 0.2, 0}, {0, 0, 0.05}}));
    }
    ScriptedConsole screen;
    EXPECT_EQ(weighted(matrix({{1, 0}, {0, 0}}), by_rows, 0).fill.modifications, 1);
    EXPECT_EQ(screen.transcript(), " i,n 1 2\n i,n 2 2\n");
}

struct Pieces {
    Factor factor;
    Matrix schur, block;
};
// nlead is passed by reference because icschur may change it: a 0 comes back as at least 1. The
// order of the Schur complement is therefore set after the call, and callers have to read nlead
// afterwards too.
Pieces split(const Matrix& full, int format, int& nlead, double drop) {
    const Matrix m = stored_as(full, format);
    Pieces p;
    icschur(nlead, m.n, m.ia, m.ja, m.a, format, p.factor.ptr, p.factor.ind, p.factor.val, p.block.ia, p.block.ja,
            p.block.a, p.schur.ia, p.schur.ja, p.schur.a, drop);
    p.schur.n = m.n - nlead;
    return p;
}
// Takes the rows from first_row up to but not including end_row, and of these the columns from
// first_column to the end; both count from 0.
Dense corner(const Dense& m, int first_row, int end_row, int first_column) {
    Dense part;
    for (int i = first_row; i < end_row; ++i) part.emplace_back(m[i].begin() + first_column, m[i].end());
    return part;
}

TEST_F(RightLookingIc, ASmallPivotIsKeptAndANegativeOneEntersByItsMagnitude) {
    // The second pivot, 1 - 0.95 * 0.95 = 0.0975, lies below the drop tolerance of 0.1, yet
    // diagonals are not dropped. The third enters as 1/4, while the Schur complement, which is not
    // factored, keeps its -4.
    const Matrix m = matrix({{1, -0.95, 0}, {-0.95, 1, 0}, {0, 0, -4}});
    for (const int format : {by_rows, one_triangle}) {
        for (const auto factor : {by_value, two_tolerances}) {
            const Factor f = factor(m, format, 0.1, 0);
            EXPECT_EQ(f.val, (Array<double>{1, -0.95, 1 / (1 - 0.95 * 0.95), 0.25}));
            EXPECT_EQ(f.fill.modifications, 0);
        }
        int nlead = 1;
        EXPECT_EQ(dense(split(m, format, nlead, 0.1).schur), (Dense{{1 - 0.95 * 0.95, 0}, {0, -4}}));
    }
    // Here the second pivot is 1 - 1 = 0, which has no inverse, so it is modified and counted.
    EXPECT_EQ(by_value(matrix({{1, 1}, {1, 1}}), by_rows, 0.1).fill.modifications, 1);
}

// The update leaves -1/16 there, below the drop tolerance and the auxiliary one.
TEST_F(RightLookingIc, ADiagonalEntryMayComeFromFill) {
    // The last diagonal is zero in both, once absent from the pattern and once stored, and the
    // results have to agree. The factor takes the magnitude of -1/16 and stores 16; the Schur
    // complement keeps the sign.
    const Matrix missing = matrix({{16, 1}, {1, 0}}), stored{2, {1, 3, 5}, {1, 2, 1, 2}, {16, 1, 1, 0}};
    for (const Matrix& m : {missing, stored})
        for (const int format : {by_rows, one_triangle}) {
            for (const auto factor : {by_value, two_tolerances})
                EXPECT_EQ(factor(m, format, 1, 0).val, (Array<double>{1.0 / 16, 1, 16}));
            int nlead = 1;
            EXPECT_EQ(dense(split(m, format, nlead, 1).schur), (Dense{{-1.0 / 16}}));
        }
}

// Conductances of four sizes: most pivots are small beside what the updates subtract.
TEST_F(RightLookingIc, AStiffNetworkNeedsItsSmallPivots) {
    Matrix m = poisson_2d(15);
    // Taking the smaller of the two indices gives (i, j) and (j, i) the same value, so the matrix
    // stays symmetric.
    const auto conductance = [](int i, int j) { return std::pow(10, -(std::min(i, j) % 4)); };
    for (int i = 1; i <= m.n; ++i) {
        // The diagonal ends as 1e-4 plus the conductances of its row, which keeps the matrix just
        // diagonally dominant and hence positive definite. It is written after the loop, when the
        // sum is complete.
        double sum = 1e-4, *diagonal = nullptr;
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) == i) diagonal = &m.a(k);
            else sum -= m.a(k) = -conductance(i, m.ja(k));
        *diagonal = sum;
    }
    const int plain = cg_iterations(m);
    for (const auto factor : {by_value, two_tolerances})
        for (const double drop : {0.1, 0.01})
            EXPECT_LT(cg_iterations(m, factor(m, by_rows, drop, 0).inverse()), plain);
}

TEST_F(RightLookingIc, TheSchurComplementIsTheDenseOne) {
    const Matrix m = random_matrix(30, 4, 3, true);
    for (const int format : {by_rows, one_triangle})
        for (int nlead : {0, 1, 17, 30}) {
            const Pieces p = split(m, format, nlead, 0);
            ASSERT_GE(nlead, 1);
            Dense rest = dense(m);
            // Plain elimination serves as the reference. Column k is not changed in step k, as j
            // starts at k + 1, so the multipliers can be read from it while the rows are updated.
            for (int k = 0; k < nlead; ++k)
                for (int i = k + 1; i < m.n; ++i)
                    for (int j = k + 1; j < m.n; ++j) rest[i][j] -= rest[i][k] * rest[k][j] / rest[k][k];
            EXPECT_LT(largest_difference(dense(p.schur), corner(rest, nlead, m.n, nlead)), 1e-13);
            EXPECT_TRUE(rows_ascend(p.schur.n, p.schur.ia, p.schur.ja));
            EXPECT_EQ(p.schur.ja.size(), p.schur.ia(p.schur.n + 1) - 1);
            // The block holds the original entries right of the leading rows, not the factored
            // ones, with columns counted from nlead + 1.
            EXPECT_EQ(dense(nlead, m.n - nlead, p.block.ia, p.block.ja, p.block.a),
                      corner(dense(m), 0, nlead, nlead));
            // A partial run takes the same first nlead steps as the whole factorization, so these
            // rows agree exactly even with dropping.
            EXPECT_EQ(corner(split(m, format, nlead, 0.05).factor.stored(), 0, nlead, 0),
                      corner(by_value(m, format, 0.05).stored(), 0, nlead, 0));
        }
}

TEST_F(RightLookingIc, RefusesOtherFormatsAndALeadingBlockThatDoesNotFit) {
    const Matrix m = poisson_2d(2);
    EXPECT_TRUE(contains(fatal_report([&] { by_value(m, by_columns, 0); }), "1051"));
    // The matrix has four rows, so -1 and 5 lie just outside what a leading block can have.
    for (int nlead : {-1, 5}) {
        EXPECT_TRUE(contains(fatal_report([&] { split(m, by_rows, nlead, 0); }), "2001"));
        Factor f;
        Matrix s;
        EXPECT_TRUE(contains(fatal_report([&] {
                                 icvr_sc(m.n, nlead, m.ia, m.ja, m.a, by_rows, f.ptr, f.ind, f.val, s.ia, s.ja, s.a,
                                         f.space, f.tolerance, 0, 0, f.fill, f.info);
                             }),
                             "icvr_sc"));
    }
}

TEST(BlockSplit, ThreeBlocksUnderARowOrderAndAColumnMap) {
    const Matrix m = matrix({{1, 2, 3}, {4, 5, 0}, {7, 8, 9}});
    // The two arrays work in opposite directions: perm(1) = 3 puts old row 3 first, whereas
    // colmap(1) = 3 sends old column 1 to place 3. Row 3, with 7, 8, 9, thus becomes 8, 9, 7 and
    // is split into 8 and {9, 7}.
    const Array<int> perm{3, 1, 2}, colmap{3, 1, 2};
    Array<int> p11(2), p12(2), p22(3);
    int n11, n12, n22;
    // The first pass sets the row pointers and counts the entries, which gives the lengths of the
    // arrays that the second pass fills. The lower left block, here 2 and 5, is not returned.
    csrsp3c(1, 3, n11, n12, n22, m.ia, m.ja, p11, p12, p22, perm, colmap);
    Array<int> j11(n11), j12(n12), j22(n22);
    Array<double> a11(n11), a12(n12), a22(n22);
    csrsp3v(1, 3, m.ia, m.ja, m.a, j11, a11, j12, a12, j22, a22, perm, colmap);
    EXPECT_EQ(dense(1, 1, p11, j11, a11), (Dense{{8}}));
    EXPECT_EQ(dense(1, 2, p12, j12, a12), (Dense{{9, 7}}));
    EXPECT_EQ(dense(2, 2, p22, j22, a22), (Dense{{3, 1}, {0, 4}}));
}

TEST_F(RightLookingIc, InputPrintsSetTheirDefaults) {
    double tolerance = 0;
    int dropping = 1, status = 1;
    // Level 0 prints nothing, but the defaults are set all the same: the last argument becomes the
    // tolerance, and dropping and status go to 0.
    pinwmic(0, 0, 0.5, status, tolerance, dropping, 0.125);
    EXPECT_EQ(console.transcript(), "");
    EXPECT_EQ(std::tuple(status, dropping, tolerance), std::tuple(0, 0, 0.125));
    dropping = 1;
    pinictir(1, 0, 0.5, 0.25, tolerance, dropping, 0.75);
    EXPECT_EQ(std::tuple(dropping, tolerance), std::tuple(0, 0.75));
    EXPECT_EQ(console.transcript(),
              "\n  ** ICTIR input parameters **\n  Drop tolerance: 0.5\n  Auxiliary drop tolerance: 0.25\n"
              "  Tolerance for diagonal modifications: 0.75\n  Dropping type:  ABSOLUTE\n");
    pinicvr(1, 0, 0.5, tolerance, dropping, 0.5);
    pinwmic(1, 0, 0.5, status, tolerance, dropping, 0.125);
    EXPECT_TRUE(contains(console.transcript(), "ICVR input parameters **\n  Drop tolerance: 0.5\n  Tolerance"));
    EXPECT_TRUE(contains(console.transcript(),
                         "  eikhout's gamma rejection parameter: 0.5\n  second dropping parameter: 0.5\n"
                         "  preconditioner diagonal status: 0\n  tolerance for diagonal modifications: 0.125\n"
                         "  dropping type:  absolute\n"));
}

TEST_F(RightLookingIc, OutputPrintsTellEveryCounter) {
    // The numbers all differ within each structure, so two counters exchanged in the report would
    // show.
    const icspace space{11, 12, 13};
    const icfill fill{1, 2, 3, 4, 5, 6, 7, 8, 9};
    int format = 0, pcclass = 0;
    precsum summary;
    poutictir(0, 0, format, pcclass, space, fill, 0, summary);
    EXPECT_EQ(std::tuple(format, pcclass, summary.slim2, summary.sdmod, summary.ssztot),
              std::tuple(312, 1, 11, 1, 2));
    pouticvr(1, 0, format, pcclass, space, fill, 10);
    EXPECT_EQ(console.transcript(), R"(
  ** icvr output parameters **
  preconditioner format on output: 312
  preconditioner class on output: 1
  number of diagonal modifications: 1
  final size of preconditioner data structures: 11
  final size of column workspace 12
  final size of row workspace 13
  maximum size of fill-in:          3
          reached in step           4
  no. of col garbage collections:   6
  no. of row garbage collections:   5
  size of the preconditioner: 2
  number of reallocations: 7
  number of column workspace reallocations: 9
  number of row workspace reallocations: 8
  info status of the preconditioner computation: 10
)");
    // This routine takes its figures one by one instead of in the structures; 23 is the size and
    // replaces the 2 in the summary.
    poutwmic(1, 0, format, pcclass, 21, 22, 23, 24, 0, summary);
    EXPECT_EQ(summary.ssztot, 23);
    EXPECT_TRUE(contains(console.transcript(), "Size of the preconditioner: 23\n  Number of reallocations: 24\n"));
}

}  // namespace
}  // namespace torvenix::testing
