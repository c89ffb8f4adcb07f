/*
 * Computes incomplete LU factorizations row by row into a modified sparse row structure: alu(i)
 * holds the inverse pivot, jlu(i) the start of row i, and ju(i) the start of its U part, with L
 * before it. factor_rows loads a row of A, subtracts multiples of finished rows and stores what is
 * left; a rule decides what is dropped, and an order says whether columns may change places. Rows
 * have to be finished in sequence, because a row reads the inverse pivots and U parts of earlier
 * ones. factor_on_pattern works directly in the factor and admits only the positions of A.
 */
#include "kx4/incomplete/msr_ilu.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/incomplete/entry_list.h"
#include "kx4/incomplete/ilu_row.h"

namespace torvenix {

namespace {

constexpr int factored = 0, inconsistent_row = -1, l_does_not_fit = -2, negative_lfil = -4;
// These go by other numbers from routine to routine.
constexpr int u_does_not_fit = -3, zero_row_of_ilut = -5, zero_row_of_ilud = -3, zero_pivot_of_iluk = -5;

/// What a zero pivot gets beyond the tolerance: the routines without interchanges have it in single precision.
constexpr double pivot_margin = 1e-4, single_pivot_margin = 1e-4F;

struct Input {
    int n;
    creals a;
    cints ja, ia;

    cints columns(int i) const { return ja.part(ia(i), ia(i + 1) - ia(i)); }
    creals values(int i) const { return a.part(ia(i), ia(i + 1) - ia(i)); }
};

struct MsrFactor {
    reals alu;
    ints jlu, ju;
    // The last position that may be written. factor_on_pattern leaves it at 0, since it needs no
    // more room than A takes and does not call put.
    int iwk = 0;

    /// Writes a list from position `first` on; false when it does not fit.
    bool put(int first, const EntryList& list) const {
        // The sum is formed in 64 bits because it may pass the range of int. An empty list still
        // fits at iwk + 1.
        if (std::int64_t{first} + list.size() - 1 > iwk) return false;
        icopy1(list.size(), list.index, jlu.from(first));
        dcopy1(list.size(), list.value, alu.from(first));
        return true;
    }
};

/// A row on its way into the factor. Its entries carry the old numbers of their columns.
struct Row {
    int i = 0;
    double mean = 0;  // magnitude in the row of A
    EntryList lower = {}, upper = {};
    double pivot = 0;
};

/// Keeps the first `count` entries after a split by magnitude at `cut`.
void keep_largest(EntryList& list, int cut, int count) {
    absplit(list.value, list.index, list.size(), cut);
    list.resize(count);
}

// A rule says what a factorization keeps. It sees the steps of a row in the order of these members.
struct Rule {
    int zero_row = factored;  // the outcome of one
    int u_too_long = u_does_not_fit;
    double least_input = 0;

    void begin(cints /* columns of the row of A */) {}
    // bool uses(row, column, entry, multiplier): an entry of L
    void meets(int /* position in U */, int /* column */, bool /* as fill */) {}
    // bool keeps(row, column, value): an entry of U
    void limit(Row&) {}
    // int finish(row, factor): has the last word on the pivot, once L and U are stored
};

struct ThresholdRule : Rule {
    int lfil;
    double droptol, margin;

    // The negated comparison keeps a NaN instead of dropping it. Multipliers are held against
    // droptol itself, entries of U against droptol times the mean of the row.
    bool uses(const Row&, int, double, double multiplier) const { return !(std::abs(multiplier) <= droptol); }
    bool keeps(const Row& row, int, double value) const { return !(std::abs(value) <= droptol * row.mean); }
    void limit(Row& row) {
        const int lower = std::min(row.lower.size(), lfil);
        keep_largest(row.lower, lower, lower);
        // The diagonal takes one of the lfil places although it is not in the list. With lfil = 5
        // and eight entries, cut is 5 and four stay; with three entries, cut is 4 and all three
        // stay.
        cut = std::min(row.upper.size() + 1, lfil);
        keep_largest(row.upper, cut, std::max(cut - 1, 0));
    }
    int finish(Row& row, const MsrFactor& factor) const {
        // The mean can serve as a scale here because factor_rows has already returned for a row of
        // zeros.
        if (row.pivot == 0) row.pivot = (droptol + margin) * row.mean;
        // This asks for more room than put does. With ju(i) = 20 and cut = 4, the three entries
        // end at 22, yet iwk has to be at least 24.
        return std::int64_t{cut} + factor.ju(row.i) > factor.iwk ? u_does_not_fit : factored;
    }

    int cut = 0;  // the room that U asks for: its diagonal counts
};

struct DropSumRule : Rule {
    double alph, tol, margin;
    bool by_mean;  // all entries are held against the row of A

