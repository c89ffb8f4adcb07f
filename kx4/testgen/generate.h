// A model problem as a matrix: sizes are checked, arrays allocated and filled.
#pragma once

#include "kx4/ordering/parameters.h"
#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Builds the problem that igenpar has described: the arrays, storage code, order and entry counts of `matrix`. All
/// types come in compressed rows, oxo_banded as one triangle; rows ascend, except those of general_elliptic_3d. For
/// these two the record counts more entries than the arrays hold.
/// Error 2001 for a type that cannot be built, a grid or an order too small for it, or a choice outside its menu;
/// 1101 for a matrix too large to be indexed.
void imgen3(const ordpar& problem, matrec& matrix);

/// The Poisson problems without records; the anisotropy is 100. All three counts are the bound of 5 or 7 a row.
void imgen(int gentype, int nx, int ny, int nz, int& n, Array<int>& ia, Array<int>& ja, Array<double>& a, int& nnz,
           int& nnzs, int& nnzsv, int& storage);
/// The band matrix of type 250 + code and order n, for the codes 1, 2, 3 and 5. Others change nothing.
void imgenn(int code, int n, Array<int>& ia, Array<int>& ja, Array<double>& a, int& nnz, int& storage,
            double alpha);

}  // namespace torvenix
