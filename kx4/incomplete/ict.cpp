/*
 * Computes incomplete Cholesky factors row by row, with two ways of limiting a row, and prints
 * their input and output. Both factorizations wrap the matrix as `UpperRows`, derive a
 * `PivotFloor` from it and hand `factor_rows` a callback. For a row i the callback first shortens
 * the row in `IcRows`, then returns the pivot to use. Running out of memory inside either one ends
 * in `fail_to_allocate` under its own name.
 */
#include "kx4/incomplete/ict.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rows.h"

namespace torvenix {

void ICT(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
         int& data_size, double tolerance, int gill_murray, int& modifications, double drop_tolerance, int lsize,
         int diagonal_status, int dropping, int& size, int& info) try {
    if (diagonal_status != pivots_on_diagonal) fail_traced("ICT", 2001);
    info = 0;
    // A negative `lsize` counts as 0, which leaves a row as many entries as the matrix row has.
    // The parameter is a copy, so the caller's value stays.
    lsize = std::max(lsize, 0);
    const UpperRows matrix{n, ia, ja, a};
    // Summed in 64 bits, because n * lsize can exceed an int before `saturated` narrows it. With n
    // = 100 and `lsize` 5 it is 600 plus the matrix entries.
    data_size = saturated(n + std::int64_t{n} * lsize + matrix.entries());
    const bool relative = session().mode("ICT").follow(dropping);
    const PivotFloor floor = PivotFloor::of(matrix, tolerance, gill_murray, modifications);
    IcRows rows(n, pcptr, pcind, pcval);
    size = factor_rows(matrix, rows, {}, [&](int i, double pivot) {
        // The difference of the pointers counts the diagonal, hence the - 1. A matrix row of 5
        // stored entries with `lsize` 10 may keep 14 right of the diagonal.
        rows.drop(matrix.threshold(i, drop_tolerance, relative), std::int64_t{lsize} + ia(i + 1) - ia(i) - 1);
        return floor(pivot);
    });
} catch (const std::bad_alloc&) { fail_to_allocate("ICT"); }

void ICT2(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, cints row_limits, double tolerance, int gill_murray, int& modifications,
          double drop_tolerance, int diagonal_status, int dropping, int& size, int& info) try {
    if (diagonal_status != pivots_on_diagonal) fail_traced("ICT2", 2001);
    info = 0;
    const UpperRows matrix{n, ia, ja, a};
    data_size = saturated(std::int64_t{data_size} + n);
    const bool relative = session().mode("ICT2").follow(dropping);
    const PivotFloor floor = PivotFloor::of(matrix, tolerance, gill_murray, modifications);
    IcRows rows(n, pcptr, pcind, pcval);
    size = factor_rows(matrix, rows, {}, [&](int i, double pivot) {
        // Tested before `drop`, so the row counts at its size before shortening. If the caller
        // gave 1000 and n is 100, `data_size` is now 1100; a row with pcptr(i) = 900 and size 101
        // fails, since 1101 > 1100.
        if (std::int64_t{pcptr(i)} + rows.size() + n > data_size) fail_for_capacity("ICT2");
        // The caller's limit includes the diagonal, that of `drop` does not: 6 becomes 5, while 1,
        // 0 or a negative limit leaves the diagonal alone.
        rows.drop(matrix.threshold(i, drop_tolerance, relative), std::max(row_limits(i), 1) - 1);
        return floor(pivot);
    });
} catch (const std::bad_alloc&) { fail_to_allocate("ICT2"); }

void pinict(int level, int unit, double drop_tolerance, int lsize, int& diagonal_status, double& tolerance,
            int& dropping, double default_tolerance, int& gill_murray) {
    gill_murray = without_gill_murray;
    dropping = drop_absolute;
    diagonal_status = pivots_on_diagonal;
    // Has to precede the print, which receives a copy of `tolerance`.
    tolerance = default_tolerance;
    print_ic_input(level, unit, " ** ICT input parameters **",
                   {drop_tolerance_line(drop_tolerance), lsize_line(lsize)},
                   {.tolerance = tolerance, .shows_diagonal_status = true, .shows_gill_murray = true});
}

void poutict(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size, int info,
             precsum& summary) {
    // One outcome serves both the caller's variables and the print, so they agree. `hand_out` does
    // not depend on `level` or `unit`.
    const IcOutcome outcome{apply_ict, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass, summary);
    print_ic_output(level, unit, " ** ICT output parameters **", outcome);
}

}  // namespace torvenix
