// Norms of rows and columns, and scalings. nrm 0 is the largest magnitude, 1 the sum of magnitudes, 2 the Euclidean
// norm, anything else its square; diag has an element for each row, or for each column. For the conventions see
// row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// diag(d) A and A diag(d); b may be a. Any job but 0 copies the pattern too.
void csrlscl(int nrow, int job, creals a, cints ja, cints ia, creals d, reals b, ints jb, ints ib);
void csrrscl(int nrow, int job, creals a, cints ja, cints ia, creals d, reals b, ints jb, ints ib);

/// Norm of a vector and one more value.
double vector_norm(int nrm, creals values, double one_more = 0);
void rownrm(int nrow, int nrm, creals a, cints ja, cints ia, reals diag);
void colnrm(int nrow, int nrm, creals a, cints ja, cints ia, reals diag);
/// Rows or columns of norm 1; diag := what they were multiplied by. When row (column) ierr is null, B is not
/// written, and diag holds factors before it and norms from it on.
void rownsc(int nrow, int job, int nrm, creals a, cints ja, cints ia, reals diag, reals b, ints jb, ints ib,
            int& ierr);
void colnsc(int nrow, int job, int nrm, creals a, cints ja, cints ia, reals diag, reals b, ints jb, ints ib,
            int& ierr);

/// dd(i) := largest magnitude of row i times that of its diagonal entry.
void rmxdg(int n, creals a, cints ja, cints ia, reals dd);
/// Divides the rows by diag (job 0), by the values of rmxdg (1) or by their Euclidean norms, in place; a row whose
/// divisor is 0 stays. diag returns the factors.
void dgscl(int n, reals a, cints ja, cints ia, reals diag, int job);

}  // namespace torvenix
