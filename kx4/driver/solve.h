// The road of one solve: orderings and scalings, the preconditioner, the iteration.
#pragma once

#include "kx4/common/levels.h"
#include "kx4/krylov/parameters.h"
#include "kx4/ordering/parameters.h"
#include "kx4/platform/array.h"
#include "kx4/preconditioner/parameters.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Solves A x = b for `nrhs` right-hand sides, one behind the other in b and x, which do not overlap. The matrix
/// arrives in `matrix`, in compressed rows, compressed columns or as one triangle (formats 11, 12, 111). It leaves
/// permuted and scaled, like b, and in the form that `mstfmt` names: jagged diagonals (15) after an iteration,
/// compressed rows without one, compressed columns after type 75.
/// A missing diagonal entry is stored as a zero before the nonsymmetric ordering and after it, and the symmetric
/// ordering sees all these zeros as entries.
///
/// x is the solution of the caller's system. With `krylov.iapp` not 0 it is an input too, a guess for that
/// solution: the criterion is then relative to its residual, and one that is right costs no iteration. The outcome
/// is in `krylov`; norm and status speak of the scaled system.
///
/// `nordcod`: nonsymmetric ordering; zero_free_where_needed comes back as zero_free_diagonal when the diagonal has
/// a zero. `scalopt`: its scaling, a `nscltyp` up to scale_both. `sclflag` not 0: divide by the largest entry.
/// `dgflag` 1: scale the diagonal to ones. `method`: Krylov method; comes back as the last one that ran.
void kx4_s(int n, int nrhs, reals b, reals x, int& nordcod, int scalopt, int sclflag, int dgflag, int& method,
           ordpar& order, matrec& matrix, outctl& output, precpar& parameters, krypar& krylov);

}  // namespace torvenix
