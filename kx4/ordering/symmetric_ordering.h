// The symmetric ordering of a system: one driver for every ordering code, the names of the codes, and the summary.
#pragma once

#include "kx4/ordering/parameters.h"
#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Computes the ordering that `order.osym` selects: perm(new) = old, invp(old) = new. With `apply` 1 the matrix
/// becomes P A P^T, its rows sorted, in the storage in which it came (11, or 111 for one triangle).
/// Rows must be sorted and hold their diagonal entry. Code 0 touches nothing; a code without an ordering gives the
/// identity and leaves the matrix alone.
void ords1(int n, ints ia, ints ja, reals a, int format, ordpar& order, matrec& matrix, ints perm, ints invp,
           int apply);

/// Writes the summary of the ordering step; channel 0 is the screen, a negative one is silence.
void prsord(int unit, int code, int variant, int pattern, int colours);

/// Names of the symmetric and nonsymmetric ordering codes and of the choice between points and blocks. A code
/// without a name leaves the text alone.
void sordnam(int code, Text& text);
void nordnam(int code, Text& text);
void gordnam(int code, Text& text);

}  // namespace torvenix
