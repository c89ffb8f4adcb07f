/*
 * Multiplies sparse matrices made of small dense blocks by a vector, y := A x. Every product
 * clears y first and then reads the values strictly in storage order through one running position
 * p, kept in 64 bits, so the loops must visit blocks and entries exactly as they were stored.
 * brrmv and blkmv92 read blocks by rows with loops of their own. The other formats store blocks by
 * columns and share column_blocks, which picks an add_block_row for each block row; two
 * compile-time flags select unit diagonal blocks and symmetric storage.
 */
#include "kx4/sparse/block_products.h"

#include "kx4/common/vectors.h"

namespace torvenix {

void brrmv(int n, int nbr, int nb, cints ib, cints jb, creals a, creals x, reals y, cints bst) {
    dfills(n, 0, y, 1);
    std::int64_t p = 1;
    for (int i = 1; i <= nbr; ++i)
        for (int k = ib(i); k < ib(i + 1); ++k)
            for (int r = 0; r < nb; ++r) {
                double sum = 0;
                for (int c = 0; c < nb; ++c) sum += a(p++) * x(bst(jb(k)) + c);
                y(bst(i) + r) += sum;
            }
}

void blkmv92(int n, int nbr, int nb, cints ib, cints jb, cints bst, creals a, creals x, reals y) {
    dfills(n, 0, y, 1);
    std::int64_t p = 1;
    for (int i = 1; i <= nbr; ++i)
        for (int k = ib(i); k < ib(i + 1); ++k) {
            // A diagonal block holds only its upper triangle: for nb = 3 its rows have 3, 2 and 1
            // values, 6 in all, where another block has 9.
            const bool diagonal = jb(k) == i;  // its rows begin with their diagonal entry
            const int column = bst(jb(k));
            for (int r = 0; r < nb; ++r) {
                const int row = bst(i) + r;
                const double xr = x(row);
                // Starts from y(row), which may already hold mirrored shares of earlier blocks.
                // The inner loop never writes to y(row), since c starts behind r in a diagonal
                // block, so the sum can stay in a local until the row ends.
                double sum = y(row);
                if (diagonal) sum += a(p++) * xr;
                for (int c = diagonal ? r + 1 : 0; c < nb; ++c) {
                    const double v = a(p++);
                    sum += v * x(column + c);
                    y(column + c) += v * xr;
                }
                y(row) = sum;
            }
        }
}

namespace {

/// The part of a vector that belongs to a block row. With a size known beforehand it is a copy in registers.
template <int size>
struct Part {
    // Indexed from 1 through operator(), like the views. Changes reach y only by `store`, so
    // nothing else may write to these rows of y in the meantime.
    double values[size];
    explicit Part(creals v) {
        for (int r = 0; r < size; ++r) values[r] = v(r + 1);
    }
    double& operator()(int r) { return values[r - 1]; }
    void store(reals v) const {
        for (int r = 0; r < size; ++r) v(r + 1) = values[r];
    }
};
template <>
struct Part<0> : reals {
    // With an unknown size the sums are the rows of y themselves, so there is nothing left to
    // store.
    explicit Part(reals v) : reals(v) {}
    void store(reals) const {}
};

/// Blocks of scalar rows or columns: where each starts, and its size.
template <class Size>
struct Partition {
    // `size` is whatever can be called with a block number: an array of sizes, or a lambda that
    // computes them.
    cints start;
    Size size;
};
template <class Size>
Partition(cints, Size) -> Partition<Size>;

/// One block row of `size` rows, 0 for any number, from value p on; returns the position behind it.
template <int size, bool unit, bool symmetric, class Size>
std::int64_t add_block_row(int i, cints ib, cints jb, const Partition<Size>& brow, const Partition<Size>& bcol,
                           creals a, std::int64_t p, creals x, reals y) {
    const int rows = size ? size : brow.size(i);
    const reals y_rows = y.from(brow.start(i));
    // Only the unit and the mirrored parts read x at the block's own rows. A general matrix may
    // cut its rows and columns differently, and then this place in x would mean nothing.
    const creals x_rows = unit || symmetric ? x.from(brow.start(i)) : creals();
    Part<size> sums(y_rows);
    for (int k = ib(i); k < ib(i + 1); ++k) {
        const int j = jb(k), first = bcol.start(j), columns = bcol.size(j);
        // The diagonal block counts as the identity. Its values are in the array all the same, so
        // p has to pass over rows * rows of them.
        if (unit && j == i) {
            for (int r = 1; r <= rows; ++r) sums(r) += x_rows(r);
            p += std::int64_t{rows} * rows;
            continue;
        }
        // A block off the diagonal stands for its transpose as well, while the diagonal block is
        // stored in full and is used once. Mirroring that one would count it twice and, with sums
        // held in a copy, lose what was written to y.
        const bool mirrored = symmetric && j != i;
        for (int c = first; c < first + columns; ++c, p += rows) {
            const creals column = a.from(p);
            const double xc = x(c);
            for (int r = 1; r <= rows; ++r) sums(r) += column(r) * xc;
            if (!mirrored) continue;
            double sum = y(c);
            for (int r = 1; r <= rows; ++r) sum += column(r) * x_rows(r);
            y(c) = sum;
        }
    }
    sums.store(y_rows);
    return p;
}

/// The formats whose blocks are stored by columns. The common sizes have loops of their own, which the compiler
/// lays out straight.
template <bool unit, bool symmetric, class Size>
void column_blocks(int n, int nbr, cints ib, cints jb, const Partition<Size>& brow, const Partition<Size>& bcol,
                   creals a, creals x, reals y) {
    dfills(n, 0, y, 1);
    std::int64_t p = 1;
    for (int i = 1; i <= nbr; ++i) {
        // Only the number of rows picks the loop; the number of columns may vary from block to
        // block. A size of 5, say, takes the general version, which asks for its size at run time.
        const int size = brow.size(i);
        const auto add = size == 6   ? add_block_row<6, unit, symmetric, Size>
                         : size == 3 ? add_block_row<3, unit, symmetric, Size>
                         : size == 2 ? add_block_row<2, unit, symmetric, Size>
                                     : add_block_row<0, unit, symmetric, Size>;
        p = add(i, ib, jb, brow, bcol, a, p, x, y);
    }
}

/// Rows and columns cut in the same way.
template <bool unit, bool symmetric, class Size>
void square_blocks(int n, int nbr, cints ib, cints jb, cints bst, Size bsz, creals a, creals x, reals y) {
    // One partition for both sides is what the unit and symmetric forms rely on: block i must
    // cover the same indices in x and in y.
    const Partition<Size> blocks{bst, bsz};
    column_blocks<unit, symmetric>(n, nbr, ib, jb, blocks, blocks, a, x, y);
}

}  // namespace

void bcrmv(int n, int nbr, int nb, cints ib, cints jb, creals a, creals x, reals y, cints bst) {
    square_blocks<false, false>(
        n, nbr, ib, jb, bst, [nb](int) { return nb; }, a, x, y);
}
void bcrsmv(int n, int nbr, int nb, cints ib, cints jb, creals a, creals x, reals y, cints bst) {
    square_blocks<false, true>(
        n, nbr, ib, jb, bst, [nb](int) { return nb; }, a, x, y);
}
void vcrmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y) {
    square_blocks<false, false>(n, nbr, ib, jb, bst, bsz, a, x, y);
}
void vcumv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y) {
    square_blocks<true, false>(n, nbr, ib, jb, bst, bsz, a, x, y);
}
void vcrsmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y) {
    square_blocks<false, true>(n, nbr, ib, jb, bst, bsz, a, x, y);
}
void vcusmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y) {
    square_blocks<true, true>(n, nbr, ib, jb, bst, bsz, a, x, y);
}

void rectangular_blocks_product(int nbr, cints ib, cints jb, cints rbnd, cints cbnd, creals a, creals x, reals y) {
    // Sizes come from neighbouring bounds, so there is one bound more than blocks: 1, 4, 6
    // describes blocks of 3 and 2, and rbnd's last bound less 1 gives the 5 rows to clear.
    const auto blocks = [](cints bound) {
        return Partition{bound, [bound](int i) { return bound(i + 1) - bound(i); }};
    };
    column_blocks<false, false>(rbnd(nbr + 1) - 1, nbr, ib, jb, blocks(rbnd), blocks(cbnd), a, x, y);
}

}  // namespace torvenix
