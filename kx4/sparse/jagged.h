// Jagged diagonals: the rows in order of decreasing length, stored diagonal by diagonal.
//
// These are the forms of factors: partitioned by the diagonal blocks of a block preconditioner, without the
// diagonal, and the two halves of an incomplete LU. The forms in which a solve multiplies are in jagged_forms.h.
#pragma once

#include "kx4/common/messages.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// Partitioned jagged diagonals: each of the nblk row blocks (first rows in blkrow, nblk + 1 of them) begins with a
/// run of its diagonal entries, whose columns are not written; its jagged diagonals follow. Every row holds its
/// diagonal. maxdiag is the largest number of runs in a block; the search for the shortest row starts from lenseed.
void jdgaps(int lenseed, cints ia, cints ja, creals a, ints perm, int& maxdiag, ints jdptr, ints jaout, reals aout,
            int nblk, ints blkjd, cints blkrow);
/// Jagged diagonals of a matrix without its diagonal, which every row must hold. The last of the njd is empty.
void csrjdo(int n, cints ia, cints ja, creals a, ints perm, int& njd, ints jdptr, ints jaout, reals aout);

/// Splits every row at the position split(i), whose entry is left out, and lays the parts before and after it out
/// in jagged diagonals, the lower part first. ia returns the diagonals of the lower part, split those of the upper
/// one; ja and a, `size` long, are rearranged on the way. Error 2 when they are too short. ia(m + 1) ends the
/// entries.
void ilujad(int n, int m, int size, ints ia, ints ja, reals a, ints perml, ints permu, int& njdl, int& njdu,
            ints split, ints iu, ints jaout, reals aout, errword& error);
/// The same with a run of m zeros, the diagonal, before each part.
void ilumja(int n, int m, int size, ints ia, ints ja, reals a, ints perml, ints permu, int& njdl, int& njdu,
            ints split, ints iu, ints jaout, reals aout, errword& error);

}  // namespace torvenix
