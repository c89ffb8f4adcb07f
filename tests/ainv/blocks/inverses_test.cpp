/*
 * Runs the block routines through their common face and compares the results with dense products,
 * scalar routines or fixed numbers. Without dropping, M A must be the identity; with it, M must
 * still speed up the iterations. Which blocks are kept, and in which order, is held against
 * Textbook, a dense reference that repeats the updates and the dropping step by step. The
 * remaining tests pin down thresholds, bad pivots, values that are not finite, operation counts
 * and the growth of the arrays.
 */
#include <cmath>
#include <map>

#include "kx4/ainv/left/symmetric.h"
#include "kx4/inverse/robust/left_looking.h"
#include "tests/ainv/blocks/builders.h"

namespace torvenix::testing {
namespace {

/// Of a matrix of order 36.
const Array<int> unequal{2, 6, 6, 1, 12, 3, 1, 5};

// The returned function holds its own copy of m. Its y is 1-based and needs room for one value per
// row of m.
Operator applying(const Dense& m) {
    return [m](creals r, reals y) {
        for (size_t i = 0; i < m.size(); ++i) y(i + 1) = std::inner_product(r.begin(), r.end(), m[i].begin(), 0.0);
    };
}

Array<int> repeated(const Array<int>& orders, int times) {
    Array<int> all;
    for (int k = 0; k < times; ++k)
        for (const int order : orders) all.append(order);
    return all;
}

TEST(BlockInverses, AreExactWithoutDropping) {
    for (const Matrix& m : {poisson_2d(6), random_matrix(36, 2, 5, true)})
        for (const Builder* b : builders)
            for (const Array<int>& orders : {Array<int>(6, 6), Array<int>(3, 12), Array<int>{36}, unequal})
                for (const int format : {0, 1}) {
                    // Routines of fixed size get one order for all blocks.
                    if (b->fixed_size && orders == unequal) continue;
                    SCOPED_TRACE(b->name);
                    const Cut a(m, orders);
                    const Built f = b->build(a, {.format = format});
                    EXPECT_LT(largest_difference(product(b->m(a, f, format), dense(m)), identity(36)), 1e-12);
                    // Built starts the count at 100: routines with factors within Z overwrite it,
                    // the others add to it.
                    EXPECT_EQ(f.modifications, b->within() ? 0 : 100);
                    if (b != &rif) continue;
                    // Values below the diagonal of a pivot factor are not part of U.
                    const Dense u = upper_part(a.expanded(f.u));
                    EXPECT_LT(largest_difference(product(transposed(u), u), dense(m)), 1e-12);
                }
}

TEST(BlockInverses, PreconditionWithDropping) {
    const Matrix m = poisson_2d(12);
    const int plain = cg_iterations(m);
    for (const Builder* b : builders) {
        SCOPED_TRACE(b->name);
        // Both cuts make up the order 144: 24 blocks of 6, or four times the 36 of unequal.
        const Cut a(m, b->fixed_size ? Array<int>(24, 6) : repeated(unequal, 4));
        const Built f = b->build(a, {.drop = 0.1, .drop_u = 0.1});
        // Dropping has to remove over 40 percent of the blocks and still save over 30 percent of
        // the iterations.
        EXPECT_LT(f.z.blocks, 0.6 * b->build(a, {}).z.blocks);
        EXPECT_LT(cg_iterations(m, applying(b->m(a, f))), 0.7 * plain);
        if (b != &rif) continue;
        const Dense u = upper_part(a.expanded(f.u));
        EXPECT_LT(cg_iterations(m, applying(inverse(product(transposed(u), u)))), 0.7 * plain);
    }
}

TEST(BlockInverses, OfOrderOneKeepTheEntriesOfTheirScalarTwins) {
    const Matrix m = random_matrix(40, 4, 3, true);
    const Cut a(m, Array<int>(40, 1));
    const double drop = 0.03;
    Array<int> ptr, ind;
    Array<double> val, dinv;
    int size = 0, zsize = 0, modifications, entries, entries_z, info;
    for (const Builder* b : builders) {
        SCOPED_TRACE(b->name);
        // Repeated for each builder, since the scalar run must be stabilized just when the builder
        // is.
        AINVSL4(0, 0, m.n, m.ia, m.ja, m.a, ptr, ind, val, size, dinv, 1e-12, drop, modifications, 0, 0, entries,
                b->stabilized ? stabilize_all : stabilize_nothing, info);
        const Built f = b->build(a, {.drop = drop});
        EXPECT_EQ(f.z.ptr, ptr);
        EXPECT_LT(largest_difference(transposed(b->z(a, f)), dense(m.n, m.n, ptr, ind, val)), 1e-14);
    }

    // The scalar factorization scales its finished columns, which changes nothing in what it keeps.
    rifsl3(0, 0, m.n, m.ia, m.ja, m.a, zsize, ptr, ind, val, size, dinv, 1e-12, 0.1, drop, modifications, 1, 0,
           entries_z, entries, info);
    Dense l = dense(m.n, m.n, ptr, ind, val);
    // The scalar result has reciprocals on its diagonal, the block factor the values themselves.
    for (int i = 0; i < m.n; ++i) l[i][i] = 1 / l[i][i];
    const Built f = rif.build(a, {.drop = drop, .drop_u = 0.1});
    EXPECT_EQ(std::pair(f.u.blocks, f.z.blocks), std::pair(entries, entries_z));
    // Makes sure that the threshold 0.1 did remove blocks of U.
    EXPECT_LT(f.u.blocks, rif.build(a, {.drop = drop}).u.blocks);
    EXPECT_EQ(Array<int>(f.u.ind.part(1, entries)), Array<int>(ind.part(1, entries)));
    EXPECT_LT(largest_difference(transposed(a.expanded(f.u)), l), 1e-14);
}

/// The method as a textbook has it: every earlier column is tried, and all products are dense.
class Textbook {
public:
    Textbook(const Builder& b, const Matrix& m, const Cut& a, double drop, bool relative)
        : z(identity(m.n)), b(b), a(a), full(dense(m)) {
        for (int i = 1; i <= a.nb; ++i) {
            // The column's own index opens the list, so the diagonal block comes first.
            lists[i] = {i};
            for (int j = 1; j < i; ++j) {
                const auto listed = [&](int k) { return std::ranges::count(lists[i], k) > 0; };
                // Column j updates column i only if block row j of A meets a block listed for z_i.
                // A skipped update also skips its dropping. A relative threshold is taken afresh
                // from z_i before each update.
                if (std::ranges::any_of(a.list(j), listed)) update(i, j, drop * (relative ? mean_norm(i) : 1));
            }
            // Formed once z_i is finished, for the updates of later columns.
            pivots[i] = form(i, i);
        }
    }

