/*
 * Takes one system from the caller's matrix to a solution: it checks, scales, orders, builds the
 * preconditioner, and ends in a direct solve or in an iteration. `System` ties the matrix to its
 * right-hand sides, and a step that permutes or scales rows has to change both, or they no longer
 * describe the same equations. What scales the unknowns instead is kept aside and handed to the
 * solver at the end. The steps work in place on the caller's arrays and pass results on through
 * the matrix, its format word and its permutation, so their order cannot be changed freely.
 */
#include "kx4/driver/solve.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <new>
#include <string_view>

#include "kx4/catalogue/preconditioner_files.h"
#include "kx4/catalogue/reports.h"
#include "kx4/common/messages.h"
#include "kx4/common/run_report.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/driver/accelerator.h"
#include "kx4/driver/direct_solve.h"
#include "kx4/driver/preconditioner_build.h"
#include "kx4/driver/stopwatch.h"
#include "kx4/files/matrix_writer.h"
#include "kx4/krylov/state.h"
#include "kx4/ordering/inverse_fill.h"
#include "kx4/ordering/nonsymmetric_ordering.h"
#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

constexpr std::string_view name = "kx4_s";

/// The system on its way to the iteration: whatever changes the matrix changes the right-hand sides with it.
struct System {
    int n, nrhs;
    // A reference, as b is a view: the methods are const and still change the caller's data.
    matrec& m;
    reals b;

    template <class Change>
    void each_right_hand_side(Change change) const {
        // Positions count from 1: with n = 100 the third right-hand side (k = 2) starts at 201.
        // The product is formed in 64 bits because k * n can exceed an int.
        for (int k = 0; k < nrhs; ++k) change(b.part(std::int64_t{k} * n + 1, n));
    }
    void permute_right_hand_sides(cints order) const {
        each_right_hand_side([&](reals rhs) { dperm1(n, order, rhs); });
    }

    bool is_finite() const {
        const auto finite = [](creals v) { return std::isfinite(dmaxa(static_cast<int>(v.size()), v)); };
        // The last pointer less one is the number of entries. The array may be longer, and what
        // lies behind them must not count.
        bool all = finite(m.mvals.part(1, m.mrowp(n + 1) - 1));
        each_right_hand_side([&](reals rhs) { all = all && finite(rhs); });
        return all;
    }

    void scale_by_largest_entry() const {
        double factor;
        // A and b get the same factor, so the solution is unchanged and nothing has to be undone
        // for x.
        scalcs1(n, m.mrowp, m.mvals, factor);
        each_right_hand_side([&](reals rhs) { dscal1(n, factor, rhs, rhs); });
    }

    /// d := 1 / sqrt|a_ii|, A := D A D.
    Array<double> scale_by_diagonal() const {
        Array<double> d(n, 1.0);
        if (m.mstfmt != by_rows && m.mstfmt != one_triangle) return d;
        getdiaa(n, m.mrowp, m.mcoli, m.mvals, d);
        // A zero on the diagonal would give an infinite factor. With 1 in its place, the factor is
        // 1 too and leaves that row and column to the other factors. An entry of 4 gives d = 1/2,
        // and 1/2 * 4 * 1/2 = 1; an entry of -4 becomes -1.
        for (double& value : d)
            if (value == 0) value = 1;
        drsqrt(n, d);
        symscl(n, m.mrowp, m.mcoli, m.mvals, d);
        // The scaled system is (D A D) y = D b with x = D y. Hence b is multiplied here, and d
        // goes back to the caller for x.
        each_right_hand_side([&](reals rhs) { dvmul(n, d, rhs, rhs); });
        return d;
    }

    /// Into compressed rows.
    void to_rows() const {
        if (m.mstfmt == by_columns || m.mstfmt == one_triangle) trancs2(n, m.mrowp, m.mcoli, m.mvals, m.mstfmt);
        // Tested after the conversion, so a format that cannot be converted and a conversion that
        // did not arrive at rows both end here.
        if (m.mstfmt != by_rows) fail_traced(name, 1031);
    }

    /// Sorted rows that hold their diagonal entries. Returns how many these lacked.
    int complete() const {
        int missing;
        adgsrt(n, m.mrowp, m.mcoli, m.mvals, missing);
        m.mcomplete = true;
        return missing;
    }
};

/// A line of the run report, when the methods print.
template <class... Items>
void report(const Items&... items) {
    const struct iolev& levels = session().levels;
    if (levels.mprlev >= 1) write_line(levels.outunit, items...);
}

void report_inverse_size(const System& system, std::string_view text, ordpar& order) {
    // The size is computed at any print level, since only `report` looks at the level.
    const matrec& m = system.m;
    double size = 0;
    invnfill(system.n, m.mrowp, m.mcoli, m.mvals, m.mstfmt, size, order.opatt);
    report(text, size);
}

/// Permutes the rows. Returns the logarithms by which the columns were scaled, none when they were not.
Array<double> order_rows(const System& system, int& code, int scaling) {
    const struct iolev& levels = session().levels;
    const int n = system.n;
    matrec& m = system.m;
    // Both arrays start at logarithm 0, which is the factor 1.
    Array<double> of_columns(n, 0.0), of_rows(n, 0.0);
    Array<int> rows(n);
    ordn1(levels.mprlev, levels.mprunit, n, n, m.mrowp, m.mcoli, m.mvals, m.mstfmt, rows, code, scaling, of_columns,
          of_rows, 1);
    system.complete();  // a singular matrix has no diagonal without gaps
    if (scaling == scale_rows || scaling == scale_both)
        system.each_right_hand_side([&](reals rhs) { dscexp(n, rhs, of_rows); });
    // Comes after the row scaling, which is applied to b in the numbering from before the exchange
    // of rows.
    system.permute_right_hand_sides(rows);
    // Column factors change the unknowns and not b, so they are returned for x instead of being
    // applied here.
    if (scaling != scale_columns && scaling != scale_both) of_columns.release();
    return of_columns;
}

