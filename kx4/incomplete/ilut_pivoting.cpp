/*
 * Factors A row by row while it reorders the columns. IlutRows eliminates a row, its pivot is
 * weighed against the largest entry of its part in U, and the two columns are exchanged if need be
 * before the row is stored. The order is shared through `perm` and `inverse`.
 */
#include "kx4/incomplete/ilut_pivoting.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ilut_rows.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/sparse/diagonal.h"

namespace torvenix {

void ilutp1(int n, cints ia, ints ja, creals a, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind,
            Array<double>& pcval, Array<int>& perm, int& data_size, double pivot_tolerance, double drop_tolerance,
            int& lsize, double& tolerance, int dropping) try {
    tolerance = smallest_pivot;
    lsize = std::max(lsize, 0);
    data_size = ilut_space(n, lsize, ia(n + 1) - 1);

    IluFactor factor(n, pcptr, pcdpos, pcind, pcval);
    getdgps(n, ia, ja, pcdpos);  // for its check of the rows
    Array<int> inverse(n);
    perm.resize(n);
    const PivotOrder order(perm, inverse);
    IlutRows rows(n, factor,
                  {.drop_tolerance = drop_tolerance,
                   .relative = session().mode("ilutp1").follow(dropping),
                   .extra = lsize,
                   .keeps_idle_multipliers = true},
                  order);
    for (int i = 1; i <= n; ++i) {
        const int entries = ia(i + 1) - ia(i);
        rows.compute(i, ja.part(ia(i), entries), a.part(ia(i), entries));
        const int largest = rows.row.largest();
        const double largest_size = std::abs(rows.row.upper_values()(largest));
        // Negated, so that a NaN pivot is exchanged too. With a pivot tolerance of 0.1 and a
        // largest entry of 5, a pivot of 0.4 gives way.
        if (!(largest_size * pivot_tolerance + tolerance < std::abs(rows.row.pivot()))) rows.row.exchange(largest);
        rows.store(i, tolerance);
    }
    // Only now, since each compute() above reads `ja` in the old numbers.
    order.renumber(ja.part(1, ia(n + 1) - 1));
    order.renumber(pcind.part(1, pcptr(n + 1) - 1));
} catch (const std::bad_alloc&) { fail_to_allocate("ilutp1"); }

}  // namespace torvenix
