// Relaxation as a preconditioner: SSOR, SOR and Gauss-Seidel solves, and SSOR sweeps.
//
// The matrix is in compressed rows with sorted columns; idiag(i) is the position of its entry (i, i).
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/level_order.h"

namespace torvenix {

/// z := (D + omega U)^-1 D (D + omega L)^-1 r / (omega (2 - omega)); d(i) = 1 / a_ii. An omega outside (0, 2)
/// counts as 1.
void ssorapp(int n, cints ia, cints idiag, cints ja, creals a, double omega, creals d, creals r, reals z);
/// The same bits, sooner, with the matrix in level order.
void ssorapp_by_levels(int n, const LevelOrder& matrix, double omega, creals d, creals r, reals z);
/// z := omega (D + omega L)^-1 r
void sorapp(int n, cints ia, cints idiag, cints ja, creals a, double omega, creals d, creals r, reals z);
/// z := (D + L)^-1 r
void gsapp(int n, cints ia, cints idiag, cints ja, creals a, creals d, creals r, reals z);

/// x := the result of `nsweep` symmetric SOR sweeps on A x = r from x = 0; at least one is made. From the second
/// one on, the change of x(1) is shown on the screen.
void ssorstp(int nsweep, double omega, int n, cints ia, cints idiag, cints ja, creals a, creals r, reals x);
/// The same from x0.
void ssorst0(int nsweep, double omega, int n, cints ia, cints idiag, cints ja, creals a, creals r, creals x0,
             reals x);

}  // namespace torvenix
