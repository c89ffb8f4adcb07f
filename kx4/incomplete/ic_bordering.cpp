/*
 * Builds an incomplete Cholesky factor one row at a time by bordering. For each row, Bordering
 * solves with the UnitLower of the rows so far, scales the result by the pivots, drops small
 * entries, forms the new pivot and appends the row. SICBL also sends the solution through the
 * matrix once more after something has been dropped or a pivot changed. The factor keeps a unit
 * diagonal until the last row is in, since the solves depend on it; then take_pivots converts it
 * once.
 */
#include "kx4/incomplete/ic_bordering.h"

#include <functional>
#include <queue>

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rules.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/row_combinations.h"
#include "kx4/sparse/sparse_triangular_solve.h"

namespace torvenix {

namespace {

// The arrays have room for n entries from the start and `count` tells how many are in use, so the
// indices must be distinct and append does not grow anything.
struct SparseVector {
    Array<int> index;
    Array<double> value;
    int count = 0;

    explicit SparseVector(int n) : index(n), value(n) {}

    void append(int j, double entry) {
        index(++count) = j;
        value(count) = entry;
    }
    /// Leaves out the entries below the threshold.
    void cut(double threshold) {
        // Compacts in place: append writes at or before the position being read, so no unread
        // entry is lost.
        const int before = std::exchange(count, 0);
        // The negated comparison also keeps a value that is not a number, instead of hiding it.
        for (int k = 1; k <= before; ++k)
            if (!(std::abs(value(k)) < threshold)) append(index(k), value(k));
    }
    void sort() { isrtrc(count, index, value); }
};

/// The unit lower factor of the rows so far, each with its 1 at the end. The columns are linked, so that a forward
/// solve visits only the rows that it reaches.
class UnitLower {
public:
    UnitLower(int n, Array<int>& pointer, Array<int>& column, Array<double>& value)
        : pointer_(pointer),
          column_(column),
          value_(value),
          last_in_column_(n, 0),
          place_(n, 0),
          mark_(n, 0),
          given_(n, 0),
          sum_(n, 0) {
        pointer_.resize(n + 1);
        pointer_(1) = 1;
        column_.resize(0);
        value_.resize(0);
    }
    std::int64_t size() const { return column_.size(); }

    void append(const SparseVector& row) {
        ++order_;
        // Positions are held as int, in the pointers and in the links, so a factor that would
        // outgrow them is treated like a lack of memory.
        if (size() + row.count + 1 >= std::numeric_limits<int>::max()) throw std::bad_alloc();
        for (int k = 1; k <= row.count; ++k) {
            const int j = row.index(k);
            // The new entry becomes the head of its column's list and points to the former head.
            // If rows 2 and 3 both have an entry in column 1, at positions 2 and 4, the head is 4,
            // its link leads to 2, and that one ends with 0. The position is taken before the
            // append that fills it.
            links_.append({order_, std::exchange(last_in_column_(j), static_cast<int>(size()) + 1)});
            column_.append(j);
            value_.append(row.value(k));
        }
        // An empty link for the diagonal keeps links_ parallel to the values. The diagonal is not
        // entered in its column's list, so solve does not meet it.
        links_.append({});
        column_.append(order_);
        value_.append(1);
        pointer_(order_ + 1) = static_cast<int>(size()) + 1;
    }

    /// x := L^-1 b, ascending and without zeros. b may come in any order, and may be x.
    void solve(const SparseVector& b, SparseVector& x) {
        // b is read completely before x is written, which is what allows them to be the same
        // vector.
        for (int k = 1; k <= b.count; ++k) {
            reach(b.index(k));
            given_(b.index(k)) = b.value(k);
        }
        x.count = 0;
        // The smallest index comes first, and a step reaches only rows below it, so each component
        // has all its subtractions when its turn comes. With an entry of 0.5 at (2, 1) and b = (4,
        // 3), x is 4 and then 3 - 0.5 * 4 = 1.
        while (!reached_.empty()) {
            const int j = reached_.top();
            reached_.pop();
            mark_(j) = 0;
            // The exchanges leave both work vectors at zero for the next call, also for a
            // component that cancels and is skipped.
            const double entry = std::exchange(given_(j), 0) - std::exchange(sum_(j), 0);
            if (entry == 0) continue;
            x.append(j, entry);
            for (int e = last_in_column_(j); e != 0; e = links_(e).above) {
                reach(links_(e).row);
                sum_(links_(e).row) += value_(e) * entry;
            }
        }
    }
    /// x := L^-T b, in no order.
    void solve_transposed(const SparseVector& b, SparseVector& x) {
        // The rows of L are the columns of its transpose, so the arrays serve as an upper triangle
        // without being copied. The marks are shared with solve, which needs them all zero.
        trsvsps('U', order_, pointer_, column_, value_, b.count, b.index, b.value, x.count, x.index, x.value,
                place_, mark_);
    }