    Dense z;
    std::map<int, Array<int>> lists;
    int exchanges = 0;

private:
    Dense column(const Dense& of, int j) const {
        Dense part;
        for (const auto& row : of) part.emplace_back(row.begin() + a.before(j), row.begin() + a.before(j + 1));
        return part;
    }
    // Both forms amount to z_j^T A z_i as long as nothing is dropped. With dropping they part: the
    // stabilized one works with z_j as it was kept, the other puts column j of A in place of A
    // z_j.
    Dense form(int j, int i) const {
        const Dense a_zj = b.stabilized ? product(full, column(z, j)) : column(full, j);
        return product(transposed(a_zj), column(z, i));
    }
    // Routines with factors within Z judge a block by its largest entry, the others by the root of
    // the sum of squares: 4 against 5 for the entries 3 and 4.
    double norm(int k, int i) const {
        double norm = 0;
        for (const auto& row : a.block(z, k, i))
            for (const double value : row)
                norm = b.within() ? std::max(norm, std::abs(value)) : std::hypot(norm, value);
        return norm;
    }
    // The mean runs over the blocks listed at the moment, including the identity on the diagonal.
    double mean_norm(int i) {
        double sum = 0;
        for (const int k : lists[i]) sum += norm(k, i);
        return sum / static_cast<double>(lists[i].size());
    }
    void update(int i, int j, double threshold) {
        Dense pivot = pivots[j];  // only its upper triangle counts
        for (size_t r = 0; r < pivot.size(); ++r)
            for (size_t c = 0; c < r; ++c) pivot[r][c] = pivot[c][r];
        // Takes from z_i its part along z_j, which is z_j P_j^-1 times the form of the two.
        const Dense change = product(column(z, j), product(inverse(pivot), form(j, i)));
        for (int r = 0; r < a.n; ++r)
            for (int c = 0; c < a.bsize(i); ++c) z[r][a.before(i) + c] -= change[r][c];
        Array<int>& list = lists[i];
        // Only blocks listed for z_j are judged. Their indices are at most j, so the diagonal
        // block of column i is never dropped.
        for (const int k : lists[j]) {
            if (!std::ranges::count(list, k)) list.append(k);
            if (norm(k, i) >= threshold) continue;
            a.put(Array<double>(a.n * a.n, 0.0), k, i, z);
            // The last entry moves into the gap: {5, 1, 2, 3} without 1 becomes {5, 3, 2}. If the
            // dropped entry is itself the last, the order stays and nothing is counted.
            exchanges += k != list(list.size());
            *std::ranges::find(list, k) = list(list.size());
            list.resize(list.size() - 1);
        }
    }

