#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "kx4/common/errors.h"
#include "kx4/matching/cardinality.h"
#include "kx4/matching/couples.h"
#include "kx4/matching/perfect.h"
#include "kx4/platform/matchings.h"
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
    constexpr double infinity = std::numeric_limits<double>::infinity();
    dpmatch(c.n, total, mate, triangle, infinity, 1.1e-16 * c.n * largest);  // costs are known to 16 digits only
    return total;
}

/// The same optimum from the entries alone. The pairs without an entry are too many to list, so a simpler problem
/// is solved, which can only be cheaper: vertices may stay alone for half the cost of such a pair, and no cost
/// exceeds a cap, so that the small ones keep their digits. Its answer is the optimum when those that are alone can
/// be joined without a dearer entry, and no capped pair is used. Otherwise what stood in the way is put in, and it
/// is solved again.
class SparsePairing {
public:
    SparsePairing(const Costs& costs, ints mate) : n_(costs.n), mate_(mate.part(1, n_)), listed_(n_, false) {
        costs.for_each([&](int i, int j, double cost) {
            entries_.push_back({{i, j}, cost});
            cap_ = std::min(cap_, cost);
        });
        std::ranges::stable_sort(entries_, {}, &Entry::ends);
        raise_cap();
    }

    double run() {
        for (;;) {
            match();
            if (!join_the_rest()) continue;
            double total = 0;
            bool capped = false;
            for (int v = 1; v <= n_; ++v) {
                if (mate_(v) > v) continue;
                const double value = cost(v, mate_(v));
                total += value;
                capped |= value > cap_ && std::isfinite(value);
            }
            if (!capped) return total;
            raise_cap();
        }
    }

private:
    struct Entry {
        std::pair<int, int> ends;  ///< the larger one first
        double cost;
    };
    const Entry* find(int i, int j) const {
        const std::pair ends(std::max(i, j), std::min(i, j));
        const auto place = std::ranges::lower_bound(entries_, ends, {}, &Entry::ends);
        return place != entries_.end() && place->ends == ends ? &*place : nullptr;
    }
    double cost(int i, int j) const {
        const Entry* entry = find(i, j);
        return entry ? entry->cost : cost_without_entry;
    }
    bool is_dear(int i, int j) const { return !(cost(i, j) <= cost_without_entry); }
    void raise_cap() { cap_ = std::min(0x1p48 * cap_, std::numeric_limits<double>::max()); }

    void match();
    bool join_the_rest();

    const int n_;
    const ints mate_;
    std::vector<Entry> entries_;
    Array<bool> listed_;  ///< all pairs of this vertex are in the problem, and it must not stay alone
    double cap_ = cost_without_entry;
};

void SparsePairing::match() {
    const double plain = std::min(cost_without_entry, cap_);
    Array<int> ends;
    Array<double> costs;
    double dearest = plain;
    const auto offer = [&](int i, int j, double cost) {
        ends.append(i - 1);
        ends.append(j - 1);
        costs.append(std::fmin(cost, cap_));
        dearest = std::max(dearest, costs(costs.size()));
    };
    for (const auto& [pair, cost] : entries_)
        if (cost < plain || listed_(pair.first) || listed_(pair.second)) offer(pair.first, pair.second, cost);
    for (int i = 1; i <= n_; ++i)
        for (int j = 1; listed_(i) && j <= n_; ++j)
            if ((j < i || !listed_(j)) && !find(i, j)) offer(i, j, plain);

    Array<double> alone(n_);
    for (int v = 1; v <= n_; ++v) alone(v) = listed_(v) ? dearest : plain / 2;
    cheapest_matching(n_, costs.size(), ends.data(), costs.data(), alone.data(), mate_.data());
    for (int& partner : mate_) ++partner;
}

/// Pairs those that are alone; a dear pair exchanges partners with another. False when one could not: its vertices
/// are listed then.
bool SparsePairing::join_the_rest() {
    Array<int> rest;
    for (int v = 1; v <= n_; ++v)
        if (mate_(v) == 0) rest.append(v);
    const std::int64_t half = rest.size() / 2;
    const auto partner = [&](std::int64_t r) -> int& { return rest(r > half ? r - half : r + half); };
    bool joined = true;
    for (std::int64_t r = 1; r <= half; ++r) {
        if (!is_dear(rest(r), partner(r))) continue;
        const auto exchange = [&](std::int64_t s) {
            if (s == r + half || is_dear(rest(r), partner(s)) || is_dear(rest(s), partner(r))) return false;
            std::swap(partner(r), partner(s));
            return true;
        };
        std::int64_t step = 1;
        while (step < 2 * half && !exchange((r + step - 1) % (2 * half) + 1)) ++step;
        if (step < 2 * half) continue;
        listed_(rest(r)) = listed_(partner(r)) = true;
        joined = false;
    }
    for (std::int64_t r = 1; r <= 2 * half; ++r) mate_(rest(r)) = partner(r);
    return joined;
}

}  // namespace

double cheapest_pairs(int n, int format, cints ia, cints ja, creals a, ints mate, int dense_limit) {
    const Costs costs{n, format, ia, ja, a};
    return n <= dense_limit ? match_densely(costs, mate) : SparsePairing(costs, mate).run();
}

void matchg(int mode, int n, int format, cints ia, cints ja, creals a, int& npairs, double& cost, ints mate) try {
    if (format != by_rows && format != one_triangle) fail("matchg", " matrix format error", 1051);
    if (mode == match_many) many_pairs(n, format, ia, ja, npairs, mate);
    if (mode != match_cheapest) return;
    if (n % 2 != 0) stop_run(" not yet done");
    cost = cheapest_pairs(n, format, ia, ja, a, mate);
} catch (const std::bad_alloc&) { fail_to_allocate("matchg"); }

}  // namespace torvenix
