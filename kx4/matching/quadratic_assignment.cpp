/*
 * Searches heuristically for a placement of n facilities on n locations that keeps the sum of flow
 * times distance low. One search builds placements greedily from random orders; the other improves
 * a placement by exchanges and rotations, then jumps to a new start by solving linear assignments
 * over cuts taken at the placements reached. Both judge moves by the change in cost alone, which
 * takes linear time, and carry the cost along with the placement. The best placement and its cost
 * are written straight to the caller's storage and must change together.
 */
#include "kx4/matching/quadratic_assignment.h"

#include <algorithm>
#include <array>
#include <vector>

#include "kx4/common/random.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/linear_assignment.h"

namespace torvenix {
namespace {

using Cost = std::int64_t;
constexpr double first_seed = 29;

struct Step {
    int facility, location;
};
/// Some facilities go to new locations at once.
template <size_t size>
using Move = std::array<Step, size>;

/// Location 0 stands for a facility that is not placed yet, and costs nothing.
struct Problem {
    int n;
    cints a, b;

    // Matrices lie row by row: with n = 4, (2, 3) is entry 4 + 3 = 7. The product is taken in 64
    // bits because n * n can exceed an int.
    std::int64_t at(int i, int j) const { return (i - 1) * std::int64_t{n} + j; }
    Cost flow(int i, int j) const { return a(at(i, j)); }
    Cost distance(int k, int l) const { return b(at(k, l)); }

    // Every facility must be placed here: location 0 is not skipped as it is in terms_of, and
    // would give an index outside the matrix.
    Cost cost(cints place) const {
        Cost sum = 0;
        for (int i = 1; i <= n; ++i)
            for (int j = 1; j <= n; ++j) sum += flow(i, j) * distance(place(i), place(j));
        return sum;
    }
    /// By how much a move would lower the cost, in linear time; `place` comes back as it was.
    template <size_t size>
    Cost gain(ints place, Move<size> move) const {
        const Cost before = terms_of(place, move);
        const Move<size> back = make(place, move);
        const Cost after = terms_of(place, move);
        make(place, back);
        return before - after;
    }
    /// Returns the move that takes it back.
    template <size_t size>
    static Move<size> make(ints place, Move<size> move) {
        // The swap leaves in each step the location its facility came from, so the same array
        // undoes the move. A facility may occur only once in a move, or undoing it in this order
        // would not restore the placement.
        for (Step& step : move) std::swap(place(step.facility), step.location);
        return move;
    }
    /// The terms of the cost in which a facility of the move takes part.
    template <size_t size>
    Cost terms_of(cints place, const Move<size>& move) const {
        Cost sum = 0;
        // For facilities 1 and 2 in one move, the term of flow(1, 2) is added as outgoing at 1 and
        // as incoming at 2, then subtracted once at 1. The diagonal term of a facility is
        // corrected the same way, since j and other both reach i itself.
        for (const Step& step : move) {
            const int i = step.facility, k = place(i);
            if (k == 0) continue;
            for (int j = 1; j <= n; ++j)
                if (const int l = place(j)) sum += flow(i, j) * distance(k, l) + flow(j, i) * distance(l, k);
            for (const Step& other : move)  // terms among them have come twice
                if (const int l = place(other.facility)) sum -= flow(i, other.facility) * distance(k, l);
        }
        return sum;
    }
};

/// Sorts as `isrtic` does, whose order of equal keys counts; wide keys go by their ranks.
void sort_with_items(View<Cost> keys, ints items) {
    // The ranks must follow the original order of the keys, which the next line destroys. A rank
    // counts the smaller keys, so equal keys stay equal: 7, 3, 7 become 1, 0, 1.
    const Array<Cost> unsorted(keys);
    std::ranges::sort(keys);
    Array<int> ranks;
    for (const Cost key : unsorted)
        ranks.append(static_cast<int>(std::ranges::lower_bound(keys, key) - keys.begin()));
    isrtic(ranks, items, static_cast<int>(ranks.size()));
}

/// The items 1..n except one, by increasing key.
template <class Key>
Array<int> others_by(int n, int except, Key key) {
    Array<int> items;
    Array<Cost> keys;
    for (int j = 1; j <= n; ++j) {
        if (j == except) continue;
        items.append(j);
        keys.append(key(j));
    }
    sort_with_items(keys, items);
    return items;
}

/// Places one facility after the other; of equally good moves the last one is made.
void construct(const Problem& problem, cints order, ints place) {
    const int n = problem.n;
    ifill1(n, 0, place);
    if (n < 1) return;
    place(order(1)) = 1;
    std::vector<int> vacant;
    for (int location = 2; location <= n; ++location) vacant.push_back(location);
    for (int count = 2; count <= n; ++count) {
        const int facility = order(count);
        // With nonnegative data, placing one more facility never lowers the cost, so gains are
        // zero or negative. Starting from 0 would reject the negative ones and could leave
        // `filled` at facility 0.
        Cost best_gain = std::numeric_limits<Cost>::min();
        Step filled{};  // who goes to a vacant location: the new facility, or one that it pushes away
        const auto consider = [&](Step step, Cost gain) {
            if (gain < best_gain) return;
            best_gain = gain;
            filled = step;
        };
        for (const int location : vacant)
            consider({facility, location}, problem.gain(place, Move<1>{{{facility, location}}}));
        for (const int pushed : order.part(1, count - 1))
            for (const int location : vacant)
                consider({pushed, location},
                         problem.gain(place, Move<2>{{{facility, place(pushed)}, {pushed, location}}}));
        // Covers both kinds of move, in this order. If facility 5 pushes 2 from location 3 to 7, 5
        // first takes 3 and then 2 gets 7. If 5 itself fills 7, the first line copies its own 0
        // and the second places it.
        place(facility) = place(filled.facility);
        place(filled.facility) = filled.location;
        std::erase(vacant, filled.location);
    }
}

/// Local searches, led to new starts by linear approximations of the cost, the cuts.
class CutSearch {
public:
    CutSearch(const Problem& problem, float eps, ints best, Cost& best_z)
        : problem_(problem),
          n_(problem.n),
          eps_(eps),
          best_(best),
          best_z_(best_z),
          largest_flow_(column_maxima(problem.a)),
          largest_distance_(column_maxima(problem.b)),
          weighted_cuts_(std::int64_t{n_} * n_, 0.0f) {
        // `best` must hold a complete placement on entry, since its cost is what later candidates
        // have to beat.
        best_z_ = problem_.cost(best_);
    }

