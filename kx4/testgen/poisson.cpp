/*
 * Sets up Poisson matrices in compressed rows: a pattern call writes the neighbours alone, then a
 * value call on the same arrays inserts the diagonal and fills in the values. The second call
 * lengthens the rows, so each needs a fresh pattern.
 */
#include "kx4/testgen/poisson.h"

#include <array>
#include <cstdlib>

#include "kx4/testgen/box_grid.h"

namespace torvenix {

namespace {

struct Values {
    std::array<double, 7> diagonal;  ///< by the number of neighbours
    double along_x, across;
    double first_shift;  ///< added to a(1, 1)
};

/// Rows move to the back, each by the number of diagonal entries before it: so the last one goes first.
void insert_values(int n, ints ia, ints ja, reals a, const Values& values) {
    for (int i = n; i >= 1; --i) {
        const int first = ia(i), end = ia(i + 1);
        // Row i ends i places later, for the diagonal entries of rows 1 to i: on a 2 x 2 grid
        // ia(5) goes from 9 to 13. ia(i) still holds the old start when row i - 1 reads it, and no
        // write lands below k, so unread neighbours survive.
        int k = end - 1, to = ia(i + 1) = end + i;
        const auto prepend = [&](int j, double value) {
            ja(--to) = j;
            a(to) = value;
        };
        const auto couple = [&](int j) { prepend(j, std::abs(j - i) == 1 ? values.along_x : values.across); };
        for (; k >= first && ja(k) > i; --k) couple(ja(k));
        prepend(i, values.diagonal[end - first] + (i == 1 ? values.first_shift : 0));
        for (; k >= first; --k) couple(ja(k));
    }
}

}  // namespace

void lap2pat(int nx, int& n, ints ia, ints ja) { lap3pat(nx, nx, 1, n, ia, ja); }

void lap3pat(int nx, int ny, int nz, int& n, ints ia, ints ja) {
    n = write_box_rows<star::neighbours>({nx, ny, nz}, ia, ja, [](GridPoint, int) { return [](Arm, int) {}; });
}

void lap2val(int n, ints ia, ints ja, reals a, int, int, int, double dint, double off, double d2, double d3,
             int kind, double factor) {
    // The shift is settled before the diagonals change, since the unequal additions below would
    // make equal ones differ.
    const double shift = d2 != dint || d3 != dint ? -off : 0, scaled = factor * off;
    if (kind != isotropic) {
        d2 = d2 + off - scaled;
        d3 += 2 * (off - scaled);
        dint += 3 * (off - scaled);
    }
    insert_values(
        n, ia, ja, a,
        {{d2, d2, d2, d3, dint}, kind == scaled_in_x ? scaled : off, kind == scaled_in_y ? scaled : off, shift});
}

void lap3val(int n, ints ia, ints ja, reals a, int, int, int, double d6, double off, double d3, double d4,
             double d5, int, double) {
    insert_values(n, ia, ja, a, {{d3, d3, d3, d3, d4, d5, d6}, off, off, d3 != d6 || d4 != d6 ? -off : 0});
}

}  // namespace torvenix
