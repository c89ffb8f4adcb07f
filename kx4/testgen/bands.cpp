/*
 * Writes matrices with constant diagonals row by row; the generators below pass their offsets and
 * values to write_band, and gent3 then alters the first and last rows.
 */
#include "kx4/testgen/bands.h"

#include <cmath>

namespace torvenix {

void write_band(int nrow, int ncol, std::initializer_list<ConstantDiagonal> diagonals, ints ia, ints ja, reals a) {
    int k = ia(1) = 1;
    for (int i = 1; i <= nrow; ++i) {
        int last = 0;
        for (const auto& [offset, value] : diagonals) {
            // As last starts at 0, one test rejects columns before the first and offsets that
            // repeat.
            const int j = i + offset;
            if (j <= last || j > ncol) continue;
            if (!a.empty()) a(k) = value;
            ja(k++) = last = j;
        }
        ia(i + 1) = k;
    }
}

int outer_distance(int n) { return static_cast<int>(std::sqrt(n)); }

void gentri(int n, double sub, double diag, double super, ints ia, ints ja, reals a) {
    write_band(n, n, {{-1, sub}, {0, diag}, {1, super}}, ia, ja, a);
}

void genpent(int n, double far_sub, double sub, double diag, double super, double far_super, ints ia, ints ja,
             reals a) {
    const int m = outer_distance(n);
    write_band(n, n, {{-m, far_sub}, {-1, sub}, {0, diag}, {1, super}, {m, far_super}}, ia, ja, a);
}

void gent3(int n, ints ia, ints ja, reals a) {
    gentri(n, 0.25, 1, 0.25, ia, ja, a);
    // Row 1 now holds columns 1 and 3, row n columns n - 2 and n; for n = 4 their values are -3
    // and 3.
    ja(2) = 3;
    ja(ia(n)) = n - 2;
    for (const int k : {1, ia(n)}) {
        a(k) = -0.75 * n;
        a(k + 1) = 0.75 * n;
    }
}

}  // namespace torvenix
