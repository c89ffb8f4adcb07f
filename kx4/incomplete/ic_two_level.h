// Incomplete Cholesky factorizations on two levels, after Tismenetsky and Kaporin. Large entries go to the factor,
// medium ones to an error matrix R that takes part in the updates and is thrown away at the end. Only products of
// two entries of R are neglected: A + R^T D^-1 R is about (D + U + R)^T D^-1 (D + U + R).
//
// Both routines take a symmetric matrix in storage 111 and leave D and U in the form of ict.h, which `icsapp`
// applies. A pivot below `tolerance` (with a tolerance of 0 only a zero, by 1.1e-16) is replaced and added to
// `modifications`. A negative one enters by its magnitude, uncounted. `data_size` must exceed the entries of the
// matrix, or error 1603 ends the process. It comes back as the length that `reallocations` growths have made of
// it, and so does `error_space`, that of R, after `error_reallocations`. `size` and `error_size` count the
// entries.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Entries below the drop tolerance (`dropping` as in `ICT`) go to R, those below `auxiliary_tolerance` too are
/// dropped. An auxiliary tolerance that is not below the drop tolerance is set to a tenth of it.
void ICTIL(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
           int& data_size, int& error_space, double tolerance, int& modifications, double drop_tolerance,
           double& auxiliary_tolerance, int dropping, int& size, int& error_size, int& reallocations,
           int& error_reallocations, int& info);

/// Starts from the diagonal times 1 + 2 `drop_tolerance`^2. The smallest entries are rejected as in `ICAJ`, where
/// both diagonal entries are positive: by `rejection`, or by the square of the drop tolerance when that is not
/// positive. Of the others, those below the drop tolerance times the pivot go to R, unless they are 0 or below
/// `rejection`. A `rejection` above the drop tolerance is set to 0; with 0 a positive definite matrix cannot break
/// down.
void ICTKL(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
           int& data_size, int& error_space, double tolerance, int& modifications, double drop_tolerance,
           double& rejection, int& size, int& error_size, int& reallocations, int& error_reallocations, int& info);

/// Input prints; they set the tolerance to the default and the dropping to absolute, whether they print or not.
void pinictil(int level, int unit, double drop_tolerance, double auxiliary_tolerance, double& tolerance,
              int& dropping, double default_tolerance);
void pinictkl(int level, int unit, double drop_tolerance, double rejection, double& tolerance, int& dropping,
              double default_tolerance);

/// Output prints; they set format 312 and class 1 and fill the summary, whether they print or not.
void poutictil(int level, int unit, int& format, int& pcclass, int data_size, int error_space, int modifications,
               int size, int error_size, int reallocations, int error_reallocations, int info, precsum& summary);
void poutictkl(int level, int unit, int& format, int& pcclass, int data_size, int error_space, int modifications,
               int size, int error_size, int reallocations, int error_reallocations, int info, precsum& summary);

}  // namespace torvenix
