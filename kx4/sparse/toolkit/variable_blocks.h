// Variable block rows: a matrix cut into dense blocks of different sizes. Block row I holds the rows
// rbnd(I)..rbnd(I+1)-1 and the blocks ib(I)..ib(I+1)-1; block k lies in block column jb(k), of the columns
// cbnd(J).. cbnd(J+1)-1, and its values follow by columns from b(kb(k)) on. For the conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

/// job 0: the nr x nc partition is given; 1: it is found; 2: one partition is found for rows and columns. Sorts the
/// rows of the matrix. nkmax is the length of jb and kb, nzmax that of b. ierr, the first two with a line on the
/// screen: 1 too many blocks, 2 too many values, 3 job 2 for a matrix that is not square, or whose last column is
/// empty.
void csrvbr(int n, ints ia, ints ja, reals a, int& nr, int& nc, ints rbnd, ints cbnd, ints ib, ints jb, ints kb,
            reals b, int job, int nkmax, int nzmax, int& ierr);
/// Every place of a block becomes an entry, zeros too. ierr = -i, with a line on the screen, when row i does not
/// fit.
void vbrcsr(ints ia, ints ja, reals a, int nr, cints rbnd, cints cbnd, cints ib, cints jb, cints kb, creals b,
            int nzmax, int& ierr);

inline constexpr auto srtchk = rows_ascend;
/// Runs of rows with the same pattern; rows are sorted.
void rowpart(int n, cints ia, cints ja, int& nr, ints rbnd);
/// Runs of columns that no row separates; rows are sorted.
void colpart(int n, cints ia, cints ja, int& nc, ints cbnd);
/// The n blocks that two partitions of the same range cut together; nothing happens when their ranges differ.
void partmrg(int nr, cints kvr, int nc, cints kvc, int& n, ints kv);

/// Writes a summary of the block structure to channel iout.
void vbrrpt(int nbr, int nbc, cints rbnd, cints cbnd, cints ia, cints ja, cints ka, int iout);

}  // namespace torvenix
