// Sums and products of two matrices. job 0 is for patterns. Rows of a result stand in the order in which their
// columns appear, those of a merge are sorted. For the conventions see row_formats.h.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// A B; B has ncol columns.
void csrmmul(int nrow, int ncol, int job, creals a, cints ja, cints ia, creals b, cints jb, cints ib, reals c,
             ints jc, ints ic, int nzmax, int& ierr);
/// A + B
void csrsum(int nrow, int ncol, int job, creals a, cints ja, cints ia, creals b, cints jb, cints ib, reals c,
            ints jc, ints ic, int nzmax, int& ierr);
/// A + B^T, for job -1 A - B^T; and A + s B^T. ierr = -1 when A or B alone has more than nzmax entries.
void csrsumt(int nrow, int ncol, int job, creals a, cints ja, cints ia, creals b, cints jb, cints ib, reals c,
             ints jc, ints ic, int nzmax, int& ierr);
void csrsumst(int nrow, int ncol, creals a, cints ja, cints ia, double s, creals b, cints jb, cints ib, reals c,
              ints jc, ints ic, int nzmax, int& ierr);

/// A + B and A + s B by merging sorted rows.
void csrsumo(int nrow, int ncol, int job, creals a, cints ja, cints ia, creals b, cints jb, cints ib, reals c,
             ints jc, ints ic, int nzmax, int& ierr);
void csrsumso(int nrow, int ncol, creals a, cints ja, cints ia, double s, creals b, cints jb, cints ib, reals c,
              ints jc, ints ic, int nzmax, int& ierr);
inline constexpr auto csrsumso2 = csrsumso;
/// C := A + B with entry (1, 1) of B at (ipos, jpos), by merging sorted rows; C is nrowc x ncolc.
void blkadd(int nrowa, int ncola, creals a, cints ja, cints ia, int ipos, int jpos, int job, int nrowb, int ncolb,
            creals b, cints jb, cints ib, int& nrowc, int& ncolc, reals c, ints jc, ints ic, int nzmx, int& ierr);

/// A + s I in place and B := A + diag(d). The arrays have room for the missing diagonal entries, which go behind
/// the entries on their left. With job 0 B is A.
void csrshf(int nrow, reals a, ints ja, ints ia, double s);
void csradg(int nrow, int job, creals a, cints ja, cints ia, creals d, reals b, ints jb, ints ib);

/// Row lengths and entries of the pattern of A B, and of A + B.
void prddeg(int nrow, int ncol, int ncolb, cints ja, cints ia, cints jb, cints ib, ints ndegr, int& nnz);
void sumdeg(int nrow, int ncol, cints ja, cints ia, cints jb, cints ib, ints ndegr, int& nnz);

}  // namespace torvenix
