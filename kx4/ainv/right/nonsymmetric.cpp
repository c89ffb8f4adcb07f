#include "kx4/ainv/right/nonsymmetric.h"

#include "kx4/ainv/factor_storage.h"
#include "kx4/ainv/right/kernels.h"
#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/sparse/dynamic_update.h"

namespace torvenix {

namespace {

constexpr int largest_pool = std::numeric_limits<int>::max() - 1;

/// What both passes share.
struct Biconjugation {
    int n, level, unit, dropping;
    aistep step;
    Array<double> inverse_pivots;
    dsfactor factor = {};

    /// Makes the unit matrix in `factor` the factor of a matrix given by rows. One of the passes keeps its pivots.
    void run(cints ia, cints ja, creals a, double tolerance, bool scaled, bool keeps_pivots, ainvfill& fill) {
        fill = {};
        factor.columns.compactions = factor.rows.compactions = 0;
        factor.entries = keeps_pivots ? n : 0;
        int active = factor.entries;
        for (int i = 1; i <= n; ++i) {
            if (!ainvdots(ia, ja, a, factor, i, step)) fail("ainvnr1", " matrix is structurally singular", 1041);
            aipvrow(factor.columns, i, step, smallest_pivot, fill.modifications, scaled);
            if (keeps_pivots) inverse_pivots(i) = step.pivot;
            if (i == n) {  // the last column does not leave the row lists by itself
                const dspool& columns = factor.columns;
                for (const int row : columns.ind.part(columns.start(n), columns.len(n))) factor.rows.empty(row);
                break;
            }

            const int before = factor.entries;
            active -= factor.columns.len(i);
            if (level == 2 && i % 100 == 0 || level >= 3) write_line(unit, " nit =", i, " fill = ", before);
            dsupd7(factor, {level, n, i, i, step.pind, step.pval, step.pn, step.jlist, step.mult, step.nj,
                            tolerance, dropping, step.w});
            active += factor.entries - before;
            if (active > fill.most) {
                fill.most = active;
                fill.step = i;
            }
        }
        fill.size = factor.entries;
        fill.column_compactions = factor.columns.compactions;
        fill.row_compactions = factor.rows.compactions;
    }
};

}  // namespace

void ainvnr1(int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, int& column_pool, int& row_pool,
             Array<int>& zptr, Array<int>& zind, Array<double>& zval, Array<int>& wptr, Array<int>& wind,
             Array<double>& wval, int level, int unit, double drop_z, double drop_w, int diagonal_storage,
             int diagonal_source, int dropping, ainvfill& z, ainvfill& w) try {
    Biconjugation pass{n, level, unit, dropping, aistep(n), Array<double>(n)};
    dsfactor& factor = pass.factor;
    const int least = static_cast<int>(std::min<std::int64_t>(3 * (std::int64_t{ia(n + 1)} - 1), largest_pool));
    factor.columns.size = std::max(least, column_pool);
    factor.rows.size = std::max(least, row_pool);
    const bool scaled = diagonal_storage == 1, sorted = diagonal_storage == 0, from_z = diagonal_source == 0;

    ainvini1(n, ia, ja, factor, room_by_pattern, room_by_pattern, 5);
    if (level >= 2) write_line(0, " compute nonsymmetric approximate inverse preconditioner");
    factor.spare = 1;
    pass.run(ia, ja, a, drop_z, scaled, from_z, z);
    take_columns(n, factor.columns, sorted, zptr, zind, zval);

    ainvini2(n, ic, jc, factor, room_by_pattern, room_by_pattern, 5);
    factor.spare = 0;
    pass.run(ic, jc, ac, drop_w, false, !from_z, w);
    take_columns(n, factor.columns, sorted, wptr, wind, wval);

    if (sorted)
        for (int j = 1; j <= n; ++j) zval(zptr(j + 1) - 1) = wval(wptr(j + 1) - 1) = pass.inverse_pivots(j);
    column_pool = factor.columns.size;
    row_pool = factor.rows.size;
} catch (const std::bad_alloc&) { fail("ainvnr1", " allocation error", 8); }

}  // namespace torvenix
