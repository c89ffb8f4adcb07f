// Band matrices in compressed rows; the columns of a row ascend.
#pragma once

#include <initializer_list>

#include "kx4/platform/array.h"

namespace torvenix {

/// The entries (i, i + offset) of a matrix.
struct ConstantDiagonal {
    int offset;
    double value = 0;
};
/// A matrix of such diagonals, given from left to right; of two with one offset the first counts. With an empty `a`
/// only the pattern is written.
void write_band(int nrow, int ncol, std::initializer_list<ConstantDiagonal> diagonals, ints ia, ints ja,
                reals a = {});

/// The whole part of sqrt(n).
int outer_distance(int n);

/// Tridiagonal Toeplitz matrix: 3 n - 2 entries.
void gentri(int n, double sub, double diag, double super, ints ia, ints ja, reals a);
/// The same with two more diagonals at m = outer_distance(n), for n >= 4: 5 n - 2 m - 2 entries.
void genpent(int n, double far_sub, double sub, double diag, double super, double far_super, ints ia, ints ja,
             reals a);
/// Rows (1/4, 1, 1/4); the first and the last are 3 n / 4 times a difference over two steps. n >= 3; 3 n - 2
/// entries.
void gent3(int n, ints ia, ints ja, reals a);

}  // namespace torvenix