void order_symmetrically(const System& system, ordpar& order) {
    matrec& m = system.m;
    if (session().levels.scrlev >= 1) write_line(screen, " matrix reordering...");
    // This permutation stays with the matrix after the call, while the inverse is only needed
    // during it.
    m.mperm = Array<int>(system.n);
    Array<int> inverse(system.n);
    ords1(system.n, m.mrowp, m.mcoli, m.mvals, m.mstfmt, order, m, m.mperm, inverse, 1);
    // `kx4_s` sets the code to 0 before any ordering. Below 1 the right-hand sides stay where they
    // are, in step with rows that have not moved.
    if (m.mpcode >= 1) system.permute_right_hand_sides(m.mperm);
}

precsum begin_summary(int initial_approximation, int format) {
    precsum summary;
    summary.slim1 = summary.slim2 = summary.slim3 = summary.slim4 = summary.slim5 = summary.slim6 = 1000000;
    summary.siapp = initial_approximation;
    // The format in which the matrix arrived, not the rows that it has been turned into by now.
    summary.sinfmt = format;
    summary.sflag1 = 1;
    return summary;
}

}  // namespace

// The try block spans the whole body, so running out of memory in any step becomes error 8 under
// this routine's name. Each regular way out has to call `rnpop` to match the `rnpush` at the
// start, the early return included.
void kx4_s(int n, int nrhs, reals b, reals x, int& nordcod, int scalopt, int sclflag, int dgflag, int& method,
           ordpar& order, matrec& matrix, outctl& output, precpar& parameters, krypar& krylov) try {
    struct iolev& levels = session().levels;
    rnpush(name);
    // `report` goes by this level, so it is set before the first line is printed.
    levels.mprlev = levels.filelev;
    matrix.mpcode = 0;
    parameters.pbldset = 1;
    // Saved now, because `to_rows` overwrites the format.
    const int found_format = matrix.mstfmt;
    const System system{n, nrhs, matrix, b};

    if (found_format != by_rows && found_format != by_columns && found_format != one_triangle)
        fail_traced(name, 1031);
    // Checked before anything is scaled, so a refused system keeps its matrix and b as they came.
    if (!system.is_finite()) {
        write_line(levels.outunit, " the system holds values that are not finite, it is not solved");
        std::fill(x.begin(), x.end(), 0.0);
        krylov.niter = 0;
        // A NaN compares false with any target, so this norm cannot pass for a converged one.
        krylov.resfin = std::numeric_limits<double>::quiet_NaN();
        krylov.kstatus = stop_breakdown;
        return rnpop();
    }

    Array<double> diagonal, column_logarithms;  // what the unknowns are scaled by
    if (sclflag != 0) system.scale_by_largest_entry();
    if (dgflag == 1) diagonal = system.scale_by_diagonal();
    system.to_rows();
    // Needs the rows from the step before, and gives the orderings sorted rows with a full
    // diagonal.
    const int missing = system.complete();
    prmisd(levels.filelev, levels.outunit, missing);
    prmisd(levels.scrlev, screen, missing);

    Stopwatch nonsymmetric;
    if (nordcod >= 1) column_logarithms = order_rows(system, nordcod, scalopt);
    report("  nonsymmetric ordering time: ", nonsymmetric.seconds());
    report_inverse_size(system, "  original size of triangular factor inverse: ", order);

    Stopwatch symmetric;
    if (order.osym != 0) order_symmetrically(system, order);
    prsord(levels.outunit, order.osym, order.ocmvar, order.opatt, order.oncol);
    report("  symmetric ordering time: ", symmetric.seconds());
    if (matrix.mpcode >= 1) report_inverse_size(system, "  final size of triangular factor inverse: ", order);
    // The symmetric ordering may have left another format. If the matrix is still in rows, this
    // does nothing.
    system.to_rows();

    if (output.opermat == 1)
        omcsrout(coordinate_and_hb_file, n, matrix.mrowp, matrix.mcoli, matrix.mvals, matrix.mstfmt, matrix.mname,
                 order.owthr);
    if (levels.filelev >= 1) prchead(levels.outunit, parameters);

    Stopwatch build;
    prcobj preconditioner;
    prcreal real_summary;
    precsum summary = begin_summary(krylov.iapp, found_format);
    int info;
    precn1(summary, real_summary, n, info, matrix, preconditioner, parameters);
    // The preconditioner can bring a symmetric permutation of its own, which b has to follow
    // before the solve.
    if (!preconditioner.psymperm.empty()) system.permute_right_hand_sides(preconditioner.psymperm);
    report("  preconditioner construction time: ", build.seconds());
    oprecmh(output.oprec, parameters, preconditioner, matrix.mname, order.owthr, n);

    // Carries both scalings of the unknowns, so that x can be returned in terms of the caller's
    // system. An empty array stands for a scaling that was not done.
    const UnknownScaling scaling{column_logarithms, diagonal};
    // With a sparse LU the factors solve the system without a Krylov method, and `method` is not
    // passed on.
    if (preconditioner.precapp == apply_sparse_lu)
        solve_directly(n, matrix, nrhs, b, x, scaling, info, krylov, preconditioner);
    else
        acceldrv(n, matrix, nrhs, b, x, jagged_rows, apply_wz_jagged, scaling, method, krylov, parameters,
                 preconditioner);

    // Freed only now, since the iteration still reads the parameters.
    drvordfr(order);
    ppfree(parameters);
    rnpop();
} catch (const std::bad_alloc&) { fail_traced(name, 8); }

}  // namespace torvenix
