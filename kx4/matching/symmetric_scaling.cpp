/*
 * Finds one logarithm per index of a symmetric matrix by least squares and multiplies the entries
 * by the exponentials. ss30scal expands the row pointers to coordinates, SS30AD checks the sizes
 * and zeroes s, and fit_logarithms improves s in place. When the steps run out, s keeps the last
 * iterate, which is applied all the same.
 */
#include "kx4/matching/symmetric_scaling.h"

#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/scaling_factors.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/formats.h"
#include "kx4/sparse/row_kernels.h"

namespace torvenix {
namespace {

constexpr int most_steps = 10;

/// Conjugate gradients on the normal equations, preconditioned by their diagonal; false when the steps run out.
bool fit_logarithms(int n, int ne, creals a, cints irn, cints icn, reals s) {
    const auto for_each_entry = [&](auto visit) {
        for (int k = 1; k <= ne; ++k)
            if (const int i = irn(k), j = icn(k); a(k) != 0 && i >= 1 && i <= n && j >= 1 && j <= n)
                visit(i, j, a(k));
    };
    Array<double> count(n, 0.0), residual(n, 0.0), direction(n);
    // Equation i sums log|a_ij| + s_i + s_j over the whole symmetric row, so an off-diagonal entry
    // serves both its rows, while a diagonal one adds 2 to the count but its logarithm once. A
    // lone entry 4 gives count 2 and residual -ln 4; the first step reaches s = -ln 2, and 4
    // exp(2s) = 1.
    for_each_entry([&](int i, int j, double value) {
        const double logarithm = std::log(std::abs(value));
        ++count(i);
        ++count(j);
        residual(i) -= logarithm;
        if (i != j) residual(j) -= logarithm;
    });
    // A row without entries would divide by zero; its residual is 0, so its s stays 0.
    for (double& c : count) c = std::max(c, 1.0);
    const auto weighted_residual = [&] {
        double sum = 0;
        for (int i = 1; i <= n; ++i) sum += residual(i) * residual(i) / count(i);
        return sum;
    };

    const double threshold = 0.1 * ne;
    double error = weighted_residual();
    if (error <= threshold) return true;
    dvdiv(n, count, residual, direction);
    // At the start count times direction is just the residual; later steps need dvmul for it.
    Array<double> product = residual;  // the diagonal's share of it so far
    for (int step = 1; step <= most_steps; ++step) {
        for_each_entry([&](int i, int j, double) {
            if (i == j) return;
            product(i) += direction(j);
            product(j) += direction(i);
        });
        const double alpha = error / ddot1(n, direction, product);
        daxpz(n, alpha, direction, s, s);
        daxpz(n, -alpha, product, residual, residual);
        const double new_error = weighted_residual(), beta = new_error / error;
        if (new_error <= threshold) return true;
        for (int i = 1; i <= n; ++i) direction(i) = residual(i) / count(i) + beta * direction(i);
        dvmul(n, direction, count, product);
        error = new_error;
    }
    return false;
}

}  // namespace

void SS30AD(int n, int ne, creals a, cints irn, cints icn, reals s, int lp, int& ifail) {
    dfill1(n, 0, s);
    ifail = n < 1 ? -1 : ne < 1 ? -2 : 0;
    const bool converged = ifail == 0 && fit_logarithms(n, ne, a, irn, icn, s);
    if (converged || lp < 1) return;
    write_line(lp);
    write_text(lp, " **** Error return from SS30AD ****");
    write_line(lp, " IFAIL =", fixed(ifail, 3));
}

void ss30scal(int n, int& format, ints ia, ints ja, reals a, reals s) try {
    if (format == by_rows) {
        // The fit counts a stored off-diagonal entry for both its rows, so with both triangles
        // present it would count twice. The cut changes ia, hence the number of entries is read
        // afterwards.
        getup1(n, ia, ja, a);
        format = one_triangle;
    }
    const int entries = ia(n + 1) - 1;
    Array<int> rows(entries);
    entry_rows(n, ia, rows);
    int ifail;
    SS30AD(n, entries, a, rows, ja, s, 0, ifail);
    mcexpsc(n, ia, ja, a, s, s, scale_both);
} catch (const std::bad_alloc&) { fail_to_allocate("ss30scal"); }

}  // namespace torvenix
