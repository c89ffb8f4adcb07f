#include "kx4/ainv/left/dynamic_pivoting.h"

#include <numeric>

#include "kx4/ainv/left/conjugation.h"
#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

constexpr Conjugation::Method pivoting{"AINVSLP1", Products::by_row, OwnIndex::may_drop, Growth::by_need};

/// The pattern of A with its rows numbered by the steps at which they become pivots. Its columns are sorted at all
/// times: rows that have no step yet stand behind the others, as n + 1.
class PivotedPattern {
public:
    PivotedPattern(int n, cints cp, cints ci)
        : entries(n > 0 ? cp(n + 1) - 1 : 0),
          cp(cp),
          given_ptr(n + 1),
          given_ind(entries),
          row_ptr(n + 1),
          row_ind(entries),
          steps(entries, n + 1),
          next_place(cp.part(1, n)),
          order(n) {
        if (n > 0) trnrecp(n, n, cp, ci, given_ptr, given_ind);
        row_ptr(1) = 1;
    }

    Compressed rows() const { return {row_ptr, row_ind}; }
    Compressed columns() const { return {cp, steps}; }
    int pivot_of(int step) const { return order(step); }

    void take(int step, int index) {
        order(step) = index;
        int end = row_ptr(step);
        for (const int column : Compressed{given_ptr, given_ind}.indices(index)) {
            row_ind(end++) = column;
            steps(next_place(column)++) = step;
        }
        row_ptr(step + 1) = end;
    }
    /// The columns with the rows' own numbers again, after the last step.
    void write_columns(ints ci) const {
        for (int p = 1; p <= entries; ++p) ci(p) = order(steps(p));
    }

private:
    int entries;
    cints cp;
    Array<int> given_ptr, given_ind;  // rows by index
    Array<int> row_ptr, row_ind;      // rows by step
    Array<int> steps, next_place;     // the columns, and where the next step goes in each
    Array<int> order;
};

class DynamicPivoting : public Conjugation {
public:
    DynamicPivoting(const Compressed& a, const Options& options, Factor& z, PivotedPattern& pattern)
        : Conjugation(a, pivoting, options, z, pattern.rows(), pattern.columns()), pattern(pattern), next(n) {
        std::iota(next.begin(), next.end(), 2);
    }

private:
    int step(int i) override {
        for (int* link = &first;; link = &next(*link)) {
            const int candidate = *link;
            begin(column, candidate, i);
            sweep(column);
            const double p = pivot(candidate);
            const bool small = p < pivot_tolerance;
            if (small && progress.level >= 2) write_line(screen, i, " Pivot change");
            if (!small || next(candidate) > n) {
                *link = next(candidate);
                pattern.take(i, candidate);
                finish(i, raised(p));
                return 1;
            }
            column.finish();
        }
    }
    void conjugate(WorkColumn& x, int j) override { subtract(x, d(j) * row_product(x, pattern.pivot_of(j)), j); }

    double raised(double pivot) {
        const double taken = usable(std::fmax(std::abs(pivot), pivot_tolerance));
        modifications += taken != pivot;
        return taken;
    }

    PivotedPattern& pattern;
    int first = 1;    // of the indices that remain,
    Array<int> next;  // linked in increasing order; n + 1 ends the list
};

}  // namespace

void AINVSLP1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& zsize, Array<double>& dinv, cints cp, ints ci, double tolerance,
              double drop, int& modifications, int status, int dropping, int& entries, int& info) try {
    info = 0;
    announce_conjugation(level);
    Factor z(pivoting.routine, n, zptr, zind, zval, zsize);
    PivotedPattern pattern(z.order(), cp, ci);
    DynamicPivoting({ia, ja, a}, {{level, unit}, tolerance, drop, status, dropping}, z, pattern)
        .run(dinv, modifications, entries);
    pattern.write_columns(ci);
} catch (const std::bad_alloc&) { fail_to_allocate(pivoting.routine); }

}  // namespace torvenix