    void run_cycle(Array<int> place, int iterations) {
        std::vector<Cut> cuts;
        for (int iteration = 1; iteration <= iterations; ++iteration) {
            improve(place, with_rotations);
            cuts.push_back(linearize(place));
            // `place` moves to the optimum for the newest cut alone; from the second iteration on,
            // the optimum for the weighted sum replaces it. That sum keeps growing over all
            // cycles, while `cuts` begins empty in each.
            follow(cuts.back(), place);
            if (iteration > 1) assign(weighted_cuts_, place);
            keep_if_better(place, problem_.cost(place));
            // Works on a copy: only the best placement profits, and the next iteration still
            // starts from the assignment's own answer.
            if (iteration > 1) improve(Array<int>(place), exchanges_only);
            // With nonnegative data a cut value is a lower bound on the cost, so this placement
            // cannot beat the best one. A return to a placement that was already linearized also
            // ends the cycle, because the cut made there equals its cost.
            if (std::ranges::any_of(cuts, [&](const Cut& cut) { return best_z_ <= value(cut, place); })) return;
        }
    }

private:
    struct Cut {
        Array<Cost> entries;
        Cost constant = 0;
    };
    enum Depth { exchanges_only, with_rotations };

    Array<Cost> column_maxima(cints matrix) const {
        Array<Cost> largest(n_, 0);
        for (int i = 1; i <= n_; ++i)
            for (int j = 1; j <= n_; ++j) largest(j) = std::max<Cost>(largest(j), matrix(problem_.at(i, j)));
        return largest;
    }

    void keep_if_better(cints place, Cost z) {
        // On a tie the earlier placement stays. z must be the exact cost of `place`, as it is
        // stored without a check.
        if (z >= best_z_) return;
        best_z_ = z;
        icopy1(n_, place, best_);
    }

