/*
 * Computes an incomplete LU factorization that drops small entries and limits the length of its
 * rows, and provides its prints. `ilut1` settles the options and the space estimate, then has
 * `IlutRows` compute and store one row after another. The sizes of the two factors are read off
 * the pointers as the rows are stored.
 */
#include "kx4/incomplete/ilut.h"

#include "kx4/common/errors.h"
#include "kx4/common/prints.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ilu_prints.h"
#include "kx4/incomplete/ilut_rows.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

void ilut1(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind,
           Array<double>& pcval, int& data_size, double tolerance, int& modifications, double drop_tolerance,
           int& lsize, int dropping, int& size, int& size_l, int& size_u, int& info) try {
    info = modifications = size_u = 0;
    // `lsize` is a reference, so a negative value also comes back to the caller as 0.
    lsize = std::max(lsize, 0);
    data_size = ilut_space(n, lsize, ia(n + 1) - 1);

    IluFactor factor(n, pcptr, pcdpos, pcind, pcval);
    // Reserves a first guess, capped by the estimate: with ia(n + 1) = 1001 it is 3003 entries, or
    // 2000 if `data_size` is 2000.
    pcind.reserve(std::min<std::int64_t>(data_size, 3 * std::int64_t{ia(n + 1)}));
    pcval.reserve(std::min<std::int64_t>(data_size, 3 * std::int64_t{ia(n + 1)}));
    IlutRows rows(
        n, factor,
        {.drop_tolerance = drop_tolerance, .relative = session().mode("ilut1").follow(dropping), .extra = lsize});
    for (int i = 1; i <= n; ++i) {
        const int entries = ia(i + 1) - ia(i);
        rows.compute(i, ja.part(ia(i), entries), a.part(ia(i), entries));
        // Has to follow `compute` for the same row and precede the next line, which reads the
        // pointers of the stored row.
        modifications += rows.store(i, tolerance);
        // Counts the diagonal slot with U. For a row starting at 11 with its diagonal at 14 and
        // the next row at 19, U gets 5 entries and L the other 3.
        size_u += pcptr(i + 1) - pcdpos(i);
    }
    size = pcptr(n + 1) - 1;
    size_l = size - size_u;
} catch (const std::bad_alloc&) { fail_to_allocate("ilut1"); }

void pinilut(int level, int unit, double drop_tolerance, int lsize, double& tolerance, int& dropping,
             double default_tolerance) {
    // Both options are set ahead of the print, whose last line is fixed text that matches
    // `drop_absolute`.
    tolerance = default_tolerance;
    dropping = drop_absolute;
    print_block(level, unit, " ** ilut input parameters **",
                {
                    {" drop tolerance:", drop_tolerance},
                    {" additional row/column size lsize  ", lsize},
                    {" tolerance for diagonal modifications:", tolerance},
                    {" dropping type:  absolute"},
                });
}

void poutilut(int level, int unit, int& format, int& pcclass, int modifications, int size, int size_l, int size_u,
              int info) {
    // Set first, because the print below shows these two values.
    format = apply_ilu;
    pcclass = by_solves;
    print_ilu_result(level, unit, " ** ilut output parameters **", format, pcclass, modifications, size, size_l,
                     size_u, info);
}

}  // namespace torvenix
