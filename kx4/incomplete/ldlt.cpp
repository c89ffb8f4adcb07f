/*
 * Runs the elimination that turns a symmetric matrix into L and a block diagonal D. At each step
 * the search names one row or a pair; the rows are moved to the front of the active part, their
 * columns are thinned out and gathered, the pivot goes to D, the scaled columns go to L, and the
 * frame updates what remains. If the search ends its first pass instead, icbkvr starts again with
 * a new frame and the same search. Row indices stay those of A until the last run is over.
 */
#include "kx4/incomplete/ldlt.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/marks.h"

namespace torvenix {

namespace {

constexpr double tiny = default_pivot_tolerance;
constexpr double replacement = 0.001;     // of a tiny 1 x 1 pivot
// As a float constant this is slightly more than 0.001, so an entry of exactly 0.001 is dropped.
constexpr double cut_at_pairs = 1.0e-3F;  // entries below it leave the columns of a 2 x 2 pivot
constexpr double least_modified = 1e-8;   // d2x2pd replaces what is smaller

/// A 2 x 2 pivot as its two columns hold it.
struct Block {
    double a11, a21, a12, a22;

    double determinant() const { return a11 * a22 - a12 * a21; }
    // Judged by the entries, not by the determinant: the singular block 4, 2, 2, 1 is not tiny.
    bool is_tiny() const { return std::max({std::abs(a11), std::abs(a21), std::abs(a12), std::abs(a22)}) < tiny; }
};

/// One run through the matrix. The indices of L are those of A until the caller maps them.
class Elimination {
public:
    struct Output {
        reals d;
        ints perm, iperm, pivots;
        int &tiny_pivots, &singles;
        int trace;  // channel of the lines about every pivot
    };

    Elimination(const SymmetricInput& matrix, EliminationFrame& frame, PivotSearch& search, bool modify,
                Output output)
        : matrix_(matrix), frame_(frame), search_(search), modify_(modify), out_(output), place_(matrix.n, 0) {}

    /// False when the search has ended its first pass instead.
    bool run() {
        const int n = matrix_.n;
        iident(n, out_.perm);
        iident(n, out_.iperm);
        out_.singles = 0;
        while (k_ <= n) {
            // A positive `first` is a single row, a negative one the first row of a pair, and 0
            // the end of the first pass.
            const PivotPair pivot =
                icbkpiv(matrix_, {n, k_, frame_.remaining().columns, out_.perm, out_.iperm}, search_);
            if (pivot.first == 0) return false;
            trace("pivoti", pivot.first, pivot.second);
            if (pivot.first > 0) eliminate(pivot.first);
            else eliminate(-pivot.first, pivot.second);
        }
        return true;
    }

private:
    void eliminate(int row) {
        take(k_, row);
        ++out_.singles;
        const ColumnView column = frame_.column(row);
        // take() has already moved the pivot row to position k_, so this leaves out that row as
        // well as the earlier ones.
        const auto below = [&](int i) { return out_.iperm(i) > k_; };
        const double threshold = frame_.threshold(row, search_.drop_tolerance, below);
        gathered_.clear();
        std::int64_t kept = 0;
        for (int e = 1; e <= column.size(); ++e) {
            if (!below(column.row(e)) || std::abs(column.value(e)) < threshold) continue;
            // Withheld entries count too, so the room asked for may exceed what is stored.
            ++kept;
            if (!search_.withholds(column.row(e))) gathered_.append(column.row(e), column.value(e));
        }
        frame_.make_room(k_, 2 * kept + 2, kept + 1);

        const double pivot = store_pivot(column.entry(row));
        multipliers_.assign(gathered_, [pivot](double value) { return value / pivot; });
        frame_.store(row, 1, multipliers_);
        if (k_ < matrix_.n) frame_.update(k_, column.size(), [&](dsfactor& rest) { dsupd7(rest, step(row)); });
        ++k_;
    }

