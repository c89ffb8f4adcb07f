/*
 * Eliminates the columns in an order that is settled during the run: before each step a window of
 * `order` is searched for the largest diagonal product, and the winner moves to place k. Places
 * before k are final, so `order` guides the search and also records its result. Pivots are kept
 * twice, by step for the caller and by column for copying Z. Options are read from the summary and
 * counters are filed back into it.
 */
#include "kx4/ainv/right/threshold_pivoting.h"

#include <algorithm>
#include <cmath>

#include "kx4/ainv/right/prints.h"
#include "kx4/ainv/right/steps.h"
#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {

namespace {

void start_order(int n, cints ia, int initial_order, ints order) {
    if (initial_order != by_row_length || n < 1) return iseqs(n, 0, order);
    Array<int> lengths(n);
    rowlsrt(n, ia, order, lengths);
}

}  // namespace

int aipvdots(int n, int k, ints order, cints ia, cints ja, creals a, const dsfactor& z, aistep& step, int width) {
    // The window is clipped at n before k is added, so a huge width cannot overflow: n = 10, k =
    // 9, width = 5 gives 9 + min(4, 1) = 10.
    const int last = k + std::min(width - 1, n - k);
    int best = 0;
    double largest = 0;
    // The comparison is strict, so the first of equal products wins, and a window of zeros leaves
    // `best` at 0.
    for (int l = k; l <= last; ++l)
        if (const double size = std::abs(row_product(ia, ja, a, z, order(l), order(l), step)); size > largest) {
            largest = size;
            best = l;
        }
    // The search needs one product per column; the full set for the step is formed for the winner
    // alone.
    if (best == 0 || !ainvdots(ia, ja, a, z, order(best), step)) return 0;

    // Rotation keeps the order of the columns passed over: 7, 2, 9 with 9 as winner becomes 9, 7,
    // 2. Place best + 1 exists because the window ends before n.
    if (last < n) std::rotate(&order(k), &order(best), &order(best + 1));
    else std::swap(order(k), order(best));
    return order(k);
}

void ainvsrp2(int level, int& unit, int n, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
              Array<double>& zval, int& column_pool, int& row_pool, Array<double>& d, ints order, precsum& summary,
              double& tolerance, double& drop, int& diagonal_status, int& dropping, ainvfill& fill,
              int initial_order, int width, int& info) try {
    unit = run_report;
    tolerance = default_pivot_tolerance;
    drop += least_drop_tolerance;
    diagonal_status = summary.sdiagst;
    dropping = summary.sdrops;
    const bool scaled = diagonal_status == pivots_in_columns;

    RightLooking build(n, level == 2 ? 3 : level, screen, drop, dropping);  // no level shows every 100th step only
    raise_pools(n, ia, column_pool, row_pool);
    build.start(ia, ja, column_pool, row_pool);
    start_order(build.n, ia, initial_order, order);
    if (summary.sbanner > 0) write_line(screen, "   symmetric approximate inverse preconditioner");

    d = Array<double>(build.n);
    Array<double> by_column(build.n);
    build.run([&](int k) {
        // A width below 1 counts as 1, which leaves `order` as it was.
        const int column = aipvdots(n, k, order, ia, ja, a, build.z, build.step, std::max(width, 1));
        if (column == 0) report_numbered(structurally_singular, summary);
        summary.spivrow = summary.spivcol = column;
        aipvsym(build.z.columns, column, build.step, tolerance, build.fill.modifications, scaled);
        // Z keeps the column numbers of A, so copy_columns needs the pivot under `column`, whereas
        // the caller's d is indexed by step.
        d(k) = by_column(column) = scaled ? 1 : build.step.pivot;
        return column;
    });

    copy_columns(build.n, build.z.columns, diagonal_status, by_column, zptr, zind, zval);
    fill = build.counts(column_pool, row_pool);
    file_counts(fill, summary);
    // The counts must be filed in the summary before the largest fill and its step are cleared
    // here.
    fill.most = fill.step = info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("ainvsrp2"); }

}  // namespace torvenix
