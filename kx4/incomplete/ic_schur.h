// Incomplete Cholesky factorization of the leading columns of a symmetric matrix, and the Schur complement that it
// leaves: the pieces of a preconditioner in 2 x 2 blocks.
#pragma once

#include "kx4/incomplete/right_looking.h"

namespace torvenix {

/// `icvr` (see ic_right_looking.h) of the first `nlead` columns; the rows of the factor behind them are empty. The
/// Schur complement (sptr, sind, sval) has order n - nlead and sorted rows with both triangles, whatever the format
/// of the matrix. With format 11 relative dropping can make it nonsymmetric. An `nlead` outside 0..n is error 2001.
void icvr_sc(int n, int nlead, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
             Array<double>& pcval, Array<int>& sptr, Array<int>& sind, Array<double>& sval, icspace& space,
             double& tolerance, double drop_tolerance, int dropping, icfill& fill, int& info);

/// The same with an absolute drop tolerance, and the block A12 beside it: the first `nlead` rows of the matrix,
/// with the columns behind `nlead` counted from 1. An `nlead` of 0 becomes 1.
void icschur(int& nlead, int n, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
             Array<double>& pcval, Array<int>& ptr12, Array<int>& ind12, Array<double>& val12, Array<int>& sptr,
             Array<int>& sind, Array<double>& sval, double drop_tolerance);

}  // namespace torvenix