    void eliminate(int first, int second) {
        const ColumnView one = frame_.column(first), two = frame_.column(second);
        const Block block{one.entry(first), one.entry(second), two.entry(first), two.entry(second)};
        // A singular pair has no inverse to put into D, so the first row goes alone and the second
        // stays active. This is settled before take() changes the order. A tiny pair may pass, as
        // store_pivot replaces it.
        if (!block.is_tiny() && block.determinant() == 0) return eliminate(first);
        take(k_, first);
        take(k_ + 1, second);
        // Set after take(), which writes the row without a sign, and before store_pivot, which may
        // hand the pivots to d2x2pd.
        out_.pivots(k_) = -first;
        gather_pair(one, two);
        // With 4 rows gathered the last count is 11: store_pair stores 1, a zero and 4 values for
        // the first column, then 1 and 4 values.
        frame_.make_room(k_, 2 * std::int64_t{gathered_.size()} + 2, 2 * std::int64_t{gathered_.size()} + 3);

        const creals inverse = store_pivot(block);
        multipliers_ = gathered_;
        for (int e = 1; e <= gathered_.size(); ++e) {
            // A row of L is the pair of values times the inverse. For the pivot 0, 2, 2, 0 that is
            // 0, 0.5, 0.5, 0, and the values 2 and 6 become 3 and 1. With `modify` the changed
            // block is used.
            const double v1 = gathered_.value(2 * e - 1), v2 = gathered_.value(2 * e);
            multipliers_.value(2 * e - 1) = v1 * inverse(1) + v2 * inverse(2);
            multipliers_.value(2 * e) = v1 * inverse(3) + v2 * inverse(4);
        }
        store_pair(first, second);
        frame_.update(k_, one.size() + two.size(), [&](dsfactor& rest) { dsupd6(rest, step(first), second); });
        k_ += 2;
    }

    void take(int position, int row) {
        prmswp(position, out_.perm, out_.iperm, row);
        out_.pivots(position) = row;
    }

    /// The rows that either column keeps, with two values each.
    void gather_pair(const ColumnView& one, const ColumnView& two) {
        gathered_.clear();
        for (const ColumnView* column : {&one, &two})
            for (int e = 1; e <= column->size(); ++e) {
                const int i = column->row(e);
                if (out_.iperm(i) <= k_ + 1 || std::abs(column->value(e)) < cut_at_pairs) continue;
                if (place_(i) == 0) {
                    gathered_.append(i, 0);
                    gathered_.value.append(0);
                    place_(i) = gathered_.size();
                }
                // The first column fills the odd slot and the second the even one: 5 and 6 for the
                // third row gathered. Where one column has no entry, or a dropped one, the 0
                // stays.
                gathered_.value(2 * place_(i) - (column == &one)) = column->value(e);
            }
        for (const int i : gathered_.index) place_(i) = 0;
    }

    void store_pair(int first, int second) {
        for (const int row : {first, second}) {
            half_.clear();
            // The coupling of the two rows is in D, so L has a zero there, which is stored all the
            // same.
            if (row == first) half_.append(second, 0);
            for (int e = 1; e <= multipliers_.size(); ++e)
                half_.append(multipliers_.index(e), multipliers_.value(2 * e - (row == first)));
            frame_.store(row, 1, half_);
        }
    }

    /// Both append a block to D and return it as stored.
    double store_pivot(double pivot) {
        // The sign is lost: -1e-20 becomes 0.001.
        if (std::abs(pivot) < tiny) {
            ++out_.tiny_pivots;
            pivot = replacement;
        }
        trace(" pivot 1x1", pivot);
        return store_block(1, {pivot}, " pivot 1x1 mod")(1);
    }
    creals store_pivot(Block block) {
        trace(" pivot 2x2", block.a11, block.a21, block.a12, block.a22);
        if (block.is_tiny()) {
            ++out_.tiny_pivots;
            block = {tiny, 0, 0, tiny};
        }
        // Both values beside the diagonal come from a21, so the inverse is stored symmetric even
        // if a12 differs.
        const double determinant = block.determinant(), beside = -block.a21 / determinant;
        return store_block(2, {block.a22 / determinant, beside, beside, block.a11 / determinant}, " pivot 2x2 mod");
    }
    creals store_block(int order, std::initializer_list<double> values, std::string_view modified_label) {
        // A single pivot takes one value, a pair four for its two steps, so the 2n places of `d`
        // suffice.
        const reals block = out_.d.part(stored_ + 1, order * order);
        stored_ += block.size();
        std::ranges::copy(values, block.begin());
        if (modify_) {
            int replaced, negated, flipped;
            d2x2pd(order, block, out_.pivots.from(k_), least_modified, replaced, negated, flipped);
            trace(modified_label, block);
        }
        return block;
    }

