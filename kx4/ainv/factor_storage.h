// Where the factors of a right-looking approximate inverse live while they change: dynamic storage that starts as
// the unit matrix, and leaves as compressed columns. An order below 1 needs no storage, and gets none.
#pragma once

#include "kx4/sparse/dynamic_lists.h"

namespace torvenix {

/// The room of the lists at the start.
enum listroom : int {
    room_for_one = 0,
    room_by_pattern = 1,  ///< the entries of the matrix on the list's side of the diagonal, and `extra` places more
    room_in_shares = 2,   ///< a third of the pool, in equal parts
};

/// Loads the unit matrix of order n into pools of the sizes that `factor` names. The pattern (ia, ja) matters for
/// room_by_pattern only, which also lengthens a pool that is too short. Old contents are lost. With a room that has
/// no name the pool is only cleared.
void ainvini1(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra);
/// The same over the pools of an earlier factor, in which every place is free again.
void ainvini2(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra);
/// ainvini1 for a permutation matrix: column j holds its 1 in row perm(j).
void ainvini3(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra, cints perm);

/// ainvini1 for pools that keep their sizes: tells which of them is too short. A room that has no name is
/// room_by_pattern, which asks for more places than the pattern has entries.
poolstatus aidyset(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra);
/// The same for the next factor: only the lists themselves must fit, or the process ends.
void aidyini(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra);

/// Moves the columns out, into arrays of exactly their size, in stored order or sorted; their places are free then.
void take_columns(int n, dspool& columns, bool sorted, Array<int>& ptr, Array<int>& ind, Array<double>& val);
/// Copies them, in stored order. With the `diagonal_status` pivots_on_diagonal they are sorted, and diagonal(j)
/// replaces entry (j, j).
void copy_columns(int n, const dspool& columns, int diagonal_status, creals diagonal, Array<int>& ptr,
                  Array<int>& ind, Array<double>& val);

}  // namespace torvenix
