/*
 * Computes an incomplete LU factorization without fill, choosing a pivot column in each row, and
 * prints its parameters and result. `IluRow` loads a row, eliminates it with the finished rows,
 * exchanges columns and stores it in `IluFactor`. Until the last row is stored, matrix and factor
 * carry the old column numbers, while `perm` and `inverse` record the exchanges; both are
 * renumbered together at the end.
 */
#include "kx4/incomplete/ilu0_pivoting.h"

#include "kx4/common/errors.h"
#include "kx4/common/prints.h"
#include "kx4/incomplete/ilu_prints.h"
#include "kx4/incomplete/ilu_row.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/sparse/diagonal.h"

namespace torvenix {

void ilup0(int n, cints ia, ints ja, creals a, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind,
           Array<double>& pcval, double tolerance, int& modifications, int& size, int& size_l,
           Array<int>& perm) try {
    modifications = size_l = 0;
    IluFactor factor(n, pcptr, pcdpos, pcind, pcval);
    // Must run while `ja` still has its original numbering. The positions it writes are replaced
    // as the rows are stored.
    getdgps(n, ia, ja, pcdpos);  // for its check of the rows
    Array<int> inverse(n);
    perm.resize(n);
    // The row takes a copy of `order`, but both refer to `perm` and `inverse`, so exchanges made
    // by the row are seen by the renumbering below. Both arrays need their final size before this.
    const PivotOrder order(perm, inverse);
    IluRow row(n, order);
    for (int i = 1; i <= n; ++i) {
        const cints columns = ja.part(ia(i), ia(i + 1) - ia(i));
        // With threshold 0 a stored zero is kept as well and remains part of the pattern.
        row.load(i, columns, a.part(ia(i), columns.size()), 0);
        // k is a new column number and also the row whose pivot lies in that column. Later
        // exchanges involve only columns from i on, so the numbers below i are settled.
        while (const int k = row.next()) {
            const double multiplier = row.take(k) * factor.reciprocal_pivot(k);
            // This form of `subtract` updates existing entries and creates none.
            row.subtract(multiplier, factor, factor.diagonal(k) + 1, factor.pointer(k + 1));
            row.keep(k, multiplier);
        }
        // Of equal entries the one that the matrix stores first is the pivot. The place that the row has for its
        // diagonal comes last when the matrix has no entry there.
        const reals upper = row.upper_values();
        int largest = 0;
        for (const int column : columns)
            if (const int place = row.place_of(column))
                if (!largest || std::abs(upper(place)) > std::abs(upper(largest))) largest = place;
        // Place 1 exists even if the matrix has no diagonal entry; it starts at 0 and can be
        // changed by updates. It wins if it is strictly larger or if no other candidate is left.
        if (!largest || std::abs(upper(1)) > std::abs(upper(largest))) largest = 1;
        // Comes after the search, because it clears the places that `place_of` reads.
        row.finish();
        // With `largest` 1 this exchanges the column with itself and changes nothing.
        row.exchange(largest);

        double pivot = row.pivot();
        if (std::abs(pivot) <= tolerance) {
            pivot = tolerance;
            ++modifications;
        }
        row.store(factor, 1 / pivot);
        size_l += pcdpos(i) - pcptr(i);
    }
    size = pcptr(n + 1) - 1;
    // If old column 3 became the first pivot, inverse(3) is 1 and each stored 3 turns into 1.
    // Doing this earlier would break the loop, which translates old numbers itself.
    order.renumber(ja.part(1, ia(n + 1) - 1));
    order.renumber(pcind.part(1, size));
} catch (const std::bad_alloc&) { fail_to_allocate("ilup0"); }

void pinilup0(int level, int unit, double& tolerance, double& pivot_threshold, double default_tolerance) {
    tolerance = default_tolerance;
    pivot_threshold = 0.1;
    print_ilu_parameters(level, unit, " ** ilup0 input parameters **", tolerance);
    print_lines(level, unit,
                {{unit == screen ? " threshold for pivoting: " : " threshold for pivoting:              ",
                  pivot_threshold}});
}

void poutilup0(int level, int unit, int& format, int& pcclass, int modifications, int size, int size_l, int info) {
    format = apply_ilu;
    pcclass = by_solves;
    print_ilu_result(level, unit, " ** ilup0 output parameters **", format, pcclass, modifications, size, size_l,
                     size - size_l, info);
}

}  // namespace torvenix
