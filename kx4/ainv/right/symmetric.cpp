/*
 * Runs the same right-looking elimination for three builders, which differ mainly in the kernel
 * that forms the products of column i. Each builder raises `drop` and the pools, lets `start` set
 * up the structures, and passes its kernel to `conjugate`, where kernel and pivot step communicate
 * through build.step. The finished columns are then copied out to zptr, zind and zval. The
 * counters are read after the run, because the run changes them.
 */
#include "kx4/ainv/right/symmetric.h"

#include "kx4/ainv/right/steps.h"
#include "kx4/common/errors.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

/// All steps in natural order, with products(i) as their first half; returns 1/p, or ones with pivots_in_columns.
template <class Products>
Array<double> conjugate(RightLooking& build, std::string_view routine, double& tolerance, int diagonal_status,
                        Products products) {
    // With scaled columns the pivots are already inside Z, so d is filled with ones and a later
    // multiplication by d changes nothing.
    const bool scaled = diagonal_status == pivots_in_columns;
    Array<double> d(build.n);
    tolerance = 0;
    if (build.level >= 2) write_line(screen, " compute symmetric right-looking ainv preconditioner");
    build.run([&](int i) {
        // The products have to be in build.step before aipvsym takes the pivot from it, so a
        // column without them is reported first.
        if (!products(i)) fail_singular(routine);
        aipvsym(build.z.columns, i, build.step, tolerance, build.fill.modifications, scaled);
        d(i) = scaled ? 1 : build.step.pivot;
        // In natural order the column eliminated in step i is i itself; ainvsrp2 returns a
        // different number at this place.
        return i;
    });
    return d;
}

}  // namespace

void ainvsr1(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& column_pool, int& row_pool, Array<double>& d, double& tolerance,
             double& drop, int diagonal_status, int dropping, ainvfill& fill, int& info) try {
    // This comes before the construction of `build`, which receives the raised value. A drop of 0
    // becomes positive, while one such as 0.1 is unchanged after rounding.
    drop += least_drop_tolerance;
    RightLooking build(n, level, unit, drop, dropping);
    raise_pools(n, ia, column_pool, row_pool);
    build.start(ia, ja, column_pool, row_pool);
    d = conjugate(build, "ainvsr1", tolerance, diagonal_status,
                  [&](int i) { return ainvdots(ia, ja, a, build.z, i, build.step); });
    copy_columns(build.n, build.z.columns, diagonal_status, d, zptr, zind, zval);
    fill = build.counts(column_pool, row_pool);
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("ainvsr1"); }

void ainvsr2(int level, int unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, int& column_pool, int& row_pool, double& tolerance, double& drop,
             int diagonal_status, int dropping, ainvfill& fill, int& info) try {
    drop += least_drop_tolerance;
    RightLooking build(n, level, unit, drop, dropping);
    raise_pools(n, ia, column_pool, row_pool);
    build.start(ia, ja, column_pool, row_pool);
    // d stays local because this builder has no parameter for it, but copy_columns still needs it
    // for the chosen diagonal form.
    const Array<double> d = conjugate(build, "ainvsr2_s", tolerance, diagonal_status,
                                      [&](int i) { return saidots(ia, ja, a, build.z, i, build.step, drop); });
    copy_columns(build.n, build.z.columns, diagonal_status, d, zptr, zind, zval);
    fill = build.counts(column_pool, row_pool);
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("ainvsr2"); }

void ainrq1(int level, int unit, int m, int n, cints ia, cints ja, creals, cints ic, cints jc, creals ac,
            Array<int>& zptr, Array<int>& zind, Array<double>& zval, int& column_pool, int& row_pool,
            Array<double>& d, double& tolerance, double& drop, int diagonal_status, int dropping, ainvfill& fill,
            int& info) try {
    drop += least_drop_tolerance;
    RightLooking build(n, level, unit, drop, dropping, m);
    raise_pools(m, ia, column_pool, row_pool);
    build.start(leading_rows(m, n, ia), ja, column_pool, row_pool);
    d = conjugate(build, "ainrq1", tolerance, diagonal_status,
                  [&](int i) { return aiaxcol(ia, ja, ic, jc, ac, build.z, i, build.step, drop); });
    // The reciprocals from `conjugate` are turned back into pivots, so 0.25 becomes 4; the ones of
    // the scaled form stay ones.
    for (double& pivot : d) pivot = 1 / pivot;
    copy_columns(build.n, build.z.columns, diagonal_status, d, zptr, zind, zval);
    // copy_columns was given p here, not 1/p, so the last entry of each column is overwritten with
    // the reciprocal. That entry lies just before the next column: with zptr(j + 1) = 8 it is
    // number 7.
    if (diagonal_status == pivots_on_diagonal)
        for (int j = 1; j <= n; ++j) zval(zptr(j + 1) - 1) = 1 / d(j);
    zind.resize(2 * zind.size());
    zval.resize(2 * zval.size());
    fill = build.counts(column_pool, row_pool);
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("ainrq1"); }

}  // namespace torvenix
