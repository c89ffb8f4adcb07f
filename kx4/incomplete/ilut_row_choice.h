// ILUT that chooses its rows by the size of their pivots.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// ILUT (see ilut.h) of n rows out of the m >= n of a matrix with n columns; (cptr, cind) is its pattern by
/// columns. `rows` proposes them and comes back with those that were taken: `iluapp` solves with the matrix of
/// these rows.
///
/// A row whose pivot is below 0.1 in magnitude is rejected. The next to be tried are those outside the list that
/// have an entry in the column, then all unused ones. When all are rejected the largest pivot is taken: below
/// `tolerance` it is shifted by 0.0001, and a zero becomes that; both are counted. `data_size` is the space of
/// `ilut1` for the first n rows, which a factor of other rows may exceed. m < n and a row outside 1..m are error
/// 2001.
///
/// A pivot is not held against the rest of its row. After a run of small ones the entries of U may grow beyond the
/// reach of any tolerance, and the rows that meet them are eliminated through their whole band.
void ilutr(int m, int n, cints ia, cints ja, creals a, cints cptr, cints cind, Array<int>& pcptr,
           Array<int>& pcdpos, Array<int>& pcind, Array<double>& pcval, int& data_size, ints rows, double tolerance,
           int& modifications, double drop_tolerance, int& lsize, int dropping, int& size, int& size_l, int& size_u,
           int& info);

}  // namespace torvenix
