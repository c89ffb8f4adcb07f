// Preconditioners that are themselves a few steps of an iteration: z := an approximate solution of A z = r.
//
// They multiply by the matrix themselves and stop when the residual falls to rtol ||r|| + atol. `atol` is absolute:
// a caller whose r may be small hands over a multiple of its norm.
#pragma once

#include "kx4/krylov/state.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Conjugate gradients, at most maxit - 1 steps (but at least one), from z when `iguess` is 1 and else from zero.
/// The matrix is in compressed rows (`fmt` 11) or a symmetric one in factored form (312).
void pcgprec(int scrlev, int filelev, int unit, int n, reals z, creals r, cints ia, cints ja, creals a, int iguess,
             int zmode, int& status, int& stopinfo, int itrures, int maxit, double atol, double rtol, int& iters,
             int fmt);

/// GMRES(m), at most `maxcyc` restarts; `variant` is the method code of its Gram-Schmidt process. `iters` and
/// `ncyc` return the steps and restarts made.
void pgmprec(int scrlev, int filelev, int unit, int n, reals z, creals r, cints ia, cints ja, creals a, int iguess,
             int side, int variant, int m, int maxcyc, int& stopinfo, int itrures, int maxit, double atol,
             double rtol, int& iters, int& ncyc);

/// Iteration line of pcgprec; unit < 1 is the screen. relative_norm23 may change `rnormt` and `rnorm0`.
void cgline(int unit, int trueflag, double& rnormt, double rnorm, double rnorm22, int crit, double& rnorm0,
            int iter);
/// The same without the six blanks before it.
void cgline0(int unit, int trueflag, double& rnormt, double rnorm, double rnorm22, int crit, double& rnorm0,
             int iter);
/// Iteration line of pgmprec, on the screen and on `unit` where the print level is above 1.
void itline(const kryist& ist, const kryrst& rst, int scrlev, int filelev, int unit, int method, int iters, int j,
            int trueflag, int crit);

}  // namespace torvenix