    void improve(ints place, Depth depth) {
        Cost z = problem_.cost(place);
        Array<int> order(n_);
        Array<Cost> score(n_);
        qaprank(n_, problem_.a, problem_.b, place, order, score);
        // Both searches subtract their gains from z, so it is still the cost of `place` afterwards
        // and need not be computed again.
        qapx2(n_, problem_.a, problem_.b, z, place, order);
        if (depth == with_rotations) qapx3(n_, problem_.a, problem_.b, z, place, order);
        keep_if_better(place, z);
    }

    /// What each facility would cost at each location while the others stay; staying itself has a penalty.
    Cut linearize(cints place) const {
        Cut cut{Array<Cost>(weighted_cuts_.size(), 0)};
        for (int k = 1; k <= n_; ++k) {
            for (int l = 1; l <= n_; ++l)
                for (int j = 1; j <= n_; ++j)
                    cut.entries(problem_.at(k, l)) += problem_.flow(k, j) * problem_.distance(l, place(j));
            // Bounds what facility k can add to the other rows' entries through its old location.
            // Subtracting all penalties as the constant and returning one for each facility that
            // stays keeps the cut below the true cost elsewhere and equal to it at `place`, given
            // nonnegative data.
            const Cost penalty = n_ * largest_flow_(k) * largest_distance_(place(k));
            cut.entries(problem_.at(k, place(k))) += penalty;
            cut.constant += penalty;
        }
        return cut;
    }

    Cost value(const Cut& cut, cints place) const {
        Cost sum = -cut.constant;
        for (int k = 1; k <= n_; ++k) sum += cut.entries(problem_.at(k, place(k)));
        return sum;
    }

    float assign(View<const float> costs, ints place) const {
        Array<int> facility_at(n_);
        Array<float> u(n_), v(n_);
        float total;
        // Rows are facilities and columns are locations, so the column of each row is the new
        // placement. The 0 is an argument that lsapr does not read.
        lsapr(n_, 0, costs, total, facility_at, place, u, v, eps_);
        return total;
    }

    /// Moves to the best assignment for a cut, which joins the weighted sum of all cuts.
    void follow(const Cut& cut, ints place) {
        Array<float> costs;
        for (const Cost entry : cut.entries) costs.append(static_cast<float>(entry));
        // The cut's value at its own optimum sets its weight: a total of 130 with constant 100
        // gives gap 30, and an entry of 60 adds 2 to the sum. The floor of 1 prevents division by
        // zero.
        const Cost gap = std::max<Cost>(1, std::abs(static_cast<Cost>(assign(costs, place)) - cut.constant));
        for (std::int64_t k = 1; k <= costs.size(); ++k) weighted_cuts_(k) += costs(k) / static_cast<float>(gap);
    }