    const Builder& b;
    const Cut& a;
    Dense full;
    std::map<int, Dense> pivots;
};

TEST(BlockInverses, DropWholeBlocksByTheirOwnNormAndKeepTheOrderOfTheList) {
    const Matrix m = random_matrix(60, 3, 8, true);
    for (const Builder* b : builders) {
        SCOPED_TRACE(b->name);
        const Cut a(m, b->fixed_size ? Array<int>(30, 2) : repeated({1, 3, 2}, 10));
        int exchanges = 0;
        for (const double drop : {0.03, 0.08, 0.15})
            for (const int relative : {1, 0}) {
                Textbook expected(*b, m, a, drop, relative);
                const Built f = b->build(a, {.drop = drop, .dropping = relative});
                for (int j = 1; j <= a.nb; ++j) EXPECT_EQ(f.z.list(j), expected.lists[j]);
                EXPECT_LT(largest_difference(b->z(a, f), expected.z), 1e-13);
                exchanges += expected.exchanges;
            }
        // Without an exchange the comparison of the lists would not test their order.
        EXPECT_GT(exchanges, 0);
    }
}

TEST(BlockInverses, KeepABlockThatEqualsTheThreshold) {
    // z_12 is 2 / 4 = 0.5, so the threshold 0.5 keeps it and 0.51 leaves just the two diagonal
    // blocks.
    const Cut a(matrix({{4, -2}, {-2, 5}}), {1, 1});
    for (const Builder* b : builders) {
        EXPECT_EQ(b->build(a, {.drop = 0.5}).z.blocks, 3) << b->name;
        EXPECT_EQ(b->build(a, {.drop = 0.51}).z.blocks, 2) << b->name;
    }
    // U is {{2, -1}, {0, 2}}, and its -1 just reaches the threshold 1.
    EXPECT_EQ(rif.build(a, {.drop_u = 1}).u.blocks, 3);
    const Built thin = rif.build(a, {.drop_u = 1.01});  // the coefficient still corrects z_2
    // With z_2 = (0.5, 1) the second pivot is 5 - 1 = 4 and its root 2; without the correction it
    // would be the root of 5.
    EXPECT_EQ(a.expanded(thin.u), (Dense{{2, 0}, {0, 2}}));
}

TEST(BlockInverses, RememberTheirOwnDroppingMode) {
    const Cut a(poisson_2d(6), Array<int>(18, 2));
    // Mode 2 makes a routine go on with the mode it was last given.
    const auto blocks = [&](const Builder* b, int mode) {
        return b->build(a, {.drop = 0.05, .dropping = mode}).z.blocks;
    };
    for (const Builder* b : builders) {
        SCOPED_TRACE(b->name);
        const int absolute = blocks(b, 0);
        EXPECT_EQ(blocks(b, 2), absolute);
        const int relative = blocks(b, 1);
        EXPECT_NE(relative, absolute);
        // Mode 0 in the other routines must not disturb the relative mode that b remembers.
        for (const Builder* other : builders)
            if (other != b) blocks(other, 0);
        EXPECT_EQ(blocks(b, 2), relative);
    }
}

TEST(BlockInverses, CutAColumnWhosePivotBreaksDown) {
    const Cut a(matrix({{1, 2, 0, 0}, {2, 1, 0, 0}, {0, 0, 2, 3}, {0, 0, 3, 9}}), {1, 2, 1});  // P_2 = diag(-3, 2)
    for (const Builder* b : {&vcl, &vcm, &sv3s, &rif}) {
        SCOPED_TRACE(b->name);
        const Built f = b->build(a, {});
        EXPECT_EQ(f.modifications, 1);
        // Column 2 loses its fill and keeps one block, while column 3 has two.
        EXPECT_EQ(f.z.ptr, (Array<int>{1, 2, 3, 5}));
        EXPECT_EQ(a.block(a.expanded(f.z), 2, 2), (Dense{{3, 0}, {0, 3}}));
        // The factor diag(3, 3) stands for P_2 = diag(9, 9), so the coefficient 3 gives -3 / 9.
        EXPECT_DOUBLE_EQ(a.expanded(f.z)[2][3], -1.0 / 3);
        EXPECT_EQ(f.u.blocks, b == &rif ? 5 : -1);
    }
}

TEST(BlockInverses, CapTheEntriesOfAPivotFactorEachAtTheirOwnBound) {
    // Blocks are stored by columns, so val(3) is the entry above the diagonal. Without a cap it
    // would be 1e40 / 1.
    const Cut a(matrix({{1, 1e40}, {1e40, 1e90}}), {2});
    for (const Builder* b : {&vcl, &vcm, &sv3s, &rif})
        EXPECT_EQ(b->build(a, {}).z.val(3), b->stabilized ? 2.0661157024793387e+31 : 4545454545454545.0) << b->name;
}

TEST(BlockInverses, WithPivotsApartReplaceAPivotOrEndTheRun) {
    // The second pivots are 1 - 1 = 0 and 1 - 4 = -3.
    const Cut singular(matrix({{1, 1}, {1, 1}}), {1, 1}), indefinite(matrix({{1, 2}, {2, 1}}), {1, 1});
    for (const Builder* b : {&bs1, &vce})
        for (const Cut* a : {&singular, &indefinite}) {
            const Built f = b->build(*a, {});
            // d holds the factor, so the pivot put in place of either is 1e-3.
            EXPECT_EQ(f.d, (Array<double>{1, std::sqrt(1e-3)}));
            EXPECT_EQ(f.z.blocks, 3);
            EXPECT_EQ(f.modifications, a == &singular ? 101 : 100);  // only a small norm counts
        }
    // In format 0 AINVBS2 ends the run at the pivot -3; in format 1 it stores the pivot as it is.
    EXPECT_NE(fatal_report([&] { bs2.build(indefinite, {}); }).find("8001"), std::string::npos);
    EXPECT_EQ(bs2.build(indefinite, {.format = 1}).d, (Array<double>{1, -3}));
    // The pivot 0.25 is counted but not replaced: d is 1 / 0.25 = 4.
    const Built small = bs2.build(Cut(matrix({{0.25}}), {1}), {});  // below its tolerance of 0.5
    EXPECT_EQ(std::pair(small.modifications, small.d(1)), std::pair(101, 4.0));
}

// The band (1, -4, 6, -4, 1) is positive definite, but with dropping its row products grow beyond all numbers.
TEST(BlockInverses, CountTheColumnsThatAreNotFinite) {
    constexpr int n = 19;
    Matrix band{n, {1}, {}, {}};
    for (int i = 1; i <= n; ++i) {
        // Clipped at the borders, so the first row is 6, -4, 1.
        for (int j = std::max(i - 2, 1); j <= std::min(i + 2, n); ++j)
            band.ja.append(j), band.a.append(i == j ? 6 : std::abs(i - j) == 1 ? -4 : 1);
        band.ia.append(static_cast<int>(band.ja.size()) + 1);
    }
    const Cut a(band, Array<int>(n, 1));
    for (const Builder* b : {&bs1, &vce}) {
        const Built f = b->build(a, {.drop = 0.5, .format = 1});
        const Dense columns = transposed(b->z(a, f));
        const auto finite = [](double value) { return std::isfinite(value); };
        int spoilt = 0;
        for (int j = 1; j <= n; ++j) spoilt += !finite(f.d(j)) || !std::ranges::all_of(columns[j - 1], finite);
        // Makes sure that the overflow takes place, or the counts below would show nothing.
        EXPECT_GT(spoilt, 0);
        EXPECT_EQ(f.modifications, 100 + spoilt) << b->name;
        EXPECT_EQ(b->build(a, {.drop = 0.5}).modifications, 100 + spoilt) << b->name;
    }
    EXPECT_EQ(sv3s.build(a, {.drop = 0.5}).modifications, 0);

    // The infinite pivot counts once. The remainder by 100 takes off the starting value of the
    // routines that add.
    const Cut infinite(matrix({{1, 0}, {0, INFINITY}}), {1, 1});
    for (const Builder* b : builders) EXPECT_EQ(b->build(infinite, {}).modifications % 100, 1) << b->name;
}

TEST(BlockInverses, MeetFillThatIsNotANumberOnlyInTheStabilizedForm) {
    // The fill would be NaN and is not kept, which leaves the two diagonal blocks.
    const Cut a(matrix({{1, NAN}, {NAN, 4}}), {1, 1});
    for (const Builder* b : builders) {
        const Built f = b->build(a, {});
        EXPECT_EQ(f.z.blocks, 2) << b->name;
        EXPECT_EQ(f.modifications % 100, b->stabilized) << b->name;
    }
}

TEST(BlockInverses, CountTheirOperations) {
    Matrix m = random_matrix(8, 8, 1, true);
    // Clears the entries between rows 1 to 3 and rows 7 and 8, so blocks 1 and 2 are not coupled
    // to block 4.
    for (int i = 1; i <= 8; ++i)
        for (int k = m.ia(i); k < m.ia(i + 1); ++k)
            if (std::min(i, m.ja(k)) <= 3 && std::max(i, m.ja(k)) >= 7) m.a(k) = 0;
    const Cut a(m, {1, 2, 3, 2});
    // The operation counts belong to this block pattern, so the test stops here if it differs.
    ASSERT_EQ(a.ind, (Array<int>{1, 2, 3, 1, 2, 3, 1, 2, 3, 4, 3, 4}));
    for (const Builder* b : {&vcl, &vcm, &sv3s, &rif})
        EXPECT_EQ(b->build(a, {}).flops, 1000 + (b->stabilized ? 1919 : 482)) << b->name;
}

TEST(BlockInverses, GrowByTheirRule) {
    Matrix chain{24, {1}, {}, {}};  // tridiagonal: block column i of Z has i blocks
    for (int i = 1; i <= 24; ++i) {
        for (int j = std::max(i - 1, 1); j <= std::min(i + 1, 24); ++j)
            chain.ja.append(j), chain.a.append(i == j ? 2 : -1);
        chain.ia.append(static_cast<int>(chain.ja.size()) + 1);
    }
    const Cut a(chain, Array<int>(12, 2));
    // Requested room, then the final room of Z and U. Z has 12 * 13 / 2 = 78 blocks with 312
    // values, U has 12 + 11 = 23 blocks with 92. From 70 or 77 integers Z grows by 39, from 300 or
    // 316 reals by 156. So 316 reals still grow although 312 values are kept, while 78 and 317
    // suffice.
    const struct {
        int integers, reals;
        std::pair<int, int> z, u;
        int growths;
    } cases[] = {
        {0, 0, {111, 384}, {36, 144}, 9},    {-5, -5, {111, 384}, {36, 144}, 9},
        {70, 300, {109, 456}, {70, 300}, 2}, {77, 316, {116, 472}, {77, 316}, 2},
        {78, 317, {78, 317}, {78, 317}, 0},
    };
    for (const auto& c : cases)
        for (const Builder* b : builders) {
            SCOPED_TRACE(b->name);
            const Built f = b->build(a, {.integers = c.integers, .reals = c.reals});
            EXPECT_EQ(std::pair(f.z.integers, f.z.reals), c.z);
            // The arrays must have the very lengths that are reported.
            EXPECT_EQ(std::pair(f.z.ind.size(), f.z.val.size()), (std::pair<std::int64_t, std::int64_t>(c.z)));
            EXPECT_EQ(f.z.blocks, 78);
            if (b == &vce) continue;
            EXPECT_EQ(std::pair(f.z.values, f.growths), std::pair(312, c.growths));
            if (b != &rif) continue;
            EXPECT_EQ(std::pair(f.u.integers, f.u.reals), c.u);
            EXPECT_EQ(std::pair(f.u.blocks, f.u.values), std::pair(23, 92));
        }
}

TEST(BlockInverses, EndWhenALengthPassesTheIntegers) {
    Cut a(matrix({{1, 0}, {0, 1}}), {1, 1});
    // 2 * 32768 * 32768 is 2^31, one more than the largest 32-bit int.
    a.bsize(2) = 32768;  // the first column already asks for room for two such blocks
    const std::string report = fatal_report([&] {
        Array<int> ptr, ind, pos;
        Array<double> val;
        int integers = 0, reals = 0, count;
        double flops = 0;
        AINVVCM(2, a.ptr, a.ind, a.val, a.bsize, a.pos, ptr, ind, pos, val, 0, 0, 0, 0, integers, reals, count, 0,
                count, count, count, flops, count);
    });
    for (const char* text : {"1603", " Missing space to store the preconditioner", "AINVVCM", "TORVENIX"})
        EXPECT_NE(report.find(text), std::string::npos) << report;
}

TEST(BlockInverses, OnlyAINVVCEMindsAGapAndOnlyInTheRowOfACoefficient) {
    const Cut tight(matrix({{4, -2}, {-2, 5}}), {1, 1});
    // The 99 belongs to no block: in early it follows block (1, 1), in late block (2, 1), and pos
    // steps over it.
    Cut early = tight, late = tight;
    early.pos = {1, 3, 4, 5, 6}, early.val = {4, 99, -2, -2, 5};
    late.pos = {1, 2, 3, 5, 6}, late.val = {4, -2, -2, 99, 5};
    // Row 1 supplies the coefficient for column 2, and a gap there ends the run. The gap in row 2
    // does no harm: the pivots are 4 and 5 - 1 = 4, with roots 2.
    EXPECT_EQ(fatal_report([&] { vce.build(early, {}); }), " PRUSER\n");
    EXPECT_EQ(vce.build(late, {}).d, (Array<double>{2, 2}));
    // The results are read with tight, which has the same block orders.
    for (const Builder* b : {&vcl, &sv3s}) EXPECT_EQ(b->p(tight, b->build(early, {})), (Dense{{4, 0}, {0, 4}}));
}

TEST(BlockInverses, OfNoBlocksAreEmpty) {
    // With no first block to ask, fixed_size passes the order 1.
    const Cut a(Matrix{0, {1}, {}, {}}, {});
    for (const Builder* b : builders) {
        const Built f = b->build(a, {});
        EXPECT_EQ(f.z.ptr, Array<int>{1});
        EXPECT_EQ(f.z.blocks, 0);
    }
}

}  // namespace
}  // namespace torvenix::testing
