// The preconditioner types that a caller can choose, and how each is built.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/preconditioner.h"
#include "kx4/preconditioner/summary.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Builds the preconditioner of type `parameters.ptype` for a matrix in compressed rows that holds its diagonal;
/// `preconditioner.precapp` then says how it is applied. A type may bring the matrix into another order, which it
/// leaves in `preconditioner.pcolperm` or `psymperm`, or into compressed columns (type 75). `info` tells whether a
/// complete factorization (type 380) can be used: 0 yes, 1 singular, 2 out of space. A type that does not exist is
/// fatal error 29.
void precn1(precsum& summary, prcreal& real_summary, int n, int& info, matrec& matrix, prcobj& preconditioner,
            precpar& parameters);

/// Builds type `type` with two drop tolerances and forgets it; returns its application code.
int prcbuild(int n, Array<int>& ia, Array<int>& ja, Array<double>& a, int type, double pdrop, double pdrop2);

}  // namespace torvenix
