// One step of a right-looking elimination in dynamic storage: the finished column k leaves the row structure, and
// every listed column j becomes z_j - mult_j * (pivot vector). Small results are dropped, larger fill is stored,
// the row structure follows.
//
// A fill entry is stored when it is larger than the threshold, a changed entry is dropped when it is smaller: the
// tolerance itself, or relative to the mean magnitude of the column before the update. `mode` is a `droprule`; with
// any other one a routine stays with that which it was given last.
//
// The pivot vector and the list of columns must not lie in the pools, which may move during the step. w has n
// elements, all zero before and after.
#pragma once

#include "kx4/sparse/dynamic_pool.h"

namespace torvenix {

/// What a step brings to the factor.
struct dsstep {
    int prt = 1;      ///< dsupd4 and dsupd7 announce compactions on the screen from 1 on, the others always
    int n = 0;        ///< order
    int m = 0;        ///< steps done, this one included
    int k = 0;        ///< pivot column
    cints pind = {};  ///< pivot vector
    creals pval = {};
    int pn = 0;
    cints jlist = {};  ///< columns to update, with their multipliers
    creals mult = {};
    int nj = 0;
    double tol = 0;
    int mode = 0;
    reals w = {};
    bool keeps_diagonal = false;  ///< dsupd1 and dsupd2: no entry (j, j) is too small
};

/// The general step: a column never loses its own index j.
void dsupd7(dsfactor& factor, const dsstep& step);
/// Uses only the part of the pivot vector from index k on, and may drop the own index unless it is told otherwise.
void dsupd1(dsfactor& factor, const dsstep& step);
/// As dsupd1, and empties column k first, but leaves `entries` as it is. Rows and columns with flag 0 do not meet.
void dsupd2(dsfactor& factor, const dsstep& step, cints flag);
/// Incomplete Cholesky: an update that is too small against the diagonal d is added there. mark1 tells which rows
/// gave to their diagonal, mark2 which diagonals take no part in the pivot. The lists hold only what is above the
/// diagonal; what a pivot takes from a diagonal entry is stored as entry (j, j) of column j, or lost where
/// mark2(j) is 1. The pivot vector may come in any order, and keeps it; its entries are taken by decreasing
/// magnitude.
void dsupd3(dsfactor& factor, const dsstep& step, reals d, ints mark1, ints mark2);
/// May drop the own index, and empties column k last.
void dsupd4(dsfactor& factor, const dsstep& step);
/// m names the pivot row: it leaves every column that the step changes there.
void dsupd5(dsfactor& factor, const dsstep& step);
/// A 2 x 2 pivot in columns k and k2: pval and mult hold a pair for each entry.
void dsupd6(dsfactor& factor, const dsstep& step, int k2);

/// The step in pools that never grow; fill that equals the threshold is stored, and the own index may drop. It
/// stops at the first entry for which a compaction makes no room, and leaves the lists and w in order. Only
/// compactions of the columns are announced.
poolstatus aidyupd(dsfactor& factor, const dsstep& step);

}  // namespace torvenix
