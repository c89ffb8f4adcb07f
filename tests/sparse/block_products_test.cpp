/*
 * Checks products of block sparse matrices with a vector against a dense picture of the same
 * matrix. Blocks builds the picture and the block pattern from a list of sizes, and values()
 * copies the stored blocks out of the picture in the layout a routine expects. expect_product then
 * runs the routine and compares its result row by row with the dense sum. Symmetric matrices store
 * just one block of each off-diagonal pair, while the picture shows both.
 */
#include "kx4/sparse/block_products.h"

#include "kx4/sparse/products.h"
#include "tests/support/support.h"

namespace torvenix {
namespace {

using namespace testing;

/// A matrix cut into blocks of the given sizes; some blocks are empty and not stored.
struct Blocks {
    int n = 0, count;
    Array<int> bsz, bst, ib{1}, jb;
    Dense full;

    Blocks(Array<int> sizes, bool symmetric) : count(static_cast<int>(sizes.size())), bsz(sizes) {
        for (const int size : sizes) {
            bst.append(n + 1);
            n += size;
        }
        full.assign(n, std::vector<double>(n));
        // Walks back from the last block to the one that starts at or before i; bst(1) is 1, so
        // the walk stops for any valid row.
        const auto block_of = [&](int i) {
            int b = count;
            while (bst(b) > i) --b;
            return b;
        };
        for (int i = 1; i <= n; ++i)
            for (int j = 1; j <= n; ++j) {
                const int bi = block_of(i), bj = block_of(j);
                // Off-diagonal blocks whose numbers add up to a multiple of 3, such as (1, 2),
                // stay zero. The pattern below must use the same rule, or the picture and the
                // stored blocks would differ.
                if (bi != bj && (bi + bj) % 3 == 0) continue;
                full[i - 1][j - 1] = symmetric ? 1.0 / (i + j) + (i == j) : 1.0 / (i + 2 * j);
            }
        for (int i = 1; i <= count; ++i) {  // symmetric: each pair once, now in the upper, now in the lower half
            // For a symmetric matrix an even sum keeps the upper block and an odd one the lower:
            // the pair 1 and 3 is stored as (1, 3), the pair 2 and 3 as (3, 2).
            for (int j = 1; j <= count; ++j)
                if (i == j || ((i + j) % 3 != 0 && (!symmetric || (i < j) == ((i + j) % 2 == 0)))) jb.append(j);
            ib.append(static_cast<int>(jb.size()) + 1);
        }
    }

    enum Order { by_rows, by_columns };
    // The order applies inside a block; the blocks themselves follow jb in both cases. A packed
    // diagonal block starts each line at its diagonal, so size 3 gives 6 values in place of 9.
    Array<double> values(Order order, bool packed_diagonal = false) const {
        Array<double> a;
        for (int i = 1; i <= count; ++i)
            for (int k = ib(i); k < ib(i + 1); ++k) {
                const int j = jb(k), outer = order == by_rows ? bsz(i) : bsz(j),
                          inner = order == by_rows ? bsz(j) : bsz(i);
                for (int s = 0; s < outer; ++s)
                    for (int t = packed_diagonal && i == j ? s : 0; t < inner; ++t)
                        a.append(order == by_rows ? full[bst(i) + s - 1][bst(j) + t - 1]
                                                  : full[bst(i) + t - 1][bst(j) + s - 1]);
            }
        return a;
    }
    // Changes the picture only, so arrays already taken from values() keep the former diagonal
    // blocks.
    void set_unit_diagonal() {
        for (int b = 1; b <= count; ++b)
            for (int i = bst(b); i < bst(b) + bsz(b); ++i)
                for (int j = bst(b); j < bst(b) + bsz(b); ++j) full[i - 1][j - 1] = i == j;
    }
};

void expect_product(const Blocks& m, const char* format, const std::function<void(creals, reals)>& multiply) {
    // The 55 in y exposes a routine that adds to its output without clearing it first.
    Array<double> x(m.n), y(m.n, 55.0);
    for (int i = 1; i <= m.n; ++i) x(i) = 1 + i % 5;
    multiply(x, y);
    for (int i = 1; i <= m.n; ++i) {
        double sum = 0;
        for (int j = 1; j <= m.n; ++j) sum += m.full[i - 1][j - 1] * x(j);
        ASSERT_NEAR(y(i), sum, 1e-12) << format << ", row " << i;
    }
}

TEST(BlockProduct, OfFixedSizes) {
    for (const int nb : {1, 2, 3, 4, 6}) {
        const Blocks m({nb, nb, nb, nb}, false), s({nb, nb, nb, nb}, true);
        expect_product(m, "brr", [&](creals x, reals y) {
            brrmv(m.n, 4, nb, m.ib, m.jb, m.values(Blocks::by_rows), x, y, m.bst);
        });
        expect_product(m, "bcr", [&](creals x, reals y) {
            bcrmv(m.n, 4, nb, m.ib, m.jb, m.values(Blocks::by_columns), x, y, m.bst);
        });
        // The diagonal blocks are passed as packed upper triangles, the others in full.
        expect_product(s, "symmetric", [&](creals x, reals y) {
            blkmv92(s.n, 4, nb, s.ib, s.jb, s.bst, s.values(Blocks::by_rows, true), x, y);
        });
    }
}

TEST(BlockProduct, OfVariableSizes) {
    const Array<int> sizes{6, 1, 3, 2, 7, 6, 3, 2, 5};
    Blocks m(sizes, false), s(sizes, true);
    // Has to come before set_unit_diagonal, since values() reads the picture. The unit-diagonal
    // routines thus receive diagonal blocks that are not identities and must ignore them.
    const Array<double> a = m.values(Blocks::by_columns), b = s.values(Blocks::by_columns);
    expect_product(m, "vcr", [&](creals x, reals y) { vcrmv(m.n, 9, m.ib, m.jb, m.bst, m.bsz, a, x, y); });
    expect_product(s, "symmetric vcr",
                   [&](creals x, reals y) { vcrsmv(s.n, 9, s.ib, s.jb, s.bst, s.bsz, b, x, y); });
    m.set_unit_diagonal();  // in the picture only: what is stored there must not matter
    s.set_unit_diagonal();
    expect_product(m, "vcu", [&](creals x, reals y) { vcumv(m.n, 9, m.ib, m.jb, m.bst, m.bsz, a, x, y); });
    expect_product(s, "symmetric vcu",
                   [&](creals x, reals y) { vcusmv(s.n, 9, s.ib, s.jb, s.bst, s.bsz, b, x, y); });
}

TEST(BlockProduct, OfNoBlocksIsZero) {
    Array<double> y{1, 2};
    // There is no block to write through, yet the old 1 and 2 in y must become zeros.
    vcrmv(2, 0, Array<int>{1}, {}, {}, {}, {}, Array<double>{1, 1}, y);
    EXPECT_EQ(y, (Array<double>{0, 0}));
}

}  // namespace
}  // namespace torvenix
