// The matrix record: the arrays of a matrix, their format, and what was done to it.
#pragma once

#include "kx4/common/text.h"
#include "kx4/platform/array.h"
#include "kx4/sparse/formats.h"

namespace torvenix {

/// A matrix and what is known of it.
struct matrec {
    int mnrow = 0;
    int mncol = 0;
    int mfilfmt = 0;  ///< file-format code
    int mstfmt = 0;   ///< storage-format code
    int mnnz = 0;     ///< stored entries
    int mnnzs = 0;    ///< entries of the symmetrized pattern
    int mnblk = 0;    ///< blocks of the partition
    int mnnzsv = 0;   ///< entries of the symmetrized matrix
    int mnnzl = 0;    ///< entries strictly below and above the diagonal
    int mnnzu = 0;
    int mcolgrp = 0;  ///< how a correction groups the columns: 0 by mfcount, 1 by cpr
    Text mname;
    int mnjd = 0;  ///< jagged-diagonal form: diagonals, row blocks, row order, row block bounds
    int mnrb = 0;
    Array<int> mjperm, mjrbp, mjrbr;
    Array<int> mrowp;  ///< row pointers, column indices and values
    Array<int> mcoli;
    Array<double> mvals;
    bool mcomplete = false;               ///< the rows are known to ascend and to hold their diagonal entries
    int mpcode = 0;                       ///< symmetric ordering applied, below 1 when none was
    Array<int> mperm;                     ///< its permutation: mperm(new) = old
    int mgroup = 0;                       ///< size of the first group of an ordering in two groups
    Array<int> mblksz, mblkord, mblkinv;  ///< block sizes, block order and its inverse
};

/// Marks every count of a matrix record as undefined; arrays and the row count stay.
void drvundf(matrec& matrix);
/// Releases the arrays of a matrix record, those of its jagged form excepted.
void drvdeal(matrec& matrix);

}  // namespace torvenix
