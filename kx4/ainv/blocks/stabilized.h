// The stabilized block approximate inverse: coefficients z_j^T A z_i and pivot blocks z_i^T A z_i, which are
// positive definite for a positive definite A whatever is dropped.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Arguments and result are those of AINVVCL (variable_size.h). `nflop` is charged for all of z_i^T A in every
/// step, although only the blocks that meet z_j are formed.
void AINVSV3S(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
              Array<int>& zpos, Array<double>& zval, int iprint, int iunit, double diagtol, double droptol,
              int& nzint, int& nzreal, int& ndmod, int idrop, int& nzsofar, int& nzblk, int& nzent, double& nflop,
              int& nrealloc);

}  // namespace torvenix
