/*
 * Chooses the next pivot among the active rows, those at positions k to n of `perm`. icbkpiv sends
 * each step to the rule of the current strategy; Scan and Neighbour supply the magnitudes that the
 * stability tests compare. Strategies with two passes record their rows in PivotSearch, return an
 * empty pivot to have the elimination begin again, then replay the record and go on with a general
 * rule. Some rules also change the strategy or the drop tolerance there, which affects the steps
 * that follow.
 */
#include "kx4/incomplete/ldlt_pivots.h"

#include <algorithm>

#include "kx4/common/random.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

constexpr double usual_alpha = 0.6404, tiny_alpha = 6.403999818882511e-10;
constexpr double chase_tolerance = 1e-6;

PivotPair single(int row) { return {row, 0}; }
// The minus sign tells a pair from a single row; a `first` of 0 is left for "no pivot".
PivotPair pair(int first, int second) { return {-first, second}; }

/// The magnitudes in a column: of its diagonal, and of its largest other entry that is active.
struct Scan {
    int column;
    double diagonal = 0, largest = 0;
    int row = 0;  // of the largest; 0 when there is none

    Scan(const ActiveMatrix& active, int column, int left_out = 0) : column(column) {
        const ColumnView list(active.columns, column);
        for (int e = 1; e <= list.size(); ++e) {
            const int i = list.row(e);
            const double size = std::abs(list.value(e));
            if (i == column) {
                diagonal = size;
            } else if (active.iperm(i) >= active.k && i != left_out && (row == 0 || size > largest)) {
                // Of equal entries the first in the list stays. An entry of size 0 still sets
                // `row`, so 0 means that there is no other active entry.
                largest = size;
                row = i;
            }
        }
    }
    // With alpha 0.6404 and a largest entry of 3 the diagonal has to reach 1.9212. A column
    // without other active entries passes even with a zero diagonal.
    bool can_pivot(double alpha) const { return row == 0 || diagonal >= alpha * largest; }
};

/// The row `distance` positions behind the candidate, and the magnitude of their entry; 0 beyond the last.
struct Neighbour {
    int row = 0;
    double size = 0;

    Neighbour(const ActiveMatrix& active, int distance) {
        // The size 0 makes outweighs() false, so row 0 does not get into a pair.
        if (active.k + distance > active.n) return;
        row = active.perm(active.k + distance);
        size = std::abs(ColumnView(active.columns, active.perm(active.k)).entry(row));
    }
    // With an entry of 2, a largest of 2 and a diagonal of 1, 2 < 2.5616 holds and the neighbour
    // outweighs the candidate.
    bool outweighs(const Scan& own) const { return own.largest * own.diagonal < usual_alpha * size * size; }
};

PivotPair bunch_kaufman_tests(const ActiveMatrix& active, const Scan& own, double alpha) {
    // Spares the second scan if the diagonal is at least as large as the rest. Past this line
    // own.row is a real row.
    if (own.can_pivot(1)) return single(own.column);
    const Scan partner(active, own.row);
    // With a diagonal of 1, a largest entry of 4 and 10 as the partner's largest, 10 misses
    // 10.2464. A partner diagonal of 7 then reaches 6.404, and the partner goes alone.
    if (own.diagonal * partner.largest >= alpha * own.largest * own.largest) return single(own.column);
    return partner.can_pivot(alpha) ? single(partner.column) : pair(own.column, partner.column);
}

/// A stable pivot of a partner, alone or with the candidate; `coupling` is the magnitude of their entry.
PivotPair stable_with(const Scan& own, const Scan& partner, double coupling, double alpha) {
    if (partner.can_pivot(alpha)) return single(partner.column);
    const double lambda = own.largest, sigma = partner.largest;
    const double determinant = std::abs(partner.diagonal * own.diagonal - coupling * coupling);
    const double growth =
        std::max(coupling * sigma + lambda * partner.diagonal, coupling * lambda + sigma * own.diagonal);
    // With both diagonals 1, lambda and coupling 4, sigma 5 and alpha 0.5, the determinant 15
    // gives 30 against a growth of 24: a pair. An empty result sends the caller on to another
    // choice.
    return determinant / alpha >= growth ? pair(own.column, partner.column) : PivotPair{};
}