    // Uses the current k_, so the update has to come before k_ moves on.
    dsstep step(int column) { return frame_.step(k_, column, multipliers_, gathered_, search_.drop_tolerance); }
    void trace(const auto&... items) const {
        if (out_.trace != silence) write_line(out_.trace, items...);
    }

    const SymmetricInput& matrix_;
    EliminationFrame& frame_;
    PivotSearch& search_;
    bool modify_;
    Output out_;
    int k_ = 1;
    std::int64_t stored_ = 0;           // values in D
    EntryList gathered_, multipliers_;  // the pivot column, and that of L; of a pair, two values for each index
    EntryList half_;                    // one column of L of a pair
    Array<int> place_;                  // of a row among the gathered ones; all zero between the steps
};

}  // namespace

void icbkvr(int level, int unit, int n, cints ia, cints ja, creals a, int format, Array<int>& lptr,
            Array<int>& lind, Array<double>& lval, Array<double>& d, ints perm, Array<int>& pivots, icspace& space,
            double& tolerance, double& drop_tolerance, double second_drop_tolerance, int dropping, icfill& fill,
            int& strategy, double parameter, int& singles, int& first_pass_length, int window, int modify,
            int& restart) try {
    if (!is_ldlt_strategy(strategy)) fail_traced("icbkvr", 2001);
    tolerance = tiny;
    const SymmetricInput matrix("icbkvr", n, ia, ja, a, format, SymmetricInput::both);
    d = Array<double>(2 * std::int64_t{n}, 0.0);
    pivots = Array<int>(n + 1, 0);
    Array<int> iperm(n);
    PivotSearch search{strategy, parameter, drop_tolerance, second_drop_tolerance, first_pass_length, window};
    // Two runs at most: the search outlives the frame, and once it is in its second pass it
    // returns a pivot at each step.
    do {
        EliminationFrame frame(matrix, dropping, lptr, lind, lval, space, fill);
        Elimination elimination(
            matrix, frame, search, modify == 1,
            {d, perm, iperm, pivots, fill.modifications, singles, level >= 4 ? run_report : silence});
        restart = !elimination.run();
        frame.finish();
    } while (restart != 0);
    // Has to wait for the last run, as each step may still move the rows behind it.
    icompos(fill.size, lind, iperm);
    write_line(unit, "ni1 = ", search.positive);
    write_line(unit, "ni2 = ", search.negative);
} catch (const std::bad_alloc&) { fail_to_allocate("icbkvr"); }

int negcnt(int n, cints ia, cints ja) { return cntmk(n, ia, ja); }

void pat2mrk(int n, cints ia, cints ja, cints ib, ints jb, cints ic, cints jc, creals c, ints mark1, ints mark2,
             double threshold, int mode) {
    constexpr int marks_pattern = 0, tells_large_entries = 1;
    ifill1(n, 0, mark1);
    ifill1(n, 0, mark2);
    for (int i = 1; i <= n; ++i) {
        for (const int j : ja.part(ia(i), ia(i + 1) - ia(i))) {
            mark1(j) = i;
            // In mode 1 the last entry decides: 0.5 and then 0.01 leave +i with a threshold of
            // 0.1. A mode other than 0 and 1 fills mark1 only.
            for (int k = ic(j); k < ic(j + 1); ++k)
                if (mode == marks_pattern) mark2(jc(k)) = i;
                else if (mode == tells_large_entries) mark2(jc(k)) = c(k) > threshold ? -i : i;
        }
        if (mode != marks_pattern) continue;
        // Marks of earlier rows differ from i, so nothing is cleared between rows. A column marked
        // before is negative and must not become an index of mark2.
        for (int& j : jb.part(ib(i), ib(i + 1) - ib(i)))
            if (j > 0 && j < i && mark2(j) == i) j = -j;
    }
}

}  // namespace torvenix
