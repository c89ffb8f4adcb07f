// Matrix files in all their layouts. Indices count from 1. Numbers stand in free format, and each part between two
// semicolons begins on a new line. "Rows" are compressed: the n + 1 pointers; the nnz columns; the nnz values. An
// "entry" is a line of its own: row, column, value. A symmetric layout (S) holds one triangle.
//
//     1        Harwell-Boeing: real, assembled and square, symmetric or not
//     2    S   n k; rows. k counts the diagonal entries that are there, or is 0
//     3    S   n; rows
//     5    S   n k nnz; the entries in any order. k is not used. A first line "n nnz" is refused
//     7        n; rows
//     8        n nnz; the entries in any order. A first line "n n nnz" with nnz > n is refused
//     9    S   n nnz; four entries a line: row and column in 4 characters each, the value in 12 with 5 decimals
//     10   S   n; entries up to "0 0 0" or the end of the file
//     11       n; all n^2 values, row after row
//     12       n nnz; the values, one a line; the columns; the pointers
//     101      n nnz; value and column, a pair a line; the pointers, one a line. Lines of text are passed over
//     102      n nnz; rows. The pointers decide on nnz
//     103  S   as 102
//     113  S   n nnz; the columns; the values; the pointers
//     114      217,691 entries of a matrix of order 12,460, and no counts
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
