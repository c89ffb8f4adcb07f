/*
 * Both factorizations run through one constant parameter object; they differ in the routine name
 * and in how the storage grows. Its method settles the dropping rule, checks the length, then lets
 * factor_growing_rows work through the matrix with a callback that thins out a row and returns its
 * final pivot. The print routines set the options or hand out the outcome before they print.
 */
#include "kx4/incomplete/ic_by_value.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rows.h"

namespace torvenix {

namespace {

// The inputs that stay fixed during one factorization. Both callers fill it by position, so a
// change in the order of the fields must be repeated there.
struct ByValue {
    std::string_view routine;
    FactorRoom::Growth growth;
    double tolerance;
    int gill_murray;
    double drop_tolerance;
    int dropping;

    /// Returns the size of the factor.
    int factor(const UpperRows& matrix, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval, int& data_size,
               int& modifications, int& reallocations) const try {
        const bool relative = session().mode(routine).follow(dropping);
        // Checked before any room or rows are set up. The bound is strict: with 10 entries a
        // length of 10 fails and 11 goes on.
        if (data_size <= matrix.entries()) fail_for_space(routine);
        const PivotFloor floor = PivotFloor::of(matrix, tolerance, gill_murray, modifications);
        FactorRoom room(matrix.n, data_size, growth);
        IcRows rows(matrix.n, pcptr, pcind, pcval);
        // The empty braces stand where ICAJ passes its diagonal. The pivot arrives by value, so
        // dropping entries of the row does not alter it; only the floor can.
        const int size = factor_growing_rows(routine, matrix, rows, {}, room, [&](int i, double pivot) {
            rows.drop(matrix.threshold(i, drop_tolerance, relative));
            return floor(pivot);
        });
        room.report(data_size, reallocations);
        return size;
    } catch (const std::bad_alloc&) { fail_to_allocate(routine); }
};

}  // namespace

void icvl(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, double tolerance, int gill_murray, int& modifications, double drop_tolerance,
          int dropping, int& size, int& reallocations, int& info) {
    const ByValue method{"icvl", FactorRoom::doubles_length, tolerance, gill_murray, drop_tolerance, dropping};
    size = method.factor({n, ia, ja, a}, pcptr, pcind, pcval, data_size, modifications, reallocations);
    info = 0;
}

void ICVLNR(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
            int& data_size, double tolerance, int gill_murray, int& modifications, double drop_tolerance,
            int dropping, int& size, int& reallocations, int& info) {
    // With a length of 100 and a need of 110, this growth gives 220 where that of icvl gives 200.
    const ByValue method{"ICVLNR", FactorRoom::doubles_need, tolerance, gill_murray, drop_tolerance, dropping};
    size = method.factor({n, ia, ja, a}, pcptr, pcind, pcval, data_size, modifications, reallocations);
    info = 0;
}

void pinicvl(int level, int unit, double drop_tolerance, int& diagonal_status, double& tolerance, int& dropping,
             double default_tolerance, int& gill_murray) {
    // Set ahead of the print, so that the defaults hold at a silent level too and the printed
    // tolerance is the new one.
    gill_murray = without_gill_murray;
    dropping = drop_absolute;
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    print_ic_input(level, unit, " ** ICVL input parameters **", {drop_tolerance_line(drop_tolerance)},
                   {.tolerance = tolerance, .shows_diagonal_status = true, .shows_gill_murray = true});
}

void pouticvl(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
              int reallocations, int info) {
    const IcOutcome outcome{apply_ict, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass);
    print_ic_output(level, unit, " ** ICVL output parameters **", outcome, {}, {reallocations_line(reallocations)});
}

}  // namespace torvenix
