// ELLPACK: rows of equal length in tables of ld rows, stored by columns: entry k of row i is coef((k - 1) ld + i),
// in column jcoef((k - 1) ld + i). Short rows are padded with zeros, which have columns too: the x of a
// product needs an element for each row, also where A has fewer columns. For the conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// ndiag := length of the longest row. ierr = 1, and nothing is stored, when it exceeds maxcol. Padding holds its
/// own row as column.
void cnr2ell(int nrow, creals a, cints ja, cints ia, int maxcol, reals coef, ints jcoef, int ncoef, int& ndiag,
             int& ierr);
/// Without the zeros. ierr is the position that did not fit.
void ell2cnr(int nrow, creals coef, cints jcoef, int ncoef, int ndiag, reals a, ints ja, ints ia, int nzmax,
             int& ierr);
/// From coordinate lists (values a, columns ja, rows ia); nc := length of the longest row. job 0 is for patterns.
/// ierr = -1 when lda < n, nc when it exceeds ncmax: nothing is stored.
void coo2ell(int job, int n, int nnz, creals a, cints ja, cints ia, reals ao, ints jao, int lda, int ncmax, int& nc,
             int& ierr);
/// The same for tables of nac rows and ner columns, all filled; padding holds column n. ncmax := length of the
/// longest row, at least 1. ierr = -1 when that exceeds ner and entries were left out, 1 when one of the places
/// 1..ncmax is 0 in all rows, 2 when a row holds zeros only.
void coo2ell2(int n, int nnz, creals a, cints ja, cints ia, reals ac, ints jac, int nac, int ner, int& ncmax,
              int& ierr);

}  // namespace torvenix