/// The active row with the largest positive merit(its diagonal entry, its list).
template <class Merit>
int best_diagonal(const ActiveMatrix& active, Merit merit) {
    int chosen = 0;
    double best = 0;
    for (const int c : active.perm.part(active.k, active.n - active.k + 1)) {
        const ColumnView list(active.columns, c);
        // Strictly larger, so the first of equal merits wins, and without a positive merit the
        // result is 0.
        if (const double value = merit(list.entry(c), list); value > best) {
            best = value;
            chosen = c;
        }
    }
    return chosen;
}

double largest_in(const ColumnView& list) {
    double largest = 0;
    for (const double value : list.value) largest = std::max(largest, std::abs(value));
    return largest;
}

/// The magnitude of the product of row c of A with the active entries of column c.
double rating(const SymmetricInput& matrix, const ActiveMatrix& active, int c, reals scattered) {
    for (int k = matrix.ia(c); k < matrix.ia(c + 1); ++k) scattered(matrix.ja(k)) = matrix.a(k);
    const ColumnView list(active.columns, c);
    double sum = 0;
    for (int e = 1; e <= list.size(); ++e)
        if (active.iperm(list.row(e)) >= active.k) sum += scattered(list.row(e)) * list.value(e);
    // All candidates share this array and rely on finding it zero; clearing the columns of this
    // row is enough.
    for (int k = matrix.ia(c); k < matrix.ia(c + 1); ++k) scattered(matrix.ja(k)) = 0;
    return std::abs(sum);
}

PivotPair by_rating(const SymmetricInput& matrix, const ActiveMatrix& active, PivotSearch& search) {
    if (search.scattered_row.empty()) search.scattered_row = Array<double>(active.n, 0.0);
    const cints candidates = active.perm.part(active.k, active.n - active.k + 1);
    Array<double> ratings(candidates.size());
    int chosen = active.perm(active.n);
    double best = 0;
    for (int t = 1; t <= candidates.size(); ++t) {
        ratings(t) = rating(matrix, active, candidates(t), search.scattered_row);
        if (ratings(t) > best) {
            best = ratings(t);
            chosen = candidates(t);
        }
    }
    // Changes the strategy itself, so the later steps use bkpiv too. The last row has no partner
    // left and is taken as it is.
    if (best < default_pivot_tolerance && active.k < active.n) {
        search.strategy = ldlt_bunch_kaufman;
        return bkpiv(active);
    }
    if (search.strategy == ldlt_best_rated) return single(chosen);

    // With a parameter of 0.5 and a best rating of 8, the shortest column rated 4 or more wins. A
    // parameter above 1 may leave none, hence the fallback.
    int sparsest = 0;
    for (int t = 1; t <= candidates.size(); ++t)
        if (ratings(t) >= search.parameter * best &&
            (sparsest == 0 || active.columns.len(candidates(t)) < active.columns.len(sparsest)))
            sparsest = candidates(t);
    return single(sparsest != 0 ? sparsest : chosen);
}

PivotPair at_random(const ActiveMatrix& active) {
    const auto draw = [&] { return active.perm(active.k - 1 + irandn(active.n - active.k + 1)); };
    const int first = draw(), second = draw();
    return first == second ? single(first) : pair(first, second);
}

PivotPair first_stable(const ActiveMatrix& active, double alpha) {
    if (const PivotPair pivot = bkpivs(active, alpha); pivot.first != 0) return pivot;
    write_line(screen, " huhu", active.k, active.n);
    return bkpivr(active);
}

