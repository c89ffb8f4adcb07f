// FSAI: factorized sparse approximate inverse of a nonsymmetric matrix, A^-1 = F1^T F2 with two lower triangular
// factors by rows. Every row comes from a small dense system of its own.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// F2 A F1^T has a unit diagonal; F2 A is 0 on the rest of the pattern of F2, A F1^T on that of F1^T. F2 takes the
/// lower triangle of a `pattern` (an `inversepattern` of factorized_rows.h; entries of A up to `filter` are small),
/// F1 that of its transpose; with a negative code the factors hold their patterns, sorted and with the diagonal,
/// and room for the values. pattern_of_spai and unknown codes are error 1511. A has sorted rows with their
/// diagonal. Rows whose system is singular become unit rows and are counted; `largest` is the longest row of F2.
///
/// With B the block of A on the columns of a row f, f B = (0 .. 0 1) in F2, but B f^T = (0 .. 0 1)^T in F1, which
/// stands on the other side of A: only so do full patterns give the inverse of a nonsymmetric matrix.
void fsain1(int n, cints ia, cints ja, creals a, Array<int>& ptr1, Array<int>& ind1, Array<double>& val1,
            Array<int>& ptr2, Array<int>& ind2, Array<double>& val2, int& largest, int pattern, double filter,
            int& unit_rows1, int& unit_rows2, int& size1, int& size2);

/// d(i) := the reciprocal of diagonal entry i of F2 A F1^T; 1 when that entry is 0 or not finite.
void fsaidg(int n, cints ia, cints ja, creals a, cints ptr1, cints ind1, creals val1, cints ptr2, cints ind2,
            creals val2, reals d);

}  // namespace torvenix
