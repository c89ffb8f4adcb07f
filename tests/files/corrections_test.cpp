/*
 * Checks how mptsf builds a matrix M from a matrix A under many correction types, on samples small
 * enough to work out by hand. A Call holds the whole argument list: its constructor sets the
 * parameters, a test may change some of them, and calling it with a type runs mptsf and returns M
 * as a dense table. What the run leaves beside M, such as counts, the update and the selection
 * code, stays in the Call to be compared afterwards. Later tests take a second matrix from a file
 * in a temporary folder, or compare M with what mltsf makes of a copy of A.
 */
#include "kx4/files/corrections.h"

#include <cmath>

#include "kx4/files/harwell_boeing.h"
#include "kx4/files/transformations.h"
#include "kx4/ordering/minimum_degree.h"
#include "tests/files/support.h"

namespace torvenix {
namespace {

using namespace testing;

// With the tolerance 1/2 the entries of magnitude 1 in the first three rows are small.
const Matrix sample = matrix({{8, -4, 0, 1}, {-1, 8, 4, 0}, {0, 1, 8, -4}, {2, 0, -3, 8}});
const Matrix symmetric = matrix({{8, -4, 0, 1}, {-4, 8, 2, 0}, {0, 2, 8, -3}, {1, 0, -3, 8}});
// What sample keeps without its three small entries: 9 of the 12 stored ones.
const Dense large = {{8, -4, 0, 0}, {0, 8, 4, 0}, {0, 0, 8, -4}, {2, 0, -3, 8}};

struct Call {
    matrec a, m, second;
    ordpar order;
    updrec update;
    // No expected code is -1, so a 0 found after a run was set by that run.
    updsel selection{-1};
    std::string screen;

