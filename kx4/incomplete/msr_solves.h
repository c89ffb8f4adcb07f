// Solves with a factor in the layout of msr_ilu.h, and GMRES preconditioned by it.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// x := (L U)^-1 y, and x := (L U)^-T y. x may be y.
void lufsol(int n, creals y, reals x, creals alu, cints jlu, cints ju);
void lutfsol(int n, creals y, reals x, creals alu, cints jlu, cints ju);

/// Improves `sol` by GMRES with the factor on the right, restarted every `im` steps (brought into 1..50), until
/// b - A x itself has fallen by the factor `eps`: ierr 0. ierr 1: a cycle has ended with `maxits` steps or more
/// done, or the system is singular and no step leads on. ierr -1: the first residual is zero. On a positive channel
/// `iout` every step writes its residual norm.
void gmrsilu(int n, int im, creals rhs, reals sol, double eps, int maxits, int iout, creals aa, cints ja, cints ia,
             creals alu, cints jlu, cints ju, int& ierr);

}  // namespace torvenix
