// Left-looking incomplete Cholesky factorization by value: every entry that reaches the drop tolerance stays.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// Factors a symmetric matrix in storage 111 into the form of ict.h, which `icsapp` applies. `dropping` and
/// `gill_murray` are those of `ICT`. A pivot below `tolerance` (with a tolerance of 0 only a zero, by 1.1e-16) is
/// replaced and added to `modifications`. A negative one enters by its magnitude, uncounted; `ICAJ` avoids that
/// where A is definite. `data_size` must exceed the entries of the matrix, or error 1603 ends the process; it
/// comes back as the length that `reallocations` growths have made of it. `size` counts the entries of the factor.
void icvl(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
          int& data_size, double tolerance, int gill_murray, int& modifications, double drop_tolerance,
          int dropping, int& size, int& reallocations, int& info);

/// The same factor; a growth doubles what the row needs instead of `data_size`.
void ICVLNR(int n, cints ia, cints ja, creals a, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
            int& data_size, double tolerance, int gill_murray, int& modifications, double drop_tolerance,
            int dropping, int& size, int& reallocations, int& info);

/// Input print; sets the diagonal status to pivots_on_diagonal, the dropping to absolute, the flag to
/// without_gill_murray and the tolerance to the default, whether it prints or not.
void pinicvl(int level, int unit, double drop_tolerance, int& diagonal_status, double& tolerance, int& dropping,
             double default_tolerance, int& gill_murray);
/// Output print; sets format 312 and class 1, whether it prints or not.
void pouticvl(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
              int reallocations, int info);

}  // namespace torvenix
