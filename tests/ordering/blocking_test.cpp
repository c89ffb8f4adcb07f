/*
 * Runs getbl for its block types and checks the partition, the permuted matrix and the reported
 * weight, then the transversal and scaling of ordswt64. The helpers blocking and partition fix one
 * set of options and work on a copy, so that tests differ in type and matrix. Expected results
 * come from dense sums, small matrices with known blocks, or direct calls of the partitioners that
 * certain types use. Wrong formats and missing diagonals must end in a fatal report.
 */
#include "kx4/ordering/blocking.h"

#include <cmath>

#include "kx4/common/vectors.h"
#include "kx4/ordering/block_orderings.h"
#include "kx4/ordering/nonsymmetric_ordering.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/rows.h"
#include "tests/ordering/graphs.h"

namespace torvenix::testing {
namespace {

// The direct partitioner calls in ThresholdTypesCallTheirPartitioners repeat oalpha, obeta and
// omaxb as 1, 0.6 and 5, so a change here has to be made there too.
ordpar blocking(int type) {
    ordpar order;
    order.blktyp = type;
    order.otau = 0.5;
    order.ofiltr = 0.5;
    order.oalpha = 1;
    order.obeta = 0.6;
    order.omaxb = 5;
    return order;
}

matrec partition(Matrix m, const ordpar& order) {
    matrec record;
    getbl(m.n, m.ia, m.ja, m.a, by_rows, order, record, 0);
    return record;
}

using Blocks = std::set<std::set<int>>;
Blocks blocks(const Matrix& m, int type) {
    const matrec record = partition(m, blocking(type));
    Blocks all;
    auto next = record.mblkord.begin();
    // mblkord lists the rows block by block, so each size takes the next stretch. Sets make the
    // comparison independent of the order of blocks and of rows within them.
    for (const int size : record.mblksz.part(1, record.mnblk)) all.emplace(next, next + size), next += size;
    return all;
}

TEST(Blocking, EveryTypePartitionsPermutesAndWeighs) {
    const TemporaryFolder folder;
    const Matrix symmetric = random_matrix(30, 2, 1, true), unsymmetric = random_matrix(30, 3, 2);
    for (const int type : {1, 2, 3, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21})
        for (const auto& [full, format] : {std::pair(symmetric, one_triangle), {unsymmetric, by_rows}})
            for (const int apply : {0, 1}) {
                SCOPED_TRACE(::testing::Message() << type << ' ' << format << ' ' << apply);
                const auto stored = [&](const Matrix& m) { return format == by_rows ? m : upper_triangle(m); };
                Matrix m = stored(full), permuted = full;
                matrec record;
                open_to_write(2, "report");
                getbl(m.n, m.ia, m.ja, m.a, format, blocking(type), record, apply);
                // The report is read back below, so the channel has to be closed first for the
                // text to be complete.
                close_channel(2);
                ASSERT_TRUE(is_permutation(m.n, record.mblkord));
                csrsperm(m.n, permuted.ia, permuted.ja, permuted.a, record.mblkord, record.mblkinv);
                // The full matrix is permuted before its triangle is taken, because a permutation
                // can carry an entry of the upper triangle below the diagonal, where its mirror
                // image must be stored instead.
                const Matrix expected = stored(apply ? permuted : full);
                EXPECT_EQ(std::tie(m.ia, m.ja, m.a), std::tie(expected.ia, expected.ja, expected.a));

                const Dense a = dense(full);
                // The weight is the sum of absolute values inside the diagonal blocks. It is taken
                // from the full matrix, so a matrix stored as one triangle must count its
                // off-diagonal entries twice to agree.
                double weight = 0;
                int first = 1;
                for (const int size : record.mblksz.part(1, record.mnblk)) {
                    ASSERT_GE(size, 1);
                    for (const int i : record.mblkord.part(first, size))
                        for (const int j : record.mblkord.part(first, size)) weight += std::abs(a[i - 1][j - 1]);
                    first += size;
                }
                // The sizes add up to n exactly when first has moved one place past the last row.
                EXPECT_EQ(first, m.n + 1);
                const std::string report = file_text("report"), label = "  weight is";
                ASSERT_TRUE(report.starts_with(label));
                EXPECT_NEAR(std::stod(report.substr(label.size())), weight, 1e-10);
            }
}

TEST(Blocking, EachTypeFindsItsOwnBlocks) {
    const Blocks alone{{1}, {2}, {3}}, first_two{{1, 2}, {3}}, last_two{{1}, {2, 3}}, outer_two{{1, 3}, {2}};
    const Matrix twins = matrix({{1, 0, 1}, {0, 1, 0}, {1, 0, 1}});
    // No two rows have the same pattern, so type 1 joins none. Rows 1 and 2 share two of their
    // three columns, which is enough for type 2 at an otau of 0.5.
    const Matrix similar = matrix({{1, 1, 1, 0}, {1, 1, 0, 1}, {1, 0, 1, 0}, {0, 1, 0, 1}});
    const Matrix strong_diagonal = matrix({{9, 1, 0}, {1, 9, 2}, {0, 2, 9}});
    const Matrix weak_diagonal = matrix({{1, 2, 0}, {2, 1, 9}, {0, 9, 1}});
    const Matrix tiny_diagonal = matrix({{1e-9, 2, 0}, {2, 1e-9, 0}, {0, 0, 1}});
    // Pairing rows 2 and 3 for the largest entry, 10, leaves rows 1 and 4 with only their
    // diagonals of 1. Pairing 1 with 2 and 3 with 4 uses 8 and 7 instead, and the product over all
    // four rows is 8 * 8 * 7 * 7 = 3136 against 100.
    const Matrix greedy_trap = matrix({{1, 8, 9, 0}, {8, 1, 10, 0}, {9, 10, 1, 7}, {0, 0, 7, 1}});
    const auto ring = [](double x, double y) {  // its transversal is one cycle, which is cut at the heavier entries
        return matrix({{0, x, 0, 0}, {0, 0, y, 0}, {0, 0, 0, x}, {y, 0, 0, 0}});
    };
    // The expected blocks keep the entries 10 and 2 and cut both 5s. The kept pair has the smaller
    // product, 20 against 25, but the larger sum, 12 against 10, so a choice by sums would give
    // other blocks.
    const Matrix ring_on_diagonal = matrix({{.1, 5, 0, 0}, {0, .1, 2, 0}, {0, 0, .1, 5}, {10, 0, 0, .1}});
    const std::tuple<int, Matrix, Blocks> cases[] = {{1, twins, outer_two},
                                                     {1, similar, {{1}, {2}, {3}, {4}}},
                                                     {2, similar, {{1, 2}, {3}, {4}}},
                                                     {3, twins, alone},
                                                     {12, strong_diagonal, alone},
                                                     {12, weak_diagonal, last_two},
                                                     {12, ring(2, 9), {{1, 2}, {3, 4}}},
                                                     {12, ring(9, 2), {{1, 4}, {2, 3}}},
                                                     {12, ring_on_diagonal, {{1, 4}, {2, 3}}},
                                                     {13, strong_diagonal, alone},
                                                     {13, weak_diagonal, last_two},
                                                     {13, greedy_trap, {{1, 2}, {3, 4}}},
                                                     {15, strong_diagonal, last_two},
                                                     {17, strong_diagonal, alone},
                                                     {17, tiny_diagonal, first_two},
                                                     {20, tiny_diagonal, alone},
                                                     {18, tiny_diagonal, first_two},
                                                     {21, tiny_diagonal, alone},
                                                     {16, strong_diagonal, last_two},
                                                     {18, strong_diagonal, alone}};
    for (const auto& [type, m, expected] : cases) EXPECT_EQ(blocks(m, type), expected) << type;
}

TEST(Blocking, FilteredTypesSeeTheLargeEntriesOfTheUpperTriangle) {
    Matrix full = random_matrix(40, 3, 5, true);
    for (int i = 1; i <= full.n; ++i)
        for (int k = full.ia(i); k < full.ia(i + 1); ++k)
            if (full.ja(k) == i) full.a(k) = 0.5;
    for (const auto& [filtered, plain] : {std::pair(16, 15), {18, 17}, {21, 20}}) {
        ordpar order = blocking(filtered);
        const Array<int> unfiltered = partition(full, blocking(plain)).mblkord;
        // With a filter of 0 the filtered type must match its plain partner; with 1 it must
        // differ, which shows that the option reaches the method.
        order.ofiltr = 0;
        EXPECT_EQ(partition(full, order).mblkord, unfiltered);
        order.ofiltr = 1;
        EXPECT_NE(partition(full, order).mblkord, unfiltered);
    }
}

TEST(Blocking, ThresholdTypesCallTheirPartitioners) {
    Matrix m = random_matrix(30, 2, 3);
    std::ranges::reverse(m.a);  // the transversal leaves the diagonal
    const auto grown = [](auto partitioner, const Matrix& a) {
        Array<int> sizes(a.n), perm(a.n);
        int count;
        // The zeros are gamma and minb, which blocking leaves at their defaults.
        partitioner(a.n, count, 1, 0.6, 0, 0, 5, a.ia, a.ja, a.a, sizes, perm);
        return perm;
    };
    EXPECT_EQ(partition(m, blocking(11)).mblkord, grown(tpablc, m));
    EXPECT_EQ(partition(m, blocking(19)).mblkord, grown(tpablf, m));
    const matrec cycles = partition(m, blocking(12));
    Matrix permuted = m;
    csrsperm(m.n, permuted.ia, permuted.ja, permuted.a, cycles.mblkord, cycles.mblkinv);
    // Type 14 partitions the matrix that type 12 has already permuted. The result therefore counts
    // positions in that matrix, and icompos turns them back into the original row numbers.
    Array<int> both = grown(tpablc, permuted);
    icompos(m.n, both, cycles.mblkord);
    EXPECT_EQ(partition(m, blocking(14)).mblkord, both);
    // The two-step order has to differ from the one-step order, or the check above could not tell
    // type 14 from type 11.
    EXPECT_NE(both, grown(tpablc, m));
}

TEST(Blocking, TypeZeroAndWrongInput) {
    // Row 1 of m has no diagonal entry, and row 2 of saddle has no entries at all.
    Matrix m = matrix({{0, 1}, {1, 1}}), saddle = matrix({{4, 1}, {0, 0}});
    EXPECT_TRUE(partition(m, blocking(0)).mblkord.empty());
    matrec record;
    const std::pair<std::string, std::function<void()>> cases[] = {
        {"1051", [&] { getbl(2, m.ia, m.ja, m.a, by_columns, blocking(1), record, 0); }},
        {"getup1", [&] { partition(m, blocking(13)); }},
        {"getup1", [&] { getbl(2, saddle.ia, saddle.ja, saddle.a, one_triangle, blocking(15), record, 1); }},
        {" incorrect format", [&] { blkwgt(2, 1, m.ia, m.ja, m.a, one_triangle, Array<int>{2}); }}};
    for (const auto& [text, step] : cases) EXPECT_NE(fatal_report(step).find(text), std::string::npos) << text;
}

struct Transversal {
    Matrix m;
    int scaling = 3;
    Array<int> perm, info;
    Array<double> rows, columns;

