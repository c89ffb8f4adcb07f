// The systems that the benchmarks share: differences on square and cubic grids.
#pragma once

#include <suitesparse/amd.h>

#include <cmath>

#include "kx4/platform/array.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

struct Grid {
    int n = 0;
    Array<int> ia{1}, ja;
    Array<double> a;
};

/// About `points` unknowns in 2 or 3 dimensions: Poisson, or with `wind` convection-diffusion.
inline Grid grid(int dimensions, int points, double wind = 0) {
    const int k = static_cast<int>(std::lround(std::pow(points, 1.0 / dimensions)));
    Grid g;
    g.n = dimensions == 2 ? k * k : k * k * k;
    const int steps[] = {1, k, k * k};
    for (int i = 0; i < g.n; ++i) {
        const auto add = [&](int j, double value) {
            g.ja.append(j + 1);
            g.a.append(value);
        };
        for (int d = dimensions - 1; d >= 0; --d)
            if (i / steps[d] % k > 0) add(i - steps[d], -1 - wind / (d + 1));
        add(i, 2 * dimensions);
        for (int d = 0; d < dimensions; ++d)
            if (i / steps[d] % k < k - 1) add(i + steps[d], -1 + wind / (d + 1));
        g.ia.append(static_cast<int>(g.ja.size()) + 1);
    }
    return g;
}

/// The same system in approximate minimum degree order.
inline Grid in_minimum_degree_order(const Grid& g) {
    Array<int> pointer = g.ia, column = g.ja, perm(g.n), inverse(g.n);
    for (int& p : pointer) --p;
    for (int& c : column) --c;
    amd_order(g.n, pointer.data(), column.data(), perm.data(), nullptr, nullptr);
    for (int i = 1; i <= g.n; ++i) inverse(++perm(i)) = i;
    Grid ordered = g;
    csrsperm(g.n, ordered.ia, ordered.ja, ordered.a, perm, inverse);
    return ordered;
}

}  // namespace torvenix
