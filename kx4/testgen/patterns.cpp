/*
 * Provides the sparsity pattern that belongs to a code, in two calls: patsize finds the length
 * that jap needs, then genpatt fills iap and jap. For the filtered patterns both go through
 * filter, which applies one rule whether it counts or lists, so the two agree for equal arguments.
 * The band patterns depend on n alone.
 */
#include "kx4/testgen/patterns.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/testgen/bands.h"

namespace torvenix {

namespace {

constexpr int auxiliary_channel = 56;

/// The large entries of a matrix, counted; and listed too unless iap is empty.
int filter(int n, double tol, cints ia, cints ja, creals a, bool keep_diagonal, ints iap = {}, ints jap = {}) {
    const bool listed = !iap.empty();
    int next = ia(1);
    if (listed) iap(1) = next;
    for (int i = 1; i <= n; ++i) {
        // Only entries right of the diagonal set the scale: with tol 0.1 and a largest of 10, an
        // entry of 0.5 goes, on whichever side it stands. Where there are none, as in the last row
        // of a square matrix, largest is 0 and every nonzero entry stays.
        double largest = 0;
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) > i) largest = std::max(largest, std::abs(a(k)));
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (std::abs(a(k)) > tol * largest || (keep_diagonal && ja(k) == i)) {
                if (listed) jap(next) = ja(k);
                ++next;
            }
        if (listed) iap(i + 1) = next;
    }
    return next - ia(1);
}

void five_diagonals(int n, int distance, ints iap, ints jap) {
    write_band(n, n, {{-distance}, {-1}, {0}, {1}, {distance}}, iap, jap);
}

}  // namespace

void genpatt(int n, int code, double tol, cints ia, cints ja, creals a, ints iap, ints jap, cints ib, cints jb,
             creals b) {
    switch (code) {
        case pattern_of_a:
        case copied_pattern:
            icopys(n + 1, ia, 1, iap, 1);
            icopys(ia(n + 1) - 1, ja, 1, jap, 1);
            break;
        case grid_band_pattern: five_diagonals(n, outer_distance(n), iap, jap); break;
        case pentadiagonal_pattern: five_diagonals(n, 3, iap, jap); break;
        case tridiagonal_pattern: write_band(n, n, {{-1}, {0}, {1}}, iap, jap); break;
        case filtered_a_pattern: filter(n, tol, ia, ja, a, false, iap, jap); break;
        case filtered_b_pattern: filter(n, tol, ib, jb, b, true, iap, jap); close_channel(auxiliary_channel);
    }
}

void patsize(int n, int code, double tol, cints ia, cints ja, creals a, int& count, cints ib, cints jb, creals b) {
    const std::int64_t rows = n;
    switch (code) {
        case pattern_of_a:
        case counted_pattern: count = ia(n + 1) - 1; break;
        case copied_pattern: count = ia(n + 1) - 1; stop_run(" not yet finished !!!!!");
        case grid_band_pattern:
        // With outer diagonals at distance d there are 5n - 2 - 2d entries, so 5n - 6 is exact for
        // d = 2; for d = 3 and n = 10 it gives 44 instead of 42. At n = 1 it is negative, and the
        // maximum gives 1.
        case pentadiagonal_pattern: count = entry_count("patsize", std::max(5 * rows - 6, rows)); break;
        case tridiagonal_pattern: count = entry_count("patsize", std::max(3 * rows - 2, rows)); break;
        case filtered_a_pattern: count = filter(n, tol, ia, ja, a, false); break;
        case filtered_b_pattern: count = filter(n, tol, ib, jb, b, true); close_channel(auxiliary_channel);
    }
}

}  // namespace torvenix