    void begin(cints) { dropped = 0; }
    bool uses(const Row& row, int, double entry, double multiplier) {
        // A dropped entry of L adds its own value to the sum, not its multiplier, even when the
        // multiplier is what was compared.
        return !drops(entry, by_mean ? std::abs(entry) <= tol * row.mean : std::abs(multiplier) <= tol);
    }
    bool keeps(const Row& row, int, double value) {
        // The pivot is still the plain diagonal here: neither an interchange nor the dropped sum
        // has touched it yet.
        return !drops(value, std::abs(value) <= tol * (by_mean ? row.mean : std::abs(row.pivot)));
    }
    int finish(Row& row, const MsrFactor&) const {
        // With alph = 1 all that was dropped moves onto the pivot, with 0 none of it. The test for
        // zero comes afterwards, since the sum may cancel the pivot.
        row.pivot += alph * dropped;
        if (row.pivot == 0) row.pivot = row.mean * (tol + margin);
        return factored;
    }

    bool drops(double value, bool small) {
        if (small) dropped += value;
        return small;
    }
    double dropped = 0;
};

struct LevelRule : Rule {
    int lfil;
    ints levs;
    // Values from earlier rows stay behind in it: begin resets the columns of A only, and meets
    // overwrites the level of a fill entry.
    Array<int> level;  // of the row's entries, by column

    void begin(cints columns) {
        for (const int j : columns) level(j) = 0;
    }
    bool uses(const Row&, int column, double, double) {
        // Kept for the calls of meets that follow for the same row of U, so uses has to come
        // first.
        used_level = level(column);
        return used_level <= lfil;
    }
    void meets(int position, int column, bool fill) {
        const int through = used_level + levs(position) + 1;
        // An entry of L at level 1 and one of U at level 0 give 1 + 0 + 1 = 2. An entry already
        // there at level 3 goes down to 2, one of A stays at 0, and for fill the old level counts
        // for nothing.
        level(column) = fill ? through : std::min(level(column), through);
    }
    bool keeps(const Row&, int column, double) const { return level(column) <= lfil; }
    int finish(Row& row, const MsrFactor& factor) const {
        // Levels are stored by position in U, where meets looks them up for later rows. This
        // relies on put having stored the list in this same order.
        for (int e = 1; e <= row.upper.size(); ++e) levs(factor.ju(row.i) + e - 1) = level(row.upper.index(e));
        return row.pivot == 0 ? zero_pivot_of_iluk : factored;
    }

    int used_level = 0;
};

struct NoInterchanges {
    GivenOrder order;

    void choose_pivot(Row&) {}
};

struct Interchanges {
    PivotOrder order;
    double permtol;
    int block;

    Interchanges(int n, ints iperm, double permtol, int mbloc)
        : order(iperm.part(1, n), iperm.part(n + 1, n)), permtol(permtol), block(mbloc < 1 ? n : mbloc) {}

