/*
 * Computes b - A x for three storage formats and measures it, and compares computed solutions with
 * exact ones. Each format routine first puts A x into r, and residual_norms then turns r into the
 * residual in place and fills the record res. rescs chooses the routine by format, supplies the
 * work vector and prints through resinfo. resmhf measures the blocks of a mixed-hybrid system
 * separately.
 */
#include "kx4/krylov/residual_norms.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/products.h"

namespace torvenix {

namespace {

/// Norms of b - r, where r holds A x; all of them, whatever the type asks for.
void residual_norms(std::string_view routine, int n, creals b, reals r, int normtype, reals res) {
    // r is overwritten before the type is checked, so it already holds the residual when fail is
    // called.
    daxpz(n, -1, r, b, r);
    if (normtype != norm_euclidean && normtype != norm_maximum && normtype != norm_both)
        fail(routine, " invalid vector norm type", 1301);
    res(1) = 0;
    for (int i = 1; i <= n; ++i) res(1) += std::abs(r(i));
    res(2) = dmaxab(n, r);
    res(3) = dmaxa(n, r);
}

}  // namespace

void rescsr(int n, cints ia, cints ja, creals a, creals b, creals x, reals r, int normtype, reals res) {
    csrmvy(n, ia, ja, a, x, r);
    residual_norms("rescsr", n, b, r, normtype, res);
}

void rescsc(int n, cints ia, cints ja, creals a, creals b, creals x, reals r, int normtype, reals res) {
    // Compressed columns of A are the compressed rows of its transpose, so the transposed row
    // product gives A x.
    csrtmv(n, n, ia, ja, a, x, r);
    residual_norms("rescsc", n, b, r, normtype, res);
}

void rescssr(int n, cints ia, cints ja, creals a, creals b, creals x, reals r, int normtype, reals res) {
    cssmv(n, n, ia, ja, a, x, r);
    residual_norms("rescssr", n, b, r, normtype, res);
}

void rescs(int unit, int n, int fmt, cints ia, cints ja, creals a, creals b, creals x, int normtype, reals res) {
    Array<double> r;
    try {
        r.resize(std::max(n, 0));
    } catch (const std::bad_alloc&) { errtrace(unit, 8, "rescs", fatal); }
    if (normtype != norm_euclidean && normtype != norm_maximum) write_line(screen, " unknown norm type");
    int info = 0;
    switch (fmt) {
        case by_rows: rescsr(n, ia, ja, a, b, x, r, normtype, res); break;
        case by_columns: rescsc(n, ia, ja, a, b, x, r, normtype, res); break;
        case one_triangle: rescssr(n, ia, ja, a, b, x, r, normtype, res); break;
        // Any other format computes nothing and is reported as info -1.
        default: info = -1;
    }
    resinfo(unit, res, normtype, info);
}

void resinfo(int unit, creals res, int normtype, int info) {
    write_line(unit);
    write_line(unit, " ********  resiual norm info  ********");
    write_line(unit, " residual norm computation info:    ", info);
    if (normtype == norm_one) write_line(unit, " 1-norm of the residual   ", res(1));
    if (normtype == norm_euclidean || normtype == norm_both) write_line(unit, " 2-norm of the residual   ", res(2));
    if (normtype == norm_maximum || normtype == norm_both) write_line(unit, " max-norm of the residual   ", res(3));
}

double errnrm2(int n, creals xe, creals x) {
    // For xe = (3, 4) and x = (3, 4.5) this gives 0.5 / 5 = 0.1, and errnrmi 0.5 / 4 = 0.125.
    const double size = dmaxab(n, xe), error = dmaxdf2(n, xe, x);
    return size == 0 ? error : error / size;
}

double errnrmi(int n, creals xe, creals x) {
    const double size = dmaxa(n, xe), error = dmaxdf(n, xe, x);
    return size == 0 ? error : error / size;
}

void resmhf(int n, int na, int nb, int nc, int nd, cints ia, cints ja, creals a, creals b, creals x, reals r,
            int normtype, double& total, double& part1, double& part2, double& part3, double& part4) {
    cssmv(n, n, ia, ja, a, x, r);
    daxpz(n, -1, r, b, r);
    // norm_both is refused here, because each block returns a single number.
    if (normtype != norm_euclidean && normtype != norm_maximum) fail("resmhf", " invalid vector norm type", 1301);
    const auto norm = [&](int first, int count) {
        const creals part = r.part(first, std::max(count, 0));
        return normtype == norm_euclidean ? dmaxab(count, part) : dmaxa(count, part);
    };
    // The blocks lie in the order part1, part2, part4, part3. With n = 10, na = 4, nb = 6, nc = 2
    // and nd = 1 they are rows 1-4, 5-6, 7-9 and 10. The last is counted back from n, so it joins
    // the third only if n = na + nb.
    part1 = norm(1, na);
    part2 = norm(na + 1, nc);
    part4 = norm(na + nc + 1, nb - nc - nd);
    part3 = norm(n - nd + 1, nd);
    total = norm(1, n);
}

}  // namespace torvenix