/// Positive dominant diagonals while there are any; after at least one of those, negative ones within the window.
int dominant_by_sign(const ActiveMatrix& active, PivotSearch& search) {
    // The first negative pivot closes the positive phase. Without a positive pivot before it, or
    // with the window full, the result 0 ends the first pass.
    if (search.negative == 0)
        if (const int row = dgpivpd(active, search.parameter)) {
            ++search.positive;
            return row;
        }
    if (search.positive == 0 || search.negative >= search.window) return 0;
    const int row = dgpivnd(active, search.parameter);
    if (row != 0) ++search.negative;
    return row;
}

int first_pass_row(const ActiveMatrix& active, PivotSearch& search) {
    switch (search.strategy) {
        case ldlt_dominant_first: return dgpivpd(active, search.parameter);
        case ldlt_dominant_signs_first: return dominant_by_sign(active, search);
        case ldlt_positive_first: return dgpivp(active, search.parameter);
        default: return active.perm(active.k);
    }
}

PivotPair first_pass(const ActiveMatrix& active, PivotSearch& search) {
    const int k = active.k, row = first_pass_row(active, search);
    if (k == 1) search.row_of_step = search.step_of_row = Array<int>(active.n, 0);
    if (row != 0) {
        search.row_of_step(k) = row;
        search.step_of_row(row) = k;
    }
    int& length = search.first_pass_length;
    // No row at step 5 makes the length 4. A row found at the last step makes it n, and the whole
    // run is repeated, except that ldlt_positive_first finishes in one pass. ldlt_first_row_first
    // stops at step 1 and keeps at most that row.
    if (search.strategy == ldlt_first_row_first) length = std::clamp(length, 0, 1);
    else if (row == 0) length = k - 1;
    else if (k == active.n && search.strategy != ldlt_positive_first) length = k;
    else return single(row);
    search.second_pass = true;
    return {};
}

PivotPair second_pass(const ActiveMatrix& active, PivotSearch& search) {
    // The recorded rows are replayed under the first drop tolerance; the second one holds from the
    // step after them.
    if (active.k <= search.first_pass_length) return single(search.row_of_step(active.k));
    search.drop_tolerance = search.second_drop_tolerance;
    if (search.strategy != ldlt_positive_first) return bkpivt(active);
    search.strategy = ldlt_bunch_kaufman;
    return bkpiv(active);
}

}  // namespace

bool is_ldlt_strategy(int code) {
    return (code >= ldlt_best_rated && code <= ldlt_dominant_first) ||
           (code >= ldlt_positive_first && code <= ldlt_two_neighbours) || code == ldlt_first_row_first ||
           code == ldlt_dominant_signs_first;
}

PivotPair icbkpiv(const SymmetricInput& matrix, const ActiveMatrix& active, PivotSearch& search) {
    // A code without a case of its own is treated as a strategy with two passes, so
    // is_ldlt_strategy has to be asked beforehand.
    switch (search.strategy) {
        case ldlt_best_rated:
        case ldlt_sparsest_well_rated: return by_rating(matrix, active, search);
        case ldlt_bunch_kaufman: return bkpiv(active);
        case ldlt_diagonal_unless_tiny: return bkpivt(active);
        case ldlt_random: return at_random(active);
        case ldlt_rook: return bkpivr(active);
        case ldlt_first_stable: return first_stable(active, search.parameter);
        case ldlt_next_neighbour: return bkpivn1(active);
        case ldlt_two_neighbours: return bkpivn(active);
        default: return search.second_pass ? second_pass(active, search) : first_pass(active, search);
    }
}

void prmswp(int k, ints perm, ints iperm, int r) {
    // With perm = 1, 2, 3, 4, k = 1 and r = 3, perm becomes 3, 2, 1, 4, then iperm(3) = 1 and
    // iperm(1) = 3. perm is changed first, since that needs the old iperm(r).
    const int displaced = perm(k);
    std::swap(perm(k), perm(iperm(r)));
    std::swap(iperm(r), iperm(displaced));
}

PivotPair bkpiv(const ActiveMatrix& active) {
    return bunch_kaufman_tests(active, Scan(active, active.perm(active.k)), usual_alpha);
}

