/*
 * Applies an incomplete LU factor by sweeps over its rows and uses it as right preconditioner in
 * restarted GMRES. A cycle starts from the true residual, scaled to length 1 as first basis
 * vector; each step solves with the factor, multiplies by A and orthogonalizes. The correction
 * then goes through the factor once and into the solution, and the residual is computed afresh.
 */
#include "kx4/incomplete/msr_solves.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/krylov/gmres_subspace.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/toolkit/products.h"

namespace torvenix {

namespace {

constexpr int longest_cycle = 50;
constexpr int converged = 0, not_converged = 1, solved_already = -1;

/// Makes vector j + 1 of the basis orthogonal to the others, by modified Gram-Schmidt, and then of length 1.
/// Returns the norm of the new residual.
double orthonormalize(int n, GmresSubspace& space, int j) {
    const reals v = space.basis(j + 1), h = space.column(j);
    for (int i = 1; i <= j; ++i) {
        h(i) = ddot(n, space.basis(i), v);
        daxpy(n, -h(i), space.basis(i), v);
    }
    const double length = dnrm2(n, v);
    if (length != 0) dscal(n, 1 / length, v);
    return space.extend(j, length);
}

}  // namespace

void lufsol(int n, creals y, reals x, creals alu, cints jlu, cints ju) {
    // Row i reads y(i) before x(i) is written and otherwise only finished unknowns, which is why x
    // may be y.
    const auto less_row = [&](double value, int first, int end) {
        for (int k = first; k < end; ++k) value -= alu(k) * x(jlu(k));
        return value;
    };
    for (int i = 1; i <= n; ++i) x(i) = less_row(y(i), jlu(i), ju(i));
    // The pivot is stored inverted: with alu(1) = 0.25, an entry 2 in column 2, x(1) = 10 and x(2)
    // = 3, x(1) becomes 0.25 * (10 - 6) = 1.
    for (int i = n; i >= 1; --i) x(i) = alu(i) * less_row(x(i), ju(i), jlu(i + 1));
}

void lutfsol(int n, creals y, reals x, creals alu, cints jlu, cints ju) {
    const auto subtract_row = [&](double factor, int first, int end) {
        for (int k = first; k < end; ++k) x(jlu(k)) -= alu(k) * factor;
    };
    dcopy1(n, y, x);
    // Rows of U are columns of its transpose, so x(i) is finished first and its multiples then
    // leave the later unknowns.
    for (int i = 1; i <= n; ++i) subtract_row(x(i) *= alu(i), ju(i), jlu(i + 1));
    for (int i = n; i >= 1; --i) subtract_row(x(i), jlu(i), ju(i));
}

void gmrsilu(int n, int im, creals rhs, reals sol, double eps, int maxits, int iout, creals aa, cints ja, cints ia,
             creals alu, cints jlu, cints ju, int& ierr) {
    im = std::clamp(im, 1, longest_cycle);
    Array<double> work = allocated<double>("gmrsilu", std::int64_t{n} * (2 * im + 8));
    GmresSubspace space(n, im, work);
    const reals z = work.part(1, n), first = space.basis(1);
    int steps = 0;
    const auto report = [&](double norm) {
        if (iout > 0) write_line(iout, "   its =", fixed(steps, 4), " res. norm =", exponent(norm, 20, 6));
    };
    const auto residual = [&] {
        csrmvs(n, sol, first, aa, ja, ia);
        daxpz(n, -1, first, rhs, first);
        return dnrm2(n, first);
    };

    double norm = residual();
    report(norm);
    ierr = solved_already;
    if (norm == 0) return;
    // Fixed by the first residual, not renewed at a restart. Being at least 0, it ends the loop on
    // a zero residual, before 1 / norm is formed again.
    const double target = std::max(eps * norm, 0.0);
    do {
        dscal(n, 1 / norm, first);
        space.begin(norm);

        int j = 0;
        do {
            // Counted over all cycles, but `maxits` is tested only between them: cycles of 20 with
            // a limit of 30 may run to 40.
            ++steps;
            lufsol(n, space.basis(++j), z, alu, jlu, ju);
            csrmvs(n, z, space.basis(j + 1), aa, ja, ia);
            report(norm = orthonormalize(n, space, j));
        } while (norm > target && j < space.length() && !space.exhausted());

        dfill1(n, 0, z);
        space.correct(j, z);
        lufsol(n, z, z, alu, jlu, ju);
        daxpy(n, 1, z, sol);
        norm = residual();  // after an unstable factor it is far from what the rotations say
        ierr = norm <= target ? converged : not_converged;
    } while (ierr != converged && steps < maxits && !space.stuck());
}

}  // namespace torvenix
