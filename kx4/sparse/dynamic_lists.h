// Dynamic storage: lists of entries that grow, shrink and move inside one pool, for factors that change at every
// elimination step. A column structure holds values, the row structure beside it only their pattern.
#pragma once

#include "kx4/common/array.h"

namespace torvenix {

/// n lists in one pool. List i occupies len(i) places from start(i) on; a free place has index 0. The last place
/// of the pool always holds 1, so that no list grows into it, and no entry lies above hwm.
struct dspool {
    Array<int> start, len;
    Array<int> ind;
    Array<double> val;  ///< as long as ind; empty for a structure of indices only
    int size = 0;       ///< length of ind
    int hwm = 0;
    int compactions = 0;
    int reallocations = 0;
};

/// A factor under elimination.
struct dsfactor {
    dspool columns;   ///< row numbers with values: the factor itself
    dspool rows;      ///< column numbers of the columns that are not finished
    int entries = 0;  ///< stored in the columns
    int spare = -1;   ///< most free places that a compaction may leave behind a list, -1: as many as there are
};

// ---- compressed rows into lists -------------------------------------------------------------------------------

/// Loads a matrix with symmetric pattern: its columns with values, its rows without, `gap` free places about each
/// list. Pools that are too short are lengthened; stat is 0.
void cs2ds2(int n, cints ia, cints ja, creals a, ints cstart, Array<int>& cind, ints clen, Array<double>& cval,
            int& csize, ints rstart, Array<int>& rind, ints rlen, int& rsize, int& rhwm, int& chwm, int gap,
            int& stat);
/// The same for one stored triangle: list i of both structures holds the stored row i.
void cs2ds2s(int n, cints ia, cints ja, creals a, ints cstart, Array<int>& cind, ints clen, Array<double>& cval,
             int& csize, ints rstart, Array<int>& rind, ints rlen, int& rsize, int& rhwm, int& chwm, int gap,
             int& stat);
/// The unit matrix on the upper triangle of a pattern, packed without gaps: by columns (n + 1 starts, the diagonal
/// first in each) and, indices only, by rows. Every row of the pattern holds its diagonal.
void csr2dsc3(int n, cints ia, cints ja, ints cstart, Array<int>& cind, Array<double>& cval, int& csize,
              ints rstart, Array<int>& rind, int& rsize);

// ---- compaction -----------------------------------------------------------------------------------------------

/// Moves the lists to the front of the pool in their order, from place `base` on. Behind each stays a share of the
/// free places, at most `spare` of them when that is positive, none when it is 0; -1 sets no limit. `spare` becomes
/// that share. k lists are finished: they will not grow.
void dspcmp(int n, ints start, ints ind, ints len, reals val, int size, int base, int& hwm, int k, int& spare);
/// The same for lists of indices only.
void dspcmpi(int n, ints start, ints ind, ints len, int size, int base, int& hwm, int& spare);

// ---- lists into compressed rows -------------------------------------------------------------------------------

/// Copies list i to row i, in stored order, and frees the places it read.
void ds2csr1(int n, cints start, cints len, ints ind, creals val, ints ia, ints ja, reals a);
/// The same without touching the pool.
void ds2csr2(int n, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a);
inline void ds2csr4(int n, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a) {
    ds2csr2(n, start, len, ind, val, ia, ja, a);
}
/// ds2csr2; when flag is 0 the rows are then sorted, and the entry of row i in column col(i) becomes pvt(i).
void ds2csr3(int n, cints start, creals pvt, cints ind, cints len, creals val, ints ia, ints ja, reals a, int flag,
             cints col);
/// ds2csr2; when flag is 0 the rows are then sorted, and the last entry of row i becomes pvt(i). No list is empty.
void ainvfc(int n, cints start, creals pvt, cints ind, cints len, creals val, ints ia, ints ja, reals a, int flag);
/// Lists k + 1 .. n without their indices up to k, as a matrix of order n - k.
void dsschur(int n, int k, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a);

/// Applies stored elementary row operations to x, the last one first: x(it) += s x(is).
void elmrev(int n, cints it, cints is, creals s, reals x);

}  // namespace torvenix
