// ILUT with column interchanges.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// ILUT (see ilut.h) of A with its columns in a new order: where the diagonal entry of a row of U is smaller than
/// `pivot_tolerance` times the largest entry of the row, the two columns are exchanged. `ja` is renumbered, so A
/// and the factor agree: solve (A Q) y = b with them, then set x(perm(j)) := y(j). The renumbered rows of A are not
/// sorted, and some may lack their diagonal entry. `tolerance` comes back as 2.2e-16.
void ilutp1(int n, cints ia, ints ja, creals a, Array<int>& pcptr, Array<int>& pcdpos, Array<int>& pcind,
            Array<double>& pcval, Array<int>& perm, int& data_size, double pivot_tolerance, double drop_tolerance,
            int& lsize, double& tolerance, int dropping);

}  // namespace torvenix
