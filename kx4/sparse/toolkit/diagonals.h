// Matrices by diagonals: diagonal storage, bands, and one diagonal taken out. The diagonal with offset o holds the
// entries (i, i + o). For the conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// diag(i) := entry (i, i + ioff) and idiag(i) := its position, 0 where there is none; len of them were found. Any
/// job but 0 removes them from the matrix.
void diaext(int nrow, int ncol, int job, reals a, ints ja, ints ia, int& len, reals diag, ints idiag, int ioff);

// Diagonal storage: column l of diag, ndiag rows long, holds the diagonal with offset ioff(l), entry (i, j) in row
// i.

/// Takes out idiag diagonals. job = 10 x + y: with x they are the fullest ones (of equals, the smallest offset
/// first), chosen here, and idiag becomes their number; with y the other entries remain as (ao, jao, iao), which
/// may be the input.
void cnr2dia(int n, int& idiag, int job, creals a, cints ja, cints ia, int ndiag, reals diag, ints ioff, reals ao,
             ints jao, ints iao);
/// job 0 leaves zeros out.
void dia2cnr(int n, int job, int idiag, creals diag, int ndiag, cints ioff, reals a, ints ja, ints ia);

// Band: column j of abd, nabd rows long, holds column j of the matrix, the lowest of the ml + 1 + mu diagonals in
// row lowd.

/// job 1 finds ml and mu; lowd = 0 becomes ml + mu + 1. ierr = -1 when lowd is outside 0..nabd, -2 when it is too
/// small for the band.
void cnr2bnd(int n, creals a, cints ja, cints ia, int job, reals abd, int nabd, int& lowd, int& ml, int& mu,
             int& ierr);
/// Nonzero entries in sorted rows. ierr = -1 when lowd is outside 1..nabd.
void bnd2cnr(int n, creals abd, int nabd, int lowd, int ml, int mu, reals a, ints ja, ints ia, int len, int& ierr);

}  // namespace torvenix
