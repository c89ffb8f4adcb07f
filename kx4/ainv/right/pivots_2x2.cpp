/*
 * Builds Z and the inverse pivot blocks one pivot at a time. In each step sr3piv chooses one or
 * two rows and records them in piv, sr3swp brings their columns to positions k and k + 1, and
 * IndefiniteSteps finishes these columns, appends the pivot to d and updates the later columns.
 * Rows of A keep their numbers while columns of Z move, so perm (position to row) and iperm (row
 * to position) must stay inverse to each other. All stages share the scratch in build.step, so
 * what a later stage needs is copied out first.
 */
#include "kx4/ainv/right/pivots_2x2.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "kx4/ainv/right/steps.h"
#include "kx4/common/errors.h"
#include "kx4/common/random.h"
#include "kx4/common/vectors.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

constexpr double alpha = 0.6404;  // (1 + sqrt 17) / 8 bounds the growth of the entries best
constexpr int shuffle_seed = 17;

/// The rows of a pivot; a 1 x 1 pivot has no second one.
struct Pivot {
    int first, second = 0;
};

/// The row of position k; the product with position `next` stands apart.
sr3row examine(const sr3view& v, int k, int next = 0) {
    // The matrix is addressed by row, the products by column position, hence perm(k) here and
    // plain k in the tests below. Zero products never pass the strict comparison, so position
    // stays 0 when nothing couples to this row.
    row_products(v.ia, v.ja, v.a, v.z, v.perm(k), v.step);
    sr3row row;
    for (int t = 1; t <= v.step.nj; ++t) {
        const int j = v.step.jlist(t);
        const double size = std::abs(v.step.mult(t));
        if (j == k) {
            row.diagonal = size;
        } else if (j == next) {
            row.next = size;
        } else if (size > row.largest) {
            row.largest = size;
            row.position = j;
        }
    }
    return row;
}

/// The largest diagonal, or the shortest column whose diagonal is near it; none when all are negligible.
std::optional<Pivot> by_diagonal(const sr3view& v, int k, bool sparsest, double threshold) {
    // The last column is taken without a look at its size, so the fallback for negligible
    // diagonals does not apply to it.
    if (k == v.n) return Pivot{v.perm(k)};
    const reals size = v.step.u;
    int best = k;
    double largest = 0;
    for (int j = k; j <= v.n; ++j) {
        size(j) = std::abs(row_product(v.ia, v.ja, v.a, v.z, v.perm(j), j, v.step));
        if (size(j) > largest) {
            largest = size(j);
            best = j;
        }
    }
    if (largest < least_single_pivot) return std::nullopt;
    // With a largest diagonal of 4 and a threshold of 0.1, every column of at least 0.4 competes
    // and the shortest wins; among equal lengths the first position stays. The lower bound keeps
    // negligible pivots out even for a tiny threshold.
    if (sparsest)
        for (int j = k, shortest = v.n + 1; j <= v.n; ++j)
            if (size(j) >= std::max(largest * threshold, least_single_pivot) && v.z.columns.len(j) < shortest) {
                shortest = v.z.columns.len(j);
                best = j;
            }
    return Pivot{v.perm(best)};
}

Pivot by_bunch_kaufman(const sr3view& v, int k) {
    sr3row own, partner;
    sr3bk(v, k, own, partner);
    const double lambda = own.largest, sigma = partner.largest;
    const int q = own.position;
    // For a diagonal of 1, lambda 2 and sigma 3, the product 3 reaches 0.6404 * 4 = 2.56, and row
    // k is a single pivot. With a diagonal of 0.5 the product is 1.5, and the partner decides:
    // alone if its diagonal is at least 0.6404 * 3 = 1.92, otherwise as a pair with k.
    if (q == 0 || own.diagonal >= lambda || own.diagonal * sigma >= alpha * (lambda * lambda)) return {v.perm(k)};
    if (partner.diagonal >= alpha * sigma) return {v.perm(q)};
    return {v.perm(k), v.perm(q)};
}

