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
            const bool diagonal = jb(k) == i;  // its rows begin with their diagonal entry
            const int column = bst(jb(k));
            for (int r = 0; r < nb; ++r) {
                const int row = bst(i) + r;
                const double xr = x(row);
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
    explicit Part(reals v) : reals(v) {}
    void store(reals) const {}
};

/// One block row of `size` rows, 0 for any number, from value p on; returns the position behind it.
template <int size, bool unit, bool symmetric, class Size>
std::int64_t add_block_row(int i, cints ib, cints jb, cints bst, Size bsz, creals a, std::int64_t p, creals x,
                           reals y) {
    const int rows = size ? size : bsz(i);
    const reals y_rows = y.from(bst(i));
    const creals x_rows = x.from(bst(i));
    Part<size> sums(y_rows);
    for (int k = ib(i); k < ib(i + 1); ++k) {
        const int j = jb(k), columns = bsz(j);
        if (unit && j == i) {
            for (int r = 1; r <= rows; ++r) sums(r) += x_rows(r);
            p += std::int64_t{rows} * rows;
            continue;
        }
        const bool mirrored = symmetric && j != i;
        for (int c = bst(j); c < bst(j) + columns; ++c, p += rows) {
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

/// The formats whose blocks are stored by columns; bsz(j) is the size of block j. The common sizes have loops of
/// their own, which the compiler lays out straight.
template <bool unit, bool symmetric, class Size>
void column_blocks(int n, int nbr, cints ib, cints jb, cints bst, Size bsz, creals a, creals x, reals y) {
    dfills(n, 0, y, 1);
    std::int64_t p = 1;
    for (int i = 1; i <= nbr; ++i) {
        const int size = bsz(i);
        const auto add = size == 6   ? add_block_row<6, unit, symmetric, Size>
                         : size == 3 ? add_block_row<3, unit, symmetric, Size>
                         : size == 2 ? add_block_row<2, unit, symmetric, Size>
                                     : add_block_row<0, unit, symmetric, Size>;
        p = add(i, ib, jb, bst, bsz, a, p, x, y);
    }
}

}  // namespace

void bcrmv(int n, int nbr, int nb, cints ib, cints jb, creals a, creals x, reals y, cints bst) {
    column_blocks<false, false>(
        n, nbr, ib, jb, bst, [nb](int) { return nb; }, a, x, y);
}
void vcrmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y) {
    column_blocks<false, false>(n, nbr, ib, jb, bst, bsz, a, x, y);
}
void vcumv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y) {
    column_blocks<true, false>(n, nbr, ib, jb, bst, bsz, a, x, y);
}
void vcrsmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y) {
    column_blocks<false, true>(n, nbr, ib, jb, bst, bsz, a, x, y);
}
void vcusmv(int n, int nbr, cints ib, cints jb, cints bst, cints bsz, creals a, creals x, reals y) {
    column_blocks<true, true>(n, nbr, ib, jb, bst, bsz, a, x, y);
}

}  // namespace torvenix
