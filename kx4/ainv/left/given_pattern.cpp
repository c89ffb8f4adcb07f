/*
 * Builds approximate inverses whose columns can start or continue below the diagonal, by replacing
 * the `build` step of a conjugation, which prepares column i and returns its pivot. One variant
 * adds the next unit vector before the sweep and needs the pattern of the start basis times A in
 * advance. The other sweeps an ordinary column first and adds a unit vector only if the pivot
 * turns out small.
 */
#include "kx4/ainv/left/given_pattern.h"

#include "kx4/ainv/left/conjugation.h"
#include "kx4/common/errors.h"
#include "kx4/sparse/algebra.h"
#include "kx4/sparse/small_operators.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

constexpr Conjugation::Method given{"AINVSLI1", Products::stabilized, OwnIndex::may_drop, Growth::by_need};
constexpr Conjugation::Method changing{"AINVSLI2", Products::stabilized, OwnIndex::stays, Growth::by_need};

/// The pattern of Z0^T A for the bidiagonal basis Z0, by rows and by columns.
struct BasisTimesMatrix {
    // Row i of the product joins the columns of rows i and i + 1 of A: from {1, 3} and {2, 3}
    // comes {1, 2, 3}. The entries are counted first so that the index array has its exact length,
    // and the column form is the transpose of the row form.
    BasisTimesMatrix(int n, cints ia, cints ja) : row_ptr(n + 1), column_ptr(n + 1) {
        Array<int> basis_ptr(n + 1), basis_ind(2 * std::int64_t{n});
        Array<double> basis_val(basis_ind.size());
        bidpat(n, basis_ptr, basis_ind, basis_val);
        row_ind.resize(prdcnt(n, n, basis_ptr, basis_ind, ia, ja));
        prdpat(n, n, basis_ptr, basis_ind, ia, ja, row_ptr, row_ind);
        column_ind.resize(row_ind.size());
        trnrecp(n, n, row_ptr, row_ind, column_ptr, column_ind);
    }

    Array<int> row_ptr, row_ind, column_ptr, column_ind;
};

class BidiagonalStart : public Conjugation {
public:
    BidiagonalStart(const Compressed& a, const Options& options, Factor& z, const BasisTimesMatrix& pattern)
        : Conjugation(a, given, options, z, {pattern.row_ptr, pattern.row_ind},
                      {pattern.column_ptr, pattern.column_ind}) {}

private:
    double build(int i) override {
        begin(column, i, i);
        // The second unit vector has to be in place before the sweep, which then works on the
        // whole start vector. Column n has no successor and starts as e_n.
        if (i < n) {
            column.add_unit_vector(i + 1);
            partners.admit(i + 1);
        }
        sweep(column);
        return pivot(i);
    }
};

class ChangingPattern : public Conjugation {
public:
    ChangingPattern(const Compressed& a, const Options& options, Factor& z)
        : Conjugation(a, changing, options, z) {}

private:
    double build(int i) override {
        const double first_pivot = Conjugation::build(i);
        // Written as a negated comparison so that a pivot that is not a number is returned as it
        // is, without a change of the column.
        if (!(first_pivot < pivot_tolerance) || !find_untouched_row(i)) return first_pivot;
        if (column.holds(untouched)) stop_run(" Internal error in AINVSLI2");
        column.add_unit_vector(untouched);
        // The column has changed, so its pivot is computed again; there is no second sweep.
        return pivot(i);
    }
    /// The first row behind i without an entry left of column i. A row that fails once fails for all later i.
    bool find_untouched_row(int i) {
        for (untouched = std::max(untouched, i + 1); untouched <= n; ++untouched) {
            const cints row = a.indices(untouched);
            // Relies on sorted rows, where the first index is the smallest. For i = 3 a row {2, 5}
            // is refused and {3, 5} passes.
            if (row.empty() || row(1) >= i) return true;
        }
        return false;
    }

    // Kept from step to step, so the search resumes where it stopped and passes over the rows once
    // in the whole run; this needs i to increase.
    int untouched = 0;
};

}  // namespace

void AINVSLI1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& zsize, Array<double>& dinv, double tolerance, double drop,
              int& modifications, int status, int dropping, int& entries, int pattern, int& info) try {
    info = 0;
    announce_conjugation(level);
    // Keeps the doubling in the next line within the range of an int.
    if (n > std::numeric_limits<int>::max() / 2) fail_to_allocate(given.routine);
    zsize = std::max(zsize, 2 * std::max(n, 0));
    Factor z(given.routine, n, zptr, zind, zval, zsize);
    const Conjugation::Options options{{level, unit}, tolerance, drop, status, dropping};
    if (pattern == bidiagonal_start) {
        const BasisTimesMatrix partners(z.order(), ia, ja);
        BidiagonalStart({ia, ja, a}, options, z, partners).run(dinv, modifications, entries);
    } else {
        Conjugation({ia, ja, a}, given, options, z).run(dinv, modifications, entries);
    }
} catch (const std::bad_alloc&) { fail_to_allocate(given.routine); }

void AINVSLI2(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& zsize, Array<double>& dinv, double tolerance, double drop,
              int& modifications, int status, int dropping, int& entries, int& info) try {
    info = 0;
    announce_conjugation(level);
    Factor z(changing.routine, n, zptr, zind, zval, zsize);
    ChangingPattern({ia, ja, a}, {{level, unit}, tolerance, drop, status, dropping}, z)
        .run(dinv, modifications, entries);
} catch (const std::bad_alloc&) { fail_to_allocate(changing.routine); }

}  // namespace torvenix
