/*
 * Factors small sparse matrices with ludfsbld or ludfsfac and checks what comes back. Built holds
 * one factorization: its constructor fills p and info, and solve hands the arrays of p to ludfssl,
 * so the factors must exist before a right side is solved. The tests look at residuals, at the
 * layout of the stored factors, and at what happens with a singular matrix or too little space.
 * The last one compares the written report, number by number.
 */
#include "kx4/incomplete/sparse_lu.h"

#include <cmath>

#include "kx4/platform/channels.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

struct Built {
    prcobj p;
    int info = -1;

    explicit Built(const Matrix& m) { ludfsbld(m.n, m.n, m.ia, m.ja, m.a, p, info); }
    // ludfssl works in place: x enters as a copy of b and leaves as the solution, so b stays
    // intact for the residual.
    Array<double> solve(const Array<double>& b) const {
        Array<double> x = b;
        ludfssl(static_cast<int>(b.size()), p.pcluval, p.pcluind, p.pclui1, p.pcluptr, p.pclui2, x);
        return x;
    }
};

/// [D B; B^T 0] with a dominant D: every pivot of the second half comes from fill.
Matrix saddle_point(int k) {
    const Matrix grid = convection_2d(k);
    Matrix m{grid.n + k, {1}, {}, {}};
    const auto add = [&](int j, double value) {
        m.ja.append(j);
        m.a.append(value);
    };
    for (int i = 1; i <= grid.n; ++i) {
        for (int e = grid.ia(i); e < grid.ia(i + 1); ++e) add(grid.ja(e), grid.a(e));
        // Rows come in blocks of k, one block for each column of B. With k = 12, row 13 gets 1.1
        // in column grid.n + 2, and row grid.n + 2 below gets the same 1.1 in column 13, which
        // keeps the two blocks transposes of each other.
        add(grid.n + (i - 1) / k + 1, 1 + 0.1 * (i % k));
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    for (int i = 1; i <= k; ++i) {
        for (int j = 1; j <= k; ++j) add((i - 1) * k + j, 1 + 0.1 * (j % k));
        // The zero is stored, so the diagonal place belongs to the pattern although it holds no
        // usable pivot.
        add(grid.n + i, 0);
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

TEST(SparseLu, SolvesExactly) {
    const Matrix cases[] = {matrix({{5}}),
                            matrix({{2, 0, 0}, {0, 4, 0}, {0, 0, 8}}),
                            matrix({{0, 1, 0}, {2, 1, 0}, {3, 0, 1}}),
                            convection_2d(20),
                            saddle_point(12),
                            random_matrix(200, 3, 1),
                            random_matrix(60, 30, 2)};
    for (const Matrix& m : cases) {
        const Built built(m);
        ASSERT_EQ(built.info, 0);
        Array<double> b(m.n);
        for (int i = 1; i <= m.n; ++i) b(i) = std::sin(i);
        EXPECT_LT(residual(m, built.solve(b), b), 1e-12) << m.n;
    }
}

TEST(SparseLu, StoresLUAndTheSteps) {
    // Column 1 has two largest entries: the first of them becomes pivot.
    const Built built(matrix({{1, 0, 1}, {2, 1, 0}, {-2, 0, 4}}));
    const prcobj& p = built.p;
    EXPECT_EQ(p.precapp, apply_sparse_lu);
    // Entry i is the pivot position of row i: row 2 goes first, row 3 second, row 1 last. The
    // product below therefore has the rows in the order 2, 3, 1.
    EXPECT_EQ(p.pclui2, (Array<int>{3, 1, 2}));
    Dense l(3, std::vector<double>(3)), u = l;
    for (int j = 1; j <= 3; ++j) {
        l[j - 1][j - 1] = 1;
        // Column j keeps its part of U first, with the diagonal at pclui1(j) - 1, then L without
        // its ones. Row numbers are already pivot positions.
        for (int k = p.pcluptr(j); k < p.pclui1(j); ++k) u[p.pcluind(k) - 1][j - 1] = p.pcluval(k);
        for (int k = p.pclui1(j); k < p.pcluptr(j + 1); ++k) l[p.pcluind(k) - 1][j - 1] = p.pcluval(k);
        EXPECT_EQ(p.pcluind(p.pclui1(j) - 1), j);
    }
    EXPECT_EQ(product(l, u), (Dense{{2, 1, 0}, {-2, 0, 4}, {1, 0, 1}}));
    // Below the diagonal L has -1, 0.5 and -0.5; with the three ones that makes 6.
    EXPECT_EQ(p.pclunl, 6);
    EXPECT_EQ(p.pclunu, 8);
}

TEST(SparseLu, SingularMatrixEndsTheSolve) {
    for (const Matrix& m : {matrix({{1, 0, 1}, {1, 0, 2}, {1, 0, 3}}), matrix({{1, 2}, {2, 4}})}) {
        // Factoring returns normally with info 1. In the second matrix, row 2 is pivot and leaves
        // 2 - 0.5 * 4 = 0 for column 2.
        const Built built(m);
        EXPECT_EQ(built.info, 1);
        EXPECT_TRUE(fatal_report([&] {
                        built.solve(Array<double>(m.n, 1.0));
                    }).starts_with("In lsolve, permutation is illegal in position i ="));
    }
}

TEST(SparseLu, StopsWhenOutOfSpace) {
    const Array<int> columns{1, 3, 5}, rows{1, 2, 1, 2};
    const Array<double> a{2, 1, 1, 2};
    struct {
        int space, error, last;
    } const cases[] = {{7, 0, 4}, {6, 2, 0}};
    for (const auto& c : cases) {
        ScriptedConsole console;
        Array<int> pclurow, pclcol(2), pcucol(3), pcrperm(2);
        Array<double> pclu;
        int last = -1, error = -1;
        // The factors fill 4 places, yet 6 are refused at column 1, so the space needed cannot be
        // read off the final size.
        ludfsfac(2, 2, a, rows, columns, c.space, last, pclu, pclurow, pclcol, pcucol, pcrperm, error);
        EXPECT_EQ(error, c.error);
        EXPECT_EQ(last, c.last);
        if (c.error != 0)
            EXPECT_EQ(console.transcript(),
                      "Out of space:  The limit of maxcol=        2 was exceeded at column jcol =        1\n");
    }
}

TEST(SparseLu, TracesEachColumnAndReportsStatistics) {
    const TemporaryFolder folder;
    ASSERT_TRUE(open_to_write(2, "report"));
    Built built(matrix({{2, 1}, {1, 2}}));
    // A measured time would differ from run to run; with 0 the report shows 0.000 for the time and
    // for the rate.
    built.p.pcluft = 0;
    ludfsst(2, 2, 2, built.p);
    close_channel(2);
    // Three operations: the division 1 / 2, then a product and a subtraction for 2 - 0.5 * 1. The
    // last line counts a real twice: 2 * 6 + 20 = 32.
    EXPECT_EQ(file_text("report"),
              " 1 2 0 245\n 2 2 2 247\n\n"
              "     Errflag                0\n"
              "     NROW           2\n"
              "     NCOL           2\n"
              "     M                      4\n"
              "     M*                     4\n"
              "     Ops(factor)            3.\n"
              "     T(factor)              0.000\n"
              "     Mflops(factor)         0.000\n"
              "     Rel. error             0.000E+00\n"
              "     #Reals                 6\n"
              "     #Integers             20\n"
              "     #R + #I               26\n"
              "     2#R + #I              32\n");
}

}  // namespace
}  // namespace torvenix::testing
