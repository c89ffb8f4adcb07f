// ICT: threshold incomplete Cholesky factorization; and the factored symmetric form (storage code 312) in which the
// whole incomplete Cholesky family stores its factors.
//
// Row i of a factor holds its column index with 1/d_i first, d_i > 0 being the magnitude of the pivot, then the
// kept entries u_ij right of the diagonal, not divided by the pivot. It stands for the symmetric positive definite
// matrix M = (D + U)^T D^-1 (D + U): `icsapp` solves with M, `fdfmv` multiplies by it. Neither needs an order
// within a row; the left-looking routines leave the columns ascending, the right-looking ones do not.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Factors a symmetric matrix given by its upper triangle, the diagonal first in each row (storage code 111).
/// Entries below the drop tolerance are left out, and a row keeps the largest: at most `lsize` more than the matrix
/// has right of the diagonal. `dropping` is a `droprule`: absolute, or relative to the size of the row; any other
/// code keeps that of the previous call. A pivot below `tolerance` (relative to the matrix `with_gill_murray`) is
/// replaced and added to `modifications`; with a tolerance of 0 only a zero is, by 1.1e-16. A negative one enters
/// by its magnitude, uncounted; `ICAJ`, and `ICTKL` with a `rejection` of 0, avoid that where A is definite.
/// `data_size` tells what the factor can hold at most; nothing of that size is reserved. A `diagonal_status` other
/// than pivots_on_diagonal is refused: such a factor has no readers.
void ICT(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
         int& data_size, double tolerance, int gill_murray, int& modifications, double drop_tolerance, int lsize,
         int diagonal_status, int dropping, int& size, int& info);

/// The same with a limit for each row, its diagonal counted, and room for `data_size` + n entries, which comes back
/// in `data_size`; error 1101 when that is not enough.
void ICT2(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, cints row_limits, double tolerance, int gill_murray, int& modifications,
          double drop_tolerance, int diagonal_status, int dropping, int& size, int& info);

/// Input print; sets the diagonal status to pivots_on_diagonal, the dropping to absolute, the flag to
/// without_gill_murray and the tolerance to the default, whether it prints or not.
void pinict(int level, int unit, double drop_tolerance, int lsize, int& diagonal_status, double& tolerance,
            int& dropping, double default_tolerance, int& gill_murray);
/// Output print; sets format 312 and class 1 and fills the summary, whether it prints or not.
void poutict(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size, int info,
             precsum& summary);

}  // namespace torvenix
