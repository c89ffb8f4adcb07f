// Matrix files in all their layouts.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Reads the file that `matrix.mname` names, in the layout `matrix.mfilfmt`, and fills the record: orders, storage
/// code (1 dense, 11, 12 or 111), counts and arrays. A file that does not hold a sound square matrix ends the run.
/// The channel stays open, so that right-hand sides may follow in the file, except after layout 1.
///
/// A symmetric layout may give each entry on either side of the diagonal, not on both; the upper triangle comes
/// back. The counts are for prints, and never a length: `mnnz` counts what is stored, after repeated entries were
/// added up and a list of coordinates got its whole diagonal, and with layout 2 the diagonal entries that its
/// header says are missing; `mnnzs` is 2 mnnz - n for one triangle, otherwise mnnz.
void immat3(int channel, matrec& matrix);

/// Reads one part of a matrix in compressed rows. Mode 1: the n + 1 pointers; mode 2: the indices, then the values;
/// any other: n. Nothing is checked.
void imcsrls(int channel, int& n, ints ia, ints ja, reals a, int mode);

}  // namespace torvenix
