/*
 * Factors a matrix into L and U on a pattern that stays as it is, and prints parameters and
 * results. `ilu0` copies the matrix and locates its diagonals first, `ilu0a` works directly on the
 * caller's arrays; both then run the same elimination. Rows are finished from first to last, each
 * using the finished rows above it.
 */
#include "kx4/incomplete/ilu0.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/incomplete/ilu_prints.h"
#include "kx4/sparse/diagonal.h"

namespace torvenix {

namespace {

// For the rows (4, 2) and (2, 3), row 1 stores its pivot as 0.25. Row 2 gets the multiplier 2 *
// 0.25 = 0.5, its pivot becomes 3 - 0.5 * 2 = 2 and is stored as 0.5.
void factor_in_place(int n, cints pcptr, cints pcdpos, cints pcind, reals pcval, double tolerance,
                     int& modifications, int& size, int& size_l) {
    modifications = size_l = 0;
    size = pcptr(n + 1) - 1;
    Array<int> place(n, 0);  // of a column in row i; 0 when the pattern lacks it
    for (int i = 1; i <= n; ++i) {
        const int first = pcptr(i), diagonal = pcdpos(i), end = pcptr(i + 1);
        size_l += diagonal - first;
        for (int k = first; k < end; ++k) place(pcind(k)) = k;
        // Goes through the columns in ascending order, which the sorted rows provide. Eliminating
        // column j can still change entries of row i further right, so a multiplier is final only
        // after all smaller columns are done.
        for (int k = first; k < diagonal; ++k) {
            const int j = pcind(k);
            const double multiplier = pcval(k) *= pcval(pcdpos(j));
            // Walks U of row j, behind its diagonal. A column that row i lacks has place 0, which
            // is no valid position, and its term is discarded; this keeps the pattern fixed.
            for (int u = pcdpos(j) + 1; u < pcptr(j + 1); ++u)
                if (const int p = place(pcind(u))) pcval(p) -= multiplier * pcval(u);
        }
        double& pivot = pcval(diagonal);
        // Equality counts too, so a zero pivot is caught and a positive tolerance keeps the
        // division below away from zero. The sign is lost: a tiny negative pivot becomes plus
        // `tolerance`.
        if (std::abs(pivot) <= tolerance) {
            pivot = tolerance;
            ++modifications;
        }
        // Later rows multiply by this slot instead of dividing.
        pivot = 1 / pivot;
        // Clears just the columns this row has set, which costs the length of the row rather than
        // n. Leftover places would send updates of the next row into this one.
        for (int k = first; k < end; ++k) place(pcind(k)) = 0;
    }
}

}  // namespace

void ilu0(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind,
          Array<double>& pcval, double tolerance, int& modifications, int& size, int& size_l) try {
    const int entries = ia(n + 1) - 1;
    // The elimination overwrites values, so it gets copies and the caller's matrix survives.
    pcptr = Array<int>(ia.part(1, n + 1));
    pcind = Array<int>(ja.part(1, entries));
    pcval = Array<double>(a.part(1, entries));
    pcdpos.resize(n + 1);
    getdgps(n, pcptr, pcind, pcdpos);
    factor_in_place(n, pcptr, pcdpos, pcind, pcval, tolerance, modifications, size, size_l);
} catch (const std::bad_alloc&) { fail_to_allocate("ilu0"); }

void ilu0a(int n, cints pcptr, cints pcdpos, cints pcind, reals pcval, double tolerance, int& modifications,
           int& size, int& size_l) try {
    // `pcval` holds the matrix before the call and the factor after it, so it must be filled anew
    // before another factorization.
    factor_in_place(n, pcptr, pcdpos, pcind, pcval, tolerance, modifications, size, size_l);
} catch (const std::bad_alloc&) { fail_to_allocate("ilu0a"); }

double pinilu(int level, int unit, double default_tolerance) {
    print_ilu_parameters(level, unit, " ** ilu input parameters **", default_tolerance);
    return default_tolerance;
}
void poutilu(int level, int unit, int format, int pcclass, int modifications, int size, int size_l, int info) {
    // The part for U includes the diagonal: of 10 entries with 4 in L, 6 are printed for U.
    print_ilu_result(level, unit, " ** ilu output parameters **", format, pcclass, modifications, size, size_l,
                     size - size_l, info);
}
double pinilu0a(int level, int unit, double default_tolerance) {
    print_ilu_parameters(level, unit, " ** ilu0a input parameters **", default_tolerance);
    return default_tolerance;
}
void poutilu0a(int level, int unit, int format, int pcclass, int modifications, int size, int size_l, int info) {
    print_ilu_result(level, unit, " ** ilu0a output parameters **", format, pcclass, modifications, size, size_l,
                     size - size_l, info);
}

}  // namespace torvenix