    // The factors start at 7, a value that shows afterwards whether the routine wrote to them.
    Transversal(const Matrix& a, int code) : m(a), perm(a.n), info(10, 0), rows(a.n, 7.0), columns(a.n, 7.0) {
        ordswt64(0, 0, m.n, m.ia, m.ja, m.a, by_rows, perm, code, scaling, rows, columns, 1, info);
    }
};

TEST(BlockingTransversal, ScalesToAUnitDiagonal) {
    const Matrix a = matrix({{1, 400, 0}, {0, 0.02, -3}, {5e3, 7, 1e-12}});
    const Transversal t(a, 35);
    // Rows 3, 1 and 2 bring 5e3, 400 and -3 to the diagonal.
    EXPECT_EQ(t.perm, (Array<int>{3, 1, 2}));
    const Dense before = dense(a), after = dense(t.m);
    for (int i = 1; i <= 3; ++i)
        for (int j = 1; j <= 3; ++j) {
            const double entry = after[i - 1][j - 1];
            // The factors are logarithms. Row factors are indexed by the old row, so they are read
            // through perm, while columns keep their places.
            EXPECT_NEAR(entry, before[t.perm(i) - 1][j - 1] * std::exp(t.rows(t.perm(i)) + t.columns(j)), 1e-12);
            EXPECT_TRUE(i == j ? std::abs(std::abs(entry) - 1) < 1e-12 : std::abs(entry) < 1 + 1e-12);
        }
}

TEST(BlockingTransversal, LeavesTheMatrixWhenThereIsNothingToScaleWith) {
    const ScriptedConsole console;
    // Swapping the rows of tiny would put 1e-9 on the diagonal, yet the identity is expected.
    // Scaling 1e-300 up to 1 would need a factor of 1e300, so huge is returned unscaled with a
    // scaling of 0.
    const Matrix tiny = matrix({{1e-30, 1e-9}, {1e-9, 1e-30}}), huge = matrix({{1e-300, 0}, {0, 1}});
    EXPECT_EQ(Transversal(tiny, 35).perm, (Array<int>{1, 2}));
    const Transversal wrong_job(tiny, 37), large(huge, 35);
    EXPECT_EQ(std::tie(wrong_job.info(1), wrong_job.perm, wrong_job.m.a), std::tuple(-1, Array<int>{1, 2}, tiny.a));
    EXPECT_EQ(std::tie(large.info(1), large.scaling, large.m.a, large.rows(1)), std::tuple(2, 0, huge.a, 7.0));
    // The console has been listening since before the first call, so all three calls together
    // print this one line.
    EXPECT_EQ(console.transcript(), " warning: scaling factors are large and may cause overflow\n");
}

}  // namespace
}  // namespace torvenix::testing
