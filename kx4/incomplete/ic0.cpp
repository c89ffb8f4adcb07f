/*
 * Computes an incomplete Cholesky factor on the pattern of the matrix, either over its values or
 * on a copy. Rows are taken in ascending order: the pivot of a row is bounded and replaced by its
 * reciprocal, and then eliminate subtracts the row's contribution from later rows. ic0ra and ic0r
 * share this loop and differ in whose arrays it overwrites.
 */
#include "kx4/incomplete/ic0.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rules.h"

namespace torvenix {

namespace {

/// Subtracts from the later rows what row i, its reciprocal pivot in place, contributes to their patterns.
/// `place` is all zero before and after.
void eliminate(int i, cints ia, cints ja, reals a, ints place) {
    // Positions start at 1, so 0 can mean that row i has no entry in that column.
    for (int k = ia(i); k < ia(i + 1); ++k) place(ja(k)) = k;
    // Updates touch existing entries alone, so fill is dropped. A pivot of 4 (stored as 0.25) with
    // entries 2 and 6 in columns 2 and 3 takes 0.25 * 2 * 2 = 1 from the diagonal of row 2 and
    // 0.25 * 6 * 2 = 3 from its entry in column 3.
    for (int k = ia(i) + 1; k < ia(i + 1); ++k)
        for (int e = ia(ja(k)); e < ia(ja(k) + 1); ++e)
            if (const int shared = place(ja(e)); shared != 0) a(e) -= a(ia(i)) * a(shared) * a(k);
    for (int k = ia(i); k < ia(i + 1); ++k) place(ja(k)) = 0;
}

/// Returns the number of pivots that it has raised.
int factor_in_place(std::string_view routine, int n, cints ia, cints ja, reals a, double tolerance,
                    int gill_murray) {
    Array<int> place = allocated<int>(routine, n, 0);
    const bool relative = gill_murray == with_gill_murray;
    // Taken before the loop, which overwrites the values it is derived from.
    const double scale = relative ? UpperRows{n, ia, ja, a}.scale(tolerance) : 1;
    int modifications = 0;
    for (int i = 1; i <= n; ++i) {
        // Read from the row as the earlier eliminations have left it. With a largest entry of 4, a
        // scale of 8 and a tolerance of 0.01 the bound is max(2, 0.08) = 2; without the flag it is
        // the tolerance itself.
        const double largest = relative ? dmaxa(ia(i + 1) - ia(i) - 1, a.from(ia(i) + 1)) : 0;
        const PivotFloor floor{std::max(largest * largest / scale, tolerance * scale), modifications};
        // The reciprocal must be in place before eliminate, which multiplies by it.
        a(ia(i)) = 1 / std::abs(floor(a(ia(i))));
        eliminate(i, ia, ja, a, place);
    }
    return modifications;
}

}  // namespace

void ic0ra(int n, cints ia, cints ja, reals a, double tolerance, int gill_murray, int& modifications, int& size,
           int& info) {
    modifications = factor_in_place("ic0ra", n, ia, ja, a, tolerance, gill_murray);
    size = ia(n + 1) - 1;
    info = 0;
}

void ic0r(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, double tolerance, int gill_murray, int& modifications, int& size, int& info) try {
    data_size = size = ia(n + 1) - 1;
    pcptr = Array<int>(ia.part(1, n + 1));
    pcind = Array<int>(ja.part(1, size));
    pcval = Array<double>(a.part(1, size));
    modifications = factor_in_place("ic0r", n, pcptr, pcind, pcval, tolerance, gill_murray);
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate("ic0r"); }

void pinic0r(int level, int unit, int& diagonal_status, double& tolerance, double default_tolerance,
             int& gill_murray) {
    // The results are set first, because the print shows the tolerance that the caller gets.
    gill_murray = without_gill_murray;
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    print_ic_input(level, unit, " ** ic0r input parameters **", {},
                   {.tolerance = tolerance,
                    .shows_diagonal_status = true,
                    .shows_gill_murray = true,
                    .shows_dropping = false,
                    .spelling = Spelling::small_letters});
}

void poutic0r(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size, int info,
              precsum& summary) {
    const IcOutcome outcome{apply_ict, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass, summary);
    print_ic_output(level, unit, " ** ic0r output parameters **", outcome, {}, {}, Spelling::small_letters);
}

}  // namespace torvenix
