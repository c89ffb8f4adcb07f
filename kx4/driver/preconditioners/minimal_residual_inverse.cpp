// Approximate inverses by a few iterations on each column.
#include <algorithm>

#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/inverse/minimal_residual.h"
#include "kx4/inverse/sparse_iterations.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

/// Steps for a column where the caller leaves them open.
int steps(const precpar& asked) { return asked.pmaxstp > 0 ? asked.pmaxstp : 5; }

/// Stores an inverse that came by columns in rows.
void keep_by_rows(Build& build, cints mp, cints mi, creals mv) {
    prcobj& p = build.preconditioner;
    // sorted_columns exchanges the two ways of storing. Given an inverse by columns it returns the
    // same inverse by rows, which is what apply_rows needs; the member names of Columns do not
    // matter here.
    Columns rows = sorted_columns(build.n, mp, mi, mv);
    // Swapping hands the arrays over without copying their entries; what the preconditioner held
    // before goes away with the local object.
    p.pcptr.swap(rows.ptr);
    p.pcind.swap(rows.ind);
    p.pcval.swap(rows.val);
    build.built(apply_rows, by_products, 0, p.pcptr(build.n + 1) - 1);
    prcbmr(build.summary, build.reals);
}

}  // namespace

void build_minimal_residual(Build& build) {
    const matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    const int n = build.n;
    const Columns columns = sorted_columns(n, m.mrowp, m.mcoli, m.mvals);
    int start, dropping;
    mraidef(start, dropping);
    Array<int> mp, mi;
    Array<double> mv;
    // One below the largest int, so that adding 1 to it still does not overflow.
    constexpr int no_limit = std::numeric_limits<int>::max() - 1;
    mrai1(n, columns.ptr, columns.ind, columns.val, mp, mi, mv, no_limit, start, steps(asked), dropping,
          asked.plsize, asked.pcoltol, asked.pdrop, 0.0, build.level(), build.unit());
    keep_by_rows(build, mp, mi, mv);
}

void build_self_preconditioned(Build& build) {
    const matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    // With n = 100, a plsize of 0 becomes 1 and one of 500 becomes 100. Each column thus has room
    // for its starting entry and never for more than n.
    const int n = build.n, longest = std::clamp(asked.plsize, 1, n);
    const Columns columns = sorted_columns(n, m.mrowp, m.mcoli, m.mvals);

    // Both X and the right-hand side begin as the identity; X has room for `longest` entries in each column.
    const std::int64_t room = std::int64_t{n} * longest;
    Array<int> count(n, 1), rows(room), unit_ptr(n + 1), unit_rows(n);
    Array<double> values(room), unit_values(n, 1.0);
    for (int j = 1; j <= n; ++j) {
        // Column j owns the places from (j - 1) * longest + 1 to j * longest: with longest = 4,
        // column 3 begins at 9. The product is formed in 64 bits because it can exceed an int.
        const std::int64_t first = std::int64_t{j - 1} * longest + 1;
        rows(first) = unit_rows(j) = unit_ptr(j) = j;
        values(first) = 1;
    }
    unit_ptr(n + 1) = n + 1;
    constexpr int sweeps = 5, not_by_itself = 0;
    // keep_by_rows does not touch info, so the status returned here is still there for the caller
    // at the end.
    build.info =
        spgminv(n, n, columns.ptr, columns.ind, columns.val, count, rows, values, unit_ptr, unit_rows, unit_values,
                longest, asked.pdrop, sweeps, steps(asked), spg_minimal_residuals, not_by_itself);

    // The gaps between the columns are closed in place. With longest = 4 and counts 2 and 3,
    // places 5 to 7 move to 3 to 5 and mp becomes 1, 3, 6. As long as no count exceeds longest,
    // size never passes place, so no entry is overwritten before it has been read.
    Array<int> mp(n + 1);
    int size = 0;
    for (int j = 1; j <= n; ++j) {
        mp(j) = size + 1;
        for (int k = 1; k <= count(j); ++k) {
            const std::int64_t place = std::int64_t{j - 1} * longest + k;
            ++size;
            rows(size) = rows(place);
            values(size) = values(place);
        }
    }
    mp(n + 1) = size + 1;
    keep_by_rows(build, mp, rows, values);
}

}  // namespace torvenix
