/*
 * Factors a matrix row by row while a second, disposable matrix keeps the medium entries for later
 * updates. Each driver supplies a `select` that floors the pivot and splits the row; the shared
 * loop gathers the earlier rows, asks for room, calls `select` and stores what stays. The split
 * has to run once in every row, even if nothing goes to the error matrix, because it also closes
 * that matrix's row, whose end later updates read. The error matrix lives inside `IcRows` and goes
 * with it, so only its counts come back.
 */
#include "kx4/incomplete/ic_two_level.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rows.h"

namespace torvenix {

namespace {

/// What comes back about the factor, or about the error matrix.
struct Counts {
    // `space` goes in as the length to start from and comes back as the length reached; the other
    // two are results only.
    int &space, &size, &reallocations;
};

template <class Select>
void factor_on_two_levels(std::string_view routine, const UpperRows& matrix, IcRows& rows, creals running,
                          Counts factor, Counts errors, Select select) {
    if (factor.space <= matrix.entries()) fail_for_space(routine);
    FactorRoom room(matrix.n, factor.space), error_room(matrix.n, errors.space);
    factor.size = factor_growing_rows(routine, matrix, rows, running, room, [&](int i, double pivot) {
        // Counted before `select` drops anything, when each candidate may still go to the error
        // matrix. With 10 entries there and 4 candidates, `last` is 14, and a reported length of
        // 15 or less grows. The arrays themselves grow in `IcRows`.
        const std::int64_t last = rows.error_size() + rows.size();
        error_room.ask(i, last + 1, last);
        return select(i, pivot);
    });
    errors.size = static_cast<int>(rows.error_size());
    room.report(factor.space, factor.reallocations);
    error_room.report(errors.space, errors.reallocations);
}

double effective_rejection(double rejection, double drop_tolerance) {
    // For a drop tolerance of 0.1, a rejection of 0.05 stays, while 0 and 0.2 both give 0.01. The
    // input print uses the same rule, so it shows the value that the factorization works with.
    return rejection > 0 && rejection <= drop_tolerance ? rejection : drop_tolerance * drop_tolerance;
}

void print_two_levels(int level, int unit, std::string_view heading, const IcOutcome& outcome, int reallocations,
                      Counts errors) {
    print_ic_output(level, unit, heading, outcome, {{" Final size of the error matrix workspace:", errors.space}},
                    {
                        {" Size of the error matrix:", errors.size},
                        reallocations_line(reallocations),
                        {" Number of workspace reallocations:", errors.reallocations},
                    });
}

}  // namespace

void ICTIL(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
           int& data_size, int& error_space, double tolerance, int& modifications, double drop_tolerance,
           double& auxiliary_tolerance, int dropping, int& size, int& error_size, int& reallocations,
           int& error_reallocations, int& info) try {
    info = 0;
    // Equality counts as too large, since no entry could then lie between the two: 0.02 against a
    // drop tolerance of 0.01 becomes 0.001, also for the caller.
    if (auxiliary_tolerance >= drop_tolerance) auxiliary_tolerance = 0.1 * drop_tolerance;
    const bool relative = session().mode("ICTIL").follow(dropping);
    const UpperRows matrix{n, ia, ja, a};
    const PivotFloor floor{tolerance, modifications};
    IcRows rows(n, pcptr, pcind, pcval, IcRows::two_levels);
    const auto select = [&](int i, double pivot) {
        // With thresholds 0.1 and 0.01, an entry of 0.5 stays in the factor, 0.05 goes to the
        // error matrix and 0.001 is lost. The auxiliary tolerance is taken as it stands even under
        // relative dropping; in a row whose threshold is not above it, nothing goes to the error
        // matrix.
        rows.split(i, matrix.threshold(i, drop_tolerance, relative), auxiliary_tolerance);
        return floor(pivot);
    };
    // The empty braces mean no running diagonal: a pivot is the matrix diagonal minus its summed
    // updates.
    factor_on_two_levels("ICTIL", matrix, rows, {}, {data_size, size, reallocations},
                         {error_space, error_size, error_reallocations}, select);
} catch (const std::bad_alloc&) { fail_to_allocate("ICTIL"); }

void ICTKL(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
           int& data_size, int& error_space, double tolerance, int& modifications, double drop_tolerance,
           double& rejection, int& size, int& error_size, int& reallocations, int& error_reallocations,
           int& info) try {
    info = 0;
    if (rejection > drop_tolerance) rejection = 0;
    const double effective = effective_rejection(rejection, drop_tolerance);
    const double least_error = std::max(rejection, std::numeric_limits<double>::denorm_min());  // never a zero
    const UpperRows matrix{n, ia, ja, a};
    const PivotFloor floor{tolerance, modifications};
    // With a drop tolerance of 0.1 the factor is 1.02. `compensate` raises entries of later rows
    // in this array, and each is read when its row comes, so it has to outlive the factorization.
    Array<double> diagonal = matrix.diagonal_times(1 + 2 * drop_tolerance * drop_tolerance);
    IcRows rows(n, pcptr, pcind, pcval, IcRows::two_levels);
    const auto select = [&](int i, double pivot) {
        // The floor comes first because the compensation takes the root of pivot / diagonal(j) and
        // needs a positive pivot; a negative one skips it.
        pivot = floor(pivot);
        // With pivot 4, diagonal(j) 1 and `effective` 0.05, an entry of 0.02 is rejected, as
        // 0.0004 < 0.0025 * 4. The pivot gains 0.04 and diagonal(j) 0.01.
        if (pivot > 0) pivot = rows.compensate(pivot, diagonal, effective);
        // Has to follow the compensation, or the smallest entries would reach the error matrix
        // instead of the diagonal. The threshold uses the raised pivot.
        rows.split(i, drop_tolerance * std::abs(pivot), least_error);
        return pivot;
    };
    factor_on_two_levels("ICTKL", matrix, rows, diagonal, {data_size, size, reallocations},
                         {error_space, error_size, error_reallocations}, select);
} catch (const std::bad_alloc&) { fail_to_allocate("ICTKL"); }

void pinictil(int level, int unit, double drop_tolerance, double auxiliary_tolerance, double& tolerance,
              int& dropping, double default_tolerance) {
    tolerance = default_tolerance;
    dropping = drop_absolute;
    print_ic_input(level, unit, " ** ICTIL input parameters **",
                   {drop_tolerance_line(drop_tolerance), {" Auxiliary drop tolerance:", auxiliary_tolerance}},
                   {.tolerance = tolerance});
}

void pinictkl(int level, int unit, double drop_tolerance, double rejection, double& tolerance, int& dropping,
              double default_tolerance) {
    tolerance = default_tolerance;
    dropping = drop_absolute;
    print_ic_input(level, unit, " ** ICTKL input parameters **",
                   {drop_tolerance_line(drop_tolerance),
                    {" Ajiz-Jennings drop tolerance:", effective_rejection(rejection, drop_tolerance)}},
                   {.tolerance = tolerance});
}

void poutictil(int level, int unit, int& format, int& pcclass, int data_size, int error_space, int modifications,
               int size, int error_size, int reallocations, int error_reallocations, int info, precsum& summary) {
    // The outcome carries the factor's figures alone; those of the error matrix go to the print
    // and not into the summary.
    const IcOutcome outcome{apply_ict, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass, summary);
    print_two_levels(level, unit, " ** ICTIL output parameters **", outcome, reallocations,
                     {error_space, error_size, error_reallocations});
}

void poutictkl(int level, int unit, int& format, int& pcclass, int data_size, int error_space, int modifications,
               int size, int error_size, int reallocations, int error_reallocations, int info, precsum& summary) {
    const IcOutcome outcome{apply_ict, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass, summary);
    print_two_levels(level, unit, " ** ICTKL output parameters **", outcome, reallocations,
                     {error_space, error_size, error_reallocations});
}

}  // namespace torvenix
