/*
 * Computes an incomplete triangular factor L by running a right-looking approximate inverse
 * construction and keeping what its steps produce. In `collect`, step i first forms its products
 * with the unfinished columns of Z, then settles the pivot, then appends pivot and multipliers to
 * L, and only after that updates Z from the same step data. The two drivers share this path and
 * differ in the callback that forms the products, from a symmetric A or from A^T A. The print
 * routines also set defaults and output codes, so they matter even when they print nothing.
 */
#include "kx4/inverse/robust/right_looking.h"

#include <cmath>

#include "kx4/ainv/right/steps.h"
#include "kx4/ainv/symmetric_prints.h"
#include "kx4/common/errors.h"
#include "kx4/common/prints.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/preconditioner/reported_length.h"

namespace torvenix {

namespace {

/// L, as it collects the multipliers of the steps.
struct Multipliers {
    // Passed to the failure routine, so that an error names the driver that was called. The arrays
    // and `size` are references to the caller's objects, so L grows in place.
    std::string_view routine;
    Array<int>&ptr, &ind;
    Array<double>& val;
    int& size;
    double drop;

    int entries() const { return static_cast<int>(ind.size()); }

    /// Column i of n. There is room for all candidates, whether they are kept or not.
    void store(std::int64_t n, std::int64_t i, const aistep& step) try {
        ReportedLength room(size);
        room.make_room(ind.size() + 1 + step.nj,
                       [&](std::int64_t length) { return std::min(length, (n * n - i * (i - 1) + 1) / 2); });
        size = room.reported();
        // Positions are ints, and `ptr` gets entries() + 1, which must still fit. The throw ends
        // in the handler below and is reported as lack of space, like a failed allocation.
        if (ind.size() + 1 + step.nj >= std::numeric_limits<int>::max()) throw std::bad_alloc();

        // The pivot goes in whatever its magnitude, so a column has at least one entry and its
        // first value belongs to the diagonal.
        ind.append(static_cast<int>(i));
        val.append(step.pivot);
        // A multiplier equal to `drop` in magnitude is kept. With `drop` 0.1 and multipliers 0.5,
        // 0.01 and -0.2 in column 1, L gets three entries and ptr(2) becomes 4. `step` itself is
        // left alone, since the update of Z still works from it.
        for (int t = 1; t <= step.nj; ++t)
            if (std::abs(step.mult(t)) >= drop) {
                ind.append(step.jlist(t));
                val.append(step.mult(t));
            }
        ptr(i + 1) = entries() + 1;
    } catch (const std::bad_alloc&) { fail_for_space(routine); }

