/*
 * Computes Z from the rows of A and then W from its columns by running the same elimination twice
 * on one RightLooking object. The columns of Z are taken out of build.z before ainvini2 prepares
 * that storage for the second pass, so the two passes cannot be interleaved. One array of inverse
 * pivots serves both factors: the pass chosen by the diagonal source fills it, and the sorted
 * storage form writes it into both at the end.
 */
#include "kx4/ainv/right/nonsymmetric.h"

#include "kx4/ainv/right/steps.h"
#include "kx4/common/errors.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/pivots.h"

namespace torvenix {

namespace {

/// Makes the unit matrix in `build` the factor of a matrix given by rows. The pass that has room for the inverse
/// pivots keeps them.
ainvfill run_pass(RightLooking& build, cints ia, cints ja, creals a, bool scaled, reals inverse_pivots) {
    dspool &columns = build.z.columns, &rows = build.z.rows;
    const int n = build.n;
    columns.compactions = rows.compactions = 0;
    // The pass that keeps the pivots starts its count at n, for the ones of the unit matrix; the
    // other starts at 0.
    build.count_from(inverse_pivots.empty() ? 0 : n);
    build.run([&](int i) {
        if (!ainvdots(ia, ja, a, build.z, i, build.step)) fail_singular("ainvnr1");
        aipvrow(columns, i, build.step, smallest_pivot, build.fill.modifications, scaled);
        if (!inverse_pivots.empty()) inverse_pivots(i) = build.step.pivot;
        return i;
    });
    if (n > 0)  // the last column does not leave the row lists by itself
        for (const int row : columns.ind.part(columns.start(n), columns.len(n))) rows.empty(row);
    return build.counts();
}

}  // namespace

void ainvnr1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, int& column_pool, int& row_pool,
             Array<int>& zptr, Array<int>& zind, Array<double>& zval, Array<int>& wptr, Array<int>& wind,
             Array<double>& wval, int level, int unit, double drop_z, double drop_w, int diagonal_storage,
             int diagonal_source, int dropping, ainvfill& z, ainvfill& w) try {
    RightLooking build(n, level, unit, drop_z, dropping);
    Array<double> inverse_pivots(build.n);
    const bool scaled = diagonal_storage == pivots_in_columns, sorted = diagonal_storage == pivots_on_diagonal,
               from_z = diagonal_source == pivots_of_z;

    raise_pools(n, ia, column_pool, row_pool);
    build.start(ia, ja, column_pool, row_pool);
    if (level >= 2) write_line(screen, " compute nonsymmetric approximate inverse preconditioner");
    z = run_pass(build, ia, ja, a, scaled, from_z ? inverse_pivots : reals());
    take_columns(build.n, build.z.columns, sorted, zptr, zind, zval);

    ainvini2(n, ic, jc, build.z, room_by_pattern, room_by_pattern, extra_list_room);
    build.z.spare = 0;
    build.drop = drop_w;
    w = run_pass(build, ic, jc, ac, false, from_z ? reals() : inverse_pivots);
    take_columns(build.n, build.z.columns, sorted, wptr, wind, wval);

    // Pointers count from 1, so column j ends at zptr(j + 1) - 1: with pointers 1, 2, 4 column 2
    // ends at entry 3. This overwrites whatever the passes left there.
    if (sorted)
        for (int j = 1; j <= n; ++j) zval(zptr(j + 1) - 1) = wval(wptr(j + 1) - 1) = inverse_pivots(j);
    column_pool = build.z.columns.size;
    row_pool = build.z.rows.size;
} catch (const std::bad_alloc&) { fail_to_allocate("ainvnr1"); }

}  // namespace torvenix
