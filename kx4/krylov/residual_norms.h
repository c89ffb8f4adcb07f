// Norms of the residual b - A x and of the error of a computed solution.
//
// A residual record `res` holds the 1-norm, the Euclidean and the maximum norm.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// The norms that `normtype` asks for; norm_one is for `resinfo` only.
enum resnorms : int { norm_maximum = 0, norm_one = 1, norm_euclidean = 2, norm_both = 10 };

/// Computes and prints the residual norms for a matrix in storage format 11, 12 or 111.
void rescs(int unit, int n, int fmt, cints ia, cints ja, creals a, creals b, creals x, int normtype, reals res);

/// r := b - A x and its norms, for compressed rows, compressed columns and a symmetric matrix of one triangle.
void rescsr(int n, cints ia, cints ja, creals a, creals b, creals x, reals r, int normtype, reals res);
void rescsc(int n, cints ia, cints ja, creals a, creals b, creals x, reals r, int normtype, reals res);
void rescssr(int n, cints ia, cints ja, creals a, creals b, creals x, reals r, int normtype, reals res);

/// Prints the norms that `normtype` names.
void resinfo(int unit, creals res, int normtype, int info);

/// Norm of xe - x relative to that of the exact solution xe, absolute when xe = 0: Euclidean, and maximum.
double errnrm2(int n, creals xe, creals x);
double errnrmi(int n, creals xe, creals x);

/// Residual norms of a mixed-hybrid system (format 111), as a whole and of its four blocks. The first has na rows,
/// the other three have nb together: nc the second, nd the last. part3 belongs to the last one, part4 to the third.
void resmhf(int n, int na, int nb, int nc, int nd, cints ia, cints ja, creals a, creals b, creals x, reals r,
            int normtype, double& total, double& part1, double& part2, double& part3, double& part4);

}  // namespace torvenix
