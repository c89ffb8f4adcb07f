// The package behind the library: conjugate gradients with an incomplete Cholesky factor, on a square grid.
#include <cstdio>

#include "kx4/common/vectors.h"
#include "kx4/incomplete/ict.h"
#include "kx4/krylov/cg_richardson.h"
#include "kx4/krylov/stopping_test.h"
#include "kx4/platform/blas.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/preconditioner/symmetric_application.h"
#include "kx4/sparse/products.h"

using namespace torvenix;

int main() {
    constexpr int side = 100, n = side * side;
    Array<int> ia{1}, ja;  // the upper triangle, each row beginning with its diagonal entry
    Array<double> a;
    for (int i = 1; i <= n; ++i) {
        ja.append(i), a.append(4);
        if (i % side != 0) ja.append(i + 1), a.append(-1);
        if (i + side <= n) ja.append(i + side), a.append(-1);
        ia.append(static_cast<int>(ja.size()) + 1);
    }

    Array<int> ptr, ind;
    Array<double> val;
    int room = 0, modifications = 0, size = 0, info = 0;
    ICT(n, ia, ja, a, ptr, ind, val, room, default_pivot_tolerance, /*gill_murray=*/0, modifications,
        /*drop_tolerance=*/1e-3, /*lsize=*/10, /*diagonal_status=*/0, /*dropping=*/0, size, info);

    const Array<double> b(n, 1.0);
    Array<double> w(4 * n + 2);  // the vectors of the method; the first is the solution
    kryist ist;
    kryrst rst;
    ist.iside = 3;     // with a preconditioner
    ist.istcrit = 11;  // until ||r|| <= rtol ||b||
    ist.imaxit = ist.imaxmv = 1000;
    rst.rrtol = 1e-8;
    do {  // the method asks, we serve
        cgrc(n, b, ist, rst, w);
        const reals from = w.part(ist.isrc + 1, n), to = w.part(ist.itgt + 1, n);
        switch (ist.ireq) {
            case ask_product: cssmv(n, n, ia, ja, a, from, to); break;
            case ask_symmetric_solve: icsapp(n, ptr, ind, val, from, to, both_halves); break;
            case ask_dot: rst.rresult = ddot(n, from, to); break;
            case ask_norm: rst.rresult = dnrm2(n, from); break;
            case ask_stopping_test: itstop(ist, rst); break;
        }
    } while (ist.ireq != ask_end);

    Array<double> ax(n);
    cssmv(n, n, ia, ja, a, w, ax);
    const double residual = dmaxdf2(n, b, ax);
    std::printf("a factor of %d entries, %d iterations, residual %.1e\n", size, ist.iiter, residual);
    return residual <= 1e-8 * dnrm2(n, b) ? 0 : 1;
}