    const Problem problem_;
    const int n_;
    const float eps_;
    const ints best_;
    Cost& best_z_;
    // Computed by column_maxima, which reads problem_ and n_, so these members must stay declared
    // after them.
    const Array<Cost> largest_flow_, largest_distance_;
    Array<float> weighted_cuts_;
};

}  // namespace

void qapx2(int n, cints a, cints b, std::int64_t& z, ints place, cints order) {
    const Problem problem{n, a, b};
    // Sweeps until one brings no gain; z + 1 forces the first. Exchanges are made at once, so
    // later pairs see the new placement. Each lowers an integer cost by at least 1, which rules
    // out cycling between placements.
    for (Cost before = z + 1; z < before;) {
        before = z;
        for (int first = 1; first <= n; ++first)
            for (int second = first + 1; second <= n; ++second) {
                const int i = order(first), j = order(second);
                const Move<2> exchange{{{i, place(j)}, {j, place(i)}}};
                const Cost gain = problem.gain(place, exchange);
                if (gain <= 0) continue;
                Problem::make(place, exchange);
                z -= gain;
            }
    }
}

void qapx3(int n, cints a, cints b, std::int64_t& z, ints place, cints order) {
    const Problem problem{n, a, b};
    const auto rotate = [&](int i, int j, int k) {
        // Forward, i takes the place of j, j that of k and k that of i; backward is the inverse.
        // These are the only two ways to move all three among their locations, and forward wins a
        // tie.
        const Move<3> forward{{{i, place(j)}, {j, place(k)}, {k, place(i)}}};
        const Move<3> backward{{{i, place(k)}, {j, place(i)}, {k, place(j)}}};
        const Cost forward_gain = problem.gain(place, forward), backward_gain = problem.gain(place, backward);
        const Cost gain = std::max(forward_gain, backward_gain);
        if (gain <= 0) return;
        Problem::make(place, backward_gain > forward_gain ? backward : forward);
        z -= gain;
    };
    for (Cost before = z + 1; z < before;) {
        before = z;
        for (int first = 1; first <= n; ++first)
            for (int second = first + 1; second <= n; ++second)
                for (int third = second + 1; third <= n; ++third) rotate(order(first), order(second), order(third));
    }
}

void qaprank(int n, cints a, cints b, cints place, ints order, View<std::int64_t> score) {
    const Problem problem{n, a, b};
    Array<int> nearer(n);  // how many locations come before this one
    for (int i = 1; i <= n; ++i) {
        const int home = place(i);
        const Array<int> facilities =
            others_by(n, i, [&](int j) { return problem.flow(i, j) + problem.flow(j, i); });
        const Array<int> locations =
            others_by(n, home, [&](int l) { return problem.distance(home, l) + problem.distance(l, home); });
        // The entry of `home` is not set and may be stale, but is not read: in a permutation no
        // other facility sits there.
        for (int k = 1; k < n; ++k) nearer(locations(k)) = k - 1;
        score(i) = 0;
        // The weakest flow has the largest weight, so a low score marks a facility whose strong
        // partners are far away. For n = 4 the weights are 2, 1, 0: distance ranks 2, 1, 0 give 5,
        // the reverse gives 1.
        for (int k = 1; k < n; ++k) score(i) += Cost{n - 1 - k} * nearer(place(facilities(k)));
    }
    iident(n, order);
    // Badly placed facilities come first. `score` is sorted too, so afterwards it is no longer
    // indexed by facility.
    sort_with_items(score.part(1, n), order);
}

void qapins(int n, cints a, cints b, int, int nstart, ints best, std::int64_t& best_z) {
    const Problem problem{n, a, b};
    double seed = first_seed;
    Array<int> order(n), place(n);
    for (int start = 1; start <= std::max(nstart, 1); ++start) {
        rndperm(n, order, seed);
        construct(problem, order, place);
        const Cost z = problem.cost(place);
        // The first start is taken whatever best_z held before; later, an equally cheap placement
        // replaces the earlier one.
        if (start > 1 && z > best_z) continue;
        best_z = z;
        icopy1(n, place, best);
    }
}

void qapcut(int n, cints a, cints b, int m, int ncycle, int, float eps, ints best, int flag, std::int64_t& best_z) {
    double seed = first_seed;
    // An odd flag keeps the caller's placement as the start. This must precede the construction of
    // `search`, which takes its first cost from `best`.
    if (flag % 2 == 0) rndperm(n, best, seed);
    Array<int> start(best.part(1, n));
    CutSearch search({n, a, b}, eps, best, best_z);
    for (int cycle = 1; cycle <= std::max(ncycle, 1); ++cycle) {
        if (cycle > 1) rndperm(n, start, seed);
        search.run_cycle(start, std::max(m - 1, 1));
    }
}

void rnduni(double& seed, float& u) { u = static_cast<float>(rpmin(seed)); }

void rndperm(int n, ints perm, double& seed) {
    iident(n, perm);  // behind those that are drawn, the others stay in increasing order
    for (int k = 1; k <= n; ++k) {
        const ints left = perm.part(k, n - k + 1);
        float u;
        rnduni(seed, u);
        // Picks one of the items left and rotates it to the front: for n = 4, k = 1 and u = 0.6,
        // two are passed and 1 2 3 4 becomes 3 1 2 4. The limit n - k keeps the index inside the
        // list should u round up to 1.
        const int passed = std::min(static_cast<int>(static_cast<float>(left.size()) * u), n - k);
        std::rotate(left.begin(), left.begin() + passed, left.begin() + passed + 1);
    }
}

}  // namespace torvenix