Pivot at_random(const sr3view& v, int k) {
    // Matrices of three orders begin with fixed pivots.
    static constexpr struct {
        // Order is compared with n and step with the position k, while the pivots are rows. A pair
        // uses two positions, which is why the entry after the pair at step 1 of order 43333 is
        // for step 3.
        int order, step;
        Pivot pivot;
    } openings[] = {{43333, 1, {3, 4}}, {43333, 3, {1, 2}}, {4333, 1, {2}},  {4333, 2, {3}}, {4333, 3, {4}},
                    {4333, 4, {1}},     {33333, 1, {3}},    {33333, 2, {2}}, {33333, 3, {1}}};
    for (const auto& opening : openings)
        if (opening.order == v.n && opening.step == k) return opening.pivot;

    const auto draw = [&] { return v.perm(k - 1 + irandn(v.n - k + 1)); };
    const int first = draw(), second = draw();
    // Two equal draws give a single pivot. At k = n only one position is left to draw, so no pair
    // can reach past the end.
    return {first, second == first ? 0 : second};
}

Pivot with_neighbour(const sr3view& v, int k) {
    const sr3row row = sr3pair(v, k);
    // With products 1 for the diagonal, 3 for the neighbour and 2 for the largest other, 2 is
    // below 0.6404 * 9 = 5.76 and the two form a pair. At k = n there is no neighbour, next stays
    // 0, the test fails and perm(n + 1) is not read.
    return {v.perm(k), row.largest * row.diagonal < alpha * (row.next * row.next) ? v.perm(k + 1) : 0};
}

Pivot choose(const sr3view& v, int k, int& strategy, double threshold) {
    if (strategy == random_pivots) return at_random(v, k);
    if (strategy == consecutive_pairs) return with_neighbour(v, k);
    if (strategy == largest_diagonal || strategy == sparsest_large_diagonal)
        if (const auto pivot = by_diagonal(v, k, strategy == sparsest_large_diagonal, threshold)) return *pivot;
    // This changes the caller's variable, so after one failure of the diagonal search the later
    // steps come straight here.
    strategy = bunch_kaufman;
    return by_bunch_kaufman(v, k);
}

/// The steps of ainvsr3, once their pivots are in place.
struct IndefiniteSteps {
    RightLooking& build;
    cints ia, ja;
    creals a;
    double tolerance;
    reals d;
    int stored = 0;  ///< entries of d

    void single(int k, bool discards_pivot) {
        if (!sr3dot1(ia, ja, a, build.z, k, build.step, build.drop)) fail_singular("ainvsr3");
        sr3fin1(build.z.columns, k, build.step, tolerance, build.fill.modifications);
        d(++stored) = discards_pivot ? 1 : build.step.pivot;
        // The pivot column already stands at position k, so it is both the step and the column to
        // eliminate with. The last step has no later columns to update.
        if (k < build.n) build.eliminate(k, k);
    }

    void pair(int k) {
        sr3dot2(ia, ja, a, build.z, k, build.step, build.drop);
        sr3fin2(build.z.columns, k, build.step, tolerance, build.fill.modifications);
        // A pair takes four consecutive entries of d and a single pivot one, so a reader of d
        // needs the signs in piv to find its place.
        for (const double entry : build.step.block) d(++stored) = entry;
        if (k + 1 == build.n) return;
        build.show_progress(k, " fill = ", build.z.entries);
        dsupd6(build.z, build.update(k, k), k + 1);
        // Both columns are finished now, so their lengths leave the unfinished fill together,
        // under step k.
        build.count_fill(k, build.z.columns.len(k) + build.z.columns.len(k + 1));
    }
};

}  // namespace

void sr3bk(const sr3view& view, int k, sr3row& own, sr3row& partner) {
    own = examine(view, k);
    // The second call reuses the scratch of the first, which is why each result is a copy. Without
    // a coupled position the partner has only the diagonal, and its largest product is 0.
    partner = own.position != 0 ? examine(view, own.position) : sr3row{.diagonal = own.diagonal};
}

sr3row sr3pair(const sr3view& view, int k) { return examine(view, k, k + 1); }

void sr3piv(const sr3view& view, int k, int& strategy, double threshold, ints piv) {
    const auto [first, second] = choose(view, k, strategy, threshold);
    // Row 7 alone gives piv(k) = 7; rows 7 and 3 give -7 and then 3. Rows count from 1, which
    // leaves 0 free to mean no second row.
    piv(k) = second != 0 ? -first : first;
    if (second != 0) piv(k + 1) = second;
}

