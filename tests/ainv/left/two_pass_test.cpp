/*
 * Checks aibcnl1, which builds sparse factors Z and W of an approximate inverse and pivots in d,
 * against exact inverses, the separate builder left and small matrices worked by hand. A precsum
 * carries the choices in (update variant, storage and source of the pivots, dropping rule) and
 * brings counts and status back. Each test calls two_pass, which supplies the matrix, its
 * transpose and both pools, then reads the Inverse, d, the summary or the printed text.
 */
#include "kx4/ainv/left/two_pass.h"

#include "kx4/ainv/left/biconjugation.h"
#include "kx4/preconditioner/application.h"
#include "tests/ainv/inverses.h"

namespace torvenix::testing {
namespace {

// Hands aibcnl1 the matrix by rows and, through its transpose t, by columns too. Each factor has a
// pool of room entries, filled with zeros beforehand.
Inverse two_pass(const Matrix& m, precsum& summary, double drop_z, double drop_w, Array<double>& d, int room = 5000,
                 int level = 0) {
    const Matrix t = transposed(m);
    Inverse f(m.n);
    f.zptr = f.wptr = Array<int>(m.n + 1, 0);
    f.zind = f.wind = Array<int>(room, 0);
    f.zval = f.wval = Array<double>(room, 0.0);
    d.resize(m.n);
    aibcnl1(m.n, m.ia, m.ja, m.a, f.zptr, f.zind, f.zval, room, d, summary, {.rdrop = drop_z, .rdrop2 = drop_w},
            t.ia, t.ja, t.a, f.wptr, f.wind, f.wval, room, level);
    return f;
}

precsum options(int update, int storage, int source = pivots_of_z) {
    precsum summary;
    summary.supdate = update, summary.sdiagst = storage, summary.sdiagus = source;
    return summary;
}

TEST(TwoPass, EveryFormIsTheInverse) {
    const Matrix m = convection_2d(4);
    const struct {
        int storage, source, code;
    } forms[] = {{pivots_in_columns, pivots_of_z, apply_wz},
                 {pivots_on_diagonal, pivots_of_z, apply_wz_diagonal},
                 {pivots_on_diagonal, pivots_of_w, apply_wz_diagonal_in_w},
                 {2, pivots_of_z, apply_wz},
                 {2, pivots_of_w, apply_wz}};
    for (const int update : {drop_after_update, drop_during_update})
        for (const auto& form : forms) {
            precsum summary = options(update, form.storage, form.source);
            Array<double> d, room(m.n);
            Inverse f = two_pass(m, summary, 0, 0, d);
            // With storage 2 the columns carry no pivots, so Z is scaled by d, which already holds
            // reciprocals, before apply_wz can give the inverse. For the other forms the loop
            // condition fails at once.
            for (int j = 1; form.storage == 2 && j <= m.n; ++j)
                for (int k = f.zptr(j); k < f.zptr(j + 1); ++k) f.zval(k) *= d(j);
            const Dense inverse = dense(m.n, [&](creals r, reals z) {
                wzapp(m.n, f.zptr, f.zind, f.zval, f.wptr, f.wind, f.wval, r, z, room, form.code);
            });
            EXPECT_LT(largest_difference(product(inverse, dense(m)), identity(m.n)), 1e-12)
                << update << form.storage << form.source;
        }
}

TEST(TwoPass, FirstVariantIsThePlainBuilder) {
    const Matrix m = random_matrix(40, 3, 2);
    for (const int dropping : {drop_relative, drop_absolute}) {
        precsum summary = options(drop_after_update, pivots_in_columns);
        summary.sdrops = dropping;
        Array<double> d;
        const Inverse f = two_pass(m, summary, 0.02, 0.02, d),
                      plain = left(m, {.drop = 0.02, .dropping = dropping});
        // The pools are longer than their contents, so only the first sszz or sszw entries are
        // compared.
        EXPECT_EQ(Array<int>(f.zind.part(1, summary.sszz)), plain.zind);
        EXPECT_EQ(Array<double>(f.wval.part(1, summary.sszw)), plain.wval);
        EXPECT_EQ(f.z(), plain.z());
    }
}

TEST(TwoPass, FlagChoosesWhosePivotsAreKept) {
    const Matrix m = matrix({{1, 0.5}, {1, 1}});
    for (const int source : {pivots_of_z, pivots_of_w}) {
        precsum summary = options(drop_after_update, 2, source);
        Array<double> d;
        // z_2 becomes (-0.5, 1), and row 2 times it is 1 - 0.5 = 0.5, kept as its reciprocal 2.
        // w_2 stays a unit vector, so its pivot is the diagonal entry 1.
        two_pass(m, summary, 0, 2, d);  // W drops everything
        EXPECT_EQ(d, (Array<double>{1, source == pivots_of_w ? 1.0 : 2.0}));
    }
}

TEST(TwoPass, VariantsDifferInWhatTheyExamine) {
    // z_4 gets 0.2 in row 1, then 10 in row 2, which raises the relative threshold for the last update.
    const Matrix m = matrix({{1, 0, 0, -0.2}, {0, 1, 0, -10}, {0, 0, 1, -1}, {0, 0, 0, 1}});
    // A full Z has four diagonal entries and three of fill in column 4. So 7 means nothing was
    // dropped, 6 that 0.2 fell below 0.1 * 10 = 1, and 4 that no fill was left.
    for (const auto& [update, entries] : {std::pair{1, 6}, {2, 7}, {3, 4}}) {
        precsum summary = options(update, pivots_in_columns);
        summary.sdrops = drop_relative;
        Array<double> d;
        two_pass(m, summary, 0.1, 0.1, d);
        EXPECT_EQ(summary.sszz, entries) << update;
    }
}

TEST(TwoPass, SecondVariantFillsAGapWithTheLastEntry) {
    // The last update of z_5 cancels its entry in row 1.
    const Matrix m = matrix({{1, 0, 0, 1, 1}, {0, 1, 0, 0, 1}, {0, 0, 1, 0, 1}, {0, 0, 0, 1, 1}, {0, 0, 0, 0, 1}});
    // z_5 holds -1 in row 1 until z_4, with -1 there as well, is subtracted: -1 + 1 = 0. The row
    // indices that remain are not in ascending order.
    precsum summary = options(drop_during_update, pivots_in_columns);
    Array<double> d;
    const Inverse f = two_pass(m, summary, 0.1, 0.1, d);
    EXPECT_EQ(Array<int>(f.zind.part(f.zptr(5), f.zptr(6) - f.zptr(5))), (Array<int>{3, 4, 2, 5}));
}

TEST(TwoPass, CountsOnAndEndsWithoutRoom) {
    const Matrix m = matrix({{1, 1}, {1, 1}});
    precsum summary = options(drop_after_update, pivots_in_columns);
    // Counts that start at 10 and 20 show that the builder adds to them: each factor replaces its
    // second pivot, 1 - 1 = 0, once. Z needs exactly 3 entries, so room 3 is enough and room 2
    // ends the run.
    summary.sdmod = 10, summary.sdmodw = 20, summary.sresflag = 1, summary.sunit = -1;
    Array<double> d;
    two_pass(m, summary, 0, 0, d, 3);
    EXPECT_EQ(std::tuple(summary.sdmod, summary.sdmodw, summary.sresflag), std::tuple(11, 21, 0));
    EXPECT_NE(fatal_report([&] { two_pass(m, summary, 0, 0, d, 2); }).find(" No space for basis columns"),
              std::string::npos);
    EXPECT_EQ(summary.sinfo, 25);
}

TEST(TwoPass, TellsItsProgress) {
    ScriptedConsole console;
    precsum summary = options(drop_after_update, pivots_in_columns);
    Array<double> d;
    two_pass(poisson_2d(10), summary, 9, 9, d, 100, 1);
    EXPECT_EQ(console.transcript(),
              "    nonsymmetric left looking inverse biconjugation\n  nit = 100  if2 =  100\n"
              "    2nd part of nonsymm. l.l. inv. biconjugation\n  nit = 100  if3 =  100\n");
}

}  // namespace
}  // namespace torvenix::testing
