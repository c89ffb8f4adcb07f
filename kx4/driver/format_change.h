// Before the first iteration the matrix and the preconditioner go into the forms in which they are applied.
#pragma once

#include "kx4/preconditioner/preconditioner.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// Turns a matrix in compressed rows (11) into the jagged form 15, 16 or 17 and reports it; `mrowp`, `mcoli` and
/// `mvals` then hold that form, `mjperm` its row order. Other forms and targets stay. Returns the form it found.
int mfchng(int n, int target, matrec& matrix);

/// The same for the built preconditioner: a pair Z, W by columns (221) becomes 255, 256 or 257, a block pair (291)
/// becomes 296, an inverse by rows (11) becomes 15, 16 or 17. Returns the application code it found.
int pfchng(int n, int target, prcobj& preconditioner);

/// Reports of a change on `channel`: of a matrix, or with kind 'p' of a preconditioner held as one; of a pair Z, W.
void mfrep(int channel, char kind, int input, int output, int njd, int nproc, int nblocks, int fewest, int most);
void pfrep(int channel, int input, int output, int njdw, int njdz, int nproc, int nblocksw, int nblocksz,
           int fewest, int most);

}  // namespace torvenix