    explicit Call(const Matrix& rows = sample, int storage = 11) : a(record_of(rows, storage)) {
        // run does not hand m.mncol to mptsf, so the order of M has to be set here before
        // operator() reads it.
        m.mncol = rows.n;
        // Distinct values let a result show which parameter was used: alpha turns a diagonal 8
        // into 108 for type 2, sigma turns the -4 at (3, 4) into 6 for type 7, and the block size
        // 2 keeps the couplings 1-2 and 3-4 for type 1.
        order.pattern_drop = 0.5, order.alpha = 100, order.sigma = 10, order.sigma2 = 30, order.diagonal_block = 2;
        order.auxiliary_name = "b remark";
    }
    void run(int type) {
        order.cortype = type;
        mptsf(a.mncol, a.mrowp, a.mcoli, a.mvals, m.mrowp, m.mcoli, m.mvals, m.mstfmt, a, order, second, update,
              selection);
    }
    /// The stored entries of M.
    Dense operator()(int type) {
        screen = screen_of([&] { run(type); });
        // A type that makes no M leaves the row pointers empty. Otherwise they count from 1, so
        // the one behind the last row, less 1, must equal the number of stored values.
        if (m.mrowp.empty()) return {};
        EXPECT_EQ(m.mvals.size(), m.mrowp(m.mncol + 1) - 1);
        return dense(m.mncol, m.mncol, m.mrowp, m.mcoli, m.mvals);
    }
    Dense update_matrix() const { return dense(a.mncol, a.mncol, update.ptr, update.ind, update.val); }
};

TEST(Corrections, HaveTheirPatternAndValues) {
    // The couplings between the blocks 1-2 and 3-4 are removed and added to the diagonal of their
    // row, which keeps the row sums. Row 2 loses its 4, so 8 becomes 12 and the sum stays 11.
    const Dense compensated = {{9, -4, 0, 0}, {-1, 12, 0, 0}, {0, 0, 9, -4}, {0, 0, -3, 10}};
    const struct {
        // The count stays 0 for types that do not report one, even where M has entries, as for
        // type 0.
        int type, entries;  // as reported
        Dense m;
    } cases[] = {
        {0, 0, dense(sample)},
        {1, 0, compensated},
        {40, 8, compensated},
        {2, 0, {{108, -4, 0, 1}, {-1, 108, 4, 0}, {0, 1, 108, -4}, {2, 0, -3, 108}}},
        {3, 0, {{1, 0, 0, 1}, {0, 1, 4, 0}, {0, 1, 1, 1}, {1, 0, 1, 1}}},
        {7, 0, {{8, -4, 0, 1}, {-1, 8, 4, 0}, {0, 1, 8, 6}, {2, 0, -3, 8}}},
        {21, 9, large},
        {22, 4, {{8, 0, 0, 0}, {0, 8, 0, 0}, {0, 0, 8, 0}, {0, 0, 0, 8}}},
        {30, 0, {{8, -4, 0, 0}, {-1, 8, 4, 0}, {0, 1, 8, -4}, {0, 0, -3, 8}}},
        {31, 12, dense(sample)},
        {50, 9, large},
        {5, 0, {}},
        {13, 0, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.type);
        Call call;
        EXPECT_EQ(call(c.type), c.m);
        EXPECT_TRUE(call.a.mcoli == sample.ja && call.a.mvals == sample.a && call.order.i == 0);
        EXPECT_TRUE(call.selection.code == 0 && call.m.mstfmt == (c.m.empty() ? 0 : 11));
        EXPECT_EQ(call.order.corrected_entries, c.entries);
        // Type 50 also prints how many entries it saved: 12 in sample less 9 in M.
        EXPECT_EQ(call.screen, c.type == 50 ? " spared = 3\n" : "");
    }
}

TEST(Corrections, MayExpandReduceOrCompleteTheMatrix) {
    for (const int type : {1, 2, 3, 40}) {
        Call call(symmetric, 111);
        call(type);
        EXPECT_EQ(full(call.a), dense(symmetric));
        // Given the upper triangle only, types 1, 2 and 3 turn A itself into full storage, while
        // 40 leaves it a triangle. M has to follow the storage A ends up with.
        EXPECT_TRUE(call.a.mstfmt == (type == 40 ? 111 : 11) && call.m.mstfmt == call.a.mstfmt) << type;
        if (type != 1) continue;
        // The entries 1 and 2 between the blocks go, each on both sides of the diagonal: four
        // entries with the squares 1 + 1 + 4 + 4 = 10. The squares of the whole matrix sum to 256
        // + 32 + 2 + 8 + 18 = 316.
        EXPECT_EQ(call.order.removed_entries, 4);
        EXPECT_DOUBLE_EQ(call.order.removed_norm, std::sqrt(10));
        EXPECT_DOUBLE_EQ(call.order.matrix_norm, std::sqrt(316));
    }
    Call absolute(symmetric), relative(symmetric);
    // The same field is a magnitude for type 10, where 3 keeps only -4 and -3 off the diagonal,
    // and a fraction for type 11, where 0.5 also keeps the 2. Neither adds what it drops to the
    // diagonal.
    absolute.order.correction_drop = 3, relative.order.correction_drop = 0.5;
    EXPECT_EQ(absolute(10), (Dense{{8, -4, 0, 0}, {0, 8, 0, 0}, {0, 0, 8, -3}, {0, 0, 0, 8}}));
    EXPECT_EQ(relative(11), (Dense{{8, -4, 0, 0}, {0, 8, 2, 0}, {0, 0, 8, -3}, {0, 0, 0, 8}}));
    EXPECT_TRUE(relative.a.mvals == upper_triangle(symmetric).a && relative.m.mstfmt == 111);
    fatal_report([] { Call().run(12); });

    // A has no stored diagonal here. The run must put explicit zeros in, in column order, so that
    // row 1 reads 0, 1 and row 2 reads 1, 0.
    Call without_diagonal(matrix({{0, 1}, {1, 0}}));
    without_diagonal(50);
    EXPECT_EQ(without_diagonal.a.mvals, (Array<double>{0, 1, 1, 0}));
}

// Each end of a removed entry gets it, so M stays definite with A.
TEST(Corrections, CompensationIsTheSameOnOneTriangle) {
    for (const Matrix& rows : {symmetric, matrix({{4, -3, 1}, {-3, 4, -3}, {1, -3, 4}})}) {
        Call whole(rows), triangle(rows, 111);
        const Dense m = whole(40);
        triangle(40);
        EXPECT_EQ(full(triangle.m), m);
    }
}

TEST(Corrections, GroupedProductsAddWhatTheirGroupsHide) {
    const Matrix nearly_diagonal =
        matrix({{8, 0, 0}, {1, 8, 4}, {0, 0, 8}});  // columns 1 and 2 fall into one group
    // M may hold the diagonal and the 4. In that pattern columns 1 and 2 share no row, so one
    // product serves both, and in row 2 it yields 1 + 8 = 9, which lands on the diagonal. Column 3
    // meets column 2 in row 2 and needs the second group.
    Call greedy(nearly_diagonal);
    greedy.a.mcolgrp = 1;
    EXPECT_EQ(greedy(20), (Dense{{8, 0, 0}, {0, 9, 4}, {0, 0, 8}}));
    EXPECT_TRUE(greedy.order.column_groups == 2 && greedy.order.corrected_entries == 4);

    // On the path 1 - 3 - 4 - 2 the natural order wastes a group.
    const Matrix path = matrix({{1, 0, 1, 0}, {0, 1, 0, 1}, {0, 0, 1, 1}, {0, 0, 0, 1}});
    // Method 1 takes the columns as they come: 1 and 2 share group 1, 3 meets 1 and opens group 2,
    // and 4 meets both 2 and 3 and opens group 3. Method 0 finds the split into two groups, hence
    // 2 + method.
    for (const int method : {0, 1}) {
        Call call(path);
        call.a.mcolgrp = method;
        EXPECT_EQ(call(20), dense(path));
        EXPECT_EQ(call.order.column_groups, 2 + method);

        Call lumped(nearly_diagonal);
        lumped.a.mcolgrp = method;
        // Marks let the small entry share the group of its diagonal; either way it is added once.
        EXPECT_EQ(lumped(80), (Dense{{8, 0, 0}, {0, 9, 4}, {0, 0, 8}}));
        EXPECT_EQ(lumped.order.column_groups, 2 + method);
        // The column indices of A have to come back as they were, whatever the run did to them
        // meanwhile.
        EXPECT_TRUE(lumped.order.corrected_entries == 4 && lumped.a.mcoli == nearly_diagonal.ja);
    }
    greedy.a.mcolgrp = 2;
    EXPECT_TRUE(holds(fatal_report([&] { greedy.run(20); }), "2001"));
}

// Type 22 starts from the diagonal and type 23 from nothing, and each colour adds whole columns
// that share no row. For type 22 the first colour brings columns 1 and 4, the second column 2 and
// the third column 3, so 9 allowed colours end with 3 in use. Type 21 already starts with the
// whole band and needs none.
TEST(Corrections, EachColourAddsOneGroupOfColumns) {
    const Matrix band = matrix({{8, 1, 0, 0}, {1, 8, 1, 0}, {0, 9, 1, 4}, {0, 0, 1, 8}});
    const struct {
        int type, colours;
        Dense m;
        const char* screen = "";
    } cases[] = {
        {22, 1, {{8, 0, 0, 0}, {1, 8, 0, 0}, {0, 0, 1, 4}, {0, 0, 0, 8}}},
        {22, 2, {{8, 1, 0, 0}, {1, 8, 0, 0}, {0, 9, 1, 4}, {0, 0, 0, 8}}},
        {22, 9, dense(band), " 3  colors are sufficient\n"},
        {21, 9, dense(band), " 0  colors are sufficient\n"},
        {23, 1, {{0, 1, 0, 0}, {0, 8, 0, 0}, {0, 9, 0, 0}, {0, 0, 0, 0}}},  // column 2 has most large entries
        {23, 2, {{0, 1, 0, 0}, {0, 8, 1, 0}, {0, 9, 1, 0}, {0, 0, 1, 0}}},
        {23, 9, dense(band), " 3  colors are sufficient\n"},
    };
    for (const auto& c : cases) {
        Call call(band);
        call.order.extra_colours = c.colours;
        EXPECT_EQ(call(c.type), c.m) << c.type << " " << c.colours;
        EXPECT_EQ(call.screen, c.screen);
        EXPECT_EQ(call.a.mcoli, band.ja);
    }
}

TEST(Corrections, TakeASecondMatrixFromAFile) {
    const TemporaryFolder folder;
    const auto with_second = [](const Matrix& a, int layout, int storage = 11) {
        Call call(a, storage);
        call.a.mfilfmt = layout;
        return call;
    };
    // The file holds sample while A is another matrix, so an M equal to large can only have come
    // from the file.
    omcsrhb(4, sample.ia, sample.ja, sample.a, "b", 11, "long");  // which is read as columns
    Call own_values = with_second(symmetric, 1);
    EXPECT_EQ(own_values(130), large);
    // With the work done, the second matrix is emptied and the channel it was read from is closed.
    EXPECT_TRUE(own_values.second.mvals.empty() && !is_open(56));
    Call triangle = with_second(symmetric, 1, 111);
    EXPECT_EQ(triangle(130), (Dense{{8, -4, 0, 0}, {0, 8, 4, 0}, {0, 0, 8, -4}, {0, 0, 0, 8}}));
    EXPECT_EQ(fatal_report([&] { triangle.run(140); }), "  error\n");
    EXPECT_TRUE(holds(fatal_report([&] { with_second(poisson_2d(3), 1).run(120); }), "incompatible"));

    // Both copies are made before alone runs, so each of the three starts from the same state.
    Call alone = with_second(symmetric, 1), low_rank = alone, upper = alone;
    EXPECT_EQ(alone(230), Dense{});
    // Type 230 makes no M but leaves the reduced second matrix in place, with its 9 entries.
    EXPECT_TRUE(full(alone.second) == large && alone.order.corrected_entries == 9 && alone.selection.code == 0);
    low_rank(244), upper(247);
    // The update is A minus the second matrix, above the diagonal only: 1 - 0 at (1, 4), 2 - 4 at
    // (2, 3) and -3 + 4 at (3, 4). The differences below, such as -4 at (2, 1), are left out.
    EXPECT_EQ(upper.update_matrix(), (Dense{{0, 0, 0, 1}, {0, 0, -2, 0}, {0, 0, 0, 1}, {0, 0, 0, 0}}));
    EXPECT_TRUE(upper.selection.code == 16 && low_rank.selection.code == 17 && low_rank.update.selected == 3);

    write_file("b", "4\n1 0 0 0  0 1 0 0  0 0 1 0  0 0 0 1\n");  // one group: row sums
    // Type 120 takes the pattern from the file and the values from A. Row 1 of sample gives 8 - 4
    // + 1 = 5.
    EXPECT_EQ(with_second(sample, 11)(120), (Dense{{5, 0, 0, 0}, {0, 11, 0, 0}, {0, 0, 5, 0}, {0, 0, 0, 7}}));
    write_file("b", "4\n8 -4 0 1  -1 8 4 0  0 1 8 -4  2 0 -3 8\n");
    EXPECT_EQ(with_second(symmetric, 11)(130), large);

    Matrix grid = poisson_2d(3);
    omcsrhb(9, grid.ia, grid.ja, grid.a, "b", 11, "long");
    const Dense ordered = with_second(grid, 1)(140);
    Array<int> perm(9);
    // mmd gets the arrays of grid itself, and grid is what M is compared with next, so this must
    // follow the run that needed grid in its natural order.
    mmd(9, grid.ia, grid.ja, grid.a, 11, perm, 1);
    EXPECT_EQ(ordered, dense(grid));
}

// Each type must give the same M as one change made by mltsf, and name the update that belongs to
// it. The places tried are a stored diagonal entry and an entry on either side of the diagonal;
// holes also lacks some entries, so that a change may meet an empty place.
TEST(Corrections, ChangeALineAndNameItsUpdate) {
    const Matrix holes = matrix({{8, -4, 0, 1}, {-1, 0, 0, 0}, {0, 1, 8, -4}, {2, 0, 0, 8}});
    const struct {
        int type, change, on_diagonal, off_diagonal;
    } cases[] = {{330, 8, 1, 1},   {331, 9, 0, 0},    {341, 8, 3, 4},    {342, 9, 11, 12},  {343, 10, 11, 12},
                 {344, 11, 0, 13}, {345, 12, 11, 14}, {346, 12, 16, 16}, {347, 11, 16, 16}, {350, 9, 0, 0},
                 {353, 10, 0, 0},  {354, 11, 0, 0},   {355, 12, 0, 0}};
    for (const auto& c : cases)
        for (const auto& [i, j] : {std::pair{1, 1}, {1, 2}, {2, 1}}) {
            SCOPED_TRACE(::testing::Message() << c.type << " at " << i << ", " << j);
            Call call(holes);
            call.order.i = i, call.order.j = j;
            // Copied before the run, because mltsf writes its result back into expected.a.
            Call expected = call;
            // On the diagonal type 345 acts like change 9 with the difference sigma2 - sigma = 30
            // - 10 = 20, and it leaves that 20 in order.sigma, as the check below requires.
            const bool by_difference = c.type == 345 && i == j;
            if (by_difference) expected.order.sigma = 20;
            mltsf(by_difference ? 9 : c.change, 4, expected.a, expected.order, expected.a);
            Dense m = call(c.type);
            EXPECT_EQ(m, full(expected.a));
            EXPECT_EQ(call.selection.code, i == j ? c.on_diagonal : c.off_diagonal);
            EXPECT_TRUE(call.order.sigma == expected.order.sigma && call.a.mvals == holes.a);
            // Code 16 stands for an update that is stored entry by entry, so here M plus the
            // update must give A again. The other codes leave nothing to add up in this way.
            if (call.selection.code != 16) continue;
            const Dense u = call.update_matrix();
            for (int k = 0; k < 16; ++k) m[k / 4][k % 4] += u[k / 4][k % 4];
            EXPECT_EQ(m, dense(holes));
        }
    updrec u;
    EXPECT_EQ(fatal_report([&] { dlupdm(4, holes.ia, holes.ja, u.ptr, u.ind, u.val, 3, 4, 1, 1); }),
              "  incorrect data\n");
}

}  // namespace
}  // namespace torvenix