PivotPair bkpivt(const ActiveMatrix& active) {
    const Scan own(active, active.perm(active.k));
    // The limit is absolute: a diagonal of 1e-9 is taken even beside an entry of 100.
    return own.diagonal > tiny_alpha ? single(own.column) : bunch_kaufman_tests(active, own, tiny_alpha);
}

PivotPair bkpivr(const ActiveMatrix& active) {
    Scan own(active, active.perm(active.k));
    // Moves along the largest entries. If these are 3, 5 and 5 and no diagonal suffices, the
    // second and third columns form the pair, without the candidate.
    while (!own.can_pivot(usual_alpha)) {
        const Scan partner(active, own.row);
        // Only a larger entry leads on, so the chase ends even where dropping has spoilt the symmetry.
        if (!partner.can_pivot(usual_alpha) && !(partner.largest > own.largest + chase_tolerance))
            return pair(own.column, partner.column);
        own = partner;
    }
    return single(own.column);
}

PivotPair bkpivs(const ActiveMatrix& active, double alpha) {
    for (int i = active.k; i <= active.n; ++i) {
        const Scan own(active, active.perm(i));
        if (own.can_pivot(alpha)) return single(own.column);
        // The partner is the row of the largest entry, so that entry is also the coupling.
        const PivotPair pivot = stable_with(own, Scan(active, own.row), own.largest, alpha);
        if (pivot.first != 0) return pivot;
    }
    return {};
}

PivotPair bkpivs2(const ActiveMatrix& active, double alpha) {
    const Scan own(active, active.perm(active.k));
    if (own.can_pivot(alpha)) return single(own.column);
    const ColumnView list(active.columns, own.column);
    // Finds a row in any case: can_pivot has failed, so the column has an active entry besides its
    // diagonal.
    const int first = *std::ranges::find_if(list.row, [&](int i) { return active.iperm(i) > active.k; });
    const PivotPair pivot = stable_with(own, Scan(active, first), std::abs(list.entry(first)), alpha);
    return pivot.first != 0 ? pivot : stable_with(own, Scan(active, own.row), own.largest, alpha);
}

PivotPair bkpivn(const ActiveMatrix& active) {
    const Scan own(active, active.perm(active.k));
    const Neighbour next(active, 1), after(active, 2);
    if (!next.outweighs(own)) return single(own.column);
    // Sizes 2 and 3 give the nearer row, as 1.5 < 2; sizes 1 and 3 give the farther one.
    return pair(own.column, 0.5 * after.size < next.size ? next.row : after.row);
}

PivotPair bkpivn1(const ActiveMatrix& active) {
    // Needed before the scan, which leaves this row out, so that the entry is weighed against the
    // others only.
    const Neighbour next(active, 1);
    const Scan own(active, active.perm(active.k), next.row);
    return own.row != 0 && next.outweighs(own) ? pair(own.column, next.row) : single(own.column);
}

int dgpivp(const ActiveMatrix& active, double threshold) {
    // The merit has to be positive, so even a negative threshold admits no negative diagonal.
    return best_diagonal(active, [=](double d, const ColumnView&) { return d > threshold ? d : 0; });
}
int dgpivn(const ActiveMatrix& active, double threshold) {
    return best_diagonal(active, [=](double d, const ColumnView&) { return d < -threshold ? std::abs(d) : 0; });
}
// The largest entry may be the diagonal itself, so a factor above 1 admits no row.
int dgpivpd(const ActiveMatrix& active, double factor) {
    return best_diagonal(active,
                         [=](double d, const ColumnView& list) { return d >= factor * largest_in(list) ? d : 0; });
}
// With a factor of 0.5 and a largest entry of 4 the diagonal has to be -2 or less.
int dgpivnd(const ActiveMatrix& active, double factor) {
    return best_diagonal(active, [=](double d, const ColumnView& list) {
        return d <= -factor * largest_in(list) ? std::abs(d) : 0;
    });
}

}  // namespace torvenix