    void choose_pivot(Row& row) {
        // With blocks of 4, row 6 gives 5 + 4 - 1 = 8 and row 9 gives 8 + 4 - 0 = 12. The result
        // may pass n in the last block, which does no harm to the comparison below.
        const std::int64_t last_of_block = std::int64_t{row.i} - 1 + block - (row.i - 1) % block;
        const double diagonal = std::abs(row.pivot);
        double largest = diagonal;
        int chosen = 0;
        for (int e = 1; e <= row.upper.size(); ++e) {
            const double size = std::abs(row.upper.value(e));
            // With permtol = 0.1 an entry must be more than ten times the diagonal to replace it;
            // with 0 nothing is ever exchanged. The first of equal entries wins.
            if (order.new_of(row.upper.index(e)) <= last_of_block && size > largest && size * permtol > diagonal) {
                largest = size;
                chosen = e;
            }
        }
        if (chosen == 0) return;
        std::swap(row.pivot, row.upper.value(chosen));
        // The old diagonal takes the place of the chosen entry in the list, under its own old
        // column number. That number has to be read before the order changes.
        order.exchange(row.i, order.new_of(std::exchange(row.upper.index(chosen), order.old_of(row.i))));
    }
    void renumber(const Input& matrix, ints ja, ints jlu) const {
        // Only now can the columns get their new numbers: while rows are being factored, later
        // interchanges may still move them.
        order.renumber(jlu.part(jlu(1), jlu(matrix.n + 1) - jlu(1)));
        order.renumber(ja.part(matrix.ia(1), matrix.ia(matrix.n + 1) - matrix.ia(1)));
    }
};

/// Whether the columns of row i lie in 1..n and differ; `seen` holds earlier rows.
bool is_consistent(const Input& matrix, int i, ints seen) {
    // The range test comes first because it guards the access to seen. Stamping with i exposes a
    // column that occurs twice in the row without clearing the array.
    return std::ranges::all_of(matrix.columns(i),
                               [&](int j) { return j >= 1 && j <= matrix.n && std::exchange(seen(j), i) != i; });
}

/// Takes the earlier rows from the loaded one, and leaves in `row` what the rule keeps of it.
template <class Order>
void eliminate(IluRow<Order>& work, const Order& order, const MsrFactor& factor, auto& rule, Row& row) {
    row.lower.clear();
    while (const int k = work.next()) {
        // alu(k) is already the inverse of the pivot, so the division is a product.
        const double entry = work.take(k), multiplier = entry * factor.alu(k);
        // A multiplier that is refused leaves no trace in L and causes no update either.
        if (!rule.uses(row, k, entry, multiplier)) continue;
        row.lower.append(order.old_of(k), multiplier);
        for (int p = factor.ju(k); p < factor.jlu(k + 1); ++p)
            rule.meets(p, factor.jlu(p), work.add(factor.jlu(p), -(multiplier * factor.alu(p))));
    }
    work.finish();

    // Set before the entries are rated, because DropSumRule::keeps may compare them with it.
    row.pivot = work.pivot();
    row.upper.clear();
    const cints columns = work.upper_columns();
    const creals values = work.upper_values();
    for (int e = 2; e <= columns.size(); ++e)
        if (rule.keeps(row, columns(e), values(e))) row.upper.append(columns(e), values(e));
    rule.limit(row);
}

int factor_rows(std::string_view routine, const Input& matrix, const MsrFactor& factor, auto rule,
                auto pivoting) try {
    const int n = matrix.n;
    // Positions 1 to n + 1 are taken by the inverse pivots and row starts, so less room than that
    // cannot hold even a diagonal factor.
    if (factor.iwk <= n) return l_does_not_fit;
    IluRow work(n, pivoting.order);
    Array<int> seen(n, 0);
    Row row;
    factor.jlu(1) = n + 2;
    for (int i = 1; i <= n; ++i) {
        double sum = 0;
        for (const double value : matrix.values(i)) sum += std::abs(value);
        // A row without entries ends here too, before its mean would become 0 / 0. LevelRule lets
        // it pass, but does not read the mean.
        if (sum == 0 && rule.zero_row != factored) return rule.zero_row;
        if (!is_consistent(matrix, i, seen)) return inconsistent_row;
        row.i = i;
        row.mean = sum / static_cast<double>(matrix.values(i).size());
        work.load(i, matrix.columns(i), matrix.values(i), rule.least_input);
        rule.begin(matrix.columns(i));
        eliminate(work, pivoting.order, factor, rule, row);
        // Comes before the row is stored, as it may change an entry of U, and before finish, so
        // that corrections go to the pivot finally chosen.
        pivoting.choose_pivot(row);

        if (!factor.put(factor.jlu(i), row.lower)) return l_does_not_fit;
        factor.ju(i) = factor.jlu(i) + row.lower.size();
        if (!factor.put(factor.ju(i), row.upper)) return rule.u_too_long;
        factor.jlu(i + 1) = factor.ju(i) + row.upper.size();
        if (const int outcome = rule.finish(row, factor); outcome != factored) return outcome;
        factor.alu(i) = 1 / row.pivot;
    }
    return factored;
} catch (const std::bad_alloc&) { fail_to_allocate(routine); }

ThresholdRule threshold_rule(int lfil, double droptol, double margin) {
    return {{.zero_row = zero_row_of_ilut}, lfil, droptol, margin};
}
DropSumRule drop_sum_rule(double alph, double tol, double margin, bool by_mean) {
    // In these routines -3 means a zero row, so a U part that does not fit is reported with the
    // same code as L.
    return {{.zero_row = zero_row_of_ilud, .u_too_long = l_does_not_fit}, alph, tol, margin, by_mean};
}

/// Copies row i into the factor and notes where its columns stand; false when it has no diagonal entry.
bool copy_row(const Input& matrix, int i, const MsrFactor& factor, ints place) {
    int next = factor.jlu(i);
    for (int k = matrix.ia(i); k < matrix.ia(i + 1); ++k) {
        const int j = matrix.ja(k);
        // The diagonal marks the start of U, so in each row of A the columns of L have to stand
        // before it and those of U after it.
        if (j == i) factor.ju(i) = next;
        else factor.jlu(next) = j;
        place(j) = j == i ? i : next++;
        factor.alu(place(j)) = matrix.a(k);
    }
    factor.jlu(i + 1) = next;
    return place(i) != 0;
}

int factor_on_pattern(std::string_view routine, const Input& matrix, const MsrFactor& factor, bool modified) {
    const auto [alu, jlu, ju, iwk] = factor;
    Array<int> place = allocated<int>(routine, matrix.n, 0);
    jlu(1) = matrix.n + 2;
    for (int i = 1; i <= matrix.n; ++i) {
        if (!copy_row(matrix, i, factor, place)) return i;
        double fill = 0;
        // The entries of L are used as they are stored. Their columns must ascend, or a multiplier
        // would be formed before all its updates have arrived.
        for (int p = jlu(i); p < ju(i); ++p) {
            const int k = jlu(p);
            const double multiplier = alu(p) *= alu(k);
            // A place of 0 means that the row of A has no such column. The update is then only
            // summed up as fill.
            for (int q = ju(k); q < jlu(k + 1); ++q)
                if (const int at = place(jlu(q))) alu(at) -= multiplier * alu(q);
                else fill += multiplier * alu(q);
        }
        // Moves the discarded updates onto the pivot: a multiplier 0.5 and an entry 2 without a
        // place turn a pivot 4 into 3.
        if (modified) alu(i) -= fill;
        if (alu(i) == 0) return i;
        alu(i) = 1 / alu(i);
        // Cleared through the row's own columns, which costs less than a sweep over all n.
        for (const int j : matrix.columns(i)) place(j) = 0;
    }
    return factored;
}

}  // namespace

void ilutm(int n, creals a, cints ja, cints ia, int lfil, double droptol, reals alu, ints jlu, ints ju, int iwk,
           int& ierr) {
    ierr = lfil < 0 ? negative_lfil
                    : factor_rows("ilutm", {n, a, ja, ia}, {alu, jlu, ju, iwk},
                                  threshold_rule(lfil, droptol, single_pivot_margin), NoInterchanges{});
}

void ilutpm(int n, creals a, ints ja, cints ia, int lfil, double droptol, double permtol, int mbloc, reals alu,
            ints jlu, ints ju, int iwk, ints iperm, int& ierr) {
    const Input matrix{n, a, ja, ia};
    const Interchanges interchanges(n, iperm, permtol, mbloc);
    ierr = lfil < 0 ? negative_lfil
                    : factor_rows("ilutpm", matrix, {alu, jlu, ju, iwk},
                                  threshold_rule(lfil, droptol, pivot_margin), interchanges);
    // After a failure ja keeps the old column numbers. After success ja itself is rewritten, so
    // the caller's matrix then has its columns in the new order.
    if (ierr == factored) interchanges.renumber(matrix, ja, jlu);
}

void iludm(int n, creals a, cints ja, cints ia, double alph, double tol, reals alu, ints jlu, ints ju, int iwk,
           int& ierr) {
    ierr = factor_rows("iludm", {n, a, ja, ia}, {alu, jlu, ju, iwk},
                       drop_sum_rule(alph, tol, single_pivot_margin, false), NoInterchanges{});
}

void iludpm(int n, creals a, ints ja, cints ia, double alph, double droptol, double permtol, int mbloc, reals alu,
            ints jlu, ints ju, int iwk, ints iperm, int& ierr) {
    const Input matrix{n, a, ja, ia};
    const Interchanges interchanges(n, iperm, permtol, mbloc);
    ierr = factor_rows("iludpm", matrix, {alu, jlu, ju, iwk}, drop_sum_rule(alph, droptol, pivot_margin, true),
                       interchanges);
    if (ierr == factored) interchanges.renumber(matrix, ja, jlu);
}

void ilukm(int n, creals a, cints ja, cints ia, int lfil, reals alu, ints jlu, ints ju, ints levs, int iwk,
           int& ierr) {
    LevelRule rule{
        {.least_input = std::numeric_limits<double>::denorm_min()}, lfil, levs, allocated("ilukm", n, 0)};
    ierr = lfil < 0 ? negative_lfil
                    : factor_rows("ilukm", {n, a, ja, ia}, {alu, jlu, ju, iwk}, std::move(rule), NoInterchanges{});
}

void ilu0m(int n, creals a, cints ja, cints ia, reals alu, ints jlu, ints ju, int& ierr) {
    ierr = factor_on_pattern("ilu0m", {n, a, ja, ia}, {alu, jlu, ju}, false);
}

void milu0m(int n, creals a, cints ja, cints ia, reals alu, ints jlu, ints ju, int& ierr) {
    ierr = factor_on_pattern("milu0m", {n, a, ja, ia}, {alu, jlu, ju}, true);
}

}  // namespace torvenix
