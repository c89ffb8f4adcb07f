// A small accelerator for the tests: it serves the requests of any method on a matrix in compressed rows.
#pragma once

#include <cmath>
#include <limits>

#include "kx4/krylov/state.h"
#include "kx4/krylov/stopping_test.h"
#include "tests/support/support.h"

namespace torvenix::testing {

using Method = void (*)(int, creals, reals, kryist&, kryrst&, kryrep&);

// Plays the caller of a solver that hands control back whenever it needs something done. Each step
// lets the method run up to its next request, which it leaves in ist.ireq; serve carries that out
// on vectors inside w, and the next call goes on from there. The matrix is held by reference and
// must outlive the run.
struct Accelerator {
    const Matrix& a;
    Array<double> b, x;
    bool jacobi = false;      ///< precondition by the diagonal
    Operator preconditioner;  ///< or by this

    kryist ist;
    kryrst rst;
    kryrep rep;
    Array<double> w;  ///< as long as the method asks for, and full of traps
    int products = 0, solves = 0, reports = 0;

    Accelerator(const Matrix& matrix, Array<double> right_hand_side)
        : a(matrix), b(std::move(right_hand_side)), x(matrix.n, 0.0) {
        ist.istcrit = relative_residual;
        rst.rrtol = 1e-10;
        ist.imaxit = 1000;
        ist.imaxmv = 2000;
        ist.irestrt = 30;
    }

    void begin(std::int64_t work_length) {
        // NaN spreads through arithmetic, so a method that reads a place it never wrote ends with
        // a visibly wrong result.
        w = Array<double>(work_length, std::numeric_limits<double>::quiet_NaN());
        ist.iside = jacobi ? 2 : 0;
        // The counters start anew, but x does not: a second run begins at the solution of the
        // first.
        ist.istinfo = ist.iiter = ist.istep = ist.icount = 0;
        ist.inmv = 0;
        ist.iresum = 0;
        products = solves = reports = 0;
    }
    /// One call and its service; false when the run is over.
    bool step(Method method) {
        method(a.n, b, w, ist, rst, rep);
        return serve();
    }
    void run(Method method, std::int64_t work_length) {
        begin(work_length);
        while (step(method)) {}
    }
    double true_residual() const { return residual(a, x, b); }

    bool serve() {
        switch (ist.ireq) {
            case ask_product:
                ++products;
                // times builds a vector of its own, so the product is complete before the target
                // is touched.
                copy(times(a, source()), target());
                break;
            case ask_solve:
            case ask_symmetric_solve:
                ++solves;
                // A given preconditioner takes precedence over the diagonal.
                if (preconditioner) preconditioner(source(), target());
                else
                    for (int i = 1; i <= a.n; ++i) target()(i) = source()(i) / diagonal(i);
                break;
            case ask_stopping_test: itstop(ist, rst); break;
            case ask_iterate: copy(x, w.part(1, a.n)); break;
            // The solution sits in the first n places of w, where ask_iterate put the starting
            // guess.
            case ask_end: copy(w.part(1, a.n), x); return false;
            case ask_dot: rst.rresult = dot(source(), target()); break;
            case ask_norm: rst.rresult = std::sqrt(dot(source(), source())); break;
            case ask_report: ++reports; break;
            default: ADD_FAILURE() << "unexpected request " << ist.ireq;
        }
        return true;
    }

private:
    // isrc and itgt are offsets from 0 while w counts from 1: offset 0 with n = 5 means w(1) to
    // w(5).
    reals source() { return w.part(ist.isrc + 1, a.n); }
    reals target() { return w.part(ist.itgt + 1, a.n); }
    double diagonal(int i) const {
        for (int k = a.ia(i); k < a.ia(i + 1); ++k)
            if (a.ja(k) == i) return a.a(k);
        // A row without a stored diagonal counts as having 1, so the solve just copies that
        // component.
        return 1;
    }
    static void copy(creals from, reals to) { std::copy(from.begin(), from.end(), to.begin()); }
    static double dot(creals p, creals q) {
        double sum = 0;
        for (int i = 1; i <= p.size(); ++i) sum += p(i) * q(i);
        return sum;
    }
};

}  // namespace torvenix::testing
