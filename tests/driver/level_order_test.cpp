/*
 * Checks triangular solves whose rows are visited in wavefronts instead of from first to last.
 * Rows are grouped in strips of consecutive rows, and within a strip a row comes after those it
 * depends on. The results must equal those of the plain routines bit for bit. The tests also cover
 * when this order is considered worthwhile and how PreconditionerSolve then drops the arrays it no
 * longer needs.
 */
#include "kx4/sparse/level_order.h"

#include <cmath>
#include <cstring>

#include "kx4/driver/preconditioner_build.h"
#include "kx4/driver/preconditioner_solve.h"
#include "kx4/krylov/ssor.h"
#include "kx4/preconditioner/application.h"
#include "kx4/sparse/diagonal.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

/// Row i has entries in the columns i + offset.
Matrix banded(int n, std::initializer_list<int> offsets) {
    // Offsets must be given in ascending order for the columns of a row to ascend. The diagonal is
    // 5, and the sine gives other entries that vary but are the same in each run.
    Matrix m{n, {1}, {}, {}};
    for (int i = 1; i <= n; ++i) {
        for (const int offset : offsets)
            if (i + offset >= 1 && i + offset <= n) {
                m.ja.append(i + offset);
                m.a.append(offset == 0 ? 5 : std::sin(i + 3 * offset));
            }
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

Array<int> diagonal_of(const Matrix& m) {
    Array<int> diagonal(m.n);
    getdgps(m.n, m.ia, m.ja, diagonal);
    return diagonal;
}

/// A preconditioner as the driver builds it, and what the plain routines make of a vector with it.
struct Built {
    int n;
    matrec matrix;
    precpar parameters;
    prcobj p;
    Array<double> r, plain;

    // The reference in plain is computed here, while p still has the arrays that a
    // PreconditionerSolve may later empty. Type 10 works on the matrix itself with omega, the
    // other types on the factors.
    Built(const Matrix& m, int type, double omega) : n(m.n), r(n), plain(n) {
        matrix.mstfmt = by_rows;
        matrix.mrowp = m.ia;
        matrix.mcoli = m.ja;
        matrix.mvals = m.a;
        parameters.ptype = type;
        parameters.pdrop = 1e-3;
        parameters.plsize = 4;
        parameters.pomega = omega;
        precsum summary;
        prcreal real_summary;
        int info;
        precn1(summary, real_summary, n, info, matrix, p, parameters);
        // The leading negative zeros test the sign of zero, which a change in the order or form of
        // the arithmetic can lose.
        for (int i = 1; i <= n; ++i) r(i) = i < 5 ? -0.0 : std::cos(i * i);
        if (type == 10) ssorapp(n, m.ia, p.pcdpos, m.ja, m.a, omega, p.pcdval, r, plain);
        else iluapp(n, p.pcptr, p.pcind, p.pcval, p.pcdpos, r, plain, 0);
    }
    // Bytes are compared because == takes -0.0 and 0.0 for equal.
    bool is_plain(creals z) const { return std::memcmp(z.data(), plain.data(), n * sizeof(double)) == 0; }
};

const std::pair<int, double> types_and_omegas[] = {{10, 0}, {10, 1.3}, {30, 0}, {40, 0}, {41, 0}};

TEST(LevelOrder, GivesTheBitsOfThePlainSolves) {
    for (const Matrix& m : {matrix({{2}}), convection_2d(13), random_matrix(150, 4, 1), random_matrix(90, 20, 2),
                            banded(100, {-1, 0, 1}), banded(100, {0, 3, 4}), banded(100, {-30, -7, -2, 0})})
        for (const auto& [type, omega] : types_and_omegas)
            for (const int strip : {1, 7, 50, 1000}) {
                // A strip of 1 keeps the rows in their plain order, and one of 1000 is longer than
                // every matrix here, so the whole matrix is a single strip.
                const Built built(m, type, omega);
                const prcobj& p = built.p;
                const LevelLimits limits{.strip = strip};
                Array<double> z(m.n, NAN);  // a row visited too early would find it
                if (type == 10)
                    ssorapp_by_levels(m.n, LevelOrder(m.n, m.ia, p.pcdpos, m.ja, m.a, limits), omega, p.pcdval,
                                      built.r, z);
                else iluapp_by_levels(LevelOrder(m.n, p.pcptr, p.pcdpos, p.pcind, p.pcval, limits), built.r, z);
                EXPECT_TRUE(built.is_plain(z)) << "n " << m.n << " type " << type << " strip " << strip;
            }
}

TEST(LevelOrder, VisitsTheWavefrontsOfEachStrip) {
    const Matrix m = poisson_2d(4);
    const LevelOrder levels(m.n, m.ia, diagonal_of(m), m.ja, m.a, {.strip = 8});
    Array<double> y(m.n, 0.0);
    Array<int> forward, backward;
    // The callback records the row and returns 0 as its result, so only the order of visits
    // matters.
    levels.forward(y, y, [&](int i, double, double) { return forward.append(i), 0.0; });
    levels.backward(y, [&](int i, double, double) { return backward.append(i), 0.0; });
    // On the 4 by 4 grid, row 6 needs rows 2 and 5, so it follows both and comes before row 3. Row
    // 9 needs only row 5 but belongs to the second strip, so it waits until row 8 is done.
    EXPECT_EQ(forward, (Array<int>{1, 2, 5, 6, 3, 7, 4, 8, 9, 10, 13, 11, 14, 12, 15, 16}));
    EXPECT_EQ(backward, (Array<int>{16, 15, 12, 11, 14, 10, 13, 9, 8, 7, 4, 6, 3, 5, 2, 1}));
}

TEST(LevelOrder, PaysWhereRowsWaitAndNeedNot) {
    const auto pays = [](const Matrix& m, const LevelLimits& limits = {}) {
        return level_order_pays(m.n, m.ia, diagonal_of(m), m.ja, limits);
    };
    const Matrix grid = poisson_2d(13);
    EXPECT_TRUE(pays(grid));
    EXPECT_FALSE(pays(grid, {.strip = 13}));  // a line of it is a path
    // The grid has 169 rows, one fewer than this limit asks for.
    EXPECT_FALSE(pays(grid, {.fewest_rows = 170}));
    EXPECT_FALSE(pays(grid, {.longest_rows = 4}));
    // Each row needs the one before it, so no two rows can ever be worked on together.
    EXPECT_FALSE(pays(banded(144, {-1, 0, 1})));
    EXPECT_FALSE(pays(banded(144, {-9, 0, 9})));  // its rows overlap as they stand
}

TEST(LevelOrder, ReplacesTheFactorOfASolveWhereItPays) {
    for (const auto& [type, omega] : types_and_omegas)
        for (const bool pays : {false, true}) {
            Built built(convection_2d(30), type, omega);
            // The matrix has exactly 900 rows, so the two limits fall on either side of the
            // decision. The constructor may take over arrays of built.p, which is why each case
            // builds its own.
            PreconditionerSolve solve(built.n, built.matrix, built.parameters, built.p,
                                      {.fewest_rows = pays ? 900 : 901});
            Array<double> z(built.n, NAN);
            solve(built.r, z);
            EXPECT_TRUE(built.is_plain(z)) << type;
            EXPECT_EQ(built.p.pcdpos.empty(), pays) << type;
            // Type 10 keeps no factor values of its own, since it uses those of the matrix, so the
            // array is empty in both cases.
            EXPECT_EQ(built.p.pcval.empty(), pays || type == 10) << type;
        }
}

}  // namespace
}  // namespace torvenix
