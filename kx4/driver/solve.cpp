#include "kx4/driver/solve.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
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

/// A line of the run report, when the methods print.
template <class... Items>
void report(const Items&... items) {
    const struct iolev& levels = session().levels;
    if (levels.mprlev >= 1) write_line(levels.outunit, items...);
}

precsum begin_summary(int initial_approximation, int format) {
    precsum summary;
    summary.slim1 = summary.slim2 = summary.slim3 = summary.slim4 = summary.slim5 = summary.slim6 = 1000000;
    summary.siapp = initial_approximation;
    summary.sinfmt = format;
    summary.sflag1 = 1;
    return summary;
}

/// Brings the matrix into compressed rows.
void to_rows(int n, matrec& m) {
    if (m.mstfmt == 12 || m.mstfmt == 111) trancs2(n, m.mrowp, m.mcoli, m.mvals, m.mstfmt);
    if (m.mstfmt != 11) fail_traced(name, 1031);
}

/// d := 1 / sqrt|a_ii|, A := D A D.
Array<double> scale_by_diagonal(int n, matrec& m) {
    Array<double> d(n, 1.0);
    if (m.mstfmt != 11 && m.mstfmt != 111) return d;
    getdiaa(n, m.mrowp, m.mcoli, m.mvals, d);
    for (double& value : d)
        if (value == 0) value = 1;
    drsqrt(n, d);
    symscl(n, m.mrowp, m.mcoli, m.mvals, d);
    return d;
}

/// No infinity, and nothing that is not a number.
bool all_finite(creals values) { return std::isfinite(dmaxa(static_cast<int>(values.size()), values)); }

}  // namespace

void kx4_s(int n, int nrhs, reals b, reals x, int& nordcod, int scalopt, int sclflag, int dgflag, int& method,
           ordpar& order, matrec& matrix, outctl& output, precpar& parameters, krypar& krylov) {
    struct iolev& levels = session().levels;
    matrec& m = matrix;
    rnpush(name);
    levels.mprlev = levels.filelev;
    m.mpcode = 0;
    parameters.pbldset = 1;
    const int found_format = m.mstfmt;

    // What each right-hand side goes through is collected here as the matrix changes.
    const auto each = [&](auto change) {
        for (int k = 0; k < nrhs; ++k) change(b.part(std::int64_t{k} * n + 1, n));
    };

    bool finite = all_finite(m.mvals);
    each([&](reals rhs) { finite = finite && all_finite(rhs); });
    if (!finite) {
        write_line(levels.outunit, " the system holds values that are not finite, it is not solved");
        std::fill(x.begin(), x.end(), 0.0);
        krylov.niter = 0;
        krylov.resfin = std::numeric_limits<double>::quiet_NaN();
        krylov.kstatus = stop_breakdown;
        return rnpop();
    }

    if (sclflag != 0 && (m.mstfmt == 11 || m.mstfmt == 12 || m.mstfmt == 111)) {
        double factor;
        scalcs1(n, m.mrowp, m.mvals, factor);
        each([&](reals rhs) { dscal1(n, factor, rhs, rhs); });
    }
    Array<double> diagonal;
    if (dgflag == 1) {
        diagonal = scale_by_diagonal(n, m);
        each([&](reals rhs) { dvmul(n, diagonal, rhs, rhs); });
    }
    to_rows(n, m);

    int missing;
    adgsrt(n, m.mrowp, m.mcoli, m.mvals, missing);
    m.mcomplete = true;  // and what follows keeps it so
    prmisd(levels.filelev, levels.outunit, missing);
    prmisd(levels.scrlev, 0, missing);

    Stopwatch nonsymmetric;
    Array<double> column_logarithms, row_logarithms;
    if (nordcod >= 1) {
        column_logarithms = row_logarithms = Array<double>(n, 0.0);
        Array<int> rows(n + 1);
        ordn1(levels.mprlev, levels.mprunit, n, n, m.mrowp, m.mcoli, m.mvals, m.mstfmt, rows, nordcod, scalopt,
              column_logarithms, row_logarithms, 1);
        adgsrt(n, m.mrowp, m.mcoli, m.mvals, missing);  // a singular matrix has no diagonal without gaps
        each([&](reals rhs) {
            if (scalopt == 1 || scalopt == 3) dscexp(n, rhs, row_logarithms);
            dperm1(n, rows, rhs);
        });
    }
    if (scalopt != 2 && scalopt != 3) column_logarithms.release();
    report("  nonsymmetric ordering time: ", nonsymmetric.seconds());

    double inverse_size = 0;
    invnfill(n, m.mrowp, m.mcoli, m.mvals, m.mstfmt, inverse_size, order.opatt);
    report("  original size of triangular factor inverse: ", inverse_size);

    Stopwatch symmetric;
    if (order.osym != 0) {
        if (levels.scrlev >= 1) write_line(0, " matrix reordering...");
        m.mperm = Array<int>(n);
        Array<int> inverse(n);
        ords1(n, m.mrowp, m.mcoli, m.mvals, m.mstfmt, order, m, m.mperm, inverse, 1);
        if (m.mpcode >= 1) each([&](reals rhs) { dperm1(n, m.mperm, rhs); });
    }
    prsord(levels.outunit, order.osym, order.ocmvar, order.opatt, order.oncol);
    report("  symmetric ordering time: ", symmetric.seconds());
    if (m.mpcode >= 1) {
        invnfill(n, m.mrowp, m.mcoli, m.mvals, m.mstfmt, inverse_size, order.opatt);
        report("  final size of triangular factor inverse: ", inverse_size);
    }
    to_rows(n, m);

    if (output.opermat == 1) omcsrout(500, n, m.mrowp, m.mcoli, m.mvals, m.mstfmt, m.mname, order.owthr);
    if (levels.filelev >= 1) prchead(levels.outunit, parameters);

    Stopwatch build;
    prcobj preconditioner;
    prcreal real_summary;
    precsum summary = begin_summary(krylov.iapp, found_format);
    int info;
    precn1(summary, real_summary, n, info, m, preconditioner, parameters);
    if (!preconditioner.psymperm.empty()) each([&](reals rhs) { dperm1(n, preconditioner.psymperm, rhs); });
    report("  preconditioner construction time: ", build.seconds());
    oprecmh(output.oprec, parameters, preconditioner, m.mname, order.owthr, n);

    const unknown_scaling scaling{column_logarithms, diagonal};
    if (preconditioner.precapp == apply_sparse_lu)
        solve_directly(n, m, nrhs, b, x, scaling, info, krylov, preconditioner);
    else acceldrv(n, m, nrhs, b, x, 15, 255, scaling, method, krylov, parameters, preconditioner);

    drvordfr(order);
    ppfree(parameters);
    rnpop();
}

}  // namespace torvenix
