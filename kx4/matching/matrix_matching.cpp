#include <algorithm>
#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/matching/cardinality.h"
#include "kx4/matching/couples.h"
#include "kx4/matching/perfect.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/matchings.h"
#include "kx4/platform/process.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/formats.h"

namespace torvenix {
namespace {

constexpr double cost_without_entry = 10000;

void many_pairs(int n, int format, cints ia, cints ja, int& npairs, ints mate) {
    if (format == by_rows) return mcmatch(n, ja, ia, mate, npairs);
    Array<int> full_ia(ia.part(1, n + 1)), full_ja(ja.part(1, ia(n + 1) - 1));
    css2csrp(n, full_ia, full_ja);
    mcmatch(n, full_ja, full_ia, mate, npairs);
}

/// The costs |a_ij|, i > j, of a matrix or of one triangle, which holds them above the diagonal.
struct Costs {
    const int n, format;
    const cints ia, ja;
    const creals a;

    /// Calls visit(i, j, cost) for every entry that is not zero.
    template <class Visit>
    void for_each(Visit visit) const {
        for (int row = 1; row <= n; ++row)
            for (int k = ia(row); k < ia(row + 1); ++k) {
                const int column = ja(k);
                if (a(k) == 0 || (format == one_triangle ? column <= row : column >= row)) continue;
                visit(std::max(row, column), std::min(row, column), std::abs(a(k)));
            }
    }
    double operator()(int i, int j) const {
        if (format == one_triangle ? i > j : i < j) std::swap(i, j);
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) == j && a(k) != 0) return std::abs(a(k));
        return cost_without_entry;
    }
};

double match_densely(const Costs& c, ints mate) {
    Array<double> triangle(std::int64_t{c.n} * (c.n - 1) / 2);
    triangle.fill(cost_without_entry);
    double largest = cost_without_entry;
    c.for_each([&](std::int64_t i, int j, double cost) {
        triangle((i - 1) * (i - 2) / 2 + j) = cost;
        largest = std::max(largest, cost);
    });
    double total;
    dpmatch(c.n, total, mate, triangle, 1e40, 1.1e-16 * c.n * largest);  // costs are known to 16 digits only
    return total;
}

/// The same optimum from the entries alone: a pair saves what its entry is cheaper than none. The others are joined
/// without an entry that costs more, as long as there is a choice.
double match_sparsely(const Costs& c, ints mate) {
    Array<int> ends;
    Array<double> savings;
    c.for_each([&](int i, int j, double cost) {
        if (cost >= cost_without_entry) return;
        ends.append(i - 1);
        ends.append(j - 1);
        savings.append(cost_without_entry - cost);
    });
    maximum_weight_matching(c.n, savings.size(), ends.data(), savings.data(), mate.data());

    Array<int> rest;
    for (int v = 1; v <= c.n; ++v)
        if (++mate(v) == 0) rest.append(v);
    const std::int64_t half = rest.size() / 2;
    for (std::int64_t r = 1; r <= half; ++r) {
        std::int64_t partner = half + r;
        while (partner < rest.size() && c(rest(r), rest(partner)) > cost_without_entry) ++partner;
        std::swap(rest(half + r), rest(partner));
        mate(rest(r)) = rest(half + r);
        mate(rest(half + r)) = rest(r);
    }
    double total = 0;
    for (int v = 1; v <= c.n; ++v)
        if (mate(v) < v) total += c(v, mate(v));
    return total;
}

}  // namespace

void matchg(int mode, int n, int format, cints ia, cints ja, creals a, int& npairs, double& cost, ints mate) try {
    if (format != by_rows && format != one_triangle) fail("matchg", " matrix format error", 1051);
    if (mode == 1) many_pairs(n, format, ia, ja, npairs, mate);
    if (mode != 2) return;
    if (n % 2 != 0) {
        write_line(0, " not yet done");
        end_process();
    }
    constexpr int dense_limit = 500;  // beyond it n^3 steps take too long
    const Costs costs{n, format, ia, ja, a};
    cost = n <= dense_limit ? match_densely(costs, mate) : match_sparsely(costs, mate);
} catch (const std::bad_alloc&) { fail("matchg", " allocation error", 8); }

}  // namespace torvenix
