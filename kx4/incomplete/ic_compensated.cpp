/*
 * Factors row by row through factor_growing_rows, as icvl does, but carries a working diagonal
 * along. That array is shared by the row loop and its callback, which compensates the pivot for
 * rejected entries before it applies the floor.
 */
#include "kx4/incomplete/ic_compensated.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rows.h"

namespace torvenix {

void ICAJ(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, double tolerance, int& modifications, double rejection, int& size, int& reallocations,
          int& info) try {
    const UpperRows matrix{n, ia, ja, a};
    const PivotFloor floor{tolerance, modifications};
    Array<double> diagonal = matrix.diagonal_times(1);
    // A short length is raised here, not refused as in icvl: 50 entries and a length of 20 give
    // 60, a length of 200 stays. The sum is formed in 64 bits, so it cannot overflow an int.
    FactorRoom room(n, std::max<std::int64_t>(matrix.entries() + std::int64_t{10}, data_size));
    IcRows rows(n, pcptr, pcind, pcval);
    size = factor_growing_rows("ICAJ", matrix, rows, diagonal, room, [&](int, double pivot) {
        // Compensation comes first, so the floor judges the final pivot. With a rejection of 0.1
        // and diagonal entries 4 and 1 the bound on the square is 0.04: an entry 0.1 is rejected,
        // 0.3 is stored.
        return floor(rows.compensate(pivot, diagonal, rejection));
    });
    room.report(data_size, reallocations);
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("ICAJ"); }

void pinicaj(int level, int unit, double rejection, int& diagonal_status, double& tolerance, int& dropping,
             double default_tolerance) {
    dropping = drop_absolute;
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    print_ic_input(level, unit, " ** IC Ajiz-Jennings input parameters **",
                   {{" Ajiz-Jennings rejection parameter:", rejection}},
                   {.tolerance = tolerance, .shows_diagonal_status = true});
}

void pouticaj(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
              int reallocations, int info, precsum& summary) {
    const IcOutcome outcome{apply_ict, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass, summary);
    print_ic_output(level, unit, " ** IC Ajiz-Jennings output parameters **", outcome, {},
                    {reallocations_line(reallocations)});
}

}  // namespace torvenix
