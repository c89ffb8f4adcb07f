/*
 * Checks a generator that builds sparse test matrices from a problem record: grid operators sized
 * by nx, ny and nz, and band or block matrices sized by n. The helpers fill such a record, run
 * imgen3 and expand the result to a dense table, so that most tests can compare whole rows. Others
 * look at the compressed rows directly, at the counts reported, at refusals and at two older entry
 * points, imgen and imgenn.
 */
#include "kx4/testgen/generate.h"

#include <cmath>
#include <numbers>

#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/validation.h"
#include "tests/support/support.h"

namespace torvenix::testing {
namespace {

ordpar grid_problem(int gentype, int nx, int ny = 0, int nz = 0, int function = 1, int scheme = 0) {
    ordpar p;
    std::tie(p.gentype, p.nx, p.ny, p.nz, p.function, p.scheme) = std::tie(gentype, nx, ny, nz, function, scheme);
    p.anisotropy = 0.25;
    return p;
}

ordpar band_problem(int gentype, int n) {
    ordpar p;
    p.gentype = gentype;
    p.n = n;
    p.alpha = 2.5;
    return p;
}

matrec generated(const ordpar& problem) {
    matrec m;
    imgen3(problem, m);
    return m;
}

Dense picture(const ordpar& problem) {
    const matrec m = generated(problem);
    return dense(m.mnrow, m.mncol, m.mrowp, m.mcoli, m.mvals);
}

using Row = std::vector<double>;

Row diagonal(const Dense& m) {
    Row d;
    // d.size() is the number of rows already seen, so it picks column i of row i.
    for (const Row& row : m) d.push_back(row[d.size()]);
    return d;
}

TEST(Generate, EveryTypeHasSoundRowsAndItsCounts) {
    const struct {
        ordpar problem;
        // counted and stored differ for two types. Type 51 stores one triangle and counts it
        // twice, 24 for 12. Type 212 stores interior nodes only but counts the whole grid: 4 * 4 *
        // 4 nodes with 144 links give 64 + 288 = 352, while the 8 interior ones hold 32.
        int n, counted, stored, symmetrized, lower;
    } cases[] = {
        {grid_problem(1, 3), 9, 33, 33, 33, 12},           {grid_problem(2, 2), 4, 12, 12, 12, 4},
        {grid_problem(5, 3, 3, 3), 27, 135, 135, 135, 54}, {grid_problem(6, 2, 3, 4), 24, 116, 116, 116, 46},
        {band_problem(50, 6), 6, 12, 12, 12, 3},           {band_problem(51, 6), 6, 24, 12, 24, 0},
        {grid_problem(211, 3), 9, 33, 33, 0, 12},          {grid_problem(212, 4, 4, 4), 8, 352, 32, 0, 12},
        {grid_problem(212, 5, 1, 4), 6, 82, 20, 0, 7},     {band_problem(251, 2), 2, 4, 4, 0, 1},
        {band_problem(253, 16), 16, 70, 70, 0, 27},        {band_problem(255, 3), 3, 7, 7, 0, 2},
        {grid_problem(501, 4), 16, 64, 64, 64, 24},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.problem.gentype);
        const matrec m = generated(c.problem);
        EXPECT_EQ(std::tuple(m.mnrow, m.mncol, m.mrowp.size()), std::tuple(c.n, c.n, c.n + 1));
        EXPECT_EQ(std::tuple(m.mnnz, m.mnnzs, m.mnnzsv), std::tuple(c.counted, c.symmetrized, c.symmetrized));
        EXPECT_EQ(std::tuple(m.mnnzl, m.mnnzu), std::tuple(c.lower, c.lower));
        EXPECT_EQ(std::tuple(m.mrowp(c.n + 1) - 1, m.mcoli.size(), m.mvals.size()),
                  std::tuple(c.stored, c.stored, c.stored));
        EXPECT_EQ(m.mstfmt, c.problem.gentype == 51 ? one_triangle : by_rows);
        EXPECT_EQ(matrix_error(c.n, m.mrowp, m.mcoli), 0);
        // Type 212 is left out because its rows follow the order of the stencil, with the y
        // neighbour ahead of the z neighbour, and not that of the columns.
        for (int i = 1; i <= c.n && c.problem.gentype != 212; ++i)
            EXPECT_TRUE(std::ranges::is_sorted(m.mcoli.part(m.mrowp(i), m.mrowp(i + 1) - m.mrowp(i))));
    }
}

TEST(Generate, PoissonProblems) {
    for (const int type : {1, 501, 211}) EXPECT_EQ(picture(grid_problem(type, 4)), dense(poisson_2d(4)));
    // The diagonal is the number of neighbours, 2 in a corner, 3 on a side and 4 inside, plus 1 at
    // the first node. Without that 1 every row would sum to zero and the matrix would be singular.
    EXPECT_EQ(diagonal(picture(grid_problem(2, 3))), (Row{3, 3, 2, 3, 4, 3, 2, 3, 2}));

    const Dense in_x = picture(grid_problem(3, 3)), in_y = picture(grid_problem(4, 3));
    // In the middle row of a 3 by 3 grid, places 3 and 5 are the x neighbours, 1 and 7 the y
    // neighbours; type 3 puts the 0.25 along x and type 4 along y.
    EXPECT_EQ(in_x[4], (Row{0, -1, 0, -0.25, 1.75, -0.25, 0, -1, 0}));
    EXPECT_EQ(in_y[4], (Row{0, -0.25, 0, -1, 1.75, -1, 0, -0.25, 0}));
    EXPECT_EQ(diagonal(in_x), (Row{2.25, 1.5, 1.25, 1.5, 1.75, 1.5, 1.25, 1.5, 1.25}));
    EXPECT_EQ(diagonal(in_y), diagonal(in_x));

    // Row 3 is node (1, 2, 1) of a 2 by 3 by 2 grid. Its neighbours are 4 along x, 1 and 5 along
    // y, and 9 along z.
    EXPECT_EQ(picture(grid_problem(5, 2, 3, 2))[2], (Row{-1, 0, 6, -1, -1, 0, 0, 0, -1, 0, 0, 0}));
    // Multiplying by a vector of ones gives the row sums, which must vanish except at the first
    // node.
    Dense row_sums(60, Row{0});
    row_sums[0][0] = 1;
    EXPECT_EQ(product(picture(grid_problem(6, 3, 4, 5)), Dense(60, Row{1})), row_sums);
}

TEST(Generate, ConvectionOfEveryChoiceByBothSchemes) {
    using std::numbers::pi;
    const double h = 0.2, x = 0.4, y = 0.6;  // node 10 of 16
    const std::pair<double, double> winds[] = {{0, 0},
                                               {100, 100},
                                               {std::exp(1.04), 0},
                                               {std::sin(x) * std::cos(pi * y), -std::cos(pi * x) * std::sin(y)},
                                               {std::exp(-0.76), -std::exp(-0.24)},
                                               {-0.048, -0.048}};
    for (int choice = 1; choice <= 6; ++choice) {
        const double p = h * winds[choice - 1].first, q = h * winds[choice - 1].second;
        const auto stencil = [&](int scheme) {
            // The entries are taken in the order y-, x-, centre, x+, y+, which in a grid 4 wide
            // lie 4 and 1 places from the centre.
            const Row row = picture(grid_problem(211, 4, 0, 0, choice, scheme))[9];
            return Dense{{row[5], row[8], row[9], row[10], row[13]}};
        };
        const auto plus = [](double v) { return std::max(v, 0.0); };
        // Scheme 0 takes central differences, scheme 1 upwind ones. For choice 2, p = q = 0.2 *
        // 100 = 20: the first gives -11, -11, 4, 9, 9 and the second -21, -21, 44, -1, -1. Both
        // rows sum to zero, but only the second keeps its off-diagonal entries negative.
        EXPECT_LT(largest_difference(stencil(0), {{-1 - q / 2, -1 - p / 2, 4, -1 + p / 2, -1 + q / 2}}), 1e-13);
        EXPECT_LT(largest_difference(stencil(1), {{-1 - plus(q), -1 - plus(p), 4 + std::abs(p) + std::abs(q),
                                                   -1 - plus(-p), -1 - plus(-q)}}),
                  1e-13)
            << choice;
    }
}

TEST(Generate, EllipticCoefficientsAreTakenHalfway) {
    // Point (1/4, 1/2, 1/2) of 5^3 lies on the jumps. It is row 13 of 27: y-, z-, centre, x+, y+, z+.
    const Array<double> rows[] = {{-7, -7, 42, -7, -7, -7},
                                  {-1000, -1000, 5001, -1000, -1000, -1000},
                                  {-1, -1, 105, -100, -1, -1},
                                  {-1, -1, 204, -100, -1, -1},
                                  {-1, -1, 105 + 0.05 / 16, -1, -100, -1}};
    for (int choice = 1; choice <= 5; ++choice) {
        const matrec m = generated(grid_problem(212, 5, 5, 5, choice));
        EXPECT_EQ(Array<int>(m.mcoli.part(m.mrowp(13), 6)), (Array<int>{10, 4, 13, 14, 16, 22}));
        // The centre also takes in the coefficient towards x-, a boundary node with no entry of
        // its own: 42 is 5 * 7 + 7 for the first choice and 5001 is 5 * 1000 + 1 for the second.
        EXPECT_EQ(Array<double>(m.mvals.part(m.mrowp(13), 6)), rows[choice - 1]) << choice;
    }
    const Dense board = picture(grid_problem(212, 5, 5, 5, 5));
    EXPECT_EQ(board[6][15], -100);  // along z at y = 3/4, z < 1/2
    EXPECT_EQ(board[1][2], -100);   // along x beyond 1/2
}

TEST(Generate, DiffusionIsSymmetricWhereAJumpLiesOnAFace) {
    // These sizes put a point halfway between two nodes on a jump: 2.5 / 5 = 1/2 for 6 and 2.5 /
    // 10 = 1/4 for 11. The two rows sharing that face must take the same side of the jump, or the
    // matrix loses its symmetry.
    for (const int nx : {6, 11, 14, 23, 27, 38})
        for (int choice = 1; choice <= 5; ++choice) {
            const matrec m = generated(grid_problem(212, nx, nx, nx, choice));
            int unequal = 0;
            for (int i = 1; i <= m.mncol; ++i)
                for (int k = m.mrowp(i); k < m.mrowp(i + 1); ++k)
                    unequal += m.mvals(k) != m.mvals(position(m.mcoli(k), i, m.mrowp, m.mcoli));
            EXPECT_EQ(unequal, 0) << choice << " " << nx;
        }
}

TEST(Generate, BandsAndBlocks) {
    EXPECT_EQ(picture(band_problem(50, 4)), (Dense{{0, 1, 0, 0}, {1, 0, 0, 0}, {0, 0, 0, 1}, {0, 0, 1, 0}}));
    const matrec oxo = generated(band_problem(51, 6));
    // The upper triangle by rows, zero diagonal included: node i is linked to i + 3, and the pairs
    // (1, 2), (3, 4), (5, 6) are linked as in type 50. Row 1 is thus 1, 2, 4 and row 4 is its
    // diagonal alone.
    EXPECT_EQ(oxo.mcoli, (Array<int>{1, 2, 4, 2, 5, 3, 4, 6, 4, 5, 6, 6}));
    EXPECT_EQ(oxo.mvals, (Array<double>{0, 1, 1, 0, 1, 0, 1, 1, 0, 0, 1, 0}));
    EXPECT_EQ(picture(band_problem(251, 3)), (Dense{{5.1, 3, 0}, {2, 5.1, 3}, {0, 2, 5.1}}));
    EXPECT_EQ(picture(band_problem(252, 3)), (Dense{{2.5, 1, 0}, {-1, 2.5, 1}, {0, -1, 2.5}}));
    EXPECT_EQ(picture(band_problem(253, 9))[3], (Row{1, 0, -2, 5, 3, 0, 1, 0, 0}));
    EXPECT_EQ(picture(band_problem(255, 4)),
              (Dense{{-3, 0, 3, 0}, {0.25, 1, 0.25, 0}, {0, 0.25, 1, 0.25}, {0, -3, 0, 3}}));
}

TEST(Generate, RefusesBeforeItAllocates) {
    const auto refuses = [](const char* number, std::initializer_list<ordpar> problems) {
        for (const ordpar& problem : problems) {
            matrec m;
            EXPECT_NE(fatal_report([&] { imgen3(problem, m); }).find(number), std::string::npos) << problem.gentype;
            // An empty row array shows that the refusal came before any room was made.
            EXPECT_TRUE(m.mrowp.empty());
        }
    };
    refuses("2001", {band_problem(254, 9), band_problem(7, 9), grid_problem(1, 1), grid_problem(501, 0),
                     grid_problem(6, 2, 2, 1), grid_problem(211, 1), grid_problem(211, 3, 0, 0, 7),
                     grid_problem(211, 3, 0, 0, 1, 2), grid_problem(212, 2, 3, 3), grid_problem(212, 3, 2, 3),
                     grid_problem(212, 3, 3, 0), grid_problem(212, 3, 3, 3, 6), band_problem(50, 3),
                     band_problem(252, 1), band_problem(253, 3), band_problem(255, 2)});
    // The orders fit an int but the entry counts do not. Type 251 has 3 * n - 2 entries,
    // 2399999998 for 800000000, above the limit of 2147483647; type 51 passes it only once its
    // stored triangle is doubled.
    refuses("1101", {grid_problem(1, 30000), grid_problem(5, 1000, 1000, 1000), band_problem(51, 600000000),
                     band_problem(251, 800000000), band_problem(253, 900000000)});
}

TEST(Generate, OlderFronts) {
    Matrix m;
    int nnz = 0, nnzs = 0, nnzsv = 0, storage = 0;
    imgen(3, 3, 0, 0, m.n, m.ia, m.ja, m.a, nnz, nnzs, nnzsv, storage);
    EXPECT_EQ(dense(m)[4], (Row{0, -1, 0, -100, 301, -100, 0, -1, 0}));
    // imgen reports a full stencil for every row, 5 * 9 = 45 here and 7 * 12 = 84 below, though
    // rows at the edge of the grid hold fewer entries.
    EXPECT_EQ(std::tuple(nnz, nnzs, nnzsv, storage), std::tuple(45, 45, 45, 11));
    imgen(6, 2, 2, 3, m.n, m.ia, m.ja, m.a, nnz, nnzs, nnzsv, storage);
    EXPECT_EQ(std::tuple(m.n, nnz), std::tuple(12, 84));

    m.n = 9;
    // Code 4 is kept out of the comparison because imgen3 refuses type 254.
    for (const int code : {1, 2, 3, 5}) {
        imgenn(code, m.n, m.ia, m.ja, m.a, nnz, storage, 2.5);
        EXPECT_EQ(dense(m), picture(band_problem(250 + code, 9)));
        EXPECT_EQ(nnz, m.ja.size());
    }
    imgenn(4, 3, m.ia, m.ja, m.a, nnz, storage, 0);
    EXPECT_EQ(nnz, 25);
}

}  // namespace
}  // namespace torvenix::testing
