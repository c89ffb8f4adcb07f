/*
 * Solves triangular systems with a sparse right side and checks both the values and the list of
 * unknowns that were touched. The helper solve() runs trsvsps with clean work arrays, demands that
 * they come back clean, and cuts the answer to the entries found. The tests then compare it with
 * hand-worked solutions, or multiply it back and compare with the right side.
 */
#include "kx4/sparse/sparse_triangular_solve.h"

#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

const Matrix lower = matrix({{2, 0, 0, 0, 0},  //
                             {0, 4, 0, 0, 0},
                             {1, 0, 5, 0, 0},
                             {0, 2, 0, 1, 0},
                             {1, 3, 0, 4, 2}});

struct Solution {
    Array<int> indices;
    Array<double> values;
};
Solution solve(char uplo, const Matrix& l, const Array<int>& ib, const Array<double>& vb) {
    const int n = l.n;
    // A count of -1 shows afterwards whether the routine set it, which tells an empty solution
    // from a call that did nothing.
    int nx = -1;
    Array<int> ix(n), pos(n, 0), mark(n, 0);
    Array<double> vx(n);
    trsvsps(uplo, n, l.ia, l.ja, l.a, static_cast<int>(ib.size()), ib, vb, nx, ix, vx, pos, mark);
    // Both work arrays must be zero on entry and are zero again on return, so a caller can use
    // them for the next solve without clearing them.
    EXPECT_EQ(pos, Array<int>(n, 0));
    EXPECT_EQ(mark, Array<int>(n, 0));
    if (nx < 0) return {{-1}, {}};  // untouched
    return {Array<int>(cints(ix).part(1, nx)), Array<double>(creals(vx).part(1, nx))};
}

TEST(SparseTriangularSolve, TouchesOnlyWhatTheRightSideReaches) {
    // x(2) = 8/4 = 2, x(4) = (4 - 2*2)/1 = 0 and is left out, x(5) = (0 - 3*2)/2 = -3. Rows 1 and
    // 3 are not reached.
    const Solution x = solve('L', lower, {2, 4}, {8, 4});  // row 4 cancels
    EXPECT_EQ(x.indices, (Array<int>{2, 5}));
    EXPECT_EQ(x.values, (Array<double>{2, -3}));

    // 'u' solves with the transposed factor: x(4) = 1, x(1) = 6/2 = 3, and row 4 leads to x(2) =
    // -2*1/4 = -0.5.
    const Solution y = solve('u', lower, {1, 4}, {6, 1});
    EXPECT_EQ(y.indices, (Array<int>{1, 4, 2})) << "the fill behind the right side";
    EXPECT_EQ(y.values, (Array<double>{3, 1, -0.5}));
}

TEST(SparseTriangularSolve, SolvesTheDenseSystem) {
    const Matrix m = random_matrix(60, 4, 5);
    // The pointers start as {1} and gain one per row, which makes n + 1 in the end.
    Matrix l{m.n, {1}, {}, {}};
    for (int i = 1; i <= m.n; ++i) {
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (m.ja(k) <= i) {
                l.ja.append(m.ja(k));
                l.a.append(m.a(k));
            }
        l.ia.append(static_cast<int>(l.ja.size()) + 1);
    }
    const Array<int> ib{7, 20, 41};
    const Array<double> vb{1, -2, 3};
    Dense b(1, std::vector<double>(m.n));
    for (int k = 1; k <= 3; ++k) b[0][ib(k) - 1] = vb(k);
    for (const char uplo : {'L', 'U'}) {
        const Solution x = solve(uplo, l, ib, vb);
        Dense full(1, std::vector<double>(m.n));
        for (int k = 1; k <= x.indices.size(); ++k) full[0][x.indices(k) - 1] = x.values(k);
        const Dense factor = uplo == 'L' ? transposed(dense(l)) : dense(l);  // x^T times it
        EXPECT_LT(largest_difference(product(full, factor), b), 1e-14) << uplo;
    }
}

TEST(SparseTriangularSolve, HasNothingToDo) {
    // A size of 0 rather than 1 proves that nx was set to zero. The unknown letter below leaves it
    // at -1.
    EXPECT_EQ(solve('L', lower, {}, {}).indices.size(), 0);
    EXPECT_EQ(solve('x', lower, {1}, {1}).indices, (Array<int>{-1}));
}

}  // namespace
}  // namespace torvenix