    /// Turns the unit factor into storage 315.
    void take_pivots(creals reciprocal_pivot) {
        // An entry 0.5 in a column with pivot 4 becomes 2, and that pivot's own diagonal becomes
        // 0.25. The unit diagonal is gone afterwards, so neither solve may follow.
        for (int i = 1; i <= order_; ++i) {
            const int last = pointer_(i + 1) - 1;
            for (int e = pointer_(i); e < last; ++e) value_(e) /= reciprocal_pivot(column_(e));
            value_(last) = reciprocal_pivot(i);
        }
    }

private:
    // Parallel to the entries of the factor: link e belongs to the entry at position e.
    struct Link {
        int row = 0, above = 0;  // of an entry: its row, and the position of the entry before it in its column
    };

    // The mark keeps a row from entering the queue twice while it waits there.
    void reach(int row) {
        if (std::exchange(mark_(row), 1) == 0) reached_.push(row);
    }

    Array<int>&pointer_, &column_;
    Array<double>& value_;
    int order_ = 0;
    Array<Link> links_;
    Array<int> last_in_column_, place_, mark_;
    Array<double> given_, sum_;
    std::priority_queue<int, std::vector<int>, std::greater<>> reached_;
};

// What distinguishes the two factorizations; Bordering keeps a reference to it.
struct Method {
    std::string_view routine;
    FactorRoom::Growth growth;
    bool second_pass, stabilized;
    double cut;  ///< for the vectors on the way
    double drop_tolerance;
    int dropping;
    double tolerance;
};

class Bordering {
public:
    Bordering(const Method& method, int n, cints ia, cints ja, creals a, UnitLower& factor)
        : method_(method),
          relative_(session().mode(method.routine).follow(method.dropping)),
          n_(n),
          ia_(ia),
          ja_(ja),
          a_(a),
          factor_(factor),
          diagonal_(n),
          place_(n, 0),
          reciprocal_pivot_(n),
          row_(n),
          x_(n),
          ax_(n) {
        getdgps(n, ia, ja, diagonal_);
    }

    void run(FactorRoom& room, const PivotFloor& floor) try {
        // Turns false for good once a pivot has been changed.
        bool exact = method_.drop_tolerance <= 0;  // so far; the second pass could only enlarge rounding errors
        for (int i = 1; i <= n_; ++i) {
            solve_for_border(i);
            if (method_.second_pass && !exact) pass_through_matrix(i);
            const double eliminated = divide_by_pivots();
            // Room is asked for the row before it is cut, so the request is an upper bound of what
            // append will store.
            const std::int64_t last = factor_.size() + 1 + row_.count;
            room.ask(row_.count + 1, last, last);
            // Cutting comes after the sum for the pivot, which therefore includes the dropped
            // entries, and before the quadratic form, which sees only the kept ones.
            row_.cut(threshold());
            const double diagonal = a_(diagonal_(i));
            // With border b and x = L^-T row, the stabilized form stands for a - 2 x^T b + x^T A
            // x. Without dropping, the last term equals `eliminated` and both forms agree: a
            // diagonal of 5 and an eliminated part of 1 give 5 - 2 + 1 = 4.
            const double pivot =
                method_.stabilized ? diagonal - 2 * eliminated + quadratic_form(i) : diagonal - eliminated;
            const double used = floor(std::abs(pivot));
            reciprocal_pivot_(i) = 1 / used;
            // A raised pivot or one of negative sign no longer fits the matrix, so later rows of
            // SICBL get their second pass.
            exact = exact && used == pivot;
            // Must follow the quadratic form, whose solve works with the i - 1 rows before this
            // one.
            factor_.append(row_);
        }
        factor_.take_pivots(reciprocal_pivot_);
    } catch (const std::bad_alloc&) { room.fail_to_grow(method_.routine); }

private:
    /// row := L^-1 b for the part b of row i left of the diagonal.
    void solve_for_border(int i) {
        row_.count = 0;
        for (int k = ia_(i); k < diagonal_(i); ++k) row_.append(ja_(k), a_(k));
        factor_.solve(row_, row_);
        // This cut acts on the row before it is divided by the pivots; the one in run acts on the
        // entries of the unit factor.
        row_.cut(method_.cut);
    }
    /// row := P^-1/2 L^-1 A L^-T P^-1/2 row, which changes nothing while the factor is exact.
    void pass_through_matrix(int i) {
        // The division by the pivots is split into two roots, one on each side of the product. The
        // roots are real because run stores reciprocals of magnitudes.
        divide_by_roots();
        multiply_back(i);
        ax_.cut(method_.cut);
        factor_.solve(ax_, row_);
        divide_by_roots();
    }
    void divide_by_roots() {
        for (int k = 1; k <= row_.count; ++k) row_.value(k) *= std::sqrt(reciprocal_pivot_(row_.index(k)));
    }
    /// Makes the row one of the unit factor; returns what its elimination takes from the diagonal.
    double divide_by_pivots() {
        // An entry of 2 over a pivot of 4 is stored as 0.5 and adds 0.5 * 2 = 1 to the sum.
        double sum = 0;
        for (int k = 1; k <= row_.count; ++k) {
            const double entry = row_.value(k);
            row_.value(k) = entry * reciprocal_pivot_(row_.index(k));
            sum += row_.value(k) * entry;
        }
        return sum;
    }
    double threshold() const {
        // An empty row returns here, before the division by its count.
        if (!relative_ || row_.count == 0) return method_.drop_tolerance;
        double sum = 0;
        for (int k = 1; k <= row_.count; ++k) sum += std::abs(row_.value(k));
        // As a double the square cannot overflow an int. The bound is the tolerance times the mean
        // magnitude, divided once more by the count: 1, 2 and 3 with a tolerance of 0.3 give 0.3 *
        // 6 / 9 = 0.2.
        const double count = row_.count;
        return method_.drop_tolerance * sum / (count * count);
    }
    /// x := L^-T row, cut; and A x in the leading block above row i.
    void multiply_back(int i) {
        factor_.solve_transposed(row_, x_);
        x_.cut(method_.cut);
        // The transposed solve returns its entries in no order, so they are sorted before the rows
        // are combined.
        x_.sort();
        // The limit i - 1 keeps the product within the rows and columns that have been factored.
        rowcmb2(ia_, ja_, a_, x_.count, x_.index, x_.value, ax_.count, ax_.index, ax_.value, place_, i - 1);
    }
    double quadratic_form(int i) {
        // Overwrites x_ and ax_ but leaves row_ alone, which run still has to append.
        multiply_back(i);
        return spdotm(x_.value, x_.index, x_.count, ax_.value, ax_.index, ax_.count, place_);
    }

