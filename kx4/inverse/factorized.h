// Factorized sparse approximate inverse of a nonsymmetric matrix.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// Two lower triangular factors by rows, A^-1 = F1^T F2, each row from a small dense system. `pattern`: 0 that of
/// A, 1 of A A, 2 of A A without the entries of A below `filter`, negative: the factors hold their patterns. Rows
/// with a singular system become unit rows and are counted. `largest` is the longest row of F2.
void fsain1(int n, cints ia, cints ja, creals a, Array<int>& ptr1, Array<int>& ind1, Array<double>& val1,
            Array<int>& ptr2, Array<int>& ind2, Array<double>& val2, int& largest, int pattern, double filter,
            int& unit_rows1, int& unit_rows2, int& size1, int& size2, int& info);

}  // namespace torvenix
