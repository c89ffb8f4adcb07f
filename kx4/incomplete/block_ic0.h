// Block IC(0): incomplete Cholesky factorization on the pattern of the blocks (upper_blocks.h describes the
// matrix).
//
// The factor (bic0fac, storage code 383) has the layout of the matrix and uses its `bpos` and `bs`. The upper
// triangle of diagonal block i holds R_i, the Cholesky factor of the pivot block P_i = R_i^T R_i; the other blocks
// hold T_ij = P_i^-1 U_ij. It stands for M = (I + T)^T P (I + T). No kernel of the package applies it.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// A pivot block in which a pivot does not exceed `tolerance` is replaced; `modifications` counts them from 0.
/// `blocks` and `values` return the sizes of the factor; the arithmetic is added to `operations`.
void IC0RVC(int nb, cints ia, cints ja, cints bpos, cints bs, creals a, Array<int>& pcptr, Array<int>& pcind,
            Array<double>& pcval, double tolerance, int& modifications, int& blocks, int& values,
            double& operations);

/// The same for A + `shift` I. With growing_shift, as soon as more than `most_modifications` blocks have been
/// replaced, the shift grows by its first magnitude, is announced on the screen, and the factorization starts
/// anew; `shift` returns the last one. An indefinite A can take up to norm(A) / |shift| starts, so begin with no
/// tiny shift. There is no new start that cannot help: when the shift would not change, or when the input is not
/// finite.
void IC0RVC2(int nb, cints ia, cints ja, cints bpos, cints bs, creals a, Array<int>& pcptr, Array<int>& pcind,
             Array<double>& pcval, double tolerance, int& modifications, int& blocks, int& values, int strategy,
             double& shift, int most_modifications, double& operations);

/// Input prints; they set the diagonal status to pivots_on_diagonal and the tolerance to the default, whether they
/// print or not.
void pinic0rvc(int level, int unit, double& tolerance, int& diagonal_status, double default_tolerance,
               int diagonal_format);
void pinic0rvc2(int level, int unit, double& tolerance, int& diagonal_status, double default_tolerance,
                int diagonal_format, int strategy, double shift, int most_modifications);
/// Output print of both; sets format 383 and class 1, whether it prints or not. The density is `entries` over
/// `reference`.
void poutic0rvc(int level, int unit, int& format, int& pcclass, int indices, int entries, int reference,
                int modifications, int info);

}  // namespace torvenix