    /// All steps, with products(i) as their first half.
    template <class Products>
    riffill collect(RightLooking& build, int& column_pool, int& row_pool, bool scaled, Products products) {
        // `store` writes only ptr(i + 1), so ptr(1) has to get its 1 here.
        ptr = Array<int>(build.n + 1, 1);
        // Positions follow from ind.size(), so entries left from an earlier factor would shift the
        // whole new one.
        release(ind, val);
        if (build.level > 0) write_line(screen, "   compute symmetric right-looking rif preconditioner");
        int inverse_size = 0;
        build.run(
            [&](int i) {
                // A false result is reported before the pivot of the step is used.
                if (!products(i)) fail_singular(routine);
                // This has to precede `store`, which copies the pivot and the multipliers as they
                // stand. The limit is smallest_pivot itself, the value the drivers also hand back
                // as `tolerance`.
                aipvsym(build.z.columns, i, build.step, smallest_pivot, build.fill.modifications, scaled);
                store(build.n, i, build.step);
                return i;
            },
            [&](int i, int column) {
                build.show_progress(i, " fill_sainv = ", build.z.entries, " fill_ic = ", entries());
                // Z changes only after column i of L is stored, and the total noted next counts
                // both as they are after the update.
                dsupd4(build.z, build.update(i, column));
                // The share of Z is taken at the step with the largest total, not at its own peak:
                // with Z and L at 5 + 3 entries and later at 4 + 6, it ends as 4.
                if (build.note_size(i, build.z.entries + entries())) inverse_size = build.z.entries;
            });
        riffill fill{build.counts(column_pool, row_pool), inverse_size};
        fill.size = entries();
        return fill;
    }
};

void print_input(int level, int unit, std::string_view heading, double drop, double inverse_drop, int size,
                 int& diagonal_status, double& tolerance, int& dropping, double default_tolerance,
                 double& auxiliary) {
    // The settings are overwritten before the block is built, so it shows the defaults and not
    // what the caller passed. `auxiliary` is set but not shown.
    reset_conjugation(diagonal_status, tolerance, dropping, default_tolerance);
    auxiliary = 0.1;
    print_block(level, unit, heading,
                {
                    {" drop tolerance for rif:", drop},
                    {" drop tolerance for related sainv:", inverse_drop},
                    {" preconditioner diagonal status:", diagonal_status},
                    {" tolerance for diagonal modifications:", tolerance},
                    {" initial size of preconditioner data structures:", size},
                });
}

void print_output(int level, int unit, std::string_view heading, int& format, int& pcclass, int pool, int size,
                  const riffill& fill, int info) {
    format = robust_factor_by_columns;
    pcclass = by_products;
    // Some labels are worded differently on the screen and on other units, and the row for the
    // related sainv carries the same switch.
    const bool on_screen = unit == screen;
    print_block(
        level, unit, heading,
        {
            {" preconditioner format on output:", format},
            {" preconditioner class on output:", pcclass},
            {" number of diagonal modifications:", fill.modifications},
            {" final size of preconditioner data structures:", size},
            {on_screen ? " final size of sainv data structures:" : " final size of sainv data structures", pool},
            {on_screen ? " maximum size of total fill-in:   " : " maximum size of fill-in:          ", fill.most},
            {"         reached in step          ", fill.step},
            {"         for related sainv:       ", fill.inverse_size},
            {" no. of col garbage collections:  ", fill.column_compactions},
            {" no. of row garbage collections:  ", fill.row_compactions},
            {" size of the preconditioner:      ", fill.size},
            {" size of the related sainv:       ", fill.inverse_size, !on_screen},
            {" info status of the preconditioner computation:", info},
        });
}

}  // namespace

void rifsr(int level, int unit, int n, cints ia, cints ja, creals a, int& column_pool, int& row_pool,
           Array<int>& lptr, Array<int>& lind, Array<double>& lval, int& size, double& tolerance, double drop,
           double& inverse_drop, int diagonal_status, int dropping, riffill& fill, int& info) try {
    // The incoming `tolerance` is not read. `inverse_drop` is raised at every call, so a value
    // that is passed back in is raised again.
    tolerance = smallest_pivot;
    inverse_drop += least_drop_tolerance;
    RightLooking build(n, level, unit, inverse_drop, dropping);
    build.start(ia, ja, column_pool, row_pool);
    Multipliers l{"rifsr", lptr, lind, lval, size, drop};
    fill = l.collect(build, column_pool, row_pool, diagonal_status == pivots_in_columns,
                     [&](int i) { return saidots(ia, ja, a, build.z, i, build.step, build.drop); });
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("rifsr"); }

void rifsrnr(int level, int unit, int m, int n, cints ia, cints ja, creals, cints ic, cints jc, creals ac,
             int& column_pool, int& row_pool, Array<int>& lptr, Array<int>& lind, Array<double>& lval, int& size,
             double& tolerance, double drop, double& inverse_drop, int diagonal_status, int dropping, riffill& fill,
             int& info) try {
    tolerance = smallest_pivot;
    inverse_drop += least_drop_tolerance;
    // The order of the factor is n, since A^T A is n by n; m is passed besides, because A need not
    // be square.
    RightLooking build(n, level, unit, inverse_drop, dropping, m);
    build.start(leading_rows(m, n, ia), ja, column_pool, row_pool);
    Multipliers l{"rifsrnr", lptr, lind, lval, size, drop};
    // The callback takes the pattern of A by rows, but its values only by columns.
    fill = l.collect(build, column_pool, row_pool, diagonal_status == pivots_in_columns,
                     [&](int i) { return aiaxcol(ia, ja, ic, jc, ac, build.z, i, build.step, build.drop); });
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("rifsrnr"); }

void pinrifr(int level, int unit, double drop, double inverse_drop, int size, int& diagonal_status,
             double& tolerance, int& dropping, double default_tolerance, double& auxiliary) {
    print_input(level, unit, " ** right-looking rif input parameters **", drop, inverse_drop, size, diagonal_status,
                tolerance, dropping, default_tolerance, auxiliary);
}

void pinrifn(int level, int unit, double drop, double inverse_drop, int size, int& diagonal_status,
             double& tolerance, int& dropping, double default_tolerance, double& auxiliary) {
    print_input(level, unit, " ** right-looking rif for nr input parameters **", drop, inverse_drop, size,
                diagonal_status, tolerance, dropping, default_tolerance, auxiliary);
}

void poutrifr(int level, int unit, int& format, int& pcclass, int pool, int size, const riffill& fill, int info) {
    print_output(level, unit, " ** right-looking rif output parameters **", format, pcclass, pool, size, fill,
                 info);
}

void poutrifn(int level, int unit, int& format, int& pcclass, int pool, int size, const riffill& fill, int info) {
    print_output(level, unit, " ** right-looking rif for nr output parameters **", format, pcclass, pool, size,
                 fill, info);
}

}  // namespace torvenix
