/*
 * Cuts a matrix into dense blocks, runs a block routine on them and turns its results back into
 * dense matrices that tests can compare. A Cut holds the blocks in the 1-based compressed form
 * that the routines take; a Built carries the requested room into a routine and the results out. A
 * Builder joins such a call with the facts needed to read its results, above all where the pivot
 * blocks are and in which form. Reading them back takes the block orders and the format that were
 * used for the build.
 */
#include "tests/ainv/blocks/builders.h"

namespace torvenix::testing {

Cut::Cut(const Matrix& m, const Array<int>& orders) : n(m.n), nb(static_cast<int>(orders.size())), bsize(orders) {
    // before(k) counts the rows ahead of block k and so is the 0-based index of its first row:
    // orders 2, 6, 6 give 0, 2, 8, 14.
    for (int k = 1; k <= nb; ++k) before.append(before(k) + bsize(k));
    EXPECT_EQ(before(nb + 1), n);
    const Dense full = dense(m);
    ptr = pos = {1};
    for (int r = 1; r <= nb; ++r) {
        for (int c = 1; c <= nb; ++c) {
            // Transposed, so that the values are appended column by column. A block with a NaN
            // differs from zero and is kept.
            const Dense columns = transposed(block(full, r, c));
            if (r != c && columns == Dense(bsize(c), std::vector<double>(bsize(r)))) continue;
            for (const auto& column : columns)
                for (const double value : column) val.append(value);
            ind.append(c);
            // The start of the next block, so pos has one entry more than ind.
            pos.append(static_cast<int>(val.size()) + 1);
        }
        ptr.append(static_cast<int>(ind.size()) + 1);
    }
}

Dense Cut::block(const Dense& full, int r, int c) const {
    Dense part;
    for (int i = before(r); i < before(r + 1); ++i)
        part.emplace_back(full[i].begin() + before(c), full[i].begin() + before(c + 1));
    return part;
}

// Reads just bsize(r) * bsize(c) values, so the view may run on past the block, as it does in
// expanded.
void Cut::put(creals block, int r, int c, Dense& full) const {
    int k = 0;
    for (int j = before(c); j < before(c + 1); ++j)
        for (int i = before(r); i < before(r + 1); ++i) full[i][j] = block(++k);
}

Dense Cut::expanded(const BlockLists& factor) const {
    Dense full(n, std::vector<double>(n));
    for (int c = 1; c <= nb; ++c)
        for (int q = factor.ptr(c); q < factor.ptr(c + 1); ++q)
            put(factor.val.from(factor.pos(q)), factor.ind(q), c, full);
    return full;
}

// d has room for the square of each order: 1, 2, 1 need 1 + 4 + 1 = 6 values.
Built::Built(const Cut& a, const Choice& c)
    : d(std::inner_product(a.bsize.begin(), a.bsize.end(), a.bsize.begin(), 0)) {
    z.integers = u.integers = c.integers;
    z.reals = u.reals = c.reals;
}

namespace {

template <bool inverted>
Built fixed_size(const Cut& a, const Choice& c) {
    Built f(a, c);
    BlockLists& z = f.z;
    const int bs = a.nb ? a.bsize(1) : 1;
    // No count of blocks is -1, so the check below shows that the routine has set it.
    int so_far = -1;
    double tolerance = 0;
    if (inverted)
        AINVBS2(a.n, a.nb, bs, a.ptr, a.ind, a.val, z.ptr, z.ind, z.val, f.d, 0.5, c.drop, z.integers, z.reals,
                c.level, c.unit, c.screen_level, f.modifications, c.format, c.dropping, so_far, f.growths, z.blocks,
                z.values);
    else
        AINVBS1(a.nb, bs, a.ptr, a.ind, a.val, z.ptr, z.ind, z.val, f.d, tolerance, c.drop, z.integers, z.reals,
                c.level, c.unit, c.screen_level, f.modifications, c.format, c.dropping, so_far, f.growths, z.blocks,
                z.values);
    // AINVBS1 hands back its tolerance; AINVBS2 is given 0.5 and leaves this variable at 0.
    EXPECT_EQ(tolerance, inverted ? 0 : 2.2e-16);
    EXPECT_EQ(so_far, z.blocks);
    // The routines return no positions, but with equal blocks they follow: 1, 5, 9 for order 2.
    for (int q = 0; q < z.blocks; ++q) z.pos.append(q * bs * bs + 1);
    return f;
}

// This call returns neither values nor growths, which stay at -1.
Built apart(const Cut& a, const Choice& c) {
    Built f(a, c);
    BlockLists& z = f.z;
    int info = -1;
    double tolerance = 0;
    AINVVCE(a.nb, a.ptr, a.ind, a.val, a.bsize, a.pos, z.ptr, z.ind, z.pos, z.val, f.d, tolerance, c.drop,
            z.integers, z.reals, c.level, c.unit, f.modifications, c.format, c.dropping, z.blocks, info);
    EXPECT_EQ(std::pair(tolerance, info), std::pair(2.2e-16, 0));
    return f;
}

template <auto routine>
Built within(const Cut& a, const Choice& c) {
    Built f(a, c);
    BlockLists& z = f.z;
    int so_far = -1;
    routine(a.nb, a.ptr, a.ind, a.val, a.bsize, a.pos, z.ptr, z.ind, z.pos, z.val, c.level, c.unit, 1e9, c.drop,
            z.integers, z.reals, f.modifications, c.dropping, so_far, z.blocks, z.values, f.flops, f.growths);
    EXPECT_EQ(so_far, z.blocks);
    return f;
}

Built robust(const Cut& a, const Choice& c) {
    Built f(a, c);
    BlockLists &z = f.z, &u = f.u;
    // The threshold for U goes before the one for Z.
    rifsvl(a.nb, a.ptr, a.ind, a.val, a.bsize, a.pos, z.ptr, z.ind, z.pos, z.val, u.ptr, u.ind, u.pos, u.val,
           c.level, c.unit, 1e9, c.drop_u, c.drop, z.integers, z.reals, u.integers, u.reals, f.modifications,
           c.dropping, z.blocks, z.values, u.blocks, u.values, f.flops, f.growths);
    return f;
}

}  // namespace

const Builder bs1{"AINVBS1", fixed_size<false>, Kept::factors_apart, true};
const Builder bs2{"AINVBS2", fixed_size<true>, Kept::inverses_apart, true};
const Builder vce{"AINVVCE", apart, Kept::factors_apart};
const Builder vcl{"AINVVCL", within<AINVVCL>, Kept::factors_within};
const Builder vcm{"AINVVCM", within<AINVVCM>, Kept::factors_within};
const Builder sv3s{"AINVSV3S", within<AINVSV3S>, Kept::factors_within, false, true};
const Builder rif{"rifsvl", robust, Kept::factors_within, false, true};

Dense Builder::z(const Cut& a, const Built& f) const {
    Dense full = a.expanded(f.z);
    // With factors within Z the diagonal places hold pivot factors, so the identity is written
    // over them.
    for (int k = 1; within() && k <= a.nb; ++k)
        for (int i = a.before(k); i < a.before(k + 1); ++i)
            for (int j = a.before(k); j < a.before(k + 1); ++j) full[i][j] = i == j;
    return full;
}

Dense Builder::p(const Cut& a, const Built& f, int format) const {
    Dense kept = identity(a.n);
    // Within Z the pivot block is the first in its column's list. Otherwise the blocks follow one
    // another in d, and start moves on by the squared order.
    for (int k = 1, start = 1; k <= a.nb; start += a.bsize(k) * a.bsize(k), ++k)
        a.put(within() ? f.z.val.from(f.z.pos(f.z.ptr(k))) : f.d.from(start), k, k, kept);
    // Format 1 leaves the pivot blocks themselves in d. Otherwise they are kept as inverses, or as
    // upper factors U with P = U^T U, where anything below the diagonal is ignored.
    if (format == 1 && !within()) return kept;
    if (pivots == Kept::inverses_apart) return inverse(kept);
    return product(transposed(upper_part(kept)), upper_part(kept));
}

Dense Builder::m(const Cut& a, const Built& f, int format) const {
    return product(product(z(a, f), inverse(p(a, f, format))), transposed(z(a, f)));
}

// Gauss-Jordan in place, without exchanging rows: {{2, 1}, {1, 1}} becomes {{0.5, 0.5}, {-0.5,
// 0.5}} and then {{1, -1}, {-1, 2}}. A pivot of zero would be divided by.
Dense inverse(Dense m) {
    const size_t n = m.size();
    for (size_t k = 0; k < n; ++k) {
        const double pivot = std::exchange(m[k][k], 1);
        for (double& value : m[k]) value /= pivot;
        for (size_t i = 0; i < n; ++i) {
            if (i == k) continue;
            const double multiple = std::exchange(m[i][k], 0);
            for (size_t j = 0; j < n; ++j) m[i][j] -= multiple * m[k][j];
        }
    }
    return m;
}

Dense upper_part(Dense m) {
    for (size_t i = 0; i < m.size(); ++i) std::fill_n(m[i].begin(), i, 0.0);
    return m;
}

}  // namespace torvenix::testing