void sr3swp(dsfactor& z, ints perm, ints iperm, int k, int row, aistep& step) {
    const int from = iperm(row);
    if (from == k) return;
    // This must come before the exchange in perm, since it still needs the row that stands at k.
    // For perm 1, 2, 3 with k = 1 and row 3, iperm and perm both become 3, 2, 1.
    std::swap(iperm(perm(k)), iperm(row));
    std::swap(perm(k), perm(from));
    dspool &columns = z.columns, &rows = z.rows;
    // Only starts and lengths change places; the entries stay where they are in the pool. The row
    // lists name columns by position and therefore have to be renamed below.
    std::swap(columns.start(k), columns.start(from));
    std::swap(columns.len(k), columns.len(from));

    const auto for_rows_of_both = [&](const auto& visit) {
        for (const int j : {k, from})
            for (const int i : columns.ind.part(columns.start(j), columns.len(j))) visit(i);
    };
    for_rows_of_both([&](int i) {
        if (std::exchange(step.marker(i), 1) != 0) return;  // a second exchange would undo the first
        for (int& j : rows.ind.part(rows.start(i), rows.len(i)))
            if (j == k || j == from) j = j == k ? from : k;
    });
    // The exchange above takes 0 as unvisited, so the markers must be cleared before the next
    // call.
    for_rows_of_both([&](int i) { step.marker(i) = 0; });
}

void ainvsr3(int level, int unit, int pivot_level, int pivot_unit, int n, cints ia, cints ja, creals a,
             Array<int>& zptr, Array<int>& zind, Array<double>& zval, Array<int>& perm, Array<double>& d,
             Array<int>& piv, int& column_pool, int& row_pool, double& tolerance, double& drop, double threshold,
             int& diagonal_flag, int dropping, int& strategy, ainvfill& fill, int& singles, int& pairs,
             int& info) try {
    n = std::max(n, 0);
    tolerance = 0;
    drop += least_drop_tolerance;
    Array<int> iperm(n);
    perm = Array<int>(n);
    piv = Array<int>(n);
    // Two entries per position suffice: a single uses one, a pair four for its two positions. For
    // n = 5, two pairs and a single fill 9 of 10. The product is formed in 64 bits so that a large
    // n does not overflow.
    d = Array<double>(2 * std::int64_t{n}, 0.0);
    if (strategy == random_pivots) PRMRAN1(n, perm, shuffle_seed);
    else iseqs(n, 0, perm);
    invprm(n, perm, iperm);

    RightLooking build(n, level, unit, drop, dropping);
    raise_pools(n, ia, column_pool, row_pool);
    build.start(ia, ja, column_pool, row_pool, perm);
    if (level >= 2) write_line(screen, " compute symmetric right-looking ainv preconditioner");

    IndefiniteSteps steps{build, ia, ja, a, tolerance, d};
    singles = pairs = 0;
    // The next free position follows from the counters: after one single and one pair it is 4.
    for (int k = 1; k <= n; k = 1 + singles + 2 * pairs) {
        sr3piv({n, ia, ja, a, build.z, perm, build.step}, k, strategy, threshold, piv);
        sr3swp(build.z, perm, iperm, k, std::abs(piv(k)), build.step);
        if (piv(k) > 0) {
            if (pivot_level >= 3) write_line(pivot_unit, " pivot 1x1:", piv(k));
            steps.single(k, diagonal_flag == pivots_in_columns);
            ++singles;
        } else {
            if (pivot_level >= 3) write_line(pivot_unit, " pivot 2x2:", -piv(k), piv(k + 1));
            // The first exchange may have moved the second column, so it is looked up again by
            // row. For rows 3 and 1 at k = 1, the column of row 1 goes to position 3 first and is
            // then fetched to position 2.
            sr3swp(build.z, perm, iperm, k + 1, piv(k + 1), build.step);
            steps.pair(k);
            ++pairs;
        }
    }

    // Set only after the loop, because the single steps read the incoming value. A caller that
    // runs again with the same variable, without setting it anew, gets ones instead of the 1 x 1
    // pivots.
    diagonal_flag = pivots_in_columns;
    copy_columns(n, build.z.columns, diagonal_flag, d, zptr, zind, zval);
    fill = build.counts(column_pool, row_pool);
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("ainvsr3"); }

}  // namespace torvenix