    const Method& method_;
    bool relative_;
    int n_;
    cints ia_, ja_;
    creals a_;
    UnitLower& factor_;
    Array<int> diagonal_, place_;
    Array<double> reciprocal_pivot_;
    SparseVector row_, x_, ax_;
};

/// Returns the size of the factor.
int border(const Method& method, int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind,
           Array<double>& pcval, int& data_size, int& modifications, int& reallocations) try {
    // Starts from the caller's data_size, which report replaces at the end. Memory that runs out
    // during the rows is reported by run; the handler here covers the set-up.
    FactorRoom room(n, data_size, method.growth);
    UnitLower factor(n, pcptr, pcind, pcval);
    Bordering(method, n, ia, ja, a, factor).run(room, {method.tolerance, modifications});
    room.report(data_size, reallocations);
    return pcptr(n + 1) - 1;
} catch (const std::bad_alloc&) { fail_to_allocate(method.routine); }

}  // namespace

void ICBL(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, double tolerance, int& modifications, double drop_tolerance, int dropping, int& size,
          int stabilization, int& reallocations, int& info) {
    const Method method{.routine = "ICBL",
                        .growth = FactorRoom::doubles_length,
                        .second_pass = false,
                        .stabilized = stabilization == 1,
                        .cut = 0.1 * drop_tolerance,
                        .drop_tolerance = drop_tolerance,
                        .dropping = dropping,
                        .tolerance = tolerance};
    size = border(method, n, ia, ja, a, pcptr, pcind, pcval, data_size, modifications, reallocations);
    info = 0;
}

void SICBL(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
           int& data_size, double tolerance, int& modifications, double drop_tolerance, int dropping, int& size,
           int& reallocations, int& info) {
    const Method method{.routine = "SICBL",
                        .growth = FactorRoom::doubles_need,
                        .second_pass = true,
                        .stabilized = true,
                        .cut = drop_tolerance,
                        .drop_tolerance = drop_tolerance,
                        .dropping = dropping,
                        .tolerance = tolerance};
    size = border(method, n, ia, ja, a, pcptr, pcind, pcval, data_size, modifications, reallocations);
    info = 0;
}

void pinicbl(int level, int unit, double drop_tolerance, int& diagonal_status, double& tolerance, int& dropping,
             double default_tolerance, int& flag, int stabilization) {
    // These are results for the caller and are set before the print, which shows the tolerance
    // among them.
    flag = 0;
    dropping = drop_absolute;
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    print_ic_input(level, unit, " ** ICBL input parameters **",
                   {drop_tolerance_line(drop_tolerance), {" Stabilization of diagonal entries:", stabilization}},
                   {.tolerance = tolerance});
}

void pinsicbl(int level, int unit, double drop_tolerance, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, int& flag) {
    flag = 0;
    dropping = drop_absolute;
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    print_ic_input(level, unit, " ** SICBL input parameters **", {drop_tolerance_line(drop_tolerance)},
                   {.tolerance = tolerance});
}

void pouticbl(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
              int reallocations, int info, precsum& summary) {
    // The format handed out is that of the factor after take_pivots, with reciprocal pivots on its
    // diagonal.
    const IcOutcome outcome{lower_cholesky_factor, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass, summary);
    print_ic_output(level, unit, " ** ICBL output parameters **", outcome, {}, {reallocations_line(reallocations)});
}

void poutsicbl(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
               int reallocations, int info, precsum& summary) {
    const IcOutcome outcome{lower_cholesky_factor, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass, summary);
    print_ic_output(level, unit, " ** SICBL output parameters **", outcome, {},
                    {reallocations_line(reallocations)});
}

}  // namespace torvenix
