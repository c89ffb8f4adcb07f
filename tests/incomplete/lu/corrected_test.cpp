#include "kx4/incomplete/corrected_ilu.h"
#include "kx4/incomplete/ilut.h"
#include "kx4/preconditioner/application.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

prcobj complete_factor(const Matrix& m) {
    prcobj p;
    int lsize = m.n, unused;
    ilut1(m.n, m.ia, m.ja, m.a, p.pcptr, p.pcdpos, p.pcind, p.pcval, unused, 0, unused, 0, lsize, 0, unused, unused,
          unused, unused);
    return p;
}
/// A change of -0.5 at (i, j); the second shift is -0.25.
smwrec record(int n, int kind, int i, int j) {
    ordpar parameters;
    parameters.i = i;
    parameters.j = j;
    parameters.sigma = 0.5;
    parameters.sigma2 = 0.25;
    smwrec change;
    change.kind = kind;
    smwset(n, parameters, change);
    return change;
}
Dense applied(int n, const prcobj& p, const smwrec& change) {
    Array<double> t(n);
    return dense(n, [&](creals r, reals z) { smwapp(n, p, change.val1, change.val2, r, z, t); });
}
bool refused(const std::function<void()>& step) { return fatal_report(step).find("2001") != std::string::npos; }

TEST(CorrectedIlu, ARankOneChangeOfANonsymmetricMatrixIsSolvedExactly) {
    const Matrix m = convection_2d(4);
    Dense changed = dense(m);
    changed[10][2] -= 0.5;
    for (const int kind : {smw_rank_one, smw_rank_one_between_factors}) {
        const smwrec change = record(m.n, kind, 11, 3);
        prcobj p = complete_factor(m);
        smwprep(m.n, change, p);
        EXPECT_LT(largest_difference(product(applied(m.n, p, change), changed), identity(m.n)), 1e-14);
        EXPECT_EQ(std::tuple(p.pcsmwv, p.pcsmwp, p.pcsmwa.vptr(2), p.pcsmwa.vind(16)), std::tuple(kind, 1, 17, 16));
    }
}

TEST(CorrectedIlu, EachKindMakesItsChangeToADiagonalMatrix) {
    const Matrix m = matrix({{2, 0, 0}, {0, 4, 0}, {0, 0, 8}});
    const struct {
        int kind, i, j;
        Dense changed;
    } cases[] = {
        {smw_diagonal_entry, 2, 2, {{2, 0, 0}, {0, 3.5, 0}, {0, 0, 8}}},
        {smw_other_entry, 3, 1, {{2, 0, 0}, {0, 4, 0}, {-0.5, 0, 8}}},
        {smw_shift, 0, 0, {{1.5, 0, 0}, {0, 3.5, 0}, {0, 0, 7.5}}},
        {smw_entries, 2, 1, {{2, 0, 0}, {-0.5, 4, 0}, {0, -0.5, 8}}},
        {smw_entries_and_opposite_shift, 2, 2, {{2.5, -0.5, 0}, {0, 4.5, -0.5}, {0, 0, 8.5}}},
        {smw_entries_and_shift, 1, 3, {{1.75, 0, -0.5}, {0, 3.75, 0}, {0, 0, 7.75}}},
        {smw_second_triangle, 0, 0, {{3, 0, 5}, {0, 6, 0}, {0, 0, 11}}},
        {smw_second_triangle_and_diagonal, 0, 0, {{12, 0, 5}, {0, 24, 0}, {0, 0, 38}}},
    };
    for (const auto& c : cases) {
        const smwrec change = record(3, c.kind, c.i, c.j);
        prcobj p = complete_factor(m);
        p.pcsmwa.upper_ptr = {1, 3, 4, 5};
        p.pcsmwa.upper_ind = {1, 3, 2, 3};
        p.pcsmwa.upper_val = {1, 5, 2, 3};
        p.pcsmwa.upper_val2 = {10, 20, 30};
        smwprep(3, change, p);
        EXPECT_LT(largest_difference(product(applied(3, p, change), c.changed), identity(3)), 1e-15) << c.kind;
    }
}

TEST(CorrectedIlu, TheTermsOfSparseVectorsAreScatteredFirst) {
    const smwrec change = record(3, smw_sparse_rank_one, 2, 1);
    EXPECT_EQ(std::tuple(change.m, change.ptr1, change.ptr2), std::tuple(1, Array<int>{1, 2}, Array<int>{1, 2}));
    prcobj p = complete_factor(matrix({{2, 1, 0}, {0, 4, 0}, {0, 2, 8}}));
    smwprep(3, change, p);
    EXPECT_EQ(p.pcsmwa.uval, (Array<double>{0, 1, -0.5}));
    EXPECT_EQ(p.pcsmwa.vval, (Array<double>{-0.125, 0.03125, 0}));
}

TEST(CorrectedIlu, RefusesWhatDoesNotFit) {
    prcobj p = complete_factor(poisson_2d(2));
    EXPECT_TRUE(refused([] { record(4, smw_rank_one, 5, 1); }));
    EXPECT_TRUE(refused([] { record(4, smw_entries, 1, 0); }));
    EXPECT_TRUE(refused([&] { smwprep(4, record(3, smw_rank_one, 1, 1), p); }));
    EXPECT_TRUE(refused([&] { smwprep(4, record(5, smw_entries, 2, 1), p); }));
    EXPECT_TRUE(refused([&] { smwprep(9, record(9, smw_shift, 1, 1), p); }));
    EXPECT_TRUE(refused([&] { smwprep(4, record(4, smw_second_triangle, 1, 1), p); }));
    p.pcsmwa.upper_ptr = {1, 3, 4, 5, 6};
    p.pcsmwa.upper_val = Array<double>(5, 1.0);
    for (const int column : {0, 1, 5}) {  // of the entry right of the first diagonal
        p.pcsmwa.upper_ind = {1, column, 2, 3, 4};
        EXPECT_TRUE(refused([&] { smwprep(4, record(4, smw_second_triangle, 1, 1), p); })) << column;
    }
    EXPECT_EQ(fatal_report([&] { smwprep(4, record(4, smw_diagonal_entry, 1, 2), p); }), " error\n");
    EXPECT_EQ(fatal_report([&] { smwprep(4, record(4, smw_other_entry, 2, 2), p); }), " error\n");
    EXPECT_EQ(record(4, 5, 0, 0).m2, 0);
}

}  // namespace
}  // namespace torvenix::testing
